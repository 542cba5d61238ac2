/*
 * Parses a text table of spirit roots into frozen definitions once, at module load, and answers
 * lookups by id, grade, craft and element from them. A random root comes from two steps: a
 * weighted choice of grade, then a choice among that grade's rows in table order. Elements are not
 * a column of the table but are read from the words of the id. Row order, grade weights and id
 * spelling are therefore all data that other results depend on.
 */
import { pickOne } from '../../base/random';
import { GONGFA_ELEMENTS, type GongfaAttribute, type GongfaSkill } from '../../catalogs/gongfa/GongfaTypes';

/**
 * The key `earth` is a grade here, but it is also the id of a root and the name of an element. The
 * root with the id `earth` has the grade `heaven`.
 */
export const SPIRIT_ROOT_GRADE_NAMES = Object.freeze({
  mixed: '杂灵根',
  pseudo: '伪灵根',
  true: '真灵根',
  earth: '地灵根',
  heaven: '天灵根',
  variant: '异灵根',
});
export type SpiritRootGrade = keyof typeof SPIRIT_ROOT_GRADE_NAMES;

/** The columns of the table below. */
const TRAITS = [
  'cultivation',
  'offense',
  'survival',
  'guard',
  'agility',
  'alchemy',
  'crafting',
  'formation',
  'talisman',
  'herbalism',
  'healing',
  'exploration',
  'eventAffinity',
  'risk',
] as const;
/**
 * Derived from the column list, so adding a column there changes this type and the parsing
 * together, and every row then needs a value in that position.
 */
export type SpiritRootTrait = (typeof TRAITS)[number];

/** Traits are whole numbers from 0 to 100. */
export interface SpiritRootDefinition extends Readonly<Record<SpiritRootTrait, number>> {
  /**
   * More than a key: its words, split at underscores, decide the root's elements, so renaming an
   * id can change which techniques the root can practise.
   */
  readonly id: string;
  readonly name: string;
  /**
   * Sets the chance of being drawn, and in member generation also the ranges of core stats and
   * skills.
   */
  readonly grade: SpiritRootGrade;
  readonly score: number;
  /** Descriptive labels shown to the player. */
  readonly tendency: readonly string[];
}

