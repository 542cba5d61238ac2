/*
 * Turns text into textured quads, one per visible character, grouped into batch elements by layer
 * and atlas page. Subclasses supply a look, or null to show nothing; draw() picks the glyph size
 * for the current scale and stacks shadow, outline and fill in that order. Elements are matched by
 * index with those of the last paint, so the old list must stay in place until draw() has
 * returned.
 */
import type { Texture } from 'pixi.js';
import type { Color } from '../../drawing/Color';
import type { Label, Outline, Shadow } from '../../drawing/Label';
import { type TextBlock, TextLayout } from '../../drawing/TextLayout';
import type { EditBox } from '../../input/EditBox';
import { BatchElement, toBgr } from '../BatchElement';
import { type Face, type Glyph, LARGEST_GLYPH } from '../GlyphAtlas';
import { DrawnPart, NO_ELEMENTS } from './DrawnPart';

/** The height of a Chinese character's centre above the baseline, in ems. */
const MIDDLE = 0.36;
/**
 * Smaller text uses glyphs of this size, which are then shrunk.
 */
const SMALLEST_GLYPH = 3;
/** Font sizes are rounded to half pixels: the difference is invisible, and the atlas stays small. */
const STEPS_PER_PIXEL = 2;

export interface TextLook {
  readonly block: TextBlock;
  readonly color: Color;
  readonly bold: boolean;
  readonly align: 'left' | 'center' | 'right';
  readonly verticalAlign: 'top' | 'center' | 'bottom';
  readonly font: string | null;
  readonly outline: Outline | null;
  readonly shadow: Shadow | null;
}

/**
 * Shared by the text elements. When it is too short it is replaced, not changed, so elements that
 * hold an older array keep valid indices.
 */
let quadIndices = new Uint16Array(0);

function indicesFor(quads: number): Uint16Array {
  if (quadIndices.length < quads * 6) {
    // Doubling the request keeps replacements rare: the first call for 10 quads makes room for 64.
    quadIndices = new Uint16Array(Math.max(64, quads * 2) * 6);
    for (let quad = 0; quad * 6 < quadIndices.length; quad++) {
      const corner = quad * 4;
      quadIndices.set([corner, corner + 1, corner + 2, corner, corner + 2, corner + 3], quad * 6);
    }
  }
  return quadIndices;
}

/** Text that snaps to whole pixels while its node is at rest. */
class TextElement extends BatchElement {
  /** Device pixels per unit that the characters were drawn for. */
  pixelsPerUnit = 1;
  /**
   * Device pixels per unit of the group transform, which converts its translation to whole pixels
   * and back.
   */
  pixelsPerPoint = 1;

  override get transform() {
    const world = this.owner.groupTransform;
    const points = this.pixelsPerUnit / this.pixelsPerPoint;
    // Snapping applies only if the node is unrotated and shown at the scale its glyphs were drawn
    // for. With 3 pixels per unit and 2 per point, a must be 1.5 and d -1.5, negative because y
    // points up in the node.
    if (world.b !== 0 || Math.abs(world.a - points) > 1e-4 || Math.abs(world.d + points) > 1e-4) return world;
    snapped.a = world.a;
    snapped.d = world.d;
    // At 2 pixels per point, a tx of 10.3 is 20.6 pixels, which rounds to 21 and gives 10.5.
    snapped.tx = Math.round(world.tx * this.pixelsPerPoint) / this.pixelsPerPoint;
    snapped.ty = Math.round(world.ty * this.pixelsPerPoint) / this.pixelsPerPoint;
    return snapped as typeof world;
  }
}

/**
 * One object refilled by each call of the getter, so a result must be used before another
 * element's transform is read.
 */
const snapped = { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 };

export abstract class TextPart<C extends Label | EditBox> extends DrawnPart<C> {
  private drawnScale = 0;

  protected abstract look(): TextLook | null;

  paint(): boolean {
    const before = this.elements;
    const look = this.component.enabled ? this.look() : null;
    this.elements = look ? this.draw(look) : NO_ELEMENTS;
    if (look) this.context.sized.add(this);
    return (
      before.length === this.elements.length && before.every((element, i) => element === this.elements[i])
    );
  }

