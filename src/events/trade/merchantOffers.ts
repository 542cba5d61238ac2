/*
 * Chooses what a visiting merchant envoy offers the sect, and keeps stored offers in line with the
 * present rules. The sect's pursuit decides which recipes and items are useful, stock decides
 * which of them are scarce, and the lower of two grade caps cuts the list before the best three
 * are taken. The result is written into the diplomatic request together with the caps and the
 * values behind them, so later texts can show the limits that held when the offer was made. The
 * remaining functions read single lines or those stored limits.
 */
import { compareIds } from '../../base/collation';
import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { fnv1a32 } from '../../base/random';
import { toWholeNumber } from '../../base/rounding';
import {
  getItemDefinition,
  type ItemDefinition,
  type ItemKind,
  listItemDefinitions,
} from '../../catalogs/items/ItemCatalog';
import {
  getScriptureDefinition,
  listScriptureCatalog,
  type ScriptureKind,
} from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { isUnused } from '../../catalogs/unusedGoods';
import { getCurrentSave } from '../../core/save/currentSave';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { DiplomaticRequest } from './DiplomaticAffairSection';
import { getMerchantScriptureUnitPrice } from './MerchantTradePricing';
import type { MerchantOfferLine } from './TradeAgreement';
import {
  countStoredGoods,
  getGoodsSource,
  getTradeUnitPrice,
  isMaterial,
  isTechniqueScripture,
  sumLines,
} from './tradeGoods';

/**
 * Stored with each offer. An offer with another number is rebuilt on upgrade, so a change to the
 * rules reaches stored offers only if this number changes too.
 */
const OFFER_VERSION = 5;
const OFFER_SIZE = 3;
const MARKUP = 1.5;
/** What it takes to be offered refined, spirit and treasure goods. */
const GRADE_STEPS = { sectLevel: [2, 4, 6], favor: [21, 41, 61] };
/** An item is offered only while the sect stores fewer than this. */
const ENOUGH = { material: 10, product: 2 };
/**
 * Comes after the other priorities: 0 for a missing recipe, 1 for an item with no stock and 2 for
 * an item with a little.
 */
const USELESS_PRIORITY = 3;
const LINE_QUANTITIES: Readonly<Record<ItemKind, number>> = {
  herb: 5,
  ore: 5,
  pill: 3,
  talisman: 3,
  equipment: 1,
  array_plate: 1,
};

/** A pursuit needs the recipes of its kind, their materials, and these products. */
interface Needs {
  /**
   * Without it no scripture matches, so the pursuit asks for neither recipes nor materials, just
   * for its products.
   */
  readonly recipeKind?: ScriptureKind;
  readonly products: readonly ItemKind[];
}

/** A sect with any other pursuit has a use for everything. */
const NEEDS_BY_PURSUIT: Readonly<Partial<Record<string, Needs>>> = {
  alchemy: { recipeKind: 'danfang', products: ['pill'] },
  crafting: { recipeKind: 'qipu', products: ['equipment'] },
  path_talisman: { recipeKind: 'fupu', products: ['talisman'] },
  path_formation: { recipeKind: 'zhentu', products: ['array_plate'] },
  demon_slaying: { products: ['pill', 'talisman', 'equipment'] },
};

/**
 * The prefix ties this type to the loop that strips an offer from a request, so a new offer field
 * needs the same prefix to be removed with the rest.
 */
type OfferField = Extract<keyof DiplomaticRequest, `merchantOffer${string}`>;

interface Candidate {
  readonly line: MerchantOfferLine;
  /** The lowest is offered first. */
  readonly priority: number;
}

const lowerGrade = (a: Grade, b: Grade) => (GRADES.indexOf(a) < GRADES.indexOf(b) ? a : b);

function resolveMerchantOfferGradeLimits(forceId: string) {
  const sectLevel = toWholeNumber(getCurrentSave()?.sect.level, 1);
  const favor = ForceRelationService.getPlayerFavor(forceId);
  // The number of steps reached is the index of the grade, so GRADES needs one entry more than
  // there are steps. Sect level 5 reaches 2 and 4 and gives GRADES[2], favor 30 reaches just 21
  // and gives GRADES[1], and the effective cap is then GRADES[1].
  const sectCap = GRADES[GRADE_STEPS.sectLevel.filter(step => sectLevel >= step).length];
  const relationCap = GRADES[GRADE_STEPS.favor.filter(step => favor >= step).length];
  return { sectLevel, favor, sectCap, relationCap, effectiveCap: lowerGrade(sectCap, relationCap) };
}

