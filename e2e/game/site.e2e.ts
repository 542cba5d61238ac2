/*
 * Checks the built site as a visitor meets it: a start without problems, then two years of play
 * that survive a reload. The tests share `player`, which is replaced before each of them.
 */
import { expect, it } from 'vitest';
import { DATE, type Player } from './Player';
import { withNewPlayer } from './withNewPlayer';

let player: Player;

withNewPlayer(each => {
  player = each;
});

it('starts for a visitor, who gets none of the debug code', async () => {
  await player.visit();
  expect(player.problems).toEqual([]);
});

it('takes a ready founding, lets a year pass, walks through the sect and loses nothing by a reload', async () => {
  await player.tap('开始游戏', 'RelaxedMode');
  await player.read('灵潮已退');
  await player.tap('继续', '继续', '开始', '跳过', '武凌九州', '以此开局');
  expect(await player.read(DATE)).toBe('仙元0年1月');
  await player.followOpeningGuide();

  await player.passTimeUntil('仙元1年');

  await player.tap('PeakNavigationToggle', '武峰');
  await player.tap('TrainingGround');
  await player.read('演武堂');
  await player.tap('CloseButton', 'shijie');
  await player.passTimeUntil('仙元2年');
  // Read just before the page is opened again, so that any time missing from the stored save shows
  // as an earlier date.
  const date = await player.read(DATE);
  await player.open();
  await player.tap('继续游戏');
  expect(await player.read(DATE)).toBe(date);
  expect(player.problems).toEqual([]);
});
