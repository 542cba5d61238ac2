import { Filter, hertz, noiseFrom, RATE, wandering } from './signal';

/** One note of a phrase played in one breath. */
export interface BlownNote {
  /** Seconds since the breath began. */
  at: number;
  seconds: number;
  pitch: number;
  /** 0 to 1. */
  force: number;
  /** Semitones from which the note slides in. */
  slide?: number;
  /** A grace note, in semitones from the main note. */
  grace?: number;
  tongued?: boolean;
}

/** Samples between updates of pitch and pressure. */
const STEP = 32;
const GRACE_SECONDS = 0.085;
const RELEASE_SECONDS = 0.22;
const soft = (part: number) => {
  const x = Math.min(1, Math.max(0, part));
  return x * x * (3 - 2 * x);
};

interface Breath {
  pitch: Float64Array;
  pressure: Float64Array;
}

/** Computes the control curves: one pitch and one pressure per step. */
function controlCurves(notes: readonly BlownNote[], seed: number): Breath {
  const last = notes[notes.length - 1];
  const end = last.at + last.seconds;
  const steps = Math.ceil(((end + RELEASE_SECONDS) * RATE) / STEP);
  const pitch = new Float64Array(steps);
  const pressure = new Float64Array(steps);
  const drift = wandering(seed, 1.3);
  const unrest = wandering(seed + 1, 7);
  const haste = wandering(seed + 2, 0.8);
  let index = 0;
  let beat = 0;
  for (let step = 0; step < steps; step++) {
    const now = (step * STEP) / RATE;
    while (index + 1 < notes.length && now >= notes[index + 1].at) index++;
    const note = notes[index];
    const passed = now - note.at;
    const part = passed / note.seconds;
    const before = index ? notes[index - 1].pitch : note.pitch;

    let target = note.pitch;
    if (note.grace && passed < GRACE_SECONDS) target += note.grace;
    if (note.slide) target += note.slide * (1 - soft((passed - 0.03) / 0.2));
    else if (index) target = before + (target - before) * soft(passed / 0.035);

    // Long notes start steady, then gain a slow, uneven breath vibrato.
    const calm = soft((passed - 0.35) / 0.8) * soft((note.seconds - 0.55) / 0.5);
    beat += (2 * Math.PI * (4.7 + haste(now) * 0.5) * STEP) / RATE;
    const vibrato = Math.sin(beat) * calm;

    const opening = note.tongued || !index ? soft(passed / (0.13 - note.force * 0.05)) : 1;
    const between = index && !note.tongued ? 1 - 0.16 * Math.exp(-(((passed - 0.015) / 0.025) ** 2)) : 1;
    const swell =
      note.seconds > 0.7 ? 0.8 + 0.2 * soft(part / 0.4) - 0.22 * soft((part - 0.55) / 0.45) : 0.92;
    const closing = 1 - soft((now - end + 0.06) / RELEASE_SECONDS);
    const blown =
      note.force * opening * between * swell * closing * (1 + vibrato * 0.11 + unrest(now) * 0.035);
    pressure[step] = blown;
    // A flute goes flat when blown softly, and starts a phrase slightly below pitch.
    const lip = (blown / note.force - 0.9) * 0.22 - (index ? 0 : 0.25 * (1 - soft(passed / 0.11)));
    pitch[step] = target + vibrato * 0.16 + drift(now) * 0.05 + Math.max(-0.5, lip);
  }
  return { pitch, pressure };
}

/** Synthesises an end-blown bamboo flute: an air jet across an edge, and a resonating bore. */
export function blow(notes: readonly BlownNote[], seed: number): Float32Array {
  const { pitch, pressure } = controlCurves(notes, seed);
  const sound = new Float32Array(pitch.length * STEP);
  const noise = noiseFrom(seed + 3);
  const bore = new Float64Array(2048);
  const air = [Filter.bandPass(2100, 0.45), Filter.lowPass(4200)];
  let phase = 0;
  let hiss = 0;
  let answer = 0;
  let tone = 0;
  for (let step = 0; step < pitch.length; step++) {
    const frequency = hertz(pitch[step]);
    const next = pressure[Math.min(step + 1, pitch.length - 1)];
    const turn = (2 * Math.PI * frequency) / RATE;
    const delay = RATE / frequency - 1;
    const whole = Math.floor(delay);
    const part = delay - whole;
    for (let i = 0; i < STEP; i++) {
      const at = step * STEP + i;
      const blown = pressure[step] + ((next - pressure[step]) * i) / STEP;
      // The tone lags the breath, so that the attack is mostly air noise.
      tone += (blown - tone) * 0.0011;
      phase += turn;
      const rush = air[1].run(air[0].run(noise()));
      hiss += (rush - hiss) * 0.3;
      // Blowing harder drives the jet further across the edge, which adds overtones.
      const drive = 0.9 + tone * 1.25;
      const flow = Math.tanh(drive * (Math.sin(phase) + 0.24 + hiss * 0.16));

      const from = at - whole;
      const echo = bore[from & 2047] * (1 - part) + bore[(from - 1) & 2047] * part;
      answer += (echo - answer) * 0.7;
      const breath = rush * blown * 0.06 + answer * 0.92;
      bore[at & 2047] = breath;
      sound[at] = flow * tone ** 1.3 * 0.6 + breath * 0.22 + rush * blown * 0.02;
    }
  }
  // Removes the DC offset of the asymmetric jet.
  const still = Filter.highPass(120);
  return sound.map(value => still.run(value));
}
