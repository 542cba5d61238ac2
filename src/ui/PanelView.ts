import { Component, Input, Time } from '../engine';
import { FontManager } from './FontManager';
import { type ConfirmQuestion, confirm, Popup, type PopupStyle } from './popup';
import { rebuildChildren } from './rebuild';

/** What the player has chosen on a panel: tab, filters, selection. `set` also refreshes the panel. */
export type ViewState<T> = Readonly<T> & { set(change: Partial<T>): void };

/** The minimum context of a panel. The hub passes more: see `PanelContext`. */
export interface PanelSize {
  readonly width: number;
  readonly height: number;
}

/**
 * The base of all panels. A panel is built once its pictures have loaded, rebuilt at most once a frame after a change,
 * never while hidden, and unsubscribes when destroyed.
 */
export abstract class PanelView<Context extends PanelSize = PanelSize> extends Component {
  protected context!: Context;
  private readonly subscriptions: (() => void)[] = [];
  private built = false;
  private wasShown = false;
  private refreshQueued = false;
  private dirtyWhileHidden = false;
  private isBuilding = false;

  /** Builds the panel for the size of its frame, unless it is destroyed while loading. */
  async init(context: Context): Promise<void> {
    const { width, height } = context;
    this.context = context;
    this.node.setSize(width, height);
    await Promise.all([FontManager.ensureLoaded(), this.load()]);
    if (!this.isValid) return;
    this.rebuild();
    this.built = true;
    // A component that was never shown gets no `onDestroy`, so it could never unsubscribe.
    if (this.wasShown) this.subscribe();
    else this.dirtyWhileHidden = true;
  }

  /** Builds the panel again for another size of its frame. */
  resize(width: number, height: number): void {
    this.context = { ...this.context, width, height };
    this.node.setSize(width, height);
    this.requestRefresh();
  }

  /** Called when the hub shows the panel again after it was hidden. */
  onShownAgain(): void {}

  /** Waits for what the panel can't be built without. */
  protected async load(): Promise<void> {}

  /** Draws everything into the emptied node. */
  protected abstract build(): void;

  /** Registers `requestRefresh` and others with the services whose state the panel shows. */
  protected subscribe(): void {}

  /** Opens a popup that outlives the panel's rebuilds and closes when the panel is hidden or destroyed. */
  protected openPopup(style: PopupStyle): Popup {
    return new Popup({ ...style, owner: this.node }).open();
  }

  /** Resolves to false also when the panel is hidden or destroyed before the player answers. */
  protected confirm(question: ConfirmQuestion): Promise<boolean> {
    return confirm({ ...question, owner: this.node });
  }

  protected watch(...unsubscribers: (() => void)[]): void {
    this.subscriptions.push(...unsubscribers);
  }

  /** For a field of the panel: `tabs(slot, TABS, view.tab, tab => view.set({ tab }))`. */
  protected viewState<T extends object>(initial: T): ViewState<T> {
    const state = {
      ...initial,
      set: (change: Partial<T>) => {
        Object.assign(state, change);
        // `build` may correct the state before it shows it.
        if (!this.isBuilding) this.requestRefresh();
      },
    };
    return state;
  }

  /**
   * Any number of changes within one frame cause one rebuild, in the next frame. It waits while a finger is on the panel,
   * since a rebuild would swallow the tap or end the drag.
   */
  protected readonly requestRefresh = (): void => {
    if (!this.isValid || !this.built) return;
    if (!this.node.activeInHierarchy) {
      this.dirtyWhileHidden = true;
      return;
    }
    if (this.refreshQueued) return;
    this.refreshQueued = true;
    Time.nextFrame(() => {
      this.refreshQueued = false;
      if (!this.isValid) return;
      if (this.node.activeInHierarchy && Input.pressesOn(this.node).length === 0) this.rebuild();
      else this.requestRefresh();
    });
  };

  protected rebuild(): void {
    this.isBuilding = true;
    try {
      rebuildChildren(this.node, () => this.build());
    } finally {
      this.isBuilding = false;
    }
  }

  protected override onEnable(): void {
    if (this.built && !this.wasShown) this.subscribe();
    this.wasShown = true;
    if (!this.dirtyWhileHidden) return;
    this.dirtyWhileHidden = false;
    this.requestRefresh();
  }

  protected override onDestroy(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }
}
