/*
 * Supplies the list of affairs with two sources: requests that await an answer, and envoys or
 * caravans on the road. `listOpen` gives short entries with an id, and `describe` looks that id up
 * again to write the full card from the present state. It returns null when the matter has ended
 * in between or its force is unknown. Nothing here answers a request or moves an expedition.
 */
import { formatNumber } from '../../base/formatNumber';
import { clamp } from '../../base/rounding';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getMonthsUntil } from '../../core/time/timePoints';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { AffairSource } from '../affairs/AffairSource';
import type { DiplomaticExpedition, DiplomaticRequest } from '../trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../trade/DiplomaticAffairService';
import { TRADE_PRODUCTS } from '../trade/TradeAgreement';
import { describeSaleableStock, describeTradePrice } from '../trade/tradeGoods';

const URGENT_MONTHS = 6;

function describeProposal(request: DiplomaticRequest): string[] {
  // Missing fields fall back to pills, one piece a year and a visit every 12 months, so an
  // incomplete proposal still gives full sentences.
  const {
    proposedTradeProductKind: kind = 'pill',
    proposedTradeItemId: itemId,
    proposedTradeQuantityMax: quantity = 1,
    proposedTradeIntervalMonths: interval = 12,
  } = request;
  const { name, unit } = TRADE_PRODUCTS[kind];
  const price = describeTradePrice(itemId, request.proposedTradeUnitPrice);
  const saleable = `当前可售 ${describeSaleableStock(itemId, unit)}`;
  // Price and stock appear when a certain item is named or the kind is equipment. Any other
  // proposal shows just its duration on the last line.
  return [
    `采购品类：${request.proposedTradeItemName ?? name}`,
    `每年最多收购：${quantity}${unit} · 每 ${interval} 月到访一次`,
    `${itemId || kind === 'equipment' ? `${price} · ${saleable} · ` : ''}持续十年`,
  ];
}

/**
 * The points and ceilings in these texts are written out by hand and have to match `TERMS` in
 * answers.ts, for example +5, 80 and -3 for trade. Changing one without the other would promise
 * the player something else than `acceptRequest` does.
 */
function describeErrand(request: DiplomaticRequest, forceName: string) {
  const { envoyName } = request;
  const favor = ForceRelationService.getPlayerFavor(request.forceId);
  const months = getMonthsUntil(request.expiresAtMonth);
  const standing = `当前关系 ${favor} · 答复期限剩余 ${months} 月`;
  switch (request.kind) {
    case 'trade':
      return {
        title: '十年贸易提议',
        description: `${forceName}希望长期采购本宗特色产物。商队按期抵达时，会按库房实际库存成交并支付灵石。`,
        details: [...describeProposal(request), '接受最多 +5（上限80）；拒绝 -3；提前终止 -5', standing],
      };
    case 'merchant_trade':
      return {
        title: '商会行商报价',
        description: `${forceName}带来一批符合本宗路线的货物，可任选一项、多项或全部购买；本次报价仅在使团停留期间有效。`,
        // The card lists the goods itself, since they can be chosen there.
        details: [standing],
      };
    case 'gift':
      return {
        title: '宗门求礼',
        description: `${envoyName}代表${forceName}请求本宗赠予一份灵石薄礼。接受后立即扣除，拒绝则会令对方不满。`,
        details: [
          `所需灵石：${formatNumber(request.giftLingShi ?? 0)}（现有 ${formatNumber(EconomyRepository.getLingShi())}）`,
          '接受关系最多 +5（上限80）；拒绝关系 -3',
          standing,
        ],
      };
    // Covers the plain visit, the kind without goods or payment.
    default:
      return {
        title: '宗门使者来访',
        description: `${envoyName}奉${forceName}之命前来拜会，希望与本宗正式会面、互通情谊。`,
        details: [
          '接受关系最多 +2（上限60）；拒绝关系 -2',
          `当前关系：${favor}`,
          `答复期限：剩余 ${months} 月`,
        ],
      };
  }
}

