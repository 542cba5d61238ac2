import { getCurrentSave } from '../../core/save/currentSave';
import { finishSteps, type Steps } from '../../core/time/steps';
import { listDeployments } from '../../expansion/conquest/ForceDefenseDeployment';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isCombatReady, isFit } from '../../members/membership';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { getTripKind } from '../../members/whereabouts';
import { isStandingGarrison } from '../../tasks/kinds/garrisons';
import { TaskRepository } from '../../tasks/TaskRepository';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { NpcWarRecord } from '../NpcWarRecord';
import type { WarStrength } from './WarRules';

/** The members who can fight for one party right now. */
export interface WarSide extends WarStrength {
  readonly memberIds: string[];
  /** The strongest member. */
  readonly leaderId: string;
}

/** Members on these commissions count as available. */
export function isAvailable(member: DiscipleRecord, taskIds: readonly string[] = []): boolean {
  return isCombatReady(member) && (!member.currentTask || taskIds.includes(member.currentTask));
}

/** Whether a force can send the member to a cave or to a defence. Only a secret realm's party keeps a fit member away. */
export function canBeCalledUp(member: DiscipleRecord): boolean {
  return isFit(member) && getTripKind(member) !== 'secretRealm';
}

/** One step for each member, since combat power is costly. Null when nobody is available. */
export function* createSideSteps(
  members: readonly DiscipleRecord[],
  taskIds?: readonly string[],
): Steps<WarSide | null> {
  const side = { memberIds: [] as string[], leaderId: '', power: 0, maxMemberPower: 0 };
  for (const member of members) {
    yield;
    if (!isAvailable(member, taskIds)) continue;
    const power = Math.max(1, calculateDiscipleCombatPower(member));
    side.memberIds.push(member.id);
    side.power += power;
    if (power <= side.maxMemberPower) continue;
    side.maxMemberPower = power;
    side.leaderId = member.id;
  }
  return side.memberIds.length > 0 ? side : null;
}

export function createSide(members: readonly DiscipleRecord[], taskIds?: readonly string[]): WarSide | null {
  return finishSteps(createSideSteps(members, taskIds));
}

export function restrictTo(members: readonly DiscipleRecord[], ids: readonly string[]): DiscipleRecord[] {
  const wanted = new Set(ids);
  return members.filter(({ id }) => wanted.has(id));
}

export function listForceMembers(forceId: string): DiscipleRecord[] {
  return ForceKnowledgeService.getForceMembers(forceId).map(({ disciple }) => disciple);
}

/** The force's members, except those who were sent against one of the player's conquests. */
export function listUndeployedMembers(forceId: string): DiscipleRecord[] {
  const deployments = listDeployments();
  const deployed = new Set(deployments.flatMap(entry => (entry.forceId === forceId ? entry.memberIds : [])));
  return listForceMembers(forceId).filter(({ id }) => !deployed.has(id));
}

/**
 * Decides who meets an invasion of one of the sect's cells at this moment: everybody who is free, except members stationed
 * at a branch sect on another cell, and the garrisons that stand on the cell. A team that was sent against the invasion
 * (`assignDefense`) is one of these garrisons.
 */
export function* createPlayerSideSteps(cellId: string | null): Steps<WarSide | null> {
  const garrisonIds = TaskRepository.getActiveRuntimeView()
    .filter(task => task.locationId === cellId && isStandingGarrison(task))
    .map(({ id }) => id);
  const isElsewhere = ({ id }: DiscipleRecord) => {
    const rosterIndex = DiscipleRepository.getRosterIndex(id);
    const branch = WorldTerritoryBuildingService.getBranchForMemberRosterIndex(rosterIndex);
    return branch && cellId && branch.cellId !== cellId;
  };
  const members = DiscipleRepository.listLiving().filter(
    member => member.currentTask || !isElsewhere(member),
  );
  return yield* createSideSteps(members, garrisonIds);
}

export function createPlayerSide(cellId: string): WarSide | null {
  return finishSteps(createPlayerSideSteps(cellId));
}

/** Empty once the cell's local controller is defeated. */
export function listControllerMembers(cellId: string): DiscipleRecord[] {
  return WorldNpcGenerator.getExistingLocalController(cellId)?.members.map(({ disciple }) => disciple) ?? [];
}

/** The members who set out with the army. */
export function listArmyMembers(war: NpcWarRecord): DiscipleRecord[] {
  return restrictTo(listForceMembers(war.attackerForceId), war.attackerMemberIds);
}

/** Everybody who belongs to the party that an army attacks, whether or not the war lists them. Not for the sect. */
export function listDefendingParty(war: NpcWarRecord): DiscipleRecord[] {
  return war.defenderForceId
    ? listForceMembers(war.defenderForceId)
    : listControllerMembers(war.localControllerCellId ?? '');
}

export function findArmyLeader(war: NpcWarRecord, side: 'attacker' | 'defender'): DiscipleRecord | null {
  const findMember = (forceId: string, memberId: string) =>
    ForceKnowledgeService.getForceMembers(forceId).find(({ disciple }) => disciple.id === memberId)?.disciple;
  const { defenderForceId, defenderLeaderId, localControllerCellId = '' } = war;
  if (side === 'attacker') return findMember(war.attackerForceId, war.attackerLeaderId) ?? null;
  if (war.targetKind === 'player') return DiscipleRepository.getById(defenderLeaderId);
  if (defenderForceId) return findMember(defenderForceId, defenderLeaderId) ?? null;
  const members = getCurrentSave()?.world.localControllers[localControllerCellId]?.members;
  return members?.find(({ id, disciple }) => [id, disciple.id].includes(defenderLeaderId))?.disciple ?? null;
}
