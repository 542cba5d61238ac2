/*
 * Decides who holds a cell that belongs to no force, and keeps the names of beasts uniform. The
 * first part is pure: danger, population, terrain and a hash give an archetype, and population and
 * hash a member count. The second part edits a save in place: controllers are renamed first,
 * because wild groups and conquest tasks then take their names from them. Each step reports
 * whether it changed something, so the caller learns if the save was altered.
 */
import { pickWeighted } from '../../base/random';
import { findBeastFamily, UNKNOWN_BEAST_FAMILY } from '../../members/npc/WorldCreatureCombatRules';
import { isKind } from '../../tasks/kinds/isKind';
import type { WorldNpcGroup, WorldNpcGroupMember } from '../groups/WorldNpcGroup';
import { getWorldDangerIndex } from '../terrain/TaskDangerRules';
import type { TerrainCategory } from '../terrain/TerrainCategory';
import type { WorldLocalController, WorldLocalControllerKind } from './WorldLocalController';

/** The kind of group to generate. Beasts become `wild_beast` or `yaoxiu` after generation. */
export type LocalControllerArchetype =
  'nonhuman' | Exclude<WorldLocalControllerKind, 'wild_beast' | 'yaoxiu'>;

export const WORLD_LOCAL_CONTROLLER_KIND_NAMES: Readonly<Record<WorldLocalControllerKind, string>> =
  Object.freeze({
    wild_beast: '妖兽',
    yaoxiu: '妖修',
    rogue_cultivators: '散修',
    evil_cultivators: '邪修',
    cultivation_family: '家族',
    cultivator_union: '修士盟',
  });

const COMMON_BEASTS = ['青背狼', '赤纹豹', '玄岩熊'];

/** The species native to each terrain. */
export const WORLD_BEAST_SPECIES_BY_TERRAIN: Readonly<Record<TerrainCategory, readonly string[]>> =
  Object.freeze({
    plain: ['青背狼', '铁角犀', '赤纹豹'],
    hill: ['青背狼', '裂山猿', '赤纹豹'],
    mountain: ['玄岩熊', '铁羽雕', '裂山猿'],
    forest: ['青背狼', '裂山猿', '赤纹豹'],
    wetland: ['腐甲蜥', '碧鳞蟒'],
    desert: ['赤甲蝎', '腐甲蜥', '碧鳞蟒'],
    snowfield: ['青背狼', '铁角犀', '玄岩熊'],
    glacier: ['玄岩熊', '铁羽雕', '碧鳞蟒'],
    volcano: ['腐甲蜥', '赤甲蝎', '玄岩熊'],
    canyon: ['岩翼蝠', '青背狼', '腐甲蜥'],
    coast: ['腐甲蜥', '碧鳞蟒', '铁羽雕'],
    water: COMMON_BEASTS,
  });

/** The population thresholds between settlement densities 0, 1 and 2. */
const SETTLED_POPULATIONS = [20, 50];

const BEAST_LANDS: readonly TerrainCategory[] = [
  'mountain',
  'forest',
  'wetland',
  'desert',
  'snowfield',
  'glacier',
  'volcano',
  'canyon',
];

interface ArchetypeRow {
  readonly archetype: LocalControllerArchetype;
  /** The weights for sparse, moderate and dense settlement. */
  readonly weights: readonly [number, number, number];
  readonly lowestDanger: number;
}

/** Beasts dominate empty land; families and unions dominate populous land. */
const ARCHETYPES: readonly ArchetypeRow[] = [
  { archetype: 'nonhuman', weights: [42, 25, 12], lowestDanger: 0 },
  { archetype: 'rogue_cultivators', weights: [34, 24, 12], lowestDanger: 0 },
  { archetype: 'cultivation_family', weights: [8, 22, 34], lowestDanger: 0 },
  { archetype: 'evil_cultivators', weights: [18, 23, 28], lowestDanger: 1 },
  { archetype: 'cultivator_union', weights: [0, 18, 36], lowestDanger: 2 },
];
const BEAST_LAND_WEIGHT = 16;
const BEAST_WEIGHT_PER_DANGER = 2;

/**
 * A population equal to a threshold counts as reaching it: 19.6 rounds to 20 and gives 1, 49.4
 * rounds to 49 and still gives 1, and 50 gives 2.
 */
function getSettlement(population: number): 0 | 1 | 2 {
  const people = Math.round(population);
  return SETTLED_POPULATIONS.filter(least => people >= least).length as 0 | 1 | 2;
}

/** Picks the archetype by a hash of the cell's properties. */
export function selectLocalControllerArchetype(
  danger: string,
  population: number,
  terrain: TerrainCategory,
  hash: number,
): LocalControllerArchetype {
  const dangerIndex = getWorldDangerIndex(danger);
  const settlement = getSettlement(population);
  const beastBonus =
    (BEAST_LANDS.includes(terrain) ? BEAST_LAND_WEIGHT : 0) + BEAST_WEIGHT_PER_DANGER * dangerIndex;
  // Zero weights drop out here, so a union never appears in sparse land. With danger index 1, 10
  // people and forest, the beast bonus is 16 + 2 = 18; the weights are then 60, 34, 8 and 18, and
  // beasts hold half of the total of 120.
  const candidates = ARCHETYPES.filter(
    ({ weights, lowestDanger }) => dangerIndex >= lowestDanger && weights[settlement] > 0,
  ).map(({ archetype, weights }) => ({
    value: archetype,
    weight: weights[settlement] + (archetype === 'nonhuman' ? beastBonus : 0),
  }));
  // `>>> 0` reads the hash as unsigned, so the roll lies in [0, 1) even for a negative hash. Three
  // rows have a lowest danger of 0 and no zero weight, so any index from 0 up leaves a candidate.
  return pickWeighted(() => (hash >>> 0) / 4294967296, candidates)!;
}

