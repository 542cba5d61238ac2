/*
 * Builds a complete member record from a seed and a set of options. One seeded generator supplies
 * the root, stats, name, age, skills, talents and loyalty in turn, so each value depends on how
 * many numbers were used before it. Gender and portrait come from the seed itself and use none.
 * Once the record exists, talent bonuses are applied, the realm ceiling is refreshed and the
 * starting values are recorded, in that order. The id helpers separate the part of a generated id
 * that comes from the seed from the counter behind it.
 */
import { mulberry32, rollBetween } from '../../base/random';
import { clamp } from '../../base/rounding';
import { NO_CULTIVATION_PILL, NO_PENDING_GONGFA, UNHURT } from '../clearedFields';
import { refreshDiscipleRealmCeiling } from '../cultivation/RealmCeilingRules';
import {
  drawSpiritRoot,
  getSpiritRootById,
  type SpiritRootDefinition,
  type SpiritRootGrade,
} from '../cultivation/SpiritRootTable';
import type { DiscipleRecord, TalentSlot } from '../DiscipleRecord';
import {
  createEmptyLoadoutSlots,
  type DiscipleGender,
  type DiscipleIdentity,
  type DiscipleSkill,
  getMajorRealmTier,
  type SectPeakId,
} from '../DiscipleTypes';
import { clampDiscipleAttributes } from '../stats/DiscipleAttributeRules';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { generateTalents } from '../talents/TalentDraws';
import { applyPermanentTalentEffect } from '../talents/TalentPermanentEffects';
import { generateLifespan } from './DiscipleLifespan';
import { drawDiscipleName, getDiscipleSurname, type NameReservation } from './DiscipleNames';
import { isDisciplePortraitSetIdForGender, pickDisciplePortraitSetId } from './DisciplePortraits';
import { captureInitialCoreStats } from './InitialSkillLearningRules';

export interface DiscipleGenerationOptions {
  /** The same seed and options generate the same person. */
  seed: number;
  identity?: DiscipleIdentity;
  peak?: SectPeakId;
  /**
   * Defaults to 1, and negative values become 0.
   */
  realm?: number;
  /**
   * An id that is not in the root table is ignored and a root is drawn.
   */
  spiritRootId?: string;
  /**
   * Without it, an even seed gives a male and an odd seed a female.
   */
  gender?: DiscipleGender;
  /**
   * Taken as it is, even if it is already reserved.
   */
  name?: string;
  /** Used only when the name is generated. */
  surname?: string;
  /** Names already in use; the new name is added to them. */
  reservedNames?: NameReservation;
  age?: number;
  /**
   * Raised to at least one year more than the age.
   */
  lifespan?: number;
  /**
   * Ignored unless it belongs to the member's gender.
   */
  portraitSetId?: string;
  /**
   * An empty list gives a member without talents; leaving it out draws them.
   */
  talents?: TalentSlot[];
}

type Range = readonly [lowest: number, highest: number];

/** The range of each of the six core stats, by spirit root grade. */
const CORE_STAT_RANGES: Readonly<Record<SpiritRootGrade, Range>> = {
  mixed: [30, 70],
  pseudo: [35, 70],
  true: [40, 70],
  earth: [45, 70],
  heaven: [55, 75],
  variant: [55, 80],
};

/**
 * `wudao` and `waiwu` are rolled directly within these ranges. For the five crafts the ranges are
 * limits, applied after the root's bonus has been added to a smaller roll.
 */
export const SPIRIT_ROOT_SKILL_RANGES: Readonly<
  Record<SpiritRootGrade, Readonly<Record<DiscipleSkill, Range>>>
> = Object.freeze({
  mixed: {
    wudao: [30, 85],
    dandao: [51, 81],
    lianqi: [49, 79],
    zhenfa: [50, 80],
    fulu: [43, 73],
    yaodao: [50, 80],
    waiwu: [20, 50],
  },
  pseudo: {
    wudao: [35, 85],
    dandao: [46, 84],
    lianqi: [47, 83],
    zhenfa: [43, 82],
    fulu: [41, 75],
    yaodao: [45, 83],
    waiwu: [20, 50],
  },
  true: {
    wudao: [40, 85],
    dandao: [42, 88],
    lianqi: [44, 87],
    zhenfa: [40, 85],
    fulu: [42, 77],
    yaodao: [41, 88],
    waiwu: [20, 50],
  },
  earth: {
    wudao: [45, 85],
    dandao: [45, 96],
    lianqi: [40, 95],
    zhenfa: [45, 95],
    fulu: [45, 83],
    yaodao: [45, 96],
    waiwu: [20, 50],
  },
  heaven: {
    wudao: [50, 85],
    dandao: [50, 94],
    lianqi: [50, 91],
    zhenfa: [50, 92],
    fulu: [50, 81],
    yaodao: [50, 92],
    waiwu: [40, 65],
  },
  variant: {
    wudao: [55, 85],
    dandao: [50, 89],
    lianqi: [50, 90],
    zhenfa: [50, 96],
    fulu: [55, 91],
    yaodao: [50, 86],
    waiwu: [40, 70],
  },
});

