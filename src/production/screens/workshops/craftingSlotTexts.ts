/*
 * Builds the display texts of one crafting slot: its card, its status lines, and its lists of
 * materials and of the worker's talents. Callers pass a CraftWords with the vocabulary of the
 * craft and a SlotView with the state of the slot, so one set of functions can word different
 * crafts. Nothing is kept between calls: stock and talents are read again each time, so a text is
 * only as fresh as the last call.
 */
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { listActiveTalents } from '../../../members/talents/TalentEffectService';
import type { TalentEffect } from '../../../members/talents/TalentTypes';
import { costColor, formatCost, palette } from '../../../ui';
import { canCraftGrade } from '../../facility/craftingRules';
import { MAX_FACILITY_LEVEL } from '../../ProductionSlot';
import type { Line, SlotCardTexts, SupplyList } from '../facility/FacilityScreen';
import type { SlotView } from '../facility/SlotView';
import type { CraftWords } from './CraftWords';
import { describeMaterialSource, getSourceHint } from './materialSources';

const UPGRADE_DUE = '即将升级完成';

/** The level of the building that opens a locked slot. */
export function getUnlockLevel({ facility, slotNumber }: SlotView): number {
  const { getSlotCount } = facility.description.construction;
  let { level } = facility;
  // Climbs from the current level until enough slots exist. If levels 1 to 3 give 3, 3 and 4
  // slots, slot 4 at level 1 yields 3. The cap ends the search for a slot that no level opens.
  while (level < MAX_FACILITY_LEVEL && getSlotCount(level) < slotNumber) level++;
  return level;
}

/** Whether the header counts the slot. It also counts a furnace that only the next level opens. */
export function isListed({ screen, facility, slotNumber }: SlotView): boolean {
  return slotNumber <= screen.countListedSlots(facility.level);
}

export function describeCraftingCard(words: CraftWords, view: SlotView): SlotCardTexts {
  const { slot, place } = words;
  const title = `${view.name}  Lv.${view.slot.level}`;
  // With 2 months left this gives 剩余2个月; at 0 or below it gives the due text, so a card doesn't
  // show a countdown of zero.
  const countdown = (due: string) => (view.monthsLeft > 0 ? `剩余${view.monthsLeft}个月` : due);
  switch (view.state) {
    case 'locked': {
      // A listed slot can still be locked, and then the note asks to unlock the place itself
      // instead of naming a building level.
      const note = isListed(view) ? `解锁${place}后开启` : `${words.room}Lv.${getUnlockLevel(view)}后可解锁`;
      return { title: `未解锁${place}`, line: `${place}未解锁`, note };
    }
    case 'empty':
      return { title: `空置${place}`, line: `建造${slot}`, note: `空置${place}` };
    case 'building':
      return { title, badge: '建造中', line: countdown('即将建成') };
    case 'upgrading':
      return { title, badge: '升级中', line: countdown(UPGRADE_DUE) };
    case 'working':
      return { title, badge: `${words.verb}中`, line: countdown('即将出炉') };
    case 'idle':
      // An empty waitText also falls back to the idle badge, because || is used and not ??.
      return {
        title,
        badge: view.waitText || '空闲中',
        line: view.isSelected ? `当前${slot}` : `选择${slot}`,
      };
  }
}

export function listCraftingStatus({ verb, product }: CraftWords, view: SlotView): [Line, Line] {
  const { state, monthsLeft } = view;
  if (state === 'upgrading') {
    return [
      { text: `正在升级：${view.screen.slotNames[view.slot.level]}`, color: palette.accent },
      { text: monthsLeft > 0 ? `剩余升级时间：${monthsLeft}个月` : UPGRADE_DUE },
    ];
  }
  // Every state except upgrading ends up here, and only a working slot names a product. A batch
  // whose recipe can't be resolved still gets a line, with 未知 before the product word.
  return [
    state === 'working'
      ? { text: `正在${verb}：${view.recipe?.productName ?? `未知${product}`}`, color: palette.cinnabar }
      : { text: `当前状态：${view.waitText || '空闲'}`, color: palette.jade },
    { text: `可${verb}最高品级：${view.gradeName}` },
  ];
}

function describeTalent(
  words: CraftWords,
  skill: string,
  effect: TalentEffect,
  value: number,
): string | null {
  if (effect.kind === 'skill_points') return effect.skill === skill ? `${words.skill} +${value}` : null;
  // The `in` test narrows the union to effects tied to a craft, so the lookup by kind below needs
  // entries for those kinds alone.
  if (!('craft' in effect) || effect.craft !== skill) return null;
  return {
    craft_save: `省料概率 +${value}%`,
    craft_speed: `炼制速度 +${value}%`,
    craft_double: `${value}%概率额外产出1${words.measure}`,
  }[effect.kind];
}

function listTalents(words: CraftWords, { facility, worker }: SlotView): Line[] {
  if (!worker) return [{ text: `选择${words.worker}后显示${words.skill}天赋` }];
  // A talent without a description returns an empty array, which flatMap drops. Talents for other
  // crafts thus leave no blank lines, and the fallback below appears when none remain.
  const lines = listActiveTalents(worker).flatMap(({ name, effect, value }) => {
    const description = describeTalent(words, facility.description.craft.skill, effect, value);
    return description ? { text: `${name}：${description}`, color: palette.accent } : [];
  });
  return lines.length > 0 ? lines : [{ text: `该弟子暂无${words.skill}天赋` }];
}

export function describeRecipeSource({ recipe, peak }: CraftWords): string {
  return `${recipe}由${peak}长老逐月领悟，委托酬劳、拍卖与洞府中也能得到。`;
}

function listMaterials(words: CraftWords, { recipe, facility, grade }: SlotView): Line[] {
  if (!recipe) {
    // Where to get recipes is told only if none of the known ones suits the slot's grade;
    // otherwise the player just has to pick one.
    const canChoose = facility.listRecipes().some(each => canCraftGrade(grade, each.grade));
    const source = canChoose ? [] : [{ text: describeRecipeSource(words), color: palette.accent }];
    return [{ text: `选择${words.recipe}后显示材料与库存` }, ...source];
  }
  const shortIds: string[] = [];
  const lines: Line[] = recipe.materials.map(({ itemId, count }) => {
    const stock = InventoryRepository.getQuantity(itemId);
    const item = getItemDefinition(itemId);
    // Needing 3 with 2 in stock records the id and adds the source to the line; with exactly 3
    // neither happens. The collected ids then decide the closing hint.
    if (stock < count) shortIds.push(itemId);
    const source = stock < count ? `　${describeMaterialSource(itemId)}` : '';
    return {
      icon: item?.iconPath,
      text: `${item?.name ?? itemId}　${formatCost(stock, count)}${source}`,
      color: costColor(stock >= count),
    };
  });
  return shortIds.length === 0 ? lines : [...lines, { text: getSourceHint(shortIds) }];
}

export function listCraftingSupplies(
  words: CraftWords,
  view: SlotView,
  vacantProduct = `${words.product} ×1`,
): [SupplyList, SupplyList] {
  // Without a recipe the headline is vacantProduct, whose default is built from the craft's own
  // product word.
  const headline = view.recipe ? `${view.recipe.productName} ×1` : vacantProduct;
  return [
    { title: '所需材料', lines: listMaterials(words, view) },
    { title: '预计产物', headline, lines: listTalents(words, view) },
  ];
}
