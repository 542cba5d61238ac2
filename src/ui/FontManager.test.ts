/*
 * Checks that labels get the game's font however late it arrives, using a stubbed loader and fake
 * timers so that the retry delays take no real time. One test follows queued labels through a
 * failed cycle and a later success, the other a scene whose label was never handed in.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

const font = { family: 'game_kai' } as FontFace;

async function startGame() {
  // FontManager keeps its state in static fields, so each test needs a new copy of the module. The
  // engine is imported after the reset as well, so that the spy sits on the same Assets that
  // FontManager uses.
  vi.resetModules();
  const engine = await import('../engine');
  const { FontManager } = await import('./FontManager');
  const loadFont = vi.spyOn(engine.Assets, 'loadFont').mockResolvedValue(null);
  const addLabel = (parent = new engine.GameNode('free')) =>
    parent.addChild(new engine.GameNode('text')).addComponent(engine.Label);
  return { engine, FontManager, loadFont, addLabel };
}

beforeEach(() => {
  vi.useFakeTimers();
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('labels wait for the font through a whole cycle of failures', async () => {
  const { FontManager, loadFont, addLabel } = await startGame();
  const early = addLabel();
  const gone = addLabel();
  FontManager.apply(early);
  FontManager.apply(gone);
  // Destroyed while still queued, so it must end up without the font.
  gone.node.destroy();
  const cycle = FontManager.ensureLoaded();
  // Calls made during a cycle share its promise instead of starting a second load.
  expect(FontManager.ensureLoaded()).toBe(cycle);
  // The retries wait 250 and then 750 ms. At 999 ms two attempts have been made; the next
  // millisecond brings the third and last.
  await vi.advanceTimersByTimeAsync(250 + 749);
  expect(loadFont).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(1);
  expect(await cycle).toBeNull();
  // Two failures are followed by a retry and warn; the final one is logged as an error.
  expect([console.warn, console.error].map(log => vi.mocked(log).mock.calls.length)).toEqual([2, 1]);

  loadFont.mockResolvedValue(font);
  // Applying this label starts a new cycle, whose success also reaches the early label still in
  // the queue.
  const late = addLabel();
  FontManager.apply(late);
  expect(await FontManager.ensureLoaded()).toBe(font);
  expect([early.font, late.font, gone.font]).toEqual(['game_kai', 'game_kai', null]);
});

it('lays itself over labels that no one has handed in', async () => {
  const { engine, FontManager, loadFont, addLabel } = await startGame();
  loadFont.mockResolvedValue(font);
  FontManager.init();
  await FontManager.ensureLoaded();
  engine.SceneDirector.register('Plain', scene => {
    const hidden = scene.addChild(new engine.GameNode('hidden'));
    // The label sits under an inactive node, so the search through the scene has to include hidden
    // branches.
    hidden.active = false;
    addLabel(hidden);
  });
  await engine.SceneDirector.load('Plain');
  const labels = engine.SceneDirector.scene!.getComponentsInChildren(engine.Label);
  expect(labels.map(label => label.font)).toEqual(['game_kai']);
});
