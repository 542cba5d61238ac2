import type { HUDRootBottomNav } from './HUDRootBottomNav';

/**
 * One part of the hub, in a file of its own. When a scene opens, every part first creates its nodes, then all services
 * start, and then every part binds itself to what it shows.
 */
export abstract class HudPart {
  private readonly subscriptions: (() => void)[] = [];

  constructor(protected readonly hub: HUDRootBottomNav) {}

  create(): void {}

  bind(): void {}

  /** Called after `bind`, and when another game has been loaded. */
  refresh(): void {}

  /** Every frame, in real time. */
  update(_deltaSeconds: number): void {}

  /** After `create`, and again whenever the window changes; in design units. */
  layout(_width: number, _height: number): void {}

  /** The scene destroys the nodes; this removes the subscriptions. */
  destroy(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }

  protected watch(...unsubscribers: (() => void)[]): void {
    this.subscriptions.push(...unsubscribers);
  }
}
