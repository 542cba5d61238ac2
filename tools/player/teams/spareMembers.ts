import { isHeldAtCeiling } from '../../../src/growth/cultivation/isHeldAtCeiling';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { SectAdvancementService } from '../../../src/sect/SectAdvancementService';
import { getSectAdvancementRequirement } from '../../../src/sect/SectAdvancementTable';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import type { Random } from '../Move';

/** How often an expedition takes members who should rather grow, so that young sects also conquer land. */
const IMPATIENCE = 0.15;

/** Members cultivate at less than half the speed on the road, so those who can still grow are better off at home. */
const listFullyGrown = () =>
  TaskDispatchService.listAvailableMembers().filter(member => isHeldAtCeiling(member));

/** For whatever brings no prestige. Power takes longest to gather, so nearly everybody stays home until it suffices. */
export function listSpareMembers(random: Random): DiscipleRecord[] {
  const isFree = SectAdvancementService.getSnapshot().meetsCombatPower || random() < IMPATIENCE;
  return isFree ? TaskDispatchService.listAvailableMembers() : listFullyGrown();
}

/** For commissions, on which everybody goes until the sect has the prestige for the next two levels. */
export function listCommissionMembers(): DiscipleRecord[] {
  const { currentLevel, prestige } = SectAdvancementService.getSnapshot();
  const needed = getSectAdvancementRequirement(currentLevel + 2)?.requiredPrestige ?? Infinity;
  return prestige < needed ? TaskDispatchService.listAvailableMembers() : listFullyGrown();
}
