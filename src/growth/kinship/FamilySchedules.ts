import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isLiving } from '../../members/membership';
import { type DaoPartnerBond, daoPartnerSection } from './DaoPartnerSection';
import { type OffspringFamilySchedule, offspringSection } from './OffspringSection';
import { hasReachedPregnancyLimit } from './Pregnancies';

export const OFFSPRING_FIRST_CHECK_DELAY_MONTHS = 12;
export const OFFSPRING_CHECK_INTERVAL_MONTHS = 12;

function createFamily(bond: DaoPartnerBond, now: number): OffspringFamilySchedule {
  // An older bond that lacks a schedule is treated as formed last month.
  const start = Math.max(bond.formedAtMonth, now - 1);
  return { bondId: bond.id, nextConceptionCheckAtMonth: start + OFFSPRING_FIRST_CHECK_DELAY_MONTHS };
}

/** The checks that fell into a suspension are skipped, and the yearly rhythm is kept. */
function resume(family: OffspringFamilySchedule, now: number): void {
  const missed = Math.ceil((now - family.nextConceptionCheckAtMonth) / OFFSPRING_CHECK_INTERVAL_MONTHS);
  family.nextConceptionCheckAtMonth += Math.max(0, missed) * OFFSPRING_CHECK_INTERVAL_MONTHS;
  delete family.conceptionSuspended;
}

/**
 * Keeps one schedule for each bond that can still conceive. Returns the bonds whose check is due, and moves their next
 * check a year ahead.
 */
export function takeDueBonds(now: number): DaoPartnerBond[] {
  const { state } = offspringSection;
  const stored = new Map(state.families.map(family => [family.bondId, family]));
  const families: OffspringFamilySchedule[] = [];
  const due: DaoPartnerBond[] = [];
  for (const bond of daoPartnerSection.state.bonds) {
    const woman = DiscipleRepository.getByRosterIndex(bond.femaleRosterIndex);
    if (!woman || hasReachedPregnancyLimit(woman)) continue;
    const family = stored.get(bond.id) ?? createFamily(bond, now);
    families.push(family);

    const man = DiscipleRepository.getByRosterIndex(bond.maleRosterIndex);
    if (!man || !isLiving(man) || !isLiving(woman)) {
      family.conceptionSuspended = true;
      continue;
    }
    if (family.conceptionSuspended) resume(family, now);
    if (family.nextConceptionCheckAtMonth > now) continue;
    family.nextConceptionCheckAtMonth = now + OFFSPRING_CHECK_INTERVAL_MONTHS;
    due.push(bond);
  }
  state.families = families;
  return due;
}
