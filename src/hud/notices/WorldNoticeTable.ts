import { AUCTION_BIDDING_NOTICE, AUCTION_INVITATION_NOTICE } from './kinds/auctionNotices';
import { BEAST_TIDE_NOTICE } from './kinds/beastTideNotice';
import { CAVE_APPEARANCE_NOTICE, CAVE_DECISION_NOTICE } from './kinds/caveNotices';
import { ENVOY_REQUEST_NOTICE } from './kinds/envoyNotice';
import { FORCE_SETTLEMENT_NOTICE } from './kinds/forceSettlementNotice';
import {
  KUNLUN_ARRIVAL_NOTICE,
  KUNLUN_INVITATION_NOTICE,
  KUNLUN_OPENING_NOTICE,
} from './kinds/kunlunNotices';
import { SECRET_REALM_DECISION_NOTICE, SECRET_REALM_NOTICE } from './kinds/secretRealmNotices';
import { WANDERING_MERCHANT_NOTICE } from './kinds/wanderingMerchantNotice';
import { FORCE_FALL_NOTICE, PLAYER_THREAT_NOTICE } from './kinds/warNotices';
import type { WorldNoticeKind } from './WorldNoticeKind';

/** Every kind of world notice. When several are pending, the first in this list opens first. */
export const WORLD_NOTICES: readonly WorldNoticeKind[] = [
  SECRET_REALM_DECISION_NOTICE,
  FORCE_SETTLEMENT_NOTICE,
  BEAST_TIDE_NOTICE,
  AUCTION_BIDDING_NOTICE,
  PLAYER_THREAT_NOTICE,
  CAVE_DECISION_NOTICE,
  FORCE_FALL_NOTICE,
  CAVE_APPEARANCE_NOTICE,
  ENVOY_REQUEST_NOTICE,
  AUCTION_INVITATION_NOTICE,
  SECRET_REALM_NOTICE,
  KUNLUN_OPENING_NOTICE,
  KUNLUN_INVITATION_NOTICE,
  WANDERING_MERCHANT_NOTICE,
  KUNLUN_ARRIVAL_NOTICE,
];
