import { type ActionResult, refuse } from '../base/ActionResult';
import { callGuarded } from '../base/guard';
import type { MapPoint } from '../base/MapPoint';
import { once } from '../base/once';
import type { CombatantStatus } from '../combat/Combatant';
import type { CombatSnapshot } from '../combat/IndividualCombatEngine';
import { ToastCenter } from '../core/log/ToastCenter';
import { perSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import { ForceDiplomacyService } from '../diplomacy/ForceDiplomacyService';
import type { ForceDiplomacyState } from '../diplomacy/ForceRelationRecord';
import { Time } from '../engine/Time';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { onNpcLifeEnded } from '../members/npc/NpcGrowthRules';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { getForceDefinition } from '../world/forces/ForceCatalog';
import { BattleDriver, combatantDefeated, type RealtimeBattleDefeat } from './battles/BattleDriver';
import { battleEnded, type EndedBattle } from './battles/battleResults';
import type { RealtimeBattle } from './battles/RealtimeBattle';
import type { DispatchResult } from './dispatch/departure';
import { runExclusively } from './dispatch/operations';
import {
  type BattleInterruption,
  type RecallOutcome,
  recall,
  recallMember,
  TASK_GONE,
} from './dispatch/recall';
import { listAttachedMembers } from './dispatch/team';
import { advanceTasks, runOperation } from './dispatch/upkeep';
import { findStoredGroup } from './expeditions/defenders';
import { type RetaskMode, redirectWorldTeam } from './expeditions/redirect';
import { isKind } from './kinds/isKind';
import { awaitsRealtimeResult } from './TaskEntry';
import { TaskRepository } from './TaskRepository';

const getDriver = perSave(() => new BattleDriver());

const findBattleAgainst = (groupId: string) =>
  [...getDriver().battles.values()].find(battle => battle.groupId === groupId);

function markDeath(personId: string): void {
  for (const battle of getDriver().battles.values()) battle.markDeath(personId);
}

/** Runs an order to a team, which gets the team's battle if it is in one. */
function giveOrder<Result>(taskId: string, order: (battle?: RealtimeBattle) => Result): Result {
  const driver = getDriver();
  const result = runOperation(() => {
    driver.refresh();
    return order(driver.battles.get(taskId));
  });
  advanceTasks();
  driver.refresh();
  return result;
}

const interruptionOf = (battle?: RealtimeBattle): BattleInterruption | undefined =>
  battle && (() => getDriver().breakOff(battle));

/** The end of a war leaves the sect what it has won and nothing more. */
function followDiplomacy(forceId: string, state: ForceDiplomacyState): void {
  const count = state === 'war' ? 0 : WorldRealtimeCombatService.recallArmies(forceId);
  if (count > 0)
    ToastCenter.show(`已与${getForceDefinition(forceId)?.name}停战，${count}支征服队伍开始返宗`, true);
}

/**
 * Fights conquests, beast tides and cave contests day by day. Screens give their orders to teams through this service,
 * so that a team that is in a battle keeps its wounds and losses.
 */
export class WorldRealtimeCombatService {
  private static readonly listen = once(() => {
    onNpcLifeEnded(markDeath);
    DiscipleRepository.onFallen(({ id }) => markDeath(id));
    TaskRepository.onBoardChanged(() => {
      getDriver().isStale = true;
    });
    WorldMapCellData.onSharedReady(WorldRealtimeCombatService.ensureStarted);
    ForceDiplomacyService.onChanged(followDiplomacy);
    Time.on('afterUpdate', WorldRealtimeCombatService.update);
  });

  static ensureStarted(): void {
    advanceTasks();
    WorldRealtimeCombatService.listen();
    getDriver().refresh();
  }

  static update(): void {
    if (GameTimeService.isMonthSettlementInProgress() || GameTimeService.isPausedSimulationInProgress())
      return;
    getDriver().update();
  }

  static onCombatantDefeated(listener: (notice: RealtimeBattleDefeat) => void): () => void {
    return combatantDefeated.add(listener);
  }

  /** Fires when a battle is decided, not when it is broken off. Its winners aren't a garrison yet. */
  static onBattleEnded(listener: (battle: EndedBattle) => void): () => void {
    return battleEnded.add(listener);
  }

  static getSnapshotForTask(taskId: string): CombatSnapshot | null {
    return getDriver().battles.get(taskId)?.snapshot ?? null;
  }

  /** The running battle against the group, otherwise the end of the last one. */
  static getSnapshotForGroup(groupId: string): CombatSnapshot | null {
    return findBattleAgainst(groupId)?.snapshot ?? getDriver().finalSnapshots.get(groupId) ?? null;
  }

  static getPlayerCombatantStatus(taskId: string, memberId: string): CombatantStatus | null {
    return getDriver().battles.get(taskId)?.engine.getPlayerCombatantStatus(memberId) ?? null;
  }

  static getEnemyCombatantStatus(groupId: string, combatantId: string): CombatantStatus | null {
    return findBattleAgainst(groupId)?.engine.getEnemyCombatantStatus(combatantId) ?? null;
  }

  /** `headquarters` is given when the team's branch sect closes. A refused order leaves a battle running. */
  static recallTask(taskId: string, headquarters?: MapPoint): ActionResult<RecallOutcome> {
    return giveOrder(taskId, battle =>
      recall(taskId, { headquarters, interruptBattle: interruptionOf(battle) }),
    );
  }

  /** Calls back the armies that march against the force or fight it. Returns how many turned back. */
  static recallArmies(forceId: string): number {
    const armies = TaskRepository.listActive().filter(
      task =>
        isKind(task, 'conquest') &&
        awaitsRealtimeResult(task) &&
        findStoredGroup(task.targetId)?.sourceForceId === forceId,
    );
    let count = 0;
    const recallArmy = (taskId: string) => {
      if (WorldRealtimeCombatService.recallTask(taskId).ok) count++;
    };
    // An advance pass between two recalls would turn back the others itself.
    runExclusively(() => {
      for (const { id } of armies) callGuarded('WorldRealtimeCombatService', recallArmy, id);
    });
    return count;
  }

  /** A refused order leaves a battle running. */
  static redirectTask(taskId: string, mode: RetaskMode, cellId: string): DispatchResult {
    return giveOrder(taskId, battle =>
      redirectWorldTeam(taskId, mode, cellId, { interruptBattle: interruptionOf(battle) }),
    );
  }

  /**
   * Sends one member home alone, or recalls the team when nobody else is on it. `headquarters` is given when the member
   * leaves a branch sect for good.
   */
  static recallTaskMember(
    taskId: string,
    memberId: string,
    headquarters?: MapPoint,
  ): ActionResult<RecallOutcome> {
    return giveOrder(taskId, battle => {
      const task = TaskRepository.getActiveById(taskId);
      if (!task) return refuse(TASK_GONE);
      if (listAttachedMembers(task).every(({ id }) => id === memberId)) {
        return recall(taskId, { headquarters, interruptBattle: interruptionOf(battle) });
      }
      return battle
        ? battle.withdraw(memberId, headquarters)
        : recallMember(taskId, memberId, { headquarters });
    });
  }
}
