/*
 * Starts the sect's fights against beast herds, on the march or at its own cells. An interception
 * sends a new team and marks the herd as engaged for as long as the dispatch stands. A defence
 * turns the standing garrison's commission into a fight on the spot; without a garrison the cell's
 * formations fight alone and the result is known at once. Both kinds of team fight share the same
 * basic task fields.
 */
import { refuse } from '../../base/ActionResult';
import { toWholeNumber } from '../../base/rounding';
import { TaskCombatResolutionService } from '../../combat/task/TaskCombatResolutionService';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { findTideGroup, getActiveTide } from '../../events/beast_tides/tideGroups';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { findSite, type Site } from '../../expansion/territory/sites';
import { getCellPoint } from '../../world/cells/cellLookup';
import { NO_MEMBER_LIMIT } from '../catalog/SectTaskPrototype';
import { type DispatchOptions, type DispatchResult, sendTeam } from '../dispatch/departure';
import { updateTeamLocation } from '../dispatch/locations';
import { resolveTaskHeadquartersCenter } from '../dispatch/mapPosition';
import { wearFormations } from '../dispatch/results/consequences';
import { listAttachedMembers } from '../dispatch/team';
import { getTravelMonths } from '../dispatch/travel';
import { isStandingGarrison, restartInPlace } from '../kinds/garrisons';
import type { ActiveTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { createExpeditionId, createExpeditionOffer } from './offers';

/**
 * With `realtime_started` the outcome is still open and has to be followed through the task;
 * `resolved` already carries it.
 */
export type BeastTideDefense =
  | { readonly kind: 'realtime_started'; readonly taskId: string }
  | { readonly kind: 'resolved'; readonly result: TaskCombatResult };

/** Fights against beast tides have no definition of their own. */
const BEAST_FIGHT = {
  prototypeId: 'general_combat_common',
  sourceType: 'beast_tide',
  combatMode: 'realtime_individual',
} as const;

export function dispatchWorldBeastTideIntercept(
  groupId: string,
  memberIds: readonly string[],
  options: Omit<DispatchOptions, 'automatic'> = {},
): DispatchResult {
  // Without an active tide the herd isn't even looked up, so a leftover group is refused as gone.
  const group = getActiveTide()?.status === 'active' ? findTideGroup(groupId) : null;
  if (!group) return refuse('这支兽群已经离开，无法继续阻击');
  // Either mark is enough to refuse, so two teams can't take the same herd.
  if (group.status === 'engaged' || group.engagedTaskId) return refuse('已有队伍正在阻击这支兽群');
  if (group.status !== 'marching') return refuse('这支兽群当前无法阻击');
  const site = findSite(group.currentCellId);
  if (!site) return refuse('兽群所在位置尚未载入');
  if (memberIds.length === 0) return refuse('请至少选择一名阻击成员');

  const offer = createExpeditionOffer(createExpeditionId(`beast-tide-intercept:${groupId}`), site, {
    ...BEAST_FIGHT,
    targetId: groupId,
    targetName: `${group.speciesName}群`,
    memberCountMaxOverride: NO_MEMBER_LIMIT,
    recommendedPower: group.combatPower,
  });
  // The board's listeners run inside the dispatch and must find the group taken.
  group.status = 'engaged';
  // This id is known before departure because the offer already exists. All three fields are set
  // together and have to be undone together if the team can't leave.
  group.engagedTaskId = offer.id;
  group.engagementKind = 'intercept';
  const result = sendTeam(offer, memberIds, options);
  if (!result.ok) {
    // Restoring `marching` is correct only because the check above lets no other status through.
    // If that check is widened, the former status has to be remembered.
    group.status = 'marching';
    delete group.engagedTaskId;
    delete group.engagementKind;
  }
  return result;
}

/**
 * Builds a minimal fight that starts now and has no journey, since no commission stands behind it.
 * The seed key goes into the id, the target and the salt, which keeps assaults with different keys
 * apart.
 */
function defendWithFormations({ cell, name }: Site, enemyPower: number, seedKey: string): TaskCombatResult {
  const now = GameTimeService.totalMonths;
  const fight = {
    id: `beast-tide-defense:${cell.id}:${seedKey}`,
    locationId: cell.id,
    targetId: `beast-tide:${seedKey}`,
    startMonth: now,
    outboundMonths: 0,
  };
  // The empty list means that no members take part.
  const result = TaskCombatResolutionService.resolve(fight, [], {
    enemyPower,
    resolvedAtMonth: now,
    seedSalt: seedKey,
  });
  // The formations wear whatever the outcome, since this comes before the result is told apart.
  wearFormations(fight, result);
  if (result.outcome === 'victory') ToastCenter.show(`${name}的固定阵法独力击溃了兽群`);
  else ToastCenter.show(`${name}的固定阵法未能挡住兽潮`, true);
  return result;
}

/** The headquarters may have moved while the garrison stood here. If it is beaten, it goes home to the present one. */
function updateWayHome(garrison: ActiveTaskEntry): void {
  const [from, home] = [getCellPoint(garrison.locationId), resolveTaskHeadquartersCenter(garrison)];
  if (!from || !home) return;
  // While neither coordinate has changed, the stored `returnMonths` stays as it is. Otherwise the
  // origin is replaced and the way home is measured again with the members now attached.
  if (home.x === garrison.headquartersOriginMapX && home.y === garrison.headquartersOriginMapY) return;
  garrison.headquartersOriginMapX = home.x;
  garrison.headquartersOriginMapY = home.y;
  garrison.returnMonths = getTravelMonths(from, home, listAttachedMembers(garrison));
}

/** The garrison that meets a herd on the cell. */
export function findDefendingGarrison(cellId: string): ActiveTaskEntry | undefined {
  // A garrison without attached members is passed over, so the cell falls back on its formations.
  // If several match, the first in the list meets the herd.
  return TaskRepository.listActive().find(
    task => task.locationId === cellId && isStandingGarrison(task) && listAttachedMembers(task).length > 0,
  );
}

/** Meets an assault on one of the sect's cells with its garrison, or else its formations. Null when it has neither. */
export function resolveWorldBeastTideDefense(
  cellId: string,
  groupId: string,
  groupName: string,
  power: number,
  seedKey: string,
): BeastTideDefense | null {
  const site = findSite(cellId);
  if (!site) return null;
  const enemyPower = toWholeNumber(power, 1);
  const garrison = findDefendingGarrison(cellId);
  if (!garrison) {
    // Null is returned before any fight is resolved, so the caller can tell an undefended cell
    // from a lost defence.
    if (WorldFixedFormationService.getEffectiveFormations(cellId).length === 0) return null;
    return { kind: 'resolved', result: defendWithFormations(site, enemyPower, seedKey) };
  }
  // This has to come before the restart, because the duration below is worked out from
  // `returnMonths`. With a way home of 3 months the fight's commission lasts 1 + 3 = 4.
  updateWayHome(garrison);
  // The garrison's own commission is reused, so its id stays valid and is what the caller gets
  // back.
  restartInPlace(garrison, {
    ...BEAST_FIGHT,
    title: `守御兽潮·${site.name}`,
    targetId: groupId,
    targetName: groupName,
    status: 'fighting',
    durationMonths: 1 + garrison.returnMonths,
    combatEnemyPower: enemyPower,
    beastTideDefense: true,
  });
  // Listeners are told only after the restart, so they find the garrison already fighting.
  TaskRepository.notifyChanged();
  updateTeamLocation(garrison);
  return { kind: 'realtime_started', taskId: garrison.id };
}
