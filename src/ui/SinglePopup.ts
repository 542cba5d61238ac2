import type { Popup } from './popup';

/** Remembers a popup that may be open only once. Weakly, because a closed one would keep its whole scene in memory. */
export class SinglePopup<Kind extends Popup = Popup> {
  private latest: WeakRef<Kind> | null = null;

  /** Null while none is open. */
  get current(): Kind | null {
    const popup = this.latest?.deref();
    return popup?.isOpen ? popup : null;
  }

  set current(popup: Kind) {
    this.latest = new WeakRef(popup);
  }
}
