/*
 * Checks which hint the opening quest's guide gives on the world map while the sect claims its
 * first land. Both tests start the quest, skip to that step, enter the map and tap the tracker, in
 * this order, before they read the hint. From there they change the sect's strength, the open
 * windows or the press, and compare the hint again.
 */
import { expect, it } from 'vitest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Input } from '../../engine';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { listCells, showCell } from '../../shell/debug/visitCell';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { addCultivator, enterWorld, findShown, play, readScreen, tap } from '../../testing';
import { skipQuestTo, startQuest } from '../../testing/opening/quest';
import { unwrap } from '../../testing/teams';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';

/**
 * The general hint, expected whenever the guide has no particular button to point at.
 */
const FREE_CHOICE = '点击与宗门领地相邻的地块，按地块提示探索、征服并占领；可自由拖动地图';

/**
 * Removes the line breaks, so the comparison doesn't depend on how the label is wrapped.
 */
const readHint = () => readScreen('HintLabel')[0].replaceAll('\n', '');

it('lights an attack only for a sect that is stronger in sum and in its strongest member, and waits for envoys', async () => {
  await startQuest();
  skipQuestTo('claim_adjacent_territory');
  const map = await enterWorld();
  await tap('OpeningMainQuestTracker');
  const [cell] = listCells(map, 'border');
  const open = async () => {
    showCell(map, cell);
    await play();
    return readHint();
  };
  expect([await open(), findShown('GuideHighlight')]).toEqual([FREE_CHOICE, null]);

  const { members } = WorldNpcGenerator.getExistingLocalController(cell.id)!;
  const strongest = Math.max(...members.map(({ disciple }) => disciple.realm));
  // Three fighters for each defender, all one realm below the strongest: enough in sum, but nobody
  // matches the best defender, so the hint must stay general.
  for (let count = 0; count < 3 * members.length; count++) addCultivator({ realm: strongest - 1 });
  expect(await open()).toBe(FREE_CHOICE);
  // Nine realms above the strongest defender, which meets the second condition too.
  const champion = addCultivator({ realm: strongest + 9 });
  expect(await open()).toBe('确认这是与宗门领地相邻的地块，再点击征服');
  await tap('征 服');
  expect(readHint()).toBe('选择出征成员，查看敌方战力，再点击确认征服');
  await tap('CloseButton');

  // Pays for the talks, which are held as a purchase.
  EconomyRepository.addLingShi(1_000_000);
  unwrap(TaskDispatchService.dispatchWorldLocalNegotiation(cell.id, champion.id, 'purchase'));
  GameTimeService.setSpeed(1);
  await play();
  expect(readHint()).toBe('门人已经出发。让时间继续，等候消息');
});

it('rests while a panel or the settings hide the map', async () => {
  await startQuest();
  skipQuestTo('claim_adjacent_territory');
  const map = await enterWorld();
  await tap('OpeningMainQuestTracker', 1);
  expect(readHint()).toBe(FREE_CHOICE);
  for (const window of ['jilu', 'AudioSettingsButton']) {
    await tap(window);
    expect([findShown('MainQuestHint'), findShown('SkipMainQuestGuide')]).toEqual([null, null]);
    Input.keyDown('Escape');
    await play(1);
    expect(readHint()).toBe(FREE_CHOICE);
  }

  // The card goes at the press, but what lies under it stays until the release.
  showCell(map, listCells(map, 'border')[0]);
  await play();
  Input.press(-500, -600);
  await play();
  expect([map.panels.info.isVisible, readHint()]).toEqual([false, FREE_CHOICE]);
  // Ends the press, which would otherwise still be held when the test is over.
  Input.release(-500, -600);
});
