import { createHash } from 'node:crypto';
import {
  copyFileSync,
  existsSync,
  linkSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type AtlasPlan, planAtlases } from './atlases';
import { familyModule, sourcesOf } from './families';
import { COASTS_PATH, MapWorkshop } from './map/MapWorkshop';
import { listMapPictures, OVERVIEW, TILE_LIST } from './map/tiles';
import { LAST_STAGE, stageOf } from './needs';
import { type Picture, readPictures } from './pictures';
import { replaceFile } from './replaceFile';
import { type Answer, type Order, Workers } from './Workers';
import type { Job } from './worker';

/** What the game knows of a picture, sound or font before it loads it: see `build/assets/<bundle>/manifest.json`. */
interface ManifestEntry {
  w: number;
  h: number;
  insets?: number[];
  url?: string;
  atlas?: string;
  x?: number;
  y?: number;
}

/** A row of the list: where its file lies for the game, and under which name what was drawn is kept. */
interface Piece {
  readonly picture: Picture;
  /** Relative to the folder of all assets: the bundle, the path, the extension. */
  readonly address: string;
  readonly made: string;
  order?: Order;
}

interface Atlas {
  readonly plan: AtlasPlan;
  readonly members: readonly Piece[];
  /** Named by its content, so that a page that still has an older manifest cuts the right pictures out. */
  readonly address: string;
  readonly made: string;
}

const build = fileURLToPath(new URL('../build/', import.meta.url));
const made = `${build}art/`;
const assets = `${build}assets/`;

/** Pictures are WebP. */
const EXTENSIONS: Record<string, string> = { font: 'woff2', music: 'mp3', sound: 'wav' };
/** Takes a while to make; until then the whole font does, only that it is five times as large. */
const STAND_INS: Record<string, string> = {
  'resources/fonts/game_kai.woff2': 'resources/fonts/game_kai_rare.woff2',
};
/** Going back to an earlier drawing costs nothing for so long, and open pages find what their manifest names. */
const KEPT_MS = 24 * 3600 * 1000;

const digest = (text: string) => createHash('sha1').update(text).digest('hex').slice(0, 16);

/** One digest for all that draws a family; none when nobody draws it yet. */
function makeFamilyDigests(): (family: string) => string | undefined {
  const shared = readFileSync(new URL('./worker.ts', import.meta.url), 'utf8');
  const known = new Map<string, string | undefined>();
  const read = (family: string) => {
    const sources = [...sourcesOf(familyModule(family))];
    if (!sources.length) return undefined;
    return digest(shared + sources.map(file => readFileSync(file, 'utf8')).join('\0'));
  };
  return family => {
    if (!known.has(family)) known.set(family, read(family));
    return known.get(family);
  };
}

/** The game's file is the drawn one itself under a second name. */
function publish(from: string, address: string): void {
  const target = assets + address;
  if (existsSync(target) && statSync(target).ino === statSync(from).ino) return;
  replaceFile(target, file => {
    rmSync(file, { force: true });
    try {
      linkSync(from, file);
    } catch {
      // Not every disk can give a file two names.
      copyFileSync(from, file);
    }
  });
}

function update(address: string, text: string): void {
  const file = assets + address;
  if (existsSync(file) && readFileSync(file, 'utf8') === text) return;
  replaceFile(file, draft => writeFileSync(draft, text));
}

/** Draws the game's pictures and makes its sounds and fonts: all of them in the order of need, or what is asked for at once. */
export class Workshop {
  private readonly pieces = new Map<string, Piece>();
  private readonly atlases: Atlas[];
  private readonly running = new Map<string, Promise<string | undefined>>();
  private openMap: MapWorkshop | undefined;

  constructor(readonly workers = new Workers()) {
    const familyDigest = makeFamilyDigests();
    for (const picture of readPictures()) {
      const source = familyDigest(picture.family);
      if (!source) continue;
      const extension = EXTENSIONS[picture.family] ?? 'webp';
      const address = `${picture.bundle}/${picture.path}.${extension}`;
      const name = digest(source + JSON.stringify(picture));
      this.pieces.set(address, { picture, address, made: `${made}${name}.${extension}` });
    }
    const byPicture = new Map([...this.pieces.values()].map(piece => [piece.picture, piece]));
    this.atlases = planAtlases([...byPicture.keys()]).map(plan => {
      const members = plan.members.map(({ picture }) => byPicture.get(picture)!);
      const name = digest(JSON.stringify([plan, members.map(piece => piece.made.slice(made.length))]));
      return { plan, members, address: `${plan.name}-${name}.webp`, made: `${made}${name}.webp` };
    });
    for (const piece of this.pieces.values()) if (existsSync(piece.made)) publish(piece.made, piece.address);
    this.writeManifests();
  }

  /** What is missing or out of date, the most needed first. Answers with what could not be made, and why. */
  async draw(
    isWanted: (picture: Picture) => boolean = () => true,
    onProgress: (done: number, total: number) => void = () => {},
  ): Promise<string[]> {
    const missing = [...this.pieces.values()].filter(
      ({ picture, made }) => isWanted(picture) && !existsSync(made),
    );
    // Within a stage the largest take longest: they begin first, so that no core waits at the end.
    const cost = ({ width, height }: Picture) => width * height || 1e7;
    const needOf = ({ picture }: Piece) => stageOf(picture) + 1 / (1 + cost(picture));
    let done = 0;
    if (missing.length) onProgress(0, missing.length);
    const problems = await Promise.all(
      missing.map(async piece => {
        const problem = await this.make(piece, needOf(piece));
        onProgress(++done, missing.length);
        return problem;
      }),
    );
    problems.push(...(await this.drawAtlases()));
    this.forgetOld();
    return problems.filter(problem => problem !== undefined);
  }

