/*
 * Looks up the beast tide stored in the current save and lists the beasts of its groups. Each call
 * reads the save afresh, and without a save the lookups give null.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { finishSteps, type Steps } from '../../core/time/steps';
import { normalizeSectLevel } from '../../sect/SectLevelConfig';
import type { WorldNpcGroupMember } from '../../world/groups/WorldNpcGroup';
import { listBeastsSteps } from './tideBeasts';
import type { BeastTideEvent, BeastTideGroup } from './WorldBeastTideState';

export function getActiveTide(): BeastTideEvent | null {
  return getCurrentSave()?.world.beastTide.activeEvent ?? null;
}

/** A group of the current tide. */
export function findTideGroup(groupId: string): BeastTideGroup | null {
  return getActiveTide()?.groups.find(({ id }) => id === groupId) ?? null;
}

export function listGroupBeastsSteps(group: BeastTideGroup): Steps<WorldNpcGroupMember[]> {
  // A group of the active tide uses the sect level stored when that tide was created, so later
  // growth of the sect doesn't alter it. For a group that isn't in the active tide the present
  // level counts.
  const level = findTideGroup(group.id) ? getActiveTide()!.sectLevelSnapshot : getCurrentSave()?.sect.level;
  return listBeastsSteps(group, normalizeSectLevel(level));
}

export function listGroupBeasts(group: BeastTideGroup): WorldNpcGroupMember[] {
  return finishSteps(listGroupBeastsSteps(group));
}
