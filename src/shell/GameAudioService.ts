/*
 * Holds the audio settings in memory and on disk and plays through two sources under one
 * persistent root, a looping one for music and one for effects. `init` builds them and starts
 * reading the settings. A music request notes the wanted path, then waits for the settings and the
 * browser's permission before it loads. Setters replace the settings object and write it unless
 * told not to, and `applyMusicState` is the place where music is started or paused to match.
 */
import { readFlag, readNumber } from '../base/fields';
import { clamp } from '../base/rounding';
import { SettingsFiles } from '../core/storage/SettingsFiles';
import { Assets, AudioSource, GameNode, Input, SceneDirector, type Sound, Time } from '../engine';
import { audibleTaps } from '../ui/controls/tap';

export interface AudioSettings {
  musicEnabled: boolean;
  musicVolume: number;
  sfxEnabled: boolean;
  sfxVolume: number;
}

const DEFAULT_SETTINGS: Readonly<AudioSettings> = Object.freeze({
  musicEnabled: true,
  musicVolume: 0.5,
  sfxEnabled: true,
  sfxVolume: 0.8,
});

const SETTINGS_PATH = 'settings/audio.json';
const MAIN_THEME_PATH = 'audio/bgm/main_theme';
const WORLD_THEME_PATH = 'audio/bgm/xianxia_battle_rhyme';
const CLICK_PATH = 'audio/sfx/ui_click';
const CLICK_GAP_MS = 300;
const SMALLEST_VOLUME_STEP = 0.001;

/**
 * Anything that isn't a number becomes 0, which is silence and not the default volume.
 */
function normalizeVolume(value: unknown): number {
  return clamp(readNumber(value, 0), 0, 1);
}

/**
 * Throws on broken JSON and on a stored `null`, and `loadSettings` then falls back to the
 * defaults. `??` replaces missing or null volumes only, so a stored 0 stays 0.
 */
function readSettings(text: string): AudioSettings {
  const stored = JSON.parse(text) as Partial<Record<keyof AudioSettings, unknown>>;
  return {
    musicEnabled: readFlag(stored.musicEnabled, DEFAULT_SETTINGS.musicEnabled),
    musicVolume: normalizeVolume(stored.musicVolume ?? DEFAULT_SETTINGS.musicVolume),
    sfxEnabled: readFlag(stored.sfxEnabled, DEFAULT_SETTINGS.sfxEnabled),
    sfxVolume: normalizeVolume(stored.sfxVolume ?? DEFAULT_SETTINGS.sfxVolume),
  };
}

/** Plays the one background track and the click of every accepted tap; remembers the player's volumes. */
export class GameAudioService {
  private static root: GameNode | null = null;
  private static musicSource: AudioSource | null = null;
  private static effectSource: AudioSource | null = null;
  private static clickClip: Sound | null = null;
  /**
   * Replaced as a whole on a change and not altered in place, since it starts out as the shared,
   * frozen defaults.
   */
  private static settings: Readonly<AudioSettings> = DEFAULT_SETTINGS;
  private static readonly files = new SettingsFiles('[GameAudioService] 保存音频设置失败。');
  private static settingsRead: Promise<void> = Promise.resolve();
  private static stopGestureFallback: (() => void) | null = null;
  private static stopTapListener: (() => void) | null = null;
  /**
   * Requested is what should play, active is what was last put into the source, loading is the
   * newest load under way. If the main theme is asked for while the world theme plays, they are
   * main, world, main. The initial value makes `init` alone bring the main theme.
   */
  private static requestedMusicPath = MAIN_THEME_PATH;
  private static activeMusicPath: string | null = null;
  private static loadingMusicPath: string | null = null;
  private static lastClickTarget: GameNode | null = null;
  private static lastClickAt = 0;

