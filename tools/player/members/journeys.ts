import { pickOne } from '../../../src/base/random';
import { Time } from '../../../src/engine/Time';
import { TRAINING_DIRECTIONS, TRAINING_YEARS } from '../../../src/growth/journeys/DiscipleTrainingCatalog';
import { DiscipleTrainingService } from '../../../src/growth/journeys/DiscipleTrainingService';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { type Move, type Outcome, type Random, withMember, withOneOf } from '../Move';

const BATCH_SHARE = 0.15;

const pickPlan = (random: Random) =>
  [pickOne(random, TRAINING_DIRECTIONS)!, pickOne(random, TRAINING_YEARS)!] as const;

/** Waits for the batch to end, so that the months of departure don't depend on the machine's speed. */
async function sendBatch(random: Random): Promise<Outcome> {
  const chosen = DiscipleRepository.listLiving().filter(() => random() < BATCH_SHARE);
  const ids = chosen.map(({ id }) => id);
  // As on the screen, somebody must be able to leave. Without a seat on the map nobody is, and the queue would wait for one.
  if (ids.every(id => DiscipleTrainingService.getStartBlockReason(id))) return null;
  if (!DiscipleTrainingService.enqueueDispatch(ids, ...pickPlan(random)).ok) return false;
  while (DiscipleTrainingService.getDispatchQueue()) await new Promise(resolve => Time.nextFrame(resolve));
  return DiscipleTrainingService.getLastDispatchReport()!.started > 0;
}

export const JOURNEY_MOVES: readonly Move[] = [
  {
    name: 'start a journey',
    timesPerYear: 0.3,
    play: random => withMember(random, ({ id }) => DiscipleTrainingService.start(id, ...pickPlan(random)).ok),
  },
  { name: 'send a batch on journeys', timesPerYear: 0.05, play: sendBatch },
  {
    name: 'recall a traveller',
    timesPerYear: 0.2,
    play: random =>
      withOneOf(
        random,
        DiscipleTrainingService.listActive(),
        ({ memberId }) => DiscipleTrainingService.recall(memberId).ok,
      ),
  },
];
