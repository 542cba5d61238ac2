/*
 * Checks the workshops from the side of their slots and from the side of their workers. The first
 * check holds every slot to its building, timer, recipe and member; the second gathers the running
 * batches of all workshops and compares them with the members' statuses. PRODUCTION_BOOKS closes
 * the list and adds the accounting of materials and products.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { isUnoccupied } from '../../../src/members/membership';
import { listFacilities } from '../../../src/production/facilities';
import { canCraftGrade } from '../../../src/production/facility/craftingRules';
import { WORKER_STATUSES } from '../../../src/production/facility/stored/workerStatuses';
import {
  getSlotGrade,
  getSlotTimer,
  isContinuous,
  isWorking,
} from '../../../src/production/facility/WorkSlot';
import { getGradeRank } from '../../../src/production/ProductionSlot';
import { type Invariant, isWhole, requireAll, requireUnique } from '../Invariant';
import { PRODUCTION_BOOKS } from './productionBooks';

export const PRODUCTION_INVARIANTS: readonly Invariant[] = [
  {
    name: 'workshop slots',
    *check() {
      const now = GameTimeService.totalMonths;
      for (const facility of listFacilities()) {
        const staffed = facility.slots.filter(slot => slot.discipleRosterIndex !== null);
        // Within one workshop a member may hold one slot, whether or not a batch is running in it.
        // Unstaffed slots are dropped first, because their null indices would count as duplicates.
        yield* requireUnique(staffed, 'member', slot => slot.discipleRosterIndex);
        for (const slot of facility.slots) {
          const timer = getSlotTimer(slot);
          const recipe = facility.getRecipe(slot);
          // Work that ends in the current month is already overdue: in month 50, a timer from 50
          // to 51 passes and one from 48 to 50 fails. Slots being built or upgraded are busy too,
          // so they need a timer, but the rules for batches do not apply to them.
          yield* requireAll(slot, {
            'its level is its grade, and at most that of the building':
              isWhole(slot.level, 1, facility.level) && getGradeRank(getSlotGrade(slot)) === slot.level,
            'it has months exactly while it is busy': (timer === null) === (slot.status === 'idle'),
            'its work has started and is not overdue':
              !timer || (timer.startedAtMonth <= now && timer.completesAtMonth > now),
            'a batch has a locked outcome, a member and a recipe of its grade':
              !isWorking(slot) ||
              (facility.getLockedOutlook(slot) !== null &&
                slot.discipleRosterIndex !== null &&
                canCraftGrade(getSlotGrade(slot), recipe!.grade)),
            'a snapshot belongs to a batch': (slot.proficiencySnapshot !== undefined) === isWorking(slot),
            'only continuous work waits': isContinuous(slot) || slot.continuousWaitReason === undefined,
          });
        }
      }
    },
  },
  {
    name: 'workers',
    *check() {
      // Each batch carries the status that its kind of workshop gives a worker, for the comparison
      // with the members at the end.
      const batches = listFacilities().flatMap(facility =>
        facility.slots.filter(isWorking).map(slot => ({
          slot,
          member: facility.getWorker(slot),
          status: WORKER_STATUSES[facility.kind],
        })),
      );
      // This compares across all workshops, so the same member cannot run batches in two
      // buildings.
      yield* requireUnique(batches, 'working member', ({ slot }) => slot.discipleRosterIndex);
      for (const { slot, member } of batches) {
        // A batch whose worker is not found passes here. The status is put into the record because
        // the slot does not hold it.
        yield* requireAll(
          { slot, status: member?.status },
          {
            'a member with a running batch is not idle or training':
              !member || !(isUnoccupied(member) || member.status === 'training'),
          },
        );
      }
      const workStatuses = Object.values(WORKER_STATUSES);
      for (const member of DiscipleRepository.listLiving().filter(({ status }) =>
        workStatuses.includes(status),
      )) {
        // The reverse direction: a member with a worker's status needs a batch of their own in a
        // workshop of the same kind. A status left over after the batch has ended fails here.
        yield* requireAll(member, {
          'a working member has a batch of that kind': batches.some(
            batch => batch.member === member && batch.status === member.status,
          ),
        });
      }
    },
  },
  PRODUCTION_BOOKS,
];
