import { AUCTION_AFFAIRS } from '../auction/auctionAffairs';
import { BEAST_TIDE_AFFAIRS } from '../beast_tides/beastTideAffairs';
import { CAVE_AFFAIRS } from '../caves/caveAffairs';
import { EXPEDITION_AFFAIRS, REQUEST_AFFAIRS } from '../envoys/envoyAffairs';
import { SECRET_REALM_AFFAIRS } from '../secret_realms/secretRealmAffairs';
import { TOURNAMENT_AFFAIRS } from '../tournament/tournamentAffairs';
import { AGREEMENT_AFFAIRS } from '../trade/agreementAffairs';
import { MERCHANT_AFFAIRS, WANDERER_AFFAIRS } from '../visitors/visitorAffairs';
import type { AffairSource } from './AffairSource';

/** The order decides the ids of affairs that open together. */
export const AFFAIR_SOURCES: readonly AffairSource[] = [
  CAVE_AFFAIRS,
  SECRET_REALM_AFFAIRS,
  AUCTION_AFFAIRS,
  REQUEST_AFFAIRS,
  AGREEMENT_AFFAIRS,
  EXPEDITION_AFFAIRS,
  WANDERER_AFFAIRS,
  MERCHANT_AFFAIRS,
  BEAST_TIDE_AFFAIRS,
  TOURNAMENT_AFFAIRS,
];
