/*
 * Plays through what follows the capture of a force's headquarters: a decision opens, the player
 * chooses vassal or defeat, and land, loot, tasks, marches and diplomacy have to follow. A
 * headquarters captured in the meantime waits in a queue. Several tests reload the game halfway,
 * because the pending decision, the queue and the state of each force are checked against each
 * other when a save is read. The last group covers the tribute of vassals and their release.
 */
import { describe, expect, test, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { WorldNpcWarfareService as Warfare } from '../../diplomacy/WorldNpcWarfareService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { TaskRepository } from '../../tasks/TaskRepository';
import { addCultivator, currentSave, passMonths, reloadGame, startGame } from '../../testing';
import { captureSeat, sendAgainstForce } from '../../testing/tasks/conquests';
import { fightForDays, listFreeNeighbors, unwrap, waitForTask } from '../../testing/teams';
import { getForceSeat, giveCell, listSectIds, sendArmy, startWarGame } from '../../testing/wars';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import { ForceSettlementDecision } from './ForceSettlementDecision';
import { ForceSettlementService as Settlement } from './ForceSettlementService';
import { VassalTributeService } from './VassalTributeService';

const [FIRST, SECOND] = ['kunlun_shengdi', 'taixu_xianmen'];

test('only one captured force awaits a decision, also after a reload', async () => {
  await startGame({ month: 30 });
  const begin = (forceId: string) => Settlement.beginSettlement(forceId, `seat of ${forceId}`, 'task');
  // An unknown force is refused, the first one opens, the same one again is no longer independent,
  // and the second is only queued, which also returns false.
  expect(['nobody', FIRST, FIRST, SECOND].map(begin)).toEqual([false, true, false, false]);
  await reloadGame();
  expect(Settlement.getPendingSettlement()).toEqual({
    forceId: FIRST,
    headquartersCellId: `seat of ${FIRST}`,
    conquestTaskId: 'task',
    capturedAtMonth: 30,
  });
  // The methods can be detached like this because they call each other through the class name and
  // not through "this".
  const { isIndependent, isPending, isVassal, isDefeated } = Settlement;
  expect([isIndependent, isPending, isVassal, isDefeated].map(is => is(FIRST))).toEqual([
    false,
    true,
    false,
    false,
  ]);
  // A queued force gets no runtime entry until its own decision opens, so it still counts as
  // independent.
  expect(isIndependent(SECOND)).toBe(true);
});

const [VICTIM, OTHER] = listSectIds(8, 9);

/**
 * Reads the owners from the loaded land and not from the save, so it works only once a war game
 * has started.
 */
const listOwnedIds = (owner: string) =>
  WorldMapCellData.shared!.getCells()
    .filter(cell => cell.owner === owner)
    .map(({ id }) => id);

describe('a settlement', () => {
  test.each(['vassal', 'defeat'] as const)('as %s hands over the land, for good', async choice => {
    await startWarGame();
    const victors = captureSeat(VICTIM);
    // Has to be read before the decision, which takes these cells away from the force.
    const rest = listOwnedIds(VICTIM);
    const [{ cellId }] = ForceStrongholdService.getForceSecondaryStrongholds(VICTIM);
    expect(ForceSettlementDecision.getPendingPreview()!.transferredCellCount).toBe(rest.length);
    const listener = vi.fn();
    ForceSettlementDecision.onSettled(listener);
    unwrap(ForceSettlementDecision.resolvePending(choice));
    expect(listener).toHaveBeenCalledOnce();
    // The first decision has used up the pending settlement, so a second one finds nothing to
    // settle and is refused.
    expect(ForceSettlementDecision.resolvePending(choice)).toEqual({
      ok: false,
      reason: '征服结算失败，请重新选择',
    });

    const isVassal = choice === 'vassal';
    // Runs once on the live game and once after a reload, so a change that reached only the loaded
    // land or only the save would show up.
    const check = () => {
      const { world } = currentSave();
      // A vassal keeps its headquarters and nothing else, while a defeated force keeps no land at
      // all.
      expect(listOwnedIds(VICTIM)).toEqual(isVassal ? [getForceSeat(VICTIM).id] : []);
      // The save's list of player territory and the owners on the land are two records of the same
      // fact and must agree. Both are sorted because their order doesn't matter.
      expect([...world.playerTerritoryCellIds].sort()).toEqual(listOwnedIds(PLAYER_OWNER).sort());
      expect(world.revealedCellIds).toEqual(expect.arrayContaining([cellId, ...rest]));
      // The cells that changed hands stay revealed but must no longer be listed as scouted.
      expect(world.scoutedCellIds.filter(id => rest.includes(id))).toEqual([]);
      expect(ForceStrongholdService.getForceSecondaryStrongholds(VICTIM)).toEqual([]);
      expect(ForceDiplomacyService.getDiplomacy(VICTIM)).toBe(isVassal ? 'vassal' : 'none');
      // The conquering team goes home from a vassal but stays at work on the headquarters of a
      // defeated force.
      expect(TaskRepository.getActiveById(victors.id)!.status).toBe(isVassal ? 'returning' : 'working');
    };
    check();
    await reloadGame();
    check();
  });

  test('by defeat grants exactly the loot of the preview, and no tribute', async () => {
    await startWarGame();
    captureSeat(VICTIM);
    // The preview must be taken now, since none is available once the decision is made.
    const { defeatLootLingShi, defeatLootItems, defeatLootScriptures } =
      ForceSettlementDecision.getPendingPreview()!;
    // Lists the money first, then the items, then the scriptures. The expected gains below follow
    // the same order, and comparing differences makes the starting stock irrelevant.
    const count = () => [
      EconomyRepository.getLingShi(),
      ...defeatLootItems.map(({ id }) => InventoryRepository.getQuantity(id)),
      ...defeatLootScriptures.map(({ id }) => ScriptureRepository.getQuantity(id)),
    ];
    const before = count();
    ForceSettlementDecision.resolvePending('defeat');
    const quantities = [...defeatLootItems, ...defeatLootScriptures].map(({ quantity }) => quantity);
    expect(count().map((after, index) => after - before[index])).toEqual([defeatLootLingShi, ...quantities]);
    expect(VassalTributeService.getMonthlyTribute()).toBe(0);
    // A defeated force still has a runtime entry, but only the status 'vassal' can be released.
    expect(Settlement.releaseVassal(VICTIM)).toEqual({ ok: false, reason: '该势力已不是本宗附庸' });
  });

  test('breaks off the other attacks on the force, even in the middle of a battle', async () => {
    await startWarGame();
    const [{ cellId }] = ForceStrongholdService.getForceSecondaryStrongholds(VICTIM);
    const attack = sendAgainstForce(
      [addCultivator({ realm: 40 })],
      WorldMapCellData.shared!.getCellById(cellId)!,
    );
    // The other team has to be in its fight before the headquarters falls, so that the decision
    // interrupts a battle and not just a march.
    await fightForDays(attack, 0);
    captureSeat(VICTIM);
    ForceSettlementDecision.resolvePending('defeat');
    const { forceDefenseDeployments, wildNpcGroups = {} } = currentSave().world;
    expect(forceDefenseDeployments).toEqual({});
    // The group of defenders that the battle put on the map must vanish together with the
    // deployments.
    expect(Object.values(wildNpcGroups).filter(group => group.sourceForceId === VICTIM)).toEqual([]);
    expect(TaskRepository.getActiveById(attack.id)!.status).toBe('returning');
    await waitForTask(attack);
  });

  test.each([
    ['vassal', '已归附本宗，原战争取消'],
    ['defeat', '已经覆灭，原战争取消'],
  ] as const)('as %s ends the marches of and against the force, and its warnings', async (choice, end) => {
    await startWarGame();
    // One cell goes to the player, one stays free and one goes to the victim. That gives two
    // marches by the victim, against the player and against free land, and one by another force
    // against the victim.
    const [outpost, free, lost] = listFreeNeighbors();
    giveCell(outpost, PLAYER_OWNER);
    giveCell(lost, VICTIM);
    ForceDiplomacyService.declareWar(VICTIM);
    const wars = [outpost, free].map(cell => sendArmy(VICTIM, cell));
    wars.push(sendArmy(OTHER, lost));
    captureSeat(VICTIM);
    // Makes sure that there is a warning to begin with; otherwise its absence after the decision
    // would prove nothing.
    expect(Warfare.getPendingPlayerThreatNotice()).not.toBeNull();
    unwrap(ForceSettlementDecision.resolvePending(choice));
    const resultSummary = getForceDefinition(VICTIM)!.name + end;
    // All three marches end with the same summary, even the one that the other force had sent.
    for (const war of wars) expect(war).toMatchObject({ status: 'cancelled', resultSummary });
    expect(Warfare.getPendingPlayerThreatNotice()).toBeNull();
    expect(RecordRepository.list('major', 'force').map(({ text }) => text)).toContain(resultSummary);
  });

  test('is followed by that of a headquarters captured meanwhile, also after a reload', async () => {
    await startWarGame();
    captureSeat(VICTIM);
    captureSeat(OTHER);
    await reloadGame();
    // Each call decides whatever is pending at that moment, so the order of the results is the
    // order in which the decisions opened.
    const settleNext = () => unwrap(ForceSettlementDecision.resolvePending('vassal')).forceId;
    expect([settleNext(), settleNext(), Settlement.getPendingSettlement()]).toEqual([VICTIM, OTHER, null]);
    // The queue is removed when it runs out, not left behind as an empty list.
    expect(currentSave().world.queuedForceSettlements).toBeUndefined();
  });

  test('whose headquarters the land does not know makes way for the next one', async () => {
    await startWarGame();
    captureSeat(VICTIM);
    captureSeat(OTHER);
    // Any text passes as a cell id when the save is read, so the mismatch is noticed only when the
    // land is loaded again.
    currentSave().world.pendingForceSettlement!.headquartersCellId = 'nowhere';
    await reloadGame();
    // The dropped force loses its runtime entry as well, and the queued one takes its place
    // without a decision by the player.
    expect([VICTIM, OTHER].map(Settlement.isPending)).toEqual([false, true]);
    expect(Settlement.isIndependent(VICTIM)).toBe(true);
    expect(ForceSettlementDecision.getPendingPreview()!.forceId).toBe(OTHER);
  });
});

describe('a vassal', () => {
  test('pays every month', async () => {
    await startGame();
    // The defeated force carries a tribute on purpose: only vassals count, so the sum is 300 + 450
    // = 750 and not 759.
    Object.assign(currentSave().world.forceRuntimeById, {
      [FIRST]: { status: 'vassal', headquartersCellId: 'a', monthlyTribute: 300 },
      [SECOND]: { status: 'vassal', headquartersCellId: 'b', monthlyTribute: 450 },
      [VICTIM]: { status: 'defeated', headquartersCellId: 'c', monthlyTribute: 9 },
    });
    const pay = vi.spyOn(EconomyRepository, 'addMonthlyLingShi');
    await passMonths(1);
    expect(pay).toHaveBeenCalledWith(750);
    expect(VassalTributeService.getLastMonthlyTribute()).toBe(750);
  });

  // An agreement is kept only if it ends after the current month. The release happens in month 0,
  // so one that ends in month 0 has lapsed and one that ends in month 1 survives.
  test.each([
    [0, 'none'],
    [1, 'trade'],
  ])('that is released with %i months of trade left is in the state %s', async (endsAtMonth, state) => {
    await startWarGame();
    captureSeat(VICTIM);
    ForceSettlementDecision.resolvePending('vassal');
    currentSave().diplomaticAffairs.tradeAgreements.push({ forceId: VICTIM, endsAtMonth } as never);
    expect(unwrap(Settlement.releaseVassal(VICTIM)).preservedTrade).toBe(state === 'trade');
    expect([ForceDiplomacyService.getDiplomacy(VICTIM), ForceRelationService.getPlayerFavor(VICTIM)]).toEqual(
      [state, 40],
    );
    // Releasing deletes the runtime entry, which makes the force independent and ends its tribute
    // at once.
    expect([Settlement.isIndependent(VICTIM), VassalTributeService.getMonthlyTribute()]).toEqual([true, 0]);
  });
});
