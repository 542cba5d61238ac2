import { callGuarded } from '../base/guard';
import { clamp } from '../base/rounding';
import { type Component, makeComponent } from './Component';
import type { Mask } from './drawing/Mask';
import { Change, noteChange, noteRelease } from './drawing/Renderer';
import type { BlockInput } from './input/BlockInput';
import { endComponent, loadComponent, refreshComponent } from './Lifecycle';
import { type NodeEventName, type NodeEvents, type NodeHandler, POINTER_EVENTS } from './NodeEvents';
import type { Point } from './Point';
import type { Rect } from './Rect';
import { Transform } from './Transform';

interface Listener {
  readonly handler: (event: never) => void;
  readonly capture: boolean;
}

const pointerEvents = new Set<NodeEventName>(POINTER_EVENTS);
const noComponents: Component[] = [];

/** A scene graph node: a transform with a name, children, components and events. */
export class GameNode extends Transform {
  name: string;
  /** What the renderer keeps for this node; see Renderer.ts. */
  mirror: object | null = null;
  /** Bits of `Change` since the last drawn frame. */
  changes = 0;
  /** Set by the component of that kind, so that input and sizing need not search the components. */
  mask: Mask | null = null;
  blocker: BlockInput | null = null;

  private parentNode: GameNode | null = null;
  private childNodes: GameNode[] = [];
  /** Copy-on-write flag: true once the children array has been handed out, so the next change copies it. */
  private childrenShared = false;
  private parts: Component[] = noComponents;
  private listeners: Map<NodeEventName, readonly Listener[]> | null = null;
  private pointerListenerCount = 0;
  private valid = true;
  private ending = false;
  private shown = true;
  private live = false;
  private isRoot = false;

  constructor(name = '') {
    super();
    this.name = name;
  }

  /** Creates a scene graph root, which is active without a parent. */
  static makeRoot(name: string): GameNode {
    const root = new GameNode(name);
    root.isRoot = true;
    root.live = true;
    return root;
  }

  // ---- state

  get isValid(): boolean {
    return this.valid;
  }

  get active(): boolean {
    return this.shown;
  }
  set active(active: boolean) {
    if (active === this.shown) return;
    this.shown = active;
    noteChange(this, Change.Look);
    if (active && !this.mirror && this.parentNode) noteChange(this.parentNode, Change.Children);
    this.refreshLive();
  }

  /** Whether the node and all its ancestors are active and attached to a root. */
  get activeInHierarchy(): boolean {
    return this.live;
  }

  // ---- tree

  get parent(): GameNode | null {
    return this.parentNode;
  }

  /** In draw order. The returned array is a snapshot, so loops may add, remove and destroy children. */
  get children(): readonly GameNode[] {
    this.childrenShared = true;
    return this.childNodes;
  }

  get siblingIndex(): number {
    return this.parentNode ? this.parentNode.childNodes.indexOf(this) : 0;
  }

  setSiblingIndex(index: number): void {
    const parent = this.parentNode;
    if (!parent) return;
    const siblings = parent.ownChildren();
    const from = siblings.indexOf(this);
    const to = clamp(index, 0, siblings.length - 1);
    if (from === to) return;
    siblings.splice(from, 1);
    siblings.splice(to, 0, this);
    noteChange(parent, Change.Children);
  }

  addChild<T extends GameNode>(child: T, index?: number): T {
    const node: GameNode = child;
    if (!this.valid || !node.valid) {
      throw new Error(`[GameNode] "${node.name}" cannot join "${this.name}": one of them is destroyed`);
    }
    if (this === node || this.isDescendantOf(node)) {
      throw new Error(`[GameNode] "${node.name}" cannot become its own descendant`);
    }
    node.leaveParent();
    const siblings = this.ownChildren();
    if (index === undefined || index >= siblings.length) siblings.push(node);
    else siblings.splice(Math.max(0, index), 0, node);
    node.parentNode = this;
    noteChange(this, Change.Children);
    node.refreshLive();
    return child;
  }

  /** Takes effect at once, also inside the node's own handlers. The node is still attached while its hooks run. */
  destroy(): void {
    if (this.ending || this.isRoot) return;
    this.ending = true;
    this.shown = false;
    this.refreshLive();
    this.end();
    this.leaveParent();
  }

  destroyChildren(): void {
    for (const child of this.children) child.destroy();
  }

  getChild(name: string): GameNode | null {
    for (const child of this.childNodes) if (child.name === name) return child;
    return null;
  }

  /** The node at a path of names below this one, such as "Canvas/BackgroundLayer". */
  find(path: string): GameNode | null {
    let node: GameNode | null = this;
    for (const name of path.split('/')) node = node?.getChild(name) ?? null;
    return node;
  }

  isDescendantOf(node: GameNode): boolean {
    for (let above = this.parentNode; above; above = above.parentNode) if (above === node) return true;
    return false;
  }

  // ---- components

  get components(): readonly Component[] {
    return this.parts;
  }

  addComponent<T extends Component>(type: new () => T): T {
    if (!this.valid) throw new Error(`[GameNode] "${this.name}" is destroyed and takes no ${type.name}`);
    const component = makeComponent(type, this);
    this.parts = [...this.parts, component];
    noteChange(this, Change.Drawing);
    loadComponent(component);
    refreshComponent(component);
    return component;
  }

  getComponent<T extends Component>(type: abstract new () => T): T | null {
    for (const component of this.parts) if (component instanceof type) return component;
    return null;
  }

