/*
 * Plays whole expeditions through the dispatch and order services, from departure to homecoming:
 * exploration, formation plates, envoys, caravans, talks about land and branch sects. A typical
 * test founds a sect of travellers, dispatches a task, lets game time run with `waitForTask` or
 * `passMonths`, and then looks at the save, the member records, the toasts or the recorded calls.
 * With a status, `waitForTask` stops midway, so that a test can step in with a recall, a death or
 * a war; without one it goes on to the end of the task. Rolls are overwritten after dispatch where
 * the outcome matters.
 */
import { describe, expect, test, vi } from 'vitest';
import { succeed } from '../../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ARRAY_PLATE_CATALOG } from '../../catalogs/recipes/ArrayPlateCatalog';
import { FUPU_CATALOG } from '../../catalogs/recipes/FupuCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { DiplomaticAffairService } from '../../events/trade/DiplomaticAffairService';
import { MerchantSpotTradeService } from '../../events/trade/MerchantSpotTradeService';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import type { TerritoryBuildingRecord } from '../../expansion/territory/TerritoryBuildingRecord';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { currentSave, passMonths, readToasts } from '../../testing';
import { sendOnJourney, startSectOfTravellers } from '../../testing/journeys';
import {
  fightForDays,
  getHomeCellId,
  idsOf,
  listFreeNeighbors,
  postOffer,
  sendOnTask,
  sendToConquer,
  unwrap,
  waitForTask,
} from '../../testing/teams';
import { foundBranch, holdCell } from '../../testing/territory';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { listForces } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import type { DispatchResult } from '../dispatch/departure';
import { TaskDispatchService as Dispatch } from '../TaskDispatchService';
import { TaskRepository } from '../TaskRepository';
import { WorldRealtimeCombatService as Orders } from '../WorldRealtimeCombatService';

/**
 * Brings a neighbouring cell into the one state in which it can be explored: scouted but not
 * revealed. A revealed cell is refused as already explored, and one missing from `scoutedCellIds`
 * is refused as unscouted.
 */
function scoutNeighbor(): string {
  const { id } = listFreeNeighbors()[0];
  const { world } = currentSave();
  world.revealedCellIds = world.revealedCellIds.filter(other => other !== id);
  world.scoutedCellIds.push(id);
  return id;
}

/**
 * Ranks the forces by the months that this envoy needs to reach their headquarters, which keeps
 * the simulated trips short. A force without a headquarters or without a travel estimate would
 * make it throw.
 */
function findNearestForceId(envoy: DiscipleRecord): string {
  const getMonths = (id: string) =>
    Dispatch.estimateRoundTripMonths(ForceTerritoryService.getForceHeadquartersLocation(id)!.cellId, [envoy])!
      .outboundMonths;
  // `map` makes a new array, so sorting it leaves the catalogue's own order alone.
  return listForces()
    .map(({ id }) => id)
    .sort((a, b) => getMonths(a) - getMonths(b))[0];
}

test('an explorer spends the strongest talisman on arrival, and the cell is revealed', async () => {
  const [explorer, other] = await startSectOfTravellers(2);
  const cellId = scoutNeighbor();
  // These keep the order of the catalogue, and the test takes the last one for the strongest.
  const talismans = FUPU_CATALOG.filter(({ effect }) => effect.kind === 'explore').map(
    ({ productId }) => productId,
  );
  // The strongest talisman sits in the second slot, behind a weaker one, so simply taking the
  // first filled slot would fail this test.
  explorer.equippedTalismanProductIds = [talismans[0], talismans.at(-1)!, null, null, null];
  const task = unwrap(Dispatch.dispatchWorldExploration(cellId, explorer.id));
  // With this talisman the exploration needs no time on the spot, so the team turns back as soon
  // as it arrives.
  expect(task.workMonths).toBe(0);
  // The first explorer is still on the way, which is enough to close the cell to a second one.
  expect(Dispatch.dispatchWorldExploration(cellId, other.id)).toEqual({
    ok: false,
    reason: '已有弟子正在探索该地块',
  });
  await waitForTask(task, 'returning');
  // Just the talisman that was used is gone. The weaker one stays in its slot, and the slots don't
  // move up.
  expect(explorer.equippedTalismanProductIds.slice(0, 2)).toEqual([talismans[0], null]);
  expect(currentSave().world.revealedCellIds).toContain(cellId);
  // Revealing the cell must also take it off the scouted list, or it would stand in both states at
  // once.
  expect(currentSave().world.scoutedCellIds).not.toContain(cellId);
  await waitForTask(task);
  expect(readToasts()).toContain(`探索弟子已返宗：${task.title}`);
});

