import { clamp } from '../../base/rounding';

export type TaskCombatRiskLevel =
  'overwhelming' | 'advantage' | 'favorable' | 'even' | 'dangerous' | 'certain_defeat';

export type EscapeTalismanKind = 'speed' | 'blink';

export interface TaskCombatCasualtyChances {
  readonly injuryChance: number;
  readonly deathChance: number;
}

/** The minimum power ratio for each level, safest first. */
const RISK_LEVELS: readonly (readonly [TaskCombatRiskLevel, number])[] = [
  ['overwhelming', 1.2],
  ['advantage', 1],
  ['favorable', 0.9],
  ['even', 0.75],
  ['dangerous', 0.5],
];

/** Coerces any input to a number of at least 0. */
function toAmount(value: number): number {
  return Number.isFinite(value) ? Math.max(0, value) : 0;
}

function toEnemyPower(power: number): number {
  return Number.isFinite(power) ? Math.max(1, power) : 1;
}

function getPowerRatio(teamPower: number, enemyPower: number): number {
  return toAmount(teamPower) / toEnemyPower(enemyPower);
}

/** How far the team falls short of the enemy, 0 to 1. */
export function getTaskCombatPowerGap(teamPower: number, enemyPower: number): number {
  return clamp(1 - getPowerRatio(teamPower, enemyPower), 0, 1);
}

/** Certain for the stronger side, none below half of the enemy's power. */
export function calculateTaskCombatVictoryChance(teamPower: number, enemyPower: number): number {
  const ratio = getPowerRatio(teamPower, enemyPower);
  if (ratio >= 1) return 1;
  return ratio < 0.5 ? 0 : 0.05 + ((ratio - 0.5) / 0.5) * 0.85;
}

/** The chances apply to each team member separately. */
export function calculateTaskCombatCasualtyChances(
  victory: boolean,
  teamPower: number,
  enemyPower: number,
): TaskCombatCasualtyChances {
  const gap = getTaskCombatPowerGap(teamPower, enemyPower);
  if (!victory) return { injuryChance: 0.32 + 0.48 * gap, deathChance: 0.08 + 0.2 * gap };
  const lead = getPowerRatio(teamPower, enemyPower) - 1;
  if (lead < 0) return { injuryChance: 0.02 + 0.46 * gap, deathChance: 0.001 + 0.043 * gap };
  return {
    injuryChance: Math.max(0.002, 0.02 - 0.075 * lead),
    deathChance: Math.max(0.0001, 0.001 - 0.004 * lead),
  };
}

export function getTaskCombatRiskLevel(teamPower: number, enemyPower: number): TaskCombatRiskLevel {
  const ratio = getPowerRatio(teamPower, enemyPower);
  return RISK_LEVELS.find(([, least]) => ratio >= least)?.[0] ?? 'certain_defeat';
}

/** Against an enemy twice as strong, a speed talisman is not enough to escape. */
export function getTaskEscapeTalismanKind(teamPower: number, enemyPower: number): EscapeTalismanKind {
  return toEnemyPower(enemyPower) >= 2 * toEnemyPower(teamPower) ? 'blink' : 'speed';
}

/** The first slot that holds the kind, or -1. */
export function findTaskEscapeTalismanSlot(
  slots: readonly (EscapeTalismanKind | null)[],
  kind: EscapeTalismanKind,
): number {
  return slots.indexOf(kind);
}

/** The slot whose talisman saves its bearer from this fight, or -1. */
export function resolveTaskEscapeTalismanSlot(
  victory: boolean,
  teamPower: number,
  enemyPower: number,
  slots: readonly (EscapeTalismanKind | null)[],
): number {
  if (victory) return -1;
  return findTaskEscapeTalismanSlot(slots, getTaskEscapeTalismanKind(teamPower, enemyPower));
}

const meanOf = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** The return time of a team that travels at its mean speed, with some members boosted for the first months. */
export function calculateTaskAcceleratedReturnMonths(
  returnMonths: number,
  speeds: readonly number[],
  speedPercents: readonly number[],
  boostMonths: number,
): number {
  const months = Math.ceil(toAmount(returnMonths));
  if (months === 0 || speeds.length === 0 || speeds.length !== speedPercents.length) return months;
  const base = meanOf(speeds.map(toAmount));
  const boosted = meanOf(speeds.map((speed, i) => toAmount(speed) * (1 + toAmount(speedPercents[i]) / 100)));
  if (base === 0 || boosted <= base) return months;
  const factor = boosted / base;
  const duration = Math.max(1, Math.floor(toAmount(boostMonths)));
  const covered = duration * factor;
  return Math.max(1, Math.ceil(months <= covered ? months / factor : duration + months - covered));
}
