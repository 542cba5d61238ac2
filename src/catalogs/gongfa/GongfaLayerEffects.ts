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

type Points = readonly [hp: number, attack: number, defense: number, speed: number];

const STATS_PER_POINT = 0.0962;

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

function toStats([hp, attack, defense, speed]: Points): GongfaStats {
  return mapStats({ hp, attack, defense, speed }, points => roundDecimal(points * STATS_PER_POINT));
}

/** A common technique's bonuses at its last layer. All other grades are derived from this table. */
export const FAN_GONGFA_FINAL_STATS = Object.freeze(
  Object.fromEntries(
    Object.entries(DESIGN_POINTS).map(([attribute, [combat, support]]) => [
      attribute,
      Object.freeze({ combat: toStats(combat), support: toStats(support) }),
    ]),
  ),
) as Readonly<Record<GongfaAttribute, Readonly<Record<GongfaFocusClass, GongfaStats>>>>;

/** The fraction of the base skill that a technique adds at its last layer. */
export const GONGFA_SKILL_BONUS_RATE: Readonly<Record<Grade, number>> = Object.freeze({
  common: 0.1,
  refined: 0.25,
  spirit: 0.4,
  treasure: 0.6,
  dao: 0.85,
  immortal: 1.05,
});

type Segment = readonly [firstLayer: number, entryFactor: number, layerStep: number];

/**
 * The stats by layer, as multiples of the common table. Each grade lists the realms that no lower grade reaches, highest
 * first.
 */
const SEGMENTS: Readonly<Record<Grade, readonly Segment[]>> = {
  common: [
    [15, 0.85, 0.0375],
    [10, 0.55, 0.025],
    [1, 0.05, 0.04375],
  ],
  refined: [[20, 2.5, 0.125]],
  spirit: [
    [30, 17.5, 0.625],
    [25, 7.5, 0.375],
  ],
  treasure: [
    [40, 90, 7.5],
    [35, 40, 2],
  ],
  dao: [
    [60, 2250, 337.5],
    [55, 1000, 50],
    [50, 450, 22.5],
    [45, 200, 10],
  ],
  immortal: [
    [85, 126000, 23500],
    [80, 56000, 2800],
    [75, 25000, 1250],
    [70, 11000, 550],
    [65, 5000, 250],
  ],
};

/** In realms that the next lower grade also covers, a technique is stronger than that grade by this factor. */
const SAME_REALM_MULTIPLIER = 1.3;

function clampLayer(grade: Grade, layer: number): number {
  return clamp(Math.floor(layer), 0, GONGFA_REALM_CAP_BY_GRADE[grade]);
}

function gradeBeneath(grade: Grade): Grade | undefined {
  return GRADES[GRADES.indexOf(grade) - 1];
}

function getFinalStatsFactor(grade: Grade, layer: number): number {
  const clamped = clampLayer(grade, layer);
  if (clamped === 0) return 0;
  const segment = SEGMENTS[grade].find(([firstLayer]) => clamped >= firstLayer);
  if (segment) return segment[1] + (clamped - segment[0]) * segment[2];
  return SAME_REALM_MULTIPLIER * getFinalStatsFactor(gradeBeneath(grade)!, clamped);
}

function getCommonStats({ attribute, focus }: GongfaDefinition): GongfaStats {
  return FAN_GONGFA_FINAL_STATS[attribute][focus === 'universal' ? 'combat' : getGongfaFocusClass(focus)];
}

/** Rounds at every grade, so that the result is 1.3 times the displayed value of the lower grade at the same layer. */
function getUnscaledStats(grade: Grade, base: GongfaStats, layer: number): GongfaStats {
  const beneath = gradeBeneath(grade);
  if (beneath && layer <= GONGFA_REALM_CAP_BY_GRADE[beneath]) {
    const lesser = getUnscaledStats(beneath, base, layer);
    return mapStats(lesser, value => roundDecimal(value * SAME_REALM_MULTIPLIER));
  }
  const factor = getFinalStatsFactor(grade, layer);
  return mapStats(base, value => roundDecimal(value * factor));
}

/** By layer. Every effective skill and combat stat of a member depends on them. */
const knownStats = new WeakMap<GongfaDefinition, Readonly<GongfaStats>[]>();

function getLayerStats(definition: GongfaDefinition, layer: number): Readonly<GongfaStats> {
  if (!knownStats.has(definition)) knownStats.set(definition, []);
  const byLayer = knownStats.get(definition)!;
  return (byLayer[layer] ??= getUnscaledStats(definition.grade, getCommonStats(definition), layer));
}

/** What a technique gives a member whose realm index is `layer`. */
export function resolveGongfaLayerEffect(
  definition: GongfaDefinition,
  layer: number,
  scale = 1,
): GongfaLayerEffect {
  const { grade } = definition;
  const realmCap = GONGFA_REALM_CAP_BY_GRADE[grade];
  const clamped = clampLayer(grade, layer);
  const applied = Math.max(0, scale);
  const stats = getLayerStats(definition, clamped);
  const fullRate = definition.focus === 'universal' ? 0 : GONGFA_SKILL_BONUS_RATE[grade];
  return {
    layer: clamped,
    progress: getFinalStatsFactor(grade, clamped) / getFinalStatsFactor(grade, realmCap),
    fixedStats: applied === 1 ? stats : mapStats(stats, value => roundDecimal(value * applied)),
    skillBonusRate: fullRate * (clamped / realmCap) * applied,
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
  const stats = `满层属性：${formatGongfaStats(getLayerStats(definition, GONGFA_REALM_CAP_BY_GRADE[grade]))}`;
  if (definition.focus === 'universal') {
    return `${stats}；不附带任何技艺加成。加成随境界自动生效：${describeMilestones()}。`;
  }
  const rate = roundDecimal(GONGFA_SKILL_BONUS_RATE[grade] * 100);
  const skill = GONGFA_DISPLAYED_SKILL_NAMES[definition.focus];
  const text = `${stats}；${skill}+${rate}%基础技艺（按功法层数进度缩放）。`;
  return grade === 'common' ? `${text}满层属性随境界自动生效：${describeMilestones()}。` : text;
}
