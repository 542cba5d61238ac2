/*
 * Tests the cell model that is built from the world document and the current save: who owns a
 * cell, how long one model is shared, and what a new sect finds around its start cell. Most tests
 * start a game first and then open the map, since loading applies the save that is current. To
 * compare two states they start a second game, because opening the map again within one game
 * returns the same model. Cells are carried from one model to the next by id.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { Assets } from '../../engine/assets/Assets';
import { loadNewSave } from '../../testing';
import { drawTestLand } from '../../testing/world/testLand';
import { ForceStrongholdService } from '../forces/ForceStrongholdService';
import { loadWorldCells } from './loadWorldCells';
import { NO_OWNER, PLAYER_OWNER, type WorldCellsDocument } from './WorldCell';
import { WorldMapCellData } from './WorldMapCellData';

/**
 * Listed among the fixed start cells of both alchemy and recruitment, the pursuits that new games
 * use here.
 */
const START_CELL = 'qorvin_cell_916';

function playNewGame(change: (save: GameSave) => void = () => {}, pursuit = 'alchemy'): GameSave {
  return loadNewSave({ pursuit, edit: change });
}

/**
 * Loading can resolve to null, as the test with unreadable documents shows; the other tests count
 * on success.
 */
const openMap = async () => (await loadWorldCells())!;

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

// The current save outlives a test, so it is cleared to keep the next one from inheriting this
// game.
afterEach(() => {
  vi.restoreAllMocks();
  GameSaveService.replaceCurrentSave(null);
});

describe('owners', () => {
  it('applies saved owners over the catalog, the player last', async () => {
    playNewGame();
    const fresh = await openMap();
    // These cells belong to the force by the catalog alone, so any other owner seen later must
    // come from the save.
    const [first, second, third] = fresh.getCells().filter(({ owner }) => owner === 'kunlun_shengdi');
    const sea = fresh.getCells().find(({ isWater }) => isWater)!;
    playNewGame(({ world }) => {
      // Covers giving land up, passing it to another force, a sea cell, which stays unowned, and
      // an id that matches no cell and must not stop loading.
      world.npcTerritoryOwnerByCellId = {
        [first!.id]: 'none',
        [second!.id]: 'yuxu_gong',
        [third!.id]: 'yuxu_gong',
        [sea.id]: 'yuxu_gong',
        nowhere: 'yuxu_gong',
      };
      // This cell is also in the list above, so the expected `player` proves which of the two is
      // applied last.
      world.playerTerritoryCellIds = [second!.id];
      // With a blank headquarters, the start cell is still expected to be the player's.
      world.playerHeadquartersCellId = ' ';
      world.playerStartCellId = START_CELL;
    });
    const map = await openMap();
    const owners = [first, second, third, sea].map(cell => map.getCellById(cell!.id)!.owner);
    expect(owners).toEqual(['none', 'player', 'yuxu_gong', 'none']);
    expect(map.getCellById(START_CELL)!.owner).toBe('player');
    expect(map.getOwnerDisplayName('yuxu_gong')).toBe('玉虚宫');
    expect([map.getOwnerDisplayName('player'), map.getOwnerDisplayName('')]).toEqual(['本宗', '无主']);
  });

  it('notifies of each change, even if a listener throws', async () => {
    const map = await openMap();
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const cell = map.getCellById(START_CELL)!;
    const heard = vi.fn();
    // The throwing listener is registered first, so the second is heard only if the error is
    // caught for each listener.
    const stops = [
      map.onCellOwnerChanged(() => {
        throw new Error('deaf');
      }),
      map.onCellOwnerChanged(heard),
    ];
    const before = cell.owner;
    // Setting the owner a cell already has must stay silent. So must the last change, made after
    // both listeners have stopped, which leaves exactly one call.
    map.setCellOwner(cell, before);
    map.setCellOwner(cell, 'yuxu_gong');
    for (const stop of stops) stop();
    map.setCellOwner(cell, before);
    expect(heard.mock.calls).toEqual([[START_CELL, before, 'yuxu_gong']]);
    expect(warn).toHaveBeenCalledOnce();
  });
});

