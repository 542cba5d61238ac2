// Pills that make the members stronger: those in the warehouse, and those that a market sells.

import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { MerchantSpotTradeService } from '../../events/trade/MerchantSpotTradeService';
import { listGatePills } from '../../growth/cultivation/BreakthroughPillTable';
import { FULL_CULTIVATION } from '../../growth/cultivation/CultivationProgress';
import { estimateMonthsToGate } from '../../growth/cultivation/estimateMonthsToGate';
import { CULTIVATION_SPEED_PILLS } from '../../growth/pills/CultivationPillRules';
import { CultivationPillService } from '../../growth/pills/CultivationPillService';
import { LIMITED_PILLS } from '../../growth/pills/MemberPillCatalog';
import { MemberPillService } from '../../growth/pills/MemberPillService';
import { MAX_PILL_TOXICITY, PillToxicityService } from '../../growth/pills/PillToxicityService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isRegularDiscipleIdentity } from '../../members/DiscipleTypes';
import { compareLoadoutPriority } from '../../members/loadout/loadoutPriority';
import { getMemberSettingsForDisciple } from '../../members/settings/memberRuleGroups';
import { isPillProvided, listBetterPills, listPillMarkets } from '../../tasks/expeditions/pillSupply';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { EconomyRepository } from '../economy/EconomyRepository';
import { type Counsel, nameFirst } from './Counsel';

/** Those that raise combat power, and may raise the ceiling too. Each member may take only a few in a lifetime. */
const STRENGTHENING_PILLS = LIMITED_PILLS.filter(
  ({ effect }) => effect.kind === 'marrow' || (effect.kind === 'stat' && effect.stat === 'boneRoot'),
);

/**
 * The toxicity after taking the pill must stay below the maximum; reaching it is already too much.
 * Were the maximum 100 and the pill worth 20, a member at 79 could take it and one at 80 could
 * not.
 */
function canBear({ pillToxicity }: DiscipleRecord, productId: string): boolean {
  return pillToxicity + PillToxicityService.getToxicity(productId) < MAX_PILL_TOXICITY;
}

/**
 * Looks for members who would gain from a speed pill in stock but don't take them automatically.
 * The pill of the first taker is the one proposed.
 */
export function findPills(): Counsel | null {
  const takers = DiscipleRepository.getLivingGrowthSnapshot().flatMap(member => {
    const isAutomatic = getMemberSettingsForDisciple(member).autoUseCultivationPills;
    // A member whose cultivation is full has nothing left to speed up, and one on automatic needs
    // no advice. For both, the search for a pill is skipped.
    const hasUse = !isAutomatic && member.cultivation < FULL_CULTIVATION;
    const pill = hasUse ? CultivationPillService.selectBestAvailable(member) : null;
    return pill && canBear(member, pill.productId) ? { member, pill } : [];
  });
  if (takers.length === 0) return null;
  const { productId, speedBonus } = takers[0].pill;
  const members = takers.map(({ member }) => member);
  return proposePill(members, productId, `修炼速度+${speedBonus}%`);
}

/** The strongest gain most. */
export function findStrengthening(): Counsel | null {
  const members = DiscipleRepository.getLivingGrowthSnapshot()
    .filter(member => !getMemberSettingsForDisciple(member).autoUseLimitedPills)
    .sort(compareLoadoutPriority);
  for (const pill of STRENGTHENING_PILLS) {
    // Locked pills are passed over here and in findPurchase, so the player is neither told to use
    // them nor to buy more.
    if (InventoryRepository.isLocked(pill.productId)) continue;
    const takers = members.filter(
      member => MemberPillService.getUseBlockReason(member, pill) === null && canBear(member, pill.productId),
    );
    // The first pill in table order that has a taker ends the search, so later pills come up only
    // once nobody can take the earlier ones.
    if (takers.length > 0) return proposePill(takers, pill.productId, pill.summary);
  }
  return null;
}

/**
 * Callers must pass at least one taker, since the first supplies the place. The names are cut to
 * the number of pills in stock: with five takers and two pills, only the first two are handed to
 * nameFirst.
 */
function proposePill(takers: readonly DiscipleRecord[], productId: string, gain: string): Counsel {
  const who = nameFirst(takers.slice(0, InventoryRepository.getQuantity(productId)));
  return {
    text: `${who}可服${getItemDefinition(productId)?.name}，${gain}；丹药设置中可改为自动`,
    place: { member: takers[0] },
  };
}

/** Who stands at a gate within this time needs its pill, and a caravan brings it within this time. */
const HORIZON_MONTHS = 2 * MONTHS_PER_YEAR;

/** Pills that serve the same end, the strongest first. One kind of them is enough. */
type Alternatives = readonly string[];

/**
 * Builds one group of alternatives for each realm that somebody will try to reach within the
 * horizon. Members already at the gate, with zero months left, are included.
 */
