/*
 * Checks where a new sect settles, what founding it writes to the save, and how candidate places
 * are scored. Most cases load a save, let establishSeat work on the real world cells, and compare
 * the returned seat with the save and the cells' owners. Settling repeatedly on one save is a
 * recurring check, because opening the land again must find the old seat and not found a second
 * one.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { StartSetupData } from '../../core/save/StartSetupData';
import { createTestSetup, enterWorld, loadNewSave, startEngine } from '../../testing';
import { drawTestLand } from '../../testing/world/testLand';
import { loadWorldCells } from '../../world/cells/loadWorldCells';
import { FIXED_PURSUIT_START_CELL_IDS } from '../../world/cells/StartCellTable';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { establishSeat, type PlayerSeat } from './PlayerSeat';
import { StartCellChooser } from './StartCellChooser';
import { getOpeningSeatScore, getStartSetupOriginScore, getStartSetupPursuitScore } from './StartCellRules';

/**
 * These are compared one by one after the world has been entered; the check before that covers the
 * whole save.
 */
const FOUNDING_FIELDS = [
  'playerStartCellId',
  'playerStartMapPoint',
  'playerHeadquartersCellId',
  'playerHeadquartersMapPoint',
  'playerTerritoryCellIds',
  'sectAura',
  'territoryPopulation',
  'territoryMonthlyResourceIncome',
] as const;

/**
 * The edit is spread in last, so a change passed here wins over an edit among the choices.
 */
function loadSect(choices = {}, change: (save: GameSave) => void = () => {}): GameSave {
  return loadNewSave({ ...choices, edit: change });
}

/**
 * Works on the current save, so loadSect has to come first. A missing seat makes the test fail at
 * the destructuring.
 */
async function settle(): Promise<PlayerSeat> {
  return establishSeat((await loadWorldCells())!)!;
}

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
});

// The save and the setup are global, and would otherwise carry over into the next test.
afterEach(() => {
  vi.restoreAllMocks();
  GameSaveService.replaceCurrentSave(null);
  StartSetupData.clear();
});

describe('the start cell', () => {
  it('is one of the places of the pursuit, by the seed', async () => {
    const chooser = new StartCellChooser((await loadWorldCells())!);
    for (const [pursuit, ids] of Object.entries(FIXED_PURSUIT_START_CELL_IDS)) {
      // Four seeds are tried for each pursuit. Their cells must be in that pursuit's table, and at
      // least two must differ, which shows that the seed has an effect.
      const found = [1, 999, 123456789, 2147483646].map(
        seed => chooser.pickPlayerStartCell(createTestSetup({ pursuit, seed }))!.id,
      );
      expect(ids).toEqual(expect.arrayContaining(found));
      expect(new Set(found).size).toBeGreaterThan(1);
    }
  });

  it('is noted in the save once and found there again', async () => {
    const { world, setup } = loadSect();
    const { cell, mapPoint } = await settle();
    expect(world).toMatchObject({
      playerStartCellId: cell.id,
      playerHeadquartersCellId: cell.id,
      playerStartMapPoint: mapPoint,
      playerHeadquartersMapPoint: mapPoint,
      playerTerritoryCellIds: [cell.id],
    });
    expect(cell.owner).toBe('player');
    // With another seed and pursuit a new choice could fall elsewhere, so getting the same cell
    // back proves that the saved one is used. The territory list must not gain a duplicate either.
    setup!.seed = 77777;
    setup!.pursuit = 'crafting';
    expect((await settle()).cell).toBe(cell);
    expect(world.playerTerritoryCellIds).toEqual([cell.id]);
  });

  it('moves out of the water', async () => {
    const sea = (await loadWorldCells())!.getCells().find(({ isWater }) => isWater)!;
    // The saved start is put in the sea with a made-up point. Both have to be replaced, since a
    // point kept from the old cell would no longer match the new one.
    const { world } = loadSect({}, save => {
      save.world.playerStartCellId = sea.id;
      save.world.playerStartMapPoint = { x: 1, y: 1 };
    });
    const { cell, mapPoint } = await settle();
    expect(cell.isWater).toBe(false);
    expect(mapPoint).not.toEqual({ x: 1, y: 1 });
    expect(world.playerStartCellId).toBe(cell.id);
  });

  it('has the starting herbs and ores around it when the pursuit has no places of its own', async () => {
    loadSect({ pursuit: 'unheard_of', origin: 'hidden_sect' });
    const { cell } = await settle();
    // The shared data is what settle has just loaded, so the chooser judges the seat on the same
    // cells.
    const chooser = new StartCellChooser(WorldMapCellData.shared!);
    expect(chooser.hasOpeningResourceGuarantee(cell)).toBe(true);
  });
});

