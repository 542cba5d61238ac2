/*
 * Plays the cave panel from the outside: a test prepares a game with a cave or a contest, enters a
 * scene, lets frames run, and then compares the text on screen with the state of the cave, its
 * task and the clock. Some fields of the cave are set directly on its record before the scene
 * opens, so that the wording expected later is fixed.
 */
import { expect, test } from 'vitest';
import { formatNumber } from '../../../base/formatNumber';
import { NotificationSettingsService } from '../../../core/log/NotificationSettingsService';
import { GameTimeService as Clock } from '../../../core/time/GameTimeService';
import { Input, SceneDirector } from '../../../engine';
import { WORLD_SCENE } from '../../../hud/PeakTable';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { enterScene, enterWorld, findShown, openPanel, readScreen, tap } from '../../../testing';
import { enterCave, getCave, getCaveTask, startCaveGame, startContest } from '../../../testing/events/caves';
import { runFrames } from '../../../testing/headless';
import { playUntil } from '../../../testing/teams';
import { WorldCaveIncidentService as Caves } from '../WorldCaveIncidentService';

const PANEL = 'WorldCaveIncidentPanel';

test('the notice leads to the map', async () => {
  await startCaveGame();
  await enterScene();
  await runFrames(1);
  expect(readScreen('WorldCaveAppearanceNoticePanel').join()).toContain('灵光冲霄');
  await tap('查看', 6);
  // Following the notice must do two things at once: settle it, so that it isn't pending any more,
  // and change the scene.
  expect([Caves.getPendingAppearanceNotice(), SceneDirector.scene?.name]).toEqual([null, WORLD_SCENE]);
});

test("the cave's panel on the map leads to the choice of a team, which names the cave's grade", async () => {
  await startCaveGame();
  Object.assign(getCave(), { grade: 'spirit', appearanceNoticeAcknowledged: true });
  const map = await enterWorld();
  map.panels.openCaveIncidentPanel(getCave().id);
  await runFrames(0.5);
  expect(readScreen(PANEL)).toContain('护阵消散：12个月');
  await tap('派遣探索队', 0.5);
  expect([findShown(PANEL), readScreen().join().includes('灵级机缘')]).toEqual([null, true]);
});

test('a contest is asked in every scene until it is put aside, and then waits on the map and among the affairs', async () => {
  const { members } = await startContest();
  // With this category switched off the contest still has to open its panel, which the next
  // expectations check.
  await NotificationSettingsService.setCategoryEnabled('diplomacy', false);
  await enterScene();
  await runFrames(1);
  // Added up from the members here, while the panel asks the dispatch service for the team's
  // power, so the two ways must agree.
  const ownPower = formatNumber(sumPower(members));
  expect(readScreen(PANEL)).toEqual(
    expect.arrayContaining(['遭遇外宗', `人数 ${members.length}人　总战力 ${ownPower}`]),
  );
  const map = await enterWorld();
  // The service and the panel each hold a pause of their own. Putting the contest aside must
  // release both, or the clock would stand still.
  expect(Clock.listPauseOwners()).toEqual(['WorldCaveIncidentService', PANEL]);
  await tap('收起', 1);
  expect([findShown(PANEL), Clock.isPauseRequested()]).toEqual([null, false]);
  expect(readScreen()).toContain('机缘争夺待决');

  map.panels.openCaveIncidentPanel(getCave().id);
  await runFrames(0.5);
  // Pressing here, without tapping a button, must close the panel just as 收起 does.
  Input.press(0, 1150);
  Input.release(0, 1150);
  await runFrames(1);
  expect(findShown(PANEL)).toBeNull();
  await openPanel('shiwu');
  await tap('处理争夺', 0.5);
  await tap('抢夺', 1);
  // Once the fight has begun, neither the cave service nor the cave panel may still hold the
  // clock.
  expect([findShown(PANEL), Clock.listPauseOwners(), getCaveTask()?.status]).toEqual([
    null,
    ['PanelPreview'],
    'fighting',
  ]);
});

test('a settled cave shows what it paid and offers no dispatch', async () => {
  const members = await startCaveGame();
  // Without rivals the sect ranks first, which gives the 第1名 and ×1.00 expected below.
  Object.assign(getCave(), { grade: 'spirit', npcExpeditions: [] });
  await enterCave(members);
  await playUntil(() => getCave().status === 'resolved');
  const map = await enterWorld();
  map.panels.openCaveIncidentPanel(getCave().id);
  await runFrames(0.5);
  expect(readScreen(PANEL)).toEqual(
    expect.arrayContaining(['本宗实力：第1名 · 灵石倍率×1.00', '探索所得｜灵石×6,000', getCave().summary]),
  );
  expect(findShown('DispatchButton')).toBeNull();
});
