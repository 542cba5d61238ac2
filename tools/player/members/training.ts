/*
 * Seats members at the training ground, takes them off it and rewrites its automatic settings.
 * Seating and the settings need the 'wu' peak to be open and give null otherwise. Taking off draws
 * from the active members alone, so it has no such check.
 */
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { TrainingGroundRepository } from '../../../src/training/ground/TrainingGroundRepository';
import { TRAINING_PEAKS } from '../../../src/training/ground/TrainingGroundSection';
import { type Move, type Outcome, type Random, withMember, withOneOf } from '../Move';
import { listOpenPeaks } from '../sect/sect';

const LISTED_SHARE = 0.1;

function changeAutomaticSettings(random: Random): Outcome {
  // A function, because the priority and the excluded list are rolled apart. A member can land in
  // both, with a chance of 0.1 * 0.1, or 1 in 100.
  const pickIndices = () =>
    DiscipleRepository.listLiving()
      .filter(() => random() < LISTED_SHARE)
      .map(({ id }) => DiscipleRepository.getRosterIndex(id)!);
  // 'wu' passes the peak filter without a roll, and each other peak joins 4 times in 10.
  TrainingGroundRepository.setAutomaticSettings({
    enabled: random() < 0.6,
    peaks: TRAINING_PEAKS.filter(peak => peak === 'wu' || random() < 0.4),
    order: random() < 0.5 ? 'wudao_high' : 'wudao_low',
    priorityRosterIndices: pickIndices(),
    excludedRosterIndices: pickIndices(),
  });
  return true;
}

const isGroundOpen = () => listOpenPeaks().includes('wu');

export const TRAINING_MOVES: readonly Move[] = [
  {
    name: 'seat a member at the training ground',
    timesPerYear: 1,
    play: random =>
      isGroundOpen() ? withMember(random, ({ id }) => TrainingGroundRepository.startTraining(id).ok) : null,
  },
  {
    name: 'take a member off the training ground',
    timesPerYear: 0.2,
    play: random =>
      withOneOf(
        random,
        TrainingGroundRepository.listActiveMembers(),
        ({ id }) => TrainingGroundRepository.stopTraining(id).ok,
      ),
  },
  {
    name: 'change automatic training',
    timesPerYear: 0.15,
    play: random => (isGroundOpen() ? changeAutomaticSettings(random) : null),
  },
];
