/*
 * Runs whole months against a new save and checks the ranks, holy son seats, log lines and toasts
 * that the review of the disciples leaves behind. The setup starts the service one month before a
 * review is due, so a single `passMonth` is enough to trigger it. `recruit` supplies disciples in
 * a known order of merit, and the callback of `passMonth` lets a test interfere between frames.
 * The last group leaves the review out and sets identities directly through the repository.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { addRecruit, loadNewSave } from '../../testing';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { DiscipleIdentityAssignmentService } from './DiscipleIdentityAssignmentService';

/**
 * Turns a settlement that never closes into a failed test instead of an endless loop.
 */
const MAX_FRAMES = 2000;

let save: GameSave;
let toasts: [string, boolean][];

beforeEach(() => {
  // The first review of this save is due in month 120, so the next month that passes starts it.
  save = loadNewSave({ pursuit: 'crafting', month: 119 });
  toasts = [];
  ToastCenter.register((text, emphasis) => toasts.push([text, emphasis]));
  DiscipleIdentityAssignmentService.ensureStarted();
});
afterEach(() => {
  ToastCenter.register(null);
  GameSaveService.replaceCurrentSave(null);
  vi.restoreAllMocks();
});

/** Disciples of the main peak, each better than the next. */
function recruit(count: number, firstSeed = 1): DiscipleRecord[] {
  return Array.from({ length: count }, (_, i) => {
    const member = addRecruit({ seed: firstSeed + i });
    // Main-peak disciples are ranked by this skill. Steps of 5 leave no ties, so the order of the
    // array is the expected ranking.
    member.skills.waiwu = 400 - 5 * i;
    // Exactly the loyalty that a true disciple needs; 79.9 would already fail.
    member.loyalty = 80;
    return member;
  });
}

/** Lets a month pass and settles it frame by frame; `act` is what the player does meanwhile. */
function passMonth(act: (frame: number) => void = () => {}): void {
  GameTimeService.setSpeed(1);
  GameTimeService.tick(1.5);
  for (let frame = 0; GameTimeService.isMonthSettlementInProgress(); frame++) {
    if (frame > MAX_FRAMES) throw new Error('The month never ends');
    // Runs before the tick, so in frame 0 the review has captured its scope but has not yet taken
    // its first step.
    act(frame);
    GameTimeService.tick(0.001);
  }
}

const countRanks = (members: readonly DiscipleRecord[]) =>
  ['true_disciple', 'inner_disciple', 'outer_disciple'].map(
    rank => members.filter(({ identity }) => identity === rank).length,
  );

