/*
 * Paints a whole person from a record and an age, working from back to front. The features are
 * first adapted to the age and then shape the head, which hair, face, robe and ornaments share as
 * their frame. Hair is split into parts behind and in front of the face, so the order of the calls
 * is what makes it surround the head. One random sequence runs through all the painting, so an
 * added draw changes whatever comes later. A separate last pass lights the edges of the finished
 * figure and relies on the canvas being transparent around it.
 */
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { seeded } from '../ink/noise';
import { paintBeard } from './beard';
import { css, lerp, mix, type Pen, type Point, type Rgb, scaled } from './brush';
import { type FaceLook, paintEar, paintFace, paintMarks } from './face';
import { Head, type Vector } from './Head';
import { bangs, bobSides, combedTo, curls, type Hair, lock, parted, roundBun, topknot } from './hair';
import { scatter, threadAlong } from './motifs';
import { paintOrnament, type Seat } from './ornaments';
import type { Age, Features, Person } from './Person';
import { paintBust } from './robe';
import { curtain, hairColour, Scalp } from './strands';

/**
 * The base that a person's own features are laid over. Ages are then worked out from the combined
 * values, so a change here alters children and elders as well.
 */
export const average = (female: boolean): Features => ({
  skull: female ? -1 : 0,
  bone: female ? -2.2 : 0,
  cheek: female ? -2.8 : -3,
  jaw: female ? -3.2 : 2.5,
  chin: female ? -1.4 : 5,
  eyeWidth: female ? 27 : 25.5,
  eyeOpen: female ? 13.6 : 10.4,
  eyeTilt: 2.5,
  eyeGap: 26,
  lid: 0.1,
  iris: [92, 58, 38],
  browThick: female ? 3.2 : 7,
  browLength: female ? 29 : 33,
  browTilt: female ? 1.5 : 2.5,
  browArch: female ? 3 : 0.8,
  browDrop: female ? 0 : 2.5,
  frown: female ? -0.5 : 0.2,
  noseLength: female ? 0 : 1.5,
  noseWidth: female ? 7.8 : 9.6,
  noseHeight: female ? 12 : 17,
  mouthWidth: female ? 12.5 : 16.5,
  lips: female ? 1.15 : 0.75,
  smile: 0.2,
  rouge: female ? 0.8 : 0.1,
});

/** 1 for a small child, 0 for an adult. Boys lose the round face of a child sooner than girls. */
const youth = (age: Age, female: boolean): number =>
  age === 'child' ? 1 : age === 'teen' ? (female ? 0.66 : 0.45) : 0;

/** Adapts a person's features to an age. */
function aged(person: Person, age: Age): Features {
  // Later keys win, so a person needs to list only what differs. A key that is present but
  // undefined would still replace the average.
  const f = { ...average(person.female), ...person.features };
  if (age === 'adult') return f;
  if (age === 'elder') {
    // Ageing moves the person's own values and keeps the likeness. The lid is capped so that heavy
    // lids don't close the eye: 0.6 + 0.22 becomes 0.75.
    return {
      ...f,
      cheek: f.cheek - 2,
      jaw: f.jaw + 2.5,
      lid: Math.min(0.75, f.lid + 0.22),
      eyeOpen: f.eyeOpen * 0.92,
      eyeTilt: f.eyeTilt - 2,
      browTilt: f.browTilt - 1.5,
      browThick: f.browThick * (person.female ? 0.85 : 1.15),
      lips: f.lips * 0.72,
      noseWidth: f.noseWidth + 0.7,
      rouge: f.rouge * 0.5,
    };
  }
  const young = youth(age, person.female);
  // An extra roundness of cheek, jaw and chin that a small child has and a teenager lacks.
  const baby = age === 'child' ? 1 : 0;
  // Face shape is first pulled towards a neutral value, which weakens adult traits, and then
  // rounded. A cheek of -3 becomes -1.2 + 6 + 2.5 = 7.3 for a child and about 0.5 for a teenage
  // boy.
  return {
    ...f,
    skull: f.skull + 3 * young,
    bone: lerp(f.bone, 0.5, young * 0.7) + 1.2 * young,
    cheek: lerp(f.cheek, 0, young * 0.6) + 6 * young + 2.5 * baby,
    jaw: lerp(f.jaw, 0, young * 0.7) + 5 * young + 4.5 * baby,
    chin: lerp(f.chin, 0, young * 0.7) + 3 * young + 4 * baby,
    eyeOpen: f.eyeOpen * (1 + 0.26 * young),
    eyeWidth: f.eyeWidth + 2.2 * young,
    eyeTilt: f.eyeTilt * (1 - 0.4 * young),
    lid: f.lid * 0.8,
    browThick: f.browThick * (1 - 0.3 * young),
    browLength: f.browLength - 5 * young,
    browTilt: f.browTilt * (1 - 0.4 * young),
    browDrop: f.browDrop * 0.5 - 1.5 * young,
    frown: f.frown * (1 - 0.6 * young),
    noseLength: f.noseLength - 4 * young,
    noseWidth: f.noseWidth * (1 - 0.16 * young),
    noseHeight: f.noseHeight * (1 - 0.42 * young),
    mouthWidth: f.mouthWidth * (1 - 0.16 * young),
    rouge: f.rouge + 0.6 * young,
  };
}

