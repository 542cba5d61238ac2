import { GRADES, type Grade } from '../../base/Grade';
import { clamp, roundDecimal } from '../../base/rounding';
import { GONGFA_DISPLAYED_SKILL_NAMES, GONGFA_REALM_CAP_BY_GRADE, getGongfaFocusClass } from './GongfaRules';
import type { GongfaAttribute, GongfaDefinition, GongfaFocusClass } from './GongfaTypes';

export interface GongfaStats {
  readonly hp: number;
  readonly attack: number;
  readonly defense: number;
  readonly speed: number;
}

export interface GongfaLayerEffect {
  readonly layer: number;
  /** Share of the full-layer stats; 1 at the realm cap. */
  readonly progress: number;
  readonly fixedStats: GongfaStats;
  /** The fraction of the base skill added to the skill of the technique's focus. */
  readonly skillBonusRate: number;
}

export type GongfaStatsTable = Readonly<
  Record<GongfaAttribute, Readonly<Record<GongfaFocusClass, GongfaStats>>>
>;

export const GONGFA_FIXED_STAT_SCALE = 0.0962;

type Points = readonly [hp: number, attack: number, defense: number, speed: number];

/** Design points of health, attack, defence and speed: for combat, then for every other focus. */
// biome-ignore format: a table reads best with one row a line
const DESIGN_POINTS: Readonly<Record<GongfaAttribute, readonly [Points, Points]>> = {
  metal: [[90, 120, 60, 30], [75, 90, 45, 15]],
  wood: [[270, 45, 60, 30], [210, 30, 45, 15]],
  water: [[270, 45, 60, 30], [210, 30, 45, 15]],
  fire: [[90, 120, 45, 45], [75, 90, 30, 30]],
  earth: [[180, 60, 90, 15], [150, 45, 75, 15]],
  ice: [[135, 120, 60, 15], [105, 90, 45, 15]],
  thunder: [[90, 120, 45, 45], [75, 90, 30, 30]],
  wind: [[135, 90, 30, 60], [105, 75, 15, 45]],
  dark: [[135, 90, 30, 60], [105, 75, 15, 45]],
  light: [[180, 60, 90, 15], [150, 45, 75, 15]],
  poison: [[135, 120, 30, 45], [105, 90, 15, 30]],
  blood: [[180, 120, 30, 30], [150, 90, 15, 15]],
  soul: [[135, 120, 30, 45], [105, 90, 15, 30]],
  star: [[90, 90, 45, 60], [75, 75, 30, 45]],
  sound: [[90, 60, 60, 60], [75, 45, 45, 45]],
  dream: [[135, 90, 30, 60], [105, 75, 15, 45]],
  shadow: [[135, 90, 30, 60], [105, 75, 15, 45]],
  universal: [[135, 90, 60, 45], [105, 75, 45, 30]],
};

function mapStats(stats: GongfaStats, change: (value: number) => number): GongfaStats {
  return Object.freeze({
    hp: change(stats.hp),
    attack: change(stats.attack),
    defense: change(stats.defense),
    speed: change(stats.speed),
  });
}

function createStatsTable(row: (attribute: GongfaAttribute, focusClass: GongfaFocusClass) => GongfaStats) {
  const attributes = Object.keys(DESIGN_POINTS) as GongfaAttribute[];
  return Object.freeze(
    Object.fromEntries(
      attributes.map(attribute => [
        attribute,
        Object.freeze({ combat: row(attribute, 'combat'), support: row(attribute, 'support') }),
      ]),
    ),
  ) as GongfaStatsTable;
}

/** A common technique's bonuses at its last layer. All other grades are derived from this table. */
export const FAN_GONGFA_FINAL_STATS = createStatsTable((attribute, focusClass) => {
  const [hp, attack, defense, speed] = DESIGN_POINTS[attribute][focusClass === 'combat' ? 0 : 1];
  return mapStats({ hp, attack, defense, speed }, points => roundDecimal(points * GONGFA_FIXED_STAT_SCALE));
});

export const JING_GONGFA_FINAL_STATS_MULTIPLIER = 3;
export const LING_GONGFA_FINAL_STATS_MULTIPLIER = 20;
export const BAO_GONGFA_FINAL_STATS_MULTIPLIER = 120;
export const DAO_GONGFA_FINAL_STATS_MULTIPLIER = 3600;
export const XIAN_GONGFA_FINAL_STATS_MULTIPLIER = 220000;

