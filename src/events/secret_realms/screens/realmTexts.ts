/*
 * Turns the state of openings and parties into the short texts and ordered lists that the pages
 * share. The functions only read what they are given, and times are numbers counted in months.
 */
import { formatDuration } from '../../../core/time/calendar';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { formatShort } from '../../../ui';
import type { SecretRealmOpening, SecretRealmParty } from '../SecretRealm';
import type { RealmScreen } from './RealmScreen';

/** Shorter waits are counted in months. */
const MONTHS_BEFORE_YEARS = 24;

/**
 * Typed by the state itself, so a new state won't compile until it has a name here.
 */
const PARTY_STATE_NAMES: Readonly<Record<SecretRealmParty['state'], string>> = {
  travelling: '赴会途中',
  waiting: '洞口候场',
  choosing: '等待入境选择',
  training: '秘境修炼中',
  returning: '合队返宗中',
  returned: '已返宗',
};

/**
 * A lost party reads as fallen whatever its state.
 */
export function describePartyState({ state, isLost }: SecretRealmParty): string {
  return isLost ? '全员陨落' : PARTY_STATE_NAMES[state];
}

export const NO_PARTY = '本宗尚未派出队伍';

export function formatWait({ now }: Pick<RealmScreen, 'now'>, until: number): string {
  // Rounded up and never negative: a wait of 2.2 months reads as 3, and a time already past as 0.
  const months = Math.max(0, Math.ceil(until - now));
  return months < MONTHS_BEFORE_YEARS ? `${months}个月` : formatDuration(months);
}

export function formatTeamPower(members: readonly DiscipleRecord[]): string {
  return formatShort(sumPower(members), 1);
}

export function partyRankingText({ rank, wins = 0, matches = 0, slots }: SecretRealmParty): string {
  // Losses are the matches not won, so 3 wins in 5 give 2.
  if (rank) return `第${rank}名 · ${wins}胜${Math.max(0, matches - wins)}负`;
  return slots ? '本轮已评定' : '尚未评定';
}

/** By rank, followed by those that weren't ranked. */
export function getOrderedParties({ parties, rankedPartyIds = [] }: SecretRealmOpening): SecretRealmParty[] {
  // Ids without a party are dropped. Ranked B, A among parties A, B, C gives B, A, C, the set
  // removing the repeats.
  const ranked = rankedPartyIds.flatMap(id => parties.find(party => party.id === id) ?? []);
  return [...new Set([...ranked, ...parties])];
}

export function findNextOpening({ realm, now }: RealmScreen): SecretRealmOpening | undefined {
  // Takes the first match, so it relies on openings being in order of time.
  return realm.openings.find(({ opensAt }) => opensAt > now);
}
