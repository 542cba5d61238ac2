/*
 * Renders a world to a PNG in one pass over its cells, each filled with its terrain's colour and
 * shaded by relief or water depth. With showsForces set, owned land is tinted on top and small
 * dots mark places afterwards. Coordinates stay in map units throughout, because the canvas
 * context itself is scaled down once at the start.
 */
import { writeFileSync } from 'node:fs';
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import { FIXED_PURSUIT_START_CELL_IDS } from '../../src/world/cells/StartCellTable';
import type { WorldCell } from '../../src/world/cells/WorldCell';
import type { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { FORCE_COLORS } from '../../src/world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../src/world/forces/ForceTerritoryService';
import type { TerrainCategory } from '../../src/world/terrain/TerrainCategory';

const COLORS: Readonly<Record<TerrainCategory, readonly [number, number, number]>> = {
  plain: [206, 198, 146],
  hill: [183, 166, 118],
  mountain: [128, 120, 118],
  forest: [112, 146, 98],
  wetland: [120, 160, 140],
  desert: [226, 196, 130],
  snowfield: [232, 236, 238],
  glacier: [176, 210, 228],
  volcano: [176, 62, 42],
  canyon: [164, 116, 84],
  coast: [222, 208, 160],
  water: [124, 156, 174],
};

function trace(context: SKRSContext2D, { polygon }: WorldCell): void {
  context.beginPath();
  // The first lineTo after beginPath acts as a moveTo, so no separate start point is needed.
  for (const [x, y] of polygon) context.lineTo(x, y);
  context.closePath();
}

/** Draws a simple preview of a generated world; the game's map is painted in `art/`. */
export function drawWorld(world: WorldMapCellData, file: string, scale: number, showsForces: boolean): void {
  const canvas = createCanvas(Math.round(world.mapWidth * scale), Math.round(world.mapHeight * scale));
  const context = canvas.getContext('2d');
  context.scale(scale, scale);
  context.lineWidth = 10;
  for (const cell of world.getCells()) {
    const terrain = world.getTerrainCategory(cell);
    // Light from the north-west: a slope that falls towards it is bright.
    const slope = cell.neighbors.reduce((sum, index) => {
      const other = world.getCellByIndex(index)!;
      // Positive for a neighbour to the south-east, since y grows downwards. Higher ground there
      // means that this cell faces the light.
      const side = Math.sign(other.center![0] - cell.center![0] + other.center![1] - cell.center![1]);
      return sum + (other.isWater || cell.isWater ? 0 : side * (other.height! - cell.height!));
    }, 0);
    // Water at height 17 gets 1.03 and at height 2 gets 0.88. On land a slope sum of 42 gives 1.1,
    // and the clamp keeps shades from 0.78 to 1.22.
    const shade = cell.isWater ? 0.86 + cell.height! / 100 : 1 + Math.max(-0.22, Math.min(0.22, slope / 420));
    const channels = COLORS[terrain].map(value => Math.min(255, Math.round(value * shade)));
    // The outline has the fill's colour and covers the thin seams between neighbouring polygons.
    context.fillStyle = context.strokeStyle = `rgb(${channels.join()})`;
    trace(context, cell);
    context.fill();
    context.stroke();
    if (showsForces && !cell.isWater && cell.owner !== 'none') {
      // Padding keeps leading zeros, so 0xff00 becomes 00ff00. The suffix 99 is an opacity of 60
      // percent, which lets the relief show through.
      context.fillStyle = `#${FORCE_COLORS[cell.owner]!.toString(16).padStart(6, '0')}99`;
      context.fill();
    }
  }
  // The marks come after all cells, or later cells would paint over them.
  if (showsForces) markPlaces(context, world);
  writeFileSync(file, canvas.toBuffer('image/png'));
}

function markPlaces(context: SKRSContext2D, world: WorldMapCellData): void {
  const mark = (x: number, y: number, radius: number, color: string) => {
    context.beginPath();
    context.arc(x, y, radius, 0, 2 * Math.PI);
    context.fillStyle = color;
    context.fill();
  };
  for (const forceId of Object.keys(FORCE_COLORS)) {
    const seat = ForceTerritoryService.getForceHeadquartersLocation(forceId);
    if (seat) mark(seat.x, seat.y, 45, '#222');
  }
  // The set draws a cell once even if several lists name it.
  for (const cellId of new Set(Object.values(FIXED_PURSUIT_START_CELL_IDS).flat())) {
    const center = world.getCellById(cellId)?.center;
    if (center) mark(center[0], center[1], 80, '#e01020');
  }
}
