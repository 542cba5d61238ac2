import type { Color } from '../drawing/Color';
import { Drawn } from '../drawing/Drawn';

/** The DOM side of an edit box: lays a real input over the box while it is edited. */
export interface EditOverlay {
  open(box: EditBox): void;
  close(box: EditBox): void;
  /** Called when code changes the text or style while the player is typing. */
  refresh(box: EditBox): void;
}

/** How far the pointer may move for the press to still count as a tap. */
const TAP_MOVE_LIMIT = 12;

/** A text field, drawn like a label between edits. `type` and `blur` receive the player's input. */
export class EditBox extends Drawn {
  /** Set by the page. Under Node it is null, and edits still begin and end normally. */
  static overlay: EditOverlay | null = null;
  private static current: EditBox | null = null;

  private words = '';
  private hint = '';
  private limit = Number.POSITIVE_INFINITY;
  private kind: 'text' | 'number' | 'multiline' = 'text';
  private size = 32;
  private ink: Color = 0x000000;
  private hintInk: Color = 0x8a7f6c;
  private side: 'left' | 'center' = 'left';
  private face: string | null = null;
  private heavy = false;

  constructor() {
    super();
    this.node.on('pressStart', event => event.stop());
    this.node.on('pressEnd', event => {
      event.stop();
      const moved = Math.hypot(event.x - event.startX, event.y - event.startY);
      if (moved <= TAP_MOVE_LIMIT && this.isRunning) this.focus();
    });
  }

  /** The box being edited now. */
  static get focused(): EditBox | null {
    const box = EditBox.current;
    return box?.isRunning ? box : null;
  }

  get text(): string {
    return this.words;
  }
  set text(text: string) {
    this.take(text);
  }

  get placeholder(): string {
    return this.hint;
  }
  set placeholder(placeholder: string) {
    if (placeholder === this.hint) return;
    this.hint = placeholder;
    this.refresh();
  }

  /** In whole characters, not in code units. */
  get maxLength(): number {
    return this.limit;
  }
  set maxLength(maxLength: number) {
    if (maxLength === this.limit) return;
    this.limit = maxLength;
    this.take(this.words);
  }

  get mode(): 'text' | 'number' | 'multiline' {
    return this.kind;
  }
  set mode(mode: 'text' | 'number' | 'multiline') {
    if (mode === this.kind) return;
    this.kind = mode;
    this.refresh();
  }

  get fontSize(): number {
    return this.size;
  }
  set fontSize(fontSize: number) {
    if (fontSize === this.size) return;
    this.size = fontSize;
    this.refresh();
  }

  get color(): Color {
    return this.ink;
  }
  set color(color: Color) {
    if (color === this.ink) return;
    this.ink = color;
    this.refresh();
  }

  get placeholderColor(): Color {
    return this.hintInk;
  }
  set placeholderColor(color: Color) {
    if (color === this.hintInk) return;
    this.hintInk = color;
    this.refresh();
  }

  get align(): 'left' | 'center' {
    return this.side;
  }
  set align(align: 'left' | 'center') {
    if (align === this.side) return;
    this.side = align;
    this.refresh();
  }

  get font(): string | null {
    return this.face;
  }
  set font(family: string | null) {
    if (family === this.face) return;
    this.face = family;
    this.refresh();
  }

  get bold(): boolean {
    return this.heavy;
  }
  set bold(bold: boolean) {
    if (bold === this.heavy) return;
    this.heavy = bold;
    this.refresh();
  }

  get isFocused(): boolean {
    return EditBox.current === this;
  }

  focus(): void {
    if (this.isFocused || !this.isRunning) return;
    EditBox.current?.blur();
    EditBox.current = this;
    this.redraw();
    EditBox.overlay?.open(this);
    this.node.emit('editBegan', this);
  }

  /** Ends the edit. Called by code, or when the input loses focus. */
  blur(): void {
    if (!this.isFocused) return;
    EditBox.current = null;
    EditBox.overlay?.close(this);
    this.redraw();
    this.node.emit('editEnded', this);
  }

  /** Receives the full text typed so far, without any IME composition. */
  type(text: string): void {
    const before = this.words;
    this.take(text);
    if (this.words !== before) this.node.emit('textChanged', this);
  }

  /** The return key: ends the edit of a single line. */
  pressReturn(): void {
    this.node.emit('editReturn', this);
    if (this.kind !== 'multiline') this.blur();
  }

  protected override onDisable(): void {
    this.blur();
  }

  private take(text: string): void {
    const allowed = this.kind === 'number' ? text.replace(/[^0-9.-]/g, '') : text;
    const characters = allowed.length > this.limit ? Array.from(allowed) : null;
    const cut =
      characters && characters.length > this.limit ? characters.slice(0, this.limit).join('') : allowed;
    // The input may show more than was accepted, so refresh it after every truncation, even if the text is unchanged.
    if (cut === this.words && cut === text) return;
    this.words = cut;
    this.refresh();
  }

  private refresh(): void {
    this.redraw();
    if (this.isFocused) EditBox.overlay?.refresh(this);
  }
}
