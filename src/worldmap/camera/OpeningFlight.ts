import { OpeningGuideService } from '../../hud/services/OpeningGuideService';
import { TransitionManager } from '../../shell/transition/TransitionManager';
import { openHerdCell } from '../panels/openHerdCell';
import type { WorldMapFocusTarget } from '../services/WorldMapFocusService';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const SHORTEST_FLIGHT_SECONDS = 0.1;

/** Shows the whole continent while the clouds part, then zooms in on one point. */
export class OpeningFlight {
  /** True from the overview until the camera has landed. */
  isActive = false;
  isFlying = false;
  private target: WorldMapFocusTarget = { x: 0, y: 0 };
  private seconds = 0;
  private releaseInput: (() => void) | null = null;

  constructor(private readonly map: WorldMapTilePreview) {}

  begin(target: WorldMapFocusTarget): void {
    const { camera, input } = this.map;
    this.isActive = true;
    this.seconds = 0;
    this.releaseInput = input.lock();
    camera.showWholeMap(camera.overviewScale);
    this.map.rest();
    this.setTarget(target);
  }

  /** Changes the destination. A flight in progress turns towards it from where it is. */
  redirect(target: WorldMapFocusTarget): void {
    this.setTarget(target);
    if (this.isFlying) void this.fly();
  }

  /** Waits for the clouds to part, so that the player sees the continent. */
  update(deltaSeconds: number): void {
    if (!this.isActive || this.isFlying || TransitionManager.isActive()) return;
    this.seconds += deltaSeconds;
    if (this.seconds >= this.map.settings.openingOverviewHold) void this.fly();
  }

  /** Handles a resize. A flight in progress keeps its destination. */
  fitWindow(): void {
    const { camera } = this.map;
    if (!this.isFlying) camera.showWholeMap(camera.overviewScale);
  }

  private setTarget(target: WorldMapFocusTarget): void {
    const { layers, settings } = this.map;
    this.target = { ...target };
    void layers.tiles.preloadAround(target.x, target.y, settings.openingTargetTilePreloadRadius);
  }

  private async fly(): Promise<void> {
    const { camera, settings } = this.map;
    const { target } = this;
    this.isFlying = true;
    const view = camera.viewOf(target.x, target.y, camera.landingScale);
    await camera.moveTo(view, Math.max(SHORTEST_FLIGHT_SECONDS, settings.openingFlyDuration));
    // A redirected flight ends with the move to its last target.
    if (this.map.isValid && target === this.target) this.land();
  }

  private land(): void {
    this.isFlying = false;
    this.isActive = false;
    this.map.memory.hasFlown = true;
    this.map.camera.keepInside();
    this.releaseInput?.();
    this.map.rest();
    OpeningGuideService.notifyWorldReady();
    openHerdCell(this.map, this.target.beastTideGroupId);
  }
}
