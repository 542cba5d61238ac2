/*
 * Checks when routine events are told and how several are summed up in one line. The tests feed
 * events in with `add` or `countNews`, let game months pass with `skipMonths`, and take lines out
 * with `takeText`. Taking is part of the behaviour: a line that was taken doesn't come again, and
 * the time since then decides when the next is due. The order of these calls therefore matters in
 * every test.
 */
import { beforeEach, expect, it } from 'vitest';
import { loadNewSave } from '../../testing';
import { skipMonths } from '../../testing/production/workshopGame';
import { RoutineDigest, type RoutineKind } from './RoutineDigest';

/**
 * `fields` adds what some kinds need: a `name` to list or a `topic` to tell matters apart.
 */
const add = (kind: RoutineKind, text: string, fields = {}) =>
  RoutineDigest.add(kind, { text, isEmphasised: false, ...fields });
const takeText = () => RoutineDigest.takeNext()?.text ?? null;

beforeEach(() => {
  loadNewSave();
});

it('tells the first work of a kind as it is, and then a year of it at a time', () => {
  add('alchemy', '清心丹×1炼丹成功');
  expect([takeText(), takeText()]).toEqual(['清心丹×1炼丹成功', null]);
  for (let month = 1; month <= 12; month++) {
    // Asks before each month passes, after 0 to 11 months, and gets nothing although work is
    // piling up. The line comes after the twelfth month and counts all 12.
    expect(takeText()).toBeNull();
    skipMonths(1);
    add('alchemy', '聚气丹×1炼丹成功');
  }
  expect([takeText(), takeText()]).toEqual(['炼丹房近一年自行开炉12次', null]);
});

it('counts the work that was told as news meanwhile', () => {
  // News before the first routine work doesn't use up the first telling: the next line still gives
  // the work's own text.
  RoutineDigest.countNews('talisman');
  add('talisman', '护身符×1制符成功');
  expect(takeText()).toBe('护身符×1制符成功');
  for (let month = 1; month <= 12; month++) {
    skipMonths(1);
    // Six months of routine work and six of news add up to the 12 in the line.
    if (month % 2 === 0) add('talisman', '护身符×1制符成功');
    else RoutineDigest.countNews('talisman');
  }
  expect(takeText()).toBe('制符堂近一年自行制符12次');
  skipMonths(12);
  // News alone makes no line, even after a full year: the player has been told of it already.
  RoutineDigest.countNews('talisman');
  expect(takeText()).toBeNull();
});

it('speaks of a year only when it has counted one', () => {
  for (let slot = 0; slot < 7; slot++) add('alchemy', '清心丹×1炼丹成功');
  RoutineDigest.countNews('alchemy');
  // Seven routine works and one piece of news make 8. No year has passed, so the line says "近来"
  // instead of "近一年".
  expect(takeText()).toBe('炼丹房近来自行开炉8次');
  loadNewSave();
  expect(takeText()).toBeNull();
});

it('tells nothing that is long over', () => {
  add('gate', '甲 已至炼气九层，可尝试突破', { name: '甲' });
  takeText();
  skipMonths(1);
  add('gate', '乙 已至炼气九层，可尝试突破', { name: '乙' });
  // 乙 came too soon after 甲 to be told and has waited too long since. The entry is gone for good:
  // the next line names 丙 alone.
  skipMonths(30);
  expect(takeText()).toBeNull();
  add('gate', '丙 已至炼气九层，可尝试突破', { name: '丙' });
  expect(takeText()).toBe('丙 已至炼气九层，可尝试突破');

  // These are due at once, but other news goes first.
  add('alchemy', '清心丹×1炼丹成功');
  add('construction', '藏经阁完工');
  skipMonths(12);
  // The building goes first though it was added last. It is still told after 12 months, while the
  // alchemy line no longer is.
  expect([takeText(), takeText()]).toEqual(['藏经阁完工', null]);
});

it('names the first few members, each once', () => {
  for (const name of ['甲', '乙', '甲', '丙', '丁', '戊', '己']) add('advance', `${name} 晋级`, { name });
  for (const name of ['甲', '乙', '丙', '丁']) add('autoRecruit', `${name}已收入门下`, { name });
  // 甲 advanced twice but counts once, which makes 6 members. This kind names five before "等",
  // recruiting names three.
  expect([takeText(), takeText()]).toEqual([
    '6名弟子晋级：甲、乙、丙、丁、戊等',
    '自动收徒成功，收入4名弟子：甲、乙、丙等',
  ]);
});

it('tells at once what the player waits for, with the latest on each matter', () => {
  add('ownCommission', '护送商队完成', { topic: 'a' });
  expect(takeText()).toBe('护送商队完成');
  add('ownCommission', '剿匪完成', { topic: 'b' });
  // The same topic replaces the earlier text, so one line with the reward comes out and not a
  // count of two.
  add('ownCommission', '剿匪完成，灵石 +600', { topic: 'b' });
  expect(takeText()).toBe('剿匪完成，灵石 +600');
  add('ownCommission', '寻人完成', { topic: 'c' });
  add('ownCommission', '护院完成', { topic: 'd' });
  // Two topics at once are summed up by number. No month passes in this test, so these lines don't
  // wait for a year as alchemy does.
  expect(takeText()).toBe('2项委托已经完成，报酬均已入账');
});
