// What sets one facility apart. Everything else is the same for all five and lives in this folder.

import type { Grade } from '../../base/Grade';
import type { WeaponQuality } from '../../catalogs/instances/EquipmentInstanceTypes';
import type { RecipeMaterial } from '../../catalogs/recipes/RecipeMaterial';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { CraftingPeakId } from '../../members/peaks';
import type { CraftTalentBonuses } from '../../members/talents/TalentEffectService';
import type { HerbYield } from '../herbs/HerbGardenSection';
import type { ProductionProficiencySnapshot, RoomUpgrade } from '../ProductionSlot';
import type { ProductionSkill } from '../proficiency/ProductionProficiencyRules';
import type { WeaponQualityChances } from '../refining/RefiningCraftingRules';
import type { WorkSlot } from './WorkSlot';

/** A recipe scripture, or a seed, which is both the one material and the product. */
export interface FacilityRecipe {
  readonly id: string;
  readonly name: string;
  readonly grade: Grade;
  readonly productId: string;
  readonly productName: string;
  /** The effective skill that the member needs. */
  readonly requirement: number;
  /** Before the member's talents. */
  readonly months: number;
  readonly materials: readonly RecipeMaterial[];
}

/** A member with a recipe at a slot: everything that an outcome depends on. */
export interface Job {
  readonly recipe: FacilityRecipe;
  readonly member: DiscipleRecord;
  readonly effectiveSkill: number;
  readonly slotGrade: Grade;
  readonly roomLevel: number;
}

export interface OutcomeFactors {
  readonly skill: number;
  readonly divineSense: number;
  readonly fortune: number;
  /** From the grade of the furnace, desk or field. */
  readonly slot: number;
  /** From the ground fire, aura or hall level; 0 in the garden. */
  readonly room: number;
}

/** How well a job is expected to go. */
export interface Outlook {
  readonly factors: OutcomeFactors;
  /** The success chance in percent; for a weapon the quality bonus; for a field the harvest. */
  readonly total: number;
  readonly qualityChances?: WeaponQualityChances;
  readonly herbYield?: HerbYield;
}

export interface Price {
  readonly lingShi: number;
  readonly months: number;
}

/** Takes formatted amounts. */
export type StoneShortage = (cost: string, shortfall: string) => string;

export interface ConstructionRules {
  /** The word for one slot. */
  readonly slotNoun: string;
  readonly buildPrice: Price;
  getUpgradePrice(targetLevel: number): Price;
  /** How many slots are open at this level of the building. */
  getSlotCount(level: number): number;
  /** Whether slots beyond that count are locked again. */
  readonly locksSurplusSlots?: boolean;
  readonly canSelectUnbuilt?: boolean;
  /** Absent when the building repository runs the building's upgrade. */
  readonly ownRoomUpgrade?: {
    getState(): RoomUpgrade;
    readonly refusals: { running: string; atMaximum: string; stones: StoneShortage };
  };
  readonly buildRefusals: Record<'missing' | 'locked' | 'built' | 'building', string> & {
    stones: StoneShortage;
  };
  readonly upgradeRefusals: Record<'unbuilt' | 'working' | 'upgrading' | 'atMaximum', string> & {
    roomTooLow: (targetLevel: number) => string;
    /** Replaces `roomTooLow` in the toast that counts the slots. */
    roomTooLowInBulk?: string;
    stones: StoneShortage;
  };
}

export type StartCheck = 'grade' | 'reservation' | 'worker' | 'skill' | 'otherSlot' | 'materials';

export interface StartRules {
  /** Made in this order, once the slot is ready and has a recipe. */
  readonly checks: readonly StartCheck[];
  readonly refusals: Record<'unbuilt' | 'upgrading' | 'working' | 'recipe' | 'worker', string> & {
    grade: (recipe: FacilityRecipe, slot: WorkSlot) => string;
    skill: (job: Job) => string;
    otherSlot?: string;
    materials: (recipe: FacilityRecipe) => string;
    /** Each material is in stock, but they could not be taken together. */
    materialsChanged?: string;
  };
}

