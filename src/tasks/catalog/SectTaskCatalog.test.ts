import { expect, test } from 'vitest';
import { getSectTaskPrototype, SECT_TASK_CATALOG } from './SectTaskCatalog';
import type { SectTaskPrototype } from './SectTaskPrototype';
import { validateSectTaskCatalog } from './validateSectTaskCatalog';

const listPlaceholders = ({ description }: SectTaskPrototype) =>
  [...new Set(description.match(/\{\w+\}/g))].sort();

test('every grade has its own description, with the placeholders of its lowest grade', () => {
  expect(new Set(SECT_TASK_CATALOG.map(({ description }) => description)).size).toBe(
    SECT_TASK_CATALOG.length,
  );
  for (const prototype of SECT_TASK_CATALOG) {
    const lowest = getSectTaskPrototype(prototype.id.replace(/[a-z]+$/, 'common'))!;
    expect(listPlaceholders(prototype), prototype.id).toEqual(listPlaceholders(lowest));
  }
});

test.each<[id: string, damage: Partial<SectTaskPrototype>, message: string]>([
  [
    'zhen_residency_common',
    { rewards: { lingShi: 672, prestige: 6 } },
    'zhen_residency_common的灵石必须低于同品武道镇守。',
  ],
  [
    'general_escort_refined',
    { rewards: { lingShi: 1, prestige: 4 } },
    'general:escort 的精品声望必须高于凡品。',
  ],
  [
    'zhen_residency_dao',
    { itemRequirement: { kind: 'pill', grade: 'dao', count: 1 } },
    'zhen_residency 必须是单人阵法技艺派遣',
  ],
  ['wu_guard_dao', { grade: 'common' }, '武道guard的六档任务不完整。'],
])('a damaged %s stops the load', (id, damage, message) => {
  const catalog = SECT_TASK_CATALOG.map(row => (row.id === id ? { ...row, ...damage } : row));
  expect(() => validateSectTaskCatalog(catalog)).toThrow(message);
});