/** In realms that the next lower grade also covers, a technique is stronger than that grade by this factor. */
export const JING_GONGFA_SAME_REALM_MULTIPLIER = 1.3;
export const LING_GONGFA_SAME_REALM_MULTIPLIER = 1.3;
export const BAO_GONGFA_SAME_REALM_MULTIPLIER = 1.3;
export const DAO_GONGFA_SAME_REALM_MULTIPLIER = 1.3;
export const XIAN_GONGFA_SAME_REALM_MULTIPLIER = 1.3;

const multipliedTable = (multiplier: number) =>
  createStatsTable((attribute, focusClass) =>
    mapStats(FAN_GONGFA_FINAL_STATS[attribute][focusClass], value => value * multiplier),
  );

export const JING_GONGFA_FINAL_STATS = multipliedTable(JING_GONGFA_FINAL_STATS_MULTIPLIER);
export const LING_GONGFA_FINAL_STATS = multipliedTable(LING_GONGFA_FINAL_STATS_MULTIPLIER);
export const BAO_GONGFA_FINAL_STATS = multipliedTable(BAO_GONGFA_FINAL_STATS_MULTIPLIER);
export const DAO_GONGFA_FINAL_STATS = multipliedTable(DAO_GONGFA_FINAL_STATS_MULTIPLIER);
export const XIAN_GONGFA_FINAL_STATS = multipliedTable(XIAN_GONGFA_FINAL_STATS_MULTIPLIER);

/** The fraction of the base skill that a technique adds at its last layer. */
export const GONGFA_SKILL_BONUS_RATE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 0.1,
  refined: 0.25,
  spirit: 0.4,
  treasure: 0.6,
  dao: 0.85,
  immortal: 1.05,
});

export const LING_GONGFA_HUASHEN_ENTRY_FACTOR = 7.5;
export const LING_GONGFA_HUASHEN_LAYER_STEP = 0.375;
export const LING_GONGFA_LIANXU_ENTRY_FACTOR = 17.5;
export const LING_GONGFA_LIANXU_LAYER_STEP = 0.625;
export const BAO_GONGFA_HETI_ENTRY_FACTOR = 40;
export const BAO_GONGFA_HETI_LAYER_STEP = 2;
export const BAO_GONGFA_DACHENG_ENTRY_FACTOR = 90;
export const BAO_GONGFA_DACHENG_LAYER_STEP = 7.5;
export const DAO_GONGFA_DUJIE_ENTRY_FACTOR = 200;
export const DAO_GONGFA_DUJIE_LAYER_STEP = 10;
export const DAO_GONGFA_RENXIAN_ENTRY_FACTOR = 450;
export const DAO_GONGFA_RENXIAN_LAYER_STEP = 22.5;
export const DAO_GONGFA_DIXIAN_ENTRY_FACTOR = 1000;
export const DAO_GONGFA_DIXIAN_LAYER_STEP = 50;
export const DAO_GONGFA_TIANXIAN_ENTRY_FACTOR = 2250;
export const DAO_GONGFA_TIANXIAN_LAYER_STEP = 337.5;
export const XIAN_GONGFA_ZHENXIAN_ENTRY_FACTOR = 5000;
export const XIAN_GONGFA_ZHENXIAN_LAYER_STEP = 250;
export const XIAN_GONGFA_XUANXIAN_ENTRY_FACTOR = 11000;
export const XIAN_GONGFA_XUANXIAN_LAYER_STEP = 550;
export const XIAN_GONGFA_JINXIAN_ENTRY_FACTOR = 25000;
export const XIAN_GONGFA_JINXIAN_LAYER_STEP = 1250;
export const XIAN_GONGFA_TAIYI_ENTRY_FACTOR = 56000;
export const XIAN_GONGFA_TAIYI_LAYER_STEP = 2800;
export const XIAN_GONGFA_DALUO_ENTRY_FACTOR = 126000;
export const XIAN_GONGFA_DALUO_LAYER_STEP = 23500;

interface GradeCurve {
  readonly fullMultiplier: number;
  readonly sameRealmMultiplier: number;
  readonly finalStats: GongfaStatsTable;
  /** The realms that only this grade reaches, highest first. */
  readonly segments: readonly (readonly [firstLayer: number, entryFactor: number, layerStep: number])[];
}

