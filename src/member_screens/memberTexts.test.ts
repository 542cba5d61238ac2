/*
 * Pins down the short member texts: causes of death, titles and the speed figure, including blank
 * input and the length limit.
 */
import { expect, it } from 'vitest';
import { addCultivator, createTestMember, startGame } from '../testing';
import { compactFallenReason, formatMemberIdentity, formatSpeedValue } from './memberTexts';

// The last character of the fifth row takes two UTF-16 units but counts as one, so twelve
// characters stay whole. The thirteen of the sixth row become eleven and an ellipsis.
it.each([
  [null, '不明原因'],
  [' 执行 ', '不明原因'],
  ['执行任务堂战斗中陨落', '任务堂战斗中陨落'],
  ['执行「清剿 黑风寨」时陨落', '清剿黑风寨陨落'],
  ['一二三四五六七八九十百𠀀', '一二三四五六七八九十百𠀀'],
  ['一二三四五六七八九十百千万', '一二三四五六七八九十百…'],
])('compacts the cause of death %s', (reason, compact) => {
  expect(compactFallenReason(reason)).toBe(compact);
});

// A position that names its own peak keeps it, although the member belongs to another.
it.each([
  ['inner_disciple', null, '丹峰·内门弟子'],
  ['true_disciple', ' 圣子 ', '丹峰·圣子'],
  ['elder', '器峰 · 长老', '器峰·长老'],
  ['supreme_elder', '执事', '太上长老'],
  ['elder', '宗主', '宗主'],
] as const)('names the identity %s with the position %s', (identity, position, title) => {
  expect(formatMemberIdentity(createTestMember({ identity, position, peak: 'dan' }))).toBe(title);
});

it('shows no speed for the injured and at the ceiling, except before a tribulation', async () => {
  await startGame();
  expect(formatSpeedValue(addCultivator({ status: 'injured' }))).toBe('0%');
  expect(formatSpeedValue(addCultivator({ realm: 45 }))).toBe('0%');
  expect(formatSpeedValue(addCultivator({ realm: 49, realmCeiling: 49 }))).toMatch(/^[1-9]\d*%$/);
});
