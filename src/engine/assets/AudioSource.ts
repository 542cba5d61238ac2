import { clamp } from '../../base/rounding';
import { Component } from '../Component';
import type { Sound } from './Sound';

/** A handle to one playing sound. */
export interface Voice {
  /** False once it has ended, was stopped, or while the browser refuses to play. */
  readonly playing: boolean;
  volume: number;
  /** The playback position in seconds. */
  readonly position: number;
  stop(): void;
}

export interface SoundOutput {
  /** Resolves once sound may be played, which browsers allow only after the player's first gesture. */
  readonly unlocked: Promise<void>;
  play(clip: Sound, options: { volume: number; loop: boolean; from: number }): Voice;
}

/** Plays one clip at a time, and any number of short ones over it. */
export class AudioSource extends Component {
  /** Set by the page. Under Node it is null and nothing plays. */
  static output: SoundOutput | null = null;

  loop = false;
  private sound: Sound | null = null;
  private loudness = 1;
  private voice: Voice | null = null;
  private pausedAt = 0;

  get clip(): Sound | null {
    return this.sound;
  }
  set clip(clip: Sound | null) {
    if (clip === this.sound) return;
    this.stop();
    this.sound = clip;
  }

  get volume(): number {
    return this.loudness;
  }
  set volume(volume: number) {
    this.loudness = clamp(volume, 0, 1);
    if (this.voice) this.voice.volume = this.loudness;
  }

  get playing(): boolean {
    return this.voice?.playing === true;
  }

  /** From the beginning, or from where it was paused. */
  play(): void {
    if (!this.sound || !this.isValid) return;
    this.voice?.stop();
    const options = { volume: this.loudness, loop: this.loop, from: this.pausedAt };
    this.pausedAt = 0;
    this.voice = AudioSource.output?.play(this.sound, options) ?? null;
  }

  pause(): void {
    if (!this.voice) return;
    const { position } = this.voice;
    this.stop();
    this.pausedAt = position;
  }

  stop(): void {
    this.pausedAt = 0;
    this.voice?.stop();
    this.voice = null;
  }

  playOneShot(clip: Sound, volumeScale = 1): void {
    if (!this.isValid) return;
    AudioSource.output?.play(clip, { volume: this.loudness * volumeScale, loop: false, from: 0 });
  }

  protected override onDestroy(): void {
    this.stop();
  }
}
