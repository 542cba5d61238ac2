/*
 * Follows three strands of sect life in the browser: the progress of one member, the brewing of a
 * pill and a task from the board. Each test loads a save of its own, either a ready sample or one
 * built with the testing helpers in the test process. After that it judges the game by what
 * `player` finds on the page.
 */
import { expect, it } from 'vitest';
import { TaskRefreshService } from '../../src/tasks/TaskRefreshService';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { addCultivator, startGame } from '../../src/testing';
import { addWorker, stockWorkshop } from '../../src/testing/production/production';
import { getSaveText } from '../../src/testing/saves';
import { revealLand } from '../../src/testing/tasks/board';
import { readSaveText } from '../../tools/simulation/samples/sampleSaves';
import type { Player } from './Player';
import { withNewPlayer } from './withNewPlayer';

let player: Player;

withNewPlayer(each => {
  player = each;
});

it('picks a member, gives him a pill, leads him through a tribulation and sends him on a journey', async () => {
  await player.bringSave(await readSaveText('family'));
  await player.tap('继续游戏', 'chengyuan', '沈青', '顾长风');
  await player.read('境界：渡劫大圆满');

  await player.tap('用药', '壮骨丹');
  await player.read('剩余 3 / 3');
  // The same pill is opened again after the confirmation, to see that the dose was counted for
  // this member.
  await player.tap('确认服用', '用药', '壮骨丹');
  await player.read('该成员已服用 1 粒。');
  await player.tap('返 回', '关 闭');

  // Has to come before the confirmation, because the texts expected below are those of a success.
  await player.beLucky();
  await player.tap('渡劫', '渡厄丹', '确认渡劫');
  await player.read('渡劫已完成，成员将继续修炼。');
  await player.tap('确定');
  await player.read('境界：人仙初期');

  await player.tap('历练行程', '丹道', '5年', '出发');
  await player.read('从宗门出发，计划5年，方向为丹道。');
  await player.tap('关闭');
  await player.read('历练中 · ');
  expect(player.problems).toEqual([]);
});

it('brews a pill, from choosing the recipe to finding it in the warehouse', async () => {
  // The warehouse starts empty, so the pill is not there before it has been brewed.
  await startGame({ edit: save => Object.assign(save, { warehouse: { items: {} } }) });
  const recipe = stockWorkshop('alchemy');
  const alchemist = addWorker('alchemy');
  await player.bringSave(getSaveText());
  await player.tap('继续游戏', 'shijie', 'PeakNavigationToggle', '丹峰', 'AlchemyRoom');
  await player.tap('选 择', recipe.name, '选 择', alchemist.name);
  await player.beLucky();
  await player.tap('开炉炼丹');
  await player.read(`正在炼制：${recipe.productName}`);

  await player.tap('CloseButton');
  await player.passTimeUntil('仙元1年');
  await player.tap('PeakNavigationToggle', '主峰', 'Warehouse', '丹药');
  expect(await player.texts()).toContain(recipe.productName);
  expect(player.problems).toEqual([]);
});

/** Refills the board until it offers a fight, and leaves only that one on it. */
function keepOneFight(): void {
  for (let refills = 0; refills < 50; refills++) {
    const fight = TaskRepository.listBoard().find(offer => offer.prototypeId === 'general_combat_common');
    // Without a fight on the board `fight` is undefined, so this removes every offer and the calls
    // below ask for new ones. With a fight, the others go and the function returns. The limit of
    // 50 turns a board that never offers one into an error instead of an endless loop.
    TaskRepository.removeBoardEntries(offer => offer !== fight);
    if (fight) return;
    TaskRepository.invalidateRefreshYear();
    TaskRefreshService.notifyKnownSourcesChanged();
  }
  throw new Error('The board never offered a fight.');
}

it('sends a team from the board and sees it come home paid', async () => {
  await startGame({ land: true });
  revealLand(2);
  keepOneFight();
  const { name } = addCultivator({ realm: 30 });
  await player.bringSave(getSaveText());
  await player.tap('继续游戏', 'shijie', 'TaskHall', '接 取', name);
  await player.read('碾压');
  await player.tap('出 征', '进行中');
  await player.read(`成员：${name}`);

  await player.tap('CloseButton');
  // Anchored at both ends, so that 声望 60 does not end the wait. The 6 is the amount that the
  // record below reports as paid.
  await player.passTimeUntil(/^声望 6$/);
  await player.tap('TaskHall');
  await player.read('暂无进行中的任务');
  await player.tap('CloseButton', 'jilu');
  await player.read('任务结算：「驱除兽患」报酬已入账，灵石 +300，声望 +6');
  expect(player.problems).toEqual([]);
});
