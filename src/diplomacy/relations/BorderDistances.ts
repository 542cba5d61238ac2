import { CellNet } from '../../world/cells/CellNet';
import { isOwnCell } from '../../world/cells/cellLookup';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import type { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition } from '../../world/forces/ForceCatalog';

/**
 * How many steps cells and forces lie from the sect's land, over water and free land too. Anything at `limit` steps or
 * farther reads as `limit`. Measured on the first query after an owner has changed.
 */
export class BorderDistances {
  private byCell: ReadonlyMap<WorldCell, number> | null = null;
  private byForce: ReadonlyMap<string, number> | null = null;

  constructor(
    readonly cells: WorldMapCellData,
    readonly limit: number,
  ) {
    // Never unsubscribed: the listener ends with the cell model.
    cells.onCellOwnerChanged((cellId, previousOwner, owner) => {
      if (previousOwner === PLAYER_OWNER || owner === PLAYER_OWNER) this.byCell = null;
      if (!this.byCell || this.byCell.has(cells.getCellById(cellId)!)) this.byForce = null;
    });
  }

  getCellDistance(cellId: string): number {
    const cell = this.cells.getCellById(cellId);
    return (cell && this.measureCells().get(cell)) ?? this.limit;
  }

  /** The distance of the force's nearest cell. */
  getForceDistance(forceId: string): number {
    return this.measureForces().get(forceId) ?? this.limit;
  }

  /** The forces with land inside the limit, nearest first. */
  listNearbyForces(): ForceDefinition[] {
    return [...this.measureForces().keys()].map(id => getForceDefinition(id)!);
  }

  private measureCells(): ReadonlyMap<WorldCell, number> {
    if (!this.byCell) {
      const net = CellNet.of(this.cells.getCells());
      const territory = net.land.filter(isOwnCell);
      this.byCell = net.walkFrom(territory, undefined, this.limit - 1);
    }
    return this.byCell;
  }

  private measureForces(): ReadonlyMap<string, number> {
    if (!this.byForce) {
      const nearest = new Map<string, number>();
      // The cells come nearest first.
      for (const [{ owner }, distance] of this.measureCells()) {
        if (!nearest.has(owner) && getForceDefinition(owner)) nearest.set(owner, distance);
      }
      this.byForce = nearest;
    }
    return this.byForce;
  }
}
