/*
 * Prices products from their recipes and derives order payments from the result.
 * `buildProductCosts` adds the value of the materials to the labour for the crafting months, and
 * the service keeps the finished table after the first request for a product. Rewards add a profit
 * rate to that cost and round up to a readable figure. Faults in the recipe data raise an error
 * when the table is built, not when a single product is looked up.
 */
import type { Grade } from '../../base/Grade';
import type { RecipeMaterial } from '../recipes/RecipeMaterial';
import { listScriptureCatalog } from '../scriptures/ScriptureCatalog';
import type { ItemKind } from './ItemCatalog';
import { getMaterialValueDefinition } from './MaterialValueTable';

/**
 * Multiplied by a recipe's `craftMonths`: three months of common work are worth 225.
 */
export const STANDARD_CRAFT_LABOR_VALUE_PER_MONTH_BY_GRADE: Readonly<Record<Grade, number>> = {
  common: 75,
  refined: 300,
  spirit: 1200,
  treasure: 4500,
  dao: 30000,
  immortal: 300000,
};

/**
 * A fraction of the total cost, so 0.2 adds a fifth.
 */
export const STANDARD_PRODUCT_ORDER_PROFIT_RATE = 0.2;

export interface ProductCostMaterial extends RecipeMaterial {
  readonly grade: Grade;
  readonly unitValue: number;
  readonly subtotal: number;
}

export interface ProductCost {
  readonly productId: string;
  readonly productName: string;
  readonly kind: ItemKind;
  readonly grade: Grade;
  readonly recipeId: string;
  readonly craftMonths: number;
  /**
   * Set to 1 for every product, so the costs below are those of a single piece.
   */
  readonly outputCount: number;
  readonly materials: readonly ProductCostMaterial[];
  readonly materialCost: number;
  readonly laborCost: number;
  readonly totalCost: number;
}

/** The scripture fields needed for costing. Techniques may be passed too and are skipped. */
export interface CostedRecipe {
  readonly id: string;
  readonly name: string;
  /**
   * The recipe's kind, such as `danfang`, which `PRODUCT_KINDS` translates into an item kind.
   */
  readonly kind: string;
  readonly grade: Grade;
  readonly productId?: string;
  readonly productName?: string;
  readonly craftMonths: number;
  readonly materials: readonly RecipeMaterial[];
}

const PRODUCT_KINDS: Readonly<Record<string, ItemKind | undefined>> = {
  danfang: 'pill',
  qipu: 'equipment',
  fupu: 'talisman',
  zhentu: 'array_plate',
};

function priceMaterial(recipe: CostedRecipe, { itemId, count }: RecipeMaterial): ProductCostMaterial {
  const value = getMaterialValueDefinition(itemId);
  // Stops instead of counting the material as free, which would make the product too cheap without
  // anyone noticing.
  if (!value) throw new Error(`[ItemCostService] ${recipe.name}引用了无法估值的材料：${itemId}`);
  const { grade, unitValue } = value;
  return Object.freeze({ itemId, grade, count, unitValue, subtotal: unitValue * count });
}

/** The cost of every product that a recipe yields, by product id, in the order of the recipes. */
export function buildProductCosts(recipes: readonly CostedRecipe[]): Map<string, ProductCost> {
  const costs = new Map<string, ProductCost>();
  for (const recipe of recipes) {
    const { productId, productName, grade, craftMonths } = recipe;
    const kind = PRODUCT_KINDS[recipe.kind];
    // Comes before the pricing, so an entry that yields no product is never checked for materials
    // without a value.
    if (!kind || !productId || !productName) continue;
    const materials = recipe.materials.map(material => priceMaterial(recipe, material));
    // `Map.set` would silently replace the first recipe's cost with the second's.
    if (costs.has(productId)) throw new Error(`[ItemCostService] 成品存在重复配方：${productId}`);
    // Rounded once after summing, not line by line, so fractions of several lines don't each cost
    // a whole unit.
    const materialCost = Math.ceil(materials.reduce((sum, line) => sum + line.subtotal, 0));
    // A negative duration counts as no labour rather than as a discount on the materials.
    const laborCost = Math.ceil(
      Math.max(0, craftMonths) * STANDARD_CRAFT_LABOR_VALUE_PER_MONTH_BY_GRADE[grade],
    );
    costs.set(
      productId,
      Object.freeze({
        productId,
        productName,
        kind,
        grade,
        recipeId: recipe.id,
        craftMonths,
        outputCount: 1,
        materials: Object.freeze(materials),
        materialCost,
        laborCost,
        totalCost: materialCost + laborCost,
      }),
    );
  }
  return costs;
}

/** Upper bound of an amount, and the step to which amounts below it are rounded up. */
const READABLE_STEPS = [
  [100, 5],
  [1000, 10],
  [10000, 100],
  [100000, 1000],
  [1000000, 10000],
  [Number.POSITIVE_INFINITY, 100000],
] as const;

/** Rounds a price up to a round figure. */
export function roundToReadablePrice(raw: number): number {
  const whole = Math.max(0, Math.ceil(raw));
  // A bound belongs to the next step: 99 is rounded by 5, but 100 by 10. The fallback of 1 applies
  // only when no bound is larger, as for infinity or NaN.
  const step = READABLE_STEPS.find(([bound]) => whole < bound)?.[1] ?? 1;
  return Math.ceil(whole / step) * step;
}

/**
 * Stays null until first needed, so importing this module doesn't read the scripture catalog. Once
 * built, the table isn't refreshed; if building throws, the next call tries again.
 */
let productCosts: Map<string, ProductCost> | null = null;

function getProductCosts(): Map<string, ProductCost> {
  productCosts ??= buildProductCosts(listScriptureCatalog());
  return productCosts;
}

/** Item values, the common basis of all trade, orders and rewards. */
export class ItemCostService {
  static getMaterialUnitValue(itemId: string): number | null {
    return getMaterialValueDefinition(itemId)?.unitValue ?? null;
  }

  static getProductCost(productId: string): ProductCost | null {
    return getProductCosts().get(productId) ?? null;
  }

  /**
   * Without a kind every product is listed, and an unknown kind gives an empty list. The array is
   * new on each call, but its entries are the shared frozen ones.
   */
  static listProductCosts(kind?: string | null): ProductCost[] {
    return [...getProductCosts().values()].filter(cost => !kind || cost.kind === kind);
  }

  /** The suggested payment for an order of this quantity; null for an item that no recipe produces. */
  static getSuggestedOrderReward(
    productId: string,
    quantity = 1,
    profitRate = STANDARD_PRODUCT_ORDER_PROFIT_RATE,
  ): number | null {
    const cost = ItemCostService.getProductCost(productId);
    if (!cost) return null;
    // Fractions are cut off, and anything below one piece counts as one.
    const pieces = Number.isFinite(quantity) ? Math.max(1, Math.floor(quantity)) : 1;
    const rate = Number.isFinite(profitRate) ? Math.max(0, profitRate) : STANDARD_PRODUCT_ORDER_PROFIT_RATE;
    // Rounds the whole order, not each piece: five `pill_juqi` come to 257 × 5 × 1.2 = 1542 and
    // pay 1600, whereas five single orders pay 310 each, 1550 in all.
    return roundToReadablePrice(cost.totalCost * pieces * (1 + rate));
  }
}
