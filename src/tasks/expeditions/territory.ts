/*
 * Sends teams to cells of the world map to explore them, conquer them, garrison them or lay a
 * fixed formation there. A dispatch looks up the site, turns down whatever the map, the members or
 * the plates rule out, builds an offer and hands it to sendTeam. Refusals travel back as result
 * values, so a caller has to look at ok before it uses a task. Two dispatches also change state
 * outside the task: a conquest raises defenders before the team leaves and dismisses them if it
 * cannot, and a formation plate is assigned once its deployer is under way.
 */
import { type ActionResult, type Refusal, refuse, succeed } from '../../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { findTeamPlate, getArrayPlateDefinition } from '../../catalogs/recipes/ArrayPlateCatalog';
import { getZhentuDefinition } from '../../catalogs/recipes/ZhentuCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { type ConquestObstacle, checkConquest } from '../../expansion/conquest/checkConquest';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { findSite, type Site } from '../../expansion/territory/sites';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { calculateTeamFormationPower } from '../../members/stats/TeamFormationService';
import { rosterIndexOf } from '../../members/whereabouts';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { WORLD_FIXED_FORMATION_DEPLOY_TASK_PROTOTYPE } from '../catalog/SectTaskCatalog';
import { getDispatchUnavailableReason, getTeamFormationUnavailableReason } from '../dispatch/availability';
import {
  type DispatchOptions,
  type DispatchResult,
  MISSING_MEMBER,
  NO_ROUTE,
  sendTeam,
} from '../dispatch/departure';
import { findMembers } from '../dispatch/team';
import { estimateRoundTripMonths } from '../dispatch/travel';
import { hasActiveWorldGarrison } from '../kinds/garrisons';
import { isTaskRecalled } from '../TaskEntry';
import { type Defenders, dismissDefenders, raiseDefenders, raiseLocalDefenders } from './defenders';
import {
  createConquestOffer,
  createExpeditionId,
  createExpeditionOffer,
  createExplorationOffer,
  createGarrisonOffer,
  listTasksAt,
} from './offers';

export type ExpeditionOptions = Pick<DispatchOptions, 'teamFormationTemplateId' | 'preset'>;

export const ALREADY_EXPLORED = '该地块已经完成探索';
export const NOT_OWNED = '只能驻守本宗已经占领的领地';

/** These are named before what the team lacks, and the others after it. */
const OBSTACLES_OF_PLACE: readonly ConquestObstacle[] = ['unexplored', 'owned', 'outOfReach', 'contested'];

/**
 * Months of work at the site for each plate grade, not counting travel. A treasure plate keeps its
 * deployer there for 6 months and a common one for 1.
 */
const DEPLOYMENT_MONTHS = { common: 1, refined: 2, spirit: 3, treasure: 6, dao: 12, immortal: 24 };

/** The named members, provided that all of them can set out. */
export function findReadyTeam(
  memberIds: readonly string[],
  options: ExpeditionOptions,
): ActionResult<DiscipleRecord[]> {
  // One unknown id fails the whole lookup, so a team never leaves with part of the members that
  // were asked for.
  const members = findMembers(memberIds);
  if (!members) return refuse(MISSING_MEMBER);
  // With a preset the availability check gets a different flag, so the same member may be judged
  // differently in a preset dispatch. The refusal names the first busy member and no others.
  const busy = members.find(member => getDispatchUnavailableReason(member, Boolean(options.preset)));
  return busy ? refuse(`${busy.name}当前不可出征`) : succeed(members);
}

export function dispatchWorldExploration(
  cellId: string,
  memberId: string,
  options: Pick<ExpeditionOptions, 'preset'> = {},
): DispatchResult {
  const site = findSite(cellId);
  if (!site) return refuse('地图位置尚未就绪，暂时无法派遣');
  if (site.isRevealed) return refuse(ALREADY_EXPLORED);
  // Scouted and revealed are separate states: a cell can be explored once it is scouted and as
  // long as it is not yet revealed.
  if (!site.world.scoutedCellIds.includes(cellId)) return refuse('只能派人探索已侦明的地块');
  // A second explorer is turned away while a task for this cell is listed, because the cell does
  // not count as revealed until the exploration is done.
  if (listTasksAt(site, 'exploration').length > 0) return refuse('已有弟子正在探索该地块');
  const explorer = DiscipleRepository.getById(memberId);
  if (!explorer) return refuse('所选弟子不存在，请重新选择');
  const offer = createExplorationOffer(createExpeditionId(`world-exploration:${cellId}`), site, explorer);
  return sendTeam(offer, [memberId], options);
}

