/*
 * Keeps indexes over the buildings of the current save and tells listeners when a building
 * changes. The indexes are built on first use and kept per save until a commit drops them or the
 * save holds a different collection. They point at the stored records themselves, so an edit is
 * made on the record and then committed, while copies serve for handing out.
 */
import { compareIds } from '../../base/collation';
import { ListenerSet } from '../../base/ListenerSet';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { type BranchSectRecord, isBranch, type TerritoryBuildingRecord } from './TerritoryBuildingRecord';

export interface TerritoryBuildingChange {
  /** `visual`: a building appeared, vanished, moved or grew. `branch_state`: a switch or the schedule changed. */
  readonly kind: 'visual' | 'branch_roster' | 'branch_state';
  /** Absent for the monthly progress of construction. */
  readonly buildingId?: string;
}

type StoredBuildings = Record<string, TerritoryBuildingRecord>;

interface Lookup {
  readonly source: StoredBuildings | undefined;
  readonly all: readonly TerritoryBuildingRecord[];
  readonly branches: readonly BranchSectRecord[];
  readonly byId: ReadonlyMap<string | undefined, TerritoryBuildingRecord>;
  readonly byCell: ReadonlyMap<string, TerritoryBuildingRecord>;
  readonly byMember: ReadonlyMap<number, BranchSectRecord>;
}

const changes = new ListenerSet<TerritoryBuildingChange>('WorldTerritoryBuildingService');

const getBinding = perSave(save => ({ world: save?.world, lookup: null as Lookup | null }));

function createLookup(source: StoredBuildings | undefined): Lookup {
  const all = Object.values(source ?? {}).sort((a, b) => compareIds(a.cellId, b.cellId));
  const branches = all.filter(isBranch);
  const byMember = new Map<number, BranchSectRecord>();
  for (const branch of branches) {
    for (const index of branch.stationedMemberRosterIndices) {
      // If damaged data lists a member at two branches, the first branch in cell order keeps the
      // member.
      if (!byMember.has(index)) byMember.set(index, branch);
    }
  }
  const byId = new Map(all.map(building => [building.id, building]));
  const byCell = new Map(all.map(building => [building.cellId, building]));
  return { source, all, branches, byId, byCell, byMember };
}

/** The stored buildings, for this folder only: it hands out the save's own records. Change one, then `commit`. */
export class TerritoryBuildingRepository {
  /** The lists are ordered by cell id. */
  static get lookup(): Lookup {
    const binding = getBinding();
    const source = binding.world?.territoryBuildings;
    // Compares the identity of the collection, not its content: a replaced collection is noticed
    // here, but an added or deleted entry needs `commit`.
    if (!binding.lookup || binding.lookup.source !== source) binding.lookup = createLookup(source);
    return binding.lookup;
  }

  /**
   * An unknown or undefined id gives null, and so does the id of a mine.
   */
  static findBranch(id: string | undefined): BranchSectRecord | null {
    const building = this.lookup.byId.get(id);
    return isBranch(building) ? building : null;
  }

  static isRelocationTarget(cellId: string): boolean {
    return this.lookup.branches.some(({ relocation }) => relocation?.targetCellId === cellId);
  }

  /** Skips ids that are in use, since the sequence of a damaged save may lag behind. Needs a loaded game. */
  static takeNextId(): string {
    const world = getBinding().world!;
    let id: string;
    // With the sequence at 4 and the ids 4 and 5 in use, this returns number 6 and leaves the
    // sequence at 7.
    do id = `territory_building_${world.territoryBuildingSequence++}`;
    while (id in world.territoryBuildings);
    return id;
  }

  static add(building: TerritoryBuildingRecord): void {
    getBinding().world!.territoryBuildings[building.id] = building;
    this.commit({ kind: 'visual', buildingId: building.id });
  }

  static remove(buildingId: string): void {
    delete getBinding().world!.territoryBuildings[buildingId];
    this.commit({ kind: 'visual', buildingId });
  }

  static commit(change: TerritoryBuildingChange): void {
    // Switches and the schedule are no keys of an index, and the indexes refer to the live
    // records, so they stay valid then. Otherwise they are dropped before the listeners run, which
    // thus read fresh ones.
    if (change.kind !== 'branch_state') getBinding().lookup = null;
    changes.notify(change);
  }

  static onChanged(listener: (change: TerritoryBuildingChange) => void): () => void {
    return changes.add(listener);
  }
}

/**
 * The move and the list of members are copied as well; with the spread alone, a change to them
 * would reach the original.
 */
export function copyBuilding<Building extends TerritoryBuildingRecord>(building: Building): Building {
  const copy = { ...building };
  if (copy.relocation) copy.relocation = { ...copy.relocation };
  if (copy.stationedMemberRosterIndices)
    copy.stationedMemberRosterIndices = [...copy.stationedMemberRosterIndices];
  return copy;
}

/**
 * The month of completion itself already counts as complete.
 */
export function isComplete(building: Pick<TerritoryBuildingRecord, 'completesAtMonth'>): boolean {
  return GameTimeService.totalMonths >= building.completesAtMonth;
}
