import { pickOne } from '../../base/random';
import { ItemCostService } from '../../catalogs/items/ItemCostService';
import {
  getScriptureDefinition,
  listScriptureCatalog,
  type ScriptureDefinition,
} from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { Time } from '../../engine/Time';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../catalog/SectTaskPrototype';
import {
  getSectTaskItemRewardGrade,
  getSectTaskRewardScriptureKind,
  isSectTaskItemRewardGradeAllowed,
  SECT_TASK_SCRIPTURE_REWARD_CHANCE,
  SECT_TASK_WU_ITEM_REWARD_CHANCE,
} from '../sectTaskRules';
import type { TaskEntry, TaskRewards } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import {
  getWuTaskItemRewardDefinition,
  pickWuTaskItemReward,
  type WuTaskItemReward,
} from './TaskItemRewardRules';
import type { TaskObjective } from './TaskObjective';

const PAY_SHARE_WITH_RECIPE = 0.5;

export function createPay(lingShi: number, prestige: number, share = 1): TaskRewards {
  return {
    rewardLingShi: Math.floor(lingShi * share),
    rewardPrestige: Math.floor(prestige * share),
    fullRewardLingShi: lingShi,
    fullRewardPrestige: prestige,
  };
}

/** A recipe of the commission's craft and grade that the sect doesn't own yet. */
export function pickRewardRecipe({ category, grade }: SectTaskPrototype): ScriptureDefinition | undefined {
  const kind = getSectTaskRewardScriptureKind(category);
  const rewardGrade = getSectTaskItemRewardGrade(grade);
  const recipes = listScriptureCatalog().filter(
    recipe => recipe.kind === kind && recipe.grade === rewardGrade && !ScriptureRepository.has(recipe.id),
  );
  return pickOne(Time.random, recipes);
}

function rollSpoil({ grade }: SectTaskPrototype): TaskRewards {
  const item = Time.random() < SECT_TASK_WU_ITEM_REWARD_CHANCE && pickWuTaskItemReward(grade, Time.random);
  if (!item) return {};
  return {
    itemRewardProductId: item.productId,
    itemRewardName: item.name,
    itemRewardKind: item.kind,
    itemRewardGrade: item.grade,
    itemRewardQuantity: 1,
  };
}

/**
 * The rewards that are frozen into a new offer. A general commission freezes none, because it always pays those of its
 * definition. Null for a delivery whose product has no price.
 */
export function createRewardPlan(
  prototype: SectTaskPrototype,
  { requiredProductId, requiredQuantity }: Partial<TaskObjective>,
): TaskRewards | null {
  const { category, rewards } = prototype;
  if (category === 'general') return {};
  const lingShi = requiredProductId
    ? ItemCostService.getSuggestedOrderReward(requiredProductId, requiredQuantity)
    : rewards.lingShi;
  if (lingShi === null) return null;
  if (category === 'wu') return { ...createPay(lingShi, rewards.prestige), ...rollSpoil(prototype) };
  const recipe = Time.random() < SECT_TASK_SCRIPTURE_REWARD_CHANCE && pickRewardRecipe(prototype);
  if (!recipe) return createPay(lingShi, rewards.prestige);
  return {
    ...createPay(lingShi, rewards.prestige, PAY_SHARE_WITH_RECIPE),
    recipeRewardScriptureId: recipe.id,
    recipeRewardName: recipe.name,
  };
}

/** The recipe that the entry promises, provided that the rules allow it. */
export function findPromisedRecipe(task: TaskEntry): ScriptureDefinition | null {
  const prototype = getSectTaskPrototype(task.prototypeId);
  const recipe = getScriptureDefinition(task.recipeRewardScriptureId);
  if (!prototype || recipe?.kind !== getSectTaskRewardScriptureKind(prototype.category)) return null;
  return isSectTaskItemRewardGradeAllowed(recipe.grade) ? recipe : null;
}

/** The item that the entry promises, provided that the rules allow it. */
export function findPromisedItem(task: TaskEntry): WuTaskItemReward | null {
  if (getSectTaskPrototype(task.prototypeId)?.category !== 'wu') return null;
  const item = getWuTaskItemRewardDefinition(task.itemRewardProductId);
  return item && item.kind === task.itemRewardKind && item.grade === task.itemRewardGrade ? item : null;
}

const hasProhibitedRecipe = (task: TaskEntry) =>
  Boolean(task.recipeRewardScriptureId) && !findPromisedRecipe(task);

const hasProhibitedItem = (task: TaskEntry) => Boolean(task.itemRewardProductId) && !findPromisedItem(task);

/** Older saves can promise rewards that the rules no longer allow. */
export function hasProhibitedReward(task: TaskEntry): boolean {
  return hasProhibitedRecipe(task) || hasProhibitedItem(task);
}

function withdrawRecipe(task: TaskEntry): void {
  const rewards = getSectTaskPrototype(task.prototypeId)?.rewards;
  task.rewardLingShi = task.fullRewardLingShi ?? rewards?.lingShi ?? task.rewardLingShi;
  task.rewardPrestige = task.fullRewardPrestige ?? rewards?.prestige ?? task.rewardPrestige;
  delete task.recipeRewardScriptureId;
  delete task.recipeRewardName;
}

function withdrawItem(task: TaskEntry): void {
  delete task.itemRewardProductId;
  delete task.itemRewardName;
  delete task.itemRewardKind;
  delete task.itemRewardGrade;
  delete task.itemRewardQuantity;
}

/** A team that is under way loses a prohibited reward. It gets back the pay that was halved for a recipe. */
export function sanitizeActiveProhibitedItemRewards(): void {
  TaskRepository.updateActiveEntries(task => {
    if (!hasProhibitedReward(task)) return false;
    if (hasProhibitedRecipe(task)) withdrawRecipe(task);
    if (hasProhibitedItem(task)) withdrawItem(task);
    return true;
  });
}
