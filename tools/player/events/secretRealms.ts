/*
 * Notices are acknowledged, parties are sent to realms that accept them, and a few parties are
 * called back early. Sending doesn't depend on the notice having been read by the move above it.
 */
import { rollBetween } from '../../../src/base/random';
import {
  canEnterSecretRealm,
  getSecretRealmCeiling,
  SECRET_REALM_MEMBER_LIMIT,
} from '../../../src/events/secret_realms/WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../../../src/events/secret_realms/WorldSecretRealmService';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { type Move, withOneOf } from '../Move';

/** An opening is announced for 18 months, so at these rates some are ignored and some abandoned. */
export const SECRET_REALM_MOVES: readonly Move[] = [
  {
    name: "read a secret realm's notice",
    timesPerYear: 6,
    play() {
      const notice = Realms.pendingNotice();
      if (notice) Realms.acknowledge(notice);
      return notice && true;
    },
  },
  {
    name: 'send a party to a secret realm',
    timesPerYear: 2,
    play(random) {
      // A null reason means that nothing stands in the way of a dispatch.
      const open = Realms.list().filter(realm => Realms.dispatchReason(realm) === null);
      return withOneOf(random, open, realm => {
        const ceiling = getSecretRealmCeiling(realm, Realms.currentOpening(realm));
        // The ceiling belongs to the realm's current opening. Members are checked against it
        // before the list is cut, so those who may not enter take up no places in the party.
        const memberIds = Dispatch.listAvailableMembers()
          .filter(member => canEnterSecretRealm(member, ceiling))
          .slice(0, rollBetween(random, 1, SECRET_REALM_MEMBER_LIMIT))
          .map(({ id }) => id);
        return Dispatch.dispatchWorldSecretRealmExpedition(realm.id, memberIds).ok;
      });
    },
  },
  {
    name: 'recall a party from a secret realm',
    timesPerYear: 0.15,
    // The active tasks include other kinds of work, and only those with a secret realm's id are
    // considered. At this rate a try comes about once in 80 months.
    play(random) {
      const tasks = TaskRepository.listActive().filter(({ secretRealmId }) => secretRealmId);
      return withOneOf(random, tasks, ({ id }) => WorldRealtimeCombatService.recallTask(id).ok);
    },
  },
];
