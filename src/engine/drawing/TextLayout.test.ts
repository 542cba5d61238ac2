/*
 * Checks line breaking, shrinking and clamping on plain strings, then the components that hold
 * text. The layout cases need no node, and since a Chinese character is exactly one font size
 * wide, their results can be worked out by hand. Labels are checked through the size read from
 * their node, edit boxes through the events they emit.
 */
import { describe, expect, it } from 'vitest';
import { Engine } from '../Engine';
import { GameNode } from '../GameNode';
import { EditBox } from '../input/EditBox';
import { SceneDirector } from '../SceneDirector';
import { Label } from './Label';
import { type TextFrame, TextLayout } from './TextLayout';

const frame = (change: Partial<TextFrame>): TextFrame => ({
  ...{ fontSize: 10, lineHeight: 0, width: 0, height: 0, overflow: 'grow', wrap: true },
  ...change,
});

describe('breaking lines', () => {
  // At size 10 a width of 30 holds three Chinese characters. In the second case the comma may not
  // begin a line, so 绿 moves down with it; in the fifth 白 would stand alone, so 水 joins it.
  it.each([
    { text: '青山绿水白云', width: 30, lines: ['青山绿', '水白云'] },
    { text: '青山绿，水白云', width: 30, lines: ['青山', '绿，水', '白云'] },
    { text: '青山《绿水》', width: 30, lines: ['青山', '《绿', '水》'] },
    { text: '得灵石12000枚', width: 38, lines: ['得灵石', '12000', '枚'] },
    { text: '青山绿水白。', width: 40, lines: ['青山绿', '水白。'] },
    { text: 'one two three', width: 40, lines: ['one two ', 'three'] },
    { text: 'unbreakable', width: 20, lines: ['unb', 'rea', 'kabl', 'e'] },
    { text: '　　段首  空\n\n格', width: 60, lines: ['　　段首  空', '', '格'] },
    { text: '𠮷𠮷𠮷', width: 20, lines: ['𠮷𠮷', '𠮷'] },
    { text: '', width: 20, lines: [''] },
    { text: '青', width: 5, lines: ['青'] },
  ])('$text in $width', ({ text, width, lines }) => {
    expect(TextLayout.lay(text, frame({ width })).lines).toEqual(lines);
  });

  // In the last case size 9 needs a height of 11 + 9 = 20, while size 8 needs 10 + 8 = 18 and just
  // fits.
  it.each([
    { name: 'fits already', text: '青山绿水', width: 40, height: 12, wrap: false, size: 10 },
    { name: 'too wide', text: '青山绿水', width: 33, height: 12, wrap: false, size: 8 },
    { name: 'too high', text: '青', width: 33, height: 7, wrap: false, size: 7 },
    {
      name: 'more lines of a smaller size',
      text: '青山绿水白云',
      width: 30,
      height: 18,
      wrap: true,
      size: 8,
    },
  ])('shrinks to fit: $name', ({ text, width, height, wrap, size }) => {
    expect(TextLayout.lay(text, frame({ overflow: 'shrink', width, height, wrap })).fontSize).toBe(size);
  });

  // The ellipsis takes one of the three character widths, which leaves room for two characters
  // before it.
  it.each([
    { wrap: false, height: 12, lines: ['青山…'] },
    { wrap: true, height: 24, lines: ['青山绿', '水白…'] },
    { wrap: true, height: 60, lines: ['青山绿', '水白云', '飞鸟'] },
  ])('clamps to $height, wrapped $wrap', ({ wrap, height, lines }) => {
    const block = TextLayout.lay('青山绿水白云飞鸟', frame({ overflow: 'clamp', width: 30, height, wrap }));
    expect(block.lines).toEqual(lines);
  });
});

describe('labels', () => {
  it('have their size as soon as it is read, and work only when something changed', () => {
    const node = new GameNode();
    const label = node.addComponent(Label);
    label.fontSize = 20;
    label.text = '青山';
    expect([node.width, node.height]).toEqual([40, 25]);
    const { revision } = label;
    label.text = '青山';
    label.outline = null;
    expect(label.revision).toBe(revision);
    label.overflow = 'grow';
    label.wrap = true;
    node.width = 20;
    expect([label.lineCount, node.height]).toEqual([2, 50]);
    // Only the node's width changes here; the label lays out again because it differs from the
    // width of the last layout.
    node.width = 60;
    expect([label.lineCount, node.height]).toEqual([1, 25]);
  });
});

describe('edit boxes', () => {
  it('count whole characters, report only what the player typed, and let the program rewrite it', () => {
    Engine.bootHeadless();
    // A box that isn't running ignores `focus`, so the node goes into the overlay first.
    const node = SceneDirector.overlay.addChild(new GameNode()).setSize(100, 40);
    const box = node.addComponent(EditBox);
    const heard: string[] = [];
    for (const event of ['editBegan', 'textChanged', 'editReturn', 'editEnded'] as const) {
      node.on(event, () => heard.push(event));
    }
    box.maxLength = 3;
    box.focus();
    box.type('𠮷青山水');
    expect(box.text).toBe('𠮷青山');
    // Cut to three characters, this equals the current text, so no second `textChanged` is heard.
    // The assignment below emits none either.
    box.type('𠮷青山绿');
    box.text = '云';
    box.pressReturn();
    expect(heard).toEqual(['editBegan', 'textChanged', 'editReturn', 'editEnded']);
    box.mode = 'number';
    box.type('1a2');
    expect(box.text).toBe('12');
    box.focus();
    node.active = false;
    expect(EditBox.focused).toBe(null);
    SceneDirector.clear();
  });
});
