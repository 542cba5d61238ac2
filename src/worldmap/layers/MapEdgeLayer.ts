import { type Point, packColor, rgb, Triangles } from '../../engine';
import { MapLayer } from '../MapLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** The night sea beyond the known world, as dark as what the fog hides. */
const BEYOND = rgb(20, 31, 37);
/** In pixels of the map: the world begins to fade so far within its edge, and is surrounded that far. */
const FADE = 420;
const REACH = 60_000;

/** Lets the world end in darkness instead of at a cut. */
export class MapEdgeLayer extends MapLayer {
  constructor(map: WorldMapTilePreview) {
    super(map, 'MapEdgeLayer');
  }

  /** Three frames, one in the other: clear, dark, and dark far out. */
  override create(): void {
    const { width, height } = this.map.camera;
    const frames = [-FADE, 0, REACH].map(distance =>
      cornersAround(width / 2 + distance, height / 2 + distance),
    );
    const indices: number[] = [];
    for (let ring = 0; ring < frames.length - 1; ring++) {
      for (let side = 0; side < 4; side++) {
        const a = ring * 4 + side;
        const b = ring * 4 + ((side + 1) % 4);
        indices.push(a, b, b + 4, a, b + 4, a + 4);
      }
    }
    const drawing = this.node.addComponent(Triangles);
    const positions = frames.flat().flatMap(({ x, y }) => [x, y]);
    drawing.shape = { positions: new Float32Array(positions), indices: new Uint32Array(indices) };
    drawing.colors.fill(packColor(BEYOND), 4);
    drawing.recolor();
  }
}

function cornersAround(x: number, y: number): Point[] {
  return [
    { x: -x, y: -y },
    { x, y: -y },
    { x, y },
    { x: -x, y },
  ];
}
