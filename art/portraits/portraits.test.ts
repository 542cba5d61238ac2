import { createCanvas } from '@napi-rs/canvas';
import { describe, expect, it } from 'vitest';
import { thumbPlaces } from '../../src/ui/layout/thumbPlaces';
import { readPictures } from '../pictures';
import { draw } from './index';

const people = readPictures().filter(({ family }) => /^(portrait|thumb)-/.test(family));

function paint(path: string) {
  const picture = people.find(one => one.path.endsWith(path));
  if (!picture) throw new Error(`no picture ends in ${path}`);
  const { width } = picture;
  const ctx = createCanvas(width, width).getContext('2d');
  draw(ctx, picture);
  const { data } = ctx.getImageData(0, 0, width, width);
  return (x: number, y: number) =>
    [...data.subarray((Math.round(y * width) * width + Math.round(x * width)) * 4)].slice(0, 4);
}

describe('people', () => {
  // These two deviate most from the usual position and size.
  it.each([
    ['m004', 'thumbs/male/m004/teen'],
    ['f003', 'thumbs/female/f003/adult'],
  ])('puts the face of %s where its round window looks', (id, path) => {
    const { side, x } = thumbPlaces[id];
    const at = paint(path);
    const [red, green, blue, alpha] = at(0.5 - x / side, 0.42);
    expect(alpha).toBe(255);
    expect(red > green && green > blue && red > 170, `skin, not ${[red, green, blue]}`).toBe(true);
    expect(at(0.02, 0.02)[3], 'the corner stays clear for the ring').toBe(0);
  });

  it('throws for an unknown portrait id', () => {
    const ctx = createCanvas(8, 8).getContext('2d');
    expect(() => draw(ctx, { ...people[0], path: 'member_portraits/male/m099/adult' })).toThrow('m099');
  });
});
