/*
 * Plays cave incidents through a running game, from the appearance of a cave to the homecoming of
 * the parties. The tests edit the save directly to reach a situation, let the clock run, and then
 * check the cave's record, the open affairs, the clock and the payments. Many reload the game
 * halfway, because an incident has to go on from its saved record alone.
 */
import { describe, expect, test, vi } from 'vitest';
import { refuse, succeed } from '../../base/ActionResult';
import { FUPU_CATALOG } from '../../catalogs/recipes/FupuCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService as Clock } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { currentSave, passMonths, reloadGame } from '../../testing';
import {
  addRival,
  enterCave,
  getCave,
  getCaveTask,
  startCaveGame,
  startContest,
} from '../../testing/events/caves';
import { startSectOfTravellers } from '../../testing/journeys';
import { addAutonomousPreset, runAutonomy } from '../../testing/tasks/autonomy';
import { fightForDays, getHomeCellId, playUntil, unwrap, waitForTask } from '../../testing/teams';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { raiseDueCave } from './appearance/schedule';
import { isUsableCave } from './CaveIncident';
import { resolveStanding } from './CaveRewardRules';
import { CAVE_AFFAIRS } from './caveAffairs';
import { listCaves } from './caveRecords';
import { WorldCaveIncidentService as Caves } from './WorldCaveIncidentService';

/**
 * Makes the service look at the save again after a test has changed it by hand, and returns the
 * current cave.
 */
const restart = () => Caves.ensureStarted(WorldMapCellData.shared!);
/**
 * A cave under exploration runs the clock by days. Once it is over, the tests expect months and no
 * pause.
 */
const readClock = () => [Clock.timeUnit, Clock.isPauseRequested()];
/**
 * Reads the favor of the first party's force, so the cave needs at least one expedition.
 */
const getFavor = () => ForceRelationService.getPlayerFavor(getCave().npcExpeditions[0].forceId);
const playToEnd = () => playUntil(() => getCave().status === 'resolved');
const describeAffairs = () =>
  CAVE_AFFAIRS.listOpen().map(
    affair => CAVE_AFFAIRS.describe({ ...affair, id: 'a', sourceType: 'world_cave' })?.stageText,
  );

