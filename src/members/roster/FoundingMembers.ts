/*
 * Generates the sect's first members from the seed in the save's setup. The sect master is built
 * first, followed by a master for each professional peak open at the start or, for older saves, by
 * two disciples. Masters get their bonuses, are trained up to their starting age and then have
 * their initial values recorded. Random numbers come from the seed with fixed offsets and salts,
 * and names are reserved in build order, so changing either can alter the founders of existing
 * games.
 */
import { mulberry32, rollBetween } from '../../base/random';
import { GONGFA_ELEMENTS, type GongfaElement } from '../../catalogs/gongfa/GongfaTypes';
import type { GameSave } from '../../core/save/GameSave';
import type { StartSetupRecord } from '../../core/save/StartSetupData';
import { createInitialUnlockedPeaks } from '../../sect/peaks/PeakUnlockRules';
import { DEFAULT_ENVIRONMENT_AURA, getPlayerBreakthroughSuccessRate } from '../cultivation/CultivationMath';
import { refreshDiscipleRealmCeiling } from '../cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DISCIPLE_SKILL_LIST, type DiscipleCoreStat, type DiscipleSkill } from '../DiscipleTypes';
import { generateDisciple } from '../generation/DiscipleGenerator';
import type { NameReservation } from '../generation/DiscipleNames';
import { PORTRAIT_LOOK_COUNT } from '../generation/DisciplePortraits';
import { captureInitialCoreStats } from '../generation/InitialSkillLearningRules';
import { deriveCultivationProgressAtAge } from '../generation/LifePathSimulation';
import type { ProfessionalPeakId } from '../peaks';

/**
 * Used whenever there is no setup, so changing it would replace the founders of those games.
 */
const DEFAULT_FOUNDING_SEED = 20260718;
/** From this version on a sect starts with its peak masters. */
const PEAK_MASTER_ROSTER_VERSION = 2;
/**
 * The salts give loyalty and life path separate random sequences, although both start from the
 * same seed.
 */
const LOYALTY_SALT = 745649109;
const LIFE_PATH_SALT = 1135208221;

const MOTIVE_BONUSES: Readonly<Partial<Record<string, readonly [DiscipleCoreStat, number]>>> = {
  fortune: ['fortune', 40],
  physique: ['boneRoot', 15],
  aptitude: ['insight', 30],
  dao_heart: ['daoHeart', 40],
  spiritual_sense: ['divineSense', 30],
  authority: ['prestige', 40],
};

const TALENT_SKILLS: Readonly<Partial<Record<string, DiscipleSkill>>> = {
  sword: 'wudao',
  alchemy: 'dandao',
  crafting: 'lianqi',
  formation: 'zhenfa',
  talisman: 'fulu',
  medicine: 'yaodao',
};

interface PeakMasterProfile {
  /**
   * Added to the sect's seed. It differs for each peak, so that no two masters are generated from
   * the same seed: with seed 1000, dan gets 2201 and wu 2301.
   */
  readonly seedOffset: number;
  readonly spiritRootId: string;
  readonly specialty: DiscipleSkill;
}

const PEAK_MASTER_PROFILES: Readonly<Record<ProfessionalPeakId, PeakMasterProfile>> = {
  dan: { seedOffset: 1201, spiritRootId: 'wood_water_fire', specialty: 'dandao' },
  wu: { seedOffset: 1301, spiritRootId: 'metal_water_fire', specialty: 'wudao' },
  qi: { seedOffset: 1401, spiritRootId: 'metal_fire_earth', specialty: 'lianqi' },
  fu: { seedOffset: 1501, spiritRootId: 'metal_wood_water', specialty: 'fulu' },
  zhen: { seedOffset: 1601, spiritRootId: 'metal_water_earth', specialty: 'zhenfa' },
};

