import { callGuarded } from '../base/guard';
import { clamp } from '../base/rounding';
import { type Color, mixColors } from './drawing/Color';

type Curve = (t: number) => number;
export type Easing =
  'linear' | `${'quad' | 'cubic' | 'quart' | 'sine' | 'back'}${'In' | 'Out' | 'InOut'}` | Curve;

/** Takes a frame's delta time. Returns the unused seconds when finished, or `RUNNING`. */
type Run = (seconds: number) => number;
type Step = (target: object) => Run;
type Numbers = Record<string, number>;

const RUNNING = -1;
const BACK_OVERSHOOT = 1.70158;

const risingCurves: Record<string, Curve> = {
  quad: t => t * t,
  cubic: t => t ** 3,
  quart: t => t ** 4,
  sine: t => 1 - Math.cos((t * Math.PI) / 2),
  back: t => t * t * ((BACK_OVERSHOOT + 1) * t - BACK_OVERSHOOT),
};
const curves = new Map<string, Curve>([['linear', t => t]]);
for (const [name, rise] of Object.entries(risingCurves)) {
  curves.set(`${name}In`, rise);
  curves.set(`${name}Out`, t => 1 - rise(1 - t));
  curves.set(`${name}InOut`, t => (t < 0.5 ? rise(t * 2) / 2 : 1 - rise(2 - t * 2) / 2));
}

/** Evaluates an easing curve at `t` in [0, 1]. */
export function ease(easing: Easing, t: number): number {
  return typeof easing === 'function' ? easing(t) : curves.get(easing)!(t);
}

const running = new Set<Tween<object>>();
/** Tweens started by a tween wait for the next frame, or one that restarts itself would loop forever. */
const begun = new Set<Tween<object>>();

function targetIsGone(target: object): boolean {
  return (target as { isValid?: boolean }).isValid === false;
}

function sequence(steps: readonly Step[]): Step {
  return target => {
    let index = 0;
    let run: Run | null = null;
    return seconds => {
      let left = seconds;
      while (index < steps.length) {
        run ??= steps[index]!(target);
        left = run(left);
        if (left === RUNNING) return RUNNING;
        run = null;
        index++;
      }
      return left;
    };
  };
}

function repetition(times: number, steps: readonly Step[]): Step {
  const round = sequence(steps);
  return target => {
    let done = 0;
    let run: Run | null = null;
    return seconds => {
      let left = seconds;
      while (done < times) {
        run ??= round(target);
        const before = left;
        left = run(left);
        if (left === RUNNING) return RUNNING;
        run = null;
        done++;
        // An iteration that takes no time would otherwise repeat forever within one frame.
        if (left === before && done < times && times === Number.POSITIVE_INFINITY) return RUNNING;
      }
      return left;
    };
  };
}

function change(seconds: number, values: Numbers, relative: boolean, easing: Easing): Step {
  const keys = Object.keys(values);
  return target => {
    const record = target as Numbers;
    const from = keys.map(key => record[key]!);
    const to = keys.map((key, i) => (relative ? from[i]! + values[key]! : values[key]!));
    let elapsed = 0;
    return delta => {
      elapsed += delta;
      const over = elapsed >= seconds;
      const share = over ? 1 : ease(easing, elapsed / seconds);
      for (let i = 0; i < keys.length; i++) {
        const key = keys[i]!;
        record[key] = over ? to[i]! : between(key, from[i]!, to[i]!, share);
      }
      return over ? elapsed - seconds : RUNNING;
    };
  };
}

/** Colours are interpolated per channel, everything else as a plain number. */
function between(key: string, from: number, to: number, share: number): number {
  if (key === 'tint' || key === 'color') return mixColors(from as Color, to as Color, clamp(share, 0, 1));
  return from + (to - from) * share;
}

/** Animates numeric properties of a node, a component or a plain record in real time. */
export class Tween<T extends object> {
  private steps: Step[] = [];
  private run: Run | null = null;
  private ended = false;
  private endings: (() => void)[] = [];

  constructor(readonly target: T) {}

  to(seconds: number, values: Partial<Record<keyof T, number>>, easing: Easing = 'linear'): this {
    this.steps.push(change(seconds, values as Numbers, false, easing));
    return this;
  }

  by(seconds: number, values: Partial<Record<keyof T, number>>, easing: Easing = 'linear'): this {
    this.steps.push(change(seconds, values as Numbers, true, easing));
    return this;
  }

  delay(seconds: number): this {
    return this.to(seconds, {});
  }

  call(callback: () => void): this {
    this.steps.push(() => seconds => {
      callGuarded('Tween', callback, undefined);
      return seconds;
    });
    return this;
  }

  /** Runs the steps added so far this many times in total. */
  repeat(times: number): this {
    this.steps = [repetition(times, this.steps)];
    return this;
  }

  /** Runs tweens of any targets in parallel and continues when the longest has finished. */
  parallel(...tweens: Tween<object>[]): this {
    const tracks = tweens.map(tween => ({ target: tween.target, step: sequence(tween.steps) }));
    this.steps.push(() => {
      const runs: (Run | null)[] = tracks.map(track => track.step(track.target));
      return seconds => {
        let waiting = false;
        let leastLeft = seconds;
        for (let i = 0; i < runs.length; i++) {
          const left = targetIsGone(tracks[i]!.target) ? seconds : (runs[i]?.(seconds) ?? seconds);
          if (left === RUNNING) waiting = true;
          else {
            if (runs[i]) leastLeft = Math.min(leastLeft, left);
            runs[i] = null;
          }
        }
        return waiting ? RUNNING : leastLeft;
      };
    });
    return this;
  }

  /** Appends another tween's steps, which act on that tween's own target. */
  // biome-ignore lint/suspicious/noThenProperty: no promise, and the compiler refuses to await it as one
  then(next: Tween<object>): this {
    return this.parallel(next);
  }

  /** Resolves when the tween completes, is stopped or loses its target. */
  finished(): Promise<void> {
    return new Promise(resolve => {
      if (this.ended) resolve();
      else this.endings.push(resolve);
    });
  }

  start(): this {
    this.run = sequence(this.steps)(this.target);
    this.ended = false;
    running.delete(this);
    begun.add(this);
    return this;
  }

  stop(): void {
    if (!this.run) return;
    this.run = null;
    this.ended = true;
    running.delete(this);
    begun.delete(this);
    const { endings } = this;
    this.endings = [];
    for (const ending of endings) callGuarded('Tween', ending, undefined);
  }

  /** Internal: called once per frame by advanceTweens. */
  advance(seconds: number): void {
    const { run } = this;
    if (targetIsGone(this.target)) this.stop();
    // One of its own callbacks may have stopped or restarted it.
    else if (run && run(seconds) !== RUNNING && run === this.run) this.stop();
  }
}

export function tween<T extends object>(target: T): Tween<T> {
  return new Tween(target);
}

/** Ends every tween that was started on this target. */
export function stopTweens(target: object): void {
  for (const one of [...running, ...begun]) if (one.target === target) one.stop();
}

let frameSeconds = 0;
const advanceOne = (one: Tween<object>) => one.advance(frameSeconds);

/** Advances all tweens in real time, also while the game is paused. Called by the engine. */
export function advanceTweens(deltaSeconds: number): void {
  if (begun.size > 0) {
    for (const one of begun) running.add(one);
    begun.clear();
  }
  frameSeconds = deltaSeconds;
  running.forEach(advanceOne);
}
