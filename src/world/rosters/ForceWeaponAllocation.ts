/*
 * Gives one weapon to each member of a force. The force decides the weapon type, its level and
 * head count decide how many there are of each grade, and the member's spirit root decides the
 * variant. assignForceMemberWeapons brings these together: it sorts the members from highest to
 * lowest standing, pairs them with the list of grades from best to worst, and writes the product
 * found in the catalogue into each disciple's record.
 */
import { compareIds } from '../../base/collation';
import type { Grade } from '../../base/Grade';
import { pickByKey } from '../../base/random';
import type { WeaponDirection } from '../../catalogs/recipes/rows/WeaponQipuRows';
import { WEAPON_QIPU_CATALOG } from '../../catalogs/recipes/WeaponQipuCatalog';
import { WEAPON_TYPES, type WeaponType } from '../../catalogs/WeaponType';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { type AptitudeTier, getAptitudeTierRank } from '../../members/npc/AptitudeTier';
import { type ForceDefinition, resolveForceWeapon } from '../forces/ForceCatalog';
import { getForceRosterPositionRoles } from './ForcePosts';
import { FORCE_WEAPON_GRADE_SHARE_BY_LEVEL } from './ForceWeaponAllocationTable';

/** Every member of a force carries the same kind of weapon, fighter or not. */
export function resolveForceWeaponBranch(force: ForceDefinition): WeaponType {
  return resolveForceWeapon(force) ?? pickByKey(force.id, WEAPON_TYPES)!;
}

const UNKNOWN_TRAIT = 50;
/** A spirit root whose traits differ by no more than this counts as balanced. */
const BALANCED_SPREAD = 10;
const FORTRESS_LEAD = 15;

/** Picks the weapon variant that matches the strengths of the member's spirit root. */
export function resolveWeaponDirectionForMember(
  member: Pick<DiscipleRecord, 'spiritRootId'>,
  weapon: WeaponType,
): WeaponDirection {
  const root = getSpiritRootById(member.spiritRootId);
  // A missing root leaves three equal traits, which gives 'balanced' for a sword and 'offense' for
  // other weapons.
  const offense = root?.offense ?? UNKNOWN_TRAIT;
  const survival = root?.survival ?? UNKNOWN_TRAIT;
  const guard = root?.guard ?? UNKNOWN_TRAIT;
  const highest = Math.max(offense, survival, guard);
  const isSword = weapon === 'sword';
  if (isSword && highest - Math.min(offense, survival, guard) <= BALANCED_SPREAD) return 'balanced';
  // Ties go to offense first, then to guard over survival. For a sword, a guard of 70 against 50
  // and 55 leads by 15 and gives 'fortress'; against 50 and 60 it gives 'guard'.
  if (offense === highest) return 'offense';
  if (guard < highest) return 'vitality';
  return isSword && guard - Math.max(offense, survival) >= FORTRESS_LEAD ? 'fortress' : 'guard';
}

export interface WeaponGradeCount {
  readonly grade: Grade;
  readonly count: number;
}

/** Splits a force's weapons by grade for this many members. There is always one of the best grade. */
export function allocateWeaponGradeCounts(memberCount: number, forceLevel: number): WeaponGradeCount[] {
  const shares = FORCE_WEAPON_GRADE_SHARE_BY_LEVEL[forceLevel] ?? FORCE_WEAPON_GRADE_SHARE_BY_LEVEL[1];
  // Rounding down can leave weapons over, which go to the largest remainders. At level 3, 15
  // members give 1.5, 5.25 and 8.25, so 1, 5 and 8; the one left over goes to the first, for 2, 5
  // and 8.
  const counts = shares.map(([, percent]) => Math.floor((memberCount * percent) / 100));
  const leftover = memberCount - counts.reduce((sum, count) => sum + count, 0);
  const byRemainder = shares
    .map(([, percent], index) => ({ index, remainder: (memberCount * percent) % 100 }))
    .toSorted((a, b) => b.remainder - a.remainder);
  for (const { index } of byRemainder.slice(0, leftover)) counts[index]++;
  if (memberCount > 0 && counts[0] === 0) {
    // The extra best weapon is taken from the lowest grade in use, so the total stays the same. At
    // level 1, 4 members get 0 and 4 by rounding, which becomes 1 and 3.
    counts[counts.findLastIndex(count => count > 0)]--;
    counts[0] = 1;
  }
  return shares.map(([grade], index) => ({ grade, count: counts[index] }));
}

interface ArmedMember {
  readonly positionId: string | null;
  readonly aptitudeTier: AptitudeTier;
  readonly disciple: DiscipleRecord;
}

/** Finds the weapon that NPCs carry: the first with this grade, type and variant. */
export function findWeaponProductId(
  grade: Grade,
  weapon: WeaponType,
  direction: WeaponDirection,
): string | null {
  const recipe = WEAPON_QIPU_CATALOG.find(
    entry => entry.grade === grade && entry.weaponType === weapon && entry.direction === direction,
  );
  return recipe?.productId ?? null;
}

function getWeaponProductId(grade: Grade, weapon: WeaponType, direction: WeaponDirection): string {
  const productId = findWeaponProductId(grade, weapon, direction);
  if (productId) return productId;
  throw new Error(
    `[ForceWeaponAllocation] 器谱目录缺少 ${grade}/${weapon}/${direction} 武器，人手一件无法满足`,
  );
}

/** Arms everyone, the best weapons going to the highest posts. */
export function assignForceMemberWeapons(members: readonly ArmedMember[], force: ForceDefinition): void {
  const weapon = resolveForceWeaponBranch(force);
  const posts = getForceRosterPositionRoles(force.type).map(role => role.positionId);
  const getPostRank = ({ positionId }: ArmedMember) => {
    // Posts are ranked by their place in the force's list; a post that isn't listed ranks after
    // them all.
    const rank = posts.indexOf(positionId ?? '');
    return rank < 0 ? posts.length : rank;
  };
  // Holds one entry for each member, best grade first, so that an index into the sorted members is
  // also valid here.
  const grades = allocateWeaponGradeCounts(members.length, force.level).flatMap(({ grade, count }) =>
    Array<Grade>(count).fill(grade),
  );
  members
    .toSorted(
      (a, b) =>
        getPostRank(a) - getPostRank(b) ||
        getAptitudeTierRank(b.aptitudeTier) - getAptitudeTierRank(a.aptitudeTier) ||
        b.disciple.realm - a.disciple.realm ||
        compareIds(a.disciple.id, b.disciple.id),
    )
    .forEach(({ disciple }, index) => {
      const direction = resolveWeaponDirectionForMember(disciple, weapon);
      disciple.equippedWeaponProductId = getWeaponProductId(grades[index], weapon, direction);
    });
}
