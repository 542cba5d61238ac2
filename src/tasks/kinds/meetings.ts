/*
 * Holds an envoy's meeting and carries out its consequences. Talks with a force first check that
 * it still receives the sect, then branch into an exchange of goods, a trade agreement or a visit;
 * talks over a cell compare a stored roll with a stored chance. The outcome is returned to the
 * caller, and delivery months written to the task tell the later unloading what has changed hands.
 */
import { type ActionResult, refuse } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { toWholeNumber } from '../../base/rounding';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  FORCE_DIPLOMACY_GIFT_TIER_NAMES,
  getForceDiplomacyActualGain,
} from '../../diplomacy/ForceDiplomacyRules';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { DiplomaticAffairService } from '../../events/trade/DiplomaticAffairService';
import type { TradeProposal } from '../../events/trade/TradeAgreement';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import {
  getWorldLocalNegotiationApproachName,
  WORLD_LOCAL_NEGOTIATION_COOLDOWN_MONTHS,
} from '../../expansion/conquest/WorldLocalNegotiationRules';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { listAttachedMembers } from '../dispatch/team';
import type { ActiveTaskEntry, DiplomacyAction } from '../TaskEntry';
import { TaskRefreshService } from '../TaskRefreshService';
import { carriesOffer, getEnvoyForceId, getMerchantSpotTradeOrder } from './envoyCargo';

/** An entry without a roll fails. */
const LOSING_ROLL = 99;

const EMPTY_HANDED = '使者将直接返宗';

/**
 * Actions without an entry here fall back to EMPTY_HANDED, since a visit or trade talks leave
 * nothing to carry back.
 */
const FAILED_MEETING_ENDINGS: Partial<Record<DiplomacyAction, string>> = {
  gift: '使者将携未交付礼金返宗',
  spot_trade: '商队将携未交付货物返宗',
};

/**
 * Needs at least one attached member; the first one speaks for the team.
 */
const getEnvoyName = (task: ActiveTaskEntry) => listAttachedMembers(task)[0].name;

function exchangeGoods(task: ActiveTaskEntry): boolean {
  if (!getMerchantSpotTradeOrder(task)) {
    ToastCenter.show(`${task.targetName}无法核对本次货单，商队将原物带回宗门`, true);
    return false;
  }
  // This month marks the goods as handed over; without it, unloading rolls the order back at
  // homecoming. The order itself is completed there, not here.
  task.merchantSpotTradeDeliveredAtMonth = GameTimeService.totalMonths;
  ToastCenter.show(`${task.targetName}已完成验货交割，商队正携所得返宗`);
  return true;
}

function readProposal(task: ActiveTaskEntry): TradeProposal | null {
  const { diplomacyTradeProductKind: productKind, diplomacyTradeItemName: itemName } = task;
  const terms = [
    task.diplomacyTradeQuantityMin,
    task.diplomacyTradeQuantityMax,
    task.diplomacyTradeIntervalMonths,
  ];
  // One absent term voids the whole proposal, but the item id and the unit price may be missing.
  if (!productKind || !itemName || terms.includes(undefined)) return null;
  const [quantityMin, quantityMax, intervalMonths] = terms.map(term => toWholeNumber(term, 1));
  const { diplomacyTradeItemId: itemId, diplomacyTradeUnitPrice: unitPrice } = task;
  return { productKind, itemId, itemName, quantityMin, quantityMax, intervalMonths, unitPrice };
}

function proposeTrade(task: ActiveTaskEntry, forceId: string, chance: number): ActionResult {
  const proposal = readProposal(task);
  if (!proposal) return refuse('贸易协商内容不完整');
  // A roll below the chance wins: with a chance of 60, 59 succeeds and 60 fails. A missing roll
  // counts as 99 and so loses against any chance up to 99.
  if ((task.diplomacyTradeSuccessRoll ?? LOSING_ROLL) >= chance) return refuse('对方婉拒了本次长期采购提议');
  return DiplomaticAffairService.establishPlayerTradeAgreement(forceId, proposal, task.id);
}

function negotiateTrade(task: ActiveTaskEntry, force: ForceDefinition): boolean {
  const envoy = getEnvoyName(task);
  const chance = task.diplomacyTradeSuccessChance ?? 0;
  const answer = proposeTrade(task, force.id, chance);
  // The negotiation is marked whether or not an agreement came about, so a refusal counts as well.
  ForceRelationService.markTradeNegotiation(force.id);
  TaskRefreshService.notifyKnownSourcesChanged();
  const item = task.diplomacyTradeItemName ?? '特色商品';
  const outcome = answer.ok ? 'success' : 'failed';
  RecordRepository.addRecent('force', 'force_trade_negotiation', [envoy, force.name, item, chance, outcome]);
  if (answer.ok) ToastCenter.show(`${envoy}与${force.name}协商成功，十年贸易协约正式生效`);
  else ToastCenter.show(`${envoy}未能与${force.name}达成贸易协约：${answer.reason}`, true);
  return answer.ok;
}

function describeGift(task: ActiveTaskEntry, tierName: string | undefined): string {
  const {
    diplomacyGiftLingShi: lingShi,
    diplomacyGiftItems: items = [],
    diplomacyGiftValue: value = 0,
  } = task;
  // An amount of 0 is treated like a missing one, and the gift is described by its goods.
  return lingShi
    ? `${tierName ?? '礼金'}（灵石${formatNumber(lingShi)}）`
    : `${tierName ?? '礼物'}（${items.length}种物资，礼值${formatNumber(value)}）`;
}

