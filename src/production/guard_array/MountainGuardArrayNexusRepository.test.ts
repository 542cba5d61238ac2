/*
 * Runs the repository against freshly loaded saves and checks its refusals, payments and repairs,
 * and how a load settles slots and plates that disagree. A test sets the nexus level through
 * loadNexus, stores or starts plates with the shared helpers, then reads the result back from the
 * nexus, the plate instances, the inventory and the economy. These share one loaded save, so each
 * test starts with loadNexus. The tests of a load edit the save through reloadSave, then look at
 * the state that comes out.
 */
import { describe, expect, it } from 'vitest';
import { ArrayPlateInstanceRepository as Plates } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ARRAY_PLATE_CATALOG } from '../../catalogs/recipes/ArrayPlateCatalog';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { loadNewSave, reloadSave } from '../../testing';
import { runGuardArray, SECT_PLATES, storePlate } from '../../testing/production/guardArray';
import { MountainGuardArrayNexusRepository as Nexus } from './MountainGuardArrayNexusRepository';
import { GUARD_ARRAY_NEXUS_ID } from './MountainGuardArrayNexusSection';

const SLOT_1 = 'mountain_guard_array_slot_1';
const SLOT_2 = 'mountain_guard_array_slot_2';

const refusal = (reason: string) => ({ ok: false, reason });

/**
 * Empties the warehouse, so that a test can compare the whole inventory with an empty list once a
 * repair has used up its materials.
 */
function loadNexus(level = 1, lingShi = 1000): void {
  loadNewSave({ sectLevel: 12, lingShi, edit: save => (save.warehouse.items = {}) });
  BuildingRepository.setLevel(GUARD_ARRAY_NEXUS_ID, level);
}

describe('plates', () => {
  it('takes only stored sect plates within the grade cap, in unlocked slots', () => {
    loadNexus();
    const refined = storePlate('liangyi_array_plate');
    const teamPlate = storePlate(
      ARRAY_PLATE_CATALOG.find(plate => plate.formationClass === 'team')!.productId,
    );
    expect(Nexus.listInstallableSectArrays()).toEqual([]);
    expect(Nexus.installSelected(refined)).toEqual(refusal('护山阵枢等级不足'));
    expect(Nexus.installSelected(teamPlate)).toEqual(refusal('该阵盘当前不可安装'));
    expect(Nexus.selectSlot(SLOT_2)).toBe(false);

    // Level 2 lifts both limits that refused before: the grade cap now admits the refined plate,
    // and slot 2 is unlocked.
    BuildingRepository.setLevel(GUARD_ARRAY_NEXUS_ID, 2);
    expect(Nexus.installSelected(refined).ok).toBe(true);
    expect(Nexus.installSelected(storePlate())).toEqual(refusal('请先卸下当前阵盘'));
    Nexus.selectSlot(SLOT_2);
    expect(Nexus.installSelected(refined)).toEqual(refusal('该阵盘当前不可安装'));
  });

  it('returns a replaced plate to the warehouse as it is', () => {
    loadNexus();
    const [old, next] = [runGuardArray(SECT_PLATES.defense, 4000), storePlate()];
    // Two of these methods are passed without their class. That works because they call the class
    // by name and don't use `this`.
    for (const act of [
      () => Nexus.replaceSelected(next),
      Nexus.uninstallSelected,
      Nexus.startRepairSelected,
    ]) {
      expect(act()).toEqual(refusal('请先关闭当前大阵'));
    }
    Nexus.deactivate();
    expect(Nexus.replaceSelected(next).ok).toBe(true);
    expect(Plates.listStored()).toMatchObject([
      { instanceId: old, currentDurability: 4000, activatedOnce: true },
    ]);
    expect(Plates.get(next)).toMatchObject({ assignmentKind: 'sect', assignmentId: SLOT_1 });
  });

  // The maximum is 10,000. At 4000, 0.6 of the durability is missing, and half of that, 0.3, is
  // the share of each material to pay. Counts round up, so even the single missing point at 9999
  // costs one of each.
  it.each([
    [7000, [28, 19, 14, 14]],
    [4000, [54, 36, 27, 27]],
    [9999, [1, 1, 1, 1]],
  ])('repairs a plate of durability %i for %j, all or nothing', (durability, counts) => {
    loadNexus();
    Nexus.installSelected(storePlate(SECT_PLATES.defense, durability));
    const costs = Nexus.getRepairCosts();
    expect(costs.map(({ count }) => count)).toEqual(counts);
    for (const { itemId, count } of costs.slice(0, -1)) InventoryRepository.add(itemId, count);
    expect(Nexus.startRepairSelected()).toEqual(refusal('修复材料不足'));
    // Adding just the last material is enough, which proves that the refused attempt took none of
    // the others.
    InventoryRepository.add(costs[3].itemId, costs[3].count);
    expect(Nexus.startRepairSelected().ok).toBe(true);
    expect([InventoryRepository.list(), Nexus.getRepairCosts()]).toEqual([[], []]);
    expect(Nexus.startRepairSelected()).toEqual(refusal('阵盘耐久已满'));
  });
});

