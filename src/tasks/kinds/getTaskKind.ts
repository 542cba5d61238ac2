/*
 * Looks up the rules for a commission: its kind name is derived from the entry on each call and
 * then picks one shared rule object from a table.
 */
import type { TaskEntry } from '../TaskEntry';
import { CAVE_KIND, SECRET_REALM_KIND } from './adventures';
import { ENVOY_KIND, NEGOTIATION_KIND } from './envoys';
import { BEAST_TIDE_KIND, BOARD_FIGHT_KIND, CONQUEST_KIND } from './fights';
import { GARRISON_KIND } from './garrisons';
import { getKindName, type TaskKindName } from './isKind';
import { EXPLORATION_KIND, FIXED_FORMATION_KIND, ROUTINE_KIND } from './routines';
import type { TaskKind } from './TaskKind';

/**
 * The Record type demands an entry for each kind name, so a newly added name won't compile until
 * it is listed here.
 */
const KINDS: Readonly<Record<TaskKindName, TaskKind>> = {
  routine: ROUTINE_KIND,
  board_fight: BOARD_FIGHT_KIND,
  exploration: EXPLORATION_KIND,
  conquest: CONQUEST_KIND,
  garrison: GARRISON_KIND,
  fixed_formation: FIXED_FORMATION_KIND,
  envoy: ENVOY_KIND,
  negotiation: NEGOTIATION_KIND,
  cave: CAVE_KIND,
  secret_realm: SECRET_REALM_KIND,
  beast_tide: BEAST_TIDE_KIND,
};

export const getTaskKind = (task: TaskEntry): TaskKind => KINDS[getKindName(task)];
