import { GRADE_NAMES, type Grade } from '../../base/Grade';
import { markUnused } from '../../catalogs/unusedGoods';
import type { TalentSlot } from '../DiscipleRecord';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { describeTalentActivationStatus, describeTalentEffect } from '../talents/TalentEffectService';
import { resolveTalentValue } from '../talents/TalentTypes';

export const UNAWAKENED = '未觉醒';

export interface TalentDescription {
  readonly name: string;
  readonly grade: Grade;
  /** The name with the grade. */
  readonly title: string;
  readonly effect: string;
  /** The effect, and on a second line whether it is in force. */
  readonly body: string;
}

/** Null for a slot that isn't awakened. */
export function describeTalent({ talentId, grade }: Omit<TalentSlot, 'slot'>): TalentDescription | null {
  const talent = getTalentDefinition(talentId);
  if (!talent || !grade) return null;
  const { name } = talent;
  const effect = describeTalentEffect(talent.effect, resolveTalentValue(talent.effect, grade));
  return {
    name,
    grade,
    title: `${name} · ${GRADE_NAMES[grade]}`,
    effect: markUnused(talent.id, effect),
    body: `${effect}\n${describeTalentActivationStatus(talent.effect, talent.pendingSystem)}`,
  };
}
