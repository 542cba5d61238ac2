import { Component, Time } from '../engine';
import { FontManager } from './FontManager';

const SIDE_MARGIN = 76;

/**
 * What every panel of the game shares: it is built once its pictures are there, built again at most once a
 * frame when something it shows has changed, not at all while hidden, and forgets its sources at its end.
 */
export abstract class PanelView extends Component {
  protected panelWidth = 900;
  protected panelHeight = 1600;
  protected innerWidth = 824;
  private readonly subscriptions: (() => void)[] = [];
  private built = false;
  private refreshQueued = false;
  private dirtyWhileHidden = false;

  /** Builds the panel for the size of its frame; ends quietly when the panel is gone before it is ready. */
  async init(width: number, height: number): Promise<void> {
    this.panelWidth = width;
    this.panelHeight = height;
    this.innerWidth = Math.min(840, Math.max(640, width - SIDE_MARGIN));
    this.node.setSize(width, height);
    await Promise.all([FontManager.ensureLoaded(), this.load()]);
    if (!this.isValid) return;
    this.rebuild();
    this.built = true;
    this.subscribe();
  }

  /** Waits for what the panel can't be built without. */
  protected async load(): Promise<void> {}

  /** Draws everything into the emptied node. */
  protected abstract build(): void;

  /** Registers `requestRefresh` and others with the services whose state the panel shows. */
  protected subscribe(): void {}

  protected watch(...unsubscribers: (() => void)[]): void {
    this.subscriptions.push(...unsubscribers);
  }

  /** Any number of changes within one frame cause one rebuild, in the next frame. */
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
      if (this.node.activeInHierarchy) this.rebuild();
      else this.dirtyWhileHidden = true;
    });
  };

  protected rebuild(): void {
    this.node.destroyChildren();
    this.build();
  }

  protected override onEnable(): void {
    if (!this.dirtyWhileHidden) return;
    this.dirtyWhileHidden = false;
    this.requestRefresh();
  }

  protected override onDestroy(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }
}
