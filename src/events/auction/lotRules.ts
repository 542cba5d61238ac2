/*
 * Builds the lots of one auction from the scripture catalog and the product costs. There is no
 * running random state: the draws come from string keys that begin with the event id, so the same
 * event with the same catalogs and arguments gives the same lots. `createLots` lists the
 * candidates up to the highest grade, then for each lot draws a kind and a grade, narrows the
 * remaining candidates to a pool and takes the one with the lowest hash. A chosen candidate leaves
 * the list, so each lot depends on those before it.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { fnv1a32, pickByKey } from '../../base/random';
import { GONGFA_FOCUS_BY_PURSUIT } from '../../catalogs/gongfa/GongfaRules';
import { ItemCostService } from '../../catalogs/items/ItemCostService';
import {
  listScriptureCatalog,
  type ScriptureDefinition,
  type ScriptureKind,
} from '../../catalogs/scriptures/ScriptureCatalog';
import type { Steps } from '../../core/time/steps';
import { getSectTaskPlayerGradeWeights } from '../../tasks/sectTaskRules';
import { getScriptureBaseTradePrice } from '../trade/MerchantTradePricing';
import type { AuctionLot } from './AuctionEvent';

export const MIN_LOT_COUNT = 6;
/**
 * Used only for a pool that consists wholly of scriptures, since products are never marked as on
 * route.
 */
const ROUTE_BIAS_PERCENT = 70;
/** The share of a grade's weight that an auction moves to the next grade. */
const RAISED_SHARE = 0.25;

/** What suits each of the sect's pursuits, besides techniques. */
const SCRIPTURE_KIND_BY_PURSUIT: Readonly<Partial<Record<string, ScriptureKind>>> = {
  alchemy: 'danfang',
  crafting: 'qipu',
  path_talisman: 'fupu',
  path_formation: 'zhentu',
  demon_slaying: 'shentong',
};

interface Candidate extends Pick<AuctionLot, 'kind' | 'itemId' | 'itemName' | 'grade' | 'startPrice'> {
  isOnRoute: boolean;
}

/** The entry whose key has the smallest hash; the first of several. */
export function pickLowestHash<Entry>(
  entries: readonly Entry[],
  getKey: (entry: Entry) => string,
): Entry | undefined {
  // For an empty list `Math.min()` is Infinity, `indexOf` gives -1 and the result is undefined,
  // which callers take as "nothing left".
  const hashes = entries.map(entry => fnv1a32(getKey(entry)));
  return entries[hashes.indexOf(Math.min(...hashes))];
}

/** One grade above the best that the commissions of this sect level offer. */
export function resolveMaximumGrade(sectLevel: number): Grade {
  const weights = getSectTaskPlayerGradeWeights(sectLevel);
  // If the last grade with a positive weight has index 2, the result is `GRADES[3]`. Past the end
  // of the list it stays 'immortal', and with no positive weight the index -1 leads to the first
  // grade.
  return GRADES[GRADES.findLastIndex(grade => weights[grade] > 0) + 1] ?? 'immortal';
}

/** In the order of `GRADES`. */
export function getAuctionGradeWeights(sectLevel: number, maxGrade: Grade): number[] {
  const weights = getSectTaskPlayerGradeWeights(sectLevel);
  const top = GRADES.indexOf(maxGrade);
  return GRADES.map((grade, rank) => {
    // With weights 60, 40, 0 and the top at rank 2, the result is 45, 45, 10: each lower grade
    // passes on a quarter, and the sum stays 100. The top grade keeps its full weight because
    // nothing above it may receive a share.
    if (rank > top) return 0;
    const raised = rank > 0 ? weights[GRADES[rank - 1]] * RAISED_SHARE : 0;
    return raised + weights[grade] * (rank < top ? 1 - RAISED_SHARE : 1);
  });
}

function isRoutePreferredScripture(scripture: ScriptureDefinition, pursuit: string): boolean {
  // Techniques are matched by their focus, other scriptures by their kind. A pursuit that is
  // missing from the kind table yields undefined, which no kind equals, so it favours none of
  // those others.
  return scripture.kind === 'gongfa'
    ? scripture.gongfaFocus === GONGFA_FOCUS_BY_PURSUIT[pursuit]
    : scripture.kind === SCRIPTURE_KIND_BY_PURSUIT[pursuit];
}

function listCandidates(maxGrade: Grade, pursuit: string): Candidate[] {
  const isAllowed = ({ grade }: { grade: Grade }) => GRADES.indexOf(grade) <= GRADES.indexOf(maxGrade);
  const scriptures = listScriptureCatalog()
    .filter(isAllowed)
    .map(
      (scripture): Candidate => ({
        kind: 'scripture',
        itemId: scripture.id,
        itemName: `《${scripture.name}》`,
        grade: scripture.grade,
        startPrice: getScriptureBaseTradePrice(scripture),
        isOnRoute: isRoutePreferredScripture(scripture, pursuit),
      }),
    );
  // The suggested reward sets the price, and the total cost stands in when there is none. Prices
  // are still raw here; `getLotPrices` rounds them.
  const products = ItemCostService.listProductCosts()
    .filter(isAllowed)
    .map(
      ({ kind, productId, productName, grade, totalCost }): Candidate => ({
        kind: kind as AuctionLot['kind'],
        itemId: productId,
        itemName: productName,
        grade,
        startPrice: ItemCostService.getSuggestedOrderReward(productId) ?? totalCost,
        isOnRoute: false,
      }),
    );
  return [...scriptures, ...products];
}

