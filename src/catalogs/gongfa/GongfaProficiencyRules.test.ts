/*
 * Checks when work may raise a skill, and how a stored snapshot is read back into the same flag.
 */
import { expect, it } from 'vitest';
import {
  createGongfaProficiencySnapshot,
  normalizeGongfaProficiencySnapshot,
} from './GongfaProficiencyRules';

// Each refusal has its own cause, such as a root that does not suit the technique, an unknown id
// or no technique; wudao is refused because it is not among the four production skills.
it.each([
  ['wood_fire', 'gongfa_jing_lihuo_danxin', 'dandao', true],
  ['wood_fire', 'gongfa_jing_lihuo_danxin', 'lianqi', false],
  ['water', 'gongfa_jing_lihuo_danxin', 'dandao', false],
  ['fire', 'gongfa_jing_lihuo_fenyang', 'wudao', false],
  ['fire', 'gongfa_fan_universal', 'yaodao', false],
  ['fire', 'gongfa_gone', 'dandao', false],
  ['fire', null, 'yaodao', false],
])('root %s with %s learning %s: %s', (spiritRootId, currentGongfaId, skill, eligible) => {
  expect(createGongfaProficiencySnapshot({ spiritRootId, currentGongfaId }, skill)).toEqual({ eligible });
});

it('reads stored snapshots of every version', () => {
  // A known grade counts as eligible and a null grade as not; anything unrecognised gives
  // undefined, not false.
  const stored = [{ eligible: false }, { grade: 'dao' }, { grade: null }, { grade: 'divine' }, {}, 7, null];
  expect(stored.map(value => normalizeGongfaProficiencySnapshot(value)?.eligible)).toEqual([
    false,
    true,
    false,
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
});
