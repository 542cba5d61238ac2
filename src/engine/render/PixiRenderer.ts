/*
 * Keeps a tree of `NodeView` objects in step with the game's nodes and draws it with PixiJS when
 * something has changed. Each frame `render` takes in the released and changed nodes, sharpens
 * what has come to rest, uploads the textures drawn on the way and then draws. A node's `mirror`
 * links it to its view, and a view holds one part for each drawn component, which supplies batch
 * elements or a PixiJS object of its own. The atlases and scales in `context` are shared by all
 * parts, so clearing an atlas is followed by repainting the parts that used it.
 */
import { Container, extensions, Graphics as PixiGraphics, WebGLRenderer } from 'pixi.js';
import type { PictureSource } from '../assets/Frame';
import { Drawn } from '../drawing/Drawn';
import { Graphics } from '../drawing/Graphics';
import { Label } from '../drawing/Label';
import type { Mask } from '../drawing/Mask';
import { Change, type Renderer } from '../drawing/Renderer';
import { Sprite } from '../drawing/Sprite';
import { Triangles } from '../drawing/Triangles';
import type { GameNode } from '../GameNode';
import { EditBox } from '../input/EditBox';
import { installAtlasUploader } from './AtlasPage';
import type { BatchElement } from './BatchElement';
import { Clip, ClipPipe } from './Clip';
import { NodePipe, NodeView } from './NodeView';
import { type DrawnPart, NO_ELEMENTS, NothingPart } from './parts/DrawnPart';
import { ShapePart } from './parts/ShapePart';
import { cutsPictures, SpritePart } from './parts/SpritePart';
import { EditBoxPart, LabelPart } from './parts/TextPart';
import { setTrianglesUnit, TrianglesPart } from './parts/TrianglesPart';
import { RenderContext } from './RenderContext';
import { rememberLimits } from './rememberLimits';
import { TrianglesPipe } from './TrianglesPipe';

/** Content whose scale has been stable for this long is redrawn at its exact size. */
const REST_MS = 140;
/** The time budget per frame for that redrawing; the rest continues in later frames. */
const SHARPENING_MS = 4;
const RADIANS_PER_DEGREE = Math.PI / 180;

export interface PixiRendererOptions {
  canvas: HTMLCanvasElement;
  /** A CSS colour behind everything. */
  background?: string;
  defaultFont?: string;
}

/** Renders the node tree with PixiJS, updating only what has changed since the last frame. */
export class PixiRenderer implements Renderer {
  /** Set by tools that fast-forward the game, to skip drawing. */
  static drawsNothing = false;
  /** Set for the frame before a screenshot, to sharpen everything without a time limit. */
  static sharpensAtOnce = false;

  private readonly library = new WebGLRenderer<HTMLCanvasElement>();
  private readonly stage = new Container();
  /** Converts between PixiJS coordinates (top left origin, y down) and the engine's (centre origin, y up). */
  private readonly world = new Container();
  private readonly context = new RenderContext();
  /**
   * Assigned in `init`, because the pipes exist only once the library is initialised.
   */
  private clips!: ClipPipe;
  /**
   * Stays set until a frame is really drawn, so changes made while drawing is skipped aren't lost.
   */
  private mustDraw = true;
  private scaleChangedAt = 0;

  /**
   * The library initialises asynchronously, so a renderer is usable only after `init` has
   * finished.
   */
  static async create(options: PixiRendererOptions): Promise<PixiRenderer> {
    const renderer = new PixiRenderer();
    await renderer.init(options);
    return renderer;
  }

  /** Takes the canvas size in CSS pixels, the device pixel ratio and the CSS pixels per design unit. */
  resize(width: number, height: number, pixelRatio: number, unitScale: number): void {
    this.library.resize(width, height, pixelRatio);
    this.world.position.set(width / 2, height / 2);
    // The negative y scale turns the engine's y axis up. At a unit scale of 0.5 and a height of
    // 600, a point 100 units above the centre lands at 300 - 50 = 250.
    this.world.scale.set(unitScale, -unitScale);
    this.context.pixelsPerPoint = pixelRatio;
    // Device pixels per design unit: a pixel ratio of 2 and a unit scale of 0.5 give 1.
    this.context.pixelScale = pixelRatio * unitScale;
    setTrianglesUnit(unitScale);
    this.noteScale();
    this.mustDraw = true;
  }

