import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { isReached } from '../../../core/time/timePoints';
import { updateTeamLocation } from '../../../tasks/dispatch/locations';
import { advanceTasks } from '../../../tasks/dispatch/upkeep';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { type CaveIncident, type CaveNpcExpedition, FADING_MONTHS } from '../CaveIncident';
import { listCaves } from '../caveRecords';

export function grantPlayerReward(cave: CaveIncident): void {
  if (cave.rewardGranted) return;
  cave.rewardGranted = true;
  ScriptureRepository.addCopies([{ id: cave.rewardScriptureId, quantity: 1 }]);
}

function getExpeditionStatus(cave: CaveIncident, expedition: CaveNpcExpedition): CaveNpcExpedition['status'] {
  if (cave.status === 'resolved')
    return isReached(expedition.returnArrivalAtMonth!) ? 'returned' : 'returning';
  if (!isReached(expedition.arrivalAtMonth)) return 'travelling';
  return cave.status === 'protected' ? 'waiting' : 'exploring';
}

/** Brings the NPC parties up to the present and to the cave's phase. */
export function advanceExpeditions(cave: CaveIncident): void {
  const now = GameTimeService.getExactMonth();
  for (const expedition of cave.npcExpeditions) {
    if (expedition.status === 'returned') continue;
    if (cave.status === 'resolved') {
      const months = Math.max(0, expedition.arrivalAtMonth - expedition.startedAtMonth);
      expedition.returnStartedAtMonth ??= now;
      expedition.returnArrivalAtMonth ??= expedition.returnStartedAtMonth + months;
    }
    expedition.status = getExpeditionStatus(cave, expedition);
  }
}

/** Parties may still be going home when the next cave appears. Once there they are dropped, being most of a record. */
export function bringEarlierPartiesHome(current: CaveIncident): void {
  for (const cave of listCaves()) {
    if (cave === current || cave.npcExpeditions.length === 0) continue;
    advanceExpeditions(cave);
    cave.npcExpeditions = cave.npcExpeditions.filter(({ status }) => status !== 'returned');
  }
}

/** The cave begins to fade and the NPC parties start home. */
export function markResolved(cave: CaveIncident): void {
  cave.status = 'resolved';
  cave.resolvedAtMonth ??= GameTimeService.getExactMonth();
  cave.disappearsAtMonth ??= cave.resolvedAtMonth + FADING_MONTHS;
  advanceExpeditions(cave);
}

/** Changes the sect's commission and tells the commission system, which starts a battle or a journey from it. */
export function changeTask(task: ActiveTaskEntry, fields: Partial<ActiveTaskEntry>): void {
  Object.assign(task, fields);
  updateTeamLocation(task);
  TaskRepository.notifyChanged();
}

export function sendTeamHome(cave: CaveIncident, task: ActiveTaskEntry): void {
  changeTask(task, {
    status: task.returnMonths <= 0 ? 'claimable' : 'returning',
    returnStartedAtMonth: GameTimeService.getExactMonth(),
    targetId: cave.id,
    targetName: cave.name,
  });
  advanceTasks();
}
