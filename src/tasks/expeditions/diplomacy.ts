/*
 * Sends a single envoy to another force for a visit, a gift, a long-term trade agreement or a spot
 * trade. A dispatch first asks whether the force can receive this action now, then finds the
 * envoy, then works out the terms that belong to the action and merges them into one offer. Gains,
 * prices and the negotiation's chance and roll are thereby fixed at departure and travel with the
 * commission. A spot trade also reserves its order while the terms are made, so a failed departure
 * has to give it back.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { getCurrentSave } from '../../core/save/currentSave';
import { formatYearsAndMonths } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import {
  FORCE_DIPLOMACY_TRADE_NEGOTIATION_COOLDOWN_MONTHS,
  FORCE_DIPLOMACY_VISIT_COOLDOWN_MONTHS,
  FORCE_DIPLOMACY_VISIT_MIN_FAVOR,
  getForceDiplomacyGiftLingShiCost,
  getForceDiplomacyPlannedGain,
  getForceDiplomacyRelationCap,
  getForceDiplomacyVisitGain,
} from '../../diplomacy/ForceDiplomacyRules';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { DiplomaticAffairService } from '../../events/trade/DiplomaticAffairService';
import { MerchantSpotTradeService, type SpotTradeRequest } from '../../events/trade/MerchantSpotTradeService';
import type { TradeProposal } from '../../events/trade/TradeAgreement';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { findSite } from '../../expansion/territory/sites';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import type { DispatchResult } from '../dispatch/departure';
import { getMerchantSpotTradeOrder } from '../kinds/envoyCargo';
import type { BoardTaskEntry, DiplomacyAction, DiplomacyGiftTier } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { findEnvoy, MAP_NOT_READY, ONE_ENVOY, rollMeeting, sendEnvoy } from './envoyDeparture';
import { createExpeditionId, createExpeditionOffer } from './offers';

/** What an action needs besides its envoy. */
export interface DiplomacyDetails {
  /**
   * Required for a gift; without it the gift is refused.
   */
  readonly giftTier?: DiplomacyGiftTier;
  /**
   * Only identifies the goods. Quantities, interval and price are taken from the force's current
   * proposals.
   */
  readonly proposal?: Pick<TradeProposal, 'productKind' | 'itemId'>;
  readonly spotTrade?: SpotTradeRequest;
}

/**
 * The fields that an action adds to the offer, or the reason why it can't go ahead.
 */
type Terms = ActionResult<Partial<BoardTaskEntry>>;

/**
 * Neither kind of trade improves relations by the visit itself, so both gains are stated as zero.
 */
const NO_FAVOR_GAIN = { diplomacyVisitGain: 0, diplomacyPlannedRelationGain: 0 };

/**
 * Null means that there was no earlier contact, and so no wait. With a last contact in month 100
 * and a cooldown of 12, month 105 leaves 7 months; from month 112 on the result is held at 0.
 */
function getRemainingMonths(lastMonth: number | null, cooldown: number): number {
  return lastMonth === null ? 0 : Math.max(0, lastMonth + cooldown - GameTimeService.totalMonths);
}

export function getDiplomaticVisitCooldownRemainingMonths(forceId: string): number {
  const lastMonth = ForceRelationService.getLastDiplomaticVisitMonth(forceId);
  return getRemainingMonths(lastMonth, FORCE_DIPLOMACY_VISIT_COOLDOWN_MONTHS);
}

export function getTradeNegotiationCooldownRemainingMonths(forceId: string): number {
  const lastMonth = ForceRelationService.getLastTradeNegotiationMonth(forceId);
  return getRemainingMonths(lastMonth, FORCE_DIPLOMACY_TRADE_NEGOTIATION_COOLDOWN_MONTHS);
}

/**
 * Null means that the visit is allowed. Visits and gifts share one cooldown, so either of them
 * delays the other.
 */
