import { GameTimeService } from '../../core/time/GameTimeService';
import { NO_CULTIVATION_PILL } from '../clearedFields';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { getDiscipleSurname, MAX_NAME_LENGTH, normalizeName } from '../generation/DiscipleNames';
import { isFallen } from '../membership';
import { OfficeMarkers } from '../offices/OfficeMarkers';
import { reconcileRevivedOffice } from '../offices/OfficeReconciliation';
import { clampDiscipleAttributes } from '../stats/DiscipleAttributeRules';
import { GongfaAssignment } from '../techniques/GongfaAssignment';
import { CurrentRoster } from './CurrentRoster';
import { MemberChanges } from './MemberChanges';

/** Joining, renaming, death and revival: the changes that must also update the roster's lists. */
export class MemberLifecycle {
  /** The caller adds the recruit entry in the same step, so that the next rebuild gives the member the same place. */
  static addRecruitedMember(member: DiscipleRecord): void {
    const roster = CurrentRoster.get();
    clampDiscipleAttributes(member);
    if (!member.currentGongfaId) GongfaAssignment.reconcile(member);
    roster.append(member);
    roster.admit(member);
    MemberLifecycle.notifyMembershipChanged(member);
    MemberChanges.notifyLoadoutEligibilityChanged([member.id]);
    MemberChanges.notifyChanged();
  }

  static renameMember(id: string, newName: string | null | undefined): DiscipleRecord | null {
    const member = DiscipleRepository.getById(id);
    const name = normalizeName(newName);
    const length = [...name].length;
    if (!member || isFallen(member) || length < 1 || length > MAX_NAME_LENGTH) return null;
    const roster = CurrentRoster.get();
    if (name === member.name || roster.isNameTaken(name)) return null;
    roster.releaseName(member.name);
    member.name = name;
    roster.reserveName(name);
    member.surname = getDiscipleSurname(name);
    MemberChanges.notifyChanged();
    return member;
  }

  static toggleStarred(id: string): DiscipleRecord | null {
    const member = DiscipleRepository.getById(id);
    if (!member) return null;
    member.starred = !member.starred;
    MemberChanges.notifyChanged();
    MemberChanges.starredChanged.notify(member);
    return member;
  }

  /** Identity, peak and position stay, so that a revival can give the office back. */
  static markFallen(id: string, reason = '寿元耗尽'): DiscipleRecord | null {
    const member = DiscipleRepository.getById(id);
    if (!member || isFallen(member)) return null;
    GongfaAssignment.cancelSwitch(member);
    Object.assign(member, {
      status: 'fallen',
      fallenAtMonth: GameTimeService.totalMonths,
      fallenAge: member.age,
      fallenReason: reason,
      currentTask: null,
      starred: false,
      injuredUntilMonth: null,
      injuryStartedAtMonth: null,
      injuryRecoveryMonths: null,
      currentHp: 0,
      ...NO_CULTIVATION_PILL,
      cultivationSpeedPercent: 0,
    } satisfies Partial<DiscipleRecord>);
    if (member.identity === 'sect_master') OfficeMarkers.clearSectMaster(member);
    if (member.identity === 'peak_master') OfficeMarkers.clearPeakMaster(member.peak, member);
    MemberLifecycle.archive(member);
    MemberChanges.notifyChanged();
    MemberChanges.fallen.notify(member);
    return member;
  }

  /** Restores a member's place in the roster after the revival itself has been applied. */
  static notifyMemberRevived(id: string): void {
    const member = DiscipleRepository.getById(id);
    if (!member || isFallen(member)) return;
    reconcileRevivedOffice(member);
    MemberLifecycle.archive(member);
    MemberChanges.notifyLoadoutEligibilityChanged([id]);
    MemberChanges.notifyChanged();
  }

  /** Does the bookkeeping for a departure. The caller sets the member's own fields first. */
  static archiveDeparted(member: DiscipleRecord): void {
    CurrentRoster.get().releaseName(member.name);
    MemberLifecycle.archive(member);
    MemberChanges.notifyChanged();
  }

  /** Updates the lists and the save before notifying, so that listeners never see a partial change. */
  private static archive(member: DiscipleRecord): void {
    const roster = CurrentRoster.get();
    roster.changedArchived.add(member);
    roster.syncMembership(member);
    MemberLifecycle.notifyMembershipChanged(member);
  }

  private static notifyMembershipChanged(member: DiscipleRecord): void {
    const rosterIndex = CurrentRoster.get().getStableIndex(member);
    if (rosterIndex !== null) MemberChanges.membershipChanged.notify({ member, rosterIndex });
  }
}
