/*
 * Sends a team of the sect's members to a secret realm or to a protected cave. Both dispatches
 * test the target first, then the team and its formation plate, and last whether the journey fits
 * the time left; the first failed test returns a refusal and sends nobody. Only then is an offer
 * made and handed to `sendTeam`. The event service learns the offer's id after a successful
 * departure, so a refused dispatch leaves the realm or cave without a player task.
 */
import { refuse } from '../../base/ActionResult';
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater } from '../../core/time/timePoints';
import { WORLD_CAVE_EXPEDITION_MEMBER_LIMIT } from '../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import { canEnterSecretRealm, getSecretRealmCeiling } from '../../events/secret_realms/WorldSecretRealmRules';
import { WorldSecretRealmService } from '../../events/secret_realms/WorldSecretRealmService';
import { findSite } from '../../expansion/territory/sites';
import {
  WORLD_CAVE_EXPEDITION_TASK_PROTOTYPE,
  WORLD_SECRET_REALM_TASK_PROTOTYPE,
} from '../catalog/SectTaskCatalog';
import { getTeamFormationUnavailableReason } from '../dispatch/availability';
import { type DispatchOptions, type DispatchResult, sendTeam } from '../dispatch/departure';
import { findMembers } from '../dispatch/team';
import { estimateRoundTripMonths } from '../dispatch/travel';
import { TaskRepository } from '../TaskRepository';
import { createExpeditionId, createExpeditionOffer } from './offers';
import { type ExpeditionOptions, findReadyTeam } from './territory';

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
  // An unknown realm and a realm without a current opening end in the same refusal, because
  // `opening` is falsy in both cases.
  const realm = WorldSecretRealmService.get(realmId);
  const opening = realm && WorldSecretRealmService.currentOpening(realm);
  if (!realm || !opening) return refuse('秘境尚未现世');
  const closedReason = WorldSecretRealmService.dispatchReason(realm, opening);
  if (closedReason) return refuse(closedReason);
  // Repeated ids count once: `['a', 'a', 'b']` is a team of 2.
  const count = new Set(memberIds).size;
  const limit = WORLD_SECRET_REALM_TASK_PROTOTYPE.memberCountMax;
  if (count < 1 || count > limit) return refuse('每宗派遣队伍为1～5人');
  const members = findMembers(memberIds);
  if (!members) return refuse('所选成员已不在宗门');
  const ceiling = getSecretRealmCeiling(realm, opening);
  // One member within the ceiling is enough for the whole team; the others may fail the test and
  // still go.
  if (!members.some(member => canEnterSecretRealm(member, ceiling)))
    return refuse('至少需要一名符合秘境境界限制的成员');
  const team = findReadyTeam(memberIds, options);
  if (!team.ok) return team;
  const plateReason = getTeamFormationUnavailableReason(options.teamFormationTemplateId, count);
  if (plateReason) return refuse(plateReason);
  const site = findSite(realm.cellId);
  const trip = estimateRoundTripMonths(realm.cellId, members, findTeamPlate(options.teamFormationTemplateId));
  // Both sides are points in time, not durations. At month 10.5 with 2 months of outward travel
  // the team arrives at 12.5, which is in time for an opening at 13 but not for one at 12.
  if (!site || !trip || !isNotLater(GameTimeService.getExactMonth() + trip.outboundMonths, opening.opensAt)) {
    return refuse('当前队伍无法在开启前抵达，请调整队伍');
  }

  // The opening's index is part of the id's text, so commissions for two openings of one realm are
  // told apart.
  const offer = createExpeditionOffer(createExpeditionId(`secret-realm:${realmId}:${opening.index}`), site, {
    prototypeId: WORLD_SECRET_REALM_TASK_PROTOTYPE.id,
    sourceType: 'world_secret_realm',
    publisherSourceId: 'world',
    locationName: realm.name,
    targetId: realmId,
    targetName: realm.name,
    memberCountMaxOverride: limit,
  });
  const link = { secretRealmId: realmId, secretRealmOpeningIndex: opening.index };
  const result = sendTeam(offer, memberIds, asAdventure(options), link);
  if (result.ok) WorldSecretRealmService.attachPlayerTask(realm, opening, offer.id);
  return result;
}

/**
 * The cave takes one team of the sect at a time, and that team has to arrive while the protection
 * lasts.
 */
export function dispatchWorldCaveExpedition(
  caveId: string,
  memberIds: readonly string[],
  options: ExpeditionOptions = {},
): DispatchResult {
  const cave = WorldCaveIncidentService.getById(caveId);
  const site = findSite(cave?.cellId);
  if (!cave || !site) return refuse('洞府位置尚未就绪');
  if (cave.status !== 'protected') return refuse('护府阵法已经消散，无法再加入本次探索');
  // A stored `playerTaskId` blocks a new team only while its commission is still active. The id of
  // a finished one may stay on the cave without harm.
  if (TaskRepository.getActiveById(cave.playerTaskId)) return refuse('本宗已经派出一支洞府探索队');
  const count = new Set(memberIds).size;
  const limit = WORLD_CAVE_EXPEDITION_MEMBER_LIMIT;
  if (count === 0) return refuse('请至少选择一名洞府探索成员');
  if (count > limit) return refuse(`洞府探险每宗最多派遣 ${limit} 名成员`);
  const plateReason = getTeamFormationUnavailableReason(options.teamFormationTemplateId, count);
  if (plateReason) return refuse(plateReason);
  const team = findReadyTeam(memberIds, options);
  if (!team.ok) return team;
  const trip = estimateRoundTripMonths(
    cave.cellId,
    team.value,
    findTeamPlate(options.teamFormationTemplateId),
  );
  if (!trip) return refuse('暂时无法计算前往洞府的行程');
  const remaining = WorldCaveIncidentService.getRemainingProtectionMonths(cave);
  // Here two durations are compared, so the current month plays no part: 2.5 months of travel fit
  // into 3 months of protection. The message rounds up, so 2.2 months left are shown as 3.
  if (!isNotLater(trip.outboundMonths, remaining)) {
    return refuse(`护阵约${Math.ceil(remaining)}月后消散，所选队伍无法及时赶到`);
  }

  const offer = createExpeditionOffer(createExpeditionId(`world-cave:${caveId}`), site, {
    prototypeId: WORLD_CAVE_EXPEDITION_TASK_PROTOTYPE.id,
    sourceType: 'world_cave',
    publisherSourceId: 'world',
    locationName: cave.name,
    targetId: caveId,
    targetName: cave.name,
    memberCountMaxOverride: limit,
  });
  const result = sendTeam(offer, memberIds, asAdventure(options), { caveIncidentId: caveId });
  // This has to follow the departure, since the check for an earlier team relies on the id stored
  // here.
  if (result.ok) WorldCaveIncidentService.attachPlayerTask(caveId, offer.id);
  return result;
}
