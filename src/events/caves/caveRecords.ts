/*
 * Answers questions about the caves in the current save: which exist, how long their phases last,
 * which NPC parties matter and who opposes the sect. Nothing here changes a record, but the caves
 * and parties returned are the saved objects themselves, so a caller's edits go straight into the
 * save. Without a save the lists are empty and the lookups give null.
 */
import { compareIds } from '../../base/collation';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater } from '../../core/time/timePoints';
import { type ActiveTaskEntry, isTeamCommitted } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { findCellName } from '../../world/cells/cellLookup';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { type CaveIncident, type CaveNpcExpedition, FADING_MONTHS } from './CaveIncident';

/** In stored order. */
export function listCaves(): CaveIncident[] {
  return Object.values(getCurrentSave()?.world.caveIncidents ?? {});
}

export function listNewestCaves(): CaveIncident[] {
  // Sorting in place is harmless, as `listCaves` builds a new array on each call. Caves of the
  // same month are ordered by descending id, which keeps the result independent of stored order.
  return listCaves().sort((a, b) => b.appearedAtMonth - a.appearedAtMonth || compareIds(b.id, a.id));
}

/** Only the newest cave can be unresolved. */
export function getCurrentCave(): CaveIncident | null {
  return listNewestCaves()[0] ?? null;
}

export function findCave(id: string): CaveIncident | null {
  return getCurrentSave()?.world.caveIncidents?.[id] ?? null;
}

export function findOpeningCave(): CaveIncident | null {
  return listCaves().find(({ source }) => source === 'opening_guarantee') ?? null;
}

/** The name of the cave's cell; null until the land has loaded. */
export function findPlaceName({ cellId }: CaveIncident): string | null {
  return findCellName(cellId);
}

export function getRemainingProtectionMonths({ opensAtMonth }: CaveIncident): number {
  // For example, a cave opening at month 12 has 1.75 months left at exact month 10.25, and 0 from
  // month 12 on.
  return Math.max(0, opensAtMonth - GameTimeService.getExactMonth());
}

/**
 * A cave that isn't resolved yet reports the full fading time, which `getMapMarkerOpacity` turns
 * into a fully opaque marker.
 */
export function getRemainingDisappearMonths(cave: CaveIncident): number {
  if (cave.status !== 'resolved') return FADING_MONTHS;
  const now = GameTimeService.getExactMonth();
  // Each default builds on the one before. A resolved record without either month counts as
  // resolved right now, so it still has the full time.
  const { resolvedAtMonth = now, disappearsAtMonth = resolvedAtMonth + FADING_MONTHS } = cave;
  return Math.max(0, disappearsAtMonth - now);
}

export function getMapMarkerOpacity(cave: CaveIncident): number {
  // Halfway through the fading this gives 127.5, rounded to 128. The cap holds if a stored end
  // lies further off than `FADING_MONTHS`.
  return Math.min(255, Math.round((255 * getRemainingDisappearMonths(cave)) / FADING_MONTHS));
}

/** The parties that reach the cave before its protection ends. Only they explore it. */
export function listArrivedExpeditions({ npcExpeditions, opensAtMonth }: CaveIncident): CaveNpcExpedition[] {
  return npcExpeditions.filter(({ arrivalAtMonth }) => isNotLater(arrivalAtMonth, opensAtMonth));
}

/** The members of a force who are with a party that isn't home yet. */
export function listAbsentMemberIds(forceId: string): string[] {
  // Relies on the stored status, which `advanceExpeditions` keeps current; a party counts as
  // absent until that has run after its return.
  return listCaves()
    .flatMap(({ npcExpeditions }) => npcExpeditions)
    .filter(expedition => expedition.forceId === forceId && expedition.status !== 'returned')
    .flatMap(({ memberIds }) => memberIds);
}

export function findStrongestExpedition(cave: CaveIncident): CaveNpcExpedition | null {
  // The filter has already made a copy, so the cave's own party order is untouched. Among equal
  // powers the party listed first wins.
  return listArrivedExpeditions(cave).sort((a, b) => b.power - a.power)[0] ?? null;
}

export function findOpponent({ npcExpeditions, encounter }: CaveIncident): CaveNpcExpedition | null {
  return npcExpeditions.find(({ forceId }) => forceId === encounter?.opponentForceId) ?? null;
}

export function getOpponentName({ encounter }: CaveIncident, fallback: string): string {
  return getForceDefinition(encounter?.opponentForceId)?.name ?? fallback;
}

export function isContestPending({ encounter }: CaveIncident): boolean {
  return encounter?.state === 'pending';
}

/** The sect's commission for the cave, unless it has ended or its team has turned back. */
export function findCommittedTask(cave: CaveIncident): ActiveTaskEntry | null {
  const task = TaskRepository.getActiveById(cave.playerTaskId);
  return task && isTeamCommitted(task) ? task : null;
}
