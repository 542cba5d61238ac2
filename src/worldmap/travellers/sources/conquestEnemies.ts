/*
 * Puts a hostile marker on the map for the enemies of an active task, once the team faces them or,
 * for a test battle, from the start. Each listing turns a task into an Enemies object through
 * findBeasts or findGroup, so that beast tides and NPC groups share the rest of the path. The
 * position is fixed at listing, while the description reads the combat snapshot whenever it is
 * asked for. Board and cave changes cause a new listing; a fallen enemy only plays a burst on the
 * existing marker.
 */
import { WorldBeastTideService } from '../../../events/beast_tides/WorldBeastTideService';
import { WorldCaveIncidentService } from '../../../events/caves/WorldCaveIncidentService';
import { isKind } from '../../../tasks/kinds/isKind';
import type { ActiveTaskEntry } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../tasks/WorldRealtimeCombatService';
import { getCellPoint } from '../../../world/cells/cellLookup';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { WorldNpcGroupMember } from '../../../world/groups/WorldNpcGroup';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { BATTLE_SHIFT } from '../markerStyle';
import { describePower, findLatestBattleLine } from '../markerTexts';
import type { MarkerLook, Traveller, TravellerSource } from '../Traveller';
import { openBeastTideLeader } from './beastTides';
import { facesEnemyMarker, isTestBattle } from './taskFacts';

/**
 * What a marker needs from either kind of opponent. The cell is read when the object is built,
 * while the functions run later, when the marker is described or tapped.
 */
interface Enemies {
  readonly cellId: string;
  listMembers(): readonly WorldNpcGroupMember[];
  getPower(): number;
  open(): void;
}

const getKey = (taskId: string) => `enemy:${taskId}`;

function findBeasts(groupId: string, map: WorldMapTilePreview): Enemies | null {
  const group = WorldBeastTideService.getGroup(groupId);
  if (!group) return null;
  let members: WorldNpcGroupMember[] | undefined;
  return {
    cellId: group.currentCellId,
    // The member list is built on the first call and then reused for the life of this object; the
    // next listing builds a new object with an empty cache.
    listMembers: () => (members ??= WorldBeastTideService.getGroupCombatMembers(group)),
    getPower: () => group.combatPower,
    open: () => openBeastTideLeader(map, groupId),
  };
}

function findGroup(groupId: string, { panels }: WorldMapTilePreview): Enemies | null {
  // Runs at listing and again on a tap, because the group can be defeated or emptied in between;
  // the tap then opens nothing. Comparing with undefined makes a defeat in month 0 count as well.
  const findStanding = () => {
    const group = WorldNpcGenerator.getExistingGroup(groupId);
    return group && group.defeatedAtMonth === undefined && group.members.length > 0 ? group : null;
  };
  const group = findStanding();
  if (!group) return null;
  return {
    cellId: group.cellId,
    listMembers: () => group.members,
    getPower: () => WorldNpcGenerator.getGroupCombatPower(group),
    open: () => {
      if (findStanding()) panels.openEnemyTeamStatusPanel(group);
    },
  };
}

function describeEnemies(task: ActiveTaskEntry, enemies: Enemies): MarkerLook {
  const members = enemies.listMembers();
  // Snapshot figures take precedence over the group's own, so the headcount falls during a fight:
  // with 10 members and enemyAlive at 7 the headline reads 7人. A count of 0 is kept, as only null
  // or undefined falls back. The face is the leader, else the last member, else null.
  const snapshot = WorldRealtimeCombatService.getSnapshotForTask(task.id);
  const power = describePower(snapshot?.enemyPower ?? enemies.getPower());
  return {
    person: (members.find(({ isLeader }) => isLeader) ?? members.at(-1))?.disciple ?? null,
    headline: `${snapshot?.enemyAlive ?? members.length}人`,
    status: isTestBattle(task) && !facesEnemyMarker(task) ? `十人炼气队 · ${power}` : power,
    notice: findLatestBattleLine(snapshot, 'enemy'),
  };
}

function toTraveller(task: ActiveTaskEntry, map: WorldMapTilePreview): Traveller | null {
  const isFighting = facesEnemyMarker(task);
  // Only the enemies of the test commission are shown before the team reaches them.
  if (!isFighting && !isTestBattle(task)) return null;
  const enemies = (isKind(task, 'beast_tide') ? findBeasts : findGroup)(task.targetId, map);
  // The lookup runs before the null check, so a missing group passes an undefined cell id; the
  // next line drops the marker when either the group or the point is absent.
  const point = getCellPoint(enemies?.cellId);
  if (!enemies || !point) return null;
  return {
    key: getKey(task.id),
    camp: 'hostile_to_player',
    locate: () => point,
    describe: () => describeEnemies(task, enemies),
    open: enemies.open,
    shift: isFighting ? BATTLE_SHIFT : 0,
    isFighting,
    hasBattleEffect: isFighting,
  };
}

/** The other side of the sect's day-by-day battles: defenders of a cell, rivals at a cave, beasts of a tide. */
export const conquestEnemies: TravellerSource = {
  name: 'ConquestEnemies',
  limit: 8,
  isAlwaysDetailed: true,
  watch: (relist, { layers }) => [
    TaskRepository.onBoardChanged(relist),
    WorldCaveIncidentService.onChanged(relist),
    WorldRealtimeCombatService.onCombatantDefeated(({ taskId, defeat }) => {
      // The key must be built exactly as in toTraveller, or the burst would not match the marker
      // of this task.
      if (defeat.fallen && defeat.side === 'enemy') layers.travellers.playDeathBurst(getKey(taskId));
    }),
  ],
  list: map => TaskRepository.listActive().flatMap(task => toTraveller(task, map) ?? []),
};
