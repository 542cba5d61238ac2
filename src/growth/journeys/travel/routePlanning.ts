import type { MapPoint } from '../../../base/MapPoint';
import { getDistance } from '../../../base/MapPoint';
import { GameTimeService } from '../../../core/time/GameTimeService';
import type { Steps } from '../../../core/time/steps';
import { getMajorRealmTier } from '../../../members/DiscipleTypes';
import { isInjuredAt } from '../../../members/membership';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { DANGER_LEVELS } from '../../../world/terrain/DangerLevel';
import { getWorldRealmTravelSpeed, resolveWorldTravelMonths } from '../../../world/terrain/WorldTravelRules';
import { TRAINING_LESSONS } from '../events/TrainingLessonTable';
import type { TrainingReturnReason } from '../TrainingJourney';
import { TrainingRepository } from '../TrainingRepository';
import type { JourneyLand, Traveller } from './JourneyLand';
import { beginLeg, getPosition, ROAMING, reserveReturn, returnHome, stopAt } from './legs';

/** How long a traveller stays at a stop. */
export const STAY_MONTHS = 3;

const NEIGHBORHOOD_SIZE = 32;
const WORLD_SAMPLES = 96;
const CANDIDATES_PER_STEP = 32;
/** Only this many of the best candidates have their real route measured, which costs far more than scoring. */
const SHORTLIST_SIZE = 12;

const SCORE = { chance: 3, fit: 4, unvisited: 3, visited: -8, range: 16, maxRange: 6 } as const;

interface Stop {
  readonly cell: WorldCell;
  readonly center: MapPoint;
  readonly score: number;
}

/** The search for one stop. */
interface Search extends Traveller {
  readonly from: MapPoint;
  readonly monthsLeft: number;
  readonly random: () => number;
}

/** Why a search found no stop; `stay` leaves the traveller where it is. */
type NoStop = TrainingReturnReason | 'stay';

/** The nearest cells, then samples spread evenly over the whole world. */
function listCandidates(land: JourneyLand, current: WorldCell, random: () => number): WorldCell[] {
  const held = new Set([current]);
  for (const cell of held) {
    for (const index of cell.neighbors) {
      const neighbor = land.cells.getCellByIndex(index);
      if (neighbor && held.size < NEIGHBORHOOD_SIZE) held.add(neighbor);
    }
  }
  const all = land.cells.getCells();
  for (let sample = 0; sample < WORLD_SAMPLES; sample++) {
    held.add(all[Math.floor(((sample + random()) * all.length) / WORLD_SAMPLES)]);
  }
  return [...held].filter(cell => cell !== current && !cell.isWater && !land.isHome(cell.id));
}

/** Judges by straight distances. Null for a cell that is forbidden, too far or too dangerous. */
function scoreStop(
  { journey, member, land, from, monthsLeft, random }: Search,
  cell: WorldCell,
): Stop | null {
  const center = land.getCenter(cell);
  if (!center || !land.isAllowed(cell)) return null;
  const speed = getWorldRealmTravelSpeed(member.realm);
  const homeDistance = getDistance(land.home, center);
  const monthsThere = resolveWorldTravelMonths(getDistance(from, center), speed);
  if (monthsThere + STAY_MONTHS + resolveWorldTravelMonths(homeDistance, speed) > monthsLeft) return null;
  const bearableDanger = 1 + Math.floor(getMajorRealmTier(member.realm) / 2);
  if (DANGER_LEVELS.indexOf(land.cells.getResourcePreview(cell).danger) > bearableDanger) return null;

  const fits = TRAINING_LESSONS[journey.direction].some(([, habitat]) => land.matches(cell, habitat));
  const score =
    SCORE.chance * random() +
    (fits ? SCORE.fit : 0) +
    (journey.visited.includes(cell.id) ? SCORE.visited : SCORE.unvisited) +
    Math.min(SCORE.maxRange, (SCORE.range * homeDistance) / Math.max(1, speed * monthsLeft));
  return { cell, center, score };
}

function* findStop(search: Search, current: WorldCell): Steps<Stop | null> {
  const { member, land, from, monthsLeft, random } = search;
  const stops: Stop[] = [];
  for (const [position, cell] of listCandidates(land, current, random).entries()) {
    if (position % CANDIDATES_PER_STEP === 0) yield;
    const stop = scoreStop(search, cell);
    if (stop) stops.push(stop);
  }
  for (const stop of stops.sort((a, b) => b.score - a.score).slice(0, SHORTLIST_SIZE)) {
    yield;
    const monthsThere = land.getTravelMonths(member, from, stop.center);
    if (monthsThere + STAY_MONTHS + land.getMonthsHome(member, stop.center) <= monthsLeft) return stop;
  }
  return null;
}

/**
 * Sends the journey on to a stop from which it can still get home in time, and returns null; or returns why there is
 * none. It changes only the journey's record, so it can plan one that has not started yet.
 */
export function* planNextLeg(traveller: Traveller, month: number): Steps<NoStop | null> {
  const { journey, member, land } = traveller;
  const from = getPosition(journey, month);
  const monthsLeft = journey.plannedEndMonth - month;
  if (isInjuredAt(member, month)) return 'injured';
  // The way home takes a month even from the headquarters itself; staying on would leave the journey due for ever.
  if (Math.max(1, land.getMonthsHome(member, from)) >= monthsLeft) return 'scheduled';
  const current = land.findCellAt(from) ?? land.cells.getCellById(journey.cellId);
  if (!current) return 'route_missing';

  const random = TrainingRepository.createRandom(journey, 'route');
  const stop = yield* findStop({ ...traveller, from, monthsLeft, random }, current);
  if (!stop) return land.isHome(current.id) ? 'no_destination' : 'stay';
  beginLeg(traveller, 'travelling', stop.center, month);
  reserveReturn(traveller);
  journey.targetCellId = stop.cell.id;
  journey.currentActivity = `前往${land.getName(stop.cell)}`;
  return null;
}

/** The traveller moves on, stays a little longer or turns home. */
export function* chooseNextStop(traveller: Traveller): Steps<void> {
  const { journey, member } = traveller;
  const month = GameTimeService.totalMonths;
  const noStop = yield* planNextLeg(traveller, month);
  if (noStop === null) {
    member.location = journey.currentActivity;
  } else if (noStop === 'stay') {
    stopAt(journey, getPosition(journey, month), 'studying');
    reserveReturn(traveller);
    journey.currentActivity = ROAMING;
    journey.nextActionMonth = Math.max(month + 1, Math.min(month + STAY_MONTHS, journey.returnStartMonth!));
  } else {
    returnHome(traveller, noStop);
  }
}
