/*
 * Checks loading, caching, retrying and eviction of pictures against a fake reader, without
 * network or disk. Each test installs its reader through `makeReader`, then requests assets and
 * judges by the frames returned and the number of reads. The asset store is shared by the whole
 * module, so it is emptied before each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { AssetMissingError, type AssetReader } from './AssetReader';
import { Assets } from './Assets';

/**
 * The two icons share one atlas file. `uicorn/other` begins with the letters of `ui` but lies
 * outside that folder, and the font's zero width keeps it out of folder loads.
 */
const manifest = {
  'ui/card': { w: 64, h: 64, insets: [8, 8, 8, 8], url: 'ui/card.webp' },
  'ui/icons/herb': { w: 30, h: 20, atlas: 'atlases/ui.webp', x: 100, y: 50 },
  'ui/icons/ore': { w: 30, h: 20, atlas: 'atlases/ui.webp', x: 140, y: 50 },
  'uicorn/other': { w: 9, h: 9, url: 'other.webp' },
  'fonts/kai': { w: 0, h: 0, url: 'fonts/kai.woff2' },
};

const picture = (url: string, width: number, height: number) => ({
  url,
  width,
  height,
  image: null,
  isValid: true,
});

function makeReader(changes: Partial<AssetReader> = {}) {
  const reader = {
    readJson: vi.fn(async (_url: string): Promise<unknown> => manifest),
    readPicture: vi.fn(async (url: string, width: number, height: number) => picture(url, width, height)),
    readSound: vi.fn(async (path: string) => ({ path, duration: 1, samples: null })),
    readFont: vi.fn(async (_url: string, family: string) => ({ family }) as FontFace),
    ...changes,
  };
  // Replaces the reader at once, but what is already cached stays cached.
  Assets.use({ reader, dropPicture: () => {} });
  return reader;
}

beforeEach(() => {
  // Retry pauses and the deadline run on timers, so a test must advance the clock itself to get
  // past them.
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  Assets.clear();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('Assets', () => {
  it('loads a picture once for all who ask, and one file for all pictures of an atlas', async () => {
    const reader = makeReader();
    const [first, second] = await Promise.all([
      Assets.loadFrame('ui/icons/herb'),
      Assets.loadFrame('ui/icons/herb'),
    ]);
    const ore = await Assets.loadFrame('ui/icons/ore');
    expect(first).toBe(second);
    expect(Assets.getFrame('ui/icons/herb')).toBe(first);
    expect(ore!.source).toBe(first!.source);
    expect(reader.readPicture).toHaveBeenCalledOnce();
    expect(first).toMatchObject({ x: 100, y: 50, width: 30, height: 20 });
  });

  it('tries again after a failure, but not for a file that is not there', async () => {
    const readPicture = vi.fn(async (url: string) => picture(url, 64, 64));
    readPicture.mockRejectedValueOnce(new Error('torn'));
    makeReader({ readPicture });
    const loading = Assets.loadFrame('ui/card');
    // The first retry comes 250 ms after the failure, well within this second.
    await vi.advanceTimersByTimeAsync(1000);
    expect((await loading)?.insets).toEqual([8, 8, 8, 8]);
    expect(readPicture).toHaveBeenCalledTimes(2);

    readPicture.mockReset().mockRejectedValue(new AssetMissingError('gone'));
    // Nothing advances the clock here: a retry would leave this await hanging, so a missing file
    // has to fail on its first attempt.
    expect(await Assets.loadFrame('uicorn/other')).toBeNull();
    expect(readPicture).toHaveBeenCalledOnce();
    expect(await Assets.loadFrame('ui/unknown')).toBeNull();
  });

  it('ends by a deadline when nothing ever arrives, and can be asked again', async () => {
    const readPicture = vi.fn(() => new Promise<never>(() => {}));
    makeReader({ readPicture });
    const loading = Assets.loadFrame('ui/card');
    // Well past the 20 s deadline, which settles the load with null and removes it from the
    // running ones. The failure isn't cached, so the next request reads again.
    await vi.advanceTimersByTimeAsync(60_000);
    expect(await loading).toBeNull();
    expect(Assets.pending).toBe(0);
    makeReader();
    expect(await Assets.loadFrame('ui/card')).not.toBeNull();
  });

  it('loads the pictures of a folder and reports its progress', async () => {
    makeReader();
    const progress: string[] = [];
    const frames = await Assets.loadFolder('ui', (done, total) => progress.push(`${done}/${total}`));
    // Frames keep the manifest's order, whichever load finishes first, while progress counts
    // completions.
    expect(frames.map(frame => frame.path)).toEqual(['ui/card', 'ui/icons/herb', 'ui/icons/ore']);
    expect(progress).toEqual(['1/3', '2/3', '3/3']);
  });

  it('cuts within the picture and within what was cut before', async () => {
    makeReader();
    const herb = (await Assets.loadFrame('ui/icons/herb'))!;
    // Starting 10 into a picture 30 wide leaves 20 of the 100 requested. The second cut starts 5
    // too far left, so only 5 of its 10 units remain, and x stays at 110.
    const part = herb.cut(10, 5, 100, 10);
    expect(part).toMatchObject({ x: 110, y: 55, width: 20, height: 10, insets: null });
    expect(part.cut(-5, 2, 10, 3)).toMatchObject({ x: 110, y: 57, width: 5, height: 3 });
  });

  it('lets released pictures go only when they take much room, the oldest first', async () => {
    const large = Object.fromEntries(
      Array.from({ length: 8 }, (_, i) => [`tile_${i}`, { w: 1024, h: 1024, url: `${i}.webp` }]),
    );
    makeReader({ readJson: async () => large });
    const tiles = (await Assets.loadFolder('')).slice(0, 8);
    for (const tile of tiles) Assets.retain(tile);
    Assets.retain(tiles[0]!);
    // Each tile takes 1024 × 1024 × 4 bytes, or 4 MiB, and idle pictures may fill 24 MiB. The
    // first tile was retained twice and is still held after this loop. The other seven would
    // occupy 28 MiB, so the last release evicts the one idle longest, `tile_1`, and the remaining
    // six fit exactly.
    for (const tile of tiles) Assets.release(tile);
    expect(tiles.map(tile => tile.isValid)).toEqual([true, false, true, true, true, true, true, true]);
    expect(Assets.getFrame('tile_1')).toBeNull();
    expect(await Assets.loadFrame('tile_1')).not.toBe(tiles[1]);
  });
});
