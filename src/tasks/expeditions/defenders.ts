import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { getCurrentSave } from '../../core/save/currentSave';
import { CONQUEST_REFUSALS } from '../../expansion/conquest/checkConquest';
import { ForceStrongholdDefenseService } from '../../expansion/conquest/ForceStrongholdDefenseService';
import type { Site } from '../../expansion/territory/sites';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import type { WorldNpcGroup } from '../../world/groups/WorldNpcGroup';
import { isKind } from '../kinds/isKind';
import type { TaskEntry } from '../TaskEntry';

export interface Defenders {
  readonly group: WorldNpcGroup;
  /** The force or the local controller. */
  readonly name: string;
}

export interface Attack {
  readonly taskId: string;
  readonly power: number;
  readonly arrivalMonth: number;
}

/** Unlike `getExistingGroup`, this also finds a group without members. */
export function findStoredGroup(groupId: string): WorldNpcGroup | null {
  return getCurrentSave()?.world.wildNpcGroups?.[groupId] ?? null;
}

/** Whether the commission attacks a force that has nobody at the cell in time. */
export function isUnopposedConquest(task: TaskEntry): boolean {
  const group = isKind(task, 'conquest') ? findStoredGroup(task.targetId) : null;
  return Boolean(group?.sourceForceId) && group?.members.length === 0;
}

export function raiseLocalDefenders({ cells, cell }: Site): ActionResult<Defenders> {
  const controller = WorldNpcGenerator.getExistingLocalController(cell.id);
  if (!controller) return refuse(CONQUEST_REFUSALS.uncontrolled);
  const group = WorldNpcGenerator.getOrCreateConquestGroup(cells, cell, controller);
  if (group) return succeed({ group, name: controller.name });
  const isHealing = controller.members.some(({ disciple }) => disciple.status === 'injured');
  return refuse(isHealing ? '当地现存成员都在疗伤，暂无可交战目标' : '当地已无可交战成员');
}

/** Gathers those who will meet an attack on a cell. A force's group holds only those who get there in time. */
export function raiseDefenders(site: Site, { taskId, power, arrivalMonth }: Attack): ActionResult<Defenders> {
  const { cells, cell } = site;
  const force = getForceDefinition(cell.owner);
  if (!force) return raiseLocalDefenders(site);
  const plan = ForceStrongholdDefenseService.prepareCellDefense(
    taskId,
    force.id,
    cell.id,
    power,
    arrivalMonth,
  );
  if (!plan) return refuse('敌方领地防务数据尚未就绪');
  const deploymentIds = plan.deployments.map(({ id }) => id);
  const memberIds = plan.combatReadyMemberIds;
  const group = WorldNpcGenerator.getOrCreateForceConquestGroup(
    cells,
    cell,
    force.id,
    taskId,
    memberIds,
    deploymentIds,
  );
  if (group) return succeed({ group, name: force.name });
  ForceStrongholdDefenseService.cancelPreparedCellDefense(taskId);
  return refuse('敌方成员数据尚未就绪');
}

/** A force's group exists for one fight only; a local controller's stays. */
export function deleteForceGroup(groupId: string): void {
  if (findStoredGroup(groupId)?.sourceForceId) delete getCurrentSave()?.world.wildNpcGroups?.[groupId];
}

/** Undoes `raiseDefenders` for a team that didn't set out. */
export function dismissDefenders({ id, targetId }: TaskEntry): void {
  ForceStrongholdDefenseService.cancelPreparedCellDefense(id);
  deleteForceGroup(targetId);
}

/** Sends the defenders home after an attack that was given up. */
export function releaseDefenders({ id, targetId }: TaskEntry): void {
  WorldNpcGenerator.syncConquestGroupToLocalController(targetId);
  ForceStrongholdDefenseService.finishPlayerAttack(id);
  deleteForceGroup(targetId);
}
