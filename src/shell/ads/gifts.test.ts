/*
 * Plays through the panels that offer rewards on a platform without ads, and checks that they
 * speak of gifts and never of ads. Each test starts its own game, opens a panel, taps by visible
 * text or node name, and then reads the screen, the toasts or the game's state.
 */
import { beforeEach, expect, it } from 'vitest';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { ShanmenRepository } from '../../sect/gate/ShanmenRepository';
import { shanmenSection } from '../../sect/gate/ShanmenSection';
import {
  addCultivator,
  findShown,
  openPanel,
  readScreen,
  readToasts,
  reloadGame,
  startGame,
  tap,
} from '../../testing';

// No adapter is installed here, as in a browser.

const ABOUT_ADS = /广告|观看|灵影|看满|天机未/;
const plots = () => BuildingRepository.getPlots('lingtian');

let nextSeed = 1;

/** Rewards are counted by game for the whole run, so every test founds another sect. */
beforeEach(() => startGame({ seed: nextSeed++ }));

// Each row gives a panel, the taps that lead to the offer, and the offer's text, which is both
// looked for and tapped.
it.each<[panel: Parameters<typeof openPanel>[0], taps: string[], offer: string]>([
  ['lingtian', [], '今日还可领 20 块'],
  ['lingtian', ['YieldBoostButton'], '引 泽'],
  ['shanmen', [], '今日赠礼 · 补充 30 次'],
  ['sectOverview', ['巡疆祈福'], '启福泽'],
  ['chengyuan', ['悟道'], '立即悟道'],
])('offers gifts and mentions no ads: %s %j', async (panel, taps, offer) => {
  ShanmenRepository.ensureInitialized();
  // With no refreshes left, the shanmen panel has a refill to offer.
  shanmenSection.state.manualRefreshesRemaining = 0;
  await openPanel(panel);
  for (const target of taps) await tap(target);
  expect(readScreen()).toContain(offer);
  expect(readScreen().join()).not.toMatch(ABOUT_ADS);
  await tap(offer);
  expect(readToasts().join()).not.toMatch(ABOUT_ADS);
});

it('asks before the first gift of the farmland, and only then, also after a reload', async () => {
  await openPanel('lingtian');
  await tap('AdPlotButton');
  expect(readScreen().join()).toContain('不领也无妨');
  await tap('暂且不领');
  // Declining grants nothing: the count stays at 3 until the gift is accepted, which makes it 4.
  expect(plots()).toBe(3);
  await tap('AdPlotButton');
  await tap('领取');
  expect(plots()).toBe(4);
  await reloadGame();
  await openPanel('lingtian');
  // Two gifts are taken by now, one before the reload and one by this tap, so 20 has become 18.
  expect(await tap('AdPlotButton')).toContain('今日还可领 18 块');
  // The fifth plot came straight from the tap, with no popup asking again.
  expect([plots(), findShown('Popup')]).toEqual([5, null]);
});

it('revives the fallen without a word about ads', async () => {
  const member = addCultivator();
  DiscipleRepository.markFallen(member.id);
  await openPanel('chengyuan');
  await tap('陨落');
  await tap('复生 5/5');
  expect(readScreen().join()).not.toMatch(ABOUT_ADS);
  await tap('立即复生');
  expect(member.status).toBe('cultivating');
});