describe('a fixed formation plate', () => {
  const { productId } = ARRAY_PLATE_CATALOG.find(({ formationClass }) => formationClass === 'fixed')!;

  // Each row holds a way to end the task and the number of plates that the sect should still own
  // afterwards. A recall and a new order bring the plate back, while a bearer who dies during the
  // deployment takes it along.
  test.each<[ending: string, end: (taskId: string, deployer: DiscipleRecord) => unknown, stored: number]>([
    ['a recall', taskId => unwrap(Orders.recallTask(taskId)), 1],
    ['a new order', taskId => unwrap(Orders.redirectTask(taskId, 'explore', scoutNeighbor())), 1],
    ["its bearer's death", (_, { id }) => DiscipleRepository.markFallen(id), 0],
  ])('has no holder after %s', async (_, end, stored) => {
    const [deployer] = await startSectOfTravellers(1);
    deployer.skills.zhenfa = 200;
    const { instanceId } = ArrayPlateInstanceRepository.create(productId)!;
    const task = unwrap(Dispatch.dispatchWorldFixedFormation(getHomeCellId(), instanceId, deployer.id));
    // The plate is bound to the task at dispatch, before any deploying is done, so a second task
    // can't be given the same one.
    expect(ArrayPlateInstanceRepository.get(instanceId)!.assignmentId).toBe(task.id);
    end(task.id, deployer);
    await waitForTask(task);
    // The plates are found by template and not by instance id, so a duplicate made on the way back
    // would be noticed too.
    const plates = ArrayPlateInstanceRepository.listAll().filter(
      ({ templateId }) => templateId === productId,
    );
    // `Array(1).fill(null)` is `[null]` and `Array(0).fill(null)` is `[]`, so one comparison
    // checks both how many plates there are and that none of them is still assigned.
    expect(plates.map(({ assignmentId }) => assignmentId)).toEqual(Array(stored).fill(null));
  });

  // The counterpart of the death in the table above: once the team has been recalled, the plate is
  // no longer lost with its bearer.
  test('comes home from a recall even if its bearer dies on the way', async () => {
    const [deployer] = await startSectOfTravellers(1);
    deployer.skills.zhenfa = 200;
    const { instanceId } = ArrayPlateInstanceRepository.create(productId)!;
    // The plate goes to a cell outside the headquarters, so that the recall has a way home on
    // which the bearer can die.
    const cell = holdCell(listFreeNeighbors()[0]);
    const task = unwrap(Dispatch.dispatchWorldFixedFormation(cell.id, instanceId, deployer.id));
    await waitForTask(task, 'working');
    // If the recall were finished at once, the death below would come too late to test anything.
    expect(unwrap(Orders.recallTask(task.id)).returnedImmediately).toBe(false);
    DiscipleRepository.markFallen(deployer.id);
    await waitForTask(task);
    // A missing plate gives `undefined`, which isn't `null`, so this fails both when the plate is
    // lost and when it is still assigned.
    expect(ArrayPlateInstanceRepository.get(instanceId)?.assignmentKind).toBeNull();
  });
});

