import { GameNode } from '../engine';
import { HUDRootBottomNav } from '../hud/HUDRootBottomNav';
import { WorldMapTilePreview } from './WorldMapTilePreview';

export function buildWorldMapPreview(scene: GameNode): void {
  scene.addChild(new GameNode('WorldMap')).addComponent(WorldMapTilePreview);
  HUDRootBottomNav.attach(scene);
}
