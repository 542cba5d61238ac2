/*
 * Checks rendered portraits by sampling pixels, and checks that unknown portraits are refused. The
 * samples use fractions of the picture's width, so they don't depend on its size.
 */
import { createCanvas } from '@napi-rs/canvas';
import { describe, expect, it } from 'vitest';
import { readPictures } from '../pictures';
import { draw } from './index';

const people = readPictures().filter(({ family }) => /^(portrait|thumb)-/.test(family));

function paint(path: string) {
  const picture = people.find(one => one.path.endsWith(path));
  // Fails loudly when a listed picture is gone, rather than on a confusing pixel value later.
  if (!picture) throw new Error(`no picture ends in ${path}`);
  const { width } = picture;
  const ctx = createCanvas(width, width).getContext('2d');
  draw(ctx, picture);
  const { data } = ctx.getImageData(0, 0, width, width);
  // Four bytes per pixel, row by row: at width 100, (0.5, 0.4) is pixel 4050 and starts at byte
  // 16200.
  return (x: number, y: number) =>
    [...data.subarray((Math.round(y * width) * width + Math.round(x * width)) * 4)].slice(0, 4);
}

describe('people', () => {
  it.each(['male/m004/teen', 'female/f003/adult', 'female/f003/adult2'])(
    'puts the face of %s where the round window looks',
    path => {
      const at = paint(path);
      const [red, green, blue, alpha] = at(0.5, 0.4);
      expect(alpha).toBe(255);
      expect(red > green && green > blue && red > 170, `skin, not ${[red, green, blue]}`).toBe(true);
      expect(at(0.02, 0.02)[3], 'the corner stays clear for the ring').toBe(0);
    },
  );

  it.each(['m099/adult', 'm001/adult9'])('throws for the unknown portrait %s', path => {
    const ctx = createCanvas(8, 8).getContext('2d');
    // Borrows a real picture and swaps only its path, so the path alone causes the error, whose
    // message must contain the id, such as m099.
    expect(() => draw(ctx, { ...people[0], path: `member_portraits/male/${path}` })).toThrow(
      path.slice(0, 4),
    );
  });
});
