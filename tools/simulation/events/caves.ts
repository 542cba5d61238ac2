/*
 * Follows the current cave incident and answers its pending decision. The notices and the incident
 * are read separately, so 'cave-settled' can still hold for a resolved cave that is no longer
 * listed as running.
 */
import { pickByKey } from '../../../src/base/random';
import { WorldCaveIncidentService as Caves } from '../../../src/events/caves/WorldCaveIncidentService';
import type { EventRow } from '../EventRow';

const getCave = () => Caves.getCurrentIncident();

export const CAVE_EVENTS: EventRow = {
  name: 'caves',
  listRunning() {
    const cave = getCave();
    return cave && cave.status !== 'resolved' ? [cave.id] : [];
  },
  states: {
    'cave-appeared': () => Caves.getPendingAppearanceNotice() !== null,
    'cave-contest': () => Caves.getPendingDecisionNotice() !== null,
    'cave-settled': () => getCave()?.explorationSettlementGranted === true,
  },
  answer(seed) {
    const cave = Caves.getPendingDecisionNotice();
    if (!cave) return;
    // Keyed by seed and cave, so asking again about the same cave gives the same choice.
    const answer = pickByKey(`${seed}:${cave.id}`, ['fight', 'avoid', 'later'] as const)!;
    // Putting it off only dismisses the notice; no decision reaches the service.
    if (answer === 'later') Caves.dismissDecisionNotice(cave.id);
    else Caves.handleDecision(cave.id, answer);
  },
};
