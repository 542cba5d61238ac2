/*
 * Draws the pill icons and exports them as a record from key to drawing function. Each entry goes
 * through icon, which hands the context and width to plate and gets a pen back for the picture.
 * The combat pills share one flask drawing and differ only in the tones passed in, while the rest
 * are written inline. Smoke and the far parts of a vessel are drawn before the pills, and whatever
 * must cover the pills comes after them. The tones at the top are shared, so changing one may
 * recolour several icons.
 */
import type { Draw } from '../families';
import { oval, pts, rows } from '../ink/brush';
import { lotus, petal } from '../ink/flowers';
import { blob, contour, even, line, type Pen, plate, tones, wash } from '../ink/gongbi';
import { dish, gold, inside, pill, pills, smoke, vessel } from '../ink/pills';
import { leaf, lotusLeaf, shoot, stem } from '../ink/plants';

// Each kind of pill has its own vessel.

const amber = tones([214, 150, 48], 0.6, 0.5);
const red = tones([178, 52, 40], 0.45, 0.5);
const green = tones([92, 130, 84], 0.55, 0.5);
const blue = tones([58, 98, 152], 0.6, 0.5);
const violet = tones([122, 86, 140], 0.6, 0.5);
const pink = tones([222, 138, 134], 0.65, 0.45);
const pearl = tones([222, 214, 194], 0.8, 0.4);
const soot = tones([66, 72, 62], 0.4, 0.6);
const lacquer = tones([132, 38, 30], 0.35, 0.6);
const olive = tones([132, 142, 74], 0.5, 0.5);
const wax = tones([232, 214, 170], 0.7, 0.4);
const celadon = tones([150, 182, 160], 0.7, 0.45);

/**
 * The drawing is wrapped without being run: nothing is painted until the returned function gets a
 * context. Only the width is read from the second argument.
 */
const icon =
  (draw: (pen: Pen) => void): Draw =>
  (ctx, { width }) =>
    plate(ctx, width, draw);

/**
 * The type is derived from tones, so it follows whatever that function returns.
 */
type Tones = ReturnType<typeof tones>;

/** The flask of the pills that are taken in battle; its colours tell their purposes apart. */
const combatFlask = (glaze: Tones, cloth: Tones, colour: Tones) =>
  icon(pen => {
    // The profile gives the half-width from mouth to foot: 7.5 along the neck up to u 0.1, nearly
    // 26 around u 0.69 and 19.5 at the foot. The clamp keeps the sine from going negative, since a
    // negative base with the power 1.3 would be NaN.
    vessel(
      pen,
      -12,
      -26,
      68,
      u => 7.5 + 19 * Math.sin(Math.min(1, Math.max(0, u - 0.1) * 1.7) * 1.57) ** 1.3 - 7 * u ** 6,
      glaze,
    );
    // Points 1 to 15 of 32 are the lower half of the oval, so the rings show only on the front of
    // the flask.
    for (const [y, half] of rows('-8,13 -4,15.5 32,25'))
      line(pen, oval(-12, y, half, half * 0.24, 32).slice(1, 16), 1.2, { color: glaze[2] });
    // The cloth comes after the flask because it has to hide the mouth at y -26, and the cords
    // then tie it over the neck.
    const cover = blob(pts('-12,-49 -3,-45 -2,-33 2,-25 -5,-27 -12,-24 -19,-27 -26,-25 -22,-33 -21,-45'));
    wash(pen, cover, cloth, (_, v, x) => 0.42 + (x + 12) / 30 + 0.15 * v);
    contour(pen, cover, 1.1, { press: even });
    for (const cord of ['-22,-33 -12,-31 -2,-33', '-4,-32 8,-24 10,-8', '-4,-32 3,-22 2,-12'])
      line(pen, pts(cord), 2.2, { color: gold, press: even });
    pills(pen, rows('27,18,10.5 36,36,11 17,38,11'), { colour });
  });

