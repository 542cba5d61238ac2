/*
 * Watches a tournament final in the browser, from the opening notice to the journey home. The game
 * is brought to the opened phase in the test process and saved only then, so the page starts at
 * the notice.
 */
import { expect, it } from 'vitest';
import { KUNLUN_OPENING_NOTICE } from '../../src/hud/notices/kinds/kunlunNotices';
import { WORLD_NOTICES } from '../../src/hud/notices/WorldNoticeTable';
import { play } from '../../src/testing';
import { reachTournamentPhase } from '../../src/testing/events/tournament';
import { getSaveText } from '../../src/testing/saves';
import { startWarGame } from '../../src/testing/wars';
import type { Player } from './Player';
import { withNewPlayer } from './withNewPlayer';

let player: Player;

withNewPlayer(each => {
  player = each;
});

/** Other visitors' notices would open before the tournament's. */
function acknowledgeOtherNotices(): void {
  // Runs before the save is taken, so the page finds the opening notice still pending and the
  // others settled.
  for (const kind of WORLD_NOTICES.filter(each => each !== KUNLUN_OPENING_NOTICE)) {
    const notice = kind.findPending();
    if (notice) kind.acknowledge(notice);
  }
}

it('watches the final on Kunlun and sends the champions home', async () => {
  await startWarGame();
  await reachTournamentPhase('opened', { skill: 480, rivals: 1 });
  await play(1);
  acknowledgeOtherNotices();
  await player.bringSave(getSaveText());
  await player.tap('继续游戏');
  // A notice ignores taps just after it has opened, so its heading gets the first.
  await player.tap('昆仑论道 · 正式开赛', '进入会场');

  await player.read('双方同时升炉，药香渐起。');
  // The label changes with the speed, so the second tap looks for the button under its new text.
  await player.tap('倍速 ×1', '倍速 ×2');
  await player.read('本宗赛程已完成');
  expect(await player.texts()).toContain('冠军');

  await player.tap('本届对阵图');
  await player.read('本届冠军 · ');
  await player.tap('返回结果', '启程返宗');
  expect(await player.texts()).not.toContain('本宗成绩');
  expect(player.problems).toEqual([]);
});