/** Paints one person at one age. The origin of the pen is the middle of the head. */
export function paintPerson(pen: Pen, person: Person, age: Age): void {
  // Seeded by the person and not by the age, so painting the same person at the same age again
  // starts from the same sequence.
  const random = seeded(person.id);
  const old = age === 'elder';
  const young = youth(age, person.female);
  const features = aged(person, age);
  const { hair: style, female, robe } = person;
  const head = new Head(features, person.pose, 7 + young * 7);
  // An elder's hair keeps a fifth of its former colour within the grey.
  const hairBody: Rgb = old ? mix(person.grey ?? [226, 223, 216], style.colour, 0.2) : style.colour;
  // Shared by the hair painters. Smaller y is higher, so the 5 taken off for an old man moves his
  // hairline up, from -53 to -58 by default.
  const hair: Hair = {
    scalp: new Scalp(head, (style.volume ?? 6) * (old ? 0.7 : 1)),
    colour: hairColour(hairBody),
    random,
    line: (style.line ?? -53) - (old && !female ? 5 : 0),
    sideburn: female ? 20 : 13,
    density: old ? 0.75 : 1,
    wild: style.wild ?? 0.3,
    streak: style.streak && !old ? hairColour(style.streak) : undefined,
  };
  const skin = old ? mix(person.skin, [206, 172, 142], 0.28) : person.skin;
  // Any youth above 0 counts as true, so teenagers have no beard shadow either. Grown men have a
  // faint one of 0.35, or the full one under a short beard or stubble.
  const look: FaceLook = {
    features,
    skin,
    hair: old ? mix(hairBody, [120, 112, 108], 0.45) : mix(scaled(style.colour, 0.8), [52, 38, 34], 0.5),
    female,
    grown: 1 - young,
    lines: old ? (female ? 0.72 : 1) : 0,
    lipColour: female ? mix([196, 74, 68], skin, old ? 0.45 : young * 0.5) : mix([176, 104, 84], skin, 0.35),
    hairline: hair.line + 4,
    shaven: style.top === 'shaved',
    stubble: female || old || young ? 0 : person.beard === 'stubble' || person.beard === 'short' ? 1 : 0.35,
    random,
  };
  // A child has 73 percent of the adult width: 97 becomes about 71 for a girl of normal build.
  const shoulders = (female ? 97 : 123) * (person.build ?? 1) * (1 - 0.27 * young);
  const turn = head.pose.yaw * 34;

  // The hair behind the shoulders.
  if (style.top === 'parted') {
    // A bob sets the length itself; otherwise the hair goes down to 84 to meet long back hair, or
    // stops at 40.
    const low = style.bob ?? (style.back ? 84 : 40);
    const side = (by: number): Vector[] => [
      head.view([by * 55, -30, -20]),
      head.view([by * 61, 10, -20]),
      head.view([by * Math.min(56, style.back ? style.back.width - 4 : 50), low, -20]),
    ];
    curtain(pen, side(-1), side(1), {
      colour: hair.colour,
      count: 50,
      width: 2.4,
      random,
      light: () => 0.25,
      stray: 1,
    });
  }
  if (style.back) {
    // The two upper points turn with the head, while the rest are fixed, so long hair hangs
    // straight down the back. The wave is not mirrored: both edges bend the same way and the width
    // stays nearly even.
    const { reach, width, wave = 0 } = style.back;
    const side = (by: number): Vector[] => [
      head.view([by * 46, -20, -40]),
      head.view([by * 56, 30, -40]),
      [by * (width - 4) + wave, 92, -30],
      [by * width - wave, 150, -30],
      [by * (width + 3) + wave, reach, -30],
    ];
    curtain(pen, side(-1), side(1), {
      colour: hair.colour,
      count: 64,
      width: 2.3,
      random,
      light: u => lerp(0.55, 0.25, u),
      stray: 2 + wave,
    });
  }
  const knotAt: Vector = style.tail ? [0, -0.86, -0.5] : [0, -0.95, -0.25];
  const knot = head.flat(hair.scalp.place(knotAt));
  // Set 5 units into the hair so that no gap shows under the knot. The tail, the topknot and the
  // ornaments all start from this point.
  const foot: Point = [knot[0], knot[1] + 5];
  if (style.tail) {
    // The first four points are relative to the foot, but reach is a height on the canvas. Painted
    // before the robe, the tail falls behind the shoulder.
    const { side, reach, width } = style.tail;
    const [x, y] = foot;
    lock(
      pen,
      hair,
      [
        [x, y, 0],
        [x + side * 22, y - 26, 0],
        [x + side * 58, y - 4, 0],
        [x + side * 74, y + 70, 0],
        [x + side * 66, reach, 0],
      ],
      width,
      34,
      0.3,
    );
  }
  if (style.buns) {
    for (const side of [-1, 1]) {
      const [x, y] = head.flat(hair.scalp.place([side * 0.66, -0.86, -0.2]));
      roundBun(
        pen,
        hair,
        [x + side * 3, y + 1],
        style.buns.size * (1 - 0.1 * young),
        style.buns.loops ?? false,
        side,
      );
    }
  }
  if (style.nape) {
    // The bun shows on the side opposite to the turn of the head; a yaw of 0 is treated as
    // positive.
    const [x, y] = head.flat([-Math.sign(head.pose.yaw || 1) * 46, 36, -50]);
    roundBun(pen, hair, [x, y], style.nape, false, -1);
  }

  // Only the bust moves up, by 9 units for a child. Without the restore, hair and face would be
  // shifted as well.
  pen.save();
  // A child has hardly any neck.
  pen.translate(0, -9 * young);
  // Children and teenagers get one robe layer, no patterns, and no garment over it except a bib.
  // The neck follows the build at a quarter of its change: a build of 1.2 widens 30 to 31.5.
  paintBust(pen, head, {
    colour: robe.colour,
    band: robe.band,
    layers: robe.layers.slice(0, young ? 1 : 3),
    shoulders,
    neck: (female ? 19.5 : 30) * (1 - 0.16 * young) * (0.75 + 0.25 * (person.build ?? 1)),
    skin,
    turn,
    aside: head.pose.yaw * 0.55,
    random,
    pattern: young
      ? undefined
      : () =>
          scatter(
            pen,
            robe.motif,
            robe.motif === 'patch' ? robe.colour : (robe.thread ?? mix(robe.colour, [255, 250, 235], 0.4)),
            random,
          ),
    bandPattern: robe.thread && !young ? (_, line) => threadAlong(pen, line, robe.thread as Rgb) : undefined,
    over: young && robe.over !== 'bib' ? undefined : robe.over,
    overColour: robe.overColour,
  });
  pen.restore();

  // Painted after the robe so that these locks lie on the chest. They leave the head beside the
  // face and then hang at fixed places.
  for (const { side, reach, width, wave = 3, braid } of style.tress ?? []) {
    const root = head.view([side * 50, 0, 8]);
    const way: Vector[] = [
      root,
      head.view([side * 57, 42, 8]),
      [side * 56 + wave, 96, 10],
      [side * 58 - wave, 142, 10],
      [side * 52 + wave, reach, 10],
    ];
    if (braid) plait(pen, hair, way, width);
    else lock(pen, hair, way, width, Math.round(width * 0.9), 0.25);
  }

  // Combed hair is painted in two passes around the face: the part behind before the ears, the
  // front part after face and beard.
  const combed = style.top === 'combed';
  if (combed) combedTo(pen, hair, knotAt, 'behind');
  const earsShow = combed || style.top === 'shaved' || style.top === 'curls';
  if (earsShow) for (const side of [-1, 1]) paintEar(pen, head, look, side);
  paintFace(pen, head, look);
  paintMarks(pen, head, look, person);
  // An elder uses a separate beard setting, so a man with a beard in his prime has none in old age
  // unless that is set too.
  const beard = old ? person.elderBeard : young ? undefined : person.beard;
  if (beard) paintBeard(pen, hair, beard);

  if (combed) combedTo(pen, hair, knotAt, 'front');
  if (style.bob) bobSides(pen, hair, style.bob);
  if (style.top === 'parted') parted(pen, hair, style.part ?? 0);
  if (style.top === 'curls') curls(pen, hair);
  if (style.knot) topknot(pen, hair, foot, style.knot[0], style.knot[1]);
  if (style.bangs) bangs(pen, hair, style.bangs);
  if (style.wings) {
    for (const side of [-1, 1]) {
      const part = style.part ?? 0;
      // Places the point on the face and then gives it a fixed depth of 50 for the lock.
      const over = (x: number, y: number): Vector => [...head.at(x, y, 3), 50];
      // One side is longer so that the hair doesn't look mirrored: 60 becomes 65.4 on one side and
      // 54.6 on the other.
      const reach = style.wings * (1 + side * 0.09);
      for (const [drift, width] of [
        [0, 5],
        [3, 3],
        [6, 1.8],
      ]) {
        lock(
          pen,
          hair,
          [
            over(part + side * 3, hair.line + 1),
            over(part * 0.5 + side * 20, hair.line + 11 + drift * 0.5),
            over(side * (36 - drift * 0.6), -21),
            over(side * (45 - drift * 0.7), 4),
            head.view([side * (50 - drift * 0.4), lerp(4, reach, 0.6), 30]),
            head.view([side * (48 - drift * 0.6), reach - drift * 3, 34]),
          ],
          width,
          6,
        );
      }
    }
  }
  if (style.temples) {
    for (const side of [-1, 1]) {
      const reach = style.temples * (1 + side * 0.06);
      const way = [
        head.view([side * 46, -16, 26]),
        head.view([side * 50.5, 4, 24]),
        head.view([side * 54, 36, 22]),
        head.view([side * 60, lerp(34, reach, 0.55), 20]),
        head.view([side * 52, reach, 20]),
      ];
      lock(pen, hair, way, 8.5, 9);
      // A thinner second lock that spreads from the first. The shift grows with the index, so the
      // roots coincide and the last point ends 6.4 further out and 20 higher.
      lock(
        pen,
        hair,
        way.map(([x, y, z], i): Vector => [x + side * i * 1.6, y - i * 5, z]),
        3.5,
        4,
      );
    }
  }

  // Gives ornaments places to attach to. The hair factor of 1.02 lifts them slightly off the hair,
  // and a default knot size serves heads without a knot. Ornaments come last so that nothing
  // covers them.
  const seat: Seat = {
    head,
    knot: foot,
    knotSize: style.knot ?? [34, 22],
    hair: (x, y) => head.flat(hair.scalp.place(hair.scalp.towards(x, y), 1.02)),
    ear: side => head.flat([side * (head.halfWidth(10) + 2), head.eyeY + 24, -8]),
  };
  for (const ornament of person.ornaments) paintOrnament(pen, seat, ornament);
}

