// One batch from start to end. Its whole outcome is rolled at the start, so that a reload can't change it.

import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { InventoryRepository, type ItemAmount } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isUnoccupied } from '../../members/membership';
import { leaveSeatForOtherActivity } from '../../training/ground/seats';
import { getContinuousProductionReservation } from '../ContinuousProduction';
import { createProficiencySnapshot } from '../proficiency/createProficiencySnapshot';
import {
  awardProductionProficiency,
  type ProductionProficiencyAward,
} from '../proficiency/ProductionProficiencyRules';
import { calculateCraftMonths, canCraftGrade } from './craftingRules';
import type { Facility } from './Facility';
import type { CraftCompletion, FacilityRecipe, Job, StartCheck } from './FacilityDescription';
import { rollPercent } from './outcomeLocks';
import { isAssignableDisciple } from './staffing';
import { WORKER_STATUSES } from './stored/workerStatuses';
import {
  getSlotGrade,
  getSnapshot,
  isReady,
  isWorking,
  setContinuous,
  setWorking,
  type WorkSlot,
} from './WorkSlot';

/**
 * What one finished batch yields: the result of `craft.deliver` joined with the names and the
 * proficiency award that `finishBatch` adds.
 */
export interface FinishedBatch extends CraftCompletion {
  readonly proficiency: ProductionProficiencyAward;
}

/**
 * Asks for the full counts even if the member's talent may save some, since that roll is made only
 * in `startBatch`. A recipe without materials passes.
 */
export function hasMaterials({ materials }: FacilityRecipe): boolean {
  return materials.every(({ itemId, count }) => InventoryRepository.has(itemId, count));
}

/**
 * A craft without talents counts as 0 percent speed. A recipe of 12 months at 25 percent takes 9,
 * and the result is never below 1.
 */
export function getWorkMonths({ description }: Facility, { recipe, member }: Job): number {
  return calculateCraftMonths(recipe.months, description.craft.talents?.read(member).speedPercent ?? 0);
}

/** Gives the job, or the first of the facility's checks that fails. */
function checkStart(facility: Facility, slot: WorkSlot): ActionResult<Job> {
  const { checks, refusals } = facility.description.start;
  if (slot.status === 'upgrading') return refuse(refusals.upgrading);
  // The slot's state is tested ahead of the facility's own checks, whatever their order. Anything
  // else that isn't ready, such as a slot under construction, gets the unbuilt reason.
  if (!isReady(slot)) return refuse(isWorking(slot) ? refusals.working : refusals.unbuilt);
  const recipe = facility.getRecipe(slot);
  if (!recipe) return refuse(refusals.recipe);
  const member = facility.getWorker(slot);
  // Stays null without a fitting member instead of refusing at once, so that the facility's order
  // of checks decides which reason the player sees first.
  const job =
    member && isAssignableDisciple(facility, member) ? facility.createJob(slot, recipe, member) : null;
  const findReason = (check: StartCheck) => {
    switch (check) {
      case 'grade':
        return !canCraftGrade(getSlotGrade(slot), recipe.grade) && refusals.grade(recipe, slot);
      case 'reservation':
        return getContinuousProductionReservation(slot.discipleRosterIndex, slot);
      case 'worker':
        return !job && refusals.worker;
      case 'skill':
        // Passes over a null job, which is the business of the worker check or of the last line.
        return job && job.effectiveSkill < recipe.requirement && refusals.skill(job);
      case 'otherSlot':
        return (
          facility.slots.some(other => isWorking(other) && facility.getWorker(other) === member) &&
          refusals.otherSlot
        );
      case 'materials':
        return !hasMaterials(recipe) && refusals.materials(recipe);
    }
  };
  // The first failing check gives the message. With `deskStart`, 'worker' precedes 'grade', so a
  // desk that lacks a member and has too high a recipe reports the member.
  for (const check of checks) {
    const reason = findReason(check);
    if (reason) return refuse(reason);
  }
  // A facility may leave 'worker' out of its checks, so a null job is still refused here.
  return job ? succeed(job) : refuse(refusals.worker);
}

/**
 * Savings apply to the first material only. Counts of 3 and 2 with one unit saved become 2 and 2,
 * and the first never drops below 0.
 */
function listMaterialsToTake({ materials }: FacilityRecipe, savedUnits: number): ItemAmount[] {
  return materials.map(({ itemId, count }, index) => ({
    id: itemId,
    count: index === 0 ? Math.max(0, count - savedUnits) : count,
  }));
}

