import type { TriangleShape } from '../../engine';
import type { WorldCell } from '../../world/cells/WorldCell';
import type { MapCamera } from '../camera/MapCamera';
import { getMiddle, listCorners } from './cellEdges';
import { LineShapeBuilder } from './MapLines';

/** In screen units. */
const OUTLINE_WIDTH = 1.2;

/** The vertex offsets of a cell in the meshes of its batch. */
export interface CellCorners {
  /** The first vertex of the face: the centre, followed by the corners. */
  readonly face: number;
  /** The first vertex of the outline, which has two per corner. */
  readonly outline: number;
  readonly count: number;
}

export interface CellShape {
  readonly cells: readonly WorldCell[];
  readonly corners: readonly CellCorners[];
  readonly faces: TriangleShape;
  readonly outlines: TriangleShape;
}

/** The faces and outlines of the cells of one batch. */
export function buildCellShape(cells: readonly WorldCell[], camera: MapCamera): CellShape {
  const corners: CellCorners[] = [];
  const positions: number[] = [];
  const indices: number[] = [];
  const outlines = new LineShapeBuilder(OUTLINE_WIDTH);
  for (const cell of cells) {
    const points = listCorners(cell);
    const count = points.length;
    const face = positions.length / 2;
    const isFlat = count < 3;
    corners.push({ face, outline: outlines.size, count: isFlat ? 0 : count });
    // A cell collapsed to a line keeps its entry but draws nothing.
    if (isFlat) continue;
    const local = [getMiddle(cell), ...points].map(([x, y]) => camera.mapPointToLocalPoint(x, y));
    for (const { x, y } of local) positions.push(x, y);
    for (let i = 0; i < count; i++) indices.push(face, face + 1 + i, face + 1 + ((i + 1) % count));
    outlines.add(local.slice(1), true);
  }
  const faces = { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
  return { cells, corners, faces, outlines: outlines.build() };
}
