import { reportError } from '../base/guard';
import { ListenerSet } from '../base/ListenerSet';
import { withDeadline } from '../base/withDeadline';
import { GameNode } from './GameNode';
import { View } from './View';

export type SceneBuilder = (scene: GameNode) => void | Promise<void>;

interface Stage {
  root: GameNode;
  scenes: GameNode;
  persistent: GameNode;
  overlay: GameNode;
}

const DEFAULT_TIMEOUT_SECONDS = 30;

const builders = new Map<string, SceneBuilder>();
const launched = new ListenerSet<string>('SceneDirector.onLaunched');
let stage: Stage | null = null;
let current: { name: string; node: GameNode } | null = null;
/** Identifies the latest load, so that the results of older ones can be discarded. */
let loadNumber = 0;

function getStage(): Stage {
  if (stage) return stage;
  const root = GameNode.makeRoot('Stage');
  const layer = (name: string) => root.addChild(new GameNode(name));
  stage = { root, scenes: layer('Scenes'), persistent: layer('Persistent'), overlay: layer('Overlay') };
  fitStage(stage);
  View.onResized(() => fitStage(getStage()));
  return stage;
}

function fitStage({ root, scenes, persistent, overlay }: Stage): void {
  for (const node of [root, scenes, persistent, overlay, ...scenes.children]) {
    node.setSize(View.visibleWidth, View.visibleHeight);
  }
}

/** Builds a scene while the current one keeps running. Returns false on failure or timeout. */
async function build(
  name: string,
  builder: SceneBuilder,
  scene: GameNode,
  seconds: number,
): Promise<boolean> {
  try {
    const built = builder(scene);
    if (!(built instanceof Promise)) return true;
    return await withDeadline(
      built.then(() => true),
      seconds * 1000,
      () => {
        reportError('SceneDirector', `scene ${name} was not ready after ${seconds} s`);
        return false;
      },
    );
  } catch (error) {
    reportError(`SceneDirector ${name}`, error);
    return false;
  }
}

/** Manages the named scenes and the persistent nodes above them. */
export const SceneDirector = {
  register(name: string, builder: SceneBuilder): void {
    builders.set(name, builder);
  },

  /**
   * Builds a scene and swaps it in; the current one stays until then. On failure, on timeout or when a newer load has
   * started, it destroys what it built and returns false.
   */
  async load(name: string, options: { timeoutSeconds?: number } = {}): Promise<boolean> {
    const builder = builders.get(name);
    if (!builder) {
      reportError('SceneDirector', `no scene is called ${name}`);
      return false;
    }
    const number = ++loadNumber;
    const { scenes } = getStage();
    const scene = new GameNode(name).setSize(View.visibleWidth, View.visibleHeight);
    const ready = await build(name, builder, scene, options.timeoutSeconds ?? DEFAULT_TIMEOUT_SECONDS);
    if (!ready || number !== loadNumber) {
      scene.destroy();
      return false;
    }
    current?.node.destroy();
    current = { name, node: scene };
    scene.setSize(View.visibleWidth, View.visibleHeight);
    scenes.addChild(scene);
    launched.notify(name);
    return true;
  },

  /** Empty before the first scene. */
  get sceneName(): string {
    return current?.name ?? '';
  },

  get scene(): GameNode | null {
    return current?.node ?? null;
  },

  /** The root of the whole tree, where rendering and hit testing start. */
  get root(): GameNode {
    return getStage().root;
  },

  /** Moves a node out of its scene so that it survives scene changes. */
  addPersistentRoot(node: GameNode): void {
    getStage().persistent.addChild(node);
  },

  get overlay(): GameNode {
    return getStage().overlay;
  },

  /** Called after a scene is in place and its components are loaded. */
  onLaunched(listener: (name: string) => void): () => void {
    return launched.add(listener);
  },

  /** Destroys the current scene and the persistent nodes. Used between tests. */
  clear(): void {
    loadNumber++;
    current?.node.destroy();
    current = null;
    const { persistent, overlay, scenes } = getStage();
    for (const layer of [scenes, persistent, overlay]) layer.destroyChildren();
  },
};