  static init(): void {
    // With a living root this is just a refresh, so callers may call it freely. A destroyed root
    // is built anew below.
    if (this.root?.isValid) {
      this.applyMusicState();
      return;
    }
    this.root = new GameNode('GameAudioRoot');
    this.musicSource = this.root.addChild(new GameNode('BackgroundMusicSource')).addComponent(AudioSource);
    this.musicSource.loop = true;
    this.musicSource.volume = this.settings.musicVolume;
    this.effectSource = this.root.addChild(new GameNode('SoundEffectSource')).addComponent(AudioSource);
    this.effectSource.volume = this.settings.sfxVolume;
    SceneDirector.addPersistentRoot(this.root);
    // `??=` keeps the one subscription when the root is rebuilt; the listener reaches the new
    // source through the static fields.
    this.stopTapListener ??= audibleTaps.add(node => this.playUiClickActionFeedback(node));
    this.startGestureFallback();
    this.settingsRead = this.loadSettings();
    void this.settingsRead.then(() => this.loadClickClip());
    void this.bringMusicWhenAudible();
  }

  static async ready(): Promise<void> {
    // Starts the service if need be, so that there is a read to wait for.
    this.init();
    await this.settingsRead;
  }

  static getSettings(): AudioSettings {
    // A copy, so that a caller can't change the settings past the setters.
    return { ...this.settings };
  }

  static playMainTheme(): void {
    this.requestMusic(MAIN_THEME_PATH);
  }

  static playWorldTheme(): void {
    this.requestMusic(WORLD_THEME_PATH);
  }

  static setMusicEnabled(enabled: boolean, persist = true): void {
    if (enabled === this.settings.musicEnabled) return;
    // Has to come before `applyMusicState`, which reads the new flag from the settings.
    this.change({ musicEnabled: enabled }, persist);
    this.applyMusicState();
  }

  static setMusicVolume(volume: number, persist = true): void {
    const musicVolume = normalizeVolume(volume);
    // Measured from the current volume, so a slow drag takes effect once it has moved 0.001 in
    // total.
    if (Math.abs(musicVolume - this.settings.musicVolume) < SMALLEST_VOLUME_STEP) return;
    this.change({ musicVolume }, persist);
    if (this.musicSource) this.musicSource.volume = musicVolume;
  }

  static setSfxEnabled(enabled: boolean, persist = true): void {
    // The source needs no change, because `playSfx` looks at the flag on every call.
    if (enabled !== this.settings.sfxEnabled) this.change({ sfxEnabled: enabled }, persist);
  }

  static setSfxVolume(volume: number, persist = true): void {
    const sfxVolume = normalizeVolume(volume);
    if (Math.abs(sfxVolume - this.settings.sfxVolume) < SMALLEST_VOLUME_STEP) return;
    this.change({ sfxVolume }, persist);
    if (this.effectSource) this.effectSource.volume = sfxVolume;
  }

  static resetDefaults(): void {
    // The setters run without saving, so the reset costs one write in place of up to four.
    this.setMusicEnabled(DEFAULT_SETTINGS.musicEnabled, false);
    this.setMusicVolume(DEFAULT_SETTINGS.musicVolume, false);
    this.setSfxEnabled(DEFAULT_SETTINGS.sfxEnabled, false);
    this.setSfxVolume(DEFAULT_SETTINGS.sfxVolume, false);
    void this.saveSettings();
  }

  static playSfx(clip: Sound | null, volumeScale = 1): void {
    if (!clip || !this.settings.sfxEnabled || !this.effectSource) return;
    this.effectSource.volume = this.settings.sfxVolume;
    // The scale is a share of the effect volume and is held to 0 to 1, so it can't make a sound
    // louder than the player's setting.
    this.effectSource.playOneShot(clip, normalizeVolume(volumeScale));
  }

  static saveSettings(): Promise<void> {
    return this.files.write(SETTINGS_PATH, JSON.stringify({ version: 1, ...this.settings }));
  }

  /** Plays one click per tap: a second call within 300 ms on the same branch of the node tree is silent. */
  static playUiClickActionFeedback(node?: GameNode | null): void {
    const now = Time.wallNow();
    const last = this.lastClickTarget;
    if (node && last && now - this.lastClickAt < CLICK_GAP_MS) {
      // Checked in both directions, because a button and the row around it may report the same tap
      // in either order.
      if (node === last || node.isDescendantOf(last) || last.isDescendantOf(node)) return;
    }
    // Reached only by calls that weren't silenced, so a run of silent ones doesn't prolong the
    // gap. Without a node, null is stored and the next call passes at once.
    this.lastClickTarget = node ?? null;
    this.lastClickAt = now;
    this.playSfx(this.clickClip);
  }

