import { withDeadline } from '../../base/withDeadline';
import { AssetMissingError, type AssetReader } from './AssetReader';
import { Frame, type Insets, type PictureSource } from './Frame';
import { NodeAssetReader } from './NodeAssetReader';
import type { Sound } from './Sound';

export { Frame } from './Frame';
export type { Sound } from './Sound';

interface ManifestEntry {
  w: number;
  h: number;
  insets?: Insets;
  /** Relative to the bundle's folder. */
  url?: string;
  /** The atlas that contains this picture, and the position within it. */
  atlas?: string;
  x?: number;
  y?: number;
}

type Manifest = Record<string, ManifestEntry>;

const DEFAULT_BUNDLE = 'resources';
/** A load that takes longer fails, so that nothing waits forever. */
const DEADLINE_MS = 20_000;
const RETRY_DELAYS_MS = [250, 750];
/** Released pictures stay cached until they take up more memory than this. */
const IDLE_PICTURE_BYTES = 24 * 1024 * 1024;
const PARALLEL_FOLDER_LOADS = 8;

/** In a browser the reader is set when the page opens; earlier requests wait for it. */
let setReader: (reader: AssetReader) => void = () => {};
let reader: Promise<AssetReader> =
  typeof document === 'undefined'
    ? Promise.resolve(new NodeAssetReader())
    : new Promise(resolve => {
        setReader = resolve;
      });
let dropPicture: (source: PictureSource) => void = () => {};

const running = new Map<string, Promise<unknown>>();
const manifests = new Map<string, Manifest>();
const frames = new Map<string, Frame>();
const sources = new Map<string, PictureSource>();
const documents = new Map<string, unknown>();
const sounds = new Map<string, Sound>();
const fonts = new Map<string, FontFace>();
const holders = new Map<PictureSource, number>();
/** In the order of their release, the oldest first. */
const idle = new Set<PictureSource>();

const wait = (milliseconds: number) => new Promise<void>(resolve => setTimeout(resolve, milliseconds));

/** Concurrent requests for the same key share one promise. */
function shared<T>(key: string, load: () => Promise<T>): Promise<T> {
  const current = running.get(key) as Promise<T> | undefined;
  if (current) return current;
  const started = load().finally(() => running.delete(key));
  running.set(key, started);
  return started;
}

/** Retries after a failure, and gives up at the deadline even if the reader never settles. */
async function attempt<T>(
  what: string,
  read: (from: AssetReader) => Promise<T>,
  retries = RETRY_DELAYS_MS,
): Promise<T | null> {
  let over = false;
  const tries = async (): Promise<T | null> => {
    for (let round = 0; !over; round++) {
      try {
        return await read(await reader);
      } catch (error) {
        if (over) break;
        if (error instanceof AssetMissingError || round >= retries.length) {
          console.warn(
            `[Assets] ${what} could not be loaded.`,
            error instanceof Error ? error.message : error,
          );
          break;
        }
        await wait(retries[round]!);
      }
    }
    return null;
  };
  return withDeadline(tries(), DEADLINE_MS, () => {
    over = true;
    console.warn(`[Assets] ${what} did not arrive within ${DEADLINE_MS / 1000} s.`);
    return null;
  });
}

const bundleUrl = (bundle: string, file: string) => `assets/${bundle}/${file}`;

const fileOf = (entry: ManifestEntry) => entry.atlas ?? entry.url ?? '';

function loadManifest(bundle: string): Promise<Manifest | null> {
  const known = manifests.get(bundle);
  if (known) return Promise.resolve(known);
  return shared(`manifest:${bundle}`, async () => {
    const url = bundleUrl(bundle, 'manifest.json');
    const manifest = (await attempt(url, from => from.readJson(url))) as Manifest | null;
    if (manifest) manifests.set(bundle, manifest);
    return manifest;
  });
}

function loadSource(
  url: string,
  { w, h }: ManifestEntry,
  keepsPixels: boolean,
): Promise<PictureSource | null> {
  const known = sources.get(url);
  if (known) return Promise.resolve(known);
  return shared(`picture:${url}`, async () => {
    const source = await attempt(url, from => from.readPicture(url, w, h, keepsPixels));
    if (source) sources.set(url, source);
    return source;
  });
}

function forget(source: PictureSource): void {
  source.isValid = false;
  idle.delete(source);
  holders.delete(source);
  sources.delete(source.url);
  for (const [key, frame] of frames) if (frame.source === source) frames.delete(key);
  dropPicture(source);
}

function evictIdlePictures(): void {
  let bytes = 0;
  for (const source of idle) bytes += source.width * source.height * 4;
  for (const source of idle) {
    if (bytes <= IDLE_PICTURE_BYTES) break;
    bytes -= source.width * source.height * 4;
    forget(source);
  }
}