  render(root: GameNode, changed: readonly GameNode[], released: readonly object[]): void {
    this.context.forgetScales();
    // Released views are taken apart before the changed nodes are brought up to date.
    for (const view of released) this.release(view as NodeView);
    for (const node of changed) this.update(node);
    // A root without a view is new, so its whole tree is built and replaces whatever was shown
    // before.
    if (!root.mirror) {
      this.world.removeChildren();
      this.world.addChild(this.build(root));
      this.mustDraw = true;
    }
    if (changed.length > 0 || released.length > 0) this.mustDraw = true;
    this.sharpen();
    // Returning here leaves `mustDraw` set, so the pending picture is drawn once drawing is
    // possible again.
    if (!this.mustDraw || PixiRenderer.drawsNothing || this.library.context.isLost) return;
    this.mustDraw = false;
    // New glyphs, cuts and colours exist only in main memory until they are flushed, and the
    // elements drawn below already refer to them.
    this.context.glyphs.flush();
    this.context.cuts.flush();
    this.context.palette.flush();
    this.clips.reset();
    this.library.render(this.stage);
  }

  /** Call when a font has loaded: the cached glyphs are then out of date. */
  setDefaultFont(fonts: string): void {
    this.context.defaultFont = fonts;
    this.drawTextAgain();
  }

  dropPicture(picture: PictureSource): void {
    this.context.pictures.drop(picture);
  }

  private async init({ canvas, background = '#000', defaultFont }: PixiRendererOptions): Promise<void> {
    // The uploader and the pipes have to be registered before the library's `init`, which creates
    // its pipes from the registered extensions.
    installAtlasUploader();
    extensions.add(NodePipe, ClipPipe, TrianglesPipe);
    await this.library.init({
      canvas,
      backgroundColor: background,
      antialias: true,
      preferWebGLVersion: 2,
      powerPreference: 'high-performance',
      skipExtensionImports: true,
    });
    rememberLimits(this.library.gl);
    this.clips = (this.library.renderPipes as unknown as { clip: ClipPipe }).clip;
    this.context.defaultFont = defaultFont ?? this.context.defaultFont;
    this.stage.addChild(this.world);
    // PixiJS uploads everything again by itself, but only on the next render.
    canvas.addEventListener('webglcontextrestored', () => {
      this.mustDraw = true;
    });
  }

  // ---- the tree

  private build(node: GameNode): NodeView {
    const view = new NodeView();
    node.mirror = view;
    this.place(node, view);
    // A new view is visible and opaque by default, so only other values are written.
    if (!node.active) view.visible = false;
    if (node.opacity !== 255) view.alpha = node.opacity / 255;
    // Counts as resized, so that every part is painted whatever its revision.
    if (node.components.length > 0) this.paint(node, view, true);
    // Its own PixiJS objects were already added, in order, together with the children.
    if (view.own) return view;
    for (const child of node.children) {
      // An inactive child gets no view yet; `arrangeChildren` builds it when it next runs with the
      // child active.
      if (child.active) view.addChild((child.mirror as NodeView | null) ?? this.build(child));
    }
    return view;
  }

  private update(node: GameNode): void {
    const view = node.mirror as NodeView | null;
    // A node that was never shown has no view. Its changes can be ignored, because `build` reads
    // the current state.
    if (!view) return;
    const { changes } = node;
    if (changes & Change.Transform) this.place(node, view);
    if (changes & Change.Look) {
      // Hidden nodes are skipped by the sharpening pass, so showing one needs another pass.
      if (node.active && !view.visible) this.context.wantsRest = true;
      view.visible = node.active;
      view.alpha = node.opacity / 255;
    }
    if (changes & Change.Children) this.arrangeChildren(node, view);
    // A new size affects every part, while a drawing change repaints only those whose revision or
    // enabled state differs.
    if (changes & (Change.Size | Change.Drawing)) this.paint(node, view, (changes & Change.Size) !== 0);
    // The node may carry the mask itself or be a direct child of the masked node; either way the
    // pictures cut by a mask that isn't a rectangle depend on it.
    const mask = node.mask ?? node.parent?.mask;
    if (mask && mask.shape !== 'rect') this.repaintCuts(mask.node);
  }

