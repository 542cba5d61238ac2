/*
 * Starts promotions, answers questions about a member's bond or pending promotion, and hooks the
 * monthly settlement into the game clock. ensureStarted must have run, or promotions started here
 * would not be resolved by the passing of months. A promotion goes from startManualPromotion
 * through getPairBlockReason into DaoPartnerRepository, and settleMatches resolves it twelve
 * months later. Questions about promotions consider only those that are still valid, so a stale
 * stored entry blocks nobody.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { once } from '../../base/once';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isLiving } from '../../members/membership';
import { deferMemberChanges } from '../monthNotices';
import { DAO_PARTNER_PROMOTION_DURATION_MONTHS, listSingles, settleMatches } from './DaoPartnerMatching';
import { DaoPartnerRepository, findCouple, listRosterIndices } from './DaoPartnerRepository';
import {
  type Couple,
  DAO_PARTNER_CHECK_INTERVAL_MONTHS,
  type DaoPartnerBond,
  type DaoPartnerPromotion,
  daoPartnerSection,
} from './DaoPartnerSection';
import {
  areCloseKin,
  DAO_PARTNER_MIN_ACTUAL_AGE,
  getRosterIndexOf,
  isElderly,
  isInPrime,
  type Partners,
} from './KinshipRules';

interface OtherHalf {
  /** Null when the partner has left the sect. */
  partner: DiscipleRecord | null;
  /** The name that the partner had when the bond or promotion began. */
  partnerName: string;
}

export interface DaoPartnerRelationship extends OtherHalf {
  bond: DaoPartnerBond;
}

export interface PendingDaoPartnerPromotion extends OtherHalf {
  promotion: DaoPartnerPromotion;
  remainingMonths: number;
}

/**
 * The index must belong to the couple, since anything but the man's index yields the man. With man
 * 4 and woman 9, index 9 gives member 4 and the man's name.
 */
function getOtherHalf(couple: Couple, rosterIndex: number | null): OtherHalf {
  const [index, partnerName] =
    couple.maleRosterIndex === rosterIndex
      ? [couple.femaleRosterIndex, couple.femaleName]
      : [couple.maleRosterIndex, couple.maleName];
  return { partner: DiscipleRepository.getByRosterIndex(index), partnerName };
}

/**
 * Looks at valid promotions only, so a member whose intended partner has died or grown old is free
 * at once.
 */
function isBeingPromoted(member: DiscipleRecord): boolean {
  return findCouple(DaoPartnerRepository.listValidPromotions(), getRosterIndexOf(member)) !== null;
}

/**
 * Returns the first rule that the pair breaks, or null if the promotion may start. The order
 * decides which reason the player sees when several apply. The repository does not repeat these
 * checks when it stores the promotion.
 */
function getPairBlockReason(pair: Partners): string | null {
  if (pair[0].gender === pair[1].gender) return '只能在一男一女之间促成道侣';
  if (!pair.every(isInPrime)) return '双方必须年满18岁，且均未进入老年状态';
  if (areCloseKin(...pair)) return '双方属于三代内近亲，无法促成道侣';
  if (pair.some(DaoPartnerRepository.isBonded)) return '其中一人已经有道侣';
  if (pair.some(isBeingPromoted)) return '其中一人正在与其他成员促成道侣';
  return DaoPartnerRepository.hasFailed(...pair) ? '这一对曾经促成失败，无法再次互相促成' : null;
}

/** A man and a woman become dao partners for life, by chance or through a promotion that the player starts. */
export class DaoPartnerService {
  static readonly ensureStarted = once(() => {
    GameTimeService.onMonthPassed(settleMatches, 'DaoPartnerService');
    DiscipleRepository.onMembershipChanged(member => {
      // Someone who dies or leaves can make a promotion invalid at once. Ageing raises no such
      // event here and is caught by the monthly settlement.
      if (!isLiving(member))
        deferMemberChanges(listRosterIndices(DaoPartnerRepository.dropInvalidPromotions()));
    });
  });

  static isNaturalMatchingEnabled(): boolean {
    return daoPartnerSection.state.naturalMatchingEnabled;
  }

