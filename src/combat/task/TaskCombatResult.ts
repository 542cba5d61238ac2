/*
 * Defines the result of a fight and reads it back from stored data of unknown shape. The reader
 * works in two stages: it gives up on the whole result if a required field has the wrong type,
 * then cleans the lists row by row through small helpers that answer null for an unusable row.
 * Numbers are rounded or limited on the way, so a result read back can differ from the stored one.
 */
import { isIndex, isNumber, isOneOf, omitUndefined, readFields, readList, readText } from '../../base/fields';
import { clamp, toWholeNumber } from '../../base/rounding';

/**
 * These values are also listed in readTaskCombatResult, which rejects any other; a new outcome
 * must be added in both places.
 */
export type TaskCombatOutcome = 'victory' | 'retreat' | 'defeat';

export interface ConsumedCombatItem {
  itemName: string;
  quantity: number;
}

export interface EscapeTalismanUse {
  /**
   * The same index as in escapedRosterIndices, which resolve derives from these uses.
   */
  rosterIndex: number;
  productId: string;
  itemName: string;
  kind: 'speed' | 'blink';
  /** Set only for speed talismans, as is the duration in months. */
  speedPercent?: number;
  durationMonths?: number;
}

/** The result of one fight, as commissions store it. Members are identified by their stable roster index. */
export interface TaskCombatResult {
  outcome: TaskCombatOutcome;
  seed: number;
  resolvedAtMonth: number;
  teamPower: number;
  enemyPower: number;
  /** 1 for a victory, else 0. */
  rewardMultiplier: number;
  /**
   * One entry for each item name, with the uses summed up.
   */
  consumedItems: ConsumedCombatItem[];
  injuredMembers: { rosterIndex: number; recoveryMonths: number }[];
  fallenRosterIndices: number[];
  summary: string;

  // Set only for individual combat
  playerRemainingHp?: { rosterIndex: number; currentHp: number }[];
  /**
   * Enemies are identified by a combatant id, as they have no roster index here.
   */
  enemyRemainingHp?: { combatantId: string; currentHp: number }[];
  enemyDefeatedCount?: number;

  // Set only for fights settled with one roll
  escapedRosterIndices?: number[];
  escapeTalismanUses?: EscapeTalismanUse[];
}

/**
 * Trimming turns a name of only spaces into an empty one, which the callers treat as missing.
 */
const readName = (value: unknown) => readText(value, '').trim();
/**
 * null marks an entry that isn't a valid index; the others stay in their order.
 */
const readRosterIndices = (value: unknown) => readList(value, index => (isIndex(index) ? index : null));

function readRows<Row>(value: unknown, readRow: (row: Record<string, unknown>) => Row | null): Row[] {
  return readList(value, row => readRow(readFields(row)));
}

/**
 * Keeps a missing list apart from an empty one: [] stays [], while anything that isn't an array
 * gives undefined. This way a fight settled with one roll doesn't gain empty lists of remaining
 * health.
 */
function readOptionalRows<Row>(value: unknown, readRow: (row: Record<string, unknown>) => Row | null) {
  return Array.isArray(value) ? readRows(value, readRow) : undefined;
}

function readEscapeUse(row: Record<string, unknown>): EscapeTalismanUse | null {
  const { rosterIndex, kind, speedPercent, durationMonths } = row;
  const [productId, itemName] = [row.productId, row.itemName].map(readName);
  // A use without a member, product or name is dropped alone; the rest of the result survives.
  if (!isIndex(rosterIndex) || !productId || !itemName) return null;
  if (!isOneOf(kind, ['speed', 'blink'] as const)) return null;
  const use: EscapeTalismanUse = { rosterIndex, productId, itemName, kind };
  // Speed and duration are kept only for the speed kind, so values stored with a blink talisman
  // are lost. A speed talisman with a damaged value stays, just without that field; a negative
  // percentage becomes 0.
  if (kind === 'speed' && isNumber(speedPercent)) use.speedPercent = Math.max(0, speedPercent);
  if (kind === 'speed' && isNumber(durationMonths)) use.durationMonths = toWholeNumber(durationMonths, 1);
  return use;
}

/** The stored form of a result. Undefined when a required field is missing or damaged. */
export function readTaskCombatResult(value: unknown): TaskCombatResult | undefined {
  const stored = readFields<TaskCombatResult>(value);
  const { outcome, seed, resolvedAtMonth, teamPower, enemyPower, rewardMultiplier, summary } = stored;
  // The summary may be empty, but it must be a string.
  if (!isOneOf(outcome, ['victory', 'retreat', 'defeat'] as const) || typeof summary !== 'string') return;
  if (!isNumber(seed) || !isNumber(resolvedAtMonth) || !isNumber(rewardMultiplier)) return;
  if (![teamPower, enemyPower].every(isNumber)) return;
  // Only these two lists are required, and empty ones pass. Their rows are checked later, so one
  // damaged row doesn't void the result.
  if (![stored.injuredMembers, stored.fallenRosterIndices].every(Array.isArray)) return;
  // Everything here tolerates damage: a reward multiplier of 3 becomes 1, negative health becomes
  // 0, a fractional seed is rounded down, and consumed items need a name and a positive quantity.
  return omitUndefined({
    outcome,
    seed: Math.floor(seed),
    resolvedAtMonth: Math.floor(resolvedAtMonth),
    teamPower: toWholeNumber(teamPower, 1),
    enemyPower: toWholeNumber(enemyPower, 1),
    rewardMultiplier: clamp(rewardMultiplier, 0, 1),
    consumedItems: readRows(stored.consumedItems, ({ itemName, quantity }) =>
      readName(itemName) && isNumber(quantity) && quantity > 0
        ? { itemName: readName(itemName), quantity: Math.floor(quantity) }
        : null,
    ),
    escapedRosterIndices: readRosterIndices(stored.escapedRosterIndices),
    escapeTalismanUses: readRows(stored.escapeTalismanUses, readEscapeUse),
    playerRemainingHp: readOptionalRows(stored.playerRemainingHp, ({ rosterIndex, currentHp }) =>
      isIndex(rosterIndex) && isNumber(currentHp) ? { rosterIndex, currentHp: Math.max(0, currentHp) } : null,
    ),
    enemyRemainingHp: readOptionalRows(stored.enemyRemainingHp, ({ combatantId, currentHp }) =>
      readName(combatantId) && isNumber(currentHp)
        ? { combatantId: readName(combatantId), currentHp: Math.max(0, currentHp) }
        : null,
    ),
    injuredMembers: readRows(stored.injuredMembers, ({ rosterIndex, recoveryMonths }) =>
      isIndex(rosterIndex) && isNumber(recoveryMonths)
        ? { rosterIndex, recoveryMonths: toWholeNumber(recoveryMonths, 1) }
        : null,
    ),
    fallenRosterIndices: readRosterIndices(stored.fallenRosterIndices),
    enemyDefeatedCount: isNumber(stored.enemyDefeatedCount)
      ? toWholeNumber(stored.enemyDefeatedCount)
      : undefined,
    summary,
  });
}