export interface StaffRules {
  readonly peak: CraftingPeakId;
  /** Orders members of one rank in the picker, higher values first. By default their base skill does. */
  getSortValues?(member: DiscipleRecord): number[];
  /** Refuses, already when it is chosen, a recipe above the slot's grade. */
  readonly checksGradeOnChoice: boolean;
  /** Refuses, already when either is chosen, a recipe and a member who lacks the skill for it. */
  readonly checksSkillOnChoice?: boolean;
  /** Choosing the slot's own recipe or member again leaves its wait reason and other slots as they are. */
  readonly ignoresRepeatedChoice?: boolean;
  /** Automatic work takes its member from the first of these groups in which somebody can make something. */
  readonly automaticTiers: readonly ((member: DiscipleRecord) => boolean)[];
  /** Between equal outlooks automatic work prefers the higher skill, unless this is set. */
  readonly tiesGoByRosterOrder?: boolean;
}

export interface Delivery {
  /** 0 for a failed batch. */
  readonly count: number;
  readonly quality?: WeaponQuality;
}

/** What a facility makes, and how the outcome is decided, stored and delivered. */
export interface Craft<Slot extends WorkSlot> {
  readonly skill: ProductionSkill;
  readonly canFail: boolean;
  /** Absent where the member's craft talents don't count. */
  readonly talents?: {
    read(member: DiscipleRecord): CraftTalentBonuses;
    /** The most units of the first material that a lucky saving spares. */
    readonly savedUnits: number;
  };
  findRecipe(id: string | null): FacilityRecipe | null;
  /** The recipes that the sect owns, or the seeds in its warehouse. */
  listRecipes(): readonly FacilityRecipe[];
  owns(recipe: FacilityRecipe): boolean;
  /** Recipes that automatic work leaves to the player. */
  isManualOnly?(recipe: FacilityRecipe): boolean;
  /** Counts the stored products. By default they are stacks in the warehouse. */
  countStock?(): ReadonlyMap<string, number>;
  assess(job: Job): Outlook;
  /** Rolls the outcome and gives the slot's fields that hold it. */
  lock(job: Job, snapshot: ProductionProficiencySnapshot, doubleYieldChancePercent: number): Partial<Slot>;
  /** Those fields while no batch runs. */
  readonly noLock: Partial<Slot>;
  readLockedOutlook(slot: Slot): Outlook | null;
  /** Puts the locked outcome into the sect's stores. */
  deliver(slot: Slot, recipe: FacilityRecipe, month: number): Delivery;
  /** Runs for each batch of a loaded game. `job` has the member's present values. */
  reviewLoadedBatch?(slot: Slot, job: Job): void;
}

export interface CraftCompletion extends Delivery {
  readonly productName: string;
  /** Null when the member has left the sect. */
  readonly discipleName: string | null;
}

/** The toasts of the month's work. Each function also writes the facility's entry in the event log, if it has one. */
export interface Reports {
  roomUpgraded(level: number): string;
  slotBuilt(slotNumber: number): string;
  slotUpgraded(slotNumber: number, level: number): string;
  /** Otherwise all new slots are reported before the upgraded ones. */
  readonly isInSlotOrder?: boolean;
  batchCompleted(completion: CraftCompletion): string;
  readonly continued: string;
  /** Stands for the product of a recipe that no longer exists. */
  readonly unknownProduct: string;
  /** What is gathered counts as a success whatever its amount. */
  readonly isHarvest?: true;
}

export interface FacilityDescription<Slot extends WorkSlot = WorkSlot> {
  readonly buildingId: 'alchemyRoom' | 'refiningRoom' | 'talismanHall' | 'formationHall' | 'herbGarden';
  readonly construction: ConstructionRules;
  readonly staff: StaffRules;
  readonly start: StartRules;
  readonly craft: Craft<Slot>;
  readonly reports: Reports;
}
