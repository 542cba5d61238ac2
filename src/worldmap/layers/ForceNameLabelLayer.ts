import { clamp } from '../../base/rounding';
import { getSectName } from '../../core/save/StartSetupData';
import { GameNode, type Graphics, type Point, stopTweens, TextLayout, tween } from '../../engine';
import { getHubScale, palette, picture, shape, text } from '../../ui';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { listForces } from '../../world/forces/ForceCatalog';
import { type MapChange, MapLayer } from '../MapLayer';
import { type Box, MINOR_SHARE, overlap, PICTURE_SHARE, type SiteRank } from '../markers/SiteLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const PLAQUE = 'textures/common/force_name_plaque';
const FONT_SIZE = 30;
const PLAQUE_HEIGHT = 46;
const PLAQUE_PADDING = 22;
/** The on-screen font sizes at the farthest view and in near views. */
const MIN_SCREEN_FONT_SIZE = 28;
const MAX_SCREEN_FONT_SIZE = 35;
const GAP = 6;
/** Up to this multiple of the fit scale, names are centred on the territory instead of below the headquarters. */
const FAR_VIEW = 1.5;

interface Name {
  readonly owner: string;
  readonly words: string;
  readonly width: number;
  /** The centre of the territory. */
  center: Point;
  /** Made when it is first shown. */
  node: GameNode | null;
  isShown: boolean;
}

/**
 * The names of the forces, always at a readable size: over their territory when zoomed out, below their headquarters
 * when zoomed in. Where two overlap, the stronger force's name is shown.
 */
export class ForceNameLabelLayer extends MapLayer {
  /** The player's sect first, then by descending strength. */
  private names: Name[] = [];
  private laidOutFor = 0;

  constructor(map: WorldMapTilePreview) {
    super(map, 'ForceNameLabelLayer');
  }

  /** Whether the view is zoomed out too far to make out the headquarters. */
  get isFar(): boolean {
    const { camera, settings } = this.map;
    return camera.scale <= FAR_VIEW * Math.max(settings.minScale, camera.fitScale);
  }

  override create(): void {
    const forces = [...listForces()].sort((a, b) => b.level - a.level);
    const owners = [
      { owner: PLAYER_OWNER, words: getSectName() },
      ...forces.map(({ id, name }) => ({ owner: id, words: name })),
    ];
    this.names = owners.map(({ owner, words }) => ({
      owner,
      words,
      width: TextLayout.measure(words, FONT_SIZE) + 2 * PLAQUE_PADDING,
      center: { x: 0, y: 0 },
      node: null,
      isShown: false,
    }));
    this.findCenters();
    this.layOut(true);
  }

  override follow(isAtRest: boolean): void {
    const { isFlying } = this.map.opening;
    const hasLanded = !this.node.active && !isFlying;
    this.node.active = !isFlying;
    if (isFlying || (!isAtRest && this.map.camera.scale === this.laidOutFor)) return;
    this.layOut(hasLanded);
  }

  override refresh({ ownedCellIds }: MapChange): void {
    if (ownedCellIds) this.findCenters();
    this.layOut(false);
  }

  /** A name takes taps like the headquarters that it stands by. */
  override pick(mapX: number, mapY: number): (() => void) | null {
    if (!this.node.active || this.isFar) return null;
    const { x, y } = this.map.camera.mapPointToLocalPoint(mapX, mapY);
    const hit = this.names.find(
      ({ node, isShown, width }) =>
        node &&
        isShown &&
        Math.abs(x - node.x) <= (width / 2) * node.scaleX &&
        Math.abs(y - node.y) <= (PLAQUE_HEIGHT / 2) * node.scaleY,
    );
    return hit ? () => this.map.panels.openHeadquartersMarker(hit.owner) : null;
  }

  /**
   * The height at which a battle at this point leaves the names readable: just above or below the one that it would
   * cover. `reach` is half the battle's height.
   */
  findClearHeight({ x, y }: Point, reach: number): number {
    const covered = this.names.find(
      ({ node, isShown, width }) =>
        node &&
        isShown &&
        Math.abs(x - node.x) <= (width / 2) * node.scaleX &&
        Math.abs(y - node.y) < (PLAQUE_HEIGHT / 2) * node.scaleY + reach,
    )?.node;
    if (!covered || this.isFar) return y;
    const distance = (PLAQUE_HEIGHT / 2) * covered.scaleY + reach;
    return covered.y + (y < covered.y ? -distance : distance);
  }

  /** Owners without land get no position. */
  private findCenters(): void {
    const { cells, camera } = this.map;
    const sums = new Map<string, { x: number; y: number; count: number }>();
    for (const cell of cells.getCells()) {
      const center = cell.isWater ? null : cells.getCellCenter(cell);
      if (!center) continue;
      const sum = sums.get(cell.owner) ?? { x: 0, y: 0, count: 0 };
      sum.x += center[0];
      sum.y += center[1];
      sum.count++;
      sums.set(cell.owner, sum);
    }
    for (const name of this.names) {
      const sum = sums.get(name.owner);
      name.center = sum
        ? camera.mapPointToLocalPoint(sum.x / sum.count, sum.y / sum.count)
        : { x: Number.NaN, y: Number.NaN };
    }
  }