/** Requests that wait at the gate. This source also starts the service. */
export const REQUEST_AFFAIRS: AffairSource<'diplomacy_request'> = {
  kind: 'diplomacy_request',
  watch: refresh => DiplomaticAffairService.onChanged(refresh),
  listOpen: () =>
    DiplomaticAffairService.listPendingRequests().map(({ id, createdAtMonth, expiresAtMonth }) => ({
      sourceId: id,
      category: 'guest',
      priority: getMonthsUntil(expiresAtMonth) <= URGENT_MONTHS ? 'urgent' : 'normal',
      status: 'pending',
      createdAtMonth,
      expiresAtMonth,
    })),
  // The request may have been answered since it was listed, so it is fetched again. Title,
  // description and details come from `describeErrand`.
  describe({ sourceId }) {
    const request = DiplomaticAffairService.getRequest(sourceId);
    const force = getForceDefinition(request?.forceId);
    if (!request || !force) return null;
    return {
      request,
      categoryName: '往来',
      source: `${force.name} · 使者 ${request.envoyName}`,
      envoy: { forceId: force.id, memberId: request.envoyMemberId },
      stageText: '等待宗门答复',
      ...describeErrand(request, force.name),
    };
  },
};

/**
 * Leaves out expeditions that wait at the gate, as their requests are listed by `REQUEST_AFFAIRS`.
 */
const isOnTheRoad = ({ status }: DiplomaticExpedition) => status === 'travelling' || status === 'returning';

/** The way out or the way home, whichever has begun last. */
function getLeg(expedition: DiplomaticExpedition): { start: number; end: number } {
  return {
    start: expedition.returnStartedAtMonth ?? expedition.startedAtMonth,
    end: expedition.returnArrivalAtMonth ?? expedition.arrivalAtMonth,
  };
}

function describeTrip({ status, purpose, envoyName }: DiplomaticExpedition, forceName: string): string {
  // Comes before the purpose, because envoys and caravans share the same words on the way home.
  if (status === 'returning') return `${envoyName}一行已经离开本宗，正在沿原路返回${forceName}。`;
  return purpose === 'trade_collection'
    ? `${forceName}的采购商队正在赶往本宗，抵达后将按本次订单与库房实际库存结算。`
    : `${forceName}已派真实在册成员前来本宗，抵达山门后才会呈递来意并进入待处理事务。`;
}

/** Envoys and caravans on the road, in either direction. */
export const EXPEDITION_AFFAIRS: AffairSource<'diplomacy_expedition'> = {
  kind: 'diplomacy_expedition',
  watch: refresh => DiplomaticAffairService.onChanged(refresh),
  // The dates are those of the present leg, so an entry's start and end both move when the
  // expedition turns.
  listOpen: () =>
    DiplomaticAffairService.listExpeditions()
      .filter(isOnTheRoad)
      .map(expedition => ({
        sourceId: expedition.id,
        category: 'guest',
        priority: 'normal',
        status: 'active',
        createdAtMonth: getLeg(expedition).start,
        expiresAtMonth: getLeg(expedition).end,
      })),
  describe({ sourceId }) {
    const expedition = DiplomaticAffairService.getExpedition(sourceId);
    const force = getForceDefinition(expedition?.forceId);
    // Checks the status again, because an expedition listed as travelling may have reached the
    // gate by now.
    if (!expedition || !force || !isOnTheRoad(expedition)) return null;
    const { envoyName, memberIds, deliveryLines = [] } = expedition;
    const isReturning = expedition.status === 'returning';
    const { start, end } = getLeg(expedition);
    // A leg from 10 to 14 stands at 25% in month 11. The divisor is at least 1, so equal dates
    // don't divide by zero, and the clamp holds an overdue trip at 100%.
    const percent = Math.round(
      100 * clamp((GameTimeService.totalMonths - start) / Math.max(1, end - start), 0, 1),
    );
    const months = getMonthsUntil(end);
    // Stays empty for an expedition without delivery lines. The card then names the envoy and the
    // months left instead of an order.
    const order = deliveryLines.map(
      line => `拟购 ${line.itemName} ×${formatNumber(line.quantity)} · 单价 ${formatNumber(line.unitPrice)}`,
    );
    return {
      expedition,
      categoryName: '往来',
      title: force.name + (expedition.purpose === 'trade_collection' ? '采购商队' : '来访使团'),
      source: `真实使者 · ${envoyName}`,
      envoy: { forceId: force.id, memberId: memberIds[0] },
      description: describeTrip(expedition, force.name),
      details: order.length > 0 ? order : [`使者：${envoyName}`, `预计还需：${months} 月`],
      stageText: isReturning ? '返回驻地' : '赶往本宗',
      progressText: `${isReturning ? '返程' : '行程'} ${percent}% · 约剩 ${months} 月`,
    };
  },
};