const CURVES: Readonly<Record<Grade, GradeCurve>> = {
  common: {
    fullMultiplier: 1,
    sameRealmMultiplier: 1,
    finalStats: FAN_GONGFA_FINAL_STATS,
    segments: [
      [15, 0.85, 0.0375],
      [10, 0.55, 0.025],
      [1, 0.05, 0.04375],
    ],
  },
  refined: {
    fullMultiplier: JING_GONGFA_FINAL_STATS_MULTIPLIER,
    sameRealmMultiplier: JING_GONGFA_SAME_REALM_MULTIPLIER,
    finalStats: JING_GONGFA_FINAL_STATS,
    segments: [[20, 2.5, 0.125]],
  },
  spirit: {
    fullMultiplier: LING_GONGFA_FINAL_STATS_MULTIPLIER,
    sameRealmMultiplier: LING_GONGFA_SAME_REALM_MULTIPLIER,
    finalStats: LING_GONGFA_FINAL_STATS,
    segments: [
      [30, LING_GONGFA_LIANXU_ENTRY_FACTOR, LING_GONGFA_LIANXU_LAYER_STEP],
      [25, LING_GONGFA_HUASHEN_ENTRY_FACTOR, LING_GONGFA_HUASHEN_LAYER_STEP],
    ],
  },
  treasure: {
    fullMultiplier: BAO_GONGFA_FINAL_STATS_MULTIPLIER,
    sameRealmMultiplier: BAO_GONGFA_SAME_REALM_MULTIPLIER,
    finalStats: BAO_GONGFA_FINAL_STATS,
    segments: [
      [40, BAO_GONGFA_DACHENG_ENTRY_FACTOR, BAO_GONGFA_DACHENG_LAYER_STEP],
      [35, BAO_GONGFA_HETI_ENTRY_FACTOR, BAO_GONGFA_HETI_LAYER_STEP],
    ],
  },
  dao: {
    fullMultiplier: DAO_GONGFA_FINAL_STATS_MULTIPLIER,
    sameRealmMultiplier: DAO_GONGFA_SAME_REALM_MULTIPLIER,
    finalStats: DAO_GONGFA_FINAL_STATS,
    segments: [
      [60, DAO_GONGFA_TIANXIAN_ENTRY_FACTOR, DAO_GONGFA_TIANXIAN_LAYER_STEP],
      [55, DAO_GONGFA_DIXIAN_ENTRY_FACTOR, DAO_GONGFA_DIXIAN_LAYER_STEP],
      [50, DAO_GONGFA_RENXIAN_ENTRY_FACTOR, DAO_GONGFA_RENXIAN_LAYER_STEP],
      [45, DAO_GONGFA_DUJIE_ENTRY_FACTOR, DAO_GONGFA_DUJIE_LAYER_STEP],
    ],
  },
  immortal: {
    fullMultiplier: XIAN_GONGFA_FINAL_STATS_MULTIPLIER,
    sameRealmMultiplier: XIAN_GONGFA_SAME_REALM_MULTIPLIER,
    finalStats: XIAN_GONGFA_FINAL_STATS,
    segments: [
      [85, XIAN_GONGFA_DALUO_ENTRY_FACTOR, XIAN_GONGFA_DALUO_LAYER_STEP],
      [80, XIAN_GONGFA_TAIYI_ENTRY_FACTOR, XIAN_GONGFA_TAIYI_LAYER_STEP],
      [75, XIAN_GONGFA_JINXIAN_ENTRY_FACTOR, XIAN_GONGFA_JINXIAN_LAYER_STEP],
      [70, XIAN_GONGFA_XUANXIAN_ENTRY_FACTOR, XIAN_GONGFA_XUANXIAN_LAYER_STEP],
      [65, XIAN_GONGFA_ZHENXIAN_ENTRY_FACTOR, XIAN_GONGFA_ZHENXIAN_LAYER_STEP],
    ],
  },
};

function clampLayer(grade: Grade, layer: number): number {
  return clamp(Math.floor(layer), 0, GONGFA_REALM_CAP_BY_GRADE[grade]);
}

function gradeBeneath(grade: Grade): Grade | undefined {
  return GRADES[GRADES.indexOf(grade) - 1];
}

