/*
 * Checks trade from both ends: agreements need a force that trades and a caravan schedule that
 * makes sense, and forces whose diplomacy says trade need an agreement. Spot markets are separate
 * and are checked just for their stocks.
 */
import { ForceDiplomacyService } from '../../../src/diplomacy/ForceDiplomacyService';
import { hasTradeRelationship } from '../../../src/events/envoys/envoyTravel';
import { listForces } from '../../../src/world/forces/ForceCatalog';
import { type Invariant, requireAll } from '../Invariant';

export const TRADE_INVARIANTS: readonly Invariant[] = [
  {
    name: 'trade agreements',
    *check({ diplomaticAffairs: { tradeAgreements, expeditions }, time, world }) {
      for (const agreement of tradeAgreements) {
        const { id, forceId, startedAtMonth, intervalMonths, endsAtMonth } = agreement;
        const caravans = expeditions.filter(({ tradeAgreementId }) => tradeAgreementId === id);
        // A force may fall after the agreements have had their turn in the month.
        const fate = world.forceRuntimeById[forceId];
        // In month 40 a force settled in month 40 has just fallen, one settled in month 39 hasn't.
        // An entry without a settlement month counts as this month; no entry at all gives
        // undefined.
        const hasJustFallen = fate && (fate.settledAtMonth ?? time.totalMonths) >= time.totalMonths;
        // `find` returns the first agreement with the force, so a second one fails on itself.
        // Started in month 10 with an interval of 6, the term must reach month 16. In the final
        // month itself a caravan is already needed to keep the agreement.
        yield* requireAll(agreement, {
          'a force has one agreement': tradeAgreements.find(each => each.forceId === forceId) === agreement,
          'its force still trades': hasTradeRelationship(forceId) || Boolean(hasJustFallen),
          'a caravan can come within its term': startedAtMonth + intervalMonths <= endsAtMonth,
          'one caravan travels at a time': caravans.length <= 1,
          'only its last caravan keeps it beyond its term':
            time.totalMonths < endsAtMonth || caravans.length > 0,
        });
      }
      // The converse of the loop above, which can't notice an agreement that is missing.
      for (const force of listForces().filter(
        ({ id }) => ForceDiplomacyService.getDiplomacy(id) === 'trade',
      )) {
        yield* requireAll(force, {
          'a trading force has an agreement': tradeAgreements.some(({ forceId }) => forceId === force.id),
        });
      }
    },
  },
  {
    name: 'spot markets',
    *check({ world }) {
      // A save without spot markets has nothing to check, and a market with no stock entries
      // passes.
      for (const market of Object.values(world.merchantSpotTradeByForceId ?? {})) {
        yield* requireAll(market, {
          'stocks are whole and not negative': Object.values(market.stockByItemId).every(
            stock => Number.isInteger(stock) && stock >= 0,
          ),
        });
      }
    },
  },
];
