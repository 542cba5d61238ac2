/*
 * Runs one set of tests against every facility in the case table, so that all of them keep the
 * same rules for building, upgrading, working and waiting. Each test starts a fresh game, sets up
 * slots, members and stock with the testing helpers, moves time on and then compares slots,
 * members, stock and toasts with the case's expected values. Order matters throughout: rolls are
 * fixed before a batch starts, and slot actions apply to whichever slot is selected at that
 * moment.
 */
import { describe, expect, test, vi } from 'vitest';
import type { ActionResult } from '../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../catalogs/instances/ArrayPlateInstanceRepository';
import { EquipmentInstanceRepository } from '../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../catalogs/items/InventoryRepository';
import { RecordRepository } from '../core/log/RecordRepository';
import { CultivationService } from '../growth/cultivation/CultivationService';
import { DiscipleTrainingService } from '../growth/journeys/DiscipleTrainingService';
import { HEALING_PILLS } from '../growth/pills/MemberPillCatalog';
import { MemberPillService } from '../growth/pills/MemberPillService';
import { RevivePillService } from '../growth/pills/RevivePillService';
import { OpeningMainQuestService } from '../hud/services/OpeningMainQuestService';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { setMemberAutonomyPaused } from '../members/memberAutonomy';
import { restUntil } from '../members/memberRest';
import { BuildingRepository } from '../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../sect/economy/EconomyRepository';
import { getDispatchUnavailableReason } from '../tasks/dispatch/availability';
import { currentSave, readToasts, reloadGame } from '../testing';
import { FACILITY_CASES } from '../testing/production/facilityCases';
import {
  addWorker,
  grantSlot,
  listAllRecipes,
  stockWorkshop,
  teachCraftGongfa,
} from '../testing/production/production';
import { fixRolls, prepareBatch, skipMonths, startWorkshops } from '../testing/production/workshopGame';
import { getUnavailableReason } from '../training/ground/seats';
import { getContinuousProductionWaitText } from './ContinuousProduction';
import { getFacility } from './facilities';
import { startAutomaticWork } from './facility/automaticWork';
import { runBulkFacilityUpgrade } from './facility/BulkFacilityUpgrade';
import { WORKER_STATUSES } from './facility/stored/workerStatuses';
import {
  getRecipeId,
  getSlotGrade,
  isContinuous,
  isWorking,
  setRecipeId,
  setSlotLevel,
} from './facility/WorkSlot';

const reasonOf = (result: ActionResult<unknown>) => (result.ok ? null : result.reason);

/**
 * A product may be a stacked item, a piece of equipment or an array plate, each stored in its own
 * repository. Adding the three lets one test count the products of any facility.
 */
function countProducts(productId: string): number {
  return (
    InventoryRepository.getQuantity(productId) +
    EquipmentInstanceRepository.countStoredByTemplateId(productId) +
    ArrayPlateInstanceRepository.countStoredByTemplateId(productId)
  );
}