/** A three-strand braid. */
function plait(pen: Pen, hair: Hair, way: readonly Vector[], width: number): void {
  const count = 11;
  // Finds a point by its share of the way's vertices and not by length. The depth is fixed at 20,
  // since the strands below set their own.
  const at = (t: number): Vector => {
    const place = t * (way.length - 1);
    const i = Math.min(way.length - 2, Math.floor(place));
    const r = place - i;
    return [lerp(way[i][0], way[i + 1][0], r), lerp(way[i][1], way[i + 1][1], r), 20];
  };
  for (let k = 0; k < count; k++) {
    for (const side of [-1, 1]) {
      // The right strand starts half a step later, so the two sides overlap in turn. The last end
      // point is (10 + 1.5 + 0.5) / 12 = 1, exactly the end of the way.
      const [x, y] = at((k + (side > 0 ? 0.5 : 0)) / (count + 1));
      const [nx, ny] = at((k + 1.5 + (side > 0 ? 0.5 : 0)) / (count + 1));
      // The braid narrows from its full half width to about 73 percent at the last strand.
      const half = width * 0.5 * lerp(1, 0.7, k / count);
      lock(
        pen,
        hair,
        [
          [x + side * half * 0.5, y, 14],
          [x + side * half, lerp(y, ny, 0.45), 20],
          [nx - side * half * 0.4, ny, 14],
        ],
        half * 1.45,
        8,
        0.2,
      );
    }
  }
  const [x, y] = at(0.95);
  lock(
    pen,
    hair,
    [
      [x, y - 4, 10],
      [x + 2, y + 12, 10],
      [x - 1, y + 26, 10],
    ],
    width * 0.8,
    10,
    0.3,
  );
  // The tie comes after the loose end, because it has to cover where that end leaves the braid.
  pen.fillStyle = css([168, 60, 48]);
  pen.fillRect(x - width * 0.3, y - 5, width * 0.6, 6);
}

