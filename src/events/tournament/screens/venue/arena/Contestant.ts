/*
 * Puts one figure in the ring and turns a named move into a timed sequence of poses, steps and
 * effects. The constructor places the figure, its shadow and, for a craft, the workplace; after
 * that `play` clears what the last move left behind and starts the tween that `compose` fills.
 * Distances count forward as positive, and `facing` mirrors them for the right side. An attack and
 * its answer share no state: they meet because both are timed to `IMPACT`, so the two sides have
 * to start together.
 */
import {
  Assets,
  GameNode,
  type Point,
  type Sprite,
  stopTweens,
  type Tween,
  tween,
} from '../../../../../engine';
import { palette, picture, setPicture, shape } from '../../../../../ui';
import type { Side } from '../Playback';
import { type Craft, GLOW_ART, getPoseArt, POSES, type Pose } from './arenaArt';
import { Breathing } from './Breathing';
import type { Move } from './choreography';
import { type ArenaEffects, GOLD_LIGHT } from './effects';

const GROUND_Y = -122;
const CHEST_Y = GROUND_Y + 135;
const SEAL_Y = GROUND_Y + 262;
const FIGURE = { width: 352, height: 264 };
/** The feet are this share of the picture's height above its lower edge. */
const FEET_SHARE = 40 / 360;
const WORKPLACE_SIZE = 160;
/** Distances from the middle of the ring. */
const REACH = { duel: 190, craft: 262, workplace: 128 };
const TRAILS = { left: 0x2fb890, right: 0xe0523c };
const HURT_TINT = 0xffb8aa;
/** When an attack lands, in seconds after its line. */
const IMPACT = 0.42;

/** One side's figure in the ring, with the workplace of a craft. */
export class Contestant {
  private readonly figure: Sprite;
  /** 1 for the side that looks to the right. */
  private readonly facing: number;
  /**
   * The resting x, from which the steps are measured: -190 for the left duellist, 190 for the
   * right, and -262 or 262 beside a workplace.
   */
  private readonly homeX: number;
  /**
   * Set by the first success and kept, so a repeated success flashes again without stacking a
   * second product.
   */
  private product: GameNode | null = null;

  constructor(
    private readonly floor: GameNode,
    private readonly side: Side,
    private readonly craft: Craft | null,
    private readonly effects: ArenaEffects,
  ) {
    this.facing = side === 'left' ? 1 : -1;
    this.homeX = -this.facing * (craft ? REACH.craft : REACH.duel);
    // A pose that arrived late would miss its moment.
    for (const pose of POSES) void Assets.loadFrame(getPoseArt(side, pose));
    if (craft)
      picture(floor, craft.workplace, { ...this.workplace, width: WORKPLACE_SIZE, height: WORKPLACE_SIZE });
    const shadow = shape(
      floor,
      drawing => drawing.ellipse(0, 0, 64, 11).fill(palette.ink, 0.28),
      0,
      GROUND_Y,
    );
    this.figure = picture(floor, getPoseArt(side, 'rest'), { ...FIGURE, x: this.homeX, y: GROUND_Y });
    // Moves the origin to the feet, about 29 units above the picture's lower edge (264 × 40 /
    // 360). `GROUND_Y` can then be used as it is, and breathing stretches the figure from the
    // feet.
    this.figure.node.setAnchor(0.5, FEET_SHARE);
    this.figure.node.addComponent(Breathing).shadow = shadow.node;
  }

  private get workplace(): Point {
    return { x: -this.facing * REACH.workplace, y: GROUND_Y + 50 };
  }

  walkIn(): void {
    const { node } = this.figure;
    node.opacity = 0;
    node.x -= this.facing * 70;
    tween(node).to(this.scaled(0.7), { x: this.homeX, opacity: 255 }, 'quadOut').start();
  }

  play(move: Move): void {
    const { node } = this.figure;
    // The old steps must stop before new ones are made, or both would pull at the same position.
    // They may be cut off halfway through a jump or the fade of `walkIn`, hence the reset to home
    // and full opacity.
    stopTweens(node);
    node.setPosition(this.homeX, GROUND_Y).opacity = 255;
    this.figure.tint = palette.white;
    this.compose(move, tween(node)).start();
  }

