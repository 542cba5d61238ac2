/*
 * Paints mist over six cells in two rows and reads the thickness back at the cell centres, first
 * after a full paint and then after a partial one.
 */
import { expect, it, vi } from 'vitest';
import { GameNode } from '../../engine';
import { drawTestLand } from '../../testing/world/testLand';
import { getCellCenter } from '../../world/cells/cellGeometry';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { MapCamera } from '../camera/MapCamera';
import { DEFAULT_MAP_SETTINGS } from '../services/MapSettings';
import { MistSheet } from './MistSheet';

it('lies on every cell as thick as asked, and goes on like that beyond the edge of the world', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const model = new WorldMapCellData(null, '');
  model.build(drawTestLand(['1~1', '111']));
  const cells = model.getCells();
  const camera = new MapCamera(new GameNode('Map'), DEFAULT_MAP_SETTINGS);
  camera.width = model.mapWidth;
  camera.height = model.mapHeight;
  const mist = new MistSheet(new GameNode('Mist'), camera, cells);
  const thicknessOn = (cell: WorldCell) => mist.thicknessAt(...getCellCenter(cell)!);

  mist.paint(({ index }) => index / 8);
  expect(cells.map(thicknessOn)).toEqual([0, 0.125, 0.25, 0.375, 0.5, 0.625]);
  // The repainted area is rounded outward to whole samples and may reach into adjoining cells, but
  // the centres of cells 0 and 3 stay outside it.
  mist.paint(() => 1, [cells[2]!]);
  expect([0, 2, 3].map(index => thicknessOn(cells[index]!))).toEqual([0, 1, 0.375]);
  // The point clamps to the last column of the first row, a sample of cell 2, which was just
  // painted 1.
  expect(mist.thicknessAt(9000, -9000)).toBe(1);
});
