/*
 * Measures in a headless game what a secret realm costs in three phases: the frames while it is
 * prepared, the frames while its parties are ranked, and the single update that closes it. Each
 * phase is started by moving a due time to 0 or -Infinity and calling the service's update. The
 * phases must run in this order, because each works on the state that the one before left in the
 * current save and its round.
 */
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { finishSteps } from '../../src/core/time/steps';
import { Time } from '../../src/engine/Time';
import { listCellsAround } from '../../src/events/secret_realms/calendar';
import { REACH_STEPS, sendParty } from '../../src/events/secret_realms/npcParties';
import { WorldSecretRealmService } from '../../src/events/secret_realms/WorldSecretRealmService';
import { getRealmRound } from '../../src/testing/events/secretRealms';
import { bootHeadless, runFrame, startNewGame } from '../../src/testing/headless';
import { currentSave } from '../../src/testing/saves';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { listForces } from '../../src/world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../src/world/forces/ForceTerritoryService';
import { createCpuClock } from '../simulation/cpuClock';
import { visitWorldMap } from '../simulation/Simulation';
import { summarize } from './figures';

const SECT_LEVEL = 6;
const HIGHEST_CEILING = 84;

/** The times of the frames until the clock is free again. */
async function timePausedWork(): Promise<number[]> {
  const frames: number[] = [];
  while (GameTimeService.isPausedSimulationInProgress()) {
    const startedAt = Time.now();
    const flushed = runFrame();
    // The time is taken before the await, so only the synchronous part of a frame counts and not
    // the wait for what it left pending.
    frames.push(Time.now() - startedAt);
    await flushed;
  }
  return frames;
}

/** An opening to which every force in reach sends a party, whatever its type and level: more than any game has. */
export async function benchSecretRealm(): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  await startNewGame({ land: true, forceRosters: true, sectLevel: SECT_LEVEL });
  const cells = WorldMapCellData.shared!;
  visitWorldMap(cells);
  GameTimeService.finishMonthSettlementImmediately();
  // Makes the next appearance due at once, so that the update below starts the preparation without
  // months being played first.
  currentSave().world.secretRealms!.nextAppearanceAt = 0;
  WorldSecretRealmService.update();
  const preparation = await timePausedWork();

  const round = getRealmRound();
  const { realm, opening } = round;
  opening.realmCeiling = HIGHEST_CEILING;
  // A set of cell ids, because every force in the loop below looks up its seat in it.
  const reach = new Set(listCellsAround(cells, realm.cellId, REACH_STEPS).map(({ id }) => id));
  for (const force of listForces()) {
    const seat = ForceTerritoryService.getForceHeadquartersLocation(force.id);
    // Parties that the preparation has already sent stay as they are; a force gets no second one.
    const isThere = opening.parties.some(({ forceId }) => forceId === force.id);
    if (seat && reach.has(seat.cellId) && !isThere) finishSteps(sendParty(round, force, seat, cells));
  }
  // Arrivals and opening move to 0 together, so neither keeps the next update waiting for game
  // time to pass.
  for (const party of opening.parties) party.arrivesAt = 0;
  opening.opensAt = 0;
  WorldSecretRealmService.update();
  // The checkpoint is fetched before the frames run, while the ranking is in progress. Its counts
  // are read from the same object after the last frame.
  const { checkpoint } = WorldSecretRealmService.getRunningRanking()!;
  const ranking = await timePausedWork();

  opening.entryAt = -Infinity;
  const startedAt = Time.now();
  // The closing is timed as one call, so its figure is a single duration and not a list of frames.
  WorldSecretRealmService.update();
  const closingMs = Time.now() - startedAt;
  return {
    teams: checkpoint.teams.length,
    matches: checkpoint.completedMatches,
    ...summarize('preparing', preparation),
    ...summarize('ranking', ranking),
    closingMs,
  };
}