function getVisitRefusal(forceId: string, action: 'visit' | 'gift'): string | null {
  const cooldown = getDiplomaticVisitCooldownRemainingMonths(forceId);
  if (cooldown > 0) return `拜访往来尚在冷却，还需${formatYearsAndMonths(cooldown)}`;
  const favor = ForceRelationService.getPlayerFavor(forceId);
  // The lower limit holds for plain visits only; a gift remains possible however low the favour
  // is.
  if (action === 'visit' && favor < FORCE_DIPLOMACY_VISIT_MIN_FAVOR)
    return '双方积怨过深，对方只愿接受携礼拜访';
  // The cap itself is already too high: if it were 60, a favour of 59 would pass and 60 would be
  // refused.
  if (favor < getForceDiplomacyRelationCap(action)) return null;
  return action === 'visit' ? '普通拜访最多只能将关系提升至交好' : '携礼拜访最多只能将关系提升至友好';
}

/**
 * Gives the first reason against an action, or null when it may go ahead. States of the force come
 * before cooldowns, so the player reads about a war or a defeat rather than about a wait that
 * wouldn't help. The envoy and the details of the action are not looked at here.
 */
export function getWorldDiplomacyUnavailableReason(forceId: string, action: DiplomacyAction): string | null {
  const name = getForceDefinition(forceId)?.name;
  if (!name) return '目标势力不存在';
  if (!getCurrentSave() || !WorldMapCellData.shared) return MAP_NOT_READY;
  if (!ForceTerritoryService.getForceHeadquartersLocation(forceId)) return `${name}总驻地尚未就绪`;
  // A force without a runtime state gives undefined, which matches none of the special cases below
  // and is treated as an ordinary force.
  const status = ForceSettlementService.getRuntimeState(forceId)?.status;
  if (status === 'defeated') return `${name}已经覆灭`;
  // A vassal accepts long-term trade only, so visits, gifts and spot trades all stop here.
  if (status === 'vassal' && action !== 'trade') return `${name}已是本宗附庸，只能主动建立贸易协约`;
  if (status === 'pending_settlement') return `${name}正在等待征服结算`;
  if (ForceDiplomacyService.isAtWar(forceId)) return '交战期间不能派遣外交使者';
  // The action of the other commission doesn't matter: an envoy on a visit also blocks a trade
  // with the same force.
  if (TaskRepository.getActiveRuntimeView().some(task => task.diplomacyForceId === forceId)) {
    return `已有使者正在前往${name}进行正式往来`;
  }
  // Spot trades answer to the market alone and skip both cooldowns.
  if (action === 'spot_trade') return MerchantSpotTradeService.getMarketUnavailableReason(forceId);
  if (action !== 'trade') return getVisitRefusal(forceId, action);
  // A vassal can be approached again at once, even if the last negotiation was recent.
  const cooldown = status === 'vassal' ? 0 : getTradeNegotiationCooldownRemainingMonths(forceId);
  if (cooldown > 0) return `贸易协商尚在冷却，还需${formatYearsAndMonths(cooldown)}`;
  return DiplomaticAffairService.getPlayerTradeNegotiationUnavailableReason(forceId);
}

function planVisit(
  force: ForceDefinition,
  envoy: DiscipleRecord,
  action: DiplomacyAction,
  tier?: DiplomacyGiftTier,
): Terms {
  // The gains depend on the envoy, so they have to be worked out anew for each person chosen.
  const gains = {
    diplomacyVisitGain: getForceDiplomacyVisitGain(envoy),
    diplomacyPlannedRelationGain: getForceDiplomacyPlannedGain(envoy, action, tier),
  };
  if (action !== 'gift') return succeed(gains);
  if (!tier) return refuse('请选择薄礼、厚礼或重礼');
  // The cost is stored in the offer, from which the dispatch later reads what the envoy has to
  // carry.
  return succeed({
    ...gains,
    diplomacyGiftTier: tier,
    diplomacyGiftLingShi: getForceDiplomacyGiftLingShiCost(force, tier),
  });
}

