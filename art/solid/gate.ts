/*
 * Assembles a gate from boxes and roofs: four pillars, the side wings, and a raised middle section
 * that carries a painted name board. The ruined form uses the same steps but shortens a pillar,
 * omits the right wing, tilts the middle and adds loose blocks in front.
 */
import { darker, goldLight, lighter, type Rgb } from '../ink/palette';
import { layer } from '../ink/texture';
import { write } from '../ink/words';
import { printed, STONE } from './props';
import { raiseRoof } from './roof';
import type { Solid } from './Solid';

export interface GateStyle {
  word?: string;
  stone?: Rgb;
  tiles?: Rgb;
  /** A ruined gate has a fallen wing and a hanging beam. */
  ruined?: boolean;
}

/** A gate of stone with three roofs, 64 units wide and about 50 high. */
export function raiseGate(solid: Solid, style: GateStyle = {}): void {
  const { word = '山门', stone = darker(STONE, 0.07), tiles = [84, 110, 108], ruined = false } = style;
  const beam: Rgb = ruined ? darker(stone, 0.3) : [96, 128, 124];
  // `high` is measured from the ground and includes the 3-unit footing, so the pillar tops can be
  // matched directly to the eave heights.
  const pillar = (x: number, high: number, half = 2) => {
    solid.box(
      x - half * 1.6,
      -half * 1.6,
      0,
      half * 3.2,
      half * 3.2,
      3,
      darker(stone, 0.06),
      lighter(stone, 0.2),
    );
    solid.box(x - half, -half, 3, half * 2, half * 2, high - 3, stone);
  };
  pillar(-30, 26);
  pillar(30, ruined ? 13 : 26);
  for (const x of [-14, 14]) pillar(x, 36, 2.3);
  for (const side of ruined ? [-1] : [-1, 1]) {
    solid.box(side * 22 - 10, -1.4, 18, 20, 2.8, 3.4, beam);
    solid.box(side * 22 - 10, -1.2, 22.4, 20, 2.4, 3, stone);
    solid.at({ x: side * 23 }, own =>
      raiseRoof(own, { wide: 12.4, deep: 6, eave: 26, rise: 6, ridge: 8, gable: 0.5, tiles, swing: 0.14 }),
    );
  }
  // The lean turns about the ground at x = 0, not about the beam. At height 24 it shifts the beam
  // right by about 1.7, raises its left end by 1 and lowers its right end as much; z then lifts
  // the whole group by 2.2. The pillars were added outside this transform and stay upright.
  solid.at(ruined ? { z: 2.2, lean: 0.07 } : {}, own => {
    own.box(-14, -1.5, 24, 28, 3, 3.6, beam);
    own.box(-14, -1.3, 33, 28, 2.6, 3, stone);
    const board = layer(200, 90, ctx => {
      const [ground, gold]: [Rgb, Rgb] = ruined
        ? [
            [92, 92, 84],
            [150, 140, 112],
          ]
        : [[46, 66, 78], goldLight];
      ctx.fillStyle = `rgb(${ground})`;
      ctx.fillRect(0, 0, 200, 90);
      ctx.strokeStyle = `rgb(${gold})`;
      ctx.lineWidth = 7;
      ctx.strokeRect(6, 6, 188, 78);
      write(ctx, word, 100, 46, { size: 62, name: 'brush', color: gold, letterSpacing: 10 });
    });
    // The corners start at the upper left, as the canvas does, and 14.8 by 6.6 nearly keeps its
    // 200 by 90 proportions. The top edge tips 0.4 towards the viewer, and the board clears the
    // beam fronts at -1.5 and -1.3.
    own.flat([-7.4, -2.6, 33.6], [7.4, -2.6, 33.6], [7.4, -2.2, 27], [-7.4, -2.2, 27], printed(board));
    raiseRoof(own, {
      wide: 22,
      deep: 8,
      eave: 37,
      rise: 9,
      ridge: 13.5,
      gable: 0.5,
      tiles,
      swing: 0.16,
      crowned: !ruined,
    });
  });
  if (!ruined) return;
  // The fallen pieces lie in the grass.
  solid.at({ x: 31, y: -9, turn: 0.5 }, own => own.box(-9, -1.6, 0, 18, 3.2, 3, darker(stone, 0.1)));
  solid.at({ x: 21, y: -12, turn: -0.4 }, own => own.box(-3, -2, 0, 6, 4, 3.4, darker(stone, 0.2)));
}
