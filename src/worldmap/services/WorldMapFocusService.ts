import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';

/** A point of the world, and whose route shall be lit there. */
export interface WorldMapFocusTarget {
  x: number;
  y: number;
  npcWarId?: string;
  beastTideGroupId?: string;
}

type FocusHandler = (x: number, y: number, zoomIn: boolean, target: WorldMapFocusTarget) => void;

/** Where screens that show a place meet the world map: an open one moves at once, a closed one opens there. */
export class WorldMapFocusService {
  private static activeHandler: FocusHandler | null = null;
  private static pending: { target: WorldMapFocusTarget; save: GameSave | null } | null = null;

  /** For the open map; returns what ends it. */
  static register(handler: FocusHandler): () => void {
    WorldMapFocusService.activeHandler = handler;
    return () => {
      if (WorldMapFocusService.activeHandler === handler) WorldMapFocusService.activeHandler = null;
    };
  }

  static focusCurrent(x: number, y: number, zoomIn: boolean): boolean {
    return WorldMapFocusService.focusTarget({ x, y }, zoomIn);
  }

  /** False when no map is open. */
  static focusTarget(target: WorldMapFocusTarget, zoomIn: boolean): boolean {
    WorldMapFocusService.activeHandler?.(target.x, target.y, zoomIn, target);
    return WorldMapFocusService.activeHandler !== null;
  }

  static queuePending({ x, y, npcWarId, beastTideGroupId }: WorldMapFocusTarget): void {
    const target = { x, y, npcWarId, beastTideGroupId };
    WorldMapFocusService.pending = { target, save: GameSaveService.getCachedCurrentSave() };
  }

  /** What the last game wanted to see means nothing to another one. */
  static consumePending(): WorldMapFocusTarget | null {
    const asked = WorldMapFocusService.pending;
    WorldMapFocusService.pending = null;
    return asked?.save === GameSaveService.getCachedCurrentSave() ? (asked?.target ?? null) : null;
  }
}