function planTrade(
  taskId: string,
  forceId: string,
  envoy: DiscipleRecord,
  chosen: DiplomacyDetails['proposal'],
): Terms {
  // The choice is matched against a fresh list, so goods that the force no longer offers are
  // refused. Without a choice the first comparison already fails, and `chosen.itemId` is never
  // read.
  const proposal = DiplomaticAffairService.listPlayerTradeProposals(forceId).find(
    ({ productKind, itemId }) => productKind === chosen?.productKind && itemId === chosen.itemId,
  );
  if (!proposal) return refuse('请选择一项要与对方协商的长期贸易商品');
  const waiwu = getEffectiveDiscipleSkill(envoy, 'waiwu');
  // Chance and roll are both stored now, so a later change in the envoy's skill doesn't alter
  // these two values.
  return succeed({
    ...NO_FAVOR_GAIN,
    diplomacyTradeProductKind: proposal.productKind,
    diplomacyTradeItemId: proposal.itemId,
    diplomacyTradeItemName: proposal.itemName,
    diplomacyTradeQuantityMin: proposal.quantityMin,
    diplomacyTradeQuantityMax: proposal.quantityMax,
    diplomacyTradeIntervalMonths: proposal.intervalMonths,
    diplomacyTradeUnitPrice: proposal.unitPrice,
    diplomacyTradeSuccessChance: DiplomaticAffairService.getPlayerTradeNegotiationChance(forceId, waiwu),
    diplomacyTradeSuccessRoll: rollMeeting(taskId, 'trade-negotiation'),
  });
}

/**
 * Unlike the other two planners, this one changes state outside the offer: on success the order is
 * reserved with the merchant service.
 */
function reserveSpotTrade(forceId: string, request: SpotTradeRequest | undefined): Terms {
  if (!request) return refuse('请先选择要交易的物品与数量');
  const reservation = MerchantSpotTradeService.reserveOrder(forceId, request.direction, request.lines);
  if (!reservation.ok) return reservation;
  const { direction, lines, total, restockYear } = reservation.value;
  // Each line is copied, so that later changes to the commission's lines don't reach the
  // reservation's objects.
  return succeed({
    ...NO_FAVOR_GAIN,
    merchantSpotTradeDirection: direction,
    merchantSpotTradeLines: lines.map(line => ({ ...line })),
    merchantSpotTradeTotal: total,
    merchantSpotTradeRestockYear: restockYear,
  });
}

export function dispatchWorldDiplomacy(
  forceId: string,
  envoyId: string,
  action: DiplomacyAction,
  { giftTier, proposal, spotTrade }: DiplomacyDetails = {},
): DispatchResult {
  // The check is repeated here even if a caller has already made it, because a war or another
  // envoy may have come in between.
  const reason = getWorldDiplomacyUnavailableReason(forceId, action);
  if (reason) return refuse(reason);
  const force = getForceDefinition(forceId);
  const site = findSite(ForceTerritoryService.getForceHeadquartersLocation(forceId)?.cellId);
  if (!force || !site) return refuse('目标势力总驻地数据尚未就绪');
  const envoy = findEnvoy(envoyId);
  if (!envoy.ok) return envoy;

  // The id is made before the terms, since the trade negotiation's roll is drawn with it. The
  // offer has to use the same id.
  const taskId = createExpeditionId(`world-diplomacy:${forceId}`);
  let terms: Terms;
  // The envoy has been found by now, so a missing envoy can't leave a reserved order behind.
  if (action === 'trade') terms = planTrade(taskId, forceId, envoy.value, proposal);
  else if (action === 'spot_trade') terms = reserveSpotTrade(forceId, spotTrade);
  else terms = planVisit(force, envoy.value, action, giftTier);
  if (!terms.ok) return terms;
  // The terms are spread last and would win over a field of the same name above them.
  const offer = createExpeditionOffer(taskId, site, {
    ...ONE_ENVOY,
    sourceType: 'world_diplomacy',
    targetId: forceId,
    targetName: force.name,
    diplomacyAction: action,
    diplomacyForceId: forceId,
    ...terms.value,
  });
  // The gift's cost is undefined for every action but a gift.
  const result = sendEnvoy(offer, envoy.value, offer.diplomacyGiftLingShi);
  const order = getMerchantSpotTradeOrder(offer);
  // Only a spot trade's offer carries a reserved order. If the envoy can't leave, the reservation
  // is undone here; otherwise it stays with the commission.
  if (!result.ok && order) MerchantSpotTradeService.rollbackReservedOrder(forceId, order);
  return result;
}
