/*
 * Checks the roster filter without any screen: which members pass, which position a member is
 * filed under, and how the list is ordered. Tables of cases cover the first two, and one list of
 * four members the sorting.
 */
import { expect, it } from 'vitest';
import { createTestMember } from '../../testing';
import { getEffectivePosition } from '../frame/memberRoles';
import {
  createEmptyMemberFilterState,
  type MemberFilterState,
  matchesMemberFilter,
  sortMembers,
} from './MemberFilterState';

const filter = (fields: Partial<MemberFilterState>) => ({ ...createEmptyMemberFilterState(), ...fields });

// A mixed root matches by its exact id or its grade, not by the elements in it. The prefix
// matters: the root with the id earth is not of the grade earth.
it.each([
  ['metal_fire', { spiritRoots: ['grade:earth'] }, true],
  ['metal_fire', { spiritRoots: ['root:metal', 'root:fire', 'root:earth'] }, false],
  ['earth', { spiritRoots: ['grade:earth'] }, false],
  ['unknown', { spiritRoots: ['grade:mixed'] }, false],
  ['unknown', {}, true],
  ['fire', { positions: ['真传弟子'], spiritRoots: ['root:fire'] }, false],
  ['fire', { positions: ['真传弟子', '内门弟子'], spiritRoots: ['root:fire'] }, true],
])('tests an inner disciple with the root %s against %j', (spiritRootId, criteria, passes) => {
  expect(matchesMemberFilter(createTestMember({ spiritRootId }), '内门弟子', filter(criteria))).toBe(passes);
});

it.each([
  ['inner_disciple', '执事', '执事'],
  ['elder', null, '长老'],
  ['elder', '主峰·太上长老', '太上长老'],
  ['true_disciple', '客卿', '真传弟子'],
  ['wild_cultivator', null, null],
] as const)('filters %s with the position %s as %s', (identity, position, expected) => {
  expect(getEffectivePosition(createTestMember({ identity, position }))).toBe(expected);
});

it('sorts by the effective value, then by progress within a realm, and keeps the order of equals', () => {
  const members = [
    createTestMember({ name: '甲', realm: 3, cultivation: 10 }),
    createTestMember({ name: '乙', realm: 3, cultivation: 60, daoHeart: 55 }),
    createTestMember({ name: '丙', realm: 5, cultivation: 0, qingxinPillUntilMonth: 1e6 }),
    createTestMember({ name: '丁', realm: 3, cultivation: 10 }),
  ];
  // Joins the names so that a whole order compares as one string. 甲 and 丁 are equal, so 甲 must
  // come first in both directions.
  const order = (fields: Partial<MemberFilterState>) =>
    sortMembers(members, filter(fields))
      .map(({ name }) => name)
      .join('');
  expect(order({})).toBe('丙乙甲丁');
  expect(order({ cultivationOrder: 'asc' })).toBe('甲丁乙丙');
  // 丙 is given no dao heart, yet must pass the 55 of 乙, so the effective value counts and not the
  // stored one.
  expect(order({ sortBy: 'daoHeart' })).toBe('丙乙甲丁');
  expect(order({ sortBy: 'wudao' })).toBe('甲乙丙丁');
});
