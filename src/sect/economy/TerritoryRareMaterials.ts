import { GRADE_NAMES } from '../../base/Grade';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { RecordRepository } from '../../core/log/RecordRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listTerritoryCellIds, type WorldState } from '../../world/WorldState';
import { getRareMaterialGradeForDanger, rollRareMaterial } from './RareMaterialRules';
import { readTerritoryYield } from './TerritoryIncome';
import type {
  RareMaterialBatch,
  RareSourceGrades,
  TerritoryRareMaterialState,
} from './TerritoryRareMaterialState';

const JOB_LABEL = 'TerritoryRareMaterialBatch';
/** A step is one hash, so a job takes far less than a millisecond. */
const STEPS_PER_JOB = 64;

function ensureState(world: WorldState, month: number): TerritoryRareMaterialState {
  world.territoryRareMaterials ??= { queuedThroughMonth: month, pending: [] };
  return world.territoryRareMaterials;
}

function findSources(cells: WorldMapCellData, cellIds: readonly string[]): RareSourceGrades {
  const sources: RareSourceGrades = {};
  for (const id of cellIds) {
    const cell = cells.getCellById(id);
    if (!cell || cell.isWater) continue;
    const grade = getRareMaterialGradeForDanger(cells.getDetailedResourcePreview(cell).danger);
    if (grade) sources[id] = grade;
  }
  return sources;
}

/** Rolls the cell and month at the batch's cursor, and moves the cursor on. */
function rollNext(batch: RareMaterialBatch, seed: number): void {
  const cellIndex = batch.nextCellIndex ?? 0;
  const cellId = batch.cellIds[cellIndex];
  const grade = batch.sourceGrades?.[cellId];
  const month = batch.nextMonth ?? batch.startMonth;
  const itemId = grade && month < batch.endMonth && rollRareMaterial(seed, cellId, month, grade);
  if (itemId) batch.awards = { ...batch.awards, [itemId]: (batch.awards?.[itemId] ?? 0) + 1 };
  const isCellDone = !grade || month + 1 >= batch.endMonth;
  batch.nextCellIndex = isCellDone ? cellIndex + 1 : cellIndex;
  batch.nextMonth = isCellDone ? batch.startMonth : month + 1;
}

function grantAwards(awards: Readonly<Record<string, number>>): void {
  const items = Object.entries(awards).map(([id, count]) => ({ id, count }));
  InventoryRepository.addMany(items);
  for (const { id, count } of items) {
    const item = getItemDefinition(id);
    const [place, gradeName] =
      item?.grade === 'immortal' ? ['禁区', GRADE_NAMES.immortal] : ['凶地', GRADE_NAMES.dao];
    const name = item?.name ?? id;
    RecordRepository.addRecent('economy', 'territory_rare_material_received', [
      place,
      gradeName,
      name,
      count,
    ]);
    ToastCenter.show(`${place}收获：${gradeName}${name}×${count}，已入库`, true, {
      routine: 'rareMaterial',
    });
  }
}

/** Does one step. False when nothing is left, or the next batch waits for the cell data. */
function step(state: TerritoryRareMaterialState, seed: number): boolean {
  const batchIndex = state.nextBatchIndex ?? 0;
  const batch = state.pending[batchIndex];
  if (!batch) {
    state.pending = [];
    delete state.nextBatchIndex;
    return false;
  }
  if (!batch.sourceGrades) return false;
  if ((batch.nextCellIndex ?? 0) < batch.cellIds.length) {
    rollNext(batch, seed);
    return true;
  }
  // The batch is closed before its awards are granted, so that a failure can't grant them twice.
  const { awards } = batch;
  delete batch.awards;
  state.nextBatchIndex = batchIndex + 1;
  if (awards) grantAwards(awards);
  return true;
}

function runJob(): void {
  const save = getCurrentSave();
  const state = save?.world.territoryRareMaterials;
  if (!state) return;
  try {
    for (let steps = 0; steps < STEPS_PER_JOB; steps++) {
      if (!step(state, save.setup.seed)) return;
    }
  } catch (error) {
    console.error('[ResourceProductionService] 稀有材料结算暂缓，保留游标与待发奖励，下次月结重试', error);
    return;
  }
  GameTimeService.continueMonthSimulation(runJob, JOB_LABEL, true);
}

/**
 * The rare finds in the territory's most dangerous cells. Months are queued in batches and rolled in small jobs of the
 * month settlement. All progress is kept in the record, so a reload neither repeats nor skips a roll.
 */
export class TerritoryRareMaterials {
  /** Queues the months from `startMonth` up to, but not including, `endMonth`. */
  static queueMonths(world: WorldState, startMonth: number, endMonth: number): void {
    const state = ensureState(world, startMonth);
    const from = Math.max(startMonth, state.queuedThroughMonth);
    if (from >= endMonth) return;
    state.queuedThroughMonth = endMonth;
    const territory = readTerritoryYield(world);
    const sourceGrades = territory.rareSources;
    const cellIds = sourceGrades ? Object.keys(sourceGrades) : [...territory.cellIds];
    if (cellIds.length === 0) return;
    state.pending.push({ startMonth: from, endMonth, cellIds, ...(sourceGrades && { sourceGrades }) });
  }

  static isWaitingForCells(world: WorldState): boolean {
    return world.territoryRareMaterials?.pending.some(batch => !batch.sourceGrades) ?? false;
  }

  /** Stores which cells yield rare materials, for the territory and for the batches that wait to know. */
  static storeSources(cells: WorldMapCellData, world: WorldState): void {
    const state = ensureState(world, GameTimeService.totalMonths);
    state.sourceGrades = findSources(cells, listTerritoryCellIds(world));
    for (const batch of state.pending) batch.sourceGrades ??= findSources(cells, batch.cellIds);
  }

  /** Safe to call while a job is queued already: the second one finds nothing to do. */
  static startWork(world: WorldState): void {
    if (world.territoryRareMaterials?.pending.some(batch => batch.sourceGrades)) {
      GameTimeService.enqueueSimulationInitialization(runJob, JOB_LABEL);
    }
  }
}
