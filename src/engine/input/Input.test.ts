/*
 * Builds small trees of nodes under the overlay, feeds them pointer events through `Input`, and
 * compares the order in which listeners were called. Nodes made by `box` write into the shared
 * array `heard`, which `take` empties, so each assertion covers just the events since the previous
 * `take`. The scene is booted before each test and cleared after it. The cases follow a press from
 * hit testing through capture and bubbling to its end, including nodes that block, clip, vanish or
 * take over on the way.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { Mask } from '../drawing/Mask';
import { Engine } from '../Engine';
import { GameNode } from '../GameNode';
import { SceneDirector } from '../SceneDirector';
import { BlockInput } from './BlockInput';
import { Input } from './Input';

const events = ['pressStart', 'pressMove', 'pressEnd', 'pressCancel', 'wheel'] as const;
let heard: string[] = [];

/** A node of 100 by 100 that records its events; those of the capture phase are marked with a star. */
function box(name: string, parent: GameNode, x = 0, y = 0): GameNode {
  const node = parent.addChild(new GameNode(name)).setPosition(x, y).setSize(100, 100);
  for (const event of events) {
    // Listening on both phases makes the whole walk visible. The space matters to the filters
    // below: `page ` matches only bubble entries, since capture entries begin with `page* `.
    node.on(event, () => heard.push(`${name} ${event}`));
    node.on(event, () => heard.push(`${name}* ${event}`), { capture: true });
  }
  return node;
}

function take(): string[] {
  const taken = heard;
  heard = [];
  return taken;
}

beforeEach(() => {
  Engine.bootHeadless();
  heard = [];
});
afterEach(() => SceneDirector.clear());

describe('the walk of a press', () => {
  it('goes down by capture and up again, until it is stopped', () => {
    const outer = box('outer', SceneDirector.overlay);
    const inner = box('inner', outer);
    Input.press(0, 0);
    expect(take()).toEqual([
      ...['outer* pressStart', 'inner* pressStart'],
      ...['inner pressStart', 'outer pressStart'],
    ]);
    // Added after the recorder, so inner still logs its own end; the walk then stops before
    // outer's bubble listener. No `pressMove` is logged because the release is at the press
    // position.
    inner.on('pressEnd', event => event.stop());
    Input.release(0, 0);
    expect(take()).toEqual(['outer* pressEnd', 'inner* pressEnd', 'inner pressEnd']);
  });

  it('gives the end only to a node that is still under the finger', () => {
    box('node', SceneDirector.overlay);
    const other = box('other', SceneDirector.overlay, 200);
    Input.press(0, 0);
    // The node spans -50 to 50, so 200 is off it. `release` first moves the press there, which
    // explains the `pressMove`, and then ends it as a cancel. The other node hears nothing,
    // although it lies under the finger, because the path is fixed at the press.
    Input.release(200, 0);
    expect(take().filter(line => !line.includes('*'))).toEqual([
      ...['node pressStart', 'node pressMove', 'node pressCancel'],
    ]);
    expect(Input.tap(other)).toBe(true);
  });

  it.each([
    { name: 'what is drawn last', change: () => {}, hit: 'front' },
    { name: 'not what is hidden', change: (front: GameNode) => void (front.active = false), hit: 'back' },
    { name: 'not what has no extent', change: (front: GameNode) => void front.setScale(0), hit: 'back' },
    {
      name: 'what was put behind comes last',
      change: (front: GameNode) => front.setSiblingIndex(0),
      hit: 'back',
    },
    {
      name: 'through a picture that takes no input',
      // The picture becomes the last child of the overlay and is searched first, yet the search
      // must fall through it to the front box.
      change: (front: GameNode) => void front.parent!.addChild(new GameNode('picture')).setSize(100, 100),
      hit: 'front',
    },
  ])('finds $name', ({ change, hit }) => {
    box('back', SceneDirector.overlay);
    change(box('front', SceneDirector.overlay));
    expect(Input.nodeAt(0, 0)?.name).toBe(hit);
  });

  it('keeps a finger on its node and two fingers apart', () => {
    const map = SceneDirector.overlay.addChild(new GameNode('map')).setSize(1000, 1000);
    const moves: number[][] = [];
    // The third value is the total since the press, the second just the last step: finger 1 goes
    // from 0 to -5 to -8, giving a delta of -3 but a total of -8.
    map.on('pressMove', event => moves.push([event.id, event.deltaX, event.x - event.startX]));
    Input.press(0, 0, 1);
    Input.press(100, 0, 2);
    Input.move(-5, 0, 1);
    Input.move(107, 0, 2);
    Input.move(-8, 0, 1);
    expect(Input.pressesOn(map).map(press => press.x)).toEqual([-8, 107]);
    Input.cancel();
    expect(Input.pressesOn(map)).toEqual([]);
    expect(moves).toEqual([
      [1, -5, -5],
      [2, 7, 7],
      [1, -3, -8],
    ]);
  });
});

