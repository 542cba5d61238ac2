import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { finishSteps } from '../../core/time/steps';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { getWorldRealmTravelSpeed } from '../../world/terrain/WorldTravelRules';
import { hasHomeDuty } from '../dispatch/hasHomeDuty';
import { TaskDispatchService } from '../TaskDispatchService';
import type { BoardTaskEntry } from '../TaskEntry';
import { describeNeeds, isInStock, type Job, listJobs } from './stewardPass';
import { TeamPlanner } from './TeamPlanner';

/**
 * The first wanted offer of the board that the sect can take up now: its goods are in stock and not locked, or members are
 * free who are equal to it and have no duty at home.
 */
export function findFeasibleOffer(isWanted: (offer: BoardTaskEntry) => boolean): Job | null {
  if (!OpeningMainQuestService.areRoutineCommissionsUnlocked()) return null;
  const delivery = listJobs('item_delivery').find(
    job =>
      isWanted(job.offer) && isInStock(job) && !InventoryRepository.isLocked(job.offer.requiredProductId!),
  );
  if (delivery) return delivery;
  const jobs = listJobs('dispatch').filter(({ offer }) => isWanted(offer));
  if (jobs.length === 0) return null;
  const members = TaskDispatchService.listAvailableMembers()
    .filter(member => !hasHomeDuty(member))
    .map(member => ({
      member,
      power: calculateDiscipleCombatPower(member),
      speed: getWorldRealmTravelSpeed(member.realm),
    }));
  const planner = new TeamPlanner(members, () => true);
  return jobs.find(job => finishSteps(planner.reserveTeam(describeNeeds(job))) !== null) ?? null;
}
