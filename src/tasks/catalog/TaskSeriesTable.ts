/*
 * Lists the board commissions as fourteen series of six grades each, which makes the 84 entries
 * that validateSectTaskCatalog expects. A series holds what its grades share, such as the id and
 * the base pay, and arrays with one value for each grade, where index 0 is the lowest. Arrays used
 * by several series are named constants, so changing one changes every series that names it. The
 * validator reads the skill and realm arrays from here as well, and checks the series in the order
 * in which they stand.
 */
import type { DiscipleSkill } from '../../members/DiscipleTypes';
import type { TaskCategory, TaskContentType, TaskItemKind } from './SectTaskPrototype';
import type { TASK_DESCRIPTIONS } from './TaskDescriptions';

/** One value for each grade, lowest first. */
type ByGrade<Value = number> = readonly Value[];

/** One kind of board commission in all six grades. */
export interface TaskSeries {
  /** A definition's id is this followed by its grade. */
  readonly id: keyof typeof TASK_DESCRIPTIONS;
  /**
   * Together with contentType this picks out the series: the validator collects rows by the pair
   * and expects six of them. 'combat' and 'guard' occur under both general and wu, so contentType
   * alone isn't enough, and a second series with the same pair would fail with twelve rows.
   */
  readonly category: TaskCategory;
  readonly contentType: TaskContentType;
  /** "{}" stands for the name of the grade. */
  readonly titles: ByGrade<string> | string;
  readonly boardMonths: ByGrade;
  /**
   * The gaps between series matter. The survey's 360 stays under the 480 of wu_combat, and the 600
   * of the residencies under the 672 of wu_guard. As long as all series are scaled alike, this
   * keeps the pay rules of checkPay.
   */
  readonly baseLingShi: number;
  /**
   * Has to rise strictly from grade to grade, or checkPrestige throws.
   */
  readonly prestige: ByGrade;
  /**
   * The keys tell three shapes apart: goods to hand in, a team sent for some months, or months of
   * work that ask for a skill. The second grade of dan_residency, for example, takes SHORT[1], 12
   * months, and asks for DAN_SKILL_VALUES[1], a dandao of 65.
   */
  readonly work:
    | { readonly delivers: TaskItemKind }
    | { readonly months: ByGrade; readonly teamMax: ByGrade }
    | { readonly months: ByGrade; readonly skill: DiscipleSkill; readonly skillValues: ByGrade };
}

export const LING_SHI_MULTIPLIERS: ByGrade = [1, 5, 20, 100, 600, 10_000];
/**
 * Only general and wu rows are checked against these. Craft and zhen rows are checked by their
 * deliveries or skills instead.
 */
export const RECOMMENDED_REALMS: ByGrade = [14, 19, 25, 34, 49, 64];
/**
 * Lower than CRAFT_SKILL_VALUES in every grade: 55 against 60 in the first, 105 against 160 in the
 * last. The validator compares with these same two arrays, so an edit here moves the check along
 * with the series.
 */
export const DAN_SKILL_VALUES: ByGrade = [55, 65, 75, 85, 95, 105];
export const CRAFT_SKILL_VALUES: ByGrade = [60, 80, 100, 120, 140, 160];

const ONE_MONTH = [1, 1, 1, 1, 1, 1];
const SHORT = [6, 12, 18, 24, 36, 48];
/**
 * Both guard series use this for boardMonths and for the months of work, so a change here moves
 * both.
 */
const LONG = [12, 18, 24, 36, 48, 60];
const GENERAL_TEAM = [2, 3, 3, 4, 5, 5];
const MARTIAL_TEAM = [3, 4, 4, 5, 5, 5];
const HIGH_PRESTIGE = [6, 15, 35, 80, 180, 450];
const STEADY_PRESTIGE = [5, 12, 30, 70, 160, 400];

