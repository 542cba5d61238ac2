/*
 * Carries the outcome of a battle back into the saved world: it injures the beaten and copies the
 * fighters' records to the roster or local controller they came from. A conquest group holds its
 * own member list, which may have separate records after a load, so changes must be written to the
 * home side as well. Beaten fighters are taken out of the group when marked, and a later sync
 * therefore leaves their injured home records alone.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { WorldLocalController } from '../controllers/WorldLocalController';
import type { WorldState } from '../WorldState';
import type { WorldNpcGroup, WorldNpcGroupMember } from './WorldNpcGroup';

const getWorld = (): WorldState | undefined => getCurrentSave()?.world;

export function applyExistingInjuryState(record: DiscipleRecord, recoveryMonths: number): void {
  const now = GameTimeService.totalMonths;
  // Whole months, at least one: 2.9 becomes 2, while 0, negative numbers and NaN become 1.
  const months = Math.max(1, Math.floor(recoveryMonths) || 0);
  record.currentHp = 0;
  record.status = 'injured';
  record.currentTask = null;
  record.injuryStartedAtMonth = now;
  record.injuryRecoveryMonths = months;
  // Counted from now, so in month 40 a recovery of 3 ends in month 43. A new injury replaces the
  // old dates instead of adding to them.
  record.injuredUntilMonth = now + months;
}

/** Returns false if the member is already gone. */
function injure(record: DiscipleRecord | undefined, recoveryMonths: number): boolean {
  // The fallen must not return to being merely injured.
  if (!record || record.status === 'fallen') return false;
  applyExistingInjuryState(record, recoveryMonths);
  return true;
}

const isMember = (id: string) => (member: WorldNpcGroupMember) =>
  member.id === id || member.disciple.id === id;

function findStandingController(cellId: string | undefined): WorldLocalController | null {
  // A defeated controller is treated like a missing one, so nothing is written to it.
  const controller = cellId ? getWorld()?.localControllers?.[cellId] : undefined;
  return controller && controller.defeatedAtMonth === undefined ? controller : null;
}

export function markForceMemberInjured(forceId: string, recordId: string, recoveryMonths: number): boolean {
  const world = getWorld();
  const member = world?.forceRosters?.[forceId]?.find(({ disciple }) => disciple.id === recordId);
  // The record is injured first, and the force's list of injured is touched only if that worked.
  if (!world || !injure(member?.disciple, recoveryMonths)) return false;
  const injured = ((world.injuredForceMemberIdsByForce ??= {})[forceId] ??= []);
  // A member injured again is listed just once.
  if (!injured.includes(recordId)) injured.push(recordId);
  return true;
}

/** Accepts the id of either the member or its record. */
export function markLocalControllerMemberInjured(
  cellId: string,
  memberId: string,
  recoveryMonths: number,
): boolean {
  const member = findStandingController(cellId)?.members.find(isMember(memberId));
  return injure(member?.disciple, recoveryMonths);
}

/**
 * Changes the group's own array; returns null, with the array untouched, if nobody matches.
 */
function removeMember(group: WorldNpcGroup, memberId: string): WorldNpcGroupMember | null {
  const index = group.members.findIndex(isMember(memberId));
  return index < 0 ? null : group.members.splice(index, 1)[0];
}

/** Removes the defeated fighter from the group. Returns whether the injury was recorded in its home roster. */
export function markConquestMemberInjured(
  groupId: string,
  memberId: string,
  recoveryMonths: number,
): boolean {
  const world = getWorld();
  const group = world?.wildNpcGroups?.[groupId];
  if (!group) return false;
  if (group.sourceForceId) {
    // Checked before the removal, so a group whose force has no roster keeps its fighter.
    if (!world?.forceRosters?.[group.sourceForceId]) return false;
    // From here on the fighter has left the group, even if the result is false because the roster
    // lacks the record or the member has fallen.
    const fighter = removeMember(group, memberId);
    return (
      fighter !== null && markForceMemberInjured(group.sourceForceId, fighter.disciple.id, recoveryMonths)
    );
  }
  const controller = findStandingController(group.sourceLocalControllerCellId);
  const fighter = controller && removeMember(group, memberId);
  if (!fighter) return false;
  // After a load the two lists may hold separate records, so match by member id.
  const original = controller.members.find(member => member.id === fighter.id) ?? fighter;
  // Looks the member up again in the controller, so the injury lands on the controller's record
  // and not just on the group's copy.
  return markLocalControllerMemberInjured(controller.cellId, original.disciple.id, recoveryMonths);
}

/** Writes the fighters' records back to the force's roster after a battle. */
export function syncForceConquestGroupToRoster(groupId: string): void {
  const world = getWorld();
  const group = world?.wildNpcGroups?.[groupId];
  const roster = world?.forceRosters?.[group?.sourceForceId ?? ''];
  if (!group || !roster) return;
  // Matched by record id. Roster members who didn't fight keep their record, and those who did
  // share the group's record object from now on.
  const records = new Map(group.members.map(({ disciple }) => [disciple.id, disciple]));
  for (const member of roster) member.disciple = records.get(member.disciple.id) ?? member.disciple;
}

/** Writes the fighters' state back to the local controller after a battle. */
export function syncConquestGroupToLocalController(groupId: string): void {
  const group = getWorld()?.wildNpcGroups?.[groupId];
  // A source force takes precedence, and the controller is then left alone.
  if (group?.sourceForceId) {
    syncForceConquestGroupToRoster(groupId);
    return;
  }
  const controller = findStandingController(group?.sourceLocalControllerCellId);
  if (!group || !controller) return;
  const fighters = new Map(group.members.map(member => [member.id, member]));
  // Keeps the controller's order and its members who aren't in the group. The copy is shallow: the
  // member object is new, but its `disciple` record is shared with the group.
  controller.members = controller.members.map(member => {
    const fighter = fighters.get(member.id);
    return fighter ? { ...fighter } : member;
  });
}
