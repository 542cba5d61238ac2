/*
 * Takes whole games through a realm's calendar, one opening and its ranking, and checks the saved
 * state, notices, affairs, texts and the pause of the clock. A case usually starts in a chosen
 * phase through startRealmGame and goes on either by playing or by jumpTo, which skips the months
 * between. Rosters and rankings are worked out over several frames, so finishRealmWork has to
 * follow a jump that sets them off. After a reload the cases fetch the party and round again
 * instead of using the objects they held before.
 */
import { describe, expect, it, vi } from 'vitest';
import { refuse } from '../../base/ActionResult';
import { IndividualCombatEngine } from '../../combat/IndividualCombatEngine';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { currentSave, enterScene, play, readScreen, reloadGame } from '../../testing';
import {
  enterRealm,
  finishRealmWork,
  getRealmParty,
  getRealmRound,
  playRealmUntil,
  sendToRealm,
  startRealmGame,
} from '../../testing/events/secretRealms';
import { runFrame } from '../../testing/headless';
import { startSectOfTravellers } from '../../testing/journeys';
import { idsOf, playUntil, unwrap } from '../../testing/teams';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { listPresentMembers } from './parties';
import { describePartyState } from './screens/realmTexts';
import { SECRET_REALM_AFFAIRS } from './secretRealmAffairs';
import { isOpeningFinished, isPlayerParty, secretRealmGrowth } from './WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from './WorldSecretRealmService';

const listRivals = () => getRealmRound().opening.parties.filter(party => !isPlayerParty(party));
const listAffairStates = () => SECRET_REALM_AFFAIRS.listOpen().map(({ status }) => status);
/**
 * Returns the spy, so that a case can also count the errors.
 */
const muteErrors = () => vi.spyOn(console, 'error').mockImplementation(() => {});

/** Sets the clock without settling the months between. */
function jumpTo(time: number): void {
  // A time of 78.013 becomes month 78 with a progress of about 0.013. The realms are then updated
  // by hand, since no month was settled that would do it.
  GameTimeService.initFromSave({ totalMonths: Math.floor(time), monthProgress: time % 1 }, currentSave());
  Realms.update();
}

/**
 * Returns with the ranking still to be worked out, so a case can break a member or a match first.
 */
async function startRanking() {
  const game = await startRealmGame('travelling');
  jumpTo(game.opening.opensAt);
  return game;
}

function failNextMatch(): void {
  muteErrors();
  // Fails one call only, so a retry fights with the real engine again.
  vi.spyOn(IndividualCombatEngine.prototype, 'advanceDayChunk').mockImplementationOnce(() => {
    throw new Error('broken');
  });
}

