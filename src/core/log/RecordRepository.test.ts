/*
 * Runs the event log against real saves: adding, trimming, numbering, repairing a stored log and
 * building the shown text. `startGame` makes a new save current, optionally with a raw value as
 * its log, and the tests then compare what `RecordRepository` lists with what stands in
 * `save.records`. The repository has no log of its own, so replacing the current save is all it
 * takes to start over.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import { createTestSetup } from '../../testing/createTestSetup';
import type { GameSave } from '../save/GameSave';
import { GameSaveService } from '../save/GameSaveService';
import { createInitialGameSave } from '../save/newGame/createInitialGameSave';
import { RecordRepository } from './RecordRepository';

let save: GameSave;

/** Starts a game with the given stored value as its event log. */
function startGame(records?: unknown): void {
  save = createInitialGameSave(createTestSetup(), 'slot_1');
  // Has to happen before the save becomes current, so that the section meets the raw value as it
  // would in a loaded game.
  if (records !== undefined) save.records = records as GameSave['records'];
  GameSaveService.replaceCurrentSave(save);
}

/**
 * Builds a valid stored entry, which `changes` can spoil in one field at a time. The id is
 * numbered as the repository does it, in base 36: 50 gives 'record_1e'.
 */
const stored = (number: number, changes = {}) => ({
  id: `record_${number.toString(36)}`,
  tab: 'recent',
  category: 'force',
  totalMonths: number,
  code: 'sect_defense_ended',
  args: [],
  ...changes,
});

beforeEach(() => startGame());
afterEach(() => GameSaveService.replaceCurrentSave(null));

describe('RecordRepository', () => {
  it('begins with the founding and drops the oldest entry only from a full list', () => {
    // One more than the limit of 200: the last call pushes out month 1, so the list runs from 201
    // down to 2. The founding entry is older still, but stays because each list is trimmed by
    // itself.
    for (let month = 1; month <= 201; month++) {
      RecordRepository.addRecent('force', 'sect_defense_ended', [month], month);
    }
    const recent = RecordRepository.list('recent');
    expect(recent).toHaveLength(200);
    expect(recent[0].text).toBe('宗门防守战结束：201');
    expect(recent.at(-1)!.text).toBe('宗门防守战结束：2');
    expect(RecordRepository.list('major').map(({ text }) => text)).toEqual(['玄云宗正式开宗立派']);
  });

  it('numbers entries in base 36 and skips ids in use', () => {
    // The sequence points at an id that is taken. 'record_1' is tried and skipped, 'record_2' is
    // used, and the sequence ends at 3. The clash is between the two lists, so both have to be
    // searched.
    startGame({ recent: [stored(1)], major: [], sequence: 1 });
    RecordRepository.addMajor('force', 'sect_defense_ended');
    expect(save.records.major[0].id).toBe('record_2');
    expect(save.records.sequence).toBe(3);
    // 35 is the last number with a single digit in base 36, 'z'; 36 is written '10'.
    save.records.sequence = 35;
    RecordRepository.addRecent('force', 'sect_defense_ended');
    RecordRepository.addRecent('force', 'sect_defense_ended');
    expect(save.records.recent.slice(-2).map(({ id }) => id)).toEqual(['record_z', 'record_10']);
  });

  it('keeps the valid entries of a stored log', () => {
    // Four entries that must be dropped: no object, an id that is no string, an unknown code and a
    // month that is no number. 'toString' exists on every plain object, so a careless lookup among
    // the known codes would accept it.
    const damaged = [
      null,
      stored(1, { id: 5 }),
      stored(2, { code: 'toString' }),
      stored(3, { totalMonths: 'x' }),
    ];
    const entries = [...Array(250).keys()].map(number => stored(number, { tab: 'major', args: [7] }));
    startGame({ recent: [...damaged, ...entries], major: 'x', sequence: null });
    expect(RecordRepository.count('recent')).toBe(200);
    expect(save.records).toMatchObject({ major: [], sequence: 1 });
    // Of 250 valid entries the last 200 remain, numbers 50 to 249. The entry's stored tab 'major'
    // gives way to the list it was found in, and its argument 7 becomes a string.
    expect(save.records.recent[0]).toEqual(stored(50, { args: ['7'] }));
  });

  it('shows date and category, notifies listeners and follows the running game', () => {
    const listener = vi.fn();
    const stop = RecordRepository.onChanged(listener);
    // Month 27 is 2 × 12 + 3. Months count from 0, so the remainder 3 is shown as the fourth
    // month.
    RecordRepository.addRecent('disciple', 'disciple_joined', ['外门弟子', '甲'], 27);
    stop();
    expect(listener).toHaveBeenCalledOnce();
    expect(RecordRepository.list('recent', 'disciple')[0]).toMatchObject({ year: '仙元2年', month: '4月' });
    expect(RecordRepository.list('recent', 'force')).toEqual([]);
    expect(save.records.recent).toHaveLength(1);

    startGame();
    expect(RecordRepository.count('recent')).toBe(0);
    // Without a game, adding does nothing and the log reads as empty instead of throwing.
    GameSaveService.replaceCurrentSave(null);
    RecordRepository.addRecent('force', 'sect_defense_ended');
    expect(RecordRepository.count('recent')).toBe(0);
  });

  it('reads the finds of a returned cave party from the cave incident', () => {
    RecordRepository.addRecent('affair', 'task_reward_granted', ['洞府探索·寒潭', 0, 0]);
    const getText = () => RecordRepository.list('recent')[0].text;
    expect(getText()).toBe('洞府探索队已返宗：「寒潭」的收益已在洞府探索结束时结算');
    const cave = { id: 'c', name: '寒潭', grade: 'spirit', rewardScriptureName: '剑经' };
    // The entry itself stays untouched. Its text changes because it is built anew for each listing
    // and now finds a settled incident with the cave's name.
    save.world.caveIncidents = {
      c: {
        ...cave,
        explorationSettlementGranted: true,
        explorationLingShiReward: 30,
        encounter: { state: 'avoided' },
      } as CaveIncident,
    };
    expect(getText()).toBe(
      '灵级洞府探索结算：「寒潭」灵石 +30；已避让《剑经》争夺；本宗入洞实力第1/1（收益×1.00）',
    );
  });
});