describe('the review of the disciples', () => {
  // Places are rounded down, but there is at least one of each kind, and the true places lie
  // within the inner ones. For 19 disciples, 30% is 5.7 and gives 5 places, while 5% is 0.95 and
  // gives 1 instead of 0. That makes 1 true, 4 inner and 14 outer.
  it.each([
    [1, [1, 0, 0]],
    [19, [1, 4, 14]],
    [20, [1, 5, 14]],
    [40, [2, 10, 28]],
  ])('ranks %i of them as %j', (count, ranks) => {
    const members = recruit(count);
    passMonth();
    expect(countRanks(members)).toEqual(ranks);
    expect(members[0].position).toBe('圣子');
    expect(save.sect.nextDiscipleIdentityReviewAtMonth).toBe(240);
  });

  it('is told in one line, with the names of each peak in the event log', () => {
    const [first, second, ...others] = recruit(20);
    // The last of the twenty starts above the rank he can hold, which produces the one demotion.
    Object.assign(others[17], { identity: 'inner_disciple' });
    const alone = addRecruit({ seed: 99 });
    // As the sole candidate of his peak he takes its first place and, being loyal enough, its holy
    // son seat.
    Object.assign(alone, { peak: 'wu', loyalty: 80 });
    passMonth();
    // Seven promotions: the lone disciple of the second peak, the new holy son of the main peak
    // and five inner disciples.
    expect(toasts).toEqual([['十年身份评定：晋升7人，降级1人', true]]);
    const inner = [second, ...others.slice(0, 4)].map(({ name }) => name).join('、');
    expect(RecordRepository.list('recent').map(({ text }) => text)).toEqual([
      `武峰十年身份评定：${alone.name}晋为圣子`,
      `主峰十年身份评定：${first.name}晋为圣子；${inner}晋为内门；${others[17].name}降为外门`,
    ]);
  });

  it('does not pass on the place of a disloyal disciple, and reports a demotion', () => {
    const members = recruit(20);
    // He still ranks first, but falls to an inner place. The second disciple is at place 1,
    // outside the single true place, so nobody becomes a true disciple and six are inner.
    Object.assign(members[0], { loyalty: 79.9, identity: 'true_disciple', position: '圣子' });
    passMonth();
    expect(countRanks(members)).toEqual([0, 6, 14]);
    expect(toasts).toEqual([['主峰十年身份评定：晋升5人，降级1人', true]]);
  });

  it('breaks ties by former rank, then by who came first', () => {
    const members = recruit(20);
    // With equal scores, the former holy son (15) comes first and the former inner disciple (9)
    // second. Roster order then fills the other four of the six places with 0 to 3.
    for (const { skills } of members) skills.waiwu = 100;
    Object.assign(members[9], { identity: 'inner_disciple' });
    Object.assign(members[15], { identity: 'true_disciple', position: '圣子' });
    passMonth();
    const promoted = members.filter(({ identity }) => identity !== 'outer_disciple');
    expect(promoted.map(member => members.indexOf(member))).toEqual([0, 1, 2, 3, 9, 15]);
    expect(members[15].position).toBe('圣子');
  });

  it('skips members whose identity the player has set, also while it runs', () => {
    const members = recruit(20);
    const [first, second, third] = members;
    // A manual holy son is left out of the ranking but keeps the seat, so the best candidate can
    // become a true disciple without the position.
    DiscipleRepository.setRegularDiscipleIdentity(members[19].id, 'true_disciple', 'main', 'manual', true);
    passMonth(frame => {
      if (frame !== 0) return;
      DiscipleRepository.setRegularDiscipleIdentity(first.id, 'inner_disciple');
      // Going back to automatic does not bring her into the running review, because her identity
      // was set after the revision that the review captured. The other 18 compete for 1 true and 4
      // further inner places.
      DiscipleRepository.setRegularDiscipleIdentity(first.id, 'inner_disciple', undefined, 'auto');
    });
    expect(first.identity).toBe('inner_disciple');
    expect([second.identity, second.position]).toEqual(['true_disciple', null]);
    expect(third.identity).toBe('inner_disciple');
    expect(members[19].position).toBe('圣子');
  });

  it('is not due before its month, and once for any number of missed ones', () => {
    save.sect.nextDiscipleIdentityReviewAtMonth = 121;
    const [member] = recruit(1);
    passMonth();
    expect(member.identity).toBe('outer_disciple');
    // The review runs in month 701 and the next one is counted from there: 701 + 120 = 821.
    // Reviews missed in between are not made up for.
    save = loadNewSave({ month: 700 });
    recruit(1);
    passMonth();
    expect(save.sect.nextDiscipleIdentityReviewAtMonth).toBe(821);
  });

  it('ends also with two members of one id', () => {
    // Both calls start at seed 1, which gives the first two members the same id. Just the one that
    // the id resolves to can be a candidate.
    const members = [...recruit(1), ...recruit(3)];
    passMonth();
    expect(members[0].identity).toBe('true_disciple');
    expect(save.sect.nextDiscipleIdentityReviewAtMonth).toBe(240);
  });

  it('lets the month end when the roster keeps changing', () => {
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    recruit(20);
    // A change in every frame invalidates each attempt, until the review runs out of restarts and
    // gives up.
    passMonth(() => DiscipleRepository.notifyChanged());
    expect(error).toHaveBeenCalledWith(
      '[DiscipleIdentityAssignmentService] 身份评定未完成，将在下一月重试',
      expect.any(Error),
    );
    expect(toasts).toEqual([]);
    // The due month is untouched, so the review starts again in month 121 and sets the next one to
    // 121 + 120 = 241.
    expect(save.sect.nextDiscipleIdentityReviewAtMonth).toBe(120);
    passMonth();
    expect(save.sect.nextDiscipleIdentityReviewAtMonth).toBe(241);
  });
});

describe('a holy son', () => {
  it('is replaced only by one that the player names', () => {
    const [first, second, third] = recruit(3);
    const name = (member: DiscipleRecord, mode: 'auto' | 'manual') =>
      DiscipleRepository.setRegularDiscipleIdentity(member.id, 'true_disciple', undefined, mode, true);
    name(first, 'auto');
    // An automatic assignment grants the rank but leaves the occupied seat alone.
    name(second, 'auto');
    expect([first.position, second.position, second.identity]).toEqual(['圣子', null, 'true_disciple']);
    name(third, 'manual');
    expect([first.position, third.position]).toEqual([null, '圣子']);
  });
});
