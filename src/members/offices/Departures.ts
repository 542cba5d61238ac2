/*
 * Takes members out of the sect for good, by expulsion or defection. Each route has its own
 * conditions, and both end in the same step, which marks the record and then hands it to the
 * repository's archive. Refusals come back as null; for an expulsion, getExpelBlockReason supplies
 * the text to show.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import { NO_CULTIVATION_PILL, NO_PENDING_GONGFA } from '../clearedFields';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { isDeparted, isFallen, isUnoccupied } from '../membership';
import { canAssignRegularDiscipleIdentity } from './SectOffices';

/** Changes only the member's own record; the roster's lists are the caller's task. */
export function markDeparted(member: DiscipleRecord, month: number, location = '已离宗'): void {
  // Set for defectors as well as for the expelled.
  member.expelledAtMonth = month;
  member.currentTask = null;
  member.starred = false;
  Object.assign(member, NO_PENDING_GONGFA, NO_CULTIVATION_PILL);
  member.cultivationSpeedPercent = 0;
  // The fallen keep their status, so a dead member doesn't turn idle by being removed.
  if (!isFallen(member)) member.status = 'idle';
  member.location = location;
}

/** Permanent departures from the sect. Methods return null when refused. */
export class Departures {
  static getExpelBlockReason(memberId: string): string | null {
    DiscipleRepository.ensureInitialized();
    const member = DiscipleRepository.findByIdIncludingArchived(memberId);
    if (!member || isDeparted(member)) return '未找到该宗门成员';
    // Comes before the checks on office and tasks, so these never hold back the removal of a
    // fallen member.
    if (isFallen(member)) return null;
    if (member.identity === 'sect_master') return '宗主不可逐出，请先在主殿完成传位';
    if (!canAssignRegularDiscipleIdentity(member)) return '该成员仍有宗门职司，请先撤职';
    if (member.currentTask || member.status === 'out') return '该成员正在外出，请等待返宗';
    return isUnoccupied(member) ? null : '该成员正在参与宗门安排，请先结束当前安排';
  }

  static expel(memberId: string): DiscipleRecord | null {
    if (Departures.getExpelBlockReason(memberId) !== null) return null;
    // Can't be missing, because the check above has just found the same id.
    const member = DiscipleRepository.findByIdIncludingArchived(memberId)!;
    return Departures.leave(member, GameTimeService.totalMonths);
  }

  /** Holding an office doesn't prevent defection; the caller must remove the member from it first. */
  static defect(memberId: string, forceName: string, month: number): DiscipleRecord | null {
    const member = DiscipleRepository.getById(memberId);
    if (!member || member.identity === 'sect_master' || member.currentTask || !isUnoccupied(member))
      return null;
    // The month is made a whole number of at least 0: 12.7 becomes 12 and -3 becomes 0.
    return Departures.leave(member, Math.max(0, Math.floor(month)), `已叛逃至${forceName}`);
  }

  /**
   * An omitted location reaches markDeparted as undefined and so takes its default. Marking comes
   * first, so the archive receives a record that already shows the departure.
   */
  private static leave(member: DiscipleRecord, month: number, location?: string): DiscipleRecord {
    markDeparted(member, month, location);
    DiscipleRepository.archiveDeparted(member);
    return member;
  }
}
