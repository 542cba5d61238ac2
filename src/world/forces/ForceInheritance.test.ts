/*
 * Checks what members receive from their force: techniques, combat arts and weapons. Levels, roots
 * and skills are mostly passed in directly, without a full force, so each rule shows on its own.
 * The expected values rest on the real catalogs, so a change to those can break cases here while
 * the rules stay the same.
 */
import { describe, expect, it } from 'vitest';
import {
  ACTIVE_SHENTONG_CATALOG,
  getActiveShentongDefinition,
} from '../../catalogs/shentong/ShentongCatalog';
import type { WeaponType } from '../../catalogs/WeaponType';
import { SPIRIT_ROOTS } from '../../members/cultivation/SpiritRootTable';
import { generateNpc } from '../../members/npc/NpcGenerator';
import {
  allocateWeaponGradeCounts,
  resolveForceWeaponBranch,
  resolveWeaponDirectionForMember,
} from '../rosters/ForceWeaponAllocation';
import { getForceDefinition } from './ForceCatalog';
import { resolveForceGongfaInheritance, resolveForceMemberGongfaId } from './ForceGongfaInheritance';
import { resolveForceMemberShentongId, resolveForceShentongInheritance } from './ForceShentongInheritance';

const createFighter = () =>
  generateNpc({
    seed: 7,
    forceId: 'wild',
    aptitudeTier: 'T4',
    specialty: 'wudao',
    realm: 20,
    identity: 'elder',
  }).disciple;

describe('what a force passes on', () => {
  it('is of one grade only', () => {
    const gradesAt = (level: number) => [
      new Set(resolveForceGongfaInheritance({ level }).map(({ grade }) => grade)),
      new Set(resolveForceShentongInheritance({ level }).map(({ grade }) => grade)),
    ];
    // A set with exactly one grade shows that the pool is not empty and that no other grade
    // slipped in. Level 99 is not in the table and falls back to `refined`.
    expect(gradesAt(1)).toEqual([new Set(['refined']), new Set(['refined'])]);
    expect(gradesAt(12)).toEqual([new Set(['immortal']), new Set(['immortal'])]);
    expect(gradesAt(99)).toEqual([new Set(['refined']), new Set(['refined'])]);
  });

  it('suits the craft, or at least the spirit root', () => {
    const pool = resolveForceGongfaInheritance({ level: 5 });
    const find = (spiritRootId: string) => {
      const id = resolveForceMemberGongfaId({ id: 'someone', spiritRootId }, 'dandao', pool);
      return pool.find(gongfa => gongfa.id === id);
    };
    expect(find('wood_fire')?.focus).toBe('alchemy');
    // There is no alchemy technique with the thunder attribute.
    expect(find('thunder')).toMatchObject({ attribute: 'thunder' });
    // No technique fits an unknown root, so nothing is found.
    expect(find('nothing')).toBeUndefined();
  });

  it('gives way to a common art for those who are too weak', () => {
    const member = createFighter();
    const pool = resolveForceShentongInheritance({ level: 12 });
    const gradeOf = (wudao: number) => {
      member.skills.wudao = wudao;
      return getActiveShentongDefinition(resolveForceMemberShentongId(member, 'saber', pool))?.grade;
    };
    const lowest = Math.min(...ACTIVE_SHENTONG_CATALOG.map(art => art.wudaoRequirement ?? 0));
    // The pool holds immortal arts only. At 500 the member qualifies for one; at the lowest
    // requirement in the catalog a common art steps in from outside the pool; one point lower
    // there is none.
    expect([gradeOf(500), gradeOf(lowest), gradeOf(lowest - 1)]).toEqual(['immortal', 'common', undefined]);
  });
});

describe('the weapons of a force', () => {
  it.each([
    [16, 1, [2, 14]],
    [3, 1, [1, 2]],
    [1, 5, [1, 0, 0]],
    [170, 11, [43, 93, 34]],
    [0, 11, [0, 0, 0]],
  ])('are shared out among %i members at level %i', (members, level, counts) => {
    // The counts add up to the number of members, for example 43 + 93 + 34 = 170, and grades that
    // get none stay in the list as 0.
    expect(allocateWeaponGradeCounts(members, level).map(({ count }) => count)).toEqual(counts);
  });

  it('are all of one kind', () => {
    expect(resolveForceWeaponBranch(getForceDefinition('daluo_mogong')!)).toBe('hammer');
    const formationSect = getForceDefinition('yuxu_gong')!;
    // The copy is a different object with equal content, so the branch must not depend on identity
    // or chance.
    expect(resolveForceWeaponBranch(formationSect)).toBe(resolveForceWeaponBranch({ ...formationSect }));
  });

  it.each<[string, WeaponType, string]>([
    // Offense, survival and guard: 67, 64, 63.
    ['metal_water', 'sword', 'balanced'],
    ['metal_water', 'spear', 'offense'],
    // 73, 95, 95.
    ['earth', 'sword', 'guard'],
    // 70, 84, 82.
    ['wood', 'sword', 'vitality'],
    ['unknown', 'sword', 'balanced'],
    ['unknown', 'saber', 'offense'],
  ])('suit a %s root with a %s', (spiritRootId, weapon, direction) => {
    // Earth ties at 95 between survival and guard, and guard wins; wood has 84 against 82, so
    // survival gives `vitality`. The nearly even `metal_water` root stays `balanced` with a sword
    // but turns to `offense` with a spear.
    expect(resolveWeaponDirectionForMember({ spiritRootId }, weapon)).toBe(direction);
  });

  it('never need a make that the smiths do not know', () => {
    // `balanced` is not in the set although a sword can yield it, so each root must tip a staff
    // towards one of these three.
    const known = new Set(['offense', 'guard', 'vitality']);
    for (const { id } of SPIRIT_ROOTS) {
      expect(known).toContain(resolveWeaponDirectionForMember({ spiritRootId: id }, 'staff'));
    }
  });
});
