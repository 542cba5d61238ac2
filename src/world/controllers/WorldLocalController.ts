import type { WorldNpcGroupMember } from '../groups/WorldNpcGroup';

export const WORLD_LOCAL_CONTROLLER_KINDS = [
  'wild_beast',
  'yaoxiu',
  'rogue_cultivators',
  'evil_cultivators',
  'cultivation_family',
  'cultivator_union',
] as const;
export type WorldLocalControllerKind = (typeof WORLD_LOCAL_CONTROLLER_KINDS)[number];

/** The group that holds a cell which belongs to no force. */
export interface WorldLocalController {
  id: string;
  cellId: string;
  name: string;
  kind: WorldLocalControllerKind;
  /** A `DangerLevel` label. */
  danger: string;
  createdAtMonth: number;
  members: WorldNpcGroupMember[];

  defeatedAtMonth?: number;
  /** `player`, a force id, or `beast_tide` in older games. */
  defeatedBy?: string;
  expelledSurvivorCount?: number;
  submittedAtMonth?: number;
  submittedBy?: 'player';
  submittedApproach?: string;
  negotiationCooldownUntilMonth?: number;
  /** Older games only. */
  fallenMembers?: { member: WorldNpcGroupMember }[];
}
