import { fnv1a32, mulberry32 } from '../../src/base/random';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { RosterWatch } from '../invariants/RosterWatch';
import { AUCTION_MOVES } from './events/auctions';
import { BEAST_TIDE_MOVES } from './events/beastTides';
import { CAVE_MOVES } from './events/caves';
import { ENVOY_MOVES } from './events/envoys';
import { SECRET_REALM_MOVES } from './events/secretRealms';
import { TOURNAMENT_MOVES } from './events/tournament';
import { VISITOR_MOVES } from './events/visitors';
import type { Move } from './Move';
import { GATE_MOVES } from './members/gate';
import { GROWTH_MOVES } from './members/growth';
import { JOURNEY_MOVES } from './members/journeys';
import { MEMBER_MOVES } from './members/members';
import { PILL_MOVES } from './members/pills';
import { TRAINING_MOVES } from './members/training';
import { BUILDING_MOVES } from './sect/buildings';
import { CATALOG_MOVES } from './sect/catalogs';
import { OFFICE_MOVES } from './sect/offices';
import { PLATFORM_MOVES } from './sect/platforms';
import { PRODUCTION_MOVES } from './sect/production';
import { QUEST_MOVES } from './sect/quest';
import { SECT_MOVES } from './sect/sect';
import { AUTONOMY_MOVES } from './teams/autonomy';
import { COMMISSION_MOVES } from './teams/commissions';
import { DEPLOYMENT_MOVES } from './teams/deployment';
import { EXPEDITION_MOVES } from './teams/expeditions';
import { CONQUEST_MOVES } from './world/conquests';
import { DIPLOMACY_MOVES } from './world/diplomacy';
import { TERRITORY_MOVES } from './world/territory';
import { TRADE_MOVES } from './world/trade';
import { WAR_MOVES } from './world/wars';

/** One line for each file of moves. Within a month, moves are tried in this order. */
const MOVES: readonly Move[] = [
  ...CONQUEST_MOVES,
  ...QUEST_MOVES,
  ...SECT_MOVES,
  ...GATE_MOVES,
  ...BUILDING_MOVES,
  ...OFFICE_MOVES,
  ...MEMBER_MOVES,
  ...PILL_MOVES,
  ...GROWTH_MOVES,
  ...JOURNEY_MOVES,
  ...COMMISSION_MOVES,
  ...EXPEDITION_MOVES,
  ...CAVE_MOVES,
  ...TERRITORY_MOVES,
  ...DIPLOMACY_MOVES,
  ...TRADE_MOVES,
  ...ENVOY_MOVES,
  ...TOURNAMENT_MOVES,
  ...WAR_MOVES,
  ...AUCTION_MOVES,
  ...BEAST_TIDE_MOVES,
  ...VISITOR_MOVES,
  ...SECRET_REALM_MOVES,
  ...DEPLOYMENT_MOVES,
  ...AUTONOMY_MOVES,
  ...PLATFORM_MOVES,
  ...PRODUCTION_MOVES,
  ...TRAINING_MOVES,
  ...CATALOG_MOVES,
];

export interface MoveCount {
  name: string;
  tried: number;
  succeeded: number;
  /** How often there was nothing to try the move on. */
  noTarget: number;
}

/**
 * The frequent moves build the sect up. The rare ones are made at random, even to its harm, so that every operation gets
 * its turn. The same seed plays the same game.
 */
export class ScriptedPlayer {
  private readonly entries;
  private readonly rosterWatch = new RosterWatch();

  constructor(seed: number) {
    // Each move has its own random source, so that adding a move doesn't change the rolls of the others.
    this.entries = MOVES.map(move => ({
      move,
      random: mulberry32(fnv1a32(`${seed}:${move.name}`)),
      count: { name: move.name, tried: 0, succeeded: 0, noTarget: 0 },
    }));
  }

  get counts(): MoveCount[] {
    return this.entries.map(({ count }) => count);
  }

  /** Makes this month's moves and returns the names of those that the game accepted. */
  async playMonth(): Promise<string[]> {
    const accepted: string[] = [];
    for (const { move, random, count } of this.entries) {
      const tries = Math.floor(move.timesPerYear / MONTHS_PER_YEAR + random());
      for (let i = 0; i < tries; i++) {
        const outcome = await this.rosterWatch.watch(move.name, async () => move.play(random));
        count.tried++;
        if (outcome === null) count.noTarget++;
        if (!outcome) continue;
        count.succeeded++;
        accepted.push(move.name);
      }
    }
    return accepted;
  }
}
