/*
 * Checks the pure rules for ceilings, attribute gains, visibility and team order with fixed
 * numbers, mostly at the edges of their ranges.
 */
import { expect, it } from 'vitest';
import type { SecretRealm, SecretRealmTournamentTeam } from './SecretRealm';
import { compareTeams } from './Tournament';
import {
  isRealmVisible,
  pickSecretRealmCeiling,
  secretRealmCeilingName,
  secretRealmGrowth,
} from './WorldSecretRealmRules';

it.each([
  [1, 0.999, 24, '元婴及以下'],
  [12, 0, 24, '元婴及以下'],
  [2, 0.5, 29, '化神及以下'],
  [12, 0.999, 84, '太乙金仙及以下'],
  [12, 1, 84, '太乙金仙及以下'],
])('at sect level %i a roll of %f gives the ceiling %i', (level, roll, ceiling, name) => {
  // At level 2 a roll of 0.5 picks the second of two tiers: 24 + 5 = 29. A roll of 1 would go one
  // tier too far and is clamped.
  expect(pickSecretRealmCeiling(level, roll)).toBe(ceiling);
  expect(secretRealmCeilingName(ceiling)).toBe(name);
});

it.each([
  [250, 24, 7],
  [0, 84, 30],
  [498, 84, 2],
  [500, 24, 0],
  [Number.NaN, Number.NaN, 10],
])('an attribute of %i under the ceiling %i gains %i', (value, ceiling, gain) => {
  expect(secretRealmGrowth(value, ceiling)).toBe(gain);
});

it('shows a realm until its first opening ends, and later only while it is open', () => {
  const openings = [{ opensAt: 28, entryAt: 29 }, { opensAt: 400 }, { opensAt: 999 }];
  const realm = { appearedAt: 10, expiresAt: 1000, openings } as SecretRealm;
  // The first opening ends at 29 + 3 = 32, the second at 403. The third would last until 1002, but
  // the realm expires at 1000.
  const times = [9, 10, 31.9, 32, 399, 400, 403, 999.5, 1000];
  expect(times.filter(time => isRealmVisible(realm, time))).toEqual([10, 31.9, 400, 999.5]);
});

it('ranks by wins, survivors, health and then the id', () => {
  const rows = [
    ['e', 2, 0, 0],
    ['d', 1, 2, 0],
    ['c', 1, 1, 2],
    ['a', 1, 1, 1],
    ['b', 1, 1, 1],
  ] as const;
  const teams = rows.map(
    ([partyId, wins, survivors, health]) =>
      ({ partyId, wins, survivors, health }) as SecretRealmTournamentTeam,
  );
  // Reversed first, so the sort has to do the work.
  expect(teams.toReversed().sort(compareTeams)).toEqual(teams);
});
