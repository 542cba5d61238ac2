import { Assets, type Color, Component, type GameNode, type Sprite, Time } from '../../../engine';
import { picture, shape } from '../../../ui';

export const FLAME_FRAMES = Array.from(
  { length: 8 },
  (_, index) => `textures/alchemy/animation/${index + 1}`,
);

const FRAME_SECONDS = 0.125;
const MOTE_COUNT = 7;

/** How a working furnace or desk looks. Lengths and positions are shares of the painting's side. */
export interface WorkEffect {
  /** Behind the painting. With a tint the fire turns into an aura of that colour. */
  readonly flames: {
    readonly width: number;
    readonly height: number;
    readonly y: number;
    readonly opacity?: number;
    readonly tint?: Color;
  };
  /** Smoke, sparks or glints that rise from the painting and fade. */
  readonly motes: {
    readonly color: Color;
    readonly radius: number;
    readonly fromY: number;
    readonly rise: number;
    /** How far they are scattered to each side at their start and at their end. */
    readonly spread: readonly [number, number];
    readonly endScale: number;
    readonly seconds: number;
  };
  /** How far the painting trembles, in degrees. */
  readonly shake?: number;
}

/** Everything follows from the real time, so all slots move in step and a rebuild doesn't restart the effect. */
class WorkAnimation extends Component {
  private effect!: WorkEffect;
  private flames!: Sprite;
  private motes: GameNode[] = [];

  /** The node is the painting; flames and motes become its siblings. */
  play(effect: WorkEffect): void {
    const { parent, width: side } = this.node;
    const { flames, motes } = effect;
    this.effect = effect;
    this.flames = picture(parent!, FLAME_FRAMES[0], {
      name: 'Flames',
      y: flames.y * side,
      width: flames.width * side,
      height: flames.height * side,
      tint: flames.tint,
      greyscale: flames.tint !== undefined,
      opacity: flames.opacity,
    });
    this.flames.node.setSiblingIndex(0);
    const radius = motes.radius * side;
    this.motes = Array.from({ length: MOTE_COUNT }, () => {
      const mote = shape(parent!, () => {}, 0, 0, 'Mote');
      mote.circle(0, 0, radius * 1.7).fill(motes.color, 0.25);
      return mote.circle(0, 0, radius).fill(motes.color, 0.8).node;
    });
    this.update();
  }

  protected override update(): void {
    const seconds = Time.now() / 1000;
    const { motes, shake = 0 } = this.effect;
    const side = this.node.width;
    const frame = FLAME_FRAMES[Math.floor(seconds / FRAME_SECONDS) % FLAME_FRAMES.length];
    this.flames.frame = Assets.getFrame(frame) ?? this.flames.frame;
    // Two waves make the trembling come in bursts.
    this.node.angle = shake * Math.sin(seconds * 34) * Math.max(0, Math.sin(seconds * 2.2));
    for (const [index, mote] of this.motes.entries()) {
      const flights = seconds / motes.seconds + index / MOTE_COUNT;
      const age = flights % 1;
      const lane = Math.sin(Math.floor(flights) * 7.3 + index * 2.4);
      const spread = motes.spread[0] + (motes.spread[1] - motes.spread[0]) * age;
      mote.setPosition(lane * spread * side, (motes.fromY + motes.rise * age) * side);
      mote.setScale(1 + (motes.endScale - 1) * age);
      mote.opacity = 255 * Math.min(age * 6, 1 - age);
    }
  }
}

export function playWorkEffect(painting: GameNode, effect: WorkEffect): void {
  painting.addComponent(WorkAnimation).play(effect);
}
