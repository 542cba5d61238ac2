/*
 * Checks that registering a drawing paints it straight away, even on an inactive node, and that
 * each update leaves only its own shapes. It then destroys the parent's children and updates the
 * dead drawing.
 */
import { expect, it } from 'vitest';
import { Graphics } from '../engine/drawing/Graphics';
import { GameNode } from '../engine/GameNode';
import { destroyNodeChildren, NativeGraphicsReplayRegistry } from './NativeGraphicsLifecycleFix';

it('paints at once, also what is hidden, and with the newest painter alone', () => {
  const panel = new GameNode('panel');
  const badge = panel.addChild(new GameNode('badge'));
  badge.active = false;
  const registry = new NativeGraphicsReplayRegistry();
  const drawing = registry.register(badge.addComponent(Graphics), pen => pen.circle(0, 0, 5).fill(0xff0000));
  const first = [...drawing.commands];
  expect(first.length).toBeGreaterThan(0);
  // The circle below matches the first commands only if this square has been cleared.
  registry.update(drawing, pen => pen.rect(0, 0, 1, 1).fill(0));
  registry.update(drawing, pen => pen.circle(0, 0, 5).fill(0xff0000));
  expect(drawing.commands).toEqual(first);

  destroyNodeChildren(panel);
  // The second call meets a node without children and must do nothing.
  destroyNodeChildren(panel);
  expect([panel.children.length, drawing.isValid]).toEqual([0, false]);
  registry.update(drawing, () => expect.fail('a destroyed drawing is never painted'));
});
