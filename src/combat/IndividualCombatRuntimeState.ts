import { isObject, readList } from '../base/fields';
import type { CombatSide } from '../members/stats/TeamFormationService';
import type { Battle, CombatDefeatEvent } from './Battle';
import type { Combatant } from './Combatant';
import type { CombatDay } from './CombatDay';
import type { CombatVisibleEvent } from './CombatLog';
import type { ConsumedCombatItem, TaskCombatOutcome } from './task/TaskCombatResult';

const VERSION = 1;

/** One fighter as saved. Default values are omitted, because long battles are written often. */
export interface CombatantRow {
  combatantId: string;
  rosterIndex?: number;
  hp: number;
  maxHp: number;
  attack: number;
  defense: number;
  attackSpeed: number;
  gauge: number;
  normalAttackCharges: number;
  /** Missing in older saves. Without it, growth during a battle would change the ranks and pairings after a load. */
  displayPower?: number;
  usedPillNames?: string[];
  usedTalismanNames?: string[];
  downed?: boolean;
  fallen?: boolean;
  /** Read from older saves; never written. */
  equippedPillProductIds?: (string | null)[];
  equippedTalismanProductIds?: (string | null)[];
}

/** The resume point of an unfinished day. */
export interface CombatDayProgress {
  /** 0 to 3 */
  pass: number;
  /** The fighters yet to act in this pass, as row indices. Enemies are encoded as -1, -2 and so on. */
  readyCombatantSlots: number[];
  events: CombatVisibleEvent[];
}

/** The saved state of a running battle, kept in the record that owns the battle. */
export interface IndividualCombatRuntimeState {
  version: number;
  /** The owner's own count of days at the last write. */
  lastProcessedDaySerial: number;
  elapsedSeconds: number;
  initialPlayerCount: number;
  initialEnemyCount: number;
  playerCombatants: CombatantRow[];
  enemyCombatants: CombatantRow[];
  consumedItems: ConsumedCombatItem[];
  enemyDefeatedCount: number;
  /** Covers the player's side only. */
  defeatHistory: CombatDefeatEvent[];
  latestEvents: CombatVisibleEvent[];
  pendingEvents: CombatVisibleEvent[];
  dayProgress?: CombatDayProgress;
  finished: boolean;
  outcome?: TaskCombatOutcome;
  /** Set in older saves, where battles could time out. Such battles now continue. */
  endedByTimeout?: boolean;
}

export function isRestorable(
  state: IndividualCombatRuntimeState | null | undefined,
): state is IndividualCombatRuntimeState {
  return (
    state?.version === VERSION &&
    [state.playerCombatants, state.enemyCombatants].every(rows => Array.isArray(rows) && rows.every(isObject))
  );
}

/** A stored list without its damaged items. */
const readRecords = <Item>(list: readonly Item[] | undefined): Item[] =>
  readList(list, item => (isObject(item) ? (item as Item) : null));

/** Reuses the existing array, and removes the field if it would be empty. */
function writeNames(row: CombatantRow, key: 'usedPillNames' | 'usedTalismanNames', names: string[] = []) {
  if (names.length === 0) {
    delete row[key];
    return;
  }
  const list = (row[key] ??= []);
  list.splice(0, list.length, ...names);
}

function writeFlag(row: CombatantRow, key: 'downed' | 'fallen', value: boolean): void {
  if (value) row[key] = true;
  else delete row[key];
}

export function updateCombatantRow(row: CombatantRow, combatant: Combatant): void {
  row.combatantId = combatant.id;
  if (combatant.rosterIndex === null) delete row.rosterIndex;
  else row.rosterIndex = combatant.rosterIndex;
  row.hp = combatant.hp;
  row.maxHp = combatant.maxHp;
  row.attack = combatant.attack;
  row.defense = combatant.defense;
  row.attackSpeed = combatant.attackSpeed;
  row.gauge = combatant.gauge;
  row.normalAttackCharges = combatant.normalAttackCharges;
  row.displayPower = combatant.displayPower;
  writeNames(row, 'usedPillNames', combatant.usedPillNames);
  writeNames(row, 'usedTalismanNames', combatant.usedTalismanNames);
  delete row.equippedPillProductIds;
  delete row.equippedTalismanProductIds;
  writeFlag(row, 'downed', combatant.downed);
  writeFlag(row, 'fallen', combatant.fallen);
}