function drawLotKind(key: string): AuctionLot['kind'] {
  // Of the 100 remainders, 65 give a scripture and 15 a pill. The last 20 are shared among three
  // kinds through a key of their own, so that choice doesn't depend on the roll.
  const roll = fnv1a32(key) % 100;
  if (roll < 65) return 'scripture';
  if (roll < 80) return 'pill';
  return pickByKey(`${key}:product-kind`, ['equipment', 'talisman', 'array_plate'] as const)!;
}

function drawGrade(key: string, weights: readonly number[]): Grade {
  // With weights 45, 45, 10 and a remainder of 5000, `rest` starts at 50, falls to 5 and then to
  // -40, so the second grade is drawn. A grade of weight 0 can't be drawn, and if all weights are
  // 0 `rest` never turns negative and 'common' is returned.
  let rest = ((fnv1a32(key) % 10000) / 10000) * weights.reduce((sum, weight) => sum + weight, 0);
  for (const [rank, grade] of GRADES.entries()) {
    rest -= weights[rank];
    if (rest < 0) return grade;
  }
  return 'common';
}

function selectLotCandidate(key: string, candidates: readonly Candidate[]): Candidate | undefined {
  // In 70 of 100 remainders a scripture on the sect's route is wanted, otherwise one off it. If
  // none fits, or the pool holds a product, the whole pool competes.
  const wantsRoute = fnv1a32(`${key}:route-bias`) % 100 < ROUTE_BIAS_PERCENT;
  const biased = candidates.filter(({ isOnRoute }) => isOnRoute === wantsRoute);
  const isBiased = biased.length > 0 && candidates.every(({ kind }) => kind === 'scripture');
  return pickLowestHash(isBiased ? biased : candidates, ({ kind, itemId }) => `${key}:${kind}:${itemId}`);
}

export function getLotPrices(
  value: number,
): Pick<AuctionLot, 'startPrice' | 'minimumIncrement' | 'buyoutPrice' | 'currentBid'> {
  // A value of 125 gives a start of 125, a step of 13 and a buyout of 313. The floor of 1 also
  // keeps the step at 1 or more, so a raise can't stand still.
  const startPrice = Math.max(1, Math.round(value));
  return {
    startPrice,
    minimumIncrement: Math.ceil(startPrice / 10),
    buyoutPrice: Math.ceil(startPrice * 2.5),
    currentBid: startPrice,
  };
}

/** Six to eight different lots. The first is of the highest grade. */
export function* createLots(
  eventId: string,
  sectLevel: number,
  maxGrade: Grade,
  pursuit: string,
): Steps<AuctionLot[]> {
  const unused = listCandidates(maxGrade, pursuit);
  const weights = getAuctionGradeWeights(sectLevel, maxGrade);
  // The remainder is 0, 1 or 2, hence six, seven or eight lots.
  const count = MIN_LOT_COUNT + (fnv1a32(`${eventId}:lot-count`) % 3);
  const lots: AuctionLot[] = [];
  for (let index = 0; index < count; index++) {
    // Hands control back before each lot, so the work can be spread out. The list of unused
    // candidates lives in this generator and carries over between steps.
    yield;
    const key = `${eventId}:lot:${index}`;
    const wantedKind = drawLotKind(`${key}:kind`);
    const wantedGrade = index === 0 ? maxGrade : drawGrade(`${key}:grade`, weights);
    const ofKind = unused.filter(({ kind }) => kind === wantedKind);
    // The first pool that isn't empty wins: the wanted kind and grade, then the wanted kind in
    // another grade. For the first lot the grade matters more than the kind, so another kind of
    // the highest grade comes before that. If all three are empty, everything unused is the pool.
    const pool = [
      ofKind.filter(({ grade }) => grade === wantedGrade),
      index === 0 ? unused.filter(({ grade }) => grade === maxGrade) : [],
      ofKind,
    ].find(each => each.length > 0);
    const chosen = selectLotCandidate(`${eventId}:${index}`, pool ?? unused);
    // Happens only when no candidate is left, so a small catalog gives fewer lots than `count`.
    if (!chosen) break;
    // Filtering keeps the same objects, so `indexOf` finds the chosen one. Without the removal an
    // item could come up twice in one auction.
    unused.splice(unused.indexOf(chosen), 1);
    const { kind, itemId, itemName, grade, startPrice } = chosen;
    const id = `${eventId}:lot:${index + 1}`;
    lots.push({ id, kind, itemId, itemName, grade, ...getLotPrices(startPrice), status: 'pending' });
  }
  return lots;
}