/** A deterministic integer in an inclusive range, derived from the seed and salt. */
export function rollFromSeed(seed: number, salt: number, min: number, max: number): number {
  // XOR gives a signed 32-bit number, which `>>> 0` makes unsigned. A new generator is made for
  // each call, so the result does not depend on earlier rolls.
  return rollBetween(mulberry32((seed ^ salt) >>> 0), min, max);
}

const rollFounderLoyalty = (seed: number) => rollFromSeed(seed, LOYALTY_SALT, 90, 100);

/**
 * A choice that is neither 'variant' nor a known element gives undefined, so the generator is
 * handed no root.
 */
function resolveRulerSpiritRoot(choice: string | undefined): string | undefined {
  if (choice === 'variant') return 'thunder';
  return GONGFA_ELEMENTS.includes(choice as GongfaElement) ? choice : undefined;
}

/** Gives a founder the realm that cultivating until that age would have reached. */
function trainToAge(member: DiscipleRecord, seed: number): void {
  // The simulation below is given the ceiling, so it has to be current first.
  refreshDiscipleRealmCeiling(member);
  const progress = deriveCultivationProgressAtAge(
    mulberry32((seed ^ LIFE_PATH_SALT) >>> 0),
    member.age,
    member.spiritRootId,
    member.insight,
    member.realmCeiling,
    {
      forceLevel: 1,
      environmentAura: DEFAULT_ENVIRONMENT_AURA,
      // The rate is a percentage and the simulation takes a fraction: 45 becomes 0.45.
      breakthroughSuccessRate: (realm, ceiling) =>
        getPlayerBreakthroughSuccessRate(realm, ceiling, member.daoHeart) / 100,
    },
  );
  member.realm = progress.realm;
  member.cultivation = progress.cultivation;
  refreshDiscipleRealmCeiling(member);
}

/** Records the founding bonuses as innate values. */
export function captureInitialAttributes(member: DiscipleRecord): void {
  member.initialSkills = { ...member.skills };
  member.initialCoreStats = captureInitialCoreStats(member);
}

export function buildSectMaster(
  setup: StartSetupRecord | null,
  seed: number,
  reservedNames: NameReservation,
): DiscipleRecord {
  const member = generateDisciple({
    seed,
    identity: 'sect_master',
    spiritRootId: resolveRulerSpiritRoot(setup?.spiritualRoot),
    realm: 1,
    name: setup?.rulerName,
    gender: setup?.rulerGender ?? 'male',
    portraitSetId: setup?.rulerPortraitSetId,
    age: 30,
    lifespan: 100,
    reservedNames,
  });
  // The sect master has no loyalty value, and the progress entry stores the null as it is.
  member.loyalty = null;
  if (setup) {
    // The empty list leaves both names undefined for an unlisted motive, so no bonus is added.
    const [stat, amount] = MOTIVE_BONUSES[setup.rulerMotive] ?? [];
    if (stat && amount) member[stat] += amount;
    const skill = TALENT_SKILLS[setup.talent];
    // A skill of 20 becomes 60 by the minimum, and one of 45 becomes 75.
    if (skill) member.skills[skill] = Math.max(member.skills[skill] + 30, 60);
  }
  // Runs after the bonuses, because insight and dao heart are inputs of the training.
  trainToAge(member, seed);
  member.starred = true;
  captureInitialAttributes(member);
  return member;
}

/** Raises a peak master's specialty to lead the other skills by 8 points. */
function raiseSpecialty(skills: DiscipleRecord['skills'], specialty: DiscipleSkill): void {
  const others = DISCIPLE_SKILL_LIST.filter(skill => skill !== specialty);
  const highest = Math.max(...others.map(skill => skills[skill]));
  // With a specialty of 50 and a best other skill of 70 this gives 78. With a best other skill of
  // 97 the sum of 105 is cut to 100.
  skills[specialty] = Math.min(100, Math.max(skills[specialty], 62, highest + 8));
  const limit = Math.max(0, skills[specialty] - 8);
  // Matters when the cap was reached: with the specialty at 100, another skill of 97 drops to 92.
  for (const skill of others) skills[skill] = Math.min(skills[skill], limit);
}

