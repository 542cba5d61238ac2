import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { createCanvas, ImageData, type SKRSContext2D } from '@napi-rs/canvas';
import sharp from 'sharp';
import type { AtlasPlan } from './atlases';
import { loadFamily } from './families';
import { entryFor, type Picture } from './pictures';

/** One thing to make: a picture, a sound or font (no size), or an atlas of pictures made before. */
export type Job = { file: string } & ({ picture: Picture; raw?: boolean } | { atlas: AtlasPlan });
export interface Answer {
  file?: string;
  error?: string;
}

/** Plain sprites of a few pixels are stretched far: they must keep their exact colour. */
const EXACT_BELOW = 80;

async function encode(ctx: SKRSContext2D, width: number, height: number): Promise<Buffer> {
  const { data } = ctx.getImageData(0, 0, width, height);
  const image = sharp(Buffer.from(data.buffer, data.byteOffset, data.byteLength), {
    raw: { width, height, channels: 4 },
  });
  if (Math.min(width, height) < EXACT_BELOW) return image.webp({ lossless: true }).toBuffer();
  // On pale paper that fills the screen the squares of a stronger compression are seen.
  const quality = Math.min(width, height) > 600 ? 95 : 90;
  return image.webp({ quality, alphaQuality: 92, smartSubsample: true, effort: 3 }).toBuffer();
}

export async function paint(picture: Picture): Promise<SKRSContext2D> {
  const { draw } = await loadFamily(picture.family);
  const painter = typeof draw === 'function' ? draw : draw && entryFor(draw, picture.path);
  if (!painter) throw new Error('no drawer yet');
  const ctx = createCanvas(picture.width, picture.height).getContext('2d');
  await painter(ctx, picture);
  return ctx;
}

/** The type of a sound or font is read from its first bytes, so its maker answers bytes and nothing else. */
function extensionOf(bytes: Uint8Array): string {
  const head = Buffer.from(bytes.subarray(0, 12)).toString('latin1');
  if (head.startsWith('wOF2')) return 'woff2';
  if (head.startsWith('OggS')) return 'ogg';
  if (head.startsWith('RIFF')) return 'wav';
  if (head.startsWith('\x1aE\xdf\xa3')) return 'webm';
  return head.slice(4, 8) === 'ftyp' ? 'm4a' : 'mp3';
}

async function make(job: Job): Promise<{ bytes: Uint8Array; extension: string }> {
  if ('atlas' in job) {
    const { width, height, members } = job.atlas;
    const ctx = createCanvas(width, height).getContext('2d');
    for (const member of members) {
      const pixels = readFileSync(member.file);
      const image = new ImageData(
        new Uint8ClampedArray(pixels.buffer, pixels.byteOffset, pixels.length),
        member.w,
      );
      // The border is laid down again one pixel further out, so that a stretched member does not fade at its edge.
      for (const [dx, dy] of [
        [-1, 0],
        [1, 0],
        [0, -1],
        [0, 1],
        [0, 0],
      ])
        ctx.putImageData(image, member.x + dx, member.y + dy);
    }
    return { bytes: await encode(ctx, width, height), extension: 'webp' };
  }
  const { picture, raw } = job;
  if (!picture.width) {
    const { files } = await loadFamily(picture.family);
    const maker = files && entryFor(files, picture.path);
    if (!maker) throw new Error('no maker yet');
    const bytes = await maker();
    return { bytes, extension: extensionOf(bytes) };
  }
  const ctx = await paint(picture);
  const { data } = ctx.getImageData(0, 0, picture.width, picture.height);
  if (raw) return { bytes: new Uint8Array(data.buffer), extension: 'raw' };
  return { bytes: await encode(ctx, picture.width, picture.height), extension: 'webp' };
}

async function answer(job: Job): Promise<Answer> {
  try {
    const { bytes, extension } = await make(job);
    const file = `${job.file}.${extension}`;
    mkdirSync(dirname(file), { recursive: true });
    // Another build may run at the same time: no one must ever see half a file.
    writeFileSync(`${file}.${process.pid}`, bytes);
    renameSync(`${file}.${process.pid}`, file);
    return { file };
  } catch (error) {
    return { error: error instanceof Error ? error.message.split('\n')[0] : String(error) };
  }
}

if (process.send) {
  process.on('message', async (job: Job) => process.send?.(await answer(job)));
  process.on('disconnect', () => process.exit());
}
