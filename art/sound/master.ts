import { decibel, Filter, RATE } from './signal';
import type { Track } from './Track';

/** The K-weighting filter for measuring loudness: it boosts treble and cuts deep bass. */
const kWeighting = () => [Filter.highShelf(1499, 4, 0.7072), Filter.highPass(38.1, 0.5003)];
/** Loudness is measured in blocks of 0.4 seconds that overlap by three quarters. */
const QUARTER = 0.1 * RATE;

/** Loudness in LUFS over the whole track; pauses do not count. */
export function loudness(track: Track): number {
  const quarters = new Float64Array(Math.floor(track.length / QUARTER));
  for (const side of track.sides) {
    const heard = side.slice();
    for (const filter of kWeighting()) filter.runAll(heard);
    for (let quarter = 0, i = 0; quarter < quarters.length; quarter++) {
      let sum = 0;
      for (const end = i + QUARTER; i < end; i++) sum += heard[i] * heard[i];
      quarters[quarter] += sum / (4 * QUARTER);
    }
  }
  const blocks = Array.from(
    quarters.subarray(3),
    (last, i) => quarters[i] + quarters[i + 1] + quarters[i + 2] + last,
  );
  const level = (power: number) => -0.691 + 10 * Math.log10(power);
  const mean = (list: number[]) => list.reduce((a, b) => a + b, 0) / list.length;
  const heard = blocks.filter(power => level(power) > -70);
  const gate = level(mean(heard)) - 10;
  return level(mean(heard.filter(power => level(power) > gate)));
}

const LOOK_AHEAD = Math.round(0.006 * RATE);
const RECOVERY = 0.12 * RATE;

/** A look-ahead limiter with a slow release. */
function limit(track: Track, ceiling: number): void {
  const { length, sides } = track;
  const wanted = new Float32Array(length);
  for (let i = 0; i < length; i++) {
    const peak = Math.max(Math.abs(sides[0][i]), Math.abs(sides[1][i]));
    wanted[i] = peak > ceiling ? ceiling / peak : 1;
  }
  const gains = new Float32Array(length);
  let held = 1;
  // Backwards first, so that the fall begins before the peak; then forwards for the recovery.
  for (let i = 2 * length - 1; i >= 0; i--) {
    const at = i % length;
    held = Math.min(wanted[at], held + (1 - held) / LOOK_AHEAD + 1 / (LOOK_AHEAD * 8));
    if (i < length) gains[at] = Math.min(1, held);
  }
  held = 1;
  for (let i = -RATE; i < length; i++) {
    const at = i < 0 ? i + length : i;
    held = Math.min(gains[at], held + (1 - held) / RECOVERY);
    if (i < 0) continue;
    sides[0][at] *= held;
    sides[1][at] *= held;
  }
}

/** Normalises a mix to the loudness shared by all the game's music. */
export function master(track: Track, target = -18, ceiling = -1.5): Track {
  // Cuts rumble and lifts the treble slightly.
  track.filter(() => [Filter.highPass(32), Filter.highShelf(3000, 3)]);
  for (let round = 0; round < 2; round++) {
    const gain = decibel(target - loudness(track));
    for (const side of track.sides) for (let i = 0; i < side.length; i++) side[i] *= gain;
    limit(track, decibel(ceiling));
  }
  return track;
}
