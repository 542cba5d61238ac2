/*
 * Plays one conquest in the browser, from a scouted neighbour of the home cell to a border that
 * encloses it. The save is prepared in the test process with the testing helpers and handed to the
 * page as text. From then on the test acts through `player`, which is replaced before each test.
 */
import { expect, it } from 'vitest';
import { addCultivator, startGame } from '../../src/testing';
import { getSaveText } from '../../src/testing/saves';
import { revealLand } from '../../src/testing/tasks/board';
import { getHomeCellId, listFreeNeighbors } from '../../src/testing/teams';
import type { Player } from './Player';
import { withNewPlayer } from './withNewPlayer';

let player: Player;

withNewPlayer(each => {
  player = each;
});

it('explores a cell, conquers it and sees the border move', async () => {
  const { world } = await startGame({ land: true });
  revealLand(0);
  const [homeId, [{ id }]] = [getHomeCellId(), listFreeNeighbors()];
  world.scoutedCellIds = [id];
  const [scout, hero] = [addCultivator({ realm: 30 }), addCultivator({ realm: 70 })];
  await player.bringSave(getSaveText());
  await player.tap('继续游戏');

  await player.tapCell(id);
  await player.read('已侦明区域');
  await player.tap('派遣弟子探索', scout.name, '确认派遣');
  await player.passTimeUntil('探索完成');

  await player.tapCell(id);
  await player.read('掌控 ');
  await player.tap('征 服', hero.name, '确认出征');
  // The border is also checked before time passes, since the later check proves a change only if
  // the cell began outside.
  expect((await player.inspectCell(homeId)).isInsideBorder).toBe(true);
  expect((await player.inspectCell(id)).isInsideBorder).toBe(false);
  await player.passTimeUntil('已占领');
  expect((await player.inspectCell(id)).isInsideBorder).toBe(true);

  await player.tapCell(id);
  await player.read('归属：本宗');
  expect(player.problems).toEqual([]);
});
