/*
 * Checks how a popup ends, what it releases then, and which taps and Escape presses it heeds.
 * Before each test the engine is started, an empty scene is loaded and a panel is put into a
 * scaled, shifted frame. The tests share that frame, the panel and a counter of held pauses, all
 * set anew each time. A tap beside a popup counts only after a guard time, so tests that need one
 * await `play` first.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BlockInput, GameNode, Input, SceneDirector, View } from '../engine';
import { findNode, play, startEngine, tap } from '../testing';
import { button } from './controls/button';
import { PanelView } from './PanelView';
import { PAGE_WIDTH, Popup, type PopupStyle } from './popup';
import { watchChoices } from './watchChoices';

const SIZE = { width: 600, height: 400 };

/**
 * A panel without content. `rebuild` and `openPopup` are repeated without a modifier, which makes
 * them public, so the tests can call them directly.
 */
class TestPanel extends PanelView {
  protected build(): void {}

  override rebuild(): void {
    super.rebuild();
  }

  override openPopup(style: PopupStyle): Popup {
    return super.openPopup(style);
  }

  ask(): Promise<boolean> {
    return this.confirm({ title: '逐出宗门', text: '确定吗？' });
  }
}

let frame: GameNode;
let panel: TestPanel;
let pauses: number;

/**
 * Stands in for the clock's pause. The counter is back at 0 only if each pause was released once:
 * a forgotten release leaves 1, a doubled one gives -1.
 */
function pause(): () => void {
  pauses++;
  return () => pauses--;
}

beforeEach(async () => {
  startEngine({ pictures: false });
  pauses = 0;
  SceneDirector.register('Plain', () => {});
  await SceneDirector.load('Plain');
  // Scaled and off-centre, as the hub's frame is in a wide window.
  frame = SceneDirector.scene!.addChild(new GameNode('Frame')).setPosition(300, 20).setScale(0.5);
  panel = frame.addChild(new GameNode('Panel')).addComponent(TestPanel);
  await panel.init({ width: 900, height: 1600 });
});

// Some of these endings return a promise and some don't; the tests await them all, which does no
// harm to a plain value.
describe.each<[string, () => unknown]>([
  ['its panel is hidden', () => (panel.node.active = false)],
  ['its panel is destroyed', () => panel.node.destroy()],
  ["the panel's ancestor is destroyed", () => frame.destroy()],
  ['its own node is destroyed', () => findNode('Popup')!.destroy()],
  ['the scene changes', () => SceneDirector.load('Plain')],
])('a popup, when %s', (_, end) => {
  it('releases its pause and reports its end exactly once', async () => {
    const onClosed = vi.fn();
    const popup = panel.openPopup({ ...SIZE, pause, onClosed });
    expect(pauses).toBe(1);
    await end();
    expect([pauses, onClosed.mock.calls.length, popup.isOpen, findNode('Popup')]).toEqual([
      0,
      1,
      false,
      null,
    ]);
    // The popup has already ended, so neither a late `close` nor the end of the scene may release
    // or report again.
    popup.close();
    SceneDirector.clear();
    expect([pauses, onClosed.mock.calls.length]).toEqual([0, 1]);
  });

  // `confirm` starts with the answer false and resolves in `onClosed`, so the promise settles even
  // though no button was tapped.
  it('answers its question with no', async () => {
    const answer = panel.ask();
    await end();
    expect(await answer).toBe(false);
  });
});

it("outlives its panel's rebuild and can still be answered", async () => {
  const answer = panel.ask();
  panel.rebuild();
  await tap('确定');
  expect(await answer).toBe(true);
  expect(findNode('Popup')).toBeNull();
  // Once the popup has gone, nothing that tied it to its owner may remain on the panel's node.
  expect(panel.node.components).toEqual([panel]);
});

it('ends with the scene when it has no owner', async () => {
  new Popup({ ...SIZE, pause }).open();
  await SceneDirector.load('Plain');
  expect([pauses, findNode('Popup')]).toEqual([0, null]);
});

// `open` finds the owner inactive and calls `onClosed` before it would acquire the pause, so the
// question resolves to false and the counter stays at 0.
it('never opens for a panel that is already gone', async () => {
  panel.node.destroy();
  expect(await panel.ask()).toBe(false);
  panel.openPopup({ ...SIZE, pause });
  expect([pauses, findNode('Popup')]).toEqual([0, null]);
});

it('covers the whole window wherever its panel lies, also after a resize', () => {
  panel.openPopup(SIZE);
  View.setWindowSize(1920, 1080);
  const { visibleWidth: width, visibleHeight: height } = View;
  expect(findNode('Veil')!.worldBounds()).toEqual({ x: -width / 2, y: -height / 2, width, height });
});