describe('the shared model', () => {
  it('is loaded once for each game, and never shared between games', async () => {
    playNewGame();
    // Both calls start before either has finished, so they must join one load rather than build
    // two models.
    const [map, again] = await Promise.all([openMap(), openMap()]);
    expect(again).toBe(map);
    expect(await openMap()).toBe(map);
    // A listener that comes after loading is called at once with the finished model; one that
    // comes before, like `early` below, has to wait.
    const ready = vi.fn();
    const stop = WorldMapCellData.onSharedReady(ready);
    expect(ready).toHaveBeenLastCalledWith(map);

    playNewGame();
    expect(WorldMapCellData.shared).toBeNull();
    const early = vi.fn();
    const stopEarly = WorldMapCellData.onSharedReady(early);
    expect(early).not.toHaveBeenCalled();
    const next = await openMap();
    expect(next).not.toBe(map);
    expect(early.mock.calls).toEqual([[next]]);
    // Once on registering and once for the next game: a listener stays subscribed when the game
    // changes.
    expect(ready).toHaveBeenCalledTimes(2);
    stop();
    stopEarly();
  });

  it('belongs to the game that is current when loading ends', async () => {
    playNewGame();
    // Deliberately not awaited: the game is replaced while loading is under way, so a save read at
    // the start would miss the territory added below.
    const loading = openMap();
    playNewGame(({ world }) => {
      world.playerTerritoryCellIds = [START_CELL];
    });
    const map = await loading;
    expect(map).toBe(WorldMapCellData.shared);
    expect(map.getCellById(START_CELL)!.owner).toBe('player');
  });

  it('survives a document that can’t be read', async () => {
    playNewGame();
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    // A missing document and one without cells. Each is served for a single call, so the last load
    // gets the real document and shows that a failure isn't remembered.
    for (const document of [null, {}]) {
      vi.spyOn(Assets, 'loadJson').mockResolvedValueOnce(document);
      expect(await loadWorldCells()).toBeNull();
    }
    expect(warn).toHaveBeenCalledTimes(2);
    expect(await loadWorldCells()).not.toBeNull();
  });

  it('leaves the document as it is', async () => {
    const document = (await Assets.loadJson<WorldCellsDocument>('cells/world_cells', 'world_map'))!;
    const before = JSON.stringify(document);
    playNewGame(({ world }) => {
      world.playerStartCellId = START_CELL;
    });
    const map = await openMap();
    // Owners change in both ways here, through the save on loading and directly on the open map;
    // neither may write through to the document.
    map.setCellOwner(map.getCells()[0]!, 'yuxu_gong');
    expect(JSON.stringify(document)).toBe(before);
  });

  it('lets strongholds follow the owners when the map is opened again', async () => {
    playNewGame();
    const map = await openMap();
    const count = () => ForceStrongholdService.getForceSecondaryStrongholds('kunlun_shengdi').length;
    expect(count()).toBeGreaterThan(0);
    for (const cell of map.getCells()) if (cell.owner === 'kunlun_shengdi') map.setCellOwner(cell, NO_OWNER);
    // Strongholds are only expected to catch up here, on opening the map, not while the owners
    // change above.
    await openMap();
    expect(count()).toBe(0);
  });
});

describe('the land around the start cell', () => {
  // Text makes the previews comparable by value across two models, cell by cell in the same order.
  const readValues = (map: WorldMapCellData) =>
    map.getCells().map(cell => JSON.stringify(map.getDetailedResourcePreview(cell)));

  it('stays as it was when the sect grows over it', async () => {
    for (const pursuit of ['alchemy', 'recruitment']) {
      playNewGame(({ world }) => {
        world.playerStartCellId = START_CELL;
      }, pursuit);
      const young = await openMap();
      const around = young.getCellById(START_CELL)!.neighbors.map(index => young.getCellByIndex(index)!.id);
      const before = readValues(young);
      // Same start and pursuit, so only the territory differs. If the sect's own land no longer
      // counted as free, the guaranteed resources and settlers would move to other cells.
      playNewGame(({ world }) => {
        world.playerStartCellId = START_CELL;
        world.playerTerritoryCellIds = [START_CELL, ...around];
      }, pursuit);
      expect(readValues(await openMap())).toEqual(before);
    }
  });

  it('is given once, and gently', () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const world = new WorldMapCellData(null, '');
    // No force lives on a landmass without a name.
    world.build(drawTestLand(Array(5).fill('33333'), () => ({ feature: 40 })));
    world.applyPlayerStartResourceGuarantee('qorvin_cell_12', 'demon_slaying');
    const [seat, ...near] = [12, 6, 7, 8, 2, 0].map(index =>
      world.getResourcePreview(world.getCellByIndex(index)!),
    );
    expect(seat!.danger).toBe('低');
    expect(seat!.population).toBeGreaterThanOrEqual(40);
    // Follows from `planStartDangers`: the rule's entry is 31 * index % 3, so cells 6, 7, 8 and 2
    // get entries 0, 1, 2 and 2.
    expect(near.slice(0, 4).map(({ danger }) => danger)).toEqual(['低', '偏低', '中', '中']);
    const values = readValues(world);
    // Another start cell and another pursuit, yet nothing may change: a model takes the guarantee
    // only once.
    world.applyPlayerStartResourceGuarantee('qorvin_cell_0', 'alchemy');
    expect(readValues(world)).toEqual(values);
  });

  it('skips a start cell that a force holds, but not its free neighbours', async () => {
    playNewGame();
    const map = await openMap();
    // The search also demands a free land neighbour, so that `settled` below can't be empty.
    const taken = map.getCells().find(
      ({ owner, neighbors }) =>
        owner !== NO_OWNER &&
        owner !== PLAYER_OWNER &&
        neighbors.some(index => {
          const cell = map.getCellByIndex(index)!;
          return !cell.isWater && cell.owner === NO_OWNER;
        }),
    )!;
    const before = map.getResourcePreview(taken).population;
    map.applyPlayerStartResourceGuarantee(taken.id, 'recruitment');
    // The force keeps its population, but the danger still drops, because dangers are planned
    // regardless of owner.
    expect(map.getResourcePreview(taken)).toMatchObject({ population: before, danger: '低' });
    const settled = taken.neighbors
      .map(index => map.getCellByIndex(index)!)
      .filter(({ isWater, owner }) => !isWater && owner === NO_OWNER);
    // Settlers get 50 + 7 * index % 21, which is 50, 57 or 64. The first free neighbour is among
    // the five cells settled, as the search visits neighbours in the cell's own order.
    expect(map.getResourcePreview(settled[0]!).population).toBeGreaterThanOrEqual(50);
  });
});
