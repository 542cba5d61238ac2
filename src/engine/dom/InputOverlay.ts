import type { GameNode } from '../GameNode';
import type { EditBox, EditOverlay } from '../input/EditBox';
import { Input } from '../input/Input';
import { intersect, type Rect } from '../Rect';
import { Time } from '../Time';
import { View } from '../View';

type Field = HTMLInputElement | HTMLTextAreaElement;

const cssColor = (color: number) => `#${color.toString(16).padStart(6, '0')}`;

/** Clips a node's bounds by the masks of its ancestors. */
function visiblePart(node: GameNode, bounds: Rect): Rect {
  let part = bounds;
  for (let above = node.parent; above; above = above.parent) {
    if (!above.mask?.isRunning || above.mask.inverted) continue;
    part = intersect(part, above.worldBounds()) ?? { ...part, width: 0, height: 0 };
  }
  return part;
}

/** Lays a real input over the edit box that is being edited, so that every input method works. */
export class InputOverlay implements EditOverlay {
  private box: EditBox | null = null;
  private field: Field | null = null;
  private composing = false;
  private stopFollowing: (() => void) | null = null;

  constructor(
    private readonly host: HTMLElement,
    private readonly defaultFont: () => string,
  ) {}

  open(box: EditBox): void {
    this.box = box;
    this.composing = false;
    const field = this.makeField(box);
    this.field = field;
    this.host.append(field);
    this.applyStyle();
    this.follow();
    this.stopFollowing = Time.on('afterUpdate', () => this.follow());
    field.focus({ preventScroll: true });
    // A typed amount replaces the one shown; otherwise 12 typed after a 5 would make 512.
    field.setSelectionRange(box.mode === 'number' ? 0 : field.value.length, field.value.length);
  }

  close(_box: EditBox): void {
    const { field } = this;
    this.box = null;
    this.field = null;
    this.stopFollowing?.();
    field?.remove();
    // Phones scroll the page up for the keyboard and sometimes leave it there.
    window.scrollTo(0, 0);
  }

  refresh(_box: EditBox): void {
    this.applyStyle();
    this.takeText();
  }

  private makeField(box: EditBox): Field {
    const field = document.createElement(box.mode === 'multiline' ? 'textarea' : 'input');
    if (box.mode === 'number') field.inputMode = 'decimal';
    field.value = box.text;
    field.autocomplete = 'off';
    field.spellcheck = false;
    field.enterKeyHint = box.mode === 'multiline' ? 'enter' : 'done';
    field.addEventListener('compositionstart', () => {
      this.composing = true;
    });
    field.addEventListener('compositionend', () => {
      this.composing = false;
      this.report();
    });
    field.addEventListener('input', () => this.report());
    field.addEventListener('keydown', event => this.onKey(event as KeyboardEvent));
    field.addEventListener('blur', () => {
      if (this.field !== field) return;
      this.composing = false;
      this.report();
      box.blur();
    });
    return field;
  }

  private onKey(event: KeyboardEvent): void {
    event.stopPropagation();
    // Ignore the Enter key that confirms an IME candidate.
    if (event.isComposing || this.composing) return;
    if (event.key === 'Escape' && !event.repeat) {
      this.box?.blur();
      Input.keyDown(event.key);
    }
    if (event.key === 'Enter' && this.box?.mode !== 'multiline') this.box?.pressReturn();
  }

  /** Reports committed text only; an IME composition stays in the input. */
  private report(): void {
    if (this.composing || !this.box || !this.field) return;
    this.box.type(this.field.value);
    this.takeText();
  }

  private takeText(): void {
    const { box, field } = this;
    if (!box || !field || this.composing || field.value === box.text) return;
    const fromEnd = field.value.length - (field.selectionEnd ?? field.value.length);
    field.value = box.text;
    const caret = Math.max(0, box.text.length - fromEnd);
    field.setSelectionRange(caret, caret);
  }

  private applyStyle(): void {
    const { box, field } = this;
    if (!box || !field) return;
    field.placeholder = box.placeholder;
    Object.assign(field.style, {
      position: 'absolute',
      boxSizing: 'border-box',
      margin: '0',
      padding: '0',
      border: 'none',
      outline: 'none',
      resize: 'none',
      background: 'transparent',
      color: cssColor(box.color),
      caretColor: cssColor(box.color),
      textAlign: box.align,
      fontWeight: box.bold ? 'bold' : 'normal',
      fontFamily: box.font ? `"${box.font}", ${this.defaultFont()}` : this.defaultFont(),
      transformOrigin: '0 0',
    });
  }

  /** Keeps the input over its box while that scrolls, grows or is clipped. */
  private follow(): void {
    const { box, field } = this;
    if (!box || !field) return;
    const bounds = box.node.worldBounds();
    const part = visiblePart(box.node, bounds);
    const unit = View.scale;
    const scale = (bounds.height / Math.max(1, box.node.height)) * unit;
    const { style } = field;
    const left = bounds.x * unit + View.windowWidth / 2;
    const top = View.windowHeight / 2 - (bounds.y + bounds.height) * unit;
    // Browsers enforce a minimum font size, so the input is laid out in design units and scaled to match the label.
    style.width = `${box.node.width}px`;
    style.height = `${box.node.height}px`;
    style.fontSize = `${box.fontSize}px`;
    style.lineHeight = box.mode === 'multiline' ? '1.25' : `${box.node.height}px`;
    style.transform = `translate(${left}px, ${top}px) scale(${scale})`;
    const toLocal = unit / scale;
    const inset = [
      (bounds.y + bounds.height - part.y - part.height) * toLocal,
      (bounds.x + bounds.width - part.x - part.width) * toLocal,
      (part.y - bounds.y) * toLocal,
      (part.x - bounds.x) * toLocal,
    ];
    style.clipPath = `inset(${inset.map(side => `${side}px`).join(' ')})`;
  }
}
