import { ListenerSet } from '../../base/ListenerSet';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../core/time/GameTimeService';

export const tournamentChanges = new ListenerSet('KunlunTournamentService');

/** What the tournament remembers about the loaded game without saving it. */
export const getSession = perSave(() => ({
  isBound: false,
  isRefreshing: false,
  isPreparing: false,
  isSettling: false,
  preparationError: '',
  rewardError: '',
}));

/** Writes the slot without waiting. A failure is reported only while the same game is loaded. */
export function writeSlot(onFailure: (error: unknown) => void): void {
  const save = getCurrentSave();
  RuntimeSaveSync.flushToDiskAfterFrameImmediately().catch(error => {
    if (getCurrentSave() === save) onFailure(error);
  });
}

/** Notifies the listeners and writes the slot; `failureText` is the toast for a failed write. */
export function commit(failureText: string): void {
  tournamentChanges.notify();
  writeSlot(() => ToastCenter.show(failureText));
}

/** A toast that waits for the end of the open month, and that the notification settings can silence. */
export function notice(text: string): void {
  const save = getCurrentSave();
  GameTimeService.deferMonthUiTask(() => {
    if (getCurrentSave() === save) ToastCenter.show(text, true, { setting: 'kunlun' });
  }, 'KunlunTournamentNotice');
}
