import type { GameNode } from '../../engine';
import { MainMenuController } from './MainMenuController';

/** The first thing anybody sees of the game. */
export function buildMainMenuScene(scene: GameNode): void {
  scene.addComponent(MainMenuController);
}