/**
 * Picks the most useful of several possible reasons. With an out-of-reach cell and no members the
 * player reads about the reach; with any obstacle outside OBSTACLES_OF_PLACE and no members, about
 * the empty team.
 */
function checkConquestDeparture(
  site: Site,
  memberCount: number,
  { teamFormationTemplateId }: ExpeditionOptions,
): Refusal | null {
  const refusal = checkConquest(site);
  if (refusal && OBSTACLES_OF_PLACE.includes(refusal.code)) return refusal;
  if (memberCount === 0) return refuse('请至少选择一名出征成员');
  const plateReason = getTeamFormationUnavailableReason(teamFormationTemplateId, memberCount);
  // The remaining refusal from checkConquest comes last. It is null when nothing stands in the
  // way, which the caller takes as leave to go on.
  return plateReason ? refuse(plateReason) : refusal;
}

/** A force answers to the attackers' power and time of arrival, so their team has to be settled first. */
function raiseForceDefenders(
  taskId: string,
  site: Site,
  memberIds: readonly string[],
  options: ExpeditionOptions,
): ActionResult<Defenders> {
  const team = findReadyTeam(memberIds, options);
  if (!team.ok) return team;
  const formation = findTeamPlate(options.teamFormationTemplateId);
  // The same formation goes into the travel estimate and the power below, so both describe the
  // team as it will really march.
  const trip = estimateRoundTripMonths(site.cell.id, team.value, formation);
  if (!trip) return refuse(NO_ROUTE);
  return raiseDefenders(site, {
    taskId,
    power: calculateTeamFormationPower(team.value, formation),
    arrivalMonth: GameTimeService.getExactMonth() + trip.outboundMonths,
  });
}

export function dispatchWorldConquest(
  cellId: string,
  memberIds: readonly string[],
  options: ExpeditionOptions = {},
): DispatchResult {
  const site = findSite(cellId);
  if (!site) return refuse('地图位置尚未就绪，暂时无法出征');
  const refusal = checkConquestDeparture(site, memberIds.length, options);
  if (refusal) return refusal;

  // The id is made before the offer because a force's defenders are raised under it, and the offer
  // then has to carry the same one.
  const taskId = createExpeditionId(`world-conquest:${cellId}`);
  // An owner with a force definition answers with its own defenders, which needs a settled team.
  // For other cells the local defenders are raised from the site alone, and sendTeam is left to
  // check the members.
  const defenders = getForceDefinition(site.cell.owner)
    ? raiseForceDefenders(taskId, site, memberIds, options)
    : raiseLocalDefenders(site);
  if (!defenders.ok) return defenders;
  const offer = createConquestOffer(taskId, site, defenders.value);
  const result = sendTeam(offer, memberIds, options);
  // The defenders already exist when the team is refused, for instance over a busy member on a
  // cell without a force. Without this they would stay behind for a conquest that never started.
  if (!result.ok) dismissDefenders(offer);
  return result;
}

export function dispatchWorldGarrison(
  cellId: string,
  memberIds: readonly string[],
  options: ExpeditionOptions = {},
): DispatchResult {
  const site = findSite(cellId);
  if (!site) return refuse('地图位置尚未就绪，暂时无法派遣驻守');
  if (!site.isOwn) return refuse(NOT_OWNED);
  if (memberIds.length === 0) return refuse('请至少选择一名驻守成员');
  // The plate is judged against the number of ids passed in, so this has to follow the check for
  // an empty list.
  const plateReason = getTeamFormationUnavailableReason(options.teamFormationTemplateId, memberIds.length);
  if (plateReason) return refuse(plateReason);
  // A team that is sent against an invasion reinforces the garrison.
  if (!options.preset?.defenseWarId && hasActiveWorldGarrison(cellId))
    return refuse('已有队伍正在前往或驻守该地块');
  return sendTeam(
    createGarrisonOffer(createExpeditionId(`world-garrison:${cellId}`), site),
    memberIds,
    options,
  );
}

