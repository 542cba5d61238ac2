/*
 * Gives access to the secret realms of the current save and pairs them with their openings as
 * rounds. The lookups go through `getRealmState`, which first brings the member ids of the sect's
 * parties in line with the loaded records, so callers don't meet the old ids. Without any state
 * the lists are empty and the single lookups give null.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import type { SecretRealm, SecretRealmOpening, SecretRealmRound, WorldSecretRealmState } from './SecretRealm';
import { getCurrentOpening, getPlayerParty } from './WorldSecretRealmRules';

export const realmChanges = new ListenerSet('WorldSecretRealmService');

/** Replaces the ids that the sect's founders had before this load. */
function relinkPlayerParty(opening: SecretRealmOpening): void {
  const party = getPlayerParty(opening);
  if (!party) return;
  const { memberIds, memberRosterIndices } = party;
  // `memberRosterIndices` runs parallel to `memberIds`: the id at place 2 takes the record whose
  // roster index is at place 2. The destructured `memberIds` remains the old list, so old ids are
  // still found after the loop below has replaced `party.memberIds`. An id without a matching
  // record stays as it is.
  const relink = (id: string) =>
    DiscipleRepository.getByRosterIndex(memberRosterIndices?.[memberIds.indexOf(id)])?.id ?? id;
  for (const field of ['memberIds', 'eligibleIds', 'entrantIds'] as const) {
    if (party[field]) party[field] = party[field].map(relink);
  }
  for (const reward of party.rewards ?? []) reward.memberId = relink(reward.memberId);
  const team = opening.tournament?.teams.find(({ partyId }) => partyId === party.id);
  if (team) team.eligibleIds = team.eligibleIds.map(relink);
}

const relinkOnce = perSave(save => {
  for (const { openings } of save?.world.secretRealms?.realms ?? []) openings.forEach(relinkPlayerParty);
});

/** Null until the service has been started for this game. */
export function getRealmState(): WorldSecretRealmState | null {
  relinkOnce();
  return getCurrentSave()?.world.secretRealms ?? null;
}

export function listRealms(): SecretRealm[] {
  return getRealmState()?.realms ?? [];
}

export function findRealm(id: string): SecretRealm | null {
  return listRealms().find(realm => realm.id === id) ?? null;
}

/** Every opening of every realm, including those still to come. */
export function listRounds(): SecretRealmRound[] {
  return listRealms().flatMap(realm => realm.openings.map(opening => ({ realm, opening })));
}

export function getCurrentRound(realm: SecretRealm | null): SecretRealmRound | null {
  const opening = realm && getCurrentOpening(realm);
  return opening && { realm, opening };
}

export function listCurrentRounds(): SecretRealmRound[] {
  return listRealms().flatMap(realm => getCurrentRound(realm) ?? []);
}
