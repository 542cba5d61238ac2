/*
 * Drives real `ScrollView` components with simulated fingers, wheel turns and engine frames, and
 * checks the resulting offsets and reports. Pointer times come from the variable `now`, which
 * `drag` advances, while animation advances only through `frames`; the two clocks are independent.
 * `makeList` supplies a vertical list with a known range, and nested lists are made by passing one
 * list's content as the parent of the next.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { LightBounceScrollView } from '../../ui/lists/LightBounceScrollView';
import { Engine } from '../Engine';
import { GameNode } from '../GameNode';
import { SceneDirector } from '../SceneDirector';
import { Time } from '../Time';
import { Input } from './Input';
import { ScrollView } from './ScrollView';

const reports = ['scrollBegan', 'scrolling', 'scrollEnded', 'scrolledToTop', 'scrolledToBottom'] as const;
let now = 0;
let restoreTime = () => {};

/**
 * The viewport is 200 high and the content 1000, so offsets run from 0 to 800. With the anchor at
 * its top edge, content at y 100 meets the viewport's top, and a later change of height leaves
 * that edge in place. The default parent is evaluated at each call, after the boot.
 */
function makeList(type: new () => ScrollView = ScrollView, parent = SceneDirector.overlay) {
  const node = parent.addChild(new GameNode('list')).setSize(100, 200);
  const content = node.addChild(new GameNode('content')).setAnchor(0.5, 1).setSize(100, 1000);
  content.setPosition(0, 100);
  const view = node.addComponent(type);
  view.content = content;
  const heard: string[] = [];
  for (const event of reports) node.on(event, () => heard.push(event));
  return { node, content, view, heard };
}

/** Moves the finger by steps of 20 ms. */
function drag(path: readonly (readonly [number, number])[], holdMs = 0): void {
  Input.press(...path[0]!);
  for (const [x, y] of path.slice(1)) {
    now += 20;
    Input.move(x, y);
  }
  // A hold of more than 100 ms makes the trail report zero speed, so the offset after the release
  // is exactly the dragged distance. Without a hold the list coasts on.
  now += holdMs;
  Input.release(...path.at(-1)!);
}

function frames(count: number): void {
  for (let i = 0; i < count; i++) Engine.step(1 / 60);
}

beforeEach(() => {
  Engine.bootHeadless();
  restoreTime = Time.replace({ now: () => now });
});
afterEach(() => {
  // Some tests leave a finger down, and active presses are kept in module state that outlives the
  // scene. Cancelling comes first, while the nodes still exist.
  Input.cancel();
  SceneDirector.clear();
  restoreTime();
});

describe('offsets', () => {
  it('hold in the call that rebuilt the list, and stay within the bounds of the moment', () => {
    const { content, view } = makeList();
    content.height = 3000;
    view.scrollTo({ y: 2500 });
    expect(view.getOffset()).toEqual({ x: 0, y: 2500 });
    // The top edge starts at y 100 and is moved up by the offset: 100 + 2500 = 2600. No frame has
    // run yet, so sizes must be read afresh in the call.
    expect(content.y).toBe(2600);
    view.scrollTo({ y: 9999 });
    expect(view.getOffset().y).toBe(view.getMaxOffset().y);
    content.height = 500;
    // The new limit is 500 - 200 = 300, applied by the idle update of the next frame.
    frames(1);
    expect(view.getOffset().y).toBe(300);
    content.height = 50;
    frames(1);
    expect(view.getOffset().y).toBe(0);
  });

  it('are reached over time, also when the list shrinks on the way', () => {
    const { content, view, heard } = makeList();
    view.scrollToBottom(0.5);
    frames(10);
    expect(heard).not.toContain('scrollEnded');
    expect(view.getOffset().y).toBeGreaterThan(0);
    content.height = 300;
    // The glide keeps its old target of 800 and needs 20 more frames to get there. It then bounces
    // back to the new limit of 100 in 0.25 s, about 15 frames, so 40 are enough for both.
    frames(40);
    expect(view.getOffset().y).toBe(100);
    expect([heard[0], heard.at(-1)]).toEqual(['scrollBegan', 'scrollEnded']);
  });
});

