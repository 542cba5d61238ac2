/*
 * Supplies the ways to touch a target and draws one of them at random. A text box always gets
 * typed into; any other target gets a weighted choice. Chance comes only from the random function
 * passed in, so a seeded run can repeat its gestures. The monkey compares the result with TAP and
 * ESCAPE by identity, so these must stay single shared objects.
 */
import { pickOne, pickWeighted, rollBetween } from '../../src/base/random';
import { Input, View } from '../../src/engine';
import type { Target } from './targets';

export interface GestureContext {
  random: () => number;
  play(seconds: number): Promise<void>;
}

export interface Gesture {
  /**
   * Logged right before the target's key, hence names that end in "into" or "over".
   */
  name: string;
  perform(target: Target, context: GestureContext): void | Promise<void>;
}

const DRAG_STEPS = 3;
const STEP_SECONDS = 0.05;
const TYPED_TEXTS = [
  '',
  ' ',
  '丹',
  '青云',
  '0',
  '7',
  '-1',
  '1.5',
  '999999999999',
  '(*[\\',
  '𠮷😀',
  'W'.repeat(40),
  '玄'.repeat(40),
];

export const TAP: Gesture = {
  name: 'tap',
  perform({ point: { x, y } }) {
    Input.press(x, y);
    Input.release(x, y);
  },
};

const DOUBLE_TAP: Gesture = {
  name: 'double tap',
  async perform(target, context) {
    TAP.perform(target, context);
    await context.play(STEP_SECONDS);
    // Uses the same point again, whatever the first tap has put there in the meantime.
    TAP.perform(target, context);
  },
};

/** Long enough for a month to pass and the screen to be rebuilt under the finger. */
const HOLD: Gesture = {
  name: 'hold',
  async perform({ point: { x, y } }, { play }) {
    Input.press(x, y);
    await play(1);
    Input.release(x, y);
  },
};

const DRAG: Gesture = {
  name: 'drag',
  async perform({ point: { x, y } }, { random, play }) {
    // The origin is the centre of the view, so this spans minus half to plus half its width.
    const toX = (random() - 0.5) * View.visibleWidth;
    const toY = (random() - 0.5) * View.visibleHeight;
    Input.press(x, y);
    for (let step = 1; step <= DRAG_STEPS; step++) {
      await play(STEP_SECONDS);
      // From x = 0 to toX = 300 the moves go to 100, 200 and 300, so the release happens where the
      // last move ended.
      Input.move(x + ((toX - x) * step) / DRAG_STEPS, y + ((toY - y) * step) / DRAG_STEPS);
    }
    Input.release(toX, toY);
  },
};

const WHEEL: Gesture = {
  name: 'wheel',
  perform: ({ point: { x, y } }, { random }) => Input.wheel(x, y, rollBetween(random, -1500, 900)),
};

export const ESCAPE: Gesture = { name: 'Escape over', perform: () => Input.keyDown('Escape') };

function typing(text: string): Gesture {
  return {
    name: `type ${JSON.stringify(text)} into`,
    async perform(target, context) {
      // Present because chooseGesture comes here only for targets with an edit box.
      const box = target.editBox!;
      TAP.perform(target, context);
      if (box.isFocused) box.type(text);
      await context.play(STEP_SECONDS);
      // The frames just played may have taken the focus away, and then there is no input left to
      // finish.
      if (!box.isFocused) return;
      if (context.random() < 0.5) box.pressReturn();
      box.blur();
    },
  };
}

/**
 * The weights add up to 102, so about 69% of these gestures are plain taps and 4% are Escape.
 */
const WEIGHTS = [
  { value: TAP, weight: 70 },
  { value: DRAG, weight: 12 },
  { value: WHEEL, weight: 8 },
  { value: DOUBLE_TAP, weight: 6 },
  { value: HOLD, weight: 2 },
  { value: ESCAPE, weight: 4 },
];

export function chooseGesture(target: Target, random: () => number): Gesture {
  return target.editBox ? typing(pickOne(random, TYPED_TEXTS)!) : pickWeighted(random, WEIGHTS)!;
}