export const draw: Record<string, Draw> = {
  pill_breakthrough: icon(pen => {
    smoke(pen, 0, -14, 36);
    // The contents are passed as a function, which lets dish decide when they are drawn among its
    // own parts.
    dish(pen, 18, 38, lacquer, () => pill(pen, 0, 4, { colour: amber, size: 21, rings: 3 }));
  }),

  pill_combat: combatFlask(celadon, red, red),
  pill_combat_attack: combatFlask(red, soot, amber),
  pill_combat_defense: combatFlask(amber, blue, soot),
  pill_combat_health: combatFlask(pearl, green, pink),
  pill_combat_speed: combatFlask(blue, pearl, celadon),

  pill_cultivation: icon(pen => {
    lotusLeaf(pen, 0, 14, [46, 27], tones([58, 108, 86], 0.45, 0.5));
    // The pills are listed from top to bottom, so the lower ones overlap those behind them.
    pills(pen, rows('-1,-9,12.5 -17,6,12.5 15,5,12.5 0,19,12.5'), {
      colour: tones([158, 196, 164], 0.75, 0.5),
      flakes: 3,
    });
  }),

  pill_body: icon(pen =>
    dish(pen, 16, 42, soot, () => pills(pen, rows('0,-10,15 -16,8,15 16,8,15'), { colour: red, flakes: 2 })),
  ),

  pill_mind: icon(pen => {
    smoke(pen, 0, -10, 36, [150, 170, 206]);
    dish(pen, 18, 40, pearl, () => pills(pen, rows('-14,5,15 14,7,15'), { colour: violet, rings: 1 }));
  }),

  pill_cleansing: icon(pen => {
    leaf(pen, pts('-46,30 -18,22 14,8 46,-22'), { width: 44, colour: green, veins: 9 });
    pills(pen, rows('14,-6,13 -10,4,13 8,17,12'), { colour: pearl });
  }),

  pill_lingtaiqiqiao: icon(pen =>
    dish(pen, 24, 35, celadon, () => {
      pill(pen, 0, -6, { colour: blue, size: 28 });
      const stars = pts('-17,-16 -9,-21 -1,-16 6,-9 5,3 17,5 19,-7');
      // The thread comes before the small gold pills, which then cover its bends.
      line(pen, stars, 1, { color: gold, press: even });
      pills(
        pen,
        stars.map(([x, y]) => [x, y, 2.7]),
        { colour: tones(gold) },
      );
    }),
  ),

  pill_lingtaixianzhen: icon(pen => {
    // A valuable pill in its opened wax shell.
    const half = (u: number) => 0.5 + 27 * Math.sqrt(1 - u * u);
    // The lid is drawn around the origin and then placed by the pen's transform: moved to (22,
    // -10) and turned by 2.2 radians. Without the restore, the lower shell and the pill would be
    // turned as well.
    pen.save();
    pen.translate(22, -10);
    pen.rotate(2.2);
    vessel(pen, 0, 0, 26, half, wax);
    inside(pen, 0, 0, 27, wax);
    pen.restore();
    // The lower shell is split: its inside goes behind the smoke and the pill.
    inside(pen, -10, 16, 27, wax);
    smoke(pen, -12, -14, 32);
    pill(pen, -10, 4, { colour: violet, size: 20, rings: 2, flakes: 5 });
    // The outer wall comes last and covers the lower part of the pill, which then seems to sit in
    // the shell. Its half-width shrinks from 27.5 at the rim to 0.5 at the bottom, like half a
    // ball.
    vessel(pen, -10, 16, 26, half, wax);
  }),

  pill_longevity: icon(pen => {
    const rind = tones([206, 140, 62], 0.6, 0.5);
    stem(pen, pts('-8,-30 -6,-40 4,-48'), { width: 4.5, colour: olive });
    // Two swellings make a gourd, with the waist at u 0.4, or about y -4.6. The angles end at 2.55
    // and 2.8, short of pi, so the sine stays positive and its fractional power is a real number.
    vessel(
      pen,
      -10,
      -35,
      76,
      u =>
        u < 0.4
          ? 15 * Math.sin((u / 0.4) * 2.55) ** 0.6
          : 8.6 + 18 * Math.sin(((u - 0.4) / 0.6) * 2.8) ** 0.75,
      rind,
    );
    // The first cord goes round the waist, and the other two hang from its knot near (-2, -4).
    for (const way of ['-19,-5 -10,-2 -1,-5', '-2,-4 12,4 18,18', '-2,-4 6,8 6,20'])
      line(pen, pts(way), 2.6, { color: [170, 44, 36], press: even });
    pills(pen, rows('27,22,10 36,38,10.5 18,40,10.5'), { colour: pink, flakes: 2 });
  }),

  pill_negative: icon(pen => {
    leaf(pen, pts('-47,10 -22,26 12,28 47,10'), {
      width: 36,
      colour: tones([126, 112, 66]),
      tip: [96, 62, 50],
      teeth: 7,
    });
    smoke(pen, -4, -14, 36, [120, 138, 78]);
    smoke(pen, 14, -2, 30, [120, 138, 78]);
    pills(pen, rows('2,-6,14 -14,12,14.5 17,13,14.5'), { colour: soot });
  }),

  pill_revive: icon(pen => {
    const plume = pts('-48,20 -24,34 8,29 32,6 46,-39');
    // A leaf with many veins and fine teeth serves as the feather.
    leaf(pen, plume, {
      width: 32,
      peak: 0.5,
      colour: tones([214, 84, 44]),
      veins: 18,
      lean: 0.24,
      teeth: 20,
      tip: [240, 186, 76],
    });
    const eye = blob(oval(33, -2, 6.5, 9.5, 12, 0.5));
    // The tone falls from 0.9 in the middle to 0.2 at the edge, which gives the eye a dark centre.
    wash(pen, eye, blue, (_, v) => 0.9 - 0.7 * v);
    contour(pen, eye, 0.9, { color: gold, press: even });
    pill(pen, -6, -2, { colour: pearl, size: 22, rings: 2, flakes: 5 });
  }),

  pill_taiyiyanming: icon(pen => {
    smoke(pen, 0, -22, 27);
    const throne = tones([226, 196, 130], 0.9, 0.45);
    lotus(pen, 0, 42, { colour: throne, size: 54 });
    pill(pen, 0, -2, { colour: amber, size: 20, rings: 4 });
    // These petals grow from the root of the lotus and come after the pill, so they close in front
    // of it. The outer pairs go first and the upright one last; the bend has the opposite sign to
    // the turn.
    for (const [turn, length] of rows('-0.9,44 0.9,44 -0.34,36 0.36,36 0,30'))
      petal(pen, shoot(0, 42, length, turn, -turn * 0.16), {
        colour: throne,
        width: 21,
        from: 0,
        to: 0.6,
      });
  }),

  pill_talent_upgrade: icon(pen =>
    dish(pen, 19, 43, lacquer, () => {
      // The pyramid is built from the bottom up, three, two and one, so each layer overlaps the
      // one it rests on.
      pills(pen, rows('-24,9,12.5 0,12,12.5 24,9,12.5'), { colour: green });
      pills(pen, rows('-12,-11,12.5 12,-11,12.5'), { colour: blue });
      pill(pen, 0, -31, { colour: amber, size: 13, rings: 2 });
    }),
  ),
};
