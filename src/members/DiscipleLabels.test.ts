/*
 * Checks the labels and the aptitude score at rounding borders and beyond both ends of the scale.
 */
import { expect, it } from 'vitest';
import {
  computeAptitudeScore,
  getAptitudeLabel,
  getBoneRootLabel,
  getCommonStatLabel,
  getFortuneLabel,
  getInsightLabel,
  getRiskLabel,
} from './DiscipleLabels';

it('labels attributes after rounding them', () => {
  expect([9.4, 9.5, 99, 250, -3].map(getBoneRootLabel)).toEqual(['羸弱', '薄弱', '仙骨', '仙骨', '羸弱']);
  expect([getInsightLabel(45), getFortuneLabel(85), getAptitudeLabel(64)]).toEqual([
    '机敏',
    '鸿运',
    '良材美质',
  ]);
  expect([59.5, 59.4, 90, -5].map(getCommonStatLabel)).toEqual(['优秀', '普通', '天赋级优势', '明显短板']);
  expect([19.4, 20, 80].map(getRiskLabel)).toEqual(['低风险', '风险可控', '极高风险']);
  // 0.35 * 80 + 0.25 * 60 + 0.25 * 60 + 0.15 * 40 = 28 + 15 + 15 + 6 = 64.
  expect(computeAptitudeScore(80, 60, 60, 40)).toBe(64);
});
