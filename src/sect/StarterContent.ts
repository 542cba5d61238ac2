/*
 * Works out what a new sect owns on its first day from the choices made at its founding. A
 * collector walks through the origin and then the ruler's identity, gathering items, weapons,
 * scriptures and extra ling shi into one set of grants. Separate builders turn scripture ids and
 * item counts into the state that a save holds. Random picks depend on the seed and a text key, so
 * each kind of draw needs a key of its own.
 */
import type { Grade } from '../base/Grade';
import { pickByKey } from '../base/random';
import { FAN_GONGFA_CATALOG, JING_GONGFA_CATALOG } from '../catalogs/gongfa/GongfaCatalog';
import { GONGFA_FOCUS_BY_PURSUIT } from '../catalogs/gongfa/GongfaRules';
import type { WarehouseState } from '../catalogs/items/WarehouseSection';
import { FUPU_CATALOG } from '../catalogs/recipes/FupuCatalog';
import { WEAPON_QIPU_CATALOG, type WeaponQipuDefinition } from '../catalogs/recipes/WeaponQipuCatalog';
import { listScriptureCatalog } from '../catalogs/scriptures/ScriptureCatalog';
import type { ScriptureState } from '../catalogs/scriptures/ScriptureSection';
import { ACTIVE_SHENTONG_CATALOG } from '../catalogs/shentong/ShentongCatalog';
import type { StartSetupRecord } from '../core/save/StartSetupData';
import { isGongfaAttributeCompatibleWithSpiritRoot } from '../members/cultivation/SpiritRootTable';
import { START_ORIGIN_ITEM_REWARDS } from './startOriginItems';

/** What the founding choices give to a new sect. */
export interface StartingGrants {
  /** In the order of their first grant, which is the order of the warehouse. */
  items: Map<string, number>;
  /**
   * A list rather than a set: a frontier origin with a war returnee draws two refined weapons, and
   * both entries stay even if they are the same recipe.
   */
  weapons: WeaponQipuDefinition[];
  scriptureIds: Set<string>;
  bonusLingShi: number;
}

const UNIVERSAL_GONGFA_ID = 'gongfa_fan_universal';
/**
 * An upper limit; a kind with fewer common scriptures gives as many as it has.
 */
const DRAWN_STARTER_RECIPES = 3;

const FIXED_STARTER_RECIPES: Readonly<Record<string, readonly string[]>> = {
  alchemy: ['buxue_danfang', 'juqi_danfang', 'guyuan_danfang'],
};
/**
 * Maps a pursuit to the kind of scripture drawn for it. A pursuit found neither here nor among the
 * fixed recipes starts with the universal gongfa and whatever extras the caller passes.
 */
const DRAWN_STARTER_KIND: Readonly<Record<string, string>> = {
  crafting: 'qipu',
  path_formation: 'zhentu',
  path_talisman: 'fupu',
};

/** A sect that recruits all kinds follows its founder's talent. */
const GONGFA_FOCUS_BY_TALENT: Readonly<Record<string, string>> = {
  sword: 'combat',
  alchemy: 'alchemy',
  crafting: 'crafting',
  formation: 'formation',
  talisman: 'talisman',
  medicine: 'alchemy',
};

/**
 * Reads own keys only, so a missing choice, an unknown one or an inherited name such as
 * "constructor" gives undefined instead of a stray value.
 */
function lookUp<Value>(table: Readonly<Record<string, Value>>, key: unknown): Value | undefined {
  return typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined;
}

class GrantCollector implements StartingGrants {
  readonly items = new Map<string, number>();
  readonly weapons: WeaponQipuDefinition[] = [];
  readonly scriptureIds = new Set<string>();
  bonusLingShi = 0;

  constructor(private readonly setup: StartSetupRecord) {}

  addOriginGrants(): void {
    const { origin } = this.setup;
    // An origin without a reward list adds no items, but may still earn one of the bonuses below.
    for (const { itemId, count } of lookUp(START_ORIGIN_ITEM_REWARDS, origin) ?? [])
      this.addItem(itemId, count);
    if (origin === 'fallen_legacy') this.bonusLingShi += 5000;
    if (origin === 'hidden_sect') this.bonusLingShi += 800;
    if (origin === 'frontier') this.drawWeapon('refined', 'token-frontier-weapon');
  }

