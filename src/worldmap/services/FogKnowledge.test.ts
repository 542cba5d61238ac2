/*
 * Checks how the fog of the world map is derived from the lists in the save and which forces it
 * makes known. A strip of twelve cells stands in for the world, so that a cell's index is its
 * distance from the headquarters and the whole fog reads as a string of twelve letters.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { loadNewSave } from '../../testing';
import { drawTestLand } from '../../testing/world/testLand';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { FogKnowledge } from './FogKnowledge';
import { DEFAULT_MAP_SETTINGS, type MapSettings } from './MapSettings';

const ROW = ['111111111111'];
const FORCE = 'kunlun_shengdi';
const id = (index: number) => `qorvin_cell_${index}`;
const ids = (...indexes: number[]) => indexes.map(id);

/**
 * Each call of open replaces both, so assertions refer to the latest fog.
 */
let save: GameSave;
let cells: WorldMapCellData;

/** The headquarters is at the left end of a row of unowned land. */
function open(
  change: (save: GameSave) => void = () => {},
  settings: Partial<MapSettings> = {},
): FogKnowledge {
  save = loadNewSave({ edit: change });
  save.world.playerHeadquartersCellId = id(0);
  cells = new WorldMapCellData(null, '');
  cells.build(drawTestLand(ROW));
  // Unowned land keeps the known forces empty until a test hands out a cell.
  for (const cell of cells.getCells()) cell.owner = 'none';
  const fog = new FogKnowledge(cells, { ...DEFAULT_MAP_SETTINGS, ...settings });
  fog.initialize();
  return fog;
}

/**
 * The four states differ in their first letter: r revealed, s scouted, e edge, h hidden.
 */
const look = (fog: FogKnowledge) =>
  cells
    .getCells()
    .map(cell => fog.getFogState(cell)[0])
    .join('');

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});

afterEach(() => {
  vi.restoreAllMocks();
  GameSaveService.replaceCurrentSave(null);
});

describe('what a sect sees', () => {
  it('begins with rings around its headquarters', () => {
    // A reveal radius of 2 covers cells 0 to 2, the scouted bonus of 2 adds 3 and 4, and one edge
    // ring takes 5.
    expect(look(open())).toBe('rrrssehhhhhh');
    expect(save.world.revealedCellIds).toEqual(ids(0, 1, 2));
    expect(save.world.scoutedCellIds).toEqual(ids(3, 4));
    expect(look(open(undefined, { fogEdgeRadius: 0 }))).toBe('rrrsshhhhhhh');
    expect(look(open(undefined, { enableFogOfWar: false }))).toBe('rrrrrrrrrrrr');
  });

  it('is what the save says, and always the headquarters', () => {
    const fog = open(({ world }) => {
      world.revealedCellIds = ids(6);
      world.scoutedCellIds = ids(0, 5, 6, 7);
    });
    expect(look(fog)).toBe('rehhesrsehhh');
    // The lists aren't empty, so no starting rings are drawn. The headquarters joins the revealed
    // cells, and 0 and 6 leave the scouted list because a revealed cell can't be in both.
    expect(save.world.revealedCellIds).toEqual(ids(6, 0));
    expect(save.world.scoutedCellIds).toEqual(ids(5, 7));
  });

  it('picks up cells explored elsewhere without overwriting them', () => {
    const fog = open();
    save.world.revealedCellIds.push(id(3));
    save.world.scoutedCellIds = ids(4, 5);
    // Cell 3 goes from scouted to revealed, 5 from edge to scouted and 6 from hidden to edge. Cell
    // 4 stays scouted and isn't reported.
    expect(fog.readAgain().sort()).toEqual(ids(3, 5, 6).sort());
    expect(look(fog)).toBe('rrrrssehhhhh');
    expect(save.world.revealedCellIds).toEqual(ids(0, 1, 2, 3));
    expect(fog.readAgain()).toEqual([]);
  });
});

it('knows the forces whose land is in sight, and those that have lost their headquarters to the sect', () => {
  const fog = open();
  expect(fog.isForceKnown(FORCE)).toBe(false);
  // Cell 5 is on the edge, which doesn't count as sight; cell 4 below is scouted and does.
  cells.getCellById(id(5))!.owner = FORCE;
  fog.readAgain();
  expect(fog.isForceKnown(FORCE)).toBe(false);
  cells.getCellById(id(4))!.owner = FORCE;
  fog.syncKnownForces();
  expect(fog.isForceKnown(FORCE)).toBe(true);
  expect(save.world.knownForceIds).toEqual([FORCE]);

  cells.getCellById(id(4))!.owner = 'player';
  fog.syncKnownForces();
  // The fog's own set is rebuilt at each sync and forgets the force, while the save's list keeps
  // it.
  expect(fog.isForceKnown(FORCE)).toBe(false);
  expect(save.world.knownForceIds).toEqual([FORCE]);
  // A runtime record is enough to make the force known, though it owns no land in sight.
  save.world.forceRuntimeById[FORCE] = { status: 'vassal', headquartersCellId: 'cell' };
  fog.syncKnownForces();
  expect(fog.isForceKnown(FORCE)).toBe(true);
});
