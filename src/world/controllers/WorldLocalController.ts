/*
 * Describes the group that holds a cell and stores such groups in the world state, keyed by cell
 * id. One list of kinds feeds both the type and the check on stored data. That check names the id,
 * cell id, name, kind and members; the remaining fields, `danger` and `createdAtMonth` included,
 * are not covered, so code that reads them from a save cannot rely on them.
 */
import { each, listOf, oneOf, shape, texts } from '../../base/shapes';
import { isOwnFighter, type WorldNpcGroupMember } from '../groups/WorldNpcGroup';
import { readEntries, type WorldFields } from '../WorldFields';

const WORLD_LOCAL_CONTROLLER_KINDS = [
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

declare module '../WorldState' {
  interface WorldState {
    /** By cell id. */
    localControllers: Record<string, WorldLocalController>;
  }
}

const isUsableController = shape<WorldLocalController>(
  texts('id', 'cellId', 'name'),
  each(oneOf(...WORLD_LOCAL_CONTROLLER_KINDS), 'kind'),
  each(listOf(isOwnFighter), 'members'),
);

/**
 * `satisfies` checks this against `WorldFields` without widening its type.
 */
export const localControllerFields = {
  localControllers: { start: {}, read: readEntries(isUsableController) },
} satisfies Partial<WorldFields>;
