/*
 * Adds deployment presets to the large sect and writes the result as a sample save. Each preset
 * goes through a `PresetDraft`, which receives a name, a shared plate and its members before it is
 * saved. The saved presets are then read back from the platform, and the first two get their
 * special states. The plates must be in stock before the drafts, and the sect must have its
 * members before either.
 */
import { ArrayPlateInstanceRepository } from '../../../src/catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../../src/catalogs/items/InventoryRepository';
import { ARRAY_PLATE_CATALOG } from '../../../src/catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { bootHeadless } from '../../../src/testing/headless';
import type { DeploymentPresetView } from '../../../src/training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../../../src/training/deployment/DianjiangPlatformRepository';
import { PresetDraft } from '../../../src/training/deployment/PresetDraft';
import {
  listSharedSupplyProducts,
  SUPPLY_KINDS,
  saveSupplyRule,
} from '../../../src/training/deployment/supplyPlans';
import { startLargeSect, writeSample } from './largeSect';

const TEAMS: Readonly<Record<string, number>> = {
  青云先锋: 8,
  护山卫: 5,
  十万大山斩妖除魔别队: 14,
  探幽: 1,
  丹峰药卫: 3,
  巡边: 2,
  后备: 4,
};

/** Fills the warehouse with team plates and returns the id of one. */
function storeTeamPlates(): string {
  // The index counts team plates alone, so this keeps the 1st, 6th, 11th and so on. The id
  // returned below is that of the 11th, which the catalog must therefore contain.
  const plates = ARRAY_PLATE_CATALOG.filter(plate => plate.formationClass === 'team').filter(
    (_, index) => index % 5 === 0,
  );
  for (const { productId } of plates) ArrayPlateInstanceRepository.create(productId);
  return plates[2].productId;
}

/** The leader gets a product in stock, one that is missing and a slot that stays empty. */
function planSupplies(preset: DeploymentPresetView): void {
  const [leader] = Platform.getMembers(preset);
  for (const kind of SUPPLY_KINDS) {
    const [stocked, missing] = listSharedSupplyProducts(kind, [leader]);
    InventoryRepository.add(stocked.id, 12);
    // The position in this list is the slot number: 0 holds the stocked product and allows a
    // substitute, 1 the missing one, and 2 is saved as empty.
    for (const [slot, productId] of [stocked.id, missing.id, null].entries()) {
      saveSupplyRule(preset.id, leader.id, kind, slot, { productId, allowSubstitute: slot === 0 });
    }
  }
}

/** Starts the large sect with seven presets: the first has supply plans, the second duties and an injured member. */
async function startPresetSect(): Promise<void> {
  await startLargeSect();
  const plateId = storeTeamPlates();
  for (const [name, size] of Object.entries(TEAMS)) {
    const draft = Object.assign(new PresetDraft(null), { name, plateId });
    // `slice` copies the chosen candidates first, so toggling members cannot disturb the loop.
    for (const { id } of draft.candidates.slice(0, size)) draft.toggleMember(id);
    draft.save();
  }
  // Relies on the presets being listed in the order of `TEAMS`, with 8 and 5 members for these
  // two.
  const [vanguard, guards] = Platform.listPresets();
  planSupplies(vanguard);
  Platform.setAutonomy(guards.id, { ...guards.autonomy, enabled: true, defend: true });
  const injuredUntilMonth = GameTimeService.totalMonths + 9;
  // Changes the member's record in place. Index 1 spares the leader at index 0, and the injury
  // ends nine months from now.
  Object.assign(Platform.getMembers(guards)[1], { status: 'injured', injuredUntilMonth });
}

bootHeadless();
await startPresetSect();
writeSample();
