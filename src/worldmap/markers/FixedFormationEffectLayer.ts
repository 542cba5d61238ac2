/*
 * Shows animated rings on the map for the formations in effect on explored cells. Changes only
 * mark the set as stale, and the next update reads it again, so several changes in one frame cost
 * one pass. Reading reconciles the existing rings with the wanted ones and starts loading the
 * pictures of a type when it is first needed. Drawing then gives every visible ring the current
 * frame, whether the set, the view, the clock or a finished load asked for it.
 */
import type { FixedFormationType } from '../../catalogs/recipes/FormationTypes';
import { Assets, type Frame, GameNode, Sprite } from '../../engine';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import type { WorldCell } from '../../world/cells/WorldCell';
import { type MapChange, MapLayer } from '../MapLayer';
import { getEffectCircle, selectShownFormations } from '../services/formationEffects';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const FRAME_COUNT = 12;
/**
 * With 12 frames, a full turn takes 1.5 seconds.
 */
const FRAME_SECONDS = 0.125;

interface Effect {
  readonly type: FixedFormationType;
  readonly sprite: Sprite;
}

/** The turning ring of a fixed formation, one for each explored cell in view. All rings show the same frame. */
export class FixedFormationEffectLayer extends MapLayer {
  /**
   * Holds at most one ring per cell, keyed by the cell object itself.
   */
  private readonly effects = new Map<WorldCell, Effect>();
  /** Null while a type is loading, and for good when one of its frames is missing. */
  private readonly frames = new Map<FixedFormationType, readonly Frame[] | null>();
  private isStale = false;
  private isAnimating = true;
  private frameIndex = 0;
  private seconds = 0;

  constructor(map: WorldMapTilePreview) {
    super(map, 'WorldFixedFormationEffectLayer');
  }

  override create(): void {
    this.watch(
      WorldFixedFormationService.onChanged(() => {
        this.isStale = true;
      }),
    );
    this.readFormations();
  }

  override refresh({ ownedCellIds, exploredCellIds, headquarters }: MapChange): void {
    if (ownedCellIds || exploredCellIds || headquarters) this.isStale = true;
  }

  /** The rings stand still while the view is too far for the detailed tiles. */
  override follow(): void {
    const { camera, settings } = this.map;
    // Between the two limits neither branch applies and the last state holds, so a zoom that
    // hovers there does not make the rings start and stop.
    if (camera.scale <= settings.detailTilesExitScale) this.isAnimating = false;
    else if (camera.scale >= settings.detailTilesEnterScale) this.isAnimating = true;
    this.draw();
  }

  override update(deltaSeconds: number): void {
    // Comes before the animation check, so that rings appear and vanish even while they stand
    // still.
    if (this.isStale) this.readFormations();
    if (!this.isAnimating) return;
    this.seconds += deltaSeconds;
    if (this.seconds < FRAME_SECONDS) return;
    // A slow frame skips pictures instead of slowing the turn. With 0.3 seconds gathered, the
    // index moves by 2 and 0.05 seconds are carried over.
    this.frameIndex = (this.frameIndex + Math.floor(this.seconds / FRAME_SECONDS)) % FRAME_COUNT;
    this.seconds %= FRAME_SECONDS;
    this.draw();
  }

  private readFormations(): void {
    const { cells, fog } = this.map;
    // Cleared before reading, so a change reported from here on marks the set again.
    this.isStale = false;
    const wanted = new Map<WorldCell, FixedFormationType>();
    for (const { cellId, formationType } of selectShownFormations(
      WorldFixedFormationService.listEffectiveFormations(),
    )) {
      const cell = cells.getCellById(cellId);
      if (cell && fog.isCellRevealed(cell)) wanted.set(cell, formationType);
    }
    for (const [cell, { type, sprite }] of this.effects) {
      // A cell whose type has changed also loses its ring here and gets a new one in the loop
      // below. Deleting from a map while iterating over it is well defined.
      if (wanted.get(cell) === type) continue;
      sprite.node.destroy();
      this.effects.delete(cell);
    }
    for (const [cell, type] of wanted) if (!this.effects.has(cell)) this.addEffect(cell, type);
    this.draw();
  }

  private addEffect(cell: WorldCell, type: FixedFormationType): void {
    const circle = getEffectCircle(cell);
    const { x, y } = this.map.camera.mapPointToLocalPoint(circle.x, circle.y);
    const node = this.node.addChild(new GameNode(`FixedFormationEffect_${type}_${cell.id}`));
    node.setPosition(x, y).setSize(circle.diameter, circle.diameter);
    this.effects.set(cell, { type, sprite: node.addComponent(Sprite) });
    // Tests for the key and not the value, because null already means that a load was started.
    if (!this.frames.has(type)) void this.loadFrames(type);
  }

  private async loadFrames(type: FixedFormationType): Promise<void> {
    // Set before the first await, so further rings of this type do not start a second load.
    this.frames.set(type, null);
    const frames = await Promise.all(
      Array.from({ length: FRAME_COUNT }, (_, index) =>
        Assets.loadFrame(`textures/formation/world_fx/fixed_${type}/${index + 1}`),
      ),
    );
    // The layer may have been destroyed during the load. One missing frame leaves the type at
    // null, and its rings stay hidden.
    if (!this.node.isValid || !frames.every(frame => frame !== null)) return;
    this.frames.set(type, frames);
    this.draw();
  }

  private draw(): void {
    const { camera } = this.map;
    for (const { type, sprite } of this.effects.values()) {
      const { node } = sprite;
      const frame = this.frames.get(type)?.[this.frameIndex];
      // A ring without a frame is hidden. The margin is the ring's width on screen, so it does not
      // vanish while part of it is still in view.
      node.active = !!frame && camera.isMapLocalPointVisible(node.x, node.y, node.width * camera.scale);
      if (frame && node.active) sprite.frame = frame;
    }
  }
}
