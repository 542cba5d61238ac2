/*
 * Announces a visiting merchant in the HUD and offers the way to the storehouse panel.
 * `WanderingMerchantService` holds the pending visit; this object words it as a toast and a panel,
 * and hands the visit's `serial` back to mark it acknowledged.
 */
import { openIncomingDiplomacyNoticePanel } from '../../../events/envoys/screens/IncomingDiplomacyNoticePanel';
import {
  WanderingMerchantService,
  type WanderingMerchantVisit,
} from '../../../events/visitors/WanderingMerchantService';
import { isPlayerOccupied, type WorldNoticeKind } from '../WorldNoticeKind';

export const WANDERING_MERCHANT_NOTICE: WorldNoticeKind<WanderingMerchantVisit> = {
  name: 'WanderingMerchantNotice',
  findPending: () => WanderingMerchantService.getPendingNotice(),
  route: ({ remainingMonths }) => ({
    item: 'wanderingMerchant',
    toast: `云游商人到访，停留${remainingMonths}个月，可在库存中五折出售物品`,
  }),
  acknowledge: ({ serial }) => WanderingMerchantService.acknowledgeNotice(serial),
  isHeldBack: isPlayerOccupied,
  open({ serial, remainingMonths }, hub) {
    // Acknowledged before the panel opens, so the visit counts as seen whichever button is
    // pressed. That is why `onLater` has nothing to do.
    WanderingMerchantService.acknowledgeNotice(serial);
    return openIncomingDiplomacyNoticePanel({
      title: '云 游 商 人',
      heading: '云游商人到访本宗',
      visitor: [`预计停留一年 · 尚余${remainingMonths}个月`],
      description: ['一位云游商人来到山门，愿收购库房藏品。', '停留期间，可前往库存挑选要出售的物品。'],
      consequenceTitle: '收 购 规 矩',
      consequence: [
        '收购价：物品基础价的五折',
        '可单件出售，也可批量选售',
        '每项默认出售库存的一半',
        '成交前可调整数量并查看总价',
      ],
      laterHint: '选择“稍后再说”后，停留期间仍可前往库存出售',
      acceptLabel: '前往库存',
      onAccept: () => hub.panels.openBuildingPanel('kufang'),
      onLater: () => {},
    });
  },
};
