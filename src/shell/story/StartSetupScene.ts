import { GameNode } from '../../engine';
import { PaintedGround } from '../PaintedGround';
import { StartSetupController } from './StartSetupController';

const BACKGROUND_OPACITY = 175;

/** Between the launch menu and the world: the opening story. */
export function buildStartSetupScene(scene: GameNode): void {
  const background = scene.addChild(new GameNode('Background'));
  background.addComponent(PaintedGround);
  background.opacity = BACKGROUND_OPACITY;
  scene.addComponent(StartSetupController);
}
