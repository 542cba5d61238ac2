/*
 * Turns pending promotions into bonds or recorded failures each month and now and then bonds two
 * single members by chance. Control enters at settleMatches, which clears invalid promotions,
 * resolves the due ones, then lets matchNaturally draw from listSingles. The state lives in
 * daoPartnerSection and is changed mostly through DaoPartnerRepository. Every draw is a hash, so
 * an outcome depends on its inputs and not on how often something was rolled.
 */
import { hashToUnit, pickOne } from '../../base/random';
import { toWholeNumber } from '../../base/rounding';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { deferMemberChanges, deferToast } from '../monthNotices';
import { DaoPartnerRepository, listRosterIndices } from './DaoPartnerRepository';
import {
  type Couple,
  DAO_PARTNER_CHECK_INTERVAL_MONTHS,
  type DaoPartnerPromotion,
  daoPartnerSection,
} from './DaoPartnerSection';
import { areCloseKin, getRosterIndexOf, isInPrime } from './KinshipRules';

export const DAO_PARTNER_MAX_CHANCE_PERCENT = 12;
export const DAO_PARTNER_PROMOTION_DURATION_MONTHS = 12;
export const DAO_PARTNER_PROMOTION_SUCCESS_PERCENT = 70;

/** A number in [0, 1) that a reload repeats. */
function roll(occasion: string | number, purpose: string): number {
  // The purpose keeps several rolls of one occasion apart: the check, the man and the woman are
  // all rolled for the same month.
  return hashToUnit(`${getCurrentSave()?.slotId}|${occasion}|${purpose}`);
}

/** The chance that one natural matching check forms a bond. */
export function calculateCheckChancePercent(eligibleCount: number): number {
  // 9 members give 2 percent, 10 give 3, and from 100 on the cap of 12 holds.
  return Math.min(DAO_PARTNER_MAX_CHANCE_PERCENT, 2 + Math.floor(toWholeNumber(eligibleCount) / 10));
}

/** The living members who could become partners, except those in a bond or in one of `promotions`. */
export function listSingles(promotions: readonly Couple[]): DiscipleRecord[] {
  const taken = new Set(listRosterIndices([...daoPartnerSection.state.bonds, ...promotions]));
  return DiscipleRepository.getLivingGrowthSnapshot().filter(
    member => isInPrime(member) && !taken.has(getRosterIndexOf(member)),
  );
}

function resolvePromotion(promotion: DaoPartnerPromotion): void {
  // The couple is checked again because a promotion resolved just before it may have bonded one of
  // the two. In that case this one ends with neither a bond nor a failure.
  const partners = DaoPartnerRepository.findValidPartners(promotion);
  if (!partners) return;
  const [man, woman] = partners;
  if (100 * roll(promotion.id, 'dao-partner-promotion-roll') < DAO_PARTNER_PROMOTION_SUCCESS_PERCENT) {
    DaoPartnerRepository.addBond(partners, 'promotion');
    deferToast(`${man.name}与${woman.name}促成成功，结为道侣`, true);
  } else {
    DaoPartnerRepository.addFailure(promotion);
    RecordRepository.addMajor('disciple', 'dao_partner_promotion_failed', [man.name, woman.name]);
    deferToast(`${man.name}与${woman.name}促成失败`, true);
  }
}

function matchNaturally(pool: readonly DiscipleRecord[], now: number): void {
  // With 45 singles the chance is 2 + 4 = 6, so a roll of 0.05 goes on and one of 0.06 stops here.
  if (100 * roll(now, 'dao-partner-roll') >= calculateCheckChancePercent(pool.length)) return;
  const women = pool.filter(({ gender }) => gender === 'female');
  // A man stays only if at least one woman in the pool is not his close kin. That keeps the later
  // list of unrelated women from being empty, which the `!` on its pick relies on.
  const men = pool.filter(man => man.gender === 'male' && women.some(woman => !areCloseKin(man, woman)));
  const man = pickOne(() => roll(now, 'dao-partner-male'), men);
  if (!man) return;
  const unrelated = women.filter(woman => !areCloseKin(man, woman));
  const woman = pickOne(() => roll(now, 'dao-partner-female'), unrelated)!;
  deferMemberChanges(listRosterIndices([DaoPartnerRepository.addBond([man, woman], 'natural')]));
  deferToast(`${man.name}与${woman.name}结为道侣`, true);
}

/** The month's work: resolves the promotions that are due, then runs the natural matching check if it is due. */
export function settleMatches(): void {
  const now = GameTimeService.totalMonths;
  const { state } = daoPartnerSection;
  DaoPartnerRepository.dropInvalidPromotions();
  // Due promotions leave the state before they are resolved, so none can be resolved a second
  // time.
  const due = DaoPartnerRepository.takePromotions(({ resolvesAtMonth }) => resolvesAtMonth <= now);
  due.forEach(resolvePromotion);
  deferMemberChanges(listRosterIndices(due));

  if (!state.naturalMatchingEnabled || now < state.nextCheckAtMonth) return;
  // Counted from the current month, not from the missed date, so a late check is not followed by
  // catch-up checks.
  state.nextCheckAtMonth = now + DAO_PARTNER_CHECK_INTERVAL_MONTHS;
  daoPartnerSection.commit();
  // The couples in `due` are no longer in the state, so they are passed along to keep a pair whose
  // promotion has just failed out of this month's draw.
  matchNaturally(listSingles([...due, ...state.promotions]), now);
}
