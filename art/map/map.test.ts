/*
 * Checks the painted map against the world's cell data: terrain at cell centres, the fit of the
 * traced coasts, and equal pixels where separately painted areas overlap. The document and the
 * fields built from it are loaded once and shared by the tests.
 */
import { readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import type { MapPosition, WorldCellsDocument } from '../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { Land } from './Land';
import { MapPainter } from './MapPainter';
import { traceCoasts } from './traceCoasts';
import { createWorldFields, KINDS } from './WorldFields';

const document: WorldCellsDocument = JSON.parse(
  readFileSync(new URL('../../assets/world_map/cells/world_cells.json', import.meta.url), 'utf8'),
);
const fields = createWorldFields(document);

describe('the painted world map', () => {
  it('shows the terrain of every cell at its centre', () => {
    const world = new WorldMapCellData(null, '');
    world.build(document);
    // Collects every mismatch, so that a failure lists all wrong cells at once.
    const wrong = world.getCells().flatMap(cell => {
      const [x, y] = cell.center!;
      const land = new Land(fields, x, y, 1, 1);
      const isPaintedLand = land.shoreAt(x, y) > 0;
      const terrain = world.getTerrainCategory(cell);
      const isRight = cell.isWater
        ? !isPaintedLand
        : isPaintedLand && land.shareOf(KINDS.indexOf(terrain), x, y) > 0.4;
      return isRight ? [] : [`${cell.id} ${terrain}`];
    });
    expect(wrong).toEqual([]);
  });

  it('fits land cells to the painted shores, without gaps between cells', () => {
    const coasts = traceCoasts(document.cells, fields);
    const edges = document.cells.flatMap(({ index, isWater, polygon }) => {
      // `traceCoasts` returns only cells whose outline changed and puts the fan's centre first,
      // hence the slice and the fallback.
      const outline = coasts[index]?.slice(1) ?? polygon;
      return outline.map((to, i) => ({ from: outline.at(i - 1)!, to, isWater }));
    });
    // Neighbours walk a shared edge in opposite directions, so the reversed key finds the cell
    // across it, and a gap shows up as undefined.
    const byEnds = new Map(edges.map(edge => [`${edge.from} ${edge.to}`, edge]));
    const isOnRim = ([x, y]: MapPosition) => x % document.width! === 0 || y % document.height! === 0;
    const distances: number[] = [];
    for (const { from, to, isWater } of edges) {
      const beyond = byEnds.get(`${to} ${from}`);
      if (!isOnRim(from)) expect(beyond, `${from}`).toBeDefined();
      if (!isWater && beyond?.isWater) distances.push(new Land(fields, ...from, 1, 1).shoreAt(...from));
    }
    // Coast points aim for a small inset from the shore, but smoothing and fixed ends leave some
    // off it, so a few outliers are tolerated.
    const close = distances.filter(distance => distance > 0 && distance < 20);
    expect(close.length / distances.length).toBeGreaterThan(0.97);
  });

  it('has no seams between parts that are painted separately', () => {
    const painter = new MapPainter(fields);
    // Mountains, trees, a river and a coast lie across both edges; the outermost pixels serve as bleed only.
    const whole = painter.paint(13200, 5600, 300, 300).getImageData(141, 121, 158, 178).data;
    // Both crops begin at the same map pixel: 13200 + 141 = 13340 + 1 and 5600 + 121 = 5720 + 1.
    const part = painter.paint(13340, 5720, 160, 180).getImageData(1, 1, 158, 178).data;
    expect(Buffer.compare(Buffer.from(whole.buffer), Buffer.from(part.buffer))).toBe(0);
  });
});
