/*
 * Plays the tournament's venue inside a started game and judges it by the texts on the screen.
 * Cases bring the game to a phase, open the panel, then let time run or tap captions, and compare
 * the screen with the state the service holds. The waits rest on the venue's pace, which is 2.2
 * seconds for a line and 2 seconds after a round, both divided by the speed. Changing that pace
 * means working out the seconds here again.
 */
import { describe, expect, it, vi } from 'vitest';
import { ScriptureRepository } from '../../../../catalogs/scriptures/ScriptureRepository';
import { RuntimeSaveSync } from '../../../../core/save/RuntimeSaveSync';
import { ScrollView } from '../../../../engine';
import { DiscipleRepository } from '../../../../members/DiscipleRepository';
import { lookOver } from '../../../../shell/debug/lookOver';
import { findShown, play, readScreen, reloadGame, tap } from '../../../../testing';
import {
  reachTournamentPhase,
  type TournamentOptions,
  type TournamentPhase,
} from '../../../../testing/events/tournament';
import { startWarGame } from '../../../../testing/wars';
import { isReturning } from '../../KunlunRules';
import { KunlunTournamentService as Service } from '../../KunlunTournamentService';
import { listRegistered } from '../../representatives';
import { KunlunTournamentPanelView } from '../KunlunTournamentPanelView';
import { Playback } from './Playback';

/**
 * High enough for the sect to win its matches in these cases, whereas a skill of 0 puts it out in
 * the qualifying.
 */
const FAVOURITE = { skill: 480 };

/**
 * Looks the state up at each call instead of keeping it. The assertions hold only once the
 * competition has been prepared, so it must not be used before the draw.
 */
const getCompetition = () => Service.getState()!.competition!;

async function openVenue(): Promise<void> {
  KunlunTournamentPanelView.open(1, { onDeparted: () => {}, onViewJourney: () => {} });
  await play(0.3);
}

async function enterAt(phase: TournamentPhase, options?: TournamentOptions): Promise<void> {
  await startWarGame();
  await reachTournamentPhase(phase, options);
  await play(1);
  await openVenue();
}

