/*
 * Checks which of several overlapping tap areas gets a press, using a card with two small controls
 * on it.
 */
import { expect, it } from 'vitest';
import { Input, SceneDirector } from '../../engine';
import { startEngine } from '../../testing';
import { addPiece } from '../layout/Slot';
import { onTap } from './tap';

// The controls cover 30 to 70 and -20 to 20, and their tap areas reach 50 from each middle. So 27
// is 3 from the upper and 7 from the lower.
it.each([
  ['the margin of a small control, over the card it stands on', 90, ['upper']],
  ['a control that is hit directly, under the margin of its neighbour', 32, ['upper']],
  ['the nearer of two margins', 27, ['upper']],
  ['the nearer of two margins', 23, ['lower']],
  ['the card beyond the margins', -56, ['card']],
])('gives a tap to %s', (_, y, expected) => {
  startEngine();
  const tapped: string[] = [];
  for (const [name, middle, height] of [
    ['card', 0, 400],
    ['upper', 50, 40],
    ['lower', 0, 40],
  ] as const) {
    onTap(addPiece(SceneDirector.overlay, name, { y: middle }, 200, height), () => tapped.push(name));
  }
  Input.press(0, y);
  Input.release(0, y);
  expect(tapped).toEqual(expected);
});
