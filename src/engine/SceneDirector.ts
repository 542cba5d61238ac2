import { callGuarded, reportError } from '../base/guard';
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
const launchListeners = new Set<(name: string) => void>();
let stage: Stage | null = null;
let current: { name: string; node: GameNode } | null = null;
/** Of the newest load: what comes from an older one is too late. */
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

/** Builds beside the running scene; false when it fails or takes too long. */
async function build(
  name: string,
  builder: SceneBuilder,
  scene: GameNode,
  seconds: number,
): Promise<boolean> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const deadline = new Promise<boolean>(resolve => {
    timer = setTimeout(() => {
      reportError('SceneDirector', `scene ${name} was not ready after ${seconds} s`);
      resolve(false);
    }, seconds * 1000);
  });
  try {
    const built = builder(scene);
    if (!(built instanceof Promise)) return true;
    return await Promise.race([built.then(() => true), deadline]);
  } catch (error) {
    reportError(`SceneDirector ${name}`, error);
    return false;
  } finally {
    clearTimeout(timer);
  }
}

/** Scenes by name, with what lies above them. */
export const SceneDirector = {
  register(name: string, builder: SceneBuilder): void {
    builders.set(name, builder);
  },

  /**
   * Builds a scene and puts it in the place of the running one, which stays until the new one is ready. False
   * when it fails, is out of time or another load was asked for meanwhile; what it built is then destroyed.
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
    for (const listener of [...launchListeners]) callGuarded('SceneDirector.onLaunched', listener, name);
    return true;
  },

  /** Empty before the first scene. */
  get sceneName(): string {
    return current?.name ?? '';
  },

  get scene(): GameNode | null {
    return current?.node ?? null;
  },

  /** Above everything else in the tree: what the renderer draws and input searches. */
  get root(): GameNode {
    return getStage().root;
  },

  /** Moves a node out of its scene: it stays when that goes. */
  addPersistentRoot(node: GameNode): void {
    getStage().persistent.addChild(node);
  },

  get overlay(): GameNode {
    return getStage().overlay;
  },

  /** Called after a scene is in place and its components are loaded. */
  onLaunched(listener: (name: string) => void): () => void {
    launchListeners.add(listener);
    return () => launchListeners.delete(listener);
  },

  /** Ends the running scene and everything above it, between tests. */
  clear(): void {
    loadNumber++;
    current?.node.destroy();
    current = null;
    const { persistent, overlay, scenes } = getStage();
    for (const layer of [scenes, persistent, overlay]) layer.destroyChildren();
  },
};