  private static change(part: Partial<AudioSettings>, persist: boolean): void {
    this.settings = { ...this.settings, ...part };
    if (persist) void this.saveSettings();
  }

  private static async loadSettings(): Promise<void> {
    try {
      const text = await this.files.read(SETTINGS_PATH);
      // Without any text the settings stay as they are.
      if (text) this.settings = readSettings(text);
    } catch (error) {
      console.warn('[GameAudioService] 读取音频设置失败，使用默认值。', error);
      this.settings = DEFAULT_SETTINGS;
    }
    // The sources were made before the file was read, so they still carry the earlier volumes.
    if (this.musicSource) this.musicSource.volume = this.settings.musicVolume;
    if (this.effectSource) this.effectSource.volume = this.settings.sfxVolume;
    // `init` began listening for touches before it was known whether music is on; with music off
    // there is nothing to retry.
    if (!this.settings.musicEnabled) this.endGestureFallback();
  }

  private static async loadClickClip(): Promise<void> {
    this.clickClip = await Assets.loadSound(CLICK_PATH);
    if (!this.clickClip) console.warn(`[GameAudioService] 点击音效加载失败: ${CLICK_PATH}`);
  }

  private static requestMusic(path: string): void {
    this.requestedMusicPath = path;
    this.init();
    void this.bringMusicWhenAudible();
  }

  /** A track is the game's largest file, so it isn't fetched while the browser would refuse to play it. */
  private static async bringMusicWhenAudible(): Promise<void> {
    // Without an output the second entry is undefined, which `Promise.all` counts as done.
    await Promise.all([this.settingsRead, AudioSource.output?.unlocked]);
    this.bringRequestedMusic();
  }

  private static bringRequestedMusic(): void {
    // Read after the wait, so the last request made in the meantime wins.
    const path = this.requestedMusicPath;
    // The path alone isn't enough: after the root was rebuilt, `activeMusicPath` may name a track
    // that the new source doesn't hold. If the wanted track is already loading, nothing more is
    // started.
    if (this.activeMusicPath === path && this.musicSource?.clip) this.applyMusicState();
    else if (this.loadingMusicPath !== path) void this.loadMusic(path);
  }

  /** Drops the track if another one was requested while it loaded. */
  private static async loadMusic(path: string): Promise<void> {
    const source = this.musicSource;
    this.loadingMusicPath = path;
    const clip = await Assets.loadSound(path);
    // A newer load may have put its own path here, and that mark must stay.
    if (this.loadingMusicPath === path) this.loadingMusicPath = null;
    // The mark is gone by now, so the next request can try the failed track again. Whatever was
    // playing is left alone.
    if (!clip) {
      console.warn(`[GameAudioService] 背景音乐加载失败: ${path}`);
      return;
    }
    // The root may have been destroyed or rebuilt during the load, and the clip must not go to a
    // source that is no longer in use.
    if (!this.root?.isValid || !source || source !== this.musicSource) return;
    if (this.requestedMusicPath !== path) {
      // Finds the wanted track in place or on its way, or else starts loading it.
      this.bringRequestedMusic();
      return;
    }
    // `applyMusicState` starts only a source that isn't playing, so the old track has to stop
    // first.
    if (source.playing) source.stop();
    source.clip = clip;
    this.activeMusicPath = path;
    this.applyMusicState();
  }

  private static applyMusicState(): void {
    const source = this.musicSource;
    if (!source) return;
    source.volume = this.settings.musicVolume;
    if (!this.settings.musicEnabled) {
      // The clip stays in the source, so switching music on again needs no load.
      if (source.playing) source.pause();
      this.endGestureFallback();
    } else if (source.clip && !source.playing) {
      // Listens before playing, because the browser may refuse this first attempt.
      this.startGestureFallback();
      source.play();
    }
  }

  /** Browsers block sound until the first touch, so every touch retries until the music plays. */
  private static startGestureFallback(): void {
    this.stopGestureFallback ??= Input.on('pressStart', () => {
      this.applyMusicState();
      // While the clip is still loading, neither condition holds and the listener waits for the
      // next touch.
      if (this.musicSource?.playing || !this.settings.musicEnabled) this.endGestureFallback();
    });
  }

  private static endGestureFallback(): void {
    this.stopGestureFallback?.();
    this.stopGestureFallback = null;
  }
}
