import { callGuarded } from '../../base/guard';
import type { GameNode } from '../GameNode';
import type { PointerEventName } from '../NodeEvents';
import type { Point } from '../Point';
import { Time } from '../Time';

type StreamEventName = 'pressStart' | 'pressMove' | 'pressEnd' | 'wheel' | 'keyDown';
type StreamListener = (event: PointerInput) => void;

/** One event of the pointer stream. Positions are in the world: design units, the window's middle is 0, 0. */
export interface PointerInput {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  readonly startX: number;
  readonly startY: number;
  /** Movement since the previous event. */
  readonly deltaX: number;
  readonly deltaY: number;
  /** The node that took the press. In the global stream it is the root when nothing was hit. */
  readonly target: GameNode;
  readonly currentTarget: GameNode;
  /** Milliseconds of Time.now(). */
  readonly time: number;
  /** Up is positive. */
  readonly wheelDelta: number;
  /** The key's name as browsers write it, for keyDown only. */
  readonly key: string;
  /** From the target to the root. */
  readonly path: readonly GameNode[];
  /** True when the target has taken this press over; capture listeners of its ancestors should ignore it. */
  readonly taken: boolean;
  /** Stops propagation. */
  stop(): void;
}

class InputEvent implements PointerInput {
  currentTarget: GameNode;
  stopped = false;
  deltaX = 0;
  deltaY = 0;
  wheelDelta = 0;
  key = '';
  taken = false;
  readonly time = Time.now();

  constructor(
    readonly id: number,
    readonly x: number,
    readonly y: number,
    readonly startX: number,
    readonly startY: number,
    readonly path: readonly GameNode[],
  ) {
    this.currentTarget = path[0]!;
  }

  get target(): GameNode {
    return this.path[0]!;
  }

  stop(): void {
    this.stopped = true;
  }
}

/** A finger or the left mouse button while it is down. */
interface Press {
  readonly id: number;
  readonly startX: number;
  readonly startY: number;
  x: number;
  y: number;
  /** From the node that took the press to the root; emptied when nothing was hit. */
  path: readonly GameNode[];
  taken: boolean;
}

const presses = new Map<number, Press>();
/** The nodes registered with `addControl`. */
const controls = new WeakSet<GameNode>();
const stream = new Map<StreamEventName, Set<StreamListener>>();
const scratch: Point = { x: 0, y: 0 };
let root: GameNode | null = null;

/**
 * Finds the topmost node that takes input under a point in the parent's space. Nodes in front of it that reach the
 * point only with their enlarged tap area are added to `nearMisses`.
 */
function nodeUnder(
  node: GameNode,
  parentX: number,
  parentY: number,
  nearMisses: GameNode[],
): GameNode | null {
  if (!node.activeInHierarchy) return null;
  scratch.x = parentX;
  scratch.y = parentY;
  if (!node.fromParent(scratch)) return null;
  const { x, y } = scratch;
  if (node.mask?.isRunning && !node.mask.lets(x, y)) return null;
  const { children } = node;
  for (let i = children.length - 1; i >= 0; i--) {
    const hit = nodeUnder(children[i]!, x, y, nearMisses);
    if (hit) return hit;
  }
  if (!node.takesInput) return null;
  if (node.contains(x, y)) return node;
  if (node.tapAreaContains(x, y)) nearMisses.push(node);
  return null;
}

/** In world coordinates. */
export function centerOf(node: GameNode): Point {
  return node.toWorld(node.width * (0.5 - node.anchorX), node.height * (0.5 - node.anchorY));
}

/** An enlarged tap area wins over the control's background, but never over a neighbouring control hit directly. */
function pickTarget(top: GameNode, x: number, y: number): GameNode | null {
  const nearMisses: GameNode[] = [];
  const hit = nodeUnder(top, x, y, nearMisses);
  let target = hit;
  let nearest = Infinity;
  for (const node of nearMisses) {
    const centre = centerOf(node);
    if (hit) {
      const onHit = hit.toLocal(centre.x, centre.y);
      if (controls.has(hit) && !hit.contains(onHit.x, onHit.y)) continue;
    }
    const distance = Math.hypot(centre.x - x, centre.y - y);
    if (distance < nearest) [target, nearest] = [node, distance];
  }
  return target;
}

function pathOf(node: GameNode | null): GameNode[] {
  const path: GameNode[] = [];
  for (let above = node; above; above = above.parent) path.push(above);
  return path;
}

/** Whether the point lies on the node and is not clipped by an ancestor's mask. */
function isOver(node: GameNode, worldX: number, worldY: number): boolean {
  const own = node.toLocal(worldX, worldY);
  if (!node.tapAreaContains(own.x, own.y)) return false;
  for (let above: GameNode | null = node; above; above = above.parent) {
    if (!above.mask?.isRunning) continue;
    const { x, y } = above.toLocal(worldX, worldY);
    if (!above.mask.lets(x, y)) return false;
  }
  return true;
}

/**
 * Dispatches through the capture, target and bubble phases until a listener stops the event. A press that was taken
 * over doesn't bubble.
 */
function walk(event: InputEvent, name: PointerEventName): void {
  const { path } = event;
  for (let i = path.length - 1; i >= 0; i--) {
    event.currentTarget = path[i]!;
    path[i]!.callListeners(name, event, true);
    if (event.stopped) return;
  }
  for (const node of path) {
    event.currentTarget = node;
    // Read this first: a popup that closes itself in its own handler has no blocker afterwards.
    const blocks = node.blocker?.isRunning === true;
    node.callListeners(name, event, false);
    if (event.stopped || blocks || event.taken) return;
  }
}

function notifyStream(name: StreamEventName, event: InputEvent): void {
  const listeners = stream.get(name);
  if (!listeners || !root) return;
  for (const listener of [...listeners]) callGuarded(`Input.${name}`, listener, event);
}

