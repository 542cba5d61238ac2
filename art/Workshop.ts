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
import { type JobResult, type QueuedJob, Workers } from './Workers';
import { findWholeFont } from './wholeFont';
import type { Job } from './worker';

/** Metadata of a picture, sound or font, as written to `build/assets/<bundle>/manifest.json`. */
interface ManifestEntry {
  w: number;
  h: number;
  insets?: number[];
  url?: string;
  atlas?: string;
  x?: number;
  y?: number;
}

/** A row of `pictures.tsv`, with the address that the game loads and the cache file that holds the result. */
interface Asset {
  readonly picture: Picture;
  /** Bundle, path and extension, relative to the assets folder. */
  readonly address: string;
  readonly cacheFile: string;
  queued?: QueuedJob;
}

interface Atlas {
  readonly plan: AtlasPlan;
  readonly members: readonly Asset[];
  /** Contains a content hash, so that a page with an older manifest still cuts out the right frames. */
  readonly address: string;
  readonly cacheFile: string;
}

const build = fileURLToPath(new URL('../build/', import.meta.url));
const cacheFolder = `${build}art/`;
const assets = `${build}assets/`;

/** File extensions by family. All other families are WebP pictures. */
const EXTENSIONS: Record<string, string> = { font: 'woff2', music: 'mp3', sound: 'wav' };
/**
 * Unused files are kept this long, so that reverting a change needs no redraw and open pages still find their atlases.
 */
const KEEP_UNUSED_MS = 24 * 3600 * 1000;

const digest = (text: string) => createHash('sha1').update(text).digest('hex').slice(0, 16);

/** Hashes all source files of a family. The digest is undefined if the family has no module yet. */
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

/** Hard-links a cached file into the assets folder. */
function publish(from: string, address: string): void {
  const target = assets + address;
  if (existsSync(target) && statSync(target).ino === statSync(from).ino) return;
  replaceFile(target, file => {
    rmSync(file, { force: true });
    try {
      linkSync(from, file);
    } catch {
      // Some file systems don't support hard links.
      copyFileSync(from, file);
    }
  });
}

function writeIfChanged(address: string, text: string): void {
  const file = assets + address;
  if (existsSync(file) && readFileSync(file, 'utf8') === text) return;
  replaceFile(file, draft => writeFileSync(draft, text));
}

