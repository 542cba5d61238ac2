/*
 * Table tests for lookOver: each case builds a small tree of nodes and compares the kinds of the
 * findings with an expected list. The helpers nest, so a case reads from the outside in, as in a
 * text written into a list inside a panel. One table runs in a wide window and the other in the
 * size that startEngine leaves, because lookOver picks its size limits by the visible width.
 */
import { describe, expect, it } from 'vitest';
import { BlockInput, GameNode, Graphics, Label, Mask, SceneDirector, ScrollView, View } from '../../engine';
import { play, startEngine } from '../../testing';
import { button, column, Popup, text } from '../../ui';
import { type Finding, lookOver } from './lookOver';

/**
 * Shrinking makes the size easy to work out: 200 units for ten characters gives size 20, below the
 * limit of 22, and 220 units gives exactly 22, which passes.
 */
const TEN = '一二三四五六七八九十';

function box(parent: GameNode, width = 0, height = 0): GameNode {
  return parent.addChild(new GameNode('Box')).setSize(width, height);
}

/** At size 30 unless stated, so `TEN` is 300 units wide. */
function write(parent: GameNode, text: string, look: Partial<Label> = {}, width = 0): GameNode {
  const node = box(parent, width, 40);
  // The look comes last so that a case can override the font size.
  Object.assign(node.addComponent(Label), { fontSize: 30, text }, look);
  return node;
}

function panel(parent: GameNode, width = 400): GameNode {
  // The BlockInput is what makes this node a panel to lookOver: the container check stops at it,
  // and the overlap check lets it hide what was drawn before.
  return box(parent, width, 200).addComponent(BlockInput).node;
}

/** The content of a 400 x 200 vertical list; it is 1000 high and centred on the viewport. */
function list(parent: GameNode): GameNode {
  const viewport = box(parent, 400, 200).addComponent(Mask).node;
  // The content must be a direct child of the node with the ScrollView, or lookOver won't match
  // the two. It reaches from -500 to 500, so a row at -520 lies past its end.
  const content = box(viewport, 400, 1000);
  viewport.addComponent(ScrollView).content = content;
  return content;
}

/** Two texts in one place, with something drawn between them. */
const stacked = (between: (parent: GameNode, back: GameNode) => unknown) => (parent: GameNode) => {
  // The back text exists before the callback runs, so whatever the callback adds is drawn above it
  // and below the front text. The callback also gets the back text, to move, fade or hide it.
  between(parent, write(parent, '甲乙'));
  write(parent, '丙丁');
};

/**
 * The stroked circle makes the reader of drawing commands step over a stroke and begin a new path
 * before it meets the filled rectangle. Only the alpha decides whether the plate hides the text.
 */
const plate = (alpha: number) => (parent: GameNode) =>
  box(parent)
    .addComponent(Graphics)
    .circle(500, 0, 9)
    .stroke(0, 2)
    .roundRect(-99, -40, 198, 80, 8)
    .fill(0, alpha);

/**
 * The kinds stand in the order in which lookOver reports them, and an empty list means that
 * nothing may be reported.
 */
type Case = [name: string, kinds: Finding['kind'][], build: (screen: GameNode) => unknown];

