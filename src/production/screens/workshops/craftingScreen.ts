// The description that the four crafting panels start from. Each one overrides what is its own.
import { GRADES, type Grade } from '../../../base/Grade';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import { getBuildingLevelConfig } from '../../../sect/buildings/BuildingCatalog';
import { palette } from '../../../ui';
import { getFacility } from '../../facilities';
import { getGradeRank } from '../../ProductionSlot';
import type {
  ByState,
  FacilityScreen,
  Paintings,
  RecipeChoice,
  WorkerChoice,
} from '../facility/FacilityScreen';
import { getLevelGradeName } from '../facility/SlotView';
import type { WorkEffect } from '../facility/workEffect';
import type { CraftWords } from './CraftWords';
import {
  describeCraftingCard,
  describeRecipeSource,
  getUnlockLevel,
  isListed,
  listCraftingStatus,
  listCraftingSupplies,
} from './craftingSlotTexts';
import { getRecipePurpose, type RecipeScripture } from './recipePurposes';

export interface CraftingScreenParts extends Pick<FacilityScreen, 'kind' | 'slotNames' | 'outlook'> {
  readonly words: CraftWords;
  /** What rises with the building's level: "地火". */
  readonly source: string;
  /**
   * Names the field of the building's level configuration that holds the slot count. The template
   * type permits four keys, such as alchemyFurnaceSlots, so a misspelt one fails to compile.
   */
  readonly slotsField: `${'alchemyFurnace' | 'refiningFurnace' | 'talismanDesk' | 'formationDesk'}Slots`;
  getPaintingPath(grade: Grade): string;
  readonly workEffect: WorkEffect;
  readonly vacantIcon: string;
  readonly startNodeName: string;
}

/**
 * Levels count from 1 and GRADES from 0, so level 1 takes the first grade. A level of 0 or past
 * the last grade would pass undefined into the path.
 */
function describePaintings({ getPaintingPath, workEffect }: CraftingScreenParts): Paintings {
  return { getPath: level => getPaintingPath(GRADES[level - 1]), size: { width: 1, height: 1 }, workEffect };
}

/** Neither the recipe nor the member can be changed meanwhile. */
function describeBusy({ slot, verb }: CraftWords, choice: string): ByState {
  // With the alchemy words these read 炼制期间不能更换丹方 and 丹炉升级期间不能更换丹方. Building has no entry.
  return { working: `${verb}期间不能更换${choice}`, upgrading: `${slot}升级期间不能更换${choice}` };
}

function describeRecipes({ words, vacantIcon }: CraftingScreenParts): RecipeChoice {
  const { slot, recipe, verb } = words;
  return {
    sourceText: describeRecipeSource(words),
    rowTitle: `选择${recipe}`,
    pickerTitle: `选择${recipe}`,
    pickerName: 'RecipePicker',
    vacantText: `尚未选择${recipe}`,
    vacantIcon,
    emptyListText: `当前${slot}没有可${verb}的已收录${recipe}`,
    busyTexts: describeBusy(words, recipe),
    opensAtWork: true,
    refusedText: `当前${slot}无法更换${recipe}`,
    hint: '短按选择，长按 0.5 秒查看详情',
    formatName: ({ name }) => `《${name}》`,
    // Highest grade first; recipes of equal grade compare as 0, which leaves their order to the
    // sort.
    compare: (a, b) => getGradeRank(b.grade) - getGradeRank(a.grade),
    getSummary: (_, count) => `已收录 ${count} 部`,
    // The cast assumes that every recipe id belongs to a scripture of a kind getRecipePurpose can
    // handle. The compiler can't check this, so a new sort of recipe has to be added there as
    // well.
    describe(_, { id, requirement, months, productName }) {
      const scripture = getScriptureDefinition(id) as RecipeScripture;
      const detail = `${words.skill}≥${requirement}　·　${verb} ${months} 个月　·　${productName} ×1`;
      return { purpose: getRecipePurpose(scripture), detail, scripture };
    },
  };
}

/**
 * Names no getObstacle, unlike the herb garden's caretakers, so this description gives no reason
 * for marking a member as unfit.
 */
function describeWorkers(words: CraftWords): WorkerChoice {
  const { worker, peak, activity } = words;
  return {
    rowTitle: worker,
    pickerTitle: `选择${worker}`,
    vacantText: '尚未安排弟子',
    emptyListText: `${peak}暂无可安排的${worker}`,
    busyTexts: describeBusy(words, worker),
    opensAtWork: true,
    refusedText: `该成员当前无法安排${activity}`,
  };
}

