/*
 * Checks the registry that importing ItemCatalog fills from the game's own catalogs. The expected
 * positions, names and totals are therefore figures of the current content, and adding or
 * reordering items changes them.
 */
import { describe, expect, it } from 'vitest';
import { getItemDefinition, listItemDefinitions, registerItemDefinition } from './ItemCatalog';

describe('item registry', () => {
  it('lists raw materials, weapons, talismans, pills and plates in this order', () => {
    const items = listItemDefinitions();
    const runs: string[] = [];
    // Consecutive items of one kind collapse into a single entry, so `runs` shows where the kind
    // changes. Ore and herb appear twice because the raw materials switch between them.
    for (const { kind } of items) if (runs.at(-1) !== kind) runs.push(kind);
    expect(runs).toEqual(['ore', 'herb', 'ore', 'herb', 'equipment', 'talisman', 'pill', 'array_plate']);
    // The sections start at running totals: 60 raw materials, then 102 weapons up to 162, 156
    // talismans up to 318 and 78 pills up to 396. The 108 plates end at index 503.
    expect([0, 60, 162, 318, 396, 503].map(index => items[index].id)).toEqual([
      'iron_ore',
      'weapon_common_sword_offense',
      'talisman_common_empower_metal',
      'pill_juqi',
      'luanren_array_plate',
      'hongmeng_array_plate',
    ]);
    expect(items.find(item => item.kind === 'herb')?.id).toBe('hemostatic_grass');
  });

  it('knows picture and effect of each kind', () => {
    const view = (id: string) => {
      const item = getItemDefinition(id)!;
      return [item.name, item.iconPath, item.effect];
    };
    const icons = 'textures/world/resource_icons';
    expect(view('scarlet_copper_ore')).toEqual(['赤铜矿', `${icons}/ores/Cuprite Ore`, undefined]);
    expect(view('weapon_common_sword_offense')).toEqual([
      '青锋剑',
      `${icons}/weapons/weapon_sword`,
      '攻击+5%、攻速0.74',
    ]);
    expect(view('talisman_common_speed')).toEqual([
      '神行符',
      `${icons}/talismans/talisman_speed`,
      '成员速度+20%，持续1年',
    ]);
    expect(view('pill_juqi').slice(0, 2)).toEqual(['聚气丹', `${icons}/pills/pill_cultivation`]);
    // This pill is listed under `pill_combat`, whereas `pill_juqi` is unlisted and gets the
    // default icon.
    expect(view('pill_jiuyehuisheng')[1]).toBe(`${icons}/pills/pill_combat`);
    expect(view('luanren_array_plate')[1]).toBe('textures/formation/icons/array_plate/fixed_kill');
  });

  it('rejects duplicate ids and returns copies of its lists', () => {
    const ore = getItemDefinition('iron_ore')!;
    expect(() => registerItemDefinition({ ...ore, name: '假铁' })).toThrow(
      '[ItemCatalog] 重复物品 id：iron_ore',
    );
    // Truncating the returned array must leave the registry at its full length.
    listItemDefinitions().length = 0;
    expect(listItemDefinitions()).toHaveLength(504);
    expect(getItemDefinition('iron_ore')).toBe(ore);
    expect(getItemDefinition('juqi_danfang')).toBeNull();
    expect(getItemDefinition('')).toBeNull();
  });
});
