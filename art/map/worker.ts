/*
 * Serves map jobs sent as messages to this process and answers each with the file it wrote or an
 * error text. A world job serializes the fields; the other jobs load that file into a painter, so
 * it must exist before they start. A part job writes the part's tiles, one far tile and a raw RGBA
 * thumbnail. The overview job joins those thumbnails, so it has to follow the parts unless it
 * sketches.
 */
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { deserialize, serialize } from 'node:v8';
import { createCanvas, type SKRSContext2D } from '@napi-rs/canvas';
import sharp from 'sharp';
import { MapPainter } from './MapPainter';
import {
  BLEED,
  COLUMNS,
  farTilePath,
  OVERVIEW,
  PART,
  PART_TILES,
  ROWS,
  THUMB,
  TILE,
  tilePath,
} from './tiles';
import { createWorldFields } from './WorldFields';

/**
 * Computes the fields, paints one part, or builds the overview (from the parts' thumbnails, or as a sketch without
 * them).
 */
export type MapTask =
  { world: string } | { column: number; row: number; thumb: string } | { thumbs: string[] | null };
export type MapJob = { fields: string; assets: string } & MapTask;

// There is already one worker per core.
sharp.concurrency(1);

/**
 * Created by the first job that paints and kept for later ones whatever their `fields` path says,
 * so one process must stay with one fields file.
 */
let painter: MapPainter | undefined;

/** Writes atomically, because another build or the game may read the file at the same time. */
function write(file: string, bytes: Uint8Array): void {
  mkdirSync(dirname(file), { recursive: true });
  // The process id keeps two writers of the same file apart, and the temporary file lies in the
  // target's folder because a rename can't cross file systems.
  writeFileSync(`${file}.${process.pid}`, bytes);
  renameSync(`${file}.${process.pid}`, file);
}

/** Halves the size repeatedly, because a single step would skip most pixels. */
function shrink(ctx: SKRSContext2D): Uint8Array {
  let from = ctx.canvas;
  let offset = BLEED;
  // Only the first step skips the bleed; later canvases hold the part alone. The last `side` must
  // equal THUMB for the read below to fit: a PART of 1024 and a THUMB of 256 would give 512, then
  // 256.
  for (let side = PART / 2; side >= THUMB; side /= 2) {
    const half = createCanvas(side, side);
    half.getContext('2d').drawImage(from, offset, offset, side * 2, side * 2, 0, 0, side, side);
    from = half;
    offset = 0;
  }
  return new Uint8Array(from.getContext('2d').getImageData(0, 0, THUMB, THUMB).data.buffer);
}

async function paintPart(
  fields: MapPainter,
  column: number,
  row: number,
  assets: string,
): Promise<Uint8Array> {
  const side = PART + 2 * BLEED;
  const ctx = fields.paint(column * PART - BLEED, row * PART - BLEED, side, side);
  const { data } = ctx.getImageData(0, 0, side, side);
  const raw = Buffer.from(data.buffer, data.byteOffset, data.byteLength);
  const tiles = Array.from({ length: PART_TILES ** 2 }, (_, i) => [
    i % PART_TILES,
    Math.floor(i / PART_TILES),
  ]);
  await Promise.all(
    tiles.map(async ([x, y]) => {
      // The painted image starts BLEED before the part, so a cut at `x * TILE` includes BLEED
      // pixels of the surroundings on each side of the tile.
      const bytes = await sharp(raw, { raw: { width: side, height: side, channels: 4 } })
        .extract({ left: x! * TILE, top: y! * TILE, width: TILE + 2 * BLEED, height: TILE + 2 * BLEED })
        .removeAlpha()
        .webp({ quality: 88, effort: 2 })
        .toBuffer();
      write(`${assets}${tilePath(column * PART_TILES + x!, row * PART_TILES + y!)}.webp`, bytes);
    }),
  );
  const far = await sharp(raw, { raw: { width: side, height: side, channels: 4 } })
    .resize(TILE, TILE)
    .removeAlpha()
    .webp({ quality: 86, effort: 3 })
    .toBuffer();
  write(`${assets}${farTilePath(column, row)}.webp`, far);
  return shrink(ctx);
}

/** Assembles the overview from the parts' thumbnails. */
async function joinOverview(
  thumbOf: (column: number, row: number) => Uint8Array | Uint8ClampedArray,
): Promise<Buffer> {
  const columns = COLUMNS / PART_TILES;
  const rows = ROWS / PART_TILES;
  const width = columns * THUMB;
  const whole = new Uint8Array(width * rows * THUMB * 4);
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column < columns; column++) {
      const thumb = thumbOf(column, row);
      for (let y = 0; y < THUMB; y++) {
        const line = thumb.subarray(y * THUMB * 4, (y + 1) * THUMB * 4);
        whole.set(line, ((row * THUMB + y) * width + column * THUMB) * 4);
      }
    }
  }
  // Cuts off the rows below the overview's aspect ratio; the minimum below keeps the cut inside
  // the image when the grid is shorter than that.
  const height = Math.round((width * OVERVIEW.height) / OVERVIEW.width);
  return sharp(whole, { raw: { width, height: rows * THUMB, channels: 4 } })
    .extract({ left: 0, top: 0, width, height: Math.min(height, rows * THUMB) })
    .resize(OVERVIEW.width, OVERVIEW.height, { fit: 'fill' })
    .removeAlpha()
    .webp({ quality: 90, effort: 4, smartSubsample: true })
    .toBuffer();
}

async function work(job: MapJob): Promise<{ file?: string; error?: string }> {
  try {
    if ('world' in job) {
      write(job.fields, serialize(createWorldFields(JSON.parse(readFileSync(job.world, 'utf8')))));
      return { file: job.fields };
    }
    painter ??= new MapPainter(deserialize(readFileSync(job.fields)));
    const own = painter;
    if ('thumb' in job) {
      write(job.thumb, await paintPart(own, job.column, job.row, job.assets));
      return { file: job.thumb };
    }
    const { thumbs } = job;
    // `thumbs` must list the parts row by row, because the index is computed from row and column.
    const overview = await joinOverview((column, row) =>
      thumbs
        ? readFileSync(thumbs[row * (COLUMNS / PART_TILES) + column]!)
        : own.sketch(column * PART, row * PART, THUMB, PART / THUMB),
    );
    const file = `${job.assets}${OVERVIEW.path}.webp`;
    write(file, overview);
    return { file };
  } catch (error) {
    // A failure travels back as text, so the process survives it and can take the next job.
    return { error: error instanceof Error ? (error.stack ?? error.message) : String(error) };
  }
}

process.on('message', async (job: MapJob) => process.send?.(await work(job)));
process.on('disconnect', () => process.exit());
