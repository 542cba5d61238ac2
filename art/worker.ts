import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { createCanvas, ImageData, type SKRSContext2D } from '@napi-rs/canvas';
import sharp from 'sharp';
import { type AtlasPlan, belongsInAtlas } from './atlases';
import { loadFamily } from './families';
import { entryFor, type Picture } from './pictures';
import type { JobResult } from './Workers';

/**
 * One file to build: a picture, a sound or font (which have no size), or an atlas of finished pictures in its plan's
 * order.
 */
export type Job = { file: string } & ({ picture: Picture } | { atlas: AtlasPlan; files: string[] });

// There is already one worker per core.
sharp.concurrency(1);

/** Tiny flat sprites get stretched a long way, so they are stored losslessly to keep their exact colour. */
const LOSSLESS_BELOW = 80;

async function encode(ctx: SKRSContext2D, width: number, height: number): Promise<Buffer> {
  const { data } = ctx.getImageData(0, 0, width, height);
  const image = sharp(Buffer.from(data.buffer, data.byteOffset, data.byteLength), {
    raw: { width, height, channels: 4 },
  });
  // Atlas members stay lossless, because the atlas itself is compressed.
  if (Math.min(width, height) < LOSSLESS_BELOW || belongsInAtlas({ width, height }))
    return image.webp({ lossless: true, effort: 1 }).toBuffer();
  // Stronger compression shows blocks on pale full-screen paper.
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

async function paintAtlas({ width, height, members }: AtlasPlan, files: string[]): Promise<SKRSContext2D> {
  const ctx = createCanvas(width, height).getContext('2d');
  for (const [i, { picture, x, y }] of members.entries()) {
    const pixels = await sharp(files[i]).ensureAlpha().raw().toBuffer();
    const image = new ImageData(
      new Uint8ClampedArray(pixels.buffer, pixels.byteOffset, pixels.length),
      picture.width,
    );
    // Extrudes the border pixels, so that a scaled member doesn't fade at its edge.
    for (const out of [2, 1]) {
      for (const [dx, dy] of [
        [-out, 0],
        [out, 0],
        [0, -out],
        [0, out],
      ] as const)
        ctx.putImageData(image, x + dx, y + dy);
    }
    ctx.putImageData(image, x, y);
  }
  return ctx;
}

async function make(job: Job): Promise<Uint8Array> {
  if ('atlas' in job) {
    const { width, height } = job.atlas;
    return encode(await paintAtlas(job.atlas, job.files), width, height);
  }
  const { picture } = job;
  if (picture.width) return encode(await paint(picture), picture.width, picture.height);
  const { files } = await loadFamily(picture.family);
  const maker = files && entryFor(files, picture.path);
  if (!maker) throw new Error('no maker yet');
  return maker();
}

async function runJob(job: Job): Promise<JobResult> {
  try {
    const { file } = job;
    const bytes = await make(job);
    mkdirSync(dirname(file), { recursive: true });
    // Writes atomically, because another build may read the file at the same time.
    writeFileSync(`${file}.${process.pid}`, bytes);
    renameSync(`${file}.${process.pid}`, file);
    return { file };
  } catch (error) {
    return { error: error instanceof Error ? error.message.split('\n')[0] : String(error) };
  }
}

if (process.send) {
  process.on('message', async (job: Job) => process.send?.(await runJob(job)));
  process.on('disconnect', () => process.exit());
}
