/** Side of a map tile in pixels. */
export const TILE = 256;
/** Pixels by which a tile overlaps its neighbours. */
export const BLEED = 2;
const MAP_WIDTH = 21504;
const MAP_HEIGHT = 11172;
export const COLUMNS = Math.ceil(MAP_WIDTH / TILE);
export const ROWS = Math.ceil(MAP_HEIGHT / TILE);

/** Tiles along the side of a part, the area that a worker paints in one job. */
export const PART_TILES = 4;
export const PART = TILE * PART_TILES;
/** Side of a part's thumbnail. The overview is assembled from these. */
export const THUMB = PART / 8;

export const OVERVIEW = { path: 'map_tiles/overview', width: 2048, height: 1064 };

const FOLDER = 'map_tiles/lod256';

export const tilePath = (column: number, row: number) => `${FOLDER}/tile_${column}_${row}`;

/** One tile for a whole part, used when zoomed out. */
const FAR_FOLDER = `map_tiles/lod${PART}`;
export const farTilePath = (column: number, row: number) => `${FAR_FOLDER}/tile_${column}_${row}`;

/** Parses a tile's path. For a far tile it returns the part's first tile. */
export function findTile(path: string): { column: number; row: number } | null {
  const [, x, y] = /\/tile_(\d+)_(\d+)$/.exec(path) ?? [];
  if (y === undefined) return null;
  const column = Number(x);
  const row = Number(y);
  if (path === farTilePath(column, row)) return { column: column * PART_TILES, row: row * PART_TILES };
  return path === tilePath(column, row) ? { column, row } : null;
}

/** The tile metadata that the map loads before any tile. */
export const TILE_LIST = {
  path: `${FOLDER}/manifest.json`,
  content: {
    source: 'art/map',
    width: MAP_WIDTH,
    height: MAP_HEIGHT,
    tileSize: TILE,
    bleed: BLEED,
    columns: COLUMNS,
    rows: ROWS,
    naming: 'tile_{x}_{y}.webp',
    /** The low-detail level, with larger and coarser tiles. */
    far: { folder: FAR_FOLDER, tileSize: PART, columns: COLUMNS / PART_TILES, rows: ROWS / PART_TILES },
  },
};

/** The manifest entries of the map's pictures. */
export function listMapPictures(): Record<string, { w: number; h: number; url: string }> {
  const pictures: Record<string, { w: number; h: number; url: string }> = {
    [OVERVIEW.path]: { w: OVERVIEW.width, h: OVERVIEW.height, url: `${OVERVIEW.path}.webp` },
  };
  const side = TILE + 2 * BLEED;
  for (let row = 0; row < ROWS; row++) {
    for (let column = 0; column < COLUMNS; column++) {
      const path = tilePath(column, row);
      pictures[path] = { w: side, h: side, url: `${path}.webp` };
      if (column % PART_TILES || row % PART_TILES) continue;
      const farPath = farTilePath(column / PART_TILES, row / PART_TILES);
      pictures[farPath] = { w: TILE, h: TILE, url: `${farPath}.webp` };
    }
  }
  return pictures;
}
