/*
 * Lists the trade moves: sending a caravan to a market, negotiating an agreement and ending one
 * early. The first two go through withPartner, which picks a force open to that action and a spare
 * member to travel, then lets the caller settle the terms and dispatch the task.
 */
import { pickOne } from '../../../src/base/random';
import { DiplomaticAffairService as Trade } from '../../../src/events/trade/DiplomaticAffairService';
import { MerchantSpotTradeService as Markets } from '../../../src/events/trade/MerchantSpotTradeService';
import { EconomyRepository } from '../../../src/sect/economy/EconomyRepository';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import type { DiplomacyAction } from '../../../src/tasks/TaskEntry';
import { ForceKnowledgeService } from '../../../src/world/forces/ForceKnowledgeService';
import { type Move, type Outcome, type Random, withOneOf } from '../Move';
import { listSpareMembers } from '../teams/spareMembers';

/** The share of the wallet that one caravan may spend. */
const SPENDING_SHARE = 0.1;

/**
 * The force is chosen before the envoy, and the same action must be given here as is dispatched
 * later, because it decides which forces count as partners.
 */
function withPartner(
  random: Random,
  action: DiplomacyAction,
  send: (forceId: string, envoyId: string) => Outcome,
): Outcome {
  const partners = ForceKnowledgeService.listKnownForces().filter(
    ({ id }) => !Dispatch.getWorldDiplomacyUnavailableReason(id, action),
  );
  return withOneOf(random, partners, force =>
    withOneOf(random, listSpareMembers(random), envoy => send(force.id, envoy.id)),
  );
}

function sendCaravan(random: Random, forceId: string, leaderId: string): Outcome {
  // A product market is only bought from. Elsewhere the direction is an even chance, and only then
  // is a random number drawn.
  const direction = Markets.isProductMarket(forceId) || random() < 0.5 ? 'buy' : 'sell';
  // With 500 in the wallet a purchase may cost 50. A sale costs nothing, so its budget is
  // unlimited and only maxQuantity bounds it.
  const budget = direction === 'buy' ? SPENDING_SHARE * EconomyRepository.getLingShi() : Infinity;
  // Keeps goods of which at least one unit fits the budget, so the minimum quantity of 1 below
  // can't overspend.
  const affordable = Markets.listQuotes(forceId, direction).filter(({ unitPrice }) => unitPrice <= budget);
  return withOneOf(random, affordable, ({ item, unitPrice, maxQuantity }) => {
    // With a budget of 50, a unit price of 8 and a maxQuantity of 10, the bound is 6.25; a draw of
    // 0.5 gives 3.125 and so 3 units, while 0.1 gives 0.625, which is raised from 0 to 1.
    const quantity = Math.max(1, Math.floor(random() * Math.min(maxQuantity, budget / unitPrice)));
    const spotTrade = { direction, lines: [{ itemId: item.id, quantity }] } as const;
    return Dispatch.dispatchWorldDiplomacy(forceId, leaderId, 'spot_trade', { spotTrade }).ok;
  });
}

export const TRADE_MOVES: readonly Move[] = [
  {
    name: 'send a caravan to a market',
    timesPerYear: 0.3,
    play: random =>
      withPartner(random, 'spot_trade', (forceId, leaderId) => sendCaravan(random, forceId, leaderId)),
  },
  {
    name: 'negotiate a trade agreement',
    timesPerYear: 0.3,
    play: random =>
      withPartner(random, 'trade', (forceId, envoyId) => {
        // The assertion relies on each force that is open to 'trade' having at least one proposal.
        const proposal = pickOne(random, Trade.listPlayerTradeProposals(forceId))!;
        return Dispatch.dispatchWorldDiplomacy(forceId, envoyId, 'trade', { proposal }).ok;
      }),
  },
  {
    name: 'end a trade agreement early',
    timesPerYear: 0.04,
    play: random => withOneOf(random, Trade.listTradeAgreements(), ({ id }) => Trade.terminateTrade(id).ok),
  },
];
