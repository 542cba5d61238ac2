/*
 * Opens the card on which the player accepts, declines or puts off a pending request. The texts
 * are chosen by the kind of request and built by a function that the card calls again on
 * `refresh`, so they follow the `OfferSelection` shared by the rows, the total and the accept
 * button. Answers go through `answerRequest`, after which the service is asked whether the request
 * still exists.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { button, formatNumber, formatShort, type Popup } from '../../../ui';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import type { DiplomaticRequest } from '../../trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../trade/DiplomaticAffairService';
import { getMerchantOfferGradeLimitText } from '../../trade/merchantOffers';
import { TRADE_PRODUCTS } from '../../trade/TradeAgreement';
import { describeSaleableStock, describeTradePrice } from '../../trade/tradeGoods';
import type { EnvoyProfile } from '../EnvoyProfile';
import { ACCEPT_LABELS, answerRequest, describeEnvoySkills, OfferSelection, offerRows } from './envoyPieces';
import { openVisitorCard, type VisitorTexts } from './IncomingDiplomacyNoticePanel';

type Errand = Omit<VisitorTexts, 'heading' | 'visitor'>;

function describeEnvoy(envoy: EnvoyProfile | null): string[] {
  // The profile can be null; the card then shows this single line and no portrait.
  if (!envoy) return ['真实在册使者 · 人物资料暂时无法读取'];
  const { genderName, age, identityName, realmName } = envoy;
  return [`${genderName} · ${age}岁 · ${identityName} · ${realmName}`, describeEnvoySkills(envoy)];
}

function describeProposal(request: DiplomaticRequest): Errand {
  // The defaults cover proposals with missing fields. A loaded game can hold one without a kind,
  // and `TRADE_PRODUCTS` still needs a key to find a unit.
  const {
    proposedTradeProductKind: kind = 'pill',
    proposedTradeItemId: itemId,
    proposedTradeItemName: item = '本宗特色产物',
    proposedTradeQuantityMin: least = 1,
    proposedTradeQuantityMax: most = 1,
    proposedTradeIntervalMonths: interval = 12,
  } = request;
  const price = describeTradePrice(itemId, request.proposedTradeUnitPrice);
  const stock = describeSaleableStock(itemId, TRADE_PRODUCTS[kind].unit);
  const supply = [`当前可售：${stock}`, ...(kind === 'equipment' ? ['已锁定的不卖'] : [])];
  // Price and stock are shown when a certain item is named or the kind is equipment; a vaguer
  // proposal leaves them out. Quantities from 2 to 5 read as ×2—5, while equal bounds of 3 read as
  // ×3.
  return {
    description: [
      `${request.envoyName}奉命前来，提议缔结十年采购协约。`,
      '商队会按期到访，按本宗真实库存收货付款。',
    ],
    consequence: [
      `采购：${item} ×${least === most ? most : `${least}—${most}`}`,
      ...(itemId || kind === 'equipment' ? [price, ...supply] : []),
      `每 ${interval} 月一次 · 持续十年`,
      '接受：关系最多 +5　拒绝：关系 -3',
      '提前终止：关系 -5',
    ],
  };
}

function describeOffer(request: DiplomaticRequest, selection: OfferSelection): Errand {
  // These are getters, so this takes their values for the present build. They go stale with the
  // next tap, which is why the card has to be described again.
  const { indices, lines, price, toggleAllLabel } = selection;
  // Wrapped because the bare method would lose its `this` when the button calls it.
  const toggleAll = () => selection.toggleAll();
  return {
    description: [
      `${request.envoyName}率商队抵达山门，带来一批本宗所需货物。`,
      '可任选货物；成交关系 +3，报价离开后失效。',
    ],
    consequenceTitle: '商 队 报 价',
    goods: [
      ...offerRows(selection, { withEffect: true }),
      slot =>
        button(slot, toggleAllLabel, toggleAll, {
          name: 'SelectAllButton',
          kind: 'plain',
          width: 240,
        }),
    ],
    consequence: [
      getMerchantOfferGradeLimitText(request),
      `已选 ${indices.length}/${lines.length} 项　合计 ${price} 灵石　现有 ${formatShort(EconomyRepository.getLingShi())} 灵石`,
    ],
  };
}

function describeErrand(request: DiplomaticRequest, forceName: string, selection: OfferSelection): Errand {
  const { envoyName } = request;
  // The favour figures in these texts are plain strings, not read from the rules, so a change to
  // the limits or penalties must be repeated here.
  switch (request.kind) {
    case 'trade':
      return describeProposal(request);
    case 'merchant_trade':
      return describeOffer(request, selection);
    case 'gift':
      return {
        description: [
          `${envoyName}代表${forceName}请求本宗赠予一份灵石薄礼。`,
          '接受后会立即从宗门灵石中扣除。',
        ],
        consequence: [
          `需要灵石 ${formatNumber(request.giftLingShi ?? 0)}`,
          '接受：关系最多 +5（上限80）',
          '拒绝：关系 -3',
        ],
      };
    default:
      return {
        description: [`${envoyName}奉${forceName}之命前来拜会，`, '希望与本宗正式会面、互通情谊。'],
        consequence: ['接受接见：关系最多 +2（上限60）', '拒绝会面：关系 -2'],
      };
  }
}

function getAcceptLabel({ kind }: DiplomaticRequest, selection: OfferSelection): string {
  if (kind !== 'merchant_trade') return ACCEPT_LABELS[kind];
  // The button still works with this label: the purchase is refused with a reason and the card
  // stays open.
  if (selection.indices.length === 0) return '请选择货物';
  return selection.isComplete ? '购买全部' : '购买所选';
}

/** An answer that is refused leaves the notice open for another try, as long as the request is still pending. */
export function openRequestNotice(request: DiplomaticRequest): Popup {
  const { id, forceId, envoyName } = request;
  const forceName = getForceDefinition(forceId)?.name ?? '对方势力';
  const envoy = DiplomaticAffairService.getEnvoyProfile(forceId, request.envoyMemberId);
  // `card` is declared further down, which works because the callback first runs on a tap, after
  // the card has been opened.
  const selection = new OfferSelection(request, () => card.refresh());
  const answer = (choice: 'accept' | 'decline', done: string) => () => {
    answerRequest(request, choice, done, selection);
    // A successful answer removes the request and so closes the card. After a refusal, such as too
    // few spirit stones, it is still found and the player can choose again.
    if (!DiplomaticAffairService.getRequest(id)) card.popup.close();
  };
  const defer = () => {
    DiplomaticAffairService.acknowledgeAppearance(id);
    ToastCenter.show('该项往来已经转入宗门事务，可稍后继续处理');
    card.popup.close();
  };
  // The name `LaterButton` matters: `openVisitorCard` looks it up for the Escape key, so Escape
  // puts the request off and does not decline it.
  const card = openVisitorCard(() => ({
    heading: `${forceName}使者 · ${envoyName}`,
    envoy,
    visitor: describeEnvoy(envoy),
    ...describeErrand(request, forceName, selection),
    buttons: [
      { name: 'DeclineButton', label: '拒 绝', kind: 'plain', run: answer('decline', '已拒绝对方请求') },
      { name: 'LaterButton', label: '稍后再说', kind: 'plain', run: defer },
      {
        name: 'AcceptButton',
        label: getAcceptLabel(request, selection),
        run: answer('accept', '已接受对方请求'),
      },
    ],
  }));
  return card.popup;
}
