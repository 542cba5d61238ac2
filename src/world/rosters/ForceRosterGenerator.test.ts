/*
 * Checks generated rosters and recruits against the structure table and against fixed results.
 * Invented forces exercise each roster level with many seeds, because the generator derives its
 * random stream from the force's id. Forces from the catalog then pin down exact members,
 * surnames, peaks and weapons. The recruit tests also fix the number of steps, which callers that
 * spread the work over time can observe.
 */
import { describe, expect, it, vi } from 'vitest';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { finishSteps } from '../../core/time/steps';
import { APTITUDE_TIERS } from '../../members/npc/AptitudeTier';
import type { GeneratedNpc } from '../../members/npc/NpcGenerator';
import { type ForceDefinition, type ForceType, getForceDefinition, listForces } from '../forces/ForceCatalog';
import { getForceRosterPositionRoles, isForceRosterPositionRequired } from './ForcePosts';
import { generateForceRecruitSteps, generateForceRoster, listForceDefinitions } from './ForceRosterGenerator';
import { FORCE_ROSTER_STRUCTURES, ROSTER_REALM_LIMITS } from './ForceRosterStructureTable';
import { resolveForceWeaponBranch } from './ForceWeaponAllocation';

const LEVELS = Object.keys(FORCE_ROSTER_STRUCTURES).map(Number);
const TYPES: readonly ForceType[] = ['sect', 'family', 'dynasty', 'merchant', 'escort'];

/** Post, realm, tier, craft and seed, computed independently of this code. */
const EXPECTED_FIRST_FOUR = [
  'sect_master 11 T2 wudao 1961881188',
  'peak_master 11 T3 wudao 2153395587',
  'peak_master 9 T2 wudao 2170173206',
  'peak_master 9 T2 wudao 2186950825',
];

/** The id seeds the roster, so each serial gives a different one. */
function inventForce(serial: number, level: number): ForceDefinition {
  // Serial 8 becomes seed_8, a merchant force, with its remaining fields taken from the catalog
  // force at index 56. The multiplier spreads neighbouring serials over the catalog.
  const forces = listForces();
  const model = forces[(serial * 7) % forces.length];
  return { ...model, id: `seed_${serial}`, type: TYPES[serial % TYPES.length], level };
}

const countHolders = (members: readonly GeneratedNpc[], positionId: string) =>
  members.filter(member => member.positionId === positionId).length;

function expectWithinLimits(force: ForceDefinition, members: readonly GeneratedNpc[]): void {
  // The limits are read from the same table as the generator uses, so retuning a level doesn't
  // require changes here.
  const { total, maxTier } = FORCE_ROSTER_STRUCTURES[force.level];
  expect(members.length).toBeGreaterThanOrEqual(total[0]);
  expect(members.length).toBeLessThanOrEqual(total[1]);
  expect(new Set(members.map(({ disciple }) => disciple.id)).size).toBe(members.length);
  const roles = getForceRosterPositionRoles(force.type);
  const counts = roles.map(({ positionId }) => countHolders(members, positionId));
  // The sum only matches if each member holds a post that belongs to this type of force.
  expect(counts.reduce((sum, count) => sum + count)).toBe(members.length);
  // Slot 1 is the acting head, and exactly one member may hold it at any level.
  expect(counts[1]).toBe(1);
  roles.forEach(({ positionId }, slot) => {
    // Slot 8 is left out because it receives whatever number the other posts leave over.
    if (slot < 8 && isForceRosterPositionRequired(force, positionId)) expect(counts[slot]).toBeGreaterThan(0);
  });
  const weapon = resolveForceWeaponBranch(force);
  for (const { disciple, aptitudeTier } of members) {
    expect(disciple.realm).toBeLessThanOrEqual(ROSTER_REALM_LIMITS[aptitudeTier]);
    expect(disciple.realm).toBeLessThanOrEqual(disciple.realmCeiling);
    // This relies on APTITUDE_TIERS running from the lowest tier to the highest.
    expect(APTITUDE_TIERS.indexOf(aptitudeTier)).toBeLessThanOrEqual(APTITUDE_TIERS.indexOf(maxTier));
    expect(disciple.lifespan).toBeGreaterThan(disciple.age);
    expect(disciple.currentGongfaId).not.toBeNull();
    // Holds for members of every craft, although only those of wudao are generated with a
    // preferred weapon: the whole roster is armed again afterwards. An unknown product gives
    // undefined and fails.
    expect(getWeaponQipuByProductId(disciple.equippedWeaponProductId)?.weaponType).toBe(weapon);
  }
}

