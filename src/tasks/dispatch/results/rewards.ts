/*
 * Settles what a commission pays. The central function first tries to give a scripture, because
 * the outcome decides whether the reduced or the full amounts stored on the task apply, then
 * credits lingShi and prestige and hands over the spoil. What was really given comes back as one
 * record, which the formatting functions turn into text. The publisher's opinion is changed by a
 * separate call that neither reads nor alters the pay.
 */
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { getCurrentSave } from '../../../core/save/currentSave';
import { ForceRelationService } from '../../../diplomacy/ForceRelationService';
import { receiveGoods } from '../../../events/trade/tradeGoods';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { findPromisedItem, findPromisedRecipe, pickRewardRecipe } from '../../board/rewardPlans';
import type { SectTaskPrototype } from '../../catalog/SectTaskPrototype';
import {
  getSectTaskPrestigeReward,
  getSectTaskRewardScriptureKind,
  SECT_TASK_SCRIPTURE_PITY_COMPLETIONS,
} from '../../sectTaskRules';
import type { TaskEntry } from '../../TaskEntry';
import { TaskRefreshService } from '../../TaskRefreshService';
import { TaskRepository } from '../../TaskRepository';

/** What a commission really paid. */
export interface TaskPay {
  readonly lingShi: number;
  readonly prestige: number;
  readonly recipeRewardName?: string;
  readonly itemRewardName?: string;
  readonly itemRewardQuantity?: number;
}

/**
 * The same step in both directions: added for a pleased publisher, subtracted for a displeased
 * one.
 */
const PUBLISHER_FAVOR = 5;

/** Returns the scripture's name, unless it can't be given or the sect owns it already. */
function grantPromisedScripture(task: TaskEntry): string | undefined {
  const scripture = findPromisedRecipe(task);
  const isGranted = scripture && ScriptureRepository.collect(scripture.id);
  // The name stored on the task wins over the catalog's, so the report matches what the offer
  // promised.
  return isGranted ? (task.recipeRewardName ?? scripture.name) : undefined;
}

/**
 * Counts this completion towards a guaranteed scripture and gives one once the count reaches the
 * limit. A category without a scripture kind returns before the counter is advanced.
 */
function grantPityScripture(prototype: SectTaskPrototype): string | undefined {
  const kind = getSectTaskRewardScriptureKind(prototype.category);
  const limit = SECT_TASK_SCRIPTURE_PITY_COMPLETIONS;
  if (!kind || TaskRepository.advanceScripturePity(limit) < limit) return undefined;
  const scripture = pickRewardRecipe(prototype);
  // When nothing can be picked or collected the result is undefined, so the caller leaves the
  // counter as it is.
  return scripture && ScriptureRepository.collect(scripture.id) ? scripture.name : undefined;
}

/**
 * Hands over the promised goods, one piece if no quantity is stored. Without a spoil the empty
 * object adds no item fields to the pay.
 */
function grantSpoil(task: TaskEntry): Partial<TaskPay> {
  const { itemRewardQuantity = 1 } = task;
  const spoil = findPromisedItem(task);
  if (!spoil) return {};
  receiveGoods({ itemId: spoil.productId, quantity: itemRewardQuantity });
  return { itemRewardName: task.itemRewardName ?? spoil.name, itemRewardQuantity };
}

/** Pays the rewards that were fixed when the commission was posted. `multiplier` is 0 for a failure. */
export function grantFrozenRewards(prototype: SectTaskPrototype, task: TaskEntry, multiplier = 1): TaskPay {
  // A failure leaves before any side effect: no scripture, no spoil and no step of the pity
  // counter.
  if (multiplier <= 0) return { lingShi: 0, prestige: 0 };
  const promised = grantPromisedScripture(task);
  // The pity path runs only when no promised scripture was given, so a kept promise doesn't
  // advance the counter. Either kind of scripture then resets it.
  const recipeRewardName = promised ?? grantPityScripture(prototype);
  if (recipeRewardName) TaskRepository.resetScripturePity();

  // The pay was halved for the scripture, so it is paid in full when the scripture can't be given.
  const isInFull = task.recipeRewardScriptureId !== undefined && !promised;
  // If the full amount is missing, the prototype's reward steps in, not the halved one. A pity
  // scripture doesn't count here: a task whose promise fell through is paid in full even if pity
  // gave another scripture.
  const baseLingShi = (isInFull ? task.fullRewardLingShi : task.rewardLingShi) ?? prototype.rewards.lingShi;
  const basePrestige =
    (isInFull ? task.fullRewardPrestige : task.rewardPrestige) ?? prototype.rewards.prestige;
  const sectLevel = getCurrentSave()?.sect.level ?? 1;
  // Rounds down: 75 at a multiplier of 0.5 pays 37.
  const lingShi = Math.floor(baseLingShi * multiplier);
  const prestige = getSectTaskPrestigeReward(basePrestige, sectLevel, prototype.contentType, multiplier);
  if (lingShi > 0) EconomyRepository.addLingShi(lingShi);
  if (prestige > 0) EconomyRepository.addShengWang(prestige);
  // The spoil is handed over while this object is built, and its quantity is not scaled by the
  // multiplier.
  return { lingShi, prestige, recipeRewardName, ...grantSpoil(task) };
}

/** A force that published the commission thinks better or worse of the sect. */
export function changePublisherFavor({ publisherSourceId }: TaskEntry, isPleased: boolean): void {
  const force = getForceDefinition(publisherSourceId);
  // A publisher without a force definition has no favor to change, and no notice goes out.
  if (!force) return;
  ForceRelationService.changePlayerFavor(force.id, isPleased ? PUBLISHER_FAVOR : -PUBLISHER_FAVOR);
  TaskRefreshService.notifyKnownSourcesChanged();
}

export function formatItemReward({ itemRewardName, itemRewardQuantity = 1 }: TaskPay): string {
  return itemRewardName ? `${itemRewardName}×${itemRewardQuantity}` : '';
}

export function formatRewardExtras(pay: TaskPay): string {
  // Missing parts are falsy and filtered out below, so a lone part gets no separator. Scripture A
  // with two of B reads 《A》、战利品：B×2.
  const scripture = pay.recipeRewardName && `《${pay.recipeRewardName}》`;
  const spoil = pay.itemRewardName && `战利品：${formatItemReward(pay)}`;
  return [scripture, spoil].filter(Boolean).join('、');
}
