/*
 * Plays the ways in which land changes hands and checks that the save, the territory income and
 * the announcement agree with the map afterwards. Each event sets up its own situation in a fresh
 * war game and returns the owners it expects. The shared test listens before the event is played,
 * compares the derived figures with ones worked out anew from the map, and finally reloads the
 * game to see that ownership survives.
 */
import { expect, onTestFinished, test } from 'vitest';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { currentSave, passMonths, reloadGame } from '../../testing';
import { sendHerd } from '../../testing/events/beastTides';
import { captureSeat } from '../../testing/tasks/conquests';
import { getHomeCellId, listFreeNeighbors, sendToConquer, unwrap } from '../../testing/teams';
import { holdCell } from '../../testing/territory';
import { getForceSeat, listSectIds, sendArmy, startWarGame } from '../../testing/wars';
import { NO_OWNER, PLAYER_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceSettlementDecision } from '../conquest/ForceSettlementDecision';
import { WorldConquestCenter } from '../conquest/WorldConquestCenter';
import { PlayerHeadquartersService } from './PlayerHeadquartersService';
import { territoryChanged } from './transferCells';

const [FORCE, ENEMY] = listSectIds(8, 9);

/**
 * Fetched anew on each call, so that the checks after a reload don't read a map object held from
 * before it.
 */
const land = () => WorldMapCellData.shared!;
const listOwners = () =>
  land()
    .getCells()
    .map(({ owner }) => owner);
const listOwnCells = () =>
  land()
    .getCells()
    .filter(({ owner }) => owner === PLAYER_OWNER);
/**
 * Leaves out the seat of the force, which the events treat separately from its other cells.
 */
const listOutskirts = () =>
  land()
    .getCells()
    .filter(cell => cell.owner === FORCE && cell !== getForceSeat(FORCE));

/** Each event returns cells with the owners that they have afterwards. */
const EVENTS: Readonly<Record<string, () => Promise<Record<string, string>>>> = {
  'is taken': async () => {
    const [cell] = listFreeNeighbors();
    const task = sendToConquer(DiscipleRepository.listLiving().slice(-3), cell);
    // The victory is handed in directly, without a fight, and carries no more than its outcome.
    WorldConquestCenter.completeVictory(task, { outcome: 'victory' } as TaskCombatResult);
    return { [cell.id]: PLAYER_OWNER };
  },
  'is ceded by a vassal': async () => {
    // Picked while the force still owns the cell, because the list is filtered by owner and the
    // settlement gives this cell to the player.
    const [cell] = listOutskirts();
    captureSeat(FORCE);
    unwrap(ForceSettlementDecision.resolvePending('vassal'));
    // The captured seat is expected back with its force, so becoming a vassal costs it outlying
    // land but not its home.
    return { [cell.id]: PLAYER_OWNER, [getForceSeat(FORCE).id]: FORCE };
  },
  'is captured in war': async () => {
    const [cell] = listFreeNeighbors();
    ForceDiplomacyService.declareWar(ENEMY);
    sendArmy(ENEMY, holdCell(cell));
    await passMonths(2);
    return { [cell.id]: ENEMY };
  },
  'is overrun by beasts': async () => {
    // The cell starts out as a force's land, and is expected to end without an owner, not to
    // return to that force.
    const [cell] = listOutskirts();
    sendHerd([holdCell(cell)]);
    await passMonths(7);
    return { [cell.id]: NO_OWNER };
  },
  'gets a new headquarters': async () => {
    const [cell] = listFreeNeighbors();
    // Read before the move, since the same call gives the new cell afterwards.
    const oldId = getHomeCellId();
    unwrap(PlayerHeadquartersService.startRelocation(land(), holdCell(cell).id));
    await passMonths(8);
    // Both cells are expected to belong to the player, so ownership alone wouldn't show that the
    // move was completed.
    expect(getHomeCellId()).toBe(cell.id);
    return { [oldId]: PLAYER_OWNER, [cell.id]: PLAYER_OWNER };
  },
};

test.each(Object.entries(EVENTS))('when land %s, the save and the income follow', async (_, play) => {
  await startWarGame();
  let announced: string[] = [];
  // The function returned by `add` becomes the cleanup, so a listener doesn't carry over into the
  // next case.
  onTestFinished(
    territoryChanged.add(() => {
      // Reads the map at the moment of the announcement. Had the owners changed only after it,
      // this list would differ from the one taken at the end. A later announcement replaces an
      // earlier one.
      announced = listOwnCells().map(({ id }) => id);
    }),
  );
  const expected = await play();
  for (const [id, owner] of Object.entries(expected)) expect(land().getCellById(id)!.owner).toBe(owner);

  const { world } = currentSave();
  const own = listOwnCells();
  const ownIds = own.map(({ id }) => id);
  expect(announced).toEqual(ownIds);
  const income = ResourceProductionService.collectTerritoryMonthlyResourceIncome(land(), ownIds);
  // The order of the stored ids doesn't matter here, and the spread keeps the sort from
  // rearranging the save itself.
  expect([...world.playerTerritoryCellIds].sort()).toEqual([...ownIds].sort());
  expect(world.territoryPopulation).toBe(
    own.reduce((sum, cell) => sum + land().getResourcePreview(cell).population, 0),
  );
  expect(world.territoryMonthlyResourceIncome).toEqual(
    Object.fromEntries(income.map(({ id, quantity }) => [id, quantity])),
  );
  // Compares the owners of all cells, not just the player's, so a loss or mix-up among other
  // forces would show as well.
  const owners = listOwners();
  await reloadGame();
  expect(listOwners()).toEqual(owners);
});
