/*
 * Checks the byte order of packed colours and the colour buffer that comes with a new shape.
 */
import { expect, it } from 'vitest';
import { GameNode } from '../GameNode';
import { packColor, Triangles } from './Triangles';

it('packs a colour as the bytes red, green, blue and alpha, with the alpha already in the others', () => {
  const bytes = (color: number, alpha?: number) => [
    ...new Uint8Array(Uint32Array.of(packColor(color, alpha)).buffer),
  ];
  expect(bytes(0xff8040)).toEqual([255, 128, 64, 255]);
  // Half of 255 is 127.5, which rounds up to 128, in the alpha byte as well.
  expect(bytes(0xff8040, 0.5)).toEqual([128, 64, 32, 128]);
  expect(bytes(0xffffff, 0)).toEqual([0, 0, 0, 0]);
});

it('has a colour for each corner of its shape, clear until it is written', () => {
  const drawing = new GameNode('Drawing').addComponent(Triangles);
  const { revision } = drawing;
  // Six numbers make three x, y pairs, hence three colours.
  drawing.shape = { positions: new Float32Array(6), indices: new Uint32Array([0, 1, 2]) };
  expect([...drawing.colors]).toEqual([0, 0, 0]);
  expect(drawing.revision).toBeGreaterThan(revision);
});
