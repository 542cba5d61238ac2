import { compareNames } from '../../../base/collation';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../../members/stats/DiscipleEffectiveStats';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';

const LONGEST_REASON = 6;

const SHORT_REASONS = [
  { start: '正在执行', short: '执行任务中' },
  { start: '正在外出', short: '外出中' },
  { start: '受伤静养', short: '受伤静养' },
];

export function formatUnavailableReason(reason: string): string {
  const known = SHORT_REASONS.find(({ start }) => reason.startsWith(start));
  return (
    known?.short ?? (reason.length > LONGEST_REASON ? `${reason.slice(0, LONGEST_REASON - 1)}…` : reason)
  );
}

export const getWaiwu = (member: DiscipleRecord) => getEffectiveDiscipleSkill(member, 'waiwu');

/** Every living member, also the busy ones; the best diplomat first. */
export function listEnvoyCandidates(): DiscipleRecord[] {
  return TaskDispatchService.listMembersForDispatch().sort(
    (a, b) => getWaiwu(b) - getWaiwu(a) || compareNames(a.name, b.name),
  );
}
