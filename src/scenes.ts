import { type SceneBuilder, SceneDirector } from './engine';
import { PEAK_ENTRIES, type PeakEntry, STORY_SCENE, WORLD_SCENE } from './hud/PeakTable';

interface SceneRow {
  readonly name: string;
  /** Fetches the scene's code when the scene is first opened. */
  readonly load: () => Promise<SceneBuilder>;
}

export const FIRST_SCENE = 'MainMenuScene';

/** The sect base and the five peaks share one builder and differ in their ground. */
const peakScene = (peak: PeakEntry): SceneRow => ({
  name: peak.scene,
  load: async () => {
    const { buildSectScene } = await import('./hud/grounds/buildSectScene');
    return scene => buildSectScene(scene, peak);
  },
});

const SCENE_ROWS: readonly SceneRow[] = [
  { name: FIRST_SCENE, load: () => import('./shell/menu/MainMenuScene').then(m => m.buildMainMenuScene) },
  {
    name: STORY_SCENE,
    load: () => import('./shell/story/StartSetupScene').then(m => m.buildStartSetupScene),
  },
  { name: WORLD_SCENE, load: () => import('./worldmap/WorldMapPreview').then(m => m.buildWorldMapPreview) },
  ...PEAK_ENTRIES.map(peakScene),
  { name: 'GalleryScene', load: () => import('./shell/debug/GalleryScene').then(m => m.buildGalleryScene) },
];

export function registerScenes(): void {
  for (const { name, load } of SCENE_ROWS) SceneDirector.register(name, async scene => (await load())(scene));
}
