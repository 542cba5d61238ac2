import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import type { TaskContentType } from '../catalog/SectTaskPrototype';
import type { TaskEntry } from '../TaskEntry';

export type TaskKindName =
  | 'routine'
  | 'board_fight'
  | 'exploration'
  | 'conquest'
  | 'garrison'
  | 'fixed_formation'
  | 'envoy'
  | 'negotiation'
  | 'cave'
  | 'secret_realm'
  | 'beast_tide';

type KindFields = Partial<Pick<TaskEntry, 'prototypeId' | 'sourceType' | 'localNegotiationApproach'>>;

/** Work of any other content is routine. */
const KINDS_BY_CONTENT: Partial<Record<TaskContentType, TaskKindName>> = {
  combat: 'board_fight',
  world_exploration: 'exploration',
  world_conquest: 'conquest',
  world_garrison: 'garrison',
  world_fixed_formation_deploy: 'fixed_formation',
  world_diplomacy: 'envoy',
  world_cave_expedition: 'cave',
  world_secret_realm_expedition: 'secret_realm',
};

/** An entry whose definition no longer exists counts as routine work, so that its team still comes home. */
export function getKindName({ prototypeId, sourceType, localNegotiationApproach }: KindFields): TaskKindName {
  // A fight against beasts borrows a definition of the board's.
  if (sourceType === 'beast_tide') return 'beast_tide';
  const prototype = getSectTaskPrototype(prototypeId ?? '');
  const kind = (prototype && KINDS_BY_CONTENT[prototype.contentType]) ?? 'routine';
  return kind === 'envoy' && localNegotiationApproach ? 'negotiation' : kind;
}

/** Whether a commission, on the board or under way, is of one of these kinds. */
export function isKind(task: KindFields, ...kinds: readonly TaskKindName[]): boolean {
  return kinds.includes(getKindName(task));
}
