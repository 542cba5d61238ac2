/*
 * Announces an envoy's request as a toast or a panel, with the kind of request choosing both the
 * setting and the wording. The request's id ends the notice.
 */
import { openRequestNotice } from '../../../events/envoys/screens/openRequestNotice';
import type { DiplomaticRequest } from '../../../events/trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../../events/trade/DiplomaticAffairService';
import type { WorldNoticeKind } from '../WorldNoticeKind';

const ERRAND_NAMES = { visit: '拜会请求', gift: '求礼请求', trade: '贸易提议', merchant_trade: '商队报价' };

export const ENVOY_REQUEST_NOTICE: WorldNoticeKind<DiplomaticRequest> = {
  name: 'EnvoyRequestNotice',
  findPending: () => DiplomaticAffairService.getPendingAppearanceNotice(),
  onRaised: listener => DiplomaticAffairService.onAppearance(listener),
  // The other kinds have the same name as their notification setting; only `merchant_trade` has to
  // be translated.
  route: ({ kind, envoyName }) => ({
    item: kind === 'merchant_trade' ? 'merchantTrade' : kind,
    toast: `${envoyName}携${ERRAND_NAMES[kind]}抵达山门，已转入宗门事务`,
  }),
  acknowledge: ({ id }) => DiplomaticAffairService.acknowledgeAppearance(id),
  open: request => openRequestNotice(request),
};
