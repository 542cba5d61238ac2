/*
 * Carries one journey through the current month. `advanceJourney` first settles whether the member
 * and the land can be found, then gives control to a single branch: recovery, a running fight,
 * wandering or the way home. Wandering takes arrival, a pending event, the planned return, a new
 * event and the next stop in that order, and each step works on what the one before left in the
 * journey. Planning and events are generators, so their work can be spread out by whoever drives
 * the steps. Nothing is kept here between calls: all progress is in the journey.
 */
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen, isInjuredAt } from '../../members/membership';
import { sendOut } from '../../members/whereabouts';
import { advanceFight } from './events/fights';
import { resolvePendingEvent, tryEvent } from './events/journeyEvents';
import { finishSafely, finishWithoutReturn } from './homecoming';
import { recoverReturn } from './recall';
import { hasValidLeg, type TrainingJourney } from './TrainingJourney';
import { TrainingRepository } from './TrainingRepository';
import { JourneyLand, type Traveller } from './travel/JourneyLand';
import { ensureTimeline, followHome, ROAMING, reserveReturn, returnHome, stopAt } from './travel/legs';
import { chooseNextStop, STAY_MONTHS } from './travel/routePlanning';

const MONTHS_BETWEEN_EVENTS = 6;
const REMEMBERED_CELLS = 12;

/** Returns false when the stop can't be visited any more and the traveller has turned home. */
function arriveAtStop(traveller: Traveller, month: number): boolean {
  const { journey, member, land } = traveller;
  const cell = land.cells.getCellById(journey.targetCellId);
  if (!cell || !land.isAllowed(cell)) {
    TrainingRepository.log(journey, '行程有变', '原定目的地已不可用，结束行程并返宗。');
    returnHome(traveller, 'destination_changed');
    return false;
  }
  stopAt(journey, journey.destination, 'studying');
  journey.cellId = cell.id;
  // The oldest cell drops out first: a 13th visit pushes out the first.
  journey.visited = [...journey.visited, cell.id].slice(-REMEMBERED_CELLS);
  journey.nextActionMonth = month + STAY_MONTHS;
  journey.currentActivity = ROAMING;
  member.location = land.getName(cell);
  return true;
}

function mustMoveOn({ journey, land }: Traveller): boolean {
  if (journey.phase !== 'studying') return false;
  // A cell that can't be found doesn't force a move by itself. Only home, or a cell that is found
  // but not allowed, does.
  const cell = land.cells.getCellById(journey.cellId);
  return land.isHome(journey.cellId) || (cell !== null && !land.isAllowed(cell));
}

function* moveOn(traveller: Traveller): Steps<void> {
  const { journey } = traveller;
  // The event is dropped unresolved, because `wander` returns right after this and doesn't reach
  // the step that would resolve it.
  delete journey.pendingEvent;
  yield* chooseNextStop(traveller);
  if (journey.phase !== 'studying') return;
  // No event is ever tried here, so an overdue one would keep the journey due and the month open for ever.
  journey.nextEventMonth = Math.max(journey.nextEventMonth, journey.nextActionMonth);
}

function* wander(traveller: Traveller, month: number): Steps<void> {
  const { journey, member } = traveller;
  reserveReturn(traveller);
  if (isInjuredAt(member, month)) return returnHome(traveller, 'injured');
  const hasArrived = journey.phase === 'travelling' && month >= journey.arrivalMonth;
  if (hasArrived && !arriveAtStop(traveller, month)) return;
  if (mustMoveOn(traveller)) return yield* moveOn(traveller);

  // Comes before the check for the return, so an event that falls due in the last month is still
  // settled. Moving the next action to the following month also stops a new stop from being chosen
  // below in the same month.
  if (journey.pendingEvent && month >= journey.nextActionMonth) {
    resolvePendingEvent(traveller);
    journey.nextActionMonth = month + 1;
  }
  if (month >= journey.returnStartMonth!) return returnHome(traveller, 'scheduled');
  if (month >= journey.nextEventMonth) {
    // The date moves on even when a pending event blocks a new one, so that turn is skipped and
    // not made up later. An event due in month 100 and handled then puts the next at 106.
    journey.nextEventMonth = month + MONTHS_BETWEEN_EVENTS;
    if (!journey.pendingEvent) yield* tryEvent(traveller);
  }
  // Phase and pending event are read again, since `tryEvent` has run in between.
  if (journey.phase === 'studying' && !journey.pendingEvent && month >= journey.nextActionMonth) {
    yield* chooseNextStop(traveller);
  }
}

/** Does what is due for one journey in the current month. */
export function* advanceJourney(journey: TrainingJourney): Steps<void> {
  const month = GameTimeService.totalMonths;
  const member = DiscipleRepository.getById(journey.memberId);
  if (!member || isFallen(member)) return finishWithoutReturn(journey, 'gone');
  const land = JourneyLand.find(member);
  if (!land) {
    // The journey is otherwise left as it stands, to be tried again next month.
    journey.retryAfterMonth = month + 1;
    return;
  }
  delete journey.retryAfterMonth;
  const traveller = { journey, member, land };
  // Must stay ahead of the leg check, or a journey awaiting recovery could end in the error below.
  if (journey.recoveryPending) return recoverReturn(traveller);
  if (!hasValidLeg(journey)) throw new Error('历练坐标无效');

  ensureTimeline(journey, land.cells);
  sendOut(member, journey.id);
  // Either sign is enough. If the phase says fighting but no fight can be found, `advanceFight`
  // clears up and turns the traveller home.
  if (journey.combat || journey.phase === 'fighting') advanceFight(traveller);
  else if (journey.phase !== 'returning') yield* wander(traveller, month);
  else if (month >= journey.arrivalMonth && !followHome(traveller)) finishSafely(traveller);
}
