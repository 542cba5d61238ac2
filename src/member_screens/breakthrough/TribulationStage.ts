import { clamp } from '../../base/rounding';
import { ease, type Frame, GameNode, Sprite, View } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { memberPortrait } from '../../members/screens/memberPortrait';
import { palette, releaseWith, shape, text } from '../../ui';
import {
  bolt,
  curtain,
  DAWN,
  glow,
  LIGHTNING_COLOR,
  mountains,
  STORM,
  SUNLIGHT,
  scatter,
  sky,
  summit,
  sunRays,
  valleyMist,
  wardCircle,
} from './tribulationScenery';

const FRAME_SECONDS = 0.1;
/** The storm gathers before the painted frames start, and the outcome stays on screen after them. */
const PRELUDE_SECONDS = 0.9;
const AFTERGLOW_SECONDS = 1.3;
const timeOfFrame = (number: number) => PRELUDE_SECONDS + (number - 1) * FRAME_SECONDS;
const GREAT_BOLT_AT = timeOfFrame(12);
const OUTCOME_AT = timeOfFrame(15);
const VERDICT_AT = timeOfFrame(21);

const FRAME_SCALE = 1.8;
/** How far the cultivator's seat lies below the centre of a frame, in pixels of the frame. */
const SEAT_DROP = 156;
/** The frame whose upper part is the full storm cloud without lightning, and the height of that part. */
const CLOUD = { frameNumber: 3, height: 300 };
const SUMMIT_Y = -380;
const CHEST_Y = 130;
const HEAD_Y = 280;
const PORTRAIT = { size: 190, y: 160 };
/** Keeps the edges of the scenery out of sight while it shakes. */
const OVERSCAN = 80;

/** Far lightning: when it strikes, and where, as a share of the half width. */
const FAR_BOLTS = [
  [0.45, -0.7],
  [0.95, 0.75],
  [1.4, -0.85],
  [1.75, 0.6],
];

export interface TribulationFrame {
  /** From 1 to 24. */
  readonly number: number;
  readonly picture: Frame;
  readonly shift: readonly [right: number, up: number];
}

export interface TribulationScript {
  readonly frames: readonly TribulationFrame[];
  readonly succeeded: boolean;
  readonly member: DiscipleRecord;
  /** The lines under the name at the start and under the verdict at the end. */
  readonly challenge: string;
  readonly outcome: string;
}

/** Rises from 0 to 1 over `seconds`, beginning at `start`. */
function rise(time: number, start: number, seconds: number): number {
  return ease('sineInOut', clamp((time - start) / seconds, 0, 1));
}

/** Jumps to 1 at `start` and dies away over `seconds`. */
function burst(time: number, start: number, seconds: number): number {
  return time < start ? 0 : Math.max(0, 1 - (time - start) / seconds) ** 2;
}

function pictureNode(parent: GameNode, picture: Frame): GameNode {
  const node = parent.addChild(new GameNode('Frame')).setSize(picture.width, picture.height);
  node.addComponent(Sprite).frame = picture;
  return node;
}

/**
 * The painted frames of a tribulation on a mountain top that fills the window. Everything on it is a function of
 * `time`, so one tween plays it and a resize only builds it again.
 */
export class TribulationStage {
  readonly duration = timeOfFrame(25) + AFTERGLOW_SECONDS;
  private now = 0;
  private halfWidth = 0;
  private movers: ((time: number) => void)[] = [];

  constructor(
    private readonly host: GameNode,
    private readonly script: TribulationScript,
  ) {
    this.build();
    releaseWith(
      host,
      View.onResized(() => this.build()),
    );
  }

  /** Ends a tween of the stage together with its host. */
  get isValid(): boolean {
    return this.host.isValid;
  }

  get time(): number {
    return this.now;
  }
  set time(time: number) {
    this.now = time;
    for (const move of this.movers) move(time);
  }

  private build(): void {
    this.host.destroyChildren();
    this.movers = [];
    this.halfWidth = View.visibleWidth / 2 + OVERSCAN;
    const world = this.host.addChild(new GameNode('World'));
    this.addCamera(world);
    this.addLandscape(world);
    this.addClouds(world);
    this.addFrames(world);
    this.addGreatBolt(world);
    if (!this.script.succeeded) this.addGloom(world);
    this.addWeather(world);
    this.addImpact(world);
    this.addLettering();
    this.fade(curtain(this.host, this.halfWidth), time => 1 - rise(time, 0, 0.45));
    for (const move of this.movers) move(this.now);
  }

