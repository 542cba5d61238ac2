import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { AptitudeTier } from '../../members/npc/AptitudeTier';
import type { NpcGrowthState } from '../../members/npc/NpcGrowthRules';
import type { NpcSpecialty } from '../../members/npc/NpcSpecialty';

/** A person of another force, as it is saved. */
export interface ForceRosterMember {
  /** Unsigned 32-bit. */
  seed: number;
  forceId: string;
  aptitudeTier: AptitudeTier;
  specialty: NpcSpecialty;
  /** Null for defectors from the player's sect. */
  positionId: string | null;
  /** Absent for original members, as is the month of joining. */
  origin?: 'generated' | 'player_defector';
  joinedAtMonth?: number;
  annexedFromForceId?: string;
  annexedAtMonth?: number;
  growth?: NpcGrowthState;
  disciple: DiscipleRecord;
}

export function isLivingMember({ disciple }: ForceRosterMember): boolean {
  return disciple.status !== 'fallen';
}
