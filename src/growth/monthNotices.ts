// Month work reaches the player at the end of the settlement. Outside a settlement these act at once.
import { ToastCenter } from '../core/log/ToastCenter';
import { GameTimeService } from '../core/time/GameTimeService';
import { DiscipleRepository } from '../members/DiscipleRepository';

export function deferToast(text: string, emphasis = false): void {
  GameTimeService.deferMonthUiTask(() => ToastCenter.show(text, emphasis), 'GrowthToast');
}

export function deferMemberChanges(rosterIndices: readonly number[], isFullRefresh = false): void {
  if (rosterIndices.length === 0 && !isFullRefresh) return;
  GameTimeService.deferMonthUiTask(
    () => DiscipleRepository.notifyRuntimeChangedForRosterIndices(rosterIndices, isFullRefresh),
    'GrowthMemberChanges',
  );
}
