import { createInitialWorldBeastTideState } from '../../../events/beast_tides/WorldBeastTideState';
import { normalizeWorldBeastSpeciesInSave } from '../../../world/controllers/WorldLocalControllerRules';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { WORLD_RESOURCE_GENERATION_VERSION, WORLD_RESOURCE_SEED } from '../../../world/WorldSection';
import {
  isMap,
  listOf,
  type MigrationRun,
  removeChanged,
  repairWhole,
  type Stored,
  setChanged,
} from './MigrationRun';

const FORCE_RUNTIME_STATUSES: readonly unknown[] = ['pending_settlement', 'vassal', 'defeated'];
const INCOME_FIELDS = [
  'territoryMonthlyResourceIncome',
  'territoryMonthlyResourceIncomeVersion',
  'territoryMonthlyResourceSignature',
];

export function migrateWorldEvents(run: MigrationRun): void {
  const { world } = run.save;
  migrateBeastTide(run, world);
  repairForceSettlement(run, world);
  if (normalizeWorldBeastSpeciesInSave(run.save)) run.changed = true;

  world.resourceSeed = WORLD_RESOURCE_SEED;
  if (!(world.resourceGenerationVersion >= WORLD_RESOURCE_GENERATION_VERSION)) {
    world.resourceGenerationVersion = WORLD_RESOURCE_GENERATION_VERSION;
  }
  repairTerritoryIncome(run, world);
}

function migrateBeastTide(run: MigrationRun, world: Stored): void {
  if (!isMap(world.beastTide)) {
    setChanged(run, world, 'beastTide', createInitialWorldBeastTideState());
    return;
  }
  const tide: Stored = world.beastTide;
  if (run.version < 90) {
    tide.scheduleRuleVersion = 3;
    tide.nextSmallEventAtMonth = 0;
    tide.nextLargeEventAtMonth = 0;
    tide.waitingForTerritory = false;
    delete tide.nextEventAtMonth;
  }
  repairWhole(run, tide, 'nextSmallEventAtMonth', 0, 0);
  repairWhole(run, tide, 'nextLargeEventAtMonth', 0, 0);
  repairWhole(run, tide, 'sequence', 1, 1);
  tide.waitingForTerritory = Boolean(tide.waitingForTerritory);

  if (!Array.isArray(tide.activeEvent?.groups)) {
    tide.activeEvent = null;
    return;
  }
  for (const group of tide.activeEvent.groups) {
    // Rewards used to be granted with the defeat itself.
    if (group.rewardGranted === undefined) {
      setChanged(run, group, 'rewardGranted', group.status === 'defeated');
    } else {
      group.rewardGranted = group.rewardGranted === true;
    }
  }
}

function isUsableSettlement(settlement: Stored): boolean {
  const { forceId, headquartersCellId, conquestTaskId, capturedAtMonth } = settlement ?? {};
  return (
    getForceDefinition(forceId) !== null &&
    typeof headquartersCellId === 'string' &&
    typeof conquestTaskId === 'string' &&
    Number.isFinite(capturedAtMonth)
  );
}

/** Drops damaged settlements. The queue moves up, since only a decision on the pending one would open the next. */
function repairPendingSettlements(run: MigrationRun, world: Stored): void {
  const { pendingForceSettlement: pending, queuedForceSettlements: queue } = world;
  const [next, ...others] = [pending, ...listOf(queue)].filter(isUsableSettlement);
  if (next === pending && others.length === (queue ?? []).length) return;
  delete world.pendingForceSettlement;
  delete world.queuedForceSettlements;
  if (next) world.pendingForceSettlement = next;
  if (others.length > 0) world.queuedForceSettlements = others;
  run.changed = true;
}

/** At most one defeated force awaits the player's decision, and its runtime entry must agree. */
function repairForceSettlement(run: MigrationRun, world: Stored): void {
  repairPendingSettlements(run, world);
  const settlement = world.pendingForceSettlement;
  const runtimeById = world.forceRuntimeById;
  for (const [forceId, runtime] of Object.entries<Stored>(runtimeById)) {
    const isUsable =
      FORCE_RUNTIME_STATUSES.includes(runtime?.status) &&
      typeof runtime.headquartersCellId === 'string' &&
      (runtime.status !== 'pending_settlement' || forceId === settlement?.forceId);
    if (!isUsable) removeChanged(run, runtimeById, forceId);
  }
  if (settlement && runtimeById[settlement.forceId]?.status !== 'pending_settlement') {
    const { forceId, headquartersCellId } = settlement;
    setChanged(run, runtimeById, forceId, { status: 'pending_settlement', headquartersCellId });
  }
}

/** The monthly income caches the territory's yield, so an invalid one is dropped and recomputed. */
function repairTerritoryIncome(run: MigrationRun, world: Stored): void {
  const income = world.territoryMonthlyResourceIncome;
  if (income === undefined) return;
  const isCurrent =
    isMap(income) &&
    !Array.isArray(income) &&
    world.territoryMonthlyResourceIncomeVersion === world.resourceGenerationVersion &&
    typeof world.territoryMonthlyResourceSignature === 'string';
  if (!isCurrent) {
    for (const field of INCOME_FIELDS) removeChanged(run, world, field);
    return;
  }
  for (const [itemId, stored] of Object.entries(income)) {
    const amount = Number(stored);
    if (!Number.isFinite(amount) || amount < 1) removeChanged(run, income, itemId);
    else if (stored !== Math.floor(amount)) setChanged(run, income, itemId, Math.floor(amount));
  }
}
