import type { Grade } from '../../base/Grade';
import { pickByKey } from '../../base/random';
import { ACTIVE_SHENTONG_CATALOG, type ShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import type { WeaponType } from '../../catalogs/WeaponType';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import type { ForceDefinition } from './ForceCatalog';
import { getInheritedGrade } from './ForceGongfaInheritanceTable';

export function getForceShentongMaxGrade(force: Pick<ForceDefinition, 'level'>): Grade {
  return getInheritedGrade(force.level);
}

export function listShentongOfGrade(grade: Grade): ShentongDefinition[] {
  return ACTIVE_SHENTONG_CATALOG.filter(shentong => shentong.grade === grade);
}

/** The combat arts that a force teaches, in catalog order. */
export function resolveForceShentongInheritance(force: Pick<ForceDefinition, 'level'>): ShentongDefinition[] {
  return listShentongOfGrade(getForceShentongMaxGrade(force));
}

/** The arts that the member has mastered: those of its own element, and those open to everyone. */
export function listMasteredShentong(
  member: DiscipleRecord,
  wudao: number,
  weapon: WeaponType,
  arts: readonly ShentongDefinition[],
): { exclusive: ShentongDefinition[]; universal: ShentongDefinition[] } {
  const mastered = arts.filter(
    art => art.weaponType === weapon && (art.wudaoRequirement === null || art.wudaoRequirement <= wudao),
  );
  const exclusive = mastered.filter(
    ({ affinityKind, rootAttribute }) =>
      affinityKind === 'exclusive' &&
      rootAttribute !== null &&
      isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, rootAttribute),
  );
  return { exclusive, universal: mastered.filter(art => art.affinityKind === 'universal') };
}

/** An art of the member's own element where there is one, else one that is open to everyone. */
function pickShentong(
  member: DiscipleRecord,
  wudao: number,
  weapon: WeaponType,
  arts: readonly ShentongDefinition[],
  keyPrefix: string,
): ShentongDefinition | undefined {
  const { exclusive, universal } = listMasteredShentong(member, wudao, weapon, arts);
  return pickByKey(`${keyPrefix}_exclusive`, exclusive) ?? pickByKey(`${keyPrefix}_universal`, universal);
}

/** Falls back to a common art if the member can't master any that the force teaches. */
export function resolveForceMemberShentongId(
  member: DiscipleRecord,
  weapon: WeaponType,
  pool: readonly ShentongDefinition[],
): string | null {
  const wudao = getEffectiveDiscipleSkill(member, 'wudao');
  const art =
    pickShentong(member, wudao, weapon, pool, `${member.id}|shentong`) ??
    pickShentong(member, wudao, weapon, listShentongOfGrade('common'), `${member.id}|shentong_common`);
  return art?.id ?? null;
}
