/*
 * Fights a test battle to its end in one of two ways and returns the outcome in the same form. The
 * checked way advances tick by tick and compares the fighters before and after, so an error
 * surfaces at the tick that caused it. The interrupted way advances in random chunks and often
 * rebuilds the engine from copied data, as loading a save would. Both work on the battle they are
 * given and may change its records, so a second fight needs a battle created anew.
 */
import { mulberry32, rollBetween } from '../../base/random';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { getFupuDefinitionByProductId } from '../../catalogs/recipes/FupuCatalog';
import { IndividualCombatEngine } from '../../combat/IndividualCombatEngine';
import type { CombatantRow, IndividualCombatRuntimeState } from '../../combat/IndividualCombatRuntimeState';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import type { TestBattle } from './createTestBattle';

/** A battle that lasts longer is treated as endless. */
const LAST_DAY = 5000;

export interface FoughtBattle {
  readonly result: TaskCombatResult;
  readonly finalState: IndividualCombatRuntimeState;
}

function finish(engine: IndividualCombatEngine): FoughtBattle {
  return { result: engine.createTaskResult(), finalState: engine.exportRuntimeState(0) };
}

/**
 * Counts by display name, because the engine's list of consumed items is compared by name.
 * Talismans are looked up first, then other items; a slot that resolves to no name is left out.
 */
function countCarriedItems({ players, group }: TestBattle): Map<string, number> {
  const counts = new Map<string, number>();
  for (const member of [...players, ...group.members.map(({ disciple }) => disciple)]) {
    for (const productId of [...member.equippedPillProductIds, ...member.equippedTalismanProductIds]) {
      const name = getFupuDefinitionByProductId(productId)?.productName ?? getItemDefinition(productId)?.name;
      if (name) counts.set(name, (counts.get(name) ?? 0) + 1);
    }
  }
  return counts;
}

/**
 * Rejects NaN and both infinities in the direct fields of a row. The error names the combatant,
 * the field and its value.
 */
function checkNumbers(rows: readonly CombatantRow[]): void {
  for (const row of rows) {
    const broken = Object.entries(row).find(
      ([, value]) => typeof value === 'number' && !Number.isFinite(value),
    );
    if (broken) throw new Error(`${row.combatantId} has ${broken.join(' ')}`);
  }
}

/** Fights to the end and throws at the first broken invariant. */
export function fightCheckedBattle(battle: TestBattle): FoughtBattle {
  // Has to be counted before the fight, since the same records are counted again afterwards to
  // find what was used.
  const carried = countCarriedItems(battle);
  const engine = new IndividualCombatEngine(battle.task, battle.players, battle.group);
  const everybody = [...battle.players, ...battle.group.members.map(({ disciple }) => disciple)];
  const names = new Map(everybody.map(({ id, name }) => [id, name]));
  let state = engine.exportRuntimeState(0);
  while (!state.finished) {
    // Keeps a battle that never finishes from hanging the test. Exactly 5000 still goes on.
    if (state.elapsedSeconds > LAST_DAY) throw new Error('The battle has no end');
    const before = [...state.playerCombatants, ...state.enemyCombatants].filter(({ downed }) => downed);
    // Kept as text, so the comparison holds even if the tick or the sync changes the row objects
    // in place.
    const gone = new Map(before.map(row => [row.combatantId, JSON.stringify(row)]));
    const goneNames = new Set(before.map(({ combatantId }) => names.get(combatantId)));
    engine.tick();
    state = engine.syncRuntimeState(state, 0);
    const rows = [...state.playerCombatants, ...state.enemyCombatants];
    checkNumbers(rows);
    // A fighter who was down before the tick must have an identical row after it, in each field
    // and not only in downed. For anybody else the fallback compares the row with itself, so
    // someone who falls in this tick is checked from the next one on.
    const risen = rows.find(
      row => (gone.get(row.combatantId) ?? JSON.stringify(row)) !== JSON.stringify(row),
    );
    if (risen) throw new Error(`${risen.combatantId} was down and fought on`);
    // Events at second 0 are exempt. Only those down before the tick count, since a fighter who
    // falls during it may have acted first.
    const ghost = state.latestEvents.find(event => event.second > 0 && goneNames.has(event.actorName));
    if (ghost) throw new Error(`${ghost.actorName} was down: ${ghost.text}`);
  }
  const left = countCarriedItems(battle);
  for (const { itemName, quantity } of state.consumedItems) {
    // With 3 carried and 1 left the engine must report 2. An item that nobody carried gives 0 and
    // fails for any other quantity.
    if ((carried.get(itemName) ?? 0) - (left.get(itemName) ?? 0) !== quantity) {
      throw new Error(`${itemName} was not used ${quantity} times`);
    }
  }
  return finish(engine);
}

/** Applies the defeats as the engine's caller does: defeated enemies leave their group during the battle. */
function applyDefeats(engine: IndividualCombatEngine, battle: TestBattle): void {
  for (const { side, combatantId, fallen } of engine.drainDefeats()) {
    const member = battle.players.find(({ id }) => id === combatantId);
    // An enemy is removed from the group whether or not they fell. A player stays in the team, and
    // the status changes only when the defeat was fatal.
    if (side === 'enemy') {
      battle.group.members = battle.group.members.filter(({ disciple }) => disciple.id !== combatantId);
    } else if (fallen && member) {
      member.status = 'fallen';
    }
  }
}

/** Fights a few turns at a time, with a save and reload between many of the chunks. */
export function fightInterruptedBattle(battle: TestBattle, seed: number): FoughtBattle {
  const random = mulberry32(seed);
  // Until the first reload this is the caller's own battle, so early defeats are applied to it;
  // later ones reach only the copies.
  let current = battle;
  let engine = new IndividualCombatEngine(battle.task, battle.players, battle.group);
  let state = engine.exportRuntimeState(0);
  // The snapshot can be finished while a day is still in progress, so both must be settled before
  // the result is taken.
  while (!engine.getSnapshot().finished || engine.isDayInProgress()) {
    engine.advanceDayChunk(rollBetween(random, 1, 12));
    // Comes before the copying below, so that a rebuilt engine does not receive enemies who have
    // already left.
    applyDefeats(engine, current);
    state = engine.syncRuntimeState(state, 0);
    // About two chunks in five are followed by a reload.
    if (random() < 0.6) continue;
    current = structuredClone(current);
    // The round trip through JSON loses whatever a text save could not hold, such as undefined
    // fields, so state that relies on it shows up as a difference after the reload.
    state = JSON.parse(JSON.stringify(state));
    engine = new IndividualCombatEngine(current.task, current.players, current.group, state);
  }
  return finish(engine);
}
