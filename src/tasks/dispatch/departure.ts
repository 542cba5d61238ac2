/*
 * Turns an offer and a list of member ids into a team on the road. `dispatch` takes an offer from
 * the board and hands it to `sendTeam`, which expeditions can call directly with an offer of their
 * own. `sendTeam` runs through its checks first and changes the game only after the last of them,
 * which is how a refusal leaves everything as it was. The months, powers and return point worked
 * out here are stored in the active entry, so later stages read them from there.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { omitUndefined } from '../../base/fields';
import type { MapPoint } from '../../base/MapPoint';
import { toWholeNumber } from '../../base/rounding';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../../members/DiscipleTypes';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { notifyMembers, rosterIndexOf, sendOut } from '../../members/whereabouts';
import { releaseIdleContinuousProduction } from '../../production/ContinuousProduction';
import { TalismanSacrificePlatformRepository } from '../../production/sacrifice/TalismanSacrificePlatformRepository';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { getCellPoint, getHeadquartersPoint } from '../../world/cells/cellLookup';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../catalog/SectTaskPrototype';
import { isUnopposedConquest } from '../expeditions/defenders';
import { getTaskKind } from '../kinds/getTaskKind';
import { isKind } from '../kinds/isKind';
import { planRoutineEncounter } from '../kinds/routines';
import type { ActiveTaskEntry, BoardTaskEntry, TaskStatus } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { getDispatchUnavailableReason, getTeamFormationUnavailableReason } from './availability';
import { describeTeamLocation } from './locations';
import { findMembers } from './team';
import { estimateTaskRoundTripMonths, type RoundTrip } from './travel';

/**
 * Counts the way out and the way back but not the work. Exactly 30 months still pass.
 */
export const MAX_AUTO_DISPATCH_ROUND_TRIP_MONTHS = 30;
export const MISSING_MEMBER = '所选成员不存在，请重新选择';
export const NO_ROUTE = '地图位置尚未就绪，暂时无法计算行程';

/**
 * Caps the shortening, so at least a tenth of the work remains: with 95 percent, 20 months become
 * 2.
 */
const MAX_EXPLORE_SACRIFICE_PERCENT = 90;

/** The branch sect that a team leaves from and returns to. */
export interface BranchDispatchOptions {
  readonly branchSectBuildingId: string;
  /**
   * Travel is reckoned from this cell, and its point becomes the team's home on the map.
   * `rejoinBranch` compares it with the branch's cell later, so a branch that has moved in the
   * meantime doesn't take the team in.
   */
  readonly returnCellId: string;
  /**
   * Used as the branch's name on the team's return if the branch has no name of its own.
   */
  readonly returnName: string;
}

/** The deployment preset whose autonomy sends the team, and the war that it is sent against. */
export interface PresetDispatchOptions {
  /**
   * A preset alone makes the dispatch count as automatic for locked plates and for paused members.
   * The limit on the round trip and the sparing of idle production depend on `automatic` alone.
   */
  readonly presetId: string;
  /**
   * Kept in the entry, where it stops a standing garrison from being merged into the branch on
   * whose cell it stands.
   */
  readonly defenseWarId?: string;
}

export interface DispatchOptions {
  /** A team formation plate, which the dispatch uses up. */
  readonly teamFormationTemplateId?: string | null;
  readonly branch?: BranchDispatchOptions;
  readonly preset?: PresetDispatchOptions;
  /** Set when the player didn't ask for this dispatch. */
  readonly automatic?: boolean;
}

export type DispatchResult = ActionResult<ActiveTaskEntry>;

/** The months of work at the site. A sacrifice for exploration shortens searches and surveys. */
export function getTaskWorkMonths(
  offer: BoardTaskEntry,
  { contentType, durationMonths }: SectTaskPrototype,
): number {
  const months = offer.workMonthsOverride ?? durationMonths;
  if (contentType !== 'search' && contentType !== 'formation_survey') return months;
  const percent = TalismanSacrificePlatformRepository.getActiveEffectPercent('explore');
  // Rounds up and never goes below one month: 12 months at 30 percent are 8.4 and take 9.
  return Math.max(1, Math.ceil(months * (1 - Math.min(MAX_EXPLORE_SACRIFICE_PERCENT, percent) / 100)));
}