it('keeps a headquarters that has moved, and its first land only while the sect holds it', async () => {
  const [first, second] = ['qorvin_cell_916', 'qorvin_cell_4051'];
  // In the first round the territory list holds both cells, in the second just the new
  // headquarters. The start cell must not be handed back to the sect once it is missing from that
  // list.
  for (const isKept of [true, false]) {
    loadSect({}, ({ world }) => {
      world.playerStartCellId = first;
      world.playerHeadquartersCellId = second;
      world.playerHeadquartersMapPoint = { x: 5, y: 6 };
      world.playerTerritoryCellIds = isKept ? [first!, second!] : [second!];
    });
    const { cell, mapPoint } = await settle();
    expect(cell.id).toBe(second);
    // The saved point is kept as it is, not computed again from the cell.
    expect(mapPoint).toEqual({ x: 5, y: 6 });
    expect((await loadWorldCells())!.getCellById(first)!.owner === 'player').toBe(isKept);
  }
});

it('changes nothing when the land is opened again, whoever has founded the sect', async () => {
  startEngine({ pictures: false });
  const save = loadSect({ pursuit: 'crafting' });
  const { cell, mapPoint } = await settle();
  expect(save.world.sectAura).toBe(WorldMapCellData.shared!.getResourcePreview(cell).aura);
  expect(save.world.territoryPopulation).toBeGreaterThan(0);
  expect(save.world.territoryMonthlyResourceIncome).not.toEqual({});
  // The save is changed in place, so a deep copy is needed; a plain reference would be compared
  // with itself.
  const founded = structuredClone(save);
  const ownerChanged = vi.fn();
  // The listener is added after the founding, whose own change of owner would otherwise be
  // counted.
  WorldMapCellData.shared!.onCellOwnerChanged(ownerChanged);
  expect(await settle()).toEqual({ cell, mapPoint });
  expect(save).toEqual(founded);
  expect(ownerChanged).not.toHaveBeenCalled();

  // Entering the world reaches the seat through the map itself, and has to arrive at the same cell
  // and point.
  const { seat } = await enterWorld(0);
  expect(seat).toEqual({ cell, mapPoint });
  for (const field of FOUNDING_FIELDS) expect(save.world[field], field).toEqual(founded.world[field]);
});

it('writes nothing when the world is all water', () => {
  const { world } = loadSect({ pursuit: 'unheard_of' });
  // Four cells of water leave no land to settle on, and the unknown pursuit offers no fixed place.
  // The result is null, and no start cell is noted.
  const cells = new WorldMapCellData(null, '');
  cells.build(drawTestLand(['~~', '~~']));
  expect(establishSeat(cells)).toBeNull();
  expect(world.playerStartCellId).toBeUndefined();
});

it('weighs a place by the founding choices', () => {
  const preview = { population: 50, aura: 40, herb: 3, ore: 2, danger: '中' } as const;
  const traits = { preview, terrain: 'hill' } as const;
  // The expected scores are spelled out as weights times factors, so that a failure can be traced
  // to a term. For fallen_legacy that is 6.4 + 12 - 0.48 = 17.92. An unknown origin scores 0.
  const origins = {
    fallen_legacy: 0.16 * 40 + 12 - 0.16 * 3,
    mortal_foundation: 0.38 * 50 - 0.28 * 48,
    ancient_site: 0.3 * 40 + 14 - 0.12 * 14,
    hidden_sect: 0.24 * 60 + 8 - 0.12 * 48,
    ore_sect: 0.42 * 40 + 8,
    frontier: 0.26 * 48 + 0.14 * 40 + 0.12 * 40,
    nowhere: 0,
  };
  for (const [id, score] of Object.entries(origins)) {
    // The sums are fractions, so they are compared with a tolerance, and the id names the failing
    // entry.
    expect(getStartSetupOriginScore(traits, id), id).toBeCloseTo(score);
  }
  // The same place is weighed by pursuit: recruitment, for instance, takes 0.36 of the population
  // of 50, which is 18. An unknown pursuit scores 0 here too.
  const pursuits = {
    path_formation: 0.24 * 40 + 0.16 * 40 + 9,
    recruitment: 0.36 * 50,
    alchemy: 0.38 * 60,
    crafting: 0.38 * 40,
    demon_slaying: 0.3 * 48 + 0.08 * 40 + 0.08 * 40,
    path_talisman: 0.2 * 40 + 0.14 * 60 + 0.1 * 50 - 0.05 * 48,
    nothing: 0,
  };
  for (const [id, score] of Object.entries(pursuits)) {
    expect(getStartSetupPursuitScore(traits, id), id).toBeCloseTo(score);
  }
  // This score takes no founding choice, just the traits of the place, and comes to 38.8.
  expect(getOpeningSeatScore(traits)).toBeCloseTo(21 + 9.6 + 7.2 + 4 + 7 - 10);
});
