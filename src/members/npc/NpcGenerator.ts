/*
 * Builds a person from a seed by running one random stream through a fixed series of draws. The
 * request is checked first, then a spirit root and a bone root that suit the realm are chosen, and
 * the general disciple generator supplies a base record whose main values are overwritten. Talent
 * bonuses come next, because the realm ceiling, the derived age and the final lifespan depend on
 * the changed values. Adding, removing or reordering a draw changes the later results of existing
 * seeds.
 */
import { mulberry32, rollBetween } from '../../base/random';
import type { WeaponType } from '../../catalogs/WeaponType';
import { getForceEnvironmentAura, TRIBULATION_PERFECTION_REALM } from '../cultivation/CultivationMath';
import { computeRealmCeiling } from '../cultivation/RealmCeilingRules';
import type { DiscipleRecord, TalentSlot } from '../DiscipleRecord';
import {
  CULTIVATION_CORE_KEYS,
  DISCIPLE_SKILL_LIST,
  type DiscipleGender,
  type DiscipleIdentity,
  type DiscipleSkill,
  MAX_REALM_INDEX,
  type SectPeakId,
  TALENT_SLOT_NUMBERS,
} from '../DiscipleTypes';
import { generateDisciple } from '../generation/DiscipleGenerator';
import { generateLifespan } from '../generation/DiscipleLifespan';
import { captureInitialCoreStats } from '../generation/InitialSkillLearningRules';
import { deriveCultivationAge } from '../generation/LifePathSimulation';
import { clampDiscipleAttributes } from '../stats/DiscipleAttributeRules';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { resolveTalentValue } from '../talents/TalentTypes';
import type { AptitudeTier } from './AptitudeTier';
import type { NpcSpecialty } from './NpcSpecialty';
import { chooseNpcSpiritRoot, findLowestBoneRoot } from './NpcSpiritRoots';
import { drawNpcTalents } from './NpcTalentPools';
import { NPC_TIER_CONFIGS, type NpcRange, type NpcTierConfig } from './NpcTierTable';

export interface NpcGenerationRequest {
  seed: number;
  /** A force id, `wild` for people and beasts on the map, or `beast_tide` for the beasts of a tide. */
  forceId: string;
  aptitudeTier: AptitudeTier;
  specialty: NpcSpecialty;
  realm: number;
  identity: DiscipleIdentity;
  peak?: SectPeakId;
  positionId?: string;
  /** Drawn when absent. */
  spiritRootId?: string;
  /** Talents for this weapon come more often. */
  preferredWeapon?: WeaponType;
  name?: string;
  surname?: string;
  gender?: DiscipleGender;
  portraitSetId?: string;
  /**
   * Replaced by the derived age when `forceLevel` is given.
   */
  age?: number;
  /**
   * A starting value: talents can still change it by a percentage, and it is raised where needed
   * to exceed the age by at least one year.
   */
  lifespan?: number;
  /** When given, the age is derived from how long cultivation takes in a force of this level. */
  forceLevel?: number;
}

export interface GeneratedNpc {
  readonly forceId: string;
  readonly seed: number;
  readonly aptitudeTier: AptitudeTier;
  readonly specialty: NpcSpecialty;
  readonly positionId: string | null;
  readonly disciple: DiscipleRecord;
}

/**
 * The loyalty of these identities is null instead of a number, so readers must handle both.
 */
const HEADS_WITHOUT_LOYALTY: readonly DiscipleIdentity[] = ['sect_master', 'family_head', 'dynasty_emperor'];

function createEmptyTalents(): TalentSlot[] {
  return TALENT_SLOT_NUMBERS.map(slot => ({ slot, talentId: null, grade: null }));
}

function checkRequest({ seed, forceId, realm, aptitudeTier }: NpcGenerationRequest, cap: number): void {
  if (!Number.isFinite(seed)) throw new Error('[NpcGenerator] seed必须是有限数字');
  if (!forceId.trim()) throw new Error('[NpcGenerator] forceId不能为空');
  // Runs before the cap check, so realm 90 or 1.5 gets the range message whatever the tier.
  if (!Number.isInteger(realm) || realm < 0 || realm > MAX_REALM_INDEX) {
    throw new Error(`[NpcGenerator] realm必须是0～${MAX_REALM_INDEX}之间的整数`);
  }
  if (realm > cap) throw new Error(`[NpcGenerator] ${aptitudeTier}不能生成境界${realm}，自然上限为${cap}`);
}

/**
 * Characters outside letters, digits, `_` and `-` become underscores. `>>> 0` drops the sign and
 * fraction of the seed, so force `wild` with seed 11 gives `npc_wild_b`.
 */
function createNpcId(forceId: string, seed: number): string {
  return `npc_${forceId.replace(/[^A-Za-z0-9_-]/g, '_')}_${(seed >>> 0).toString(36)}`;
}

function drawSkills(
  random: () => number,
  config: NpcTierConfig,
  specialty: NpcSpecialty,
): Record<DiscipleSkill, number> {
  // The wudao specialty has a range of its own; the other specialties share one.
  const specialtyRange = specialty === 'wudao' ? config.wudaoSpecialtySkill : config.specialtySkill;
  // Skills are rolled in list order, so reordering `DISCIPLE_SKILL_LIST` gives existing seeds
  // other values.
  return Object.fromEntries(
    DISCIPLE_SKILL_LIST.map(skill => [
      skill,
      roll(random, skill === specialty ? specialtyRange : config.nonSpecialtySkill),
    ]),
  ) as Record<DiscipleSkill, number>;
}

