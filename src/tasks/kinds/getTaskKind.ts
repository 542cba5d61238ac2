import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import type { TaskEntry } from '../TaskEntry';
import { CAVE_KIND, SECRET_REALM_KIND } from './adventures';
import { ENVOY_KIND, NEGOTIATION_KIND } from './envoys';
import { BEAST_TIDE_KIND, BOARD_FIGHT_KIND, CONQUEST_KIND } from './fights';
import { GARRISON_KIND } from './garrisons';
import { EXPLORATION_KIND, FIXED_FORMATION_KIND, ROUTINE_KIND } from './routines';
import type { TaskKind } from './TaskKind';

/** An entry whose definition no longer exists counts as routine work, so that its team still comes home. */
export function getTaskKind(task: TaskEntry): TaskKind {
  if (task.sourceType === 'beast_tide') return BEAST_TIDE_KIND;
  switch (getSectTaskPrototype(task.prototypeId)?.contentType) {
    case 'combat':
      return BOARD_FIGHT_KIND;
    case 'world_conquest':
      return CONQUEST_KIND;
    case 'world_garrison':
      return GARRISON_KIND;
    case 'world_exploration':
      return EXPLORATION_KIND;
    case 'world_fixed_formation_deploy':
      return FIXED_FORMATION_KIND;
    case 'world_diplomacy':
      return task.localNegotiationApproach ? NEGOTIATION_KIND : ENVOY_KIND;
    case 'world_cave_expedition':
      return CAVE_KIND;
    case 'world_secret_realm_expedition':
      return SECRET_REALM_KIND;
    default:
      return ROUTINE_KIND;
  }
}
