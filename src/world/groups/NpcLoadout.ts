/*
 * Equips a generated NPC with a technique, a weapon and, if wanted, an active art, each picked by
 * seed from what fits the member and the grade. The art comes last because the choice of arts
 * depends on the weapon. Everything is written straight into the record, so a rejected NPC may be
 * left half equipped.
 */
import type { Grade } from '../../base/Grade';
import { GONGFA_CATALOG } from '../../catalogs/gongfa/GongfaCatalog';
import type { GongfaDefinition } from '../../catalogs/gongfa/GongfaTypes';
import { WEAPON_TYPES, type WeaponType } from '../../catalogs/WeaponType';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { GeneratedNpc } from '../../members/npc/NpcGenerator';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { listMasteredShentong, listShentongOfGrade } from '../forces/ForceShentongInheritance';
import { findWeaponProductId, resolveWeaponDirectionForMember } from '../rosters/ForceWeaponAllocation';
import type { NpcLoadoutGrades } from '../terrain/TaskDangerRules';

/** One seed picks technique, weapon and art. Dividing it by these makes the picks independent. */
const WEAPON_DIVISOR = 7;
/**
 * Seed 100 gives 100 for the technique, 14 for the weapon and 7 for the art, each then reduced to
 * the length of its list.
 */
const SHENTONG_DIVISOR = 13;

/**
 * Expects a whole, non-negative seed. For an empty list the remainder is NaN, so the result is
 * undefined.
 */
function pickBySeed<Value>(seed: number, list: readonly Value[]): Value | undefined {
  return list[seed % list.length];
}

/**
 * Only the exact grade counts; there is no fallback to a lower one.
 */
function pickGongfa(member: DiscipleRecord, grade: Grade, seed: number): GongfaDefinition | undefined {
  const suitable = GONGFA_CATALOG.filter(
    gongfa =>
      gongfa.grade === grade &&
      gongfa.focus === 'combat' &&
      isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, gongfa.attribute),
  );
  return pickBySeed(seed, suitable);
}

function pickShentongId(
  member: DiscipleRecord,
  grade: Grade,
  weapon: WeaponType,
  seed: number,
): string | null {
  const wudao = getEffectiveDiscipleSkill(member, 'wudao');
  const { exclusive, universal } = listMasteredShentong(member, wudao, weapon, listShentongOfGrade(grade));
  // Universal arts are considered only if the member has mastered no exclusive one.
  const pool = exclusive.length > 0 ? exclusive : universal;
  return pickBySeed(Math.floor(seed / SHENTONG_DIVISOR), pool)?.id ?? null;
}

/** Equips a wilderness NPC. Returns false if it can't use the loadout and must be discarded. */
export function assignLoadout(
  { disciple }: Pick<GeneratedNpc, 'disciple'>,
  loadout: NpcLoadoutGrades,
  seed: number,
): boolean {
  const gongfa = pickGongfa(disciple, loadout.gongfa, seed);
  if (!gongfa) return false;
  disciple.currentGongfaId = gongfa.id;

  const weapon = pickBySeed(Math.floor(seed / WEAPON_DIVISOR), WEAPON_TYPES)!;
  const direction = resolveWeaponDirectionForMember(disciple, weapon);
  disciple.equippedWeaponProductId = findWeaponProductId(loadout.weapon, weapon, direction);
  // Removes any art from generation, so that none remains if the loadout has none.
  disciple.equippedActiveShentongId = null;
  if (!disciple.equippedWeaponProductId) return false;

  // A loadout without an art grade is complete at this point, whereas a requested art that can't
  // be found rejects the NPC.
  if (!loadout.shentong) return true;
  disciple.equippedActiveShentongId = pickShentongId(disciple, loadout.shentong, weapon, seed);
  return disciple.equippedActiveShentongId !== null;
}