/** Builds the game's pictures, sounds and fonts, either all in priority order or one on demand. */
export class Workshop {
  private readonly byAddress = new Map<string, Asset>();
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
      this.byAddress.set(address, {
        picture,
        address,
        cacheFile: `${cacheFolder}${name}.${extension}`,
      });
    }
    const byPicture = new Map([...this.byAddress.values()].map(asset => [asset.picture, asset]));
    this.atlases = planAtlases([...byPicture.keys()]).map(plan => {
      const members = plan.members.map(({ picture }) => byPicture.get(picture)!);
      const name = digest(
        JSON.stringify([plan, members.map(asset => asset.cacheFile.slice(cacheFolder.length))]),
      );
      return { plan, members, address: `${plan.name}-${name}.webp`, cacheFile: `${cacheFolder}${name}.webp` };
    });
    for (const asset of this.byAddress.values())
      if (existsSync(asset.cacheFile)) publish(asset.cacheFile, asset.address);
    this.writeManifests();
  }

  /** Builds what is missing or out of date, in priority order. Returns the error messages. */
  async draw(
    isWanted: (picture: Picture) => boolean = () => true,
    onProgress: (done: number, total: number) => void = () => {},
  ): Promise<string[]> {
    const missing = [...this.byAddress.values()].filter(
      ({ picture, cacheFile }) => isWanted(picture) && !existsSync(cacheFile),
    );
    // Within a stage the largest pictures start first, so that no core idles at the end.
    const cost = ({ width, height }: Picture) => width * height || 1e7;
    const priorityOf = ({ picture }: Asset) => stageOf(picture) + 1 / (1 + cost(picture));
    let done = 0;
    if (missing.length) onProgress(0, missing.length);
    const problems = await Promise.all(
      missing.map(async asset => {
        const problem = await this.make(asset, priorityOf(asset));
        onProgress(++done, missing.length);
        return problem;
      }),
    );
    problems.push(...(await this.drawAtlases()));
    this.deleteUnused();
    return problems.filter(problem => problem !== undefined);
  }

  /**
   * Builds what the map needs before it can show any land. This takes longer than any picture, and a player who skips
   * the story reaches the map soon.
   */
  async sketchMap(): Promise<void> {
    await Promise.all([this.map.hurry(OVERVIEW.path), this.map.hurry(COASTS_PATH)]);
  }

  /** Paints the world map's tiles, at a lower priority than all pictures. */
  drawMap(onProgress: (done: number, total: number) => void = () => {}): Promise<string[]> {
    return this.map.draw(LAST_STAGE + 1, onProgress);
  }

  /** Builds one asset ahead of the queue. Returns its file, or undefined if it is unknown or fails to build. */
  async hurry(address: string): Promise<string | undefined> {
    const asset = this.byAddress.get(address);
    if (!asset) return address.startsWith('world_map/') ? this.map.hurry(address) : undefined;
    // A font subset is slow to build, so the whole font is served until then.
    if (asset.picture.family === 'font') return findWholeFont();
    const done = this.make(asset, 0);
    if (asset.queued) this.workers.hurry(asset.queued);
    return (await done) ? undefined : assets + address;
  }

  /** Every file that the game may load, relative to the assets folder. */
  listFiles(): string[] {
    const files = new Set([`world_map/${TILE_LIST.path}`, `world_map/${COASTS_PATH}`]);
    for (const [bundle, entries] of this.collectManifests()) {
      files.add(`${bundle}/manifest.json`);
      for (const { atlas, url } of Object.values(entries)) files.add(`${bundle}/${atlas ?? url}`);
    }
    return [...files];
  }

  /** Created lazily, because it reads the whole world document. */
  private get map(): MapWorkshop {
    this.openMap ??= new MapWorkshop(this.workers);
    return this.openMap;
  }

  /** Resolves to an error message on failure. */
  private make(asset: Asset, priority: number): Promise<string | undefined> {
    const { picture, address, cacheFile } = asset;
    const current = this.running.get(address);
    if (current) return current;
    const work = async () => {
      if (!existsSync(cacheFile)) {
        const { error } = await (asset.queued = this.enqueue({ file: cacheFile, picture }, priority)).result;
        if (error) return `${picture.path}: ${error}`;
      }
      publish(cacheFile, address);
      return undefined;
    };
    const started = work().finally(() => this.running.delete(address));
    this.running.set(address, started);
    return started;
  }

  private enqueue(job: Job, priority: number): QueuedJob {
    return this.workers.enqueue('./worker.ts', job, priority);
  }

  /** Builds the atlases whose members have all been drawn. */
  private async drawAtlases(): Promise<(string | undefined)[]> {
    const problems = await Promise.all(
      this.atlases.map(async ({ plan, members, address, cacheFile }) => {
        if (!members.every(asset => existsSync(asset.cacheFile))) return undefined;
        if (!existsSync(cacheFile)) {
          const files = members.map(asset => asset.cacheFile);
          const { error }: JobResult = await this.enqueue({ file: cacheFile, atlas: plan, files }, LAST_STAGE)
            .result;
          if (error) return `${plan.name}: ${error}`;
        }
        publish(cacheFile, address);
        return undefined;
      }),
    );
    this.writeManifests();
    return problems;
  }

  /** Lists every picture, drawn or not. Members of a finished atlas are listed as frames of it. */
  private collectManifests(): Map<string, Record<string, ManifestEntry>> {
    const manifests = new Map<string, Record<string, ManifestEntry>>();
    for (const { picture, address } of this.byAddress.values()) {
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
    for (const { plan, address, cacheFile } of this.atlases) {
      if (!existsSync(cacheFile)) continue;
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
      writeIfChanged(`${bundle}/manifest.json`, `{\n${lines.join(',\n')}\n}\n`);
    }
    writeIfChanged(`world_map/${TILE_LIST.path}`, `${JSON.stringify(TILE_LIST.content, null, 1)}\n`);
  }

  private deleteUnused(): void {
    const inUse = new Set([...this.byAddress.values(), ...this.atlases].map(({ cacheFile }) => cacheFile));
    for (const { address } of this.atlases) inUse.add(assets + address);
    const folders = new Set([
      cacheFolder,
      ...this.atlases.map(({ address }) => `${dirname(assets + address)}/`),
    ]);
    for (const folder of folders) {
      if (!existsSync(folder)) continue;
      for (const name of readdirSync(folder)) {
        const file = folder + name;
        if (!inUse.has(file) && Date.now() - statSync(file).mtimeMs > KEEP_UNUSED_MS)
          rmSync(file, { force: true });
      }
    }
  }
}
