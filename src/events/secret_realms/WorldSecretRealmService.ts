// Not built yet: secret realms and their calendar; until then none opens.
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import type { SecretRealm, SecretRealmOpening } from './SecretRealm';

export class WorldSecretRealmService {
  static ensureStarted(_cells: WorldMapCellData): void {}

  static get(_id: string): SecretRealm | null {
    return null;
  }

  /** The latest opening that has been announced, otherwise the first. */
  static currentOpening(realm: SecretRealm): SecretRealmOpening | null {
    return realm.openings.findLast(({ notified }) => notified) ?? realm.openings[0] ?? null;
  }

  /** Why the sect can't send a team to this opening. */
  static dispatchReason(_realm: SecretRealm, _opening: SecretRealmOpening): string | null {
    return '本轮入口已关闭，请等待下次预告';
  }

  static attachPlayerTask(_realm: SecretRealm, _opening: SecretRealmOpening, _taskId: string): void {}

  static syncRecalledTask(_task: ActiveTaskEntry, _hasArrived: boolean): void {}
}
