/*
 * Puts recruits on training journeys through the real service. `startSectOfTravellers` comes
 * first, since it starts the game and seats the sect; `sendOnJourney` then takes one of its
 * recruits.
 */
import type { TrainingYears } from '../growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../growth/journeys/DiscipleTrainingService';
import type { TrainingDirection } from '../growth/journeys/TrainingJourney';
import { JourneyLand, type Traveller } from '../growth/journeys/travel/JourneyLand';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { establishSeat } from '../worldmap/services/PlayerSeat';
import { startGame } from './game';
import type { GameOptions } from './headless';
import { addRecruit } from './members';
import { unwrap } from './teams';

/** Starts a game with its land, its headquarters and this many grown-up recruits, and returns the recruits. */
export async function startSectOfTravellers(
  count: number,
  options: GameOptions = {},
): Promise<DiscipleRecord[]> {
  // `options` is spread last, so a test can replace these values, but the seat below needs the
  // land.
  await startGame({ land: true, lingShi: 1e8, ...options });
  establishSeat(WorldMapCellData.shared!);
  // Seeds run 500, 501 and so on, the same in each run. The age replaces the default of 16 in
  // `addRecruit`.
  return Array.from({ length: count }, (_, i) => addRecruit({ seed: 500 + i, age: 20 }));
}

export function sendOnJourney(
  member: DiscipleRecord,
  direction: TrainingDirection = 'wudao',
  years: TrainingYears = 3,
): Traveller {
  // Has to precede both lookups, which expect the journey to exist.
  unwrap(DiscipleTrainingService.start(member.id, direction, years));
  return { journey: DiscipleTrainingService.getJourney(member.id)!, member, land: JourneyLand.find(member)! };
}
