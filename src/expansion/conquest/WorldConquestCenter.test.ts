/*
 * Checks which cells the sect can reach, what a victory changes, and how a gain is recorded and
 * announced. Reach is drawn on small rows of made-up cells, while most other tests start a game
 * and change its world directly before they call the conquest code. One test examines the
 * generated world itself, because reach across water depends on how its waters are numbered.
 */
import { describe, expect, test, vi } from 'vitest';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { currentSave, reloadGame, startGame } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { getHomeCellId, listFreeNeighbors, sendToConquer } from '../../testing/teams';
import { CellNet } from '../../world/cells/CellNet';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { WorldLocalController } from '../../world/controllers/WorldLocalController';
import { listForces } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { ForceSettlementService } from './ForceSettlementService';
import { logLandGain } from './logLandGain';
import { WorldConquestCenter as Center, type ConquestResult } from './WorldConquestCenter';

/**
 * completeVictory reads nothing but the outcome, so the rest of a combat result can be left out.
 */
const VICTORY = { outcome: 'victory' } as TaskCombatResult;

// A row of cells: P is the sect's, ~ is water, and the others are free land, of which R can be reached.
test.each(['PR.', 'P~~~R.', 'PR~~~.', '.R~~P~R~.', 'R~~~P'])('reach along %s', row => {
  // The feature is the number of land cells to the left. Neighbouring water cells thus share one,
  // and land between two waters separates them: in '.R~~P~R~.' the waters get 2, 2, 3 and 4.
  const line = [...row].map((sign, index) => ({
    id: `cell_${index}`,
    index,
    isWater: sign === '~',
    feature: row.slice(0, index).replaceAll('~', '').length,
    owner: sign === 'P' ? PLAYER_OWNER : NO_OWNER,
    neighbors: [index - 1, index + 1],
  })) as unknown as WorldCell[];
  const cells = { getCells: () => line } as unknown as WorldMapCellData;
  // Reachable is tested before water, so a water cell wrongly taken for reachable would appear as
  // R and break the comparison.
  const draw = (isReachable: (cell: WorldCell) => boolean) =>
    line
      .map(cell => (cell.owner === PLAYER_OWNER ? 'P' : isReachable(cell) ? 'R' : cell.isWater ? '~' : '.'))
      .join('');
  // Each row is its own expected result. In 'PR~~~.' the last cell stays out of reach because that
  // water touches R but not P.
  expect(draw(cell => Center.isReachableForPlayerConquest(cells, cell))).toBe(row);
  expect(draw(Center.createReachabilityQuery(cells))).toBe(row);
});

test('each body of water in the world is exactly one feature, as reach across water assumes', async () => {
  await startSectOfTravellers(0);
  const net = CellNet.of(WorldMapCellData.shared!.getCells());
  const bodies = net.splitIntoGroups(net.cells.filter(({ isWater }) => isWater));
  const features = bodies.flatMap(body => [...new Set(body.map(({ feature }) => feature))]);
  // The first number shows that no body has two features, the second that no two bodies share one.
  expect([features.length, new Set(features).size]).toEqual([bodies.length, bodies.length]);
});

