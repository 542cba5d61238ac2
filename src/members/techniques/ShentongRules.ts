import {
  resolveActiveShentongDamageMultiplier,
  type ShentongDefinition,
} from '../../catalogs/shentong/ShentongCatalog';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../DiscipleRecord';
import { getShentongExtraMultiplier } from '../talents/TalentEffectService';

/** Whether the member's root has the art's attribute. Universal arts match every root. */
export function isShentongRootMatch(
  member: Pick<DiscipleRecord, 'spiritRootId'>,
  shentong: ShentongDefinition,
): boolean {
  const { rootAttribute } = shentong;
  return !rootAttribute || isGongfaAttributeCompatibleWithSpiritRoot(member.spiritRootId, rootAttribute);
}

export function meetsShentongWudao(wudao: number, shentong: ShentongDefinition): boolean {
  return shentong.wudaoRequirement === null || wudao >= shentong.wudaoRequirement;
}

/** An art's average damage multiplier, allowing for the normal attacks needed to charge each release. */
export function getShentongSustainedDamageMultiplier(
  member: DiscipleRecord,
  shentong: ShentongDefinition,
): number {
  const damage = resolveActiveShentongDamageMultiplier(shentong, isShentongRootMatch(member, shentong));
  const actions = Math.max(1, shentong.chargeAttacks + 1);
  return 1 + (Math.max(0, damage - 1) * getShentongExtraMultiplier(member, shentong)) / actions;
}
