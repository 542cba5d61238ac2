/*
 * Sends one member of the sect to an auction and keeps the member and the event's expedition
 * record in step until the trip ends. `dispatchPlayer` makes the same checks as
 * `checkPlayerDispatch`, then changes both sides and notifies their listeners. From then on the
 * task id links the two: `findRepresentative` looks for the living member who holds it, and the
 * functions for loss, waiting, location and homecoming build on that search.
 */
import { type ActionResult, type Refusal, refuse, succeed } from '../../base/ActionResult';
import { ToastCenter } from '../../core/log/ToastCenter';
import { GameTimeService } from '../../core/time/GameTimeService';
import { isNotLater, isReached } from '../../core/time/timePoints';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getLastingDiscipleId } from '../../members/generation/DiscipleGenerator';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import type { TripId } from '../../members/tripTable';
import { bringHome, notifyMembers, sendOut } from '../../members/whereabouts';
import type { DispatchObstacle } from '../../tasks/dispatch/availability';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { getHeadquartersCellPoint } from '../../world/cells/cellLookup';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { type AuctionEvent, hasWonLots, isInvitationOpen } from './AuctionEvent';
import { auctionChanges, findAuction } from './auctionRecords';
import { resolvePlayerTravelPlan, startTrip, type TravelPlan } from './auctionTravel';

/** Why a member can't go to an auction; `late` is one who would miss the opening. */
export type TripObstacle = DispatchObstacle | 'late';

/**
 * The status alone isn't enough: the invitation must be open as well, or the event is treated as
 * gone.
 */
function findAnnounced(eventId: string): AuctionEvent | null {
  const event = findAuction(eventId);
  return event?.status === 'announced' && isInvitationOpen(event) ? event : null;
}

/**
 * The first obstacle found is the answer, so a member who is unavailable is refused for that and
 * never as 'late'. Nothing is changed here, which lets the screens call it for every row.
 */
function planTrip(event: AuctionEvent, member: DiscipleRecord): ActionResult<TravelPlan, TripObstacle> {
  const refusal = TaskDispatchService.checkAvailability(member);
  if (refusal) return refusal;
  if (!WorldMapCellData.shared) return refuse('大世界尚未载入');
  const plan = resolvePlayerTravelPlan(event.hostForceId, member);
  if (!plan) return refuse('无法计算赴会行程');
  // The exact month counts, not the whole one. A member who leaves at 10.5 and travels for 3
  // months is measured at 13.5 against the opening.
  const isInTime = isNotLater(GameTimeService.getExactMonth() + plan.travelMonths, event.opensAtMonth);
  return isInTime ? succeed(plan) : refuse(`需${plan.travelMonths}个月，无法在开场前赶到`, 'late');
}

export function checkPlayerDispatch(eventId: string, memberId: string): Refusal<TripObstacle> | null {
  const event = findAnnounced(eventId);
  if (!event) return refuse('本届赴会安排已经发生变化');
  const member = DiscipleRepository.getById(memberId);
  if (!member) return refuse('所选弟子不存在');
  const plan = planTrip(event, member);
  return plan.ok ? null : plan;
}

/**
 * Looks at neither availability nor the opening, so a screen can show the months even for a member
 * who would be refused. Null if the event, the member or a route is missing.
 */
export function getPlayerTravelMonths(eventId: string, memberId: string): number | null {
  const event = findAuction(eventId);
  const member = DiscipleRepository.getById(memberId);
  return (event && member && resolvePlayerTravelPlan(event.hostForceId, member))?.travelMonths ?? null;
}

