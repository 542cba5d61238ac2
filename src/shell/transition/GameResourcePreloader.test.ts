/*
 * Checks which assets `preloadForScene` asks for and which progress it reports, with a fake clock
 * and with font and asset loading replaced by stubs that succeed at once. `preload` runs one scene
 * to its end and returns the reports. Single cases replace a stub to imitate missing or stuck
 * assets.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Assets } from '../../engine';
import { FontManager } from '../../ui/FontManager';
import { GameResourcePreloader, type PreloadOptions } from './GameResourcePreloader';

/**
 * The preloader checks just whether a picture is truthy, so an empty object will do.
 */
const picture = {} as never;
const never = new Promise<never>(() => {});

/** Returns every progress report. */
async function preload(sceneName: string, options?: PreloadOptions): Promise<[number, string][]> {
  const reports: [number, string][] = [];
  const done = GameResourcePreloader.preloadForScene(
    sceneName,
    (fraction, status) => reports.push([Math.round(fraction * 1000) / 1000, status]),
    options,
  );
  // Longer than the preloader's budget of 3500 ms, so that even a stuck load is given up before
  // `done` is awaited.
  await vi.advanceTimersByTimeAsync(10_000);
  await done;
  return reports;
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(FontManager, 'ensureLoaded').mockResolvedValue(null);
  vi.spyOn(Assets, 'loadFrame').mockResolvedValue(picture);
  vi.spyOn(Assets, 'loadFolder').mockResolvedValue([]);
  vi.spyOn(Assets, 'loadJson').mockResolvedValue({});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('what is fetched before a scene', () => {
  it('is the font alone for the menu', async () => {
    expect(await preload('MainMenuScene')).toEqual([
      [0, '加载游戏字体'],
      [1, '加载游戏字体'],
      [1, '资源准备完成'],
    ]);
  });

  it('includes the faces of the loaded game, each once', async () => {
    const reports = await preload('WorldMapPreview', {
      additionalSpritePaths: ['a', 'b', 'a'],
      additionalSpriteStatus: '加载成员头像',
    });
    // The faces are the fourth of five tasks, which gives them the stretch from 3/5 to 4/5; two
    // distinct paths make steps of 0.1.
    expect(reports.filter(([, status]) => status === '加载成员头像').map(([fraction]) => fraction)).toEqual([
      0.6, 0.7, 0.8,
    ]);
    expect(reports.at(-2)).toEqual([1, '准备大世界数据']);
    expect(vi.mocked(Assets.loadFrame).mock.calls.filter(([path]) => path === 'a')).toHaveLength(1);
  });

  it('goes on past what is missing', async () => {
    vi.mocked(Assets.loadFrame).mockResolvedValue(null);
    const reports = await preload('WuFengScene');
    expect(reports.at(-1)).toEqual([1, '资源准备完成']);
    const warnings = vi.mocked(console.warn).mock.calls.map(([message]) => message as string);
    // The common pictures are required, so their task fails as a whole with one warning, while the
    // two optional ones warn one by one.
    expect(warnings[0]).toContain('资源预热失败，继续进入场景: 加载公共界面');
    expect(warnings.filter(message => message.includes('可选资源加载失败'))).toHaveLength(2);
  });

  it('is given up when it takes too long, and says nothing afterwards', async () => {
    let report: (done: number, total: number) => void = () => {};
    vi.mocked(Assets.loadFolder).mockImplementation((_path, onProgress) => {
      report = onProgress!;
      return never;
    });
    const reports = await preload('SectBaseScene');
    // `reports` is still the array that the callback fills, so a late report would show up as its
    // last entry.
    report(1, 2);
    expect(reports.at(-1)).toEqual([1, '跳过慢资源，进入场景']);
    // The first folder uses up the budget, so the folder of the peaks is not requested.
    expect(Assets.loadFolder).toHaveBeenCalledTimes(1);
  });
});
