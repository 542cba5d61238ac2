/*
 * Keeps stopped members in the save's sect, keyed by roster index; resuming deletes the entry, so
 * a missing one means working.
 */
import { getCurrentSave } from '../core/save/currentSave';

export const AUTONOMY_PAUSED_REASON = '该成员已停止工作，等待玩家恢复自主';

/** Whether the player has stopped the member's work. */
export function isMemberAutonomyPaused(rosterIndex: number | null): boolean {
  return rosterIndex !== null && getCurrentSave()?.sect.memberAutonomyPaused?.[rosterIndex] === true;
}

export function setMemberAutonomyPaused(rosterIndex: number, isPaused: boolean): void {
  const sect = getCurrentSave()?.sect;
  // Without a current save, the write is silently dropped.
  if (!sect) return;
  if (isPaused) sect.memberAutonomyPaused = { ...sect.memberAutonomyPaused, [rosterIndex]: true };
  else delete sect.memberAutonomyPaused?.[rosterIndex];
}