export function isBranchMovingAt(cellId: string): boolean {
  // A move touches two cells, the one that the branch leaves and the one it is going to, and both
  // count.
  const isLeaving = Boolean(WorldTerritoryBuildingService.getBranchByCell(cellId)?.relocation);
  return isLeaving || WorldTerritoryBuildingService.isBranchRelocationTarget(cellId);
}

function chooseTeam(
  offer: BoardTaskEntry,
  { memberCountMax, skillRequirement }: SectTaskPrototype,
  memberIds: readonly string[],
  { teamFormationTemplateId, branch, preset, automatic }: DispatchOptions,
): ActionResult<DiscipleRecord[]> {
  // Repeated ids count once, so naming a member twice can't exceed the limit or fill a formation.
  const count = new Set(memberIds).size;
  if (count === 0) return refuse('请至少选择一名成员');
  const plateReason = getTeamFormationUnavailableReason(teamFormationTemplateId, count);
  if (plateReason) return refuse(plateReason);
  const limit = offer.memberCountMaxOverride ?? memberCountMax;
  if (count > limit) return refuse(`此委托最多派遣 ${limit} 人`);
  const members = findMembers(memberIds);
  if (!members) return refuse(MISSING_MEMBER);
  for (const member of members) {
    const reason = getDispatchUnavailableReason(
      member,
      automatic || Boolean(preset),
      branch?.branchSectBuildingId,
    );
    if (reason) return refuse(`${member.name}${reason}，无法出征`);
  }
  if (!skillRequirement) return succeed(members);
  const { skill, value } = skillRequirement;
  // One member has to reach the value alone; the skills of the team aren't added up.
  return members.some(member => getEffectiveDiscipleSkill(member, skill) >= value)
    ? succeed(members)
    : refuse(`至少需要一名有效${DISCIPLE_SKILL_NAMES[skill]}达到 ${value} 的成员`);
}

/** An unopposed conquest always starts on the road, because it is its arrival that takes the cell. */
function getFirstStatus(offer: BoardTaskEntry, { outboundMonths }: RoundTrip): TaskStatus {
  // With no way to travel a team starts at its site, fighting if the offer has a combat mode and
  // working otherwise. The unopposed conquest is the exception, even at 0 months.
  if (outboundMonths > 0 || isUnopposedConquest(offer)) return 'travelling';
  return offer.combatMode ? 'fighting' : 'working';
}

/** The active entry of a team that sets out now. */
export function createActiveTask(
  offer: BoardTaskEntry,
  prototype: SectTaskPrototype,
  members: readonly DiscipleRecord[],
  trip: RoundTrip,
  home: MapPoint | null,
  { teamFormationTemplateId, branch, preset }: DispatchOptions,
): ActiveTaskEntry {
  // The named fields are split off only to keep them out of the active entry. What the entry needs
  // of them, such as the power and the months of work, is read from the offer or worked out below.
  const {
    publisherName,
    publisherMemberId,
    appearsAtMonth,
    expiresAtMonth,
    recommendedPower,
    workMonthsOverride,
    requiredProductId,
    requiredProductName,
    requiredQuantity,
    ...terms
  } = offer;
  const kind = getTaskKind(offer);
  const startMonth = GameTimeService.totalMonths;
  // Fixed at departure: a sacrifice that starts or ends later doesn't change the work of a team
  // that has already left.
  const workMonths = getTaskWorkMonths(offer, prototype);
  const enemyPower = toWholeNumber(recommendedPower, 1);
  const encounterMonth = planRoutineEncounter(offer, workMonths, startMonth);
  // Fields without a value are dropped, so a team from the headquarters carries no branch fields
  // at all. The values listed after `terms` replace those of the same name in the offer.
  return omitUndefined({
    ...terms,
    title: kind.getTitle?.(offer) ?? prototype.title,
    discipleIds: members.map(({ id }) => id),
    discipleRosterIndices: members.map(rosterIndexOf),
    teamFormationTemplateId: teamFormationTemplateId ?? undefined,
    status: getFirstStatus(offer, trip),
    startMonth,
    startMonthProgress: GameTimeService.getMonthProgress(),
    ...trip,
    workMonths,
    durationMonths: trip.outboundMonths + workMonths + trip.returnMonths,
    headquartersOriginMapX: home?.x,
    headquartersOriginMapY: home?.y,
    branchSectBuildingId: branch?.branchSectBuildingId,
    branchReturnCellId: branch?.returnCellId,
    branchReturnName: branch?.returnName,
    headquartersPresetId: preset?.presetId,
    branchDefenseWarId: preset?.defenseWarId,
    combatEnemyPower: kind.report === 'fight' && !isUnopposedConquest(offer) ? enemyPower : undefined,
    routineEncounterAtWorkMonth: encounterMonth,
    routineEncounterEnemyPower: encounterMonth === undefined ? undefined : enemyPower,
  });
}

