/*
 * Assembles the world map scene. The map is created first because the filter panel and the quest
 * route both take it, and the route's target is worked out anew whenever it is asked for.
 */
import { GameNode } from '../engine';
import { HUDRootBottomNav } from '../hud/HUDRootBottomNav';
import { WorldMapFilterPanel } from './atlas/WorldMapFilterPanel';
import { getTerritoryGuideTarget } from './panels/guideTarget';
import { WorldMapTilePreview } from './WorldMapTilePreview';

export function buildWorldMapPreview(scene: GameNode): void {
  const map = scene.addChild(new GameNode('WorldMap')).addComponent(WorldMapTilePreview);
  WorldMapFilterPanel.attach(scene, map);
  const hub = HUDRootBottomNav.attach(scene);
  hub.questRoute.askMap = () => getTerritoryGuideTarget(map);
}
