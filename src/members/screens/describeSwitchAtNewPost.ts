import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import type { DiscipleRecord } from '../DiscipleRecord';
import type { SectPeakId } from '../DiscipleTypes';
import { GongfaAssignment, isSwitchingGongfa } from '../techniques/GongfaAssignment';

/**
 * "改修离火丹心诀，修为停增36个月": the switch of technique that a move to this peak, or an office on it, would start.
 * Null when it would start none.
 */
export function describeSwitchAtNewPost(member: DiscipleRecord, peak: SectPeakId): string | null {
  if (isSwitchingGongfa(member)) return null;
  const moved = { ...member, peak };
  GongfaAssignment.reconcileAtNewPost(moved);
  const target = getGongfaDefinition(moved.pendingGongfaId);
  return target && `改修${target.name}，修为停增${moved.gongfaSwitchMonthsLeft}个月`;
}
