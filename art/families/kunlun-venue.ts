/*
 * Paints the pictures for a contest on a snowy summit: the ring with its halls and crowd, the
 * contestants, their work places and a few white overlays. Scenes with solid objects pass a
 * callback to stand, which hands it a solid to build on and paints the result at the given spot.
 * Poses and work places are plain tables. Two loops at the end turn their rows into entries of the
 * exported table, so a new row becomes a new picture without further code.
 */
import type { SKRSContext2D } from '@napi-rs/canvas';
import type { Draw } from '../families';
import { oval, pts, rows, trace } from '../ink/brush';
import type { Stone } from '../ink/crag';
import { cragPine, crane } from '../ink/growth';
import { seeded, smooth } from '../ink/noise';
import { cinnabar, css, darker, goldLight, lighter, mix, type Rgb, spirit, white } from '../ink/palette';
import { eachPixel, glow, grain, tooth } from '../ink/texture';
import { mistBank, vista } from '../scenes/vista';
import { raiseFigure } from '../solid/figure';
import { masonry, raiseHall } from '../solid/hall';
import { stand } from '../solid/paintSolid';
import { blade, cauldron, drum, menhir, spell, standard, table } from '../solid/props';
import type { Coat, Solid, Vec } from '../solid/Solid';

const SNOW: Rgb = [240, 240, 234];
const MARBLE: Rgb = [214, 212, 200];
/**
 * The moss is almost white, so what would be growth on other rock looks like snow here.
 */
const SNOWY: Stone = {
  light: [232, 232, 226],
  middle: [150, 166, 180],
  dark: [66, 86, 110],
  head: [196, 212, 220],
  moss: [244, 246, 246],
  mossy: 0.9,
};
/**
 * The keys double as the type of a contestant's side, which is why satisfies is used: it checks
 * the colours but keeps the two names.
 */
const ROBES = { left: [62, 122, 100], right: [132, 74, 84] } satisfies Record<string, Rgb>;

/** Rows of spectators on both sides of the hall's stair. */
function crowd(ctx: SKRSContext2D, width: number, top: number): void {
  // The fixed seed gives the same crowd on each run. Adding, dropping or reordering calls to
  // random changes the figures after that point; places skipped for the stair still use one call
  // for the step.
  const random = seeded('crowd');
  const robes = rows<Rgb>('92,112,136 164,124,100 104,138,120 150,96,92 206,196,170');
  const outline = pts('-7,16 -5,0 -2,-4 2,-4 5,0 7,16');
  // Rows go from back to front. They are 14 pixels apart but a robe is 20 high, so each nearer row
  // hides the hems behind it.
  for (let row = 0; row < 4; row++) {
    for (let x = 6; x < width; x += 13 + random() * 9) {
      const away = Math.abs(x - width / 2);
      if (away < 86) continue;
      // The rows bend downwards towards the sides: halfway out a figure stands 15.5 pixels lower,
      // at the picture's edge 62.
      const y = top + row * 14 + (away / (width / 2)) ** 2 * 62 + random() * 5;
      // Distance bleaches the robes: the share of snow falls from 0.5 in the back row to 0.23 in
      // the front one.
      const robe = mix(robes[Math.floor(random() * robes.length)], SNOW, 0.5 - row * 0.09);
      trace(
        ctx,
        outline.map(([dx, dy]) => [x + dx, y + dy] as const),
      );
      ctx.fillStyle = css(robe);
      ctx.fill();
      ctx.strokeStyle = css(darker(robe, 0.4), 0.6);
      ctx.stroke();
      // The dark hair comes first; the smaller face, set 1.9 pixels lower, leaves a rim of it
      // showing on top.
      for (const [dy, radius, color] of [
        [-8.5, 4, darker(robe, 0.62)],
        [-6.6, 2.8, [232, 208, 182]],
      ] as [number, number, Rgb][]) {
        trace(ctx, oval(x, y + dy, radius, radius, 10));
        ctx.fillStyle = css(color);
        ctx.fill();
      }
    }
  }
}

/** Paving in rings, with a band of trigrams and a jade inlay. */
const ringFloor: Coat = (u, v) => {
  const light = lighter(MARBLE, 0.3);
  if (v > 0.07 && v < 0.25) {
    // The band is cut into 16 cells round the ring and three bars across. Here along is the
    // distance from the cell's middle, 0 to 0.5, and bar runs from 0 to 3.
    const [along, bar] = [Math.abs(((u * 16) % 1) - 0.5), (v - 0.07) / 0.06];
    // The lowest three bits of the cell number say which bars are broken. Cell 5, binary 101, has
    // its first and third bars broken and the second whole. Cells 8 to 15 repeat 0 to 7.
    const isBroken = (Math.floor(u * 16) >> Math.floor(bar)) & 1;
    const isBar = along < 0.26 && Math.abs((bar % 1) - 0.5) < 0.2 && !(isBroken && along < 0.04);
    return isBar ? mix(goldLight, [150, 112, 60], 0.5) : light;
  }
  if (Math.abs(v - 0.29) < 0.012 || Math.abs(v - 0.035) < 0.008) return [116, 156, 140];
  const ring = v * 6;
  // The number of stones drops by five with each ring, for example 26 in ring 2 and 11 in ring 5.
  // It stays a whole number, so the pattern closes where u wraps round.
  const isJoint = v > 0.32 && (ring % 1 < 0.03 || (u * (36 - Math.floor(ring) * 5)) % 1 < 0.02);
  return isJoint ? darker(MARBLE, 0.16) : light;
};