describe('envoys', () => {
  test('a gift raises the favour up to its cap and starts the cooldown', async () => {
    const [envoy] = await startSectOfTravellers(1);
    const forceId = findNearestForceId(envoy);
    // At 79 a plain visit has nothing left to give, while a gift can still add one point, as the
    // gain of 1 below shows.
    ForceRelationService.setPlayerFavor(forceId, 79);
    expect(Dispatch.getWorldDiplomacyUnavailableReason(forceId, 'visit')).toBe(
      '普通拜访最多只能将关系提升至交好',
    );
    const task = unwrap(Dispatch.dispatchWorldDiplomacy(forceId, envoy.id, 'gift', { giftTier: 'large' }));
    // The sect starts with 1e8 spirit stones, and the gift has already been taken from them at
    // dispatch, long before the meeting.
    expect(EconomyRepository.getLingShi()).toBe(1e8 - task.diplomacyGiftLingShi!);
    // An envoy keeps to its itinerary and can't be given a new order, even to garrison the home
    // cell.
    expect(Orders.redirectTask(task.id, 'garrison', getHomeCellId()).ok).toBe(false);
    await waitForTask(task, 'returning');
    expect(task).toMatchObject({ diplomacySucceeded: true, diplomacyAppliedRelationGain: 1 });
    await waitForTask(task);
    // The cooldown of 120 months runs from the meeting and not from the homecoming, so the way
    // back has already used up part of it: after a return of 3 months, 117 are left.
    const months = 120 - task.returnMonths;
    expect(Dispatch.getDiplomaticVisitCooldownRemainingMonths(forceId)).toBe(months);
  });

  // The chance is set to 60. A roll of 0 lies below it and succeeds, while a roll of 60 just
  // fails, so the roll must be strictly less than the chance.
  test.each([
    [0, 1, '十年贸易协约正式生效'],
    [60, 0, '对方婉拒了本次长期采购提议'],
  ])('trade talks with the roll %i against 60 open %i agreements', async (roll, agreements, toast) => {
    const [envoy] = await startSectOfTravellers(1);
    const forceId = findNearestForceId(envoy);
    const amounts = { quantityMin: 1, quantityMax: 9, intervalMonths: 12, unitPrice: 5 };
    const proposal = { productKind: 'pill', itemId: 'pill', itemName: '回春丹', ...amounts } as const;
    // The trade service is replaced by fixed answers, so the test depends on the course of the
    // task and not on which goods a force happens to offer.
    vi.spyOn(DiplomaticAffairService, 'getPlayerTradeNegotiationUnavailableReason').mockReturnValue(null);
    vi.spyOn(DiplomaticAffairService, 'listPlayerTradeProposals').mockReturnValue([proposal]);
    vi.spyOn(DiplomaticAffairService, 'getPlayerTradeNegotiationChance').mockReturnValue(60);
    const open = vi
      .spyOn(DiplomaticAffairService, 'establishPlayerTradeAgreement')
      .mockReturnValue(succeed());
    const task = unwrap(Dispatch.dispatchWorldDiplomacy(forceId, envoy.id, 'trade', { proposal }));
    // The roll is stored on the task at dispatch and read at the meeting, so it can still be
    // replaced here while the envoy travels.
    task.diplomacyTradeSuccessRoll = roll;
    await waitForTask(task);
    // For a failed roll the expected list is empty, so this also proves that no agreement was
    // opened.
    expect(open.mock.calls).toEqual(Array(agreements).fill([forceId, proposal, task.id]));
    expect(readToasts().join()).toContain(toast);
    // This holds in both rows: talks that fail start the cooldown just as successful ones do.
    expect(Dispatch.getWorldDiplomacyUnavailableReason(forceId, 'trade')).toContain('贸易协商尚在冷却');
  });

  test('a gift comes back when war breaks out before the meeting', async () => {
    const [envoy] = await startSectOfTravellers(1);
    const forceId = findNearestForceId(envoy);
    const task = unwrap(Dispatch.dispatchWorldDiplomacy(forceId, envoy.id, 'gift', { giftTier: 'small' }));
    // The war begins after the gift has been paid for and before it can be handed over.
    currentSave().world.forceDiplomacyById[forceId] = 'war';
    // The spy has no replacement, so the real method still runs and the money does come back.
    const refund = vi.spyOn(EconomyRepository, 'addLingShi');
    await waitForTask(task);
    expect(refund).toHaveBeenCalledWith(task.diplomacyGiftLingShi);
    expect(readToasts()).toContain('外交使者已返宗：本次会面未能完成，未交付的礼金已退回宗门账册');
  });

  // Of delivery and rollback exactly one must happen, and once. Both would give the sect its goods
  // and its money back, and neither would leave the reserved order hanging.
  test.each([
    ['comes home', 1, 0],
    ['is recalled', 0, 1],
  ])("a caravan's order is closed once when it %s", async (ending, deliveries, rollbacks) => {
    const [envoy] = await startSectOfTravellers(1);
    const lines = [{ itemId: 'ore', itemName: '铁矿', quantity: 2, unitPrice: 5 }];
    const order = { direction: 'buy', lines, total: 10, restockYear: 0 } as const;
    vi.spyOn(MerchantSpotTradeService, 'getMarketUnavailableReason').mockReturnValue(null);
    // The stub hands back this same order, so the later calls can be checked against it.
    vi.spyOn(MerchantSpotTradeService, 'reserveOrder').mockReturnValue(succeed(order));
    const deliver = vi.spyOn(MerchantSpotTradeService, 'deliverCompletedOrder').mockReturnValue();
    const rollBack = vi.spyOn(MerchantSpotTradeService, 'rollbackReservedOrder').mockReturnValue();
    const forceId = findNearestForceId(envoy);
    const task = unwrap(
      Dispatch.dispatchWorldDiplomacy(forceId, envoy.id, 'spot_trade', { spotTrade: order }),
    );
    // The recall follows the departure directly, so the caravan can't have traded yet and its
    // reservation has to be undone.
    if (ending === 'is recalled') unwrap(Orders.recallTask(task.id));
    await waitForTask(task);
    // Comparing the whole list of calls catches a second settlement as well as a missing one.
    expect(deliver.mock.calls).toEqual(Array(deliveries).fill([order]));
    expect(rollBack.mock.calls).toEqual(Array(rollbacks).fill([forceId, order]));
  });

  const ORE = { itemId: 'iron_ore', quantity: 1 };
  // `send` starts the expedition, and `goods` is the text that the last toast gains when the task
  // brings something home. It is empty for the explorer and the envoy, who carry no goods.
  test.each<[who: string, send: (memberId: string, forceId: string) => DispatchResult, goods: string]>([
    ['an explorer', id => Dispatch.dispatchWorldExploration(scoutNeighbor(), id), ''],
    ['an envoy', (id, forceId) => Dispatch.dispatchWorldDiplomacy(forceId, id, 'visit'), ''],
    [
      'a buyer',
      id => {
        // A purchase needs a market, so the buyer goes to a merchant force and ignores the nearest
        // force that the test passes in.
        const { id: forceId } = listForces().find(({ type }) => type === 'merchant')!;
        const spotTrade = { direction: 'buy', lines: [ORE] } as const;
        return Dispatch.dispatchWorldDiplomacy(forceId, id, 'spot_trade', { spotTrade });
      },
      '，交易所得已送抵宗门',
    ],
  ])('%s who dies on the way home has succeeded all the same', async (_, send, goods) => {
    const [member] = await startSectOfTravellers(1);
    const task = unwrap(send(member.id, findNearestForceId(member)));
    await waitForTask(task, 'returning');
    // The stock is counted just before the death, so the difference at the end is due to the death
    // alone.
    const ore = InventoryRepository.getQuantity(ORE.itemId);
    const outcomes: boolean[] = [];
    // The listener is attached right before the death and removed right after it, so it hears what
    // `markFallen` sets off directly and no earlier completion.
    const stop = TaskRepository.onTaskCompleted((_, succeeded) => outcomes.push(succeeded));
    DiscipleRepository.markFallen(member.id);
    stop();
    // The work was done before the way back began, so the task ends once, and as a success.
    expect(outcomes).toEqual([true]);
    expect(readToasts().at(-1)).toBe(`任务完成：${task.title}，队伍陨落于归途${goods}`);
    // The ordered piece of ore arrives although its buyer doesn't, and the other rows leave the
    // stock unchanged.
    expect(InventoryRepository.getQuantity(ORE.itemId) - ore).toBe(goods ? 1 : 0);
  });

  test('who only threatened a controller have no spirit stones to bring back', async () => {
    const [envoy] = await startSectOfTravellers(1);
    const [cell] = listFreeNeighbors();
    // Talks are refused for an unexplored cell, so it has to be revealed before the dispatch.
    WorldExplorationCenter.complete(cell.id);
    // Setting the kind makes the test independent of which controller the world has generated for
    // this cell.
    currentSave().world.localControllers[cell.id].kind = 'rogue_cultivators';
    const task = unwrap(Dispatch.dispatchWorldLocalNegotiation(cell.id, envoy.id, 'intimidate'));
    // 99 is the highest possible roll and stands for the worst outcome of the talks.
    task.localNegotiationSuccessRoll = 99;
    await waitForTask(task);
    // The pattern is tied to the end of the text, so a sentence about returned spirit stones after
    // it would fail the test.
    expect(readToasts().find(text => text.includes('三年内不再接洽'))).toMatch(/接洽$/);
  });

  // A roll of 0 wins the cell, and 99 leaves it without an owner. The last column is the reason
  // why further talks are refused afterwards.
  test.each([
    [0, PLAYER_OWNER, '该地块已经属于本宗'],
    [99, 'none', '对方拒绝再次接洽'],
  ])('a negotiation with the roll %i leaves the cell to %s', async (roll, owner, reason) => {
    const [envoy] = await startSectOfTravellers(1);
    const [cell] = listFreeNeighbors();
    WorldExplorationCenter.complete(cell.id);
    currentSave().world.localControllers[cell.id].kind = 'rogue_cultivators';
    const task = unwrap(Dispatch.dispatchWorldLocalNegotiation(cell.id, envoy.id, 'purchase'));
    task.localNegotiationSuccessRoll = roll;
    const refund = vi.spyOn(EconomyRepository, 'addLingShi');
    await waitForTask(task);
    expect(cell.owner).toBe(owner);
    // Spirit stones may also come in from elsewhere during the months of waiting, so this looks
    // for the exact amount of the offer among the arguments. It must be there when the talks
    // failed and missing when the cell was bought.
    expect(refund.mock.calls.flat().includes(task.localNegotiationOfferLingShi!)).toBe(
      owner !== PLAYER_OWNER,
    );
    expect(Dispatch.getWorldLocalNegotiationUnavailableReason(cell.id)).toContain(reason);
  });
});

