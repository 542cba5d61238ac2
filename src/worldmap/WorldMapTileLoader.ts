import { clamp } from '../base/rounding';
import { Assets, type Frame, GameNode, Sprite, startTimer, Time, tween, View } from '../engine';
import type { MapCamera } from './camera/MapCamera';
import type { MapSettings } from './services/MapSettings';

/** The tiling of the painted map. All sizes are in map pixels. */
export interface TileGrid {
  readonly folder: string;
  readonly width: number;
  readonly height: number;
  readonly tileSize: number;
  /** How far a tile extends past each edge, so that no seam shows. */
  readonly bleed: number;
  readonly columns: number;
  readonly rows: number;
}

interface TilePlace {
  readonly key: string;
  readonly x: number;
  readonly y: number;
}

interface Tile {
  readonly node: GameNode;
  readonly frame: Frame;
}

interface TileRange {
  readonly minX: number;
  readonly maxX: number;
  readonly minY: number;
  readonly maxY: number;
}

const BUNDLE = 'world_map';
/** The first retry delay. It doubles after each further failure, up to a limit. */
const FIRST_RETRY_SECONDS = 2;
const LONGEST_RETRY_SECONDS = 60;
const FADE_SECONDS = 0.2;
/** Zooming out frees a whole screen of tiles, and freeing each one's texture takes time. */
const MAX_DROPS_PER_FRAME = 8;

/** Loads the map tiles in view, centre first, and caches a few that were in view before. */
export class WorldMapTileLoader {
  /** Visible and cached tiles, in order of last use. */
  private readonly tiles = new Map<string, Tile>();
  /** The tiles in view, nearest to the centre first. */
  private wanted: readonly TilePlace[] = [];
  private wantedKeys: ReadonlySet<string> = new Set();
  /** Preload requests, which have priority. */
  private readonly preloads = new Map<string, { place: TilePlace; ends: (() => void)[] }>();
  private readonly loading = new Set<string>();
  private readonly failures = new Map<string, { count: number; isResting: boolean }>();
  /** The last requested range. Null before the first request and while no tiles are wanted. */
  private range: TileRange | null = null;
  private isReleased = false;
  private isTrimQueued = false;

  constructor(
    readonly node: GameNode,
    private readonly camera: MapCamera,
    private readonly settings: MapSettings,
    private readonly grid: TileGrid,
  ) {}

  // Choosing tiles

  /** Whether the loaded tiles cover the whole view. */
  get isWhole(): boolean {
    return this.range !== null && this.wanted.every(({ key }) => this.tiles.get(key)?.node.opacity === 255);
  }

  /** Updates the tiles for the camera, or removes them all. Does nothing while the same tiles are in view. */
  refresh(areWanted: boolean): void {
    const range = areWanted || this.settings.loadAllTilesForTest ? this.getVisibleTileRange() : null;
    if (isSameRange(range, this.range)) return;
    this.range = range;
    const places = range ? sortFromMiddle(range) : [];
    this.wanted = places;
    this.wantedKeys = new Set(places.map(({ key }) => key));
    for (const [key, { node }] of this.tiles) node.active = this.wantedKeys.has(key);
    for (const { key } of places) this.touch(key);
    this.trim();
    this.pump();
  }

  private getVisibleTileRange(): TileRange {
    const { tileSize, columns, rows } = this.grid;
    const { preloadPadding, loadAllTilesForTest } = this.settings;
    if (loadAllTilesForTest) return { minX: 0, maxX: columns - 1, minY: 0, maxY: rows - 1 };
    const { visibleWidth, visibleHeight } = View;
    const first = this.camera.screenPointToMapPoint(-visibleWidth / 2, visibleHeight / 2);
    const last = this.camera.screenPointToMapPoint(visibleWidth / 2, -visibleHeight / 2);
    return {
      minX: clamp(Math.floor(first.x / tileSize) - preloadPadding, 0, columns - 1),
      maxX: clamp(Math.floor(last.x / tileSize) + preloadPadding, 0, columns - 1),
      minY: clamp(Math.floor(first.y / tileSize) - preloadPadding, 0, rows - 1),
      maxY: clamp(Math.floor(last.y / tileSize) + preloadPadding, 0, rows - 1),
    };
  }

  /** Resolves when every tile within the given radius of a point has loaded or failed. */
  async preloadAroundMapPoint(
    mapX: number,
    mapY: number,
    radius = 1,
    onProgress?: (fraction: number) => void,
  ): Promise<void> {
    const { tileSize, columns, rows } = this.grid;
    const x = clamp(Math.floor(mapX / tileSize), 0, columns - 1);
    const y = clamp(Math.floor(mapY / tileSize), 0, rows - 1);
    const places = listPlaces({
      minX: clamp(x - radius, 0, columns - 1),
      maxX: clamp(x + radius, 0, columns - 1),
      minY: clamp(y - radius, 0, rows - 1),
      maxY: clamp(y + radius, 0, rows - 1),
    });
    let done = 0;
    const ends = places.map(async place => {
      if (this.tiles.has(place.key)) this.touch(place.key);
      else await new Promise<void>(end => this.preload(place, end));
      onProgress?.(++done / places.length);
    });
    this.pump();
    await Promise.all(ends);
  }

