import { inspect } from 'node:util';
import { GameSaveService } from '../../src/core/save/GameSaveService';
import { AFFAIR_INVARIANTS } from './affairs';
import { AUCTION_INVARIANTS } from './auctions';
import { AUTONOMY_INVARIANTS } from './autonomy';
import { BEAST_TIDE_INVARIANTS } from './beastTides';
import { BOARD_INVARIANTS } from './board';
import { BREAKDOWN_INVARIANTS } from './breakdowns';
import { CATALOG_INVARIANTS } from './catalogs';
import { CAVE_INVARIANTS } from './caves';
import { CONQUEST_INVARIANTS } from './conquests';
import { CORE_INVARIANTS } from './core';
import { DEPLOYMENT_INVARIANTS } from './deployment';
import { EVOLUTION_INVARIANTS } from './evolution';
import { GATE_INVARIANTS } from './gate';
import { GOVERNMENT_INVARIANTS } from './government';
import { GROWTH_INVARIANTS } from './growth';
import type { Invariant, Violation } from './Invariant';
import { JOURNEY_INVARIANTS } from './journeys';
import { MEMBER_INVARIANTS } from './members';
import { PILL_INVARIANTS } from './pills';
import { PLATFORM_INVARIANTS } from './platforms';
import { PRODUCTION_INVARIANTS } from './production';
import { QUEST_INVARIANTS } from './quest';
import { RELATION_INVARIANTS } from './relations';
import { SECRET_REALM_INVARIANTS } from './secretRealms';
import { SECT_INVARIANTS } from './sect';
import { TEAM_INVARIANTS } from './teams';
import { TERRITORY_INVARIANTS } from './territory';
import { TOURNAMENT_INVARIANTS } from './tournament';
import { TRADE_INVARIANTS } from './trade';
import { TRAINING_INVARIANTS } from './training';
import { WAR_INVARIANTS } from './wars';
import { WORLD_INVARIANTS } from './world';

/** One line for each room of `src/`. */
const INVARIANTS: readonly Invariant[] = [
  ...CORE_INVARIANTS,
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

export interface BrokenInvariant extends Violation {
  name: string;
}

/** Checks the running game; empty when all is well or no game is loaded. Call it while no month is being settled. */
export function checkInvariants({ includeSlow = false } = {}): BrokenInvariant[] {
  const save = GameSaveService.getCachedCurrentSave();
  if (!save) return [];
  return INVARIANTS.filter(({ isSlow }) => includeSlow || !isSlow).flatMap(({ name, check }) => {
    try {
      return [...check(save)].map(violation => ({ name, ...violation }));
    } catch (error) {
      return [{ name, problem: 'the check threw', record: error }];
    }
  });
}

export function formatBrokenInvariant({ name, problem, record }: BrokenInvariant): string {
  return `Broken invariant "${name}": ${problem}\n${inspect(record, { depth: 2, maxArrayLength: 20, breakLength: 110 })}`;
}
