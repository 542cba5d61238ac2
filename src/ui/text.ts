import { type Color, GameNode, Label } from '../engine';
import { FontManager } from './FontManager';
import type { Place } from './layout/Place';
import { palette } from './palette';

/** Without a width the text is as large as it comes out. */
export interface TextStyle extends Place {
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
export function text(parent: GameNode, value: string, style: TextStyle = {}): Label {
  const node = new GameNode(style.name ?? 'Text');
  const { width = 0, align = 'center' } = style;
  const size = style.size ?? 30;
  const wrap = style.wrap ?? false;
  node.setAnchor(align === 'left' ? 0 : align === 'right' ? 1 : 0.5, 0.5);
  node.setPosition(style.x ?? 0, style.y ?? 0);
  const label = node.addComponent(Label);
  label.fontSize = size;
  label.lineHeight = style.lineHeight ?? Math.round(size * 1.35);
  label.color = style.color ?? palette.ink;
  label.bold = style.bold ?? false;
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
