/*
 * Builds a board entry from a request, its objective and its rewards, and leaves storing it to the
 * caller.
 */
import { omitUndefined } from '../../base/fields';
import { toWholeNumber } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { BoardTaskEntry, TaskRewards } from '../TaskEntry';
import type { OfferRequest, TaskObjective } from './TaskObjective';

/** The board entry of a commission that is posted now. */
export function createOffer(
  id: string,
  { source, prototype }: OfferRequest,
  objective: TaskObjective,
  rewards: TaskRewards,
): BoardTaskEntry {
  // Read once, so that both dates agree: posted in month 14 with a term of 6, an offer expires in
  // month 20.
  const now = GameTimeService.totalMonths;
  // A settlement has no member ids and craft work has no recommended power, so those fields can be
  // undefined here.
  return omitUndefined({
    id,
    prototypeId: prototype.id,
    sourceType: source.sourceType,
    publisherSourceId: source.sourceId,
    publisherName: source.publisherNameByGrade[prototype.grade],
    publisherMemberId: source.publisherMemberIdByGrade?.[prototype.grade],
    ...objective,
    recommendedPower: objective.recommendedPower && toWholeNumber(objective.recommendedPower, 1),
    appearsAtMonth: now,
    expiresAtMonth: now + prototype.expiresInMonths,
    ...rewards,
  });
}