  /**
   * What the map must have before it shows any land. It takes longer than any picture, and whoever skips the story is there
   * soon.
   */
  async sketchMap(): Promise<void> {
    await Promise.all([this.map.hurry(OVERVIEW.path), this.map.hurry(COASTS_PATH)]);
  }

  /** The tiles of the world map, after all pictures. */
  drawMap(onProgress: (done: number, total: number) => void = () => {}): Promise<string[]> {
    return this.map.draw(LAST_STAGE + 1, onProgress);
  }

  /** Where the file of an address lies after all, drawn before everything else; nothing when there is no such file. */
  async hurry(address: string): Promise<string | undefined> {
    const piece = this.pieces.get(address);
    if (!piece) return address.startsWith('world_map/') ? this.map.hurry(address) : undefined;
    const standIn = STAND_INS[address];
    if (standIn) return this.hurry(standIn);
    const done = this.make(piece, 0);
    if (piece.order) this.workers.hurry(piece.order);
    return (await done) ? undefined : assets + address;
  }

  /** Every file that the game may load, relative to the folder of all assets. */
  listFiles(): string[] {
    const files = new Set([`world_map/${TILE_LIST.path}`, `world_map/${COASTS_PATH}`]);
    for (const [bundle, entries] of this.collectManifests()) {
      files.add(`${bundle}/manifest.json`);
      for (const { atlas, url } of Object.values(entries)) files.add(`${bundle}/${atlas ?? url}`);
    }
    return [...files];
  }

  /** It reads the whole world, so it opens only when it is needed. */
  private get map(): MapWorkshop {
    this.openMap ??= new MapWorkshop(this.workers);
    return this.openMap;
  }

  /** The reason when it can't be made. */
  private make(piece: Piece, need: number): Promise<string | undefined> {
    const { picture, address, made } = piece;
    const current = this.running.get(address);
    if (current) return current;
    const work = async () => {
      if (!existsSync(made)) {
        const { error } = await (piece.order = this.order({ file: made, picture }, need)).answer;
        if (error) return `${picture.path}: ${error}`;
      }
      publish(made, address);
      return undefined;
    };
    const started = work().finally(() => this.running.delete(address));
    this.running.set(address, started);
    return started;
  }

  private order(job: Job, need: number): Order {
    return this.workers.order('./worker.ts', job, need);
  }

  /** Those whose members are all there. */
  private async drawAtlases(): Promise<(string | undefined)[]> {
    const problems = await Promise.all(
      this.atlases.map(async ({ plan, members, address, made }) => {
        if (!members.every(piece => existsSync(piece.made))) return undefined;
        if (!existsSync(made)) {
          const files = members.map(piece => piece.made);
          const { error }: Answer = await this.order({ file: made, atlas: plan, files }, LAST_STAGE).answer;
          if (error) return `${plan.name}: ${error}`;
        }
        publish(made, address);
        return undefined;
      }),
    );
    this.writeManifests();
    return problems;
  }

  /** All pictures are named, drawn or not; those of a finished atlas as a part of it. */
  private collectManifests(): Map<string, Record<string, ManifestEntry>> {
    const manifests = new Map<string, Record<string, ManifestEntry>>();
    for (const { picture, address } of this.pieces.values()) {
      const { bundle, path, width, height, insets } = picture;
      const entries = manifests.get(bundle) ?? {};
      manifests.set(bundle, entries);
      entries[path] = {
        w: width,
        h: height,
        ...(insets && { insets }),
        url: address.slice(bundle.length + 1),
      };
    }
    for (const { plan, address, made } of this.atlases) {
      if (!existsSync(made)) continue;
      for (const { picture, x, y } of plan.members) {
        const entries = manifests.get(picture.bundle)!;
        const { url: _, ...entry } = entries[picture.path]!;
        entries[picture.path] = { ...entry, atlas: address.slice(picture.bundle.length + 1), x, y };
      }
    }
    Object.assign(manifests.get('world_map')!, listMapPictures());
    return manifests;
  }

  private writeManifests(): void {
    for (const [bundle, entries] of this.collectManifests()) {
      const lines = Object.entries(entries).map(entry => entry.map(part => JSON.stringify(part)).join(': '));
      update(`${bundle}/manifest.json`, `{\n${lines.join(',\n')}\n}\n`);
    }
    update(`world_map/${TILE_LIST.path}`, `${JSON.stringify(TILE_LIST.content, null, 1)}\n`);
  }

  private forgetOld(): void {
    const inUse = new Set([...this.pieces.values(), ...this.atlases].map(({ made }) => made));
    for (const { address } of this.atlases) inUse.add(assets + address);
    const folders = new Set([made, ...this.atlases.map(({ address }) => `${dirname(assets + address)}/`)]);
    for (const folder of folders) {
      if (!existsSync(folder)) continue;
      for (const name of readdirSync(folder)) {
        const file = folder + name;
        if (!inUse.has(file) && Date.now() - statSync(file).mtimeMs > KEPT_MS) rmSync(file, { force: true });
      }
    }
  }
}
