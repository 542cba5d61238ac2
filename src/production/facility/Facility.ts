import type { ActionResult } from '../../base/ActionResult';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import type { BuildingUpgrade } from '../../sect/buildings/BuildingSection';
import { createProficiencySnapshot } from '../proficiency/createProficiencySnapshot';
import {
  getProductionProficiencyView,
  type ProductionProficiencyViewData,
} from '../proficiency/proficiencyView';
import { getWorkMonths, restoreLoadedWork, startBatch, stopMemberWork } from './batches';
import {
  getRoomUpgrade,
  type SlotUpgradeObstacle,
  startRoomUpgrade,
  startSlotConstruction,
  startSlotUpgrade,
} from './construction';
import { enableContinuousForWorkingSlots, switchContinuousWork } from './continuousWork';
import type { FacilityDescription, FacilityRecipe, Job, Outlook } from './FacilityDescription';
import { chooseRecipe, chooseWorker, listAssignableMembers } from './staffing';
import { FACILITY_STORES, type FacilityStore, type ProductionFacilityKind } from './stored/facilityStores';
import { getRecipeId, getSlotGrade, getSnapshot, isWorking, type WorkSlot } from './WorkSlot';

/** What a batch would be like if it started now. */
export interface Forecast extends Outlook {
  readonly qualified: boolean;
  readonly effectiveSkill: number;
  readonly requiredSkill: number;
  readonly workMonths: number;
}

/**
 * A building with fifteen slots in which members work from recipes. `getFacility` gives the five of them. An action
 * without a slot id acts on the selected slot.
 */
export class Facility {
  private readonly store: FacilityStore;
  /** The slots and building level that were last brought in line with each other. */
  private synced: { slots: readonly WorkSlot[]; level: number } | null = null;

  constructor(
    readonly kind: ProductionFacilityKind,
    readonly description: FacilityDescription,
  ) {
    this.store = FACILITY_STORES[kind];
  }

  // State

  /** The building's level, which is also that of its ground fire or aura and the highest level of its slots. */
  get level(): number {
    return BuildingRepository.getLevel(this.description.buildingId);
  }

  /** The live records. The first read after a load puts the members of running batches back to work. */
  get slots(): readonly WorkSlot[] {
    const { slots } = this.store;
    const { level, synced } = this;
    if (synced?.slots !== slots || synced.level !== level) {
      this.synced = { slots, level };
      this.unlockSlots(slots, level);
      if (synced?.slots !== slots) restoreLoadedWork(this);
    }
    return slots;
  }

  get selectedSlot(): WorkSlot {
    return this.findSlot(this.store.selectedSlotId) ?? this.slots[0];
  }

  /** The running upgrade of the building. */
  get roomUpgrade(): BuildingUpgrade | null {
    return getRoomUpgrade(this);
  }

  findSlot(slotId: string): WorkSlot | null {
    return this.slots.find(({ id }) => id === slotId) ?? null;
  }

  getRecipe(slot: WorkSlot): FacilityRecipe | null {
    return this.description.craft.findRecipe(getRecipeId(slot));
  }

  getWorker(slot: WorkSlot): DiscipleRecord | null {
    return DiscipleRepository.getByRosterIndex(slot.discipleRosterIndex);
  }

  /** The recipes that the sect owns, in catalog order; for the garden, the seeds in the warehouse. */
  listRecipes(): readonly FacilityRecipe[] {
    return this.description.craft.listRecipes();
  }

  /** The members who may be put on the selected slot, in display order. */
  listAssignableDisciples(): DiscipleRecord[] {
    return listAssignableMembers(this, this.selectedSlot);
  }

  onChanged(listener: () => void): () => void {
    return this.store.onChanged(listener);
  }

  /** Tells the facility's listeners of a change, and the roster's of the members whom it affected. */
  commit(changedSlots: readonly WorkSlot[] = []): void {
    if (changedSlots.length > 0) {
      DiscipleRepository.notifyRuntimeChangedForRosterIndices(
        changedSlots.map(slot => slot.discipleRosterIndex),
      );
    }
    this.store.commit();
  }