describe('a victory', () => {
  test('adds the cell and its people once, and the cell is still ours after a load', async () => {
    const task = sendToConquer(await startSectOfTravellers(1));
    const { world } = currentSave();
    const cells = WorldMapCellData.shared!;
    const { population } = cells.getResourcePreview(cells.getCellById(task.locationId)!);
    const expected = (world.territoryPopulation ?? 0) + population;
    // Emptied so that the check below proves the list is filled from the cells the sect owns: the
    // home cell has to return along with the new one.
    world.playerTerritoryCellIds = [];
    // Counted beforehand, because the victory drives the members out.
    const survivorCount = world.localControllers[task.locationId].members.length;
    expect(Center.completeVictory(task, VICTORY)).toMatchObject({
      expelledSurvivorCount: survivorCount,
      requiresForceSettlement: false,
    });
    // Completing the same task again must be refused; otherwise the cell's people would be added
    // twice.
    expect(Center.completeVictory(task, VICTORY)).toBeNull();
    expect(world.territoryPopulation).toBe(expected);
    expect(world.playerTerritoryCellIds).toEqual([getHomeCellId(), task.locationId]);
    await reloadGame();
    expect(WorldMapCellData.shared!.getCellById(task.locationId)!.owner).toBe(PLAYER_OWNER);
  });

  // Each row describes what happened to the cell while the army was on its way. A month of 0 is a
  // valid date here, so these cases also fail if a defeat or submission is tested for truth
  // instead of for undefined.
  test.each<[what: string, owner: string, controller: Partial<WorldLocalController>, isTaken: boolean]>([
    ['a tide has emptied', NO_OWNER, { defeatedAtMonth: 0, defeatedBy: 'beast_tide', members: [] }, true],
    ['lost its controller otherwise', NO_OWNER, { defeatedAtMonth: 0, defeatedBy: PLAYER_OWNER }, false],
    ['a force has taken meanwhile', listForces()[0].id, {}, false],
    ['has submitted to the sect meanwhile', PLAYER_OWNER, { submittedAtMonth: 0 }, false],
  ])('on a cell that %s', async (_, owner, controller, isTaken) => {
    const members = await startSectOfTravellers(1);
    const [cell] = listFreeNeighbors();
    const task = sendToConquer(members, cell);
    // Changed only after the army has set out, so the task still names the opponent from before.
    WorldMapCellData.shared!.setCellOwner(cell, owner);
    Object.assign(currentSave().world.localControllers[cell.id], controller);
    expect(Center.completeVictory(task, VICTORY) !== null).toBe(isTaken);
    expect(cell.owner).toBe(isTaken ? PLAYER_OWNER : owner);
  });

  // Both cells belong to the same force, so the only difference that matters is whether the force
  // has its headquarters there.
  test("opens a settlement only at a force's headquarters", async () => {
    await startSectOfTravellers(0, { forceRosters: true });
    const cells = WorldMapCellData.shared!;
    const forceId = listForces().find(({ type, level }) => type === 'sect' && level > 3)!.id;
    const seat = cells.getCellById(ForceTerritoryService.getForceHeadquartersLocation(forceId)!.cellId)!;
    const outpost = cells.getCells().find(cell => cell.owner === forceId && cell !== seat)!;
    // The victory passes on what beginSettlement returns, so the mock has to answer true for the
    // headquarters to require a settlement.
    const begin = vi.spyOn(ForceSettlementService, 'beginSettlement').mockReturnValue(true);
    // The outpost falls first, while the force still has its seat.
    const results = [outpost, seat].map(cell => {
      const group = WorldNpcGenerator.getOrCreateForceConquestGroup(cells, cell, forceId, 'attack', [], [])!;
      // Holds just the fields that this path needs, hence the cast. The group's id as target leads
      // to the force as the opponent.
      const task = {
        id: 'attack',
        prototypeId: 'world_conquest_v1',
        locationId: cell.id,
        targetId: group.id,
      };
      return Center.completeVictory(task as ActiveTaskEntry, VICTORY);
    });
    expect(results).toMatchObject([
      { sourceForceId: forceId, capturedHeadquarters: false, requiresForceSettlement: false },
      { sourceForceId: forceId, capturedHeadquarters: true, requiresForceSettlement: true },
    ]);
    // The outpost must not even ask for a settlement.
    expect(begin.mock.calls).toEqual([[forceId, seat.id, 'attack']]);
    // The settlement has a record of its own.
    expect(RecordRepository.list('major', 'force').map(({ text }) => text)).toEqual([
      `本宗战胜${results[0]!.controllerName}，攻占${results[0]!.cellName}`,
    ]);
  });

  // Months count from 0, so 3, 5 and 8 lie in the first year, and 12 and the current 15 in the
  // second. That pairs 甲 with 丙 and 丁 with 戊, each under the later month, while 乙 was won from a
  // force and keeps its own record.
  test('shares its record with the cells that no force held either and that were won in that year', async () => {
    await startGame({ month: 15 });
    const { name: forceName } = listForces()[0];
    // As an older version of the game has left them.
    const gains = [
      [3, '甲', '山贼'],
      [5, '乙', forceName],
      [8, '丙', '狼群'],
      [12, '丁', '山贼'],
    ] as const;
    // Written straight to the log, one record per cell, so that logLandGain meets gains that have
    // not been joined yet.
    for (const [month, ...names] of gains)
      RecordRepository.addMajor('force', 'territory_gained', [...names, 'conquest'], month);
    logLandGain('戊', '散修会', 'negotiation');
    expect(RecordRepository.list('major', 'force').map(({ month, text }) => month + text)).toEqual([
      '4月本年先后将丁、戊等2处无主之地纳入疆域',
      '9月本年先后将甲、丙等2处无主之地纳入疆域',
      `6月本宗战胜${forceName}，攻占乙`,
    ]);
  });

  const ore = { id: 'iron_ore', name: '铁矿', quantity: 3 };

  // Null stands for no message at all: a negotiated gain and a captured headquarters stay silent
  // here even though the cell yields ore.
  test.each<[toast: string | null, result: Partial<ConquestResult>]>([
    ['已占领青石坡，每月获得：铁矿×3', { monthlyResources: [ore] }],
    ['已占领青石坡，此地无草药或矿石月产', { monthlyResources: [] }],
    [null, { monthlyResources: [ore], acquisitionMode: 'negotiation' }],
    [null, { monthlyResources: [ore], requiresForceSettlement: true }],
  ])('is announced with what the cell brings in: %s', async (toast, result) => {
    await startGame();
    const show = vi.spyOn(ToastCenter, 'show');
    // An ordinary conquest, of which each row overrides only what it is about.
    const conquest = { cellName: '青石坡', acquisitionMode: 'conquest', requiresForceSettlement: false };
    Center.publishCommittedConquest({ ...conquest, ...result } as ConquestResult);
    // Compares only the text and the emphasis; the topic that is passed along is left out.
    expect(show.mock.calls.map(([text, isEmphasised]) => [text, isEmphasised])).toEqual(
      toast ? [[toast, true]] : [],
    );
  });
});
