/*
 * Generates, finds, expels and resets the groups that hold cells no force owns, with one record
 * per cell id in the save. A request either answers from the existing record or derives a hash
 * from the cell's id and facts, which decides archetype, member count, species and name. The
 * members are then generated in steps that may pause, and the result is stored only if the save
 * and the cell still allow it. A defeated record stays and blocks new generation until it is
 * reset.
 */
import { fnv1a32 } from '../../base/random';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import { isYaoxiuRealm } from '../../members/npc/WorldCreatureCombatRules';
import { isUnincorporatedLandOwner, type WorldCell } from '../cells/WorldCell';
import type { CellFacts } from '../groups/CellFacts';
import { generateMemberSteps, generateNonhumanMemberSteps } from '../groups/GroupMembers';
import { rollBand } from '../groups/TaskLineups';
import type { WorldNpcGroupMember } from '../groups/WorldNpcGroup';
import { resolveDangerLoadouts } from '../terrain/TaskDangerRules';
import type { WorldLocalController, WorldLocalControllerKind } from './WorldLocalController';
import {
  type LocalControllerArchetype,
  nameWildBeasts,
  resolveLocalControllerMemberCount,
  selectLocalControllerArchetype,
  WORLD_BEAST_SPECIES_BY_TERRAIN,
} from './WorldLocalControllerRules';

/**
 * The hash picks by position here and in the surnames, so changing the order or length of a list
 * changes the names of groups generated later. Stored groups keep theirs.
 */
const EVIL_NAMES = ['黑煞寨', '血衣会', '阴风堂', '白骨窟', '噬灵谷', '幽冥坛'];
const FAMILY_SURNAMES = ['顾', '沈', '陆', '温', '谢', '宁', '裴', '苏', '姜', '叶'];
/** Place name suffixes, dropped when naming a group: the people of 青岚镇 are named after 青岚. */
const PLACE_KINDS = '市镇乡村山岭谷原泽林岛湾州';

/**
 * Looks up without generating. Null covers three cases: no record, a defeated one, and one without
 * members.
 */
export function getExistingLocalController(cellId: string): WorldLocalController | null {
  const controller = getCurrentSave()?.world.localControllers?.[cellId];
  if (!controller || controller.defeatedAtMonth !== undefined) return null;
  return Array.isArray(controller.members) && controller.members.length > 0 ? controller : null;
}

/** The record stays, so that no new controller appears. Its people leave the world, and with them most of its size. */
export function expelLocalController(
  controller: WorldLocalController,
  victorId: string,
  survivorCount: number,
): void {
  // This field alone marks the defeat. Readers compare it with undefined, so month 0 counts as
  // well.
  controller.defeatedAtMonth = GameTimeService.totalMonths;
  controller.defeatedBy = victorId;
  controller.expelledSurvivorCount = survivorCount;
  // A new array instead of emptying the old one, so a caller that still holds the members keeps
  // its list.
  controller.members = [];
}

/** Allows a new controller to be generated on a cell that has become unowned. */
export function resetLocalControllerForUnownedCell(cellId: string): void {
  // Deleting the whole record also forgets a defeat. The next request on unowned land generates
  // again, with the same id.
  const controllers = getCurrentSave()?.world.localControllers;
  if (controllers) delete controllers[cellId];
}

export function resolveLocalControllerKind(
  archetype: LocalControllerArchetype,
  members: readonly WorldNpcGroupMember[],
): WorldLocalControllerKind {
  // Human archetypes are already kinds. For nonhumans a single member of yaoxiu realm makes the
  // whole group yaoxiu, so this needs the finished members.
  if (archetype !== 'nonhuman') return archetype;
  return members.some(({ disciple }) => isYaoxiuRealm(disciple.realm)) ? 'yaoxiu' : 'wild_beast';
}

export function selectLocalControllerBeastSpecies(
  cellData: Pick<CellFacts, 'getTerrainCategory'>,
  cell: WorldCell,
  number: number,
): string {
  // The number must be whole and not negative, since a negative remainder would index outside the
  // list.
  const species = WORLD_BEAST_SPECIES_BY_TERRAIN[cellData.getTerrainCategory(cell)];
  return species[number % species.length];
}

export function getBeastTideSpeciesName(
  cellData: Pick<CellFacts, 'getTerrainCategory'>,
  cell: WorldCell,
  seed: number,
): string {
  // Makes any finite seed usable as an index: -1.5 becomes -2, then 2.
  return selectLocalControllerBeastSpecies(cellData, cell, Math.abs(Math.floor(seed)));
}

