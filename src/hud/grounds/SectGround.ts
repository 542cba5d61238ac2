import { Component, GameNode, View } from '../../engine';
import type { PeakId } from '../../members/peaks';
import { getHubScale, getWindowGrowth, isWideWindow, picture, WIDEST_GROWTH } from '../../ui';
import { SECT_GROUND_SIZE, sectGrounds } from '../../ui/places/sectGrounds';
import { DESIGN_WIDTH } from '../../ui/ScreenAdapter';
import { type BuildingEntry, getBuildingEntry } from '../BuildingTable';

const [PAINTING_WIDTH, PAINTING_HEIGHT] = SECT_GROUND_SIZE;
/** Design units for a pixel of the painting. */
const UNITS = DESIGN_WIDTH / PAINTING_WIDTH;
/** Building pictures are painted larger than they are shown. */
const BUILDING_SCALE = 0.66;
/** Where a building meets the ground, from the top of its picture. */
const BASE_LINE = 0.92;
const SIGN_SIZE = 132;
/** Any lower, and the main quest's tracker would cover the gate's sign on a tablet. */
const LOWEST_SIGN_Y = -700;
const WINGS_ASPECT = 16 / 9;

/**
 * The land of one peak: the painting and the buildings on its terraces. Its own size is what pans and zooms: as wide as
 * the window where that is wider than the painting.
 */
export class SectGround extends Component {
  private wings!: GameNode;
  private land!: GameNode;
  private readonly signs: GameNode[] = [];
  private wingsPath = '';
  private stopResizing: (() => void) | null = null;

  build(peak: PeakId): void {
    const ground = sectGrounds[peak];
    this.wings = this.node.addChild(new GameNode('Wings'));
    this.wingsPath = ground.wings;
    this.land = this.node.addChild(new GameNode('Land'));
    picture(this.land, ground.picture, { width: DESIGN_WIDTH, height: PAINTING_HEIGHT * UNITS });
    // What stands lower on the picture is nearer and covers what is behind it.
    const spots = Object.entries(ground.buildings).sort(([, a], [, b]) => a[1] - b[1]);
    for (const [id, spot] of spots) this.placeBuilding(getBuildingEntry(id)!, spot);
    this.fit();
    this.stopResizing = View.onResized(() => this.fit());
  }

  /** A building's node in the scene; null when the building is on another peak. */
  static findBuilding(scene: GameNode | null, buildingId: string): GameNode | null {
    const entry = getBuildingEntry(buildingId);
    return (entry && scene?.find(`SceneMap/Land/${entry.node}`)) ?? null;
  }

  protected override onDestroy(): void {
    this.stopResizing?.();
  }

  private placeBuilding({ id, node, sign }: BuildingEntry, [x, y]: readonly [number, number]): void {
    const building = this.land.addChild(new GameNode(node));
    const art = picture(building, `textures/sect_base/buildings/${id}`, { name: 'Art' });
    const { frame } = art;
    const size = (frame?.width ?? 420) * BUILDING_SCALE * UNITS;
    art.node.setSize(size, size);
    building.setSize(size, size);
    building.setPosition(
      (x - PAINTING_WIDTH / 2) * UNITS,
      (PAINTING_HEIGHT / 2 - y) * UNITS + size * (BASE_LINE - 0.5),
    );
    const side = x < PAINTING_WIDTH / 2 ? -1 : 1;
    const place = {
      x: side * size * 0.42,
      y: Math.max(-size * 0.3, LOWEST_SIGN_Y - building.y),
      width: SIGN_SIZE,
    };
    this.signs.push(picture(building, sign, { name: 'Sign', ...place }).node);
  }

  private fit(): void {
    const growth = getWindowGrowth();
    const isWide = growth > WIDEST_GROWTH;
    const scale = isWide ? 1 : growth;
    this.land.setScale(scale);
    for (const sign of this.signs) sign.setScale(isWideWindow() ? getHubScale() : 1);
    this.node.setSize(Math.max(DESIGN_WIDTH * scale, View.visibleWidth), PAINTING_HEIGHT * UNITS * scale);
    this.wings.active = isWide;
    if (isWide && this.wings.children.length === 0) this.spreadWings();
  }

  /** Extends the landscape beside the painting with mirrored copies until it fills the window. */
  private spreadWings(): void {
    const height = PAINTING_HEIGHT * UNITS;
    const width = height * WINGS_ASPECT;
    for (const side of [0, -1, 1])
      picture(this.wings, this.wingsPath, { x: side * width, width, height }).flipX = side !== 0;
  }
}
