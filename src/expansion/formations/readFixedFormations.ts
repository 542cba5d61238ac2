/*
 * Rebuilds the fixed formations of a saved world as valid records, and declares the world fields
 * that hold them. Each stored entry is checked by itself, then against the entries already kept,
 * and finally active formations without an activation number receive one. The formations and the
 * activation counter are separate fields, but both are read through `readActivations`, so the
 * counter lies beyond the numbers handed out.
 */
import { compareIds } from '../../base/collation';
import { isIndex, omitUndefined, readFields, readNumber, readText, type Unchecked } from '../../base/fields';
import { clamp, toWholeNumber } from '../../base/rounding';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { readSequence, type WorldFields } from '../../world/WorldFields';
import type { WorldState } from '../../world/WorldState';
import type { FixedFormationRecord } from './FixedFormationRecord';
import { findFormationTemplate, WORLD_FIXED_FORMATION_SLOT_COUNT } from './FixedFormationRules';

/**
 * Adds the three fields to the `WorldState` type from here, so that the world's own module needn't
 * know about formations.
 */
declare module '../../world/WorldState' {
  interface WorldState {
    fixedFormations: Record<string, FixedFormationRecord>;
    fixedFormationSequence: number;
    fixedFormationActivationSequence: number;
  }
}

/**
 * Oldest first; ids break the tie between formations of the same month, so the order doesn't
 * depend on how they were stored.
 */
export const compareAge = (a: FixedFormationRecord, b: FixedFormationRecord) =>
  a.deployedAtMonth - b.deployedAtMonth || compareIds(a.id, b.id);

function readFormation(value: unknown, key: string): FixedFormationRecord | null {
  const stored = readFields<FixedFormationRecord>(value);
  const { cellId, slotIndex } = stored;
  // The save only names the template. Its properties are spread into the record further down, so
  // they come from the current rules and not from what was stored.
  const template = findFormationTemplate(readText(stored.arrayPlateTemplateId, ''));
  if (!template || typeof cellId !== 'string') return null;
  if (!isIndex(slotIndex) || slotIndex >= WORLD_FIXED_FORMATION_SLOT_COUNT) return null;
  const { maxDurability } = template;
  const ownerForceId = readText(stored.ownerForceId, PLAYER_OWNER);
  // A missing value counts as full. With a maximum of 100, a stored 140.7 becomes 100 and -3
  // becomes 0.
  const currentDurability = clamp(
    Math.floor(readNumber(stored.currentDurability, maxDurability)),
    0,
    maxDurability,
  );
  // A worn-out formation of the player vanishes, but one of another force stays as an inactive
  // record. `ensureNpcStrongholdFormations` finds its id and so doesn't lay a replacement.
  if (currentDurability === 0 && ownerForceId === PLAYER_OWNER) return null;
  return omitUndefined({
    id: readText(stored.id, key),
    cellId,
    ownerForceId,
    sourceStrongholdId: readText(stored.sourceStrongholdId, undefined),
    slotIndex,
    deployerRosterIndex: isIndex(stored.deployerRosterIndex) ? stored.deployerRosterIndex : null,
    ...template,
    currentDurability,
    active: stored.active === true && currentDurability > 0,
    activatedOnce: stored.activatedOnce === true,
    lastActivatedSequence: toWholeNumber(stored.lastActivatedSequence),
    deployedAtMonth: toWholeNumber(stored.deployedAtMonth),
  });
}

/** Of two formations with the same id, or with the same slot or type for one owner and cell, the first is kept. */
function readFormations(value: unknown): FixedFormationRecord[] {
  const formations: FixedFormationRecord[] = [];
  const taken = new Set<string>();
  for (const [key, stored] of Object.entries(readFields(value))) {
    const formation = readFormation(stored, key);
    if (!formation) continue;
    const place = `${formation.ownerForceId}|${formation.cellId}`;
    // For example the id, `a|c7|0` for the slot and `a|c7|guard` for the type. One clash is enough
    // to drop the entry, and a dropped entry claims nothing itself.
    const claims = [formation.id, `${place}|${formation.slotIndex}`, `${place}|${formation.formationType}`];
    if (claims.some(claim => taken.has(claim))) continue;
    for (const claim of claims) taken.add(claim);
    formations.push(formation);
  }
  return formations;
}

/** Also numbers the active formations of older records, and gives the number that follows. */
function readActivations(world: Unchecked<WorldState>): { formations: FixedFormationRecord[]; next: number } {
  const formations = readFormations(world.fixedFormations);
  let next = toWholeNumber(world.fixedFormationActivationSequence, 1);
  // The counter must lie above every number in use, even if the stored one lags behind: with a
  // stored 3 and a highest number of 7, `next` becomes 8.
  for (const { lastActivatedSequence } of formations) next = Math.max(next, lastActivatedSequence + 1);
  const unnumbered = formations.filter(
    formation => formation.active && formation.lastActivatedSequence === 0,
  );
  // Older formations get the lower numbers: with `next` at 8, two of them receive 8 and 9, and 10
  // is returned. `filter` made a new array, so sorting it leaves the order of `formations` alone.
  for (const formation of unnumbered.sort(compareAge)) formation.lastActivatedSequence = next++;
  return { formations, next };
}

export const fixedFormationFields = {
  fixedFormations: {
    start: {},
    // Keyed anew by the record's id, which can differ from the key it was stored under.
    read: (_, { world }) =>
      Object.fromEntries(readActivations(world).formations.map(formation => [formation.id, formation])),
  },
  fixedFormationSequence: { start: 1, read: readSequence },
  fixedFormationActivationSequence: { start: 1, read: (_, { world }) => readActivations(world).next },
} satisfies Partial<WorldFields>;