function createCombatantRow(combatant: Combatant): CombatantRow {
  const row = {} as CombatantRow;
  updateCombatantRow(row, combatant);
  return row;
}

/** Writes everything but the rows. */
export function updateProgress(
  state: IndividualCombatRuntimeState,
  battle: Battle,
  day: CombatDay,
  daySerial: number,
): void {
  const { player, enemy } = battle.setup;
  const { latestEvents, pendingEvents, dayEvents } = battle.log.save();
  state.lastProcessedDaySerial = daySerial;
  state.elapsedSeconds = battle.day;
  state.initialPlayerCount = player.initialCount;
  state.initialEnemyCount = enemy.initialCount;
  state.consumedItems = battle.supplies.list();
  state.enemyDefeatedCount = battle.enemyDefeatedCount;
  state.defeatHistory = battle.defeatHistory.map(defeat => ({ ...defeat }));
  state.latestEvents = latestEvents;
  state.pendingEvents = pendingEvents;
  if (day.inProgress) {
    const readyCombatantSlots = day
      .getWaiting()
      .map(({ side, sourceIndex }) => (side === 'player' ? sourceIndex : -sourceIndex - 1));
    state.dayProgress = { pass: day.actionPass, readyCombatantSlots, events: dayEvents };
  } else {
    delete state.dayProgress;
  }
  state.finished = battle.finished;
  if (battle.outcome) state.outcome = battle.outcome;
  else delete state.outcome;
  delete state.endedByTimeout;
}

export function createRuntimeState(
  battle: Battle,
  day: CombatDay,
  daySerial: number,
): IndividualCombatRuntimeState {
  const { player, enemy } = battle.setup;
  const state = {
    version: VERSION,
    playerCombatants: player.combatants.map(createCombatantRow),
    enemyCombatants: enemy.combatants.map(createCombatantRow),
  } as IndividualCombatRuntimeState;
  updateProgress(state, battle, day, daySerial);
  return state;
}

/** Returns the saved number, at least `lowest`, or `fresh` if there is none. */
function readNumber(saved: number | undefined, lowest: number, fresh: number): number {
  return Number.isFinite(saved) ? Math.max(lowest, saved!) : fresh;
}

/** Returns the saved number as an integer, or `fresh` if there is none. */
export function readCount(saved: number | undefined, fresh = 0): number {
  return Math.floor(readNumber(saved, 0, fresh));
}

const readNames = (names: string[] | undefined) =>
  Array.isArray(names) && names.length > 0 ? [...names] : undefined;

/** Older saves kept the slots of a fighter here instead of in the member's own entry. */
function restoreSlots({ disciple }: Combatant, row: CombatantRow): void {
  if (!disciple) return;
  for (const key of ['equippedPillProductIds', 'equippedTalismanProductIds'] as const) {
    const slots = row[key];
    if (Array.isArray(slots)) disciple[key] = [...slots];
  }
}

function restoreCombatant(combatant: Combatant, row: CombatantRow): void {
  combatant.maxHp = readNumber(row.maxHp, 1, combatant.maxHp);
  combatant.hp = Math.min(combatant.maxHp, Number.isFinite(row.hp) ? row.hp : combatant.hp);
  combatant.attack = readNumber(row.attack, 1, combatant.attack);
  combatant.defense = readNumber(row.defense, 0, combatant.defense);
  combatant.attackSpeed = readNumber(row.attackSpeed, 1, combatant.attackSpeed);
  combatant.gauge = readNumber(row.gauge, 0, combatant.gauge);
  combatant.normalAttackCharges = readCount(row.normalAttackCharges, combatant.normalAttackCharges);
  combatant.displayPower = readNumber(row.displayPower, 1, combatant.displayPower);
  combatant.usedPillNames = readNames(row.usedPillNames);
  combatant.usedTalismanNames = readNames(row.usedTalismanNames);
  combatant.downed = Boolean(row.downed);
  combatant.fallen = Boolean(row.fallen);
  restoreSlots(combatant, row);
}

