/*
 * Sends teams to secret realms, caves and marching beast herds, and meets herds that assault the
 * sect's own cells. The dispatches check the event first, then the team and its travel time, build
 * an offer and pass it to sendTeam. The event and the task point at each other: realms and caves
 * are linked after a successful departure, while a herd is taken before it and released if the
 * departure fails. The defence sends nobody out; it turns a garrison's existing task into a fight
 * or lets the formations settle the matter at once.
 */
import { refuse } from '../../base/ActionResult';
import { toWholeNumber } from '../../base/rounding';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { TaskCombatResolutionService } from '../../combat/task/TaskCombatResolutionService';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { TIME_TOLERANCE } from '../../core/time/timePoints';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import { WORLD_CAVE_EXPEDITION_MEMBER_LIMIT } from '../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { canEnterSecretRealm, getSecretRealmCeiling } from '../../events/secret_realms/WorldSecretRealmRules';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { WORLD_SECRET_REALM_TASK_PROTOTYPE } from '../catalog/SectTaskCatalog';
import { NO_MEMBER_LIMIT } from '../catalog/SectTaskPrototype';
import { getTeamFormationUnavailableReason } from '../dispatch/availability';
import { wearFormations } from '../dispatch/consequences';
import { type DispatchOptions, type DispatchResult, sendTeam } from '../dispatch/departure';
import { updateTeamLocation } from '../dispatch/locations';
import { findMembers, listAttachedMembers } from '../dispatch/team';
import { estimateRoundTripMonths } from '../dispatch/travel';
import { isStandingGarrison, restartInPlace } from '../kinds/garrisons';
import { TaskRepository } from '../TaskRepository';
import { createExpeditionId, createOffer, findSite, type Site } from './sites';
import { type ExpeditionOptions, findReadyTeam } from './territory';

/**
 * A started fight carries just the garrison's task id, because its outcome comes later from that
 * task. A resolved one already holds the final result.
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

/** A preset's adventure is an automatic dispatch, with its limit on the length of the journey. */
const asAdventure = (options: ExpeditionOptions): DispatchOptions => ({
  ...options,
  automatic: Boolean(options.preset),
});

export function dispatchWorldSecretRealmExpedition(
  realmId: string,
  memberIds: readonly string[],
  options: ExpeditionOptions = {},
): DispatchResult {
  const realm = WorldSecretRealmService.get(realmId);
  const opening = realm && WorldSecretRealmService.currentOpening(realm);
  if (!realm || !opening) return refuse('秘境尚未现世');
  const closedReason = WorldSecretRealmService.dispatchReason(realm, opening);
  if (closedReason) return refuse(closedReason);
  // Repeated ids count once, so six entries with one repeat pass as a team of five.
  const count = new Set(memberIds).size;
  const limit = WORLD_SECRET_REALM_TASK_PROTOTYPE.memberCountMax;
  if (count < 1 || count > limit) return refuse('每宗派遣队伍为1～5人');
  const members = findMembers(memberIds);
  if (!members) return refuse('所选成员已不在宗门');
  const ceiling = getSecretRealmCeiling(realm, opening);
  // One member within the ceiling is enough; the others may exceed it and still travel along.
  if (!members.some(member => canEnterSecretRealm(member, ceiling)))
    return refuse('至少需要一名符合秘境境界限制的成员');
  const team = findReadyTeam(memberIds, options);
  if (!team.ok) return team;
  const plateReason = getTeamFormationUnavailableReason(options.teamFormationTemplateId, count);
  if (plateReason) return refuse(plateReason);
  const site = findSite(realm.cellId);
  // The plate goes into the estimate, so whether a team is in time can depend on the formation it
  // uses.
  const trip = estimateRoundTripMonths(realm.cellId, members, findTeamPlate(options.teamFormationTemplateId));
  // The team has to be there by the opening. With the month at 10, an outbound trip of 2.5 and an
  // opening at 12, it would arrive at 12.5 and is refused. The tolerance keeps tiny rounding
  // errors from turning away a team that is exactly on time.
  if (
    !site ||
    !trip ||
    GameTimeService.getExactMonth() + trip.outboundMonths > opening.opensAt + TIME_TOLERANCE
  ) {
    return refuse('当前队伍无法在开启前抵达，请调整队伍');
  }

  const offer = createOffer(createExpeditionId(`secret-realm:${realmId}:${opening.index}`), site, {
    prototypeId: WORLD_SECRET_REALM_TASK_PROTOTYPE.id,
    sourceType: 'world_secret_realm',
    publisherSourceId: 'world',
    locationName: realm.name,
    targetId: realmId,
    targetName: realm.name,
    memberCountMaxOverride: limit,
  });
  // A realm can be told apart by its id, but the task also has to name which of its openings it
  // was sent for.
  const link = { secretRealmId: realmId, secretRealmOpeningIndex: opening.index };
  const result = sendTeam(offer, memberIds, asAdventure(options), link);
  // Linked after the departure, so a refused team leaves no trace on the opening.
  if (result.ok) WorldSecretRealmService.attachPlayerTask(realm, opening, offer.id);
  return result;
}