/**
 * Sends a team on an offer, whether that is on the board or made up for an expedition. A refusal changes nothing.
 * `extraFields` are added to the active entry.
 */
export function sendTeam(
  offer: BoardTaskEntry,
  memberIds: readonly string[],
  options: DispatchOptions = {},
  extraFields: Partial<ActiveTaskEntry> = {},
): DispatchResult {
  const { teamFormationTemplateId: plateId, branch, preset, automatic } = options;
  // A locked plate is kept for the player's own use, so this refuses automatic and preset
  // dispatches but lets a manual one spend it.
  if (plateId && (automatic || preset) && InventoryRepository.isLocked(plateId)) {
    return refuse('编队阵盘已锁定，仅可手动使用');
  }
  const prototype = getSectTaskPrototype(offer.prototypeId);
  if (!prototype) return refuse('委托配置缺失，无法派遣');
  if (isKind(offer, 'garrison') && isBranchMovingAt(offer.locationId)) {
    return refuse('分舵正在迁移，暂时不能派遣驻守队伍');
  }
  if (prototype.completionMode !== 'dispatch') return refuse('该委托需要直接提交成品，不可派遣成员');
  const team = chooseTeam(offer, prototype, memberIds, options);
  if (!team.ok) return team;
  const members = team.value;
  // Needs the chosen members, since the estimate takes the team and its plate into account. A team
  // of a branch is reckoned from its return cell.
  const trip = estimateTaskRoundTripMonths(offer, members, findTeamPlate(plateId), branch?.returnCellId);
  if (!trip) return refuse(NO_ROUTE);
  if (automatic && trip.outboundMonths + trip.returnMonths > MAX_AUTO_DISPATCH_ROUND_TRIP_MONTHS) {
    return refuse(`往返超过${MAX_AUTO_DISPATCH_ROUND_TRIP_MONTHS}个月，不自动派遣`);
  }
  // The last check before anything changes. A second entry with the same id would make lookups by
  // id ambiguous.
  if (TaskRepository.getActiveById(offer.id)) return refuse('该委托状态已变化，请刷新任务榜');

  const home = branch ? getCellPoint(branch.returnCellId) : getHeadquartersPoint();
  // The extra fields come last and so override the worked-out ones. They are merged before the
  // members are sent out, because the location text is made from the finished task.
  const task = { ...createActiveTask(offer, prototype, members, trip, home, options), ...extraFields };
  // The first change to the game. A check that can refuse has to stand above this line, or a
  // refusal would cost the player the plate.
  if (plateId) ArrayPlateInstanceRepository.takeStoredByTemplateId(plateId, 1);
  for (const member of members) {
    if (!automatic) releaseIdleContinuousProduction(rosterIndexOf(member));
    TrainingGroundRepository.interruptForOtherActivity(member.id);
    // Members are marked as out before the task is added, so a listener called by the repository
    // finds the team already attached.
    sendOut(member, task, describeTeamLocation(task));
  }
  TaskRepository.addActiveTask(task);
  // Comes after the task has been added, so whoever hears about the members can look their task
  // up.
  notifyMembers(members);
  return succeed(task);
}

/** Sends a team on a commission of the board. */
export function dispatch(
  offerId: string,
  memberIds: readonly string[],
  options?: DispatchOptions,
): DispatchResult {
  const offer = TaskRepository.getBoardById(offerId);
  // An id that is no longer on the board is refused here, which covers an offer taken or expired
  // since the player saw it.
  return offer ? sendTeam(offer, memberIds, options) : refuse('该委托已被接取或已失效');
}