  private preload(place: TilePlace, end: () => void): void {
    const preload = this.preloads.get(place.key);
    if (preload) preload.ends.push(end);
    else this.preloads.set(place.key, { place, ends: [end] });
  }

  // Fetching

  private pump(): void {
    while (!this.isReleased && this.loading.size < this.settings.maxConcurrentTileLoads) {
      const next = this.findNext();
      if (!next) return;
      void this.load(next);
    }
  }

  private findNext(): TilePlace | undefined {
    for (const { place } of this.preloads.values()) if (!this.loading.has(place.key)) return place;
    return this.wanted.find(
      ({ key }) => !this.tiles.has(key) && !this.loading.has(key) && !this.failures.get(key)?.isResting,
    );
  }

  private async load(place: TilePlace): Promise<void> {
    const { key } = place;
    this.loading.add(key);
    const frame = await Assets.loadFrame(`${this.grid.folder}/${key}`, BUNDLE);
    this.loading.delete(key);
    if (frame && !this.isReleased) this.add(place, frame);
    else if (!frame) this.noteFailure(key);
    this.endPreload(key);
    this.pump();
  }

  private endPreload(key: string): void {
    for (const end of this.preloads.get(key)?.ends ?? []) end();
    this.preloads.delete(key);
  }

  /** Schedules a retry, so that missing tiles appear once the network is back. */
  private noteFailure(key: string): void {
    const count = (this.failures.get(key)?.count ?? 0) + 1;
    const failure = { count, isResting: true };
    this.failures.set(key, failure);
    const tryAgain = () => {
      failure.isResting = false;
      this.pump();
    };
    startTimer(tryAgain, Math.min(LONGEST_RETRY_SECONDS, FIRST_RETRY_SECONDS * 2 ** (count - 1)));
  }

  // Display and cache

  private add({ key, x, y }: TilePlace, frame: Frame): void {
    const { width, height, tileSize, bleed } = this.grid;
    const node = this.node.addChild(new GameNode(key));
    node.setSize(tileSize + 2 * bleed, tileSize + 2 * bleed);
    node.setPosition((x + 0.5) * tileSize - width / 2, height / 2 - (y + 0.5) * tileSize);
    node.addComponent(Sprite).frame = frame;
    node.active = this.wantedKeys.has(key);
    if (node.active) {
      node.opacity = 0;
      tween(node).to(FADE_SECONDS, { opacity: 255 }).start();
    }
    Assets.retain(frame);
    this.tiles.set(key, { node, frame });
    this.failures.delete(key);
    this.trim();
  }

  private touch(key: string): void {
    const tile = this.tiles.get(key);
    if (!tile) return;
    this.tiles.delete(key);
    this.tiles.set(key, tile);
  }

  private trim(): void {
    const { maxCachedTiles } = this.settings;
    if (maxCachedTiles < 0 || this.isTrimQueued) return;
    const kept = [...this.tiles].filter(([, { node }]) => !node.active);
    const excess = Math.max(0, kept.length - maxCachedTiles);
    for (const [key, tile] of kept.slice(0, Math.min(excess, MAX_DROPS_PER_FRAME))) {
      this.tiles.delete(key);
      drop(tile);
    }
    if (excess <= MAX_DROPS_PER_FRAME) return;
    this.isTrimQueued = true;
    Time.nextFrame(() => {
      this.isTrimQueued = false;
      this.trim();
    });
  }

  releaseAll(): void {
    this.isReleased = true;
    for (const tile of this.tiles.values()) drop(tile);
    this.tiles.clear();
    for (const key of [...this.preloads.keys()]) this.endPreload(key);
  }
}

function drop({ node, frame }: Tile): void {
  node.destroy();
  Assets.release(frame);
}

function isSameRange(a: TileRange | null, b: TileRange | null): boolean {
  if (!a || !b) return a === b;
  return a.minX === b.minX && a.maxX === b.maxX && a.minY === b.minY && a.maxY === b.maxY;
}

function listPlaces({ minX, maxX, minY, maxY }: TileRange): TilePlace[] {
  const places: TilePlace[] = [];
  for (let y = minY; y <= maxY; y++) {
    for (let x = minX; x <= maxX; x++) places.push({ key: `tile_${x}_${y}`, x, y });
  }
  return places;
}

function sortFromMiddle(range: TileRange): TilePlace[] {
  const middleX = (range.minX + range.maxX) / 2;
  const middleY = (range.minY + range.maxY) / 2;
  const distance = ({ x, y }: TilePlace) => Math.abs(x - middleX) + Math.abs(y - middleY);
  return listPlaces(range).sort((a, b) => distance(a) - distance(b));
}
