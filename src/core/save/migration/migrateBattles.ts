/*
 * Shrinks the battles of active tasks in records below schema 76. Fields of a combatant that are
 * empty or false are deleted, and the battle keeps only player defeats and the latest events.
 */
import { listOf, type MigrationRun, type Stored } from './MigrationRun';

const NEWEST_EVENTS_PER_SIDE = 4;

/** Battles in progress once carried lists that nothing reads any more; they made up most of a record. */
export function migrateBattles(run: MigrationRun): void {
  if (run.version >= 76) return;
  for (const task of listOf(run.save.tasks.active)) {
    const battle = task?.individualCombatRuntime;
    if (!battle) continue;
    const combatants = [...listOf(battle.playerCombatants), ...listOf(battle.enemyCombatants)];
    for (const combatant of combatants) {
      // Records of schema 75 keep these two lists.
      if (run.version < 75) {
        delete combatant.equippedPillProductIds;
        delete combatant.equippedTalismanProductIds;
      }
      compactCombatant(combatant);
    }
    compactBattle(battle);
  }
}

function compactCombatant(combatant: Stored): void {
  if (combatant.rosterIndex === null) delete combatant.rosterIndex;
  for (const field of ['usedPillNames', 'usedTalismanNames']) {
    if (!listOf(combatant[field]).length) delete combatant[field];
  }
  for (const field of ['downed', 'fallen']) if (!combatant[field]) delete combatant[field];
}

function compactBattle(battle: Stored): void {
  const defeats = listOf(battle.defeatHistory);
  // Must run before the enemy defeats are filtered out below, or the count would be 0. A finite
  // stored count takes precedence.
  if (!Number.isFinite(battle.enemyDefeatedCount)) {
    battle.enemyDefeatedCount = defeats.filter(defeat => defeat.side === 'enemy').length;
  }
  battle.defeatHistory = defeats.filter(defeat => defeat.side === 'player');
  battle.latestEvents = keepNewestOfEachSide(listOf(battle.latestEvents));
  battle.pendingEvents = keepNewestOfEachSide(listOf(battle.pendingEvents));
}

function keepNewestOfEachSide(events: Stored[]): Stored[] {
  const room = { player: NEWEST_EVENTS_PER_SIDE, other: NEWEST_EVENTS_PER_SIDE };
  // Goes from the newest event backwards while its side has room, then restores the order. Of ten
  // player events the last four remain, however many the other side has.
  return events
    .toReversed()
    .filter(event => room[event.side === 'player' ? 'player' : 'other']-- > 0)
    .toReversed();
}