/** Takes the materials, locks the outcome and sets the member to work. The caller commits. */
export function startBatch(facility: Facility, slot: WorkSlot): ActionResult<{ completesAtMonth: number }> {
  // Nothing has changed yet at this point, so a refused check leaves the slot, the member and the
  // stock as they were.
  const checked = checkStart(facility, slot);
  if (!checked.ok) return checked;
  const job = checked.value;
  const { recipe, member, effectiveSkill } = job;
  const { craft, start } = facility.description;
  // Read once, as both the saving roll here and the double yield chance given to `craft.lock`
  // depend on it. No roll is made when the saving chance is 0.
  const talents = craft.talents?.read(member);
  const isSaving =
    talents && talents.materialSaveChancePercent > 0 && rollPercent() < talents.materialSaveChancePercent;
  // The removal comes before any write to the slot or member, so that a failure here can't leave a
  // batch running that wasn't paid for. It can fail even after the checks, for instance where
  // 'materials' isn't among them.
  if (
    !InventoryRepository.removeMany(listMaterialsToTake(recipe, isSaving ? craft.talents!.savedUnits : 0))
  ) {
    return refuse(start.refusals.materialsChanged ?? start.refusals.materials(recipe));
  }
  const workMonths = getWorkMonths(facility, job);
  const startedAtMonth = GameTimeService.totalMonths;
  const completesAtMonth = startedAtMonth + workMonths;
  // Fixes the skill, requirement and duration as they are at the start. `finishBatch` awards
  // proficiency from the slot's snapshot rather than from the member's skill at that time.
  const snapshot = createProficiencySnapshot(member, craft.skill, {
    effectiveSkill,
    requiredSkill: recipe.requirement,
    workMonths,
  });
  setWorking(slot, { startedAtMonth, completesAtMonth });
  // The fields that `craft.lock` returns become part of the slot. `craft.deliver` gets them back
  // through the slot, and `craft.noLock` resets them in `clearBatch`.
  Object.assign(slot, craft.lock(job, snapshot, talents?.doubleYieldChancePercent ?? 0));
  leaveSeatForOtherActivity(DiscipleRepository.getStableIndexOf(member));
  // Written after the seat is given up, so that the work status is the one that remains.
  member.status = WORKER_STATUSES[facility.kind];
  return succeed({ completesAtMonth });
}

/**
 * Ends the batch without touching the recipe, the member or the continuous flag, which is what
 * lets `continueWork` start the next one in the same slot.
 */
function clearBatch({ description }: Facility, slot: WorkSlot): void {
  Object.assign(
    slot,
    { status: 'idle', startedAtMonth: null, completesAtMonth: null },
    description.craft.noLock,
  );
  delete slot.proficiencySnapshot;
  delete slot.startedByPlayer;
}

/** Delivers the locked outcome, also when the member has fallen or left. The slot keeps its recipe and member. */
export function finishBatch(facility: Facility, slot: WorkSlot): FinishedBatch {
  const { craft, reports } = facility.description;
  const recipe = facility.getRecipe(slot);
  const member = facility.getWorker(slot);
  // A recipe that can't be found delivers nothing: the count is 0, the award gets no snapshot, and
  // the report uses the name for an unknown product.
  const delivery = recipe ? craft.deliver(slot, recipe, GameTimeService.totalMonths) : { count: 0 };
  const proficiency = awardProductionProficiency(
    member,
    craft.skill,
    recipe ? getSnapshot(slot) : undefined,
    delivery.count > 0,
  );
  // Has to follow the delivery and the award, because both draw on slot data that is wiped here.
  clearBatch(facility, slot);
  // Only the status that this facility gave is taken back. A member who has fallen or taken up
  // something else keeps the newer status.
  if (member?.status === WORKER_STATUSES[facility.kind]) member.status = 'cultivating';
  const productName = recipe?.productName ?? reports.unknownProduct;
  return { ...delivery, productName, discipleName: member?.name ?? null, proficiency };
}

/** The materials of a voided batch are lost. */
export function stopMemberWork(facility: Facility, rosterIndex: number): number {
  // Covers idle and upgrading slots too, so the member is released from each slot of this
  // facility. The result counts these slots, not the voided batches.
  const slots = facility.slots.filter(slot => slot.discipleRosterIndex === rosterIndex);
  for (const slot of slots) {
    // `clearBatch` sets the status to idle, so calling it on an upgrading slot would break off
    // that upgrade.
    if (isWorking(slot)) clearBatch(facility, slot);
    slot.discipleRosterIndex = null;
    setContinuous(slot, false);
  }
  if (slots.length > 0) facility.commit();
  return slots.length;
}

/** A load rebuilds members without their work status. */
export function restoreWorkerStatuses(facility: Facility): void {
  const restored: (number | null)[] = [];
  for (const slot of facility.slots) {
    const member = isWorking(slot) ? facility.getWorker(slot) : null;
    // A member with another occupation keeps it, even though the slot is still working.
    if (!member || !isUnoccupied(member)) continue;
    member.status = WORKER_STATUSES[facility.kind];
    restored.push(slot.discipleRosterIndex);
  }
  // One notice for the whole group, and none when no status was changed.
  if (restored.length > 0) DiscipleRepository.notifyRuntimeChangedForRosterIndices(restored);
}

export function restoreLoadedWork(facility: Facility): void {
  const { craft } = facility.description;
  for (const slot of facility.slots.filter(isWorking)) {
    const recipe = facility.getRecipe(slot);
    const member = facility.getWorker(slot);
    // The craft may look over a loaded batch against a job built anew from the recipe and member.
    // Without both there is no job, and the batch stays as loaded.
    if (recipe && member) craft.reviewLoadedBatch?.(slot, facility.createJob(slot, recipe, member));
  }
  restoreWorkerStatuses(facility);
}
