/*
 * Paints the portrait that a picture's path names and copies it to the given pen at the picture's
 * width. The last two parts of the path decide: the last one is looked up among the beasts and
 * then the children, and only then does the part before it pick an adult. Whichever painter is
 * chosen works on a larger canvas, already moved and scaled to its own units.
 */
import { createCanvas } from '@napi-rs/canvas';
import { seeded } from '../ink/noise';
import type { Picture } from '../pictures';
import { beasts } from './beasts';
import type { Pen } from './brush';
import { finish, paintPerson } from './figure';
import { inLook } from './looks';
import type { Age } from './Person';
import { children, men, women } from './people';

/** The centre of the face and the height of the head, as fractions of the picture's width. */
interface Place {
  x: number;
  y: number;
  head: number;
}

const PORTRAIT: Place = { x: 0.5, y: 0.38, head: 0.4 };
const CHILD: Place = { x: 0.51, y: 0.4, head: 0.38 };
const BEAST: Place = { x: 0.5, y: 0.42, head: 0.52 };
const HEAD_UNITS = 160;

/** Supersamples, then halves the size repeatedly, so that single hairs stay soft. */
function paintPlaced(
  pen: Pen,
  width: number,
  place: Place,
  units: number,
  paint: (large: Pen) => void,
): void {
  // A power of two, so the halving ends exactly at `width`: 200 is painted at 800, then reduced to
  // 400 and 200.
  const factor = width < 300 ? 4 : 2;
  const large = createCanvas(width * factor, width * factor).getContext('2d');
  const scale = (width * factor * place.head) / units;
  large.translate(width * factor * place.x, width * factor * place.y);
  large.scale(scale, scale);
  paint(large);
  finish(large);
  let picture = large.canvas;
  for (let size = width * factor; size > width; size /= 2) {
    const half = createCanvas(size / 2, size / 2);
    const context = half.getContext('2d');
    context.imageSmoothingQuality = 'high';
    context.drawImage(picture, 0, 0, size / 2, size / 2);
    picture = half;
  }
  pen.drawImage(picture, 0, 0);
}

export function draw(pen: Pen, { path, width }: Picture): void {
  const [id, age] = path.split('/').slice(-2);
  const beast = beasts[age];
  const child = children.find(one => one.id === age);
  const person = [...men, ...women].find(one => one.id === id);
  if (beast) {
    paintPlaced(pen, width, BEAST, 100, large => beast(large, seeded(age)));
  } else if (child) {
    paintPlaced(pen, width, CHILD, HEAD_UNITS, large => paintPerson(large, child, 'child'));
  } else if (person) {
    // Letters name the age and digits the look; without digits the person is shown unchanged. A
    // name of another form gives no match, and taking it apart throws.
    const [, stage, look] = /^([a-z]+)(\d*)$/.exec(age)!;
    const shown = look ? inLook(person, Number(look)) : person;
    paintPlaced(pen, width, PORTRAIT, HEAD_UNITS, large => paintPerson(large, shown, stage as Age));
  } else throw new Error(`nobody is called ${id}`);
}