const CASES: Case[] = [
  ['a clamped text that is too long', ['cut'], s => write(s, TEN, { overflow: 'clamp' }, 200)],
  [
    'a clamped text that wraps and fits',
    [],
    s => write(s, TEN, { overflow: 'clamp', wrap: true }, 200).setSize(200, 80),
  ],
  ['a text wider than its mask', ['cut'], s => write(box(s, 200, 80).addComponent(Mask).node, TEN)],
  ['a row that sticks out of its list sideways', ['cut'], s => write(list(s), TEN).setPosition(100, 0)],
  ['a row beyond the end of its list', ['cut'], s => write(list(s), TEN).setPosition(0, -520)],
  ['a row half scrolled out of a panel', [], s => write(list(panel(s)), TEN).setPosition(0, -100)],
  ['a text shrunk to 20', ['small'], s => write(s, TEN, { overflow: 'shrink' }, 200)],
  ['a text shrunk to 22', [], s => write(s, TEN, { overflow: 'shrink' }, 220)],
  ['a text in a scaled-down parent', ['small'], s => write(box(s).setScale(0.5), TEN)],
  [
    'size 22 on a page fitted to a short window',
    [],
    s => write(box(s).setScale(0.95), TEN, { fontSize: 22 }),
  ],
  ['a text that leaves its panel', ['outside'], s => write(panel(s, 250), TEN)],
  [
    'a short text in a node wider than its panel',
    [],
    s => write(panel(s), '甲', { overflow: 'shrink' }, 900),
  ],
  [
    'the same text aligned left',
    ['outside'],
    s => write(panel(s), '甲', { overflow: 'shrink', align: 'left' }, 900),
  ],
  ['two texts in one place', ['overlap'], stacked(() => {})],
  ['a faint wash between them', ['overlap'], stacked(plate(0.2))],
  ['an opaque plate between them', [], stacked(plate(1))],
  ['a popup between them', [], stacked(s => panel(s))],
  ['one of them fading out', [], stacked((_, back) => Object.assign(back, { opacity: 60 }))],
  ['one of them hidden', [], stacked((_, back) => Object.assign(back, { active: false }))],
  ['two lines without a gap', [], stacked((_, back) => back.setPosition(0, 30))],
  [
    'a row scrolled away under a heading',
    [],
    s => [list(s), s].map(parent => write(parent, TEN).setPosition(0, 300)),
  ],
  ...['灵石 undefined', 'NaN年', '峰主：null', '[object Object]', '{name}已突破', '余Infinity月'].map(
    (text): Case => [`the text ${text}`, ['placeholder'], s => write(s, text)],
  ),
  ['ordinary punctuation', [], s => write(s, '[丹峰] 成功率 50%，稍候……')],
];

/** Texts and buttons near the sizes that a phone needs. */
const PHONE_CASES: Case[] = [
  ['size 27', ['small'], s => write(s, TEN, { fontSize: 27 })],
  ['size 28', [], s => write(s, TEN, { fontSize: 28 })],
  ['size 25 in a page scaled up to the window', [], s => write(box(s).setScale(1.2), TEN, { fontSize: 25 })],
  ['a button 92 high', ['small'], s => button(s, '前 往', () => {}, { height: 92 })],
  ['a button 100 high', [], s => button(s, '前 往', () => {}, { height: 100 })],
];

function findKinds(build: Case[2]): Finding['kind'][] {
  build(box(SceneDirector.overlay));
  return lookOver().map(finding => finding.kind);
}

describe('lookOver', () => {
  it.each(CASES)('%s gives %j', (_name, kinds, build) => {
    startEngine();
    // Must come before lookOver runs, which reads the window's width then. This width is beyond a
    // phone's, so the limit of 22 applies and buttons aren't checked.
    View.setWindowSize(1640, 2360);
    expect(findKinds(build)).toEqual(kinds);
  });

  it('finds captions and buttons large enough for a phone in the widest popup', async () => {
    startEngine();
    const { content } = new Popup({ height: 600 }).open();
    column(content, { gap: 20 }, [
      slot => text(slot, TEN, { style: 'caption' }),
      slot => button(slot, '前 往', () => {}),
    ]);
    // lookOver expects animations to have ended, so the popup gets to play its opening first.
    await play();
    expect(lookOver()).toEqual([]);
  });

  it.each(PHONE_CASES)('on a phone, %s gives %j', (_name, kinds, build) => {
    startEngine();
    // Without a call to setWindowSize the phone limits hold: size 25 in a page scaled by 1.2 shows
    // at 30 and passes 27.69.
    expect(findKinds(build)).toEqual(kinds);
  });
});
