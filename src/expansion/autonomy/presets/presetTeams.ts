/*
 * Holds the steps that the preset actions share, from choosing members to recording the result. A
 * caller gets the ready members, asks `getPreparationReason` what holds them back, measures their
 * strength or trip, and passes the dispatch result to `attachResult`. Checks answer null for no
 * obstacle, or else a text that can be shown as the status. Strength, travel and dispatch options
 * all take the formation from `getFormationId`, so a team is tested with the same formation it
 * leaves with.
 */
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { findTeamPlate } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { getCurrentSave } from '../../../core/save/currentSave';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import type { DispatchResult } from '../../../tasks/dispatch/departure';
import type { RoundTrip } from '../../../tasks/dispatch/travel';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import type { DeploymentPresetView as Preset } from '../../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../../../training/deployment/DianjiangPlatformRepository';
import { equipMembers } from '../../../training/deployment/supplyPlans';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { getPlayerHeadquartersCellId } from '../../../world/WorldState';
import { getNextDecisionMonth } from '../../territory/branches';
import { findOwnCell } from '../AutonomousSource';
import { measureTeam, type Strength } from '../strength';
import type { AutonomousActionRound } from '../WorldAutonomousRules';

/**
 * Exploration is left out because `attachResult` links the commission and moves the conquest
 * month, while an exploration is only retitled.
 */
export type PresetAction = '领地防御' | '奇遇' | '征服';

export const EXPLORING = '探索行动中';

export function findHeadquartersCell(): WorldCell | null {
  return findOwnCell(getPlayerHeadquartersCellId(getCurrentSave()?.world));
}

/**
 * `equipMembers` takes no preset, so one call serves all explorers of a round, and the flag on the
 * shared `round` makes later calls do nothing. Fighting teams call `equipMembers` directly
 * instead, whatever the flag says.
 */
export function prepareSuppliesOnce(round: AutonomousActionRound): void {
  if (!round.suppliesPrepared) equipMembers();
  round.suppliesPrepared = true;
}

export function getReadyMembers(preset: Preset): DiscipleRecord[] {
  return Platform.getMembers(preset).filter(
    member =>
      TaskDispatchService.getDispatchUnavailableReason(member, true) === null &&
      MemberLoadoutService.canAutoConfigureLoadout(member),
  );
}

/** A preset fights only as a whole, so this is empty unless every member is ready. */
export function getReadyTeam(preset: Preset): DiscipleRecord[] {
  // Compares with the number of ids in the preset, so 4 ready members out of 5 give an empty list,
  // which `getPreparationReason` reports as waiting for members.
  const ready = getReadyMembers(preset);
  return ready.length === preset.memberIds.length ? ready : [];
}

/**
 * Null when the formation is switched off, even if a template is still chosen.
 */
function getFormationId(preset: Preset): string | null {
  return preset.autonomy.useFormation ? preset.teamFormationTemplateId : null;
}

export function measurePreset(preset: Preset, members: readonly DiscipleRecord[]): Strength {
  return measureTeam(members, getFormationId(preset));
}

export function estimateTrip(
  preset: Preset,
  members: readonly DiscipleRecord[],
  cellId: string,
): RoundTrip | null {
  return TaskDispatchService.estimateRoundTripMonths(cellId, members, findTeamPlate(getFormationId(preset)));
}

/**
 * `defenseWarId` is passed only for a garrison sent against an invasion, and stays undefined for
 * other actions.
 */
export function toDispatchOptions(preset: Preset, defenseWarId?: string) {
  return { teamFormationTemplateId: getFormationId(preset), preset: { presetId: preset.id, defenseWarId } };
}

/** The first missing supply, if the preset is set to wait for supplies. */
export function findSupplyShortage(preset: Preset, members: readonly DiscipleRecord[]): string | null {
  if (!preset.autonomy.waitForSupplies) return null;
  return members.map(MemberLoadoutService.getDeploymentSupplyShortage).find(Boolean) ?? null;
}

/** Why these members can't set out to fight, or null. */
export function getPreparationReason(preset: Preset, members: readonly DiscipleRecord[]): string | null {
  // Has to come first: an empty list has no shortage, so without this line a team that isn't ready
  // could pass as prepared.
  if (members.length === 0) return '等待成员就绪';
  const shortage = findSupplyShortage(preset, members);
  // A shortage hides any trouble with the formation plate. Without a formation the supply check is
  // the whole answer, and `shortage` is then null if nothing is missing.
  if (shortage || !preset.autonomy.useFormation) return shortage;
  const plateId = preset.teamFormationTemplateId;
  if (!plateId) return '尚未设置编队战阵';
  if (InventoryRepository.isLocked(plateId)) return '编队阵盘已锁定，等待手动解锁';
  return TaskDispatchService.getTeamFormationUnavailableReason(plateId, members.length);
}

/** Also drops the preset's link to a commission. */
export function setStatus(preset: Preset, text: string): void {
  // Hands back the conquest month that the given view holds, so a preset read before a reschedule
  // would bring the older month back.
  Platform.updateAutonomousState(preset.id, null, preset.nextAutonomousDecisionAtMonth, text);
}

/** Like `setStatus`, and puts off the next conquest. */
export function reschedule(preset: Preset, text: string): void {
  Platform.updateAutonomousState(preset.id, null, getNextDecisionMonth(), text);
}

/**
 * Changes the task in place and then notifies the repository, in that order, so listeners find the
 * new title.
 */
export function retitle(task: ActiveTaskEntry, preset: Preset, action: PresetAction | '探索'): void {
  task.title = `${preset.name}·${action}·${task.locationName}`;
  TaskRepository.notifyChanged();
}

/** Links the new commission to the preset, or shows why none began. Returns whether one did. */
export function attachResult(preset: Preset, result: DispatchResult, action: PresetAction): boolean {
  if (result.ok) {
    retitle(result.value, preset, action);
    Platform.updateAutonomousState(preset.id, result.value.id, getNextDecisionMonth(), `${action}行动中`);
  } else {
    // The dispatcher's own reason becomes the status, and the link to a commission is cleared.
    reschedule(preset, result.reason);
  }
  return result.ok;
}
