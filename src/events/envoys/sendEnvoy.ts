/*
 * Decides when a foreign force sends an envoy to the sect, which force it is and what the envoy
 * wants. `sendEnvoyIfDue` gathers the nearest suitable forces, picks one by a hash of the save's
 * seed, the month and the sequence number, and hands it to `sendEnvoyOf`. That records an
 * expedition with its finished request and starts the force's rest. Everything is kept in
 * `diplomaticAffairSection.state`, so the same state leads to the same choice.
 */
import { compareIds } from '../../base/collation';
import { omitUndefined } from '../../base/fields';
import { getDistance, type MapPoint } from '../../base/MapPoint';
import { fnv1a32 } from '../../base/random';
import { clamp } from '../../base/rounding';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { getForceDiplomacyGiftLingShiCost } from '../../diplomacy/ForceDiplomacyRules';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { getHeadquartersPoint } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { type ForceDefinition, listForces } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { type DiplomaticRequest, diplomaticAffairSection } from '../trade/DiplomaticAffairSection';
import { buildMerchantOfferFields } from '../trade/merchantOffers';
import { getDistanceRefusal, TRADE_TERM_MONTHS } from '../trade/TradeAgreement';
import { buildTradeProposal } from '../trade/tradeProposals';
import { getForceDistance, isForceAvailable, planDeparture, takeSerial } from './envoyTravel';

export const REPLY_MONTHS = 24;
/**
 * Counted from the departure of the force's last envoy, not from the answer or the return.
 */
const FORCE_COOLDOWN_MONTHS = 120;
/**
 * Months until the next envoy: `least` plus a remainder below `spread`, which gives 60 to 120.
 */
const PAUSE_MONTHS = { least: 60, spread: 61 };
const RETRY_MONTHS = 12;
const POOL_SIZES = { sect: 8, merchant: 2 };
/** Of a roll from 0 to 99. */
const TRADE_BELOW = 35;
const GIFT_FROM = 80;

type Errand = Pick<DiplomaticRequest, 'kind'> & Partial<DiplomaticRequest>;

function listNearest(type: keyof typeof POOL_SIZES, highestLevel: number, sect: MapPoint): ForceDefinition[] {
  const { expeditions, lastRequestMonthByForce } = diplomaticAffairSection.state;
  // A force that never sent anyone counts from -Infinity and so is rested at once. One with an
  // expedition still listed is not, however long ago it left.
  const isRested = (id: string) =>
    GameTimeService.totalMonths - (lastRequestMonthByForce[id] ?? -Infinity) >= FORCE_COOLDOWN_MONTHS &&
    !expeditions.some(({ forceId }) => forceId === id);
  const candidates = listForces()
    .filter(force => force.type === type && force.level <= highestLevel)
    .flatMap(force => {
      const home = ForceTerritoryService.getForceHeadquartersLocation(force.id);
      if (!home || !isForceAvailable(force.id) || !isRested(force.id)) return [];
      return { force, straightLine: getDistance(home, sect) };
    })
    .sort((a, b) => a.straightLine - b.straightLine);
  const size = POOL_SIZES[type];
  const nearest: { force: ForceDefinition; distance: number }[] = [];
  // Routes are costly and never shorter than the straight line, so those of far forces need not be found.
  for (const { force, straightLine } of candidates) {
    // Candidates come in order of straight line, so once one lies beyond the last place, all later
    // ones do too. With two places held at 10 and 14, a straight line of 12 is still routed, as
    // its route may be 13, but 15 ends the search.
    if (nearest.length >= size && straightLine > nearest[size - 1].distance) break;
    nearest.push({ force, distance: getForceDistance(force.id) ?? straightLine });
    // Equal distances are settled by id, because the caller picks by position and needs a fixed
    // order.
    nearest.sort((a, b) => a.distance - b.distance || compareIds(a.force.id, b.force.id));
  }
  return nearest.slice(0, size).map(({ force }) => force);
}

