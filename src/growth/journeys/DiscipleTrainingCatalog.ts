/*
 * Builds the fixed list of events that can happen on a training journey, and an index of it by id.
 * Lessons come from a table per direction, with id, length and difficulty derived from the
 * position of the row. General and rare events are written out as compact rows, and each of the
 * two lists shares one length and one difficulty. All of it is computed once, when the module
 * loads.
 */
import {
  CULTIVATION_ATTRIBUTE_KEYS,
  CULTIVATION_ATTRIBUTE_NAMES,
  type CultivationAttribute,
} from '../../members/stats/DiscipleAttributeRules';
import { type LessonRow, TRAINING_LESSONS } from './events/TrainingLessonTable';
import type { TrainingDirection, TrainingHabitat } from './TrainingJourney';

/**
 * This order also sets the order of the lessons in TRAINING_EVENTS, so moving an entry shifts the
 * positions that seeded rolls pick.
 */
export const TRAINING_DIRECTIONS: readonly TrainingDirection[] = Object.freeze([
  'cultivation',
  ...CULTIVATION_ATTRIBUTE_KEYS,
]);

export const TRAINING_DIRECTION_NAMES: Readonly<Record<TrainingDirection, string>> = Object.freeze({
  cultivation: '修行求道',
  ...CULTIVATION_ATTRIBUTE_NAMES,
});

/** The lengths that a journey can be planned for. */
export const TRAINING_YEARS = [3, 5, 10] as const;

/**
 * Derived from the list above, so a new length has to be added only there.
 */
export type TrainingYears = (typeof TRAINING_YEARS)[number];

export interface TrainingEventDefinition {
  readonly id: string;
  /**
   * 'general' and 'rare' mark events that belong to no single direction.
   */
  readonly direction: TrainingDirection | 'general' | 'rare';
  readonly title: string;
  readonly activity: string;
  readonly habitat: TrainingHabitat;
  /** The attribute that is compared with `difficulty`. */
  readonly check: CultivationAttribute;
  readonly rewards: readonly TrainingDirection[];
  readonly kind: 'lesson' | 'gather' | 'relation' | 'combat';
  /** How long the event keeps the member at the place. */
  readonly months: number;
  readonly difficulty: number;
}

/**
 * The columns of a lesson row sit between the key and the rewards. A row without a kind becomes a
 * 'lesson'.
 */
type CommonRow = readonly [
  key: string,
  ...lesson: LessonRow,
  rewards: readonly TrainingDirection[],
  kind?: TrainingEventDefinition['kind'],
];

// biome-ignore format: one event a line
const GENERAL_EVENTS: readonly CommonRow[] = [
  ['herb', '顺路采药', 'herb', 'yaodao', '辨认并采集当地草药', ['yaodao'], 'gather'],
  ['ore', '辨矿拾材', 'ore', 'lianqi', '辨识并收集当地矿材', ['lianqi'], 'gather'],
  ['rest', '风雨歇脚', 'land', 'daoHeart', '在途中停留并整理心得', ['daoHeart', 'cultivation']],
  ['market', '异地市情', 'settlement', 'waiwu', '走访聚落并比较物价', ['waiwu', 'insight']],
  ['river', '涉水观流', 'water', 'wudao', '渡水时推演气息与身法', ['wudao', 'boneRoot']],
  ['path', '山径寻路', 'mountain', 'divineSense', '在山径辨认方向', ['divineSense', 'zhenfa']],
  ['forest', '林间辨踪', 'forest', 'divineSense', '观察林间痕迹并避开危险', ['yaodao', 'divineSense']],
  ['courtesy', '宗门交往', 'force', 'waiwu', '与当地宗门成员往来', ['waiwu'], 'relation'],
  ['boundary', '采集交涉', 'force', 'waiwu', '与当地宗门成员交涉采集边界', ['waiwu', 'prestige'], 'relation'],
  ['beast', '野外遇敌', 'land', 'wudao', '遭遇当地真实野外威胁', ['wudao'], 'combat'],
];

// biome-ignore format: one event a line
const RARE_EVENTS: readonly CommonRow[] = [
  ['epiphany', '静境顿悟', 'aura', 'insight', '在灵地进入难得的忘我之境', ['cultivation', 'insight', 'daoHeart']],
  ['wash', '灵气洗练', 'aura', 'boneRoot', '以当地灵气谨慎洗练经脉', ['boneRoot', 'divineSense']],
  ['revelation', '触类旁通', 'mountain', 'insight', '由山川规律领悟另一门技艺', ['zhenfa', 'fulu', 'wudao']],
  ['herbal', '药性新解', 'herb', 'yaodao', '从罕见药性变化中有所领悟', ['dandao', 'yaodao', 'insight']],
  ['teacher', '同道点拨', 'force', 'waiwu', '获得当地真实修士的深入指点', ['lianqi', 'dandao', 'fulu', 'zhenfa']],
  ['fortunate', '惜缘得悟', 'aura', 'fortune', '在灵地体悟一路取舍与际遇', ['fortune', 'daoHeart', 'insight']],
];

/**
 * The fifth row, index 4, gets the id suffix 5, 2 months and difficulty 25 + 8 * 4 = 57. Lengths
 * repeat as 1, 2, 3, while the difficulty keeps rising. Inserting a row in the middle gives every
 * later one another id, length and difficulty.
 */
function listLessons(direction: TrainingDirection): TrainingEventDefinition[] {
  return TRAINING_LESSONS[direction].map(([title, habitat, check, activity], index) => ({
    id: `training_${direction}_${index + 1}`,
    direction,
    title,
    activity,
    habitat,
    check,
    rewards: [direction],
    kind: 'lesson',
    months: (index % 3) + 1,
    difficulty: 25 + 8 * index,
  }));
}

/**
 * General and rare rows get the same id prefix, so a key must be unique across both lists.
 */
function listCommonEvents(
  rows: readonly CommonRow[],
  shared: Pick<TrainingEventDefinition, 'direction' | 'months' | 'difficulty'>,
): TrainingEventDefinition[] {
  return rows.map(([key, title, habitat, check, activity, rewards, kind = 'lesson']) => ({
    id: `training_common_${key}`,
    title,
    activity,
    habitat,
    check,
    rewards,
    kind,
    ...shared,
  }));
}

/** The order matters: seeded rolls pick by position. */
export const TRAINING_EVENTS: readonly TrainingEventDefinition[] = Object.freeze([
  ...TRAINING_DIRECTIONS.flatMap(listLessons),
  ...listCommonEvents(GENERAL_EVENTS, { direction: 'general', months: 1, difficulty: 40 }),
  ...listCommonEvents(RARE_EVENTS, { direction: 'rare', months: 3, difficulty: 90 }),
]);

/**
 * If two events had the same id, the later one would replace the earlier one here but both would
 * stay in the list.
 */
export const TRAINING_EVENT_BY_ID: ReadonlyMap<string, TrainingEventDefinition> = new Map(
  TRAINING_EVENTS.map(event => [event.id, event]),
);
