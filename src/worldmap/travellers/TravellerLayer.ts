import { reportError } from '../../base/guard';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode } from '../../engine';
import { getHubScale } from '../../ui';
import { MapLayer } from '../MapLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { assignDetails, hideCrowdedLabels } from './displayBudget';
import type { Traveller, TravellerSource } from './Traveller';
import { type Stage, TravellerView, type ViewFrame } from './TravellerView';
import { TRAVELLER_SOURCES } from './travellerSources';
import { BattleEffects, buildDeathBurst } from './widgets/effects';

/** Below this camera scale, travellers are dots. */
const DETAIL_SCALE = 20 / 62;
/** The size of the markers that stay in a far view. */
const FAR_SIZE = 0.62;
/** In screen units beyond the window's edge: travellers are drawn within the first, and keep their nodes within the second. */
const DRAW_MARGIN = 260;
const KEEP_MARGIN = 600;
/** The shift between parties that stand on the same spot. */
const FAN_STEP = 48;
const MIN_TAP_RADIUS = 30;
/** How far a battle reaches above and below its centre, in marker units. */
const BATTLE_REACH = 72;
const MAX_DEATH_BURSTS = 6;
/** Catches changes that no service announces. */
const SAFETY_RELIST_SECONDS = 30;

/**
 * Everything that moves on the map. Sources say who is where (`Traveller.ts`); this layer keeps a view for each key,
 * moves it every frame to its position at the visual month, and shares out the detailed markers.
 */
export class TravellerLayer extends MapLayer {
  private readonly stage: Stage = {
    battles: new BattleEffects(this.node.addChild(new GameNode('Battles'))),
    dots: this.node.addChild(new GameNode('Dots')),
    markers: this.node.addChild(new GameNode('Markers')),
  };
  private readonly bursts = this.node.addChild(new GameNode('DeathBursts'));

  /** The views of each source by key, in the order of the table. */
  private readonly families = new Map<TravellerSource, Map<string, TravellerView>>();
  private readonly staleSources = new Set<TravellerSource>();
  /** All views, topmost first. */
  private views: TravellerView[] = [];
  private needsArranging = false;
  /** Markers that are playing their last animation, by key. */
  private readonly leaving = new Map<string, GameNode>();
  private focusedKey: string | null = null;
  private clock = 0;
  private relistedAt = 0;

  constructor(map: WorldMapTilePreview) {
    super(map, 'TravellerLayer');
  }

  override create(): void {
    for (const source of TRAVELLER_SOURCES) this.addSource(source);
    this.watch(
      GameTimeService.onMonthPassed(() => this.refresh(), { label: 'WorldMapTravellers', phase: 'ui' }),
    );
  }

  /** Adds a family beneath the existing ones. */
  addSource(source: TravellerSource): void {
    this.families.set(source, new Map());
    this.watch(...(source.watch?.(() => this.staleSources.add(source), this.map) ?? []));
    this.relist(source);
    // The first positions read the terrain along every route, which is better done before the map is shown.
    this.locate([...this.families.get(source)!.values()]);
  }

  /** Lists every source again in the next frame. */
  override refresh(): void {
    this.relistedAt = this.clock;
    for (const source of this.families.keys()) this.staleSources.add(source);
  }

  /** Highlights a traveller's route and gives it a marker before all others, until it leaves the map. */
  focus(key: string | null): void {
    this.focusedKey = key;
    this.needsArranging = true;
  }

  override update(deltaSeconds: number): void {
    this.clock += deltaSeconds;
    if (this.clock - this.relistedAt >= SAFETY_RELIST_SECONDS) this.refresh();
    for (const source of this.staleSources) this.relist(source);
    if (this.needsArranging) this.arrange();
    this.draw({
      deltaSeconds,
      clock: this.clock,
      isTimeFlowing: GameTimeService.isFlowing(),
      unit: this.unit,
      dotUnit: getHubScale() / this.map.camera.scale,
    });
  }

  /** Markers come before dots, which they cover. Among dots the nearest wins. */
  override pick(mapX: number, mapY: number): (() => void) | null {
    const { camera } = this.map;
    const { unit } = this;
    const { x, y } = camera.mapPointToLocalPoint(mapX, mapY);
    const reach = (MIN_TAP_RADIUS * getHubScale()) / camera.scale;
    const getGap = (view: TravellerView) => Math.hypot(x - view.getShownX(unit), y - view.y);
    const isOnMarker = (view: TravellerView) =>
      view.detail === 'marker' &&
      (getGap(view) <= reach ||
        view.marker?.contains((x - view.getShownX(unit)) / unit, (y - view.y) / unit));
    const hit =
      this.views.find(isOnMarker) ??
      this.views
        .filter(view => view.detail === 'dot' && getGap(view) <= reach)
        .sort((a, b) => getGap(a) - getGap(b))[0];
    return hit ? () => hit.traveller.open() : null;
  }

  /** Marks the death of one of a party's fighters. */
  playDeathBurst(key: string): void {
    const view = this.find(key);
    if (!view || view.detail === 'hidden' || this.bursts.children.length >= MAX_DEATH_BURSTS) return;
    buildDeathBurst(this.bursts).setPosition(view.getShownX(this.unit), view.y).setScale(this.unit);
  }

  /** Turns a party's marker to ash. The animation plays to its end even if the party is no longer listed. */
  playFallenFade(key: string): void {
    const view = this.find(key);
    if (view) this.release(view)?.playFallen();
  }