function getFinalStatsFactor(grade: Grade, layer: number): number {
  const clamped = clampLayer(grade, layer);
  if (clamped === 0) return 0;
  const segment = CURVES[grade].segments.find(([firstLayer]) => clamped >= firstLayer);
  if (segment) return segment[1] + (clamped - segment[0]) * segment[2];
  return CURVES[grade].sameRealmMultiplier * getFinalStatsFactor(gradeBeneath(grade)!, clamped);
}

function statsRow(table: GongfaStatsTable, { attribute, focus }: GongfaDefinition): GongfaStats {
  return table[attribute][focus === 'universal' ? 'combat' : getGongfaFocusClass(focus)];
}

/** Rounds at every grade, so that the result is 1.3 times the displayed value of the lower grade at the same layer. */
function getUnscaledStats(grade: Grade, base: GongfaStats, layer: number): GongfaStats {
  const beneath = gradeBeneath(grade);
  if (beneath && layer <= GONGFA_REALM_CAP_BY_GRADE[beneath]) {
    const lesser = getUnscaledStats(beneath, base, layer);
    return mapStats(lesser, value => roundDecimal(value * CURVES[grade].sameRealmMultiplier));
  }
  const factor = getFinalStatsFactor(grade, layer);
  return mapStats(base, value => roundDecimal(value * factor));
}

/** By layer. Every effective skill and combat stat of a member depends on them. */
const knownStats = new WeakMap<GongfaDefinition, Readonly<GongfaStats>[]>();

function getLayerStats(definition: GongfaDefinition, layer: number): Readonly<GongfaStats> {
  if (!knownStats.has(definition)) knownStats.set(definition, []);
  const byLayer = knownStats.get(definition)!;
  return (byLayer[layer] ??= getUnscaledStats(
    definition.grade,
    statsRow(FAN_GONGFA_FINAL_STATS, definition),
    layer,
  ));
}

/** What a technique gives a member whose realm index is `layer`. */
export function resolveGongfaLayerEffect(
  definition: GongfaDefinition,
  layer: number,
  scale = 1,
): GongfaLayerEffect {
  const { grade } = definition;
  const clamped = clampLayer(grade, layer);
  const applied = Math.max(0, scale);
  const stats = getLayerStats(definition, clamped);
  const fullRate = definition.focus === 'universal' ? 0 : GONGFA_SKILL_BONUS_RATE[grade];
  return {
    layer: clamped,
    progress: getFinalStatsFactor(grade, clamped) / CURVES[grade].fullMultiplier,
    fixedStats: applied === 1 ? stats : mapStats(stats, value => roundDecimal(value * applied)),
    skillBonusRate: fullRate * (clamped / GONGFA_REALM_CAP_BY_GRADE[grade]) * applied,
  };
}

export function formatGongfaStats({ hp, attack, defense, speed }: GongfaStats): string {
  return `生命+${hp}、攻击+${attack}、防御+${defense}、速度+${speed}`;
}

/** Common techniques are read by new players, so their text explains how the stats grow with the realm. */
function describeMilestones(): string {
  const milestones: readonly (readonly [string, number])[] = [
    ['炼气九层', 9],
    ['筑基初期', 10],
    ['筑基大圆满', 14],
    ['金丹初期', 15],
    ['金丹大圆满', 19],
  ];
  return milestones
    .map(([realm, layer]) => `${realm}${roundDecimal(getFinalStatsFactor('common', layer) * 100)}%`)
    .join('、');
}

/** The effect text of a technique at its last layer. */
export function formatGongfaEffect(definition: GongfaDefinition): string {
  const { grade } = definition;
  const stats = `满层属性：${formatGongfaStats(statsRow(CURVES[grade].finalStats, definition))}`;
  if (definition.focus === 'universal') {
    return `${stats}；不附带任何技艺加成。加成随境界自动生效：${describeMilestones()}。`;
  }
  const rate = roundDecimal(GONGFA_SKILL_BONUS_RATE[grade] * 100);
  const skill = GONGFA_DISPLAYED_SKILL_NAMES[definition.focus];
  const text = `${stats}；${skill}+${rate}%基础技艺（按功法层数进度缩放）。`;
  return grade === 'common' ? `${text}满层属性随境界自动生效：${describeMilestones()}。` : text;
}
