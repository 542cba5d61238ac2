/*
 * Pins the numeric limits of the war rules and who may attack whom. The values sit on or right
 * beside the thresholds, so a changed constant or comparison shows up here.
 */
import { expect, test } from 'vitest';
import { listForces } from '../../world/forces/ForceCatalog';
import {
  canNpcAttackParty,
  getDeclarationChance,
  getWinChance,
  isAttackSensible,
  selectInjuredIds,
} from './WarRules';

test('no battle is certain, and hatred makes a declaration likelier', () => {
  // The raw shares are 0.1, 0.75 and 0.9. The first is raised to 0.22 and the last lowered to
  // 0.84.
  expect([getWinChance(100, 900), getWinChance(300, 100), getWinChance(900, 100)]).toEqual([
    0.22, 0.75, 0.84,
  ]);
  expect([-21, -40, -41, -60, -80, -81].map(getDeclarationChance)).toEqual([0.1, 0.1, 0.3, 0.3, 0.6, 0.9]);
});

test.each([
  [0, 0.1, 0],
  [3, 0.025, 1],
  [50, 0.12, 6],
  [400, 0.1, 24],
])('of %i members, a share of %f injures %i', (size, share, count) => {
  const ids = Array.from({ length: size }, (_, i) => `member_${i}`);
  // Three members at 0.025 give 0.075, rounded up to 1. Four hundred at 0.1 give 40, capped at 24.
  // An empty side stays empty despite the minimum of one.
  expect(selectInjuredIds(ids, share, 'war')).toHaveLength(count);
  // The choice follows a hash of each id, so the order of the list must not matter.
  expect(selectInjuredIds(ids.toReversed(), share, 'war')).toEqual(selectInjuredIds(ids, share, 'war'));
});

test('an attack needs the numbers and a champion', () => {
  const attack = (power: number, maxMemberPower: number) =>
    isAttackSensible({ power, maxMemberPower }, { power: 150, maxMemberPower: 100 }, 200, 1.5);
  // The army needs 200 × 1.5 = 300 and the champion 100 × 0.78 = 78. The first attack meets both
  // exactly, and each of the others misses one by a single point.
  expect([attack(300, 78), attack(299, 200), attack(9000, 77)]).toEqual([true, false, false]);
});

test('merchants never attack, and only demonic sects attack them', () => {
  const find = (type: string, alignment?: string) =>
    listForces().find(force => force.type === type && (!alignment || force.alignment === alignment))!.id;
  const [merchant, righteous, demonic] = [
    find('merchant'),
    find('sect', 'righteous'),
    find('sect', 'demonic'),
  ];
  expect(canNpcAttackParty(merchant, demonic)).toBe(false);
  expect(canNpcAttackParty(righteous, merchant)).toBe(false);
  expect(canNpcAttackParty(demonic, merchant)).toBe(true);
});