describe('appearance', () => {
  test('the opening cave comes in its month, and an ignored one goes to the strongest party and fades', async () => {
    // The due month has a fraction, yet one month from 74 is enough below: the cave comes in its
    // month without waiting for the exact moment.
    const edit = ({ world }: GameSave) => void (world.openingCaveAppearanceMonth = 75.6);
    await startSectOfTravellers(1, { forceRosters: true, month: 74, edit });
    expect(Caves.getCurrentIncident()).toBeNull();
    await passMonths(1);
    expect(Caves.getPendingAppearanceNotice()).toMatchObject({
      source: 'opening_guarantee',
      status: 'protected',
    });
    expect(describeAffairs()).toEqual(['等待宗门决策']);

    addRival(10);
    await playUntil(() => getCave().status === 'npc_resolving');
    // The reload falls while the other parties are settling the cave, so the outcome has to come
    // from what was saved.
    await reloadGame();
    await playToEnd();
    expect(getCave()).toMatchObject({
      winnerForceId: getCave().npcExpeditions[0].forceId,
      rewardGranted: false,
    });
    // A resolved cave stays on the map for a while although its affair is already closed.
    expect([Caves.isVisibleOnMap(getCave()), describeAffairs()]).toEqual([true, []]);
    // Four months are longer than FADING_MONTHS, so the cave has left the map, and the party has
    // had time to get home.
    await passMonths(4);
    expect([Caves.isVisibleOnMap(getCave()), getCave().npcExpeditions[0].status]).toEqual([
      false,
      'returned',
    ]);
  });

  test('one that appears a little into a month opens, and goes to a sect, in the announced months', async () => {
    await startSectOfTravellers(1, { forceRosters: true, month: 131 });
    const playFrom = (totalMonths: number, monthProgress: number) => {
      // Sets the clock straight to the given moment, so the cave has to catch up in a single call
      // without the months between being played.
      Clock.initFromSave({ totalMonths, monthProgress }, currentSave());
      restart();
      return getCave().status;
    };
    expect(playFrom(131, 0.013)).toBe('protected');
    // Twelve full months after 131.013 would be 143.013. The cave is already open at 143.009, so
    // the fraction of its appearance doesn't delay the announced month.
    expect(playFrom(143, 0.009)).toBe('npc_resolving');
    expect(playFrom(144, 0.002)).toBe('resolved');
  });

  test('an open cave holds the next one back, which takes another cell and lets the parties of the last go home', async () => {
    await startCaveGame();
    const first = getCave();
    addRival(10);
    const [party] = first.npcExpeditions;
    // Moving the appearance back by 241 months makes the next cave due. The open cave still holds
    // it back, so the same record is returned.
    first.appearedAtMonth -= 241;
    expect(restart()).toBe(first);
    first.status = 'resolved';
    expect(restart()).toMatchObject({ source: 'natural', status: 'protected' });
    expect(getCave().cellId).not.toBe(first.cellId);
    // The parties stay on the old cave's record while they travel home, even though a new cave is
    // now the current one.
    expect([first.npcExpeditions, party.status]).toEqual([[party], 'returning']);
    await passMonths(2);
    // The old record drops its parties once they are home, so their last status can only be read
    // through the reference taken earlier.
    expect([first.npcExpeditions, party.status]).toEqual([[], 'returned']);
  });

  test('nobody sets out for a cave while still on the way home from another', async () => {
    await startCaveGame();
    // Each round ends the current cave and raises the next at once, so the earlier parties have no
    // time to get home.
    for (let count = 1; count < 4; count++) {
      Object.assign(getCave(), { status: 'resolved', appearedAtMonth: getCave().appearedAtMonth - 241 });
      restart();
    }
    const parties = listCaves().flatMap(({ npcExpeditions }) => npcExpeditions);
    const travellers = parties.flatMap(({ memberIds }) => memberIds);
    // More parties than forces means that some force has sent out more than one. Without that, the
    // check for distinct travellers would prove little.
    expect(parties.length).toBeGreaterThan(new Set(parties.map(({ forceId }) => forceId)).size);
    expect(travellers).toHaveLength(new Set(travellers).size);
  });

  test('a search for a site raises nothing when a scene has raised the cave meanwhile', async () => {
    await startCaveGame();
    Object.assign(getCave(), { status: 'resolved', appearedAtMonth: getCave().appearedAtMonth - 241 });
    const search = raiseDueCave(currentSave(), WorldMapCellData.shared!);
    // One step starts the search and leaves it unfinished, which gives the call below the chance
    // to raise the cave first.
    expect(search.next().done).toBe(false);
    const raised = restart();
    // The resumed search has to notice the new cave and give null; otherwise a second cave would
    // replace it.
    expect(finishSteps(search)).toBeNull();
    expect(getCave()).toBe(raised);
  });

  test("an old save's test cave becomes the opening cave and keeps its progress", async () => {
    await startCaveGame();
    addRival(10);
    const { world } = currentSave();
    // Takes out the fields that the old record lacked, so that the restart has to supply them
    // again.
    const { source, movementRuleVersion, appearanceRuleVersion, ...old } = getCave();
    const id = 'world-test-cave-v1';
    Object.assign(world, { caveIncidents: { [id]: { ...old, id, status: 'resolved', summary: '旧事' } } });
    restart();
    // An array has to match in length too, so this also shows that the old record was replaced and
    // not kept beside the new one.
    expect(Object.values(world.caveIncidents!)).toMatchObject([
      {
        id: old.id,
        source,
        movementRuleVersion,
        appearanceRuleVersion,
        summary: '旧事',
        appearanceNoticeAcknowledged: true,
      },
    ]);
    // The last case is sound but for one expedition, which is enough to make the whole cave
    // unusable.
    expect([getCave(), null, { ...getCave(), npcExpeditions: [null] }].map(isUsableCave)).toEqual([
      true,
      false,
      false,
    ]);
  });
});

// The common payment is 300. Two stronger rivals leave a multiplier of 0.7 and 210 stones; a
// single weaker one gives 1.5 and 450.
test.each([
  [[], 1, 300],
  [[100, 100.9], 1, 300],
  [[200, 300], 3, 210],
  [[50, 100], 1, 390],
  [[50], 1, 450],
])('a team of power 100 among %j has rank %i and gets %i spirit stones', (rivals, rank, lingShi) => {
  expect(resolveStanding('common', 100, rivals)).toMatchObject({ rank, lingShi });
});

