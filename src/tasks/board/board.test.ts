/*
 * Plays the commission board through a headless game, from the yearly refill and its publishers to
 * objectives, upkeep, rewards and the opening aid request. startSect begins a game and reveals
 * land, which the helpers below need before they can list sources or resolve objectives; they run
 * the step generators to their end in one go. The tests often change the current save directly and
 * then call notifyKnownSourcesChanged to make the board react. Where chance or the clock decides,
 * Time is replaced.
 */
import { describe, expect, it, vi } from 'vitest';
import { getScriptureDefinition, listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { finishSteps } from '../../core/time/steps';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { Time } from '../../engine/Time';
import type { TrainingJourney } from '../../growth/journeys/TrainingJourney';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import { addRecruit, currentSave, passMonths, reloadGame, startGame } from '../../testing';
import type { GameOptions } from '../../testing/headless';
import { revealLand } from '../../testing/tasks/board';
import { getHomeCellId, listFreeNeighbors, postOffer, sendOnTask, unwrap } from '../../testing/teams';
import { NO_OWNER, PLAYER_OWNER } from '../../world/cells/WorldCell';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import { getSectTaskPlayerGradeWeights } from '../sectTaskRules';
import { TaskDispatchService } from '../TaskDispatchService';
import type { BoardTaskEntry } from '../TaskEntry';
import { TaskRefreshService } from '../TaskRefreshService';
import { TaskRepository } from '../TaskRepository';
import { getBoardLand } from './BoardLand';
import { OfferDraw } from './OfferDraw';
import { OPENING_AID_REQUEST_TASK_ID } from './openingAid';
import { createRewardPlan } from './rewardPlans';
import { resolveTaskObjective } from './TaskObjective';
import { listKnownSourcesSteps, supportsPrototype, type TaskSource } from './TaskSourceResolver';

const AID_FIGHT = 'opening_wu_aid_combat_v1';

/**
 * The options come after `land`, so a test can override it. Tests that want no publisher to be
 * known pass 0 steps.
 */
async function startSect(options: GameOptions = {}, knownSteps = 6): Promise<void> {
  await startGame({ land: true, ...options });
  revealLand(knownSteps);
}

/**
 * The sources are computed anew on each call, so a test sees its own changes to owners, favour and
 * rosters at once.
 */
const listSources = () => finishSteps(listKnownSourcesSteps(getBoardLand()!));
const listIds = () => TaskRepository.listBoard().map(({ id }) => id);
const prototypeOf = ({ prototypeId }: BoardTaskEntry) => getSectTaskPrototype(prototypeId)!;
const clearBoard = () => TaskRepository.removeBoardEntries(() => true);
const findPillRecipe = (grade: string) =>
  listScriptureCatalog().find(recipe => recipe.kind === 'danfang' && recipe.grade === grade)!;

/**
 * Without a given source this takes the first one listed, and settlements are listed before
 * forces. Resolving has a side effect: the objectives and enemy groups it makes are stored in the
 * save even when no offer is posted, which the cleanup test relies on.
 */
function resolve(prototypeId: string, source: TaskSource = listSources()[0]) {
  const prototype = getSectTaskPrototype(prototypeId)!;
  return finishSteps(resolveTaskObjective({ land: getBoardLand()!, source, prototype }));
}

/**
 * Clearing the board does not reopen the year, so the refresh year has to be invalidated before
 * the notification, or the board would stay empty.
 */
function refill(): BoardTaskEntry[] {
  clearBoard();
  TaskRepository.invalidateRefreshYear();
  TaskRefreshService.notifyKnownSourcesChanged();
  return TaskRepository.listBoard();
}

describe('the yearly refill', () => {
  it('gives a new sect two or three common offers that survive a reload', async () => {
    await startSect({ month: 5 });
    // The clone is needed because the comparison after the reload must be with the values as they
    // were, not with objects that the game may have changed since.
    const offers = structuredClone(TaskRepository.listBoard());
    expect([2, 3]).toContain(offers.length);
    expect(offers.every(offer => prototypeOf(offer).grade === 'common')).toBe(true);
    await reloadGame();
    expect(TaskRepository.listBoard()).toEqual(offers);
  });

  it('comes only in January, and the oldest offers give way', async () => {
    await startSect({ month: 10 });
    clearBoard();
    // The ids run from the newest offer, of month 4, to the oldest, of month 1.
    const old = [1, 2, 3, 4].map(age => postOffer('dan_residency_common', { appearsAtMonth: 5 - age }).id);
    await passMonths(1);
    // One month on it is not yet January, so nothing is added or removed. The board lists the
    // oldest first, the reverse of the order in which they were posted here.
    expect(listIds()).toEqual(old.toReversed());
    await passMonths(1);
    const kept = old.filter(id => listIds().includes(id));
    expect(listIds()).toHaveLength(4);
    // The board has four places and the refill brings two or three offers, so two or one of the
    // old ones remain. `old` starts with the newest, which makes the survivors its first one or
    // two ids.
    expect([old.slice(0, 1), old.slice(0, 2)]).toContainEqual(kept);
    const filled = listIds();
    // The year has had its refill, so another notification leaves the board as it is.
    TaskRefreshService.notifyKnownSourcesChanged();
    expect(listIds()).toEqual(filled);
  });

  it('comes when one settlement jumps over January', async () => {
    await startSect({ month: 10 });
    GameTimeService.setSpeed(1);
    GameTimeService.tick(6);
    GameTimeService.finishMonthSettlementImmediately();
    expect(GameTimeService.getDate()).toMatchObject({ year: 1, month: 3 });
    // Month 12 is January here, as the test above shows by reaching it two months after month 10.
    // The newest offer bears month 14, the March in which the settlement ends, and not the January
    // that was jumped over.
    expect(TaskRepository.listBoard().at(-1)!.appearsAtMonth).toBe(14);
  });

  it('posts once when a second refill is asked for in the middle of the first', async () => {
    await startSect({ month: 11 });
    clearBoard();
    let now = Time.now();
    // Each reading of the clock is one later than the last, so work that is limited by elapsed
    // time runs out of it after a fixed number of readings, however fast the machine is. That
    // leaves the settlement unfinished between ticks.
    const restoreTime = Time.replace({ now: () => now++ });
    GameTimeService.setSpeed(1);
    GameTimeService.tick(1.5);
    const { sequence } = currentSave().tasks;
    const isDrawing = () => currentSave().tasks.sequence > sequence;
    // A tick of 0 adds no game time and only carries the settlement on. The sequence in the save
    // grows once drawing has begun, and the loop also ends if the settlement does, so that it
    // can't run forever.
    while (!isDrawing() && GameTimeService.isMonthSettlementInProgress()) GameTimeService.tick(0);
    // This proves that the interruption falls in the middle: something has been drawn, but nothing
    // is posted yet.
    expect([isDrawing(), listIds()]).toEqual([true, []]);
    TaskRefreshService.notifyKnownSourcesChanged();
    GameTimeService.finishMonthSettlementImmediately();
    restoreTime();
    // Two refills that both posted would leave at least four offers.
    expect([2, 3]).toContain(listIds().length);
  });

  it('fills a large hall with the grades of its level and the open peaks, half of it martial for demon slayers', async () => {
    await startSect({ pursuit: 'demon_slaying', sectLevel: 12 });
    BuildingRepository.setLevel('renwutang', 12);
    PeakUnlockService.tryUnlockPeak('wu');
    const prototypes = refill().map(prototypeOf);
    expect(prototypes).toHaveLength(15);
    // Half of 15 offers is 7.5, so at least 8 must be martial.
    expect(prototypes.filter(({ category }) => category === 'wu').length).toBeGreaterThanOrEqual(8);
    // Only the martial peak was unlocked, so besides general work no other category may appear.
    expect(prototypes.filter(({ category }) => category !== 'wu' && category !== 'general')).toEqual([]);
    expect(prototypes.filter(({ grade }) => grade === 'common' || grade === 'refined')).toEqual([]);
  });

  it('leaves the year open while nobody publishes', async () => {
    await startSect({ month: 5 }, 0);
    expect(listIds()).toEqual([]);
    // The refill that found no publisher did not use up the year, so newly revealed land brings
    // offers without waiting for January.
    revealLand(6);
    expect(listIds()).not.toEqual([]);
  });

  it('replaces the board of an older save', async () => {
    await startSect({ month: 5 });
    const old = listIds();
    // A version other than the current one marks the board as made by older rules. After the
    // reload none of the old ids may remain.
    currentSave().tasks.objectiveGenerationVersion = 26;
    await reloadGame();
    expect(listIds().length).toBeGreaterThan(1);
    expect(listIds().filter(id => old.includes(id))).toEqual([]);
  });
});

it('a force that asks from several cells asks only once for a fight against the same enemies', async () => {
  await startSect({ forceRosters: true });
  const sources = listSources();
  // Picks a sect that is listed at more than one cell: a source that is not the first with its
  // force id can only exist for such a sect.
  const { sourceId: forceId } = sources.find(
    source =>
      source.sourceType === 'sect' && source !== sources.find(each => each.sourceId === source.sourceId),
  )!;
  const ofForce = sources.filter(({ sourceId }) => sourceId === forceId);
  const gradeWeights = getSectTaskPlayerGradeWeights(1);
  const draw = new OfferDraw(getBoardLand()!, ofForce, { favouredCategory: null, gradeWeights });
  const enemyIds: string[] = [];
  // Draws until nothing is left to offer, so that a repeated fight would have had its chance to
  // show up.
  for (let offer = finishSteps(draw.drawOffer()); offer; offer = finishSteps(draw.drawOffer())) {
    // The recommended power tells the fights from the other offers.
    if (offer.recommendedPower) enemyIds.push(offer.targetId);
  }
  // With fewer than two fights the comparison below would pass without proving anything.
  expect(enemyIds.length).toBeGreaterThan(1);
  expect(enemyIds).toEqual([...new Set(enemyIds)]);
});

describe('publishers', () => {
  it('are settlements, and known forces that are on speaking terms', async () => {
    await startSect({ forceRosters: true });
    const { sourceId: forceId } = listSources().find(({ sourceType }) => sourceType === 'sect')!;
    const findForce = () => listSources().find(({ sourceId }) => sourceId === forceId);
    // The title must start with the last character of the settlement's name and have one more, as
    // in a name ending in 村 with the title 村长, or be one of the two fixed titles.
    expect(listSources()[0].publisherNameByGrade.dao).toMatch(/^.+(.)·(\1.|市令|州牧)$/);
    expect(listSources().map(({ anchor }) => anchor.id)).not.toContain(getHomeCellId());
    expect(findForce()!.publisherNameByGrade.refined).toMatch(/^.+·.+（真传弟子）$/);
    // A copy with one excluded domain shows that the domain alone rules out a publisher whose type
    // may post this work.
    const alchemists = { ...findForce()!, forceDomains: ['丹药'] };
    expect(supportsPrototype(alchemists, getSectTaskPrototype('dan_residency_common')!)).toBe(false);

    // With the holders of the refined post dead, the head speaks for that grade under the head's
    // own title.
    for (const member of ForceKnowledgeService.getForceMembers(forceId)) {
      if (member.positionId === 'true_disciple') member.disciple.status = 'fallen';
    }
    // A favour of -20 is the lowest at which this force still publishes. At -21 it is no longer a
    // source, and the offer it had already posted is withdrawn.
    ForceRelationService.setPlayerFavor(forceId, -20);
    expect(findForce()!.publisherNameByGrade.refined).toMatch(/（宗主）$/);

    const { id } = postOffer('dan_residency_common', { sourceType: 'sect', publisherSourceId: forceId });
    ForceRelationService.setPlayerFavor(forceId, -21);
    TaskRefreshService.notifyKnownSourcesChanged();
    expect(findForce()).toBeUndefined();
    expect(listIds()).not.toContain(id);
  });
});

describe('objectives', () => {
  it('name the enemies of a fight, the same within a year', async () => {
    await startSect();
    const fight = resolve('general_combat_spirit')!;
    expect(fight.targetName).toMatch(/等3名敌人$/);
    expect(fight.locationId).toBe(listSources()[0].anchor.id);
    // Resolving the same work again must give the same enemies and the same target id, not a
    // second group.
    expect(resolve('general_combat_spirit')).toEqual(fight);
    expect(resolve('wu_combat_immortal')).toMatchObject({
      targetName: expect.stringMatching(/·野外首领$/),
      targetId: expect.stringContaining(':immortal:martial:boss:5:'),
    });
  });

  it("put a force's work on free land that the sect knows, and an escort's end away from its start", async () => {
    await startSect();
    const { cells, world } = getBoardLand()!;
    // The copy acts as a sect while its cell goes to another owner, so the anchor itself is no
    // longer free land.
    const source: TaskSource = { ...listSources()[0], sourceType: 'sect' };
    cells.setCellOwner(source.anchor, 'some_force');
    const escort = resolve('general_escort_common', source)!;
    expect(escort).toMatchObject({
      locationId: source.anchor.id,
      targetName: `前往${escort.destinationName}的货队`,
    });
    // An escort starts at the anchor and ends elsewhere, while a fight is placed elsewhere from
    // the start. Both places must have no owner.
    const sites = [escort.destinationId, resolve('general_combat_common', source)!.locationId];
    expect(sites.map(id => cells.getCellById(id)!.owner)).toEqual([NO_OWNER, NO_OWNER]);

    // Now the anchor is the only revealed cell. Work that needs free land finds none and gives
    // null, but guarding still takes place at the anchor.
    world.revealedCellIds = [source.anchor.id];
    for (const id of ['general_escort_common', 'general_search_common', 'general_combat_common']) {
      expect(resolve(id, source)).toBeNull();
    }
    expect(resolve('general_guard_common', source)!.locationId).toBe(source.anchor.id);
  });

  it('are deleted a month after they were made unless a commission or a journey needs them', async () => {
    await startSect({ month: 2 });
    clearBoard();
    // Four objectives, each with its own fate: one that nothing refers to, one that is posted, one
    // that a traveller is fighting, and one without a cleanup mark.
    const [unused, posted] = [resolve('general_search_common')!, resolve('general_guard_common')!];
    const [fought, permanent] = [resolve('general_combat_common')!, resolve('wu_combat_common')!];
    postOffer('general_guard_common', posted);
    const { taskObjectives = {}, wildNpcGroups = {} } = currentSave().world;
    // Without its version the group counts as one from an older save, which the cleanup must leave
    // alone.
    delete wildNpcGroups[permanent.targetId].taskCleanupVersion;
    const journey = { combat: { groupId: fought.targetId } } as TrainingJourney;
    TaskRefreshService.cleanupUnreferencedTaskCombatGroups();
    // The objective was made in month 2 and it is still month 2, so it is spared although nothing
    // needs it.
    expect(taskObjectives).toHaveProperty([unused.targetId]);

    // Month 3 is later than the month of creation, so unreferenced objectives may now go.
    vi.spyOn(GameTimeService, 'totalMonths', 'get').mockReturnValue(3);
    // The journey is put among the unresolved ones, which protect their enemies just as the active
    // ones do.
    Object.assign(currentSave(), { training: { active: {}, unresolvedActive: { journey } } });
    TaskRefreshService.batchCombatGroupCleanup(() => {
      TaskRefreshService.cleanupUnreferencedTaskCombatGroups();
      // Inside the batch the request is only noted, so the objective is still there. The cleanup
      // runs when the batch ends.
      expect(taskObjectives).toHaveProperty([unused.targetId]);
    });
    expect(Object.keys(taskObjectives)).toEqual([posted.targetId]);
    // The posted objective keeps its threat group alive although the commission names only the
    // objective. The other two groups stay for the journey and for the missing version.
    const kept = [taskObjectives[posted.targetId].threatGroupId, fought.targetId, permanent.targetId];
    expect(Object.keys(wildNpcGroups).sort()).toEqual(kept.sort());
  });
});

describe('the upkeep', () => {
  // Each row breaks one condition of an offer that is otherwise valid, so a failure names the rule
  // that is not kept.
  it.each<[string, (offer: BoardTaskEntry) => unknown]>([
    ['it expires', offer => Object.assign(offer, { expiresAtMonth: GameTimeService.totalMonths })],
    [
      'its recipe is not allowed',
      offer => Object.assign(offer, { recipeRewardScriptureId: findPillRecipe('common').id }),
    ],
    ['its item is unknown', offer => Object.assign(offer, { itemRewardProductId: 'nothing' })],
    [
      'the sect takes its settlement',
      () => getBoardLand()!.cells.setCellOwner(listFreeNeighbors()[0], PLAYER_OWNER),
    ],
    [
      'the sect loses its settlement',
      offer => Object.assign(offer, { sourceType: 'player_territory_settlement' }),
    ],
    ['its enemies are gone', offer => delete currentSave().world.wildNpcGroups![offer.targetId]],
    ['its enemies have moved', offer => Object.assign(offer, { locationId: getHomeCellId() })],
  ])('withdraws an offer when %s', async (_, spoil) => {
    await startSect();
    clearBoard();
    const offer = postOffer('general_combat_common', resolve('general_combat_common')!);
    TaskRefreshService.notifyKnownSourcesChanged();
    // The untouched offer must survive one round of upkeep, or its later removal would not prove
    // that the spoiling caused it. The board was already filled this year, so no new offers get in
    // the way.
    expect(listIds()).toEqual([offer.id]);
    spoil(offer);
    TaskRefreshService.notifyKnownSourcesChanged();
    expect(listIds()).toEqual([]);
  });
});

describe('rewards', () => {
  // Replaces each random number with the given roll while the plan is made, which lets a test
  // stand right at the edge of a chance.
  const planWithRoll = (roll: number, prototypeId: string, requiredProductId?: string) => {
    const restoreTime = Time.replace({ random: () => roll });
    const plan = createRewardPlan(getSectTaskPrototype(prototypeId)!, { requiredProductId });
    restoreTime();
    return plan;
  };

  it('halve the pay for a recipe that the sect lacks, of the treasure grade at most', async () => {
    await startGame();
    // Half of 3000 is 1500, and half of 15 is 7.5, which is rounded down to 7.
    const halved = {
      rewardLingShi: 1500,
      rewardPrestige: 7,
      fullRewardLingShi: 3000,
      fullRewardPrestige: 15,
    };
    expect(planWithRoll(0.29, 'dan_residency_refined')).toMatchObject(halved);
    // A roll of 0.29 promises a recipe and 0.3 does not, so the chance is three in ten. toEqual
    // compares the whole plan, so an added recipe would fail here.
    expect(planWithRoll(0.3, 'dan_residency_refined')).toEqual({
      ...halved,
      rewardLingShi: 3000,
      rewardPrestige: 15,
    });
    // The commission is of the dao grade, yet its recipe stops at treasure.
    const recipe = getScriptureDefinition(planWithRoll(0, 'qi_residency_dao')!.recipeRewardScriptureId);
    expect(recipe).toMatchObject({ kind: 'qipu', grade: 'treasure' });

    // Once the sect has each recipe in the catalogue there is none left to promise, so even a roll
    // of 0 leaves the full pay.
    ScriptureRepository.collectMany(listScriptureCatalog().map(({ id }) => id));
    expect(planWithRoll(0, 'dan_residency_refined')).toMatchObject({ rewardLingShi: 3000 });
  });

  it('add an item to one martial commission in ten, and refuse an order without a price', async () => {
    await startGame();
    expect(planWithRoll(0.09, 'wu_combat_immortal')).toMatchObject({
      itemRewardGrade: 'treasure',
      itemRewardQuantity: 1,
    });
    expect(planWithRoll(0.1, 'wu_combat_immortal')).not.toHaveProperty('itemRewardProductId');
    // Even the luckiest roll adds nothing to a common general fight.
    expect(planWithRoll(0, 'general_combat_common')).toEqual({});
    // Null refuses the commission altogether, unlike the empty plan above, which lets it be
    // posted.
    expect(planWithRoll(0, 'dan_medicine_order_common', 'nothing')).toBeNull();
  });

  it('give a team its full pay back in place of a prohibited recipe', async () => {
    await startSect();
    const promise = {
      recipeRewardScriptureId: findPillRecipe('dao').id,
      rewardLingShi: 100,
      fullRewardLingShi: 200,
    };
    // The team is already out, so the promise is mended on the running commission: the pay goes
    // from the halved 100 to the full 200 as the recipe is taken away.
    const task = sendOnTask('general_escort_common', [addRecruit({ seed: 1 })], promise);
    TaskRefreshService.ensureStarted();
    expect(task.rewardLingShi).toBe(200);
    expect(task).not.toHaveProperty('recipeRewardScriptureId');
  });
});

describe('the opening aid request', () => {
  it('asks for the given product from the nearest publisher, takes no slot and never expires', async () => {
    await startSect();
    const { id, productId } = findPillRecipe('common');
    // A delivery request needs a recipe to name its product, so without one nothing is made.
    expect(TaskRefreshService.createOpeningAidRequest('dan_medicine_order_common', null)).toBeNull();
    const request = TaskRefreshService.createOpeningAidRequest('dan_medicine_order_common', id)!;
    expect(request).toMatchObject({ requiredProductId: productId, rewardLingShi: 200, expiresAtMonth: 120 });
    const distances = listSources().map(({ distanceFromSect }) => distanceFromSect);
    const publisher = listSources().find(({ sourceId }) => sourceId === request.publisherSourceId)!;
    expect(publisher.distanceFromSect).toBe(Math.min(...distances));
    // While the request stands, a second call returns the same entry, even when it asks for
    // another prototype.
    expect(TaskRefreshService.createOpeningAidRequest(AID_FIGHT, null)).toBe(request);

    // The request is now overdue and six ordinary offers compete for four places. Upkeep leaves
    // those four and the request, five in all.
    request.expiresAtMonth = 0;
    for (let i = 0; i < 6; i++) postOffer('dan_residency_common');
    TaskRefreshService.notifyKnownSourcesChanged();
    expect(listIds()).toHaveLength(5);
    expect(listIds()).toContain(OPENING_AID_REQUEST_TASK_ID);
  });

  it('comes from a neighbour when no publisher is known, and not again while a team is out on it', async () => {
    await startSect({}, 0);
    const request = TaskRefreshService.createOpeningAidRequest(AID_FIGHT, null)!;
    // With no publisher to take, the name is made from the place of the fight.
    expect(request).toMatchObject({
      targetName: '受伤的低阶山兽',
      publisherName: `${request.locationName}·里正`,
    });
    // Dispatching moves the request off the board. The call must still notice the running
    // commission and refuse a second one.
    unwrap(TaskDispatchService.dispatch(request.id, [addRecruit({ seed: 1 }).id]));
    expect(TaskRefreshService.createOpeningAidRequest(AID_FIGHT, null)).toBeNull();
  });
});
