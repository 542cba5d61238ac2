import type { WorldCellEntry, WorldCellsDocument } from '../../src/world/cells/WorldCell';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { growBiomes, settlePeople } from './climate';
import { OCEAN_FEATURE } from './growLand';
import { layMesh } from './layMesh';
import { type LandMesh, shapeHeights } from './relief';

export const MAP_WIDTH = 21504;
export const MAP_HEIGHT = 11172;
const SOURCE_SCALE = 7;
const ROW_HEIGHT = 160;

/** A world whose cells can still be renumbered. */
export class WorldDraft {
  /** The number of each cell of the mesh. */
  private readonly numbers: number[] = [];
  private readonly plans = new Map<number, number>();
  private readonly heights: readonly number[];
  private readonly biomes: readonly number[];
  private readonly people: readonly number[];

  private constructor(
    private readonly land: LandMesh,
    seed: number,
  ) {
    this.heights = shapeHeights(land, seed);
    this.biomes = growBiomes(land, this.heights, seed);
    this.people = settlePeople(land, this.heights, seed);
    // Cells are numbered row by row, from left to right.
    const rowOf = (index: number) => Math.floor(land.cells[index]!.site[1] / ROW_HEIGHT);
    const order = land.cells
      .map((_, index) => index)
      .sort((a, b) => rowOf(a) - rowOf(b) || land.cells[a]!.site[0] - land.cells[b]!.site[0]);
    order.forEach((index, number) => {
      this.numbers[index] = number;
    });
  }

  static create(seed: number): WorldDraft {
    return new WorldDraft(layMesh(MAP_WIDTH, MAP_HEIGHT, seed), seed);
  }

  /** Requests that the cell that now has this number gets the given id. */
  plan(number: number, id: string): void {
    this.plans.set(this.numbers.indexOf(number), Number(id.split('_').at(-1)));
  }

  /** Assigns the requested numbers by swapping them with their current holders. */
  applyPlans(): void {
    for (const [cell, number] of this.plans) {
      this.numbers[this.numbers.indexOf(number)] = this.numbers[cell]!;
      this.numbers[cell] = number;
    }
    this.plans.clear();
  }

  writeDocument(): WorldCellsDocument {
    const cells = this.land.cells.map((_, index) => this.writeCell(index));
    return {
      source: 'tools/world',
      mapName: 'Vorelune',
      mapId: 1,
      width: MAP_WIDTH,
      height: MAP_HEIGHT,
      sourceWidth: MAP_WIDTH / SOURCE_SCALE,
      sourceHeight: MAP_HEIGHT / SOURCE_SCALE,
      scaleX: SOURCE_SCALE,
      scaleY: SOURCE_SCALE,
      cells: cells.sort((a, b) => a.index - b.index),
    } as WorldCellsDocument;
  }

  /** Builds the world model as a new game would load it. */
  buildWorld(): WorldMapCellData {
    const world = new WorldMapCellData(null, '');
    world.build(this.writeDocument());
    return world;
  }

  private writeCell(index: number): WorldCellEntry {
    const { site, polygon, neighbors } = this.land.cells[index]!;
    const feature = this.land.features[index]!;
    const number = this.numbers[index]!;
    // The file format includes fields that the game doesn't read.
    const cell = {
      id: `qorvin_cell_${number}`,
      index: number,
      owner: 'none',
      height: this.heights[index]!,
      terrainType: 0,
      feature,
      area: 0,
      biome: this.biomes[index]!,
      state: 0,
      province: 0,
      culture: 0,
      religion: 0,
      burg: 0,
      population: this.people[index]!,
      isWater: feature === OCEAN_FEATURE,
      polygon,
      center: site,
      neighbors: neighbors.map(next => this.numbers[next]!),
    };
    return cell;
  }
}
