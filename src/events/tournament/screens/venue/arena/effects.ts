/*
 * Draws passing effects on one layer: every particle is a new node with two independent tweens,
 * one to move it and one to fade and destroy it. Spread and variety come from the particle's
 * index, so the same call looks the same each time. Durations are divided by `speed` as a tween is
 * built, so a change of speed doesn't touch what is already running. The seal is left on the layer
 * for its owner to remove.
 */
import { type Color, GameNode, type Point, tween } from '../../../../../engine';
import { palette, picture, shape, text } from '../../../../../ui';
import { GLOW_ART, SLASH_ART } from './arenaArt';

export const GOLD_LIGHT = 0xffc94e;
const SMOKE = 0x37312c;
const SEAL_SIZE = 62;
const PETAL_SWAY = 70;
const PETAL_COLORS = [GOLD_LIGHT, palette.cinnabar, 0xf3b7b0, palette.goldBright];
/** Spreads any number of particles evenly, without a random source. */
const GOLDEN_ANGLE = 2.4;

/** Drawings over the arena. All but the seal remove themselves; times are seconds at normal speed. */
export class ArenaEffects {
  speed = 1;

  constructor(private readonly layer: GameNode) {}

  /** A burst of light with sparks that fly outwards. */
  burst(at: Point, color: Color, reach = 90): void {
    this.fadeOut(this.glow(at, color, reach * 2.4), 0.1, 0.4);
    for (let index = 0; index < 14; index++) {
      const angle = index * GOLDEN_ANGLE;
      // Ranges from 0.6 to 1.2 times the reach in four steps: 54, 72, 90 and 108 for the default
      // of 90.
      const distance = reach * (0.6 + (index % 4) * 0.2);
      const spark = shape(this.layer, drawing => drawing.ellipse(0, 0, 10, 2).fill(color), at.x, at.y).node;
      // The node's angle is in degrees while sine and cosine take radians: spark 1 at 2.4 turns by
      // about 137.5, so its long side points the way it flies.
      spark.angle = (angle * 180) / Math.PI;
      this.drift(spark, Math.cos(angle) * distance, Math.sin(angle) * distance, 0.55);
      // Hold and fade add up to the 0.55 s of the drift, so the spark is gone as it comes to rest.
      this.fadeOut(spark, 0.25, 0.3);
    }
  }

  /** The trail of a sword that swings to the right (1) or to the left (-1). */
  slash(at: Point, direction: number, color: Color): void {
    const trail = picture(this.layer, SLASH_ART, { ...at, width: 120, height: 200, tint: color });
    trail.flipX = direction < 0;
    trail.node.angle = -direction * 14;
    this.drift(trail.node, direction * 50, 0, 0.5);
    this.fadeOut(trail.node, 0.15, 0.35);
  }

  /** A glow with embers that rise from it for the length of a line. */
  embers(at: Point, color: Color): void {
    const glow = this.glow(at, color, 210);
    glow.opacity = 0;
    const breath = 0.45 / this.speed;
    // With the last step below this takes five breaths, 2.25 s at normal speed. The glow is
    // destroyed there instead of through `fadeOut`, whose tween would compete for the same
    // opacity.
    const pulse = tween(glow)
      .to(breath, { opacity: 210 })
      .to(breath, { opacity: 110 })
      .to(breath, { opacity: 210 });
    pulse
      .to(breath * 2, { opacity: 0 })
      .call(() => glow.destroy())
      .start();
    for (let index = 0; index < 12; index++) {
      const sway = Math.sin(index * GOLDEN_ANGLE);
      this.later(index * 0.13, () => {
        const ember = shape(this.layer, drawing => drawing.circle(0, 0, 2.5 + (index % 3)).fill(color));
        ember.node.setPosition(at.x + sway * 30, at.y + 10);
        this.drift(ember.node, sway * 22, 90 + (index % 4) * 14, 0.9);
        this.fadeOut(ember.node, 0.4, 0.5);
      });
    }
  }

  smoke(at: Point): void {
    for (let index = 0; index < 7; index++) {
      const sway = Math.sin(index * GOLDEN_ANGLE);
      this.later(index * 0.09, () => {
        const puff = this.glow({ x: at.x + sway * 14, y: at.y + 20 }, SMOKE, 110 + index * 10);
        this.drift(puff, sway * 44, 130 - index * 12, 1.4);
        this.fadeOut(puff, 0.6, 0.8);
      });
    }
  }

  /** A cinnabar seal that comes down with a thud, and stays. */
  seal(at: Point, word: string): void {
    const half = SEAL_SIZE / 2;
    const node = this.layer.addChild(new GameNode('Seal')).setPosition(at.x, at.y).setScale(2.4);
    shape(node, drawing =>
      drawing
        .roundRect(-half, -half, SEAL_SIZE, SEAL_SIZE, 7)
        .fill(palette.cinnabar)
        .roundRect(5 - half, 5 - half, SEAL_SIZE - 10, SEAL_SIZE - 10, 4)
        .stroke(palette.paper, 2),
    );
    text(node, word, { style: 'title', size: 40, color: palette.paper });
    node.angle = 6;
    node.opacity = 0;
    tween(node)
      .to(0.2 / this.speed, { scaleX: 1, scaleY: 1, opacity: 255 }, 'quadIn')
      .call(() => this.burst(at, GOLD_LIGHT, 70))
      .start();
  }

  /** Petals that sail down through an area around the layer's origin. */
  petals({ width, height }: Pick<GameNode, 'width' | 'height'>): void {
    for (let index = 0; index < 44; index++) {
      // Leaves 85 units free at either edge, so a petal that sways by up to 70 stays inside. In a
      // width of 816 the start lies within 323 of the middle, and 393 after the sway is still less
      // than 408.
      const x = (width - 2 * PETAL_SWAY - 30) * (((index * 0.618) % 1) - 0.5);
      const color = PETAL_COLORS[index % PETAL_COLORS.length];
      this.later((index % 11) * 0.14, () => {
        const petal = shape(this.layer, drawing => drawing.ellipse(0, 0, 9, 5).fill(color), x, height / 2);
        const sway = Math.sin(index * GOLDEN_ANGLE) * PETAL_SWAY;
        tween(petal.node)
          .by((2.6 + (index % 5) * 0.3) / this.speed, { x: sway, y: -height, angle: 6 * sway }, 'sineOut')
          .start();
        // The fall takes 2.6 to 3.8 s but the petal has faded after 2.4 s, so it vanishes before
        // it reaches the lower edge.
        this.fadeOut(petal.node, 1.7, 0.7);
      });
    }
  }

  private later(seconds: number, action: () => void): void {
    tween(this.layer)
      .delay(seconds / this.speed)
      .call(action)
      .start();
  }

  private glow(at: Point, tint: Color, size: number): GameNode {
    return picture(this.layer, GLOW_ART, { ...at, width: size, height: size, tint }).node;
  }

  private drift(node: GameNode, x: number, y: number, seconds: number): void {
    tween(node)
      .by(seconds / this.speed, { x, y }, 'quadOut')
      .start();
  }

  /**
   * Takes over the node: after `hold` plus `seconds` it is destroyed, so callers must not keep it.
   */
  private fadeOut(node: GameNode, hold: number, seconds: number): void {
    tween(node)
      .delay(hold / this.speed)
      .to(seconds / this.speed, { opacity: 0 })
      .call(() => node.destroy())
      .start();
  }
}
