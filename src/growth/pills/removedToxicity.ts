import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getMemberPillDefinition } from './MemberPillCatalog';
import { RevivePillService } from './RevivePillService';

/** The toxicity that the pill would remove now, before it adds its own. */
export function getRemovedToxicity(member: DiscipleRecord, productId: string): number {
  const { pillToxicity, pillToxicityRecoveryMonth } = member;
  const effect = getMemberPillDefinition(productId)?.effect;
  if (effect?.kind === 'detox') return Math.min(pillToxicity, effect.amount);
  if (effect?.kind !== 'healing') {
    return RevivePillService.getDefinition(productId)?.perfect ? pillToxicity : 0;
  }
  // A rest after an outbreak clears the toxicity when it ends.
  const endsOutbreak =
    effect.months === null ||
    (pillToxicityRecoveryMonth !== null &&
      pillToxicityRecoveryMonth - effect.months <= GameTimeService.totalMonths);
  return endsOutbreak ? pillToxicity : 0;
}
