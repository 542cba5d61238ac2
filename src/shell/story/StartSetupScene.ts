import { GameNode } from '../../engine';
import { PaintedGround } from '../PaintedGround';
import { StartSetupController } from './StartSetupController';

/** Between the launch menu and the world: the opening story. */
export function buildStartSetupScene(scene: GameNode): void {
  scene.addChild(new GameNode('Background')).addComponent(PaintedGround);
  // Words are read over it.
  scene.addComponent(StartSetupController).storyDimOpacity = 140;
}