export function buildInitialPeakMaster(
  peak: ProfessionalPeakId,
  seed: number,
  reservedNames: NameReservation,
): DiscipleRecord {
  const { seedOffset, spiritRootId, specialty } = PEAK_MASTER_PROFILES[peak];
  const peakSeed = (seed + seedOffset) >>> 0;
  // The age is between 29 and 32 and follows from the seed: 2301 shifted right by 5 bits is 71,
  // whose remainder of 3 gives 32.
  const member = generateDisciple({
    seed: peakSeed,
    identity: 'peak_master',
    peak,
    spiritRootId,
    realm: 1,
    age: 29 + ((peakSeed >>> 5) % 4),
    reservedNames,
  });
  member.previousIdentity = 'inner_disciple';
  member.previousPeak = peak;
  // Precedes the capture below, so that the raised specialty counts as innate.
  raiseSpecialty(member.skills, specialty);
  member.loyalty = rollFounderLoyalty(peakSeed);
  trainToAge(member, peakSeed);
  captureInitialAttributes(member);
  return member;
}

/** Every peak that is open from the start has its master. */
export function resolveInitialPeakMasterPeaks(setup: StartSetupRecord): readonly ProfessionalPeakId[] {
  return createInitialUnlockedPeaks(setup.pursuit).filter(peak => peak !== 'main');
}

/** The two disciples that the first version of the game began with. */
function buildLegacyDisciples(seed: number, reservedNames: NameReservation): DiscipleRecord[] {
  const build = (offset: number, options: Partial<Parameters<typeof generateDisciple>[0]>) =>
    generateDisciple({ seed: seed + offset, gender: 'female', lifespan: 100, reservedNames, ...options });

  // A removed founder is still generated to reserve her name; otherwise the later founders' names would change.
  build(101, { identity: 'supreme_elder', realm: 10, portraitSetId: 'f001', age: 70 });
  const disciples = [
    build(201, { identity: 'outer_disciple', realm: 1, portraitSetId: 'f002', age: 12 }),
    build(301, { identity: 'outer_disciple', realm: 0, portraitSetId: 'f003', age: 45 }),
  ];
  // The offsets repeat those of the two builds above, so each loyalty follows from that disciple's
  // own seed.
  disciples[0].loyalty = rollFounderLoyalty(seed + 201);
  disciples[1].loyalty = rollFounderLoyalty(seed + 301);
  return disciples;
}

/** The master looks as chosen. Founders who share a set take its last looks, which recruits reach last. */
function assignLooks(founders: DiscipleRecord[]): DiscipleRecord[] {
  for (const [index, founder] of founders.entries()) {
    const doubles = founders.slice(0, index).filter(other => other.portraitSetId === founder.portraitSetId);
    // If there were 4 looks, the first founder with a set would get 4 % 4 = 0, the second 3 and
    // the third 2.
    founder.portraitLook = (PORTRAIT_LOOK_COUNT - doubles.length) % PORTRAIT_LOOK_COUNT;
  }
  return founders;
}

/** The first members of the roster, identical at every load except for their ids. */
export function buildFoundingMembers(
  save: GameSave | null,
  reservedNames: NameReservation,
): DiscipleRecord[] {
  const setup = save?.setup ?? null;
  const seed = setup?.seed ?? DEFAULT_FOUNDING_SEED;
  const sectMaster = buildSectMaster(setup, seed, reservedNames);
  // A save without a roster version counts as version 1 and, like a game without a setup, gets the
  // two legacy disciples.
  const others =
    setup && (save?.initialRosterVersion ?? 1) >= PEAK_MASTER_ROSTER_VERSION
      ? resolveInitialPeakMasterPeaks(setup).map(peak => buildInitialPeakMaster(peak, seed, reservedNames))
      : buildLegacyDisciples(seed, reservedNames);
  return assignLooks([sectMaster, ...others]);
}
