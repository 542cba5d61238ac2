import { GameTimeService } from '../../core/time/GameTimeService';
import { listForceMembers, restrictTo } from '../../diplomacy/wars/sides';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isFallen } from '../../members/membership';
import { bringHome, notifyMembers } from '../../members/whereabouts';
import {
  type ActiveTaskEntry,
  getDepartureMonth,
  getSiteArrivalMonth,
  isTaskRecalled,
} from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { createWorldTravelTimeline } from '../../world/terrain/WorldTravelRules';
import type { SecretRealmParty, SecretRealmRound } from './SecretRealm';
import { getPartyId, hasLeft, isPlayerParty, listAppliedRewards } from './WorldSecretRealmRules';

/** Everybody who set out and still has a record. Another sect's members come in roster order. */
export function listPartyMembers(party: SecretRealmParty): DiscipleRecord[] {
  return isPlayerParty(party)
    ? party.memberIds.flatMap(id => DiscipleRepository.getById(id) ?? [])
    : restrictTo(listForceMembers(party.forceId), party.memberIds);
}

export function isWithParty(party: SecretRealmParty, member: DiscipleRecord): boolean {
  return !isFallen(member) && member.currentTask === (party.taskId ?? party.id);
}

/** The living members who haven't left the party. */
export function listPresentMembers(party: SecretRealmParty): DiscipleRecord[] {
  return listPartyMembers(party).filter(member => isWithParty(party, member));
}

/** The members who can fight and train. */
export function listAvailableMembers(party: SecretRealmParty): DiscipleRecord[] {
  return listPresentMembers(party).filter(({ status }) => status !== 'injured');
}

export function setLocation(
  party: SecretRealmParty,
  members: readonly DiscipleRecord[],
  location: string,
): void {
  for (const member of members) member.location = location;
  if (isPlayerParty(party)) notifyMembers(members);
}

export function createPlayerParty(round: SecretRealmRound, task: ActiveTaskEntry): SecretRealmParty {
  const { realm } = round;
  const cells = WorldMapCellData.shared;
  const origin = { x: task.headquartersOriginMapX ?? realm.x, y: task.headquartersOriginMapY ?? realm.y };
  const departedAt = getDepartureMonth(task);
  return {
    id: getPartyId(round, 'player'),
    forceId: 'player',
    name: '本宗',
    taskId: task.id,
    memberIds: [...task.discipleIds],
    memberRosterIndices: [...(task.discipleRosterIndices ?? [])],
    originX: origin.x,
    originY: origin.y,
    departedAt,
    arrivesAt: departedAt + task.outboundMonths,
    travelMonths: task.returnMonths,
    state: task.outboundMonths > 0 ? 'travelling' : 'waiting',
    timeline: cells ? createWorldTravelTimeline(cells, origin, realm) : [],
  };
}

/** Whether the realm still decides what the commission's team does. */
export function isTaskUnderWay(task: ActiveTaskEntry | null): boolean {
  return task !== null && !isTaskRecalled(task) && task.status !== 'claimable';
}

function sendTaskHome(task: ActiveTaskEntry, startAt: number): void {
  const arrivedAt = getSiteArrivalMonth(task);
  task.status = 'returning';
  task.returnStartedAtMonth = startAt;
  // Stored months of work are whole; the way home is timed from `returnStartedAtMonth`.
  task.workMonths = Math.max(0, Math.floor(startAt - arrivedAt));
  task.durationMonths = task.outboundMonths + task.workMonths + task.returnMonths;
  TaskRepository.notifyChanged();
}

/** Starts the way home. `startAt` may lie ahead, for a party that waits for the others. */
export function beginReturn(party: SecretRealmParty, startAt: number, summary: string): void {
  party.state = 'returning';
  party.returnStartedAt = startAt;
  party.summary = summary;
  setLocation(party, listAvailableMembers(party), '秘境归途');
  const task = TaskRepository.getActiveById(party.taskId);
  if (task && isTaskUnderWay(task)) sendTaskHome(task, startAt);
}

function markReturned(party: SecretRealmParty): void {
  party.state = 'returned';
  delete party.timeline;
}

/** The sect's own members are released by their commission instead. */
export function bringNpcPartyHome(party: SecretRealmParty): void {
  const location = getForceDefinition(party.forceId)?.name;
  bringHome(listPresentMembers(party), { location, isUnattended: true, isSilent: true });
  markReturned(party);
}

/** A member whose id names nobody, as in records without roster indices, may well be alive. */
function hasDiedOut(party: SecretRealmParty): boolean {
  const members = listPartyMembers(party);
  return members.length > 0 && members.length === party.memberIds.length && members.every(isFallen);
}

/** Makes the sect's party follow a commission that was recalled or has ended. */
export function followTask(party: SecretRealmParty, task: ActiveTaskEntry | null, isHome = false): void {
  const wasRecalled = task !== null && isTaskRecalled(task);
  if (hasDiedOut(party)) party.isLost = true;
  // A party that the realm has sent home keeps the reason for that.
  if ((party.isLost || wasRecalled || !hasLeft(party)) && listAppliedRewards(party).length === 0) {
    party.summary = party.isLost ? '全员陨落，未能返宗' : '已撤回，退出本轮秘境';
  }
  if (wasRecalled) party.returnStartedAt = task.recalledAtMonth! + (task.recallStartedAtMonthProgress ?? 0);
  party.returnStartedAt ??= GameTimeService.getExactMonth();
  party.travelMonths = task?.recallReturnMonths ?? party.travelMonths;
  if (!task || task.status === 'claimable' || isHome) markReturned(party);
  else party.state = 'returning';
}
