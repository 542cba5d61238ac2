/*
 * Follows the openings of secret realms and picks the entrants when a choice is required. Most
 * states look for the player's party within the running openings; 'realm-announced' instead asks
 * whether some realm has no reason against a dispatch.
 */
import { listRounds } from '../../../src/events/secret_realms/realmState';
import type { SecretRealmParty } from '../../../src/events/secret_realms/SecretRealm';
import { isOpeningFinished } from '../../../src/events/secret_realms/WorldSecretRealmRules';
import { WorldSecretRealmService as Realms } from '../../../src/events/secret_realms/WorldSecretRealmService';
import type { EventRow } from '../EventRow';

/**
 * An opening counts from its notification until it is finished.
 */
const listRunning = () =>
  listRounds().filter(({ opening }) => opening.notified && !isOpeningFinished(opening));

const isPartyIn = (state: SecretRealmParty['state']) => () =>
  listRunning().some(({ opening }) => Realms.playerParty(opening)?.state === state);

export const SECRET_REALM_EVENTS: EventRow = {
  name: 'secret realm opening',
  // The index keeps two openings of the same realm apart, as in 'x:1' and 'x:2'.
  listRunning: () => listRunning().map(({ realm, opening }) => `${realm.id}:${opening.index}`),
  states: {
    'realm-announced': () => Realms.list().some(realm => Realms.dispatchReason(realm) === null),
    'realm-travelling': isPartyIn('travelling'),
    'realm-waiting': isPartyIn('waiting'),
    'realm-choosing': isPartyIn('choosing'),
    'realm-training': isPartyIn('training'),
    'realm-returning': isPartyIn('returning'),
  },
  answer() {
    const decision = Realms.requiredEntryDecision();
    if (!decision) return;
    const { realm, opening } = decision;
    const ids = Realms.listPossibleEntrants(realm, opening).map(({ id }) => id);
    // Takes entrants in the order listed, up to the party's slots: with 3 slots and 5 candidates
    // the first three go. With fewer candidates than slots, all of them go.
    Realms.selectEntrants(realm.id, ids.slice(0, Realms.playerParty(opening)!.slots));
  },
};
