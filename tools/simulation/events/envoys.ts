/*
 * Reports envoys who come to the sect with a request. The running list and 'envoy-travelling' read
 * the expeditions, but the other states read the pending notice and so hold only while a notice of
 * that kind waits.
 */
import type { DiplomaticRequest } from '../../../src/events/trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../../src/events/trade/DiplomaticAffairService';
import type { EventRow } from '../EventRow';

/**
 * The service lists expeditions of other purposes too, such as the trade caravans.
 */
const listEnvoys = () =>
  DiplomaticAffairService.listExpeditions().filter(({ purpose }) => purpose === 'incoming_request');

const isWaiting = (kind: DiplomaticRequest['kind']) => () =>
  DiplomaticAffairService.getPendingAppearanceNotice()?.kind === kind;

export const ENVOY_EVENTS: EventRow = {
  name: 'envoy',
  listRunning: () => listEnvoys().map(({ id }) => id),
  states: {
    'envoy-travelling': () => listEnvoys().some(({ status }) => status === 'travelling'),
    'envoy-visit': isWaiting('visit'),
    'envoy-gift': isWaiting('gift'),
    'envoy-trade': isWaiting('trade'),
    'envoy-offer': isWaiting('merchant_trade'),
  },
};
