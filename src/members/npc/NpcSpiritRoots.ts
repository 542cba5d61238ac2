/*
 * Picks the spirit root of a generated NPC and finds the lowest bone root with which that root can
 * reach the wanted realm. A root supplied by the caller is only checked, and a violation throws;
 * otherwise the roots of the tier's grades are filtered by craft and realm and drawn by weight.
 * Both paths judge the realm at the tier's highest bone root, so findLowestBoneRoot finds a value
 * for the chosen root when it gets the same config and realm. The catalog scan behind the craft
 * test is remembered for the life of the module.
 */
import { pickWeighted, type Weighted } from '../../base/random';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import { GONGFA_SKILL_BY_FOCUS } from '../../catalogs/gongfa/GongfaRules';
import { TRIBULATION_PERFECTION_REALM } from '../cultivation/CultivationMath';
import { computeRealmCeiling } from '../cultivation/RealmCeilingRules';
import {
  getCraftAptitude,
  getSpiritRootById,
  isGongfaAttributeCompatibleWithSpiritRoot,
  listSpiritRootsByGrade,
  type SpiritRootDefinition,
} from '../cultivation/SpiritRootTable';
import type { NpcSpecialty } from './NpcSpecialty';
import type { NpcTierConfig } from './NpcTierTable';

/**
 * Multipliers for a grade's mean aptitude; grades not listed count as 1. With equal means, heaven
 * is drawn 6 times in 11 and variant 5 times.
 */
const ROOT_GRADE_WEIGHTS: Readonly<Record<string, number>> = { heaven: 6, variant: 5 };
/**
 * Keeps a root drawable when its aptitude for the craft is zero or negative.
 */
const MIN_ROOT_WEIGHT = 0.0001;

const supportedSpecialties = new Map<string, boolean>();

/** Whether the root can practise any technique of the craft. Cached, because it scans the whole catalog. */
function supportsSpecialty(root: SpiritRootDefinition, specialty: NpcSpecialty): boolean {
  const key = `${root.id}|${specialty}`;
  const known = supportedSpecialties.get(key);
  // Compares with undefined because a cached false is also a valid answer.
  if (known !== undefined) return known;
  const isSupported = GONGFA_CATALOG.some(
    ({ focus, attribute }) =>
      GONGFA_SKILL_BY_FOCUS[focus] === specialty &&
      isGongfaAttributeCompatibleWithSpiritRoot(root.id, attribute),
  );
  supportedSpecialties.set(key, isSupported);
  return isSupported;
}

/**
 * Realms above TRIBULATION_PERFECTION_REALM ask no more of a root than that realm does.
 */
function canCarryRealm(root: SpiritRootDefinition, boneRoot: number, realm: number): boolean {
  return computeRealmCeiling(root.id, boneRoot) >= Math.min(realm, TRIBULATION_PERFECTION_REALM);
}

/**
 * Existence is tested first because the later checks read the root's grade and name. No random
 * number is used on this path.
 */
function checkGivenRoot(
  rootId: string,
  config: NpcTierConfig,
  specialty: NpcSpecialty,
  realm: number,
): SpiritRootDefinition {
  const root = getSpiritRootById(rootId);
  if (!root) throw new Error(`[NpcGenerator] 不存在的灵根：${rootId}`);
  if (!config.rootGrades.includes(root.grade)) {
    throw new Error(`[NpcGenerator] 灵根${root.name}不属于当前T档允许池`);
  }
  if (!supportsSpecialty(root, specialty)) {
    throw new Error(`[NpcGenerator] 灵根${root.name}不支持专项${specialty}`);
  }
  if (!canCarryRealm(root, config.boneRoot.max, realm)) {
    throw new Error(`[NpcGenerator] 灵根${root.name}在当前T档根骨范围内无法达到输入境界${realm}`);
  }
  return root;
}

/** The given root if there is one, otherwise one that suits the specialty and can reach the realm. */
export function chooseNpcSpiritRoot(
  random: () => number,
  config: NpcTierConfig,
  specialty: NpcSpecialty,
  realm: number,
  givenRootId: string | undefined,
): SpiritRootDefinition {
  if (givenRootId !== undefined) return checkGivenRoot(givenRootId, config, specialty, realm);
  const weigh = (root: SpiritRootDefinition): Weighted<SpiritRootDefinition> => ({
    value: root,
    weight: Math.max(MIN_ROOT_WEIGHT, getCraftAptitude(root, specialty)),
  });
  // Grades left without a suitable root are dropped here, so group[0] and the division by
  // group.length below are valid.
  const groups = config.rootGrades
    .map(grade =>
      listSpiritRootsByGrade(grade).filter(
        root => supportsSpecialty(root, specialty) && canCarryRealm(root, config.boneRoot.max, realm),
      ),
    )
    .filter(group => group.length > 0);
  if (groups.length === 0) {
    throw new Error(`[NpcGenerator] 当前T档、专项${specialty}和境界${realm}没有合法灵根`);
  }
  // Tests the configured grades, not the remaining groups: a tier with two grades still makes both
  // draws when only one group is left.
  if (config.rootGrades.length === 1) return pickWeighted(random, groups[0].map(weigh))!;
  const weighGroup = (group: SpiritRootDefinition[]) => {
    // The mean, unlike a sum, keeps a grade from gaining weight just by having more roots. Means
    // of 1.2 give heaven 7.2 and variant 6.
    const aptitude = group.reduce((sum, root) => sum + getCraftAptitude(root, specialty), 0) / group.length;
    return { value: group, weight: (ROOT_GRADE_WEIGHTS[group[0].grade] ?? 1) * aptitude };
  };
  const group = pickWeighted(random, groups.map(weighGroup))!;
  return pickWeighted(random, group.map(weigh))!;
}

/** The minimum bone root needed for the realm. */
export function findLowestBoneRoot(root: SpiritRootDefinition, config: NpcTierConfig, realm: number): number {
  const { min, max } = config.boneRoot;
  // Counts upwards, so the first value that carries the realm is the lowest.
  for (let boneRoot = min; boneRoot <= max; boneRoot++) {
    if (canCarryRealm(root, boneRoot, realm)) return boneRoot;
  }
  throw new Error(`[NpcGenerator] ${root.name}无法在当前T档根骨范围内承载输入境界${realm}`);
}