  /** Switching on restarts the wait for the next check. */
  static setNaturalMatchingEnabled(isEnabled: boolean): void {
    const { state } = daoPartnerSection;
    // Setting the same value again must not restart the wait, or repeated calls could put off the
    // check without end.
    if (state.naturalMatchingEnabled === isEnabled) return;
    state.naturalMatchingEnabled = isEnabled;
    if (isEnabled) state.nextCheckAtMonth = GameTimeService.totalMonths + DAO_PARTNER_CHECK_INTERVAL_MONTHS;
    daoPartnerSection.commit();
  }

  static getLatestRelationship(memberId: string): DaoPartnerRelationship | null {
    // An unknown member has no roster index, and findCouple then returns null.
    const rosterIndex = DiscipleRepository.getRosterIndex(memberId);
    const bond = findCouple(daoPartnerSection.state.bonds, rosterIndex);
    // A bond whose partner has died is still returned.
    return bond && { bond, ...getOtherHalf(bond, rosterIndex) };
  }

  static getPendingPromotion(memberId: string): PendingDaoPartnerPromotion | null {
    const rosterIndex = DiscipleRepository.getRosterIndex(memberId);
    const promotion = findCouple(DaoPartnerRepository.listValidPromotions(), rosterIndex);
    if (!promotion) return null;
    // For a promotion from month 5 to month 17, month 16 gives 1. The lower limit of 0 covers one
    // that is due but not yet settled.
    const remainingMonths = Math.max(0, promotion.resolvesAtMonth - GameTimeService.totalMonths);
    return { promotion, remainingMonths, ...getOtherHalf(promotion, rosterIndex) };
  }

  /**
   * Checks the rules that concern this member alone, before a partner is chosen. Null means that a
   * promotion may start. Age and old age are tested apart here so that each has its own message,
   * while getPairBlockReason uses one for both.
   */
  static getPromotionStartBlockReason(memberId: string): string | null {
    const member = DiscipleRepository.getById(memberId);
    if (!member || !isLiving(member)) return '该成员当前不在宗门中';
    if (member.age < DAO_PARTNER_MIN_ACTUAL_AGE) return '成员年满18岁后才能促成道侣';
    if (isElderly(member)) return '已进入老年状态，无法促成道侣';
    if (DaoPartnerRepository.isBonded(member)) return '该成员已有道侣';
    return isBeingPromoted(member) ? '该成员正在促成道侣' : null;
  }

  static listPromotionCandidates(memberId: string): DiscipleRecord[] {
    if (DaoPartnerService.getPromotionStartBlockReason(memberId)) return [];
    const member = DiscipleRepository.getById(memberId)!;
    // listSingles already leaves out members who are bonded, in a valid promotion or not in their
    // prime, and the gender test also excludes the member itself. Together with the filter this
    // mirrors getPairBlockReason, so a new rule belongs in both places, or the list would offer
    // partners who are then refused.
    return listSingles(DaoPartnerRepository.listValidPromotions()).filter(
      other =>
        other.gender !== member.gender &&
        !areCloseKin(member, other) &&
        !DaoPartnerRepository.hasFailed(member, other),
    );
  }

  static startManualPromotion(memberId: string, otherId: string): ActionResult<DaoPartnerPromotion> {
    const member = DiscipleRepository.getById(memberId);
    const other = DiscipleRepository.getById(otherId);
    // The same member given twice is refused here, before the pair is put in order.
    if (!member || !other || member === other) return refuse('促成对象已不在宗门中');
    // Two members of the same gender also get an order here, but the gender rule then refuses
    // them.
    const partners: Partners = member.gender === 'male' ? [member, other] : [other, member];
    const reason = getPairBlockReason(partners);
    if (reason) return refuse(reason);

    // The checks above ignored invalid promotions. They are removed now so that a member is not
    // named by an old stored entry and the new one at the same time.
    DaoPartnerRepository.dropInvalidPromotions();
    const promotion = DaoPartnerRepository.addPromotion(partners, DAO_PARTNER_PROMOTION_DURATION_MONTHS);
    const { maleName, femaleName } = promotion;
    RecordRepository.addRecent('disciple', 'dao_partner_promotion_started', [maleName, femaleName]);
    DiscipleRepository.notifyRuntimeChangedForRosterIndices(listRosterIndices([promotion]));
    ToastCenter.show(`${maleName}与${femaleName}开始促成道侣`, true);
    return succeed(promotion);
  }
}