describe('the running array', () => {
  it('costs its fee once in the life of the plate, and runs in one slot at a time', () => {
    // Two first activations at 100 each leave 99, one short of a third fee. The new plate is
    // therefore refused, while the first plate, already paid for, starts again and leaves the 99
    // untouched.
    loadNexus(2, 299);
    const first = runGuardArray();
    Nexus.selectSlot(SLOT_2);
    runGuardArray();
    expect([Nexus.getState().activeSlotId, EconomyRepository.getLingShi()]).toEqual([SLOT_2, 99]);

    Nexus.selectSlot(SLOT_1);
    Nexus.replaceSelected(storePlate());
    expect(Nexus.activateSelected()).toEqual(refusal('启阵需要100灵石'));
    Nexus.replaceSelected(first);
    expect(Nexus.activateSelected().ok).toBe(true);
    expect([Nexus.getState().activeSlotId, EconomyRepository.getLingShi()]).toEqual([SLOT_1, 99]);
  });

  it('pays the months it can and then closes', () => {
    // The fee of 100 leaves 45. Two months at 20 are paid, and the 5 left can't cover the third,
    // so the array closes and no further upkeep is projected.
    loadNexus(1, 145);
    runGuardArray();
    expect(Nexus.getProjectedMonthlyUpkeep()).toBe(20);
    expect(Nexus.resolveMonth(3)).toMatchObject({ maintenancePaid: 40, closedForInsufficientLingShi: true });
    expect([EconomyRepository.getLingShi(), Nexus.getProjectedMonthlyUpkeep()]).toEqual([5, 0]);
  });

  it('weakens with its durability, but covers as many guards', () => {
    loadNexus();
    // At half durability the strengths are halved, so full strength would be 50 and 20. The guard
    // limit stays at 10.
    runGuardArray(SECT_PLATES.defense, 5000);
    expect(Nexus.getActiveEffect()).toMatchObject({
      formationDefense: 25,
      percentEffect: 10,
      maxGuardMembers: 10,
    });
  });

  it('is frozen during an attack, and still paid for', () => {
    loadNexus();
    runGuardArray();
    Nexus.setUnderAttack(true);
    const spare = storePlate();
    const results = [
      Nexus.installSelected(spare),
      Nexus.replaceSelected(spare),
      Nexus.uninstallSelected(),
      Nexus.activateSelected(),
      Nexus.deactivate(),
      Nexus.startRepairSelected(),
      Nexus.startUpgrade(),
    ];
    // Each refusal has its own ending, so just the shared beginning is matched.
    for (const result of results) expect(result).toEqual(refusal(expect.stringMatching(/^宗门受袭期间/)));
    expect(Nexus.resolveMonth().maintenancePaid).toBe(20);
  });
});

describe('a load', () => {
  it('empties and closes a slot whose plate is gone', () => {
    loadNexus();
    const id = runGuardArray();
    reloadSave(save => delete save.arrayPlateInstances.instances[id]);
    expect([Nexus.getState().activeSlotId, Nexus.getSelectedSlot().arrayPlateInstanceId]).toEqual([
      null,
      null,
    ]);
  });

  it('finishes a timed repair', () => {
    loadNexus();
    const id = runGuardArray(SECT_PLATES.defense, 10);
    // An active slot isn't kept while its saved repair has months left. The array therefore comes
    // back closed, although the same load completes the repair.
    reloadSave(save => (save.mountainGuardArrayNexus.slots[0].repairMonthsRemaining = 5));
    expect(Nexus.getState()).toMatchObject({ activeSlotId: null });
    expect([Nexus.getSelectedSlot().repairMonthsRemaining, Plates.get(id)!.currentDurability]).toEqual([
      0, 10000,
    ]);
  });

  it('adopts a plate that names an empty slot, and releases one that names a full slot', () => {
    loadNexus();
    const [named, stray, adopted] = [storePlate(), storePlate(), storePlate()];
    // Assigns the plates without touching the slots, so that the two sides disagree. Slot 1 names
    // another plate in the save, and that claim wins over the stray's. Slot 2 is empty and adopts
    // its plate, though it is still locked at level 1.
    Plates.assign(stray, 'sect', SLOT_1);
    Plates.assign(adopted, 'sect', SLOT_2);
    reloadSave(save => (save.mountainGuardArrayNexus.slots[0].arrayPlateInstanceId = named));
    expect(Nexus.getState().slots.map(slot => slot.arrayPlateInstanceId)).toEqual([
      named,
      adopted,
      null,
      null,
    ]);
    expect(Plates.listAll().map(plate => plate.assignmentId)).toEqual([SLOT_1, null, SLOT_2]);
  });

  it('drops every field of a section without slots', () => {
    loadNexus();
    reloadSave(save => Object.assign(save.mountainGuardArrayNexus, { slots: undefined, underAttack: true }));
    expect(Nexus.getState().underAttack).toBe(false);
  });
});
