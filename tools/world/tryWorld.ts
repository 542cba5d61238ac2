/*
 * Builds a world for each seed given on the command line, prints its statistics and problems, and
 * writes two pictures and the draft's JSON document. The draft gets its anchors first, then its
 * start cells, and only then becomes the world that the counting, checking and drawing share.
 * Percentages refer to land cells, not to the whole map.
 */
import { writeFileSync } from 'node:fs';
import { drawWorld } from './drawWorld';
import { placeAnchors, placeStartCells } from './placeFixedCells';
import { WorldDraft } from './WorldDraft';
import { findWorldProblems } from './worldProblems';

// Silences informational messages of the imported modules; the report itself goes through
// console.log.
console.info = () => {};
for (const seed of process.argv.slice(2).map(Number)) {
  const t = Date.now();
  const draft = WorldDraft.create(seed, 1.12);
  const t1 = Date.now();
  placeAnchors(draft);
  const t2 = Date.now();
  const missing = placeStartCells(draft);
  const t3 = Date.now();
  const world = draft.buildWorld();
  const problems = findWorldProblems(world);
  const land = world.getCells().filter(c => !c.isWater);
  const n: Record<string, number> = {};
  for (const c of land) {
    const k = world.getTerrainDisplayName(c);
    n[k] = (n[k] ?? 0) + 1;
  }
  console.log(
    seed,
    world.getCells().length,
    `mesh ${t1 - t} anchors ${t2 - t1} starts ${t3 - t2}`,
    Object.entries(n)
      .sort((a, b) => b[1] - a[1])
      .map(([k, v]) => `${k} ${((100 * v) / land.length).toFixed(1)}`)
      .join(' '),
    'missing',
    missing.join(),
  );
  const d: Record<string, number> = {};
  const pb = [0, 0, 0, 0, 0];
  const auras: number[] = [];
  let herbs = 0,
    ores = 0;
  for (const c of land) {
    const p = world.getResourcePreview(c);
    d[p.danger] = (d[p.danger] ?? 0) + 1;
    // Five classes of 20 people each, the last one open: a population of 59 falls into class 2,
    // and 80 or 300 into class 4.
    pb[Math.min(4, Math.floor(p.population / 20))]++;
    auras.push(p.aura);
    if (p.herb) herbs++;
    if (p.ore) ores++;
  }
  // In ascending order an index is a percentile: with 200 land cells, the 5 % value stands at
  // index 10 and the median at 100.
  auras.sort((a, b) => a - b);
  console.log(
    Object.entries(d)
      .map(([k, v]) => `${k} ${((100 * v) / land.length).toFixed(0)}`)
      .join(' '),
    'pop',
    pb.map(v => ((100 * v) / land.length).toFixed(0)).join('/'),
    'aura',
    auras[Math.floor(land.length * 0.05)],
    auras[Math.floor(land.length * 0.5)],
    auras[Math.floor(land.length * 0.95)],
    'herb',
    ((100 * herbs) / land.length).toFixed(0),
    'ore',
    ((100 * ores) / land.length).toFixed(0),
  );
  console.log(problems.slice(0, 20).join('\n'), problems.length);
  drawWorld(world, `/tmp/wd/t${seed}.png`, 1 / 12, false);
  drawWorld(world, `/tmp/wd/f${seed}.png`, 1 / 12, true);
  writeFileSync(`/tmp/wd/w${seed}.json`, JSON.stringify(draft.writeDocument()));
}