  private layOut(isSudden: boolean): void {
    const { camera, settings, fog } = this.map;
    const { scale } = camera;
    this.laidOutFor = scale;
    const farthest = Math.max(settings.minScale, camera.fitScale);
    const nearness = clamp((scale / farthest - 1) / (FAR_VIEW - 1), 0, 1);
    const letters = MIN_SCREEN_FONT_SIZE + (MAX_SCREEN_FONT_SIZE - MIN_SCREEN_FONT_SIZE) * nearness;
    const nodeScale = (getHubScale() * letters) / FONT_SIZE / scale;
    const taken: Box[] = [];
    for (const name of this.names) {
      const isKnown = name.owner === PLAYER_OWNER || fog.isForceKnown(name.owner);
      const seat = isKnown ? this.findSeat(name) : null;
      const isFree = (place: Box) => !taken.some(other => overlap(place, other));
      const box = isKnown ? this.listPlaces(name, seat, nodeScale).find(isFree) : undefined;
      if (box) {
        taken.push(box);
        if (seat) taken.push(seat);
        name.node ??= this.build(name);
        name.node.setPosition(box.x, box.y).setScale(nodeScale);
      }
      show(name, box !== undefined, isSudden);
      let rank: SiteRank = 'major';
      if (seat && !box) {
        const small = shrink(seat);
        rank = isFree(small) ? 'minor' : 'hidden';
        if (rank === 'minor') taken.push(small);
      }
      this.map.layers.headquarters.setRank(name.owner, rank);
    }
  }

  /** The opaque box of the headquarters picture, or null if the name is centred on the territory. */
  private findSeat({ owner }: Name): Box | null {
    const { headquarters, playerSect } = this.map.layers;
    const isPlayer = owner === PLAYER_OWNER;
    if (this.isFar && !isPlayer) return null;
    const box = (isPlayer ? playerSect : headquarters).getBox(owner);
    return box && { ...box, halfWidth: box.halfWidth * PICTURE_SHARE };
  }

  /** Lists candidate positions: below the headquarters, or above it if a stronger force's name is in the way. */
  private listPlaces({ center, width }: Name, seat: Box | null, nodeScale: number): Box[] {
    if (Number.isNaN(center.x)) return [];
    const size = {
      halfWidth: (width / 2 + GAP) * nodeScale,
      halfHeight: (PLAQUE_HEIGHT / 2 + GAP / 2) * nodeScale,
    };
    if (!seat) return this.isFar ? [{ ...center, ...size }] : [];
    const distance = seat.halfHeight + (GAP + PLAQUE_HEIGHT / 2) * nodeScale;
    return [-distance, distance].map(up => ({ x: seat.x, y: seat.y + up, ...size }));
  }

  private build({ owner, words, width }: Name): GameNode {
    const node = this.node.addChild(new GameNode(`ForceName_${owner}`));
    node.active = false;
    node.opacity = 0;
    if (owner === PLAYER_OWNER) {
      shape(node, drawing => drawOwnPlaque(drawing, width)).node.setSize(width, PLAQUE_HEIGHT);
      text(node, words, { size: FONT_SIZE, color: palette.paper, bold: true });
      return node;
    }
    addNamePlaque(node, words, width, PLAQUE_HEIGHT, FONT_SIZE);
    return node;
  }
}

export function addNamePlaque(
  node: GameNode,
  words: string,
  width: number,
  height: number,
  size: number,
): void {
  picture(node, PLAQUE, {
    width,
    height,
    sliced: true,
    fallback: (drawing, w, h) =>
      drawing
        .roundRect(-w / 2, -h / 2, w, h, 8)
        .fill(palette.inkDeep, 0.86)
        .stroke(palette.gold, 2),
  });
  const outline = { color: palette.inkDeep, width: 2 };
  text(node, words, { size, color: palette.parchment, bold: true, outline });
}

/** A cinnabar ribbon with forked ends, so that the sect's name stands out among the dark plaques. */
function drawOwnPlaque(drawing: Graphics, width: number): void {
  const [right, top] = [width / 2, PLAQUE_HEIGHT / 2];
  for (const side of [-1, 1]) {
    drawing
      .moveTo(side * (right - 4), top - 8)
      .lineTo(side * (right + 24), top - 8)
      .lineTo(side * (right + 12), 0)
      .lineTo(side * (right + 24), 8 - top)
      .lineTo(side * (right - 4), 8 - top)
      .fill(0x7e2418)
      .stroke(palette.goldBright, 2);
  }
  drawing
    .roundRect(-right, -top, width, PLAQUE_HEIGHT, 6)
    .fill(palette.cinnabar)
    .stroke(palette.goldBright, 3);
}

function shrink({ x, y, halfWidth, halfHeight }: Box): Box {
  return { x, y, halfWidth: MINOR_SHARE * halfWidth, halfHeight: MINOR_SHARE * halfHeight };
}

function show(name: Name, isShown: boolean, isSudden: boolean): void {
  const { node } = name;
  if (!node || (name.isShown === isShown && !isSudden)) return;
  name.isShown = isShown;
  stopTweens(node);
  if (isShown) node.active = true;
  if (isSudden) {
    node.opacity = isShown ? 255 : 0;
    node.active = isShown;
    return;
  }
  if (isShown) tween(node).to(0.3, { opacity: 255 }, 'quadOut').start();
  else {
    const hide = () => {
      node.active = false;
    };
    tween(node).to(0.25, { opacity: 0 }, 'quadIn').call(hide).start();
  }
}
