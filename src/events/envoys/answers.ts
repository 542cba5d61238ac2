/*
 * Settles the requests that envoys have brought. Accepting checks that the request still stands,
 * then pays or delivers through `fulfil`, and only then lets `close` send the envoy home, change
 * the favour, record the answer and commit. Declining goes straight to `close`. The requests and
 * the expeditions behind them live in the shared diplomatic section, so an answer has to update
 * both.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { formatNumber } from '../../base/formatNumber';
import { toWholeNumber } from '../../base/rounding';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { type DiplomaticRequest, diplomaticAffairSection } from '../trade/DiplomaticAffairSection';
import type { MerchantOfferLine } from '../trade/TradeAgreement';
import { openAgreementFromRequest } from '../trade/tradeAgreements';
import { isTechniqueScripture, receiveGoods, sumLines } from '../trade/tradeGoods';
import { isForceAvailable, startReturn } from './envoyTravel';

const ENVOY_GONE = '该势力使者已经离开';

/** Accepting raises the favour by `gain`, but not above `ceiling`. */
const TERMS = {
  visit: { label: '正式来访', gain: 2, ceiling: 60, loss: 2 },
  trade: { label: '长期采购', gain: 5, ceiling: 80, loss: 3 },
  gift: { label: '求礼请求', gain: 5, ceiling: 80, loss: 3 },
  merchant_trade: { label: '商会报价', gain: 3, ceiling: 80, loss: 2 },
};

export interface RequestAnswer {
  /**
   * The change that really took place, which may be smaller than the terms promise, or 0.
   */
  relationDelta: number;
  lingShiSpent: number;
  /**
   * Counts lines of the offer, not pieces of goods.
   */
  purchasedLineCount: number;
}

type Payment = Omit<RequestAnswer, 'relationDelta'>;

const NO_PAYMENT: Payment = { lingShiSpent: 0, purchasedLineCount: 0 };

/**
 * Finds requests that have been presented. One still planned on a travelling expedition gives
 * null.
 */
export function getRequest(id: string): DiplomaticRequest | null {
  return diplomaticAffairSection.state.requests.find(request => request.id === id) ?? null;
}

/** Doesn't commit. */
export function removeRequestAndReturn({ id }: DiplomaticRequest): void {
  const { state } = diplomaticAffairSection;
  state.requests = state.requests.filter(request => request.id !== id);
  // An expedition gets its `requestId` on arrival; before that it is matched by the request it
  // carries.
  const envoy = state.expeditions.find(
    ({ requestId, plannedRequest }) => (requestId ?? plannedRequest?.id) === id,
  );
  if (envoy) startReturn(envoy);
}

function deliver({ source, itemId: id, quantity }: MerchantOfferLine): void {
  if (source === 'scripture') ScriptureRepository.addCopies([{ id, quantity }]);
  else receiveGoods({ itemId: id, quantity });
}

function buyOffer(lines: readonly MerchantOfferLine[], indices?: readonly number[]): ActionResult<Payment> {
  if (lines.length === 0) return refuse('商队本次没有可交付的货物');
  // Without `indices` the `??` keeps each line, but an empty list keeps none and is refused below.
  // Of three lines, [0, 2] keeps the first and the third.
  const chosen = lines.filter((_, index) => indices?.includes(index) ?? true);
  if (chosen.length === 0) return refuse('请至少选择一件要购买的货物');
  // One such line refuses the whole purchase. Like the checks above, this comes before any money
  // is spent.
  if (chosen.some(({ itemId }) => isTechniqueScripture(itemId))) return refuse('功法与神通不参与买卖');
  const price = sumLines(chosen);
  // The shortfall is read after the failed payment: a price of 500 with 300 in stock gives 200.
  if (!EconomyRepository.spendLingShi(price))
    return refuse(`灵石不足，还差 ${formatNumber(price - EconomyRepository.getLingShi())} 灵石`);
  // Goods are handed over only once the whole price has been paid.
  chosen.forEach(deliver);
  return succeed({ lingShiSpent: price, purchasedLineCount: chosen.length });
}

/** A refusal changes nothing. */
function fulfil(request: DiplomaticRequest, lineIndices?: readonly number[]): ActionResult<Payment> {
  switch (request.kind) {
    case 'gift': {
      const amount = toWholeNumber(request.giftLingShi ?? 0);
      if (!EconomyRepository.spendLingShi(amount))
        return refuse(`灵石不足，尚需 ${formatNumber(amount)} 灵石`);
      return succeed({ ...NO_PAYMENT, lingShiSpent: amount });
    }
    case 'merchant_trade':
      return buyOffer(request.merchantOfferLines ?? [], lineIndices);
    case 'trade': {
      // The agreement's own refusal is passed on unchanged, and opening one costs nothing at this
      // point.
      const opened = openAgreementFromRequest(request);
      return opened.ok ? succeed(NO_PAYMENT) : opened;
    }
    default:
      return succeed(NO_PAYMENT);
  }
}

/**
 * The caller receives a refusal although the state has changed: the request is gone and the envoy
 * is on the way home.
 */
function withdraw(request: DiplomaticRequest, reason: string): ActionResult<RequestAnswer> {
  removeRequestAndReturn(request);
  diplomaticAffairSection.commit();
  return refuse(reason);
}

/** Sends the envoy home and returns the real change of favour. */
function close(request: DiplomaticRequest, answer: '接受' | '拒绝', favorChange: number): number {
  const { forceId, envoyName, kind } = request;
  removeRequestAndReturn(request);
  const before = ForceRelationService.getPlayerFavor(forceId);
  // Measured against the favour before, so any limit the service applies shows in the result. A
  // change of 0 doesn't call the service at all.
  const delta = favorChange === 0 ? 0 : ForceRelationService.changePlayerFavor(forceId, favorChange) - before;
  const force = getForceDefinition(forceId);
  if (force) {
    const args = [force.name, envoyName, TERMS[kind].label, answer, delta];
    RecordRepository.addRecent('force', 'force_incoming_diplomacy_resolved', args);
  }
  diplomaticAffairSection.commit();
  return delta;
}

/** `lineIndices` chooses among a merchant's offer; without it every line is bought. */
export function acceptRequest(id: string, lineIndices?: readonly number[]): ActionResult<RequestAnswer> {
  const request = getRequest(id);
  if (!request) return refuse(ENVOY_GONE);
  const { forceId, kind, expiresAtMonth } = request;
  // The last month still counts: with an expiry at 40, an answer at 40 is in time.
  if (GameTimeService.totalMonths > expiresAtMonth) return withdraw(request, '该项请求已经过期');
  if (!getForceDefinition(forceId) || !isForceAvailable(forceId))
    return withdraw(request, '对方势力当前已无法继续往来');
  const payment = fulfil(request, lineIndices);
  // The request stays open after a failed payment, so the player can answer again with more money
  // or another choice.
  if (!payment.ok) return payment;
  const { gain, ceiling } = TERMS[kind];
  // A visit at favour 59 has room for 1 of its 2 points. At 70 the room is 0, so accepting doesn't
  // pull a higher favour down to the ceiling.
  const room = Math.max(0, ceiling - ForceRelationService.getPlayerFavor(forceId));
  return succeed({ ...payment.value, relationDelta: close(request, '接受', Math.min(gain, room)) });
}

export function declineRequest(id: string): ActionResult<RequestAnswer> {
  const request = getRequest(id);
  if (!request) return refuse(ENVOY_GONE);
  return succeed({ ...NO_PAYMENT, relationDelta: close(request, '拒绝', -TERMS[request.kind].loss) });
}
