/*
 * Drives tweens through whole engine frames rather than calling them directly, so starting,
 * advancing and ending are covered together. Frames last 0.1 s by default, and the values expected
 * after each group of steps follow from that length. Tweens live in module-wide sets, so a test
 * with an endless one stops it by its target.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { Engine } from './Engine';
import { GameNode } from './GameNode';
import { SceneDirector } from './SceneDirector';
import { ease, stopTweens, tween } from './Tween';

const step = (times: number, seconds = 0.1) => {
  for (let i = 0; i < times; i++) Engine.step(seconds);
};

afterEach(() => SceneDirector.clear());

describe('tweens', () => {
  it('run their steps one after the other and lose no time between them', () => {
    const record = { x: 0, y: 5 };
    const calls: number[] = [];
    tween(record)
      .to(0.25, { x: 10 })
      .call(() => calls.push(record.x))
      .delay(0.1)
      .by(0.25, { y: 5 })
      .start();
    // The 0.25 s step ends within the third frame and passes its spare 0.05 s to the delay. The
    // fourth frame ends the delay with 0.05 s left, a fifth of the last step, which moves y from 5
    // to 6.
    step(1);
    expect(record.x).toBeCloseTo(4);
    step(2);
    expect([record.x, ...calls]).toEqual([10, 10]);
    step(1);
    expect(record.y).toBeCloseTo(6);
    step(2);
    expect(record.y).toBe(10);
  });

  it.each([
    { times: 3, rounds: 3 },
    { times: Number.POSITIVE_INFINITY, rounds: 20 },
  ])('repeat everything so far: $times', ({ times, rounds }) => {
    const target = {};
    let count = 0;
    tween(target)
      .delay(0.1)
      .call(() => count++)
      .repeat(times)
      .start();
    step(20);
    expect(count).toBe(rounds);
    stopTweens(target);
    step(5);
    expect(count).toBe(rounds);
  });

  it('neither hang nor run away when a round takes no time or restarts itself', () => {
    const target = {};
    let count = 0;
    tween(target)
      .call(() => count++)
      .repeat(Number.POSITIVE_INFINITY)
      .start();
    const again = () => {
      count++;
      tween(target).call(again).start();
    };
    again();
    step(3);
    // Each loop is held to one round per frame: three repeats, one direct call and three restarts
    // make 7.
    expect(count).toBeLessThan(10);
    stopTweens(target);
  });

  it('run side by side, and go on after the longest', () => {
    const a = { x: 0 };
    const b = { x: 0 };
    tween(a)
      .parallel(tween(a).to(0.1, { x: 1 }), tween(b).to(0.3, { x: 3 }))
      .then(tween(b).to(0.1, { x: 0 }))
      .start();
    step(2);
    expect([a.x, b.x]).toEqual([1, expect.closeTo(2)]);
    step(3);
    expect(b.x).toBe(0);
  });

  it('end with their node, and resolve their promise', async () => {
    const node = SceneDirector.overlay.addChild(new GameNode());
    const fade = tween(node).to(1, { opacity: 0 }).start();
    step(1);
    node.destroy();
    const before = node.opacity;
    step(1);
    await fade.finished();
    expect(node.opacity).toBe(before);
  });

  it('mix colours by channel', () => {
    const record = { color: 0xff0000 };
    tween(record).to(0.2, { color: 0x0000ff }).start();
    step(1);
    // Red and blue each reach 127.5 and round to 0x80. Interpolating the packed number would give
    // about 0x7f807f, with green that neither end has.
    expect(record.color).toBe(0x800080);
  });

  it('have curves that begin at 0 and end at 1', () => {
    for (const name of ['quad', 'cubic', 'quart', 'sine', 'back'] as const) {
      for (const way of ['In', 'Out', 'InOut'] as const) {
        const curve = `${name}${way}` as const;
        expect([ease(curve, 0), ease(curve, 1)], curve).toEqual([expect.closeTo(0), expect.closeTo(1)]);
      }
    }
    expect(ease('quadOut', 0.5)).toBe(0.75);
    // The back curves overshoot: this value is about 1.1.
    expect(ease('backOut', 0.6)).toBeGreaterThan(1);
  });
});