/** The range before the root's bonus for the craft is added. */
const CRAFT_RANGE: Range = [20, 50];
/**
 * The wider roll lets `lianqi` reach its limit of 90 for this grade: the best crafting trait among
 * variant roots is 58, and 61 + 58 / 2 = 90.
 */
const VARIANT_REFINING_RANGE: Range = [20, 61];

function roll(random: () => number, range: Range): number {
  return rollBetween(random, ...range);
}

/**
 * The properties of the returned object are evaluated from top to bottom, and each uses the
 * generator, so their order is part of what a seed means. Sorting them differently would give
 * existing members other skills.
 */
function drawSkills(random: () => number, root: SpiritRootDefinition): Record<DiscipleSkill, number> {
  const ranges = SPIRIT_ROOT_SKILL_RANGES[root.grade];
  const drawCraft = (skill: DiscipleSkill, trait: number, range = CRAFT_RANGE) => {
    // Half the trait is added to the roll. The fire root with alchemy 88 gets 64 to 94 for
    // `dandao`, inside its limits of 50 to 94; the metal root with alchemy 30 gets 35 to 65, so
    // low rolls are lifted to 50.
    return clamp(Math.round(roll(random, range) + trait / 2), ...ranges[skill]);
  };
  return {
    wudao: roll(random, ranges.wudao),
    dandao: drawCraft('dandao', root.alchemy),
    lianqi: drawCraft(
      'lianqi',
      root.crafting,
      root.grade === 'variant' ? VARIANT_REFINING_RANGE : CRAFT_RANGE,
    ),
    zhenfa: drawCraft('zhenfa', root.formation),
    fulu: drawCraft('fulu', root.talisman),
    yaodao: drawCraft('yaodao', (root.herbalism + root.healing) / 2),
    waiwu: roll(random, ranges.waiwu),
  };
}

/**
 * Realm 0 gives ages 12 to 17. Later realms of tier 0 give 14 to 21 plus up to `realm - 1` years,
 * and tier 2, for example, gives 54 to 73. Tier 0 above realm 0 uses two random numbers and the
 * other cases one, so a different realm also changes what is drawn afterwards.
 */
function drawAge(random: () => number, realm: number): number {
  if (realm === 0) return 12 + Math.floor(6 * random());
  const tier = getMajorRealmTier(realm);
  if (tier === 0) return 14 + Math.floor(8 * random()) + Math.floor(realm * random());
  return 24 + Math.floor(20 * random()) + 30 * (tier - 1);
}

/** Applies the permanent bonuses of a person's talents. */
export function applyTalentStatsToDisciple(member: DiscipleRecord): void {
  // Talents that are unknown, have no grade or are marked as pending are passed over and stay in
  // the member's list.
  for (const { slot, talentId, grade } of member.talents) {
    const talent = getTalentDefinition(talentId);
    if (talent && grade && !talent.pendingSystem) applyPermanentTalentEffect(member, slot, talent, grade);
  }
  // Runs once after all bonuses, so the limits apply to their sum and not to each step.
  clampDiscipleAttributes(member);
}

/**
 * Ids that are meant to be permanent must not begin with this, since the prefix is the sole test
 * for a generated id.
 */
const GENERATED_ID_PREFIX = 'disciple_';

/** Whether an id is valid only until the next load. Founders keep such ids; all other members get a permanent one. */
export function isGeneratedDiscipleId(id: string): boolean {
  return id.startsWith(GENERATED_ID_PREFIX);
}

/** The part of an id that is the same after every load, for seeding rolls. */
export function getLastingDiscipleId(id: string): string {
  // `disciple_25_7` becomes `disciple_25`. The counter depends on how many members were generated
  // earlier, so a roll seeded with the full id could differ after a load.
  return isGeneratedDiscipleId(id) ? id.slice(0, id.lastIndexOf('_')) : id;
}

/** Distinguishes the ids of people generated from the same seed. */
let generatedCount = 0;

/**
 * Generates a complete person. Random numbers are drawn in a fixed order, even where an option overrides the result:
 * members are regenerated at every load, so one draw more or less would change who they are.
 */
