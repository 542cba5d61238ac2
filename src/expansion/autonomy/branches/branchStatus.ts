/*
 * Works out the current condition of one branch sect as a set of numbers and texts.
 * `getRuntimeStatus` builds a fresh round from the active commissions and hands it to the helpers,
 * so the fight, the explorer counts and both texts rest on the same bookkeeping. Each text gives
 * the first reason that applies, which makes the order of the checks part of the result.
 */
import { GameTimeService } from '../../../core/time/GameTimeService';
import { getMonthsUntil } from '../../../core/time/timePoints';
import { WorldNpcWarfareService } from '../../../diplomacy/WorldNpcWarfareService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { listStationedMembers } from '../../../tasks/dispatch/branches/branchRecall';
import { isActiveGarrison } from '../../../tasks/kinds/garrisons';
import { isKind } from '../../../tasks/kinds/isKind';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import type { BranchSectRecord } from '../../territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../../territory/WorldTerritoryBuildingService';
import { measureTeam } from '../strength';
import { isThreatened, listDefenseTargets } from '../threats';
import {
  AutonomousActionRound,
  autonomousSourceKey,
  describeAutonomousExploration,
  describeExplorersOut,
  EXPLORATION_HELD_BY_THREAT,
  isDefense,
  NO_EXPLORER_READY,
} from '../WorldAutonomousRules';
import { getAvailableStationedMembers } from './branchMembers';

/**
 * The counts and texts are computed at the call and don't follow later changes.
 */
export interface BranchRuntimeStatus {
  /** A team on its way to join the branch. */
  readonly incomingGarrison: ActiveTaskEntry | null;
  /** The branch's first commission that isn't an exploration. */
  readonly activeTask: ActiveTaskEntry | null;
  readonly stationedMembers: readonly DiscipleRecord[];
  /**
   * Leaves out stationed members who have a task, are otherwise occupied or have their autonomy
   * paused. It is 0 during a relocation, whatever `stationedCount` says.
   */
  readonly availableMemberCount: number;
  readonly stationedCount: number;
  /**
   * Measured over all stationed members, including those the branch can't send now.
   */
  readonly stationedPower: number;
  readonly statusText: string;
  /** Null while the branch relocates, has autonomy off or has an active task. */
  readonly nextDecisionMonths: number | null;
  readonly explorationStatus: string;
  /** The autonomous explorers of the whole sect. */
  readonly explorationGlobalCount: number;
}

const getSourceKey = ({ id }: BranchSectRecord) => autonomousSourceKey('branch', id);

/**
 * Searches all active commissions by destination, because a team on its way to the branch needn't
 * have the branch as its source.
 */
function getIncomingGarrison({ cellId }: BranchSectRecord): ActiveTaskEntry | null {
  return (
    TaskRepository.listActive().find(
      task => task.locationId === cellId && isActiveGarrison(task) && task.status === 'travelling',
    ) ?? null
  );
}

function describeTask(task: ActiveTaskEntry): string {
  // Defence is tested first because a garrison sent to a war is known by its war id and not by its
  // kind.
  const verb = isDefense(task) ? '防卫' : isKind(task, 'conquest') ? '征服' : '探索';
  return task.status === 'returning' ? `${verb}返舵中` : `${verb}行动中`;
}

/**
 * An earlier state hides the later ones: a branch without autonomy reads '未授权' even if a team of
 * its own is still out.
 */
function describeState(branch: BranchSectRecord, round: AutonomousActionRound): string {
  if (branch.relocation) return `迁移中 · 余${getMonthsUntil(branch.relocation.completesAtMonth)}个月`;
  if (!WorldTerritoryBuildingService.isComplete(branch)) return '建造中';
  if (!branch.branchAutonomyEnabled) return '未授权';
  // Autonomy is on here, but all three duties are switched off.
  if (!(branch.branchDefenseEnabled || branch.branchExplorationEnabled || branch.branchConquestEnabled)) {
    return '权限未开启';
  }
  const task = round.findCombatTask(getSourceKey(branch));
  if (task) return describeTask(task);
  if (listStationedMembers(branch).length === 0)
    return getIncomingGarrison(branch) ? '成员赴任中' : '暂无分舵成员';
  // War comes before exploration, so a branch under attack with two explorers out reads '防守戒备' and
  // not '探索在外 2 人'.
  if (WorldNpcWarfareService.hasActiveWarAtCell(branch.cellId)) return '防守戒备';
  const explorers = round.countExplorers(getSourceKey(branch));
  return explorers > 0 ? `探索在外 ${explorers} 人` : '休整中';
}

/** What keeps the branch from exploring, apart from its switches, its schedule and the limits. */
function findExplorationObstacle(branch: BranchSectRecord, round: AutonomousActionRound): string | null {
  const cells = round.world;
  // Falsy when defence is off, the map hasn't loaded or the cell isn't found. The threat check is
  // then skipped, so a branch that doesn't defend isn't held back by threats.
  const home = branch.branchDefenseEnabled && cells?.getCellById(branch.cellId);
  if (cells && home && isThreatened(round, listDefenseTargets(cells), home))
    return EXPLORATION_HELD_BY_THREAT;
  // With a limit reached this gives null even if nobody is available, which lets
  // `describeAutonomousExploration` name the limit instead.
  const hasRoom = round.explorationLimitReason(getSourceKey(branch)) === null;
  return hasRoom && getAvailableStationedMembers(branch).length === 0 ? NO_EXPLORER_READY : null;
}

function describeExploration(branch: BranchSectRecord, round: AutonomousActionRound): string {
  if (branch.relocation)
    return `全体驻守成员随分舵迁往${branch.relocation.targetName}，迁移期间暂停自主行动。`;
  const source = getSourceKey(branch);
  const isEnabled = branch.branchAutonomyEnabled && branch.branchExplorationEnabled;
  // Obstacles are sought only when exploration is on and no fight is under way, as those two
  // states have their own wording in `describeAutonomousExploration` and take precedence there.
  const obstacle = isEnabled && !round.hasCombatTask(source) && findExplorationObstacle(branch, round);
  if (obstacle) return `${describeExplorersOut(round, source)} · ${obstacle}`;
  const dueMonth = branch.nextAutonomousExplorationAtMonth;
  return describeAutonomousExploration(round, source, dueMonth, GameTimeService.totalMonths, isEnabled);
}

export function getRuntimeStatus(branch: BranchSectRecord): BranchRuntimeStatus {
  const round = new AutonomousActionRound(WorldMapCellData.shared, TaskRepository.listActive());
  // Taken from the commissions themselves and not from the branch's stored link, so it doesn't
  // depend on `activeAutonomousTaskId` being up to date.
  const activeTask = round.findCombatTask(getSourceKey(branch));
  const stationedMembers = listStationedMembers(branch);
  // The due month is kept in the record even while no decision is pending; this condition decides
  // whether it is shown.
  const isDeciding = branch.branchAutonomyEnabled && !branch.relocation && !activeTask;
  return {
    incomingGarrison: getIncomingGarrison(branch),
    activeTask,
    stationedMembers,
    availableMemberCount: getAvailableStationedMembers(branch).length,
    stationedCount: stationedMembers.length,
    stationedPower: measureTeam(stationedMembers).total,
    statusText: describeState(branch, round),
    nextDecisionMonths: isDeciding ? getMonthsUntil(branch.nextAutonomousDecisionAtMonth) : null,
    explorationStatus: describeExploration(branch, round),
    explorationGlobalCount: round.totalExplorers,
  };
}
