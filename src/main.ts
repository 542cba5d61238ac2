import { Engine } from './engine';
import { FIRST_SCENE, registerScenes } from './scenes';
import { FontManager } from './ui/FontManager';
import { installScreenAdapter } from './ui/ScreenAdapter';

async function main(): Promise<void> {
  const address = new URLSearchParams(location.search);
  registerScenes();
  installScreenAdapter();
  FontManager.init();
  let startScene = address.get('scene') ?? FIRST_SCENE;
  const debugApi =
    import.meta.env.DEV || address.has('debug') ? await import('./shell/debug/DebugApi') : null;
  if (debugApi && address.has('empty')) startScene = debugApi.registerEmptyScene();
  await Engine.boot({ host: document.getElementById('game')!, startScene });
  // Installed after the boot, or the start scene would replace a scene that a tool has opened.
  debugApi?.installDebugApi();
}

void main();
