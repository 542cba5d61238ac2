import { listMissingMaterials } from './batches';
import type { Facility } from './Facility';
import type { WorkSlot } from './WorkSlot';

interface StandstillCause {
  readonly reason: string;
  /** The names of the materials for want of which the slot waits. */
  readonly missing: readonly string[];
}

const NAMES_SHOWN = 4;

function findCause(facility: Facility, slot: WorkSlot): StandstillCause {
  const recipe = facility.getRecipe(slot);
  const reason = slot.continuousWaitReason!;
  const isShortage = recipe && reason === facility.description.start.refusals.materials(recipe);
  return { reason, missing: isShortage ? listMissingMaterials(recipe) : [] };
}

/** One line for all the slots, which names the materials that are missing. */
export function describeCauses(facility: Facility, slots: readonly WorkSlot[]): string {
  const causes = slots.map(slot => findCause(facility, slot));
  const names = [...new Set(causes.flatMap(({ missing }) => missing))];
  const shown = names.slice(0, NAMES_SHOWN).join('、') + (names.length > NAMES_SHOWN ? '等' : '');
  const reasons = causes.flatMap(({ reason, missing }) => (missing.length > 0 ? [] : reason));
  return [...(shown ? [`${shown}不足`] : []), ...new Set(reasons)].join('；');
}
