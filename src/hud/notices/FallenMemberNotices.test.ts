/*
 * Checks how notices of fallen members reach the screen, from `TaskDeathNoticeCenter` through the
 * hub to a card or a toast. Cards queue up and hold the game's pause until the last is closed, so
 * most cases look at both the popup and the pause. Each case starts a new game and enters a scene,
 * which gives the notices a handler.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Input } from '../../engine';
import { TaskDeathNoticeCenter } from '../../tasks/TaskDeathNoticeCenter';
import { enterScene, findNode, play, readScreen, startGame, tap } from '../../testing';

const FIGHT = {
  taskTitle: '护送商队',
  locationName: '青云山',
  enemyName: '黑风寨',
  battleReport: '队伍溃败，陨落 1 人',
};
const fall = (...fallenNames: string[]) => TaskDeathNoticeCenter.show({ ...FIGHT, fallenNames });

beforeEach(async () => {
  await startGame();
  await enterScene();
});

it('shows one card after the other, and pauses until the last is closed', async () => {
  // A fight without losses makes no notice and asks for no pause.
  fall();
  expect(GameTimeService.isPauseRequested()).toBe(false);
  fall('林清玄');
  fall('苏婉儿', '赵铁柱', '陈长生', '王二');
  await play();
  expect(readScreen('Popup')).toEqual([
    '弟 子 陨 落',
    '弟子 林清玄',
    '于 青云山 执行任务时',
    '「护送商队」',
    '不幸陨落',
    '死于黑风寨之手',
    '战报：队伍溃败，陨落 1 人',
    '知 晓',
  ]);
  await tap('Close');
  // With several names the card lists them all and adds the total, unlike the toast, which stops
  // at three.
  expect(readScreen('Popup')[1]).toBe('苏婉儿、赵铁柱、陈长生、\n王二 等 4 名弟子');
  expect(GameTimeService.isPauseRequested()).toBe(true);
  await tap('Close');
  expect(findNode('Popup')).toBeNull();
  expect(GameTimeService.isPauseRequested()).toBe(false);
});

it('takes no answer that was meant for the card before', async () => {
  fall('林清玄');
  fall('苏婉儿');
  await play(0.5);
  // Three presses in a row close only the first card; the spare ones must not carry over to the
  // second, which needs a press of its own.
  for (let press = 0; press < 3; press++) Input.keyDown('Escape');
  await play(0.5);
  expect(readScreen('Popup')).toContain('弟子 苏婉儿');
  Input.keyDown('Escape');
  await play(0.5);
  expect(findNode('Popup')).toBeNull();
});

it('has room for a long title, and scrolls only when the names of a large team need more', async () => {
  const isCut = () => {
    const view = findNode('Scroller')!;
    // Content taller than its view is what makes the card scroll.
    return view.find('Content')!.height > view.height;
  };
  const taskTitle = '征服·玄冥海北岸寒鸦岭外三十里荒原';
  const names = Array.from({ length: 40 }, (_, index) => `慕容清玄${index}`);
  // The first card has the long title with one name, the second the same title with forty.
  for (const fallenNames of [['林清玄'], names])
    TaskDeathNoticeCenter.show({ ...FIGHT, taskTitle, fallenNames });
  await play();
  expect(isCut()).toBe(false);
  await tap('Close');
  expect(isCut()).toBe(true);
});

it('shows a card again that a change of scene has cut short, but not in another game', async () => {
  fall('林清玄');
  fall('苏婉儿');
  await play();
  await enterScene('DanFengScene');
  // The card wasn't closed, so its notice is still first in the queue and comes back before the
  // second.
  expect(readScreen('Popup')[1]).toBe('弟子 林清玄');
  await startGame();
  await enterScene();
  expect(findNode('Popup')).toBeNull();
  expect(GameTimeService.isPauseRequested()).toBe(false);
});

it('holds no pause for a card that fails to open', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  // Replaces the hub's handler, so the error arises while the notice is being presented.
  TaskDeathNoticeCenter.register(() => {
    throw new Error('broken card');
  });
  fall('林清玄');
  expect(GameTimeService.isPauseRequested()).toBe(false);
});

it('shows a toast or nothing, according to the notification settings', async () => {
  await NotificationSettingsService.setItemMode('taskDeath', 'toast');
  fall('苏婉儿', '赵铁柱', '陈长生', '王二');
  // The mode is read when a notice is presented: the first gives a toast, and this one leaves
  // neither card nor toast.
  await NotificationSettingsService.setItemMode('taskDeath', 'record');
  fall('林清玄');
  await play();
  expect(findNode('Popup')).toBeNull();
  expect(GameTimeService.isPauseRequested()).toBe(false);
  expect(readScreen('Toasts')).toEqual(['护送商队伤亡汇报：苏婉儿、\n赵铁柱、陈长生等4人陨落']);
});
