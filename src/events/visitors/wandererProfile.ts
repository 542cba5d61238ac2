/*
 * Builds the disciple record of a visiting wanderer from a seed and the state of the sect. The
 * spirit root is drawn first and a base disciple is generated around it; then a target realm is
 * drawn under two limits, and a simulated life finds an age that fits it. Lifespan, loyalty and
 * technique follow from that life. These draws share one random stream, so their order is part of
 * the result: moving one changes the wanderer that a seed yields.
 */
import { mixSeed, mulberry32, pickOne, pickWeighted } from '../../base/random';
import { GONGFA_CATALOG, UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import { getGongfaRealmCap } from '../../catalogs/gongfa/GongfaRules';
import { getForceEnvironmentAura } from '../../members/cultivation/CultivationMath';
import { computeRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import {
  isGongfaAttributeCompatibleWithSpiritRoot,
  listSpiritRootsByGrade,
} from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getMajorRealmTier } from '../../members/DiscipleTypes';
import { generateDisciple } from '../../members/generation/DiscipleGenerator';
import { generateLifespan } from '../../members/generation/DiscipleLifespan';
import {
  deriveCultivationAge,
  deriveCultivationProgressAtAge,
} from '../../members/generation/LifePathSimulation';

/** The highest realm of a visitor, by the major tier of the sect's best member. */
const REALM_CAPS = [9, 9, 10, 14, 19, 24, 25, 26, 29];
const YOUNGEST_AGE = 18;
const OLDEST_AGE = 100_000;

export interface WandererContext {
  readonly sectLevel: number;
  readonly bestRealm: number;
  readonly takenNames: Iterable<string>;
}

function drawSpiritRootId(random: () => number, level: number): string {
  // The weights add up to 1000 at any level, because the 30 points that the pseudo root loses per
  // level go to the other four (10 + 10 + 6 + 4). Level 5 gives 550, 350, 50, 30 and 20.
  const grade = pickWeighted(random, [
    { value: 'pseudo', weight: 700 - 30 * level },
    { value: 'true', weight: 300 + 10 * level },
    { value: 'earth', weight: 10 * level },
    { value: 'heaven', weight: 6 * level },
    { value: 'variant', weight: 4 * level },
  ])!;
  return pickOne(random, listSpiritRootsByGrade(grade))!.id;
}

/** The youngest age, from a first estimate on, at which a lone cultivator has reached the realm. */
function simulateLife(
  { spiritRootId, insight }: DiscipleRecord,
  realm: number,
  seed: number,
  sectLevel: number,
) {
  const forceLevel = Math.max(1, Math.ceil(sectLevel / 2));
  const context = { forceLevel, environmentAura: getForceEnvironmentAura(forceLevel) };
  const estimate = deriveCultivationAge(mulberry32(seed), realm, spiritRootId, insight, realm, context);
  // Each attempt starts a new generator from the same seed, so only the age differs from one
  // attempt to the next.
  for (let age = Math.max(YOUNGEST_AGE, estimate); ; age++) {
    const progress = deriveCultivationProgressAtAge(
      mulberry32(seed),
      age,
      spiritRootId,
      insight,
      realm,
      context,
    );
    // The age limit ends the search when the realm stays out of reach; the wanderer then keeps the
    // lower realm that was attained.
    if (progress.realm >= realm || age >= OLDEST_AGE)
      return { age, realm: Math.min(realm, progress.realm), cultivation: progress.cultivation };
  }
}

/** One of the lowest-grade techniques that suit the root and carry the realm. */
function drawGongfaId(random: () => number, spiritRootId: string, realm: number): string {
  const usable = GONGFA_CATALOG.filter(
    gongfa =>
      getGongfaRealmCap(gongfa) >= realm &&
      isGongfaAttributeCompatibleWithSpiritRoot(spiritRootId, gongfa.attribute),
  );
  // Without a usable technique the minimum is Infinity and the next list is empty, which leads to
  // the universal fallback.
  const lowestCap = Math.min(...usable.map(getGongfaRealmCap));
  const lowest = usable.filter(gongfa => getGongfaRealmCap(gongfa) === lowestCap);
  return (pickOne(random, lowest) ?? UNIVERSAL_FAN_GONGFA).id;
}

export function generateWandererProfile(
  seed: number,
  { sectLevel, bestRealm, takenNames }: WandererContext,
): DiscipleRecord {
  const random = mulberry32(seed);
  const spiritRootId = drawSpiritRootId(random, sectLevel);
  const reservedNames = new Set(takenNames);
  const base = generateDisciple({ seed, identity: 'outer_disciple', realm: 0, spiritRootId, reservedNames });
  const realmCeiling = computeRealmCeiling(spiritRootId, base.boneRoot, base.spiritRootScoreBonus ?? 0);
  const cap = REALM_CAPS[Math.min(REALM_CAPS.length - 1, getMajorRealmTier(bestRealm))];
  // The exponent favours low realms: with a cap of 14, a draw of 0.5 shrinks to about 0.32 and
  // gives 1 + floor(4.46) = 5, where an even draw would give 8. A ceiling of 3 would then lower it
  // to 3.
  const target = Math.max(1, Math.min(1 + Math.floor(random() ** 1.65 * cap), realmCeiling, cap));
  const life = simulateLife(base, target, mixSeed(seed, target, 5370206), sectLevel);
  return {
    ...base,
    ...life,
    id: `wandering_${seed.toString(36)}`,
    generationSeed: seed,
    realmCeiling,
    lifespan: Math.max(life.age + 1, generateLifespan(life.realm, base.boneRoot, random)),
    loyalty: 60 + Math.floor(6 * random()),
    currentGongfaId: drawGongfaId(random, spiritRootId, life.realm),
    location: '山门外',
  };
}
