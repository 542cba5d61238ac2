/*
 * Applies a save entry to a member that has already been rebuilt, one group of fields at a time,
 * changing the record in place. Stored values may be malformed, so they are checked by type, then
 * clamped or looked up in a catalog. Depending on the field, a bad value either leaves the rebuilt
 * one or resets it to a default such as null or 0. Order matters where one field depends on
 * another, and the realm ceiling is refreshed last. What can't be read from a single entry comes
 * in a context built from the whole save.
 */
import { isNumber, readNumber } from '../../base/fields';
import { isGrade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import { getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { getActiveShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import type { GameSave } from '../../core/save/GameSave';
import { restoreMentorshipTeaching } from '../cultivation/MentorshipTeachingRules';
import { refreshDiscipleRealmCeiling } from '../cultivation/RealmCeilingRules';
import { getSpiritRootById } from '../cultivation/SpiritRootTable';
import type { DiscipleMentor, DiscipleRecord } from '../DiscipleRecord';
import {
  CULTIVATION_CORE_KEYS,
  createEmptyLoadoutSlots,
  DISCIPLE_SKILL_LIST,
  DISCIPLE_SPIRIT_ROOT_POSITIVE_TRAITS,
  isDiscipleIdentity,
  isRegularDiscipleIdentity,
  isSectPeakId,
  MAX_REALM_INDEX,
} from '../DiscipleTypes';
import { getDiscipleSurname, normalizeName } from '../generation/DiscipleNames';
import { isDisciplePortraitSetIdForGender } from '../generation/DisciplePortraits';
import { restoreInitialCoreStats, restoreInitialSkills } from '../generation/InitialSkillLearningRules';
import { listTripsUnderWay } from '../tripTable';
import type { DiscipleProgressEntry } from './DiscipleProgressEntry';
import { restoreTalentBonuses, restoreTalentSlots } from './TalentSlots';

/** Data from elsewhere in the save that affects how entries are read. */
export interface ProgressContext {
  /**
   * Compared with the end of an injury to tell whether a member is still hurt.
   */
  currentMonth: number;
  /** The ids of the trips that members may still be away on. */
  tripsUnderWay: ReadonlySet<string>;
  /** The stable indexes of all members that an entry names as its master. */
  mentors: ReadonlySet<number>;
}

/** The value clamped to a minimum, or the fallback when it isn't a number. */
function atLeast<Fallback>(min: number, value: unknown, fallback: Fallback): number | Fallback {
  // The fallback is returned as given, without the minimum, so callers can pass null to mean
  // unknown.
  return isNumber(value) ? Math.max(min, value) : fallback;
}

/**
 * Rounds down before applying the minimum: with a minimum of 1, 2.9 gives 2 and 0.4 gives 1.
 */
function wholeAtLeast<Fallback>(min: number, value: unknown, fallback: Fallback): number | Fallback {
  return isNumber(value) ? Math.max(min, Math.floor(value)) : fallback;
}

function textOrNull(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

/** The value if it is an id that `isKnown` accepts, otherwise null. */
function knownOrNull(value: unknown, isKnown: (id: string) => unknown): string | null {
  return typeof value === 'string' && isKnown(value) ? value : null;
}

function toName(value: unknown): string {
  return normalizeName(textOrNull(value));
}

/**
 * Filled from the scripture catalog on the first lookup and then kept, so later changes to the
 * catalog wouldn't show up here.
 */
let pillProductIds: ReadonlySet<string | undefined> | null = null;

function isPillProduct(id: string): boolean {
  pillProductIds ??= new Set(
    listScriptureCatalog().flatMap(scripture => (scripture.kind === 'danfang' ? [scripture.productId] : [])),
  );
  return pillProductIds.has(id);
}

function restoreMentor(stored: unknown): DiscipleMentor | undefined {
  if (typeof stored !== 'object' || stored === null) return undefined;
  const { rosterIndex, name, startedAtMonth, teaching } = stored as Partial<DiscipleMentor>;
  // A damaged record still yields a mentor, with -1 for an unusable index and a placeholder for a
  // blank name. createProgressContext skips negative indexes, so -1 never counts as a master.
  const mentor: DiscipleMentor = {
    rosterIndex: Number.isInteger(rosterIndex) && rosterIndex! >= 0 ? rosterIndex! : -1,
    name: textOrNull(name)?.trim() || '师父资料缺失',
    startedAtMonth: wholeAtLeast(0, startedAtMonth, 0),
  };
  const restored = restoreMentorshipTeaching(teaching);
  if (restored) mentor.teaching = restored;
  return mentor;
}

function restorePerson(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  member.initialSkills = restoreInitialSkills(entry.initialSkills, member.initialSkills);
  member.initialCoreStats = restoreInitialCoreStats(entry.initialCoreStats, member.initialCoreStats);
  const mentor = restoreMentor(entry.mentor);
  // The entry decides whether there is a mentor at all: without a stored one, a mentor set during
  // rebuilding is removed.
  if (mentor) member.mentor = mentor;
  else delete member.mentor;

  const name = toName(entry.name);
  // Name and surname change together. If the saved name is unusable, both stay as rebuilt, even
  // when a surname was saved; if only the surname is missing, it is derived from the saved name.
  if (name) {
    member.name = name;
    member.surname = toName(entry.surname) || getDiscipleSurname(name);
  }
  if (isDisciplePortraitSetIdForGender(member.gender, entry.portraitSetId)) {
    member.portraitSetId = entry.portraitSetId as string;
  }
  member.appearanceAge = wholeAtLeast(0, entry.appearanceAge, null);
  // Only meaningful together with an appearance age, so it is dropped when that is null.
  member.appearanceLifespanAtLock =
    member.appearanceAge === null ? null : wholeAtLeast(1, entry.appearanceLifespanAtLock, null);
  member.starred = Boolean(entry.starred);
}

/** The realm never decreases. Within a realm the saved progress wins, including losses from a failed breakthrough. */
function restoreCultivation(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  // For a member rebuilt at realm 2, a saved realm 3 with cultivation 40 gives 3 and 40, or 3 and
  // 0 if the cultivation isn't a number. A saved realm 1 is ignored along with its cultivation. A
  // missing realm counts as the rebuilt one, so the saved cultivation still applies.
  const realm = Math.min(MAX_REALM_INDEX, wholeAtLeast(0, entry.realm, member.realm));
  if (realm >= member.realm) {
    const isHigher = realm > member.realm;
    member.realm = realm;
    if (isNumber(entry.cultivation)) member.cultivation = clamp(entry.cultivation, 0, 100);
    else if (isHigher) member.cultivation = 0;
  }
  member.stuckSinceMonth = readNumber(entry.stuckSinceMonth, null);
}

function restoreLife(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  member.age = wholeAtLeast(1, entry.age, Math.max(1, Math.floor(member.age)));
  member.fallenAge = null;
  // The dead stop ageing, so the age at death replaces the saved age: age 63 with a fallenAge of
  // 60.8 gives 60 for both. A missing or negative fallenAge counts as unknown, and the age stands
  // in for it.
  if (entry.status === 'fallen') {
    const isAgeKnown = isNumber(entry.fallenAge) && entry.fallenAge >= 0;
    member.fallenAge = isAgeKnown ? Math.floor(entry.fallenAge as number) : member.age;
    member.age = member.fallenAge;
  }
  member.tribulationLifespanLoss = wholeAtLeast(0, entry.tribulationLifespanLoss, 0);
  // The loss has to be read first because it sets the lower bound. A saved lifespan of 0 stays 0
  // after a tribulation loss, but otherwise becomes 1.
  const leastLifespan = member.tribulationLifespanLoss > 0 ? 0 : 1;
  member.lifespan = wholeAtLeast(leastLifespan, entry.lifespan, member.lifespan);
  member.fallenAtMonth = wholeAtLeast(0, entry.fallenAtMonth, null);
  member.fallenReason = textOrNull(entry.fallenReason)?.trim() || null;
  member.monthsSpentDead = wholeAtLeast(0, entry.monthsSpentDead, 0);
  member.expelledAtMonth = wholeAtLeast(0, entry.expelledAtMonth, null);
}

function restoreAptitude(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  // Core stats and skills treat negatives differently: a saved -3 becomes 0 for a core stat, while
  // a skill ignores it and keeps the rebuilt value.
  for (const key of CULTIVATION_CORE_KEYS) member[key] = atLeast(0, entry[key], member[key]);
  for (const skill of DISCIPLE_SKILL_LIST) {
    const value: unknown = entry.skills?.[skill];
    if (isNumber(value) && value >= 0) member.skills[skill] = Math.floor(value);
  }
  // Replaces the rebuilt bonuses even when the entry has none. This comes before the slots, which
  // can be recovered from a recorded bonus.
  member.talentBonuses = restoreTalentBonuses(entry.talentBonuses);
  // With neither a saved list nor a valid bonus, the rebuilt talents stay. Otherwise the lists are
  // merged, and a slot saved as empty clears a rebuilt talent unless a bonus is recorded for that
  // slot.
  if (Array.isArray(entry.talents) || Object.keys(member.talentBonuses).length > 0) {
    member.talents = restoreTalentSlots(member.talents, entry.talents, member.talentBonuses);
  }

  member.spiritRootId = knownOrNull(entry.spiritRootId, getSpiritRootById) ?? member.spiritRootId;
  member.spiritRootScoreBonus = atLeast(0, entry.spiritRootScoreBonus, 0);
  member.spiritRootAptitudeBonus = atLeast(0, entry.spiritRootAptitudeBonus, 0);
  member.spiritRootRiskReduction = atLeast(0, entry.spiritRootRiskReduction, 0);
  // Starts empty, so that minimums set during rebuilding don't outlive an entry that lacks them.
  member.spiritRootTraitMinimums = {};
  for (const trait of DISCIPLE_SPIRIT_ROOT_POSITIVE_TRAITS) {
    const minimum: unknown = entry.spiritRootTraitMinimums?.[trait];
    if (isNumber(minimum)) member.spiritRootTraitMinimums[trait] = Math.max(0, minimum);
  }

  // Missing proficiencies become 0 rather than keeping the rebuilt value. Fractions are kept, so
  // 12.5 stays 12.5.
  const proficiency = entry.productionProficiency;
  member.alchemyProficiency = atLeast(0, entry.alchemyProficiency, 0);
  member.productionProficiency = {
    lianqi: atLeast(0, proficiency?.lianqi, 0),
    fulu: atLeast(0, proficiency?.fulu, 0),
    zhenfa: atLeast(0, proficiency?.zhenfa, 0),
    yaodao: atLeast(0, proficiency?.yaodao, 0),
  };
}

function restorePills(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  member.enlightenmentPillUses = Math.min(3, wholeAtLeast(0, entry.enlightenmentPillUses, 0));
  member.pillToxicity = isNumber(entry.pillToxicity) ? clamp(Math.round(entry.pillToxicity), 0, 100) : 0;
  member.pillToxicityRecoveryMonth = readNumber(entry.pillToxicityRecoveryMonth, null);
  // Filtered before rounding, so that no count of 0 is stored: 0.9 is dropped and 2.7 becomes 2.
  // The ids aren't checked against a catalog.
  member.memberPillUses = Object.fromEntries(
    Object.entries(entry.memberPillUses ?? {})
      .filter(([, uses]) => isNumber(uses) && uses >= 1)
      .map(([id, uses]) => [id, Math.floor(uses)]),
  );
  member.cultivationPillProductId = textOrNull(entry.cultivationPillProductId);
  member.cultivationPillSpeedBonus = wholeAtLeast(0, entry.cultivationPillSpeedBonus, 0);
  member.cultivationPillUntilMonth = readNumber(entry.cultivationPillUntilMonth, null);
  member.qingxinPillUntilMonth = readNumber(entry.qingxinPillUntilMonth, null);
  member.pregnancyCount = Math.min(2, wholeAtLeast(0, entry.pregnancyCount, 0));
}

/** Only these states survive a load; the services that assign work restore the others. */
function restoreState(
  member: DiscipleRecord,
  entry: DiscipleProgressEntry,
  { currentMonth, tripsUnderWay }: ProgressContext,
): void {
  member.injuredUntilMonth = readNumber(entry.injuredUntilMonth, null);
  member.currentHp = atLeast(0, entry.currentHp, null);
  member.injuryStartedAtMonth = wholeAtLeast(0, entry.injuryStartedAtMonth, null);
  member.injuryRecoveryMonths = wholeAtLeast(1, entry.injuryRecoveryMonths, null);
  // A task survives only while its trip is still under way; otherwise the member is free again.
  member.currentTask = knownOrNull(entry.currentTask, id => tripsUnderWay.has(id));

  // The end month itself no longer counts: someone injured until month 50 is hurt in month 49 but
  // not in month 50. No injury reads as month 0.
  const isHurt = (member.injuredUntilMonth ?? 0) > currentMonth;
  // Most members who are hurt on a commission go on with it, but a garrison's wounded lie where they fought.
  const goesOn = member.currentTask !== null && !(isHurt && entry.status === 'injured');
  // Death comes before any trip or injury. For a member on a trip and injured until month 50,
  // month 48 gives 'injured' if that was the saved status and 'out' if it wasn't. From month 50
  // on, both are 'out'.
  if (entry.status === 'fallen') member.status = 'fallen';
  else if (goesOn) member.status = 'out';
  else member.status = isHurt ? 'injured' : 'cultivating';
}

function restoreLoyalty(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  // The sect master has no loyalty value. For others without a usable saved number, the rebuilt
  // loyalty stays, and 100 fills in only where that is null, as for a member rebuilt as master but
  // saved with another identity.
  if (member.identity === 'sect_master') member.loyalty = null;
  else if (isNumber(entry.loyalty)) member.loyalty = clamp(entry.loyalty, 0, 100);
  else member.loyalty ??= 100;
}

function restoreRank(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  if (isDiscipleIdentity(entry.identity)) member.identity = entry.identity;
  if (isSectPeakId(entry.peak)) member.peak = entry.peak;
  // Has to follow both assignments above, since either half of the pair may come from the entry or
  // from rebuilding.
  if (member.identity === 'elder' && member.peak === 'main') member.identity = 'supreme_elder';
  member.identityAssignmentMode = entry.identityAssignmentMode === 'manual' ? 'manual' : 'auto';
  member.peakAssignmentMode = entry.peakAssignmentMode === 'manual' ? 'manual' : 'auto';
  // Runs once the identity is final, because the sect master is treated differently.
  restoreLoyalty(member, entry);
  member.previousIdentity = isDiscipleIdentity(entry.previousIdentity) ? entry.previousIdentity : null;
  member.previousPeak = isSectPeakId(entry.previousPeak) ? entry.previousPeak : null;
  const { rankBeforeOffices: rank } = entry;
  member.rankBeforeOffices = isRegularDiscipleIdentity(rank) ? rank : null;
  // Null is a valid saved value here and clears the position, while a missing field keeps the
  // rebuilt one.
  if (entry.position === null || typeof entry.position === 'string') member.position = entry.position;
}

function restoreLoadout(member: DiscipleRecord, entry: DiscipleProgressEntry): void {
  const { currentGongfaId } = entry;
  // A saved null means no gongfa and is applied; an id without a definition leaves the rebuilt one
  // in place.
  if (currentGongfaId === null || getGongfaDefinition(currentGongfaId)) {
    member.currentGongfaId = currentGongfaId!;
  }
  member.pendingGongfaId = knownOrNull(entry.pendingGongfaId, getGongfaDefinition);
  // The countdown exists only with a pending gongfa. If that id is no longer known the countdown
  // is 0; otherwise at least one month remains, even if 0 was saved.
  member.gongfaSwitchMonthsLeft = member.pendingGongfaId
    ? wholeAtLeast(1, entry.gongfaSwitchMonthsLeft, 1)
    : 0;
  member.chosenGongfaGrade = isGrade(entry.chosenGongfaGrade) ? entry.chosenGongfaGrade : null;

  member.equippedWeaponProductId = knownOrNull(entry.equippedWeaponProductId, getWeaponQipuByProductId);
  member.equippedWeaponInstanceId = textOrNull(entry.equippedWeaponInstanceId);
  // The number of slots comes from the empty loadout, not from the save, so surplus ids are
  // dropped and missing ones are null. An unknown id leaves its own slot empty without shifting
  // the others.
  member.equippedTalismanProductIds = createEmptyLoadoutSlots().map((_, slot) =>
    knownOrNull(entry.equippedTalismanProductIds?.[slot], getFupuDefinitionByProductId),
  );
  member.equippedPillProductIds = createEmptyLoadoutSlots().map((_, slot) =>
    knownOrNull(entry.equippedPillProductIds?.[slot], isPillProduct),
  );
  const olderIds = Array.isArray(entry.equippedActiveShentongIds) ? entry.equippedActiveShentongIds : [];
  // The list is consulted only when the single id isn't a string. A single id that turns out to be
  // unknown gives null and doesn't fall back to the list.
  const shentongId =
    textOrNull(entry.equippedActiveShentongId) ?? olderIds.find(id => typeof id === 'string');
  member.equippedActiveShentongId = knownOrNull(shentongId, getActiveShentongDefinition);
}

/** Applies saved progress to a rebuilt member. Missing or damaged fields keep their rebuilt values. */
export function restoreProgress(
  member: DiscipleRecord,
  entry: DiscipleProgressEntry,
  context: ProgressContext,
): void {
  restorePerson(member, entry);
  restoreCultivation(member, entry);
  restoreLife(member, entry);
  restoreAptitude(member, entry);
  restorePills(member, entry);
  restoreState(member, entry, context);
  restoreRank(member, entry);
  restoreLoadout(member, entry);
  // Comes last so that the ceiling is worked out from the restored member and not from the rebuilt
  // one.
  refreshDiscipleRealmCeiling(member);
}

/**
 * Reads all entries in one pass. Pupils of the same master add a single index, and missing or
 * negative indexes are skipped.
 */
export function createProgressContext(save: GameSave, currentMonth: number): ProgressContext {
  const mentors = new Set<number>();
  for (const entry of Object.values(save.disciples ?? {})) {
    const rosterIndex = entry?.mentor?.rosterIndex;
    if (Number.isInteger(rosterIndex) && rosterIndex! >= 0) mentors.add(rosterIndex!);
  }
  return { currentMonth, tripsUnderWay: listTripsUnderWay(save), mentors };
}