function roll(random: () => number, { min, max }: NpcRange): number {
  return rollBetween(random, min, max);
}

/** Applies only the talents' bonuses to the body; their skill points are already included in the rolled skills. */
function applyTalentBonuses(disciple: DiscipleRecord): void {
  for (const { talentId, grade } of disciple.talents) {
    const talent = getTalentDefinition(talentId);
    // Empty slots have no definition and are skipped, as are talents marked `pendingSystem`.
    if (!talent || talent.pendingSystem) continue;
    const value = resolveTalentValue(talent.effect, grade);
    if (talent.effect.kind === 'core_stat') disciple[talent.effect.stat] += value;
    if (talent.effect.kind === 'lifespan_percent') {
      // Several lifespan talents compound, with rounding after each: two of 10% turn 100 years
      // into 110 and then 121.
      disciple.lifespan = Math.round(disciple.lifespan * (1 + value / 100));
    }
  }
  // Clamping waits until all bonuses are added, so a value that passes a limit midway isn't cut
  // too early.
  clampDiscipleAttributes(disciple);
}

/**
 * Generates a member of another force or of the wilds, deterministically. Throws when the tier, realm and specialty
 * can't be combined; callers that search for a person then try the next seed.
 */
export function generateNpc(request: NpcGenerationRequest): GeneratedNpc {
  const { seed, forceId, aptitudeTier, specialty, realm, identity, forceLevel } = request;
  const config = NPC_TIER_CONFIGS[aptitudeTier];
  checkRequest(request, config.realmCap);
  const random = mulberry32(seed);
  const root = chooseNpcSpiritRoot(random, config, specialty, realm, request.spiritRootId);
  // The lower bound rises with what the chosen root needs to carry the realm, so the root has to
  // be drawn first.
  const boneRoot = rollBetween(random, findLowestBoneRoot(root, config, realm), config.boneRoot.max);
  const talents = drawNpcTalents(random, config, root.id, specialty, request.preferredWeapon);

  // Receives empty talent slots; the drawn talents are put in after the initial values have been
  // captured.
  const disciple = generateDisciple({
    seed,
    identity,
    peak: request.peak ?? 'main',
    spiritRootId: root.id,
    realm,
    name: request.name,
    surname: request.surname,
    gender: request.gender,
    portraitSetId: request.portraitSetId,
    age: request.age,
    lifespan: request.lifespan,
    talents: createEmptyTalents(),
  });
  disciple.id = createNpcId(forceId, seed);
  disciple.position = request.positionId ?? null;
  disciple.spiritRootId = root.id;
  disciple.boneRoot = boneRoot;
  // The bone root is skipped because it was already rolled against the realm; a second roll could
  // make the realm unreachable.
  for (const stat of CULTIVATION_CORE_KEYS) {
    if (stat !== 'boneRoot') disciple[stat] = roll(random, config.otherCoreStat);
  }
  disciple.skills = drawSkills(random, config, specialty);
  // A copy, so that later skill changes leave the initial values alone.
  disciple.initialSkills = { ...disciple.skills };
  // Captured before the talent bonuses are added.
  disciple.initialCoreStats = captureInitialCoreStats(disciple);
  disciple.talents = talents;
  const lifespan = request.lifespan ?? generateLifespan(realm, boneRoot, random);
  // Gives the percentage talents a lifespan beyond the present age to work on. The same rule is
  // applied again below, once the age is final.
  disciple.lifespan = Math.max(disciple.age + 1, lifespan);
  if (HEADS_WITHOUT_LOYALTY.includes(identity)) disciple.loyalty = null;

  applyTalentBonuses(disciple);
  // Uses the bone root after bonuses and clamping, not the one rolled above.
  const naturalCeiling = computeRealmCeiling(root.id, disciple.boneRoot);
  const isImmortal = realm > TRIBULATION_PERFECTION_REALM;
  // With a tier cap of 24 and a natural ceiling of 30, the result is 24. Beyond the perfection
  // realm the natural ceiling no longer counts, and the tier cap stands alone.
  const ceiling = isImmortal ? config.realmCap : Math.min(config.realmCap, naturalCeiling);
  if (forceLevel !== undefined) {
    disciple.age = deriveCultivationAge(random, realm, root.id, disciple.insight, ceiling, {
      forceLevel,
      environmentAura: getForceEnvironmentAura(forceLevel),
    });
  }
  // Needed again because the talents may have changed the lifespan and the force level may have
  // replaced the age.
  disciple.lifespan = Math.max(disciple.age + 1, disciple.lifespan);
  // The bonuses and the clamping may have moved the bone root since it was rolled, so the realm is
  // tested against the final value.
  if (!isImmortal && realm > naturalCeiling) {
    throw new Error(`[NpcGenerator] 最终根骨${disciple.boneRoot}与${root.name}无法承载境界${realm}`);
  }
  disciple.realmCeiling = ceiling;
  // The freeze is shallow: the wrapper is fixed, but its `disciple` stays writable and can grow
  // later.
  return Object.freeze({
    forceId,
    seed,
    aptitudeTier,
    specialty,
    positionId: request.positionId ?? null,
    disciple,
  });
}
