/*
 * Checks what a finished exploration leaves in the save, tells its listeners and shows as toasts.
 * The first test explores an outlying cell of a sect and then its headquarters, so the reveal of a
 * whole territory meets a cell that is known already. The second hides the land during the
 * exploration and brings it back, so that `resolvePendingScoutFrontiers` has to do what `complete`
 * put off. Both work on the game with land that is started afresh before each test.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { currentSave, readToasts, startGame } from '../../testing';
import { NO_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listForces } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { WorldExplorationCenter as Center } from './WorldExplorationCenter';

beforeEach(async () => void (await startGame({ land: true })));

test("a sect's headquarters reveals its whole territory, once", () => {
  const force = listForces().find(({ type, level }) => type === 'sect' && level > 3)!;
  const { cellId } = ForceTerritoryService.getForceHeadquartersLocation(force.id)!;
  const territory = Center.getSectHeadquartersExplorationScope(cellId)!.territoryCellIds;
  const outpost = territory.find(id => id !== cellId)!;
  expect(Center.getSectHeadquartersExplorationScope(outpost)).toBeNull();
  Center.complete(outpost);
  const listener = vi.fn();
  onTestFinished(Center.onCellExplored(listener));
  // The repeated call finds nothing left to reveal or scout, so it must neither notify the
  // listener nor show a second toast.
  Center.complete(cellId);
  Center.complete(cellId);

  const { revealedCellIds, scoutedCellIds, knownForceIds } = currentSave().world;
  expect(listener).toHaveBeenCalledOnce();
  expect(listener.mock.calls[0][0].newlyRevealedCellIds).toEqual(territory.filter(id => id !== outpost));
  expect(revealedCellIds.filter(id => territory.includes(id))).toHaveLength(territory.length);
  // A cell is either scouted or revealed: `complete` takes its targets off the scouted list, and
  // scouting passes over revealed cells.
  expect(scoutedCellIds.filter(id => territory.includes(id))).toEqual([]);
  expect(Center.repairRevealedCellFrontiers()).toEqual([]);
  expect(knownForceIds).toContain(force.id);
  expect(readToasts().filter(text => text.includes('总驻地'))).toEqual([
    `探索完成：已查明${force.name}总驻地及其${territory.length}格疆域`,
  ]);
});

test('a cell explored while no land is loaded gets its controller and frontier later', () => {
  const cells = WorldMapCellData.shared!;
  const cell = cells.getCells().find(({ isWater, owner }) => !isWater && owner === NO_OWNER)!;
  // With the getter returning null, `complete` can't look the cell up, so it queues the id and
  // names the cell by its second argument.
  const noLand = vi.spyOn(WorldMapCellData, 'shared', 'get').mockReturnValue(null);
  Center.complete(cell.id, '青石岭');
  noLand.mockRestore();
  const { world } = currentSave();
  expect([world.pendingExplorationScoutOriginIds, world.localControllers[cell.id]]).toEqual([
    [cell.id],
    undefined,
  ]);
  expect(readToasts()).toContain('探索完成：青石岭的资源与当地势力情报已记录');

  expect(Center.resolvePendingScoutFrontiers()).toEqual(
    cell.neighbors.map(index => cells.getCellByIndex(index)!.id),
  );
  expect([world.pendingExplorationScoutOriginIds, world.localControllers[cell.id].cellId]).toEqual([
    [],
    cell.id,
  ]);
});