function eventOf(press: Press, path = press.path): InputEvent {
  const shownPath = path.length > 0 || !root ? path : [root];
  const event = new InputEvent(press.id, press.x, press.y, press.startX, press.startY, shownPath);
  event.taken = press.taken;
  return event;
}

/**
 * The remaining path of a press whose node was destroyed or hidden, for instance by a list rebuild. The ancestors still
 * receive moves, and receive the release as a cancel.
 */
function survivors(press: Press): readonly GameNode[] {
  const first = press.path.findIndex(node => node.isValid && node.activeInHierarchy);
  return first < 0 ? [] : press.path.slice(first);
}

function endPress(press: Press, name: 'pressEnd' | 'pressCancel'): void {
  presses.delete(press.id);
  const path = survivors(press);
  const target = path[0];
  const event = eventOf(press, path);
  notifyStream('pressEnd', event);
  // A button hidden under the finger must not look pressed when it comes back.
  const lost = press.path.slice(0, press.path.length - path.length);
  if (lost.length > 0) walk(eventOf(press, lost), 'pressCancel');
  if (!target) return;
  const ends = name === 'pressEnd' && target === press.path[0] && isOver(target, press.x, press.y);
  walk(event, ends ? 'pressEnd' : 'pressCancel');
}

/** A single stream of presses from any device, fed by the page or by tests. */
export const Input = {
  /** Sets the root for hit testing. Called by the engine. */
  setRoot(node: GameNode): void {
    root = node;
  },

  press(x: number, y: number, id = 0): void {
    const lost = presses.get(id);
    if (lost) endPress(lost, 'pressCancel');
    const press: Press = { id, startX: x, startY: y, x, y, path: pathOf(Input.nodeAt(x, y)), taken: false };
    presses.set(id, press);
    const event = eventOf(press);
    notifyStream('pressStart', event);
    if (press.path.length > 0) walk(event, 'pressStart');
  },

  move(x: number, y: number, id = 0): void {
    const press = presses.get(id);
    if (!press || (x === press.x && y === press.y)) return;
    const deltaX = x - press.x;
    const deltaY = y - press.y;
    press.x = x;
    press.y = y;
    const event = eventOf(press, survivors(press));
    event.deltaX = deltaX;
    event.deltaY = deltaY;
    notifyStream('pressMove', event);
    if (press.path.length > 0) walk(event, 'pressMove');
  },

  /** Sends `pressEnd` if released over the pressed node, otherwise `pressCancel`. */
  release(x: number, y: number, id = 0): void {
    Input.move(x, y, id);
    const press = presses.get(id);
    if (press) endPress(press, 'pressEnd');
  },

  /** Handles interruptions such as a phone call or lost focus. Without an id, cancels every press. */
  cancel(id?: number): void {
    for (const press of [...presses.values()]) {
      if (id === undefined || press.id === id) endPress(press, 'pressCancel');
    }
  },

  wheel(x: number, y: number, delta: number): void {
    const path = pathOf(Input.nodeAt(x, y));
    const event = eventOf({ id: -1, startX: x, startY: y, x, y, path, taken: false });
    event.wheelDelta = delta;
    notifyStream('wheel', event);
    if (path.length > 0) walk(event, 'wheel');
  },

  keyDown(key: string): void {
    const event = eventOf({ id: -1, startX: 0, startY: 0, x: 0, y: 0, path: [], taken: false });
    event.key = key;
    notifyStream('keyDown', event);
  },

  nodeAt(x: number, y: number): GameNode | null {
    return root && pickTarget(root, x, y);
  },

  /** Shows the pointer cursor while the mouse is over the node or its descendants. */
  addControl(node: GameNode): void {
    controls.add(node);
  },

  isControlAt(x: number, y: number): boolean {
    for (let node = Input.nodeAt(x, y); node; node = node.parent) {
      if (controls.has(node)) return true;
      if (node.blocker?.isRunning) return false;
    }
    return false;
  },

  /**
   * Adds a global listener, called before any node's listeners regardless of the target. `event.target` is the node
   * that was hit.
   */
  on(event: StreamEventName, listener: StreamListener): () => void {
    const listeners = stream.get(event) ?? new Set();
    stream.set(event, listeners);
    listeners.add(listener);
    return () => listeners.delete(listener);
  },

  /** The positions of the active presses on this node or its descendants. */
  pressesOn(node: GameNode): { id: number; x: number; y: number }[] {
    return [...presses.values()]
      .filter(press => press.path.includes(node))
      .map(({ id, x, y }) => ({ id, x, y }));
  },

  /**
   * Hands an active press to a node on its path, as when a scroll view or slider starts a drag. All other nodes receive
   * a cancel; only the ancestors' capture listeners keep receiving events.
   */
  takeOver(id: number, node: GameNode): void {
    const press = presses.get(id);
    const index = press?.path.indexOf(node) ?? -1;
    if (!press || press.taken || index < 0) return;
    const below = press.path.slice(0, index);
    press.path = press.path.slice(index);
    if (below.length > 0) walk(eventOf(press, below), 'pressCancel');
    const event = eventOf(press);
    for (const above of press.path.slice(1)) {
      event.currentTarget = above;
      above.callListeners('pressCancel', event, false);
    }
    press.taken = true;
  },

  /** Simulates a tap on the node's centre, for tests and tools. Returns false if another node took it. */
  tap(node: GameNode): boolean {
    const { x, y } = centerOf(node);
    const hit = Input.nodeAt(x, y);
    Input.press(x, y);
    Input.release(x, y);
    return hit !== null && (hit === node || hit.isDescendantOf(node) || node.isDescendantOf(hit));
  },
};
