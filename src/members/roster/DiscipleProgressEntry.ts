/*
 * Turns a roster member into the entry that the save keeps for it. The write first settles a
 * fallen member's age, then assigns the whole entry in one step, rounding and limiting some
 * numbers on the way. Lists and maps are copied instead of assigned, and for several of them the
 * stored one stays in place when its contents are equal.
 */
import { clamp, roundTo } from '../../base/rounding';
import type { DiscipleMentor, DiscipleRecord, TalentSlot } from '../DiscipleRecord';
import { getDiscipleSurname } from '../generation/DiscipleNames';
import { isFallen } from '../membership';

/**
 * The stored part of a member's record, which holds the progress made in play. Any stored field may be missing or
 * damaged.
 */
export type DiscipleProgressEntry = Omit<
  Partial<DiscipleRecord>,
  | 'id'
  | 'gender'
  | 'bornAtMonth'
  | 'fatherRosterIndex'
  | 'motherRosterIndex'
  | 'fatherName'
  | 'motherName'
  | 'realmCeiling'
  | 'cultivationSpeedPercent'
  | 'location'
  | 'generationSeed'
> & {
  /** The older form of `equippedActiveShentongId`. */
  equippedActiveShentongIds?: unknown;
};

/** Reuses the stored list or map when it is equal, so that an unchanged member causes no allocations. */
function keepOrCopy<T extends object>(stored: T | undefined, current: T): T {
  const keys = Object.keys(current) as (keyof T)[];
  // The key counts must match too, because only the current keys are compared. Otherwise a stored
  // { a: 1, b: 2 } would pass as equal to a current { a: 1 } and keep the outdated b.
  if (
    stored &&
    Object.keys(stored).length === keys.length &&
    keys.every(key => stored[key] === current[key])
  ) {
    return stored;
  }
  // Spreading an array into an object literal would leave a plain object with index keys, so
  // arrays are copied separately.
  return (Array.isArray(current) ? [...current] : { ...current }) as T;
}

/**
 * Slots are objects, which `keepOrCopy` would compare by identity, so their fields are compared
 * here. A further field must join the comparison, or a change to it alone would not be stored.
 */
function keepOrCopyTalents(stored: TalentSlot[] | undefined, current: readonly TalentSlot[]): TalentSlot[] {
  const isSame = ({ slot, talentId, grade }: TalentSlot, index: number) => {
    // `stored` is defined here, because the length check below runs first. A damaged list may
    // still hold an empty place, hence the optional access.
    const before = stored![index];
    return before?.slot === slot && before.talentId === talentId && before.grade === grade;
  };
  if (stored?.length === current.length && current.every(isSame)) return stored;
  // Copying the array alone would leave the entry and the member sharing the slot objects.
  return current.map(slot => ({ ...slot }));
}

function copyMentor(mentor: DiscipleMentor): DiscipleMentor {
  // The outer spread is shallow, so `teaching` needs its own copy.
  return mentor.teaching ? { ...mentor, teaching: { ...mentor.teaching } } : { ...mentor };
}

/** A fallen member stops ageing. */
export function freezeFallenAge(member: DiscipleRecord): void {
  if (!isFallen(member)) return;
  // The first recorded age wins: with 80 recorded and an age of 83, the age goes back to 80.
  member.fallenAge ??= member.age;
  member.age = member.fallenAge;
}

