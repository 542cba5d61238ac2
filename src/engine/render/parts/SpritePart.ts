/*
 * Turns a picture component into a single batch element in one of three ways: cropped to the
 * enclosing round mask, nine-sliced, or stretched over a quad. paint() tries the crop first and
 * reports whether the old element could be kept. A crop is made for one on-screen size, so its
 * scale is remembered and isStale() asks for a new one once the scale has drifted.
 */
import type { Texture } from 'pixi.js';
import type { Frame } from '../../assets/Frame';
import type { Mask } from '../../drawing/Mask';
import type { Sprite } from '../../drawing/Sprite';
import type { GameNode } from '../../GameNode';
import { BatchElement, QuadElement, toBgr } from '../BatchElement';
import { LARGEST_CUT } from '../RoundCuts';
import { DrawnPart, NO_ELEMENTS } from './DrawnPart';

/** Nine-slice indices: two triangles for each cell of a grid of 4 by 4 vertices. */
const SLICE_INDICES = new Uint16Array(
  Array.from({ length: 9 }, (_, field) => {
    // The middle cell, field 4, starts at vertex 5 and yields the triangles 5, 6, 10 and 5, 10, 9.
    const corner = Math.floor(field / 3) * 4 + (field % 3);
    return [corner, corner + 1, corner + 5, corner, corner + 5, corner + 4];
  }).flat(),
);

/** A portrait is cut again when its on-screen size changes by more than this fraction. */
const CUT_TOLERANCE = 0.15;

/** Whether a mask is round and holds only unrotated pictures, which can then be cut instead of masked. */
export function cutsPictures(mask: Mask | null): boolean {
  if (!mask?.enabled || mask.shape === 'rect' || mask.inverted) return false;
  const { node } = mask;
  if (node.components.length > 1 || node.width <= 0 || node.height <= 0) return false;
  // One unfit child rules out the cut for its siblings too, so the answer is the same for the
  // whole mask. Scales must be positive because cut() divides by them.
  return node.children.every(child => {
    const [only, other] = child.components;
    const picture = only as Sprite | undefined;
    return (
      !other &&
      child.children.length === 0 &&
      child.angle === 0 &&
      child.scaleX > 0 &&
      child.scaleY > 0 &&
      picture !== undefined &&
      'frame' in picture &&
      picture.mode !== 'sliced'
    );
  });
}

export class SpritePart extends DrawnPart<Sprite> {
  private cutScale = 0;

  paint(): boolean {
    const { component } = this;
    const { frame, node } = component;
    const before = this.elements[0];
    // Cleared first, so that a picture which is no longer cut can't be reported as stale; cut()
    // sets it again.
    this.cutScale = 0;
    if (!component.enabled || !frame?.isValid || !frame.source.image) {
      this.elements = NO_ELEMENTS;
      return before === undefined;
    }
    const mask = node.parent?.mask ?? null;
    const element =
      this.cut(frame, node, mask) ??
      (component.mode === 'sliced' && frame.insets ? this.slice(frame, node) : this.stretch(frame, node));
    element.tint = toBgr(component.tint);
    // stretch() and slice() hand back the old element when its kind fits, while cut() makes a new
    // one each time and so ends in false.
    if (element === before) return true;
    this.elements = [element];
    return false;
  }

  override isStale(): boolean {
    if (this.cutScale === 0) return false;
    const scale = this.context.scaleOf(this.component.node.parent!);
    // A picture cut at scale 2 is stale above 2.3 or below 1.7.
    return Math.abs(scale / this.cutScale - 1) > CUT_TOLERANCE;
  }

  private textureOf(frame: Frame): Texture {
    const { pictures } = this.context;
    return this.component.greyscale ? pictures.greyOf(frame) : pictures.of(frame);
  }

  private stretch(frame: Frame, node: GameNode): BatchElement {
    const before = this.elements[0];
    const quad = before instanceof QuadElement ? before : new QuadElement(this.view);
    const { width, height } = node;
    const left = -width * node.anchorX;
    // Here y points up: a height of 100 with anchorY 0.5 puts the top at 50 and the bottom at -50.
    // The top goes into minY, so minY is the larger value.
    const top = height * (1 - node.anchorY);
    const flip = this.component.flipX;
    // Flipping swaps the two edges and leaves the texture alone, so minX may be greater than maxX.
    quad.minX = flip ? left + width : left;
    quad.maxX = flip ? left : left + width;
    quad.minY = top;
    quad.maxY = top - height;
    quad.texture = this.textureOf(frame);
    return quad;
  }

