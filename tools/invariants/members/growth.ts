/*
 * Checks what the months bring to members: health, stipend, mentors, partners and children. Each
 * invariant stands alone and reads its own part of the save, where records mostly point at members
 * by roster index. Month rules differ in strictness: a rest may end in the current month, while a
 * promotion, conception check or birth due now must already have been handled.
 */
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { listRosterIndices } from '../../../src/growth/kinship/DaoPartnerRepository';
import {
  OFFSPRING_MAX_PREGNANCIES_PER_WOMAN,
  OFFSPRING_PREGNANCY_MONTHS,
} from '../../../src/growth/kinship/Pregnancies';
import { OFFSPRING_CHILDHOOD_MONTHS } from '../../../src/growth/kinship/SectOffspringService';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { isLiving } from '../../../src/members/membership';
import { type Invariant, isBetween, isWhole, requireAll, requireUnique } from '../Invariant';

const findMember = (rosterIndex: number | null) =>
  DiscipleRepository.getMemberByStableRosterIndex(rosterIndex);

export const GROWTH_INVARIANTS: readonly Invariant[] = [
  {
    name: 'cultivation and rest',
    *check() {
      const now = GameTimeService.totalMonths;
      for (const member of DiscipleRepository.listLiving()) {
        const { injuredUntilMonth, pillToxicityRecoveryMonth } = member;
        // With neither month set, the current month is used and the overdue rules pass. When both
        // are set, the injury's end alone decides: in month 50, a rest until 52 covers a recovery
        // month of 49.
        yield* requireAll(member, {
          'a realm within the ceiling': member.realm <= member.realmCeiling,
          'a valid speed': isBetween(member.cultivationSpeedPercent, 0),
          'an age within the lifespan': member.age <= member.lifespan,
          'an injury has an end': member.status !== 'injured' || injuredUntilMonth !== null,
          'no rest is overdue': (injuredUntilMonth ?? now) >= now,
          'no outbreak is overdue': (injuredUntilMonth ?? pillToxicityRecoveryMonth ?? now) >= now,
        });
      }
    },
  },
  {
    name: 'stipend',
    *check({ ration }) {
      for (const [key, supply] of Object.entries(ration.lastSupplies)) {
        // The comparisons bind tighter than the equality, so the arrears rule asks whether both
        // sides agree. A ratio of 0.7 needs a positive count; at 1 the count must be 0 or absent.
        yield* requireAll(supply, {
          'it belongs to a member of the sect': DiscipleRepository.getByRosterIndex(Number(key)) !== null,
          'no more delivered than promised': isWhole(supply.deliveredLingShi, 0, supply.promisedLingShi),
          'arrears exactly after a short month':
            ration.arrearsMonths[key] > 0 === supply.fulfillmentRatio < 1,
        });
      }
    },
  },
  {
    name: 'mentors',
    *check() {
      const disciples = DiscipleRepository.getRuntimeRosterView().filter(({ mentor }) => mentor);
      // A mentor has at most one disciple, so no mentor's index may appear twice.
      yield* requireUnique(disciples, 'mentor', ({ mentor }) => mentor!.rosterIndex);
      for (const disciple of disciples) {
        const mentor = findMember(disciple.mentor!.rosterIndex);
        // An index that finds nobody fails too, because the flag is then undefined instead of
        // true.
        yield* requireAll(disciple, {
          'the mentor is another member, marked as taken':
            mentor !== disciple && mentor?.hasAcceptedDisciple === true,
        });
      }
    },
  },
  {
    name: 'dao partners',
    *check({ daoPartners: { bonds, promotions } }) {
      // Bonds and pending promotions are checked as one pool, so a person may appear in one couple
      // only, whichever kind it is.
      const couples = [...bonds, ...promotions];
      yield* requireUnique(couples, 'id', ({ id }) => id);
      yield* requireUnique(listRosterIndices(couples), 'partner', index => index);
      for (const couple of couples) {
        yield* requireAll(couple, {
          'a man and a woman':
            findMember(couple.maleRosterIndex)?.gender === 'male' &&
            findMember(couple.femaleRosterIndex)?.gender === 'female',
        });
      }
      for (const promotion of promotions) {
        yield* requireAll(promotion, {
          'not overdue': promotion.resolvesAtMonth > GameTimeService.totalMonths,
        });
      }
    },
  },
  {
    name: 'families',
    *check({ daoPartners, offspring: { children, pregnancies, families } }) {
      const now = GameTimeService.totalMonths;
      // Only bonds go in, so a family or pregnancy that names a promotion's id finds nothing and
      // is reported.
      const bonds = new Map(daoPartners.bonds.map(bond => [bond.id, bond]));
      yield* requireUnique(families, 'bond', ({ bondId }) => bondId);
      yield* requireUnique(pregnancies, 'mother', ({ mother }) => mother.rosterIndex);
      // Recruits don't avoid the names of children, so a member born in the sect may have a namesake.
      const recruits = DiscipleRepository.listLiving().filter(member => member.bornAtMonth === null);
      yield* requireUnique(children, 'name', ({ name }) => name);
      yield* requireUnique(recruits, 'name', ({ name }) => name);
      for (const family of families) {
        yield* requireAll(family, {
          'its bond exists': bonds.has(family.bondId),
          'no check is overdue': family.conceptionSuspended || family.nextConceptionCheckAtMonth > now,
        });
      }
      for (const pregnancy of pregnancies) {
        const mother = findMember(pregnancy.mother.rosterIndex);
        // The running pregnancy is already in the mother's count, hence the lower bound of 1. In
        // month 100 a birth due in 103 is 3 months off; one due in 100 gives 0 and is reported.
        yield* requireAll(pregnancy, {
          'the mother is alive and in the sect': mother !== null && isLiving(mother),
          'she is the woman of the bond':
            bonds.get(pregnancy.bondId)?.femaleRosterIndex === pregnancy.mother.rosterIndex,
          'it counts towards her limit': isWhole(
            mother?.pregnancyCount,
            1,
            OFFSPRING_MAX_PREGNANCIES_PER_WOMAN,
          ),
          'the birth is in sight': isWhole(pregnancy.dueAtMonth - now, 1, OFFSPRING_PREGNANCY_MONTHS),
        });
      }
      for (const child of children) {
        // The month of birth counts as 0, so the last month of childhood is one below its length;
        // after that the child must have left this list. The lookup covers archived members as
        // well, so a former member's id is also refused.
        yield* requireAll(child, {
          'too young to join': isWhole(now - child.bornAtMonth, 0, OFFSPRING_CHILDHOOD_MONTHS - 1),
          'not in the roster yet': DiscipleRepository.findByIdIncludingArchived(child.id) === null,
        });
      }
    },
  },
];