describe('a drag', () => {
  it('that begins on a button cancels it and moves the content with the finger', () => {
    const { content, view } = makeList();
    const taps: string[] = [];
    const button = content.addChild(new GameNode('button')).setPosition(0, -100).setSize(80, 80);
    button.on('pressEnd', () => taps.push('end'));
    button.on('pressCancel', () => taps.push('cancel'));
    drag([
      [0, 0],
      [0, 12],
    ]);
    // A move of exactly 12 does not exceed the drag threshold, so the button still gets its end.
    expect([view.getOffset().y, ...taps]).toEqual([0, 'end']);
    drag(
      [
        [0, 0],
        [0, 30],
        [0, 70],
      ],
      500,
    );
    // The first step of a drag is measured from the press position, so the distance spent on
    // passing the threshold is not lost: 30 + 40 = 70.
    expect([view.getOffset().y, ...taps]).toEqual([70, 'end', 'cancel']);
  });

  it('coasts when the finger leaves it in motion, and a press then stops it without a tap', () => {
    const { content, view } = makeList();
    let taps = 0;
    content.on('pressEnd', () => taps++);
    drag([
      [0, -50],
      [0, -20],
      [0, 10],
      [0, 40],
    ]);
    const released = view.getOffset().y;
    frames(5);
    // The finger covers 90 units in 60 ms, a speed of 1500 per second. Five frames of decaying
    // inertia add roughly 105 units.
    expect(view.getOffset().y).toBeGreaterThan(released + 50);
    const caught = view.getOffset().y;
    // The list still moves at about 1100 per second, above the catch speed of 200, so this press
    // becomes a drag at once and the content never sees it.
    Input.press(0, 0);
    frames(5);
    Input.release(0, 0);
    expect(view.getOffset().y).toBeCloseTo(caught);
    expect(taps).toBe(0);
  });

  it.each([
    { type: ScrollView, elastic: true, outside: [-30, -55] },
    { type: LightBounceScrollView, elastic: true, outside: [-30, -40] },
    { type: LightBounceScrollView, elastic: false, outside: [0, 0] },
  ])('beyond the edge: $type.name, elastic $elastic', ({ type, elastic, outside }) => {
    const { view, heard } = makeList(type);
    view.elastic = elastic;
    Input.press(0, 60);
    Input.move(0, 30);
    expect(view.getOffset().y).toBeCloseTo(outside[0]!);
    Input.move(0, -20);
    // The first step of -30 starts within the bounds and counts in full. The next one, -50, is
    // damped because the content is already outside: half of it gives -55 in the plain view, while
    // -40 means a fifth.
    expect(view.getOffset().y).toBeCloseTo(outside[1]!);
    if (elastic) {
      expect(heard).toEqual(['scrollBegan', 'scrolling', 'scrolledToTop', 'scrolling', 'scrolledToTop']);
    }
    Input.release(0, -20);
    // The bounce takes 0.25 s, about 15 frames. Without elasticity nothing ever moved, so there is
    // no report at all.
    frames(30);
    expect(view.getOffset().y).toBeCloseTo(0);
    expect(heard.at(-1)).toBe(elastic ? 'scrollEnded' : undefined);
  });

  it.each([
    { way: 'down a list in a page', to: [0, 40], moved: 'inner' },
    { way: 'across, where only the page can go', to: [-40, 3], moved: 'outer' },
  ] as const)('belongs to the innermost view that can follow: $way', ({ to, moved }) => {
    const outer = makeList();
    outer.view.horizontal = true;
    outer.content.width = 500;
    outer.content.x = 200;
    const inner = makeList(ScrollView, outer.content);
    // Undoes the outer content's position of 200, 100, so that the inner list lies in the middle,
    // under the finger. The outer view hears each move first, in the capture phase, and has to
    // leave it to the inner one.
    inner.node.setPosition(-200, -100);
    drag([[0, 0], to], 500);
    const has = (view: ScrollView) => view.getOffset().x + view.getOffset().y > 0;
    expect({ inner: has(inner.view), outer: has(outer.view) }).toEqual({
      inner: moved === 'inner',
      outer: moved === 'outer',
    });
  });

  it('goes on while the rows under the finger are rebuilt by its own reports', () => {
    const { node, content, view } = makeList();
    const rebuild = () => {
      content.destroyChildren();
      const row = content.addChild(new GameNode('row')).setSize(100, 1000).setAnchor(0.5, 1);
      row.on('pressStart', () => {});
    };
    node.on('scrolling', rebuild);
    rebuild();
    Input.press(0, 0);
    // Destroys the pressed row before the drag has begun. The path still holds the list above it,
    // which therefore goes on receiving moves.
    rebuild();
    Input.move(0, 20);
    Input.move(0, 50);
    expect(view.getOffset().y).toBe(50);
  });

  it('ends within the bounds when the list is hidden under the finger', () => {
    const { node, view } = makeList();
    Input.press(0, 60);
    Input.move(0, 0);
    node.active = false;
    // No frame is run: disabling the view itself brings the overscroll of -60 back to 0. It also
    // forgets the finger, without which the later drag would be ignored.
    expect(view.getOffset().y).toBe(0);
    Input.release(0, 0);
    node.active = true;
    drag(
      [
        [0, 0],
        [0, 40],
      ],
      500,
    );
    expect(view.getOffset().y).toBe(40);
  });
});

it('a list at its end leaves drag and wheel to the page around it', () => {
  const outer = makeList();
  const inner = makeList(ScrollView, outer.content);
  inner.node.y = -100;
  inner.view.scrollToBottom();
  Input.press(0, 0);
  Input.move(0, 40);
  // The inner list is at 800 of 800 and has less than one unit of room, so it does not claim the
  // drag.
  expect(outer.view.getOffset().y).toBe(40);
  Input.release(0, 40);
  outer.view.scrollTo({ y: 0 });
  Input.wheel(0, 0, -120);
  frames(20);
  expect(outer.view.getOffset().y).toBe(120);
});

it('the wheel moves the innermost view that has somewhere to go, not the one around it', () => {
  const outer = makeList();
  const inner = makeList(ScrollView, outer.content);
  inner.node.y = -100;
  Input.wheel(0, 0, -120);
  Input.wheel(0, 0, -120);
  frames(20);
  // The second turn adds to the target of the running glide, 120 + 120 = 240, rather than to the
  // offset reached so far.
  expect([inner.view.getOffset().y, outer.view.getOffset().y]).toEqual([240, 0]);
  // Now the content is shorter than the viewport and the inner view has no range at all, so it
  // lets the wheel event bubble on to the outer one.
  inner.content.height = 100;
  frames(1);
  Input.wheel(0, 0, -120);
  frames(20);
  expect(outer.view.getOffset().y).toBe(120);
});
