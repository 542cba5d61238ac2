import { type Color, GameNode, Label, TextLayout } from '../engine';
import { FontManager } from './FontManager';
import type { Place } from './layout/Place';
import { Slot, slotWidth } from './layout/Slot';
import { palette } from './palette';

/** The sizes of the game's texts. */
export const TEXT_STYLES = {
  /** The name of a popup or a page. */
  title: { size: 46, bold: true, color: palette.ink },
  /** The name of the thing that a card or a section is about. */
  heading: { size: 36, bold: true, color: palette.ink },
  /** Tabs, key figures and small headings. */
  label: { size: 30, bold: true, color: palette.ink },
  body: { size: 30, bold: false, color: palette.ink },
  /** Descriptions and lists of facts. */
  detail: { size: 27, bold: false, color: palette.ink },
  /** Hints and footnotes. */
  caption: { size: 25, bold: false, color: palette.inkSoft },
} as const;

export type TextStyleName = keyof typeof TEXT_STYLES;

const ALIGNS = { start: 'left', center: 'center', end: 'right' } as const;

const getLineHeight = (size: number) => Math.round(size * 1.35);

/** In a slot, width and alignment default to the slot's. Without any width the text is as large as it comes out. */
export interface TextOptions extends Place {
  /** Defaults to `body`. */
  style?: TextStyleName;
  /** Only for lettering that is fitted to a picture; screens use `style`. */
  size?: number;
  color?: Color;
  align?: Label['align'];
  verticalAlign?: Label['verticalAlign'];
  fit?: Label['overflow'];
  wrap?: boolean;
  lineHeight?: number;
  bold?: boolean;
  outline?: Label['outline'];
  name?: string;
}

/** A piece of text in the game's font. With a width it shrinks to fit unless told otherwise. */
export function text(parent: GameNode, value: string, style: TextOptions = {}): Label {
  const node = new GameNode(style.name ?? 'Text');
  const named = TEXT_STYLES[style.style ?? 'body'];
  const { width = slotWidth(parent, 0), size = named.size } = style;
  const align = style.align ?? (parent instanceof Slot ? ALIGNS[parent.align] : 'center');
  const wrap = style.wrap ?? false;
  node.setAnchor(align === 'left' ? 0 : align === 'right' ? 1 : 0.5, 0.5);
  node.setPosition(style.x ?? (node.anchorX - 0.5) * slotWidth(parent, 0), style.y ?? 0);
  const label = node.addComponent(Label);
  label.fontSize = size;
  label.lineHeight = style.lineHeight ?? getLineHeight(size);
  label.color = style.color ?? named.color;
  label.bold = style.bold ?? named.bold;
  label.align = align;
  label.verticalAlign = style.verticalAlign ?? 'center';
  label.overflow = style.fit ?? (width > 0 ? (wrap && !style.height ? 'grow' : 'shrink') : 'free');
  label.wrap = wrap;
  label.outline = style.outline ?? null;
  if (width > 0) node.setSize(width, style.height ?? label.lineHeight);
  label.text = value;
  FontManager.apply(label);
  parent.addChild(node);
  return label;
}

/** The height of a wrapped text, for a windowed list that needs it before the text is made. */
export function measureTextHeight(value: string, style: TextStyleName | number, width: number): number {
  const fontSize = typeof style === 'number' ? style : TEXT_STYLES[style].size;
  const lineHeight = getLineHeight(fontSize);
  return TextLayout.lay(value, { fontSize, lineHeight, width, height: 0, overflow: 'grow', wrap: true })
    .height;
}