export function generateDisciple(options: DiscipleGenerationOptions): DiscipleRecord {
  const { seed, identity = 'outer_disciple', peak = 'main', reservedNames } = options;
  const random = mulberry32(seed);
  const realm = Math.max(0, options.realm ?? 1);
  // A known root id leaves the two numbers of the root draw unused, which shifts everything after
  // it. Regenerating a member therefore needs the same option each time.
  const root = getSpiritRootById(options.spiritRootId) ?? drawSpiritRoot(random);
  const coreRange = CORE_STAT_RANGES[root.grade];
  const boneRoot = roll(random, coreRange);
  // Bone root and insight are drawn ahead of the other core stats. The lifespan below needs the
  // bone root, and moving the remaining four up here would change every existing person.
  const insight = roll(random, coreRange);

  // `>>> 0` reads the seed as an unsigned 32-bit number, so the parity test also works for
  // negative seeds.
  const gender = options.gender ?? ((seed >>> 0) % 2 === 0 ? 'male' : 'female');
  const name = options.name ?? drawDiscipleName(random, gender, reservedNames, options.surname);
  // A drawn name is reserved by `drawDiscipleName` itself, so just the given name has to be added
  // here.
  if (options.name !== undefined) reservedNames?.add(name);

  const drawnAge = drawAge(random, realm);
  // The generator must be passed, because the default source is `Time.random`, which does not
  // follow the seed.
  const drawnLifespan = generateLifespan(realm, boneRoot, random);
  const age = Math.max(0, options.age ?? drawnAge);
  // Keeps at least one year of life ahead: age 50 with lifespan 20 gives 51.
  const lifespan = Math.max(age + 1, options.lifespan ?? drawnLifespan);
  const portraitSetId = isDisciplePortraitSetIdForGender(gender, options.portraitSetId)
    ? options.portraitSetId
    : pickDisciplePortraitSetId(gender, seed);
  const id = `${GENERATED_ID_PREFIX}${seed.toString(36)}_${++generatedCount}`;

  const fortune = roll(random, coreRange);
  const daoHeart = roll(random, coreRange);
  const divineSense = roll(random, coreRange);
  const prestige = roll(random, coreRange);
  const skills = drawSkills(random, root);
  const talents = options.talents ?? generateTalents(random, root.id);
  // A whole number from 45 to 79.
  const loyalty = 45 + Math.floor(35 * random());

  const member: DiscipleRecord = {
    id,
    name,
    surname: options.surname ?? getDiscipleSurname(name),
    bornAtMonth: null,
    fatherRosterIndex: null,
    motherRosterIndex: null,
    fatherName: null,
    motherName: null,
    gender,
    portraitSetId,
    age,
    lifespan,
    appearanceAge: null,
    appearanceLifespanAtLock: null,
    realm,
    realmCeiling: realm,
    stuckSinceMonth: null,
    cultivation: 0,
    identity,
    peak,
    previousIdentity: null,
    previousPeak: null,
    starred: false,
    spiritRootId: root.id,
    spiritRootScoreBonus: 0,
    spiritRootAptitudeBonus: 0,
    spiritRootRiskReduction: 0,
    spiritRootTraitMinimums: {},
    currentGongfaId: null,
    equippedWeaponProductId: null,
    equippedWeaponInstanceId: null,
    equippedTalismanProductIds: createEmptyLoadoutSlots(),
    equippedPillProductIds: createEmptyLoadoutSlots(),
    equippedActiveShentongId: null,
    ...NO_PENDING_GONGFA,
    boneRoot,
    insight,
    fortune,
    daoHeart,
    divineSense,
    prestige,
    skills,
    enlightenmentPillUses: 0,
    pillToxicity: 0,
    pillToxicityRecoveryMonth: null,
    memberPillUses: {},
    ...NO_CULTIVATION_PILL,
    qingxinPillUntilMonth: null,
    pregnancyCount: 0,
    talents,
    loyalty,
    position: null,
    currentTask: null,
    status: 'cultivating',
    ...UNHURT,
    cultivationSpeedPercent: 100,
    location: '宗门',
    initialSkills: {},
    initialCoreStats: {},
    talentBonuses: {},
  };
  // Has to come before the steps below, so that the ceiling and the recorded starting values are
  // taken from a member whose talents already count.
  applyTalentStatsToDisciple(member);
  refreshDiscipleRealmCeiling(member);
  // A copy, so that skills gained later do not change the recorded start.
  member.initialSkills = { ...member.skills };
  member.initialCoreStats = captureInitialCoreStats(member);
  return member;
}
