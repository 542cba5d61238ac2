/*
 * Lays out real nodes on a 400 by 600 screen and compares where they end up. `box` makes items of
 * known size, and `boundsOf` finds them by name and turns their world bounds into distances from
 * the top left, so that expectations read like a drawing.
 */
import { beforeEach, expect, it } from 'vitest';
import { GameNode } from '../../engine';
import { findNode, startEngine } from '../../testing';
import {
  addPiece,
  type Build,
  button,
  card,
  column,
  divider,
  fixed,
  grid,
  grow,
  row,
  slotWidth,
  spacer,
  text,
} from '..';

let screen: GameNode;

beforeEach(() => {
  startEngine();
  screen = new GameNode('Screen').setSize(400, 600);
});

/** Takes the slot's size where it has none of its own. */
function box(name: string, width?: number, height?: number): Build {
  return slot => addPiece(slot, name, {}, width ?? slotWidth(slot, 0), height ?? slot.height);
}

/** Left, top, width and height, measured from the screen's top left corner. */
function boundsOf(name: string): number[] {
  // The world's origin is the screen's centre and y points up, hence the half sizes 200 and 300
  // and the subtraction of the height.
  const { x, y, width, height } = findNode(name, screen)!.worldBounds();
  return [x + 200, 300 - y - height, width, height];
}

// Padding leaves 560 of the height. The fixed 50 and 80 and three gaps of 10 take 160, so the
// remaining 400 is split 1 to 3 into 100 and 300.
it('stacks within the padding, skips absent items and shares what is left by weight', () => {
  column(screen, { padding: { x: 20, top: 30, bottom: 10 }, gap: 10 }, [
    box('head', undefined, 50),
    false,
    grow(box('small')),
    grow(box('large'), 3),
    fixed(80, box('foot', 100)),
  ]);
  expect(['head', 'small', 'large', 'foot'].map(boundsOf)).toEqual([
    [20, 30, 360, 50],
    [20, 90, 360, 100],
    [20, 200, 360, 300],
    [150, 510, 100, 80],
  ]);
});

// The items and their gap take 160 of 400. The free 240 goes before, around or after them, or
// widens the gap to 250.
it.each([
  [{ justify: 'start', align: 'start' }, [0, 0], [110, 0]],
  [{ justify: 'center', align: 'center' }, [120, 280], [230, 290]],
  [{ justify: 'end', align: 'end' }, [240, 560], [350, 580]],
  [{ justify: 'between', align: 'start' }, [0, 0], [350, 0]],
] as const)('places the items of a row with %o', (style, first, second) => {
  row(screen, { gap: 10, ...style }, [box('first', 100, 40), box('second', 50, 20)]);
  expect([boundsOf('first').slice(0, 2), boundsOf('second').slice(0, 2)]).toEqual([first, second]);
});

// The card's padding leaves 360, and the icon and divider take 60, so the text wraps at 300. Its
// height of 120 and the padding make 160.
it('gives a card the height of its wrapped text, also when the text grows in a row', () => {
  column(screen, {}, [
    slot =>
      card(slot, { padding: 20 }, [
        slot =>
          row(slot, {}, [
            box('icon', 58, 10),
            divider(),
            grow(slot => text(slot, '山'.repeat(25), { wrap: true, lineHeight: 40 })),
          ]),
      ]),
    box('next', 10, 10),
  ]);
  expect(boundsOf('Text')).toEqual([80, 20, 300, 120]);
  expect(boundsOf('CardPlate')).toEqual([0, 0, 400, 160]);
  expect(boundsOf('next')[1]).toBe(160);
});

it('measures controls as they are drawn, not by their tap area', () => {
  column(screen, {}, [spacer(), slot => button(slot, '确定', () => {}, { height: 40 })]);
  expect(boundsOf('Button')).toEqual([0, 560, 400, 40]);
});

// The null is dropped before cells are placed, so b sits beside a. A spacer fills the place next
// to c, which keeps c at 190 instead of 400.
it('keeps the cell width in the last row of a grid, and gives each row the height of its highest cell', () => {
  grid(screen, { columns: 2, gap: 20 }, [
    box('a', undefined, 30),
    null,
    box('b', undefined, 70),
    box('c', undefined, 10),
  ]);
  expect(['a', 'b', 'c'].map(boundsOf)).toEqual([
    [0, 0, 190, 30],
    [210, 0, 190, 70],
    [0, 90, 190, 10],
  ]);
});
