/*
 * Checks the link between training journeys and members from both ends. Each active journey must
 * have a living member who is out on it, and each living member whose task names a journey must
 * own that journey. The second invariant catches tasks whose journey has gone, which the first
 * can't see because it walks only the active journeys.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { DiscipleTrainingService } from '../../../src/growth/journeys/DiscipleTrainingService';
import { getDueMonth } from '../../../src/growth/journeys/JourneyScheduler';
import { hasValidLeg } from '../../../src/growth/journeys/TrainingJourney';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { isLiving } from '../../../src/members/membership';
import { getTripKind } from '../../../src/members/whereabouts';
import { findUnstorableValues, type Invariant, isBetween, requireAll, requireUnique } from '../Invariant';

/** The way home may be longer than planned, after a fight on the way or a move of the headquarters. */
const LONGEST_DELAY_MONTHS = 120;

export const JOURNEY_INVARIANTS: readonly Invariant[] = [
  {
    name: 'journeys',
    *check({ training }) {
      const month = GameTimeService.totalMonths;
      const journeys = DiscipleTrainingService.listActive();
      yield* requireUnique(journeys, 'journey id', ({ id }) => id);
      yield* requireAll(training?.unresolvedActive, { 'no unresolved journey': !training?.unresolvedActive });
      for (const journey of journeys) {
        const member = DiscipleRepository.getById(journey.memberId);
        yield* findUnstorableValues(journey, journey.id);
        // The due month must lie ahead, but not too far: in month 40, with a planned end of 45,
        // anything from 41 to 165 passes. A fight counts as unfinished if either the phase or the
        // combat record remains.
        yield* requireAll(journey, {
          'its member lives': member !== null && isLiving(member),
          'its member is out on it': member?.status === 'out' && member.currentTask === journey.id,
          'it has a place on the map': hasValidLeg(journey),
          'no fight outlasts its month': journey.phase !== 'fighting' && !journey.combat,
          'its end is in sight': isBetween(
            getDueMonth(journey, month),
            month + 1,
            journey.plannedEndMonth + LONGEST_DELAY_MONTHS,
          ),
        });
      }
    },
  },
  {
    name: 'members who are out',
    *check() {
      for (const member of DiscipleRepository.listLiving()) {
        const { id, status, currentTask } = member;
        // A member without a journey gives undefined here, which matches no task, so a leftover
        // task is reported.
        yield* requireAll(member, {
          'a member who is out has a task': status !== 'out' || currentTask !== null,
          "a task that names a journey is the member's own":
            getTripKind(member) !== 'journey' || DiscipleTrainingService.getJourney(id)?.id === currentTask,
        });
      }
    },
  },
];
