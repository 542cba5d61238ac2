/*
 * Ties each peak to its scene and title in one table, from which scene names are also classified.
 */
import type { PeakId } from '../members/peaks';

export interface PeakEntry {
  readonly id: PeakId;
  readonly scene: string;
  readonly title: string;
}

/** The opening story, between the menu and the world. */
export const STORY_SCENE = 'StartSetupScene';
export const WORLD_SCENE = 'WorldMapPreview';
export const SECT_SCENE = 'SectBaseScene';

/** In the order of the drawer. */
export const PEAK_ENTRIES: readonly PeakEntry[] = [
  { id: 'main', scene: SECT_SCENE, title: '主峰' },
  { id: 'dan', scene: 'DanFengScene', title: '丹峰' },
  { id: 'wu', scene: 'WuFengScene', title: '武峰' },
  { id: 'qi', scene: 'QiFengScene', title: '器峰' },
  { id: 'fu', scene: 'FuFengScene', title: '符峰' },
  { id: 'zhen', scene: 'ZhenFengScene', title: '阵峰' },
];

/**
 * The sect base counts too, being the scene of the `main` entry; the world map and the opening
 * story are not in the table and give false.
 */
export function isSectOrPeakScene(sceneName: string): boolean {
  return PEAK_ENTRIES.some(({ scene }) => scene === sceneName);
}
