/*
 * Sends teams on commissions and conquests and lets the game run until they get somewhere. An
 * offer is posted on the board, dispatched by its id, and then followed by passing whole months or
 * by playing single frames. Refused dispatches throw with the game's own reason, so a bad setup
 * stops at its cause. The helpers that pick a cell need a loaded save, a shared world map and a
 * sect that already has its headquarters.
 */
import type { ActionResult } from '../base/ActionResult';
import { GameTimeService } from '../core/time/GameTimeService';
import { WorldExplorationCenter } from '../expansion/conquest/WorldExplorationCenter';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { getSectTaskPrototype } from '../tasks/catalog/SectTaskCatalog';
import { TaskDispatchService } from '../tasks/TaskDispatchService';
import type { ActiveTaskEntry, BoardTaskEntry } from '../tasks/TaskEntry';
import { TaskRepository } from '../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../tasks/WorldRealtimeCombatService';
import { NO_OWNER, type WorldCell } from '../world/cells/WorldCell';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { getPlayerHeadquartersCellId } from '../world/WorldState';
import { passMonths, runFrame } from './headless';
import { currentSave } from './saves';

/**
 * Both limits turn a wait that would never end into an error.
 */
const MAX_MONTHS = 200;
const MAX_FRAMES = 2000;
const DAY_SECONDS = 0.25;

export function unwrap<Value>(result: ActionResult<Value>): Value {
  if (!result.ok) throw new Error(result.reason);
  return result.value;
}

export const idsOf = (members: readonly DiscipleRecord[]) => members.map(({ id }) => id);

export const getHomeCellId = () => getPlayerHeadquartersCellId(currentSave().world)!;

/** The cells next to the headquarters that nobody owns. */
export function listFreeNeighbors(): WorldCell[] {
  const cells = WorldMapCellData.shared!;
  // The headquarters is stored by cell id but neighbours are listed by index, hence the two
  // different lookups.
  const neighbors = cells.getCellById(getHomeCellId())!.neighbors.map(index => cells.getCellByIndex(index)!);
  return neighbors.filter(({ isWater, owner }) => !isWater && owner === NO_OWNER);
}

/** Puts an offer for a cell next to the headquarters on the board. */
export function postOffer(prototypeId: string, fields: Partial<BoardTaskEntry> = {}): BoardTaskEntry {
  const { contentType, rewards } = getSectTaskPrototype(prototypeId)!;
  // Takes the first free neighbour. At least one must exist, even when `fields` names another
  // location, because the defaults are built first.
  const [cell] = listFreeNeighbors();
  const offer: BoardTaskEntry = {
    id: `task_test_${TaskRepository.getNextSequence()}`,
    prototypeId,
    sourceType: 'unowned_settlement',
    publisherSourceId: cell.id,
    publisherName: '青石村',
    locationId: cell.id,
    locationName: '青石岭',
    targetId: 'target',
    targetName: '山匪',
    appearsAtMonth: GameTimeService.totalMonths,
    expiresAtMonth: GameTimeService.totalMonths + 12,
    rewardLingShi: rewards.lingShi,
    rewardPrestige: rewards.prestige,
    recommendedPower: 1,
    ...fields,
  };
  // Set after `fields` is merged, so for these three content types it replaces an objective kind
  // given by the caller.
  if (contentType === 'escort' || contentType === 'search' || contentType === 'guard')
    offer.objectiveKind = contentType;
  TaskRepository.addBoardEntry(offer);
  return offer;
}

export function sendOnTask(
  prototypeId: string,
  members: readonly DiscipleRecord[],
  fields?: Partial<BoardTaskEntry>,
): ActiveTaskEntry {
  return unwrap(TaskDispatchService.dispatch(postOffer(prototypeId, fields).id, idsOf(members)));
}

/** Passes months until the commission has the status, or has ended. */
export async function waitForTask(
  { id }: ActiveTaskEntry,
  status?: ActiveTaskEntry['status'],
): Promise<void> {
  for (let months = 0; months < MAX_MONTHS; months++) {
    const task = TaskRepository.getActiveById(id);
    // Checked before a month passes, so a commission already in that status costs no time. One
    // that has ended also returns, so the caller can't take the return as proof of the status.
    if (!task || task.status === status) return;
    await passMonths(1);
  }
  throw new Error(`The commission ${id} doesn't get on.`);
}

/** Reveals a neighbouring cell and sends a team to conquer it. */
export function sendToConquer(
  members: readonly DiscipleRecord[],
  cell = listFreeNeighbors()[0],
): ActiveTaskEntry {
  WorldExplorationCenter.complete(cell.id);
  return unwrap(TaskDispatchService.dispatchWorldConquest(cell.id, idsOf(members)));
}

/** Lets time flow, less than a day a frame while a battle runs, until the condition holds. */
export async function playUntil(isDone: () => unknown): Promise<void> {
  for (let frames = 0; !isDone(); frames++) {
    if (frames === MAX_FRAMES) throw new Error('The condition never came true.');
    // Set again before each frame, so that a pause during the previous frame can't stall the wait.
    GameTimeService.setSpeed(3);
    await runFrame(DAY_SECONDS);
  }
  GameTimeService.setSpeed(0);
}

/** Plays until the team's battle has lasted this many days. */
export function fightForDays({ id }: ActiveTaskEntry, days: number): Promise<void> {
  // One elapsed second of battle counts as a day. The -1 stands for a battle that hasn't begun, so
  // even a wait for 0 days lasts until there is a snapshot.
  return playUntil(() => (WorldRealtimeCombatService.getSnapshotForTask(id)?.elapsedSeconds ?? -1) >= days);
}
