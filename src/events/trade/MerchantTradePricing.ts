/*
 * Derives scripture prices in two steps: the grade's list price times a factor for the kind, then
 * a fixed share of that for trade between dealers. The second step starts from the rounded result
 * of the first.
 */
import type { Grade } from '../../base/Grade';
import type { ScriptureDefinition, ScriptureKind } from '../../catalogs/scriptures/ScriptureCatalog';

type PricedScripture = Pick<ScriptureDefinition, 'kind' | 'grade'>;

export const MERCHANT_SCRIPTURE_LIST_PRICE_BY_GRADE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 3000,
  refined: 15_000,
  spirit: 75_000,
  treasure: 350_000,
  dao: 5_000_000,
  immortal: 150_000_000,
});

export const MERCHANT_SCRIPTURE_KIND_PRICE_MULTIPLIER: Readonly<Record<ScriptureKind, number>> =
  Object.freeze({
    gongfa: 1.1,
    shentong: 0.9,
    danfang: 0.9,
    qipu: 0.9,
    zhentu: 0.9,
    fupu: 0.9,
  });

export const SCRIPTURE_BASE_TRADE_PRICE_RATIO = 0.7;

/** What a merchant asks for one copy. */
export function getMerchantScriptureUnitPrice({ kind, grade }: PricedScripture): number {
  // Rounding up also catches floating-point excess: 3000 × 1.1 comes out just above 3300, so a
  // common `gongfa` costs 3301.
  return Math.ceil(
    MERCHANT_SCRIPTURE_LIST_PRICE_BY_GRADE[grade] * MERCHANT_SCRIPTURE_KIND_PRICE_MULTIPLIER[kind],
  );
}

/** What one copy is worth between traders; auctions derive their start prices from it. */
export function getScriptureBaseTradePrice(scripture: PricedScripture): number {
  return Math.ceil(getMerchantScriptureUnitPrice(scripture) * SCRIPTURE_BASE_TRADE_PRICE_RATIO);
}