describe('the calendar', () => {
  it('brings a realm after five to ten years, and keeps only what can still be read of past openings', async () => {
    await startSectOfTravellers(0);
    const { nextAppearanceAt } = currentSave().world.secretRealms!;
    // Five to ten years in months.
    expect(nextAppearanceAt >= 60 && nextAppearanceAt <= 120).toBe(true);

    const { realm, opening, team } = await startRealmGame();
    expect([opening.opensAt, Realms.pendingNotice()?.kind]).toEqual([realm.appearedAt + 18, 'opening']);
    expect(listRivals().length).toBeGreaterThan(1);
    for (const party of listRivals()) {
      const { type, level } = getForceDefinition(party.forceId)!;
      // The upper limit depends on the opening: level 4 is allowed only if sects one level higher
      // may attend.
      expect([type, level >= 2 && level <= (opening.higherTierAllowed ? 4 : 3)]).toEqual(['sect', true]);
      expect(listPresentMembers(party)).toHaveLength(party.memberIds.length);
    }
    sendToRealm(team);
    expect(Realms.dispatchReason(realm)).toBe('本宗本轮已经派出队伍');
    await playRealmUntil('returned');

    // Puts the next realm far beyond the times used here, so that only the second opening of this
    // one falls due.
    currentSave().world.secretRealms!.nextAppearanceAt = 1e6;
    // The notice comes 18 months before the opening. The roster isn't ready yet at that moment, so
    // the dispatch is refused until finishRealmWork has run.
    jumpTo(realm.openings[1].opensAt - 18);
    expect(Realms.dispatchReason(realm)).toBe('正在准备附近宗门的赴会名册');
    await finishRealmWork();
    Realms.update();
    expect([Realms.dispatchReason(realm), Realms.currentOpening(realm)?.index]).toEqual([null, 2]);
    // Once the second opening is prepared, the first has lost its rival parties, and the player's
    // has no timeline any more.
    expect(opening.parties.map(({ forceId, timeline }) => [forceId, timeline])).toEqual([
      ['player', undefined],
    ]);
  });

  it('opens a realm that appeared a little into a month in the announced month', async () => {
    await startSectOfTravellers(0);
    jumpTo(currentSave().world.secretRealms!.nextAppearanceAt + 0.013);
    await finishRealmWork();
    const [{ appearedAt, openings }] = Realms.list();
    // This is earlier in its month than the realm's appearance was, so an opening that kept the
    // 0.013 would still lie ahead.
    jumpTo(Math.floor(appearedAt) + 18.002);
    await finishRealmWork();
    expect(openings[0].evaluated).toBe(true);
  });

  it('drops damaged records on loading', async () => {
    const { realm } = await startRealmGame();
    // Three kinds of damage: a party with an unknown state and no member list, an empty opening,
    // and a realm with nothing but an id. The party is repaired, the other two are dropped.
    Object.assign(realm.openings[0].parties[0], { state: 'lost', memberIds: null });
    (realm.openings as unknown[]).push(null);
    (Realms.list() as unknown[]).push({ id: 'half' });
    await reloadGame();
    // The old realm object still counts the null pushed above, hence the minus one.
    expect(Realms.list().map(({ openings }) => openings.length)).toEqual([realm.openings.length - 1]);
    expect(listRivals()[0]).toMatchObject({ state: 'waiting', memberIds: [] });
  });
});

