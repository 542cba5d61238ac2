import { Filter, hertz, noiseFrom, RATE, wandering } from './signal';

/** One note of a line played in one breath. */
export interface BlownNote {
  /** Seconds since the breath began. */
  at: number;
  seconds: number;
  pitch: number;
  /** 0 to 1. */
  force: number;
  /** Semitones from where the note is reached by sliding. */
  slide?: number;
  /** A short note before it: semitones away. */
  grace?: number;
  tongued?: boolean;
}

/** Pitch and pressure are led at this many samples. */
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

/** What lips and fingers do: one pitch and one pressure for every step. */
function lead(notes: readonly BlownNote[], seed: number): Breath {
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

    // Long notes come to life only after a while: first still, then with a slow, uneven vibrato of the breath.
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
    // A flute sinks when it is blown softly and comes up to its note from below.
    const lip = (blown / note.force - 0.9) * 0.22 - (index ? 0 : 0.25 * (1 - soft(passed / 0.11)));
    pitch[step] = target + vibrato * 0.16 + drift(now) * 0.05 + Math.max(-0.5, lip);
  }
  return { pitch, pressure };
}

/** An end-blown bamboo flute: a jet of air that tips over an edge, and the bore that answers it. */
export function blow(notes: readonly BlownNote[], seed: number): Float32Array {
  const { pitch, pressure } = lead(notes, seed);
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
      // The tone stands a moment after the breath: what is heard first is air.
      tone += (blown - tone) * 0.0011;
      phase += turn;
      const rush = air[1].run(air[0].run(noise()));
      hiss += (rush - hiss) * 0.3;
      // The harder it is blown, the farther the jet swings over the edge: that makes the overtones.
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
  // The jet leans to one side: what stands still is no sound.
  const still = Filter.highPass(120);
  return sound.map(value => still.run(value));
}
