/*
 * Plays through the training ground panel with simulated taps and checks the screen texts, the
 * toasts and the repository behind them. Each test starts its own game through openGround, then
 * works as one long session in which every tap depends on the screen left by the one before. The
 * toast lists are compared whole and in order, so an additional or missing message fails the test.
 */
import { expect, it } from 'vitest';
import { Input } from '../../../engine';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import {
  addCultivator,
  findNode,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../../testing';
import { TrainingGroundRepository as Ground } from '../../ground/TrainingGroundRepository';

/**
 * Matches when all the texts are on screen, in any order and among any others.
 */
const showing = (...texts: string[]) => expect.arrayContaining(texts);

/**
 * Adds three members of the main peak and then one of the dan peak, and seats the first
 * seatedCount of them before the panel opens.
 */
async function openGround(seatedCount: number, level = 1) {
  await startGame({ pursuit: 'demon_slaying', sectLevel: 12, lingShi: 60_000 });
  BuildingRepository.setLevel('trainingGround', level);
  const members = (['main', 'main', 'main', 'dan'] as const).map(peak => addCultivator({ peak }));
  for (const { id } of members.slice(0, seatedCount)) Ground.startTraining(id);
  await openPanel('trainingGround');
  return members;
}

it('seats members chosen across the tabs, up to the free seats', async () => {
  const [seated, first, second, third] = await openGround(1);
  await tap('ArrangeMembers');
  // Nothing is chosen yet, so this gives the first toast and leaves the picker open.
  await tap('Confirm');
  // The seated member is refused with a reason, and the next one is chosen.
  for (const { id } of [seated, first]) await tap(`PickerMember_${id}`);
  expect(await tap('丹峰')).toEqual(showing('丹峰可安排 1 人　·　尚余 2 个席位　·　可多选', '开始演武（1）'));
  await tap(`PickerMember_${third.id}`);
  await tap('主峰');
  // Three seats less one taken leave two, both already spoken for, so this third choice meets the
  // limit.
  await tap(`PickerMember_${second.id}`);
  expect(await tap(findNode('Confirm', findShown('TrainingMemberPickerPage')!)!)).toContain('演武人数  3/3');
  await tap('席位已满');
  expect(Ground.listActiveMembers()).toEqual([seated, first, third]);
  expect(readToasts()).toEqual([
    '请先选择演武成员',
    `${seated.name}：演武中`,
    '最多还能安排2名成员',
    '已安排2名成员进入演武堂',
    '演武席位已满，请先让一名成员离场',
  ]);
});

it('pages up to the free seats, and drops a page when a member leaves', async () => {
  await openGround(3, 2);
  // Three members and one counted free seat make ceil(4 / 3) = 2 pages. The second holds the two
  // free seats of level 2's five.
  expect((await tap('〉')).filter(line => line === '空闲演武位')).toHaveLength(2);
  expect(await tap('〈')).toContain('1 / 2');
  // Two members and one counted free seat fit on a single page, so the pager goes away.
  expect(await tap('Leave')).toContain('空闲演武位');
  expect(findShown('Pager')).toBeNull();
});

it('starts an upgrade and then shows the time left', async () => {
  await openGround(0);
  expect(await tap('Upgrade')).toEqual(showing('3个  →  5个', '+10  →  +15', '扩建耗时'));
  await tap('Confirm');
  expect(readToasts()).toEqual(['演武堂开始升级']);
  expect(await tap('升级中')).toEqual(showing('剩余工期', '50,000（已支付）'));
});

it('stores the filter only with its save button, and keeps a member on one list', async () => {
  const index = DiscipleRepository.getRosterIndex((await openGround(0))[3].id)!;
  const defaults = Ground.getAutomaticSettings();
  await tap('AutomaticFilter');
  expect(await tap('选择全宗')).toEqual(showing('✓ 符峰', '仅选武峰'));
  await tap('Cancel');
  expect(Ground.getAutomaticSettings()).toEqual(defaults);

  // Tapping Peak_wu empties the default choice, so the first Save is refused and the dialog stays
  // open for the remaining taps.
  for (const target of ['AutomaticFilter', 'Peak_wu', 'Save', 'Peak_dan', 'Order', 'Excluded'])
    await tap(target);
  while (!readScreen().includes('丹峰 · 切换山峰')) await tap('MemberPeak');
  for (const target of [`Select_${index}`, 'Done', 'Priority', `Select_${index}`]) await tap(target);
  // Escape on the member page returns to the filter page with the draft intact.
  Input.keyDown('Escape');
  await play();
  expect(readScreen()).toEqual(showing('优先成员（1）', '排除成员（0）'));
  expect(Ground.getAutomaticSettings()).toEqual(defaults);
  await tap('Save');
  expect(Ground.getAutomaticSettings()).toMatchObject({
    peaks: ['dan'],
    order: 'wudao_low',
    priorityRosterIndices: [index],
  });
  expect(await tap('AutomaticToggle')).toEqual(showing('自动演武：开', '自动演武', '演武人数  1/3'));
  expect(readToasts()).toEqual([
    '请至少选择一个参与山峰',
    '自动演武筛选已保存',
    '已开启自动演武，空位将按筛选补充',
  ]);
});
