import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { isOwnCell } from '../../world/cells/cellLookup';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import type { BoardTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import type { BoardLand } from './BoardLand';
import { OPENING_AID_REQUEST_TASK_ID } from './openingAid';
import { hasProhibitedReward } from './rewardPlans';
import { isForceWillingToPublish } from './TaskSourceResolver';

/** Increment to replace the offers in stored games. A new record is one behind, which fills its first board. */
export const OBJECTIVE_GENERATION_VERSION = 27;

export const RETIRED_TEST_SCENARIO_ID = 'nearby_qi_team_v1';
const DEFAULT_CAPACITY = 4;

/** The opening aid request takes no slot and is never withdrawn. */
const isRoutine = ({ id }: BoardTaskEntry) => id !== OPENING_AID_REQUEST_TASK_ID;

export function getTaskBoardCapacity(): number {
  return BuildingRepository.getLevelConfig('renwutang')?.taskSlots ?? DEFAULT_CAPACITY;
}

/** Removes the oldest offers until `freeSlots` more would fit. */
export function trimBoardToCapacity(freeSlots = 0): void {
  const offers = TaskRepository.listBoard().filter(isRoutine);
  const oldest = offers.slice(0, Math.max(0, offers.length + freeSlots - getTaskBoardCapacity()));
  TaskRepository.removeBoardEntries(offer => oldest.includes(offer));
}

function hasLostPublisher({ world, cells, headquarters }: BoardLand, offer: BoardTaskEntry): boolean {
  const { sourceType, publisherSourceId } = offer;
  const force = getForceDefinition(publisherSourceId);
  if (force)
    return world.forceRuntimeById[force.id]?.status === 'defeated' || !isForceWillingToPublish(force);
  const cell = cells.getCellById(publisherSourceId);
  if (!cell) return false;
  return cell === headquarters || isOwnCell(cell) !== (sourceType === 'player_territory_settlement');
}

/** An escort is exempt, because its enemies wait at the end of the route and not where it starts. */
function hasLostEnemies(
  { world, cells }: BoardLand,
  { prototypeId, targetId, locationId }: BoardTaskEntry,
): boolean {
  const prototype = getSectTaskPrototype(prototypeId);
  if (!prototype || !['combat', 'search', 'guard'].includes(prototype.contentType)) return false;
  const groupId =
    prototype.contentType === 'combat' ? targetId : world.taskObjectives?.[targetId]?.threatGroupId;
  const group = world.wildNpcGroups?.[groupId ?? ''];
  return (
    !cells.getCellById(locationId) || group?.cellId !== locationId || group.taskGrade !== prototype.grade
  );
}

export function removeExpiredAndInvalidBoardEntries(land: BoardLand): void {
  TaskRepository.removeBoardEntries(
    offer =>
      isRoutine(offer) &&
      (offer.expiresAtMonth <= GameTimeService.totalMonths ||
        hasProhibitedReward(offer) ||
        hasLostPublisher(land, offer) ||
        hasLostEnemies(land, offer)),
  );
}

function isObsolete({ prototypeId, targetId, testScenarioId }: BoardTaskEntry): boolean {
  const isGuard = getSectTaskPrototype(prototypeId)?.contentType === 'guard';
  if (isGuard && getCurrentSave()?.world.taskObjectives?.[targetId]?.kind !== 'guard') return true;
  return testScenarioId === RETIRED_TEST_SCENARIO_ID;
}

/** Removes the offers that earlier versions of the game made, and asks for a refill in their place. */
export function removeObsoleteBoardEntries(): void {
  const isOutdated = TaskRepository.getObjectiveGenerationVersion() < OBJECTIVE_GENERATION_VERSION;
  if (isOutdated) TaskRepository.setObjectiveGenerationVersion(OBJECTIVE_GENERATION_VERSION);
  const removed = TaskRepository.removeBoardEntries(offer => isOutdated || isObsolete(offer));
  if (isOutdated || removed > 0) TaskRepository.invalidateRefreshYear();
}
