import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { findTeamPlate, getArrayPlateDefinition } from '../../catalogs/recipes/ArrayPlateCatalog';
import { getZhentuDefinition } from '../../catalogs/recipes/ZhentuCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { calculateTeamFormationPower } from '../../members/stats/TeamFormationService';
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
import { findMembers, rosterIndexOf } from '../dispatch/team';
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
  findSite,
  listTasksAt,
  type Site,
} from './sites';

export type ExpeditionOptions = Pick<DispatchOptions, 'teamFormationTemplateId' | 'preset'>;

export const ALREADY_EXPLORED = '该地块已经完成探索';
export const ALREADY_OWNED = '该地块已经属于本宗';
export const NOT_OWNED = '只能驻守本宗已经占领的领地';
export const EXPLORE_FIRST = '必须先完成该地块的探索才能征服';
export const OUT_OF_REACH = '只能征服与本宗领地接壤或可经水路抵达的沿岸区域';

const DEPLOYMENT_MONTHS = { common: 1, refined: 2, spirit: 3, treasure: 6, dao: 12, immortal: 24 };

/** The named members, provided that all of them can set out. */
export function findReadyTeam(
  memberIds: readonly string[],
  options: ExpeditionOptions,
): ActionResult<DiscipleRecord[]> {
  const members = findMembers(memberIds);
  if (!members) return refuse(MISSING_MEMBER);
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
  if (!site.world.scoutedCellIds.includes(cellId)) return refuse('只能派人探索已侦明的地块');
  if (listTasksAt(site, 'world_exploration').length > 0) return refuse('已有弟子正在探索该地块');
  const explorer = DiscipleRepository.getById(memberId);
  if (!explorer) return refuse('所选弟子不存在，请重新选择');
  const offer = createExplorationOffer(createExpeditionId(`world-exploration:${cellId}`), site, explorer);
  return sendTeam(offer, [memberId], options);
}

function getConquestRefusal(site: Site, memberCount: number, options: ExpeditionOptions): string | null {
  const { cells, cell } = site;
  const force = getForceDefinition(cell.owner);
  if (!force && !site.isRevealed) return EXPLORE_FIRST;
  if (site.isOwn) return ALREADY_OWNED;
  if (!WorldConquestCenter.isReachableForPlayerConquest(cells, cell)) return OUT_OF_REACH;
  if (WorldNpcWarfareService.hasActiveWarAtCell(cell.id))
    return '该地块正在发生势力战争，请等待战局结束后再出征';
  if (memberCount === 0) return '请至少选择一名出征成员';
  const plateReason = getTeamFormationUnavailableReason(options.teamFormationTemplateId, memberCount);
  if (plateReason) return plateReason;
  if (listTasksAt(site, 'world_conquest').length > 0) return '已有队伍正在征服该地块';
  if (!force) return null;
  const status = ForceSettlementService.getRuntimeState(force.id)?.status;
  if (status === 'vassal') return `${force.name}已是本宗附庸，不能再次攻占其总驻地`;
  if (status === 'defeated') return `${force.name}已经覆灭`;
  if (status === 'pending_settlement') return `${force.name}总驻地已经陷落，请先完成征服结算`;
  return ForceDiplomacyService.isAtWar(force.id) ? null : `尚未向${force.name}宣战，不能攻占其领地`;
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
  const reason = getConquestRefusal(site, memberIds.length, options);
  if (reason) return refuse(reason);

  const taskId = createExpeditionId(`world-conquest:${cellId}`);
  const defenders = getForceDefinition(site.cell.owner)
    ? raiseForceDefenders(taskId, site, memberIds, options)
    : raiseLocalDefenders(site);
  if (!defenders.ok) return defenders;
  const offer = createConquestOffer(taskId, site, defenders.value);
  const result = sendTeam(offer, memberIds, options);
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
  const plateReason = getTeamFormationUnavailableReason(options.teamFormationTemplateId, memberIds.length);
  if (plateReason) return refuse(plateReason);
  if (hasActiveWorldGarrison(cellId)) return refuse('已有队伍正在前往或驻守该地块');
  return sendTeam(
    createGarrisonOffer(createExpeditionId(`world-garrison:${cellId}`), site),
    memberIds,
    options,
  );
}

/** The slot for a new formation. Plates that are still on their way count as laid. */
function findFormationSlot(site: Site, formationType: string): ActionResult<number> {
  const pending = listTasksAt(site, 'world_fixed_formation').filter(
    task => !isTaskRecalled(task) && task.fixedFormationCompletedAtMonth === undefined,
  );
  const present = [
    ...WorldFixedFormationService.listByCell(site.cell.id),
    ...pending.map(task => getArrayPlateDefinition(task.fixedFormationTemplateId)),
  ];
  if (present.some(other => other?.formationType === formationType))
    return refuse('同一地块不能重复布置同类固定阵法');
  const reserved = pending.flatMap(task => task.fixedFormationTargetSlotIndex ?? []);
  const slot = WorldFixedFormationService.getFirstEmptySlot(site.cell.id, reserved);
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
  const cargo = {
    fixedFormationPlateInstanceId: plateInstanceId,
    fixedFormationTemplateId: plate.templateId,
    fixedFormationDeployerRosterIndex: rosterIndexOf(deployer),
    fixedFormationTargetSlotIndex: slot.value,
  };
  const result = sendTeam(offer, [deployerId], {}, cargo);
  if (result.ok) ArrayPlateInstanceRepository.assign(plateInstanceId, 'fixed_deploy', offer.id);
  return result;
}
