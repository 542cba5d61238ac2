import { compareIds } from '../../base/collation';
import { toWholeNumber } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater } from '../../core/time/timePoints';
import { WorldNpcWarfareService as Wars } from '../../diplomacy/WorldNpcWarfareService';
import { listForceMembers, restrictTo } from '../../diplomacy/wars/sides';
import { isEngaged } from '../../diplomacy/wars/warRecords';
import { WorldBeastTideService as Tides } from '../../events/beast_tides/WorldBeastTideService';
import type { BeastTideGroup } from '../../events/beast_tides/WorldBeastTideState';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isFit } from '../../members/membership';
import type { RoundTrip } from '../../tasks/dispatch/travel';
import { isActiveGarrison } from '../../tasks/kinds/garrisons';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { type ActiveTaskEntry, getSiteArrivalMonth, isTeamCommitted } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { isSafeFight, measureGroup, type Strength } from './strength';
import type { AutonomousActionRound } from './WorldAutonomousRules';

/** A group of beasts or an invading army that nobody has been sent against. */
export interface Threat {
  readonly kind: 'beast_tide' | 'sect_invasion';
  /** The id of the group or the war. */
  readonly id: string;
  readonly cell: WorldCell;
  /** When the beasts move on or the army arrives. */
  readonly deadlineAtMonth: number;
  /** Costly for a large army, so it is called only when a defender is in range. */
  measure(): Strength;
}

export interface AutonomousDefenseTarget extends Threat {
  readonly enemy: Strength;
}

const isUnopposed = (group: BeastTideGroup | null) => group?.status === 'marching' && !group.engagedTaskId;

function measureEnemy(power: number, members: readonly DiscipleRecord[]): Strength {
  return { total: toWholeNumber(power, 1), strongest: measureGroup(members).strongest };
}

function listBeastGroups(cells: WorldMapCellData): Threat[] {
  const tide = Tides.getActiveEvent();
  return (tide?.status === 'active' ? tide.groups.filter(isUnopposed) : []).flatMap(group => {
    const cell = cells.getCellById(group.currentCellId);
    if (!cell) return [];
    const measure = () => measureEnemy(group.combatPower, Tides.getGroupMembers(group));
    return { kind: 'beast_tide', id: group.id, cell, measure, deadlineAtMonth: group.nextMoveAtMonth };
  });
}

function listInvasions(cells: WorldMapCellData): Threat[] {
  return Wars.listActiveWars().flatMap(war => {
    const cell = cells.getCellById(war.targetCellId);
    if (!cell || war.targetKind !== 'player' || war.status !== 'marching') return [];
    if (Wars.hasAssignedPlayerBranchDefense(war.id)) return [];
    const measure = () =>
      measureEnemy(
        war.attackerPower,
        restrictTo(listForceMembers(war.attackerForceId), war.attackerMemberIds),
      );
    return { kind: 'sect_invasion', id: war.id, cell, measure, deadlineAtMonth: war.arrivalAtMonth };
  });
}

/** The threats on the whole map, the most urgent first. */
export function listDefenseTargets(cells: WorldMapCellData): Threat[] {
  return [...listBeastGroups(cells), ...listInvasions(cells)].sort(
    (a, b) => a.deadlineAtMonth - b.deadlineAtMonth || compareIds(a.kind, b.kind) || compareIds(a.id, b.id),
  );
}

/** False once the threat has been answered. */
export function needsDefenders({ kind, id }: Threat): boolean {
  if (kind === 'beast_tide') return isUnopposed(Tides.getGroup(id));
  return Wars.getWarById(id)?.status === 'marching' && !Wars.hasAssignedPlayerBranchDefense(id);
}

/** Whether the garrison that is at the invaded cell in time can beat the army, so that nobody else needs to go. */
export function isHeldByGarrison({ kind, cell, enemy, deadlineAtMonth }: AutonomousDefenseTarget): boolean {
  if (kind === 'beast_tide') return false;
  const garrisons = TaskRepository.getActiveRuntimeView().filter(
    task =>
      task.locationId === cell.id &&
      isActiveGarrison(task) &&
      isNotLater(getSiteArrivalMonth(task), deadlineAtMonth),
  );
  const members = garrisons.flatMap(TaskDispatchService.listAttachedMembers).filter(isFit);
  return isSafeFight(measureGroup(members), enemy);
}

export function isThreatened(
  round: AutonomousActionRound,
  threats: readonly Threat[],
  home: WorldCell,
): boolean {
  return threats.some(({ cell }) => round.distance(home, cell) !== null);
}

/** When a team that sets out now arrives. */
export function getArrivalMonth({ outboundMonths }: RoundTrip): number {
  return GameTimeService.getExactMonth() + outboundMonths;
}

export function arrivesBy(trip: RoundTrip | null, deadlineAtMonth: number): trip is RoundTrip {
  return trip !== null && isNotLater(getArrivalMonth(trip), deadlineAtMonth);
}

/** Makes a garrison the defenders of the invasion that it was sent against, or recalls it when the war refuses. */
export function bindDefenders(warId: string, senderId: string, garrison: ActiveTaskEntry): boolean {
  const assign = garrison.branchSectBuildingId
    ? Wars.assignPlayerBranchDefense
    : Wars.assignPlayerHeadquartersDefense;
  const isBound = assign(warId, senderId, garrison.id, garrison.discipleIds, getArrivalMonth(garrison));
  if (!isBound) WorldRealtimeCombatService.recallTask(garrison.id);
  return isBound;
}

/** A garrison never leaves by itself, so those that came for an invasion are called home once it is over. */
export function recallFinishedDefenses(): void {
  for (const task of TaskRepository.listActive()) {
    if (!task.branchDefenseWarId || !isTeamCommitted(task)) continue;
    const war = Wars.getWarById(task.branchDefenseWarId);
    if (!war || !isEngaged(war)) WorldRealtimeCombatService.recallTask(task.id);
  }
}
