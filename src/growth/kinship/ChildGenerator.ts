import { readNumber } from '../../base/fields';
import { mulberry32, rollBetween } from '../../base/random';
import { clamp } from '../../base/rounding';
import { CULTIVATION_CORE_KEYS, DISCIPLE_SKILL_LIST } from '../../members/DiscipleTypes';
import { generateDisciple } from '../../members/generation/DiscipleGenerator';
import { generateLifespan } from '../../members/generation/DiscipleLifespan';
import type { NameReservation } from '../../members/generation/DiscipleNames';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../members/stats/DiscipleAttributeRules';
import { generateInheritedTalents } from '../../members/talents/TalentDraws';
import type { OffspringChild } from './OffspringChild';
import type { OffspringPregnancy } from './OffspringSection';
import { getOffspringTier, type OffspringTier } from './OffspringTierTable';
import { inheritSpiritRoot } from './SpiritRootInheritance';

/** Each trait has a generator of its own, so that the number of draws for one never affects another. */
const SALTS = {
  gender: 476689399,
  spiritRoot: 1779033703,
  core: 3144134277,
  skills: 1013904242,
  talents: 2773480762,
  lifespan: 1359893119,
} as const;

/** What a child takes from the moment of its birth, not from the pregnancy. */
export type BirthFacts = Pick<OffspringChild, 'id' | 'surname' | 'bornAtMonth' | 'fatherName' | 'motherName'>;

/** The parents' means, all shifted the same way: the first draw decides whether up, down or hardly at all. */
function inheritValues<Key extends string>(
  random: () => number,
  { highPercent, similarPercent }: OffspringTier,
  keys: readonly Key[],
  parents: readonly Record<Key, number>[],
): Record<Key, number> {
  const trend = 100 * random();
  const drawChange = () => {
    if (trend < highPercent) return rollBetween(random, 1, 5);
    return trend < highPercent + similarPercent ? rollBetween(random, -1, 1) : -rollBetween(random, 1, 5);
  };
  const values = keys.map(key => {
    const mean = parents.reduce((sum, parent) => sum + Math.max(0, readNumber(parent[key], 0)), 0) / 2;
    return [key, clamp(Math.round(mean + drawChange()), 0, DISCIPLE_ATTRIBUTE_CAP)];
  });
  return Object.fromEntries(values);
}

/** Everything but the name follows from the pregnancy alone, so a reload gives the same child. */
export function generateChild(
  { seed, father, mother, lowerMajorRealmTier }: OffspringPregnancy,
  birth: BirthFacts,
  reservedNames: NameReservation,
): OffspringChild {
  const randomFor = (trait: keyof typeof SALTS) => mulberry32(seed ^ SALTS[trait]);
  const tier = getOffspringTier(lowerMajorRealmTier);
  const gender = randomFor('gender')() < 0.5 ? 'male' : 'female';
  const spiritRootId = inheritSpiritRoot(randomFor('spiritRoot'), father.spiritRootId, mother.spiritRootId);
  const core = inheritValues(randomFor('core'), tier, CULTIVATION_CORE_KEYS, [father.core, mother.core]);
  const skills = inheritValues(randomFor('skills'), tier, DISCIPLE_SKILL_LIST, [
    father.skills,
    mother.skills,
  ]);
  const talents = generateInheritedTalents(
    randomFor('talents'),
    spiritRootId,
    father.talents,
    mother.talents,
  );
  const { name, portraitSetId } = generateDisciple({
    seed,
    realm: 0,
    age: 0,
    surname: birth.surname,
    gender,
    spiritRootId,
    talents: talents.map(slot => ({ ...slot })),
    reservedNames,
  });
  return {
    ...birth,
    seed,
    name,
    gender,
    portraitSetId,
    fatherRosterIndex: father.rosterIndex,
    motherRosterIndex: mother.rosterIndex,
    spiritRootId,
    lifespan: generateLifespan(0, core.boneRoot, randomFor('lifespan')),
    core,
    skills,
    talents,
  };
}
