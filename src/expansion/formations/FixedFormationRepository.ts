import { compareIds } from '../../base/collation';
import { isIndex, omitUndefined, readFields, readNumber, readText } from '../../base/fields';
import { groupBy } from '../../base/groupBy';
import { ListenerSet } from '../../base/ListenerSet';
import { clamp, toWholeNumber } from '../../base/rounding';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { WorldState } from '../../world/WorldSection';
import type { FixedFormationRecord } from './FixedFormationRecord';
import {
  type FormationTemplate,
  findFormationTemplate,
  WORLD_FIXED_FORMATION_SLOT_COUNT,
} from './FixedFormationRules';

type Placement = Pick<
  FixedFormationRecord,
  'id' | 'cellId' | 'ownerForceId' | 'sourceStrongholdId' | 'slotIndex' | 'deployerRosterIndex'
>;

interface Lookup {
  /** Ordered by slot. */
  readonly byCell: ReadonlyMap<string, readonly FixedFormationRecord[]>;
  /** The sect's own formations, the oldest first. */
  readonly own: readonly FixedFormationRecord[];
}

const NONE: readonly FixedFormationRecord[] = [];

const changes = new ListenerSet('WorldFixedFormationService');

const compareAge = (a: FixedFormationRecord, b: FixedFormationRecord) =>
  a.deployedAtMonth - b.deployedAtMonth || compareIds(a.id, b.id);

function readFormation(value: unknown, key: string): FixedFormationRecord | null {
  const stored = readFields<FixedFormationRecord>(value);
  const { cellId, slotIndex } = stored;
  const template = findFormationTemplate(readText(stored.arrayPlateTemplateId, ''));
  if (!template || typeof cellId !== 'string') return null;
  if (!isIndex(slotIndex) || slotIndex >= WORLD_FIXED_FORMATION_SLOT_COUNT) return null;
  const { maxDurability } = template;
  const ownerForceId = readText(stored.ownerForceId, PLAYER_OWNER);
  const currentDurability = clamp(
    Math.floor(readNumber(stored.currentDurability, maxDurability)),
    0,
    maxDurability,
  );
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
    const claims = [formation.id, `${place}|${formation.slotIndex}`, `${place}|${formation.formationType}`];
    if (claims.some(claim => taken.has(claim))) continue;
    for (const claim of claims) taken.add(claim);
    formations.push(formation);
  }
  return formations;
}

function repairFormations(world: WorldState): void {
  const formations = readFormations(world.fixedFormations);
  let next = toWholeNumber(world.fixedFormationActivationSequence, 1);
  for (const { lastActivatedSequence } of formations) next = Math.max(next, lastActivatedSequence + 1);
  const unnumbered = formations.filter(
    formation => formation.active && formation.lastActivatedSequence === 0,
  );
  for (const formation of unnumbered.sort(compareAge)) formation.lastActivatedSequence = next++;
  world.fixedFormations = Object.fromEntries(formations.map(formation => [formation.id, formation]));
  world.fixedFormationActivationSequence = next;
  world.fixedFormationSequence = toWholeNumber(world.fixedFormationSequence, 1);
}

const getBinding = perSave(save => {
  const world = save?.world;
  if (world) repairFormations(world);
  return { world, lookup: null as Lookup | null };
});

function createLookup(formations: FixedFormationRecord[]): Lookup {
  const byCell = groupBy(formations, ({ cellId }) => cellId);
  for (const group of byCell.values())
    group.sort((a, b) => a.slotIndex - b.slotIndex || compareIds(a.id, b.id));
  const own = formations.filter(({ ownerForceId }) => ownerForceId === PLAYER_OWNER).sort(compareAge);
  return { byCell, own };
}

/** The stored formations, for this folder only: it hands out the save's own records. Change one, then `commit`. */
export class FixedFormationRepository {
  static get lookup(): Lookup {
    const binding = getBinding();
    binding.lookup ??= createLookup(Object.values(binding.world?.fixedFormations ?? {}));
    return binding.lookup;
  }

  static find(id: string): FixedFormationRecord | null {
    const formations = getBinding().world?.fixedFormations;
    return formations && Object.hasOwn(formations, id) ? formations[id] : null;
  }

  /** The formations of all owners. */
  static listAt(cellId: string): readonly FixedFormationRecord[] {
    return this.lookup.byCell.get(cellId) ?? NONE;
  }

  static listOwnedAt(cellId: string, ownerId: string): FixedFormationRecord[] {
    return this.listAt(cellId).filter(({ ownerForceId }) => ownerForceId === ownerId);
  }

  /** An unused id for a formation of the sect. Needs a loaded game, as do the changes below. */
  static takeNextId(): string {
    const world = getBinding().world!;
    let id: string;
    do id = `world_fixed_formation_${world.fixedFormationSequence++}`;
    while (id in world.fixedFormations);
    return id;
  }

  /** Stores a new formation, undamaged and switched off. */
  static add(placement: Placement, template: FormationTemplate): FixedFormationRecord {
    const binding = getBinding();
    const formation = {
      ...placement,
      ...template,
      currentDurability: template.maxDurability,
      active: false,
      activatedOnce: false,
      lastActivatedSequence: 0,
      deployedAtMonth: GameTimeService.totalMonths,
    };
    binding.world!.fixedFormations[formation.id] = formation;
    binding.lookup = null;
    return formation;
  }

  static remove(id: string): void {
    const binding = getBinding();
    delete binding.world!.fixedFormations[id];
    binding.lookup = null;
  }

  static markActivated(formation: FixedFormationRecord): void {
    formation.active = true;
    formation.activatedOnce = true;
    formation.lastActivatedSequence = getBinding().world!.fixedFormationActivationSequence++;
  }

  static commit(): void {
    changes.notify();
  }

  static onChanged(listener: () => void): () => void {
    return changes.add(listener);
  }
}
