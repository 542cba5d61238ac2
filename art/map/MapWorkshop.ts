import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { deserialize } from 'node:v8';
import { FIXED_PURSUIT_START_CELL_IDS } from '../../src/world/cells/StartCellTable';
import type { MapPosition, WorldCellsDocument } from '../../src/world/cells/WorldCell';
import { sourcesOf } from '../families';
import { replaceFile } from '../replaceFile';
import type { Order, Workers } from '../Workers';
import { COLUMNS, findTile, OVERVIEW, PART, PART_TILES, ROWS, tilePath } from './tiles';
import { traceCoasts } from './traceCoasts';
import type { MapJob, MapTask } from './worker';

/** A square of tiles that is painted at once. */
interface Part {
  readonly column: number;
  readonly row: number;
  /** The small picture that a finished part leaves behind. */
  readonly thumb: string;
  /** From its middle to the nearest place that matters. */
  readonly distance: number;
  order?: Order;
}

const root = fileURLToPath(new URL('../../', import.meta.url));
const worldFile = `${root}assets/world_map/cells/world_cells.json`;
const assets = `${root}build/assets/world_map/`;
const made = `${root}build/map/`;
const overviewFile = `${assets}${OVERVIEW.path}.webp`;

/** How the edges of cells follow the painted shores. */
export const COASTS_PATH = 'map_tiles/coasts.json';
const coastsFile = `${assets}${COASTS_PATH}`;
const coastTracer = fileURLToPath(new URL('./traceCoasts.ts', import.meta.url));

/** The places where a new player may land. */
function listStartPlaces({ cells }: WorldCellsDocument): MapPosition[] {
  const ids = new Set(Object.values(FIXED_PURSUIT_START_CELL_IDS).flat());
  return cells.flatMap(({ id, center }) => (center && ids.has(id) ? [center] : []));
}

/** Everything painted by an earlier version of the painter, or from another world, is out of date. */
function openFolder(world: string): string {
  const hash = createHash('sha1').update(world);
  for (const file of sourcesOf(fileURLToPath(new URL('./worker.ts', import.meta.url)))) {
    hash.update(readFileSync(file));
  }
  const name = hash.digest('hex').slice(0, 16);
  mkdirSync(made + name, { recursive: true });
  for (const other of readdirSync(made)) if (other !== name) rmSync(made + other, { recursive: true });
  return `${made}${name}/`;
}

/** The last tile is written before the small picture; somebody may have cleared the folder of the game since. */
function isPainted({ column, row, thumb }: Part): boolean {
  return existsSync(thumb) && existsSync(`${assets}${tilePath(column * PART_TILES, row * PART_TILES)}.webp`);
}

/** Paints the tiles and the overview of the world map: those near some places first, or what is asked for at once. */
export class MapWorkshop {
  private readonly folder: string;
  private readonly parts: Part[] = [];
  private fields: Order | undefined;
  private sketch: Order | undefined;

  /** Without other places, those come first where a new player may land. */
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
   * Paints what is missing; breaking off loses nothing but the parts in work. Needs run from `need` up to one more.
   * Answers with what went wrong.
   */
  async draw(need = 0, onProgress: (done: number, total: number) => void = () => {}): Promise<string[]> {
    const missing = this.parts.filter(part => !isPainted(part));
    const finished = `${this.folder}overview`;
    const hasOverview = existsSync(overviewFile);
    if (!missing.length && hasOverview && existsSync(finished) && this.hasCoasts) return [];
    let done = 0;
    onProgress(0, missing.length);
    const { error } = await this.workOutFields(need).answer;
    if (error) return [error];
    if (!this.hasCoasts) this.drawCoasts();
    // Until the whole is painted, a sketch of it serves as the overview.
    const sketch = hasOverview ? undefined : this.sketchOverview(need).answer;
    const answers = await Promise.all(
      missing.map(async part => {
        const answer = await this.paint(part, need + part.distance / 1e5).answer;
        onProgress(++done, missing.length);
        return answer;
      }),
    );
    answers.push((await sketch) ?? {});
    if (answers.every(answer => !answer.error)) {
      const overview = await this.order({ thumbs: this.parts.map(({ thumb }) => thumb) }, need).answer;
      if (!overview.error) writeFileSync(finished, '');
      answers.push(overview);
    }
    return [...new Set(answers.flatMap(answer => answer.error ?? []))];
  }

  /** Where a tile or the overview lies, painted before everything else; nothing when the map has no such file. */
  async hurry(address: string): Promise<string | undefined> {
    const path = address.replace(/^world_map\//, '').replace(/\.webp$/, '');
    const isDone = async (order: Order) => {
      this.workers.hurry(order);
      return !(await order.answer).error;
    };
    if (path === COASTS_PATH) return (await isDone(this.workOutFields(0))) ? this.drawCoasts() : undefined;
    const tile = findTile(path);
    const part = tile && this.findPart(tile);
    if (!part && path !== OVERVIEW.path) return undefined;
    const file = `${assets}${path}.webp`;
    if (part ? isPainted(part) : existsSync(file)) return file;
    if (!(await isDone(this.workOutFields(0)))) return undefined;
    return (await isDone(part ? this.paint(part, 0) : this.sketchOverview(0))) ? file : undefined;
  }

  private get hasCoasts(): boolean {
    const timeOf = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0;
    return timeOf(coastsFile) > Math.max(timeOf(this.paths.fields), timeOf(coastTracer));
  }

  /** A moment's work once the fields are there. */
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

  /** What all parts are painted from. */
  private workOutFields(need: number): Order {
    const { fields } = this.paths;
    this.fields ??= existsSync(fields)
      ? { need, answer: Promise.resolve({ file: fields }) }
      : this.order({ world: worldFile }, need);
    return this.fields;
  }

  private sketchOverview(need: number): Order {
    this.sketch ??= this.order({ thumbs: null }, need);
    return this.sketch;
  }

  /** Everybody who wants a part waits for the same order. */
  private paint(part: Part, need: number): Order {
    const { column, row, thumb } = part;
    part.order ??= this.order({ column, row, thumb }, need);
    return part.order;
  }

  private order(job: MapTask, need: number): Order {
    return this.workers.order('./map/worker.ts', { ...this.paths, ...job } satisfies MapJob, need);
  }

  private get paths(): { fields: string; assets: string } {
    return { fields: `${this.folder}fields.bin`, assets };
  }
}
