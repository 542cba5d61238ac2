/*
 * Turns passed months into points of martial skill for the seated members. Lost seats are cleared
 * first, then each member is credited, and all changes are committed together before listeners
 * hear of any gain.
 */
import { ListenerSet } from '../../base/ListenerSet';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  commitSeats,
  freeLostSeats,
  freeSeat,
  getRecordAt,
  getSeats,
  getTrainingLimits,
  hasReachedCap,
} from './seats';
import { MONTHS_PER_POINT } from './TrainingGroundSection';

/** Some members have gained points of martial skill this month. */
export const membersTrained = new ListenerSet('trainMembers');

/** Returns the points gained. Months before the member sat down don't count. */
function train(rosterIndex: number, monthsPassed: number): number {
  // Exists, because clearing lost seats has removed indices without a member.
  const member = DiscipleRepository.getByRosterIndex(rosterIndex)!;
  const record = getRecordAt(rosterIndex);
  const { enteredAtMonth = Number.NEGATIVE_INFINITY } = record;
  const monthsSeated = Math.max(0, GameTimeService.totalMonths - enteredAtMonth);
  const total = record.progressMonths + Math.min(monthsPassed, monthsSeated);
  const points = Math.floor(total / MONTHS_PER_POINT);
  const gain = Math.min(points, getTrainingLimits().gainCap - record.gainedWudao);
  // If the cap cuts the gain, leftover months are dropped. Otherwise 25 months give 2 points and
  // keep 1.
  record.progressMonths = gain < points ? 0 : total % MONTHS_PER_POINT;
  record.gainedWudao += gain;
  member.skills.wudao += gain;
  if (hasReachedCap(rosterIndex)) {
    freeSeat(rosterIndex);
    RecordRepository.addRecent('disciple', 'training_ground_completed', [member.name, record.gainedWudao]);
  }
  return gain;
}

/** Credits the months to every seated member. Those who reach the level's cap leave. */
export function trainMembers(monthsPassed: number): void {
  if (monthsPassed === 0 || getSeats().size === 0) return;
  // Before any credit, so that someone hurt or already at the cap gains nothing.
  const lost = freeLostSeats();
  const gained: number[] = [];
  // Goes through a copy, since reaching the cap removes a seat during the loop.
  for (const index of [...getSeats()]) {
    if (train(index, monthsPassed) > 0) gained.push(index);
  }
  commitSeats([...lost, ...gained]);
  if (gained.length > 0) membersTrained.notify();
}
