import { groupBy } from '../../base/groupBy';
import { pickOne } from '../../base/random';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { Time } from '../../engine/Time';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isRegularDiscipleIdentity } from '../../members/DiscipleTypes';
import { isMemberAutonomyPaused } from '../../members/memberAutonomy';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import type { PeakAutoCraftPriority } from '../../sect/SectSection';
import { isSeated } from '../../training/ground/seats';
import { getContinuousProductionReservation } from '../ContinuousProduction';
import { getGradeRank } from '../ProductionSlot';
import { hasMaterials, startBatch } from './batches';
import { isDeserted, resumeContinuousWork } from './continuousWork';
import { canCraftGrade } from './craftingRules';
import type { Facility } from './Facility';
import type { FacilityRecipe } from './FacilityDescription';
import { isAssignableDisciple } from './staffing';
import {
  getRecipeId,
  getSlotGrade,
  isContinuous,
  isReady,
  isWorking,
  setRecipeId,
  type WorkSlot,
} from './WorkSlot';

interface Candidate {
  readonly member: DiscipleRecord;
  readonly rosterIndex: number;
  readonly effectiveSkill: number;
}

/** The members whom automatic work may take. Those held by any but the open slots are left out. */
function listCandidates(facility: Facility, openSlots: readonly WorkSlot[]): Candidate[] {
  const held = new Set(
    facility.slots.filter(slot => !openSlots.includes(slot)).map(slot => facility.getWorker(slot)),
  );
  return DiscipleRepository.getLivingGrowthSnapshot().flatMap(member => {
    if (held.has(member) || !isAssignableDisciple(facility, member)) return [];
    const rosterIndex = DiscipleRepository.getStableIndexOf(member)!;
    if (
      isSeated(rosterIndex) ||
      isMemberAutonomyPaused(rosterIndex) ||
      getContinuousProductionReservation(rosterIndex)
    ) {
      return [];
    }
    return {
      member,
      rosterIndex,
      effectiveSkill: getEffectiveDiscipleSkill(member, facility.description.craft.skill),
    };
  });
}

/** The candidate with the best outlook, of a group in which at least one qualifies. */
function findBestWorker(
  facility: Facility,
  slot: WorkSlot,
  recipe: FacilityRecipe,
  group: readonly Candidate[],
): Candidate {
  const {
    description: { craft, staff },
    level: roomLevel,
  } = facility;
  const slotGrade = getSlotGrade(slot);
  let best = { candidate: group[0], total: Number.NEGATIVE_INFINITY };
  for (const candidate of group) {
    const { member, effectiveSkill } = candidate;
    if (effectiveSkill < recipe.requirement) continue;
    const { total } = craft.assess({ recipe, member, effectiveSkill, slotGrade, roomLevel });
    const winsTie = !staff.tiesGoByRosterOrder && effectiveSkill > best.candidate.effectiveSkill;
    if (total > best.total || (total === best.total && winsTie)) best = { candidate, total };
  }
  return best.candidate;
}

/** The first tier of the free candidates that can make something at this slot, with what it can make. */
function findOptions(
  facility: Facility,
  slot: WorkSlot,
  recipes: readonly FacilityRecipe[],
  candidates: readonly Candidate[],
) {
  const heldElsewhere = new Set(
    facility.slots.map(other => (other === slot ? null : other.discipleRosterIndex)),
  );
  const grade = getSlotGrade(slot);
  // Continuous work would keep an office holder for good.
  const isFree = ({ member, rosterIndex }: Candidate) =>
    !heldElsewhere.has(rosterIndex) && (!isContinuous(slot) || isRegularDiscipleIdentity(member.identity));
  for (const isInTier of facility.description.staff.automaticTiers) {
    const group = candidates.filter(candidate => isInTier(candidate.member) && isFree(candidate));
    const bestSkill = Math.max(...group.map(({ effectiveSkill }) => effectiveSkill));
    const options = recipes.filter(
      recipe => recipe.requirement <= bestSkill && canCraftGrade(grade, recipe.grade) && hasMaterials(recipe),
    );
    if (options.length > 0) return { group, options };
  }
  return null;
}

/** Draws one of the recipes that rank first by the priority. There must be at least one. */
function pickRecipe(
  recipes: readonly FacilityRecipe[],
  priority: PeakAutoCraftPriority,
  getStock: (productId: string) => number,
): FacilityRecipe {
  const scores = recipes.map(({ grade, productId }) => {
    if (priority === 'high_grade') return -getGradeRank(grade);
    return priority === 'low_stock' ? getStock(productId) : 0;
  });
  const lowest = Math.min(...scores);
  return pickOne(
    Time.random,
    recipes.filter((_, index) => scores[index] === lowest),
  )!;
}

/** Gives the slots a member, and those that aren't on continuous work also a recipe. Returns how many started. */
function fillSlots(
  facility: Facility,
  openSlots: readonly WorkSlot[],
  priority: PeakAutoCraftPriority,
): number {
  const candidates = openSlots.length > 0 ? listCandidates(facility, openSlots) : [];
  if (candidates.length === 0) return 0;
  const { craft } = facility.description;
  const recipes = craft.listRecipes().filter(recipe => !craft.isManualOnly?.(recipe));
  // Counting instances means reading all of them, so it is done at most once.
  let stored: ReadonlyMap<string, number> | undefined;
  const countStored = (productId: string) => {
    stored ??= craft.countStock?.();
    return stored ? (stored.get(productId) ?? 0) : InventoryRepository.getQuantity(productId);
  };
  const changed: WorkSlot[] = [];
  for (const slot of openSlots) {
    const allowed = recipes.filter(({ id }) => !isContinuous(slot) || id === getRecipeId(slot));
    const found = findOptions(facility, slot, allowed, candidates);
    if (!found) continue;
    const running = groupBy(facility.slots.filter(isWorking), busy => facility.getRecipe(busy)?.productId);
    const getStock = (productId: string) => countStored(productId) + (running.get(productId)?.length ?? 0);
    const recipe = pickRecipe(found.options, priority, getStock);
    setRecipeId(slot, recipe.id);
    slot.discipleRosterIndex = findBestWorker(facility, slot, recipe, found.group).rosterIndex;
    startBatch(facility, slot);
    changed.push(slot);
  }
  if (changed.length > 0) facility.commit(changed);
  return changed.filter(isWorking).length;
}

/** Starts work in each idle slot, apart from continuous ones whose member can go on. Returns how many started. */
export function startAutomaticWork(facility: Facility, priority: PeakAutoCraftPriority): number {
  resumeContinuousWork(facility);
  const openSlots = facility.slots.filter(
    slot => isReady(slot) && (!isContinuous(slot) || isDeserted(facility, slot)),
  );
  return fillSlots(facility, openSlots, priority);
}

/** Lets another member go on with the continuous work of those who are gone. */
export function replaceLostWorkers(facility: Facility): void {
  const slots = facility.slots.filter(slot => isDeserted(facility, slot));
  fillSlots(facility, slots, 'random');
}
