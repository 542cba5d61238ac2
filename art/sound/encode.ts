import { createMp3Encoder } from 'wasm-media-encoders';
import { RATE } from './signal';
import type { Track } from './Track';

/**
 * Encoders and decoders add unpredictable silence at both ends. So a loop is stored with part of its end before it and
 * part of its beginning after it, and playback loops inside the file, starting at half of the surplus. The lead-in is
 * longer than the tail, which puts the loop point just before the first note.
 */
const SECONDS_BEFORE = 0.3;
const SECONDS_AFTER = 0.2;
const KILOBITS = 128;

/** A loop must last a whole number of seconds, because playback derives the loop length from that. */
export async function encodeLoop(track: Track): Promise<Uint8Array> {
  if (!Number.isInteger(track.seconds)) throw new Error('a loop lasts whole seconds');
  const before = SECONDS_BEFORE * RATE;
  const after = SECONDS_AFTER * RATE;
  const sides = track.sides.map(side => {
    const padded = new Float32Array(before + side.length + after);
    padded.set(side.subarray(side.length - before));
    padded.set(side, before);
    padded.set(side.subarray(0, after), before + side.length);
    return padded;
  });
  const encoder = await createMp3Encoder();
  encoder.configure({ sampleRate: RATE, channels: 2, bitrate: KILOBITS });
  const parts: Uint8Array[] = [];
  // The encoder reuses its output buffer, so each chunk is copied.
  for (let at = 0; at < sides[0].length; at += RATE)
    parts.push(
      encoder.encode(sides.map(side => side.subarray(at, at + RATE)) as [Float32Array, Float32Array]).slice(),
    );
  parts.push(encoder.finalize().slice());
  return Buffer.concat(parts);
}

/** Short sounds are stored uncompressed, so that they start without delay. */
export function encodePlain(sound: Float32Array): Uint8Array {
  const file = Buffer.alloc(44 + sound.length * 2);
  file.write('RIFF', 0);
  file.writeUInt32LE(file.length - 8, 4);
  file.write('WAVEfmt ', 8);
  file.writeUInt32LE(16, 16);
  file.writeUInt16LE(1, 20);
  file.writeUInt16LE(1, 22);
  file.writeUInt32LE(RATE, 24);
  file.writeUInt32LE(RATE * 2, 28);
  file.writeUInt16LE(2, 32);
  file.writeUInt16LE(16, 34);
  file.write('data', 36);
  file.writeUInt32LE(sound.length * 2, 40);
  for (let i = 0; i < sound.length; i++) file.writeInt16LE(Math.round(sound[i] * 32767), 44 + i * 2);
  return file;
}
