/*
 * Presents the two kinds of visitors as entries of the affairs list. Each source passes on its
 * service's change notices, lists what is open now, and describes an entry by its source id.
 * Nothing is stored here: a description looks the visitor up again and is null once that visitor
 * has gone.
 */
import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import { DISCIPLE_GENDER_NAMES, getRealmName } from '../../members/DiscipleTypes';
import type { AffairSource } from '../affairs/AffairSource';
import { WanderingCultivatorArrivalService as Wanderers } from './WanderingCultivatorArrivalService';
import { WanderingMerchantService as Merchant } from './WanderingMerchantService';

/**
 * Inclusive: an arrival that expires in month 18 is normal in month 15 and urgent from month 16.
 */
const URGENT_MONTHS = 2;

export const WANDERER_AFFAIRS: AffairSource<'wandering_cultivator'> = {
  kind: 'wandering_cultivator',
  watch: requestRefresh => Wanderers.onChanged(requestRefresh),
  listOpen: () =>
    Wanderers.listPending().map(({ id, createdAtMonth, expiresAtMonth }) => ({
      sourceId: id,
      category: 'guest',
      priority: expiresAtMonth - GameTimeService.totalMonths <= URGENT_MONTHS ? 'urgent' : 'normal',
      status: 'pending',
      createdAtMonth,
      expiresAtMonth,
    })),
  describe({ sourceId }) {
    const arrival = Wanderers.getById(sourceId);
    if (!arrival) return null;
    // The default of 60 matches the one in the arrival panel.
    const { name, gender, age, realm, spiritRootId, currentGongfaId, loyalty = 60 } = arrival.profile;
    // Tells apart having no main gongfa from having an id that the catalog doesn't know.
    const gongfa = currentGongfaId
      ? (getGongfaDefinition(currentGongfaId)?.name ?? '功法不详')
      : '尚无主修功法';
    return {
      arrival,
      categoryName: '往来',
      title: '散修主动来投',
      source: `${name} · ${DISCIPLE_GENDER_NAMES[gender]} · ${age}岁`,
      description: `${name}近日来到山门外，自陈愿拜入本宗修行。此人只会停留六个月，是否收入门下仍待宗门定夺。`,
      details: [
        `${getRealmName(realm)} · ${getSpiritRootById(spiritRootId)?.name ?? '灵根不详'}`,
        `主修：${gongfa}`,
        `初始归属度：${loyalty}`,
      ],
      stageText: '等待宗门查验人物资料',
      progressText: `约剩 ${arrival.expiresAtMonth - GameTimeService.totalMonths} 月离开`,
    };
  },
};

export const MERCHANT_AFFAIRS: AffairSource<'wandering_merchant'> = {
  kind: 'wandering_merchant',
  watch: requestRefresh => Merchant.onChanged(requestRefresh),
  // There is at most one visit at a time, so the list has one entry or none.
  listOpen() {
    const visit = Merchant.getVisit();
    if (!visit) return [];
    const { serial, arrivedAtMonth: createdAtMonth, leavesAtMonth: expiresAtMonth } = visit;
    return [
      {
        sourceId: String(serial),
        category: 'guest',
        priority: 'normal',
        status: 'active',
        createdAtMonth,
        expiresAtMonth,
      },
    ];
  },
  describe({ sourceId }) {
    const visit = Merchant.getVisit();
    // Source ids are strings, hence the conversion. Comparing serials keeps an entry of an earlier
    // visit from being described with the data of the current one.
    if (!visit || String(visit.serial) !== sourceId) return null;
    return {
      visit,
      categoryName: '往来',
      title: '云游商人驻留',
      source: '宗门来客 · 停留一年',
      description: '云游商人暂居本宗，愿收购库房藏品。停留期间可随时前往库存出售。',
      details: ['收购价：物品基础价的五折', '可单件出售，也可批量选售', '成交前可调整数量并查看总价'],
      stageText: '驻留宗门',
      progressText: `驻留中 · 尚余${visit.remainingMonths}个月`,
    };
  },
};
