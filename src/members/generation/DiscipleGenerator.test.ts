/*
 * Pins down what a seed produces, from whole members to names, lifespans and portraits. Most cases
 * generate a member twice or with one option changed and compare the rest, which exposes a random
 * draw that was added, dropped or moved. A failure in the fixed person below means that saved
 * seeds would turn into different people.
 */
import { describe, expect, it } from 'vitest';
import { getSpiritRootById } from '../cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DISCIPLE_SKILL_LIST } from '../DiscipleTypes';
import { generateDisciple, SPIRIT_ROOT_SKILL_RANGES } from './DiscipleGenerator';
import { generateLifespan } from './DiscipleLifespan';
import { DISCIPLE_MALE_GIVEN_NAMES, DISCIPLE_SURNAMES, getDiscipleSurname } from './DiscipleNames';
import { isDisciplePortraitSetIdForGender } from './DisciplePortraits';

/**
 * The id ends in a counter that rises with each generated member, so two equal members still
 * differ there.
 */
const withoutId = ({ id, ...rest }: DiscipleRecord) => rest;

describe('member generation', () => {
  it('generates the same people that existing saves rely on', () => {
    expect(generateDisciple({ seed: 20260718 })).toMatchObject({
      name: '洛子谦',
      surname: '洛',
      gender: 'male',
      portraitSetId: 'm009',
      spiritRootId: 'water_fire_earth',
      age: 20,
      lifespan: 109,
      boneRoot: 63,
      insight: 65,
      fortune: 63,
      daoHeart: 56,
      divineSense: 60,
      prestige: 51,
      skills: { wudao: 60, dandao: 77, lianqi: 80, zhenfa: 62, fulu: 73, yaodao: 55, waiwu: 20 },
      loyalty: 78,
      identity: 'outer_disciple',
      peak: 'main',
      realm: 1,
      status: 'cultivating',
      location: '宗门',
    });
  });

  it('repeats a person in all but the id, whatever is drawn and dropped', () => {
    const plain = generateDisciple({ seed: 77 });
    expect(withoutId(generateDisciple({ seed: 77 }))).toEqual(withoutId(plain));
    // 25 is the seed 77 in base 36: 2 * 36 + 5.
    expect(plain.id).toMatch(/^disciple_25_\d+$/);

    // The lifespan of 20 is raised to 51, one year past the age. Both values are still drawn
    // before being overridden, so the skills, talents and loyalty that follow stay the same.
    const aged = generateDisciple({ seed: 77, age: 50, lifespan: 20 });
    expect([aged.age, aged.lifespan]).toEqual([50, 51]);
    const { name, skills, talents, loyalty, prestige } = plain;
    expect(aged).toMatchObject({ name, skills, talents, loyalty, prestige });
    // An unknown root id counts as none given, so the root is drawn as in the plain case.
    expect(withoutId(generateDisciple({ seed: 77, spiritRootId: 'none' }))).toEqual(withoutId(plain));
  });

  it('keeps skills within the range of the root, before talents', () => {
    for (let seed = 0; seed < 300; seed++) {
      // An empty list means no talents, whereas leaving the option out would draw some, and their
      // bonuses could push a skill out of its range.
      const member = generateDisciple({ seed, talents: [] });
      const { grade } = getSpiritRootById(member.spiritRootId)!;
      for (const skill of DISCIPLE_SKILL_LIST) {
        const [lowest, highest] = SPIRIT_ROOT_SKILL_RANGES[grade][skill];
        expect(member.skills[skill]).toBeGreaterThanOrEqual(lowest);
        expect(member.skills[skill]).toBeLessThanOrEqual(highest);
      }
    }
  });

  it('applies permanent talent bonuses', () => {
    const talents = [{ slot: 1, talentId: 'guihe_xialing', grade: 'immortal' as const }];
    const member = generateDisciple({ seed: 8, age: 30, lifespan: 20, talents });
    // The lifespan is first raised to 31, one more than the age, and the talent then adds 8.
    expect(member.lifespan).toBe(31 + 8);
    expect(member.talentBonuses[1].amount).toBe(8);
    // The initial skills are recorded after the talents have been applied, so they include the
    // bonuses.
    expect(member.initialSkills).toEqual(member.skills);
  });
});

describe('names', () => {
  it('are not repeated while unused ones are left', () => {
    const reservedNames = new Set<string>();
    const first = generateDisciple({ seed: 20260718, reservedNames });
    const second = generateDisciple({ seed: 20260718, reservedNames });
    const stepOn = (list: readonly string[], from: string, step: number) =>
      list[(list.indexOf(from) + step) % list.length];
    // Both calls start from the same position because the seed is the same. The first name is
    // taken, so the second call moves one step: 17 surnames and 13 given names on, wrapping at the
    // end of each list.
    expect(second.name).toBe(
      stepOn(DISCIPLE_SURNAMES, first.surname, 17) +
        stepOn(DISCIPLE_MALE_GIVEN_NAMES, first.name.slice(first.surname.length), 13),
    );
    // Searching for a free name uses no random numbers, so everything drawn later is unaffected.
    expect(second.skills).toEqual(first.skills);
    // A name passed in is kept even when it is reserved, and adding it again leaves the set at two
    // names.
    expect(generateDisciple({ seed: 5, name: first.name, reservedNames }).name).toBe(first.name);
    expect(reservedNames.size).toBe(2);
  });

  it('are repeated when a surname has none left', () => {
    const reservedNames = new Set<string>();
    // One surname offers at most 120 names: 60 given names, then 60 mixtures of their characters.
    // After 130 calls they are used up, and the search returns its starting name again.
    const names = Array.from(
      { length: 130 },
      () => generateDisciple({ seed: 2, surname: '沈', reservedNames }).name,
    );
    expect(new Set(names.slice(0, 100)).size).toBe(100);
    expect(names[129]).toBe(names[0]);
    expect(names.every(name => name.length === 3 && name.startsWith('沈'))).toBe(true);
  });

  it.each([
    ['欧阳婉清', '欧阳'],
    [' 沈青 ', '沈'],
    ['   ', '沈'],
    ['龙', '龙'],
  ])('begin with a surname: "%s" with %s', (name, surname) => {
    expect(getDiscipleSurname(name)).toBe(surname);
  });
});

it('stays between the minimum and maximum years of a realm', () => {
  // Realm 0 ignores the bone root, so even 400 leaves the base of 65.
  expect(generateLifespan(0, 400, () => 0)).toBe(65);
  expect(generateLifespan(10, 50, () => 0)).toBe(180);
  // Realm 1 has a base of 87 years, times 1.2 for a bone root of 50. That gives 104.4, and up to a
  // tenth more gives 114.84, before rounding.
  expect([0, 0.9999999].map(draw => generateLifespan(1, 50, () => draw))).toEqual([104, 115]);
});

it('accepts portraits of the right gender only', () => {
  expect(isDisciplePortraitSetIdForGender('male', 'm013')).toBe(true);
  expect(isDisciplePortraitSetIdForGender('female', 'f012')).toBe(false);
  // The even seed makes this member male, so the requested female portrait is replaced by a male
  // one.
  expect(generateDisciple({ seed: 2, portraitSetId: 'f001' }).portraitSetId).toMatch(/^m0/);
});
