/*
 * Turns items, the restock schedule and order drafts into the short Chinese texts of the
 * spot-trade screen. getCategory gives an item the key that both the tabs and the words after its
 * grade are looked up by, so these tables have to use the same keys. The functions keep no state;
 * the restock text reads the current schedule from the service at each call.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import type { ItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { getPillUsageCategory } from '../../../catalogs/items/PillUsage';
import { getArrayPlateDefinition } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { WEAPON_TYPE_NAMES } from '../../../catalogs/WeaponType';
import { MONTHS_PER_YEAR } from '../../../core/time/calendar';
import { formatNumber, type TabItem } from '../../../ui';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { MerchantSpotTradeService } from '../MerchantSpotTradeService';
import type { SpotMarketKind } from '../spotMarketRules';
import type { SpotOrderDraft } from './SpotOrderDraft';

/**
 * Equals the key that each market's tabs begin with.
 */
export const ALL_CATEGORIES = 'all';

const LONGEST_EFFECT = 23;
const LINES_NAMED = 3;

const PILL_CATEGORIES = {
  cultivation: '修炼丹',
  breakthrough: '突破丹',
  enhancement: '强化丹',
  combat: '战斗丹',
  longevity: '延寿丹',
  revive: '复活丹',
  special: '特殊丹',
};

type Names = Readonly<Record<string, string>>;

/**
 * Apart from the first, the keys of a market have to be values that getCategory can return for its
 * goods, or a tab would match nothing.
 */
const CATEGORY_TABS: Readonly<Record<SpotMarketKind, Names>> = {
  material: { all: '全部', herb: '药材', ore: '矿石' },
  array_plate: { all: '全部', team: '队伍战阵', sect: '宗门大阵', fixed: '固定阵法' },
  equipment: { all: '全部', ...WEAPON_TYPE_NAMES },
  pill: { all: '全部', ...PILL_CATEGORIES },
  talisman: { all: '全部符箓' },
};

/** The short names that follow an item's grade. */
const CATEGORY_WORDS: Names = {
  ...PILL_CATEGORIES,
  ...WEAPON_TYPE_NAMES,
  team: '战阵',
  sect: '大阵',
  fixed: '固定阵',
};

export function listCategoryTabs(market: SpotMarketKind): TabItem<string>[] {
  return Object.entries(CATEGORY_TABS[market]).map(([id, label]) => ({ id, label }));
}

/**
 * Pills go by their use, weapons by their type and array plates by their formation class. Whatever
 * is in neither catalog falls back to its kind, which is how herb and ore match their tabs.
 */
export function getCategory({ id, kind }: ItemDefinition): string {
  if (kind === 'pill') return getPillUsageCategory(id);
  return getWeaponQipuByProductId(id)?.weaponType ?? getArrayPlateDefinition(id)?.formationClass ?? kind;
}

export function describeGrade(item: ItemDefinition): string {
  // A category without a word, such as herb or talisman, is filtered out, which leaves the grade
  // alone without a separator.
  return [GRADE_NAMES[item.grade], CATEGORY_WORDS[getCategory(item)]].filter(Boolean).join(' · ');
}

function summarizeEffect({ id, kind }: ItemDefinition, effect: string): string {
  const weapon = getWeaponQipuByProductId(id);
  // An array plate keeps its first sentence, without the full stop. A text that has no full stop
  // stays whole.
  if (!weapon) return kind === 'array_plate' ? effect.split('。')[0] : effect;
  const { attackAmp, defenseAmp, hpAmp } = weapon.ampStats;
  // Bonuses of 0 or less are left out. An attack of 12, a defence of 0, a health of 5 and a speed
  // of 110 give 攻+12% 血+5% 速1.10.
  const bonuses = Object.entries({ 攻: attackAmp, 防: defenseAmp, 血: hpAmp })
    .filter(([, percent]) => percent > 0)
    .map(([stat, percent]) => `${stat}+${percent}%`);
  return [...bonuses, `速${(weapon.attackSpeed / 100).toFixed(2)}`].join(' ');
}

export function getCompactEffect(item: ItemDefinition): string {
  // Line breaks and runs of spaces shrink to one space first, so they don't use up the length
  // limit. A weapon without an effect text also gets the placeholder, whatever its stats.
  const effect = item.effect ? summarizeEffect(item, item.effect.replace(/\s+/g, ' ').trim()) : '暂无说明';
  return `效果：${effect.slice(0, LONGEST_EFFECT)}${effect.length > LONGEST_EFFECT ? '…' : ''}`;
}

export function describeRestock({ id, level }: ForceDefinition): string {
  const { year, month, remainingMonths } = MerchantSpotTradeService.getRestockSchedule();
  // With 12 months to a year, 27 months read 2年3个月 and 24 read 2年, because a part that is 0 is
  // dropped.
  const [years, months] = [Math.floor(remainingMonths / MONTHS_PER_YEAR), remainingMonths % MONTHS_PER_YEAR];
  const wait = (years > 0 ? `${years}年` : '') + (months > 0 ? `${months}个月` : '');
  const cap = MerchantSpotTradeService.getProductGradeCap(id);
  const range = cap ? `对方${level}阶，可供至${GRADE_NAMES[cap]}　·　` : '';
  return `${range}下次补货：仙元${year}年${month}月（还剩${wait}）`;
}

export function describeOrder({ direction, lines, total }: SpotOrderDraft): string {
  const named = lines.slice(0, LINES_NAMED).map(({ itemName, quantity }) => `${itemName}×${quantity}`);
  // The count covers the whole order, including the three lines named. Five lines give three names
  // followed by 等5种物品.
  const rest = lines.length > LINES_NAMED ? `等${lines.length}种物品` : '';
  return `${direction === 'buy' ? '购买' : '出售'}：${named.join('、')}${rest}，合计${formatNumber(total)}灵石`;
}
