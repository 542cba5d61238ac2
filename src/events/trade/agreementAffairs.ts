/*
 * Turns the sect's trade agreements into entries for the affairs list. The listing step gives bare
 * entries with their months, and the describing step looks the agreement up again by its id and
 * writes the texts for it. Nothing is stored here, so both read the current agreement and caravan
 * on each call, and the watcher asks for a refresh when the diplomatic section changes.
 */
import { formatNumber } from '../../base/formatNumber';
import { formatYearsAndMonths } from '../../core/time/calendar';
import { getMonthsUntil } from '../../core/time/timePoints';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { AffairSource } from '../affairs/AffairSource';
import { diplomaticAffairSection } from './DiplomaticAffairSection';
import { ANNUAL_PURCHASE_QUANTITY, TRADE_PRODUCTS } from './TradeAgreement';
import { findCaravan } from './tradeCaravans';
import { describeSaleableStock } from './tradeGoods';
import { getTradeAgreement, isTradable, listTradeAgreements } from './tradeLookups';

export const AGREEMENT_AFFAIRS: AffairSource<'trade_agreement'> = {
  kind: 'trade_agreement',

  watch: requestRefresh => diplomaticAffairSection.onChanged(requestRefresh),

  listOpen: () =>
    listTradeAgreements().map(({ id, startedAtMonth, endsAtMonth }) => ({
      sourceId: id,
      category: 'guest',
      priority: 'normal',
      status: 'active',
      createdAtMonth: startedAtMonth,
      expiresAtMonth: endsAtMonth,
    })),

  describe({ sourceId }) {
    const agreement = getTradeAgreement(sourceId);
    const force = agreement && getForceDefinition(agreement.forceId);
    // The listing does not check the force or whether the agreement is tradable, so an entry can
    // be listed and still get null here.
    if (!agreement || !force || !isTradable(agreement)) return null;
    const { productKind, itemId, itemName, intervalMonths, totalDelivered, totalLingShiEarned } = agreement;
    const { name, unit } = TRADE_PRODUCTS[productKind];
    // A caravan on its way home has collected already, so the next visit is that of its successor.
    const caravan = findCaravan(agreement);
    const isComing = caravan?.status === 'travelling';
    // A travelling caravan counts by its own arrival month, and otherwise the agreement's next
    // collection month counts.
    const next = getMonthsUntil(isComing ? caravan.arrivalAtMonth : agreement.nextCollectionAtMonth);
    // A collection due in the final month still takes place. With an end in month 120, a next
    // collection in month 120 is expected, and one in month 121 means that no caravan comes again.
    const isOver = !isComing && agreement.nextCollectionAtMonth > agreement.endsAtMonth;
    const monthsLeft = getMonthsUntil(agreement.endsAtMonth);
    const term = formatYearsAndMonths(monthsLeft);
    const end = monthsLeft > 0 ? `协约剩余 ${term}` : '商队返抵驻地后协约期满';
    const stock = itemId ? `当前可售：${describeSaleableStock(itemId, unit)}` : '具体货物由每次商队随机选定';
    return {
      agreement,
      categoryName: '往来',
      title: `与${force.name}贸易`,
      source: `十年采购协约 · ${force.level}阶宗门`,
      description: '对方采购商队会按期沿大地图前来收货；抵达时按本宗真实库存成交，库存不足则仅交付现有数量。',
      details: [
        `采购：${itemName || name} · 每年最多收购${ANNUAL_PURCHASE_QUANTITY}${unit} · 每 ${intervalMonths} 月到访`,
        `${stock} · ${isOver ? '期内不再到访' : `下次到访约 ${next} 月`}`,
        `累计交付 ${formatNumber(totalDelivered)}${unit} · 获得 ${formatNumber(totalLingShiEarned)} 灵石 · 剩余 ${term}`,
      ],
      stageText: caravan ? '采购商队正在途中' : isOver ? '等待协约期满' : '等待下一次采购',
      progressText: isOver ? end : `距下次收货约 ${next} 月`,
    };
  },
};
