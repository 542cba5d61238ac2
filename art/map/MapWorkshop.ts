import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { deserialize } from 'node:v8';
import { FIXED_PURSUIT_START_CELL_IDS } from '../../src/world/cells/StartCellTable';
import type { MapPosition, WorldCellsDocument } from '../../src/world/cells/WorldCell';
import { sourcesOf } from '../families';
import { replaceFile } from '../replaceFile';
import type { QueuedJob, Workers } from '../Workers';
import { COLUMNS, findTile, OVERVIEW, PART, PART_TILES, ROWS, tilePath } from './tiles';
import { traceCoasts } from './traceCoasts';
import type { MapJob, MapTask } from './worker';

/** A square of tiles that is painted in one job. */
interface Part {
  readonly column: number;
  readonly row: number;
  /** The thumbnail file, written when the part is finished. */
  readonly thumb: string;
  /** Distance from the part's centre to the nearest place that is painted first. */
  readonly distance: number;
  queued?: QueuedJob;
}

const root = fileURLToPath(new URL('../../', import.meta.url));
const worldFile = `${root}assets/world_map/cells/world_cells.json`;
const assets = `${root}build/assets/world_map/`;
const cacheFolder = `${root}build/map/`;
const overviewFile = `${assets}${OVERVIEW.path}.webp`;

/** Cell outlines fitted to the painted shores. */
export const COASTS_PATH = 'map_tiles/coasts.json';
const coastsFile = `${assets}${COASTS_PATH}`;
const coastTracer = fileURLToPath(new URL('./traceCoasts.ts', import.meta.url));

/** The positions where a new sect can start. */
function listStartPlaces({ cells }: WorldCellsDocument): MapPosition[] {
  const ids = new Set(Object.values(FIXED_PURSUIT_START_CELL_IDS).flat());
  return cells.flatMap(({ id, center }) => (center && ids.has(id) ? [center] : []));
}

/** Returns the cache folder for this world and painter version, and deletes all others. */
function openFolder(world: string): string {
  const hash = createHash('sha1').update(world);
  for (const file of sourcesOf(fileURLToPath(new URL('./worker.ts', import.meta.url)))) {
    hash.update(readFileSync(file));
  }
  const name = hash.digest('hex').slice(0, 16);
  mkdirSync(cacheFolder + name, { recursive: true });
  for (const other of readdirSync(cacheFolder))
    if (other !== name) rmSync(cacheFolder + other, { recursive: true });
  return `${cacheFolder}${name}/`;
}

/** The thumbnail is written after the tiles. A tile is checked too, in case the assets folder was cleared since. */
function isPainted({ column, row, thumb }: Part): boolean {
  return existsSync(thumb) && existsSync(`${assets}${tilePath(column * PART_TILES, row * PART_TILES)}.webp`);
}

/** Paints the world map's tiles and overview, either nearest to given places first or on demand. */
export class MapWorkshop {
  private readonly folder: string;
  private readonly parts: Part[] = [];
  private fields: QueuedJob | undefined;
  private sketch: QueuedJob | undefined;

  /** `places` are painted first. They default to the sect's start positions. */
  constructor(
    private readonly workers: Workers,
    places?: readonly MapPosition[],
  ) {
    const text = readFileSync(worldFile, 'utf8');
    const near = places ?? listStartPlaces(JSON.parse(text));
    this.folder = openFolder(text);
    for (let row = 0; row < ROWS / PART_TILES; row++) {
      for (let column = 0; column < COLUMNS / PART_TILES; column++) {
        const distances = near.map(([x, y]) => Math.hypot(x - (column + 0.5) * PART, y - (row + 0.5) * PART));
        const thumb = `${this.folder}${column}_${row}.rgba`;
        this.parts.push({ column, row, thumb, distance: Math.min(...distances) });
      }
    }
  }