/**
 * With needs, this keeps the scriptures of the one recipe kind. Without them it keeps whatever is
 * not a technique scripture. Those already owned drop out in both cases.
 */
function listMissingRecipes(needs: Needs | undefined): Candidate[] {
  return listScriptureCatalog()
    .filter(({ id, kind }) => (needs ? kind === needs.recipeKind : !isTechniqueScripture(id)))
    .filter(({ id }) => !ScriptureRepository.has(id))
    .map(scripture => {
      const { id: itemId, name: itemName, grade } = scripture;
      const unitPrice = getMerchantScriptureUnitPrice(scripture);
      return { line: { itemId, itemName, grade, quantity: 1, unitPrice, source: 'scripture' }, priority: 0 };
    });
}

function listUsefulItems(needs: Needs | undefined): ItemDefinition[] {
  if (!needs) return listItemDefinitions();
  const recipes = listScriptureCatalog().filter(({ kind }) => kind === needs.recipeKind);
  // Materials count for each recipe of the kind, whether the sect owns the recipe or not.
  const materialIds = new Set(recipes.flatMap(({ materials }) => materials.map(({ itemId }) => itemId)));
  return listItemDefinitions().filter(({ id, kind }) => materialIds.has(id) || needs.products.includes(kind));
}

function listScarceItems(needs: Needs | undefined): Candidate[] {
  return listUsefulItems(needs).flatMap(item => {
    const { id: itemId, name: itemName, grade, kind } = item;
    const stored = countStoredGoods(itemId);
    // A material with 9 in store is still offered, and one with 10 is not. For a product the last
    // offered stock is 1.
    if (stored >= ENOUGH[isMaterial(item) ? 'material' : 'product']) return [];
    // Rounded up to whole spirit stones, so a trade price of 5 becomes 7.5 and then 8.
    const unitPrice = Math.ceil(MARKUP * getTradeUnitPrice(itemId));
    const line = {
      itemId,
      itemName,
      grade,
      quantity: LINE_QUANTITIES[kind],
      unitPrice,
      source: getGoodsSource(itemId),
    };
    return { line, priority: stored === 0 ? 1 : 2 };
  });
}

/** Whether neither the goods themselves nor what the recipe makes have any effect. */
export function isUselessLine({ itemId }: MerchantOfferLine): boolean {
  // For a recipe the product is what counts. Goods without a scripture definition, or whose
  // scripture names no product, are judged by their own id.
  return isUnused(getScriptureDefinition(itemId)?.productId ?? itemId);
}

/**
 * The same seed, save state and ceiling give the same offer. The seed is hashed with each item id,
 * so candidates of equal priority come in an order that varies from seed to seed, and the id
 * settles equal hashes. The grade filter has to come before the cut to three, or goods above the
 * ceiling would take up places and shorten the offer.
 */
function buildMerchantOffer(seed: number, ceiling: Grade): MerchantOfferLine[] {
  const save = getCurrentSave();
  if (!save) return [];
  const needs = NEEDS_BY_PURSUIT[save.setup.pursuit];
  return [...listMissingRecipes(needs), ...listScarceItems(needs)]
    .filter(({ line }) => GRADES.indexOf(line.grade) <= GRADES.indexOf(ceiling))
    .map(({ line, priority }) => ({
      line,
      // What has no effect is offered only when the sect lacks nothing else.
      priority: isUselessLine(line) ? USELESS_PRIORITY : priority,
      tie: fnv1a32(`${seed}:${line.itemId}`),
    }))
    .sort((a, b) => a.priority - b.priority || a.tie - b.tie || compareIds(a.line.itemId, b.line.itemId))
    .slice(0, OFFER_SIZE)
    .map(({ line }) => line);
}

