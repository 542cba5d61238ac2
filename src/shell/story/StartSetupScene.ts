import { GameNode } from '../../engine';
import { PaintedGround } from '../PaintedGround';
import { StartSetupController } from './StartSetupController';

/** Between the launch menu and the world: the opening story. */
export function buildStartSetupScene(scene: GameNode): void {
  scene.addChild(new GameNode('Background')).addComponent(PaintedGround);
  // Fades the background, so that the text is readable and nothing behind the pictures draws the eye.
  scene.addComponent(StartSetupController).storyDimOpacity = 190;
}
