/*
 * Shows the detachments that forces send to defend cells against the sect's tasks, on the march,
 * on guard and on the way back. toTraveller resolves both cells, hides the marker while the battle
 * is undecided and picks the motion for the current leg. The description and the tap handler
 * derive their texts from the deployment's status, and the tap looks the deployment up again by
 * id.
 */
import { interpolate } from '../../../base/MapPoint';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { isNotLater } from '../../../core/time/timePoints';
import {
  type ForceDefenseDeployment,
  listDeployments,
} from '../../../expansion/conquest/ForceDefenseDeployment';
import { listForcePeople } from '../../../tasks/screens/team/parties';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { getCellPoint } from '../../../world/cells/cellLookup';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { during, march } from '../motion';
import { PRIORITY, type Traveller, type TravellerSource } from '../Traveller';
import { getVisitorName } from './places';

function openForceDefenseDeploymentLeader(map: WorldMapTilePreview, deploymentId: string): void {
  // A marker can outlive its deployment until the next listing, so the id is looked up afresh and
  // a toast explains a tap that comes too late.
  const deployment = listDeployments().find(({ id }) => id === deploymentId);
  if (!deployment) {
    ToastCenter.show('该驻防队伍已经结束行动', true);
    return;
  }
  const { forceId, memberIds, status } = deployment;
  const [leader] = listForcePeople(forceId, memberIds);
  if (!leader) {
    ToastCenter.show('该驻防队伍暂无可查看的领军者', true);
    return;
  }
  map.panels.openWorldMember(leader, {
    title: `${getVisitorName(forceId)}领军者`,
    subtitle: `${memberIds.length}人驻防队伍`,
    status: status === 'returning' ? '率队撤回中' : '率队驰援或驻守中',
    summary: '此人来自该势力真实名册，人物资料与后续伤势均指向本人。',
  });
}

function describeStatus({ status, arrivalAtMonth }: ForceDefenseDeployment): string {
  if (status === 'returning') return '撤回中';
  // There is no separate status for being on guard: it follows from the time. With arrival at
  // month 20, a visual month of 19.5 still reads 驰援中, and 20 reads 驻守中.
  return isNotLater(arrivalAtMonth, GameTimeService.getVisualTotalMonths()) ? '驻守中' : '驰援中';
}

function toTraveller(deployment: ForceDefenseDeployment, map: WorldMapTilePreview): Traveller | null {
  const { id, forceId, memberIds, startedAtMonth, startedAtMonthProgress, arrivalAtMonth } = deployment;
  const source = getCellPoint(deployment.sourceCellId);
  const target = getCellPoint(deployment.targetCellId);
  // The task may no longer be active; the detachment is then still shown, as only a running fight
  // without a result hides it.
  const task = TaskRepository.getActiveById(deployment.playerTaskId);
  // During the battle the enemy's marker stands for them.
  if (!source || !target || (task?.status === 'fighting' && !task.combatResult)) return null;
  // The start is the month plus its fraction: month 12 with a progress of 0.4 starts the march at
  // 12.4.
  let locate = march(source, target, during(startedAtMonth + startedAtMonthProgress, arrivalAtMonth));
  if (deployment.status === 'returning') {
    const start = deployment.returnStartedAtMonth ?? GameTimeService.getVisualTotalMonths();
    // A stored arrival wins; otherwise the duration of the return, or failing that of the way out,
    // is added to the start. A start at 30 with only travelMonths of 3 ends at 33.
    const end =
      deployment.returnArrivalAtMonth ?? start + (deployment.returnTravelMonths ?? deployment.travelMonths);
    // A detachment can turn back before it arrives. A stored progress of 0.4 starts the return 40%
    // of the way from source to target; without a stored value it starts at the target itself.
    const turn = interpolate(source, target, deployment.returnStartedRouteProgress ?? 1);
    locate = march(turn, source, during(start, end));
  }
  const [person = null] = listForcePeople(forceId, memberIds);
  return {
    key: `defense:${id}`,
    camp: 'hostile_to_player',
    priority: PRIORITY.defence,
    locate,
    describe: () => ({ person, headline: `${memberIds.length}人`, status: describeStatus(deployment) }),
    open: () => openForceDefenseDeploymentLeader(map, id),
  };
}

/** The detachments that forces send to the cells that the sect attacks. */
export const forceDefenders: TravellerSource = {
  name: 'ForceDefenders',
  limit: 6,
  watch: relist => [TaskRepository.onBoardChanged(relist)],
  list: map => listDeployments().flatMap(deployment => toTraveller(deployment, map) ?? []),
};