describe('an opening', () => {
  it('goes from the notice to the result, with founders and a reload in every phase', async () => {
    const { realm, team } = await startRealmGame();
    // A realm of 24 is within the lowest ceiling that can be rolled, so the founder may enter
    // whatever the ceiling is.
    const founder = Object.assign(DiscipleRepository.listLiving()[1], { realm: 24, lifespan: 1000 });
    expect(listAffairStates()).toEqual(['pending']);
    sendToRealm([founder, ...team.slice(0, 2)]);
    for (const phase of ['travelling', 'waiting', 'choosing', 'training', 'returning', 'returned'] as const) {
      await playRealmUntil(phase);
      // Read before the reload, so that the comparison shows that loading and the work after it
      // don't move the party on.
      const { state } = getRealmParty();
      await reloadGame();
      await finishRealmWork();
      expect(getRealmParty().state).toBe(state);
      // The founder's id changes with the load, so finding three members shows that the party
      // doesn't rely on stored ids alone.
      expect(Realms.getMembers(getRealmParty())).toHaveLength(3);
      // The clock stands only while the player has to choose. In the other phases the affair is
      // merely active.
      expect(GameTimeService.isPauseRequested()).toBe(state === 'choosing');
      expect(listAffairStates()).toEqual([state === 'choosing' ? 'pending' : 'active']);
    }
    const [{ memberName, before, gain, applied }] = getRealmParty().rewards!;
    const [member] = Realms.getMembers(getRealmParty());
    expect([memberName, gain, applied]).toEqual([
      founder.name,
      secretRealmGrowth(before, getRealmRound().realm.realmCeiling),
      true,
    ]);
    // At least, not exactly, which leaves room for other growth on the way home.
    expect(member[realm.attribute]).toBeGreaterThanOrEqual(before + gain);
    expect(member.currentTask).not.toBe(getRealmParty().taskId);

    expect(Realms.pendingNotice()?.kind).toBe('result');
    Realms.acknowledge(Realms.pendingNotice()!);
    expect([Realms.pendingNotice(), listAffairStates()]).toEqual([null, []]);
    // The rivals have their own ways home and may arrive after the player's party.
    await playUntil(() => isOpeningFinished(getRealmRound().opening));
    for (const party of listRivals()) {
      expect([party.rewards![0].applied, listPresentMembers(party)]).toEqual([true, []]);
    }
  });

  it('checks the choice of entrants, and gives nothing to one who is injured inside', async () => {
    const { realm, team } = await startRealmGame('choosing');
    const party = getRealmParty();
    // No rank gives more than 3 places, so the whole team of five is too many, just as an empty
    // choice is too few.
    const wrongCount = refuse(`请选择1～${party.slots}名入境成员`);
    expect(Realms.selectEntrants(realm.id, [])).toEqual(wrongCount);
    expect(Realms.selectEntrants(realm.id, idsOf(team))).toEqual(wrongCount);
    // Above the highest ceiling, 84. The member was eligible at the ranking, so the refusal shows
    // that the choice is checked against the present state.
    team[4].realm = 89;
    expect(Realms.selectEntrants(realm.id, [team[4].id])).toEqual(
      refuse('成员境界或当前状态已变化，请重新选择'),
    );
    // A repeated id is accepted, and the choice releases the clock at once.
    unwrap(Realms.selectEntrants(realm.id, [team[0].id, team[0].id]));
    expect([GameTimeService.isPauseRequested(), team[0].location]).toEqual([false, `修炼·${realm.name}`]);

    // Injured after entering but before the training ends. The planned reward stays in the list
    // without being applied, and the summary counts only applied ones.
    team[0].status = 'injured';
    jumpTo(party.trainingEndsAt!);
    expect([party.rewards![0].applied, party.summary]).toEqual([
      undefined,
      '本轮0名成员完成洗炼，护道成员合队返宗',
    ]);
  });

  it('lets the entrants out in the announced month, however far into a month they entered', async () => {
    const { opening } = await startRealmGame('travelling');
    jumpTo(opening.opensAt + 0.013);
    await finishRealmWork();
    enterRealm();
    // An entry at 78.013 ends at 81, not at 81.013, so the party must already be on its way at
    // 81.002.
    jumpTo(Math.floor(getRealmParty().trainingEndsAt!) + 0.002);
    expect([getRealmParty().state, opening.closed]).toEqual(['returning', true]);
  });

  it('releases the clock when the choosing party is recalled', async () => {
    await startRealmGame('choosing');
    // The recall goes through the general task service, and the realm still has to give up its
    // hold on the clock.
    unwrap(WorldRealtimeCombatService.recallTask(getRealmParty().taskId!));
    expect([GameTimeService.isPauseRequested(), getRealmParty().summary]).toEqual([
      false,
      '已撤回，退出本轮秘境',
    ]);
    await playRealmUntil('returned');
    expect(listAffairStates()).toEqual([]);
  });

  it.each(['travelling', 'choosing'] as const)('tells of a party that died out when %s', async phase => {
    const { team } = await startRealmGame(phase);
    for (const { id } of team) DiscipleRepository.markFallen(id);
    Realms.update();
    expect([getRealmParty().summary, describePartyState(getRealmParty())]).toEqual([
      '全员陨落，未能返宗',
      '全员陨落',
    ]);
    expect([GameTimeService.isPauseRequested(), listAffairStates()]).toEqual([false, []]);
  });

  it("doesn't give up a party whose stored ids name nobody", async () => {
    await startRealmGame('choosing');
    // Finding no disciple for an id isn't the same as finding a fallen one, so the party travels
    // home instead of being reported dead.
    getRealmParty().memberIds = ['an-id-of-an-earlier-load'];
    unwrap(WorldRealtimeCombatService.recallTask(getRealmParty().taskId!));
    expect(describePartyState(getRealmParty())).toBe('合队返宗中');
  });

  it('sends a party without an eligible member home, and keeps the reason', async () => {
    const { team } = await startRealmGame('travelling');
    // Above this realm's ceiling, so the party arrives and waits but gets no team in the ranking.
    for (const member of team) member.realm = 60;
    await playRealmUntil('returned');
    expect(getRealmParty().summary).toBe('未按时到场或没有符合条件的成员，本轮未入境');
    expect(TaskRepository.getActiveById(getRealmParty().taskId)).toBeNull();
  });
});

