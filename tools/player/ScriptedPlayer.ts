import { fnv1a32, mulberry32 } from '../../src/base/random';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { AUCTION_MOVES } from './auctions';
import { AUTONOMY_MOVES } from './autonomy';
import { BEAST_TIDE_MOVES } from './beastTides';
import { BUILDING_MOVES } from './buildings';
import { CATALOG_MOVES } from './catalogs';
import { CAVE_MOVES } from './caves';
import { COMMISSION_MOVES } from './commissions';
import { CONQUEST_MOVES } from './conquests';
import { DEPLOYMENT_MOVES } from './deployment';
import { DIPLOMACY_MOVES } from './diplomacy';
import { ENVOY_MOVES } from './envoys';
import { EXPEDITION_MOVES } from './expeditions';
import { GATE_MOVES } from './gate';
import { GROWTH_MOVES } from './growth';
import { JOURNEY_MOVES } from './journeys';
import type { Move } from './Move';
import { MEMBER_MOVES } from './members';
import { OFFICE_MOVES } from './offices';
import { PILL_MOVES } from './pills';
import { PLATFORM_MOVES } from './platforms';
import { PRODUCTION_MOVES } from './production';
import { QUEST_MOVES } from './quest';
import { SECRET_REALM_MOVES } from './secretRealms';
import { SECT_MOVES } from './sect';
import { TERRITORY_MOVES } from './territory';
import { TOURNAMENT_MOVES } from './tournament';
import { TRADE_MOVES } from './trade';
import { TRAINING_MOVES } from './training';
import { VISITOR_MOVES } from './visitors';
import { WAR_MOVES } from './wars';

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
        const outcome = await move.play(random);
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
