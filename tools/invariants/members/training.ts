/*
 * Checks the training ground from both sides: first its seats and stored records, then the living
 * members. Both checks go through the roster index and isSeated, so a seat, an active record and a
 * member's status and location have to agree with each other.
 */
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { findWorkingFacility } from '../../../src/production/ContinuousProduction';
import { getSeats, getTrainingLimits, isSeated, TRAINING_LOCATION } from '../../../src/training/ground/seats';
import { MONTHS_PER_POINT } from '../../../src/training/ground/TrainingGroundSection';
import { type Invariant, isWhole, requireAll } from '../Invariant';

export const TRAINING_INVARIANTS: readonly Invariant[] = [
  {
    name: 'training seats',
    *check({ trainingGround }) {
      const { capacity, gainCap } = getTrainingLimits();
      yield* requireAll([...getSeats()], { 'no more members than seats': getSeats().size <= capacity });
      for (const [key, record] of Object.entries(trainingGround.members)) {
        // Object.entries gives string keys, so the roster index becomes a number again before it
        // is looked up.
        const index = Number(key);
        // An inactive record may stand exactly at the gain cap, an active one must be below it:
        // with a cap of 10, that is 0 to 10 against 0 to 9.
        yield* requireAll(record, {
          'it is active exactly while its member is seated': record.active === isSeated(index),
          'its progress is less than a point': isWhole(record.progressMonths, 0, MONTHS_PER_POINT - 1),
          'its gain is within the cap': isWhole(record.gainedWudao, 0, record.active ? gainCap - 1 : gainCap),
          'a seated member trains':
            !record.active || DiscipleRepository.getByRosterIndex(index)?.status === 'training',
        });
      }
    },
  },
  {
    name: 'members who train',
    *check() {
      for (const member of DiscipleRepository.listLiving()) {
        const index = DiscipleRepository.getStableIndexOf(member);
        const hasSeat = isSeated(index);
        // The location rule compares two booleans, so a member at the ground without a seat fails
        // just as a seated member elsewhere does.
        yield* requireAll(member, {
          'only a seated member trains': hasSeat || member.status !== 'training',
          'exactly the seated are at the training ground':
            hasSeat === (member.location === TRAINING_LOCATION),
          'a seated member has no other work':
            !hasSeat || !(member.currentTask || findWorkingFacility(index)),
        });
      }
    },
  },
];