  override isStale(): boolean {
    // Any difference counts, because glyphs match the pixel grid only at the scale they were drawn
    // for.
    return this.elements.length > 0 && this.context.scaleOf(this.component.node) !== this.drawnScale;
  }

  private draw(look: TextLook): BatchElement[] {
    const { context } = this;
    const { block, outline, shadow } = look;
    this.drawnScale = context.drawingScaleOf(this.component.node);
    // A font size of 20 at scale 1.33 wants 26.6 pixels and gets glyphs of 26.5.
    const wanted = block.fontSize * this.drawnScale;
    const size = Math.min(
      LARGEST_GLYPH,
      Math.max(SMALLEST_GLYPH, Math.round(wanted * STEPS_PER_PIXEL) / STEPS_PER_PIXEL),
    );
    // Glyphs are stretched only outside the atlas's size range.
    const isUsual = wanted >= SMALLEST_GLYPH && wanted <= LARGEST_GLYPH;
    // Outside the range the layout follows the glyph size: size 20 at scale 0.1 wants 2 pixels,
    // gets 3, and is laid out at 0.15 pixels per unit. Dividing by the same number in element()
    // restores the true size.
    const pixels = isUsual ? this.drawnScale : size / block.fontSize;
    const family = look.font ? `"${look.font}", ${context.defaultFont}` : context.defaultFont;
    const rim = outline ? Math.max(0.5, Math.round(outline.width * pixels * 2) / 2) : 0;
    const face = (extra = 0, blur = 0) => context.glyphs.face(family, look.bold, size, extra, blur);
    const elements: BatchElement[] = [];
    if (shadow) {
      // The shadow starts from the outlined shape, so it includes the rim. Its y is negated below
      // because layer() shifts with y down.
      const soft = face(rim, Math.round(shadow.blur * pixels));
      this.layer(look, soft, pixels, shadow.color, elements, shadow.x * pixels, -shadow.y * pixels);
    }
    if (outline && rim > 0) this.layer(look, face(rim), pixels, outline.color, elements);
    this.layer(look, face(), pixels, look.color, elements);
    return elements;
  }

  /** All characters in one colour, one element for each atlas page they lie on. */
  private layer(
    look: TextLook,
    face: Face,
    pixels: number,
    color: Color,
    elements: BatchElement[],
    shiftX = 0,
    shiftY = 0,
  ): void {
    const placed: number[] = [];
    const glyphs: Glyph[] = [];
    const { glyphs: atlas } = this.context;
    const { node } = this.component;
    const { block, align } = look;
    const boxLeft = -node.width * node.anchorX;
    const boxBottom = -node.height * node.anchorY;
    const blockHeight = block.lines.length * block.lineHeight;
    const spare = node.height - blockHeight;
    const share = look.verticalAlign === 'top' ? 1 : look.verticalAlign === 'center' ? 0.5 : 0;
    // For a height of 100, anchorY 0.5 and one centred line of 20, this is -50 + 20 + 40 = 10,
    // which puts the line's middle at 0. Text taller than the node makes spare negative and
    // overflows.
    const top = boxBottom + blockHeight + spare * share;
    for (let i = 0; i < block.lines.length; i++) {
      const line = block.lines[i]!;
      // Trailing spaces are left out of the measure, or they would push centred and right-aligned
      // lines to the left.
      const room = align === 'left' ? 0 : node.width - TextLayout.measure(line.trimEnd(), block.fontSize);
      const left = boxLeft + (align === 'center' ? room / 2 : room);
      const middle = top - (i + 0.5) * block.lineHeight;
      // Pixels from the node's origin, y down. Each glyph is snapped to whole pixels.
      const baseLine = Math.round(-middle * pixels + MIDDLE * face.size + shiftY);
      let pen = left * pixels + shiftX;
      // The glyph size is rounded, but the advance is not.
      const stretch = (block.fontSize * pixels) / face.size;
      for (const character of line) {
        const glyph = atlas.glyph(character, face);
        const step = glyph.advance * stretch;
        // Spaces, the full-width one included, only move the pen and need no quad.
        if (character !== ' ' && character !== '\u3000') {
          glyphs.push(glyph);
          // Centres the glyph within its step. Only the placed position is rounded, not the pen,
          // so rounding errors don't add up along the line.
          placed.push(Math.round(pen + (step - glyph.advance) / 2) + glyph.left, baseLine + glyph.top);
        }
        pen += step;
      }
    }
    // A Set keeps insertion order, so pages follow the first glyph on each, and unchanged text
    // meets its old elements again.
    for (const texture of new Set(glyphs.map(glyph => glyph.texture))) {
      // The count of elements made so far, over all layers, is the index of the old element to
      // reuse.
      const reused = this.elements[elements.length] as TextElement | undefined;
      elements.push(this.element(reused, texture, glyphs, placed, pixels, color));
    }
  }

