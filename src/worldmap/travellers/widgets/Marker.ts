import type { MapPoint } from '../../../base/MapPoint';
import { GameNode, tween } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { memberPortrait } from '../../../members/screens/memberPortrait';
import { palette, portrait, shape } from '../../../ui';
import { CAMP_STYLES, PORTRAIT_SIZE } from '../markerStyle';
import type { Camp, MarkerLook } from '../Traveller';
import { darkLabel, LABEL_HEIGHT, MarkerLabel, paperLabel } from './MarkerLabel';

const RADIUS = PORTRAIT_SIZE / 2;
const RING_WIDTH = 5;
const FIGHT_SCALE = 75 / 62;
const MINOR_SCALE = 0.75;
/** How far the labels next to the portrait reach over its ring. */
const LABEL_OVERLAP = 5;
const LINE = LABEL_HEIGHT + 3;
/** A label is centred on its marker up to this half width; beyond it, it grows away from the opponent. */
const LABEL_REACH = 90;
const PULSE_SECONDS = 1.1;
const PULSE_RINGS = 3;
const ASH = 0x6f6a64;

/** The detailed look of a traveller: a portrait in its camp's ring, with labels above and below. */
export class Marker {
  /** The layer places and scales this node; animations act on `body` inside it. */
  readonly node: GameNode;
  /** The extent of the portrait with its labels, from the portrait's centre. */
  readonly extent = { halfWidth: RADIUS, top: RADIUS, bottom: RADIUS };
  radius = RADIUS;

  private readonly body: GameNode;
  private readonly medallion: GameNode;
  private readonly labels: GameNode;
  private readonly lines: Readonly<Record<'headline' | 'name' | 'status' | 'notice', MarkerLabel>>;
  private face: GameNode | null = null;
  private personId: string | null = null;
  private pulse: GameNode | null = null;

  constructor(
    parent: GameNode,
    key: string,
    private readonly camp: Camp,
  ) {
    const { color, deep } = CAMP_STYLES[camp];
    this.node = parent.addChild(new GameNode(`Traveller_${key}`)).setSize(PORTRAIT_SIZE, PORTRAIT_SIZE);
    this.body = this.node.addChild(new GameNode('Body'));
    this.medallion = this.body.addChild(new GameNode('Medallion'));
    shape(this.medallion, drawing => {
      drawing.circle(0, -3, RADIUS + 5).fill(palette.inkDeep, 0.28);
      drawing.circle(0, 0, RADIUS + 2.5).fill(palette.paper);
      drawing.circle(0, 0, RADIUS).fill(color);
    });
    this.labels = this.body.addChild(new GameNode('Labels'));
    this.lines = {
      headline: new MarkerLabel(this.labels, 'Headline', paperLabel(deep)),
      name: new MarkerLabel(this.labels, 'Name', paperLabel(deep)),
      status: new MarkerLabel(this.labels, 'Status', darkLabel(deep)),
      notice: new MarkerLabel(this.labels, 'Notice', paperLabel(palette.ink)),
    };
  }

  /** `side` is -1 or 1 for a marker that stands left or right of an opponent, otherwise 0. */
  show(look: MarkerLook, isFighting: boolean, side: number): void {
    this.showPerson(look.person);
    this.medallion.setScale(isFighting ? FIGHT_SCALE : look.isMinor ? MINOR_SCALE : 1);
    this.radius = RADIUS * this.medallion.scaleX;
    const { headline, name, status, notice } = this.lines;
    headline.show(look.headline);
    name.show(look.name);
    status.show(look.status);
    notice.show(look.notice);
    this.extent.top = this.stack([headline, notice], 1, side);
    this.extent.bottom = this.stack([name, status], -1, side);
    this.extent.halfWidth = Math.max(this.radius, headline.width / 2, name.width / 2, status.width / 2);
  }

  set hasLabels(hasLabels: boolean) {
    this.labels.active = hasLabels;
  }

  get hasLabels(): boolean {
    return this.labels.active;
  }

  /** Whether a point, in marker units from the portrait's centre, is on the portrait or a label. */
  contains(x: number, y: number): boolean {
    if (Math.hypot(x, y) <= this.radius) return true;
    return this.hasLabels && Object.values(this.lines).some(line => line.contains(x, y));
  }

  /**
   * Sends ripples out from the portrait; null stops them. Fixed rings light up in turn, because the renderer doesn't
   * sharpen any text while a scale keeps changing.
   */
  setPulse(seconds: number | null): void {
    if (this.pulse) this.pulse.active = seconds !== null;
    if (seconds === null) return;
    this.pulse ??= this.buildPulse();
    for (const [i, ring] of this.pulse.children.entries()) {
      const phase = seconds / PULSE_SECONDS - i / (2 * PULSE_RINGS);
      ring.opacity = 255 * Math.max(0, Math.sin(2 * Math.PI * phase));
    }
  }

  /** Turns to ash, fades and destroys itself. */
  playFallen(): void {
    this.setPulse(null);
    const ash = shape(
      this.medallion,
      drawing => drawing.circle(0, 0, RADIUS).fill(ASH),
      0,
      0,
      'FallenAsh',
    ).node;
    ash.opacity = 0;
    tween(ash).to(0.7, { opacity: 190 }).start();
    this.fadeOut(0.7, 1.3);
  }

  /** Walks by an offset in marker units, shrinks, fades and destroys itself. */
  playVanishing({ x, y }: MapPoint): void {
    tween(this.body).to(0.85, { x, y, scaleX: 0.52, scaleY: 0.52 }, 'cubicOut').start();
    this.fadeOut(0.5, 0.35);
  }

  private fadeOut(delay: number, seconds: number): void {
    const { node } = this;
    tween(node)
      .delay(delay)
      .to(seconds, { opacity: 0 })
      .call(() => node.destroy())
      .start();
  }

  /** The last face stays when a party has lost everybody, since its marker is about to fade. */
  private showPerson(person: DiscipleRecord | null): void {
    if (this.face && (!person || person.id === this.personId)) return;
    this.face?.destroy();
    this.personId = person?.id ?? null;
    const diameter = PORTRAIT_SIZE - 2 * RING_WIDTH;
    const style = { ring: palette.goldBright };
    this.face = person
      ? memberPortrait(this.medallion, person, diameter, style)
      : portrait(this.medallion, { name: CAMP_STYLES[this.camp].emblem, path: null }, diameter, style);
  }

  /** Places the labels that have a text outwards from the portrait. Returns how far they reach. */
  private stack(labels: readonly MarkerLabel[], direction: 1 | -1, side: number): number {
    let reach = this.radius - LABEL_OVERLAP;
    for (const label of labels) {
      if (label.width === 0) continue;
      label.moveTo(side * Math.max(0, label.width / 2 - LABEL_REACH), direction * (reach + LABEL_HEIGHT / 2));
      reach += LINE;
    }
    return Math.max(this.radius, reach);
  }

  private buildPulse(): GameNode {
    const { bright } = CAMP_STYLES[this.camp];
    const node = this.medallion.addChild(new GameNode('CombatPulse'), 0);
    for (let i = 0; i < PULSE_RINGS; i++) {
      shape(node, drawing => drawing.circle(0, 0, RADIUS + 6 + 6 * i).stroke(bright, 5 - i, 1 - 0.2 * i));
    }
    return node;
  }
}
