import type { Grade } from '../../base/Grade';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { AptitudeTier } from '../../members/npc/AptitudeTier';
import type { NpcSpecialty } from '../../members/npc/NpcSpecialty';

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
