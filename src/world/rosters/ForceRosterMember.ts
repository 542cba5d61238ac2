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
  /** Set for the long dead, whose `disciple` has only the fields that `shortenRecord` keeps. */
  isShortened?: true;
  disciple: DiscipleRecord;
}

export function isLivingMember({ disciple }: ForceRosterMember): boolean {
  return disciple.status !== 'fallen';
}

/**
 * Cuts a dead member's record down to who they were and how they died. An old world has more dead than living, and
 * whole records would triple its save. Only for members whom nothing refers to: walks over a roster skip the dead.
 */
export function shortenRecord(member: ForceRosterMember): void {
  const { id, name, realm, identity, status, fallenAtMonth, fallenReason } = member.disciple;
  member.disciple = { id, name, realm, identity, status, fallenAtMonth, fallenReason } as DiscipleRecord;
  member.isShortened = true;
  delete member.growth;
}
