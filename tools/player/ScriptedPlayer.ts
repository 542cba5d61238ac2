import { fnv1a32, mulberry32 } from '../../src/base/random';
import { MONTHS_PER_YEAR } from '../../src/core/time/calendar';
import { BUILDING_MOVES } from './buildings';
import { CATALOG_MOVES } from './catalogs';
import { COMMISSION_MOVES } from './commissions';
import { DEPLOYMENT_MOVES } from './deployment';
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
import { SECT_MOVES } from './sect';
import { TRAINING_MOVES } from './training';

/** One line for each file of moves. Within a month, moves are tried in this order. */
const MOVES: readonly Move[] = [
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
  ...DEPLOYMENT_MOVES,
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

/** Plays at random, but the same way for the same seed. */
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
