import type { MapPoint } from '../base/MapPoint';
import type { GameNode } from '../engine';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import type { Popup, PopupStyle } from '../ui';

/**
 * What the member screen offers its sections and popups. A section is built anew, with the shown member or child, after
 * every change of that member, its loadout or the month. A popup outlives those rebuilds, so it looks its member up by
 * id (`findPerson`) when it acts.
 */
export interface MemberScreen {
  /** The panel's node: the `owner` of a dialog that lies outside the popup slot. */
  readonly node: GameNode;
  readonly selectedId: string | null;
  /** Rebuilds the screen in the next frame. Safe to call after the screen is gone. */
  refresh(): void;
  /**
   * Opens a popup in the screen's single slot, closing the one that was there. `name` becomes the name of its body. It
   * closes when the screen is hidden.
   */
  openPopup(name: string, style: Omit<PopupStyle, 'owner'>): Popup;
  closePopup(): void;
  /** Selects a member or child. Category, role and filter change as far as it takes to have them in the list. */
  showMember(member: DiscipleRecord): void;
  /** Closes the screen and centres the world map on the point. */
  showOnWorldMap(point: MapPoint): Promise<void>;
}
