import type { Grade } from '../../base/Grade';
import { each, listOf, numbers, shape, texts } from '../../base/shapes';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { AptitudeTier } from '../../members/npc/AptitudeTier';
import { isUsablePerson } from '../../members/npc/isUsablePerson';
import type { NpcSpecialty } from '../../members/npc/NpcSpecialty';
import { readEntries, type WorldFields } from '../WorldFields';

/** One fighter of a group on the map. */
export interface WorldNpcGroupMember {
  id: string;
  /** The unsigned 32-bit seed that the NPC was generated from. */
  seed: number;
  aptitudeTier: AptitudeTier;
  specialty: NpcSpecialty;
  isLeader: boolean;
  /** Saved with the group, except for a force's member, whose record is in the roster and is linked after a load. */
  disciple: DiscipleRecord;
  /** Id of the roster member's record, for members of a force. */
  sourceForceMemberId?: string;
}

/** A party of enemies that stands on a cell of the map. */
export interface WorldNpcGroup {
  id: string;
  cellId: string;
  locationName: string;
  /** A `DangerLevel` label. */
  danger: string;
  /** Set only for groups generated for a commission. */
  taskGrade?: Grade;
  createdAtMonth: number;
  members: WorldNpcGroupMember[];
  /** 1 if the commission cleanup may remove the group. */
  taskCleanupVersion?: number;
  sourceLocalControllerCellId?: string;
  sourceForceId?: string;
  sourceForceDefenseDeploymentIds?: string[];
  defeatedAtMonth?: number;
}

declare module '../WorldState' {
  interface WorldState {
    wildNpcGroups?: Record<string, WorldNpcGroup>;
  }
}

export const isOwnFighter = shape<WorldNpcGroupMember>(
  texts('id'),
  numbers('seed'),
  each(isUsablePerson, 'disciple'),
);
/** Its record is stored in the force's roster. */
const isLentFighter = shape<WorldNpcGroupMember>(texts('id', 'sourceForceMemberId'));

const isGroup = shape<WorldNpcGroup>(texts('id', 'cellId', 'locationName'), numbers('createdAtMonth'));
const hasOwnFighters = shape<WorldNpcGroup>(each(listOf(isOwnFighter), 'members'));
const hasLentFighters = shape<WorldNpcGroup>(
  texts('sourceForceId'),
  each(
    listOf(member => isLentFighter(member) || isOwnFighter(member)),
    'members',
  ),
);

function isUsableGroup(group: unknown): group is WorldNpcGroup {
  return isGroup(group) && (hasOwnFighters(group) || hasLentFighters(group));
}

export const npcGroupFields = {
  wildNpcGroups: { read: readEntries(isUsableGroup) },
} satisfies Partial<WorldFields>;