  /** Gives the node an opacity from 0 to 1 over time; at 0 it is not drawn. */
  private fade(node: GameNode, opacityAt: (time: number) => number): GameNode {
    this.movers.push(time => {
      node.opacity = 255 * clamp(opacityAt(time), 0, 1);
      node.active = node.opacity > 0;
    });
    return node;
  }

  /** How far the storm has given way to the dawn; always 0 for a failure. */
  private clearing(time: number): number {
    return this.script.succeeded ? rise(time, OUTCOME_AT + 0.1, 0.9) : 0;
  }

  private addCamera(world: GameNode): void {
    this.movers.push(time => {
      const shake = 16 * burst(time, GREAT_BOLT_AT, 0.5) + 34 * burst(time, OUTCOME_AT, 0.6);
      world.setPosition(shake * Math.sin(time * 71), SUMMIT_Y + shake * Math.cos(time * 53));
      world.setScale(1 + 0.1 * rise(time, 0, OUTCOME_AT) - 0.06 * rise(time, OUTCOME_AT, 1.6));
    });
  }

  private addLandscape(world: GameNode): void {
    const { halfWidth } = this;
    sky(world, halfWidth, STORM);
    FAR_BOLTS.forEach(([start, share], index) => {
      const x = share * (halfWidth - OVERSCAN);
      this.fade(
        glow(world, 900, LIGHTNING_COLOR).setPosition(x, 500),
        time => 0.6 * burst(time, start, 0.45),
      );
      const far = bolt(world, { x, y: 1000 }, { x: 0.9 * x, y: -150 }, 5, index + 1);
      this.fade(far, time => 1.5 * burst(time, start, 0.4));
    });
    mountains(world, halfWidth, STORM);
    const dawn = this.fade(world.addChild(new GameNode('Dawn')), time => this.clearing(time));
    sky(dawn, halfWidth, DAWN);
    const rays = sunRays(dawn, 2200).setPosition(0, CHEST_Y + 70);
    mountains(dawn, halfWidth, DAWN);
    // The dark summit stays in front of the dawn, or the mountains would show through it during the fade.
    summit(world, STORM);
    this.fade(summit(world, DAWN), time => this.clearing(time));
    this.fade(valleyMist(world, halfWidth, STORM), time => 1 - this.clearing(time) ** 4);
    this.fade(valleyMist(world, halfWidth, DAWN), time => this.clearing(time));
    const breaking = (time: number) => (this.script.succeeded ? 0 : rise(time, OUTCOME_AT, 0.4));
    const ward = this.fade(wardCircle(world), time => rise(time, 0.3, 0.7) - breaking(time));
    this.movers.push(time => {
      ward.angle = 40 * time;
      rays.angle = -5 * time;
    });
  }

  /** The frames' own storm cloud, repeated across the sky. It closes in from both sides and parts again at dawn. */
  private addClouds(world: GameNode): void {
    const source = this.script.frames.find(({ number }) => number === CLOUD.frameNumber)?.picture;
    if (!source) return;
    const picture = source.cut(0, 0, source.width, CLOUD.height);
    const bank = this.fade(world.addChild(new GameNode('Clouds')), time => 1 - this.clearing(time));
    for (let tier = 0; tier < 5; tier++) {
      const scale = FRAME_SCALE * (1 + 0.14 * tier);
      const pitch = 0.62 * picture.width * scale;
      const reach = Math.ceil(this.halfWidth / pitch);
      for (let place = -reach - (tier % 2) / 2; place <= reach + 0.5; place++) {
        const y = 640 + 260 * tier + 50 * Math.sin(5 * place + tier);
        const side = Math.sign(place) || (tier % 4 ? 1 : -1);
        const cloud = pictureNode(bank, picture).setScale(side * scale, scale);
        cloud.setSiblingIndex(0);
        this.movers.push(time => {
          const opening = 260 * (1 - rise(time, -0.6, 2)) + 700 * this.clearing(time);
          cloud.setPosition(place * pitch + side * opening + (tier % 2 ? 14 : -14) * time, y);
        });
      }
    }
  }

  private addGreatBolt(world: GameNode): void {
    const halo = glow(world, 1300, LIGHTNING_COLOR).setPosition(0, 600);
    this.fade(halo, time => 0.45 * rise(time, timeOfFrame(8), 0.6) * (1 - rise(time, OUTCOME_AT, 0.4)));
    [-520, 480, -60].forEach((x, index) => {
      const strand = bolt(world, { x, y: 2000 }, { x: 0, y: HEAD_Y }, 10 + 5 * index, 20 + index);
      this.fade(strand, time => 2.5 * burst(time, GREAT_BOLT_AT + index * FRAME_SECONDS, 0.4));
    });
  }