export const TASK_SERIES: readonly TaskSeries[] = [
  {
    id: 'general_combat',
    category: 'general',
    contentType: 'combat',
    titles: ['驱除兽患', '清剿妖兽群', '清除游荡邪祟', '讨伐强大妖兽', '镇杀灾兽', '讨伐大妖王'],
    boardMonths: LONG,
    baseLingShi: 300,
    prestige: HIGH_PRESTIGE,
    work: { months: ONE_MONTH, teamMax: GENERAL_TEAM },
  },
  {
    id: 'general_escort',
    category: 'general',
    contentType: 'escort',
    titles: ['乡镇短途护送', '跨境商旅护送', '大型货队护送', '重宝运输护送', '跨域灵材护送', '仙级贡物护送'],
    boardMonths: LONG,
    baseLingShi: 360,
    prestige: [4, 10, 25, 55, 125, 320],
    work: { months: SHORT, teamMax: GENERAL_TEAM },
  },
  {
    id: 'general_search',
    category: 'general',
    contentType: 'search',
    titles: [
      '搜寻失踪百姓',
      '搜救失踪采集队',
      '搜救失联商队',
      '搜救高阶探索队',
      '搜寻凶地失踪修士',
      '救援凶地深处队伍',
    ],
    boardMonths: SHORT,
    baseLingShi: 270,
    prestige: [8, 20, 45, 100, 225, 560],
    work: { months: SHORT, teamMax: GENERAL_TEAM },
  },
  {
    id: 'general_guard',
    category: 'general',
    contentType: 'guard',
    titles: [
      '守护田庄矿场',
      '驻守商路营地',
      '护卫灵材产地',
      '坐镇重要据点',
      '驻守凶地前哨',
      '守卫高阶观测站',
    ],
    boardMonths: LONG,
    baseLingShi: 420,
    prestige: STEADY_PRESTIGE,
    work: { months: LONG, teamMax: GENERAL_TEAM },
  },
  {
    id: 'dan_medicine_order',
    category: 'dan',
    contentType: 'medicine_order',
    titles: '求炼{}丹药',
    boardMonths: [18, 24, 36, 48, 72, 96],
    baseLingShi: 500,
    prestige: [4, 10, 25, 55, 120, 300],
    work: { delivers: 'pill' },
  },
  {
    id: 'dan_residency',
    category: 'dan',
    contentType: 'dan_residency',
    titles: '{}丹师驻留',
    boardMonths: LONG,
    baseLingShi: 600,
    prestige: HIGH_PRESTIGE,
    work: { months: SHORT, skill: 'dandao', skillValues: DAN_SKILL_VALUES },
  },
  {
    id: 'qi_weapon_order',
    category: 'qi',
    contentType: 'weapon_order',
    titles: '求铸{}兵刃',
    boardMonths: [24, 30, 42, 60, 84, 108],
    baseLingShi: 800,
    prestige: [5, 12, 30, 65, 145, 360],
    work: { delivers: 'equipment' },
  },
  {
    id: 'qi_residency',
    category: 'qi',
    contentType: 'qi_residency',
    titles: '{}炼器师驻留',
    boardMonths: LONG,
    baseLingShi: 600,
    prestige: [7, 18, 42, 96, 216, 540],
    work: { months: SHORT, skill: 'lianqi', skillValues: CRAFT_SKILL_VALUES },
  },
  {
    id: 'fu_talisman_order',
    category: 'fu',
    contentType: 'talisman_order',
    titles: '求制{}符箓',
    boardMonths: [12, 18, 24, 36, 54, 72],
    baseLingShi: 400,
    prestige: [4, 10, 24, 52, 115, 290],
    work: { delivers: 'talisman' },
  },
  {
    id: 'fu_residency',
    category: 'fu',
    contentType: 'fu_residency',
    titles: '{}符师驻留',
    boardMonths: LONG,
    baseLingShi: 600,
    prestige: [7, 17, 40, 90, 200, 500],
    work: { months: SHORT, skill: 'fulu', skillValues: CRAFT_SKILL_VALUES },
  },
  {
    id: 'zhen_formation_survey',
    category: 'zhen',
    contentType: 'formation_survey',
    titles: '{}阵势勘验',
    boardMonths: LONG,
    baseLingShi: 360,
    prestige: STEADY_PRESTIGE,
    work: { months: [3, 6, 9, 12, 18, 24], skill: 'zhenfa', skillValues: CRAFT_SKILL_VALUES },
  },
  {
    id: 'zhen_residency',
    category: 'zhen',
    contentType: 'zhen_residency',
    titles: '{}阵师驻留',
    boardMonths: LONG,
    baseLingShi: 600,
    prestige: HIGH_PRESTIGE,
    work: { months: SHORT, skill: 'zhenfa', skillValues: CRAFT_SKILL_VALUES },
  },
  {
    id: 'wu_combat',
    category: 'wu',
    contentType: 'combat',
    titles: ['剿灭流窜凶徒', '追猎亡命邪修', '围杀邪道强敌', '诛除凶名魔修', '镇杀灾地凶人', '讨灭禁区巨寇'],
    boardMonths: LONG,
    baseLingShi: 480,
    prestige: HIGH_PRESTIGE,
    work: { months: ONE_MONTH, teamMax: MARTIAL_TEAM },
  },
  {
    id: 'wu_guard',
    category: 'wu',
    contentType: 'guard',
    titles: ['护守边地村镇', '镇守险路要冲', '驻防争夺据点', '坐镇凶险前哨', '扼守绝危关隘', '镇守禁区防线'],
    boardMonths: LONG,
    baseLingShi: 672,
    prestige: STEADY_PRESTIGE,
    work: { months: LONG, teamMax: MARTIAL_TEAM },
  },
];
