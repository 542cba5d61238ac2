/*
 * Keeps the fixed formations in the current save's world and serves them by id, by cell or by
 * owner. Reads by cell or owner share a lookup that is built on first use; adding or removing a
 * record drops it, and the next read builds it anew. Listeners hear of nothing until `commit`, so
 * several changes can be announced as one.
 */
import { compareIds } from '../../base/collation';
import { groupBy } from '../../base/groupBy';
import { ListenerSet } from '../../base/ListenerSet';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import type { FixedFormationRecord } from './FixedFormationRecord';
import type { FormationTemplate } from './FixedFormationRules';
import { compareAge } from './readFixedFormations';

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

/**
 * Shared by all cells without formations, so that asking about one repeatedly gives the same
 * array.
 */
const NONE: readonly FixedFormationRecord[] = [];

const changes = new ListenerSet('WorldFixedFormationService');

const getBinding = perSave(save => ({ world: save?.world, lookup: null as Lookup | null }));

function createLookup(formations: FixedFormationRecord[]): Lookup {
  const byCell = groupBy(formations, ({ cellId }) => cellId);
  // Ids break ties between equal slots, which keeps the order independent of how the records were
  // stored.
  for (const group of byCell.values())
    group.sort((a, b) => a.slotIndex - b.slotIndex || compareIds(a.id, b.id));
  const own = formations.filter(({ ownerForceId }) => ownerForceId === PLAYER_OWNER).sort(compareAge);
  return { byCell, own };
}

/** The stored formations, for this folder only: it hands out the save's own records. Change one, then `commit`. */
export class FixedFormationRepository {
  static get lookup(): Lookup {
    const binding = getBinding();
    // Without a loaded game this gives an empty lookup instead of failing.
    binding.lookup ??= createLookup(Object.values(binding.world?.fixedFormations ?? {}));
    return binding.lookup;
  }

  static find(id: string): FixedFormationRecord | null {
    const formations = getBinding().world?.fixedFormations;
    // The own-property check keeps an id such as "constructor" from finding something inherited by
    // the object.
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
    // The sequence moves on with every try, even if the id is never stored. At 5 it tries the id
    // ending in 5 and leaves 6 behind; if that id is taken, it goes on to 6.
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
    // Without this, a lookup built earlier would go on missing the new record.
    binding.lookup = null;
    return formation;
  }

  static remove(id: string): void {
    const binding = getBinding();
    delete binding.world!.fixedFormations[id];
    binding.lookup = null;
  }

  /**
   * The lookup can stay, since it holds this same object. One counter serves all formations, so a
   * later activation gets a higher number.
   */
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
