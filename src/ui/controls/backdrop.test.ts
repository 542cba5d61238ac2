/*
 * Checks which window Escape reaches and what counts as a control under the mouse. The helper
 * opens full-size windows that hide themselves when closed and log their names, so the log shows
 * the closing order.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { GameNode, Input, SceneDirector, View } from '../../engine';
import { Popup } from '../popup';
import { backdrop } from './backdrop';
import { onTap } from './tap';

let closed: string[];

beforeEach(() => {
  View.setWindowSize(1080, 2400);
  Input.setRoot(SceneDirector.root);
  closed = [];
});
// Destroys the windows of this test, so that none is still shown when the next one presses Escape.
afterEach(() => SceneDirector.clear());

function open(name: string, parent = SceneDirector.overlay): GameNode {
  const node = parent.addChild(new GameNode(name)).setSize(1080, 2400);
  backdrop(node, () => {
    closed.push(name);
    node.active = false;
  });
  return node;
}

it('lets Escape close the window in front, one after the other, wherever it was made', () => {
  const settings = open('settings', SceneDirector.overlay.addChild(new GameNode('Front')));
  // Opened after the settings, but its parent goes in at index 0, so it lies behind them: the
  // place in the tree decides, not the order of opening.
  open('panel', SceneDirector.overlay.addChild(new GameNode('Back'), 0));
  open('menu', settings);
  // The fourth press finds no window left and must do nothing.
  for (let presses = 0; presses < 4; presses++) Input.keyDown('Escape');
  expect(closed).toEqual(['menu', 'settings', 'panel']);
});

it('keeps Escape from the panel behind a popup that must be answered', () => {
  open('panel');
  const popup = new Popup({ width: 600, height: 400, closesOutside: false }).open();
  Input.keyDown('Escape');
  expect([closed, popup.isOpen]).toEqual([[], true]);
});

it('is nothing that a mouse points out, unlike the controls in the window', () => {
  const popup = new Popup({ width: 600, height: 400 }).open();
  onTap(popup.body.addChild(new GameNode('Button')).setSize(200, 90), () => {});
  expect(Input.isControlAt(0, 0)).toBe(true);
  // Still on the popup, which reaches 300 to each side, but past the button's 100.
  expect(Input.isControlAt(200, 0)).toBe(false);
  expect(Input.isControlAt(0, 1000)).toBe(false);
});
