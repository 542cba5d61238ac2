/**
 * Makes the world: `npx tsx tools/world/generate.ts [seed] [folder]`.
 *
 * The game's own world is frozen in assets/world_map/cells/world_cells.json, since saves name its cells by id. This
 * program writes its worlds elsewhere: the document and two pictures of it, the land and who lives there.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { drawWorld } from './drawWorld';
import { placeAnchors, placeStartCells } from './placeFixedCells';
import { WorldDraft } from './WorldDraft';
import { findWorldProblems } from './worldProblems';

/** The seed from which the game's world was generated. */
const CHOSEN_SEED = 20;
const PICTURE_SCALE = 1 / 12;

const [seed = CHOSEN_SEED, folder = 'build/world'] = process.argv.slice(2);
const draft = WorldDraft.create(Number(seed));
placeAnchors(draft);
placeStartCells(draft);
const world = draft.buildWorld();

mkdirSync(folder, { recursive: true });
writeFileSync(`${folder}/world_cells.json`, JSON.stringify(draft.writeDocument()));
drawWorld(world, `${folder}/land.png`, PICTURE_SCALE, false);
drawWorld(world, `${folder}/forces.png`, PICTURE_SCALE, true);

const problems = findWorldProblems(world);
for (const problem of problems) console.error(problem);
if (problems.length > 0) process.exitCode = 1;
console.log(`Seed ${seed}: ${world.getCells().length} cells, ${problems.length} problems, see ${folder}`);