function listWantedGatePills(members: readonly DiscipleRecord[]): Alternatives[] {
  const near = members.flatMap(member => {
    const gate = estimateMonthsToGate(member);
    return gate && gate.months <= HORIZON_MONTHS ? { member, targetRealm: gate.targetRealm } : [];
  });
  // Several members may aim at the same realm; the Set keeps each realm once, so its pills are not
  // wanted twice.
  const targets = [...new Set(near.map(({ targetRealm }) => targetRealm))];
  // A pill stays in the group if at least one member heading for this very realm can bear it.
  // Filtering keeps the order, and a group may end up empty, which simply yields no offer later.
  return targets.map(target =>
    listBetterPills(listGatePills(target)).filter(id =>
      near.some(({ member, targetRealm }) => targetRealm === target && canBear(member, id)),
    ),
  );
}

/**
 * Each pill forms a group of its own, because one strengthening pill doesn't replace another.
 * Pills that count as provided are left out, as are those that no member has both uses and
 * tolerance left for.
 */
function listWantedStrengtheningPills(members: readonly DiscipleRecord[]): Alternatives[] {
  const canTake = (member: DiscipleRecord, id: string) =>
    MemberPillService.getRemainingUses(member, id)! > 0 && canBear(member, id);
  return STRENGTHENING_PILLS.map(({ productId }) => productId)
    .filter(id => !isPillProvided(id) && members.some(member => canTake(member, id)))
    .map(id => [id]);
}

function listWantedSpeedPills(members: readonly DiscipleRecord[]): Alternatives {
  const takers = members.filter(
    member => member.cultivation < FULL_CULTIVATION && CultivationPillService.canReceiveAutoPill(member),
  );
  // The table is turned round because the first entry of a group is preferred when buying. map has
  // already made a new array, so reverse leaves the shared table alone.
  const ids = CULTIVATION_SPEED_PILLS.map(({ productId }) => productId).reverse();
  return listBetterPills(ids).filter(id => takers.some(member => canBear(member, id)));
}

/** What somebody could use and the sect lacks, the most useful first. */
function listWanted(): Alternatives[] {
  const members = DiscipleRepository.getLivingGrowthSnapshot();
  // The first two calls return several groups and are spread; the speed pills are a single group
  // and go in as one element. This order is also the order in which findPurchase names its offers.
  return [
    ...listWantedGatePills(members),
    ...listWantedStrengtheningPills(members),
    listWantedSpeedPills(members),
  ];
}

/** The share of the sect's spirit stones that one pill may cost. */
const PRICE_SHARE = 0.05;
const MOST_NAMES = 3;

/** The markets from which a disciple without an office could be back soon enough. */
function listNearMarkets(): ForceDefinition[] {
  // Without a market the leader becomes false, and the members are not listed at all. Without a
  // free regular disciple it is undefined, and every market then fails the filter below.
  const markets = listPillMarkets();
  const leader =
    markets.length > 0 &&
    TaskDispatchService.listAvailableMembers().find(({ identity }) => isRegularDiscipleIdentity(identity));
  return markets.filter(({ id }) => {
    const cellId = ForceTerritoryService.getForceHeadquartersLocation(id)?.cellId;
    // The journey is estimated for this one disciple alone. Both legs together must fit into the
    // horizon: with 24 months, 11 out and 13 back still pass, 12 and 13 don't. A market without a
    // known headquarters cell is dropped.
    const trip = cellId && leader && TaskDispatchService.estimateRoundTripMonths(cellId, [leader]);
    return trip && trip.outboundMonths + trip.returnMonths <= HORIZON_MONTHS;
  });
}

/** What the sect can buy nearby without noticing the price. */
export function findPurchase(): Counsel | null {
  // Returns before the wanted pills are gathered, which would go through all the members several
  // times for nothing.
  const markets = listNearMarkets();
  if (markets.length === 0) return null;
  // With 10000 spirit stones the budget is 500, so a pill at 500 is still offered and one at 501
  // is not. It limits the price of each pill, not the sum of those named.
  const budget = PRICE_SHARE * EconomyRepository.getLingShi();
  const wanted = listWanted();
  for (const market of markets) {
    const findOffer = (id: string) => {
      const offer = InventoryRepository.isLocked(id)
        ? null
        : MerchantSpotTradeService.findOffer(market.id, id);
      return offer && offer.unitPrice <= budget ? offer : [];
    };
    // Takes at most one offer from each group, the first that is on sale and within the budget. If
    // the strongest of three is too dear and the other two are affordable, the second is chosen.
    // The empty arrays from findOffer vanish in flatMap.
    const offers = wanted.flatMap(alternatives => alternatives.flatMap(findOffer).slice(0, 1));
    if (offers.length === 0) continue;
    // Three offers are all named; with four, the first three are named and the text marks that
    // there are more.
    const names = offers.slice(0, MOST_NAMES).map(({ item }) => item.name);
    const more = offers.length > MOST_NAMES ? '等' : '';
    return {
      text: `${market.name}出售${names.join('、')}${more}，可派人购入，供门人服用`,
      place: { market },
    };
  }
  return null;
}
