import type { NotificationItemId } from '../../core/log/NotificationSettingsSection';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';

/** How a notice is told when the player has chosen not to see its panel. */
export interface NoticeRouting {
  /** The notification setting that decides. */
  readonly item: NotificationItemId;
  /** Null for a notice that has no toast. */
  readonly toast: string | null;
  readonly isEmphasized?: boolean;
}

/** One kind of world notice. Its source keeps each notice pending in the save until it is acknowledged. */
export interface WorldNoticeKind<Notice = unknown> {
  /** Names the kind in logs. */
  readonly name: string;
  /** Called four times a second, so it must be cheap. */
  findPending(): Notice | null;
  /** Spares a new notice the wait for the next poll. Returns an unsubscribe function. */
  onRaised?(listener: (notice: Notice) => void): () => void;
  /** Null for a decision, which always opens its panel. */
  route(notice: Notice): NoticeRouting | null;
  acknowledge(notice: Notice): void;
  /** Any reason to wait besides another notice's panel, such as an open building. */
  isHeldBack?(hub: HUDRootBottomNav): boolean;
  /** The panel holds its own pause. If it closes without acknowledging the notice, it is opened again. */
  open(notice: Notice, hub: HUDRootBottomNav): { readonly isOpen: boolean };
}

/** The `isHeldBack` of a notice that can wait: a building is open, or another screen has stopped the clock. */
export function isPlayerOccupied(hub: HUDRootBottomNav): boolean {
  return hub.panels.selected !== null || GameTimeService.isPauseRequested();
}