  /**
   * Paints the missing parts, at priorities from `priority` to `priority + 1`. An interruption loses only the parts in
   * progress. Returns the error messages.
   */
  async draw(priority = 0, onProgress: (done: number, total: number) => void = () => {}): Promise<string[]> {
    const missing = this.parts.filter(part => !isPainted(part));
    const finished = `${this.folder}overview`;
    const hasOverview = existsSync(overviewFile);
    if (!missing.length && hasOverview && existsSync(finished) && this.hasCoasts) return [];
    let done = 0;
    onProgress(0, missing.length);
    const { error } = await this.computeFields(priority).result;
    if (error) return [error];
    if (!this.hasCoasts) this.drawCoasts();
    // A sketch serves as the overview until all parts are painted.
    const sketch = hasOverview ? undefined : this.sketchOverview(priority).result;
    const results = await Promise.all(
      missing.map(async part => {
        const result = await this.paint(part, priority + part.distance / 1e5).result;
        onProgress(++done, missing.length);
        return result;
      }),
    );
    results.push((await sketch) ?? {});
    if (results.every(result => !result.error)) {
      const overview = await this.enqueue({ thumbs: this.parts.map(({ thumb }) => thumb) }, priority).result;
      if (!overview.error) writeFileSync(finished, '');
      results.push(overview);
    }
    return [...new Set(results.flatMap(result => result.error ?? []))];
  }

  /** Paints a tile or the overview ahead of the queue. Returns its file, or undefined if it is unknown or fails. */
  async hurry(address: string): Promise<string | undefined> {
    const path = address.replace(/^world_map\//, '').replace(/\.webp$/, '');
    const isDone = async (queued: QueuedJob) => {
      this.workers.hurry(queued);
      return !(await queued.result).error;
    };
    if (path === COASTS_PATH) return (await isDone(this.computeFields(0))) ? this.drawCoasts() : undefined;
    const tile = findTile(path);
    const part = tile && this.findPart(tile);
    if (!part && path !== OVERVIEW.path) return undefined;
    const file = `${assets}${path}.webp`;
    if (part ? isPainted(part) : existsSync(file)) return file;
    if (!(await isDone(this.computeFields(0)))) return undefined;
    return (await isDone(part ? this.paint(part, 0) : this.sketchOverview(0))) ? file : undefined;
  }

  private get hasCoasts(): boolean {
    const timeOf = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
    return timeOf(coastsFile) > Math.max(timeOf(this.paths.fields), timeOf(coastTracer));
  }

  /** Needs the fields. It is fast enough to run without a worker. */
  private drawCoasts(): string {
    const { cells }: WorldCellsDocument = JSON.parse(readFileSync(worldFile, 'utf8'));
    const coasts = traceCoasts(cells, deserialize(readFileSync(this.paths.fields)));
    replaceFile(coastsFile, draft => writeFileSync(draft, JSON.stringify(coasts)));
    return coastsFile;
  }

  private findPart(tile: { column: number; row: number }): Part | undefined {
    const column = Math.floor(tile.column / PART_TILES);
    const row = Math.floor(tile.row / PART_TILES);
    return this.parts.find(part => part.column === column && part.row === row);
  }

  /** Every part is painted from these fields. */
  private computeFields(priority: number): QueuedJob {
    const { fields } = this.paths;
    this.fields ??= existsSync(fields)
      ? { priority, result: Promise.resolve({ file: fields }) }
      : this.enqueue({ world: worldFile }, priority);
    return this.fields;
  }

  private sketchOverview(priority: number): QueuedJob {
    this.sketch ??= this.enqueue({ thumbs: null }, priority);
    return this.sketch;
  }

  /** All requests for a part share one job. */
  private paint(part: Part, priority: number): QueuedJob {
    const { column, row, thumb } = part;
    part.queued ??= this.enqueue({ column, row, thumb }, priority);
    return part.queued;
  }

  private enqueue(job: MapTask, priority: number): QueuedJob {
    return this.workers.enqueue('./map/worker.ts', { ...this.paths, ...job } satisfies MapJob, priority);
  }

  private get paths(): { fields: string; assets: string } {
    return { fields: `${this.folder}fields.bin`, assets };
  }
}
