import { GameNode } from '../engine';
import type { WorldMapTilePreview } from './WorldMapTilePreview';

/** Describes a change in the game, so that each layer can redraw the affected parts. */
export interface MapChange {
  /** Cells that changed hands. */
  readonly ownedCellIds?: readonly string[];
  /** Cells that were newly explored or scouted. */
  readonly exploredCellIds?: readonly string[];
  /** The sect's headquarters has moved. */
  readonly headquarters?: true;
}

/** One layer of the world map. Its node is as large as the map and moves with it. */
export abstract class MapLayer {
  readonly node: GameNode;
  private readonly subscriptions: (() => void)[] = [];

  constructor(
    protected readonly map: WorldMapTilePreview,
    name: string,
  ) {
    this.node = new GameNode(name);
  }

  /** Called once, when the cells, the headquarters and the fog state are available. */
  create(): void {}

  /**
   * Called after the camera has moved, at most once per frame, so it must be cheap. `isAtRest` is true at the end of a
   * gesture, when view-dependent content may be updated.
   */
  follow(_isAtRest: boolean): void {}

  refresh(_change: MapChange): void {}

  /** Called every frame in real time. During the opening flight, only for the travellers. */
  update(_deltaSeconds: number): void {}

  /** Hit-tests a map point. Returns the tap action of this layer's object there, if any. */
  pick(_mapX: number, _mapY: number): (() => void) | null {
    return null;
  }

  /** Removes external registrations. The node itself is destroyed with the map. */
  destroy(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }

  protected watch(...unsubscribers: (() => void)[]): void {
    this.subscriptions.push(...unsubscribers);
  }
}