  /** Shows what came of the work: the product over its workplace, or smoke. */
  showOutcome(isSuccess: boolean): void {
    const { craft, workplace, effects } = this;
    if (!craft) {
      effects.slash({ x: this.homeX, y: CHEST_Y }, this.facing, isSuccess ? GOLD_LIGHT : palette.cinnabar);
      return;
    }
    if (!isSuccess) {
      effects.smoke(workplace);
      return;
    }
    const above = { x: workplace.x, y: workplace.y + 128 };
    effects.burst(above, GOLD_LIGHT, 64);
    if (this.product) return;
    this.product = this.floor.addChild(new GameNode('Product')).setPosition(workplace.x, workplace.y + 30);
    picture(this.product, GLOW_ART, { width: 190, height: 190, tint: GOLD_LIGHT });
    picture(this.product, craft.product, { width: 84, height: 84 });
    // The two halves cancel out, so the endless bob doesn't creep away. It keeps its own pace,
    // since its times don't pass through `scaled`.
    const bob = tween(this.product).by(1.1, { y: 8 }, 'sineInOut').by(1.1, { y: -8 }, 'sineInOut');
    tween(this.product).to(this.scaled(0.5), above, 'backOut').then(bob.repeat(Infinity)).start();
  }

  private compose(move: Move, steps: Tween<GameNode>): Tween<GameNode> {
    const { facing, homeX, effects, craft } = this;
    const pose = (name: Pose) => () => setPicture(this.figure, getPoseArt(this.side, name), FIGURE);
    const start = (name: Pose) => {
      pose(name)();
      return steps;
    };
    // Arguments for one `to` step, counted from home and not from the last step: in a duel
    // `go(0.17, 175, 10)` leads to x = -190 + 175 = -15 on the left and to 15 on the right.
    // Leaving out `up` brings the figure back to the ground.
    const go = (seconds: number, forward: number, up = 0) =>
      [this.scaled(seconds), { x: homeX + facing * forward, y: GROUND_Y + up }, 'quadOut'] as const;
    const chest = (forward: number) => ({ x: homeX + facing * forward, y: CHEST_Y });
    // Draws back for 0.25 s and thrusts for 0.17 s, so the slash and `onImpact` come at 0.42 s,
    // which is `IMPACT`.
    const lunge = (distance: number, onImpact = () => {}) =>
      start('ready')
        .to(...go(IMPACT - 0.17, -22))
        .call(pose('strike'))
        .to(...go(0.17, distance, 10))
        .call(() => effects.slash(chest(distance + 110), facing, TRAILS[this.side]))
        .call(onImpact)
        .to(...go(0.45, distance + 8))
        .call(pose('ready'))
        .to(...go(0.5, 0));
    // Waits 0.32 s, guards for 0.1 s and so takes the blow at the same 0.42 s as the lunge.
    const takeBlow = (distance: number, onImpact: () => void) =>
      start('ready')
        .delay(this.scaled(IMPACT - 0.1))
        .call(pose('guard'))
        .delay(this.scaled(0.1))
        .call(onImpact)
        .to(...go(0.3, -distance))
        .delay(this.scaled(0.5))
        .call(pose('ready'))
        .to(...go(0.5, 0));

    switch (move) {
      case 'wait':
        return start('rest');
      case 'stand':
        return start('ready');
      case 'salute':
      case 'lose':
        return start('bow');
      case 'attack':
        return lunge(175);
      case 'clash':
        return lunge(66, () => effects.burst({ x: 0, y: CHEST_Y }, GOLD_LIGHT, 120));
      case 'dodge':
        return start('ready')
          .delay(this.scaled(IMPACT - 0.15))
          .to(...go(0.2, -60, 44))
          .to(...go(0.25, -90))
          .delay(this.scaled(0.4))
          .to(...go(0.5, 0));
      case 'parry':
        return takeBlow(26, () => effects.burst(chest(44), GOLD_LIGHT));
      case 'reel':
        return takeBlow(110, () => {
          effects.burst(chest(10), palette.cinnabar, 76);
          this.figure.tint = HURT_TINT;
          tween(this.figure).to(this.scaled(0.7), { tint: palette.white }).start();
        });
      case 'work':
        if (craft) effects.embers(this.workplace, craft.light);
        return start('work')
          .to(...go(0.45, 14))
          .to(...go(0.45, 0))
          .repeat(2);
      case 'succeed':
        this.showOutcome(true);
        return start('work');
      case 'fail':
        this.showOutcome(false);
        return start('rest')
          .to(...go(0.25, -34))
          .to(...go(1, 0));
      case 'win':
        effects.seal({ x: homeX, y: SEAL_Y }, '胜');
        return start('cheer')
          .to(...go(0.2, 0, 20))
          .to(this.scaled(0.2), { y: GROUND_Y }, 'quadIn');
    }
  }

  /**
   * At speed 2 a step of 0.5 s takes 0.25 s. The speed is read when a step is built, so a change
   * leaves running steps as they are.
   */
  private scaled(seconds: number): number {
    return seconds / this.effects.speed;
  }
}