  /** Reuses the old element if the glyph count is the same, so that the batch needs no rebuild. */
  private element(
    reused: TextElement | undefined,
    texture: Texture,
    glyphs: readonly Glyph[],
    placed: readonly number[],
    pixels: number,
    color: Color,
  ): BatchElement {
    let count = 0;
    for (const glyph of glyphs) if (glyph.texture === texture) count++;
    const element = reused?.indexSize === count * 6 ? reused : new TextElement(this.view);
    if (element !== reused) {
      element.positions = new Float32Array(count * 8);
      element.uvs = new Float32Array(count * 8);
      element.indices = indicesFor(count);
      element.indexSize = count * 6;
      element.attributeSize = count * 4;
    }
    const { positions, uvs } = element;
    let at = 0;
    for (let i = 0; i < glyphs.length; i++) {
      const glyph = glyphs[i]!;
      if (glyph.texture !== texture) continue;
      const left = placed[i * 2]! / pixels;
      const top = -placed[i * 2 + 1]! / pixels;
      const right = left + glyph.width / pixels;
      const bottom = top - glyph.height / pixels;
      // The corners run top left, top right, bottom right, bottom left, as indicesFor() expects.
      positions[at] = positions[at + 6] = left;
      positions[at + 2] = positions[at + 4] = right;
      positions[at + 1] = positions[at + 3] = top;
      positions[at + 5] = positions[at + 7] = bottom;
      uvs[at] = uvs[at + 6] = glyph.u0;
      uvs[at + 2] = uvs[at + 4] = glyph.u1;
      uvs[at + 1] = uvs[at + 3] = glyph.v0;
      uvs[at + 5] = uvs[at + 7] = glyph.v1;
      at += 8;
    }
    element.texture = texture;
    element.tint = toBgr(color);
    // Needed on reused elements too, since the transform getter compares these with the current
    // scale.
    element.pixelsPerUnit = pixels;
    element.pixelsPerPoint = this.context.pixelsPerPoint;
    return element;
  }
}

export class LabelPart extends TextPart<Label> {
  protected look(): TextLook | null {
    const label = this.component;
    const block = label.layout;
    // Null makes paint() drop the elements.
    if (label.text === '') return null;
    const { color, bold, align, verticalAlign, font, outline, shadow } = label;
    return { block, color, bold, align, verticalAlign, font, outline, shadow };
  }
}

/** The text of an edit box between edits, where the page's input would show it. */
export class EditBoxPart extends TextPart<EditBox> {
  protected look(): TextLook | null {
    const box = this.component;
    // While the box has focus nothing is drawn here, so the text doesn't appear twice.
    if (box.isFocused) return null;
    const words = box.text || box.placeholder;
    if (!words) return null;
    const { width, height } = box.node;
    // Multiline text wraps and grows from the top; a single line is clamped and centred
    // vertically.
    const multiline = box.mode === 'multiline';
    return {
      block: TextLayout.lay(words, {
        fontSize: box.fontSize,
        lineHeight: 0,
        width,
        height,
        overflow: multiline ? 'grow' : 'clamp',
        wrap: multiline,
      }),
      color: box.text ? box.color : box.placeholderColor,
      bold: box.bold,
      align: box.align,
      verticalAlign: multiline ? 'top' : 'center',
      font: box.font,
      outline: null,
      shadow: null,
    };
  }
}
