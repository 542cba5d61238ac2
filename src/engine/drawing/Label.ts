import type { Color } from './Color';
import { Drawn } from './Drawn';
import { type TextBlock, TextLayout } from './TextLayout';

const HAN_PAIR = /^(\p{Script=Han})(\p{Script=Han})$/u;

export interface Outline {
  color: Color;
  width: number;
}

export interface Shadow {
  color: Color;
  x: number;
  y: number;
  blur: number;
}

/**
 * Text. `free` gives the node the text's size, `grow` the text's height; `shrink` makes the font smaller until
 * the text fits the node, `clamp` cuts it.
 */
export class Label extends Drawn {
  private words = '';
  private size = 28;
  private leading = 0;
  private ink: Color = 0x000000;
  private heavy = false;
  private side: 'left' | 'center' | 'right' = 'center';
  private level: 'top' | 'center' | 'bottom' = 'center';
  private fit: 'free' | 'shrink' | 'clamp' | 'grow' = 'free';
  private wraps = false;
  private spaces = false;
  private rim: Outline | null = null;
  private shade: Shadow | null = null;
  private face: string | null = null;
  private laid: TextBlock | null = null;
  private laidWidth = 0;
  private laidHeight = 0;
  private settling = false;

  constructor() {
    super();
    this.node.sizeSource = this;
  }

  get text(): string {
    return this.words;
  }
  set text(text: string) {
    if (text === this.words) return;
    this.words = text;
    this.layAgain();
  }

  get fontSize(): number {
    return this.size;
  }
  set fontSize(fontSize: number) {
    if (fontSize === this.size) return;
    this.size = fontSize;
    this.layAgain();
  }

  /** 0 means 1.25 times the font size. */
  get lineHeight(): number {
    return this.leading;
  }
  set lineHeight(lineHeight: number) {
    if (lineHeight === this.leading) return;
    this.leading = lineHeight;
    this.layAgain();
  }

  get color(): Color {
    return this.ink;
  }
  set color(color: Color) {
    if (color === this.ink) return;
    this.ink = color;
    this.redraw();
  }

  get bold(): boolean {
    return this.heavy;
  }
  set bold(bold: boolean) {
    if (bold === this.heavy) return;
    this.heavy = bold;
    this.redraw();
  }

  get align(): 'left' | 'center' | 'right' {
    return this.side;
  }
  set align(align: 'left' | 'center' | 'right') {
    if (align === this.side) return;
    this.side = align;
    this.redraw();
  }

  get verticalAlign(): 'top' | 'center' | 'bottom' {
    return this.level;
  }
  set verticalAlign(verticalAlign: 'top' | 'center' | 'bottom') {
    if (verticalAlign === this.level) return;
    this.level = verticalAlign;
    this.redraw();
  }

  get overflow(): 'free' | 'shrink' | 'clamp' | 'grow' {
    return this.fit;
  }
  set overflow(overflow: 'free' | 'shrink' | 'clamp' | 'grow') {
    if (overflow === this.fit) return;
    this.fit = overflow;
    this.layAgain();
  }

  get wrap(): boolean {
    return this.wraps;
  }
  set wrap(wrap: boolean) {
    if (wrap === this.wraps) return;
    this.wraps = wrap;
    this.layAgain();
  }

  /** Draws a text of just two Chinese characters with a blank between them, as is usual on buttons. */
  get spacesPair(): boolean {
    return this.spaces;
  }
  set spacesPair(spaces: boolean) {
    if (spaces === this.spaces) return;
    this.spaces = spaces;
    this.layAgain();
  }

  /** The text as it is drawn, before it is broken into lines. */
  get drawnText(): string {
    return this.spaces ? this.words.replace(HAN_PAIR, '$1 $2') : this.words;
  }

  get outline(): Outline | null {
    return this.rim;
  }
  set outline(outline: Outline | null) {
    if (outline?.color === this.rim?.color && outline?.width === this.rim?.width) return;
    this.rim = outline;
    this.redraw();
  }

  get shadow(): Shadow | null {
    return this.shade;
  }
  set shadow(shadow: Shadow | null) {
    if (shadow === this.shade) return;
    this.shade = shadow;
    this.redraw();
  }

  /** The font family. Null selects the renderer's default font. */
  get font(): string | null {
    return this.face;
  }
  set font(family: string | null) {
    if (family === this.face) return;
    this.face = family;
    this.redraw();
  }

  get lineCount(): number {
    return this.layout.lines.length;
  }

  /** The wrapped lines and their final font size. Always up to date when read. */
  get layout(): TextBlock {
    this.settleSize();
    return this.laid!;
  }

  /** Lays the text out again if it or its node's size has changed, and gives the node its new size. */
  settleSize(): void {
    const { node } = this;
    if (this.settling) return;
    this.settling = true;
    const stale =
      !this.laid ||
      (this.fit !== 'free' && (node.width !== this.laidWidth || node.height !== this.laidHeight));
    if (stale) this.lay();
    this.settling = false;
  }

  private lay(): void {
    const { node, fit } = this;
    const block = TextLayout.lay(this.drawnText, {
      fontSize: this.size,
      lineHeight: this.leading,
      width: node.width,
      height: node.height,
      overflow: fit,
      wrap: this.wraps,
    });
    this.laid = block;
    if (fit === 'free') node.setSize(block.width, block.height);
    else if (fit === 'grow') node.height = block.height;
    this.laidWidth = node.width;
    this.laidHeight = node.height;
  }

  private layAgain(): void {
    this.laid = null;
    this.redraw();
  }
}
