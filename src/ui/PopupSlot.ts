import type { GameNode } from '../engine';
import { Popup, type PopupStyle } from './popup';

/** A screen that shows one popup at a time. */
export type PopupHost = Pick<PopupSlot, 'openPopup' | 'closePopup'>;

/** Holds one popup at a time. The popup also closes when `owner` is hidden or destroyed. */
export class PopupSlot {
  private popup: Popup | null = null;

  constructor(readonly owner: GameNode) {}

  /** Null while no popup is open. */
  get current(): Popup | null {
    return this.popup?.isOpen ? this.popup : null;
  }

  /** Closes the popup that was there. `name` becomes the name of the new one's body. */
  openPopup(name: string, style: Omit<PopupStyle, 'owner'>): Popup {
    this.closePopup();
    this.popup = new Popup({ ...style, owner: this.owner }).open();
    this.popup.body.name = name;
    return this.popup;
  }

  closePopup(): void {
    this.popup?.close();
  }
}
