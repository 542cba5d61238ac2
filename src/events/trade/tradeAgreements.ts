/*
 * Opens, advances and ends trade agreements between the sect and other forces. An agreement comes
 * from a proposal, either directly or out of an envoy's request, and is then visited once a month:
 * it sends a caravan when one is due, or ends when its relationship, product or term is gone. All
 * endings go through endAgreement, which keeps the list and the diplomatic state in step.
 * terminateTrade commits by itself; the other exported functions leave that to the caller.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { isNumber, omitUndefined } from '../../base/fields';
import { fnv1a32 } from '../../base/random';
import { toWholeNumber } from '../../base/rounding';
import { RecordRepository } from '../../core/log/RecordRepository';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { hasTradeRelationship, takeSerial } from '../envoys/envoyTravel';
import { type DiplomaticRequest, diplomaticAffairSection } from './DiplomaticAffairSection';
import {
  ANNUAL_PURCHASE_QUANTITY,
  getDistanceRefusal,
  normalizeTradeAgreementQuantity,
  readInterval,
  TRADE_TERM_MONTHS,
  type TradeAgreement,
  type TradeProposal,
} from './TradeAgreement';
import { findCaravan, sendCaravanIfDue } from './tradeCaravans';
import { getPartnerName, getTradeAgreement, hasAgreementWith, isTradable } from './tradeLookups';
import { buildTradeProposal } from './tradeProposals';

const TERMINATION_FAVOR_LOSS = 5;

export const TRADE_STATE_REFUSED = '当前外交状态无法建立贸易协约';

/** The part of an agreement that follows from its product, with the first collection one interval from now. */
function planCollections(proposal: TradeProposal) {
  const intervalMonths = readInterval(proposal.intervalMonths);
  return {
    ...omitUndefined(proposal),
    intervalMonths,
    nextCollectionAtMonth: GameTimeService.totalMonths + intervalMonths,
    deliverySequence: 1,
    totalDelivered: 0,
    totalLingShiEarned: 0,
  };
}

/** The caller has checked that the force may trade, and commits. */
export function openAgreement(
  forceId: string,
  proposal: TradeProposal,
  requestId: string,
  months = TRADE_TERM_MONTHS,
): void {
  const now = GameTimeService.totalMonths;
  const agreement: TradeAgreement = {
    id: `trade_${takeSerial()}`,
    forceId,
    requestId,
    startedAtMonth: now,
    endsAtMonth: now + months,
    ...planCollections(proposal),
  };
  // Needs the finished agreement, so it runs after the interval is set and before the agreement is
  // stored.
  normalizeTradeAgreementQuantity(agreement);
  diplomaticAffairSection.state.tradeAgreements.push(agreement);
  const years = TRADE_TERM_MONTHS / MONTHS_PER_YEAR;
  RecordRepository.addMajor('force', 'force_trade_started', [
    getPartnerName(agreement),
    agreement.itemName,
    years,
  ]);
}

function getProposalFromRequest(request: DiplomaticRequest): TradeProposal | null {
  const {
    proposedTradeProductKind: productKind,
    proposedTradeItemId: itemId,
    proposedTradeItemName: itemName,
  } = request;
  // The item may be missing as long as isTradable accepts the kind without it, but a kind and a
  // name are required.
  if (!productKind || !itemName || !isTradable({ productKind, itemId })) return null;
  return {
    productKind,
    itemId,
    itemName,
    quantityMin: 1,
    quantityMax: ANNUAL_PURCHASE_QUANTITY,
    intervalMonths: readInterval(request.proposedTradeIntervalMonths),
    unitPrice: request.proposedTradeUnitPrice,
  };
}

