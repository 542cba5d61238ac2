/*
 * Tests the tile loader against a real camera and scene tree, with only the fetching of frames
 * replaced. Each request is parked in a map until the test answers it, with a frame or with null
 * for a failure, so a test decides the order of arrival and can count what is in flight. Results
 * are read from the children of the root node: an active child is a tile on display, an inactive
 * one is cached. Time passes only through explicit engine steps, which drive the spread-out
 * freeing and the retry delay.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Assets, Engine, Frame, GameNode, SceneDirector, View } from '../engine';
import { MapCamera } from './camera/MapCamera';
import { DEFAULT_MAP_SETTINGS, type MapSettings } from './services/MapSettings';
import { WorldMapTileLoader } from './WorldMapTileLoader';

/**
 * 84 columns of 256 make exactly 21504, but 44 rows make 11264, so the last row reaches 92 pixels
 * past the map's height.
 */
const GRID = {
  folder: 'tiles',
  width: 21504,
  height: 11172,
  tileSize: 256,
  bleed: 2,
  columns: 84,
  rows: 44,
};
const source = { url: '', width: 260, height: 260, image: null, isValid: true };
const frame = (path: string) => new Frame(path, source, 0, 0, 260, 260);

let settings: MapSettings;
let root: GameNode;
let camera: MapCamera;
let loader: WorldMapTileLoader;
/** Pending requests by tile name. */
let asked: Map<string, (answer: Frame | null) => void>;

const shown = () => root.children.filter(({ active }) => active).map(({ name }) => name);
/**
 * An immediate runs after the pending promise callbacks, so by then the loader has handled the
 * answer and sent its next request.
 */
const settle = () => new Promise(resolve => setImmediate(resolve));
async function answer(...names: string[]): Promise<void> {
  for (const name of names) {
    asked.get(name)!(frame(name));
    asked.delete(name);
    await settle();
  }
}
async function answerAll(): Promise<void> {
  // The names are copied for each round. Requests that come in during a round are answered in the
  // next one.
  while (asked.size > 0) await answer(...asked.keys());
}

beforeEach(() => {
  View.setWindowSize(1080, 2400);
  root = SceneDirector.overlay.addChild(new GameNode('Map'));
  // A fresh copy for each test. The loader keeps this same object, so a test can still change a
  // limit after the loader is built.
  settings = { ...DEFAULT_MAP_SETTINGS };
  camera = new MapCamera(root, settings);
  camera.width = GRID.width;
  camera.height = GRID.height;
  asked = new Map();
  vi.spyOn(Assets, 'loadFrame').mockImplementation(
    path => new Promise(resolve => asked.set(path.slice(path.lastIndexOf('/') + 1), resolve)),
  );
  loader = new WorldMapTileLoader(root, camera, settings, GRID);
  camera.lookAt(128, 128, 2);
});
afterEach(() => {
  SceneDirector.clear();
  vi.restoreAllMocks();
});

it('fetches what is in view, three at a time and the middle first, and lays the tiles edge to edge', async () => {
  // At a scale of 0.85 the window spans about 1271 by 2824 map pixels, which touches columns 60 to
  // 64 and rows 3 to 14: 5 × 12 = 60 tiles.
  camera.lookAt(15998, 2205, 0.85);
  loader.refresh(true);
  // The middle of the range is column 62, row 8.5. Rows 8 and 9 are both 0.5 away; several tiles
  // follow at 1.5, and among equals the sort keeps the row order, so row 7 is next.
  expect([...asked.keys()]).toEqual(['tile_62_8', 'tile_62_9', 'tile_62_7']);
  await answerAll();
  expect(shown()).toHaveLength(60);
  const tile = root.getChild('tile_60_3')!;
  expect([tile.width, tile.x, tile.y]).toEqual([260, 60.5 * 256 - 10752, 5586 - 3.5 * 256]);
});

it('keeps what went out of view for later, the last used longest', async () => {
  // The limit counts inactive tiles only, so all 60 can still be on display at once.
  settings.maxCachedTiles = 5;
  camera.lookAt(15998, 2205, 0.85);
  loader.refresh(true);
  await answerAll();
  const first = shown();
  loader.refresh(false);
  expect(shown()).toEqual([]);
  // The others are freed a few in each frame.
  expect(root.children.length).toBeGreaterThan(5);
  // 55 tiles are in excess and at most 8 go at a time: one batch at once and six more in later
  // frames, so ten steps are enough.
  for (let frame = 0; frame < 10; frame++) Engine.step(0.02);
  expect(root.children).toHaveLength(5);
  loader.refresh(true);
  expect(shown()).toHaveLength(5);
  expect(asked.size).toBe(3);
  await answerAll();
  expect(shown().sort()).toEqual(first.sort());
});

it('drops what left the view before its turn', async () => {
  loader.refresh(true);
  camera.lookAt(20_000, 10_000, 2);
  loader.refresh(true);
  // Requests already sent are not withdrawn. Their tiles arrive inactive, and each answer frees a
  // slot for a tile of the new view.
  const late = [...asked.keys()];
  await answer(...late);
  expect(shown()).toEqual([]);
  expect([...asked.keys()].every(name => Number(name.split('_')[1]) > 70)).toBe(true);
});

it('fetches the surroundings of a point before everything else', async () => {
  const progress: number[] = [];
  const done = loader.preloadAroundMapPoint(0, 0, 1, share => progress.push(share));
  await answerAll();
  await done;
  // Around the corner tile a radius of 1 is cut off at the map's edge, leaving 2 × 2 tiles instead
  // of 9, hence steps of a quarter.
  expect(progress).toEqual([0.25, 0.5, 0.75, 1]);

  const ends: string[] = [];
  void loader.preloadAroundMapPoint(5000, 5000, 0).then(() => ends.push('first'));
  // Both calls want the same single tile. They share one request, and their promises resolve in
  // the order of the calls.
  void loader.preloadAroundMapPoint(5000, 5000, 0).then(() => ends.push('second'));
  await settle();
  expect(ends).toEqual([]);
  await answerAll();
  expect(ends).toEqual(['first', 'second']);

  const again = loader.preloadAroundMapPoint(0, 0, 1);
  expect(asked.size).toBe(0);
  await again;
  const released = loader.preloadAroundMapPoint(9000, 9000);
  // Releasing ends the waiting preloads although none of their requests was answered; otherwise
  // the await below would hang.
  loader.releaseAll();
  await released;
});

it('closes a hole by itself when the network is back', async () => {
  // With one load at a time there is exactly one name to pick as the hole.
  settings.maxConcurrentTileLoads = 1;
  loader.refresh(true);
  const [hole] = asked.keys();
  asked.get(hole!)!(null);
  asked.delete(hole!);
  await settle();
  await answerAll();
  expect(shown()).not.toContain(hole);
  // The first retry is due after 2 seconds: 1.9 is too early, and 0.2 more brings the total to
  // 2.1.
  Engine.step(1.9);
  expect(asked.size).toBe(0);
  Engine.step(0.2);
  await answerAll();
  expect(shown()).toContain(hole);
});
