/*
 * Turns the secret realm part of a saved world into usable state, from the top down: the state
 * reads its realms, a realm its openings, an opening its parties. A reader that returns null gives
 * up its whole entry, while lesser damage is met with a default or by removing one optional field.
 * The result is exported as an entry for the world's field readers, and the merged declaration
 * adds the matching property to `WorldState`.
 */
import {
  isNumber,
  isOneOf,
  isText,
  readFields,
  readList,
  readNumber,
  readText,
  readWhole,
} from '../../base/fields';
import { dropUnsoundFields, each, listOf, numbers, shape, texts } from '../../base/shapes';
import { isUsableTimeline } from '../../world/terrain/WorldTravelRules';
import type { WorldFields } from '../../world/WorldFields';
import type {
  SecretRealm,
  SecretRealmOpening,
  SecretRealmParty,
  SecretRealmTrainingReward,
  WorldSecretRealmState,
} from './SecretRealm';
import { SECRET_REALM_ATTRIBUTES } from './WorldSecretRealmRules';

declare module '../../world/WorldState' {
  interface WorldState {
    secretRealms?: WorldSecretRealmState;
  }
}

const PARTY_STATES = ['travelling', 'waiting', 'choosing', 'training', 'returning', 'returned'];

const isReward = shape<SecretRealmTrainingReward>(
  texts('memberId', 'memberName'),
  numbers('before', 'gain', 'after'),
);

function readParty(stored: unknown): SecretRealmParty | null {
  const party = readFields(stored) as SecretRealmParty;
  // Only these two ids are vital. The other fields get a default or are dropped, so one bad value
  // doesn't cost the whole party.
  if (typeof party.id !== 'string' || typeof party.forceId !== 'string') return null;
  party.memberIds = readList(party.memberIds, id => (typeof id === 'string' ? id : null));
  party.departedAt = readNumber(party.departedAt, 0);
  // Falls back on the departure month, which must therefore be read first.
  party.arrivesAt = readNumber(party.arrivesAt, party.departedAt);
  party.travelMonths = readNumber(party.travelMonths, 0);
  // A damaged party still has to come home, or its members would stay away for ever.
  if (!isOneOf(party.state, PARTY_STATES)) party.state = 'waiting';
  party.name = readText(party.name, '');
  party.originX = readNumber(party.originX, 0);
  party.originY = readNumber(party.originY, 0);
  return dropUnsoundFields(
    party,
    each(listOf(isReward), 'rewards'),
    each(listOf(isText), 'eligibleIds', 'entrantIds'),
    each(Array.isArray, 'memberRosterIndices'),
    each(isUsableTimeline, 'timeline'),
    numbers('rank', 'wins', 'matches', 'slots', 'trainingEndsAt', 'returnStartedAt'),
    texts('summary'),
  );
}

function readOpening(stored: unknown): SecretRealmOpening | null {
  const opening = readFields(stored) as SecretRealmOpening;
  if (!isNumber(opening.index) || !isNumber(opening.opensAt)) return null;
  opening.parties = readList(opening.parties, readParty);
  // Removed whole if its teams aren't a list, since relinking the member ids later searches that
  // list.
  if (!Array.isArray(opening.tournament?.teams)) delete opening.tournament;
  dropUnsoundFields(
    opening,
    each(listOf(isText), 'rankedPartyIds'),
    numbers('playerSectLevel', 'realmCeiling', 'entryAt', 'totalSlots'),
  );
  return opening;
}

function readRealm(stored: unknown): SecretRealm | null {
  const realm = readFields(stored) as SecretRealm;
  const { id, name, attribute, x, y, realmCeiling, appearedAt, expiresAt } = realm;
  if (![id, name].every(isText) || !isOneOf(attribute, SECRET_REALM_ATTRIBUTES)) return null;
  // There is no default for a realm's place, dates or ceiling: one bad number discards it with all
  // its openings.
  if (![x, y, realmCeiling, appearedAt, expiresAt].every(isNumber)) return null;
  realm.openings = readList(realm.openings, readOpening);
  return realm;
}

/** Repairs in place, and drops the realms, openings and parties that can't be used. */
function repairState(stored: unknown): WorldSecretRealmState | undefined {
  const state = readFields(stored) as WorldSecretRealmState;
  if (!Array.isArray(state.realms)) return undefined;
  // Counted before the next line drops any realm: with five stored and two unusable, the fallback
  // is still 5.
  state.sequence = readWhole(state.sequence, state.realms.length);
  state.realms = readList(state.realms, readRealm);
  state.randomState = readWhole(state.randomState, 1, 1);
  state.nextAppearanceAt = readNumber(state.nextAppearanceAt, 0);
  return state;
}

export const secretRealmFields = {
  secretRealms: { read: repairState },
} satisfies Partial<WorldFields>;