/**
 * Assembles the whole description from the words and parts of one trade. Panels spread the result
 * and some replace entries by index in roomUpgrade.facts, construction.facts and
 * slotUpgrade.notes, so the order of those lists is part of the contract.
 */
export function describeCraftingScreen(parts: CraftingScreenParts): FacilityScreen {
  const { kind, slotNames, outlook, words, source } = parts;
  // The verb is also spread into single characters for the busy start button: 炼制 becomes 炼 制 中.
  const { room, slot, place, recipe, product, verb } = words;
  // Looks up the facility on each call, not while the description is being built. The level must
  // exist in the catalog and define this trade's slots field; the assertions don't test it.
  const countListedSlots = (level: number) =>
    getBuildingLevelConfig(getFacility(kind).description.buildingId, level)![parts.slotsField]!;
  return {
    kind,
    slotNames,
    outlook,
    paintings: describePaintings(parts),
    nodeNames: { start: parts.startNodeName, rowButton: 'Select' },
    formatSlotNumber: slotNumber => `第${slotNumber}${place}`,
    countListedSlots,
    header: {
      getFact: ({ level }) => `${source}  Lv.${level}`,
      getButtonText: ({ roomUpgrade }) => (roomUpgrade ? '扩建中' : '升级房间'),
    },
    describeCard: view => describeCraftingCard(words, view),
    stateColors: {
      working: palette.ember,
      building: palette.accent,
      upgrading: palette.accent,
      idle: palette.jade,
    },
    // A listed slot is told that it is locked and which room level opens it; for an unlisted one
    // the advice stands alone.
    getLockedRefusal(view) {
      const advice = `请先将${room}升至Lv.${getUnlockLevel(view)}`;
      return { tip: isListed(view) ? `该${place}尚未解锁，${advice}` : advice };
    },
    activity: words.activity,
    getStatusLines: view => listCraftingStatus(words, view),
    // Work dims the button but keeps its label, while an upgrade changes the label without dimming
    // it.
    getUpgradeButton: ({ state }) => ({
      text: state === 'upgrading' ? '升级中' : `升级${slot}`,
      isDimmed: state === 'working',
    }),
    continuous: {
      title: `持续${verb}`,
      toasts: {
        on: `持续${verb}已开启`,
        off: `持续${verb}已关闭，本炉完成后停止`,
        upgrading: `${slot}升级期间不能调整持续${verb}`,
      },
    },
    automaticWork: '自动炼制',
    // Both rows use this, so the label depends on whether that row already holds a choice.
    getRowButtonText: hasChoice => (hasChoice ? '更 换' : '选 择'),
    recipes: describeRecipes(parts),
    workers: describeWorkers(words),
    getSupplies: view => listCraftingSupplies(words, view),
    start: {
      text: words.start,
      busyTexts: { working: [...`${verb}中`].join(' '), upgrading: '升 级 中' },
      busyTips: { working: `当前${slot}尚未完成${verb}`, upgrading: `当前${slot}正在升级中` },
      toast: { text: `材料已投入${slot}，开始${verb}`, isHighlighted: false },
    },
    roomUpgrade: {
      verb: '扩建',
      facts: [
        [`${place}上限`, level => `${countListedSlots(level)}个`],
        [`${source}等级`, level => `Lv.${level}`],
        [`${slot}品级上限`, getLevelGradeName],
      ],
      note: `扩建完成后${source}同步升级，并提高${place}数量与${slot}最高品级。`,
      noteAtTop: `${room}与${source}已达仙级，可建造并升级全部15个${place}。`,
    },
    construction: {
      verb: '建造',
      subtitle: `凡级${slot}`,
      facts: [
        { name: `可炼制${product}`, value: '凡级' },
        { name: '成功率加成', value: '+3%' },
      ],
      // A new slot starts at the lowest grade, so its message takes the first of the slot names.
      getStartedText: slotNumber => `第${slotNumber}${place}开始建造${slotNames[0]}`,
    },
    slotUpgrade: {
      limitName: '可炼上限',
      limitSuffix: product,
      // Follows the rule in the first note: goods of the slot's own grade get +3%, and after one
      // upgrade the same goods lie one grade below the slot, so 3 + 3 = 6%.
      getBonus: ({ gradeName }) => ({ name: gradeName + product, value: '+3%', next: '+6%' }),
      notes: [
        `成功率：同级${product} +3%，${product}每低一品阶再 +3%`,
        `${slot}低于${recipe}品级时，无法选择和${verb}该${recipe}`,
      ],
      workingText: `${verb}中无法升级`,
    },
  };
}