/** Costs nothing but a speed talisman: each lot is paid for when it is won. */
export function dispatchPlayer(eventId: string, memberId: string): ActionResult {
  const event = findAnnounced(eventId);
  if (!event) return refuse('本届拍卖会的赴会安排已经发生变化');
  if (!WorldMapCellData.shared) return refuse('大世界尚未载入，无法计算真实行程');
  const member = DiscipleRepository.getById(memberId);
  if (!member) return refuse('所选弟子不存在，请重新选择');
  // The checks are made again at the moment of sending, since a choice on screen may be out of
  // date. Every refusal comes before the first change, so a refused dispatch leaves member and
  // event as they were.
  const plan = planTrip(event, member);
  if (!plan.ok) return refuse(`${member.name}${plan.reason}，无法赴会`);

  const { travelMonths, baseTravelMonths, speedTalismanSlotIndex } = plan.value;
  const home = getHeadquartersCellPoint()!;
  // Given to `sendOut` and also kept in the trip, because `findRepresentative` compares the trip's
  // id with the member's `currentTask`.
  const taskId: TripId = `world_auction:${event.id}`;
  TrainingGroundRepository.interruptForOtherActivity(memberId);
  sendOut(member, taskId, describeLocation(event));
  // The way back is planned with the base months, since a speed talisman used for the way out is
  // spent below.
  event.playerExpedition = {
    memberId,
    taskId,
    ...startTrip(travelMonths),
    returnTravelMonths: baseTravelMonths,
    headquartersMapX: home.x,
    headquartersMapY: home.y,
    totalSpent: 0,
    wonLotIds: [],
  };
  event.status = 'travelling';
  event.appearanceNoticeAcknowledged = true;
  // Slot 0 is a valid slot, so the test is against null and not for a falsy value.
  if (speedTalismanSlotIndex !== null) {
    member.equippedTalismanProductIds[speedTalismanSlotIndex] = null;
    MemberLoadoutService.notifyBatchLoadoutChanged([memberId]);
  }
  // These notices come last, when the trip, the status and the talisman slot are all up to date.
  notifyMembers([member]);
  auctionChanges.notify(event);
  return succeed();
}

/** Null when the sect sent nobody, or its member has fallen or come home. Found by task, since a load may change ids. */
export function findRepresentative({ playerExpedition: trip }: AuctionEvent): DiscipleRecord | null {
  return (
    (trip && DiscipleRepository.listLiving().find(({ currentTask }) => currentTask === trip.taskId)) ?? null
  );
}

/** Tells once that the representative has fallen on the road. Returns whether this call did. */
export function noticeLoss(event: AuctionEvent): boolean {
  const { status, hostName, playerExpedition: trip } = event;
  const isOnRoad = status === 'travelling' || status === 'returning';
  // `isLost` makes a second call return false, so the loss is told once. During 'bidding' nothing
  // is reported, because that status is neither of the two on the road.
  if (!trip || trip.isLost || !isOnRoad || findRepresentative(event)) return false;
  trip.isLost = true;
  const won = trip.wonLotIds.length;
  if (status === 'returning' && won === 0) {
    // There is nothing left to wait for, and the end of the trip tells of the death.
    trip.returnArrivalAtMonth = GameTimeService.getExactMonth();
    return true;
  }
  // The id in the trip may be older than the last load, so both sides are reduced to their lasting
  // id. The search covers all records, as the member is no longer among the living. An unknown
  // member leaves the name empty.
  const lastingId = getLastingDiscipleId(trip.memberId);
  const name =
    DiscipleRepository.listAll().find(({ id }) => getLastingDiscipleId(id) === lastingId)?.name ?? '';
  const outcome =
    status === 'travelling' ? `本宗无人出席${hostName}拍卖会` : `竞得的${won}件拍品由商会代为送来`;
  ToastCenter.show(`赴会代表${name}已经陨落，${outcome}`, true);
  return true;
}

/** Whether the representative is at the venue before the opening, often for years. */
export function isWaitingAtVenue(event: AuctionEvent): boolean {
  const { status, playerExpedition: trip } = event;
  // The status stays 'travelling' after the arrival, so the arrival time has to be tested
  // separately.
  return status === 'travelling' && !!trip && isReached(trip.arrivalAtMonth) && !!findRepresentative(event);
}

function describeLocation(event: AuctionEvent): string {
  const { status, hostName, venueName } = event;
  if (status === 'bidding') return venueName;
  // Covers 'announced' too: `dispatchPlayer` asks for the location before it sets the status to
  // 'travelling'.
  if (status !== 'returning') return `前往${hostName}拍卖会`;
  return hasWonLots(event) ? '携拍品返回宗门' : '返回宗门';
}

/** Updates the member's location and the id in the expedition. A load keeps neither. */
export function syncRepresentative(event: AuctionEvent): void {
  const member = findRepresentative(event);
  if (!member) return;
  // The trip exists here, because `findRepresentative` returns a member only if there is one.
  event.playerExpedition!.memberId = member.id;
  const location = describeLocation(event);
  // Listeners hear only of a real change, so this can be called repeatedly without needless
  // notices.
  if (member.location === location) return;
  member.location = location;
  notifyMembers([member]);
}

/**
 * Does nothing when no living member holds the trip's task, as after a death or an earlier return.
 */
export function releaseRepresentative(event: AuctionEvent): void {
  const member = findRepresentative(event);
  if (member) bringHome([member]);
}
