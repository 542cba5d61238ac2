/*
 * Turns the state of a battle into the result that is handed on, without changing the battle. The
 * outcome is judged first, since reward and summary depend on it; the remaining health comes from
 * the sides and the casualties from the defeat history.
 */
import type { Battle, CombatDefeatEvent } from './Battle';
import type { BattleSide } from './BattleSide';
import type { TaskCombatOutcome, TaskCombatResult } from './task/TaskCombatResult';

const SUMMARY_TEXTS: Readonly<Record<TaskCombatOutcome, (days: number, defeated: number) => string>> = {
  victory: (days, defeated) => `逐人战斗告捷，历时${days}日，实际击倒敌方${defeated}人`,
  retreat: (days, defeated) => `逐人战斗失利，历时${days}日，击倒敌方${defeated}人后队伍撤退`,
  defeat: days => `逐人战斗溃败，历时${days}日，全队失去战斗能力`,
};

/**
 * A decided outcome takes precedence over the current counts, which may have changed since.
 * Retreat arises only here, when both sides still have fighters standing.
 */
function judge({ outcome, setup }: Battle): TaskCombatOutcome {
  if (outcome) return outcome;
  if (setup.enemy.alive === 0) return 'victory';
  return setup.player.alive === 0 ? 'defeat' : 'retreat';
}

/** Lists each member once; the first defeat determines the member's fate. */
function listCasualties(
  defeatHistory: readonly CombatDefeatEvent[],
): Pick<TaskCombatResult, 'injuredMembers' | 'fallenRosterIndices'> {
  const seen = new Set<number>();
  const injuredMembers: TaskCombatResult['injuredMembers'] = [];
  const fallenRosterIndices: number[] = [];
  for (const { rosterIndex, fallen, recoveryMonths } of defeatHistory) {
    // Fighters without a roster index have no member record to update. For the others a later
    // defeat is ignored, so nobody appears as both injured and fallen.
    if (rosterIndex === null || seen.has(rosterIndex)) continue;
    seen.add(rosterIndex);
    if (fallen) fallenRosterIndices.push(rosterIndex);
    else injuredMembers.push({ rosterIndex, recoveryMonths });
  }
  return { injuredMembers, fallenRosterIndices };
}

/**
 * Includes downed fighters who are still alive. Their health may be negative and is reported as 0.
 */
function listSurvivors({ combatants }: BattleSide) {
  return combatants
    .filter(({ fallen }) => !fallen)
    .map(({ id, rosterIndex, hp }) => ({ id, rosterIndex, currentHp: Math.max(0, hp) }));
}

/** Builds a result from the battle's current state. */
export function createCombatResult(battle: Battle, resolvedAtMonth: number): TaskCombatResult {
  const { day, enemyDefeatedCount, setup } = battle;
  // For an undecided battle this yields a retreat, and with it a reward multiplier of 0.
  const outcome = judge(battle);
  return {
    outcome,
    seed: setup.seed,
    resolvedAtMonth,
    teamPower: Math.floor(setup.player.power),
    enemyPower: Math.floor(setup.enemy.power),
    rewardMultiplier: outcome === 'victory' ? 1 : 0,
    consumedItems: battle.supplies.list(),
    playerRemainingHp: listSurvivors(setup.player).flatMap(({ rosterIndex, currentHp }) =>
      rosterIndex === null ? [] : [{ rosterIndex, currentHp }],
    ),
    enemyRemainingHp: listSurvivors(setup.enemy).map(({ id: combatantId, currentHp }) => ({
      combatantId,
      currentHp,
    })),
    ...listCasualties(battle.defeatHistory),
    enemyDefeatedCount,
    summary: SUMMARY_TEXTS[outcome](day, enemyDefeatedCount),
  };
}