  // Previews

  createJob(slot: WorkSlot, recipe: FacilityRecipe, member: DiscipleRecord): Job {
    const effectiveSkill = getEffectiveDiscipleSkill(member, this.description.craft.skill);
    return { recipe, member, effectiveSkill, slotGrade: getSlotGrade(slot), roomLevel: this.level };
  }

  /** From the member's present values; null without a recipe or a member. */
  forecast(slot: WorkSlot, recipe = this.getRecipe(slot), member = this.getWorker(slot)): Forecast | null {
    if (!recipe || !member) return null;
    const job = this.createJob(slot, recipe, member);
    return {
      ...this.description.craft.assess(job),
      qualified: job.effectiveSkill >= recipe.requirement,
      effectiveSkill: job.effectiveSkill,
      requiredSkill: recipe.requirement,
      workMonths: getWorkMonths(this, job),
    };
  }

  /** As it was when the running batch started; null when none runs. */
  getLockedOutlook(slot: WorkSlot): Outlook | null {
    return isWorking(slot) ? this.description.craft.readLockedOutlook(slot) : null;
  }

  /** What the running batch will teach the slot's member, or else the planned one. */
  getProficiencyView(slot: WorkSlot): ProductionProficiencyViewData {
    const { skill, canFail } = this.description.craft;
    const member = this.getWorker(slot);
    const isRunning = isWorking(slot);
    const plan = isRunning ? null : this.forecast(slot);
    const snapshot = member && plan ? createProficiencySnapshot(member, skill, plan) : getSnapshot(slot);
    return getProductionProficiencyView(member, skill, { snapshot, isRunning, canFail });
  }

  // Choices; each returns whether it was accepted

  selectSlot(slotId: string): boolean {
    const slot = this.findSlot(slotId);
    if (!slot || !(slot.built || this.description.construction.canSelectUnbuilt)) return false;
    if (this.store.selectedSlotId === slotId) return true;
    this.store.selectedSlotId = slotId;
    this.commit();
    return true;
  }

  selectRecipe(recipeId: string | null): boolean {
    return chooseRecipe(this, this.selectedSlot, recipeId);
  }

  selectDisciple(memberId: string | null): boolean {
    return chooseWorker(this, this.selectedSlot, memberId);
  }

  /** Switching on starts a batch at once if it can. */
  setContinuous(isOn: boolean): boolean {
    return switchContinuousWork(this, this.selectedSlot, isOn);
  }

  /** `active` counts the slots with a running batch, `enabled` those of them that were switched on now. */
  enableContinuousForActiveSlots(): { active: number; enabled: number } {
    return enableContinuousForWorkingSlots(this);
  }

  // Actions

  startSelectedWork(): ActionResult<{ completesAtMonth: number }> {
    const slot = this.selectedSlot;
    const result = startBatch(this, slot);
    if (result.ok) {
      slot.startedByPlayer = true;
      this.commit([slot]);
    }
    return result;
  }

  startSlotConstruction(slotId: string): ActionResult<{ completesAtMonth: number }> {
    return startSlotConstruction(this, this.findSlot(slotId));
  }

  startSlotUpgrade(slotId = this.selectedSlot.id): ActionResult<BuildingUpgrade, SlotUpgradeObstacle> {
    return startSlotUpgrade(this, this.findSlot(slotId));
  }

  startRoomUpgrade(): ActionResult<{ targetLevel: number; completesAtMonth: number }> {
    return startRoomUpgrade(this);
  }

  /** Frees the member's slots and voids a running batch. Returns how many; the caller sets the member's status. */
  stopMemberWork(rosterIndex: number): number {
    return stopMemberWork(this, rosterIndex);
  }

  private unlockSlots(slots: readonly WorkSlot[], level: number): void {
    const { construction } = this.description;
    const count = construction.getSlotCount(level);
    for (const [index, slot] of slots.entries()) {
      if (index < count || construction.locksSurplusSlots) slot.unlocked = index < count;
    }
    this.store.mirrorLevel(level);
  }
}