describe('branch sects', () => {
  // Takes the last free neighbour, while other helpers here take the first, so the two don't
  // collide as long as more than one is free. `Object.assign` names the building record itself and
  // returns it, not a copy.
  function addBranch(members: readonly DiscipleRecord[]): TerritoryBuildingRecord {
    return Object.assign(foundBranch(listFreeNeighbors().at(-1)!, members), { branchName: '东山分舵' });
  }

  // Dispatches a guard task whose way back ends at the branch and not at the headquarters. The
  // three fields belong together, since a team without one of them isn't counted as the branch's
  // own when it is redirected.
  function sendFromBranch({ id, cellId }: TerritoryBuildingRecord, member: DiscipleRecord) {
    const branch = { branchSectBuildingId: id, returnCellId: cellId, returnName: '东山分舵' };
    return unwrap(Dispatch.dispatch(postOffer('general_guard_common').id, [member.id], { branch }));
  }

  test('a garrison joins the branch on its cell, and a team recalled from afar rejoins it', async () => {
    const [member] = await startSectOfTravellers(1);
    const branch = addBranch([]);
    // The branch was founded without members. The garrison ends on arrival and its member now
    // belongs to the branch.
    await waitForTask(unwrap(Dispatch.dispatchWorldGarrison(branch.cellId, [member.id])));
    expect(Dispatch.getDispatchUnavailableReason(member)).toBe('身处东山分舵');
    const task = sendFromBranch(branch, member);
    await waitForTask(task, 'working');
    // From the place of work the way back takes time, so the member must be led to the right home
    // and can't simply be put there.
    expect(unwrap(Orders.recallTask(task.id)).returnedImmediately).toBe(false);
    await waitForTask(task);
    expect(member).toMatchObject({ currentTask: null, location: '东山分舵' });
    expect(readToasts()).toContain('召回完成：守护田庄矿场队伍已返回东山分舵，本次任务无报酬');
  });

  test("a member who leaves a branch's team goes back to the branch, and from there to the headquarters", async () => {
    const members = await startSectOfTravellers(2);
    const [leaver, other] = members;
    const { id, cellId } = addBranch(members);
    const branch = { branchSectBuildingId: id, returnCellId: cellId, returnName: '东山分舵' };
    const task = unwrap(Dispatch.dispatch(postOffer('general_guard_common').id, idsOf(members), { branch }));
    await waitForTask(task, 'working');
    // `returnMonths` can be a fraction. A way of 2.3 months is rounded up to 3, and one more month
    // makes sure that the arrival has been handled.
    await passMonths(Math.ceil(unwrap(Orders.recallTaskMember(task.id, leaver.id)).returnMonths) + 1);
    expect(leaver).toMatchObject({ currentTask: null, location: '东山分舵' });
    const summary = unwrap(Dispatch.recallBranchMembers(id, [other.id, leaver.id]));
    // The other member is still guarding, so one is sent to the headquarters and one is skipped,
    // and the call succeeds all the same.
    expect(summary).toMatchObject({ recalledCount: 1, skippedCount: 1, reason: '部分成员正在执行分舵行动' });
    await passMonths(summary.longestReturnMonths + 1);
    expect(leaver).toMatchObject({ currentTask: null, location: '宗门驻地' });
  });

  test('closing a branch breaks off its battle, and leaves alone a team that one of its members has left', async () => {
    const [fighter, leaver, other] = await startSectOfTravellers(3, { forceRosters: true });
    const unrelated = sendOnTask('general_guard_immortal', [leaver, other]);
    // The leaver quits this team before joining the branch, so the two share nothing but a former
    // member.
    unwrap(Orders.recallTaskMember(unrelated.id, leaver.id));
    const conquest = sendToConquer([fighter]);
    const { id } = addBranch([fighter, leaver]);
    await fightForDays(conquest, 0);
    unwrap(Dispatch.destroyBranch(id));
    // The battle ends as a retreat, and the fighter heads for the headquarters because the branch
    // is gone.
    expect([conquest.combatResult?.outcome, fighter.location]).toEqual(['retreat', '返回总驻地']);
    // The other team must not be recalled on account of somebody who has left it, and with the
    // battle over the clock counts in months again.
    expect([unrelated.recalledAtMonth, GameTimeService.timeUnit]).toEqual([undefined, 'month']);
  });

  test('a branch is dismantled while a member is on a journey, which leads to the headquarters', async () => {
    const [traveller, lost] = await startSectOfTravellers(2);
    const branch = addBranch([traveller, lost]);
    const { journey } = sendOnJourney(traveller);
    // The id belongs to no task, so nobody could tell where this member is, and the dismantling is
    // refused before anything changes.
    lost.currentTask = 'gone';
    expect(Dispatch.dismantleBranch(branch.id)).toMatchObject({
      reason: `${lost.name}的任务状态异常，暂时无法安全拆除分舵`,
    });
    lost.currentTask = null;
    // One member walks home. The traveller isn't counted, because the journey goes on and brings
    // him back by itself.
    expect(unwrap(Dispatch.dismantleBranch(branch.id)).returningMemberCount).toBe(1);
    expect(traveller.currentTask).toBe(journey.id);
    // The length of the journey isn't known here, so time passes in steps of 6 months until it
    // ends.
    while (traveller.currentTask) await passMonths(6);
    expect(traveller.location).toBe('宗门');
  });

  test('a branch that is moving can be destroyed but not dismantled, and everybody gets home', async () => {
    const members = await startSectOfTravellers(2);
    const branch = addBranch(members);
    // One member is out on a task and the other stays behind, so both ways of getting home are
    // covered.
    sendFromBranch(branch, members[0]);
    // The move would be finished 9 months from now, so the branch is still moving when the orders
    // below are given.
    const months = { startedAtMonth: 0, completesAtMonth: GameTimeService.totalMonths + 9 };
    branch.relocation = { targetCellId: 'x', targetName: '西山', targetAura: 0, ...months };
    expect(Dispatch.recallBranchMembers(branch.id, idsOf(members)).ok).toBe(false);
    expect(Dispatch.dismantleBranch(branch.id)).toEqual({
      ok: false,
      reason: '分舵正在迁移，请抵达新址后再拆除',
    });
    const { returningMemberCount, longestReturnMonths } = unwrap(Dispatch.destroyBranch(branch.id));
    // Both members are counted, also the one on a task, and the building has gone from the save at
    // once, before anybody is home.
    expect([returningMemberCount, currentSave().world.territoryBuildings]).toEqual([2, {}]);
    await passMonths(longestReturnMonths + 1);
    expect(members.map(({ location }) => location)).toEqual(['宗门驻地', '宗门驻地']);
    // Nothing may be left behind, neither a running task nor a separate retreat, or a member could
    // stay bound to it.
    expect([TaskRepository.listActive(), TaskRepository.listDetachedRetreats()]).toEqual([[], []]);
  });
});