  /** Whether travellers get detailed markers. */
  get isNear(): boolean {
    return this.map.camera.scale >= DETAIL_SCALE;
  }

  /** The local length of a marker unit. Markers keep their size on screen, so that they stay readable. */
  private get unit(): number {
    return ((this.isNear ? 1 : FAR_SIZE) * getHubScale()) / this.map.camera.scale;
  }

  private find(key: string): TravellerView | undefined {
    return this.views.find(({ traveller }) => traveller.key === key);
  }

  /** A source that fails shows nobody until it is listed again. */
  private relist(source: TravellerSource): void {
    this.staleSources.delete(source);
    this.needsArranging = true;
    const before = this.families.get(source)!;
    const family = new Map<string, TravellerView>();
    let travellers: Traveller[] = [];
    try {
      travellers = source.list(this.map);
    } catch (error) {
      reportError(source.name, error);
    }
    for (const traveller of travellers) {
      const view = before.get(traveller.key) ?? new TravellerView(this.stage, source, traveller);
      view.renew(traveller);
      family.set(traveller.key, view);
      if (traveller.vanishesInto) this.vanish(view);
    }
    for (const [key, view] of before) if (!family.has(key)) view.dropNodes();
    this.families.set(source, family);
  }

  private vanish(view: TravellerView): void {
    const { x, y } = view.traveller.vanishesInto!;
    const goal = this.map.camera.mapPointToLocalPoint(x, y);
    const { unit } = this;
    view.marker?.show(view.traveller.describe(), false, 0);
    this.release(view)?.playVanishing({
      x: (goal.x - view.getShownX(unit)) / unit,
      y: (goal.y - view.y) / unit,
    });
  }

  private release(view: TravellerView) {
    const marker = view.releaseMarker();
    if (marker) this.leaving.set(view.traveller.key, marker.node);
    return marker;
  }

  /** Orders the views, fans out those on one spot and redraws the routes. */
  private arrange(): void {
    this.needsArranging = false;
    const views = [...this.families.values()].flatMap(family => [...family.values()]);
    const travellers = views.map(({ traveller }) => traveller);
    if (!travellers.some(({ key }) => key === this.focusedKey)) this.focusedKey = null;
    this.map.layers.routes.show(travellers, this.focusedKey);
    this.locate(views);
    this.views = views.sort((a, b) => getUrgency(b.traveller) - getUrgency(a.traveller));
    fanOut(this.views);
  }

  private locate(views: readonly TravellerView[]): void {
    const { camera, layers } = this.map;
    const month = GameTimeService.getVisualTotalMonths();
    const reach = BATTLE_REACH * this.unit;
    for (const view of views) {
      view.locate(month, camera);
      if (view.traveller.isFighting) view.y = layers.forceNames.findClearHeight(view, reach);
    }
  }

  private draw(frame: ViewFrame): void {
    for (const [key, node] of this.leaving) {
      if (node.isValid) node.setScale(frame.unit);
      else this.leaving.delete(key);
    }
    for (const burst of this.bursts.children) burst.setScale(frame.unit);
    this.locate(this.views);
    const { camera, home, layers } = this.map;
    const surroundings = {
      isNear: this.isNear,
      unit: frame.unit,
      seat: camera.mapPointToLocalPoint(home.x, home.y),
      caveStatus: layers.caveStatus.getBox(),
    };
    assignDetails(this.cull(), this.focusedKey, surroundings);
    for (const view of this.views) view.draw(frame);
    hideCrowdedLabels(this.views, surroundings);
    this.stackMarkers();
  }

  /** Returns the views that are on screen, and hides the others. */
  private cull(): TravellerView[] {
    const { camera } = this.map;
    const { x: viewX, y: viewY, scale } = camera.view;
    return this.views.filter(view => {
      const { x, y, traveller } = view;
      const isPresent = view.isPresent && !this.leaving.has(traveller.key);
      if (isPresent && camera.isMapLocalPointVisible(x, y, DRAW_MARGIN)) {
        view.distance = Math.hypot(x * scale + viewX, y * scale + viewY);
        return true;
      }
      view.detail = 'hidden';
      if (!camera.isMapLocalPointVisible(x, y, KEEP_MARGIN)) view.dropNodes();
      return false;
    });
  }

  /** Keeps the drawing order of the markers equal to the order in which they take taps. */
  private stackMarkers(): void {
    const { children } = this.stage.markers;
    let index = children.length;
    for (const { marker } of this.views) {
      if (marker && children[--index] !== marker.node) marker.node.setSiblingIndex(index);
    }
  }
}

/** Battles and enemies come first, so that no passer-by covers them or takes their labels. */
function getUrgency({ isFighting, camp }: Traveller): number {
  if (isFighting) return 2;
  return camp === 'hostile_to_player' ? 1 : 0;
}

/** Sets the shift of each view. Parties that stand still on one spot are lined up, so that each can be tapped. */
function fanOut(views: readonly TravellerView[]): void {
  const counts = new Map<string, number>();
  for (const view of views) {
    const { shift = 0, route, isStandingStill = !route, isWithheld } = view.traveller;
    view.targetShift = shift;
    if (!isStandingStill || isWithheld) continue;
    const spot = `${Math.round(view.x)},${Math.round(view.y)},${shift}`;
    const count = counts.get(spot) ?? 0;
    counts.set(spot, count + 1);
    view.targetShift += (Math.sign(shift) || -1) * count * FAN_STEP;
  }
}
