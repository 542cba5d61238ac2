import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen } from '../../members/membership';
import { rosterIndexOf } from '../../members/whereabouts';
import type { ActiveTaskEntry } from '../TaskEntry';

/** Null when an id names nobody. Repeated ids count once. */
export function findMembers(ids: readonly string[]): DiscipleRecord[] | null {
  const members = [...new Set(ids)].map(DiscipleRepository.getById);
  return members.every(member => member !== null) ? members : null;
}

/** Everybody who set out, leader first. Ids change from load to load, so the roster indices come first. */
export function listOriginalTeam(task: ActiveTaskEntry): DiscipleRecord[] {
  const members = task.discipleRosterIndices?.length
    ? task.discipleRosterIndices.map(DiscipleRepository.getByRosterIndex)
    : task.discipleIds.map(DiscipleRepository.getById);
  return members.filter(member => member !== null);
}

export function hasDeparted(task: ActiveTaskEntry, member: DiscipleRecord): boolean {
  return task.departedRosterIndices?.includes(rosterIndexOf(member)) ?? false;
}

export function isAttached(task: ActiveTaskEntry, member: DiscipleRecord): boolean {
  return member.currentTask === task.id && !isFallen(member);
}

/** The members who are still with the team, leader first. */
export function listAttachedMembers(task: ActiveTaskEntry): DiscipleRecord[] {
  return listOriginalTeam(task).filter(member => isAttached(task, member));
}

export function findAttachedMember(task: ActiveTaskEntry, rosterIndex: number): DiscipleRecord | null {
  const member = DiscipleRepository.getByRosterIndex(rosterIndex);
  return member && isAttached(task, member) ? member : null;
}

/** Whether nobody is left once the result's deaths are applied. */
export function isWipedOut(task: ActiveTaskEntry, result: TaskCombatResult): boolean {
  return listAttachedMembers(task).every(member =>
    result.fallenRosterIndices.includes(rosterIndexOf(member)),
  );
}

/** From now on the member no longer belongs to the team, not even after a load or a revival. */
export function markDeparted(task: ActiveTaskEntry, member: DiscipleRecord): void {
  if (!hasDeparted(task, member)) (task.departedRosterIndices ??= []).push(rosterIndexOf(member));
}
