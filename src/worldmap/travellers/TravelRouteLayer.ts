import { getDistance } from '../../base/MapPoint';
import { Assets, type Color, type Frame, GameNode, type Point, Sprite, View } from '../../engine';
import { getHubScale, palette } from '../../ui';
import { MapLayer } from '../MapLayer';
import { MapLines } from '../shapes/MapLines';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { CAMP_STYLES } from './markerStyle';
import type { Camp, Route, Traveller } from './Traveller';

const MAX_ROUTES = 12;
const MAX_ARROWS = 96;
const ARROW = 'textures/markers/task_route_arrow';
/** In screen units. The spacing is between this and twice as much, so that arrows keep their places during a zoom. */
const MIN_ARROW_SPACING = 150;
const ARROW_SPEED = 80;
const ARROW_MARGIN = 40;
/** Arrows fade in and out over this distance at the ends of a route. */
const ARROW_FADE = 40;
const MIN_SEGMENT = 0.01;

type Routed = Traveller & { readonly route: Route };

/** The routes to draw, most important first. The one in focus leads, whatever its rank. */
export function chooseRoutes(travellers: readonly Traveller[], focusedKey: string | null): Routed[] {
  const isFocused = ({ key }: Traveller) => Number(key === focusedKey);
  return travellers
    .filter((one): one is Routed => !!one.route && (!one.route.isOnlyShownInFocus || one.key === focusedKey))
    .sort(
      (a, b) =>
        isFocused(b) - isFocused(a) ||
        (b.route.importance ?? 0) - (a.route.importance ?? 0) ||
        b.route.startedAtMonth - a.route.startedAtMonth ||
        (a.key < b.key ? 1 : -1),
    )
    .slice(0, MAX_ROUTES);
}

interface Path {
  /** In the map's local space. */
  readonly points: readonly Point[];
  readonly length: number;
  readonly color: Color;
  readonly isFocused: boolean;
}

/** The range of distances along one axis of a segment that lies between two bounds. */
function clip(start: number, direction: number, low: number, high: number): [number, number] {
  const [a, b] = [(low - start) / direction, (high - start) / direction];
  return a < b ? [a, b] : [b, a];
}

/** The lines of the routes, which are redrawn only when they change, and the arrows that flow along them. */
export class TravelRouteLayer extends MapLayer {
  private readonly lines = this.node.addChild(new GameNode('Routes'));
  private readonly arrowLayer = this.node.addChild(new GameNode('RouteArrows'));
  private readonly arrows: Sprite[] = [];
  private arrowFrame: Frame | null = null;
  private paths: Path[] = [];
  private signature = '';
  /** How far the arrows have flowed, in local units. */
  private phase = 0;

  constructor(map: WorldMapTilePreview) {
    super(map, 'TravelRouteLayer');
  }

  override create(): void {
    void this.loadArrow();
  }

  /** Without the picture, routes are plain lines. */
  private async loadArrow(): Promise<void> {
    this.arrowFrame = await Assets.loadFrame(ARROW, 'world_map');
    if (!this.arrowFrame) console.warn(`[WorldMapTilePreview] 未加载动态行军箭纹: ${ARROW}`);
  }

  /** Called by the `TravellerLayer` whenever it has listed its sources again or the focus has moved. */
  show(travellers: readonly Traveller[], focusedKey: string | null): void {
    const chosen = chooseRoutes(travellers, focusedKey);
    const signature = JSON.stringify([
      focusedKey,
      chosen.map(({ key, camp, route }) => [key, camp, route.points]),
    ]);
    if (signature === this.signature) return;
    this.signature = signature;
    this.lines.destroyChildren();
    this.paths = chosen.map(({ key, camp, route }) => this.addLine(key, camp, route, key === focusedKey));
  }

  /** Arrows exist only on the parts of the routes that are on screen. */
  override update(deltaSeconds: number): void {
    if (!this.arrowFrame) return;
    const unit = getHubScale() / this.map.camera.scale;
    this.phase += ARROW_SPEED * unit * deltaSeconds;
    let used = 0;
    for (const path of this.paths) used = this.placeArrows(path, unit, used);
    for (let i = used; i < this.arrows.length; i++) this.arrows[i]!.node.active = false;
  }

  private addLine(key: string, camp: Camp, route: Route, isFocused: boolean): Path {
    const points = route.points
      .map(({ x, y }) => this.map.camera.mapPointToLocalPoint(x, y))
      .filter((point, i, all) => i === 0 || getDistance(all[i - 1]!, point) > MIN_SEGMENT);
    const color = CAMP_STYLES[camp][isFocused ? 'bright' : 'color'];
    const width = getHubScale() * ((camp === 'hostile_to_player' ? 7 : 5.5) + (isFocused ? 3 : 0));
    // Later routes matter less, so they go underneath.
    new MapLines(this.lines.addChild(new GameNode(`Route_${key}`), 0), [
      { width: width + 7, tint: { color: palette.paper, alpha: isFocused ? 1 : 0.7 } },
      { width, tint: { color, alpha: 1 } },
    ]).setCourses([{ points, isClosed: false }]);
    const length = points.reduce((sum, point, i) => sum + getDistance(points[i - 1] ?? point, point), 0);
    return { points, length, color, isFocused };
  }

  /** Returns the number of arrows in use afterwards. */
  private placeArrows({ points, length, color, isFocused }: Path, unit: number, firstFree: number): number {
    const { x: viewX, y: viewY, scale } = this.map.camera.view;
    const reachX = View.visibleWidth / 2 + ARROW_MARGIN;
    const reachY = View.visibleHeight / 2 + ARROW_MARGIN;
    const spacing = 2 ** Math.ceil(Math.log2(MIN_ARROW_SPACING * unit));
    const size = isFocused ? 1.25 : 1;
    let used = firstFree;
    let walked = 0;
    for (let i = 1; i < points.length; i++) {
      const from = points[i - 1]!;
      const to = points[i]!;
      const span = getDistance(from, to);
      const [dx, dy] = [(to.x - from.x) / span, (to.y - from.y) / span];
      const [enterX, leaveX] = clip(from.x, dx, (-reachX - viewX) / scale, (reachX - viewX) / scale);
      const [enterY, leaveY] = clip(from.y, dy, (-reachY - viewY) / scale, (reachY - viewY) / scale);
      const end = Math.min(span, leaveX, leaveY);
      const offset = this.phase - walked;
      let along = offset + Math.ceil((Math.max(0, enterX, enterY) - offset) / spacing) * spacing;
      for (; along < end && used < MAX_ARROWS; along += spacing) {
        const strength = Math.min(1, Math.min(walked + along, length - walked - along) / (ARROW_FADE * unit));
        const arrow = (this.arrows[used++] ??= this.buildArrow());
        arrow.tint = color;
        arrow.node.active = true;
        arrow.node.angle = (Math.atan2(dy, dx) * 180) / Math.PI;
        arrow.node.setPosition(from.x + dx * along, from.y + dy * along);
        arrow.node.setScale(unit).setSize(58 * size, 30 * size);
        arrow.node.opacity = 255 * strength;
      }
      walked += span;
    }
    return used;
  }

  private buildArrow(): Sprite {
    const arrow = this.arrowLayer.addChild(new GameNode('RouteArrow')).addComponent(Sprite);
    arrow.frame = this.arrowFrame;
    return arrow;
  }
}
