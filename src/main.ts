import { Engine } from './engine';
import { FIRST_SCENE, registerScenes } from './scenes';
import { FontManager } from './shell/FontManager';
import { installScreenAdapter } from './shell/ScreenAdapter';

async function main(): Promise<void> {
  const address = new URLSearchParams(location.search);
  registerScenes();
  installScreenAdapter();
  FontManager.init();
  let startScene = address.get('scene') ?? FIRST_SCENE;
  const debugDoor = import.meta.env.DEV || address.has('debug') ? await import('./shell/DebugDoor') : null;
  if (debugDoor && address.has('empty')) startScene = debugDoor.registerEmptyScene();
  await Engine.boot({ host: document.getElementById('game')!, startScene });
  // Only now: a tool that opens a scene during the boot would lose it to the first one.
  debugDoor?.installDebugDoor();
}

void main();
