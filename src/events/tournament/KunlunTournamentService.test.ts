/*
 * Plays the Kunlun tournament through its service, from the calendar and invitation to the
 * journey, the competition, the rewards and the trip home. Most service tests call a reach helper
 * to bring a game to a phase, then move the clock, edit the save or reload, and check the state,
 * toasts and affairs list. The calendar rules are also tested directly, without a game. Times are
 * month counts, with the first edition held at 60 and later ones every 480 months.
 */
import { describe, expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { rosterIndexOf } from '../../members/whereabouts';
import {
  addRecruit,
  createTestMember,
  currentSave,
  passMonths,
  play,
  readToasts,
  reloadGame,
} from '../../testing';
import { jumpToMonth, reachTournamentPhase } from '../../testing/events/tournament';
import { startWarGame } from '../../testing/wars';
import { AffairService } from '../affairs/AffairService';
import { getOrganizerText } from './forces';
import { chooseTheme, findLaterEdition, isAffairFinished, isAway, normalizeEdition } from './KunlunRules';
import { KunlunTournamentService as Service } from './KunlunTournamentService';
import { getEligibilityReason, listRegistered, listTravellers } from './representatives';
import { TOURNAMENT_AFFAIRS } from './tournamentAffairs';

/**
 * Starts a war game first, then passes the phase and options on unchanged.
 */
const reach: typeof reachTournamentPhase = async (phase, options) => {
  await startWarGame();
  return reachTournamentPhase(phase, options);
};
/**
 * Fetches the state on every call, because a reload or a new edition can put another object in its
 * place.
 */
const current = () => Service.getState()!;

/**
 * Writes the defeat straight into the save. The tests that use it expect the tournament to react
 * without a month passing.
 */
function defeat(forceId: string): void {
  currentSave().world.forceRuntimeById[forceId] = { status: 'defeated', headquartersCellId: '' };
}

/** Returns what the roster's listeners were told while `work` ran. */
function listenToRoster(work: () => void): unknown[][] {
  const listener = vi.fn();
  const stopListening = DiscipleRepository.onChanged(listener);
  work();
  stopListening();
  return listener.mock.calls;
}

describe('the calendar', () => {
  // Month 60 still belongs to the first edition. Month 61 has missed it: 1 / 480 rounds up to one
  // missed edition, which gives edition 2 at 60 + 480 = 540.
  it.each([
    [0, 1, 60],
    [60, 1, 60],
    [61, 2, 540],
    [540, 2, 540],
  ])('starts a game of month %i with edition %i, held at %i', (month, edition, heldAtMonth) => {
    expect(normalizeEdition(undefined, month)).toMatchObject({ edition, heldAtMonth });
  });

  it('repairs a stored record', () => {
    // Dropping -1, 1.5 and the second 4 leaves 4, 2, 0, 9, which is cut to the three seats. The
    // unknown theme also resets the announcement. The cast is needed because 'tea' is not a valid
    // theme.
    const stored = {
      ...normalizeEdition(undefined, 0),
      rosterIndices: [4, -1, 4, 1.5, 2, 0, 9],
      kind: 'tea',
      announced: true,
    };
    expect(normalizeEdition(stored as never, 30)).toMatchObject({
      rosterIndices: [4, 2, 0],
      kind: null,
      announced: false,
    });
  });

  it('rotates through the opened peaks, and skips editions that were missed', () => {
    // The rotation is dan, qi, wu, fu, zhen. After dan it passes over the closed qi to wu, and
    // after zhen it wraps round to dan.
    const themes = ([undefined, 'dan', 'zhen'] as const).map(previous =>
      chooseTheme(previous, theme => theme === 'dan' || theme === 'wu'),
    );
    expect(themes).toEqual(['dan', 'wu', 'dan']);
    const first = { ...normalizeEdition(undefined, 0), previousKind: 'qi' as const };
    // The first edition is announced at month 24. Month 503 is 479 months later, one short of a
    // full interval, while 984 is exactly two intervals later and so skips edition 2.
    expect(findLaterEdition(first, 503)).toBeNull();
    expect(findLaterEdition(first, 984)).toMatchObject({ edition: 3, heldAtMonth: 1020, previousKind: 'qi' });
  });

  it('invites 36 months ahead, grows urgent, and replaces a fallen organiser', async () => {
    await startWarGame();
    await jumpToMonth(23);
    expect(Service.getInvitation()).toBeNull();
    // This reaches month 24, which is 60 - 36, the first month with an invitation.
    await passMonths(1);
    expect(Service.getPendingInvitationNotice()).toMatchObject({ organizerForceId: 'tianji_shanghui' });
    expect(TOURNAMENT_AFFAIRS.listOpen()).toMatchObject([
      { status: 'pending', priority: 'normal', expiresAtMonth: 60 },
    ]);
    await jumpToMonth(57);
    expect(TOURNAMENT_AFFAIRS.listOpen()).toMatchObject([{ priority: 'urgent' }]);
    defeat('tianji_shanghui');
    const organizer = getOrganizerText(current()).split(' · ')[1];
    expect(readToasts()).toContain(`昆仑论道改由${organizer}`);
  });

  it('opens silently when the host has no envoy to send', async () => {
    await startWarGame();
    const rosters = currentSave().world.forceRosters!;
    // With every member of the host's roster busy, nobody is free to act as envoy.
    for (const { disciple } of rosters.kunlun_shengdi) disciple.currentTask = 'busy';
    GameTimeService.initFromSave({ totalMonths: 59 }, currentSave());
    await passMonths(1);
    expect(current().opened).toBe(true);
    expect(Service.getPendingOpeningNotice()).toBeNull();
  });

  it('closes the affair of a sect that registered but never left', async () => {
    await reach('registered');
    const readStages = () =>
      AffairService.list().flatMap(({ kind, stageText, progressText }) =>
        kind === 'kunlun_tournament' ? [stageText, progressText] : [],
      );
    expect(readStages()).toEqual(['阵容已保存，待出发', expect.stringMatching(/^距开幕/)]);
    // Half a month before the opening the journey no longer fits, so the stage text changes
    // although the registration stands.
    GameTimeService.initFromSave({ totalMonths: 59, monthProgress: 0.5 }, currentSave());
    expect(readStages()).toEqual(['代表尚未启程', '已赶不上开幕']);
    expect(AffairService.list().map(({ description }) => description)).toContain(
      '已报名的代表赶不上开幕，若有更快的弟子可在此换上。',
    );
    // Once the edition opens, a party that never departed has nothing left to do, so the affair
    // disappears and no competition is made.
    await jumpToMonth(60);
    expect(current().competition).toBeUndefined();
    expect(readStages()).toEqual([]);
  });
});

describe('the representatives', () => {
  // An outside task is told apart by its id: 'kunlun:1' is the trip of edition 1 and gets its own
  // reason. Cultivating does not bar a member.
  it.each([
    [{ age: 15 }, '15岁 · 未满16岁'],
    [{ status: 'injured' }, '受伤中，请先结束当前活动'],
    [{ status: 'training' }, '演武中，请先结束当前活动'],
    [{ status: 'out', currentTask: 'task_1' }, '外出中，返宗后可报名'],
    [{ status: 'out', currentTask: 'kunlun:1' }, '正在参加昆仑论道'],
    [{ status: 'cultivating' }, null],
  ] as const)('judges %o', (fields, reason) => {
    expect(getEligibilityReason(createTestMember({ age: 20, ...fields }))).toBe(reason);
  });

  it('refuses bad lists, a member who became busy, and a departure that comes too late', async () => {
    const { rosterIndices } = await reach('registered');
    const refusals = [[], [3, 3], [999], rosterIndices].map(list => Service.register(1, list));
    // An accepted list would show up as false here, so each of the four refusals is really
    // checked.
    expect(refusals.map(result => !result.ok && result.reason)).toEqual([
      '请选择1至3名不同的出战代表',
      '请选择1至3名不同的出战代表',
      '有代表已离宗，请重新选择',
      '出战名单没有变化',
    ]);
    // The member was fit when registered, so this shows that departing judges the representatives
    // again.
    const [first] = listRegistered(current());
    first.status = 'injured';
    expect(Service.depart(1)).toMatchObject({ reason: `${first.name}：受伤中，请先结束当前活动` });
    // Restored so that the next refusal can only come from the late date.
    first.status = 'idle';
    GameTimeService.initFromSave({ totalMonths: 59, monthProgress: 0.5 }, currentSave());
    expect(Service.depart(1)).toMatchObject({ reason: expect.stringContaining('已无法在开幕前抵达') });
  });

  it('can be replaced when all of them have left the sect', async () => {
    const state = await reach('registered');
    // The original representatives are kept as substitutes. The registered seat goes to a recruit
    // who is then expelled, which leaves a registration with nobody behind it.
    const substitutes = state.rosterIndices;
    state.rosterIndices = [rosterIndexOf(addRecruit({ seed: 1 }))];
    DiscipleRepository.expelDisciple(listRegistered(current())[0].id);
    expect(Service.register(1, substitutes).ok).toBe(true);
    expect(Service.depart(1).ok).toBe(true);
  });

  it('are reported to the roster as soon as they leave', async () => {
    await reach('registered');
    const ids = listRegistered(current()).map(({ id }) => id);
    // One call with one argument, the list of ids: the party is reported together and not member
    // by member.
    expect(listenToRoster(() => Service.depart(1))).toEqual([[ids]]);
  });

  it('go on from a reload in every phase, and founders are rewarded although their ids change', async () => {
    await reach('invited');
    // Roster indices are used because the founders' ids do not survive a reload.
    const founders = DiscipleRepository.listLiving().slice(0, 2).map(rosterIndexOf);
    expect(Service.register(1, founders).ok).toBe(true);
    await reloadGame();
    expect(Service.depart(1).ok).toBe(true);
    await reloadGame();
    expect(listTravellers(current()).map(({ status }) => status)).toEqual(['out', 'out']);
    await jumpToMonth(59);
    expect(Service.returnHome()).toMatchObject({ reason: '请先结束本宗比赛' });
    await passMonths(1);
    // Copied before the competition is removed. The reload has to prepare it again with an equal
    // result, so the outcome must not depend on when it is computed.
    const competition = structuredClone(current().competition);
    expect(competition!.teams.length).toBeGreaterThanOrEqual(8);
    current().competition = undefined;
    await reloadGame();
    expect(current().competition).toEqual(competition);

    Service.finishPlayback();
    await reloadGame();
    const { members } = current().rewards!;
    expect(members.map(({ actualGain }) => actualGain > 0)).toEqual([true, true]);
    // The first edition's theme is dan, so its rewards raise dandao. The members' skills must
    // match the recorded values after the reload.
    expect(listRegistered(current()).map(({ skills }) => skills.dandao)).toEqual(
      members.map(({ after }) => after),
    );
    await passMonths(1);
    // The arrival can fall within a month, so it is rounded up to the first whole month at which
    // the party is home.
    await jumpToMonth(Math.ceil(current().returnJourney!.arrivalAtMonth));
    for (const member of listRegistered(current())) {
      expect(member).toMatchObject({ currentTask: null, location: '宗门驻地', status: 'cultivating' });
    }
    // Playback, rewards and the journey are all done, but the affair stays open until the results
    // have been viewed.
    expect(isAffairFinished(current())).toBe(false);
    Service.markResultsViewed(1);
    expect(isAffairFinished(current())).toBe(true);
    // Edition 2 is held at 540 and announced 36 months earlier, at 504, when a fresh record with
    // an empty roster replaces the old one.
    await jumpToMonth(504);
    expect(current()).toMatchObject({ edition: 2, previousKind: 'dan', rosterIndices: [] });
  });

  it.each([
    ['travelling', '赴会途中'],
    ['opened', '大会进行中'],
    ['returning', '返宗途中'],
  ] as const)('are shown in the affairs list when %s', async (phase, stageText) => {
    await reach(phase, { skill: 400 });
    expect(AffairService.list()).toContainEqual(expect.objectContaining({ stageText }));
  });

  it('turn back where they are when the host falls, and no edition follows', async () => {
    const { journey, departedAtMonth } = await reach('travelling');
    // The midpoint can be fractional, so the clock receives its whole months and the remainder
    // separately.
    const halfway = (departedAtMonth! + journey!.arrivalAtMonth) / 2;
    GameTimeService.initFromSave(
      { totalMonths: Math.floor(halfway), monthProgress: halfway % 1 },
      currentSave(),
    );
    // Read before the host falls, as the way home must start from this point.
    const { x, y } = Service.getTravelPosition(current())!;
    defeat('kunlun_shengdi');
    expect(current().returnJourney).toMatchObject({ fromX: x, fromY: y, toX: journey!.fromX });
    // Rules out a party that had already arrived, for which the check above would say little about
    // turning back.
    expect(x).not.toBe(journey!.toX);
    expect(readToasts()).toContain('昆仑圣地已覆灭，昆仑论道停办');
    // Well past 504 and 540, when a second edition would have been announced and held.
    await jumpToMonth(600);
    expect(current().edition).toBe(1);
    expect(listRegistered(current()).map(({ currentTask }) => currentTask)).toEqual([null, null, null]);
  });

  // The last column tells whether results exist. Only a party that has already competed keeps an
  // open affair, until its results are viewed.
  it.each([
    ['travelling', '本宗缺席本届大会', false],
    ['arrived', '本宗缺席本届大会', false],
    ['returning', '本届赛果不受影响', true],
  ] as const)(
    'end their trip when all have died, %s, and are told of once',
    async (phase, news, hasResults) => {
      const members = listRegistered(await reach(phase, { skill: 400 }));
      for (const { id } of members) DiscipleRepository.markFallen(id);
      await reloadGame();
      const names = members.map(({ name }) => name).join('、');
      expect(readToasts().at(-1)).toBe(`昆仑论道代表${names}已经陨落，${news}`);
      expect(isAway(current())).toBe(false);
      expect(TOURNAMENT_AFFAIRS.listOpen()).toHaveLength(Number(hasResults));
      const toasts = readToasts().length;
      // A returning party is already past the opening, so the maximum keeps the clock from being
      // set back to 60.
      await jumpToMonth(Math.max(60, GameTimeService.totalMonths));
      await passMonths(1);
      expect(
        readToasts()
          .slice(toasts)
          .filter(text => text.includes('昆仑')),
      ).toEqual([]);
      expect([Service.getPendingArrivalNotice(), Service.getPendingOpeningNotice()]).toEqual([null, null]);
      Service.markResultsViewed(1);
      expect(TOURNAMENT_AFFAIRS.listOpen()).toEqual([]);
    },
  );

  it('have no results or rewards to show when they died before the opening', async () => {
    for (const { id } of listRegistered(await reach('arrived'))) DiscipleRepository.markFallen(id);
    await jumpToMonth(60);
    // A placement of 0 marks an absent sect. The playback counts as finished and the empty rewards
    // are settled in the opening month, so nothing is left waiting for the player.
    expect(current().competition).toMatchObject({ placement: 0, cursor: { finished: true } });
    expect(current().rewards).toMatchObject({ members: [], grants: [], settledAtMonth: 60 });
  });
});

describe('failures', () => {
  it('resumes an interrupted settlement on request, without granting anything twice', async () => {
    const state = await reach('opened', { skill: 499 });
    // Fixes the placement, so the prizes do not depend on how the matches went.
    state.competition!.placement = 4;
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Only the first call throws; later calls reach the real inventory.
    const add = vi.spyOn(InventoryRepository, 'add').mockImplementationOnce(() => {
      throw new Error('broken');
    });
    const ids = listRegistered(state).map(({ id }) => id);
    // The members' gains are reported once even though the settlement breaks off at an item.
    expect(listenToRoster(Service.finishPlayback)).toEqual([[ids]]);
    expect(current().rewards!.settledAtMonth).toBeUndefined();
    expect(Service.getRewardError()).toBe('奖励尚未全部发放，请点击重试');
    Service.retryRewards();
    const { grants, members, settledAtMonth } = state.rewards!;
    expect(settledAtMonth).toBe(60);
    // The recorded calls include the one that threw, so over both runs each grant is passed to the
    // inventory exactly once and in list order.
    expect(add.mock.calls).toEqual(grants.map(({ id, count }) => [id, count]));
    // The cap is 500, so a member at 499 can gain just 1, and the reason for the shortfall is
    // recorded.
    expect(members[0]).toMatchObject({ before: 499, after: 500, actualGain: 1, reason: '达到专长上限' });
  });

  it('keeps the competition after a failed write, and retries only when asked', async () => {
    await reach('arrived');
    await jumpToMonth(59);
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Every write fails until the mock is changed below, so the error must last through the second
    // month without a retry of its own.
    const write = vi
      .spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately')
      .mockRejectedValue(new Error('full'));
    await passMonths(2);
    const { competition } = current();
    expect(Service.getPreparationError()).toBe('赛事准备或存档失败，请重试');
    write.mockResolvedValue();
    Service.prepareCompetition();
    await play();
    expect([Service.getPreparationError(), Service.isPreparing()]).toEqual(['', false]);
    // Compares identity, not content: the retry has to save the competition already made instead
    // of computing another.
    expect(current().competition).toBe(competition);
  });
});
