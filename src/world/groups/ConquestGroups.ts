/*
 * Forms battle groups from people who already exist, in a local controller or a force's roster,
 * instead of generating them. Each successful request picks those able to fight at that moment and
 * rewrites the member list of the group in `wildNpcGroups`, so wounds suffered since the last
 * request count. Members refer to the disciple records of their source, which lets battle results
 * reach it.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isCombatReady } from '../../members/membership';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import type { WorldCell } from '../cells/WorldCell';
import type { WorldLocalController } from '../controllers/WorldLocalController';
import { attachForceRosterDiscipleReference } from '../rosters/ForceGroupLinks';
import type { ForceRosterMember } from '../rosters/ForceRosterMember';
import type { WorldState } from '../WorldState';
import type { CellFacts } from './CellFacts';
import type { WorldNpcGroup, WorldNpcGroupMember } from './WorldNpcGroup';

type ForceCellFacts = Pick<CellFacts, 'getDisplayName' | 'getResourcePreview'>;

/**
 * Leaves the members empty; the caller fills them in before the group is returned.
 */
function createGroup(
  cellData: Pick<CellFacts, 'getDisplayName'>,
  cell: WorldCell,
  id: string,
  danger: string,
): WorldNpcGroup {
  return {
    id,
    cellId: cell.id,
    locationName: cellData.getDisplayName(cell),
    danger,
    createdAtMonth: GameTimeService.totalMonths,
    members: [],
  };
}

/** Groups the controller's members who can fight. Each shares its record with the controller until the next load. */
export function getOrCreateConquestGroup(
  cellData: Pick<CellFacts, 'getDisplayName'>,
  cell: WorldCell,
  controller: WorldLocalController,
): WorldNpcGroup | null {
  const save = getCurrentSave();
  // Compared with undefined because a defeat in month 0 would be falsy.
  if (!save || controller.cellId !== cell.id || controller.defeatedAtMonth !== undefined) return null;
  const ready = controller.members.filter(member => isCombatReady(member.disciple));
  if (ready.length === 0) return null;

  const groups = (save.world.wildNpcGroups ??= {});
  // Contains the controller's id, so a later controller of the same cell doesn't inherit this
  // group.
  const id = `conquest:v1:${cell.id}:${controller.id}`;
  const stored = groups[id];
  // A defeated group is not revived: a new one takes its place under the same id.
  const isStanding = stored && stored.defeatedAtMonth === undefined;
  const group = isStanding ? stored : createGroup(cellData, cell, id, controller.danger);
  if (!isStanding) group.sourceLocalControllerCellId = cell.id;
  // The copies are shallow. The group can drop a member without shortening the controller's list,
  // while `disciple` remains the same object on both sides.
  group.members = ready.map(member => ({ ...member }));
  groups[id] = group;
  return group;
}

/** The strongest member is the leader; on a tie, all of the strongest are. */
function toGroupMembers(forceId: string, chosen: readonly ForceRosterMember[]): WorldNpcGroupMember[] {
  const powers = chosen.map(({ disciple }) => calculateDiscipleCombatPower(disciple));
  // Powers of 120, 90 and 120 make the first and the third member leaders. With nobody chosen this
  // is -Infinity, which is never compared.
  const highest = Math.max(...powers);
  return chosen.map(({ seed, aptitudeTier, specialty, disciple }, index) =>
    attachForceRosterDiscipleReference(
      {
        id: `force-member:${forceId}:${disciple.id}`,
        seed,
        aptitudeTier,
        specialty,
        isLeader: powers[index] === highest,
      },
      disciple,
    ),
  );
}

/**
 * Keeps the order of the roster, not that of the ids. Repeated ids count once, and ids that are
 * not in the roster are ignored.
 */
function chooseReadyMembers(
  roster: readonly ForceRosterMember[],
  memberIds: readonly string[],
): ForceRosterMember[] {
  const wanted = new Set(memberIds);
  return roster.filter(({ disciple }) => wanted.has(disciple.id) && isCombatReady(disciple));
}

/**
 * Reuses the stored group even after a defeat. An empty choice is stored as well, so callers that
 * don't want that must check first.
 */
function storeForceGroup(
  world: WorldState,
  cellData: ForceCellFacts,
  cell: WorldCell,
  id: string,
  forceId: string,
  chosen: readonly ForceRosterMember[],
): WorldNpcGroup {
  const groups = (world.wildNpcGroups ??= {});
  // The right side is evaluated only if no group is stored, so name, danger and creation month
  // stay as they were at the first request.
  const group = (groups[id] ??= {
    ...createGroup(cellData, cell, id, cellData.getResourcePreview(cell).danger),
    sourceForceDefenseDeploymentIds: [],
  });
  group.sourceForceId = forceId;
  group.members = toGroupMembers(forceId, chosen);
  // The same request may come again after a lost fight, and its new members have not been beaten
  // yet.
  delete group.defeatedAtMonth;
  return group;
}

/** The defenders of a force's cell; without any, the cell is taken unopposed. */
export function getOrCreateForceConquestGroup(
  cellData: ForceCellFacts,
  cell: WorldCell,
  forceId: string,
  conquestTaskId: string,
  memberIds: readonly string[],
  deploymentIds: readonly string[],
): WorldNpcGroup | null {
  const world = getCurrentSave()?.world;
  const roster = world?.forceRosters?.[forceId];
  if (!world || !roster || cell.owner !== forceId) return null;
  const id = `force-conquest:v1:${conquestTaskId}:${forceId}:${cell.id}`;
  // May end up without members; the group is returned all the same, so that the caller can tell an
  // undefended cell from an invalid request.
  const group = storeForceGroup(world, cellData, cell, id, forceId, chooseReadyMembers(roster, memberIds));
  // A copy, so that later changes to the caller's array don't reach the save.
  group.sourceForceDefenseDeploymentIds = [...deploymentIds];
  return group;
}

/** Another force's expedition that wants the same cave. */
export function getOrCreateForceCaveGroup(
  cellData: ForceCellFacts,
  cell: WorldCell,
  forceId: string,
  caveIncidentId: string,
  memberIds: readonly string[],
): WorldNpcGroup | null {
  const world = getCurrentSave()?.world;
  const roster = world?.forceRosters?.[forceId];
  // Ownership is not required here, unlike for the defence of a cell.
  if (!world || !roster || cell.isWater) return null;
  const chosen = chooseReadyMembers(roster, memberIds);
  // An expedition without fighters is no opponent, so nothing is stored for it.
  if (chosen.length === 0) return null;
  return storeForceGroup(
    world,
    cellData,
    cell,
    `force-cave:v1:${caveIncidentId}:${forceId}`,
    forceId,
    chosen,
  );
}
