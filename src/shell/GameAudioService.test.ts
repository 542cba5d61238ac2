/*
 * Runs the audio service on an in-memory settings driver, an output that records its voices, and
 * music loads that finish when a test says so. The service keeps its state in statics, so
 * `startGame` imports it afresh and empties `voices` and `arrivals`. Stored settings have to be in
 * the driver before that call, and `settle` gives the promise chains time to run between steps.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MemoryTextDriver } from '../core/storage/MemoryTextDriver';
import type { AudioSettings } from './GameAudioService';

let driver: MemoryTextDriver;
// The factory reads `driver` when a driver is asked for, not when the mock is set up, so the one
// made in `beforeEach` is used.
vi.mock('../core/storage/PlatformStorage', () => ({ createTextDriver: () => driver }));

const SETTINGS = 'settings/audio.json';
const MAIN = 'audio/bgm/main_theme';
const WORLD = 'audio/bgm/xianxia_battle_rhyme';

/** Every sound that was started, with its volume. */
let voices: { path: string; volume: number; playing: boolean }[];
/** Completes the load of a clip, by path. */
let arrivals: Record<string, () => void>;

/** Imports a fresh service, as at the start of the program. */
async function startGame(unlocked = Promise.resolve()) {
  vi.resetModules();
  // Imported after the reset, so that the test and the service share one engine. Spies on a copy
  // imported earlier wouldn't reach the service.
  const engine = await import('../engine');
  const { GameAudioService: audio } = await import('./GameAudioService');
  voices = [];
  arrivals = {};
  vi.spyOn(engine.Assets, 'loadSound').mockImplementation(
    path =>
      new Promise(resolve => {
        const sound = { path, duration: 60, samples: null };
        // Effects arrive at once, while a music clip waits until the test calls its entry in
        // `arrivals`.
        if (path.startsWith('audio/sfx')) resolve(sound);
        else arrivals[path] = () => resolve(sound);
      }),
  );
  engine.AudioSource.output = {
    unlocked,
    play(clip, { volume }) {
      const voice = { path: clip.path, volume, playing: true, position: 7, stop: () => {} };
      voice.stop = () => {
        voice.playing = false;
      };
      voices.push(voice);
      return voice;
    },
  };
  return { audio, engine };
}

const settle = () => new Promise(resolve => setTimeout(resolve, 5));
const playingPaths = () => voices.filter(voice => voice.playing).map(({ path }) => path);

