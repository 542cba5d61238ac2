/*
 * Reports trade agreements and the caravans that collect from them as two separate rows, since
 * either can be present without the other. Both read the same service on every call.
 */
import { DiplomaticAffairService } from '../../../src/events/trade/DiplomaticAffairService';
import type { EventRow } from '../EventRow';

/**
 * A caravan on its way back is still listed as running, though 'trade-caravan' asks for the status
 * 'travelling'.
 */
const listCaravans = () =>
  DiplomaticAffairService.listExpeditions().filter(({ purpose }) => purpose === 'trade_collection');

export const TRADE_EVENTS: readonly EventRow[] = [
  {
    name: 'trade agreement',
    listRunning: () => DiplomaticAffairService.listTradeAgreements().map(({ id }) => id),
    states: { 'trade-agreement': () => DiplomaticAffairService.listTradeAgreements().length > 0 },
  },
  {
    name: 'trade caravan',
    listRunning: () => listCaravans().map(({ id }) => id),
    states: { 'trade-caravan': () => listCaravans().some(({ status }) => status === 'travelling') },
  },
];
