/*
 * Presents the auctions as entries of the affair list. `toAffair` decides from an auction's status
 * whether it is an open affair and how pressing it is, and `describeAuction` supplies the texts
 * when an entry is shown. Nothing is stored here: both read the auction's record anew, and a
 * change reported by the auction service asks the list to refresh.
 */
import { GRADES } from '../../base/Grade';
import { formatMonth } from '../../core/time/calendar';
import { getCalendarMonthsUntil, getMonthsUntil } from '../../core/time/timePoints';
import { SECT_TASK_GRADE_NAMES } from '../../tasks/catalog/SectTaskPrototype';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import type { AffairDescription, AffairSource, OpenAffair } from '../affairs/AffairSource';
import { type AuctionEvent, getLotNumber, hasWonLots } from './AuctionEvent';
import { listAuctions } from './auctionRecords';
import { isWaitingAtVenue } from './representative';
import { WorldAuctionService } from './WorldAuctionService';

type Description = AffairDescription<'world_auction'>;

/**
 * Null means that the sect has nothing to do or to wait for in this auction.
 */
function toAffair(event: AuctionEvent): OpenAffair | null {
  const affair: OpenAffair = {
    sourceId: event.id,
    category: 'opportunity',
    priority: 'normal',
    status: 'active',
    createdAtMonth: event.appearedAtMonth,
  };
  switch (event.status) {
    // Until the envoy arrives this is a guest's visit, dated by the envoy's own trip: it opens
    // with the departure and expires on arrival.
    case 'invitation_travelling': {
      const { startedAtMonth, arrivalAtMonth } = event.invitationExpedition;
      return { ...affair, category: 'guest', createdAtMonth: startedAtMonth, expiresAtMonth: arrivalAtMonth };
    }
    // Pending until somebody is sent, and open to an answer until the bidding starts.
    case 'announced':
      return event.playerExpedition
        ? null
        : { ...affair, status: 'pending', expiresAtMonth: event.opensAtMonth };
    // A representative lost on the way out ends the sect's part. One lost on the way home doesn't,
    // as the lots won are still to be delivered.
    case 'travelling':
      return event.playerExpedition?.isLost ? null : affair;
    case 'returning':
      return affair;
    case 'bidding':
      return { ...affair, priority: 'urgent' };
    // Covers `npc_returning` and `resolved`, when only other forces are travelling or everything
    // is over.
    default:
      return null;
  }
}

/**
 * Used while the invitation is on its way, so it tells about the envoy and withholds the lots and
 * the opening date.
 */
function describeEnvoy(event: AuctionEvent, host: string): Description {
  const { envoyName, arrivalAtMonth } = event.invitationExpedition;
  const months = getMonthsUntil(arrivalAtMonth);
  return {
    event,
    title: `${host}送函使者`,
    categoryName: '往来',
    source: `${envoyName || '商会使者'} · 前往本宗山门`,
    stageText: '商会使者正在送来邀请函',
    progressText: `使者约剩 ${months} 月抵达`,
    description: '商会已派真实在册使者携邀请函前来。使者抵达前不会提前弹出邀请内容。',
    details: [
      `送函使者：${envoyName || '身份待确认'}`,
      `预计抵达：约 ${months} 月后`,
      '邀请函尚在使者身上，抵达山门后方可查看',
    ],
  };
}

function describeStage(event: AuctionEvent): Pick<Description, 'stageText' | 'progressText' | 'description'> {
  const countdown = `距开场约 ${getCalendarMonthsUntil(event.opensAtMonth)} 月`;
  // Has to come before the switch, whose `travelling` case would still describe the representative
  // as being on the road.
  if (isWaitingAtVenue(event)) {
    return {
      stageText: '代表已抵达，等待开场',
      progressText: countdown,
      description: '本宗代表已经抵达拍卖场，开场后进入逐件竞价。',
    };
  }
  switch (event.status) {
    case 'announced':
      return {
        stageText: '等待选择赴会代表',
        progressText: countdown,
        description: '商会使者已将正式邀请函送至山门。选择一名弟子后，代表会沿大地图真实路线前往商会驻地。',
      };
    case 'travelling':
      return {
        stageText: '代表正在赶赴商会驻地',
        progressText: `去程约剩 ${getMonthsUntil(event.playerExpedition?.arrivalAtMonth)} 月`,
        description: '本宗代表已经携带宗门灵石出发，抵达拍卖场后才会进入逐件竞价。',
      };
    // The position counts from 1: with `activeLotIndex` 2 and seven lots it reads 第 3 / 7 件.
    case 'bidding':
      return {
        stageText: '现场竞价等待处理',
        progressText: `第 ${getLotNumber(event)} / ${event.lots.length} 件`,
        description: '拍卖正在进行，各宗门依据本届冻结的携带预算与逐件估值正常举牌。',
      };
    default:
      // The loss is checked first, since the texts below speak of a representative who is coming
      // home.
      if (event.playerExpedition?.isLost) {
        return {
          stageText: '商会代送拍品',
          progressText: `约剩 ${getMonthsUntil(event.playerExpedition.returnArrivalAtMonth)} 月送达`,
          description: '本宗代表已经陨落，竞得物品由商会代为送来，送达后加入库房或藏经阁。',
        };
      }
      return {
        stageText: hasWonLots(event) ? '代表携拍品返宗' : '代表返宗途中',
        progressText: `返程约剩 ${getMonthsUntil(event.playerExpedition?.returnArrivalAtMonth)} 月`,
        description: hasWonLots(event)
          ? '拍卖已经结束，竞得物品将在代表真实返宗后加入库房或藏经阁。'
          : '拍卖已经结束，本宗未购得物品，代表正在返宗。',
      };
  }
}

function describeAuction(event: AuctionEvent): Description {
  const { status, venueName, lots, participants } = event;
  // The stored name stands in when the catalog doesn't know the force.
  const host = getForceDefinition(event.hostForceId)?.name ?? event.hostName;
  if (status === 'invitation_travelling') return describeEnvoy(event, host);
  // Only guests who are seated count, so the number leaves out the sect itself.
  const bidders = participants.filter(guest => guest.status === 'bidding');
  // Takes the last grade in the order of `GRADES` that some lot has. An auction without lots falls
  // back to `common`.
  const bestGrade = GRADES.findLast(grade => lots.some(lot => lot.grade === grade)) ?? 'common';
  return {
    event,
    title: `${host}拍卖会`,
    categoryName: '机缘',
    source: status === 'bidding' ? `${venueName} · 现场${bidders.length}家宗门` : venueName,
    ...describeStage(event),
    details: [
      `拍品 ${lots.length} 件 · 最高${SECT_TASK_GRADE_NAMES[bestGrade]}`,
      `开场时间：${formatMonth(event.opensAtMonth)}`,
      '单次加价至少为起拍价10% · 玩家可按起拍价250%一口价拿下',
    ],
  };
}

export const AUCTION_AFFAIRS: AffairSource<'world_auction'> = {
  kind: 'world_auction',
  watch: requestRefresh => WorldAuctionService.onChanged(requestRefresh),
  // `flatMap` drops the auctions that aren't open affairs, because an empty array adds nothing to
  // the list.
  listOpen: () => listAuctions().flatMap(event => toAffair(event) ?? []),
  // The record may be gone by the time an entry is described; the result is then null.
  describe: ({ sourceId }) => {
    const event = WorldAuctionService.getById(sourceId);
    return event && describeAuction(event);
  },
};
