/*
 * Draws the coasts of generated maps, one PNG for each seed given on the command line. Jittered
 * rows of sites become a mesh, a LandGrower decides which of its cells are land, and those are
 * painted over a plain background at a twelfth of the map's size. The line on the console ends
 * with two durations in milliseconds: sites and mesh, then growing.
 */
import { writeFileSync } from 'node:fs';
import { createCanvas } from '@napi-rs/canvas';
import { mulberry32 } from '../../src/core/random';
import type { MapPosition } from '../../src/world/WorldCell';
import { LandGrower } from './growLand';
import { buildMesh } from './Mesh';

// scratch: coasts only
const W = 21504,
  H = 11172;
for (const seed of process.argv.slice(2).map(Number)) {
  const t = Date.now();
  const random = mulberry32(seed);
  const S = 158;
  const sites: MapPosition[] = [];
  const rowH = S * 0.93;
  for (let r = 0, y = rowH / 2; y < H; y += rowH, r++)
    for (let x = (r % 2 ? 0.25 : 0.75) * S; x < W; x += S) {
      // The jitter moves a site by at most 0.31 * 158, about 49 units, each way. Clamping keeps it
      // 20 units inside the map.
      const p: MapPosition = [
        Math.round(10 * Math.min(W - 20, Math.max(20, x + (random() - 0.5) * S * 0.62))) / 10,
        Math.round(10 * Math.min(H - 20, Math.max(20, y + (random() - 0.5) * S * 0.62))) / 10,
      ];
      sites.push(p);
    }
  const mesh = buildMesh(sites, W, H);
  const t2 = Date.now();
  const g = new LandGrower(mesh, W, H);
  g.growAll(seed, 1);
  console.log(seed, sites.length, t2 - t, Date.now() - t2);
  const c = createCanvas(W / 12, H / 12),
    x = c.getContext('2d');
  x.fillStyle = '#7f9db0';
  x.fillRect(0, 0, W, H);
  x.scale(1 / 12, 1 / 12);
  mesh.forEach((cell, i) => {
    if (!g.isLand(i)) return;
    x.beginPath();
    cell.polygon.forEach(([a, b], k) => (k ? x.lineTo(a, b) : x.moveTo(a, b)));
    x.closePath();
    x.fillStyle = x.strokeStyle = '#d8c9a0';
    // Measured in map units, so two thirds of a pixel; it covers the seams between adjoining land
    // cells.
    x.lineWidth = 8;
    x.fill();
    x.stroke();
  });
  writeFileSync(`/tmp/wd/coast${seed}.png`, c.toBuffer('image/png'));
}