  /** Each frame blends into its neighbours. The first and the last also stand during prelude and afterglow. */
  private addFrames(world: GameNode): void {
    const { frames } = this.script;
    frames.forEach(({ number, picture, shift: [right, up] }, index) => {
      const node = pictureNode(world, picture).setScale(FRAME_SCALE);
      node.setPosition(right * FRAME_SCALE, (SEAT_DROP + up) * FRAME_SCALE);
      const start = index === 0 ? -Infinity : timeOfFrame(number);
      const end = timeOfFrame(frames[index + 1]?.number ?? Infinity);
      const blend = FRAME_SECONDS / 2;
      this.fade(node, time => rise(time, start - blend, blend) - rise(time, end - blend / 2, blend));
    });
  }

  private addGloom(world: GameNode): void {
    this.fade(curtain(world, this.halfWidth), time => 0.66 * rise(time, OUTCOME_AT + 0.15, 0.6));
  }

  private addWeather(world: GameNode): void {
    const { halfWidth } = this;
    const rainfall = { halfWidth, period: 900, spacing: 22 };
    const rain = scatter(world, rainfall, (drawing, x, y, size) =>
      drawing
        .moveTo(x, y)
        .lineTo(x, y + 50 + 70 * size)
        .stroke(LIGHTNING_COLOR, 2, 0.1 + 0.22 * size),
    );
    this.fade(rain, time => rise(time, 0.2, 0.8) - 2 * this.clearing(time));
    const drift = { halfWidth, period: 1300, spacing: 30 };
    const color = this.script.succeeded ? SUNLIGHT : palette.ember;
    const sparks = scatter(world, drift, (drawing, x, y, size) =>
      drawing
        .circle(x, y, 5 + 9 * size)
        .fill(color, 0.18)
        .circle(x, y, 1.5 + 3.5 * size)
        .fill(color, 0.9),
    );
    this.fade(sparks, time => rise(time, OUTCOME_AT + 0.3, 0.8) * (this.script.succeeded ? 1 : 0.6));
    this.movers.push(time => {
      rain.y = rainfall.period - ((2600 * time) % rainfall.period);
      sparks.y = (110 * time) % drift.period;
    });
  }

  /** The moment of the decision: a ring of force, and one flash that covers the change of frames. */
  private addImpact(world: GameNode): void {
    const color = this.script.succeeded ? palette.goldBright : palette.ember;
    const wave = shape(world, drawing =>
      drawing.circle(0, 0, 800).stroke(color, 70, 0.2).circle(0, 0, 830).stroke(color, 14),
    );
    this.fade(wave.node.setPosition(0, CHEST_Y), time => 1.4 * burst(time, OUTCOME_AT, 0.9));
    this.movers.push(time => wave.node.setScale(0.25 + 2.2 * Math.max(0, time - OUTCOME_AT)));
    const flash = glow(world, 6000, palette.white).setPosition(0, CHEST_Y);
    this.fade(flash, time => rise(time, OUTCOME_AT - 0.12, 0.12) - rise(time, OUTCOME_AT, 0.3));
  }

  private addLettering(): void {
    const { member, challenge, outcome, succeeded } = this.script;
    const caption = (title: string, line: string, y: number, size: number, color: number) => {
      const node = this.host.addChild(new GameNode('Caption')).setPosition(0, y);
      const outline = { color: palette.inkDeep, width: size / 26 };
      text(node, title, { size, bold: true, color, outline });
      text(node, line, {
        y: -0.6 * size - 50,
        size: 56,
        bold: true,
        color: palette.paper,
        outline: { ...outline, width: 3 },
      });
      return node;
    };
    const opening = caption(member.name, challenge, -840, 76, palette.parchment);
    memberPortrait(opening, member, PORTRAIT.size).setPosition(0, PORTRAIT.y);
    this.fade(opening, time => rise(time, 0.15, 0.5) - rise(time, GREAT_BOLT_AT, 0.3));
    const verdict = succeeded
      ? caption('渡劫成功', outcome, 640, 170, SUNLIGHT)
      : caption('渡劫失败', outcome, 640, 170, palette.ember);
    this.fade(verdict, time => rise(time, VERDICT_AT, 0.25));
    this.movers.push(time => verdict.setScale(1.4 - 0.4 * rise(time, VERDICT_AT - 0.1, 0.4)));
  }
}