  /**
   * Runs after the origin's grants and adds to the same collection. An identity without a case
   * gets nothing.
   */
  addIdentityGrants(): void {
    switch (this.setup.rulerIdentity) {
      case 'fallen_heir':
        this.drawWeaponWithShentong('common', 'identity-fallen-weapon', 'identity-fallen-shentong');
        this.addOneOfEveryCommonTalismanAndPill();
        break;
      case 'wandering_cultivator':
        this.drawGongfa('common', 'combat', 'identity-wandering-gongfa');
        this.addItem('talisman_common_explore', 10);
        this.addItem('talisman_common_speed', 10);
        this.addItem('talisman_common_blink', 5);
        this.addItem('pill_buxue', 10);
        this.addItem('pill_qingdu', 5);
        this.addItem('pill_runmai', 5);
        break;
      case 'wealthy_merchant':
        this.bonusLingShi += 8100;
        break;
      case 'mortal_seeker':
        this.addItem('pill_xisui', 1);
        this.addItem('pill_yangqi', 3);
        this.addItem('pill_zhuji', 2);
        break;
      case 'war_returnee':
        this.drawWeaponWithShentong('refined', 'identity-war-weapon', 'identity-war-shentong');
        break;
      case 'hidden_disciple':
        // The focus may be undefined here, in which case the draw usually falls back to every
        // gongfa that suits the root.
        this.drawGongfa('refined', this.getInheritedFocus(), 'identity-hidden-gongfa');
        break;
    }
  }

  private addItem(itemId: string, count: number): void {
    // Repeated grants add up, and an item keeps the place of its first grant. Counts are rounded
    // down and negative ones become zero: 2.7 adds 2, while -1 adds 0 yet still creates an entry.
    this.items.set(itemId, (this.items.get(itemId) ?? 0) + Math.max(0, Math.floor(count)));
  }

  private addOneOfEveryCommonTalismanAndPill(): void {
    for (const recipe of FUPU_CATALOG) if (recipe.grade === 'common') this.addItem(recipe.productId, 1);
    // Pills have no list of their own here; they are reached through the common danfang
    // scriptures, and one that names no product is skipped.
    for (const scripture of listScriptureCatalog()) {
      if (scripture.kind === 'danfang' && scripture.grade === 'common' && scripture.productId) {
        this.addItem(scripture.productId, 1);
      }
    }
  }

  /** The same seed and key always draw the same candidate, so that a founding is reproducible. */
  private draw<Candidate>(candidates: readonly Candidate[], key: string): Candidate | undefined {
    // A setup without a seed draws as if its seed were 0.
    return pickByKey(key, candidates, this.setup.seed ?? 0);
  }

  /**
   * Records the weapon as well as returning it, so a caller must not add it again. Undefined means
   * that the catalog holds nothing of this grade.
   */
  private drawWeapon(grade: Grade, key: string): WeaponQipuDefinition | undefined {
    const weapon = this.draw(
      WEAPON_QIPU_CATALOG.filter(recipe => recipe.grade === grade),
      key,
    );
    if (weapon) this.weapons.push(weapon);
    return weapon;
  }

  private drawWeaponWithShentong(grade: Grade, weaponKey: string, shentongKey: string): void {
    // The weapon has to be drawn first, because its grade and type decide which shentong qualify.
    // Without a weapon there is no shentong either, and a weapon without a matching shentong is
    // still kept.
    const weapon = this.drawWeapon(grade, weaponKey);
    if (!weapon) return;
    const candidates = ACTIVE_SHENTONG_CATALOG.filter(
      shentong =>
        shentong.grade === weapon.grade &&
        shentong.weaponType === weapon.weaponType &&
        shentong.affinityKind === 'universal',
    );
    const shentong = this.draw(candidates, shentongKey);
    if (shentong) this.scriptureIds.add(shentong.id);
  }

