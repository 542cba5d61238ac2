/*
 * Shows the visible groups of a beast tide as hostile travellers and opens the panel with a
 * group's members. A group's id is turned into one key that its marker, its route in focus and its
 * panel share. The travellers are listed anew when the tide or the task board changes, because a
 * group's marker also depends on the task that engages it. The panel fetches its group again by
 * id, as the group may have left since the marker was listed.
 */
import { formatNumber } from '../../../base/formatNumber';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { WorldBeastTideService } from '../../../events/beast_tides/WorldBeastTideService';
import type { BeastTideGroup } from '../../../events/beast_tides/WorldBeastTideState';
import { getRealmName } from '../../../members/DiscipleTypes';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { getCellPoint } from '../../../world/cells/cellLookup';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { describePower } from '../markerTexts';
import type { Traveller, TravellerSource } from '../Traveller';
import { facesEnemyMarker } from './taskFacts';

/**
 * Used by the panel only; the marker takes its status text from the service. The type demands a
 * name for every status, so a new status does not compile without one.
 */
const STATUS_NAMES: Readonly<Record<BeastTideGroup['status'], string>> = {
  omen: '预兆中',
  engaged: '阻击中',
  marching: '行进中',
  defeated: '已击溃',
  escaped: '已离境',
};

/** How far apart the groups of a large tide stand, in marker units. */
const GROUP_SHIFT = 74;

/**
 * `focusBeastTideRoute` builds its route id with this function as well, so the marker's key and
 * the focused route cannot drift apart.
 */
export function getBeastTideKey(groupId: string): string {
  return `beast-tide:${groupId}`;
}

export function openBeastTideLeader(map: WorldMapTilePreview, groupId: string): void {
  const group = WorldBeastTideService.getGroup(groupId);
  if (!group) {
    ToastCenter.show('这支兽群已经离开', true);
    return;
  }
  const members = WorldBeastTideService.getGroupMembers(group);
  if (members.length === 0) {
    ToastCenter.show('这支兽群的人物资料生成失败', true);
    return;
  }
  // There may be no active event, hence the optional access below. During the omen the event's
  // status overrides the group's own.
  const event = WorldBeastTideService.getActiveEvent();
  const { speciesName, leaderRealm, combatPower, minionIds } = group;
  // The leader is counted apart from the minions here, while the marker adds them up: with 12
  // minions the panel says 1 and 12, the marker 13. The power shown is rounded and at least 1.
  const context = {
    title: `${WorldBeastTideService.getEventDisplayName(event)} · ${speciesName}群`,
    subtitle: `首领 ${speciesName}王 · ${getRealmName(leaderRealm)}`,
    status: STATUS_NAMES[event?.status === 'omen' ? 'omen' : group.status],
    summary: `总战力 ${formatNumber(Math.max(1, Math.round(combatPower)))}\n1只头领 · ${minionIds.length}只喽啰`,
    prominentHeader: true,
  };
  map.panels.openWorldMembers(members, context, getBeastTideKey(groupId));
}

/**
 * True while an active task engages the group and that task faces an enemy marker. The group's own
 * marker is then withheld. An engagement whose task is no longer active does not count.
 */
function hasBattleMarker({ status, engagedTaskId }: BeastTideGroup): boolean {
  const task = status === 'engaged' && engagedTaskId ? TaskRepository.getActiveById(engagedTaskId) : null;
  return task !== null && facesEnemyMarker(task);
}

function listGroups(map: WorldMapTilePreview): Traveller[] {
  const groups = WorldBeastTideService.listVisibleGroups();
  return groups.flatMap((group, index): Traveller[] => {
    // A group whose cell cannot be found is left out, but it still counts in `index` and
    // `groups.length`, so its place in the row stays empty.
    const cell = getCellPoint(group.currentCellId);
    if (!cell) return [];
    const person = WorldBeastTideService.getLeader(group);
    // Cells that cannot be found drop out of the route. With fewer than two points left, no route
    // is drawn.
    const points = group.routeCellIds.flatMap(id => getCellPoint(id) ?? []);
    return [
      {
        key: getBeastTideKey(group.id),
        camp: 'hostile_to_player',
        // The cell found while listing stands in when the service has no position for the month.
        // The shift below centres the row on that place: three groups stand at -74, 0 and 74, two
        // at -37 and 37, and a single one at 0.
        locate: month => WorldBeastTideService.getGroupPosition(group, month) ?? cell,
        shift: GROUP_SHIFT * (index - (groups.length - 1) / 2),
        route: points.length > 1 ? { points, startedAtMonth: group.moveStartedAtMonth, importance: 4 } : null,
        // It shows its whole route also while it waits on a cell.
        isStandingStill: group.status !== 'marching' || group.routeIndex >= group.routeCellIds.length - 1,
        isWithheld: hasBattleMarker(group),
        describe: () => ({
          person,
          headline: `${group.minionIds.length + 1}只 · ${describePower(group.combatPower)}`,
          status: WorldBeastTideService.getGroupStageText(group),
        }),
        open: () => openBeastTideLeader(map, group.id),
      },
    ];
  });
}

/** The groups of the current beast tide, each with its whole route. */
export const beastTides: TravellerSource = {
  name: 'BeastTides',
  isAlwaysDetailed: true,
  watch: relist => [WorldBeastTideService.onChanged(relist), TaskRepository.onBoardChanged(relist)],
  list: listGroups,
};
