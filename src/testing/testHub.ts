/*
 * Drives the game without a display so that tests can open scenes, look up nodes and tap them.
 * Call openHubTest first: it swaps the clock, stubs pictures and audio and boots the engine;
 * closeHubTest clears the scene and puts clock and mocks back. In between, play moves the shared
 * clock and the engine forward together. enterScene and tap end with it, so frames have already
 * run by the time they return.
 */
import { vi } from 'vitest';
import { createInitialGameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import { Assets, Engine, type GameNode, Input, Label, SceneDirector, Time } from '../engine';
import { buildSectScene } from '../hud/grounds/buildSectScene';
import { HUDRootBottomNav } from '../hud/HUDRootBottomNav';
import { PEAK_ENTRIES, SECT_SCENE } from '../hud/PeakTable';
import { GameAudioService } from '../shell/GameAudioService';
import { createTestSetup } from './createTestSetup';

const FRAME_SECONDS = 0.05;
/**
 * Milliseconds, unlike FRAME_SECONDS; the replaced clock reads it on each call.
 */
let now = 0;
let restoreTime = () => {};

/** A page without a screen and without pictures, whose time runs only in `play`. */
export function openHubTest(): void {
  now = 0;
  restoreTime = Time.replace({ now: () => now });
  vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
  vi.spyOn(GameAudioService, 'init').mockImplementation(() => {});
  vi.spyOn(console, 'info').mockImplementation(() => {});
  Engine.bootHeadless();
}

export function closeHubTest(): void {
  SceneDirector.clear();
  restoreTime();
  vi.restoreAllMocks();
}

/** Frames with the answers of promises between them: panels are fetched when they are opened. */
export async function play(seconds = 0.6): Promise<void> {
  // Rounding absorbs the inexact division: 0.6 seconds give 12 frames and move the clock by 600
  // ms. Anything under half a frame runs none.
  for (let frame = Math.round(seconds / FRAME_SECONDS); frame > 0; frame--) {
    now += FRAME_SECONDS * 1000;
    Engine.step(FRAME_SECONDS);
    await new Promise(resolve => setImmediate(resolve));
  }
}

/** Begins a game and enters one of its peaks. */
export async function enterSect(
  { pursuit = 'alchemy', sectLevel = 1 } = {},
  sceneName = SECT_SCENE,
): Promise<HUDRootBottomNav> {
  const save = createInitialGameSave(createTestSetup({ pursuit }), 'slot_1');
  save.sect.level = sectLevel;
  GameSaveService.replaceCurrentSave(save);
  return enterScene(sceneName);
}

export async function enterScene(sceneName: string): Promise<HUDRootBottomNav> {
  // Registers the scenes of all peaks, not just the requested one, so that a test can move on to
  // another peak.
  for (const peak of PEAK_ENTRIES) SceneDirector.register(peak.scene, scene => buildSectScene(scene, peak));
  await SceneDirector.load(sceneName);
  await play();
  return findNode('HUDRoot')!.getComponent(HUDRootBottomNav)!;
}

export function findNode(name: string, from: GameNode = SceneDirector.root): GameNode | null {
  if (from.name === name) return from;
  for (const child of from.children) {
    const found = findNode(name, child);
    if (found) return found;
  }
  return null;
}

export function textsIn(name: string): string[] {
  return findNode(name)!
    .getComponentsInChildren(Label)
    .map(label => label.text);
}

export async function tap(name: string): Promise<void> {
  Input.tap(findNode(name)!);
  await play();
}