/** Returns 1 to 4, rising with the population. */
export function resolveLocalControllerMemberCount(population: number, hash: number): number {
  // Bit 8 of the hash adds 0 or 1: 30 people give 2 or 3 members, 50 people 3 or 4.
  return 1 + getSettlement(population) + ((hash >>> 8) % 2);
}

/** The species of the first text that names one. */
function findSpecies(texts: readonly (string | null | undefined)[]): string {
  // Earlier texts win, so callers put the group's name before those of its members.
  for (const text of texts) {
    const family = findBeastFamily(text);
    if (family) return family.species;
  }
  return UNKNOWN_BEAST_FAMILY.species;
}

type Named = { name: string };

function rename(target: Named, name: string): boolean {
  // Reporting false for an equal name keeps an already normalized save from counting as changed.
  if (target.name === name) return false;
  target.name = name;
  return true;
}

const isBeast = (member: WorldNpcGroupMember) => member?.disciple?.worldCreatureKind === 'wild_beast';

/** Names the leader king of its species and numbers the others if there are several. Returns whether a name changed. */
export function nameWildBeasts(members: readonly WorldNpcGroupMember[], species: string): boolean {
  const beasts = members.filter(isBeast);
  // The number is the place among all beasts, leader included: a leader who is second of three
  // gives 1, 王, 3. With only two beasts there are no numbers.
  const isPack = beasts.length > 2;
  const changes = beasts.map(({ disciple, isLeader }, index) =>
    rename(disciple, isLeader ? `${species}王` : isPack ? `${species}${index + 1}` : species),
  );
  // All beasts are renamed before this looks for a change; a `some` around the renaming would stop
  // at the first new name.
  return changes.includes(true);
}

interface SaveWithBeasts {
  world?: { localControllers?: unknown; wildNpcGroups?: unknown };
  tasks?: { board?: unknown; active?: unknown };
}

function listEntries<Entry>(map: unknown): Entry[] {
  return Object.values((map ?? {}) as Record<string, Entry | null>).filter(
    (entry): entry is NonNullable<Entry> & Entry => typeof entry === 'object' && entry !== null,
  );
}

const asList = <Entry>(value: unknown): Entry[] => (Array.isArray(value) ? value : []);

function normalizeController(controller: WorldLocalController): boolean {
  const members = asList<WorldNpcGroupMember>(controller.members);
  const fallen = asList<{ member?: WorldNpcGroupMember }>(controller.fallenMembers).flatMap(
    entry => entry?.member ?? [],
  );
  const species = findSpecies([
    controller.name,
    ...[...members, ...fallen].map(member => member?.disciple?.name),
  ]);
  // A `yaoxiu` controller keeps its own name, as `&&` stops before the rename, but its beasts are
  // still renamed below.
  let changed = controller.kind === 'wild_beast' && rename(controller, `${species}群`);
  if (nameWildBeasts(members, species)) changed = true;
  // The fallen are never numbered, so several of them can share one name.
  for (const { disciple, isLeader } of fallen.filter(isBeast)) {
    if (rename(disciple, isLeader ? `${species}王` : species)) changed = true;
  }
  return changed;
}

/** Older saves have free-form beast names. Returns whether any name changed. */
export function normalizeWorldBeastSpeciesInSave(save: SaveWithBeasts): boolean {
  const controllers = (save.world?.localControllers ?? {}) as Record<
    string,
    WorldLocalController | undefined
  >;
  let changed = false;
  for (const controller of listEntries<WorldLocalController>(controllers)) {
    if (normalizeController(controller)) changed = true;
  }
  for (const group of listEntries<WorldNpcGroup>(save.world?.wildNpcGroups)) {
    const beasts = asList<WorldNpcGroupMember>(group.members).filter(isBeast);
    // Beasts that serve a force keep their names.
    if (group.sourceForceId || beasts.length === 0) continue;
    const source = controllers[group.sourceLocalControllerCellId ?? ''];
    // A group that was drawn from a controller may be only a part of its pack, and keeps the pack's numbers.
    const pack = asList<WorldNpcGroupMember>(source?.members).filter(
      member => isBeast(member) && member.disciple.id,
    );
    // Matches by disciple id. The pack holds only members with an id, for otherwise two beasts
    // without one would match as undefined === undefined and the wrong name would be copied.
    const names = beasts.map(
      ({ disciple }) => pack.find(own => own.disciple.id === disciple.id)?.disciple.name,
    );
    // All or nothing: if one beast has no match, the whole group is named by species, so copied
    // and fresh numbers do not mix. `beasts` is not empty here, so `every` cannot pass for want of
    // entries.
    if (names.every(name => name !== undefined)) {
      for (const [i, { disciple }] of beasts.entries()) if (rename(disciple, names[i])) changed = true;
      continue;
    }
    // The source was normalized above, so its name comes first; if it names no species, as can
    // happen with `yaoxiu`, the beasts' old names decide.
    const species = findSpecies([source?.name, ...beasts.map(beast => beast.disciple.name)]);
    if (nameWildBeasts(beasts, species)) changed = true;
  }
  type Commission = { prototypeId?: string; locationId?: string; targetName?: string };
  for (const task of [...asList<Commission>(save.tasks?.board), ...asList<Commission>(save.tasks?.active)]) {
    const target = controllers[task?.locationId ?? ''];
    // Other tasks at the same cell, such as gathering, keep their own target name.
    if (!target || !isKind(task, 'conquest') || task.targetName === target.name) continue;
    task.targetName = target.name;
    changed = true;
  }
  return changed;
}