/** The offer as a request stores it. Null when the merchant has nothing that the sect could use. */
export function buildMerchantOfferFields(
  forceId: string,
  seed: number,
): Required<Pick<DiplomaticRequest, OfferField>> | null {
  const { sectLevel, favor, sectCap, relationCap, effectiveCap } = resolveMerchantOfferGradeLimits(forceId);
  const lines = buildMerchantOffer(seed, effectiveCap);
  if (lines.length === 0) return null;
  return {
    merchantOfferLines: lines,
    merchantOfferTotalPrice: sumLines(lines),
    merchantOfferSectGradeCap: sectCap,
    merchantOfferRelationGradeCap: relationCap,
    merchantOfferEffectiveGradeCap: effectiveCap,
    merchantOfferSectLevelSnapshot: sectLevel,
    merchantOfferFavorSnapshot: favor,
    merchantOfferVersion: OFFER_VERSION,
  };
}

/**
 * Changes the request in place. Object.keys returns a separate array, so deleting fields during
 * the loop skips none.
 */
function turnIntoVisit(request: DiplomaticRequest): void {
  request.kind = 'visit';
  for (const field of Object.keys(request))
    if (field.startsWith('merchantOffer')) delete request[field as OfferField];
}

/** Brings an offer that an older game stored under the current rules. */
export function upgradeMerchantOfferRequest(request: DiplomaticRequest): void {
  const { id, kind, forceId, merchantOfferLines: stored = [], merchantOfferVersion } = request;
  if (kind !== 'merchant_trade') return;
  // Technique scriptures are taken out whatever version the offer has, and the total is then
  // summed again from the lines that stay.
  const lines = stored.filter(({ itemId }) => !isTechniqueScripture(itemId));
  if (lines.length < stored.length) {
    if (lines.length === 0) {
      turnIntoVisit(request);
      return;
    }
    request.merchantOfferLines = lines;
    request.merchantOfferTotalPrice = sumLines(lines);
  }
  // An offer of the current version keeps its lines, and so does one from a force that the catalog
  // does not know.
  if (merchantOfferVersion === OFFER_VERSION || !getForceDefinition(forceId)) return;
  // Seeding with the request's id makes the choice among equal candidates repeatable for that
  // request.
  const offer = buildMerchantOfferFields(forceId, fnv1a32(id));
  if (offer) Object.assign(request, offer);
  else turnIntoVisit(request);
}

/** An offer is fixed when its envoy departs, and the sect may get the recipe elsewhere before it answers. */
export function isOwnedRecipe({ source, itemId }: MerchantOfferLine): boolean {
  return source === 'scripture' && ScriptureRepository.has(itemId);
}

export function getMerchantTradeLineGrade({ grade, source, itemId }: MerchantOfferLine): Grade {
  const definition = source === 'scripture' ? getScriptureDefinition(itemId) : getItemDefinition(itemId);
  // The grade stored on the line wins over the catalog, and goods missing from both count as
  // common.
  return grade ?? definition?.grade ?? 'common';
}

export function getMerchantTradeLineGradeName(line: MerchantOfferLine): string {
  return GRADE_NAMES[getMerchantTradeLineGrade(line)];
}

/**
 * Caps stored with the request win, and the current ones fill in for those that are undefined. The
 * effective cap's default uses the two values resolved before it, so the order of the destructured
 * fields matters. Both callers rely on the order sect, relation, effective.
 */
function nameGradeLimits(request: DiplomaticRequest): string[] {
  const current = resolveMerchantOfferGradeLimits(request.forceId);
  const {
    merchantOfferSectGradeCap: sect = current.sectCap,
    merchantOfferRelationGradeCap: relation = current.relationCap,
    merchantOfferEffectiveGradeCap: effective = lowerGrade(sect, relation),
  } = request;
  return [sect, relation, effective].map(grade => GRADE_NAMES[grade]);
}

export function getMerchantOfferGradeLimitText(request: DiplomaticRequest): string {
  const [sect, relation, effective] = nameGradeLimits(request);
  return `宗门上限 ${sect}　关系上限 ${relation}　本次最高 ${effective}`;
}

export function getMerchantOfferGradeLimitCompactText(request: DiplomaticRequest): string {
  const [sect, relation, effective] = nameGradeLimits(request);
  return `宗门${sect} · 关系${relation} → 最高${effective}`;
}
