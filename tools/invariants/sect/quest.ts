/*
 * Checks that the opening main quest agrees with the guide before it, the candidates at the gate
 * and the commission it asks for.
 */
import { OPENING_AID_REQUEST_TASK_ID } from '../../../src/tasks/board/openingAid';
import { type Invariant, requireAll } from '../Invariant';

export const QUEST_INVARIANTS: readonly Invariant[] = [
  {
    name: 'main quest',
    *check({ openingGuide, openingMainQuest: quest, shanmen, tasks }) {
      const { step, readyToClaim, targetCandidateId, aidRequestTaskId, aidRequestCompleted } = quest;
      // The request may be on the board or already accepted, so both lists are searched. The count
      // must be 1 while the request is open and 0 otherwise, which means a copy in both lists
      // fails with 2.
      const requests = [...tasks.board, ...tasks.active].filter(
        ({ id }) => id === OPENING_AID_REQUEST_TASK_ID,
      );
      const isRecruiting = step === 'recruit_first_disciple' && !readyToClaim;
      yield* requireAll(quest, {
        'it begins when the guide ends': (step === 'locked') === (openingGuide.step !== 'complete'),
        'the wanted candidate is at the gate':
          !isRecruiting || shanmen.candidates.some(({ id }) => id === targetCandidateId),
        'the aid request exists until it is done':
          requests.length === Number(!!aidRequestTaskId && !aidRequestCompleted),
      });
    },
  },
];