/** The ring on the summit, under the host's hall. */
const summit: Draw = (ctx, { width, height }) => {
  const middle = width / 2;
  vista(ctx, {
    sky: [150, 184, 204],
    air: SNOW,
    stone: SNOWY,
    sun: [middle, 150, 420, [255, 240, 200]],
    rocks:
      '330,96,120,380,0.05,0.68 880,70,130,400,0.05,0.66 600,36,170,420,0.05,0.62 190,40,140,440,0.05,0.42 1040,56,140,430,0.05,0.4 430,190,90,280,0.2,0.5 790,180,90,280,0.2,0.5 20,130,120,400,0.15,0.2 1200,150,120,400,0.15,0.2',
    mists: `${middle},300,760,70,0.8,3 ${middle},400,800,80,1,9`,
  });
  crane(ctx, 800, 96, 50, -0.1, true);
  crane(ctx, 862, 134, 36, -0.05, true);
  stand(ctx, { x: middle, y: 340, size: 400, shadow: 0, line: 1, veil: 0.2, air: SNOW }, solid => {
    const style = { roof: [70, 108, 112], wood: [168, 70, 50] } satisfies Record<string, Rgb>;
    raiseHall(solid, { ...style, width: 58, depth: 26, height: 13, storeys: 2, columns: 8, terrace: 8 });
    for (const side of [-1, 1])
      solid.at({ x: side * 62, y: 2 }, wing =>
        raiseHall(wing, { ...style, width: 26, depth: 16, height: 10, columns: 4, terrace: 5, open: true }),
      );
  });
  // This mist hides the foot of the halls. It has to come before the crowd, which would otherwise
  // be veiled too.
  mistBank(ctx, middle, 384, 720, 40, SNOW, 0.9);
  crowd(ctx, width, 378);
  // The upper drum starts at 1.4, the height of the lower one, and is 5 units narrower in radius,
  // which leaves a step all round.
  stand(ctx, { x: middle, y: 634, size: 1120, shadow: 0.14, line: 1.3 }, solid => {
    drum(solid, 52, 1.4, darker(MARBLE, 0.06));
    solid.at({ z: 1.4 }, upper => drum(upper, 47, 2.6, MARBLE, ringFloor));
  });
  for (const [x, y, size, cloth, word] of [
    [150, 500, 230, ROBES.left, '论'],
    [width - 196, 500, 230, cinnabar, '道'],
  ] as const)
    stand(ctx, { x, y, size, shadow: 0.1, line: 1.1 }, solid => standard(solid, 100, cloth, word));
  cragPine(ctx, 6, 560, 200, { air: SNOW, veil: 0.1 }, 'summit left', 1);
  cragPine(ctx, width - 6, 560, 180, { air: SNOW, veil: 0.1 }, 'summit right', -1);
  for (const x of [40, width - 40]) mistBank(ctx, x, height - 30, 260, 80, SNOW, 1);
  // Grain and tooth come last so that they cover the whole picture evenly.
  grain(ctx, 0.3);
  tooth(ctx, 0.08);
};

interface Pose {
  /** The far hand, then the near one; the figure looks towards negative y. */
  hands: readonly [Vec, Vec];
  /** Forwards, in radians. */
  stoop?: number;
  /**
   * Falls back to 0.2 when left out; the bow's explicit 0 is kept.
   */
  wind?: number;
  /** The tilt of a sword in the near hand, forwards from upright. */
  sword?: number;
}

/**
 * Each name becomes part of a picture name, such as left_strike. Poses without a sword value get
 * no blade.
 */
const POSES: Record<string, Pose> = {
  rest: {
    hands: [
      [-13, -5, 50],
      [13, -7, 50],
    ],
  },
  ready: {
    hands: [
      [-13, -4, 62],
      [9, -19, 58],
    ],
    sword: 0.75,
    wind: 0.4,
  },
  strike: {
    hands: [
      [-14, 20, 72],
      [5, -31, 76],
    ],
    stoop: 0.26,
    sword: 1.25,
    wind: 0.9,
  },
  guard: {
    hands: [
      [-8, -22, 80],
      [0, -26, 62],
    ],
    stoop: -0.16,
    sword: 0.2,
    wind: 0.7,
  },
  work: {
    hands: [
      [-9, -22, 66],
      [6, -28, 74],
    ],
    stoop: 0.06,
    wind: 0.5,
  },
  bow: {
    hands: [
      [-1.5, -20, 72],
      [1.5, -20, 72],
    ],
    stoop: 0.24,
    wind: 0,
  },
  cheer: {
    hands: [
      [-24, -14, 102],
      [16, -3, 54],
    ],
    stoop: -0.04,
    wind: 0.8,
  },
};

