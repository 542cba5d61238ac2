/*
 * Reads and changes the bonds, promotions and failed pairs in daoPartnerSection.state, and commits
 * the section after each change. Couples are stored by roster index, so members are looked up
 * again whenever a promotion's validity is judged. The methods that add entries do not check the
 * pair; callers must do that first. Invalid promotions may stay stored until dropInvalidPromotions
 * runs, and listValidPromotions hides them until then.
 */
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  type Couple,
  type DaoPartnerBond,
  type DaoPartnerPromotion,
  daoPartnerSection,
  toPairKey,
} from './DaoPartnerSection';
import { areCloseKin, findPartnersInPrime, getRosterIndexOf, type Partners } from './KinshipRules';

export function listRosterIndices(couples: readonly Couple[]): number[] {
  return couples.flatMap(couple => [couple.maleRosterIndex, couple.femaleRosterIndex]);
}

/**
 * Returns the first match in list order. A null index matches nothing, because stored indices are
 * numbers.
 */
export function findCouple<Entry extends Couple>(
  couples: readonly Entry[],
  rosterIndex: number | null,
): Entry | null {
  const isNamed = (couple: Couple) =>
    couple.maleRosterIndex === rosterIndex || couple.femaleRosterIndex === rosterIndex;
  return couples.find(isNamed) ?? null;
}

/**
 * Expects the man first and does not check it. Bonds and promotions share one counter, written in
 * base 36: 35 becomes "z" and 36 becomes "10". The raised counter is saved by the caller's commit.
 */
function createCouple(idPrefix: string, [man, woman]: Partners): Couple & { id: string } {
  return {
    id: idPrefix + (daoPartnerSection.state.sequence++).toString(36),
    maleRosterIndex: getRosterIndexOf(man),
    femaleRosterIndex: getRosterIndexOf(woman),
    maleName: man.name,
    femaleName: woman.name,
  };
}

/** The bonds and promotions of the running game. */
export class DaoPartnerRepository {
  /**
   * Uses no `this`, so it can be handed to `some` as a bare callback.
   */
  static isBonded(member: DiscipleRecord): boolean {
    return findCouple(daoPartnerSection.state.bonds, getRosterIndexOf(member)) !== null;
  }

  static hasFailed(a: DiscipleRecord, b: DiscipleRecord): boolean {
    const key = toPairKey(getRosterIndexOf(a), getRosterIndexOf(b));
    return daoPartnerSection.state.failedPromotionPairKeys.includes(key);
  }

  /** The pair of a promotion, or null when the two can no longer become partners. */
  static findValidPartners(promotion: DaoPartnerPromotion): Partners | null {
    // Checks that the two are still in their prime, unbonded and not close kin. Earlier failures
    // are not looked at here.
    const partners = findPartnersInPrime(promotion);
    return partners && !partners.some(DaoPartnerRepository.isBonded) && !areCloseKin(...partners)
      ? partners
      : null;
  }

  static listValidPromotions(): DaoPartnerPromotion[] {
    return daoPartnerSection.state.promotions.filter(DaoPartnerRepository.findValidPartners);
  }

  /** Removes the matching promotions and returns them. */
  static takePromotions(matches: (promotion: DaoPartnerPromotion) => boolean): DaoPartnerPromotion[] {
    const { state } = daoPartnerSection;
    const taken = state.promotions.filter(matches);
    // With nothing to take, the section is not committed.
    if (taken.length === 0) return taken;
    // This puts a new array in the state, so a caller that keeps `state` must read
    // `state.promotions` afresh afterwards, as settleMatches does.
    state.promotions = state.promotions.filter(promotion => !taken.includes(promotion));
    daoPartnerSection.commit();
    return taken;
  }

  static dropInvalidPromotions(): DaoPartnerPromotion[] {
    return DaoPartnerRepository.takePromotions(
      promotion => !DaoPartnerRepository.findValidPartners(promotion),
    );
  }

  static addPromotion(partners: Partners, months: number): DaoPartnerPromotion {
    const now = GameTimeService.totalMonths;
    const couple = createCouple('dao_partner_promotion_', partners);
    // A promotion of 12 months started in month 5 resolves in month 17.
    const promotion = { ...couple, startedAtMonth: now, resolvesAtMonth: now + months };
    daoPartnerSection.state.promotions.push(promotion);
    daoPartnerSection.commit();
    return promotion;
  }

  static addFailure({ maleRosterIndex, femaleRosterIndex }: Couple): void {
    const keys = daoPartnerSection.state.failedPromotionPairKeys;
    const key = toPairKey(maleRosterIndex, femaleRosterIndex);
    // A pair is listed once, however often it is reported.
    if (!keys.includes(key)) keys.push(key);
    daoPartnerSection.commit();
  }

  /**
   * The bond gets an id of its own and leaves promotions alone: a promoted pair has already been
   * taken out of the list, and natural matching skips members who are in one.
   */
  static addBond(partners: Partners, kind: 'natural' | 'promotion'): DaoPartnerBond {
    const bond = { ...createCouple('dao_partner_', partners), formedAtMonth: GameTimeService.totalMonths };
    daoPartnerSection.state.bonds.push(bond);
    daoPartnerSection.commit();
    RecordRepository.addMajor('disciple', 'dao_partners_formed', [bond.maleName, bond.femaleName, kind]);
    return bond;
  }
}
