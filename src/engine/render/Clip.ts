/*
 * Turns rectangular clips into scissor boxes while PixiJS draws. PixiJS calls `push` and `pop`
 * around a clipped container when it collects instructions, and each call leaves one instruction
 * behind. `execute` later runs these in drawing order, so the stack always ends with the box that
 * applies to what is drawn next. The rectangle and transform are read only then, so moving or
 * resizing a clip needs no new instructions.
 */
import { Bounds, type Container, type InstructionSet, type WebGLRenderer } from 'pixi.js';

/** Clips a view to an axis-aligned rectangle with the scissor test, which needs no extra drawing at any depth. */
export class Clip {
  readonly pipe = 'clip';
  readonly priority = 0;
  /**
   * The edges are in the container's own coordinates with y up, so `bottom` is the smaller number.
   */
  left = 0;
  bottom = 0;
  right = 0;
  top = 0;

  addBounds(bounds: Bounds): void {
    bounds.addBounds(new Bounds(this.left, this.bottom, this.right, this.top));
  }

  addLocalBounds(bounds: Bounds): void {
    this.addBounds(bounds);
  }

  destroy(): void {}
}

interface ClipInstruction {
  renderPipeId: 'clip';
  /**
   * Null marks the end of the innermost clip.
   */
  clip: Clip | null;
  container: Container;
  canBundle: false;
}

type Box = readonly [left: number, top: number, right: number, bottom: number];

/** Keeps the stack of clips while a frame is drawn. */
export class ClipPipe {
  static readonly extension = { type: ['webgl-pipes'], name: 'clip' };
  private readonly stack: Box[] = [];

  constructor(private readonly renderer: WebGLRenderer) {}

  push(clip: Clip, container: Container, instructions: InstructionSet): void {
    this.add(clip, container, instructions);
  }

  pop(_clip: Clip, container: Container, instructions: InstructionSet): void {
    this.add(null, container, instructions);
  }

  execute({ clip, container }: ClipInstruction): void {
    // `boxOf` runs before the push, while the enclosing clip is still on top of the stack.
    if (clip) this.stack.push(this.boxOf(clip, container));
    else this.stack.pop();
    this.apply();
  }

  /** Begins a frame without a clip, also after one that ended in an exception. */
  reset(): void {
    this.stack.length = 0;
    this.apply();
  }

  destroy(): void {}

  private add(clip: Clip | null, container: Container, instructions: InstructionSet): void {
    // Closes the current batch, so that elements collected before the change aren't drawn under
    // the new scissor box.
    this.renderer.renderPipes.batch.break(instructions);
    instructions.add({ renderPipeId: 'clip', clip, container, canBundle: false } as ClipInstruction);
  }

  private apply(): void {
    const { gl } = this.renderer;
    const box = this.stack.at(-1);
    if (!box) {
      gl.disable(gl.SCISSOR_TEST);
      return;
    }
    const [left, top, right, bottom] = box;
    gl.enable(gl.SCISSOR_TEST);
    // WebGL counts y from the bottom: in a buffer 600 high, a box from 100 to 250 starts at 350.
    // Clips that don't overlap give a negative size, which WebGL rejects, so it becomes 0 and
    // nothing is drawn.
    gl.scissor(left, gl.drawingBufferHeight - bottom, Math.max(0, right - left), Math.max(0, bottom - top));
  }

  /** The clip rectangle in pixels from the top left, intersected with the enclosing clip. */
  private boxOf(clip: Clip, container: Container): Box {
    const { a, b, c, d, tx, ty } = container.groupTransform;
    const { resolution } = this.renderer;
    // All four corners are transformed, because the y flip or a rotation can make any of them the
    // outermost. A rotated clip becomes its upright bounding box.
    const xs = [a * clip.left + c * clip.bottom, a * clip.right + c * clip.top, a * clip.left + c * clip.top];
    const ys = [b * clip.left + d * clip.bottom, b * clip.right + d * clip.top, b * clip.left + d * clip.top];
    xs.push(a * clip.right + c * clip.bottom);
    ys.push(b * clip.right + d * clip.bottom);
    const pixel = (value: number, offset: number) => Math.round((value + offset) * resolution);
    const outer = this.stack.at(-1) ?? [
      0,
      0,
      this.renderer.gl.drawingBufferWidth,
      this.renderer.gl.drawingBufferHeight,
    ];
    return [
      Math.max(outer[0], pixel(Math.min(...xs), tx)),
      Math.max(outer[1], pixel(Math.min(...ys), ty)),
      Math.min(outer[2], pixel(Math.max(...xs), tx)),
      Math.min(outer[3], pixel(Math.max(...ys), ty)),
    ];
  }
}