/** A contestant who faces the middle of the ring, with the feet 40 px above the picture's lower edge. */
function contestant(side: keyof typeof ROBES, { hands, stoop = 0, wind = 0.2, sword }: Pose): Draw {
  const turn = -0.9;
  const [x, y, z] = hands[1];
  return (ctx, { width, height }) => {
    // The origin moves to the feet before the mirroring, so the left contestant flips in place.
    // The other order would throw the figure off the canvas.
    ctx.translate(width / 2, height - 40);
    if (side === 'left') ctx.scale(-1, 1);
    stand(ctx, { x: 0, y: 0, size: 270, turn, shadow: 0.2, line: 0.6 }, solid =>
      solid.at({ tilt: -stoop }, body => {
        raiseFigure(body, { robe: ROBES[side], sash: goldLight, wind, hands });
        if (sword === undefined) return;
        // The grip sits just behind and below the hand point. Being nested in the body, the blade
        // also follows the stoop: in the strike 0.26 and 1.25 add up to 1.51 radians, almost
        // level. The inner turn cancels the figure's own.
        body.at({ x, y: y + 2, z: z - 3, tilt: -sword }, hand =>
          hand.at({ turn: -turn }, own => blade(own, 50)),
        );
      }),
    );
  };
}

const WORKPLACES: Record<string, (solid: Solid) => void> = {
  dan: solid => cauldron(solid, 30),
  qi: solid => {
    const iron: Rgb = [92, 96, 104];
    // The boxes are stacked: the masonry ends at 22, the block at 36 and the iron top at 47. The
    // glowing blade lies just above, at 52.
    solid.box(-26, -16, 0, 52, 32, 22, masonry(MARBLE, 3, 2), MARBLE);
    solid.box(-11, -9, 22, 22, 18, 14, iron);
    solid.box(-28, -12, 36, 56, 24, 11, iron, lighter(iron, 0.24));
    solid.at({ x: -38, y: -4, z: 52, lean: Math.PI / 2 }, own => blade(own, 80, [255, 150, 70]));
  },
  fu: solid => {
    table(solid, 78, 44, 42);
    // The talisman hangs free: its lower edge is at 50, above the table top at 42.
    solid.flat([-12, 0, 98], [12, 0, 98], [12, -4, 50], [-12, -4, 50], spell(3));
    solid.box(20, -6, 42, 12, 16, 4, [70, 66, 64]);
  },
  zhen: solid => {
    drum(solid, 42, 8, MARBLE, ringFloor);
    for (let i = 0; i < 5; i++) {
      // Five stones stand 72 degrees apart at radius 31, well inside the drum's 42, with their
      // feet on its top at 8.
      const angle = (i / 5) * Math.PI * 2;
      solid.at({ x: Math.sin(angle) * 31, y: Math.cos(angle) * 31, z: 8 }, own =>
        menhir(own, 36, undefined, spirit),
      );
    }
  },
};

function workplace(raise: (solid: Solid) => void): Draw {
  return (ctx, { width, height }) =>
    stand(ctx, { x: width / 2, y: height - 36, size: 170, turn: 0.15, shadow: 0.2, line: 0.8 }, raise);
}

/** The trail of a sword: a white crescent that bulges to the right. The game tints it. */
const slash: Draw = (ctx, { width, height }) => {
  const crescent = eachPixel(width, height, (x, y, out) => {
    const [u, v] = [x / width, (y / height) * 2 - 1];
    // Positive to the left of the outer edge, which lies at 0.94 of the width at mid-height and at
    // 0.24 at the tips.
    const behindEdge = 0.94 - 0.7 * v * v - u;
    // The small addend keeps the thickness above zero at the tips, so the two limits given to
    // smooth below never coincide.
    const thickness = 0.5 * (1 - v * v) + 0.001;
    out.fill(255);
    // Opacity rises sharply at the outer edge and fades inwards. At mid-height, a quarter of the
    // width behind the edge, about a third is left.
    out[3] = 255 * smooth(-0.01, 0.01, behindEdge) * smooth(thickness, 0, behindEdge) ** 1.6;
  });
  ctx.drawImage(crescent, 0, 0);
};

export const draw: Record<string, Draw> = {
  summit,
  slash,
  // The centre's height also comes from the width, so the picture has to be square.
  glow: (ctx, { width }) => glow(ctx, width / 2, width / 2, width / 2, white, 1),
  mist: (ctx, { width, height }) => mistBank(ctx, width / 2, height / 2, width / 2, height / 2, white, 0.8),
};
for (const [name, pose] of Object.entries(POSES))
  for (const side of ['left', 'right'] as const) draw[`${side}_${name}`] = contestant(side, pose);
for (const [theme, raise] of Object.entries(WORKPLACES)) draw[`workplace_${theme}`] = workplace(raise);
