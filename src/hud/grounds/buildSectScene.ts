import { Assets, GameNode } from '../../engine';
import { FontManager } from '../../ui/FontManager';
import { sectGrounds } from '../../ui/places/sectGrounds';
import { BUILDING_ENTRIES } from '../BuildingTable';
import { HUDRootBottomNav } from '../HUDRootBottomNav';
import type { PeakEntry } from '../PeakTable';
import { SectBaseMapController } from './SectBaseMapController';
import { SectGround } from './SectGround';

/** These peaks are entered from above. */
const STARTS_AT_TOP = new Set(['wu', 'qi', 'fu', 'zhen']);

/** The sect base and the five peaks: land that moves under the finger, and the hub over it. */
export async function buildSectScene(scene: GameNode, { id }: PeakEntry): Promise<void> {
  const { picture, buildings } = sectGrounds[id];
  const standing = BUILDING_ENTRIES.filter(building => building.id in buildings);
  await Promise.all([
    FontManager.ensureLoaded(),
    Assets.loadFrame(picture),
    ...standing.map(building => Assets.loadFrame(`textures/sect_base/buildings/${building.id}`)),
  ]);
  const map = scene.addChild(new GameNode('SceneMap'));
  map.addComponent(SectGround).build(id);
  map.addComponent(SectBaseMapController).startAtTop = STARTS_AT_TOP.has(id);
  HUDRootBottomNav.attach(scene);
}