describe('what hides from the finger', () => {
  it('swallows everything at a blocker, the wheel too, for what is behind and what is above', () => {
    const page = box('page', SceneDirector.overlay);
    const popup = page.addChild(new GameNode('popup')).setSize(50, 50);
    popup.addComponent(BlockInput);
    const button = box('button', popup);
    button.setSize(10, 10);
    Input.tap(button);
    // The popup reaches 25 from its middle and the button 5, so this point is on the blocker
    // itself, while the tap above bubbles into it from a child.
    Input.wheel(20, 20, 1);
    expect(take().filter(line => line.startsWith('page '))).toEqual([]);
    Input.tap(page);
    popup.active = false;
    expect(Input.tap(page)).toBe(true);
    expect(take()).toContain('page pressEnd');
  });

  it.each([
    { shape: 'rect', inverted: false, corner: true, middle: true, beyond: false },
    { shape: 'ellipse', inverted: false, corner: false, middle: true, beyond: false },
    { shape: 'roundRect', inverted: false, corner: false, middle: true, beyond: false },
    { shape: 'ellipse', inverted: true, corner: true, middle: false, beyond: true },
  ] as const)('takes no tap where a mask hides: $shape, inverted $inverted', row => {
    const window = SceneDirector.overlay.addChild(new GameNode('window')).setSize(100, 100);
    const mask = window.addComponent(Mask);
    mask.shape = row.shape;
    mask.radius = 30;
    mask.inverted = row.inverted;
    // The content reaches 200 from the middle, so at 80, 0 it is the mask alone that decides. The
    // corner point 48, -48 is within the square of half size 50 but outside the ellipse. It also
    // misses the rounded corner, whose arc of radius 30 is centred at 20, -20, about 39.6 away.
    box('content', window).setSize(400, 400);
    const hits = (x: number, y: number) => Input.nodeAt(x, y) !== null;
    expect([hits(48, -48), hits(0, 0), hits(80, 0)]).toEqual([row.corner, row.middle, row.beyond]);
  });
});

describe('nodes that go under the finger', () => {
  it('ends a tap at the button that destroys itself, and notifies its ancestors', () => {
    const page = box('page', SceneDirector.overlay);
    const button = page.addChild(new GameNode('button')).setSize(10, 10);
    // The walk runs over a path collected beforehand, so the page is reached even though its child
    // is gone by then.
    button.on('pressEnd', () => button.destroy());
    Input.tap(button);
    expect(take().filter(line => !line.includes('*'))).toEqual(['page pressStart', 'page pressEnd']);
  });

  it('goes on with the nodes above one that is rebuilt, but ends as a cancel', () => {
    const list = box('list', SceneDirector.overlay);
    const row = box('row', list);
    Input.press(0, 0);
    row.destroy();
    // The new row has the same name but is not on the path of the running press, so it must hear
    // nothing.
    box('row', list);
    take();
    Input.move(1, 0);
    Input.release(1, 0);
    expect(take()).toEqual(['list* pressMove', 'list pressMove', 'list* pressCancel', 'list pressCancel']);
  });

  it('cancels the press of a button hidden under the finger', () => {
    const button = box('button', SceneDirector.overlay);
    Input.press(0, 0);
    button.active = false;
    take();
    Input.release(0, 0);
    // The hidden part of the path gets its own cancel, separate from the one sent to the surviving
    // ancestors.
    expect(take()).toEqual(['button* pressCancel', 'button pressCancel']);
  });

  it('lets a node take a press over: the others are cancelled and watchers go on watching', () => {
    const page = box('page', SceneDirector.overlay);
    const list = box('list', page);
    box('row', list);
    Input.press(0, 0, 5);
    take();
    Input.takeOver(5, list);
    // The list gets no cancel, being the new owner, and the page hears it only in the bubble
    // phase. After that, moves still pass the page's capture listeners but stop at the list.
    expect(take()).toEqual(['row* pressCancel', 'row pressCancel', 'page pressCancel']);
    Input.move(3, 3, 5);
    expect(take()).toEqual(['page* pressMove', 'list* pressMove', 'list pressMove']);
  });
});
