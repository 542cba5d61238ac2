/*
 * Drives the engine by hand, without a page, and checks the time each frame carries, the changes a
 * renderer is told of and the size the view settles on. Frames come from Engine.frame with made-up
 * timestamps or from Engine.step, and a small renderer records what each draw hands it. Engine,
 * SceneDirector and View are shared between the tests, so what one changes has to be put back.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { Graphics } from './drawing/Graphics';
import { Change, type Renderer } from './drawing/Renderer';
import { Engine } from './Engine';
import { GameNode } from './GameNode';
import { SceneDirector } from './SceneDirector';
import { nextTurn, Time } from './Time';
import { View } from './View';

afterEach(() => {
  Engine.setRenderer(null);
  SceneDirector.clear();
});

describe('frames', () => {
  it('carry no time in which the page was hidden, and never very much', () => {
    const seconds: number[] = [];
    const stop = Time.on('beforeUpdate', delta => seconds.push(delta));
    Engine.forgetFrameTime();
    // The first frame has no predecessor and carries 0. The 60 seconds before the third are cut to
    // 0.25.
    for (const now of [1000, 1016, 61_016]) Engine.frame(now);
    Engine.forgetFrameTime();
    Engine.frame(900_000);
    stop();
    expect(seconds).toEqual([0, 0.016, 0.25, 0]);
  });

  it('need not be drawn for those who wait for the drawing', async () => {
    // No frame is run in this test, so the await would hang if it needed one.
    await Time.drawn();
    const order: string[] = [];
    const turn = new Promise<void>(resolve => {
      nextTurn(() => {
        order.push('turn');
        resolve();
      });
    });
    queueMicrotask(() => order.push('microtask'));
    await turn;
    expect(order).toEqual(['microtask', 'turn']);
  });

  it('report changes to the renderer only for nodes it has drawn', () => {
    const reports: string[][] = [];
    let released = 0;
    const mirrorAll = (node: GameNode) => {
      // A mirror marks the node as drawn. The hidden badge gets none, so moving it goes
      // unreported.
      node.mirror ??= {};
      for (const child of node.children) if (child.active) mirrorAll(child);
    };
    const renderer: Renderer = {
      render(root, changed, gone) {
        reports.push(changed.map(node => `${node.name} ${node.changes}`));
        released += gone.length;
        mirrorAll(root);
      },
    };
    const report = () => {
      Engine.step();
      return reports.at(-1);
    };
    const panel = SceneDirector.overlay.addChild(new GameNode('panel'));
    const badge = panel.addChild(new GameNode('badge'));
    badge.active = false;
    Engine.setRenderer(renderer);
    report();
    expect(report()).toEqual([]);

    panel.x = 5;
    panel.opacity = 100;
    panel.setPosition(5, 0);
    badge.x = 3;
    // Three writes to the panel arrive as one entry with combined flags.
    expect(report()).toEqual([`panel ${Change.Transform | Change.Look}`]);

    badge.active = true;
    expect(report()).toEqual([`panel ${Change.Children}`]);
    badge.addComponent(Graphics).rect(0, 0, 1, 1).fill(0);
    expect(report()).toEqual([`badge ${Change.Drawing}`]);

    panel.destroy();
    expect(report()).toEqual([`Overlay ${Change.Children}`]);
    // Panel and badge both had mirrors, so both are handed over for release.
    expect(released).toBe(2);
  });
});

it('the view re-evaluates its fit on every resize, and reports the new visible size once', () => {
  const sizes: number[][] = [];
  const stop = View.onResized(() => sizes.push([View.visibleWidth, View.visibleHeight]));
  View.setDesignSize(1080, 2400, aspect => (aspect > 0.53 ? 'height' : 'width'));
  View.setWindowSize(540, 1200);
  View.setWindowSize(540, 1350);
  View.setWindowSize(1200, 1200);
  View.setWindowSize(600, 600);
  View.setWindowSize(1080, 0);
  // 540 × 1350 fits the width: 1350 × 1080 / 540 = 2700. 600 × 600 shows the same square as 1200 ×
  // 1200 and adds no entry, and a window without height gives the design size.
  expect(sizes).toEqual([
    [1080, 2700],
    [2400, 2400],
    [1080, 2400],
  ]);
  expect(SceneDirector.overlay.width).toBe(1080);
  View.setWindowSize(1080, 2400);
  stop();
});