describe('the venue on Kunlun', () => {
  it('speaks line by line, stands still under a dialog and resumes after a reload', async () => {
    await enterAt('opened', { ...FAVOURITE, rivals: 7 });
    // Playback moves this very object in place, so the reference keeps up with the lines shown
    // until the reload.
    const { cursor } = getCompetition();
    const { lines } = new Playback(getCompetition()).round!;
    // With the 0.3 seconds from opening the panel this makes 4.6, which is past the second line at
    // 4.4 and short of the third at 6.6.
    await play(4.3);
    expect(readScreen('Commentary').slice(-2)).toEqual(lines.slice(0, 2));
    expect(readScreen('Score')).toEqual(['0 : 0']);
    await tap('查看对阵图');
    // Long enough for two more lines if the clock ran on under the dialog.
    await play(6);
    expect(cursor.line).toBe(2);
    await tap('返回会场', 0.3);
    // The tap doubles the speed, so 1.1 seconds count as 2.2 and bring one more line. Time left
    // over from before the dialog adds no second one, because the clock restarts from zero after a
    // line.
    await tap('倍速 ×1', 1.1);
    expect(cursor.line).toBe(3);

    findShown('KunlunTournamentOverlay')!.parent!.destroy();
    await reloadGame();
    await openVenue();
    // The speed belongs to the venue object and starts again at 1, while the cursor comes back
    // from the save with three lines shown.
    expect(readScreen('Commentary')).toContain('倍速 ×1');
    expect(readScreen('Commentary').at(-1)).toBe(lines[2]);
  });

  it('waits after a match, and reveals a stage only when the sect has played it', async () => {
    await enterAt('opened', { ...FAVOURITE, rivals: 7 });
    const readOtherMatch = async () => {
      await tap('查看对阵图');
      const cards = ['round_8_1', 'round_4_1'].map(id => readScreen(id));
      expect(lookOver()).toEqual([]);
      await tap('返回会场');
      return cards;
    };
    const [before, later] = await readOtherMatch();
    // The sect stands in its quarter-final, so the other quarter-final already names its teams but
    // hides the score, and the semi-final hides both.
    expect([before[1], before[3], ...later]).toEqual(['—', '—', '待晋级', '—', '待晋级', '—']);
    await tap('倍速 ×1');
    // Two taps give ×4, so 16 seconds count as 64. The rounds follow each other unaided, but after
    // the last one the venue waits for the player, which is why the match index is still 0 below.
    await tap('倍速 ×2', 16);
    expect(readScreen('Banner')).toEqual(['本宗胜出 · 晋级四强']);
    expect(readScreen('Seal')).toEqual(['胜']);
    expect(getCompetition().cursor.match).toBe(0);
    const [after, stillLater] = await readOtherMatch();
    expect(after).toContain('2');
    // The semi-final's teams stay hidden until the cursor itself moves on to that stage.
    expect(stillLater).toEqual(later);
    await tap('查看对阵图');
    expect(await tap('round_8_0')).toContain('返回对阵图');
    await tap('返回会场');
    expect(await tap(listRegistered(Service.getState()!)[0].name)).toContain('参赛代表资料');
    await tap('返回会场');
    await tap('继续观赛');
    expect(readScreen('Arena')).toContain('半决赛 · 第1场');
  });

  it('shows only the living before the opening', async () => {
    await enterAt('arrived');
    const names = listRegistered(Service.getState()!).map(({ name }) => name);
    expect(readScreen('Roster')).toEqual(expect.arrayContaining(names));
    DiscipleRepository.markFallen(listRegistered(Service.getState()!)[0].id);
    await play(0.3);
    // The list closes up over the fallen member, so the second representative takes the first
    // place in the ring.
    expect(readScreen('Arena')).toContain(names[1]);
    expect(readScreen('Roster')).not.toContain(names[0]);
  });

  it('keeps the place of a reader who has scrolled up', async () => {
    await enterAt('opened', { ...FAVOURITE, rivals: 7 });
    // One tap completes the round and the next one starts another, so the loop ends in the second
    // round, with the first already in the log.
    while (getCompetition().cursor.round === 0) await tap('继续观赛', 0.3);
    const [log] = findShown('Commentary')!.getComponentsInChildren(ScrollView);
    // Time for one new line, which the log must follow while it rests at its lower end.
    await play(2.6);
    expect(log.getOffset().y).toBeCloseTo(log.getMaxOffset().y);
    log.scrollTo({ y: 0 });
    await tap('跳过演出');
    expect(log.getOffset().y).toBe(0);
  });

  it('passes a bye, ends by itself after the final and sends the champions home', async () => {
    await enterAt('opened', { ...FAVOURITE, rivals: 2 });
    // A bye has no round, so the clock does nothing and the page stays until the player taps.
    await play(5);
    expect([...readScreen('Score'), ...readScreen('Banner')]).toEqual(['轮空', '本轮轮空，直接晋级']);
    await tap('继续观赛');
    await tap('倍速 ×1');
    await tap('倍速 ×2', 16);
    expect(readScreen('Results')).toEqual(expect.arrayContaining(['冠军', '淘汰赛胜场', '2场']));
    expect(Service.getState()!.resultsViewedAtMonth).toBeDefined();
    await tap('Rewards');
    await tap('奖励规则');
    await tap('下一页');
    expect(await tap('下一页')).toContain('2 / 2');
    await tap('返回结果');
    await tap('启程返宗');
    expect(isReturning(Service.getState()!)).toBe(true);
    expect(findShown('Results')).toBeNull();
  });

  it('goes straight to the results for a sect that is out after the qualifying', async () => {
    await enterAt('opened', { skill: 0 });
    expect(readScreen('Results')).toEqual(
      expect.arrayContaining(['预选未晋级 · 本宗比赛已结束', '本届未晋级八强，无物品奖励']),
    );
  });

  it('turns the waiting schedule into the bracket once the draw is known', async () => {
    await enterAt('arrived', FAVOURITE);
    expect(await tap('查看对阵图')).toContain('开幕抽签后公布对阵');
    // The dialog is still open here, so the bracket has to replace the waiting text inside it.
    Object.assign(Service.getState()!, { opened: true, divisionLevel: 1 });
    Service.prepareCompetition();
    await play(1);
    expect(findShown('Bracket')).not.toBeNull();
  });

  it('offers a retry when the draw fails to save after the first match has appeared', async () => {
    await enterAt('arrived', { ...FAVOURITE, rivals: 7 });
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Keeps the promise's reject function, so that the write can fail after the match has been
    // drawn. The mock answers one call, and the retry writes normally.
    let failWrite!: (error: Error) => void;
    vi.spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately').mockReturnValueOnce(
      new Promise((_resolve, reject) => (failWrite = reject)),
    );
    Object.assign(Service.getState()!, { opened: true, divisionLevel: 1 });
    Service.prepareCompetition();
    await play(1);
    expect(readScreen('Score')).toEqual(['0 : 0']);
    failWrite(new Error('full'));
    // More than the 2.2 seconds of a line, yet the cursor must stay at 0, since a failed
    // preparation takes the playback away.
    await play(3);
    expect(getCompetition().cursor.line).toBe(0);
    expect(readScreen('Banner')).toEqual(['赛事准备或存档失败，请重试']);
    await tap('重试准备', 1);
    expect(readScreen('Banner')).toEqual(['双方比试进行中']);
  });

  it('retries a failed settlement from the rewards plate, and only then counts the results as seen', async () => {
    await enterAt('opened', { ...FAVOURITE, rivals: 1 });
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    vi.spyOn(ScriptureRepository, 'addCopies').mockImplementationOnce(() => {
      throw new Error('broken');
    });
    Service.finishPlayback();
    await play(0.3);
    expect(readScreen('Rewards')).toContain('点击重试奖励发放');
    // Drawing the results asks for them to be marked as viewed, but the mark must not be set while
    // the settlement is outstanding.
    expect(Service.getState()!.resultsViewedAtMonth).toBeUndefined();
    await tap('Rewards', 0.3);
    expect(readScreen('Rewards')).toContain('专长奖励已发放 · 各代表提升见上方');
    expect(Service.getState()!.resultsViewedAtMonth).toBeDefined();
  });
});
