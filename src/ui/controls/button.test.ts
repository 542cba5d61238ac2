/*
 * Builds buttons on the overlay and checks how captions are drawn and how colours change with the
 * enabled state.
 */
import { beforeEach, expect, it } from 'vitest';
import { SceneDirector } from '../../engine';
import { startEngine } from '../../testing';
import { palette } from '../palette';
import { type ButtonStyle, button } from './button';

const make = (caption: string, style?: ButtonStyle) =>
  button(SceneDirector.overlay, caption, () => {}, style);

beforeEach(() => void startEngine());

// A plain button draws a pair of Chinese characters with a space between them. A caption that
// already has one gains no second, and an option, which has `isChosen` set, stays unspaced.
it.each([
  ['返回', {}, '返 回'],
  ['返 回', {}, '返 回'],
  ['上一页', {}, '上一页'],
  ['5年', {}, '5年'],
  ['根骨', { isChosen: false }, '根骨'],
])('draws the caption %s with %o as %s and keeps its text', (caption, style, drawn) => {
  const { label } = make(caption, style);
  expect([label.text, ...label.layout.lines]).toEqual([caption, drawn]);
});

it.each<[ButtonStyle, number]>([
  [{}, palette.parchment],
  [{ kind: 'plain' }, palette.ink],
  [{ isChosen: true }, palette.paper],
])('%o is grey while disabled and gets its own look back', (style, color) => {
  // Made disabled, the button must still remember the look that its style asks for.
  const made = make('出发', { ...style, enabled: false });
  expect(made.label.color).toBe(palette.inkSoft);
  made.setEnabled(true);
  expect(made.label.color).toBe(color);
});
