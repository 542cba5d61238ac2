import { perSave } from '../../core/save/currentSave';

/** A world point to focus on, and what to select there. */
export interface WorldMapFocusTarget {
  x: number;
  y: number;
  npcWarId?: string;
  beastTideGroupId?: string;
}

type FocusHandler = (x: number, y: number, zoomIn: boolean, target: WorldMapFocusTarget) => void;

/** Lets other screens focus the world map on a point: an open map moves at once, a closed one opens there. */
export class WorldMapFocusService {
  private static activeHandler: FocusHandler | null = null;
  /** Loading another game drops the target. */
  private static readonly getPending = perSave((): { target: WorldMapFocusTarget | null } => ({
    target: null,
  }));

  /** Called by the open map. Returns an unregister function. */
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

  static queuePending(target: WorldMapFocusTarget): void {
    WorldMapFocusService.getPending().target = { ...target };
  }

  static consumePending(): WorldMapFocusTarget | null {
    const pending = WorldMapFocusService.getPending();
    const { target } = pending;
    pending.target = null;
    return target;
  }
}