export function createLocalControllerName(
  cellData: Pick<CellFacts, 'getDisplayName' | 'getTerrainCategory'>,
  cell: WorldCell,
  kind: WorldLocalControllerKind,
  hash: number,
  species: string | null,
): string {
  const place = cellData.getDisplayName(cell);
  // Drops one character at most. An empty name stays empty.
  const base = PLACE_KINDS.includes(place.slice(-1)) ? place.slice(0, -1) : place;
  switch (kind) {
    case 'wild_beast':
      // Without a species the hash picks one, the same that the generation below picks from that
      // hash.
      return `${species ?? selectLocalControllerBeastSpecies(cellData, cell, hash)}群`;
    case 'yaoxiu':
      return `${base}妖修众`;
    case 'evil_cultivators':
      return EVIL_NAMES[hash % EVIL_NAMES.length];
    case 'cultivation_family':
      return `${FAMILY_SURNAMES[hash % FAMILY_SURNAMES.length]}氏`;
    case 'cultivator_union':
      return `${base}修士盟`;
    case 'rogue_cultivators':
      return `${base}散修会`;
  }
}

/** The last member is the leader. Members that can't be generated are skipped. */
function* generateControllerMembersSteps(
  id: string,
  danger: string,
  archetype: LocalControllerArchetype,
  count: number,
): Steps<WorldNpcGroupMember[]> {
  // The leader's loadout may be missing; then the leader takes the regular one and the band is
  // rolled from the id, which gives the same band each time.
  const { regular, leader } = resolveDangerLoadouts(danger, 'standard');
  // Leaders with better equipment than their followers are also in the strong band.
  const leaderBand = leader ? 'strong' : rollBand(`${id}:leader-band`);
  const members: WorldNpcGroupMember[] = [];
  for (let index = 0; index < count; index++) {
    // With a count of 1, the only member is the leader.
    const isLeader = index === count - 1;
    // The key depends on the controller's id and the position, not on the hash, so members can be
    // generated again from the same keys.
    const key = `${id}:member:${index}`;
    const loadout = (isLeader && leader) || regular;
    const band = isLeader ? leaderBand : 'regular';
    // Delegating passes the inner pauses on to whoever runs the steps. The game can change during
    // them, which is why the caller checks again afterwards.
    const member =
      archetype === 'nonhuman'
        ? yield* generateNonhumanMemberSteps(key, danger, isLeader, loadout, band)
        : yield* generateMemberSteps(key, danger, isLeader, loadout, band, 'standard');
    if (member) members.push(member);
  }
  return members;
}

/**
 * Returns the controller of a cell that no force owns, generated deterministically on first request. Null for all other
 * cells, for a defeated controller, and if another game was loaded during generation.
 */
export function* getOrCreateLocalControllerSteps(
  cellData: CellFacts,
  cell: WorldCell,
): Steps<WorldLocalController | null> {
  // Kept to notice after the pauses whether another game has been loaded.
  const save = getCurrentSave();
  if (!save || cell.isWater || !isUnincorporatedLandOwner(cell.owner)) return null;
  // Older saves kept controllers overrun by a beast tide, which left the cell empty forever.
  if (save.world.localControllers?.[cell.id]?.defeatedBy === 'beast_tide') {
    resetLocalControllerForUnownedCell(cell.id);
  }
  // Any record ends the request here, even a defeated or empty one, for which the lookup returns
  // null.
  if (save.world.localControllers?.[cell.id]) return getExistingLocalController(cell.id);

  const { danger, population } = cellData.getResourcePreview(cell);
  const terrain = cellData.getTerrainCategory(cell);
  const id = `local-controller:v1:${cell.id}`;
  // The facts are part of the hash, so a cell whose danger, population or terrain differs can get
  // another kind of group under the same id.
  const hash = fnv1a32(`${id}:${danger}:${population}:${terrain}`);
  const archetype = selectLocalControllerArchetype(danger, population, terrain, hash);
  const count = resolveLocalControllerMemberCount(population, hash);
  const members = yield* generateControllerMembersSteps(id, danger, archetype, count);
  // Nothing is stored in this case, so a later request tries again.
  if (members.length === 0) return null;

  const kind = resolveLocalControllerKind(archetype, members);
  // Picked once for both the members and the group, so that a 赤纹豹王 leads a 赤纹豹群. Names of other
  // kinds ignore it.
  const species = selectLocalControllerBeastSpecies(cellData, cell, hash);
  nameWildBeasts(members, species);
  const controller: WorldLocalController = {
    id,
    cellId: cell.id,
    name: createLocalControllerName(cellData, cell, kind, hash, species),
    kind,
    danger,
    createdAtMonth: GameTimeService.totalMonths,
    members,
  };
  // Repeats the opening checks, because a force or the sect may have taken the cell during the
  // pauses. The controller is then dropped without touching either save.
  if (getCurrentSave() !== save || !isUnincorporatedLandOwner(cell.owner)) return null;
  // Another request for this cell may have finished first. Its record wins, so that all callers
  // share one object and a defeat isn't overwritten.
  if (save.world.localControllers?.[cell.id]) return getExistingLocalController(cell.id);
  // Creates the table for a save that has none yet.
  (save.world.localControllers ??= {})[cell.id] = controller;
  return controller;
}
