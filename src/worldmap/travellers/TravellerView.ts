import { reportError } from '../../base/guard';
import { clamp } from '../../base/rounding';
import type { Color, GameNode, Sprite } from '../../engine';
import type { MapCamera } from '../camera/MapCamera';
import { BATTLE_SHIFT, CAMP_STYLES } from './markerStyle';
import type { Traveller, TravellerSource } from './Traveller';
import { type BattleEffects, buildDot } from './widgets/effects';
import { Marker } from './widgets/Marker';

const DESCRIBE_SECONDS = 0.1;
const SLIDE_SPEED = BATTLE_SHIFT / 0.4;
/** The clash begins when the sides have moved this share of the way apart. */
const EFFECT_FROM = 0.85;

export type Detail = 'hidden' | 'dot' | 'marker';

/** Where the views put their nodes. */
export interface Stage {
  readonly battles: BattleEffects;
  readonly dots: GameNode;
  readonly markers: GameNode;
}

/** What all views need to know about the current frame. */
export interface ViewFrame {
  readonly deltaSeconds: number;
  /** Real seconds since the map opened, for looping animations. */
  readonly clock: number;
  readonly isTimeFlowing: boolean;
  /** The local length of a marker unit, and of a dot's unit. */
  readonly unit: number;
  readonly dotUnit: number;
}

/** The state and nodes of one traveller. It lasts for as long as its key is listed. */
export class TravellerView {
  /** The position in the map's local space, without the shift. */
  x = 0;
  y = 0;
  /** The sideways shift in marker units, and the value that it is sliding to. */
  shift = 0;
  targetShift = 0;
  /** The distance from the screen centre, or infinity off screen. */
  distance = Number.POSITIVE_INFINITY;
  detail: Detail = 'hidden';
  marker: Marker | null = null;

  private dot: { readonly node: GameNode; readonly color: Color; readonly isFighting: boolean } | null = null;
  private effect: Sprite | null = null;
  /** Set when the traveller has thrown. It is then hidden until it is listed again, so that it logs only once. */
  private hasFailed = false;
  private describedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly stage: Stage,
    readonly source: TravellerSource,
    public traveller: Traveller,
  ) {}

  /** Takes over the traveller's latest listing. */
  renew(traveller: Traveller): void {
    if (traveller.camp !== this.traveller.camp) this.dropNodes();
    this.traveller = traveller;
    this.hasFailed = false;
    this.describedAt = Number.NEGATIVE_INFINITY;
  }

  get isPresent(): boolean {
    return !this.hasFailed && !this.traveller.isWithheld && !this.traveller.vanishesInto;
  }

  locate(month: number, camera: MapCamera): void {
    if (this.hasFailed) return;
    try {
      const point = this.traveller.locate(month);
      ({ x: this.x, y: this.y } = camera.mapPointToLocalPoint(point.x, point.y));
    } catch (error) {
      this.fail(error);
    }
  }

  getShownX(unit: number): number {
    return this.x + this.shift * unit;
  }

  draw(frame: ViewFrame): void {
    const step = SLIDE_SPEED * frame.deltaSeconds;
    this.shift += clamp(this.targetShift - this.shift, -step, step);
    if (this.marker) this.marker.node.active = this.detail === 'marker';
    if (this.dot) this.dot.node.active = this.detail === 'dot';
    try {
      if (this.detail === 'marker') this.drawMarker(frame);
      else if (this.detail === 'dot') this.drawDot(frame);
    } catch (error) {
      this.fail(error);
    }
    this.drawEffect(frame);
  }

  /** Hands over the marker if it is showing, for an animation that outlasts the traveller. */
  releaseMarker(): Marker | null {
    if (this.detail !== 'marker') return null;
    const { marker } = this;
    this.marker = null;
    this.detail = 'hidden';
    return marker;
  }

  /** They are built again when they are needed. */
  dropNodes(): void {
    for (const part of [this.marker, this.dot, this.effect]) part?.node.destroy();
    this.marker = null;
    this.dot = null;
    this.effect = null;
  }

  private fail(error: unknown): void {
    this.hasFailed = true;
    reportError(this.source.name, error);
  }

  private drawMarker({ clock, isTimeFlowing, unit }: ViewFrame): void {
    const { traveller } = this;
    const isFighting = traveller.isFighting ?? false;
    const isDue = !this.marker || clock - this.describedAt >= DESCRIBE_SECONDS;
    this.marker ??= new Marker(this.stage.markers, traveller.key, traveller.camp);
    if (isDue) {
      this.describedAt = clock;
      this.marker.show(traveller.describe(), isFighting, isFighting ? Math.sign(this.targetShift) : 0);
    }
    this.marker.node.setPosition(this.getShownX(unit), this.y).setScale(unit);
    this.marker.setPulse(isFighting && isTimeFlowing ? clock : null);
  }

  private drawDot({ unit, dotUnit }: ViewFrame): void {
    const { key, camp, dotColor: color = CAMP_STYLES[camp].color, isFighting = false } = this.traveller;
    if (this.dot?.color !== color || this.dot.isFighting !== isFighting) {
      this.dot?.node.destroy();
      this.dot = { node: buildDot(this.stage.dots, key, color, isFighting), color, isFighting };
    }
    this.dot.node.setPosition(this.getShownX(unit), this.y).setScale(dotUnit);
  }

  private drawEffect({ clock, unit }: ViewFrame): void {
    const { key, hasBattleEffect = false } = this.traveller;
    const isApart = Math.abs(this.shift) >= EFFECT_FROM * Math.abs(this.targetShift);
    const isShown = hasBattleEffect && isApart && this.detail === 'marker';
    if (this.effect) this.effect.node.active = isShown;
    if (!isShown) return;
    this.effect ??= this.stage.battles.build(key);
    this.effect.frame = this.stage.battles.getFrame(clock);
    this.effect.node.setPosition(this.x, this.y).setScale(unit);
  }
}
