/*
 * Plays the task hall as a player would: the tests post offers or send teams, open the panel, tap
 * its buttons and read the texts on screen. They cover the board, the limits set by the main
 * quest, teams under way and the steward's automatic dispatch. Most go through the real services
 * and change the game's state directly to set the scene; the main quest is replaced by spies. The
 * table of status texts calls the text functions without opening the hall.
 */
import { describe, expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { listScriptureCatalog } from '../../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { ScrollView } from '../../../engine';
import type { OpeningMainQuestStep } from '../../../hud/services/OpeningMainQuestSection';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { SectStewardService } from '../../../sect/SectStewardService';
import { lookOver } from '../../../shell/debug/lookOver';
import {
  addCultivator,
  currentSave,
  enterScene,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  tap,
} from '../../../testing';
import { getRealmParty, playRealmUntil, startRealmGame } from '../../../testing/events/secretRealms';
import { readTip, startHall } from '../../../testing/tasks/taskHall';
import { getHomeCellId, idsOf, postOffer, sendOnTask, unwrap } from '../../../testing/teams';
import { TaskDispatchService } from '../../TaskDispatchService';
import type { ActiveTaskEntry } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';
import type { DetachedRetreatEntry } from '../../TaskSection';
import { WorldRealtimeCombatService } from '../../WorldRealtimeCombatService';
import { getActiveNote, getActiveStatusText } from './activeTaskTexts';

const TALISMAN = 'talisman_common_seal';

/**
 * Asks for a single talisman, so having one in stock is the difference between a refusal and a
 * delivery.
 */
const postOrder = () =>
  postOffer('fu_talisman_order_common', {
    requiredProductId: TALISMAN,
    requiredProductName: '镇邪符',
    requiredQuantity: 1,
  });

describe('the board', () => {
  it('fills in an offer and counts its months down', async () => {
    await startHall();
    // The large power shows that the card groups digits: 12345 must appear as 12,345.
    const { id } = postOffer('general_escort_common', { destinationName: '白水渡', recommendedPower: 12345 });
    await openPanel('renwutang');
    expect(readScreen(`TaskCard_${id}`)).toEqual(
      expect.arrayContaining([
        '通用·凡品',
        '发布：青石村',
        '地点：青石岭 → 白水渡',
        '一批人员与普通货物将从青石岭启程前往白水渡，请贵宗沿途护送。',
        '耗时 6 月 · 最多 2 人 · 推荐 筑基大圆满 · 战力 12,345',
        '灵石 +360',
        '剩 12 月',
        expect.stringMatching(/^往返约 [1-9]\d* 月$/),
      ]),
    );
    await tap('CloseButton');
    // Time passes while the hall is closed, so the 10 months left must come from a fresh count
    // when it opens: 12 - 2.
    await passMonths(2);
    await openPanel('renwutang');
    expect(readScreen()).toContain('剩 10 月');
  });

  it('promises the full pay once the scripture is owned, and double prestige from level 8', async () => {
    await startHall();
    // Needs a recipe that the sect doesn't own yet, or the card would promise the full pay from
    // the start.
    const scripture = listScriptureCatalog().find(
      ({ id, kind }) => kind === 'danfang' && !ScriptureRepository.has(id),
    )!;
    postOffer('dan_residency_common', {
      recipeRewardScriptureId: scripture.id,
      recipeRewardName: scripture.name,
      rewardLingShi: 300,
      rewardPrestige: 0,
      fullRewardLingShi: 600,
      fullRewardPrestige: 6,
    });
    await openPanel('renwutang');
    expect(readScreen()).toEqual(expect.arrayContaining(['灵石 +300', `丹方《${scripture.name}》`]));
    // A reward of zero is left off the card instead of being shown as +0.
    expect(readScreen()).not.toContain('声望 +0');
    // The level and the scripture change while the hall is open, and the card must follow without
    // being reopened. The full prestige of 6 is doubled to 12, but the spirit stones stay at 600.
    currentSave().sect.level = 8;
    ScriptureRepository.collect(scripture.id);
    await play();
    expect(readScreen()).toEqual(expect.arrayContaining(['灵石 +600', '声望 +12', '丹方已收录·改发全额']));
  });

  it('shows the result of a delivery while the refusal before it is still showing', async () => {
    await startHall();
    postOrder();
    await openPanel('renwutang');
    // The short waits here and below keep the first tip on screen until the delivery, so the test
    // can tell whether the new tip takes its place.
    await tap('尚 缺', 0.3);
    expect(readTip()).toBe('尚缺 1 张镇邪符');
    InventoryRepository.add(TALISMAN, 1);
    await play(0.1);
    // The order was the sole offer, so its delivery leaves the board empty.
    expect(await tap('提 交', 0.3)).toContain('暂无可接委托');
    expect(readTip()).toBe('已交付镇邪符，灵石 +400，声望 +4');
  });

  it('keeps the last cards in view when a scrolled list becomes short', async () => {
    await startHall();
    // Four cards are more than the list can show at once, which the check for a positive offset
    // confirms before anything is removed.
    const [kept] = Array.from({ length: 4 }, postOrder);
    await openPanel('renwutang');
    const getList = () => findShown('TaskHallPanelView')!.getComponentsInChildren(ScrollView)[0];
    getList().scrollTo(getList().getMaxOffset());
    expect(getList().getOffset().y).toBeGreaterThan(0);
    // The predicate picks what to remove, so the first offer is the one left.
    TaskRepository.removeBoardEntries(offer => offer !== kept);
    await play();
    // With one card there is nothing to scroll. An offset kept from the longer list would leave
    // the card out of view.
    expect(getList().getOffset().y).toBe(0);
    expect(findShown(`TaskCard_${kept.id}`)).not.toBeNull();
  });
});

describe('the main quest', () => {
  // Puts the main quest at a given step with routine commissions still locked. Call it before
  // opening the panel. Just the offer with the given id counts as the quest's own.
  function lockAt(step: OpeningMainQuestStep, aidRequestId: string, isReady = false): void {
    vi.spyOn(OpeningMainQuestService, 'areRoutineCommissionsUnlocked').mockReturnValue(false);
    vi.spyOn(OpeningMainQuestService, 'isOpeningAidRequestTask').mockImplementation(
      id => id === aidRequestId,
    );
    vi.spyOn(OpeningMainQuestService, 'getStep').mockReturnValue(step);
    vi.spyOn(OpeningMainQuestService, 'isReadyToClaim').mockReturnValue(isReady);
  }

  // Each row gives the quest step, whether a reward waits to be claimed, and the caption expected
  // on the button. A waiting reward changes the caption at inspect_aid_request but not at
  // visit_task_hall.
  it.each([
    ['visit_task_hall', false, '先推进'],
    ['visit_task_hall', true, '先推进'],
    ['inspect_aid_request', false, '查 看'],
    ['inspect_aid_request', true, '待领奖'],
    ['fulfill_aid_request', false, '去制作'],
    ['deliver_aid_request', false, '提 交'],
  ] as const)('at %s (ready: %s) shows only the aid request, with "%s"', async (step, isReady, caption) => {
    await startHall();
    // Two offers of the same kind, so that the id alone tells the aid request from a routine
    // commission.
    const [other, aid] = [postOrder(), postOrder()];
    // The talisman is in stock throughout, so a refusal comes from the quest step and not from
    // missing goods. Even with it, fulfill_aid_request still says 去制作.
    InventoryRepository.add(TALISMAN, 1);
    lockAt(step, aid.id, isReady);
    const inspected = vi.spyOn(OpeningMainQuestService, 'notifyAidRequestInspected');
    await openPanel('renwutang');
    expect(findShown(`TaskCard_${other.id}`)).toBeNull();
    expect(readScreen(`TaskCard_${aid.id}`)).toEqual(expect.arrayContaining(['主线委托', caption]));
    // The refusals all begin with 请先. The search gives undefined when the tap was accepted, which
    // the next two checks rely on.
    const refusal = (await tap('AcceptButton')).find(text => text.startsWith('请先'));
    expect(refusal !== undefined).toBe(['先推进', '待领奖', '去制作'].includes(caption));
    expect(refusal?.endsWith('领取奖励') ?? false).toBe(isReady);
    expect(inspected).toHaveBeenCalledTimes(caption === '查 看' ? 1 : 0);
    // Delivery is the one case that takes the request off the board; after the other taps it must
    // still be there.
    expect(TaskRepository.getBoardById(aid.id) === null).toBe(caption === '提 交');
  });

  it('hears of every showing of the hall, which explains its empty board', async () => {
    await startHall();
    // No offer has this id, so the hall has nothing to show and must explain why.
    lockAt('visit_task_hall', 'none');
    const opened = vi.spyOn(OpeningMainQuestService, 'notifyTaskHallOpened');
    await openPanel('renwutang');
    expect(readScreen()).toContain('继续推进“山下求援”主线，完成后开放年度委托。');
    await tap('CloseButton');
    await openPanel('renwutang');
    // Two openings, two notices: the second showing must be reported like the first.
    expect(opened).toHaveBeenCalledTimes(2);
  });
});

describe('teams under way', () => {
  it('recalls a team after a confirmation', async () => {
    await startHall();
    const [stays, leaves] = [addCultivator(), addCultivator()];
    const task = sendOnTask('general_guard_common', [stays, leaves]);
    // One month beyond the outward trip, so the team has arrived and is at work when a member is
    // called away.
    await passMonths(task.outboundMonths + 1);
    // Sends one member home alone, which leaves one name in the team and adds the separate return
    // to the card's line.
    unwrap(WorldRealtimeCombatService.recallTaskMember(task.id, leaves.id));
    await openPanel('renwutang');
    expect(await tap('ActiveTab')).toContain(`成员：${stays.name}　·　1人单独返程`);
    expect(await tap('召回队伍')).toContain('「守护田庄矿场」');
    await tap('暂不召回');
    // The first tap asks for confirmation, and declining it must leave the task untouched.
    expect(task.recalledAtMonth).toBeUndefined();
    await tap('召回队伍');
    expect(await tap('确认召回')).toContain('已召回·返程中');
    // The length of the return is read from the task after the recall, because it is the recall
    // that sets it.
    expect(readTip()).toBe(`召回命令已下达，队伍约需 ${task.recallReturnMonths} 月返宗`);
    expect(readScreen()).toContain(
      `任务已放弃 · 召回返程约 ${task.recallReturnMonths} 月 · 返宗前成员仍不可派遣`,
    );
    expect(findShown('RecallButton')).toBeNull();
  });

  it('fits a team of any size on its card, also with members on their way home', async () => {
    await startHall();
    const guards = Array.from({ length: 14 }, () => addCultivator({ name: '司马凌霄' }));
    const { id } = unwrap(TaskDispatchService.dispatchWorldGarrison(getHomeCellId(), idsOf(guards)));
    // Alternates the two kinds, so 24 retreats make 12 recalled and 12 defeated. The line must end
    // with 12, not 24: the kinds aren't lumped together.
    const retreats = Array.from({ length: 24 }, (_, i) => ({
      sourceTaskId: id,
      kind: i % 2 ? 'recalled' : 'defeated',
    }));
    await openPanel('renwutang');
    // Set after the panel is open but before the tab with the teams is tapped, which is when the
    // made-up retreats are read.
    vi.spyOn(TaskRepository, 'listDetachedRetreats').mockReturnValue(retreats as DetachedRetreatEntry[]);
    expect((await tap('ActiveTab')).find(line => line.startsWith('成员：'))).toMatch(/等14人.*12人单独返程$/);
    // An empty list means that the look over the screen found nothing to complain of, even with
    // this many people on one card.
    expect(lookOver()).toEqual([]);
  });

  const envoy = { prototypeId: 'world_diplomacy_v1' };
  // Each row gives the fields that differ from the base task, then the status and the note
  // expected. Without returnStartedAtMonth a returning team is still counted by the planned 10
  // months; with it, the 2 months of the way back count instead.
  it.each<[Partial<ActiveTaskEntry>, string, string]>([
    [{ status: 'travelling' }, '前往目标', '往返 4 月 · 总计 10 月 · 尚余 10 月'],
    [{ prototypeId: 'retired' }, '执行中', '往返 4 月 · 总计 10 月 · 尚余 10 月'],
    // Beaten on the way out, the team is back sooner than planned.
    [{ status: 'returning', returnStartedAtMonth: 0 }, '返程中', '往返 4 月 · 总计 10 月 · 尚余 2 月'],
    [{ combatEnemyPower: 90 }, '战斗中（1月）', '目标：山匪 · 战斗固定 1 月'],
    [{ combatEnemyPower: 90, status: 'returning' }, '返程中', '战斗 1 月 · 往返 4 月 · 尚余 10 月'],
    [{ status: 'fighting' }, '战斗中（1月）', '遭遇战：敌方战力 未知 · 战斗固定 1 月'],
    [
      { status: 'fighting', combatMode: 'realtime_individual', combatEnemyPower: 1200 },
      '战斗中（按日）',
      '遭遇战：敌方战力 1200 · 按游戏日逐人结算',
    ],
    [{ prototypeId: 'zhen_formation_survey_common' }, '勘验中', '阵师勘验 6 月 · 往返 4 月 · 尚余 10 月'],
    [
      { ...envoy, diplomacyAction: 'gift' },
      '会面中',
      '携礼拜访 · 会面1月 · 往返 4 月 · 会面前召回可带回礼物',
    ],
    [
      { ...envoy, diplomacyAction: 'trade' },
      '会面中',
      '贸易协商 · 特色商品 · 成功率 0% · 会面1月 · 往返 4 月',
    ],
  ])('describes %j', (fields, status, note) => {
    const months = { outboundMonths: 2, workMonths: 6, returnMonths: 2, durationMonths: 10 };
    const base = { prototypeId: 'general_search_common', status: 'working', targetName: '山匪', ...months };
    // The row's fields come last so that they override the base. The task starts in the current
    // month, which makes the remaining months equal to the full duration.
    const task = { ...base, startMonth: GameTimeService.totalMonths, ...fields } as ActiveTaskEntry;
    expect([getActiveStatusText(task), getActiveNote(task)]).toEqual([status, note]);
  });
});

it("speaks of a stay in a secret realm in the realm's words, and then counts the months until the team is home", async () => {
  await startRealmGame('training');
  const { taskId } = getRealmParty();
  // Fetches the task anew on each call, as its status changes while the realm is played.
  const read = () => getActiveNote(TaskRepository.getActiveById(taskId)!);
  const { outboundMonths, returnMonths } = TaskRepository.getActiveById(taskId)!;
  const trip = `往返 ${outboundMonths + returnMonths} 月`;
  expect(read()).toBe(`${trip} · 秘境修炼中`);
  await playRealmUntil('returning');
  // Read just as the return begins, so the whole way back is still ahead.
  expect(read()).toBe(`${trip} · 尚余 ${returnMonths} 月`);
});

describe('the steward', () => {
  it('is needed for automatic dispatch, which pauses when the post falls vacant', async () => {
    await startHall();
    await openPanel('renwutang');
    expect(await tap('Toggle')).toContain('自动：关');
    await tap('StewardHolder');
    // Two refusals from two places: the switch and the empty post each have their own message, and
    // the switch stays off.
    expect(readToasts()).toEqual(['请先任命任务堂主', '当前尚未任命任务堂主']);

    const steward = addCultivator();
    unwrap(SectStewardService.appoint('task_hall', steward.id));
    await play();
    await tap('自动：关');
    expect(await tap('编队：留守')).toContain('自动派遣已开启 · 编队可派');
    // Empties the post without touching the switch, so the dispatch shows as paused rather than
    // off.
    DiscipleRepository.markFallen(steward.id);
    await play();
    expect(readScreen()).toContain('堂主空缺，自动派遣已暂停');
    expect(await tap('自动：暂停')).toContain('任命堂主后可开启自动派遣');
  });

  it('has a profile that closes with the hall', async () => {
    await startHall();
    unwrap(SectStewardService.appoint('task_hall', addCultivator().id));
    const { panels } = await enterScene();
    await openPanel('renwutang');
    expect(await tap('StewardHolder')).toContain('任务堂主人物资料');
    // Hides the panel from outside instead of tapping its close button. The profile opened over it
    // must go too, and must give up its request to pause the game, or time would stand still.
    panels.hidePanelPreview();
    await play();
    expect(findShown('WorldTaskTeamStatusPanel')).toBeNull();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });
});