export function dispatchWorldCaveExpedition(
  caveId: string,
  memberIds: readonly string[],
  options: ExpeditionOptions = {},
): DispatchResult {
  const cave = WorldCaveIncidentService.getById(caveId);
  const site = findSite(cave?.cellId);
  if (!cave || !site) return refuse('洞府位置尚未就绪');
  if (cave.status !== 'protected') return refuse('护府阵法已经消散，无法再加入本次探索');
  // A stored task id is not enough to refuse. The task must still be active, so the id of one that
  // has ended does not block a new team while the protection lasts.
  if (TaskRepository.getActiveById(cave.playerTaskId)) return refuse('本宗已经派出一支洞府探索队');
  const count = new Set(memberIds).size;
  const limit = WORLD_CAVE_EXPEDITION_MEMBER_LIMIT;
  if (count === 0) return refuse('请至少选择一名洞府探索成员');
  if (count > limit) return refuse(`洞府探险每宗最多派遣 ${limit} 名成员`);
  const plateReason = getTeamFormationUnavailableReason(options.teamFormationTemplateId, count);
  if (plateReason) return refuse(plateReason);
  const team = findReadyTeam(memberIds, options);
  if (!team.ok) return team;
  // Uses the members from findReadyTeam, so the trip is worked out after everyone is known to be
  // able to leave.
  const trip = estimateRoundTripMonths(
    cave.cellId,
    team.value,
    findTeamPlate(options.teamFormationTemplateId),
  );
  if (!trip) return refuse('暂时无法计算前往洞府的行程');
  const remaining = WorldCaveIncidentService.getRemainingProtectionMonths(cave);
  // Arriving at the very moment the protection ends is still allowed. With 2.3 months left and a
  // trip of 3, the refusal speaks of about 3 months, as the remainder is rounded up.
  if (trip.outboundMonths > remaining + TIME_TOLERANCE) {
    return refuse(`护阵约${Math.ceil(remaining)}月后消散，所选队伍无法及时赶到`);
  }

  const offer = createOffer(createExpeditionId(`world-cave:${caveId}`), site, {
    prototypeId: 'world_cave_expedition_v1',
    sourceType: 'world_cave',
    publisherSourceId: 'world',
    locationName: cave.name,
    targetId: caveId,
    targetName: cave.name,
    memberCountMaxOverride: limit,
  });
  // The cave id goes onto the task and the task id onto the cave, so each side can find the other.
  const result = sendTeam(offer, memberIds, asAdventure(options), { caveIncidentId: caveId });
  if (result.ok) WorldCaveIncidentService.attachPlayerTask(caveId, offer.id);
  return result;
}

export function dispatchWorldBeastTideIntercept(
  groupId: string,
  memberIds: readonly string[],
  options: Omit<DispatchOptions, 'automatic'> = {},
): DispatchResult {
  // Without an active tide the herd is not even looked up, so one left over from an earlier tide
  // is refused as gone.
  const isTideActive = getCurrentSave()?.world.beastTide.activeEvent?.status === 'active';
  const group = isTideActive ? WorldBeastTideService.getGroup(groupId) : null;
  if (!group) return refuse('这支兽群已经离开，无法继续阻击');
  // Either mark is enough to treat the herd as taken. Past the next check its status is certain to
  // be marching, which the rollback below relies on.
  if (group.status === 'engaged' || group.engagedTaskId) return refuse('已有队伍正在阻击这支兽群');
  if (group.status !== 'marching') return refuse('这支兽群当前无法阻击');
  const site = findSite(group.currentCellId);
  if (!site) return refuse('兽群所在位置尚未载入');
  if (memberIds.length === 0) return refuse('请至少选择一名阻击成员');

  const offer = createOffer(createExpeditionId(`beast-tide-intercept:${groupId}`), site, {
    ...BEAST_FIGHT,
    targetId: groupId,
    targetName: `${group.speciesName}群`,
    memberCountMaxOverride: NO_MEMBER_LIMIT,
    recommendedPower: group.combatPower,
  });
  // The board's listeners run inside the dispatch and must find the group taken.
  group.status = 'engaged';
  // The offer's id becomes the task's id, so it can be recorded before the task exists.
  group.engagedTaskId = offer.id;
  group.engagementKind = 'intercept';
  const result = sendTeam(offer, memberIds, options);
  // Puts the herd back as it was, and deletes the two fields instead of setting them to undefined
  // so that the record has no extra keys. Without this a refused team would keep the herd closed
  // to others.
  if (!result.ok) {
    group.status = 'marching';
    delete group.engagedTaskId;
    delete group.engagementKind;
  }
  return result;
}

/**
 * Resolves the assault on the spot with an empty member list, so the formations fight alone. The
 * start and the resolution share the same month and there is no outbound trip. The seed key goes
 * into both the fight's id and the salt, which ties the roll to this particular assault.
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
  const result = TaskCombatResolutionService.resolve(fight, [], {
    enemyPower,
    resolvedAtMonth: now,
    seedSalt: seedKey,
  });
  // Runs before the toast and regardless of the outcome, so a victory wears the formations too.
  wearFormations(fight, result);
  if (result.outcome === 'victory') ToastCenter.show(`${name}的固定阵法独力击溃了兽群`);
  else ToastCenter.show(`${name}的固定阵法未能挡住兽潮`, true);
  return result;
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
  // A garrison task with nobody attached cannot fight, so it is passed over and the formations get
  // their turn.
  const garrison = TaskRepository.listActive().find(
    task => task.locationId === cellId && isStandingGarrison(task) && listAttachedMembers(task).length > 0,
  );
  if (!garrison) {
    // Null tells the caller that nothing here can meet the herd, which is different from a defeat.
    if (WorldFixedFormationService.getEffectiveFormations(cellId).length === 0) return null;
    return { kind: 'resolved', result: defendWithFormations(site, enemyPower, seedKey) };
  }
  // The garrison's own task is reused, so its members are not dispatched again. Its new duration
  // is one month of fighting plus the way home: with 2 return months it becomes 3.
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
  // Called after the task has been changed, so listeners find it already fighting.
  TaskRepository.notifyChanged();
  updateTeamLocation(garrison);
  return { kind: 'realtime_started', taskId: garrison.id };
}
