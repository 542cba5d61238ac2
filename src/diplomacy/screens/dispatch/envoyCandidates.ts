/*
 * Lists who can be shown as an envoy, ranked by effective `waiwu`, and puts the reason why someone
 * cannot go into a form short enough for a member row.
 */
import { compareNames } from '../../../base/collation';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import type { DispatchRefusal } from '../../../tasks/dispatch/availability';
import type { BusyMarks } from '../../../tasks/screens/dispatch/busyMarks';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { shorten } from '../../../ui';

const LONGEST_REASON = 6;

const BUSY_MARKS: BusyMarks = { task: '执行任务中', out: '外出中', injured: '受伤静养' };

/**
 * Codes with a fixed mark use it; the reason of any other code is cut to `LONGEST_REASON`.
 */
export function formatUnavailableReason({ code, reason }: DispatchRefusal): string {
  return BUSY_MARKS[code] ?? shorten(reason, LONGEST_REASON);
}

export const getWaiwu = (member: DiscipleRecord) => getEffectiveDiscipleSkill(member, 'waiwu');

/** Every living member, also the busy ones; the best diplomat first. */
export function listEnvoyCandidates(): DiscipleRecord[] {
  // Equal skill falls back to the name, which keeps the order predictable.
  return TaskDispatchService.listMembersForDispatch().sort(
    (a, b) => getWaiwu(b) - getWaiwu(a) || compareNames(a.name, b.name),
  );
}
