/*
 * Checks how the holders of a cell are chosen, generated, kept in the save, defeated and named.
 * The first block feeds the selection rules with spread or hand-picked hashes, then generates a
 * controller for each pairing of danger and land terrain. The second follows one cell's record in
 * the save through creation, reset, defeat and a change of owner during generation. Each test
 * starts from a new save at month 3, but the second block's cell and ground are shared by its
 * tests.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { BEAST_FAMILIES } from '../../members/npc/WorldCreatureCombatRules';
import { loadNewSave } from '../../testing';
import { createTestCell, createTestGround } from '../../testing/world/testGround';
import { WorldNpcGenerator } from '../groups/WorldNpcGenerator';
import { DANGER_LEVELS } from '../terrain/DangerLevel';
import { TERRAIN_NAMES, type TerrainCategory } from '../terrain/TerrainCategory';
import { createLocalControllerName, getOrCreateLocalControllerSteps } from './LocalControllers';
import {
  resolveLocalControllerMemberCount,
  selectLocalControllerArchetype,
  WORLD_BEAST_SPECIES_BY_TERRAIN,
} from './WorldLocalControllerRules';

let save: GameSave;
beforeEach(() => {
  save = loadNewSave({ month: 3 });
});

/**
 * Multiplying by an odd number modulo 2^32 gives 400 different hashes spread over the unsigned
 * range, so rare outcomes turn up without real randomness.
 */
const hashes = Array.from({ length: 400 }, (_, index) => Math.imul(index, 0x9e3779b1) >>> 0);

describe('who holds a cell', () => {
  it('depends on danger and people', () => {
    // Collects the distinct archetypes over all the hashes, so an expected list also proves that
    // the other archetypes can't occur among them.
    const listArchetypes = (danger: string, population: number) =>
      [
        ...new Set(hashes.map(hash => selectLocalControllerArchetype(danger, population, 'plain', hash))),
      ].sort();
    const everywhere = ['cultivation_family', 'nonhuman', 'rogue_cultivators'];
    expect(listArchetypes('低', 70)).toEqual(everywhere);
    expect(listArchetypes('中', 19.4)).toEqual([
      'cultivation_family',
      'evil_cultivators',
      ...everywhere.slice(1),
    ]);
    // Together with the case above, this places the threshold for a union between populations 19.4
    // and 19.5.
    expect(listArchetypes('中', 19.5)).toContain('cultivator_union');
    // The default sort compares numbers as text, which is fine for these single digits.
    const countOf = (population: number) =>
      [...new Set(hashes.map(hash => resolveLocalControllerMemberCount(population, hash)))].sort();
    expect([10, 20, 50, 100].map(countOf)).toEqual([
      [1, 2],
      [2, 3],
      [3, 4],
      [3, 4],
    ]);
  });

  it('weighs beasts by land and danger', () => {
    // 12 + 16 + 2 × 7 of 152 in a dense and deadly forest, 12 of 58 on a safe and dense plain.
    const isBeast = (share: number, danger: string, terrain: TerrainCategory) =>
      selectLocalControllerArchetype(danger, 80, terrain, share * 2 ** 32) === 'nonhuman';
    // The hash counts as a fraction of 2^32. Beasts hold the first 42 of 152 parts here, so 41
    // falls inside and 43 outside; on the plain, 11 and 13 enclose 12 in the same way.
    expect([isBeast(41 / 152, '禁区', 'forest'), isBeast(43 / 152, '禁区', 'forest')]).toEqual([true, false]);
    expect([isBeast(11 / 58, '低', 'plain'), isBeast(13 / 58, '低', 'plain')]).toEqual([true, false]);
  });

  it('is defined for every terrain', () => {
    const terrains = (Object.keys(TERRAIN_NAMES) as TerrainCategory[]).filter(terrain => terrain !== 'water');
    for (const [index, danger] of DANGER_LEVELS.entries()) {
      for (const terrain of terrains) {
        // Varies the population in a repeatable way: index 4 and 'forest' give 148 + 78 = 226, so
        // 26.
        const population = (index * 37 + terrain.length * 13) % 100;
        // The id differs for each pairing because all of them share one save, where a repeated id
        // would return the earlier controller.
        const cell = createTestCell({ id: `${danger}_${terrain}` });
        const ground = createTestGround({ danger, terrain, population });
        const controller = WorldNpcGenerator.getOrCreateLocalController(ground, cell)!;
        const { members, kind, name } = controller;
        const leaders = members.map(member => member.isLeader);
        expect(leaders).toEqual([...Array(members.length - 1).fill(false), true]);
        expect(members.length).toBeLessThanOrEqual(4);
        if (index >= 4) expect(members.at(-1)!.disciple.realm).toBeGreaterThanOrEqual(44);
        if (kind === 'wild_beast') {
          // Drops the final 群 of the group's name, which leaves the species.
          const species = name.slice(0, -1);
          expect(WORLD_BEAST_SPECIES_BY_TERRAIN[terrain]).toContain(species);
          expect(members.at(-1)!.disciple.name).toBe(`${species}王`);
        }
        if (kind === 'yaoxiu') expect(name).toBe('青岚妖修众');
      }
    }
    // Duplicates are removed on the terrain side only, so a species listed twice among the
    // families would fail as well.
    const species = Object.values(WORLD_BEAST_SPECIES_BY_TERRAIN).flat();
    expect([...new Set(species)].sort()).toEqual(BEAST_FAMILIES.map(family => family.species).sort());
  });
});