describe('the ranking', () => {
  const readRanks = () => getRealmRound().opening.parties.map(({ rank, wins, slots }) => [rank, wins, slots]);

  it('is a round-robin with the same outcome after a reload in the middle of a match', async () => {
    const { opening } = await startRanking();
    await finishRealmWork();
    const ranks = readRanks();
    const count = opening.parties.length;
    // Each match gives one win and each pair meets once, so 4 parties share 6 wins. This also
    // needs every party to have taken part.
    expect(ranks.reduce((sum, [, wins]) => sum + wins!, 0)).toBe((count * (count - 1)) / 2);
    const slots = opening.rankedPartyIds!.map(id => opening.parties.find(party => party.id === id)!.slots);
    // Cut to the number of parties, since there may be fewer than four. The places are read in
    // order of rank, because the parties themselves stay unsorted.
    expect(slots).toEqual([3, 2, 2, ...Array(count).fill(1)].slice(0, count));

    await startRanking();
    // Taken before the spy replaces it, or the mock would call itself. A single step per call
    // keeps a match from finishing within one frame.
    const { advanceDayChunk } = IndividualCombatEngine.prototype;
    vi.spyOn(IndividualCombatEngine.prototype, 'advanceDayChunk').mockImplementation(function (
      this: IndividualCombatEngine,
    ) {
      return advanceDayChunk.call(this, 1);
    });
    // The runtime appears only when a step ends with a match still running, so the reload is sure
    // to fall in the middle of one.
    while (!getRealmRound().opening.tournament!.battle?.runtime) await runFrame();
    await reloadGame();
    await finishRealmWork();
    expect(readRanks()).toEqual(ranks);
    expect(Realms.requiredEntryDecision()).not.toBeNull();
  });

  it('leaves out a member whose stats are broken', async () => {
    const { team } = await startRanking();
    const errors = muteErrors();
    team[0].innateBodyStatMultiplier = Number.POSITIVE_INFINITY;
    team[0].realm = Number.NaN;
    await finishRealmWork();
    // One error for one broken member: the stats are derived once when the team is built, not
    // again for each match.
    expect(errors).toHaveBeenCalledOnce();
    expect(getRealmParty()).toMatchObject({ state: 'choosing', eligibleIds: idsOf(team.slice(1)) });
  });

  it('can be retried a month after a failure, with the choice still open', async () => {
    const { realm, opening } = await startRanking();
    failNextMatch();
    await finishRealmWork();
    expect([opening.evaluationError, GameTimeService.isPauseRequested()]).toEqual([
      '比武评定中断，请重试',
      false,
    ]);
    jumpTo(opening.opensAt + 1);
    Realms.retryEvaluation(realm.id);
    await finishRealmWork();
    enterRealm();
    // One month until the retry and three of training. No place had been granted when the match
    // failed, so the entry moved to the time of the retry.
    expect(getRealmParty().trainingEndsAt).toBe(opening.opensAt + 4);
  });

  it('sends everybody home when it has failed and is never retried', async () => {
    const { opening } = await startRanking();
    failNextMatch();
    await playUntil(() => isOpeningFinished(opening));
    expect(opening.parties.flatMap(listPresentMembers)).toEqual([]);
    // The closing also removes the checkpoint, so no half-finished ranking is left in the save.
    expect([getRealmParty().summary, opening.tournament]).toEqual(['本轮秘境闭合，队伍返宗', undefined]);
  });

  it('stays under its progress card long enough to be read', async () => {
    const { realm, opening } = await startRealmGame('travelling');
    Realms.acknowledge(Realms.pendingNotice()!);
    await enterScene();
    const finished = vi.fn();
    Realms.onRankingFinished(finished);
    jumpTo(opening.opensAt);
    await play(2);
    // The work is done by now, but the card still stands and the listener hasn't been called. Only
    // the further play below lets the ranking end.
    expect(readScreen('BlockingWork')).toContain('各宗比武结束，正在确认名额');
    expect([TransitionManager.isActive(), finished.mock.calls]).toEqual([true, []]);
    await play(1);
    expect(finished.mock.calls).toEqual([[realm, opening]]);
    expect(readScreen()).not.toContain('正在评定秘境名额');
  });
});
