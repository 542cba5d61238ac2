import { GRADES, type Grade } from '../../../base/Grade';
import { pickByKey, rollBetweenByKey } from '../../../base/random';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { isNegativePillProductId } from '../../../catalogs/items/PillUsage';
import {
  listScriptureCatalog,
  type ScriptureDefinition,
} from '../../../catalogs/scriptures/ScriptureCatalog';
import { DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import type {
  KunlunEdition,
  KunlunMemberReward,
  KunlunMemberSnapshot,
  KunlunRewardGrant,
  KunlunRewardRecord,
  KunlunTheme,
} from '../KunlunEdition';
import { KUNLUN_THEMES } from '../KunlunTable';

interface Prize {
  /** The least and the most skill that each representative gains. */
  readonly gain: readonly [number, number];
  /** Complete sets of the recipe's materials. */
  readonly materialSets?: number;
  readonly productBatches?: number;
  /** Set where a scripture is won: how far its grade lies above the division's. */
  readonly scriptureGradesUp?: number;
}

const PRIZES: Readonly<Record<number, Prize>> = {
  1: { gain: [10, 12], productBatches: 3, scriptureGradesUp: 1 },
  2: { gain: [7, 8], productBatches: 2, scriptureGradesUp: 0 },
  4: { gain: [5, 6], materialSets: 4, productBatches: 1 },
  8: { gain: [3, 4], materialSets: 2 },
};
const QUALIFYING_PRIZE: Prize = { gain: [1, 2] };
/** Pills and talismans come in batches; weapons and plates singly. */
const CONSUMABLES_PER_BATCH = 3;

/** Everything that the rewards depend on. */
export interface KunlunOutcome {
  readonly seed: number;
  readonly edition: number;
  readonly theme: KunlunTheme;
  readonly divisionLevel: number;
  readonly placement: number;
  readonly team: readonly KunlunMemberSnapshot[];
  ownsScripture(id: string): boolean;
}

export function kunlunRewardGrade(divisionLevel: number): Grade {
  if (divisionLevel >= 10) return 'immortal';
  return GRADES[Math.max(0, Math.floor((divisionLevel - 1) / 2))];
}

export function kunlunRewardSkillName({ kind }: KunlunEdition): string {
  return DISCIPLE_SKILL_NAMES[KUNLUN_THEMES[kind ?? 'dan'].skill];
}

function listRecipes(theme: KunlunTheme): ScriptureDefinition[] {
  return listScriptureCatalog().filter(
    ({ kind, productId, materials }) =>
      kind === KUNLUN_THEMES[theme].recipeKind &&
      getItemDefinition(productId) &&
      !isNegativePillProductId(productId) &&
      materials.length > 0 &&
      materials.every(({ itemId }) => getItemDefinition(itemId)),
  );
}

/** Picks at the highest grade up to `rank` that has entries, and among those from the ones not `isOwned`, if any. */
function pickAtGrade(
  entries: readonly ScriptureDefinition[],
  rank: number,
  key: string,
  isOwned: (id: string) => boolean = () => false,
): ScriptureDefinition {
  for (const grade of GRADES.slice(0, rank + 1).reverse()) {
    const ofGrade = entries.filter(entry => entry.grade === grade);
    const unowned = ofGrade.filter(({ id }) => !isOwned(id));
    if (ofGrade.length > 0) return pickByKey(key, unowned.length > 0 ? unowned : ofGrade)!;
  }
  throw new Error('本届奖励目录缺少可用物品');
}

function addGoods(grants: KunlunRewardGrant[], itemId: string, count: number): void {
  if (count === 0) return;
  const { id, name, grade, kind } = getItemDefinition(itemId)!;
  const existing = grants.find(grant => grant.id === id);
  if (existing) existing.count += count;
  else
    grants.push({
      kind: kind === 'equipment' || kind === 'array_plate' ? kind : 'item',
      id,
      name,
      grade,
      count,
    });
}

function decideGrants(outcome: KunlunOutcome, prize: Prize, key: string): KunlunRewardGrant[] {
  const { materialSets = 0, productBatches = 0, scriptureGradesUp } = prize;
  const rank = GRADES.indexOf(kunlunRewardGrade(outcome.divisionLevel));
  const recipes = listRecipes(outcome.theme);
  const recipe = pickAtGrade(recipes, rank, `${key}:product`);
  const batchSize = recipe.kind === 'danfang' || recipe.kind === 'fupu' ? CONSUMABLES_PER_BATCH : 1;
  const grants: KunlunRewardGrant[] = [];
  for (const { itemId, count } of recipe.materials) addGoods(grants, itemId, count * materialSets);
  addGoods(grants, recipe.productId!, batchSize * productBatches);
  if (scriptureGradesUp !== undefined) {
    const choices =
      outcome.theme === 'wu'
        ? listScriptureCatalog().filter(entry => entry.gongfaFocus === 'combat')
        : recipes;
    const { id, name, grade } = pickAtGrade(
      choices,
      rank + scriptureGradesUp,
      `${key}:scripture`,
      outcome.ownsScripture,
    );
    grants.push({ kind: 'scripture', id, name, grade, count: 1 });
  }
  return grants;
}

/** Rolls the rewards without granting any. An absent sect has an empty team, and so gets nothing. */
export function decideKunlunRewards(outcome: KunlunOutcome): KunlunRewardRecord {
  const { seed, edition, theme, divisionLevel, placement, team } = outcome;
  const key = `${seed}:${edition}:${theme}`;
  const prize = PRIZES[placement] ?? QUALIFYING_PRIZE;
  const members = team.map(
    ({ id, name }): KunlunMemberReward => ({
      memberId: id,
      name,
      rolledGain: rollBetweenByKey(`${key}:member:${id}`, prize.gain),
      actualGain: 0,
      before: 0,
      after: 0,
    }),
  );
  const grants = prize === QUALIFYING_PRIZE ? [] : decideGrants(outcome, prize, key);
  return { version: 1, divisionLevel, skill: KUNLUN_THEMES[theme].skill, members, grants };
}