describe.each(FACILITY_CASES)('$kind', expected => {
  const { kind } = expected;
  // The facility is fetched only after the game has started. Without an amount, the helper's
  // default stock of stones applies.
  const start = async (lingShi?: number) => {
    await startWorkshops(lingShi);
    return getFacility(kind);
  };

  test('refuses construction without changing anything', async () => {
    const facility = await start(100);
    // The clone is needed because the slots are live objects: comparing them with themselves would
    // hide a change.
    const { slots } = facility;
    const before = structuredClone(slots);
    // The results must stay in the order of the case's refusals. The third of these, for a slot
    // upgrade, is also reused by the bulk upgrade test.
    const results = [
      facility.startSlotConstruction(slots[expected.open].id),
      facility.startSlotConstruction(slots[0].id),
      facility.startSlotUpgrade(),
      facility.startSlotConstruction(slots[expected.open - 1].id),
      facility.startRoomUpgrade(),
    ];
    expect(results.map(reasonOf)).toEqual(expected.refusals);
    expect(slots).toEqual(before);
    expect(EconomyRepository.getLingShi()).toBe(100);
  });

  test('builds a slot, upgrades the building and then a slot, each for its price and on time', async () => {
    const facility = await start();
    // Acts twice: the first call must succeed and the second be refused, and the stones may fall
    // by one price only. The completion must then come exactly on time. The building's upgrade
    // takes 3 months, so 2 months pass without a toast, and the third finishes it.
    const work = (act: () => ActionResult<unknown>, [lingShi, months]: readonly number[]) => {
      const [stones, toasts] = [EconomyRepository.getLingShi(), readToasts().length];
      expect([act().ok, act().ok]).toEqual([true, false]);
      expect(stones - EconomyRepository.getLingShi()).toBe(lingShi);
      skipMonths(months - 1);
      expect(readToasts()).toHaveLength(toasts);
      skipMonths(1);
    };
    const site = facility.slots[expected.open - 1];
    work(() => facility.startSlotConstruction(site.id), expected.build);
    // Has to come before the slot upgrade, since a slot cannot rise to level 2 while the building
    // is still at level 1.
    work(() => facility.startRoomUpgrade(), [50_000, 3]);
    work(() => facility.startSlotUpgrade(), expected.upgrade);

    expect(readToasts()).toEqual(expected.built);
    expect(RecordRepository.list('recent', 'affair').map(({ text }) => text)).toEqual(expected.log);
    expect(site).toMatchObject({ built: true, status: 'idle', constructionCompletesAtMonth: null });
    expect(facility.slots.filter(({ unlocked }) => unlocked)).toHaveLength(5);
    expect([facility.level, facility.roomUpgrade, getSlotGrade(facility.selectedSlot)]).toEqual([
      2,
      null,
      'refined',
    ]);
  });

  // Begins with every requirement unmet and mends one after each refusal, so the next attempt must
  // fail at the next check in the facility's own list.
  test('makes its start checks in its own order', async () => {
    const facility = await start();
    const slot = facility.selectedSlot;
    // A refined recipe is too high for a slot of level 1, which provokes the grade refusal until
    // the slot is raised to level 2.
    const recipe = listAllRecipes(kind, 'refined').find(({ requirement }) => requirement <= 100)!;
    const member = addWorker(kind, 30);
    const mends = {
      grade: () => setSlotLevel(slot, 2),
      // Writes the member into the slot directly, without going through selectDisciple and its own
      // conditions.
      worker: () =>
        Object.assign(slot, { discipleRosterIndex: DiscipleRepository.getRosterIndex(member.id) }),
      skill: () => Object.assign(member.skills, { [facility.description.craft.skill]: recipe.requirement }),
      materials: () => stockWorkshop(kind, 1, recipe),
    };
    const reasons = [reasonOf(facility.startSelectedWork())];
    setRecipeId(slot, recipe.id);
    for (const check of facility.description.start.checks) {
      // Nothing in this setup provokes these two checks, so they have no mend and no expected
      // text.
      if (check === 'reservation' || check === 'otherSlot') continue;
      reasons.push(reasonOf(facility.startSelectedWork()));
      mends[check]();
    }
    expect(reasons).toEqual(
      expected.starts.map(text => text.replace('#', recipe.name).replace('@', member.name)),
    );
    // With everything mended the first start succeeds, and the second is refused because the slot
    // is now busy.
    expect([facility.startSelectedWork(), facility.startSelectedWork()].map(reasonOf)).toEqual([
      null,
      expected.busy,
    ]);
  });

  test('takes the materials at the start, and delivers and teaches at the end', async () => {
    const facility = await start();
    const quest = vi.spyOn(OpeningMainQuestService, 'notifyLegacyActivityCompleted');
    const { slot, recipe, member } = prepareBatch(kind);
    teachCraftGongfa(kind, member);
    const { skill } = facility.description.craft;
    // Forecast, gain and skill are recorded before the start, to be compared later with what the
    // batch locks and teaches.
    const forecast = facility.forecast(slot)!;
    const [, gain] = /\+([\d.]+)/.exec(facility.getProficiencyView(slot).gainText)!;
    const skillBefore = member.skills[skill];
    // Must precede the start, because the outcome is rolled then and not at delivery.
    fixRolls(0);
    facility.startSelectedWork();
    // The stock was made for one batch, so an empty inventory shows that the start has taken all
    // of it.
    expect(InventoryRepository.list()).toEqual([]);
    expect(member.status).toBe(WORKER_STATUSES[facility.kind]);
    expect(facility.getLockedOutlook(slot)).toMatchObject({
      total: forecast.total,
      factors: forecast.factors,
    });

    skipMonths(recipe.months - 1);
    expect(countProducts(recipe.productId)).toBe(0);
    skipMonths(1);
    expect(countProducts(recipe.productId)).toBe(kind === 'gardening' ? 12 : 1);
    // The toast names either a rise in the basic skill or a gain in proficiency; whether the skill
    // has moved tells which to expect.
    const learning = member.skills[skill] > skillBefore ? `${member.name}基础` : `熟练度+${gain}`;
    expect(readToasts()).toEqual([
      expect.stringContaining(`${expected.done.replace('#', recipe.productName)}，`),
    ]);
    expect(readToasts()[0]).toContain(learning);
    expect(quest.mock.calls).toEqual([[expected.activity]]);
    // The member is free again but stays assigned, and the recipe stays chosen, so the same batch
    // can be started again.
    expect([member.status, getRecipeId(slot), facility.getWorker(slot)]).toEqual([
      'cultivating',
      recipe.id,
      member,
    ]);
    expect(slot).toMatchObject({
      status: 'idle',
      completesAtMonth: null,
      ...facility.description.craft.noLock,
    });
    // The key itself must be gone, which the object match above cannot show.
    expect(slot).not.toHaveProperty('proficiencySnapshot');
  });

  test('keeps a running batch through a reload, and puts its member back to work unless injured', async () => {
    const facility = await start();
    prepareBatch(kind);
    facility.startSelectedWork();
    const stored = JSON.stringify(facility.slots);
    await reloadGame();
    expect(JSON.stringify(facility.slots)).toBe(stored);
    const workerStatus = WORKER_STATUSES[facility.kind];
    // Looks the member up on each call, because a reference taken before a reload may no longer
    // belong to the loaded game.
    const getWorker = () => facility.getWorker(facility.selectedSlot)!;
    expect(getWorker().status).toBe(workerStatus);

    Object.assign(getWorker(), { status: 'injured', injuredUntilMonth: 999 });
    await reloadGame();
    expect(getWorker().status).toBe('injured');
    // The injury is lifted by hand. Passing zero months is then enough to put the member back to
    // work.
    getWorker().status = 'cultivating';
    skipMonths(0);
    expect(getWorker().status).toBe(workerStatus);
  });

  test('a member who is healed, rested or revived during a batch is back at it at once', async () => {
    const facility = await start();
    const { member } = prepareBatch(kind, 1, addWorker(kind, 100, { age: 30 }));
    facility.startSelectedWork();
    const pill = HEALING_PILLS.at(-1)!;
    // Each entry first takes the member away from work and then brings the member back by a
    // different route. They run in turn on the same batch.
    const recoveries = {
      pill() {
        restUntil(member, 99);
        InventoryRepository.add(pill.productId, 1);
        MemberPillService.use(member, pill);
      },
      rest() {
        restUntil(member, 0);
        CultivationService.advanceMonths(1);
      },
      revival() {
        DiscipleRepository.markFallen(member.id);
        RevivePillService.reviveFromAd(member);
      },
    };
    // No months are skipped between recovery and check, so the recovery itself must restore the
    // working status. The other systems must then treat the member as busy.
    for (const [name, recover] of Object.entries(recoveries)) {
      recover();
      expect(member.status, name).toBe(WORKER_STATUSES[facility.kind]);
      expect(getDispatchUnavailableReason(member)).toMatch(/^正在/);
      expect(getUnavailableReason(member)).not.toBeNull();
      expect(DiscipleTrainingService.getStartBlockReason(member.id)).toBe('请先完成当前行动或疗伤');
    }
  });

  test('continues at once, waits for what it lacks, and resumes', async () => {
    const facility = await start();
    const { slot, recipe, member } = prepareBatch(kind, 2);
    facility.setContinuous(true);
    // The 50 extra months must not be filled with batches. For a recipe of 3 months, the jump to
    // month 53 completes one batch, and the next one starts at month 53, not at month 3.
    skipMonths(recipe.months + 50);
    expect(readToasts()).toEqual([expect.stringMatching(`${expected.continued}$`)]);
    expect(slot.startedAtMonth).toBe(recipe.months + 50);

    // Pausing the member does not break off the running batch; it only prevents the next. The
    // reason is not a shortage, so the label is the general one.
    setMemberAutonomyPaused(slot.discipleRosterIndex!, true);
    skipMonths(recipe.months);
    expect(readToasts()[1]).toMatch(/，该成员已停止工作，等待玩家恢复自主$/);
    expect([getContinuousProductionWaitText(slot), member.status]).toEqual(['等待条件', 'cultivating']);

    setMemberAutonomyPaused(slot.discipleRosterIndex!, false);
    // With the member willing again, the empty warehouse becomes the reason for waiting, and the
    // label changes to the one for materials.
    currentSave().warehouse.items = {};
    skipMonths(1);
    expect(getContinuousProductionWaitText(slot)).toBe('等待材料');
    stockWorkshop(kind);
    skipMonths(1);
    // A successful start must also clear the old reason for waiting.
    expect([isWorking(slot), slot.continuousWaitReason]).toEqual([true, undefined]);
  });

  test("delivers a fallen member's batch, teaches nothing and frees the slot", async () => {
    const facility = await start();
    // Materials for a second batch are in stock, so only the loss of the member can stop the work.
    const { slot, recipe, member } = prepareBatch(kind, 2);
    teachCraftGongfa(kind, member);
    fixRolls(0);
    facility.setContinuous(true);
    DiscipleRepository.markFallen(member.id);
    skipMonths(recipe.months);
    const { worker } = facility.description.start.refusals;
    // The worker refusal follows the product text directly, with no lesson between them, which
    // shows that nothing was taught.
    expect(readToasts().at(-1)).toContain(
      `${expected.done.replace('#', recipe.productName)}，${worker}（第1处`,
    );
    expect([member.status, slot.discipleRosterIndex]).toEqual(['fallen', null]);
  });

  test('voids the batch of a stopped member without a refund', async () => {
    const facility = await start();
    const { slot, recipe } = prepareBatch(kind);
    facility.setContinuous(true);
    const rosterIndex = slot.discipleRosterIndex!;
    // The result is the number of batches stopped, so a second call finds none and returns 0.
    expect([facility.stopMemberWork(rosterIndex), facility.stopMemberWork(rosterIndex)]).toEqual([1, 0]);
    skipMonths(recipe.months);
    // An empty inventory after the full term shows both that nothing was delivered and that no
    // materials came back. The recipe alone is kept.
    expect([InventoryRepository.list(), readToasts(), isContinuous(slot), getRecipeId(slot)]).toEqual([
      [],
      [],
      false,
      recipe.id,
    ]);
    expect(slot).toMatchObject({
      status: 'idle',
      discipleRosterIndex: null,
      ...facility.description.craft.noLock,
    });
  });

  test('offers members by rank and skill, and a slot keeps its member unless it is waiting', async () => {
    const facility = await start();
    const [weak, strong, elder] = [
      addWorker(kind, 70),
      addWorker(kind, 90),
      addWorker(kind, 60, { identity: 'elder' }),
    ];
    // A skill of 200 would put these members ahead of the disciples, so each refusal must come
    // from the peak, status, identity or task.
    for (const fields of [
      { peak: 'wu' },
      { status: 'injured' },
      { identity: 'supreme_elder' },
      { currentTask: 'task' },
    ] as const) {
      expect(facility.selectDisciple(addWorker(kind, 200, fields).id)).toBe(false);
    }
    const master = DiscipleRepository.getSectMaster();
    // Rank goes before skill: the elder with 60 stands above the disciple with 90. The refused
    // members are absent from the list as well.
    expect(facility.listAssignableDisciples()).toEqual([master, elder, strong, weak]);

    const [first, second] = [facility.selectedSlot, grantSlot(facility.slots[1])];
    facility.selectDisciple(strong.id);
    facility.selectSlot(second.id);
    expect(facility.listAssignableDisciples()).toEqual([master, elder, weak]);
    expect(facility.selectDisciple(strong.id)).toBe(false);

    // Continuous work is set on the selected slot, so the first must be selected again. It has no
    // recipe and can only wait, which lets the second slot take its member.
    facility.selectSlot(first.id);
    facility.setContinuous(true);
    facility.selectSlot(second.id);
    expect(facility.selectDisciple(strong.id)).toBe(true);
    expect(first).toMatchObject({ discipleRosterIndex: null, continuousWaitReason: '请重新指派成员' });
  });

  test('continuous work passes from a member whose new office rules it out to a disciple, not to another office holder', async () => {
    await start();
    const { facility, slot, member } = prepareBatch(kind, 9);
    facility.setContinuous(true);
    // This peak master has the greater skill, so leaving the slot empty proves that office holders
    // are passed over, not merely outranked.
    addWorker(kind, 120, { identity: 'peak_master' });
    Object.assign(member, { identity: 'supreme_elder', peak: 'main' });
    // Long enough for the running batch to end. The nine batches of stock rule out a shortage as
    // the reason why the slot stays idle.
    skipMonths(60);
    startAutomaticWork(facility, 'random');
    expect(slot).toMatchObject({ status: 'idle', discipleRosterIndex: null });
    const disciple = addWorker(kind);
    startAutomaticWork(facility, 'random');
    expect([facility.getWorker(slot), isWorking(slot)]).toEqual([disciple, true]);
  });

  test('automatic work takes the best free member, once, and spares continuous slots and stopped members', async () => {
    const facility = await start();
    // The arrow keeps map from passing the index as grantSlot's second argument, which is the
    // level.
    const slots = facility.slots.slice(0, 4).map(slot => grantSlot(slot));
    BuildingRepository.setLevel(facility.description.buildingId, 2);
    // Without any skill the sect master cannot compete with the workers added below.
    Object.assign(DiscipleRepository.getSectMaster()!.skills, { [facility.description.craft.skill]: 0 });
    stockWorkshop(kind, 9);
    const [weak, strong, stopped] = [addWorker(kind, 70), addWorker(kind, 90), addWorker(kind, 99)];
    addWorker(kind, 20);
    setMemberAutonomyPaused(DiscipleRepository.getRosterIndex(stopped.id)!, true);
    facility.setContinuous(true);
    expect(startAutomaticWork(facility, 'random')).toBe(2);
    // The first slot is continuous and is left alone. The best two willing members fill the next
    // two, strongest first. The fourth stays empty, although a member with a skill of 20 and the
    // stopped one with 99 are still free.
    expect(slots.map(slot => facility.getWorker(slot))).toEqual([null, strong, weak, null]);
  });

  test('upgrades all slots that it can pay for and accounts for the others', async () => {
    // Pays for one upgrade from level 1 and leaves a single stone.
    const facility = await start(expected.upgrade[0] + 1);
    BuildingRepository.setLevel(facility.description.buildingId, 3);
    // The second slot, at level 3, would need the building at level 4, one more than it has. The
    // sixth is already at the maximum, and the first is put to work below.
    for (const [index, level] of [1, 3, 1, 1, 1, 6].entries()) grantSlot(facility.slots[index], level);
    prepareBatch(kind);
    facility.startSelectedWork();
    runBulkFacilityUpgrade(facility);
    const noun = facility.description.construction.slotNoun;
    expect(readToasts()).toEqual([
      `1处${noun}已开始升级`,
      '灵石不足，剩余3处未升级',
      `${expected.refusals[2].replace('2', '4').replace('，提高药田等级上限', '')}（1处）`,
      `1处${noun}使用中，请空闲后升级`,
      `1处${noun}已满级，无需升级`,
    ]);
  });

  test('drops stored work that could never end', async () => {
    const facility = await start();
    prepareBatch(kind);
    facility.startSelectedWork();
    const { slots } = facility;
    // Without a month of completion, this batch would run for good.
    slots[0].completesAtMonth = null;
    // This upgrade has a month of completion, but its target skips level 2. It is dropped without
    // raising the slot.
    Object.assign(grantSlot(slots[1]), {
      status: 'upgrading',
      upgradeTargetLevel: 3,
      upgradeStartedAtMonth: 0,
      upgradeCompletesAtMonth: 9,
    });
    Object.assign(slots[2], { unlocked: true, status: 'building', constructionStartedAtMonth: 0 });
    await reloadGame();
    // The slots are read from the facility again, since the array taken before the reload still
    // holds the broken values.
    expect(facility.slots.map(({ status }) => status)).toEqual(Array(15).fill('idle'));
    expect(facility.slots[0].startedAtMonth).toBeNull();
    expect(facility.description.craft.readLockedOutlook(facility.slots[0])).toBeNull();
    expect(facility.slots[1]).toMatchObject({ level: 1, upgradeTargetLevel: null });
  });
});
