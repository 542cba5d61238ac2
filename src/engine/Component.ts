import { Change, noteChange } from './drawing/Renderer';
import type { GameNode } from './GameNode';
import { endComponent, Life, refreshComponent } from './Lifecycle';
import { startTimer } from './Timers';

let nodeInMaking: GameNode | null = null;

/** Creates a component whose `node` is already set in its field initializers. Used by GameNode.addComponent. */
export function makeComponent<T extends Component>(type: new () => T, node: GameNode): T {
  const before = nodeInMaking;
  nodeInMaking = node;
  try {
    return new type();
  } finally {
    nodeInMaking = before;
  }
}

/**
 * Gives a node its appearance or behaviour. `onLoad` runs when the node is first shown, enable and disable each time it
 * is shown or hidden, and start before the first update. An exception in a hook is logged and stops nothing else.
 */
export abstract class Component {
  readonly node: GameNode;
  /** Lifecycle state, managed by the engine (see Lifecycle.ts). */
  lifeFlags = 0;

  protected onLoad?(): void;
  protected onEnable?(): void;
  protected start?(): void;
  protected update?(deltaSeconds: number): void;
  protected lateUpdate?(deltaSeconds: number): void;
  protected onDisable?(): void;
  protected onDestroy?(): void;

  constructor() {
    if (!nodeInMaking) throw new Error('[Component] components are made by node.addComponent(Type)');
    this.node = nodeInMaking;
    nodeInMaking = null;
  }

  /** False once the component or its node is destroyed. Async callbacks check this first. */
  get isValid(): boolean {
    return !(this.lifeFlags & Life.Destroyed) && this.node.isValid;
  }

  get enabled(): boolean {
    return !(this.lifeFlags & Life.Disabled);
  }
  set enabled(enabled: boolean) {
    if (enabled === this.enabled || this.lifeFlags & Life.Destroyed) return;
    this.lifeFlags ^= Life.Disabled;
    noteChange(this.node, Change.Drawing);
    refreshComponent(this);
  }

  /** Whether it is enabled on a node that is shown. */
  get isRunning(): boolean {
    return (this.lifeFlags & Life.Running) !== 0;
  }

  /** Starts a timer that counts only while the component runs and ends with it. Returns a cancel function. */
  schedule(callback: () => void, seconds: number, repeat = true): () => void {
    return startTimer(callback, seconds, repeat, this);
  }

  scheduleOnce(callback: () => void, seconds = 0): () => void {
    return startTimer(callback, seconds, false, this);
  }

  destroy(): void {
    if (this.lifeFlags & Life.Destroyed) return;
    endComponent(this);
    this.node.forgetComponent(this);
  }
}