/** The slot for a new formation. Plates that are still on their way count as laid. */
function findFormationSlot(site: Site, formationType: string): ActionResult<number> {
  // Recalled tasks will lay nothing, and those with a completion month have done their work, so
  // neither holds a slot or a formation type here.
  const pending = listTasksAt(site, 'fixed_formation').filter(
    task => !isTaskRecalled(task) && task.fixedFormationCompletedAtMonth === undefined,
  );
  const present = [
    ...WorldFixedFormationService.listByCell(site.cell.id),
    ...pending.map(task => getArrayPlateDefinition(task.fixedFormationTemplateId)),
  ];
  if (present.some(other => other?.formationType === formationType))
    return refuse('同一地块不能重复布置同类固定阵法');
  // Tasks without a target slot drop out, while slot 0 is kept because ?? replaces just null and
  // undefined: targets 0, undefined and 2 reserve 0 and 2.
  const reserved = pending.flatMap(task => task.fixedFormationTargetSlotIndex ?? []);
  const slot = WorldFixedFormationService.getFirstEmptySlot(site.cell.id, reserved);
  // Compared with null on purpose, since a plain truth test would take slot 0 for a full cell.
  return slot === null ? refuse('该地块的四个固定阵位已经占满') : succeed(slot);
}

export function dispatchWorldFixedFormation(
  cellId: string,
  plateInstanceId: string,
  deployerId: string,
): DispatchResult {
  const site = findSite(cellId);
  if (!site) return refuse('地图位置尚未就绪，暂时无法布阵');
  if (!site.isOwn) return refuse('固定阵法只能布置在本宗领地内');
  const plate = ArrayPlateInstanceRepository.get(plateInstanceId);
  const diagram = getZhentuDefinition(getArrayPlateDefinition(plate?.templateId)?.zhentuId);
  // A missing plate also ends up here, and so does one that already has an assignment or whose
  // diagram is not of the fixed class. Past this line both plate and diagram are known to exist.
  if (!plate || plate.assignmentKind || diagram?.formationClass !== 'fixed')
    return refuse('所选固定阵盘已经不在库房中');
  const deployer = DiscipleRepository.getById(deployerId);
  if (!deployer) return refuse(MISSING_MEMBER);
  if (getDispatchUnavailableReason(deployer)) return refuse(`${deployer.name}当前不可参与布阵`);
  if (getEffectiveDiscipleSkill(deployer, 'zhenfa') < diagram.zhenfaRequirement) {
    return refuse(`阵师的有效阵法需要达到 ${diagram.zhenfaRequirement}`);
  }
  const slot = findFormationSlot(site, diagram.formationType);
  if (!slot.ok) return slot;

  const offer = createExpeditionOffer(createExpeditionId(`world-fixed-formation:${cellId}`), site, {
    prototypeId: WORLD_FIXED_FORMATION_DEPLOY_TASK_PROTOTYPE.id,
    sourceType: 'world_fixed_formation',
    targetId: `fixed-formation-slot:${cellId}:${slot.value}`,
    targetName: diagram.formationName,
    memberCountMaxOverride: 1,
    workMonthsOverride: DEPLOYMENT_MONTHS[plate.grade],
  });
  // This travels on the task. findFormationSlot reads the template and the slot index back from
  // it, so a later dispatch to the same cell avoids both the type and the slot.
  const cargo = {
    fixedFormationPlateInstanceId: plateInstanceId,
    fixedFormationTemplateId: plate.templateId,
    fixedFormationDeployerRosterIndex: rosterIndexOf(deployer),
    fixedFormationTargetSlotIndex: slot.value,
  };
  const result = sendTeam(offer, [deployerId], {}, cargo);
  // Assigned after the departure succeeds and under the task's id, so a refused dispatch leaves
  // the plate free for another attempt.
  if (result.ok) ArrayPlateInstanceRepository.assign(plateInstanceId, 'fixed_deploy', offer.id);
  return result;
}
