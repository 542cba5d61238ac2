import { GameNode } from '../engine';
import type { WorldMapTilePreview } from './WorldMapTilePreview';

/** What has changed in the game; a layer draws anew what it shows of that. */
export interface MapChange {
  /** Cells that changed hands. */
  readonly ownedCellIds?: readonly string[];
  /** Cells that the sect has explored or seen from afar since. */
  readonly exploredCellIds?: readonly string[];
  /** The sect's seat has moved. */
  readonly headquarters?: true;
}

/** One sheet of the world map, in a file of its own. Its node is as large as the map and moves with it. */
export abstract class MapLayer {
  readonly node: GameNode;
  private readonly subscriptions: (() => void)[] = [];

  constructor(
    protected readonly map: WorldMapTilePreview,
    name: string,
  ) {
    this.node = new GameNode(name);
  }

  /** Once: the land is there, the sect has its seat and the fog is known. */
  create(): void {}

  /**
   * The camera has moved, at most once a frame: only what is cheap. `isAtRest` ends a gesture: then whatever depends
   * on what is in view may be brought up to date.
   */
  follow(_isAtRest: boolean): void {}

  refresh(_change: MapChange): void {}

  /** Every frame in real time, except while the opening flight is on its way. */
  update(_deltaSeconds: number): void {}

  /** What stands on this layer under a point of the map, as what a tap on it does. */
  pick(_mapX: number, _mapY: number): (() => void) | null {
    return null;
  }

  /** The node goes with the map; what was registered elsewhere is given back here. */
  destroy(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }

  protected watch(...unsubscribers: (() => void)[]): void {
    this.subscriptions.push(...unsubscribers);
  }
}