  /**
   * Recruitment names no focus of its own, so the founder's talent decides: a founder with the
   * medicine talent, for instance, inherits an alchemy gongfa.
   */
  private getInheritedFocus(): string | undefined {
    const { pursuit, talent } = this.setup;
    return pursuit === 'recruitment'
      ? lookUp(GONGFA_FOCUS_BY_TALENT, talent)
      : lookUp(GONGFA_FOCUS_BY_PURSUIT, pursuit);
  }

  private drawGongfa(grade: 'common' | 'refined', focus: string | undefined, key: string): void {
    const { spiritualRoot } = this.setup;
    // A variant root is tested for compatibility as thunder.
    const root = spiritualRoot === 'variant' ? 'thunder' : spiritualRoot;
    const suitable = (grade === 'common' ? FAN_GONGFA_CATALOG : JING_GONGFA_CATALOG).filter(gongfa =>
      isGongfaAttributeCompatibleWithSpiritRoot(root, gongfa.attribute),
    );
    const focused = suitable.filter(gongfa => gongfa.focus === focus);
    // The focus is a wish, while the root is a condition: if no suitable gongfa has the wanted
    // focus, the draw is made among all suitable ones.
    const gongfa = this.draw(focused.length ? focused : suitable, key);
    if (gongfa) this.scriptureIds.add(gongfa.id);
  }
}

/**
 * The order of the two calls matters, since items granted by the origin come first in the
 * warehouse.
 */
export function collectStartingGrants(setup: StartSetupRecord): StartingGrants {
  const grants = new GrantCollector(setup);
  grants.addOriginGrants();
  grants.addIdentityGrants();
  return grants;
}

function drawStarterRecipes(pursuit: string, kind: string, seed: number): string[] {
  const left = listScriptureCatalog()
    .filter(scripture => scripture.kind === kind && scripture.grade === 'common')
    .map(scripture => scripture.id);
  // Keeps the draw from running past the end of a short list.
  const drawCount = Math.min(DRAWN_STARTER_RECIPES, left.length);
  return Array.from({ length: drawCount }, (_, index) => {
    // The index makes each draw's key different. The result is asserted to exist because one id
    // leaves the list per draw and there are never more draws than ids.
    const id = pickByKey(`starter-scripture:${pursuit}:${index}`, left, seed)!;
    // Removing the drawn id prevents the same recipe from being drawn twice.
    left.splice(left.indexOf(id), 1);
    return id;
  });
}

export function createStarterScriptures(
  pursuit?: string | null,
  markUnseen = true,
  extraScriptureIds: Iterable<string> = [],
  seed = 0,
): ScriptureState {
  const drawnKind = lookUp(DRAWN_STARTER_KIND, pursuit);
  // The set drops repeats while keeping the first position, so an extra scripture that is already
  // a starter appears once and counts as one copy.
  const ids = [
    ...new Set([
      ...(lookUp(FIXED_STARTER_RECIPES, pursuit) ?? []),
      ...(drawnKind ? drawStarterRecipes(pursuit!, drawnKind, seed) : []),
      UNIVERSAL_GONGFA_ID,
      ...extraScriptureIds,
    ]),
  ];
  // The unseen ids are a copy, so that marking a scripture as seen does not also remove it from
  // the collection.
  return {
    collectedIds: ids,
    unseenIds: markUnseen ? [...ids] : [],
    copyCounts: Object.fromEntries(ids.map(id => [id, 1])),
  };
}

/**
 * A repeated id overwrites the earlier quantity instead of adding to it, so counts have to be
 * merged beforehand, as the collector's map does.
 */
export function createWarehouseOf(items: Iterable<readonly [string, number]>): WarehouseState {
  return { items: Object.fromEntries([...items].map(([id, quantity]) => [id, { quantity, isNew: false }])) };
}

/**
 * Covers the items of the origin alone, without those of the ruler's identity. A missing or
 * unknown origin gives an empty warehouse.
 */
export function createStarterWarehouse(origin?: string | null): WarehouseState {
  const rewards = lookUp(START_ORIGIN_ITEM_REWARDS, origin) ?? [];
  return createWarehouseOf(rewards.map(({ itemId, count }) => [itemId, count] as const));
}