describe('the rosters of the other forces', () => {
  it.each(LEVELS)('keep within the limits of level %i, whatever the seed', level => {
    // The generator throws on too few beginners and warns on a roster over budget.
    const warn = vi.spyOn(console, 'warn');
    // Starting at the level and stepping by the number of levels gives each level its own serials,
    // so no id is tested twice.
    for (let serial = level; serial < 180; serial += LEVELS.length) {
      const force = inventForce(serial, level);
      expectWithinLimits(force, generateForceRoster(force));
    }
    expect(warn).not.toHaveBeenCalled();
    warn.mockRestore();
  });

  it('are the same in every game', () => {
    const force = getForceDefinition('caolu_men')!;
    // Two calls in one run only show that no state leaks between them. The fixed values below also
    // catch a change in the order or number of random draws.
    expect(generateForceRoster(force)).toEqual(generateForceRoster(force));
    const describeMember = (member: GeneratedNpc) =>
      [member.positionId, member.disciple.realm, member.aptitudeTier, member.specialty, member.seed].join(
        ' ',
      );
    // Realms are sorted before posts are handed out, so the head comes first with realm 11. No
    // heir follows, which means that this force is below level 3.
    expect(generateForceRoster(force).slice(0, 4).map(describeMember)).toEqual(EXPECTED_FIRST_FOUR);
  });

  it('give the name of the clan to its kin alone', () => {
    const members = generateForceRoster(getForceDefinition('lingxi_shijia')!);
    const surnamesOf = (post: string) =>
      new Set(
        members.filter(({ positionId }) => positionId === post).map(({ disciple }) => disciple.surname),
      );
    // Collateral kin are on the generator's list of blood relatives, but servants are not, so
    // their surnames are left to the NPC generator.
    expect(surnamesOf('family_collateral')).toEqual(new Set(['洛']));
    expect(surnamesOf('family_servant').size).toBeGreaterThan(1);
  });

  it('are refused for an unknown force type', () => {
    const guild = { ...inventForce(1, 3), name: '丐帮', type: 'guild' as ForceType };
    // The type has no posts, which is checked before anything is rolled.
    expect(() => generateForceRoster(guild)).toThrow('[ForceRosterGenerator] 丐帮 不支持的势力类型 guild');
    expect(listForceDefinitions()).toHaveLength(120);
  });
});

describe('a recruit', () => {
  it('comes in four steps, young, armed and at the bottom', () => {
    // The seed is the largest unsigned 32-bit number, the upper end of what a caller can pass as
    // such a seed.
    const steps = generateForceRecruitSteps(getForceDefinition('yaowang_gu')!, 4294967295, 'T3');
    // Three pauses come first, and the fourth call returns the finished recruit.
    expect([steps.next().done, steps.next().done, steps.next().done]).toEqual([false, false, false]);
    const recruit = steps.next().value as GeneratedNpc;
    expect(recruit).toMatchObject({ positionId: 'family_servant', specialty: 'dandao', aptitudeTier: 'T3' });
    // Unlike the servants of a generated roster, a recruit gets the clan's surname even in the
    // lowest post. The peak is main because this force is not a sect.
    expect(recruit.disciple).toMatchObject({ age: 16, realm: 1, surname: '林', peak: 'main' });
    expect(getWeaponQipuByProductId(recruit.disciple.equippedWeaponProductId)?.grade).toBe('refined');
  });

  it('of a sect joins the peak of its craft', () => {
    const recruit = finishSteps(generateForceRecruitSteps(getForceDefinition('yuxu_gong')!, 5, 'T4'));
    // A sect's peak follows from its tradition, and the rank from the last post in its list.
    expect(recruit.disciple).toMatchObject({ peak: 'zhen', identity: 'outer_disciple' });
  });
});
