/*
 * Defines the saved state of couples, and creates or repairs it when a game starts or loads. On
 * load, each stored entry goes through its reader, which returns null for one that cannot be used,
 * and readList leaves it out. Numbers are made whole, pair keys are brought into one form, and
 * only then is the id counter raised above the ids that remain. Running code works on
 * `daoPartnerSection.state` and must commit after changing it.
 */
import { isNumber, readFields, readFlag, readIds, readList, readObject, readText } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { SaveSection } from '../../core/save/SaveSection';

export const DAO_PARTNER_CHECK_INTERVAL_MONTHS = 11;

export interface Couple {
  maleRosterIndex: number;
  femaleRosterIndex: number;
  maleName: string;
  femaleName: string;
}

/** A bond never ends, even when a partner dies. */
export interface DaoPartnerBond extends Couple {
  id: string;
  formedAtMonth: number;
}

/** The player's attempt to match two members. */
export interface DaoPartnerPromotion extends Couple {
  id: string;
  startedAtMonth: number;
  resolvesAtMonth: number;
}

export interface DaoPartnerState {
  bonds: DaoPartnerBond[];
  promotions: DaoPartnerPromotion[];
  naturalMatchingEnabled: boolean;
  /** Two roster indices joined by ":", the lower first. */
  failedPromotionPairKeys: string[];
  /**
   * The game month from which the next natural check may run. It has no effect while natural
   * matching is off.
   */
  nextCheckAtMonth: number;
  /**
   * The number that the next id will use, shared by bonds and promotions.
   */
  sequence: number;
}

export function createInitialDaoPartnerState(currentMonth = 0): DaoPartnerState {
  return {
    bonds: [],
    promotions: [],
    naturalMatchingEnabled: false,
    failedPromotionPairKeys: [],
    nextCheckAtMonth: toWholeNumber(currentMonth) + DAO_PARTNER_CHECK_INTERVAL_MONTHS,
    sequence: 1,
  };
}

export function toPairKey(a: number, b: number): string {
  // Compares as numbers, so 10 and 2 give "2:10" in either order. Lookups of failed pairs depend
  // on this single form.
  return `${Math.min(a, b)}:${Math.max(a, b)}`;
}

/** Reads the pair keys of a stored list, each as its two roster indices. */
export function readPairs(stored: unknown): [number, number][] {
  return readList(readIds(stored), key => {
    const match = /^(\d+):(\d+)$/.exec(key as string);
    return match && [Number(match[1]), Number(match[2])];
  });
}

function readCouple(stored: unknown): (Couple & { id: string }) | null {
  const { id, maleRosterIndex, femaleRosterIndex, maleName, femaleName, endedAtMonth } = readFields(stored);
  // Older games could dissolve a bond, and kept it with its end month.
  if (typeof id !== 'string' || isNumber(endedAtMonth)) return null;
  // The indices identify the members, so a couple without them is dropped, while a missing name
  // only gets a placeholder.
  if (!isNumber(maleRosterIndex) || !isNumber(femaleRosterIndex)) return null;
  const readName = (name: unknown) => readText(name, '').trim() || '无名弟子';
  const couple = {
    id,
    maleRosterIndex: toWholeNumber(maleRosterIndex),
    femaleRosterIndex: toWholeNumber(femaleRosterIndex),
    maleName: readName(maleName),
    femaleName: readName(femaleName),
  };
  // Compared after rounding: 2.5 and 2 differ as stored, but both become 2 and would pair a member
  // with itself.
  return couple.maleRosterIndex === couple.femaleRosterIndex ? null : couple;
}

function readBond(stored: unknown): DaoPartnerBond | null {
  const couple = readCouple(stored);
  const { formedAtMonth } = readFields(stored);
  return couple && isNumber(formedAtMonth)
    ? { ...couple, formedAtMonth: toWholeNumber(formedAtMonth) }
    : null;
}

function readPromotion(stored: unknown): DaoPartnerPromotion | null {
  const couple = readCouple(stored);
  const { startedAtMonth, resolvesAtMonth } = readFields(stored);
  if (!couple || !isNumber(startedAtMonth) || !isNumber(resolvesAtMonth)) return null;
  const start = toWholeNumber(startedAtMonth);
  return { ...couple, startedAtMonth: start, resolvesAtMonth: toWholeNumber(resolvesAtMonth, start + 1) };
}

function normalizeDaoPartnerState(stored: unknown, month: number): DaoPartnerState {
  const fresh = createInitialDaoPartnerState(month);
  // Without a list of bonds nothing else in the section is read, and the wait for the first check
  // starts at the save's current month.
  if (!Array.isArray(readFields(stored).bonds)) return fresh;
  const state = readObject<DaoPartnerState>(stored, {
    bonds: value => readList(value, readBond),
    promotions: value => readList(value, readPromotion),
    naturalMatchingEnabled: readFlag,
    // Keys are rewritten lower index first before the Set removes duplicates, so "10:2" and "2:10"
    // end up as one entry.
    failedPromotionPairKeys: value => [...new Set(readPairs(value).map(pair => toPairKey(...pair)))],
    nextCheckAtMonth: value => (isNumber(value) ? toWholeNumber(value) : fresh.nextCheckAtMonth),
    sequence: toWholeNumber,
  });
  // Must come after the lists are read, since it needs the ids of the entries that were kept.
  state.sequence = findFreeSequence(state.sequence, [...state.bonds, ...state.promotions]);
  return state;
}

/** The stored counter, raised past every number that an id already ends in, so that no id is issued twice. */
export function findFreeSequence(sequence: number, entries: readonly { id: string }[]): number {
  // The part after the last "_" is read in base 36: "dao_partner_z" gives 35, so the counter
  // becomes at least 36. It also starts no lower than the number of entries plus one.
  return entries.reduce(
    (free, { id }) => Math.max(free, toWholeNumber(Number.parseInt(id.split('_').at(-1)!, 36)) + 1),
    Math.max(sequence, entries.length + 1),
  );
}

declare module '../../core/save/GameSave' {
  interface GameSave {
    daoPartners: DaoPartnerState;
  }
}

export const daoPartnerSection: SaveSection<'daoPartners', DaoPartnerState> = new SaveSection({
  key: 'daoPartners',
  create: ({ month }) => createInitialDaoPartnerState(month),
  // A save without a time counts as month 0.
  normalize: (stored, save) => normalizeDaoPartnerState(stored, save?.time?.totalMonths ?? 0),
});