function planErrand(force: ForceDefinition, roll: number): Errand {
  if (force.type === 'merchant') {
    const offer = buildMerchantOfferFields(force.id, roll);
    return offer ? { kind: 'merchant_trade', ...offer } : { kind: 'visit' };
  }
  // The last two digits of the roll decide: 80 to 99 bring a gift request, 0 to 34 a trade
  // proposal if favour and diplomacy allow it, the rest a visit. A roll of 1234 may trade, 1235
  // visits.
  if (roll % 100 >= GIFT_FROM)
    return { kind: 'gift', giftLingShi: getForceDiplomacyGiftLingShiCost(force, 'small') };
  const wantsTrade =
    roll % 100 < TRADE_BELOW &&
    ForceRelationService.getPlayerFavor(force.id) >= 0 &&
    ForceDiplomacyService.getDiplomacy(force.id) === 'none';
  const proposal = wantsTrade && buildTradeProposal(force.id, roll);
  // A proposal that cannot be built or is refused for its distance becomes a visit, so the envoy
  // still sets out.
  if (!proposal || getDistanceRefusal(proposal)) return { kind: 'visit' };
  return omitUndefined({
    kind: 'trade',
    proposedDurationMonths: TRADE_TERM_MONTHS,
    proposedTradeProductKind: proposal.productKind,
    proposedTradeItemId: proposal.itemId,
    proposedTradeItemName: proposal.itemName,
    proposedTradeQuantityMin: proposal.quantityMin,
    proposedTradeQuantityMax: proposal.quantityMax,
    proposedTradeIntervalMonths: proposal.intervalMonths,
    proposedTradeUnitPrice: proposal.unitPrice,
  });
}

/** The request is fixed at departure. Returns false when the force has nobody to send. */
export function sendEnvoyOf(force: ForceDefinition, roll: number): boolean {
  const departure = planDeparture(force.id);
  if (!departure) return false;
  const { forceId, memberIds, envoyName, arrivalAtMonth } = departure;
  const { expeditions, lastRequestMonthByForce } = diplomaticAffairSection.state;
  // Taken only once the departure is certain, so a force with nobody to send uses up no number.
  // Expedition and request share it.
  const serial = takeSerial();
  expeditions.push({
    id: `diplomacy_expedition_${serial}`,
    purpose: 'incoming_request',
    ...departure,
    plannedRequest: {
      id: `diplomacy_request_${serial}`,
      forceId,
      envoyMemberId: memberIds[0],
      envoyName,
      createdAtMonth: arrivalAtMonth,
      expiresAtMonth: arrivalAtMonth + REPLY_MONTHS,
      appearanceNoticeAcknowledged: false,
      ...planErrand(force, roll),
    },
  });
  lastRequestMonthByForce[forceId] = GameTimeService.totalMonths;
  ForceKnowledgeService.markForceKnown(forceId);
  return true;
}

/** Only one envoy is on the road or at the gate at a time. Returns whether one has set out. */
export function sendEnvoyIfDue(save: GameSave): boolean {
  const { state } = diplomaticAffairSection;
  const now = GameTimeService.totalMonths;
  // A returning envoy also counts while the expedition is listed, so the next one waits until the
  // last is home.
  const isBusy =
    state.requests.length > 0 || state.expeditions.some(({ purpose }) => purpose === 'incoming_request');
  if (isBusy || now < state.nextRequestAtMonth) return false;
  const sect = getHeadquartersPoint();
  // The due month stays as it is here, so the next call tries again at once.
  if (!sect || !WorldMapCellData.shared) return false;
  // Sects may be up to two levels above the player's, within 3 to 12: level 0 allows 3, level 5
  // allows 7, level 11 allows 12.
  const highestLevel = clamp(Math.floor(save.sect.level) + 2, 3, 12);
  const pool = [...listNearest('sect', highestLevel, sect), ...listNearest('merchant', Infinity, sect)];
  const key = fnv1a32(`${save.setup.seed}:${now}:${state.sequence}:incoming`);
  // Starts at a hashed position and goes round the pool until one force can send somebody. With 10
  // forces and a key of 27 the order is 7, 8, 9, 0 and so on. An empty pool never reaches the
  // remainder and counts as not sent. The shift gives the errand other bits than the lowest ones
  // of the key.
  const hasSent = pool.some((_, step) => sendEnvoyOf(pool[(key + step) % pool.length], key >>> 7));
  state.nextRequestAtMonth =
    now + (hasSent ? PAUSE_MONTHS.least + (key % PAUSE_MONTHS.spread) : RETRY_MONTHS);
  return hasSent;
}
