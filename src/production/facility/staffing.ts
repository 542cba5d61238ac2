// Choosing a slot's recipe and member.

import { compareNames } from '../../base/collation';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { type DiscipleIdentity, REGULAR_DISCIPLE_IDENTITIES } from '../../members/DiscipleTypes';
import { isUnoccupied } from '../../members/membership';
import { findWorkingFacility, releaseIdleContinuousProduction } from '../ContinuousProduction';
import { canCraftGrade } from './craftingRules';
import type { Facility } from './Facility';
import type { FacilityRecipe } from './FacilityDescription';
import { WORKER_STATUSES } from './stored/workerStatuses';
import { getRecipeId, getSlotGrade, isBetweenBatches, isReady, setRecipeId, type WorkSlot } from './WorkSlot';

/** The picker's order. Supreme elders never work in a facility. */
const WORKING_IDENTITIES: readonly DiscipleIdentity[] = [
  'sect_master',
  'peak_master',
  'elder',
  ...REGULAR_DISCIPLE_IDENTITIES,
];

/** Whether the member's office and peak allow work in this facility at all. */
export function belongsTo({ description: { staff } }: Facility, { peak, identity }: DiscipleRecord): boolean {
  return (peak === staff.peak || identity === 'sect_master') && WORKING_IDENTITIES.includes(identity);
}

/** Whether the member may work in this facility now, whichever slot holds the member. */
export function isAssignableDisciple(facility: Facility, member: DiscipleRecord): boolean {
  if (!belongsTo(facility, member)) return false;
  const { kind } = facility;
  const rosterIndex = DiscipleRepository.getStableIndexOf(member);
  return (
    !member.currentTask &&
    (isUnoccupied(member) || member.status === 'training' || member.status === WORKER_STATUSES[kind]) &&
    (findWorkingFacility(rosterIndex) ?? kind) === kind &&
    // Living at a branch sect doesn't show in the status.
    !WorldTerritoryBuildingService.getBranchForMemberRosterIndex(rosterIndex)
  );
}

/** A continuous slot without a running batch gives its member up to the player's choice; any other keeps its member. */
function canTakeSlot(facility: Facility, slot: WorkSlot, member: DiscipleRecord): boolean {
  if (!isAssignableDisciple(facility, member)) return false;
  const rosterIndex = DiscipleRepository.getStableIndexOf(member);
  return !facility.slots.some(
    other => other !== slot && other.discipleRosterIndex === rosterIndex && !isBetweenBatches(other),
  );
}

export function listAssignableMembers(facility: Facility, slot: WorkSlot): DiscipleRecord[] {
  const { staff, craft } = facility.description;
  return DiscipleRepository.listLiving()
    .filter(member => canTakeSlot(facility, slot, member))
    .map(member => ({
      member,
      values: [
        -WORKING_IDENTITIES.indexOf(member.identity),
        ...(staff.getSortValues?.(member) ?? [member.skills[craft.skill]]),
      ],
    }))
    .sort(
      (a, b) =>
        a.values.reduce((order, value, index) => order || b.values[index] - value, 0) ||
        compareNames(a.member.name, b.member.name),
    )
    .map(({ member }) => member);
}

function isPairRefused(
  facility: Facility,
  slot: WorkSlot,
  recipe: FacilityRecipe | null,
  member: DiscipleRecord | null,
): boolean {
  return (
    facility.description.staff.checksSkillOnChoice === true &&
    facility.forecast(slot, recipe, member)?.qualified === false
  );
}

function canTakeRecipe(facility: Facility, slot: WorkSlot, recipeId: string): boolean {
  const { staff, craft } = facility.description;
  const recipe = craft.findRecipe(recipeId);
  if (!recipe || !craft.owns(recipe)) return false;
  if (staff.checksGradeOnChoice && !canCraftGrade(getSlotGrade(slot), recipe.grade)) return false;
  return !isPairRefused(facility, slot, recipe, facility.getWorker(slot));
}

export function chooseRecipe(facility: Facility, slot: WorkSlot, recipeId: string | null): boolean {
  if (!isReady(slot) || (recipeId !== null && !canTakeRecipe(facility, slot, recipeId))) return false;
  if (facility.description.staff.ignoresRepeatedChoice && recipeId === getRecipeId(slot)) return true;
  setRecipeId(slot, recipeId);
  delete slot.continuousWaitReason;
  facility.commit();
  return true;
}

export function chooseWorker(facility: Facility, slot: WorkSlot, memberId: string | null): boolean {
  if (!isReady(slot)) return false;
  if (memberId !== null) {
    const member = DiscipleRepository.getById(memberId);
    if (!member || !canTakeSlot(facility, slot, member)) return false;
    if (isPairRefused(facility, slot, facility.getRecipe(slot), member)) return false;
  }
  const rosterIndex = memberId === null ? null : DiscipleRepository.getRosterIndex(memberId);
  if (facility.description.staff.ignoresRepeatedChoice && rosterIndex === slot.discipleRosterIndex)
    return true;
  slot.discipleRosterIndex = rosterIndex;
  delete slot.continuousWaitReason;
  releaseIdleContinuousProduction(rosterIndex, slot);
  facility.commit();
  return true;
}
