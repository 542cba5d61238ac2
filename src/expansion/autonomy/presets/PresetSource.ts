/*
 * Lets one deployment preset act by itself: it defends against threats, conquers land and sends
 * out an explorer. `getOrders` tells which of these the player has switched on and when conquest
 * and exploration fall due, and the other public methods try one action each. An action picks the
 * ready members, tests them, hands them to `TaskDispatchService` and records the outcome as the
 * preset's status and schedule. The object keeps only the preset's id and a key made from it, so
 * each action reads the preset anew and needs it to exist still.
 */
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { DeploymentPresetView } from '../../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../../../training/deployment/DianjiangPlatformRepository';
import { equipMembers } from '../../../training/deployment/supplyPlans';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { getDiscipleExploration } from '../../conquest/WorldExplorationRules';
import {
  type AutonomousSource,
  getNextExplorationMonth,
  NEVER,
  type SourceOrders,
} from '../AutonomousSource';
import { getDefensePowerShortage, isSafeFight, listIds } from '../strength';
import { type ConquestTarget, selectTarget } from '../targets';
import { type AutonomousDefenseTarget, arrivesBy, bindDefenders } from '../threats';
import {
  type AutonomousActionRound,
  autonomousSourceKey,
  EXPLORATION_HELD_BY_THREAT,
  NO_EXPLORER_READY,
} from '../WorldAutonomousRules';
import {
  attachResult,
  EXPLORING,
  estimateTrip,
  findHeadquartersCell,
  findSupplyShortage,
  getPreparationReason,
  getReadyMembers,
  getReadyTeam,
  measurePreset,
  prepareSuppliesOnce,
  reschedule,
  retitle,
  setStatus,
  toDispatchOptions,
} from './presetTeams';

/**
 * Returns the first obstacle found, in the order readiness, power, travel, or null when the team
 * can go. An empty team stops at readiness, so its power is never compared.
 */
function findDefenseObstacle(preset: DeploymentPresetView, threat: AutonomousDefenseTarget): string | null {
  const members = getReadyTeam(preset);
  const reason =
    getPreparationReason(preset, members) ??
    getDefensePowerShortage(measurePreset(preset, members), threat.enemy);
  // A beast tide is judged without the travel test. For an invasion, a trip that can't be
  // estimated counts as arriving too late.
  if (reason || threat.kind === 'beast_tide') return reason;
  const trip = estimateTrip(preset, members, threat.cell.id);
  return arrivesBy(trip, threat.deadlineAtMonth) ? null : '无法在敌军抵达前赶到';
}

/**
 * A deployment preset acts from the headquarters, and its status tells the player why it doesn't. Members are equipped
 * just before they leave. That can change their power and use up supplies, so a team is tested again afterwards.
 */
export class PresetSource implements AutonomousSource {
  readonly key: string;
  readonly defenderName: string;

  constructor(private readonly presetId: string) {
    this.key = autonomousSourceKey('headquarters', presetId);
    this.defenderName = this.key;
  }

  private get preset(): DeploymentPresetView {
    return Platform.getPreset(this.presetId)!;
  }

  /**
   * Looks the preset up directly instead of through the getter, because here it may be gone: a
   * missing preset, a disabled one or a missing headquarters all give null. An action that is
   * switched off gets `NEVER` as its due month.
   */
  getOrders(): SourceOrders | null {
    const [preset, home] = [Platform.getPreset(this.presetId), findHeadquartersCell()];
    if (!preset?.autonomy.enabled || !home) return null;
    const { defend, conquer, explore } = preset.autonomy;
    return {
      home,
      defends: defend,
      conquestDueMonth: conquer ? preset.nextAutonomousDecisionAtMonth : NEVER,
      explorationDueMonth: explore ? preset.nextAutonomousExplorationAtMonth : NEVER,
    };
  }

  /**
   * A preset that is already deployed is refused without a new status, since `setStatus` would cut
   * its link to the running commission and overwrite the text. Success leaves the status alone
   * too.
   */
  canDefend(threat: AutonomousDefenseTarget): boolean {
    if (Platform.hasActiveDeployment(this.presetId)) return false;
    const { preset } = this;
    const obstacle = findDefenseObstacle(preset, threat);
    if (obstacle) setStatus(preset, obstacle);
    return obstacle === null;
  }