beforeEach(() => {
  driver = new MemoryTextDriver();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => void vi.restoreAllMocks());

describe('audio settings', () => {
  // A missing field and an unusable one differ. Without `musicVolume` the default 0.5 applies, but
  // the text '0.3' is not taken as a number and gives 0. The text 'false' is no flag, so the
  // default true remains.
  it.each<[string, object | string, Partial<AudioSettings>]>([
    ['missing fields', { musicEnabled: false }, { musicEnabled: false, musicVolume: 0.5, sfxVolume: 0.8 }],
    [
      'texts for values',
      { musicVolume: '0.3', musicEnabled: 'false' },
      { musicVolume: 0, musicEnabled: true },
    ],
    ['values out of range', { musicVolume: 1.7, sfxVolume: -2 }, { musicVolume: 1, sfxVolume: 0 }],
    ['a broken file', '{"musicVolume":', { musicVolume: 0.5, musicEnabled: true }],
    ['no object', 'null', { musicVolume: 0.5, sfxEnabled: true }],
  ])('are read from %s', async (_case, stored, expected) => {
    // Strings are stored as they are, so that broken JSON reaches the parser; objects are
    // serialised first.
    await driver.writeText(SETTINGS, typeof stored === 'string' ? stored : JSON.stringify(stored));
    const { audio } = await startGame();
    await audio.ready();
    expect(audio.getSettings()).toMatchObject(expected);
  });

  it('are written once a drag has ended, and not for a hair', async () => {
    const { audio } = await startGame();
    await audio.ready();
    const write = vi.spyOn(driver, 'writeText');
    // 0.5004 is 0.0004 away from the default 0.5, less than the smallest step of 0.001, so it
    // counts as no change.
    audio.setMusicVolume(0.5004);
    for (const volume of [0.1, 0.2, 0.3]) audio.setMusicVolume(volume, false);
    await settle();
    expect(write).not.toHaveBeenCalled();
    await audio.saveSettings();
    // Compares the exact text, so the order of the keys matters too: `version` first, then the
    // order of the default settings.
    expect(await driver.readText(SETTINGS)).toBe(
      '{"version":1,"musicEnabled":true,"musicVolume":0.3,"sfxEnabled":true,"sfxVolume":0.8}',
    );
    audio.resetDefaults();
    await settle();
    // One write comes from `saveSettings` and one from the reset, although the reset passes
    // through four setters.
    expect(write).toHaveBeenCalledTimes(2);
  });
});

describe('music', () => {
  it('is not fetched until the browser allows sound, and then only the current track', async () => {
    let unlock = () => {};
    const { audio } = await startGame(new Promise(resolve => (unlock = resolve)));
    audio.playMainTheme();
    audio.playWorldTheme();
    await settle();
    expect(Object.keys(arrivals)).toEqual([]);
    // Both requests were waiting for this. Each then reads the latest requested path, so the main
    // theme isn't fetched.
    unlock();
    await settle();
    expect(Object.keys(arrivals)).toEqual([WORLD]);
  });

  it('is the track that was asked for last, however the files arrive', async () => {
    const { audio } = await startGame();
    audio.playWorldTheme();
    await settle();
    audio.playMainTheme();
    await settle();
    arrivals[MAIN]!();
    // Arrives after the main theme has started, finds that another track is wanted and is dropped.
    // The request below finds its track in place and starts no second voice.
    arrivals[WORLD]!();
    await settle();
    audio.playMainTheme();
    await settle();
    expect(voices.map(({ path }) => path)).toEqual([MAIN]);
  });

  it('rests while it is off, also over a change of scene', async () => {
    const { audio } = await startGame();
    audio.playMainTheme();
    await settle();
    arrivals[MAIN]!();
    await settle();
    audio.setMusicEnabled(false);
    expect(playingPaths()).toEqual([]);
    audio.playWorldTheme();
    await settle();
    // The clip is put into the source even while music is off, so switching it on starts the world
    // theme at once, without another load.
    arrivals[WORLD]!();
    await settle();
    expect(playingPaths()).toEqual([]);
    audio.setMusicEnabled(true);
    expect(playingPaths()).toEqual([WORLD]);
  });
});

it('clicks for the taps that controls accept', async () => {
  const { audio, engine } = await startGame();
  const { audibleTaps } = await import('../ui/controls/tap');
  await audio.ready();
  // `ready` covers the settings but not the click clip, whose load begins after them.
  await settle();
  audibleTaps.notify(new engine.GameNode('button'));
  expect(voices.map(({ path }) => path)).toEqual(['audio/sfx/ui_click']);
});

it('plays an effect at a share of the effect volume', async () => {
  const { audio } = await startGame();
  await audio.ready();
  audio.setSfxVolume(0.4);
  const clip = { path: 'audio/sfx/gong', duration: 1, samples: null };
  // At an effect volume of 0.4, no share means 1 and gives 0.4, 0.5 gives 0.2, and 7 is cut to 1
  // and gives 0.4 again.
  for (const share of [undefined, 0.5, 7]) audio.playSfx(clip, share);
  expect(voices.map(({ volume }) => volume)).toEqual([0.4, 0.2, 0.4]);
});

it('every tap clicks once, for the whole branch of nodes under the finger', async () => {
  const { audio, engine } = await startGame();
  await audio.ready();
  await settle();
  let now = 1000;
  engine.Time.replace({ wallNow: () => now });
  const row = new engine.GameNode('row');
  const button = row.addChild(new engine.GameNode('button'));
  const other = new engine.GameNode('other');
  // Returns the times of the taps that started a voice.
  const clicksAt = (taps: [number, typeof row | null][]) => {
    // Ten seconds on, the last click of the previous call can't silence the first one of this
    // call.
    now += 10_000;
    const start = now;
    return taps
      .filter(([at, node]) => {
        now = start + at;
        const before = voices.length;
        audio.playUiClickActionFeedback(node);
        return voices.length > before;
      })
      .map(([at]) => at);
  };
  // The tap at 250 is silent and doesn't restart the gap: 400 is measured from 0, not from 250.
  expect(clicksAt([0, 250, 400].map(at => [at, button]))).toEqual([0, 400]);
  expect(
    clicksAt([
      [0, row],
      [200, button],
      [210, other],
    ]),
  ).toEqual([0, 210]);
  // A tap without a node belongs to no branch. It clicks and clears the remembered node, so the
  // row clicks again only 10 ms later.
  expect(
    clicksAt([
      [0, row],
      [10, null],
      [20, row],
    ]),
  ).toEqual([0, 10, 20]);
  audio.setSfxEnabled(false);
  expect(clicksAt([[0, row]])).toEqual([]);
});
