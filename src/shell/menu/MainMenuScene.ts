/*
 * Makes a scene the main menu by adding the controller, which builds the rest.
 */
import type { GameNode } from '../../engine';
import { MainMenuController } from './MainMenuController';

export function buildMainMenuScene(scene: GameNode): void {
  scene.addComponent(MainMenuController);
}
