/*
 * Paints a land of two neighbouring cells and reads packed colours back from the left cell's face
 * mesh. Each case goes through `paintPair`, which builds a new model, layout and node tree, so no
 * colours carry over from one case to the next.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { GameNode, packColor, Triangles } from '../../engine';
import { drawTestLand } from '../../testing/world/testLand';
import { mapTint } from '../../world/cells/MapTint';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { MapCamera } from '../camera/MapCamera';
import { DEFAULT_MAP_SETTINGS } from '../services/MapSettings';
import { CellBatchLayout } from './CellBatchLayout';
import { type CellPaint, CellPolygonBatches } from './CellPolygonBatches';

const RED = mapTint(200, 0, 0, 255);
const BLUE = mapTint(0, 0, 200, 255);
/**
 * Mesh colours are packed numbers, so the expected ones are packed too. `mixed` is halfway between
 * the two: 100 is the mean of 200 and 0 in both red and blue.
 */
const [red, mixed] = [RED, mapTint(100, 0, 100, 255)].map(({ color, alpha }) => packColor(color, alpha));

// Removes the spy on `console.warn`, which would otherwise stay silenced in later tests.
afterEach(() => {
  vi.restoreAllMocks();
});

/** Returns the left cell's colours at its centre and at a corner shared with the right cell. */
function paintPair(left: CellPaint | null, right: CellPaint | null): (number | undefined)[] {
  // A map this small lacks most herbs, which logs warnings.
  vi.spyOn(console, 'warn').mockReturnValue();
  const model = new WorldMapCellData(null, '');
  model.build(drawTestLand(['11']));
  const node = new GameNode('Sheet');
  const camera = new MapCamera(node, DEFAULT_MAP_SETTINGS);
  const batches = new CellPolygonBatches(node, 'Cell', new CellBatchLayout(model, camera), camera);
  batches.paint(({ index }: WorldCell) => (index === 0 ? left : right));
  // The faces are added to the node before the outlines, so the first `Triangles` found holds the
  // faces of batch 0. The left cell sorts first by x, so its vertices start at index 0.
  const [faces] = node.getComponentsInChildren(Triangles);
  return [faces!.colors[0], faces!.colors[2]];
}

it('lets colours run into soft cells only, and from bare ones too when they give a hint', () => {
  expect(paintPair({ fill: RED }, { fill: BLUE, isSoft: true })).toEqual([red, red]);
  expect(paintPair({ fill: RED, isSoft: true }, { fill: BLUE })).toEqual([red, mixed]);
  expect(paintPair({ fill: RED, isSoft: true }, { hint: BLUE })).toEqual([red, mixed]);
  // Without a fill, a cell's vertices are written as 0.
  expect(paintPair({ hint: RED, isSoft: true }, { hint: BLUE, isSoft: true })).toEqual([0, 0]);
  expect(paintPair({ fill: RED, isSoft: true }, null)[1]).not.toBe(red);
  // An unpainted cell stays at 0 even at the corner it shares with a filled one.
  expect(paintPair(null, { fill: BLUE })).toEqual([0, 0]);
});
