import { describe, expect, it, vi } from 'vitest';
import { NotificationSettingsService } from '../../../core/log/NotificationSettingsService';
import { formatMonth } from '../../../core/time/calendar';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { finishSteps } from '../../../core/time/steps';
import { Assets } from '../../../engine';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import {
  currentSave,
  enterScene,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  tap,
} from '../../../testing';
import { jumpToMonth, reachTournamentPhase, type TournamentPhase } from '../../../testing/events/tournament';
import { startWarGame } from '../../../testing/wars';
import { rankCandidates } from '../candidates';
import { KunlunTournamentService as Service } from '../KunlunTournamentService';
import { listRegistered } from '../representatives';
import { getTravelPlan } from '../travel';
import { KUNLUN_THEME_ART } from './KunlunThemeArt';
import { KunlunTournamentPanelView } from './KunlunTournamentPanelView';

const PANEL = 'KunlunTournamentOverlay';
const actions = { onDeparted: () => {}, onViewJourney: () => {} };

async function enterAt(phase: TournamentPhase): Promise<void> {
  await startWarGame();
  await reachTournamentPhase(phase);
  await enterScene();
  await play(1);
}

describe('the tournament panel', () => {
  it('leads from the envoy to the departure', async () => {
    await enterAt('invited');
    await tap('接诏议赛');
    await tap('确认参赛');
    expect(readToasts()).toContain('请选择1至3名不同的出战代表');
    const [best] = finishSteps(rankCandidates('dan'));
    best.member.status = 'alchemy';
    const busy = `更高者正忙：${best.member.name}（炼丹中）`;
    expect(await tap('推荐阵容')).toContain(busy);
    await tap('确认参赛');
    const [, second, third] = listRegistered(Service.getState()!);
    await tap('SeatButton0');
    expect(await tap('清空本席')).not.toContain(busy);
    expect([readScreen('Seat0'), readScreen('Seat1')]).toEqual([
      expect.arrayContaining([second.name]),
      expect.arrayContaining([third.name]),
    ]);
    await tap('保存阵容');
    Object.assign(second, { status: 'injured', injuredUntilMonth: GameTimeService.totalMonths + 4 });
    await tap('前往参赛');
    expect(readScreen('DepartureSheet')).toEqual(
      expect.arrayContaining([
        `${second.name}：受伤静养（剩余4月）`,
        '只派2人，预选比全队丹道之和，较难出线',
      ]),
    );
    await tap('暂不出发');
    // Few sects are as high, so all of them enter the bracket.
    currentSave().sect.level = 5;
    await tap('前往参赛');
    expect(readScreen('DepartureSheet')).toContain('只派2人，空席的场次直接判负');
    await tap('暂不出发');
    Object.assign(second, { status: 'idle', injuredUntilMonth: null });
    await tap('前往参赛');
    await tap('确认前往');
    expect([second.status, third.status]).toEqual(['out', 'out']);
    expect(findShown(PANEL)).toBeNull();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('tells the way of the quickest member, and then that of the chosen ones', async () => {
    await enterAt('invited');
    const [quickest, child] = DiscipleRepository.listLiving();
    quickest.realm = 40;
    Object.assign(child, { realm: 60, age: 12 });
    const state = Service.getState()!;
    const plan = getTravelPlan(state, [quickest]);
    const months = plan.ok ? plan.value.months : 0;
    state.heldAtMonth = GameTimeService.totalMonths + months + 1;
    await tap('接诏议赛');
    expect(readScreen(PANEL)).toContainEqual(expect.stringContaining(`最快约${months}个月`));
    await tap('推荐阵容');
    expect(readScreen(PANEL)).toContainEqual(expect.stringContaining('已无法在开幕前抵达'));
  });

  it('tells the last month for the departure, and what keeps a representative from it', async () => {
    await startWarGame();
    await reachTournamentPhase('registered');
    DiscipleRepository.expelDisciple(listRegistered(Service.getState()!)[2].id);
    const travel = Service.getTravelPlan();
    await jumpToMonth(Service.getState()!.heldAtMonth - 1 - (travel.ok ? travel.value.months : 0));
    const [first, second] = listRegistered(Service.getState()!);
    second.status = 'alchemy';
    await enterScene();
    KunlunTournamentPanelView.open(1, actions);
    await play(1);
    const thisMonth = formatMonth(GameTimeService.totalMonths);
    expect(readScreen(PANEL)).toContainEqual(expect.stringContaining(`最迟${thisMonth}启程`));
    await tap('前往参赛');
    const sheet = readScreen('DepartureSheet').join();
    expect(sheet).toContain(`${second.name}：炼丹中，请先结束当前活动`);
    expect(sheet).toContain('有代表已离宗，请重新选择');
    expect(sheet).not.toContain(`${first.name}：`);
  });

  it('opens once, shows the journey from the affairs list, and closes when the tournament stops', async () => {
    await enterAt('travelling');
    expect(KunlunTournamentPanelView.open(2, actions)).toBeNull();
    await openPanel('shiwu');
    await tap(readScreen().find(line => line.startsWith('进行中'))!);
    await tap('查看行程');
    expect(readScreen(PANEL)).toContain('本宗代表队 · 赴会途中');
    expect(KunlunTournamentPanelView.open(1, actions)!.body).toBe(findShown(PANEL));
    currentSave().sect.level = 11;
    Service.getState();
    await play(1);
    expect(findShown(PANEL)).toBeNull();
  });

  it('opens by itself on arrival, but not again at once after it has failed to load', async () => {
    await startWarGame();
    await reachTournamentPhase('arrived');
    const errors = vi.spyOn(console, 'error').mockImplementation(() => {});
    const loadFrame = Assets.loadFrame.bind(Assets);
    const load = vi
      .spyOn(Assets, 'loadFrame')
      .mockImplementation((path, ...rest) =>
        path === KUNLUN_THEME_ART.dan.icon ? Promise.reject(new Error('broken')) : loadFrame(path, ...rest),
      );
    await enterScene();
    await play(3);
    expect(errors).toHaveBeenCalledOnce();
    expect(GameTimeService.isPauseRequested()).toBe(false);
    load.mockRestore();
    await play(30);
    expect(readScreen('CurrentStage')).toEqual(['2　大比进程']);
    expect(Service.getPendingArrivalNotice()).toBeNull();
  });

  it('leaves the opening to a toast when the player has asked for that', async () => {
    await startWarGame();
    await reachTournamentPhase('opened');
    void NotificationSettingsService.setItemMode('kunlun', 'toast');
    await enterScene();
    await play(1);
    expect(readToasts()).toContain('昆仑论道已开幕，可在事务中查看赛程与本届结果');
    expect(findShown('进入会场')).toBeNull();
  });
});