it('closes on a tap beside it, but not on a drag there or a press that began on the card', async () => {
  const popup = panel.openPopup(SIZE);
  await play();
  const press = async (fromY: number, toY: number) => {
    Input.press(0, fromY);
    Input.release(0, toY);
    await play();
    return popup.isOpen;
  };
  // At scale 1 the card reaches 200 from its centre, so 195 to 205 begins on it and ends beside
  // it, while 600 to 700 is a drag outside. The same popup has to survive all three before the
  // last tap closes it.
  expect([await press(0, 0), await press(195, 205), await press(600, 700)]).toEqual([true, true, true]);
  expect(await press(600, 600)).toBe(false);
});

it('closes at its cross, and takes no taps while it fades', async () => {
  const act = vi.fn();
  const popup = panel.openPopup({ ...SIZE, cross: true, closesOutside: false, pause });
  const { node } = button(popup.content, '任命', act);
  await tap('CloseButton', 0);
  // `close` releases the pause at once, but the nodes live until the fade is over. The button can
  // therefore still be hit, and only the capturing listeners on the root keep it from acting.
  expect([pauses, node.isValid]).toEqual([0, true]);
  Input.tap(node);
  expect(act).not.toHaveBeenCalled();
});

it('ignores what was meant for the screen before it, if it opens unasked', async () => {
  const act = vi.fn();
  const popup = panel.openPopup({ ...SIZE, opensUnasked: true });
  const { node } = button(popup.content, '知晓', act);
  const answer = () => {
    Input.tap(node);
    Input.keyDown('Escape');
    return [act.mock.calls.length, popup.isOpen];
  };
  // Both answers fall within the first 260 ms and are dropped. After `play` the same tap acts once
  // and Escape closes the popup.
  expect(answer()).toEqual([0, true]);
  await play();
  expect(answer()).toEqual([1, false]);
});

it('is never wider than a page', () => {
  expect(() => panel.openPopup({ ...SIZE, width: PAGE_WIDTH + 1 })).toThrow(RangeError);
});

describe('Escape', () => {
  it.each<[string, Partial<PopupStyle>, boolean]>([
    ['a popup that a tap beside it closes', {}, false],
    ['a popup with only a cross', { closesOutside: false, cross: true }, false],
    ['a popup that must be answered', { closesOutside: false }, true],
  ])('in %s never reaches the one behind', (_, style, staysOpen) => {
    const behind = panel.openPopup(SIZE);
    const popup = panel.openPopup({ ...SIZE, ...style });
    Input.keyDown('Escape');
    // The first press may affect only the popup in front. The second reaches the one behind if the
    // first closed the front one; a popup that must be answered swallows both, so both stay open.
    expect([popup.isOpen, behind.isOpen]).toEqual([staysOpen, true]);
    Input.keyDown('Escape');
    expect(behind.isOpen).toBe(staysOpen);
  });

  it('waits behind anything that holds back every tap', () => {
    const popup = panel.openPopup(SIZE);
    // Added to the scene after the popup, so it lies above it.
    const curtain = SceneDirector.scene!.addChild(new GameNode('Curtain'));
    curtain.setSize(View.visibleWidth, View.visibleHeight).addComponent(BlockInput);
    Input.keyDown('Escape');
    expect(popup.isOpen).toBe(true);
    curtain.destroy();
    Input.keyDown('Escape');
    expect(popup.isOpen).toBe(false);
  });
});

it.each([
  ['Escape', () => Input.keyDown('Escape')],
  [
    'a tap beside it',
    () => {
      Input.press(0, 600);
      Input.release(0, 600);
    },
  ],
])('asks before %s throws away what was chosen', async (_, leave) => {
  const choices = ['王五'];
  const hasUnsavedChoices = watchChoices(() => choices);
  const popup = panel.openPopup({ ...SIZE, hasUnsavedChoices });
  await play();
  // The array is changed in place, so the watcher has to compare its contents: the reference stays
  // the same.
  choices.push('赵六');
  leave();
  await tap('继续选择');
  expect(popup.isOpen).toBe(true);
  leave();
  await tap('离 开');
  expect(popup.isOpen).toBe(false);
});

it('asks nothing about a choice that was undone', () => {
  const choices = ['王五', '赵六'];
  const popup = panel.openPopup({ ...SIZE, hasUnsavedChoices: watchChoices(() => choices) });
  // Moves the first name to the end: the same two are chosen in another order, which must not
  // count as a change.
  choices.push(choices.shift()!);
  Input.keyDown('Escape');
  expect(popup.isOpen).toBe(false);
});