  /** Corners keep their size, or shrink together when the node is smaller than them. */
  private slice(frame: Frame, node: GameNode): BatchElement {
    const before = this.elements[0];
    // The shared index array doubles as the mark of an element made by this method, whose arrays
    // already have room for 16 vertices.
    const reusable = before && before.indices === SLICE_INDICES;
    const element = reusable ? before : new BatchElement(this.view);
    if (!reusable) {
      element.indices = SLICE_INDICES;
      element.indexSize = SLICE_INDICES.length;
      element.attributeSize = 16;
      element.positions = new Float32Array(32);
      element.uvs = new Float32Array(32);
    }
    const { width, height } = node;
    const [left, top, right, bottom] = frame.insets!;
    // With insets of 20 and 40 and a width of 30, shrinkX is 0.5: the corners become 10 and 20
    // wide and the middle column has no width. The inner maximum avoids a division by zero when
    // there are no insets.
    const shrinkX = Math.min(1, width / Math.max(1, left + right));
    const shrinkY = Math.min(1, height / Math.max(1, top + bottom));
    const startX = -width * node.anchorX;
    const startY = height * (1 - node.anchorY);
    const xs = [startX, startX + left * shrinkX, startX + width - right * shrinkX, startX + width];
    const ys = [startY, startY - top * shrinkY, startY - height + bottom * shrinkY, startY - height];
    // Mirrors each x about the node's middle: with startX -50 and width 100, -50 becomes 50. The
    // texture coordinates stay as they are, so the picture flips together with its insets.
    if (this.component.flipX) for (let i = 0; i < 4; i++) xs[i] = 2 * startX + width - xs[i]!;
    const texture = this.textureOf(frame);
    const { x0, y0, x1, y2 } = texture.uvs;
    // Insets are given in frame pixels; perX and perY convert them to texture coordinates.
    const perX = (x1 - x0) / frame.width;
    const perY = (y2 - y0) / frame.height;
    const us = [x0, x0 + left * perX, x1 - right * perX, x1];
    const vs = [y0, y0 + top * perY, y2 - bottom * perY, y2];
    const { positions, uvs } = element;
    for (let row = 0, at = 0; row < 4; row++) {
      for (let column = 0; column < 4; column++) {
        positions[at] = xs[column]!;
        // Only the uvs writes advance the index, so the position must be written first in each
        // pair.
        uvs[at++] = us[column]!;
        positions[at] = ys[row]!;
        uvs[at++] = vs[row]!;
      }
    }
    element.texture = texture;
    return element;
  }

  /** Returns the picture cropped by the enclosing round mask, or null if that mask can't be applied this way. */
  private cut(frame: Frame, node: GameNode, mask: Mask | null): BatchElement | null {
    if (!cutsPictures(mask)) return null;
    const { node: around, radius, shape } = mask!;
    const scale = this.context.scaleOf(around);
    const width = Math.ceil(around.width * scale);
    const height = Math.ceil(around.height * scale);
    if (width < 1 || height < 1 || Math.max(width, height) > LARGEST_CUT) return null;
    this.cutScale = scale;
    this.context.sized.add(this);
    const pictureWidth = node.width * node.scaleX;
    const pictureHeight = node.height * node.scaleY;
    // The picture's left and top edges are measured from the mask's upper left corner, with y
    // down. A 60 wide picture at x 10 in a 100 wide mask, both anchored at 0.5, has left = 50 + 10
    // - 30 = 30.
    const left = around.width * around.anchorX + node.x - pictureWidth * node.anchorX;
    const top = around.height * (1 - around.anchorY) - node.y - pictureHeight * (1 - node.anchorY);
    // Without rounded corners the radii are half the width and height, an ellipse. A corner radius
    // is limited to half the shorter side.
    const rounded = shape === 'roundRect';
    const cut = this.context.cuts.of(frame, {
      width,
      height,
      radiusX: rounded ? Math.min(radius * scale, width / 2, height / 2) : width / 2,
      radiusY: rounded ? Math.min(radius * scale, width / 2, height / 2) : height / 2,
      left: left * scale,
      top: top * scale,
      pictureWidth: pictureWidth * scale,
      pictureHeight: pictureHeight * scale,
      flipX: this.component.flipX,
      greyscale: this.component.greyscale,
    });
    // The cut fills the mask, so its corners are the mask's, in the picture's local space.
    const element = new BatchElement(this.view);
    const x0 = (-around.width * around.anchorX - node.x) / node.scaleX;
    const y0 = (around.height * (1 - around.anchorY) - node.y) / node.scaleY;
    // Uses the rounded-up pixel size instead of the mask's own, so that each pixel of the cut
    // covers one pixel on the screen.
    const x1 = x0 + width / scale / node.scaleX;
    const y1 = y0 - height / scale / node.scaleY;
    element.positions = new Float32Array([x0, y0, x1, y0, x1, y1, x0, y1]);
    element.uvs = new Float32Array([cut.u0, cut.v0, cut.u1, cut.v0, cut.u1, cut.v1, cut.u0, cut.v1]);
    element.texture = cut.texture;
    return element;
  }
}
