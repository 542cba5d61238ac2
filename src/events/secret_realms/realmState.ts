import { ListenerSet } from '../../base/ListenerSet';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { repairSecretRealms } from './repair';
import type { SecretRealm, SecretRealmRound, WorldSecretRealmState } from './SecretRealm';
import { getCurrentOpening } from './WorldSecretRealmRules';

export const realmChanges = new ListenerSet('WorldSecretRealmService');

const repairOnce = perSave(save => save && repairSecretRealms(save.world));

/** Null until the service has been started for this game. */
export function getRealmState(): WorldSecretRealmState | null {
  repairOnce();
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
