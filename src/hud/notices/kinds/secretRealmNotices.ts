/*
 * Leads secret realm notices to the realm's panel, each kind on its own page. The entry decision
 * is a separate notice with a higher priority and fewer reasons to wait; the other one carries
 * openings and results and can be told as toasts. Both share `open`.
 */
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { SecretRealmNotice } from '../../../events/secret_realms/SecretRealm';
import type { RealmPage } from '../../../events/secret_realms/screens/RealmScreen';
import { WorldSecretRealmPanel } from '../../../events/secret_realms/screens/WorldSecretRealmPanel';
import { WorldSecretRealmService as Realms } from '../../../events/secret_realms/WorldSecretRealmService';
import type { HUDRootBottomNav } from '../../HUDRootBottomNav';
import { isPlayerOccupied, type WorldNoticeKind } from '../WorldNoticeKind';

const PAGES = { opening: 'details', decision: 'entry', result: 'journey' } as const;

export function showSecretRealm(realmId: string, hub: HUDRootBottomNav, page?: RealmPage) {
  return WorldSecretRealmPanel.show(realmId, ({ x, y }) => void hub.showOnWorldMap({ x, y }), page);
}

function open(notice: SecretRealmNotice, hub: HUDRootBottomNav) {
  // Acknowledged as the panel opens, so no answer inside the panel is needed for it.
  Realms.acknowledge(notice);
  return showSecretRealm(notice.realm.id, hub, PAGES[notice.kind]);
}

/** The clock stands until the entrants are chosen, so this opens over any panel. */
export const SECRET_REALM_DECISION_NOTICE: WorldNoticeKind<SecretRealmNotice> = {
  name: 'SecretRealmDecisionNotice',
  findPending: () => Realms.requiredEntryDecision(),
  route: () => null,
  acknowledge: notice => Realms.acknowledge(notice),
  // A requested pause is no reason to wait here, since the decision itself stops the clock;
  // `isPlayerOccupied` would hold it back for that very pause.
  isHeldBack: () => GameTimeService.isPausedSimulationInProgress(),
  open,
};

export const SECRET_REALM_NOTICE: WorldNoticeKind<SecretRealmNotice> = {
  name: 'SecretRealmNotice',
  findPending: () => Realms.pendingNotice(),
  route({ kind, realm: { name } }) {
    // A decision found through this notice has no route either, so it is never acknowledged by a
    // toast.
    if (kind === 'decision') return null;
    const toast =
      kind === 'opening' ? `${name}开启预告已发布，可在宗门事务查看` : `${name}本轮秘境修炼已结算`;
    return { item: 'secretRealm', toast };
  },
  acknowledge: notice => Realms.acknowledge(notice),
  isHeldBack: hub => isPlayerOccupied(hub) || GameTimeService.isPausedSimulationInProgress(),
  open,
};