/** Id, name, grade, score, the traits in the order above, and the tendency labels. */
const ROWS = `
metal 金灵根 heaven 72 76 94 78 81 90 30 82 45 52 20 25 50 45 35 剑修、炼器、攻伐、锐气
wood 木灵根 heaven 72 74 70 84 82 84 70 30 45 48 90 78 55 58 24 灵植、疗伤、生机、丹道辅助
water 水灵根 heaven 72 73 75 86 83 95 55 25 60 62 58 84 72 56 22 疗愈、控场、隐匿、寒法
fire 火灵根 heaven 72 78 95 70 70 93 88 74 36 48 30 26 45 60 48 炼丹、火法、爆发、炼器辅助
earth 土灵根 heaven 72 70 73 95 95 70 35 62 84 46 58 52 48 50 20 防御、阵法、山门建设、体修辅助
metal_fire 金火灵根 earth 62 64 69 61 61 66 68 90 42 55 18 20 48 62 58 剑火、炼器、爆发
wood_fire 木火灵根 earth 62 64 65 62 62 64 92 58 42 50 84 62 52 68 42 炼丹、灵植转丹、温养火法
water_wood 水木灵根 earth 61 62 61 67 65 66 72 22 58 60 92 90 68 62 18 治疗、灵植、恢复
earth_wood 土木灵根 earth 60 58 60 68 68 61 58 45 78 42 90 66 46 55 16 灵田、山门建设、稳固发展
metal_water 金水灵根 earth 61 63 67 64 63 69 42 62 55 66 32 56 82 60 34 剑修、寒锋、身法
fire_earth 火土灵根 earth 61 60 66 67 67 61 62 88 82 45 42 36 42 58 38 炼器、地火、护山阵
water_earth 水土灵根 earth 60 56 60 69 68 63 45 42 90 62 60 72 58 56 18 阵法、地脉、水脉
metal_earth 金土灵根 earth 60 58 66 69 69 60 28 86 75 42 28 34 38 48 24 防御、炼器、重剑
wood_metal 木金灵根 earth 59 60 66 63 63 65 62 62 48 54 76 58 55 62 36 生杀并重、灵植与剑气
water_fire 水火灵根 earth 56 60 67 60 60 66 78 56 46 65 42 55 62 76 72 属性冲突、特殊功法
metal_wood_water 金木水三灵根 true 50 56 57 53 55 57 57 62 51 54 71 70 62 51 39 金木水、一主两辅
metal_wood_fire 金木火三灵根 true 50 58 58 50 50 56 72 69 39 46 67 58 48 53 48 金木火、一主两辅
metal_wood_earth 金木土三灵根 true 50 55 57 58 58 50 54 67 68 46 71 62 48 50 38 金木土、一主两辅
metal_water_fire 金水火三灵根 true 50 58 59 51 51 59 70 68 50 54 44 63 60 52 47 金水火、一主两辅
metal_water_earth 金水土三灵根 true 50 55 57 58 59 53 44 66 70 53 48 66 61 49 38 金水土、一主两辅
metal_fire_earth 金火土三灵根 true 50 57 59 56 54 52 67 73 67 46 44 40 44 52 46 金火土、一主两辅
wood_water_fire 木水火三灵根 true 50 57 57 52 51 58 76 56 50 53 72 70 61 54 43 木水火、一主两辅
wood_water_earth 木水土三灵根 true 50 54 50 59 59 51 58 47 70 53 76 74 61 52 34 木水土、一主两辅
wood_fire_earth 木火土三灵根 true 50 56 57 57 55 51 73 61 67 43 72 62 48 53 43 木火土、一主两辅
water_fire_earth 水火土三灵根 true 50 56 57 57 55 53 71 60 69 53 49 66 60 53 42 水火土、一主两辅
metal_wood_water_fire 金木水火四灵根 pseudo 38 47 48 40 40 49 68 61 45 49 64 62 56 49 51 金木水火、兼修
metal_wood_water_earth 金木水土四灵根 pseudo 38 45 40 49 49 41 52 59 64 49 67 65 56 47 44 金木水土、兼修
metal_wood_fire_earth 金木火土四灵根 pseudo 38 47 48 47 45 40 65 65 62 42 64 55 44 48 51 金木火土、兼修
metal_water_fire_earth 金水火土四灵根 pseudo 38 46 49 47 45 43 64 64 63 49 42 59 55 48 50 金水火土、兼修
wood_water_fire_earth 木水火土四灵根 pseudo 38 46 42 48 45 42 68 54 63 48 68 65 56 49 48 木水火土、兼修
five_element_mixed 金木水火土五灵根 mixed 30 36 35 38 38 36 62 58 59 45 62 59 52 45 55 五行俱全、杂学
ice 冰灵根 variant 76 72 89 95 95 70 38 30 62 68 32 52 66 76 38 寒法、封禁、控场
thunder 雷灵根 variant 82 78 100 73 75 89 35 58 48 70 18 20 62 86 78 攻伐、破邪、渡劫、爆发
wind 风灵根 variant 74 74 78 84 77 100 30 24 45 62 34 40 94 72 34 身法、速度、侦查、远行
dark 暗灵根 variant 76 70 91 79 75 94 28 30 52 78 20 24 86 82 72 隐匿、诅咒、邪法、刺杀
light 光灵根 variant 78 72 79 100 100 76 45 28 58 72 52 92 62 80 22 净化、疗愈、破邪、护持
poison 毒灵根 variant 74 68 89 84 81 73 78 25 42 66 62 36 70 78 68 毒术、丹毒、蛊虫、持续伤害
blood 血灵根 variant 76 76 92 96 92 79 42 35 36 58 24 70 48 84 82 血法、恢复、代价型功法
soul 魂灵根 variant 78 70 83 75 73 76 38 25 64 82 20 45 58 92 76 神识、御魂、幻术、魂魄事件
star 星灵根 variant 80 72 73 81 81 81 42 32 92 78 35 42 82 96 42 卜算、阵法、天象、远古传承
sound 音灵根 variant 72 66 70 82 83 83 32 20 48 80 32 68 58 78 36 辅助、控心、群体增益
dream 梦灵根 variant 78 68 73 70 70 78 36 18 55 82 24 48 72 94 84 幻术、心魔、梦境事件
shadow 影灵根 variant 76 72 86 84 78 98 25 22 48 72 22 30 92 82 58 潜行、分身、夜战
`;

/**
 * Splits on single spaces, so neither a name nor a tendency label may contain one, and a doubled
 * space would shift the columns after it. The four leading fields are taken off first; then `rest`
 * holds the traits at 0 to 13 and the labels at 14.
 */
function toDefinition(row: string): SpiritRootDefinition {
  const [id, name, grade, score, ...rest] = row.split(' ');
  // Pairs each trait with its value by position alone. A missing number would become NaN without
  // an error.
  const traits = Object.fromEntries(TRAITS.map((trait, column) => [trait, Number(rest[column])]));
  return Object.freeze({
    ...(traits as Record<SpiritRootTrait, number>),
    id,
    name,
    grade: grade as SpiritRootGrade,
    score: Number(score),
    tendency: Object.freeze(rest[TRAITS.length].split('、')),
  });
}

/** Seeded draws index into this list, so its order must never change. */
export const SPIRIT_ROOTS: readonly SpiritRootDefinition[] = Object.freeze(
  ROWS.trim().split('\n').map(toDefinition),
);

/**
 * With a repeated id the later row would win here, while the list would still hold both.
 */
