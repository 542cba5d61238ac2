import { isNumber, readList, readRecord } from '../../base/fields';
import { each, mapOf, numbers, oneOf, optional, shape, texts } from '../../base/shapes';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { CULTIVATION_CORE_KEYS } from '../../members/DiscipleTypes';
import { APTITUDE_TIERS, type AptitudeTier } from '../../members/npc/AptitudeTier';
import { isUsablePerson } from '../../members/npc/isUsablePerson';
import type { NpcGrowthState } from '../../members/npc/NpcGrowthRules';
import { NPC_SPECIALTIES, type NpcSpecialty } from '../../members/npc/NpcSpecialty';
import { ifMap, ifSound, type WorldFields } from '../WorldFields';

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

declare module '../WorldState' {
  interface WorldState {
    /** By force id. */
    forceRosters?: Record<string, ForceRosterMember[]>;
    forceRosterVersion?: number;
  }
}

const isSpecialty = oneOf(...NPC_SPECIALTIES);

const isGrowth = shape<NpcGrowthState>(
  numbers('birthMonth', 'startAge', 'initialSkill', 'centurySkill', 'ceilingSkill', 'skillExtra'),
  numbers('realmCeilingFloor', 'cultivationMonth', 'cultivationPercent', 'cultivationRate'),
  numbers('nextAttemptMonth', 'retryAfterMonth', 'attempts', 'initializedAtMonth'),
  optional(numbers('skillGrowthYearsOffset')),
  each(isSpecialty, 'specialty'),
  each(shape<NpcGrowthState['coreBase']>(numbers(...CULTIVATION_CORE_KEYS)), 'coreBase', 'coreLateGain'),
  each(mapOf(isNumber), 'coreExtra'),
);

const isWholeMember = shape<ForceRosterMember>(
  numbers('seed'),
  texts('forceId'),
  each(oneOf(...APTITUDE_TIERS), 'aptitudeTier'),
  each(isSpecialty, 'specialty'),
  each(isUsablePerson, 'disciple'),
  optional(each(isGrowth, 'growth')),
);
const isShortenedMember = shape<ForceRosterMember>(
  texts('forceId'),
  each(value => value === true, 'isShortened'),
  each(shape<DiscipleRecord>(texts('id'), each(oneOf('fallen'), 'status')), 'disciple'),
);

function readMember(stored: unknown): ForceRosterMember | null {
  return isShortenedMember(stored) || isWholeMember(stored) ? stored : null;
}

export const forceRosterFields = {
  forceRosters: {
    read: ifMap(rosters =>
      readRecord(rosters, roster => (Array.isArray(roster) ? readList(roster, readMember) : null)),
    ),
  },
  forceRosterVersion: { read: ifSound(isNumber) },
} satisfies Partial<WorldFields>;
