/*
 * These tests put notices into the save, let the game run for a while, and read the screen, the
 * toasts, the pause owners and the `acknowledged` flags. Most go through a real scene and its HUD;
 * the last builds its own `WorldNotices` with made-up kinds to control each poll. Notices reach
 * the HUD in two ways, by a raised event or by the poll, and the two helpers below cover one each.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { ForceFallNotice, PlayerThreatNotice } from '../../diplomacy/NpcWarRecord';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { playerThreats } from '../../diplomacy/wars/warNotices';
import { SceneDirector } from '../../engine';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import {
  currentSave,
  enterScene,
  enterWorld,
  findNode,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';
import { WorldMapFocusService } from '../../worldmap/services/WorldMapFocusService';
import type { WorldNoticeKind } from './WorldNoticeKind';
import { WorldNotices } from './WorldNotices';

const ATTACKER = { attackerForceId: 'daluo_mogong', attackerName: '大罗魔宫', occurredAtMonth: 0 };

/**
 * Stores the threat in the save and then raises its event. The id defaults to the kind, so two
 * threats of one kind need their own ids, or the second replaces the first.
 */
function threaten(
  kind: PlayerThreatNotice['kind'],
  fields: Partial<PlayerThreatNotice> = {},
): PlayerThreatNotice {
  const notice = { ...ATTACKER, id: kind, kind, ...fields };
  currentSave().world.playerThreatNotices[notice.id] = notice;
  playerThreats.notify(notice);
  return notice;
}

/** Raises no event, so only the poll can find it. */
function storeFall(id = 'fall'): ForceFallNotice {
  const notice = {
    ...ATTACKER,
    id,
    defeatedForceId: 'bobo_ju',
    defeatedName: '青木门',
    headquartersCellId: 'cell',
    territoryCellCount: 7,
    annexedMemberCount: 12,
  };
  currentSave().world.forceFallNotices[id] = notice;
  return notice;
}

/**
 * The first text of the popup is its title; without a popup the result is null.
 */
const readTitle = () => findNode('Popup') && readScreen('Popup')[0];

beforeEach(() => startGame());

// The storing order is the reverse of the expected one. The fall has the earliest month, 0, but
// comes last because its kind stands lower in the table; among the threats, month 1 comes before
// month 2.
it('shows one notice at a time, threats first and oldest first, and pauses until the last is answered', async () => {
  await enterScene();
  storeFall();
  threaten('subjugation', { occurredAtMonth: 2 });
  threaten('war_declaration', { occurredAtMonth: 1 });
  await play();
  for (const title of ['敌 宗 宣 战', '山 门 失 守', '势 力 覆 灭']) {
    // Exactly one pause owner each time shows that a closed panel has given up its pause before
    // the next is counted.
    expect([readTitle(), GameTimeService.listPauseOwners().length, findNode('ViewButton')]).toEqual([
      title,
      1,
      null,
    ]);
    await tap('知晓');
  }
  expect([readTitle(), GameTimeService.isPauseRequested()]).toEqual([null, false]);
});

// Both panels have the same button, so a second tap that reached the next panel would acknowledge
// 'b' as well.
it('answers only the first of two notices on a double tap', async () => {
  const falls = [storeFall('a'), storeFall('b')];
  await enterScene();
  await tap('知晓', 0.15);
  await tap('知晓');
  expect(falls.map(({ acknowledged }) => acknowledged)).toEqual([true, undefined]);
});

// Leaving the scene acknowledges nothing, so the save still holds the notice for the next poll.
// One pause owner shows that the first scene's panel did not leave its pause behind.
it('shows a notice again in the next scene when it was left open', async () => {
  const fall = storeFall();
  await enterScene();
  await enterScene('DanFengScene');
  expect(readScreen('Popup').slice(1, 3)).toEqual([
    '大罗魔宫攻破青木门总驻地\n青木门就此覆灭',
    '原有 7 块领地归入胜者疆域，\n12 名幸存成员被并入大罗魔宫名册。',
  ]);
  expect([fall.acknowledged, GameTimeService.listPauseOwners().length]).toEqual([undefined, 1]);
});

it('tells toasts and records at once, also behind an open panel', async () => {
  await enterScene();
  await NotificationSettingsService.setItemMode('invasion', 'toast');
  await NotificationSettingsService.setCategoryEnabled('worldChange', false);
  threaten('war_declaration');
  await play();
  // The war declaration's panel is still open here. The invasion is set to toast, and the falls
  // belong to the disabled category, so they are acknowledged without a toast.
  const notices = [threaten('invasion', { occurredAtMonth: 1 }), storeFall('a'), storeFall('b')];
  await play();
  expect(notices.map(({ acknowledged }) => acknowledged)).toEqual([true, true, true]);
  expect(readToasts()).toEqual(['大罗魔宫军团正向本宗领地进军']);
  expect(readTitle()).toBe('敌 宗 宣 战');
});