const ROOTS_BY_ID = new Map(SPIRIT_ROOTS.map(root => [root.id, root]));

/**
 * Null, undefined and unknown ids all give null, which lets a caller fall back with `??`, as
 * member generation does to draw a root instead.
 */
export function getSpiritRootById(id: string | null | undefined): SpiritRootDefinition | null {
  return ROOTS_BY_ID.get(id ?? '') ?? null;
}

/**
 * Builds a new array on each call and keeps table order, which the draw relies on. A grade that no
 * row has gives an empty array.
 */
export function listSpiritRootsByGrade(grade: string): SpiritRootDefinition[] {
  return SPIRIT_ROOTS.filter(root => root.grade === grade);
}

/**
 * The weights of each mixed formula add up to 1, so results stay within 0 to 100 like the traits,
 * though they are not rounded. For the fire root, `dandao` is 0.85 * 88 + 0.1 * 30 + 0.05 * 26 =
 * 79.1.
 */
const CRAFT_APTITUDES: Readonly<Record<GongfaSkill, (root: SpiritRootDefinition) => number>> = {
  wudao: root => 0.55 * root.offense + 0.15 * root.guard + 0.15 * root.agility + 0.15 * root.survival,
  dandao: root => 0.85 * root.alchemy + 0.1 * root.herbalism + 0.05 * root.healing,
  lianqi: root => root.crafting,
  zhenfa: root => root.formation,
  fulu: root => root.talisman,
};

/** How well a root suits a craft, on the scale of its traits. */
export function getCraftAptitude(root: SpiritRootDefinition, craft: GongfaSkill): number {
  return CRAFT_APTITUDES[craft](root);
}

/** The birth frequency of each grade, in the order in which the draw checks them. */
export const SPIRIT_ROOT_GRADE_WEIGHTS: readonly (readonly [SpiritRootGrade, number])[] = Object.freeze([
  ['mixed', 30],
  ['pseudo', 25],
  ['true', 20],
  ['earth', 12],
  ['heaven', 6],
  ['variant', 5],
]);
/**
 * The weights are shares of this sum, 98, and not percentages: `mixed` comes up in 30 of 98 draws,
 * about 31%.
 */
const TOTAL_WEIGHT = SPIRIT_ROOT_GRADE_WEIGHTS.reduce((sum, [, weight]) => sum + weight, 0);

/**
 * Scales one random number to the total weight and subtracts weights until nothing is left. A draw
 * of 0.5 gives 49; less 30 leaves 19, less 25 leaves -6, so the grade is `pseudo`.
 */
function drawGrade(random: () => number): SpiritRootGrade {
  let rest = random() * TOTAL_WEIGHT;
  for (const [grade, weight] of SPIRIT_ROOT_GRADE_WEIGHTS) {
    rest -= weight;
    if (rest <= 0) return grade;
  }
  // For a draw below 1 the last weight already brings the rest to zero or less, so this mainly
  // satisfies the return type.
  return 'variant';
}

/** Always consumes exactly two random numbers. */
export function drawSpiritRoot(random: () => number): SpiritRootDefinition {
  // The grade is drawn first, because the inner call runs before `pickOne`. Every weighted grade
  // has at least one row, which is what makes the `!` hold.
  return pickOne(random, listSpiritRootsByGrade(drawGrade(random)))!;
}

export const FIVE_ELEMENTS: readonly string[] = Object.freeze(['metal', 'wood', 'water', 'fire', 'earth']);
const ATTRIBUTE_WORDS: ReadonlySet<string> = new Set([...GONGFA_ELEMENTS, 'universal']);

/**
 * `water_fire` gives water, then fire, while `thunder` gives an empty list. The mixed root needs
 * its own case because none of its words names an element.
 */
function readElements(id: string): readonly string[] {
  if (id === 'five_element_mixed') return FIVE_ELEMENTS;
  return Object.freeze(id.split('_').filter(word => ATTRIBUTE_WORDS.has(word)));
}

/** Precomputed, because technique, shentong and talisman selection read them hundreds of times per frame. */
const ELEMENTS_BY_ID = new Map(SPIRIT_ROOTS.map(({ id }) => [id, readElements(id)]));

/** The elements named in a root's id, in that order. */
export function getSpiritRootElements(id: string): readonly string[] {
  // Ids outside the table are parsed on every call instead of being rejected.
  return ELEMENTS_BY_ID.get(id) ?? readElements(id);
}

/** A root can practise the techniques of its own elements, and the universal technique. */
export function isGongfaAttributeCompatibleWithSpiritRoot(
  spiritRootId: string,
  attribute: GongfaAttribute,
): boolean {
  // The universal check comes first, so it holds even for an unknown root. Roots without an
  // element in their id, such as `ice`, pass for nothing else.
  return attribute === 'universal' || getSpiritRootElements(spiritRootId).includes(attribute);
}