  defend(threat: AutonomousDefenseTarget): boolean {
    equipMembers();
    // Repeats the whole test after equipping, so a team that passed `canDefend` earlier can still
    // be turned down here, with the obstacle as its status.
    if (!this.canDefend(threat)) return false;
    const { preset } = this;
    const { kind, id, cell } = threat;
    const { memberIds } = preset;
    if (kind === 'beast_tide') {
      const result = TaskDispatchService.dispatchWorldBeastTideIntercept(
        id,
        memberIds,
        toDispatchOptions(preset),
      );
      return attachResult(preset, result, '领地防御');
    }
    const result = TaskDispatchService.dispatchWorldGarrison(
      cell.id,
      memberIds,
      toDispatchOptions(preset, id),
    );
    attachResult(preset, result, '领地防御');
    // Success takes both a garrison that set out and a war that accepts it. When the war refuses,
    // `bindDefenders` recalls the garrison and the caller gets false.
    return result.ok && bindDefenders(id, preset.id, result.value);
  }

  /**
   * Each way out of this method sets a new decision month, through `reschedule` or `attachResult`,
   * so a failed attempt isn't repeated before then.
   */
  conquer(targets: readonly ConquestTarget[]): void {
    const { preset } = this;
    const members = getReadyTeam(preset);
    const reason = getPreparationReason(preset, members);
    // Takes the first target that the team can fight safely. With the list sorted weakest first,
    // that is the weakest enemy whose strongest member doesn't surpass the team's.
    const target = reason ? null : selectTarget(targets, measurePreset(preset, members));
    if (!target) {
      reschedule(preset, reason ?? '范围内暂无可行动目标');
      return;
    }
    // Equipping waits until a target is known, so that supplies aren't used up for a conquest that
    // can't begin.
    equipMembers();
    // Tests the same members against the same target again. If they now fall short, the conquest
    // is put off and no easier target is sought.
    const lateReason =
      getPreparationReason(preset, members) ??
      (isSafeFight(measurePreset(preset, members), target.enemy) ? null : '补给调整后战力不足，暂缓征服');
    if (lateReason) {
      reschedule(preset, lateReason);
      return;
    }
    const options = toDispatchOptions(preset);
    attachResult(
      preset,
      TaskDispatchService.dispatchWorldConquest(target.cell.id, listIds(members), options),
      '征服',
    );
  }

  explore(round: AutonomousActionRound, target: WorldCell | null, isThreatened: boolean): void {
    // The preset is read before `sendExplorer` runs. `setStatus` passes on only its conquest
    // month, so the exploration month set in between isn't an argument of this update.
    setStatus(this.preset, this.sendExplorer(round, target, isThreatened));
  }

  /** Sends the best explorer who is ready. Returns the preset's new status. */
  private sendExplorer(
    round: AutonomousActionRound,
    target: WorldCell | null,
    isThreatened: boolean,
  ): string {
    const { preset } = this;
    const ready = getReadyMembers(preset);
    // Comes before the schedule is moved, so exploration held back by a threat stays due. With
    // nobody ready, the month moves on even under threat.
    if (ready.length > 0 && isThreatened) return EXPLORATION_HELD_BY_THREAT;
    Platform.updateExplorationSchedule(preset.id, getNextExplorationMonth());
    if (ready.length === 0) return NO_EXPLORER_READY;
    if (!target) return '范围内暂无探索目标';
    // Runs before the shortage filter, so that members are judged by what they hold after
    // equipping.
    prepareSuppliesOnce(round);
    // Each member is tested alone, since just one will travel: a comrade's missing supplies don't
    // hold back the others.
    const [explorer] = ready
      .filter(member => !findSupplyShortage(preset, [member]))
      .sort((a, b) => getDiscipleExploration(b) - getDiscipleExploration(a));
    if (!explorer) return '等待探索成员或专属补给就绪';
    const options = { preset: { presetId: preset.id } };
    const result = TaskDispatchService.dispatchWorldExploration(target.id, explorer.id, options);
    if (!result.ok) return result.reason;
    retitle(result.value, preset, '探索');
    return EXPLORING;
  }
}
