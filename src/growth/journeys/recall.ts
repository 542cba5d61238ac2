/*
 * Brings travellers home early and contains journeys that fail. recallTraveller is the entry for a
 * recall and picks one of three paths: recovery for a damaged journey, a summons for one under
 * way, or a check of the route for a member already returning. The paths that turn a member round
 * first pin the journey to one point and then let returnHome start a new leg from it. An error on
 * any path ends in suspendJourney, which keeps the record and its gains.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { isNumber } from '../../base/fields';
import { GameTimeService } from '../../core/time/GameTimeService';
import { sendOut } from '../../members/whereabouts';
import { breakOffFight } from './events/fights';
import { hasValidLeg, isValidPoint, MAX_RECOVERY_ATTEMPTS, type TrainingJourney } from './TrainingJourney';
import { TrainingRepository } from './TrainingRepository';
import type { Traveller } from './travel/JourneyLand';
import { ensureTimeline, followHome, getPosition, returnHome, stopAt } from './travel/legs';

export function needsRecovery({ suspended, recoveryPending }: TrainingJourney): boolean {
  return Boolean(suspended || recoveryPending);
}

/** False for a traveller who is on the way home already. */
export function canRecall(journey: TrainingJourney): boolean {
  return journey.phase !== 'returning' || needsRecovery(journey);
}

/** Stops a journey whose step has failed, so that it can't hold up the others. */
export function suspendJourney(journey: TrainingJourney, allowsRecovery = true): void {
  // The position has to be read before the flag is set, because a suspended journey is placed at
  // its origin and would jump back to where the leg began.
  const position = getPosition(journey);
  if (hasValidLeg(journey) && isValidPoint(position)) stopAt(journey, position);
  journey.suspended = true;
  // False once the attempts are used up; the journey then stays suspended with no retry month.
  journey.recoveryPending = allowsRecovery && (journey.recoveryAttempts ?? 0) < MAX_RECOVERY_ATTEMPTS;
  // A journey that fails in month 40 may be retried from month 41.
  if (journey.recoveryPending) journey.retryAfterMonth = GameTimeService.totalMonths + 1;
  else delete journey.retryAfterMonth;
}

/** Sends a suspended journey home from the best place that its record still gives. */
export function recoverReturn(traveller: Traveller): void {
  const { journey, land } = traveller;
  const month = GameTimeService.totalMonths;
  // Counted before the steps that can throw, so that a failing recovery uses up an attempt too.
  journey.recoveryAttempts = (journey.recoveryAttempts ?? 0) + 1;
  breakOffFight(traveller);
  // In order of preference: the place on the current leg, either end of that leg, then the centre
  // of the recorded cell. The first valid point is taken, and home serves if there is none.
  const places = [
    hasValidLeg(journey) ? getPosition(journey, month) : null,
    journey.origin,
    journey.destination,
    land.getCenter(land.cells.getCellById(journey.cellId)),
  ];
  stopAt(journey, places.find(isValidPoint) ?? land.home, 'studying');
  delete journey.suspended;
  // A journey can't continue without these two months, so missing ones become the current month,
  // which gives a planned length of 0 if both are gone.
  if (!isNumber(journey.startedAtMonth)) journey.startedAtMonth = month;
  if (!isNumber(journey.plannedEndMonth)) journey.plannedEndMonth = month;
  journey.recalledAtMonth ??= month;
  returnHome(traveller, 'interrupted');
  // Cleared after returnHome, so that an error there doesn't remove the mark.
  delete journey.recoveryPending;
  delete journey.retryAfterMonth;
  TrainingRepository.log(journey, '恢复返宗', '此番行程已难以接续，现循归途返宗；已有成长与行囊保留。');
}

function summonHome(traveller: Traveller): void {
  const { journey, member, land } = traveller;
  // Has to come before getPosition, which uses the timeline to work out how much of the leg is
  // covered.
  ensureTimeline(journey, land.cells);
  breakOffFight(traveller);
  // Fixes the exact position within the month. beginLeg asks again with the whole month, and
  // without this stop it would get a slightly earlier place.
  stopAt(journey, getPosition(journey), 'studying');
  delete journey.retryAfterMonth;
  journey.recalledAtMonth = GameTimeService.totalMonths;
  TrainingRepository.log(journey, '宗门召回', '接到召回消息，结束本次历练，从当前位置返宗。');
  returnHome(traveller, 'summoned');
  sendOut(member, journey.id);
}

/** Turns the traveller home from where it is now. A failure leaves the journey suspended. */
export function recallTraveller(traveller: Traveller): ActionResult {
  const { journey } = traveller;
  try {
    // followHome changes nothing when the leg already ends at the present home, and the recall
    // still counts as a success.
    if (needsRecovery(journey)) recoverReturn(traveller);
    else if (canRecall(journey)) summonHome(traveller);
    else followHome(traveller);
    return succeed();
  } catch (error) {
    const text = '暂时无法确认返宗行程，已保留当前状态和收获。';
    // No automatic retry is planned after a failed recall, but the suspended state sends the next
    // recall through recoverReturn.
    suspendJourney(journey, false);
    TrainingRepository.log(journey, '召回暂缓', text);
    console.error(`[DiscipleTraining] ${journey.id} 召回未完成`, error);
    return refuse(text);
  }
}
