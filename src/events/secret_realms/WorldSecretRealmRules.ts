import { clamp } from '../../base/rounding';
import { formatMonth } from '../../core/time/calendar';
import { isNotLater, TIME_TOLERANCE } from '../../core/time/timePoints';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getMajorRealmTier, MAJOR_REALM_NAMES } from '../../members/DiscipleTypes';
import { isFit } from '../../members/membership';
import {
  CULTIVATION_ATTRIBUTE_NAMES,
  DISCIPLE_ATTRIBUTE_CAP,
} from '../../members/stats/DiscipleAttributeRules';
import type { TripId } from '../../members/tripTable';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import type {
  SecretRealm,
  SecretRealmAttribute,
  SecretRealmOpening,
  SecretRealmParty,
  SecretRealmRound,
  SecretRealmTrainingReward,
} from './SecretRealm';

export const SECRET_REALM_ATTRIBUTES: readonly SecretRealmAttribute[] = Object.freeze([
  'boneRoot',
  'insight',
  'fortune',
  'daoHeart',
  'divineSense',
]);

export const SECRET_REALM_ATTRIBUTE_NAMES: Readonly<Record<SecretRealmAttribute, string>> =
  CULTIVATION_ATTRIBUTE_NAMES;

export const SECRET_REALM_NAMES: Readonly<Record<SecretRealmAttribute, string>> = Object.freeze({
  boneRoot: '青玄秘境',
  insight: '悟真秘境',
  fortune: '鸿运秘境',
  daoHeart: '问心秘境',
  divineSense: '太虚秘境',
});

export const SECRET_REALM_MEMBER_LIMIT = 5;
/** From the notice to the opening, and so also the longest trip that another sect makes. */
export const SECRET_REALM_NOTICE_MONTHS = 18;
export const SECRET_REALM_TRAINING_MONTHS = 3;

/** The highest major realm tier of a ceiling, for sect levels 1 to 12. */
const SECRET_REALM_MAX_TIER_BY_SECT_LEVEL = [3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 14, 15];
const LOWEST_TIER = 3;
const HIGHEST_TIER = 15;
const LOWEST_CEILING = 24;
const STEPS_PER_TIER = 5;

type GrowthRange = readonly [lowest: number, highest: number];

/** One row for each tier, from the lowest. */
const GROWTH_RANGES: readonly GrowthRange[] = [
  [3, 10],
  [3, 11],
  [4, 12],
  [4, 14],
  [5, 16],
  [5, 18],
  [6, 20],
  [6, 22],
  [7, 24],
  [8, 26],
  [8, 27],
  [9, 28],
  [10, 30],
];

// Ceilings and growth

export function getSecretRealmCeiling(realm: SecretRealm, opening?: SecretRealmOpening | null): number {
  return opening?.realmCeiling ?? realm.realmCeiling;
}

export function canEnterSecretRealm(member: DiscipleRecord, ceiling: number): boolean {
  return isFit(member) && member.realm <= ceiling;
}

/** The last step of a tier. Every tier that the sect's level allows is equally likely. */
export function pickSecretRealmCeiling(sectLevel: number, roll: number): number {
  const extraTiers = SECRET_REALM_MAX_TIER_BY_SECT_LEVEL[normalizeSectLevel(sectLevel) - 1] - LOWEST_TIER;
  return LOWEST_CEILING + STEPS_PER_TIER * clamp(Math.floor(roll * (extraTiers + 1)), 0, extraTiers);
}

/** "元婴及以下" */
export function secretRealmCeilingName(ceiling: number): string {
  return `${MAJOR_REALM_NAMES[clamp(getMajorRealmTier(ceiling), 1, HIGHEST_TIER) - 1]}及以下`;
}

export function secretRealmGrowthRange(ceiling: number): GrowthRange {
  const tier = getMajorRealmTier(Number.isFinite(ceiling) ? ceiling : LOWEST_CEILING);
  return GROWTH_RANGES[clamp(tier, LOWEST_TIER, HIGHEST_TIER) - LOWEST_TIER];
}

/** The lower the attribute, the larger the gain. */
export function secretRealmGrowth(attributeValue: number, ceiling: number): number {
  const [lowest, highest] = secretRealmGrowthRange(ceiling);
  const value = Number.isFinite(attributeValue) ? clamp(attributeValue, 0, DISCIPLE_ATTRIBUTE_CAP) : 0;
  const gain = Math.round(highest - (value * (highest - lowest)) / DISCIPLE_ATTRIBUTE_CAP);
  return Math.min(gain, DISCIPLE_ATTRIBUTE_CAP - value);
}

/** Those who would gain most come first. Ties keep their order. */
export function sortByNeed(members: readonly DiscipleRecord[], { attribute }: SecretRealm): DiscipleRecord[] {
  return members.toSorted((a, b) => a[attribute] - b[attribute]);
}

export function getEntrySlots(rank: number): number {
  if (rank === 1) return 3;
  return rank <= 3 ? 2 : 1;
}

// Times

export function secretRealmDate(time: number): string {
  return formatMonth(time);
}

export function getEntryTime({ entryAt, opensAt }: SecretRealmOpening): number {
  return entryAt ?? opensAt;
}

/** At a whole month. The parties enter a little into one, and would otherwise come out after the month announced. */
export function getOpeningEnd({ realm, opening }: SecretRealmRound): number {
  const entryMonth = Math.floor(getEntryTime(opening) + TIME_TOLERANCE);
  return Math.min(realm.expiresAt, entryMonth + SECRET_REALM_TRAINING_MONTHS);
}

/** All parties enter at the same instant, so the choice is open only while the clock hasn't moved on. */
export function isEntryDecisionOpen(round: SecretRealmRound, now: number): boolean {
  return !round.opening.closed && isNotLater(now, getEntryTime(round.opening)) && now < getOpeningEnd(round);
}

/** A realm shows from its appearance to the end of its first opening, and later only while it is open. */
export function isRealmVisible(realm: SecretRealm, time: number): boolean {
  if (time >= realm.expiresAt) return false;
  const opening = realm.openings.findLast(({ opensAt }) => isNotLater(opensAt, time));
  return opening ? !opening.closed && time < getOpeningEnd({ realm, opening }) : time >= realm.appearedAt;
}

// Openings and parties

/** The latest opening that has been announced, otherwise the first. */
export function getCurrentOpening({ openings }: SecretRealm): SecretRealmOpening | null {
  return openings.findLast(({ notified }) => notified) ?? openings[0] ?? null;
}

export function isOpeningFinished({ closed, parties }: SecretRealmOpening): boolean {
  return closed === true && parties.every(({ state }) => state === 'returned');
}

export function getPartyId({ realm, opening }: SecretRealmRound, forceId: string): TripId {
  return `${realm.id}:${opening.index}:${forceId}`;
}

export function isPlayerParty({ forceId }: SecretRealmParty): boolean {
  return forceId === 'player';
}

export function getPlayerParty({ parties }: SecretRealmOpening): SecretRealmParty | null {
  return parties.find(isPlayerParty) ?? null;
}

export function hasLeft({ state }: SecretRealmParty): boolean {
  return state === 'returning' || state === 'returned';
}

export function listAppliedRewards({ rewards = [] }: SecretRealmParty): SecretRealmTrainingReward[] {
  return rewards.filter(({ applied }) => applied);
}

/** Whether the sect's members have gained something that the player hasn't seen yet. */
export function hasUnseenResult(opening: SecretRealmOpening): boolean {
  const party = getPlayerParty(opening);
  return party !== null && !opening.resultAcknowledged && listAppliedRewards(party).length > 0;
}
