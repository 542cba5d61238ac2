import { auctionTravellers } from './sources/auctionTravellers';
import { beastTides } from './sources/beastTides';
import { caveSeekers } from './sources/caveSeekers';
import { commissionTeams } from './sources/commissionTeams';
import { conquestEnemies } from './sources/conquestEnemies';
import { envoys } from './sources/envoys';
import { forceDefenders } from './sources/forceDefenders';
import { journeys } from './sources/journeys';
import { kunlunTeam } from './sources/kunlunTeam';
import { loneReturns } from './sources/loneReturns';
import { npcArmies } from './sources/npcArmies';
import { realmParties } from './sources/realmParties';
import type { TravellerSource } from './Traveller';

/**
 * Every family of travellers. Where markers overlap, those in a battle are drawn on top and take the tap, then the
 * player's enemies, then the earlier family: secret-realm parties, journeys, teams, beast tides, defenders, lone
 * returns, enemies, envoys, cave seekers, then all others.
 */
export const TRAVELLER_SOURCES: readonly TravellerSource[] = [
  realmParties,
  journeys,
  commissionTeams,
  beastTides,
  forceDefenders,
  loneReturns,
  conquestEnemies,
  envoys,
  caveSeekers,
  auctionTravellers,
  kunlunTeam,
  npcArmies,
];
