import { decibel, RATE } from './signal';
import { strike } from './struck';

const SECONDS = 0.08;
const SOFT_START = 0.0015;
/** Well below the music's level, because the click is heard thousands of times. */
const PEAK = decibel(-11);

/** A fingertip on a small box of dry wood. */
export function woodClick(): Float32Array {
  const wood = strike({
    modes: [
      { frequency: 410, level: 0.5, seconds: 0.05 },
      { frequency: 905, level: 1, seconds: 0.055 },
      { frequency: 1390, level: 0.55, seconds: 0.04 },
      { frequency: 2480, level: 0.4, seconds: 0.022 },
      { frequency: 3900, level: 0.2, seconds: 0.012 },
    ],
    force: 0.7,
    seed: 7,
    contact: 0.00012,
    noises: [[0.35, 2100, 0.01]],
  });
  const sound = new Float32Array(SECONDS * RATE);
  const fade = 0.02 * RATE;
  for (let i = 0; i < sound.length; i++)
    sound[i] =
      (wood[i] ?? 0) * Math.min(1, i / (SOFT_START * RATE)) * Math.min(1, (sound.length - 1 - i) / fade);
  const peak = sound.reduce((highest, value) => Math.max(highest, Math.abs(value)), 0);
  return sound.map(value => (value / peak) * PEAK);
}
