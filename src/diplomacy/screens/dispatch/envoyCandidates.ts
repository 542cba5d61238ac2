import { compareNames } from '../../../base/collation';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { type BusyMarks, findBusyMark } from '../../../tasks/screens/dispatch/busyMarks';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { shorten } from '../../../ui';

const LONGEST_REASON = 6;

const BUSY_MARKS: BusyMarks = [
  [/^正在执行/, '执行任务中'],
  [/^正在外出/, '外出中'],
  [/^受伤静养/, '受伤静养'],
];

export function formatUnavailableReason(reason: string): string {
  return findBusyMark(reason, BUSY_MARKS) ?? shorten(reason, LONGEST_REASON);
}

export const getWaiwu = (member: DiscipleRecord) => getEffectiveDiscipleSkill(member, 'waiwu');

/** Every living member, also the busy ones; the best diplomat first. */
export function listEnvoyCandidates(): DiscipleRecord[] {
  return TaskDispatchService.listMembersForDispatch().sort(
    (a, b) => getWaiwu(b) - getWaiwu(a) || compareNames(a.name, b.name),
  );
}
