import { type GameNode, SceneDirector } from './engine';
import { PEAK_ENTRIES } from './hud/PeakTable';

type SceneModule = Record<string, (scene: GameNode) => void | Promise<void>>;

/** A file `MapScene.ts` exports `buildMapScene`; it is loaded when the scene is first opened. */
const sceneFiles = import.meta.glob<SceneModule>(['./shell/*/*Scene.ts', './worldmap/WorldMapPreview.ts']);

export const FIRST_SCENE = 'MainMenuScene';

export function registerScenes(): void {
  for (const [path, load] of Object.entries(sceneFiles)) {
    const name = path.slice(path.lastIndexOf('/') + 1, -'.ts'.length);
    SceneDirector.register(name, async scene => {
      const build = (await load())[`build${name}`];
      if (!build) throw new Error(`${path} exports no build${name}`);
      await build(scene);
    });
  }
  // The sect base and the peaks are one scene on six grounds.
  for (const peak of PEAK_ENTRIES) {
    SceneDirector.register(peak.scene, async scene => {
      const { buildSectScene } = await import('./hud/grounds/buildSectScene');
      await buildSectScene(scene, peak);
    });
  }
}
