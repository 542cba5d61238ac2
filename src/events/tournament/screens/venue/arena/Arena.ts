/*
 * Draws the framed summit and stages the rounds on it. The arena stacks its layers, places a
 * contestant for each side that has a name, and shares one set of effects among them. For each
 * line shown, `play` turns the round into a beat for either side, and after the last line it adds
 * the outcome. It keeps no count of lines, so the caller passes the number shown each time.
 */
import { GameNode, Mask } from '../../../../../engine';
import { type Painter, palette, picture, shape, wash } from '../../../../../ui';
import type { KunlunRound, KunlunTheme } from '../../../KunlunEdition';
import { SIDES, type Side } from '../Playback';
import { ARENA, getCraft, KUNLUN_ARENA_ART } from './arenaArt';
import { Contestant } from './Contestant';
import { getBeat, hasSucceeded, type SeatNames } from './choreography';
import { ArenaEffects } from './effects';
import { Weather } from './Weather';

/**
 * Both lines run inside the edge: the outer one is inset by 2, half its width of 4.
 */
const frame: Painter = (drawing, width, height) =>
  drawing
    .rect(2 - width / 2, 2 - height / 2, width - 4, height - 4)
    .stroke(palette.jadeDeep, 4)
    .rect(7 - width / 2, 7 - height / 2, width - 14, height - 14)
    .stroke(palette.goldBright, 2);

/** The painted summit in a frame, which crops it where the proportions differ. */
export function summit(parent: GameNode, width: number, height: number): GameNode {
  const node = parent.addChild(new GameNode('Arena')).setSize(width, height);
  const clip = node.addChild(new GameNode('Clip')).setSize(width, height);
  clip.addComponent(Mask);
  // The larger ratio makes the picture cover the frame: if the width needs 0.5 and the height 0.6,
  // it takes 0.6 and the sides are cropped.
  const scale = Math.max(width / ARENA.width, height / ARENA.height);
  const size = { width: ARENA.width * scale, height: ARENA.height * scale };
  const fallback = wash(palette.paperShade, 1, 0);
  // Keeps the upper edges together and crops below. A picture 500 high in a frame of 400 gets y =
  // -50, so its top lies at 200, as the frame's does.
  picture(clip, KUNLUN_ARENA_ART, { ...size, y: (height - size.height) / 2, name: 'ArenaScenery', fallback });
  shape(node, drawing => frame(drawing, width, height));
  return node;
}

/** The ring on the summit, where the two contestants of a round act out its commentary. */
export class Arena {
  /** Has the size `ARENA` in its own space. */
  readonly node: GameNode;
  private readonly effects: ArenaEffects;
  private readonly contestants: Partial<Record<Side, Contestant>> = {};

  constructor(
    parent: GameNode,
    private readonly theme: KunlunTheme,
    private readonly names: SeatNames,
  ) {
    // The scale fits the arena to the parent's width, so everything inside can use the painting's
    // own units.
    this.node = summit(parent, ARENA.width, ARENA.height).setScale(parent.width / ARENA.width);
    // Later layers lie on top, so the effects cover the contestants and the weather stays behind
    // them.
    const addLayer = (name: string) => this.node.addChild(new GameNode(name));
    addLayer('Weather').addComponent(Weather);
    const floor = addLayer('Floor');
    this.effects = new ArenaEffects(addLayer('Effects'));
    for (const side of SIDES) {
      if (names[side] !== undefined)
        this.contestants[side] = new Contestant(floor, side, getCraft(theme), this.effects);
    }
  }

  /** Acts out the last of the `shown` lines of a round. */
  play(round: KunlunRound, shown: number, speed: number): void {
    const { theme } = this;
    const beat = getBeat(theme, round, shown, this.names);
    this.effects.speed = speed;
    for (const side of SIDES) {
      const contestant = this.contestants[side];
      // Before the first line there is no beat to act, so the contestants walk in.
      if (shown === 0) contestant?.walkIn();
      else contestant?.play(beat[side]);
      if (shown >= round.lines.length)
        contestant?.showOutcome(theme === 'wu' ? round.winner === side : hasSucceeded(round, side));
    }
  }

  celebrate(): void {
    this.effects.petals(ARENA);
  }
}