// A missing or zero member count is told as one person, the leader. A power of 9999 is written out
// in full, while 123456 is shortened to 12.3万.
it.each([
  [{}, '敌方领军者率领1人，军团战力0。'],
  [{ attackerMemberCount: 0, attackerPower: 9999 }, '敌方领军者率领1人，军团战力9,999。'],
  [
    { attackerLeaderName: '厉无咎', attackerMemberCount: 6, attackerPower: 123_456 },
    '厉无咎率领6人，军团战力12.3万。',
  ],
])('describes the army %j', async (army, expected) => {
  threaten('invasion', army);
  await enterScene();
  expect(readScreen('Popup')).toContain(expected);
});

// The sect's own numbers depend on the starting save, so only their form is checked.
it('weighs an invading army against those who can meet it', async () => {
  threaten('invasion', { attackerMemberCount: 6, attackerPower: 123_456, targetCellId: 'cell' });
  await enterScene();
  expect(readScreen('Popup').join()).toMatch(/军团战力12\.3万。\n本宗此刻可迎战\d+人，战力[\d,]+。/);
});

// No war with the id 'over' has been set up, so there is no army to lead to. The notice is still
// acknowledged, and the speed drops from 2 to 0.
it('stops the clock and says so when the army to view is gone', async () => {
  const notice = threaten('invasion', { warId: 'over' });
  await enterScene();
  GameTimeService.setSpeed(2);
  await tap('查看敌军');
  expect([readToasts(), GameTimeService.speed, notice.acknowledged]).toEqual([
    ['该支来犯军团已经结束行动'],
    0,
    true,
  ]);
});

it('leads to the army on the world map', async () => {
  vi.spyOn(WorldNpcWarfareService, 'getAttackerMapPosition').mockReturnValue([9000, 5000]);
  const map = await enterWorld();
  const focus = vi.spyOn(map, 'focusOnMapPoint');
  threaten('invasion', { warId: 'war' });
  await play();
  await tap('查看敌军');
  expect(focus).toHaveBeenCalledWith(9000, 5000);
});

it('keeps the map target only if the scene change is accepted', async () => {
  vi.spyOn(WorldNpcWarfareService, 'getAttackerMapPosition').mockReturnValue([9000, 5000]);
  vi.spyOn(console, 'error').mockReturnValue();
  // Refuses only the first scene change; the second runs the real method.
  vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValueOnce(false);
  const consume = vi.spyOn(WorldMapFocusService, 'consumePending');
  threaten('invasion', { id: 'a', warId: 'refused' });
  threaten('invasion', { id: 'b', warId: 'accepted' });
  await enterScene();
  await tap('查看敌军');
  await play();
  // A target left over from the refused change would otherwise be picked up by the next visit to
  // the map.
  expect(WorldMapFocusService.consumePending()).toBeNull();
  await tap('查看敌军');
  await play(8);
  expect(SceneDirector.sceneName).toBe('WorldMapPreview');
  // The spy still calls the real method, so this sees what the map scene itself took on loading.
  expect(consume).toHaveLastReturnedWith(expect.objectContaining({ x: 9000, npcWarId: 'accepted' }));
});

it('retries a decision that was held back while its source holds the clock, past a kind that fails', async () => {
  const hub = await enterScene();
  const error = vi.spyOn(console, 'error').mockReturnValue();
  let isHeldBack = true;
  const open = vi.fn(() => ({ isOpen: true }));
  const decision: WorldNoticeKind = {
    name: 'Decision',
    findPending: () => ({}),
    route: () => null,
    acknowledge: vi.fn(),
    isHeldBack: () => isHeldBack,
    open,
  };
  // It stands first in the list, so its error must not keep the decision behind it from being
  // offered.
  const broken: WorldNoticeKind = {
    ...decision,
    findPending: () => {
      throw new Error('broken notice');
    },
  };
  const notices = new WorldNotices(hub, [broken, decision]);
  // Stands for the pause that a decision's source holds; it must not delay the panel.
  GameTimeService.acquirePause();
  // Each update of 0.25 seconds is one full poll interval, so each call polls once.
  notices.update(0.25);
  expect(open).not.toHaveBeenCalled();
  isHeldBack = false;
  notices.update(0.25);
  // The notice is still pending, but the panel reports itself open, so this poll must not open a
  // second one.
  notices.update(0.25);
  expect(open).toHaveBeenCalledOnce();
  expect(error).toHaveBeenCalled();
});
