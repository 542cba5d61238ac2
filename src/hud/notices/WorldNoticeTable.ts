import type { WorldNoticeKind } from './WorldNoticeKind';
import { FORCE_FALL_NOTICE, PLAYER_THREAT_NOTICE } from './warNotices';

/** Every kind of world notice. When several are pending, the first in this list opens first. */
export const WORLD_NOTICES: readonly WorldNoticeKind[] = [
  // Not built yet: force settlement, beast tide, auction bidding.
  PLAYER_THREAT_NOTICE,
  // Not built yet: cave decision.
  FORCE_FALL_NOTICE,
  // Not built yet: cave appearance, envoy request, auction invitation, secret realm, Kunlun opening and invitation,
  // wandering merchant, Kunlun arrival.
];