function payVisit(task: ActiveTaskEntry, force: ForceDefinition, action: 'visit' | 'gift'): boolean {
  const planned = task.diplomacyPlannedRelationGain ?? task.diplomacyVisitGain ?? 0;
  // The gain is worked out from the favour before the change, so this must come ahead of
  // changePlayerFavor. The planned gain takes precedence over the visit gain, and a planned 0 is
  // kept.
  const gain = getForceDiplomacyActualGain(ForceRelationService.getPlayerFavor(force.id), planned, action);
  ForceRelationService.changePlayerFavor(force.id, gain);
  ForceRelationService.markDiplomaticVisit(force.id);
  TaskRefreshService.notifyKnownSourcesChanged();
  task.diplomacyAppliedRelationGain = gain;
  const isGift = action === 'gift';
  // From here on carriesGift is false, so the gift isn't refunded when the envoy unloads.
  if (isGift) task.diplomacyGiftDeliveredAtMonth = GameTimeService.totalMonths;

  const envoy = getEnvoyName(task);
  const visit = isGift ? '携礼拜访' : '正式拜访';
  const tierName = task.diplomacyGiftTier && FORCE_DIPLOMACY_GIFT_TIER_NAMES[task.diplomacyGiftTier];
  const detail = isGift ? describeGift(task, tierName) : '';
  RecordRepository.addRecent('force', 'force_diplomatic_visit', [envoy, force.name, visit, gain, detail]);
  ToastCenter.show(`${envoy}已完成对${force.name}的${tierName ? `${tierName}·` : ''}${visit}，关系 +${gain}`);
  return true;
}

function stillReceives(forceId: string, action: DiplomacyAction): boolean {
  const status = ForceSettlementService.getRuntimeState(forceId)?.status;
  // War turns away all envoys. A force without a settlement status receives them, while a vassal
  // accepts trade talks alone, not a spot trade, a gift or a visit.
  return !ForceDiplomacyService.isAtWar(forceId) && (!status || (status === 'vassal' && action === 'trade'));
}

/** Holds an envoy's meeting with a force and returns whether it succeeded. */
export function meetForce(task: ActiveTaskEntry): boolean {
  const force = getForceDefinition(getEnvoyForceId(task));
  const action = task.diplomacyAction;
  // Reset first, so that a failed meeting or a trade leaves 0; a visit or gift writes its actual
  // gain later.
  task.diplomacyAppliedRelationGain = 0;
  if (!force || !action || !stillReceives(force.id, action)) {
    const ending = (action && FAILED_MEETING_ENDINGS[action]) ?? EMPTY_HANDED;
    ToastCenter.show(`${task.targetName}局势有变，本次会面未能完成，${ending}`, true);
    return false;
  }
  if (action === 'spot_trade') return exchangeGoods(task);
  return action === 'trade' ? negotiateTrade(task, force) : payVisit(task, force, action);
}

/** Holds an envoy's talks with the controller of a cell and returns whether the sect got the cell. */
export function meetLocalController(task: ActiveTaskEntry): boolean {
  const { locationName, localNegotiationApproach: approach } = task;
  const controller = WorldConquestCenter.findNegotiationPartner(task);
  // Leaving here sets neither a cooldown nor a delivery month, so an offer goes home with the
  // envoy.
  if (!approach || !controller) {
    const ending = carriesOffer(task) ? '使者将携暂扣灵石返宗' : EMPTY_HANDED;
    ToastCenter.show(`${locationName}局势有变，本次交涉未能完成，${ending}`, true);
    return false;
  }

  const now = GameTimeService.totalMonths;
  const chance = task.localNegotiationSuccessChance ?? 0;
  const isPersuaded = (task.localNegotiationSuccessRoll ?? LOSING_ROLL) < chance;
  // Two ways lead to null: a lost roll, or a won one whose handover couldn't be completed. Both
  // start the cooldown and leave the offer undelivered.
  const handover = isPersuaded ? WorldConquestCenter.completeNegotiation(task, approach) : null;
  if (handover) task.localNegotiationOfferDeliveredAtMonth = now;
  else controller.negotiationCooldownUntilMonth = now + WORLD_LOCAL_NEGOTIATION_COOLDOWN_MONTHS;

  const envoy = getEnvoyName(task);
  const approachName = getWorldLocalNegotiationApproachName(approach);
  RecordRepository.addRecent('affair', 'local_negotiation_resolved', [
    envoy,
    controller.name,
    locationName,
    approachName,
    chance,
    handover ? 'success' : 'failed',
    task.localNegotiationOfferLingShi ?? 0,
  ]);
  if (handover) {
    const income = ResourceProductionService.formatMonthlyResourceIncome(handover.monthlyResources);
    ToastCenter.show(
      `${envoy}以${approachName}说服${controller.name}，本宗和平接管${locationName}，每月获得：${income}`,
      true,
    );
  } else {
    const refusal = `${controller.name}拒绝了${envoy}提出的${approachName}方案`;
    // This holds for any task with an offer, because the delivery month is set on a handover
    // alone.
    const refund = carriesOffer(task) ? '；暂扣灵石将在使者返宗时退回' : '';
    ToastCenter.show(`${refusal}，三年内不再接洽${refund}`, true);
  }
  return handover !== null;
}
