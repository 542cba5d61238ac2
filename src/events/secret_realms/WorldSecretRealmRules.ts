// Not built yet: the rules of secret realms; until then only who may enter one.
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { SecretRealm, SecretRealmOpening } from './SecretRealm';

export function getSecretRealmCeiling(realm: SecretRealm, opening: SecretRealmOpening): number {
  return opening.realmCeiling ?? realm.realmCeiling;
}

export function canEnterSecretRealm({ status, realm }: DiscipleRecord, ceiling: number): boolean {
  return status !== 'fallen' && status !== 'injured' && realm <= ceiling;
}
