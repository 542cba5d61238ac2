// The one game on the development server; all the others are played on the built site.
import { expect, it } from 'vitest';
import { startServer } from '../browser';
import { DATE, type Player } from './Player';
import { withNewPlayer } from './withNewPlayer';

let player: Player;

// The second argument replaces the default site with the server that serves the sources.
withNewPlayer(each => {
  player = each;
}, startServer);

it('lives through the opening story, founds a sect, finds it again and deletes it', async () => {
  await player.tap('开始游戏', 'ChallengeMode');
  await player.read('灵潮已退');
  await player.tap('继续', '继续', '开始');
  await player.tap('山野散修', '继续', '掌令有威', '继续');
  await player.tap('异灵根', '雷灵根', '确认灵根', '继续', '武道根基', '继续');
  await player.tap('女修');
  await player.write('NameInput', '沈青禾');
  await player.tap('写入令中', '边荒开拓令', '继续', '武凌九州', '继续');
  await player.write('NameInput', '听雨阁');
  await player.tap('云开立宗');
  // Kept from before the reload, to be compared with the date that the continued game shows.
  const date = await player.read(DATE);

  await player.open();
  await player.tap('继续游戏');
  expect(await player.read(DATE)).toBe(date);
  expect(await player.texts()).toContain('听雨阁');

  // Reloading leads back to the main menu, where the first slot must bear the sect's name, and
  // after the deletion must be shown as empty.
  await player.open();
  await player.tap('载入存档');
  await player.read('1. 听雨阁');
  await player.tap('删本地', '确认删除');
  await player.read('1. 空存档位');
  await player.open();
  // Waits for the menu to appear, because texts() returns at once and would also lack the entry on
  // a page still loading.
  await player.read('开始游戏');
  expect(await player.texts()).not.toContain('继续游戏');
  expect(player.problems).toEqual([]);
});
