/*
 * Plays the main quest in the browser from the founding to its last reward.
 */
import { expect, it } from 'vitest';
import type { Player } from './Player';
import { withNewPlayer } from './withNewPlayer';

let player: Player;

withNewPlayer(each => {
  player = each;
});

it('is led from the founding to the last reward of the main quest', async () => {
  await player.tap('开始游戏', 'RelaxedMode');
  await player.read('灵潮已退');
  await player.tap('继续', '继续', '开始', '跳过', '丹道传世', '以此开局');
  await player.read('1/5');
  await player.followMainQuest();
  await player.read('已领取：灵石 100 · 声望 5');
  // Joined into one string, so that the word is also found inside a longer label.
  expect((await player.texts()).join()).not.toContain('主线');
  expect(player.problems).toEqual([]);
});
