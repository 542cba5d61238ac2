/*
 * Works out which cell is the sect's seat and makes the dependent fields agree with it. A missing
 * seat is taken from the founding cell, its map point follows if the two cells match, and the seat
 * is added to the territory. A move in progress is checked last and either tidied or removed.
 */
import { clamp, toWholeNumber } from '../../../base/rounding';
import { isMap, type MigrationRun, removeChanged, type Stored, setChanged } from './MigrationRun';

const RELOCATION_NUMBERS = ['targetAura', 'startedAtMonth', 'completesAtMonth', 'costLingShi'];

function trimmed(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

function isPoint(value: unknown): value is { x: number; y: number } {
  return isMap(value) && Number.isFinite(value.x) && Number.isFinite(value.y);
}

/** Older records store only where the sect was founded; its headquarters may have moved since. */
export function migrateHeadquarters(run: MigrationRun): void {
  const { world } = run.save;
  world.revealedCellIds ??= [];
  world.scoutedCellIds ??= [];
  if (!Array.isArray(world.playerTerritoryCellIds)) world.playerTerritoryCellIds = [];

  const startCellId = trimmed(world.playerStartCellId);
  let seatCellId = trimmed(world.playerHeadquartersCellId);
  if (!seatCellId && startCellId) {
    seatCellId = startCellId;
    setChanged(run, world, 'playerHeadquartersCellId', startCellId);
  }
  const startPoint = world.playerStartMapPoint;
  // The founding point fits only a seat that is still on the founding cell. For one that has
  // moved, the point stays unset rather than naming the wrong place.
  if (!isPoint(world.playerHeadquartersMapPoint) && seatCellId === startCellId && isPoint(startPoint)) {
    setChanged(run, world, 'playerHeadquartersMapPoint', { x: startPoint.x, y: startPoint.y });
  }
  if (seatCellId && !world.playerTerritoryCellIds.includes(seatCellId)) {
    world.playerTerritoryCellIds.push(seatCellId);
    run.changed = true;
  }
  repairRelocation(run, world);
}

function repairRelocation(run: MigrationRun, world: Stored): void {
  const move = world.headquartersRelocation;
  if (move == null) return;
  const fromCellId = trimmed(move.fromCellId);
  const targetCellId = trimmed(move.targetCellId);
  // Cells, point and numbers have no default, so one bad value ends the move. Names are left out
  // because they have one.
  const isUsable =
    fromCellId &&
    targetCellId &&
    isPoint(move.targetMapPoint) &&
    RELOCATION_NUMBERS.every(field => Number.isFinite(move[field]));
  if (!isUsable) {
    removeChanged(run, world, 'headquartersRelocation');
    return;
  }
  const startedAtMonth = toWholeNumber(move.startedAtMonth);
  // Built anew from the listed fields, so others are dropped. An aura of 0.4 rounds to 0 and is
  // raised to 1; 130 becomes 100.
  world.headquartersRelocation = {
    fromCellId,
    fromName: trimmed(move.fromName) || '旧驻地',
    targetCellId,
    targetName: trimmed(move.targetName) || '新驻地',
    targetMapPoint: { x: move.targetMapPoint.x, y: move.targetMapPoint.y },
    targetAura: clamp(Math.round(move.targetAura), 1, 100),
    startedAtMonth,
    completesAtMonth: toWholeNumber(move.completesAtMonth, startedAtMonth),
    costLingShi: toWholeNumber(move.costLingShi),
  };
}