/** Finds the file of a sound or font in the default bundle. */
async function findFile(path: string): Promise<string | null> {
  const entry = (await loadManifest(DEFAULT_BUNDLE))?.[path];
  if (entry) return bundleUrl(DEFAULT_BUNDLE, fileOf(entry));
  console.warn(`[Assets] ${DEFAULT_BUNDLE} has no file "${path}".`);
  return null;
}

/** Loads assets by path and bundle. Loads are deduplicated, retried and always settle; null means failure. */
export const Assets = {
  /** Sets the reader, or the renderer's callback for freeing a picture. */
  use(options: { reader?: AssetReader; dropPicture?: (source: PictureSource) => void }): void {
    if (options.reader) {
      setReader(options.reader);
      reader = Promise.resolve(options.reader);
    }
    dropPicture = options.dropPicture ?? dropPicture;
  },

  /** Forgets everything that was loaded (tests). */
  clear(): void {
    for (const store of [running, manifests, frames, sources, documents, sounds, fonts, holders, idle]) {
      store.clear();
    }
  },

  /** The number of loads in progress. */
  get pending(): number {
    return running.size;
  },

  /**
   * `keepsPixels` has a large picture decoded in the background, so that showing it doesn't stall an animation. That
   * costs memory, so the caller should `retain` and `release` it.
   */
  async loadFrame(
    path: string,
    bundle = DEFAULT_BUNDLE,
    { keepsPixels = false } = {},
  ): Promise<Frame | null> {
    const key = `${bundle}:${path}`;
    const known = frames.get(key);
    if (known) return known;
    return shared(`frame:${key}`, async () => {
      const entry = (await loadManifest(bundle))?.[path];
      if (!entry) {
        console.warn(`[Assets] ${bundle} has no picture "${path}".`);
        return null;
      }
      const source = await loadSource(bundleUrl(bundle, fileOf(entry)), entry, keepsPixels);
      if (!source) return null;
      const frame = new Frame(
        path,
        source,
        entry.x ?? 0,
        entry.y ?? 0,
        entry.w,
        entry.h,
        entry.insets ?? null,
      );
      frames.set(key, frame);
      return frame;
    });
  },

  /** Returns a frame only if it is already loaded. */
  getFrame(path: string, bundle = DEFAULT_BUNDLE): Frame | null {
    return frames.get(`${bundle}:${path}`) ?? null;
  },

  /** Every picture below a folder; those that failed are left out. */
  async loadFolder(
    path: string,
    onProgress?: (done: number, total: number) => void,
    bundle = DEFAULT_BUNDLE,
  ): Promise<Frame[]> {
    const manifest = (await loadManifest(bundle)) ?? {};
    const prefix = path === '' ? '' : `${path}/`;
    const paths = Object.keys(manifest).filter(key => key.startsWith(prefix) && manifest[key]!.w > 0);
    const loaded: (Frame | null)[] = [];
    let next = 0;
    let done = 0;
    const work = async () => {
      while (next < paths.length) {
        const index = next++;
        loaded[index] = await Assets.loadFrame(paths[index]!, bundle);
        onProgress?.(++done, paths.length);
      }
    };
    await Promise.all(Array.from({ length: PARALLEL_FOLDER_LOADS }, work));
    return loaded.filter(frame => frame !== null);
  },

  /** The document is shared between callers and must not be modified. */
  async loadJson<T>(path: string, bundle = DEFAULT_BUNDLE): Promise<T | null> {
    const url = bundleUrl(bundle, `${path}.json`);
    if (documents.has(url)) return documents.get(url) as T;
    return shared(`json:${url}`, async () => {
      const document = await attempt(url, from => from.readJson(url));
      if (document !== null) documents.set(url, document);
      return document as T | null;
    });
  },

  async loadSound(path: string): Promise<Sound | null> {
    const known = sounds.get(path);
    if (known) return known;
    return shared(`sound:${path}`, async () => {
      const url = await findFile(path);
      if (!url) return null;
      const sound = await attempt(path, from => from.readSound(url));
      if (sound) sounds.set(path, sound);
      return sound;
    });
  },

  /** Makes a single attempt; retrying is up to the caller. */
  async loadFont(path: string): Promise<FontFace | null> {
    const known = fonts.get(path);
    if (known) return known;
    return shared(`font:${path}`, async () => {
      const url = await findFile(path);
      if (!url) return null;
      const family = path.slice(path.lastIndexOf('/') + 1);
      const font = await attempt(path, from => from.readFont(url, family), []);
      if (font) fonts.set(path, font);
      return font;
    });
  },

  /** Reference counting: a retained picture may be evicted after its last release. Others are never evicted. */
  retain(frame: Frame): void {
    idle.delete(frame.source);
    holders.set(frame.source, (holders.get(frame.source) ?? 0) + 1);
  },

  release(frame: Frame): void {
    const count = holders.get(frame.source);
    if (!count) return;
    if (count > 1) {
      holders.set(frame.source, count - 1);
      return;
    }
    holders.delete(frame.source);
    idle.add(frame.source);
    evictIdlePictures();
  },
};
