/*
 * Plays decoded clips through a single Web Audio context, which is created on the first gesture
 * that counts as user activation. A voice starts at once if the context is heard; otherwise a
 * looping one waits in a set until `unlock` gets the context running. Each started voice owns a
 * source and a gain node, and reports back through `forget`, so a voice stopped while waiting is
 * not started later.
 */
import type { SoundOutput, Voice } from '../assets/AudioSource';
import type { Sound } from '../assets/Sound';

const UNLOCKING_EVENTS = ['pointerdown', 'pointerup', 'touchend', 'keydown'] as const;
/** Too short to be heard as a fade, but long enough to prevent clicks. */
const FADE_SECONDS = 0.015;

interface PlayOptions {
  volume: number;
  loop: boolean;
  from: number;
}

class WebVoice implements Voice {
  private node: AudioBufferSourceNode | null = null;
  private gain: GainNode | null = null;
  private startedAt = 0;
  private ended = false;
  private loudness: number;

  constructor(
    private readonly clip: Sound,
    private readonly options: PlayOptions,
    private readonly output: WebAudioOutput,
  ) {
    this.loudness = options.volume;
  }

  get playing(): boolean {
    return this.node !== null && !this.ended && this.output.isHeard;
  }

  get volume(): number {
    return this.loudness;
  }
  set volume(volume: number) {
    this.loudness = volume;
    // Before `start` there is no gain node; the stored loudness is applied there.
    this.gain?.gain.setTargetAtTime(volume, this.gain.context.currentTime, FADE_SECONDS);
  }

  get position(): number {
    if (!this.node) return this.options.from;
    const passed = this.options.from + this.node.context.currentTime - this.startedAt;
    // Leaves out the padding: a looping 10.4 s clip begun at 3 is at 12 % 10 = 2 after 9 seconds.
    return this.options.loop ? passed % this.loopSeconds : Math.min(passed, this.clip.duration);
  }

  /** A loop lasts whole seconds. The rest of the file is wrap-around padding, half before and half after it. */
  private get loopSeconds(): number {
    // A clip shorter than a second would floor to 0, so its full length is used.
    return Math.floor(this.clip.duration) || this.clip.duration;
  }

  start(context: AudioContext): void {
    if (this.ended || this.node) return;
    this.gain = context.createGain();
    this.gain.gain.value = this.loudness;
    this.gain.connect(context.destination);
    this.node = context.createBufferSource();
    this.node.buffer = this.clip.samples as AudioBuffer;
    // For a 10.4 s clip this is 0.2, so the loop runs from 0.2 to 10.2.
    const before = this.options.loop ? (this.clip.duration - this.loopSeconds) / 2 : 0;
    this.node.loop = this.options.loop;
    this.node.loopStart = before;
    this.node.loopEnd = before + this.loopSeconds;
    this.node.connect(this.gain);
    this.node.onended = () => this.end();
    this.startedAt = context.currentTime;
    this.node.start(0, before + this.options.from);
  }

  stop(): void {
    if (this.ended) return;
    if (this.node && this.gain) {
      const { currentTime } = this.node.context;
      this.gain.gain.setTargetAtTime(0, currentTime, FADE_SECONDS);
      // After four time constants, 0.06 s, the gain is down to about 2%, so the cut makes no
      // click.
      this.node.stop(currentTime + FADE_SECONDS * 4);
    }
    // Set while the fade still sounds, so `playing` turns false at once. `onended` disconnects the
    // gain later.
    this.ended = true;
    this.output.forget(this);
  }

  private end(): void {
    this.ended = true;
    this.gain?.disconnect();
    this.output.forget(this);
  }
}

/** Web Audio output. Before the player's first gesture, music is deferred and sound effects are dropped. */
export class WebAudioOutput implements SoundOutput {
  private context: AudioContext | null = null;
  private readonly waiting = new Set<WebVoice>();
  private sleeps = false;
  /**
   * Must be declared before `unlocked`, whose executor runs during field initialization and
   * replaces it.
   */
  private signalUnlocked = () => {};
  readonly unlocked = new Promise<void>(resolve => {
    this.signalUnlocked = resolve;
  });

  constructor() {
    // Capturing on the window sees keys even when a field's handler stops their propagation.
    for (const event of UNLOCKING_EVENTS) window.addEventListener(event, this.unlock, { capture: true });
    document.addEventListener('visibilitychange', () => {
      this.sleeps = document.hidden;
      if (!this.context) return;
      void (document.hidden ? this.context.suspend() : this.context.resume()).catch(() => {});
    });
  }

  /** Music suspended by a hidden page still counts as playing; music blocked by the browser does not. */
  get isHeard(): boolean {
    return this.context?.state === 'running' || (this.sleeps && this.context !== null);
  }

  play(clip: Sound, options: PlayOptions): Voice {
    const voice = new WebVoice(clip, options, this);
    if (this.context && this.isHeard) voice.start(this.context);
    else if (options.loop) this.waiting.add(voice);
    return voice;
  }

  forget(voice: WebVoice): void {
    this.waiting.delete(voice);
  }

  private readonly unlock = (): void => {
    // A touch counts as user activation only when it ends; trying earlier makes the browser log a warning.
    if (navigator.userActivation && !navigator.userActivation.hasBeenActive) return;
    this.context ??= new AudioContext({ latencyHint: 'interactive' });
    const { context } = this;
    // May run more than once if further gestures arrive before `resume` settles. That does no
    // harm: the set is empty by then and the promise already resolved.
    const begin = () => {
      if (context.state !== 'running') return;
      for (const event of UNLOCKING_EVENTS) window.removeEventListener(event, this.unlock, { capture: true });
      for (const voice of this.waiting) voice.start(context);
      this.waiting.clear();
      this.signalUnlocked();
    };
    if (context.state === 'running') begin();
    else void context.resume().then(begin, () => {});
  };
}