  private place(node: GameNode, view: NodeView): void {
    const { scaleX, scaleY, angle } = node;
    // PixiJS allocates its scale and rotation objects on first access.
    if (scaleX !== view.scaleX || scaleY !== view.scaleY) {
      view.scaleX = scaleX;
      view.scaleY = scaleY;
      view.scale.set(scaleX, scaleY);
      // Any change of scale restarts the wait before sharpening.
      this.noteScale();
    }
    view.position.set(node.x, node.y);
    // Angles are in degrees, and positive ones turn counterclockwise on screen because y points
    // up. The second test lets a rotated view return to 0.
    if (angle !== 0 || view.rotation !== 0) view.rotation = angle * RADIANS_PER_DEGREE;
  }

  private arrangeChildren(node: GameNode, view: NodeView): void {
    // The node's own objects come first and are therefore drawn below its children.
    const wanted: Container[] = view.own ? [...view.own] : [];
    for (const child of node.children) {
      // A child that already has a view keeps its place even when inactive; `visible` hides it.
      if (child.mirror) wanted.push(child.mirror as NodeView);
      else if (child.active) wanted.push(this.build(child));
    }
    const shown = view.children;
    if (wanted.length === 0) {
      if (shown.length > 0) view.removeChildren();
      return;
    }
    const keep = new Set(wanted);
    // Runs backwards, because each removal shifts the indices after it.
    for (let i = shown.length - 1; i >= 0; i--) if (!keep.has(shown[i]!)) view.removeChildAt(i);
    // `addChild` appends, so the order may be wrong for now: with A and C shown and A, B, C
    // wanted, this gives A, C, B.
    for (const child of wanted) if (child.parent !== view) view.addChild(child);
    if (wanted.every((child, i) => shown[i] === child)) return;
    // Both lists hold the same children by now, so the order is corrected in place without
    // removing and adding them again. PixiJS doesn't notice such a write, hence the flag below.
    for (let i = 0; i < wanted.length; i++) shown[i] = wanted[i] as never;
    if (view.parentRenderGroup) view.parentRenderGroup.structureDidChange = true;
  }

  private release(view: NodeView): void {
    for (const part of view.parts) this.drop(part);
    // Dead subtrees are taken apart. V8 allocates some of their arrays in the old generation, and these would keep
    // whole subtrees alive through every minor collection, which then takes longer than a frame.
    view.parts = [];
    view.elements = NO_ELEMENTS;
    if (view.children.length > 0) view.removeChildren();
    view.stencil?.destroy();
  }

  // ---- what the nodes show

  private paint(node: GameNode, view: NodeView, resized: boolean): void {
    // `matchParts` replaces the array only when the set or order of parts changes, so comparing
    // identity is enough to detect that.
    const before = view.parts;
    this.matchParts(node, view);
    let sameShape = view.parts === before;
    for (const part of view.parts) {
      const { component } = part;
      if (!resized && part.revision === component.revision && part.wasEnabled === component.enabled) continue;
      if (!this.paintPart(part)) sameShape = false;
    }
    this.show(view, sameShape);
    // Also runs when the mask is gone but its clip or stencil is left, to remove it.
    if (node.mask || view.clip || view.stencil) this.clip(node, view);
  }

  /** One part for each drawn component, in their order. */
  private matchParts(node: GameNode, view: NodeView): void {
    const before = view.parts;
    let count = 0;
    let same = true;
    for (const component of node.components) {
      // `count` advances for each drawn component, and a component beyond the old parts compares
      // with undefined and so differs.
      if (component instanceof Drawn && before[count++]?.component !== component) same = false;
    }
    // The count catches components removed from the end: with A left of A and B, every comparison
    // succeeds but 1 is not 2.
    if (same && count === before.length) return;
    const parts: DrawnPart[] = [];
    for (const component of node.components) {
      if (!(component instanceof Drawn)) continue;
      // Known parts are reused, so a reordered component keeps what it has already drawn.
      const known = before.length > 0 && before.find(part => part.component === component);
      parts.push(known || this.partFor(component, view));
    }
    for (const part of before) if (!parts.includes(part)) this.drop(part);
    view.parts = parts;
    if (view.own) this.arrangeOwn(node, view);
  }

