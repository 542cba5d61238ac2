/*
 * Handles the work that needs all deployment presets in view. One step brings each preset's stored
 * link and status into line with the active commissions; the other lets idle presets compete for
 * an adventure and sends the best one able to go. The second relies on the round passed in, which
 * knows who is out and whether supplies were already prepared in this pass. A preset that fails
 * the entry checks gets the reason as its status.
 */
import { type ActionResult, refuse, succeed } from '../../../base/ActionResult';
import { compareIds } from '../../../base/collation';
import { isKind } from '../../../tasks/kinds/isKind';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import type { DeploymentPresetView } from '../../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../../../training/deployment/DianjiangPlatformRepository';
import { arrivesBy, isThreatened, type Threat } from '../threats';
import { type AdventureOpportunity, WorldAdventureService } from '../WorldAdventureService';
import { type AutonomousActionRound, autonomousSourceKey, isDefense } from '../WorldAutonomousRules';
import {
  attachResult,
  EXPLORING,
  estimateTrip,
  findHeadquartersCell,
  getPreparationReason,
  getReadyTeam,
  measurePreset,
  type PresetAction,
  prepareSuppliesOnce,
  reschedule,
  setStatus,
  toDispatchOptions,
} from './presetTeams';

/**
 * A preset that has passed all entry checks, with the two values by which it is ranked.
 */
interface Contender {
  readonly preset: DeploymentPresetView;
  readonly power: number;
  readonly outboundMonths: number;
}

function getAction(task: ActiveTaskEntry): PresetAction {
  if (isDefense(task)) return '领地防御';
  return task.caveIncidentId || task.secretRealmId ? '奇遇' : '征服';
}

/**
 * A status from `WorldAdventureService` wins. Otherwise action and stage are joined, so a
 * returning conquest reads '征服返宗中'.
 */
function describeCombatTask(task: ActiveTaskEntry): string {
  const stage = task.status === 'returning' ? '返宗中' : '行动中';
  return WorldAdventureService.getTaskStatus(task) ?? `${getAction(task)}${stage}`;
}

function enterContender(
  preset: DeploymentPresetView,
  { name, cellId, memberLimit, deadlineAtMonth }: AdventureOpportunity,
  round: AutonomousActionRound,
  isHomeThreatened: boolean,
): ActionResult<Contender> {
  // A team over the limit is refused whole, not trimmed: five ready members for a place of four
  // get a refusal. Supplies are handled only after the checks on readiness, size and threat, but
  // before the preparation check, whose outcome may depend on them.
  const members = getReadyTeam(preset);
  if (members.length === 0) return refuse('奇遇：等待整队成员就绪');
  if (members.length > memberLimit) return refuse(`${name}最多${memberLimit}人，请调整奇遇编队`);
  if (preset.autonomy.defend && isHomeThreatened) return refuse('领地受威胁，奇遇暂缓');
  prepareSuppliesOnce(round);
  const reason = getPreparationReason(preset, members);
  if (reason) return refuse(reason);
  const trip = estimateTrip(preset, members, cellId);
  if (!arrivesBy(trip, deadlineAtMonth)) return refuse(`无法在${name}关闭前赶到`);
  return succeed({
    preset,
    power: measurePreset(preset, members).total,
    outboundMonths: trip.outboundMonths,
  });
}

/** The steps of a pass that concern all deployment presets together. `PresetSource` has the duties of a single one. */
export class PlayerHeadquartersAutonomyService {
  /** Makes each preset's link and status follow its commission. */
  static reconcile(): void {
    const tasks = TaskRepository.listActive();
    for (const preset of Platform.listPresets()) {
      const { id, activeAutonomousTaskId, nextAutonomousDecisionAtMonth } = preset;
      // Takes the last match in the list if a preset has several fights. Explorations are left out
      // because they mustn't take over the link.
      const combat = tasks.findLast(task => task.headquartersPresetId === id && !isKind(task, 'exploration'));
      if (combat) {
        // The due month is passed back unchanged, so following a fight doesn't postpone the next
        // decision.
        Platform.updateAutonomousState(
          id,
          combat.id,
          nextAutonomousDecisionAtMonth,
          describeCombatTask(combat),
        );
      } else if (activeAutonomousTaskId) {
        const linked = TaskRepository.getActiveById(activeAutonomousTaskId);
        // Without a fight, a link to a running exploration only changes the status. In the other
        // cases the linked commission no longer holds the preset, which rests and gets a new date.
        if (linked && isKind(linked, 'exploration')) setStatus(preset, EXPLORING);
        else reschedule(preset, '返宗休整');
      }
    }
  }

  /** Sends the strongest preset that can get there in time. Adventures have no range limit. */
  static processAdventure(
    round: AutonomousActionRound,
    threats: readonly Threat[],
    opportunity: AdventureOpportunity,
  ): void {
    const home = findHeadquartersCell();
    if (!home) return;
    const contenders: Contender[] = [];
    for (const preset of Platform.listPresets()) {
      // Any commission counts here, explorations included, so a preset with a single explorer out
      // can't enter.
      const isOut = round.tasksBySource.has(autonomousSourceKey('headquarters', preset.id));
      // Presets skipped here keep their status; only a failed entry replaces it.
      if (!preset.autonomy.enabled || !preset.autonomy.adventure || isOut) continue;
      const entry = enterContender(preset, opportunity, round, isThreatened(round, threats, home));
      if (entry.ok) contenders.push(entry.value);
      else setStatus(preset, entry.reason);
    }
    // Power decides first: 3,000 with four months of travel goes before 2,900 with two. Equal
    // power favours the shorter way out, and the id settles a full tie so that the order doesn't
    // depend on the list.
    contenders.sort(
      (a, b) =>
        b.power - a.power || a.outboundMonths - b.outboundMonths || compareIds(a.preset.id, b.preset.id),
    );
    // A failed dispatch passes the chance to the next contender, and the first success ends the
    // loop, so at most one preset is sent per opportunity.
    for (const { preset } of contenders) {
      const result = WorldAdventureService.dispatch(opportunity, preset.memberIds, toDispatchOptions(preset));
      if (attachResult(preset, result, '奇遇')) return;
    }
  }
}
