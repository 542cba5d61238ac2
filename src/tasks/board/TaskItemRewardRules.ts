/*
 * Lists the products of pill, equipment and talisman recipes that may serve as rewards, looks one
 * up by product id, and draws one at random for a commission's grade. The list is built from the
 * scripture catalogue on first use, and both the lookup and the draw read it.
 */
import type { Grade } from '../../base/Grade';
import { groupBy } from '../../base/groupBy';
import { pickOne } from '../../base/random';
import { listScriptureCatalog, type ScriptureKind } from '../../catalogs/scriptures/ScriptureCatalog';
import {
  getSectTaskItemRewardGrade,
  isSectTaskItemRewardGradeAllowed,
  type TaskRewardGrade,
} from '../sectTaskRules';
import type { TaskEntry } from '../TaskEntry';

/** An item that a martial commission can give. */
export interface WuTaskItemReward {
  readonly productId: string;
  readonly name: string;
  readonly kind: NonNullable<TaskEntry['itemRewardKind']>;
  readonly grade: TaskRewardGrade;
}

/** Array plates are never given. */
const ITEM_KINDS: Partial<Record<ScriptureKind, WuTaskItemReward['kind']>> = {
  danfang: 'pill',
  qipu: 'equipment',
  fupu: 'talisman',
};

let items: readonly WuTaskItemReward[] | undefined;

function listWuTaskItemRewards(): readonly WuTaskItemReward[] {
  items ??= listScriptureCatalog().flatMap(({ kind: recipeKind, grade, productId, productName: name }) => {
    const kind = ITEM_KINDS[recipeKind];
    // An array plate recipe finds no kind and is dropped here, as is a recipe without a product id
    // or name.
    const isReward = kind && productId && name && isSectTaskItemRewardGradeAllowed(grade);
    return isReward ? { productId, name, kind, grade } : [];
  });
  return items;
}

/**
 * An undefined id gives null, since each listed item has a non-empty product id.
 */
export function getWuTaskItemRewardDefinition(productId: string | undefined): WuTaskItemReward | null {
  return listWuTaskItemRewards().find(item => item.productId === productId) ?? null;
}

/** Each kind of item is equally likely, however many items it has. */
export function pickWuTaskItemReward(taskGrade: Grade, random: () => number): WuTaskItemReward | null {
  const pool = listWuTaskItemRewards().filter(({ grade }) => grade === getSectTaskItemRewardGrade(taskGrade));
  // With nine pills and one talisman in the pool, each kind has one chance in two, so a given pill
  // has one in eighteen. An empty pool ends in null.
  const ofOneKind = pickOne(random, [...groupBy(pool, ({ kind }) => kind).values()]);
  return pickOne(random, ofOneKind ?? []) ?? null;
}