/** A refusal changes nothing. The caller commits. */
export function openAgreementFromRequest(request: DiplomaticRequest): ActionResult {
  const { id, forceId } = request;
  const months = toWholeNumber(request.proposedDurationMonths ?? TRADE_TERM_MONTHS, 1);
  if (hasAgreementWith(forceId)) return refuse('本宗与对方已经有一份贸易协约');
  const proposal = getProposalFromRequest(request);
  if (!proposal) return refuse('该贸易提议缺少有效的采购商品');
  const distanceRefusal = getDistanceRefusal(proposal, months);
  if (distanceRefusal) return refuse(distanceRefusal);
  // The checks above just read. This one changes the diplomatic state, so it comes last, when
  // nothing else can refuse and leave a trade relation without an agreement.
  if (!ForceDiplomacyService.establishTrade(forceId)) return refuse(TRADE_STATE_REFUSED);
  openAgreement(forceId, proposal, id, months);
  return succeed();
}

/** A caravan that is under way goes on, and turns home empty at the gate. */
function endAgreement(agreement: TradeAgreement, cause: string): void {
  const { state } = diplomaticAffairSection;
  // Builds a new list instead of cutting the old one. The monthly step is still walking through
  // the old one when an agreement ends, and removing an entry there would make it skip the next.
  state.tradeAgreements = state.tradeAgreements.filter(each => each !== agreement);
  ForceDiplomacyService.endTrade(agreement.forceId);
  RecordRepository.addMajor('force', 'force_trade_ended', [getPartnerName(agreement), cause]);
}

export function terminateTrade(id: string): ActionResult<{ relationDelta: number }> {
  const agreement = getTradeAgreement(id);
  if (!agreement) return refuse('该贸易协约已经结束');
  const before = ForceRelationService.getPlayerFavor(agreement.forceId);
  // Comes after the lookup, so an agreement that has already ended costs no favour.
  const after = ForceRelationService.changePlayerFavor(agreement.forceId, -TERMINATION_FAVOR_LOSS);
  endAgreement(agreement, '本宗提前终止');
  diplomaticAffairSection.commit();
  // Reports the measured change of favour: from 41 to 36 is -5.
  return succeed({ relationDelta: after - before });
}

/** Agreements of older games named no product; each is given one. Returns false when the agreement can't go on. */
function ensureAgreementShape(agreement: TradeAgreement): boolean {
  // A product that can no longer be traded ends the agreement; it isn't swapped for another.
  if (agreement.productKind && !isTradable(agreement)) return false;
  if (!agreement.productKind || !isNumber(agreement.nextCollectionAtMonth)) {
    // The seed is drawn from the agreement's id, so the same agreement always starts from the same
    // number.
    const proposal = buildTradeProposal(agreement.forceId, fnv1a32(`${agreement.id}:legacy-trade`));
    if (!proposal) return false;
    // A proposal without an item or price leaves those keys out, and Object.assign would then keep
    // the old values beside the new product.
    delete agreement.itemId;
    delete agreement.unitPrice;
    // Restarts the sequence and the totals and plans the first collection from now. The partner,
    // the start and the end stay as they were.
    Object.assign(agreement, planCollections(proposal));
    normalizeTradeAgreementQuantity(agreement);
  }
  return true;
}

/** Returns whether the agreement has ended or sent a caravan. */
function advanceAgreement(agreement: TradeAgreement): boolean {
  const { forceId, endsAtMonth } = agreement;
  // The order matters: the relationship is checked before anything is repaired, and the shape
  // before a caravan is sent, because sending relies on a valid collection month.
  if (!getForceDefinition(forceId) || !hasTradeRelationship(forceId)) endAgreement(agreement, '外交状态变化');
  else if (!ensureAgreementShape(agreement)) endAgreement(agreement, '旧协约无法匹配特色商品');
  else if (!sendCaravanIfDue(agreement)) {
    // A term that ends at month 120 is still running at 119. From 120 on the agreement ends, but
    // waits as long as a caravan is out.
    if (GameTimeService.totalMonths < endsAtMonth || findCaravan(agreement)) return false;
    endAgreement(agreement, '十年期满');
  }
  return true;
}

/** The agreements' step of the month. Returns whether there is anything to commit. */
export function advanceTradeAgreements(): boolean {
  // map visits all agreements before the results are searched. With some, the first change would
  // stop the walk and the rest would miss their month.
  return diplomaticAffairSection.state.tradeAgreements.map(advanceAgreement).includes(true);
}
