// Checks that the workshops' month work takes and gives exactly what their slots and buildings account for.
import { once } from '../../../src/base/once';
import { getCurrentSave } from '../../../src/core/save/currentSave';
import type { GameSave } from '../../../src/core/save/GameSave';
import { MonthSettlement } from '../../../src/core/time/MonthSettlement';
import { listFacilities } from '../../../src/production/facilities';
import type { Facility } from '../../../src/production/facility/Facility';
import { isWorking, type WorkSlot } from '../../../src/production/facility/WorkSlot';
import type { SuccessLock } from '../../../src/production/ProductionSlot';
import { getBuildingLevelConfig } from '../../../src/sect/buildings/BuildingCatalog';
import type { Invariant, Violation } from '../Invariant';

/** The month jobs that run the five workshops. */
export const PRODUCTION_JOBS = [
  'AlchemyProductionService',
  'RefiningProductionService',
  'HerbGardenProductionService',
  'TalismanProductionService',
  'FormationProductionService',
  'PeakAutoCraftService',
];

const STONES = 'lingShi';

/** Amounts by item id, with the spirit stones under `STONES`. */
class Tally extends Map<string, number> {
  of(id: string): number {
    return this.get(id) ?? 0;
  }

  add(id: string, amount: number): void {
    this.set(id, this.of(id) + amount);
  }
}

interface Books {
  readonly save: GameSave;
  readonly stock: Tally;
  /** Copies, by facility. */
  readonly slots: readonly (readonly WorkSlot[])[];
  /** By facility: the level that the building has, or that its running upgrade will reach. */
  readonly paidLevels: readonly number[];
}

const violations: Violation[] = [];

function readBooks(save: GameSave): Books {
  const stock = new Tally([[STONES, save.economy.lingShi]]);
  for (const [id, { quantity }] of Object.entries(save.warehouse.items)) stock.add(id, quantity);
  for (const { instances } of [save.equipmentInstances, save.arrayPlateInstances]) {
    for (const id in instances) stock.add(instances[id].templateId, 1);
  }
  const facilities = listFacilities();
  return {
    save,
    stock,
    slots: facilities.map(({ slots }) => slots.map(slot => ({ ...slot }))),
    paidLevels: facilities.map(({ level, roomUpgrade }) => roomUpgrade?.targetLevel ?? level),
  };
}

/** Read from the stored fields, without the game's own rules. */
function countLockedOutput(slot: WorkSlot): number {
  if ('lockedYield' in slot) return slot.lockedYield!.total;
  const lock = slot as Partial<SuccessLock<unknown>>;
  if ((lock.successRoll ?? 0) >= (lock.successChancePercent ?? 100)) return 0;
  return (lock.doubleYieldRoll ?? 100) < lock.doubleYieldChancePercent! ? 2 : 1;
}

/** Enters what one slot's change accounts for. `spared` gets the most that a saving talent may have left in stock. */
function enterSlot(
  facility: Facility,
  before: WorkSlot,
  after: WorkSlot,
  expected: Tally,
  spared: Tally,
): void {
  const { construction, craft } = facility.description;
  if (after.status === 'building' && before.status !== 'building')
    expected.add(STONES, -construction.buildPrice.lingShi);
  if (after.status === 'upgrading' && before.status !== 'upgrading') {
    expected.add(STONES, -construction.getUpgradePrice(after.level + 1).lingShi);
  }
  if (before.startedAtMonth === after.startedAtMonth) return;
  if (isWorking(before)) expected.add(facility.getRecipe(before)!.productId, countLockedOutput(before));
  if (!isWorking(after)) return;
  const { materials } = facility.getRecipe(after)!;
  for (const { itemId, count } of materials) expected.add(itemId, -count);
  if (craft.talents?.read(facility.getWorker(after)!).materialSaveChancePercent) {
    spared.add(materials[0].itemId, Math.min(materials[0].count, craft.talents.savedUnits));
  }
}

function compareBooks(cause: string, before: Books, after: Books): void {
  const [expected, spared] = [new Tally(), new Tally()];
  for (const [index, facility] of listFacilities().entries()) {
    after.slots[index].forEach((slot, position) => {
      enterSlot(facility, before.slots[index][position], slot, expected, spared);
    });
    const { buildingId } = facility.description;
    const [paidBefore, paidAfter] = [before.paidLevels[index], after.paidLevels[index]];
    if (paidAfter < paidBefore) {
      violations.push({
        problem: `${cause} lost a paid upgrade of ${buildingId}`,
        record: { paidBefore, paidAfter },
      });
    }
    for (let level = paidBefore + 1; level <= paidAfter; level++) {
      expected.add(STONES, -getBuildingLevelConfig(buildingId, level)!.upgradeLingShiCost!);
    }
  }
  for (const id of new Set([...before.stock.keys(), ...after.stock.keys(), ...expected.keys()])) {
    const change = after.stock.of(id) - before.stock.of(id);
    const surplus = change - expected.of(id);
    if (surplus >= 0 && surplus <= spared.of(id)) continue;
    violations.push({ problem: `${cause} changed ${id} by ${change}`, record: { expected, spared } });
  }
}

/** Runs a player's action on the workshops and checks its books. */
export function audited<Result>(cause: string, act: () => Result): Result {
  const before = readBooks(getCurrentSave()!);
  const result = act();
  compareBooks(cause, before, readBooks(before.save));
  return result;
}

/** From the first check on, each production job of a month is audited. */
const watchMonthWork = once(() => {
  let before: Books | null = null;
  MonthSettlement.jobStarted.add(label => {
    const save = getCurrentSave();
    before = save && PRODUCTION_JOBS.includes(label) ? readBooks(save) : null;
  });
  MonthSettlement.jobTimed.add(({ label }) => {
    if (before) compareBooks(label, before, readBooks(before.save));
  });
});

export const PRODUCTION_BOOKS: Invariant = {
  name: "the workshops' books",
  check() {
    watchMonthWork();
    return violations.splice(0);
  },
};
