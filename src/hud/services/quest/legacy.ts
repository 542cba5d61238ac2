// The chapter in which the sect does its first piece of work and earns a scripture of that craft.
import { GRADES } from '../../../base/Grade';
import { pickOne } from '../../../base/random';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { listItemDefinitions } from '../../../catalogs/items/ItemCatalog';
import type { RecipeMaterial } from '../../../catalogs/recipes/RecipeMaterial';
import {
  listScriptureCatalog,
  type ScriptureDefinition,
  type ScriptureKind,
} from '../../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { Time } from '../../../engine/Time';
import type { DiscipleSkill } from '../../../members/DiscipleTypes';
import type { ProductionFacilityKind } from '../../../production/facility/stored/facilityStores';
import { type LegacyActivity, openingMainQuestSection } from '../OpeningMainQuestSection';
import { getTargetSkill } from './questTarget';

/**
 * Names the work of one chapter variant and the kind of scripture it earns. Excluding 'shentong'
 * makes the compiler reject a table entry that would reward one.
 */
interface Legacy {
  readonly facility: string;
  readonly action: string;
  readonly rewardName: string;
  readonly scriptureKind: Exclude<ScriptureKind, 'shentong'>;
}

/**
 * Alchemy and herb_garden share 'danfang', so both draw their reward from the same set of
 * scriptures.
 */
const LEGACIES: Readonly<Record<LegacyActivity, Legacy>> = {
  alchemy: { facility: '丹峰·炼丹房', action: '炼制一炉丹药', rewardName: '丹方', scriptureKind: 'danfang' },
  refining: { facility: '器峰·炼器室', action: '炼制一件法器', rewardName: '器谱', scriptureKind: 'qipu' },
  talisman: { facility: '符峰·制符堂', action: '制作一张符箓', rewardName: '符谱', scriptureKind: 'fupu' },
  formation: { facility: '阵峰·阵堂', action: '制作一块阵盘', rewardName: '阵图', scriptureKind: 'zhentu' },
  training: {
    facility: '武峰·演武堂',
    action: '完成一次演武',
    rewardName: '武道功法',
    scriptureKind: 'gongfa',
  },
  herb_garden: {
    facility: '丹峰·药圃',
    action: '完成一次灵植培育',
    rewardName: '丹方',
    scriptureKind: 'danfang',
  },
};

/**
 * No facility kind leads to 'training', so a lookup of the awaited facility finds none while that
 * activity is the one awaited.
 */
export const ACTIVITY_BY_FACILITY: Readonly<Record<ProductionFacilityKind, LegacyActivity>> = {
  alchemy: 'alchemy',
  refining: 'refining',
  talisman: 'talisman',
  formation: 'formation',
  gardening: 'herb_garden',
};

/**
 * The mapping can't be reversed: dandao and waiwu both lead to alchemy.
 */
const ACTIVITY_BY_SKILL: Readonly<Record<DiscipleSkill, LegacyActivity>> = {
  dandao: 'alchemy',
  lianqi: 'refining',
  fulu: 'talisman',
  zhenfa: 'formation',
  wudao: 'training',
  yaodao: 'herb_garden',
  waiwu: 'alchemy',
};

export function getLegacyActivity(): LegacyActivity {
  // A stored activity wins, so a later change of the target's skill no longer moves the chapter.
  // Before it is stored, the answer follows the current target, and without a skill it falls back
  // to dandao, hence alchemy.
  return openingMainQuestSection.state.legacyActivity ?? ACTIVITY_BY_SKILL[getTargetSkill() ?? 'dandao'];
}

export function getLegacy(): Legacy {
  return LEGACIES[getLegacyActivity()];
}

/**
 * The default is resolved anew on each call. A caller that tests many scriptures passes the legacy
 * in, which saves looking up the target's skill for every one of them.
 */
export function matchesLegacy({ kind, gongfaFocus }: ScriptureDefinition, legacy = getLegacy()): boolean {
  // Kind alone decides except for gongfa, which must also have the combat focus to fit the
  // training activity.
  return kind === legacy.scriptureKind && (kind !== 'gongfa' || gongfaFocus === 'combat');
}

function listLegacyScriptures(): ScriptureDefinition[] {
  const legacy = getLegacy();
  return listScriptureCatalog().filter(scripture => matchesLegacy(scripture, legacy));
}

export function grantMaterials(materials: readonly RecipeMaterial[], batches = 1): void {
  // Batches scale every count: a recipe that takes 3 of an item adds 6 for two batches.
  const amounts = materials.map(({ itemId, count }) => ({ id: itemId, count: count * batches }));
  InventoryRepository.addMany(amounts, false);
}

/** What one attempt at the activity needs. A sect that owns no common recipe for it is given one. */
export function prepareLegacyAttempt(): readonly RecipeMaterial[] {
  const activity = getLegacyActivity();
  // Training consumes nothing, so the caller grants an empty list.
  if (activity === 'training') return [];
  if (activity === 'herb_garden') {
    // Takes the first common herb in catalog order. The catalog must hold at least one, or reading
    // its id throws.
    const seed = listItemDefinitions().find(({ kind, grade }) => kind === 'herb' && grade === 'common')!;
    return [{ itemId: seed.id, count: 1 }];
  }
  const recipes = listLegacyScriptures().filter(({ grade }) => grade === 'common');
  // An owned recipe is preferred, so that the materials fit something the sect can already make.
  // The fallback needs at least one common scripture of this kind in the catalog.
  const recipe = recipes.find(({ id }) => ScriptureRepository.has(id)) ?? recipes[0];
  if (!ScriptureRepository.has(recipe.id)) ScriptureRepository.collect(recipe.id, false);
  return recipe.materials;
}

/** Fixes the activity and gives what one attempt at it needs. */
export function grantLegacyStarterAssets(): void {
  // Once stored, the value is returned by getLegacyActivity itself, so a second call keeps the
  // activity but grants the materials again.
  openingMainQuestSection.state.legacyActivity = getLegacyActivity();
  grantMaterials(prepareLegacyAttempt());
}

/** Gives a random scripture of the lowest grade that the sect lacks, or a copy when it has them all. */
export function grantLegacyScripture(): ScriptureDefinition {
  const all = listLegacyScriptures();
  const unowned = all.filter(({ id }) => !ScriptureRepository.has(id));
  const pool = unowned.length > 0 ? unowned : all;
  // The search follows the order of GRADES, so that list must run from lowest to highest. If the
  // sect owns the whole lowest grade but lacks some of the next, the draw comes from the next.
  const lowest = GRADES.find(grade => pool.some(scripture => scripture.grade === grade));
  const drawn = pickOne(
    Time.random,
    pool.filter(({ grade }) => grade === lowest),
  )!;
  // Tests unowned rather than pool, because pool falls back to the full list and would not tell a
  // new scripture from a copy.
  if (unowned.length > 0) ScriptureRepository.collect(drawn.id);
  else ScriptureRepository.addCopies([{ id: drawn.id, quantity: 1 }]);
  openingMainQuestSection.state.legacyRewardScriptureId = drawn.id;
  return drawn;
}