  /** Searches this node and all its descendants, including hidden ones. */
  getComponentsInChildren<T extends Component>(type: abstract new () => T): T[] {
    const found: T[] = [];
    this.collectComponents(type, found);
    return found;
  }

  /** Internal: called by Component.destroy. */
  forgetComponent(component: Component): void {
    this.parts = this.parts.filter(other => other !== component);
    if (this.mask === component) this.mask = null;
    if (this.blocker === component) this.blocker = null;
    if (this.sizeSource === (component as unknown)) this.sizeSource = null;
    noteChange(this, Change.Drawing);
  }

  // ---- events

  /** Adds a listener; returns a function that removes it. */
  on<Name extends NodeEventName>(
    event: Name,
    handler: NodeHandler<Name>,
    options?: { capture?: boolean },
  ): () => void {
    const listener: Listener = { handler, capture: options?.capture === true };
    this.listeners ??= new Map();
    this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener]);
    if (pointerEvents.has(event)) this.pointerListenerCount++;
    return () => this.dropListener(event, listener);
  }

  /** Calls this node's listeners only, without propagation. Exceptions are caught per listener. */
  emit<Name extends NodeEventName>(event: Name, payload: NodeEvents[Name]): void {
    this.callListeners(event, payload, false);
    this.callListeners(event, payload, true);
  }

  /** Calls the listeners of one phase, stopping if one of them destroys the node. Used by Input. */
  callListeners<Name extends NodeEventName>(event: Name, payload: NodeEvents[Name], capture: boolean): void {
    const listeners = this.listeners?.get(event);
    if (!listeners) return;
    for (const listener of listeners) {
      if (!this.valid) return;
      if (listener.capture === capture)
        callGuarded(`${this.name}.${event}`, listener.handler as NodeHandler<Name>, payload);
    }
  }

  /** Whether the node is a hit target, so that presses don't fall through to nodes behind it. */
  get takesInput(): boolean {
    return this.pointerListenerCount > 0 || this.blocker?.isRunning === true;
  }

  // ---- geometry

  toWorld(x: number, y: number): Point {
    const point = { x, y };
    for (let node: GameNode | null = this; node; node = node.parentNode) node.toParent(point);
    return point;
  }

  toLocal(worldX: number, worldY: number): Point {
    const point = { x: worldX, y: worldY };
    this.fromWorld(point);
    return point;
  }

  /** The axis-aligned bounding box of the content size. */
  worldBounds(): Rect {
    const { width, height } = this;
    const left = -width * this.anchorX;
    const bottom = -height * this.anchorY;
    const corners = [
      this.toWorld(left, bottom),
      this.toWorld(left + width, bottom),
      this.toWorld(left, bottom + height),
      this.toWorld(left + width, bottom + height),
    ];
    const xs = corners.map(corner => corner.x);
    const ys = corners.map(corner => corner.y);
    const x = Math.min(...xs);
    const y = Math.min(...ys);
    return { x, y, width: Math.max(...xs) - x, height: Math.max(...ys) - y };
  }

  protected override noteChange(change: number): void {
    noteChange(this, change);
  }

  private fromWorld(point: Point): void {
    this.parentNode?.fromWorld(point);
    this.fromParent(point);
  }

  private ownChildren(): GameNode[] {
    if (this.childrenShared) {
      this.childNodes = this.childNodes.slice();
      this.childrenShared = false;
    }
    return this.childNodes;
  }

  private leaveParent(): void {
    const parent = this.parentNode;
    if (!parent) return;
    const siblings = parent.ownChildren();
    siblings.splice(siblings.indexOf(this), 1);
    this.parentNode = null;
    noteChange(parent, Change.Children);
  }

  private collectComponents<T extends Component>(type: abstract new () => T, found: T[]): void {
    for (const component of this.parts) if (component instanceof type) found.push(component);
    for (const child of this.childNodes) child.collectComponents(type, found);
  }

  private dropListener(event: NodeEventName, listener: Listener): void {
    const before = this.listeners?.get(event);
    if (!before) return;
    const after = before.filter(other => other !== listener);
    if (pointerEvents.has(event)) this.pointerListenerCount -= before.length - after.length;
    this.listeners?.set(event, after);
  }

  /** Activates or deactivates the subtree when `activeInHierarchy` has changed. */
  private refreshLive(): void {
    const live = this.shown && (this.parentNode?.live ?? this.isRoot);
    if (live === this.live) return;
    const touched: Component[] = [];
    this.spreadLive(live, touched);
    // All loads come before the first enable, so that components find each other ready.
    if (live) for (const component of touched) loadComponent(component);
    for (const component of touched) refreshComponent(component);
  }

  private spreadLive(live: boolean, touched: Component[]): void {
    this.live = live;
    for (const component of this.parts) touched.push(component);
    for (const child of this.childNodes) if (child.shown) child.spreadLive(live, touched);
  }

  /** Hooks called during destruction may destroy or reparent other parts of the subtree. */
  private end(): void {
    this.ending = true;
    for (const component of this.parts) endComponent(component);
    for (const child of this.children) if (!child.ending && child.parentNode === this) child.end();
    this.valid = false;
    // Lets minor garbage collections free the subtree: see `PixiRenderer.release`.
    this.childNodes = [];
    this.listeners = null;
    this.pointerListenerCount = 0;
    noteRelease(this);
  }
}
