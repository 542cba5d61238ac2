// Not built yet: the world map; until then a sentence and the way back.
import type { GameNode } from '../engine';
import { PaintedGround } from '../shell/PaintedGround';
import { TransitionManager } from '../shell/TransitionManager';
import { button, text } from '../ui';

export function buildWorldMapPreview(scene: GameNode): void {
  scene.addComponent(PaintedGround);
  text(scene, '云海之外，天下舆图尚未展开。', { y: 120, size: 44, bold: true });
  button(scene, '返回', () => void TransitionManager.closeThenLoadScene('MainMenuScene'), {
    y: -60,
    kind: 'menu',
    width: 300,
  });
  TransitionManager.notifySceneReady('WorldMapPreview');
}