/** Creates a placeholder that holds the rank of a defeated fighter who left the group during the battle. */
function createDeparted(row: CombatantRow, side: CombatSide): Combatant {
  const nothing = {
    maxHp: 1,
    hp: 0,
    attack: 1,
    defense: 0,
    attackSpeed: 1,
    gauge: 0,
    normalAttackCharges: 0,
  };
  const combatant: Combatant = {
    id: row.combatantId,
    name: '',
    side,
    sourceIndex: 0,
    rosterIndex: row.rosterIndex ?? null,
    disciple: null,
    ...nothing,
    shentong: null,
    shentongMultiplier: 1,
    displayPower: 1,
    battleRank: 0,
    pairedTarget: null,
    downed: true,
    fallen: false,
  };
  restoreCombatant(combatant, row);
  return combatant;
}

export interface RestoredSide {
  readonly combatants: Combatant[];
  /** The fighter for each row, or undefined if that fighter no longer exists. */
  readonly ofRows: readonly (Combatant | undefined)[];
}

/**
 * Restores newly created fighters from their rows. Sect members are matched by roster index, since their ids change;
 * all others by id.
 */
export function restoreSide(
  fresh: readonly Combatant[],
  rows: readonly CombatantRow[],
  side: CombatSide,
): RestoredSide {
  const byRosterIndex = new Map(
    rows.flatMap(row => (row.rosterIndex == null ? [] : [[row.rosterIndex, row]])),
  );
  const byId = new Map(rows.map(row => [row.combatantId, row]));
  const combatantByRow = new Map<CombatantRow, Combatant>();
  for (const combatant of fresh) {
    const { id, rosterIndex } = combatant;
    const row = (rosterIndex === null ? undefined : byRosterIndex.get(rosterIndex)) ?? byId.get(id);
    if (!row) continue;
    restoreCombatant(combatant, row);
    combatantByRow.set(row, combatant);
  }
  const combatants = [...fresh];
  for (const [place, row] of rows.entries()) {
    if (combatantByRow.has(row) || !row.downed || row.displayPower === undefined) continue;
    const departed = createDeparted(row, side);
    combatantByRow.set(row, departed);
    combatants.splice(place, 0, departed);
  }
  for (const [place, combatant] of combatants.entries()) combatant.sourceIndex = place;
  return { combatants, ofRows: rows.map(row => combatantByRow.get(row)) };
}

/** Restores everything except the fighters, who are already part of the battle. */
export function restoreProgress(
  saved: IndividualCombatRuntimeState,
  battle: Battle,
  day: CombatDay,
  players: RestoredSide,
  enemies: RestoredSide,
): void {
  const { dayProgress } = saved;
  const defeatsOf = (wanted: CombatSide) =>
    readRecords(saved.defeatHistory).filter(({ side }) => side === wanted);
  battle.day = readCount(saved.elapsedSeconds);
  battle.supplies.restore(readRecords(saved.consumedItems));
  battle.enemyDefeatedCount = readCount(saved.enemyDefeatedCount, defeatsOf('enemy').length);
  battle.defeatHistory = defeatsOf('player').map(defeat => ({ ...defeat }));
  battle.finished = Boolean(saved.finished) && !saved.endedByTimeout;
  battle.outcome = battle.finished ? saved.outcome : undefined;
  battle.log.restore({
    latestEvents: readRecords(saved.latestEvents),
    pendingEvents: readRecords(saved.pendingEvents),
    dayEvents: readRecords(dayProgress?.events),
  });
  if (battle.finished || !dayProgress || !Number.isFinite(dayProgress.pass)) return;
  if (!Array.isArray(dayProgress.readyCombatantSlots)) return;
  const waiting = dayProgress.readyCombatantSlots
    .map(slot => (slot >= 0 ? players.ofRows[slot] : enemies.ofRows[-slot - 1]))
    .filter(combatant => combatant !== undefined);
  day.resume(readCount(dayProgress.pass), waiting);
}
