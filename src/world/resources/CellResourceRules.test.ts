/*
 * Pins the cell rules to exact numbers for seed 1 and version 3, from the raw roll through the
 * preview to the composed herbs, and adds checks of place names and map tints. The expected values
 * depend on every salt and factor in the rules, so a changed constant shows up here.
 */
import { describe, expect, it } from 'vitest';
import { getAuraTint, getOwnerTint, getPopulationTint, getValueTint } from '../cells/MapTintScales';
import { createPlaceName } from '../cells/PlaceNameRules';
import type { WorldCell } from '../cells/WorldCell';
import { getDangerLevel } from '../terrain/DangerLevel';
import type { TerrainCategory } from '../terrain/TerrainCategory';
import {
  type CellGuarantees,
  composeResources,
  createCellRoll,
  listTerrainResources,
  previewCell,
} from './CellResourceRules';
import { WORLD_RESOURCES } from './WorldResourceTable';

const roll = createCellRoll(1, 3);
const noPromises: CellGuarantees = { herbs: [], ores: [], population: 0 };
const herb = (id: string) => WORLD_RESOURCES.herb.find(entry => entry.id === id)!;

/**
 * The cast is enough because `previewCell` reads just these three fields of the cell.
 */
function preview(index: number, terrain: TerrainCategory, promises = noPromises, population = 5) {
  return previewCell({ index, height: 30, population } as WorldCell, terrain, roll, promises);
}

/**
 * Salt and terrain are fixed, so the results vary with the abundance, the index and the promised
 * herbs.
 */
const compose = (abundance: number, index: number, promised = noPromises.herbs) =>
  composeResources(
    abundance,
    { index },
    listTerrainResources(WORLD_RESOURCES.herb, 'forest'),
    211,
    promised,
    roll,
  );

describe('cell values', () => {
  it('rolls the same numbers in every game', () => {
    // Exact values on purpose: another hash would give existing seeds different resources.
    expect(roll({ index: 0 }, 3101)).toBe(0.22896039066836238);
    expect(roll({ index: 10 }, 3101)).toBe(0.7386759591754526);
  });

  it('weighs people, aura and danger against each other', () => {
    // Population is 41.5 + 1.8 × 5 + 230 % 18 = 64.5, rounded to 65. Aura is 28 + 23 + 130 % 20 =
    // 61. Danger starts at 32 and loses 36 to the population, which leaves 0.
    expect(preview(10, 'plain')).toEqual({ population: 65, aura: 61, herb: 0, ore: 0, danger: '低' });
    expect(preview(10, 'water', noPromises, 30)).toMatchObject({ population: 0, ore: 0 });
    expect([12, 13, 88, 89].map(getDangerLevel)).toEqual(['低', '偏低', '凶地', '禁区']);
  });

  it('keeps the guaranteed values', () => {
    const herbs = [herb('hemostatic_grass'), herb('clear_heart_grass')];
    const promised = preview(10, 'plain', { herbs, ores: [], population: 80, danger: '中' });
    // The guaranteed population replaces a computed 59, and two promised herbs lift a rolled
    // abundance of 0 to 2.
    expect(promised).toMatchObject({ population: 80, herb: 2, danger: '中' });
    // Two herbs share an abundance of 2, so no unit is left to hand out.
    expect(compose(2, 12, herbs).map(({ abundance }) => abundance)).toEqual([1, 1]);
    // A guaranteed resource that doesn't suit the terrain is counted, but never listed.
    const names = compose(2, 12, [herb('desert_thorn_grass'), herb('lingzhi')]).map(({ name }) => name);
    expect(names).toHaveLength(2);
    expect(names).toContain('灵芝');
    expect(names).not.toContain('沙棘草');
  });

  it('shares the abundance out among what grows there', () => {
    expect(compose(3, 12).map(({ name, abundance }) => [name, abundance])).toEqual([
      ['山参', 2],
      ['止血草', 1],
    ]);
    // However many kinds are rolled, their amounts must add up to the requested abundance.
    for (let index = 0; index < 200; index++) {
      const total = compose(5, index).reduce((sum, { abundance }) => sum + abundance, 0);
      expect(total).toBe(5);
    }
    expect(compose(0, 12)).toEqual([]);
  });

  it('names places by their people, and empty ones by their land', () => {
    expect(createPlaceName(17, 'plain', 45)).toBe('云麓集');
    expect(createPlaceName(33, 'hill', 10)).toBe('云麓陵');
    expect(createPlaceName(33, 'water', 0)).toBe('玄渊渊');
  });

  it('colours the map by steps', () => {
    expect(getValueTint(100)).toEqual({ color: 0xd2645f, alpha: 130 / 255 });
    // 95 and 100 fall into the same step.
    expect(getValueTint(95)).toEqual(getValueTint(100));
    expect(getAuraTint(100).color).toBe(0x8c2c30);
    expect(getPopulationTint(19.5)).toEqual(getPopulationTint(20));
    expect(getOwnerTint('kunlun_shengdi')).toEqual({ color: 0xc9a227, alpha: 150 / 255 });
    expect(getOwnerTint('none')).toEqual(getOwnerTint(''));
  });
});
