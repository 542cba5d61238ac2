/** A place in world pixels: the origin lies at the top left, x grows to the east, y to the south. */
export type MapPosition = readonly [x: number, y: number];

/** A cell as the world document holds it. The document is frozen: saves name its cells by id. */
export interface WorldCellEntry {
  readonly id: string;
  readonly index: number;
  readonly owner?: string;
  /** 0 to 100 */
  readonly height?: number;
  /** The continent, island or ocean the cell belongs to. */
  readonly feature?: number;
  readonly biome?: number;
  /** A raw settlement weight, not a head count. */
  readonly population?: number;
  readonly isWater: boolean;
  readonly polygon: readonly MapPosition[];
  readonly center?: MapPosition;
  /** Indexes of the adjacent cells, clockwise. */
  readonly neighbors?: readonly number[];
}

export interface WorldCellsDocument {
  readonly width?: number;
  readonly height?: number;
  readonly cells: readonly WorldCellEntry[];
}

export interface CellBounds {
  readonly minX: number;
  readonly minY: number;
  readonly maxX: number;
  readonly maxY: number;
}

/** A cell of the running game. Only its owner ever changes. */
export interface WorldCell extends WorldCellEntry {
  /** `player`, a force id, or `none`. */
  owner: string;
  readonly bounds: CellBounds;
  readonly neighbors: readonly number[];
}

export const NO_OWNER = 'none';
export const PLAYER_OWNER = 'player';

/** For land that belongs to no force, though a local controller may live there. */
export function isUnincorporatedLandOwner(owner: string | null | undefined): boolean {
  return !owner || owner === NO_OWNER;
}
