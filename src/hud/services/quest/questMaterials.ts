import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import type { ScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { listFacilities } from '../../../production/facilities';
import { hasMaterials } from '../../../production/facility/batches';
import type { Facility } from '../../../production/facility/Facility';
import { isWorking } from '../../../production/facility/WorkSlot';
import { type LegacyActivity, openingMainQuestSection } from '../OpeningMainQuestSection';
import { getAidRewardScripture, getAidRoute, isAidProductStored } from './aidRequest';
import { ACTIVITY_BY_FACILITY, getLegacyActivity, grantMaterials, prepareLegacyAttempt } from './legacy';

/** Replacements can be sold, so they come no more often than this. */
const REPLACEMENT_MONTHS = 12;

const AID_ACTIVITIES = {
  dan: 'alchemy',
  qi: 'refining',
  fu: 'talisman',
  zhen: 'formation',
  wu: null,
} as const;

/** The work that the step waits for, if any. A product that is used up before its delivery has to be made again. */
export function getAwaitedActivity(): LegacyActivity | null {
  const { step } = openingMainQuestSection.state;
  if (step === 'renew_legacy') return getLegacyActivity();
  const needsProduct =
    (step === 'fulfill_aid_request' || step === 'deliver_aid_request') && !isAidProductStored();
  return needsProduct ? AID_ACTIVITIES[getAidRoute()] : null;
}

export function getAwaitedFacility(): Facility | null {
  const activity = getAwaitedActivity();
  return listFacilities().find(({ kind }) => ACTIVITY_BY_FACILITY[kind] === activity) ?? null;
}

function getWantedRecipe(): ScriptureDefinition | null {
  return openingMainQuestSection.state.step === 'renew_legacy' ? null : getAidRewardScripture();
}

function isOutOfMaterials(): boolean {
  const facility = getAwaitedFacility();
  if (!facility || facility.slots.some(isWorking)) return false;
  const wanted = getWantedRecipe();
  return !facility
    .listRecipes()
    .filter(({ id, grade }) => (wanted ? id === wanted.id : grade === 'common'))
    .some(hasMaterials);
}

function isReplacementDue(): boolean {
  return GameTimeService.totalMonths >= (openingMainQuestSection.state.nextMaterialsAtMonth ?? 0);
}

/** Whether the step lacks materials that can't be replaced yet. */
export function isAwaitingMaterials(): boolean {
  return !isReplacementDue() && isOutOfMaterials();
}

/**
 * Gives what one more attempt lacks when the materials were spent in vain. A young sect has no other source for most
 * of them while routine commissions are locked.
 */
export function replenishMaterials(): void {
  if (!isReplacementDue() || !isOutOfMaterials()) return;
  openingMainQuestSection.state.nextMaterialsAtMonth = GameTimeService.totalMonths + REPLACEMENT_MONTHS;
  const wanted = getWantedRecipe();
  const missing = (wanted?.materials ?? prepareLegacyAttempt())
    .map(({ itemId, count }) => ({ itemId, count: count - InventoryRepository.getQuantity(itemId) }))
    .filter(({ count }) => count > 0);
  grantMaterials(missing);
  ToastCenter.show(wanted ? '村里又凑了一份材料，送上山来' : '老屋里又翻出一份材料');
}
