import { compareIds } from '../../base/collation';
import { omitUndefined } from '../../base/fields';
import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { ForceFallNotice, PlayerThreatNotice } from '../NpcWarRecord';

type Notice = ForceFallNotice | PlayerThreatNotice;

export interface NpcWarChange {
  /** The cells that changed hands, in the order of their capture. */
  changedCellIds: string[];
  /** The force that fell last. */
  defeatedForceId?: string;
  /** The sect has lost land. */
  playerTerritoryChanged: boolean;
}

export const warChanges = new ListenerSet<NpcWarChange>('WorldNpcWarfareService.mapRefresh');
export const playerThreats = new ListenerSet<PlayerThreatNotice>('WorldNpcWarfareService.playerThreat');
export const forceFalls = new ListenerSet<ForceFallNotice>('WorldNpcWarfareService.forceFall');

/** A change without captures, for these to be added to. */
export function createWarChange(): NpcWarChange {
  return { changedCellIds: [], playerTerritoryChanged: false };
}

export function publishWarChange(change = createWarChange()): void {
  GameTimeService.deferMonthUiTask(() => warChanges.notify(change), 'WorldNpcWarfareService.mapRefresh');
}

/** A notice whose id is already stored is ignored. */
export function publishPlayerThreat(fields: PlayerThreatNotice): void {
  const notices = getCurrentSave()?.world.playerThreatNotices;
  if (!notices || notices[fields.id]) return;
  const notice = omitUndefined(fields);
  notices[notice.id] = notice;
  GameTimeService.deferMonthUiTask(() => playerThreats.notify(notice), 'WorldNpcWarfareService.playerThreat');
}

export function publishForceFall(notice: ForceFallNotice): void {
  const notices = getCurrentSave()?.world.forceFallNotices;
  if (!notices) return;
  notices[notice.id] = notice;
  GameTimeService.deferMonthUiTask(() => forceFalls.notify(notice), 'WorldNpcWarfareService.forceFall');
}

/** The oldest notice that the player has not acknowledged. */
export function findPendingNotice<Kind extends Notice>(notices: Record<string, Kind> = {}): Kind | null {
  const pending = Object.values(notices).filter(({ acknowledged }) => !acknowledged);
  return pending.sort((a, b) => a.occurredAtMonth - b.occurredAtMonth || compareIds(a.id, b.id))[0] ?? null;
}

export function acknowledgeNotice(notice: Notice | undefined): void {
  if (notice) notice.acknowledged = true;
}