/** Adds a rim light on the lit side and shade on the other, to unify the separately painted parts. */
export function finish(pen: Pen): void {
  const { width, height } = pen.canvas;
  // The copies are measured in pixels, so shifts and blurs in design units are multiplied by this.
  // It takes the horizontal scale for both directions and expects a pen that isn't rotated.
  const scale = pen.getTransform().a;
  const rim = (dx: number, dy: number, blur: number, colour: string, alpha: number): void => {
    const band: SKRSContext2D = createCanvas(width, height).getContext('2d');
    band.drawImage(pen.canvas, 0, 0);
    // Fills the copied silhouette with one colour; transparent places stay transparent.
    band.globalCompositeOperation = 'source-in';
    band.fillStyle = colour;
    band.fillRect(0, 0, width, height);
    // Erases the silhouette with a shifted, blurred copy of itself, leaving a strip on the side
    // away from the shift. A shift of -2.5, -2 goes up and left, so the strip remains at the lower
    // right.
    band.globalCompositeOperation = 'destination-out';
    band.filter = `blur(${blur * scale}px)`;
    band.drawImage(pen.canvas, dx * scale, dy * scale);
    pen.save();
    // The strip already has the size of the canvas in pixels, and the pen's scale would enlarge it
    // again.
    pen.resetTransform();
    // Limits the strip to places that are already painted, so no colour gets outside the figure.
    pen.globalCompositeOperation = 'source-atop';
    pen.globalAlpha = alpha;
    pen.drawImage(band.canvas, 0, 0);
    pen.restore();
  };
  // Shade first, then the light, which is narrower and sharper and is taken from the shaded
  // picture.
  rim(-2.5, -2, 3, 'rgb(52,34,40)', 0.35);
  rim(1.2, 1, 0.7, 'rgb(255,244,220)', 0.3);
}
