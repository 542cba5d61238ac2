/*
 * Checks the current cave incident against the clock's pause, then the recorded caves against
 * their deadlines, the team committed to them and the parties travelling home.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { isUsableCave } from '../../../src/events/caves/CaveIncident';
import { findCommittedTask, listNewestCaves } from '../../../src/events/caves/caveRecords';
import { WorldCaveIncidentService as Caves } from '../../../src/events/caves/WorldCaveIncidentService';
import { type Invariant, requireAll } from '../Invariant';

/** Every phase that doesn't wait for the sect's team ends within this many months of its due date. */
const GRACE_MONTHS = 4;
const LONGEST_JOURNEY_MONTHS = 5;

export const CAVE_INVARIANTS: readonly Invariant[] = [
  {
    name: 'caves',
    *check() {
      const now = GameTimeService.totalMonths;
      const holdsPause = GameTimeService.listPauseOwners().includes('WorldCaveIncidentService');
      // Both directions count: a pause without a pending decision would hold time for nothing, and
      // a decision without a pause would let time run on.
      yield* requireAll(Caves.getCurrentIncident(), {
        'the clock is held exactly while a contest asks':
          holdsPause === (Caves.getPendingDecisionNotice() !== null),
      });
      // The position in the list serves as the age, so the list has to come newest first; only
      // position 0 may be unresolved.
      for (const [age, cave] of listNewestCaves().entries()) {
        // A cave without a resolution month takes the current one, so its travel rule passes. One
        // resolved in month 20 has until 20 + 5 + 4 = 29; from month 30 its parties must all have
        // returned.
        const { status, encounter, resolvedAtMonth = now } = cave;
        const isContested = encounter?.state === 'pending' || encounter?.state === 'fighting';
        const task = findCommittedTask(cave);
        yield* requireAll(cave, {
          'it survives a load': isUsableCave(cave),
          'only the newest is open': age === 0 || status === 'resolved',
          'it opens and ends in time':
            status === 'resolved' || status === 'player_exploring' || now <= cave.opensAtMonth + GRACE_MONTHS,
          'a team is inside while it is explored': status !== 'player_exploring' || task !== null,
          'no team stays at a cave that has ended': status !== 'resolved' || task === null,
          'a contest is open only during the exploration': !isContested || status === 'player_exploring',
          'the other parties get home':
            now <= resolvedAtMonth + LONGEST_JOURNEY_MONTHS + GRACE_MONTHS ||
            cave.npcExpeditions.every(party => party.status === 'returned'),
        });
      }
    },
  },
];
