/*
 * Turns unchecked data from a save into usable building records and registers the two world fields
 * that hold them. `readTerritoryBuildings` passes each entry to `readBuilding`, which builds the
 * common part and lets `readBranch` add the rest for a branch sect. An entry without a cell or a
 * known type is dropped, while other missing values are filled from the building definitions or
 * the given month. `readStationedMembers` also serves live changes to a branch, so saved and newly
 * set lists follow the same rules.
 */
import { compareIds } from '../../base/collation';
import {
  isNumber,
  isNumberFrom,
  isOneOf,
  omitUndefined,
  readFields,
  readList,
  readNumber,
  readText,
  readWhole,
  type Unchecked,
} from '../../base/fields';
import { clamp, toWholeNumber } from '../../base/rounding';
import { readSequence, type WorldFields } from '../../world/WorldFields';
import type { BranchRelocation, BranchSectRecord, TerritoryBuildingRecord } from './TerritoryBuildingRecord';
import {
  BRANCH_AUTONOMOUS_INTERVAL_MONTHS,
  BRANCH_SECT_DEFINITION,
  getTerritoryBuildingDefinition,
  MAX_AURA,
} from './WorldTerritoryBuildingCatalog';

/**
 * Declaration merging adds these fields to the world state, so they are typed there without that
 * module having to know about buildings.
 */
declare module '../../world/WorldState' {
  interface WorldState {
    territoryBuildings: Record<string, TerritoryBuildingRecord>;
    territoryBuildingSequence: number;
  }
}

const TYPES = ['spirit_vein_mine', 'branch_sect'] as const;

/** The valid roster indices of a list, unique and ascending. */
export function readStationedMembers(value: unknown): number[] {
  // The sort needs its own comparison, because the default one compares numbers as text and would
  // put 10 before 9.
  return [...new Set(readList(value, index => readWhole(index, null)))].sort((a, b) => a - b);
}

/**
 * A move is kept whole or dropped whole; without one the branch simply stays where it is.
 */
function readRelocation(value: unknown, ownCellId: string): BranchRelocation | undefined {
  const stored = readFields<BranchRelocation>(value);
  const { startedAtMonth, completesAtMonth } = stored;
  // A missing target falls back to the branch's own cell, so the next test rejects both a missing
  // target and a move to the same place.
  const targetCellId = readText(stored.targetCellId, ownCellId);
  if (targetCellId === ownCellId || !isNumberFrom(0, startedAtMonth)) return undefined;
  // The end must lie after the start: a move from month 10 to month 10 is dropped.
  if (!isNumber(completesAtMonth) || completesAtMonth <= startedAtMonth) return undefined;
  return {
    targetCellId,
    targetName: readText(stored.targetName, targetCellId),
    targetAura: clamp(readNumber(stored.targetAura, 0), 0, MAX_AURA),
    startedAtMonth,
    completesAtMonth,
  };
}

function readBranch(
  stored: Unchecked<BranchSectRecord>,
  building: TerritoryBuildingRecord,
  month: number,
): BranchSectRecord {
  // The later of the planned end of construction and the given month. If construction ended in
  // month 30 and the given month is 50, a branch without a stored decision month waits one
  // interval from 50 and isn't overdue at once.
  const readyMonth = Math.max(building.startedAtMonth + BRANCH_SECT_DEFINITION.constructionMonths, month);
  // A stored decision month wins whatever `from` is. The exploration month below uses this as its
  // fallback too, but counts from the given month, so it can come earlier than the decision while
  // the branch is still being built.
  const decisionMonthOr = (from: number) =>
    readNumber(stored.nextAutonomousDecisionAtMonth, from + BRANCH_AUTONOMOUS_INTERVAL_MONTHS);
  return omitUndefined({
    ...building,
    branchName: readText(stored.branchName, '').trim() || BRANCH_SECT_DEFINITION.name,
    branchAutonomyEnabled: stored.branchAutonomyEnabled === true,
    branchDefenseEnabled: stored.branchDefenseEnabled === true,
    branchExplorationEnabled: stored.branchExplorationEnabled === true,
    branchConquestEnabled: stored.branchConquestEnabled === true,
    stationedMemberRosterIndices: readStationedMembers(stored.stationedMemberRosterIndices),
    nextAutonomousDecisionAtMonth: toWholeNumber(decisionMonthOr(readyMonth)),
    activeAutonomousTaskId: readText(stored.activeAutonomousTaskId, undefined),
    relocation: readRelocation(stored.relocation, building.cellId),
    nextAutonomousExplorationAtMonth: toWholeNumber(
      readNumber(stored.nextAutonomousExplorationAtMonth, decisionMonthOr(month)),
    ),
  });
}

function readBuilding(value: unknown, key: string, month: number): TerritoryBuildingRecord | null {
  const stored = readFields<TerritoryBuildingRecord>(value);
  const { type } = stored;
  const cellId = readText(stored.cellId, null);
  if (!cellId || !isOneOf(type, TYPES)) return null;
  const { minimumAura, constructionMonths } = getTerritoryBuildingDefinition(type);
  const startedAtMonth = toWholeNumber(stored.startedAtMonth);
  // If the save has no completion month, it is derived from the start and the construction time of
  // the type.
  const completesAtMonth = readNumber(stored.completesAtMonth, startedAtMonth + constructionMonths);
  const building = {
    id: readText(stored.id, key),
    cellId,
    type,
    aura: clamp(toWholeNumber(stored.aura), minimumAura, MAX_AURA),
    startedAtMonth,
    completesAtMonth: toWholeNumber(completesAtMonth, startedAtMonth),
  };
  return type === 'branch_sect' ? readBranch(stored, building, month) : building;
}

/** Repairs the stored buildings. Of two with the same cell or id, the one whose key sorts first is kept. */
export function readTerritoryBuildings(
  value: unknown,
  month: number,
): Record<string, TerritoryBuildingRecord> {
  const stored = readFields(value);
  const kept = new Map<string, TerritoryBuildingRecord>();
  const [ids, cellIds] = [new Set<string>(), new Set<string>()];
  // Sorting first makes the choice between duplicates independent of the order in which the save
  // lists them.
  for (const key of Object.keys(stored).sort(compareIds)) {
    const building = readBuilding(stored[key], key, month);
    // A dropped building reserves neither its id nor its cell. If a and b share a cell, b goes,
    // and a later c that bears b's id on another cell is still kept.
    if (!building || ids.has(building.id) || cellIds.has(building.cellId)) continue;
    ids.add(building.id);
    cellIds.add(building.cellId);
    // Filed under the stored key, not the id, because the pass below looks buildings up by that
    // key to restore the saved order.
    kept.set(key, building);
  }
  const inStoredOrder = Object.keys(stored).flatMap(key => kept.get(key) ?? []);
  // The result is keyed by building id, which can differ from the key in the save.
  return Object.fromEntries(inStoredOrder.map(building => [building.id, building]));
}

export const territoryBuildingFields = {
  territoryBuildings: {
    start: {},
    read: (stored, { month }) => readTerritoryBuildings(stored, month),
  },
  territoryBuildingSequence: { start: 1, read: readSequence },
} satisfies Partial<WorldFields>;
