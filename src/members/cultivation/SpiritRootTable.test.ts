/*
 * Checks the root table against known rows, the two-number draw, and the reading of elements from
 * ids. The draw runs on scripted numbers instead of a seeded generator, so a case can aim at one
 * grade and one place within it.
 */
import { describe, expect, it } from 'vitest';
import {
  drawSpiritRoot,
  getSpiritRootById,
  getSpiritRootElements,
  isGongfaAttributeCompatibleWithSpiritRoot,
  listSpiritRootsByGrade,
  SPIRIT_ROOT_GRADE_WEIGHTS,
  SPIRIT_ROOTS,
} from './SpiritRootTable';

/**
 * Hands out the given values in turn and throws once they run out, so a draw that asks for a third
 * number fails the test.
 */
function sequence(...values: number[]): () => number {
  return () => {
    if (values.length === 0) throw new Error('one draw too many');
    return values.shift()!;
  };
}

describe('spirit roots', () => {
  it('are 43 in six grades, each trait in its column', () => {
    expect(SPIRIT_ROOTS).toHaveLength(43);
    const grades = ['mixed', 'pseudo', 'true', 'earth', 'heaven', 'variant', 'unknown'];
    expect(grades.map(grade => listSpiritRootsByGrade(grade).length)).toEqual([1, 5, 10, 10, 5, 12, 0]);
    expect(new Set(SPIRIT_ROOTS.map(root => root.id)).size).toBe(43);
    expect(getSpiritRootById('star')).toMatchObject({
      name: '星灵根',
      score: 80,
      cultivation: 72,
      offense: 73,
      formation: 92,
      eventAffinity: 96,
      risk: 42,
      tendency: ['卜算', '阵法', '天象', '远古传承'],
    });
    expect([getSpiritRootById('gold'), getSpiritRootById('')]).toEqual([null, null]);
  });

  it('are drawn by grade, then by place in the table, with exactly two numbers', () => {
    expect(SPIRIT_ROOT_GRADE_WEIGHTS.reduce((sum, [, weight]) => sum + weight, 0)).toBe(98);
    expect(drawSpiritRoot(sequence(0, 0.99)).id).toBe('five_element_mixed');
    // 30.5 of 98 is 0.5 past the first grade's weight of 30, so the draw lands in the second
    // grade, and the 0 picks its first row.
    expect(drawSpiritRoot(sequence(30.5 / 98, 0)).id).toBe('metal_wood_water_fire');
    expect(drawSpiritRoot(sequence(0.999999, 0.99)).id).toBe('shadow');
  });

  it('name their elements in their ids', () => {
    expect(getSpiritRootElements('five_element_mixed')).toEqual(['metal', 'wood', 'water', 'fire', 'earth']);
    expect(getSpiritRootElements('wood_metal')).toEqual(['wood', 'metal']);
    expect(getSpiritRootElements('unknown_root')).toEqual([]);
    expect(isGongfaAttributeCompatibleWithSpiritRoot('nobody', 'universal')).toBe(true);
    // No word of this id is an element, so the answer rests on the special case for it in the
    // table's code.
    expect(isGongfaAttributeCompatibleWithSpiritRoot('five_element_mixed', 'earth')).toBe(true);
    expect(isGongfaAttributeCompatibleWithSpiritRoot('thunder', 'fire')).toBe(false);
  });
});
