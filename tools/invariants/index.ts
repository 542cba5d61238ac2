/*
 * Joins the invariants of the separate areas into one list, runs them on the loaded save and turns
 * a failure into printable text. checkInvariants gathers what the checks yield and labels it with
 * the invariant's name; formatBrokenInvariant renders one such result. Results come in the order
 * of the list, and a new group of invariants has no effect until it is spread into it.
 */
import { inspect } from 'node:util';
import { getCurrentSave } from '../../src/core/save/currentSave';
import { BREAKDOWN_INVARIANTS } from './breakdowns';
import { CHRONICLE_INVARIANTS } from './chronicle';
import { CORE_INVARIANTS } from './core';
import { AFFAIR_INVARIANTS } from './events/affairs';
import { AUCTION_INVARIANTS } from './events/auctions';
import { BEAST_TIDE_INVARIANTS } from './events/beastTides';
import { CAVE_INVARIANTS } from './events/caves';
import { SECRET_REALM_INVARIANTS } from './events/secretRealms';
import { TOURNAMENT_INVARIANTS } from './events/tournament';
import type { Invariant, Violation } from './Invariant';
import { GATE_INVARIANTS } from './members/gate';
import { GROWTH_INVARIANTS } from './members/growth';
import { JOURNEY_INVARIANTS } from './members/journeys';
import { MEMBER_INVARIANTS } from './members/members';
import { PILL_INVARIANTS } from './members/pills';
import { TRAINING_INVARIANTS } from './members/training';
import { CATALOG_INVARIANTS } from './sect/catalogs';
import { GOVERNMENT_INVARIANTS } from './sect/government';
import { PLATFORM_INVARIANTS } from './sect/platforms';
import { PRODUCTION_INVARIANTS } from './sect/production';
import { QUEST_INVARIANTS } from './sect/quest';
import { SECT_INVARIANTS } from './sect/sect';
import { AUTONOMY_INVARIANTS } from './teams/autonomy';
import { BOARD_INVARIANTS } from './teams/board';
import { DEPLOYMENT_INVARIANTS } from './teams/deployment';
import { TEAM_INVARIANTS } from './teams/teams';
import { CONQUEST_INVARIANTS } from './world/conquests';
import { EVOLUTION_INVARIANTS } from './world/evolution';
import { RELATION_INVARIANTS } from './world/relations';
import { TERRITORY_INVARIANTS } from './world/territory';
import { TRADE_INVARIANTS } from './world/trade';
import { WAR_INVARIANTS } from './world/wars';
import { WORLD_INVARIANTS } from './world/world';

/** One line for each room of `src/`. */
const INVARIANTS: readonly Invariant[] = [
  ...CORE_INVARIANTS,
  ...CHRONICLE_INVARIANTS,
  ...CATALOG_INVARIANTS,
  ...MEMBER_INVARIANTS,
  ...PILL_INVARIANTS,
  ...GROWTH_INVARIANTS,
  ...SECT_INVARIANTS,
  ...GATE_INVARIANTS,
  ...GOVERNMENT_INVARIANTS,
  ...JOURNEY_INVARIANTS,
  ...BOARD_INVARIANTS,
  ...DEPLOYMENT_INVARIANTS,
  ...AUTONOMY_INVARIANTS,
  ...PLATFORM_INVARIANTS,
  ...PRODUCTION_INVARIANTS,
  ...QUEST_INVARIANTS,
  ...RELATION_INVARIANTS,
  ...AFFAIR_INVARIANTS,
  ...TOURNAMENT_INVARIANTS,
  ...TEAM_INVARIANTS,
  ...TERRITORY_INVARIANTS,
  ...TRADE_INVARIANTS,
  ...TRAINING_INVARIANTS,
  ...WAR_INVARIANTS,
  ...AUCTION_INVARIANTS,
  ...SECRET_REALM_INVARIANTS,
  ...CONQUEST_INVARIANTS,
  ...BEAST_TIDE_INVARIANTS,
  ...WORLD_INVARIANTS,
  ...CAVE_INVARIANTS,
  ...EVOLUTION_INVARIANTS,
  ...BREAKDOWN_INVARIANTS,
];

/**
 * A violation together with the name of the invariant that found it, since the problem text alone
 * doesn't tell which check it came from.
 */
export interface BrokenInvariant extends Violation {
  name: string;
}

/** Checks the running game; empty when all is well or no game is loaded. Call it while no month is being settled. */
export function checkInvariants({ includeSlow = false } = {}): BrokenInvariant[] {
  const save = getCurrentSave();
  if (!save) return [];
  // Slow checks are skipped unless asked for. The check function is taken out of its object and
  // called bare, so an implementation must not rely on "this".
  return INVARIANTS.filter(({ isSlow }) => includeSlow || !isSlow).flatMap(({ name, check }) => {
    try {
      // Spreading runs the generator to its end inside the try. Handing it on unread would let its
      // errors surface outside the catch.
      return [...check(save)].map(violation => ({ name, ...violation }));
    } catch (error) {
      // An exception becomes a result of its own and the remaining invariants still run. Whatever
      // this check yielded before it threw is lost with the unfinished array.
      return [{ name, problem: 'the check threw', record: error }];
    }
  });
}

export function formatBrokenInvariant({ name, problem, record }: BrokenInvariant): string {
  // Records may refer to each other in circles, which inspect copes with; the caps on depth and
  // array length keep a large record readable.
  return `Broken invariant "${name}": ${problem}\n${inspect(record, { depth: 2, maxArrayLength: 20, breakLength: 110 })}`;
}
