/*
 * Loads the world document that the game ships, builds it once for all tests, and runs each entry
 * of WORLD_CHECKS as a test of its own. A hash additionally pins the document's exact content.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest';
import { fnv1a32 } from '../../src/base/random';
import { Assets } from '../../src/engine/assets/Assets';
import type { WorldCellsDocument } from '../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { WORLD_CHECKS } from './worldProblems';

const FROZEN_WORLD = 4048183697;

describe('the world of the game', () => {
  const world = new WorldMapCellData(null, '');
  // Installed before beforeAll runs, so that warnings during loading and building are recorded
  // too.
  const warn = vi.spyOn(console, 'warn');
  let document: WorldCellsDocument;

  beforeAll(async () => {
    document = (await Assets.loadJson<WorldCellsDocument>('cells/world_cells', 'world_map'))!;
    world.build(document);
  });

  it('never changes, since saves name its cells', () => {
    expect(fnv1a32(JSON.stringify(document))).toBe(FROZEN_WORLD);
  });

  it('loads without a warning', () => {
    expect(warn).not.toHaveBeenCalled();
  });

  it.each(Object.keys(WORLD_CHECKS))('has sound %s', name => {
    expect(WORLD_CHECKS[name]!(world)).toEqual([]);
  });
});