describe('exploration', () => {
  test('an uncontested one goes on by days after a load, pays once and uses only the best talisman', async () => {
    const members = await startCaveGame();
    // Without rival parties there is no contest, and the multiplier stays at 1.
    getCave().npcExpeditions = [];
    const { rewardScriptureId } = getCave();
    const copies = ScriptureRepository.getQuantity(rewardScriptureId);
    await enterCave(members);
    const talismans = FUPU_CATALOG.filter(({ effect }) => effect.kind === 'explore');
    // The two talismans go to different members, so the test covers the choice across the whole
    // team. It relies on the catalogue listing the best exploring talisman last.
    const [weak, strong] = [talismans[0], talismans.at(-1)!];
    members[0].equippedTalismanProductIds[0] = weak.productId;
    members[1].equippedTalismanProductIds[0] = strong.productId;
    await reloadGame();
    expect([readClock(), describeAffairs()]).toEqual([['day', false], ['洞府探索中']]);

    await playToEnd();
    expect(getCave()).toMatchObject({
      explorationDays: 30,
      explorationStrengthMultiplier: 1,
      explorationTalismanUsedName: strong.productName,
      summary: expect.stringMatching(/附近无人争夺.*完成余下探索/),
    });
    expect(readClock()).toEqual(['month', false]);
    // The cave is resolved but the team is still out. Loading at this point must not pay the
    // reward again, hence the single extra copy and the single record below.
    await reloadGame();
    await waitForTask(getCaveTask()!);
    expect(ScriptureRepository.getQuantity(rewardScriptureId)).toBe(copies + 1);
    expect(currentSave().records.recent.filter(({ code }) => code.startsWith('world_cave'))).toHaveLength(1);
    expect(describeAffairs()).toEqual([]);
  });

  test('a contest holds the clock across a load; once dismissed it waits without counting days', async () => {
    await startContest();
    await reloadGame();
    // The pause isn't merely restored by the load: the service has to be its only owner, or
    // dismissing the notice wouldn't free the clock.
    expect(Clock.listPauseOwners()).toEqual(['WorldCaveIncidentService']);
    Caves.dismissDecisionNotice(getCave().id);
    await reloadGame();
    expect(readClock()).toEqual(['month', false]);
    // The contest stays pending through these months, and they must not count as days of
    // exploration.
    await passMonths(3);
    expect(CAVE_AFFAIRS.listOpen()).toMatchObject([{ status: 'pending', priority: 'urgent' }]);
    expect(describeAffairs()).toEqual(['遭遇外宗，等待宗门决策']);
    const favor = getFavor();
    expect(Caves.handleDecision(getCave().id, 'avoid')).toEqual(succeed('avoided'));
    // The first answer is final. The refused fight must not cost any favor either, which the next
    // check covers.
    expect(Caves.handleDecision(getCave().id, 'fight')).toEqual(refuse('洞府中的局势已经发生变化'));
    expect(getFavor()).toBe(favor);
    await playUntil(() => getCave().explorationDays! > 10);
    // The first count above 10 is 11. Had the three months of waiting been counted, it would be
    // far higher.
    expect([getCave().explorationDays, Clock.timeUnit]).toEqual([11, 'day']);
    await playToEnd();
    // Giving way costs the main reward but not the payment for exploring.
    expect(getCave()).toMatchObject({ rewardGranted: false, explorationSettlementGranted: true });
  });

  test.each([
    [1, 'won', true],
    [60, 'lost', false],
  ])('a battle against realm %i is %s, also after a load', async (realm, state, isPaid) => {
    const { rival } = await startContest();
    // The realm is changed after the contest has begun, so it sets the strength for the battle and
    // not whether the rival comes forward.
    rival.realm = realm;
    const favor = getFavor();
    unwrap(Caves.handleDecision(getCave().id, 'fight'));
    // Choosing to fight lowers the favor at once, whatever the outcome, and the record keeps the
    // exact change.
    expect(getFavor() - favor).toBe(getCave().encounter!.relationDelta);
    expect(getFavor()).toBeLessThan(favor);
    await reloadGame();
    await playToEnd();
    expect(getCave()).toMatchObject({
      encounter: { state },
      rewardGranted: isPaid,
      explorationSettlementGranted: isPaid,
    });
    // Six months give the team time to return, so a task still active, or a clock still on days,
    // would mean that the cave had left something behind.
    await passMonths(6);
    expect([TaskRepository.listActive(), readClock()]).toEqual([[], ['month', false]]);
  });

  test.each([
    [20, 1, /^本宗击退争夺者/],
    [60, 2, /^本宗争夺.*失利/],
  ])('a battle against realm %i leaves %i toasts, also about the reward', async (realm, toasts, text) => {
    const { rival } = await startContest();
    rival.realm = realm;
    unwrap(Caves.handleDecision(getCave().id, 'fight'));
    // Drops the toasts from before the battle, so that only those from its course and end are
    // counted.
    vi.mocked(ToastCenter.show).mockClear();
    await playUntil(() => getCave().encounter?.state !== 'fighting');
    // A later message on a topic takes the place of an earlier one.
    const shown = new Map(
      vi.mocked(ToastCenter.show).mock.calls.map(([text, , options]) => [options?.topic ?? text, text]),
    );
    expect([...shown.values()]).toEqual(expect.arrayContaining([expect.stringMatching(text)]));
    expect(shown.size).toBe(toasts);
  });

  test.each([
    ['weak', { realm: 1 }, /关系已达下限。$/],
    ['injured', { status: 'injured' }, /获得《.*》。$/],
  ])('a rival who is %s yields at the discovery', async (_, fields, summary) => {
    const members = await startCaveGame();
    const rival = addRival(40);
    await enterCave(members);
    // Stops just before the discovery, so the rival has already arrived in full strength when the
    // next line weakens or injures him.
    await playUntil(() => getCave().explorationDays === 9);
    Object.assign(rival, fields);
    // The favor starts at its lower limit. The weak rival's summary therefore ends with a remark
    // on that, while the injured one's ends with the reward and says nothing of relations.
    ForceRelationService.setPlayerFavor(getCave().npcExpeditions[0].forceId, -100);
    await playUntil(() => getCave().encounter);
    expect(getCave()).toMatchObject({ encounter: { state: 'opponent_yielded' }, rewardGranted: true });
    expect(getCave().summary).toMatch(summary);
  });

  test('a rival who has nobody left at the decision yields at no cost', async () => {
    const { rival } = await startContest();
    const favor = getFavor();
    rival.status = 'injured';
    // The rival is checked again when the decision is made, so the answer can differ from the
    // choice: the sect meant to avoid him and still gets the reward.
    expect(Caves.handleDecision(getCave().id, 'avoid')).toEqual(succeed('opponent_yielded'));
    expect([getCave().rewardGranted, getFavor()]).toEqual([true, favor]);
  });

  // Both ways of leaving look up the task when they are called, since the table below is built
  // before any game has started.
  const recall = () => WorldRealtimeCombatService.recallTask(getCaveTask()!.id);
  const redirect = () =>
    WorldRealtimeCombatService.redirectTask(getCaveTask()!.id, 'garrison', getHomeCellId());

  // Leaving an undecided contest counts as avoiding it, and leaving a battle counts as losing it.
  // In no case is the settlement paid, unlike for a team that gives way and then stays to the end.
  test.each([
    ['recalled while the contest waits', null, recall, 'avoided', '已撤回'],
    ['sent elsewhere while the contest waits', null, redirect, 'avoided', '已结束行动'],
    ['recalled after giving way', 'avoid', recall, 'avoided', '避让了'],
    ['recalled from the battle', 'fight', recall, 'lost', '失利'],
  ] as const)('a team %s ends the cave at once, unpaid', async (_, decision, leave, state, summary) => {
    const { rival } = await startContest();
    rival.realm = 20;
    if (decision) unwrap(Caves.handleDecision(getCave().id, decision));
    // The battle has to be under way before the recall, or the case wouldn't cover leaving in the
    // middle of it.
    if (decision === 'fight') await fightForDays(getCaveTask()!, 0);
    expect(leave().ok).toBe(true);
    // No time passes between leaving and this check, so the cave has to be resolved within the
    // call itself.
    expect(getCave()).toMatchObject({
      status: 'resolved',
      encounter: { state },
      explorationSettlementGranted: false,
      summary: expect.stringContaining(summary),
    });
    // A month passes normally afterwards, so neither the pause of the contest nor the daily pace
    // of the exploration has outlived the cave.
    await passMonths(1);
    expect(readClock()).toEqual(['month', false]);
  });

  test('an autonomous preset goes, answers the contest and comes home without the player', async () => {
    const members = await startCaveGame();
    // Against a rival this strong the expected answer is to give way, and the test makes no
    // decision itself.
    addRival(60);
    const presetId = addAutonomousPreset(members, { adventure: true });
    runAutonomy();
    // Ties the task to the preset, so the team was sent by the autonomy and not by the setup.
    expect(getCaveTask()?.headquartersPresetId).toBe(presetId);
    await playToEnd();
    expect(getCave()).toMatchObject({ encounter: { state: 'avoided' }, explorationSettlementGranted: true });
    await waitForTask(getCaveTask()!);
    // The members have to be free again, or the preset couldn't send them out another time.
    expect(members.map(({ currentTask }) => currentTask)).toEqual([null, null]);
  });
});