  private paintPart(part: DrawnPart): boolean {
    const { object } = part;
    // Noted before painting, so that a revision raised during `paint` still counts as a change
    // next time.
    part.revision = part.component.revision;
    part.wasEnabled = part.component.enabled;
    const sameShape = part.paint();
    // A part may create, replace or give up its PixiJS object while painting, and the view's
    // children then have to follow.
    if (part.object !== object) this.arrangeOwn(part.component.node, part.view);
    return sameShape;
  }

  private show(view: NodeView, sameShape: boolean): void {
    const { parts } = view;
    const elements: readonly BatchElement[] =
      parts.length === 1 ? parts[0]!.elements : parts.flatMap(part => part.elements);
    view.show(elements, sameShape);
  }

  /**
   * Every drawn component gets a part, if only a `NothingPart`, because `matchParts` compares
   * parts and components by position.
   */
  private partFor(component: Drawn, view: NodeView): DrawnPart {
    const { context } = this;
    if (component instanceof Sprite) return new SpritePart(component, view, context);
    if (component instanceof Label) return new LabelPart(component, view, context);
    if (component instanceof Graphics) return new ShapePart(component, view, context);
    if (component instanceof Triangles) return new TrianglesPart(component, view, context);
    if (component instanceof EditBox) return new EditBoxPart(component, view, context);
    return new NothingPart(component, view, context);
  }

  private drop(part: DrawnPart): void {
    // Otherwise `sharpen` and `repaint` would still find the part and paint it after its release.
    this.context.sized.delete(part);
    part.release();
    part.elements = NO_ELEMENTS;
  }

  /** Shapes and stencils are separate PixiJS objects, drawn below the children. */
  private arrangeOwn(node: GameNode, view: NodeView): void {
    let own: Container[] | null = null;
    for (const part of view.parts) if (part.object) (own ??= []).push(part.object);
    if (view.stencil) (own ??= []).push(view.stencil);
    // When the last own object has gone, the children still have to be arranged once, to take it
    // out of the view.
    if (!own && !view.own) return;
    view.own = own;
    this.arrangeChildren(node, view);
  }

  // ---- masks

  private clip(node: GameNode, view: NodeView): void {
    // There are three ways to mask. An upright rectangle uses the scissor test, a shape that
    // `cutsPictures` accepts is left to the sprites themselves, and anything else, including an
    // inverted rectangle, needs a stencil.
    const { mask } = node;
    const isOn = mask?.isValid === true && mask.enabled;
    const isBox = isOn && mask.shape === 'rect' && !mask.inverted;
    const needsStencil = isOn && !isBox && !cutsPictures(mask);
    if (isBox) {
      view.clip ??= new Clip();
      // The anchor is the node's origin: a width of 100 with an anchor of 0.5 runs from -50 to 50.
      view.clip.left = -node.width * node.anchorX;
      view.clip.right = view.clip.left + node.width;
      view.clip.bottom = -node.height * node.anchorY;
      view.clip.top = view.clip.bottom + node.height;
      view.addEffect(view.clip as never);
    } else if (view.clip) {
      view.removeEffect(view.clip as never);
      view.clip = null;
    }
    if (needsStencil) this.cutOut(node, view, mask);
    else if (view.stencil) {
      // The mask is detached before its graphics are destroyed, so the view never refers to a
      // destroyed object.
      view.mask = null;
      view.stencil.destroy();
      view.stencil = null;
      this.arrangeOwn(node, view);
    }
  }

