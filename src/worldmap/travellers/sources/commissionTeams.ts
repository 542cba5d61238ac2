/*
 * Turns the sect's active tasks into travellers, with their place, route, labels and priority. The
 * leg of a task decides whether it is on the map at all, and the same leg feeds both the moving
 * position and the drawn route. Place and labels are worked out when asked for, while route, shift
 * and priority are fixed at listing, so changes on the task board or at the cave list everything
 * anew. Losses in battle only play an effect on the marker.
 */
import { WorldCaveIncidentService } from '../../../events/caves/WorldCaveIncidentService';
import { getSectTaskPrototype } from '../../../tasks/catalog/SectTaskCatalog';
import {
  getTaskMapProgress,
  isRetreatingFromEncounter,
  resolveTaskLeg,
} from '../../../tasks/dispatch/mapPosition';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { type ActiveTaskEntry, isInCombat, isRoutedEscort, isTaskRecalled } from '../../../tasks/TaskEntry';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../tasks/WorldRealtimeCombatService';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { BATTLE_SHIFT } from '../markerStyle';
import { describePower, findLatestBattleLine } from '../markerTexts';
import { walk } from '../motion';
import { type MarkerLook, PRIORITY, type Traveller, type TravellerSource } from '../Traveller';
import { facesEnemyMarker, findCaveOf, isInsideCave } from './taskFacts';

/**
 * Looked up by the content type of the task's prototype, ahead of the objective. These are
 * functions because some texts depend on the task itself.
 */
const WORK_BY_CONTENT: Readonly<Record<string, (task: ActiveTaskEntry) => string>> = {
  world_exploration: () => '勘探中',
  world_garrison: () => '驻守中',
  world_diplomacy: task => (task.diplomacyAction === 'spot_trade' ? '交割中' : '会面中'),
  // A cave that cannot be found counts as being explored; only a protected one makes the team
  // wait.
  world_cave_expedition: task => (findCaveOf(task)?.status === 'protected' ? '等待开启' : '洞府探索中'),
  formation_survey: () => '勘验中',
  dan_residency: () => '驻留中',
  qi_residency: () => '驻留中',
  fu_residency: () => '驻留中',
  zhen_residency: () => '驻留中',
};

const WORK_BY_OBJECTIVE = { guard: '驻守中', escort: '护送中', search: '搜寻中' } as const;

/**
 * The order of the checks matters. A recalled team is also returning, so the recall has to come
 * first, and a fight with a `combatMode` shows its power before the general battle text can apply.
 */
export function getTaskMapStatusText(task: ActiveTaskEntry): string {
  if (isTaskRecalled(task)) return '已召回·返程';
  if (task.status === 'travelling') return '前往中';
  if (task.status === 'returning') return '返程中';
  if (task.status === 'fighting' && task.combatMode) {
    return describePower(
      WorldRealtimeCombatService.getSnapshotForTask(task.id)?.playerPower ??
        TaskDispatchService.getTeamCombatPower(task.discipleIds, task.teamFormationTemplateId),
    );
  }
  if (isInCombat(task)) return '战斗中';
  // A task without a known prototype looks up an empty content type, finds no text and falls
  // through to its objective, then to the general text.
  const work = WORK_BY_CONTENT[getSectTaskPrototype(task.prototypeId)?.contentType ?? ''];
  return work?.(task) ?? (task.objectiveKind ? WORK_BY_OBJECTIVE[task.objectiveKind] : '执行中');
}

function describeTeam(task: ActiveTaskEntry): MarkerLook {
  // In a battle the snapshot's count of the living goes first; otherwise those still attached are
  // counted, so a member who returns alone is no longer included.
  const members = TaskDispatchService.listAttachedMembers(task);
  const snapshot = WorldRealtimeCombatService.getSnapshotForTask(task.id);
  return {
    person: members[0] ?? null,
    headline: `${snapshot?.playerAlive ?? members.length}人`,
    status: getTaskMapStatusText(task),
    notice: findLatestBattleLine(snapshot, 'player'),
  };
}

function isTaskMovingOnMap(task: ActiveTaskEntry): boolean {
  // A working team stands still and has no route, except an escort with a route of its own, which
  // travels while it works.
  const { status } = task;
  return status === 'travelling' || status === 'returning' || (status === 'working' && isRoutedEscort(task));
}

/** An ordinary way home is the outbound leg, walked from its end. */
function walksLegBackwards(task: ActiveTaskEntry): boolean {
  // Recalled teams, routed escorts and teams that retreat from an encounter are left out, because
  // their leg already runs in the direction they walk.
  if (task.status !== 'returning') return false;
  return !isTaskRecalled(task) && !isRoutedEscort(task) && !isRetreatingFromEncounter(task);
}

function toTraveller(task: ActiveTaskEntry, map: WorldMapTilePreview): Traveller | null {
  // Secret-realm parties, finished tasks waiting to be claimed and teams inside a cave have no
  // marker here.
  const leg =
    task.secretRealmId || task.status === 'claimable' || isInsideCave(task) ? null : resolveTaskLeg(task);
  if (!leg) return null;
  // Only the drawn route is reversed. `locate` below keeps the leg as it is, because on an
  // ordinary return the position moves from the leg's end back to its start. Reversing it there as
  // well would send the team the wrong way.
  const points = walksLegBackwards(task) ? leg.toReversed() : leg;
  const fightPriority = task.combatMode ? PRIORITY.realtimeBattle : PRIORITY.urgent;
  return {
    key: task.id,
    camp: 'player_side',
    locate: walk(...leg, month => getTaskMapProgress(task, month)),
    describe: () => describeTeam(task),
    open: () => map.panels.openTaskTeamStatusPanel(task.id),
    route: isTaskMovingOnMap(task) ? { points, startedAtMonth: task.startMonth } : null,
    priority: isInCombat(task) ? fightPriority : PRIORITY.normal,
    isFighting: isInCombat(task),
    shift: facesEnemyMarker(task) ? -BATTLE_SHIFT : 0,
  };
}

/** The sect's teams, keyed by the id of their commission. Secret-realm parties are a family of their own. */
export const commissionTeams: TravellerSource = {
  name: 'CommissionTeams',
  limit: 16,
  // Caves are watched besides the task board because a team inside one loses its marker. The two
  // battle events do not list the teams again; they only start effects on the marker with the
  // task's id.
  watch: (relist, { layers }) => [
    TaskRepository.onBoardChanged(relist),
    WorldCaveIncidentService.onChanged(relist),
    TaskDispatchService.onTaskTeamWiped(({ taskId }) => layers.travellers.playFallenFade(taskId)),
    WorldRealtimeCombatService.onCombatantDefeated(({ taskId, defeat }) => {
      // Defeated enemies, and members who are defeated without having fallen, get no burst.
      if (defeat.fallen && defeat.side === 'player') layers.travellers.playDeathBurst(taskId);
    }),
  ],
  list: map => TaskRepository.listActive().flatMap(task => toTraveller(task, map) ?? []),
};
