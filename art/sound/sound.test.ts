/*
 * Checks the synthesised sound by measuring it: pitch from phase, decay from energy, loudness and
 * peaks from the finished samples. The notation and tempo code is compared with values worked out
 * by hand. Short sine tones stand in for music wherever only the loop, the level or the encoding
 * matters.
 */
import { describe, expect, it } from 'vitest';
import { woodClick } from './click';
import { encodeLoop } from './encode';
import { loudness, master } from './master';
import { pluck } from './plucked';
import { reverberate } from './room';
import { Pulse, readPart } from './score';
import { hertz, RATE } from './signal';
import { Track } from './Track';

/** Estimates a frequency from its phase advance between two positions. */
function frequencyNear(sound: Float32Array, guess: number, from: number, apart: number): number {
  // Spans 24 periods of the guess, about 1745 samples at 440 Hz. The sound must reach `from +
  // apart + width`, or the sums become NaN.
  const width = Math.round((RATE / guess) * 24);
  const phase = (start: number) => {
    let re = 0;
    let im = 0;
    for (let i = 0; i < width; i++) {
      const window = Math.sin((Math.PI * i) / width) ** 2;
      // The angle counts from the start of the sound, not of the window, so a tone exactly at
      // `guess` shows no phase advance and only the deviation is left.
      const angle = (2 * Math.PI * guess * (start + i)) / RATE;
      re += sound[start + i] * window * Math.cos(angle);
      im -= sound[start + i] * window * Math.sin(angle);
    }
    return Math.atan2(im, re);
  };
  let turned = phase(from + apart) - phase(from);
  // A phase is known only up to whole turns, so the result holds for deviations below RATE / (2 *
  // apart): 10 Hz for positions 0.05 s apart.
  turned -= Math.round(turned / (2 * Math.PI)) * 2 * Math.PI;
  return guess + (turned * RATE) / (2 * Math.PI * apart);
}

function toneIn(seconds: number, from: number, length: number): Track {
  const track = new Track(seconds);
  const tone = Float32Array.from({ length: length * RATE }, (_, i) =>
    Math.sin((2 * Math.PI * 997 * i) / RATE),
  );
  track.add(tone, from, 0.1, 0);
  return track;
}

describe('strings', () => {
  const make = { ring: 5, shine: 1, place: 0.12, finger: 0.0002, scrape: 0.1, tension: 6 };

  it.each([38, 50, 57.5, 69, 81, 89])('pitch %s is in tune and fades', pitch => {
    const sound = pluck(make, { pitch, force: 0.6, until: 9, seed: 3 });
    const heard = frequencyNear(sound, hertz(pitch), 0.6 * RATE, 0.05 * RATE);
    expect(Math.abs(1200 * Math.log2(heard / hertz(pitch)))).toBeLessThan(2);
    const power = (at: number) =>
      sound.subarray(at * RATE, (at + 0.1) * RATE).reduce((sum, value) => sum + value * value, 0);
    expect(power(1)).toBeLessThan(power(0.1) / 4);
  });

  it('follows the pitch bend', () => {
    const bend = [
      [0, 0],
      [0.3, 0],
      [0.45, 500],
    ] as const;
    const sound = pluck(make, { pitch: 57, force: 0.6, until: 9, seed: 3, bend });
    // The bend of 500 cents lifts pitch 57 by five semitones to 62 and is complete at 0.45 s, well
    // before the measurement at 0.8 s.
    expect(frequencyNear(sound, hertz(62), 0.8 * RATE, 0.05 * RATE)).toBeCloseTo(hertz(62), 0);
  });
});

describe('score', () => {
  it('reads numbered notation', () => {
    // `<6,` is 60 + 9 - 12 = 57 and `5'_` is 60 + 7 + 12 = 79. The rest yields no note but takes
    // up beat 4, so the last note starts at 5.
    expect(readPart("<6, 1_ 2_ 3. 5'_ | 0 2 - -", 60)).toEqual([
      { beat: 0, beats: 1, pitch: 57, signs: '<' },
      { beat: 1, beats: 0.5, pitch: 60, signs: '' },
      { beat: 1.5, beats: 0.5, pitch: 62, signs: '' },
      { beat: 2, beats: 1.5, pitch: 64, signs: '' },
      { beat: 3.5, beats: 0.5, pitch: 79, signs: '' },
      { beat: 5, beats: 3, pitch: 62, signs: '' },
    ]);
    expect(() => readPart('1 2 3 | 1 2 3 4', 60)).toThrow('bar 1 has 3 beats');
  });

  it('varies the tempo and keeps the total length', () => {
    const pulse = new Pulse(8, 10, [
      [0, 1],
      [4, 0.5],
      [8, 1],
    ]);
    expect(pulse.at(8)).toBeCloseTo(10);
    // Beat 9 is the first beat of the second round, so it must last as long as beat 1 of the
    // first.
    expect(pulse.at(9) - pulse.at(8)).toBeCloseTo(pulse.at(1));
    expect(pulse.at(5) - pulse.at(4)).toBeGreaterThan(pulse.at(1));
  });
});

describe('loops', () => {
  it('wrap their tail around to the beginning, reverb included', () => {
    const across = toneIn(4, 3.9, 0.2);
    const within = toneIn(4, 1.9, 0.2);
    const room = { low: 1.5, high: 0.7, distance: 0.01 };
    const [a] = reverberate(across, room).sides;
    const [b] = reverberate(within, room).sides;
    // The first tone crosses the loop's end and the second is the same tone 2 s earlier, so 3.95 s
    // in `a` is compared with 1.95 s in `b`.
    const away = a.reduce((worst, _, i) => Math.max(worst, Math.abs(a[i] - b[(i + 2 * RATE) % b.length])), 0);
    expect(away).toBeLessThan(1e-4);
  });

  it('are normalised to one loudness and never clip', () => {
    // By definition, a 997 Hz tone at a tenth of full scale in both channels measures -20 LUFS.
    const tone = toneIn(4, 0, 4);
    expect(loudness(tone)).toBeCloseTo(-20, 1);
    // A loud, short burst on top of the quiet tone gives `master` a peak to hold down.
    tone.add(
      Float32Array.from({ length: 400 }, (_, i) => Math.sin(i / 3)),
      2,
      1,
      -0.4,
    );
    master(tone);
    expect(Math.abs(loudness(tone) + 18)).toBeLessThan(0.5);
    for (const side of tone.sides) expect(side.every(value => Math.abs(value) < 0.9)).toBe(true);
  });

  it('are stored as one MP3 file', async () => {
    const bytes = await encodeLoop(toneIn(2, 0, 2));
    // An MPEG audio frame starts with 0xff, so this also rules out a leading ID3 tag.
    expect([...bytes.subarray(0, 1)]).toEqual([0xff]);
    expect(bytes.length).toBeGreaterThan(2.5 * 16_000 - 1000);
  });
});

it('the click is short, begins and ends in silence', () => {
  const click = woodClick();
  expect(click.length / RATE).toBe(0.08);
  expect(Math.abs(click[0])).toBeLessThan(1e-3);
  // The last 320 samples are 10 ms; a jump from a louder level to silence would be heard as a
  // second click.
  expect(click.subarray(-320).every(value => Math.abs(value) < 1e-3)).toBe(true);
});