/** Updates a member's entry in place, or creates it. */
export function writeProgressEntry(
  stored: DiscipleProgressEntry | undefined,
  member: DiscipleRecord,
): DiscipleProgressEntry {
  // Must come before `age` is read below, or the entry would get the age from before the freeze.
  freezeFallenAge(member);
  const cultivation = roundTo(member.cultivation, 2);
  const { realm, age, starred } = member;
  const entry: DiscipleProgressEntry = stored ?? { realm, cultivation, age, starred };
  // The literal is evaluated in full before anything is assigned, so `entry.talents` and the other
  // reads from the entry still see the stored values. A loyalty of 104 is stored as 100 while null
  // stays null, a pregnancy count of 2.9 becomes 2, and a mode other than 'manual' becomes 'auto'.
  Object.assign(entry, {
    name: member.name,
    initialSkills: { ...member.initialSkills },
    initialCoreStats: { ...member.initialCoreStats },
    hasAcceptedDisciple: member.hasAcceptedDisciple === true,
    mentor: member.mentor && copyMentor(member.mentor),
    surname: member.surname || getDiscipleSurname(member.name),
    realm,
    cultivation,
    age,
    lifespan: member.lifespan,
    tribulationLifespanLoss: member.tribulationLifespanLoss ?? 0,
    boneRoot: member.boneRoot,
    insight: member.insight,
    divineSense: member.divineSense,
    fortune: member.fortune,
    daoHeart: member.daoHeart,
    prestige: member.prestige,
    talentBonuses: Object.fromEntries(
      Object.entries(member.talentBonuses ?? {}).map(([slot, bonus]) => [slot, { ...bonus }]),
    ),
    talents: keepOrCopyTalents(entry.talents, member.talents),
    appearanceAge: member.appearanceAge,
    appearanceLifespanAtLock: member.appearanceLifespanAtLock,
    spiritRootId: member.spiritRootId,
    spiritRootScoreBonus: Math.max(0, member.spiritRootScoreBonus ?? 0),
    spiritRootAptitudeBonus: Math.max(0, member.spiritRootAptitudeBonus ?? 0),
    spiritRootRiskReduction: Math.max(0, member.spiritRootRiskReduction ?? 0),
    spiritRootTraitMinimums: { ...member.spiritRootTraitMinimums },
    starred,
    loyalty: member.loyalty === null ? null : roundTo(clamp(member.loyalty, 0, 100), 6),
    portraitSetId: member.portraitSetId,
    stuckSinceMonth: member.stuckSinceMonth,
    identity: member.identity,
    identityAssignmentMode: member.identityAssignmentMode === 'manual' ? 'manual' : 'auto',
    peak: member.peak,
    peakAssignmentMode: member.peakAssignmentMode === 'manual' ? 'manual' : 'auto',
    previousIdentity: member.previousIdentity,
    previousPeak: member.previousPeak,
    rankBeforeOffices: member.rankBeforeOffices ?? null,
    position: member.position,
    currentGongfaId: member.currentGongfaId,
    equippedWeaponProductId: member.equippedWeaponProductId,
    equippedWeaponInstanceId: member.equippedWeaponInstanceId,
    equippedTalismanProductIds: keepOrCopy(
      entry.equippedTalismanProductIds,
      member.equippedTalismanProductIds,
    ),
    equippedPillProductIds: keepOrCopy(entry.equippedPillProductIds, member.equippedPillProductIds),
    injuredUntilMonth: member.injuredUntilMonth,
    currentHp: member.currentHp,
    injuryStartedAtMonth: member.injuryStartedAtMonth,
    injuryRecoveryMonths: member.injuryRecoveryMonths,
    equippedActiveShentongId: member.equippedActiveShentongId,
    pendingGongfaId: member.pendingGongfaId,
    gongfaSwitchMonthsLeft: member.gongfaSwitchMonthsLeft,
    chosenGongfaGrade: member.chosenGongfaGrade ?? null,
    enlightenmentPillUses: member.enlightenmentPillUses,
    pillToxicity: member.pillToxicity,
    pillToxicityRecoveryMonth: member.pillToxicityRecoveryMonth,
    memberPillUses: keepOrCopy(entry.memberPillUses, member.memberPillUses),
    cultivationPillProductId: member.cultivationPillProductId,
    cultivationPillSpeedBonus: member.cultivationPillSpeedBonus,
    cultivationPillUntilMonth: member.cultivationPillUntilMonth,
    qingxinPillUntilMonth: member.qingxinPillUntilMonth ?? null,
    pregnancyCount: clamp(Math.floor(member.pregnancyCount ?? 0), 0, 2),
    status: member.status,
    currentTask: member.currentTask,
    fallenAtMonth: member.fallenAtMonth,
    fallenAge: isFallen(member) ? member.fallenAge : null,
    fallenReason: member.fallenReason,
    monthsSpentDead: member.monthsSpentDead ?? 0,
    expelledAtMonth: member.expelledAtMonth ?? null,
    skills: keepOrCopy(entry.skills, member.skills),
    alchemyProficiency: member.alchemyProficiency ?? 0,
    productionProficiency: { lianqi: 0, fulu: 0, zhenfa: 0, yaodao: 0, ...member.productionProficiency },
  } satisfies DiscipleProgressEntry);
  // The assignment leaves the key behind with an empty value when there is no mentor.
  if (!member.mentor) delete entry.mentor;
  // Object.assign keeps keys it is not given, so the older form would survive beside the id just
  // written.
  delete entry.equippedActiveShentongIds;
  return entry;
}
