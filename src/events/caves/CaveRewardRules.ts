/*
 * Works out a cave's grade, its rewards, the chance of a contest and the sect's payment. Most
 * rolls hash a text key made of ids and months, so the same inputs give the same result after a
 * reload and no random state has to be saved. Grades are compared by their position in GRADES, and
 * both reward picks go through rollPool, which first settles the grade. The payment depends on how
 * the team's power compares with that of its rivals.
 */
import { GRADES, type Grade } from '../../base/Grade';
import { fnv1a32, pickByKey } from '../../base/random';
import { clamp } from '../../base/rounding';
import { GONGFA_FOCUS_BY_PURSUIT } from '../../catalogs/gongfa/GongfaRules';
import type { FupuDefinition } from '../../catalogs/recipes/FupuCatalog';
import { listScriptureCatalog, type ScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { getSectTaskPlayerGradeWeights } from '../../tasks/sectTaskRules';
import type { CaveIncident } from './CaveIncident';

/**
 * `lingShi` is the payment at a multiplier of 1, and `bonusPercent` the chance of a bonus
 * scripture before score and talisman are added.
 */
const SETTLEMENTS: Readonly<Record<Grade, { readonly lingShi: number; readonly bonusPercent: number }>> = {
  common: { lingShi: 300, bonusPercent: 25 },
  refined: { lingShi: 1_500, bonusPercent: 28 },
  spirit: { lingShi: 6_000, bonusPercent: 31 },
  treasure: { lingShi: 30_000, bonusPercent: 34 },
  dao: { lingShi: 180_000, bonusPercent: 37 },
  immortal: { lingShi: 3_000_000, bonusPercent: 40 },
};
const MAX_BONUS_PERCENT = 80;
/** By how many grades the main reward lies below the cave. */
const CONTEST_CHANCES = [0.85, 0.3, 0.05, 0.01];
/** A reward lies one grade lower for each of these limits that a roll from 0 to 99 reaches. */
const MAIN_REWARD_STEPS = [60, 90];
/**
 * Of the 100 rolls, 10 keep the cave's grade, 35 lie one grade lower, 35 two and 20 three. The
 * main reward splits them 60, 30 and 10.
 */
const BONUS_REWARD_STEPS = [10, 45, 80];
const FALLBACK_REWARD = { id: 'gongfa_wuxing_yinqi_jue', name: '五行引气诀', grade: 'common' } as const;

export interface CaveStanding {
  /** From 1. */
  readonly rank: number;
  /**
   * Counts the sect itself, so it is 1 when there are no rivals.
   */
  readonly partyCount: number;
  readonly multiplier: number;
  readonly lingShi: number;
}

const rankOf = (grade: Grade) => GRADES.indexOf(grade);

export function resolveCaveGrade(cellId: string, month: number, sectLevel: number): Grade {
  const weights = getSectTaskPlayerGradeWeights(sectLevel);
  // The month is rounded down, so the moment within a month doesn't change the grade. With weights
  // of 70 and 30 for the first two grades, a roll of 75 leaves 5 after the first and -25 after the
  // second, which picks the second.
  let rest = fnv1a32(`${cellId}:${Math.floor(month)}:${sectLevel}:cave-grade`) % 100;
  for (const grade of GRADES) {
    rest -= weights[grade];
    if (rest < 0) return grade;
  }
  // Reached only when the weights add up to no more than the roll.
  return 'common';
}

/** Every recipe, and the cultivation techniques that suit the sect's founding pursuit. */
export function listRewardScriptures(pursuit: string | undefined): ScriptureDefinition[] {
  // Recruitment, or no pursuit, gives no focus and lets every technique through, while a pursuit
  // that the table doesn't know counts as combat.
  const focus = pursuit && pursuit !== 'recruitment' ? (GONGFA_FOCUS_BY_PURSUIT[pursuit] ?? 'combat') : null;
  return listScriptureCatalog().filter(({ kind, gongfaFocus }) =>
    kind === 'gongfa' ? !focus || gongfaFocus === 'universal' || gongfaFocus === focus : kind !== 'shentong',
  );
}

/** The scriptures of the rolled grade, or else all up to the cave's. */
function rollPool(
  scriptures: readonly ScriptureDefinition[],
  caveGrade: Grade,
  key: string,
  steps: readonly number[],
): ScriptureDefinition[] {
  const roll = fnv1a32(key) % 100;
  // With the main steps and a cave at index 2, a roll of 95 reaches both limits and gives index 0.
  // The floor at 0 keeps caves of the lowest grades from asking for a grade that doesn't exist.
  const target = Math.max(0, rankOf(caveGrade) - steps.filter(limit => roll >= limit).length);
  const exact = scriptures.filter(({ grade }) => rankOf(grade) === target);
  return exact.length > 0 ? exact : scriptures.filter(({ grade }) => rankOf(grade) <= rankOf(caveGrade));
}

export function pickReward(
  scriptures: readonly ScriptureDefinition[],
  cellId: string,
  grade: Grade,
  month: number,
): Pick<ScriptureDefinition, 'id' | 'name' | 'grade'> {
  // The grade roll uses this key with a suffix, so that the grade and the pick within it come from
  // different hashes.
  const key = `${cellId}:${Math.floor(month)}:${grade}:cave-reward`;
  return pickByKey(key, rollPool(scriptures, grade, `${key}-grade`, MAIN_REWARD_STEPS)) ?? FALLBACK_REWARD;
}

/** Prefers a scripture that the library doesn't have. */
export function pickBonusReward(
  scriptures: readonly ScriptureDefinition[],
  cave: CaveIncident,
  isOwned: (scriptureId: string) => boolean,
): ScriptureDefinition | undefined {
  // The main reward is taken out before the grade is rolled, so the bonus can't repeat it, even as
  // a fallback.
  const others = scriptures.filter(({ id }) => id !== cave.rewardScriptureId);
  const pool = rollPool(others, cave.grade, `${cave.id}:exploration-bonus-grade`, BONUS_REWARD_STEPS);
  // Ownership is weighed only within the rolled pool: if the library has all of it, a duplicate is
  // given and no other grade is tried.
  const missing = pool.filter(({ id }) => !isOwned(id));
  return pickByKey(`${cave.id}:exploration-bonus-reward`, missing.length > 0 ? missing : pool);
}

export function shouldTriggerRewardConflict(cave: CaveIncident): boolean {
  // A reward above the cave's grade counts as a gap of 0, and a gap of more than three grades uses
  // the last chance. At a gap of 1, remainders from 0 to 2999 lead to a contest.
  const gap = clamp(rankOf(cave.grade) - rankOf(cave.rewardGrade), 0, CONTEST_CHANCES.length - 1);
  return (fnv1a32(`${cave.id}:${cave.rewardScriptureId}:contest`) % 10000) / 10000 < CONTEST_CHANCES[gap];
}

/** The sect's share grows with the number of parties that it outranks; an equal party counts half. */
export function resolveStanding(
  grade: Grade,
  teamPower: number,
  rivalPowers: readonly number[],
): CaveStanding {
  // Fractions of power are ignored, so 100 and 100.9 are equal.
  const leads = rivalPowers.map(power => Math.floor(teamPower) - Math.floor(power));
  const stronger = leads.filter(lead => lead < 0).length;
  const weaker = leads.filter(lead => lead > 0).length;
  const equal = leads.length - stronger - weaker;
  // The formula runs from 0.7 with every rival stronger to 1.5 with every rival weaker. One weaker
  // and one equal rival give 0.7 + 0.8 * 0.75 = 1.3. The case of 1 covers both no rivals, where
  // the division would fail, and only equal ones, where the formula would give 1.1.
  const multiplier = equal === leads.length ? 1 : 0.7 + 0.8 * ((weaker + 0.5 * equal) / leads.length);
  const lingShi = Math.max(1, Math.round(SETTLEMENTS[grade].lingShi * multiplier));
  // Equal parties share the better rank, since only stronger ones push the sect down.
  return { rank: stronger + 1, partyCount: leads.length + 1, multiplier, lingShi };
}

/** In percentage points. */
export function getTalismanBonus({ grade, effect }: FupuDefinition, caveGrade: Grade): number {
  if (effect.kind !== 'explore') return 0;
  const lead = rankOf(grade) - rankOf(caveGrade);
  // A talisman one grade above the cave with 5 points of its own gives 15 + 5 = 20.
  return (lead > 0 ? 15 : lead === 0 ? 10 : 3) + effect.hiddenLocationChancePoints;
}

export function getBonusChancePercent(grade: Grade, explorationScore: number, talismanBonus: number): number {
  // Every 5 points of score add one percentage point. A score of 87 in a refined cave with a
  // talisman bonus of 10 gives 28 + 17 + 10 = 55.
  const percent = SETTLEMENTS[grade].bonusPercent + Math.floor(0.2 * explorationScore) + talismanBonus;
  return clamp(percent, 0, MAX_BONUS_PERCENT);
}

export function isBonusFound(caveId: string, taskId: string, chancePercent: number): boolean {
  // The roll runs from 0 to 99.99 in steps of 0.01, so a chance of 0 never succeeds. The task is
  // part of the key, so another expedition to the same cave rolls anew.
  return (fnv1a32(`${caveId}:${taskId}:exploration-bonus`) % 10000) / 100 < chancePercent;
}
