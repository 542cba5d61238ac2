/*
 * Pins the blending arithmetic on a row of three cells, where the middle one has a neighbour on
 * either side.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { drawTestLand } from '../testing/world/testLand';
import { type MapTint, mapTint } from '../world/cells/MapTint';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { blendCellColor } from './CellFilter';

const RED = mapTint(200, 0, 0, 200);
const BLUE = mapTint(0, 0, 200, 100);

afterEach(() => {
  vi.restoreAllMocks();
});

it("takes three quarters of a cell's colour from itself and the rest from all its neighbours", () => {
  // A map this small lacks most herbs, which logs warnings.
  vi.spyOn(console, 'warn').mockReturnValue();
  const model = new WorldMapCellData(null, '');
  model.build(drawTestLand(['111']));
  const [, middle] = model.getCells();
  const blend = (...tints: (MapTint | null)[]) => {
    const mixed = blendCellColor(middle!, model, ({ index }) => tints[index] ?? null);
    return mixed && [mixed.color, Math.round(mixed.alpha * 255)];
  };
  // Red is 0.75 * 200 = 150, blue 0.25 * 200 = 50, and alpha 0.75 * 200 + 0.25 * 100 = 175.
  expect(blend(BLUE, RED, BLUE)).toEqual([(150 << 16) | 50, 175]);
  // The sum is still divided by both neighbours, so one without a colour halves blue to 25.
  expect(blend(BLUE, RED, null)).toEqual([(150 << 16) | 25, 163]);
  expect(blend(BLUE, null, BLUE)).toBeNull();
});