  private cutOut(node: GameNode, view: NodeView, mask: Mask): void {
    const isNew = !view.stencil;
    view.stencil ??= new PixiGraphics();
    const { width, height } = node;
    const left = -width * node.anchorX;
    const bottom = -height * node.anchorY;
    const { context } = view.stencil;
    context.clear();
    // An ellipse takes its centre and half axes, the rectangles their lower left corner. The
    // corner radius is limited to half the shorter side: 30 on a box of 100 by 40 becomes 20.
    if (mask.shape === 'ellipse')
      context.ellipse(left + width / 2, bottom + height / 2, width / 2, height / 2);
    else if (mask.shape === 'rect') context.rect(left, bottom, width, height);
    else context.roundRect(left, bottom, width, height, Math.min(mask.radius, width / 2, height / 2));
    context.fill(0xffffff);
    // The stencil has to be in the tree to follow the node's transform; later calls only redraw
    // its shape.
    if (isNew) this.arrangeOwn(node, view);
    view.setMask({ mask: view.stencil, inverse: mask.inverted });
  }

  /** After a move inside a round mask, the cut pictures may be out of date or need a real mask. */
  private repaintCuts(around: GameNode): void {
    const view = around.mirror as NodeView | null;
    if (!view) return;
    // Decides first between stencil and cut pictures, since the sprites are painted to match.
    this.clip(around, view);
    for (const child of around.children) {
      const picture = child.mirror as NodeView | null;
      if (picture) this.repaintView(picture, part => part instanceof SpritePart);
    }
  }

  // ---- sharpness

  private drawTextAgain(): void {
    // The glyphs go first, so that the repainting below draws new ones instead of finding the old.
    this.context.glyphs.clear();
    this.repaint(part => part instanceof LabelPart || part instanceof EditBoxPart);
  }

  /**
   * Every change of scale passes through here, so during an animation the rest time keeps starting
   * anew.
   */
  private noteScale(): void {
    this.scaleChangedAt = performance.now();
    this.context.wantsRest = true;
    this.context.isAtRest = false;
  }

  /** Redraws text and cut portraits at the size they have settled at, and clears full atlases. */
  private sharpen(): void {
    const { context } = this;
    // Atlases are cleared here, after all updates and before the flush, so no frame is drawn with
    // elements that point into a cleared atlas.
    if (context.glyphs.isFull) this.drawTextAgain();
    if (context.cuts.isFull) {
      context.cuts.clear();
      this.repaint(part => part instanceof SpritePart);
    }
    if (context.palette.isFull) {
      context.palette.clear();
      this.repaint(part => part instanceof ShapePart);
    }
    if (!context.wantsRest || performance.now() - this.scaleChangedAt < REST_MS) return;
    // Raised only for the duration of this pass, so ordinary painting doesn't count as being at
    // rest.
    context.isAtRest = true;
    // When time runs out, `wantsRest` stays set and the next frame goes on with the parts that are
    // still stale.
    context.wantsRest = !this.sharpenWhatIsSeen();
    context.isAtRest = false;
  }

  /** False when there is more to do. */
  private sharpenWhatIsSeen(): boolean {
    const until = PixiRenderer.sharpensAtOnce ? Number.POSITIVE_INFINITY : performance.now() + SHARPENING_MS;
    for (const part of this.context.sized) {
      // Parts in hidden nodes are passed over and stay stale; `update` asks for another pass when
      // their node is shown.
      if (!part.component.node.activeInHierarchy || !part.isStale()) continue;
      // The time is checked between repaints, so one that has begun is finished even if it exceeds
      // the budget.
      if (performance.now() > until) return false;
      this.repaintView(part.view, other => other.isStale());
    }
    return true;
  }

  private repaint(which: (part: DrawnPart) => boolean): void {
    // Views are collected before any painting, so one with several matching parts is repainted
    // once. Hidden views are included, as their elements would otherwise keep using cleared
    // textures.
    const views = new Set<NodeView>();
    for (const part of this.context.sized) if (which(part)) views.add(part.view);
    for (const view of views) this.repaintView(view, which);
  }

  private repaintView(view: NodeView, which: (part: DrawnPart) => boolean): void {
    let sameShape = true;
    // Parts that aren't selected keep their elements, but `show` still gathers those of all parts.
    for (const part of view.parts) if (which(part) && !this.paintPart(part)) sameShape = false;
    this.show(view, sameShape);
    // These repaints don't come from the list of changed nodes, so the frame has to be requested
    // here.
    this.mustDraw = true;
  }
}
