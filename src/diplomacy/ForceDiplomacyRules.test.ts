/*
 * Checks the favour that envoys gain and the price of gifts, mostly at the limits of the formulas,
 * with a fixed number as the envoy's skill.
 */
import { expect, test, vi } from 'vitest';
import * as stats from '../members/stats/DiscipleEffectiveStats';
import { createTestMember } from '../testing';
import type { ForceDefinition } from '../world/forces/ForceCatalog';
import {
  getForceDiplomacyActualGain,
  getForceDiplomacyGiftLingShiCost,
  getForceDiplomacyPlannedGain,
} from './ForceDiplomacyRules';

// Skill 150 gives 10, the most for a visit, plus 15 for the large gift. In the last row, 60 - 70
// must give 0, not -10.
test.each([
  [15, 'visit', 0, 2],
  [57, 'visit', 0, 5],
  [150, 'gift', 0, 25],
  [80, 'visit', 55, 5],
  [50, 'gift', 75, 5],
  [50, 'visit', 70, 0],
] as const)('with skill %i, a %s at favour %i gains %i', (skill, action, favor, gain) => {
  const envoy = createTestMember();
  vi.spyOn(stats, 'getEffectiveDiscipleSkill').mockReturnValue(skill);
  const planned = getForceDiplomacyPlannedGain(envoy, action, 'large');
  expect(getForceDiplomacyActualGain(favor, planned, action)).toBe(gain);
});

// Levels 0 and 13 count as 1 and 12: 100 * 2048 * 6 = 1,228,800.
test.each([
  [0, 'small', 100],
  [6, 'medium', 9600],
  [13, 'large', 1_228_800],
] as const)('for a force of level %i a %s gift costs %i', (level, tier, cost) => {
  expect(getForceDiplomacyGiftLingShiCost({ level } as ForceDefinition, tier)).toBe(cost);
});