describe('the holders of a cell', () => {
  const cell = createTestCell();
  const ground = createTestGround();
  const request = (at = cell) => WorldNpcGenerator.getOrCreateLocalController(ground, at);

  it('are made once and come back after a tide', () => {
    const controller = request()!;
    expect(controller).toMatchObject({ id: 'local-controller:v1:cell_1', createdAtMonth: 3, danger: '低' });
    expect(save.world.localControllers.cell_1).toBe(controller);
    expect(request()).toBe(controller);
    WorldNpcGenerator.resetLocalControllerForUnownedCell('cell_1');
    // The reset deleted the record, so this is a new object. It equals the old one because the
    // same cell, facts and month lead to the same result.
    expect(request()).not.toBe(controller);
    expect(request()).toEqual(controller);
  });

  it('are gone for good when the sect beat them, but not when an old tide did', () => {
    const controller = request()!;
    // The members stay in place here, so the null below comes from the mark of defeat alone.
    Object.assign(controller, { defeatedAtMonth: 5, defeatedBy: 'player' });
    expect(request()).toBeNull();
    controller.defeatedBy = 'beast_tide';
    expect(request()?.defeatedAtMonth).toBeUndefined();
    // The request above stored a new record, which is emptied here. An empty record still blocks
    // generation.
    save.world.localControllers.cell_1.members = [];
    expect(request()).toBeNull();
  });

  it('live on free land only', () => {
    expect(request(createTestCell({ isWater: true }))).toBeNull();
    expect(request(createTestCell({ owner: 'player' }))).toBeNull();
    // The first step starts the generation and pauses in it, so the new owner below arrives after
    // the opening check has passed.
    const steps = getOrCreateLocalControllerSteps(ground, cell);
    steps.next();
    cell.owner = 'baihe_shan';
    let step = steps.next();
    while (!step.done) step = steps.next();
    // Restored before the assertions, so that a failure can't leave the shared cell owned for
    // later tests.
    cell.owner = 'none';
    expect(step.value).toBeNull();
    expect(save.world.localControllers).toEqual({});
  });

  it('are named after their cell', () => {
    const nameIn = (name: string, kind: 'cultivator_union' | 'cultivation_family' | 'evil_cultivators') =>
      createLocalControllerName(createTestGround({ name }), cell, kind, 13, null);
    // 镇 is dropped as a place suffix, but 城 isn't in the list and stays. Hash 13 picks surname 13
    // % 10 = 3 and evil name 13 % 6 = 1.
    expect(nameIn('青岚镇', 'cultivator_union')).toBe('青岚修士盟');
    expect(nameIn('青岚城', 'cultivator_union')).toBe('青岚城修士盟');
    expect(nameIn('青岚镇', 'cultivation_family')).toBe('温氏');
    expect(nameIn('青岚镇', 'evil_cultivators')).toBe('血衣会');
    // The seed is rounded down to -2 before the sign is removed, so it picks by 2 and not by 1.
    expect(WorldNpcGenerator.getBeastTideSpeciesName(ground, cell, -1.5)).toBe('赤纹豹');
  });
});
