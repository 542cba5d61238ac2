/*
 * Adds events to the log of the current save and turns them into text for display. An entry holds
 * a code and string arguments, never the finished sentence: `append` stores it, trims the list and
 * commits, while `list` formats it each time it is read. The state belongs to `recordSection` and
 * follows the current save, so nothing here may be kept across a change of game. Entries lie
 * oldest first in the save and are reversed for display.
 */
import { toWholeNumber } from '../../base/rounding';
import { getCurrentSave } from '../save/currentSave';
import { formatMonthOfYear, formatYear } from '../time/calendar';
import { GameTimeService } from '../time/GameTimeService';
import { listCaveSettlementArgs } from './caveSettlementArgs';
import {
  RECORD_LOG_LIMITS,
  type RecordCategory,
  type RecordEntry,
  type RecordTab,
  recordSection,
} from './RecordSection';
import { formatRecordText, type RecordCode } from './recordTexts';

/**
 * A copy made for display; changing it doesn't change the log.
 */
export interface RecordView {
  id: string;
  tab: RecordTab;
  category: RecordCategory;
  /** "仙元2年" */
  year: string;
  /** "4月" */
  month: string;
  text: string;
}

/**
 * Has to match the start of the first argument exactly: what follows it is taken as the cave's
 * name and compared with the incidents.
 */
const CAVE_PARTY_PREFIX = '洞府探索·';

/** The sect's event log: two lists of coded events, one for routine and one for major events. */
export class RecordRepository {
  static ensureInitialized(): void {
    recordSection.load();
  }

  static addRecent(
    category: RecordCategory,
    code: RecordCode,
    args: readonly unknown[] = [],
    month = GameTimeService.totalMonths,
  ): void {
    RecordRepository.append('recent', category, code, args, month);
  }

  static addMajor(
    category: RecordCategory,
    code: RecordCode,
    args: readonly unknown[] = [],
    month = GameTimeService.totalMonths,
  ): void {
    RecordRepository.append('major', category, code, args, month);
  }

  /** Leaves one of the major events that `isPart` names in each year, the last, with the arguments of all joined. */
  static gatherMajorByYear(
    isPart: (entry: RecordEntry) => boolean,
    join: (earlier: readonly string[], later: readonly string[]) => string[],
  ): void {
    // Entries are joined as the list is walked, so a year with the parts a, b and c ends with c
    // holding join(join(a, b), c). `join` gets the result so far as its first argument.
    const { state } = recordSection;
    const parts = state.major.filter(isPart);
    const lastOfYear = new Map<string, RecordEntry>();
    for (const entry of parts) {
      const year = formatYear(entry.totalMonths);
      const earlier = lastOfYear.get(year);
      if (earlier) entry.args = join(earlier.args, entry.args);
      lastOfYear.set(year, entry);
    }
    // As many years as parts means that no year had two, so nothing was joined and there is
    // nothing to commit.
    if (lastOfYear.size === parts.length) return;
    const kept = new Set(lastOfYear.values());
    // Removes the parts that were joined into a later one; other events keep their places.
    state.major = state.major.filter(entry => kept.has(entry) || !parts.includes(entry));
    recordSection.commit();
  }

  static count(tab: RecordTab): number {
    return recordSection.state[tab].length;
  }

  /** Newest first. */
  static list(tab: RecordTab, category: RecordCategory | 'all' = 'all'): RecordView[] {
    // `filter` makes a new array, also for 'all'. Without it `reverse` would turn round the stored
    // list, and trimming would then drop the newest entries.
    return recordSection.state[tab]
      .filter(entry => category === 'all' || entry.category === category)
      .reverse()
      .map(entry => {
        const { id, category, totalMonths } = entry;
        return {
          id,
          tab,
          category,
          year: formatYear(totalMonths),
          month: formatMonthOfYear(totalMonths),
          text: RecordRepository.formatText(entry),
        };
      });
  }

  static formatText(entry: Pick<RecordEntry, 'code' | 'args'>): string {
    // The arguments are strings, hence `Number`. A missing or unreadable one becomes NaN, which is
    // not >= 1, so the entry still counts as a cave party. With 1 or more in either place the
    // ordinary text is used.
    const isCaveParty =
      entry.code === 'task_reward_granted' &&
      entry.args[0]?.startsWith(CAVE_PARTY_PREFIX) &&
      !(Number(entry.args[1]) >= 1 || Number(entry.args[2]) >= 1);
    return isCaveParty
      ? RecordRepository.formatCaveParty(entry.args[0].slice(CAVE_PARTY_PREFIX.length))
      : formatRecordText(entry.code, entry.args);
  }

  static onChanged(listener: () => void): () => void {
    return recordSection.onChanged(listener);
  }

  private static append(
    tab: RecordTab,
    category: RecordCategory,
    code: RecordCode,
    args: readonly unknown[],
    month: number,
  ): void {
    const save = getCurrentSave();
    if (!save) return;
    const entries = recordSection.state[tab];
    const totalMonths = toWholeNumber(month);
    entries.push({ id: RecordRepository.takeId(), tab, category, totalMonths, code, args: args.map(String) });
    // Below the limit the count is negative and `splice` removes nothing: 5 - 200 = -195. At 201
    // entries it removes one, the oldest.
    entries.splice(0, entries.length - RECORD_LOG_LIMITS[tab]);

    // Brings the save's time up to date before the commit, but not from a clock that runs for
    // another save.
    if (GameTimeService.isClockOf(save)) save.time = GameTimeService.toSaveState();
    recordSection.commit();
  }

  private static takeId(): string {
    const { state } = recordSection;
    // Ids are unique across both lists. A stored sequence can lag behind the ids in use, for
    // instance when it was unreadable and fell back to 1.
    const used = new Set([...state.recent, ...state.major].map(entry => entry.id));
    let id: string;
    // The sequence moves on with every attempt, so a number that was found taken isn't tried again
    // by the next call.
    do id = `record_${(state.sequence++).toString(36)}`;
    while (used.has(id));
    return id;
  }

  /** Lists no loot: the finds of a cave party were already credited when the exploration ended. */
  private static formatCaveParty(caveName: string): string {
    const incidents = getCurrentSave()?.world.caveIncidents ?? {};
    // Matches by name, as the entry holds no incident id; of several settled caves with one name
    // the first is taken.
    const incident = Object.values(incidents).find(
      ({ name, explorationSettlementGranted }) => name === caveName && explorationSettlementGranted,
    );
    if (!incident) return `洞府探索队已返宗：「${caveName}」的收益已在洞府探索结束时结算`;
    return formatRecordText('world_cave_exploration_settled', listCaveSettlementArgs(incident));
  }
}
