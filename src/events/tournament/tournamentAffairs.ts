/*
 * Presents the current tournament invitation as an entry in the list of affairs, from the envoy's
 * arrival until everything is settled. `listOpen` supplies the entry with its status and priority,
 * and `describe` later turns the entry's id back into full texts. Nothing is stored here: both
 * read the invitation anew, so titles and progress follow the state of the edition. Changes reach
 * the list through the service's listeners, passed on by `watch`.
 */
import { formatMonth } from '../../core/time/calendar';
import type { AffairSource } from '../affairs/AffairSource';
import { getOrganizerText } from './forces';
import {
  hasArrived,
  hasDeparted,
  isAffairFinished,
  isHome,
  isPlaybackFinished,
  isRegistered,
  isReturning,
  type KunlunInvitation,
} from './KunlunRules';
import { KUNLUN_HOST_FORCE_ID, KUNLUN_THEMES } from './KunlunTable';
import { KunlunTournamentService } from './KunlunTournamentService';
import { getRemainingTravelMonths, hasMissedDeparture } from './travel';

/**
 * The limit is inclusive: an unanswered invitation becomes urgent with 3 months left, not with 4.
 */
const URGENT_MONTHS = 3;

/**
 * The id contains the edition number, so an entry left over from an earlier edition cannot match
 * the current one.
 */
const getSourceId = ({ edition }: KunlunInvitation) => `kunlun_${edition}`;

/**
 * Both `listOpen` and `describe` go through this filter, so a finished affair disappears from the
 * list and from its detail view together.
 */
function findOpenInvitation(): KunlunInvitation | null {
  const state = KunlunTournamentService.getInvitation();
  return state && !isAffairFinished(state) ? state : null;
}

/**
 * The phases are tested from the latest to the earliest, because milestones stay recorded: a party
 * that has arrived has also departed and registered. Testing `isRegistered` earlier would hide
 * every later stage of the trip.
 */
function describeStage(state: KunlunInvitation): [title: string, stageText: string, progressText: string] {
  const months = getRemainingTravelMonths(state);
  const party = state.isPartyLost ? '代表已陨落' : '已返宗';
  const countdown = `距开幕 ${KunlunTournamentService.getMonthsToOpening(state)}个月`;
  if (isReturning(state)) return ['昆仑论道·返宗途中', '返宗途中', `预计${months}个月后返抵宗门`];
  if (isPlaybackFinished(state)) {
    const progress = isHome(state) ? `${party} · 查看赛果并结算奖励后结束` : '查看本宗成绩与完整对阵';
    return ['昆仑论道·本届结果', '本届结果已揭晓', progress];
  }
  if (state.opened) {
    const stage = isHome(state) ? `${party}，可回看` : '大会进行中';
    return ['昆仑论道·大会会场', stage, '查看赛程与比赛解说'];
  }
  if (hasArrived(state)) return ['昆仑论道·大会会场', '抵达候场', countdown];
  if (hasDeparted(state)) return ['昆仑论道·赴会途中', '赴会途中', `预计${months}个月后抵达`];
  if (isRegistered(state)) {
    // Works out the route from the present month, so a saved team can become late simply by
    // waiting, without any change to the roster.
    const isLate = hasMissedDeparture(state);
    const stage = isLate ? '代表尚未启程' : '阵容已保存，待出发';
    return ['昆仑论道·本宗报名', stage, isLate ? '已赶不上开幕' : countdown];
  }
  return ['圣地使者·论道邀请', '等待选派代表', countdown];
}

/**
 * Follows the same late-to-early order as `describeStage`. Being home comes before `opened`, so a
 * party that is back is not described as still watching the tournament.
 */
function getDescription(state: KunlunInvitation): string {
  if (isReturning(state))
    return '代表队已从昆仑会场启程返宗，抵达宗门后恢复修炼与事务，途中仍可查看本届赛果。';
  if (isHome(state)) {
    const party = state.isPartyLost ? '本宗代表均已陨落' : '本宗代表已返宗';
    return `${party}，查看本届结果并完成奖励结算后，此事务自动结束。`;
  }
  if (state.opened) return '本届大会已开幕，可在会场观看本宗比赛。';
  if (hasArrived(state)) return '本宗代表已抵达昆仑会场，名单锁定，等待开幕。';
  if (hasDeparted(state)) return '本宗代表正在前往昆仑会场，抵达后通知入场，途中可查看队伍位置。';
  if (hasMissedDeparture(state)) return '已报名的代表赶不上开幕，若有更快的弟子可在此换上。';
  if (isRegistered(state)) return '本宗已应邀参会，开幕前仍可在此调整最多三名出战代表。';
  return '圣地使者登门送帖，邀请本宗参加昆仑论道。请从门下选择最多三名代表赴会。';
}

/**
 * Before registration the seat rules are shown, afterwards the size of the saved roster and how
 * the theme is contested.
 */
function describeSeats(state: KunlunInvitation): string {
  if (!isRegistered(state)) return '每宗1至3人 · 同级不足八宗向上补位';
  return `已报名${state.rosterIndices.length}人 · ${state.kind === 'wu' ? '按战力出战' : '大会统一提供材料'}`;
}

export const TOURNAMENT_AFFAIRS: AffairSource<'kunlun_tournament'> = {
  kind: 'kunlun_tournament',
  watch: requestRefresh => KunlunTournamentService.onChanged(requestRefresh),

  // There is at most one entry, for the current edition.
  listOpen() {
    const state = findOpenInvitation();
    if (!state) return [];
    // Only an invitation without a registered team is pending, and only a pending one can be
    // urgent. The expiry month is included until the opening, after which the affair has no
    // deadline; spreading `false` adds no property.
    const isPending = !isRegistered(state);
    return [
      {
        sourceId: getSourceId(state),
        category: 'guest',
        priority:
          isPending && KunlunTournamentService.getMonthsToOpening(state) <= URGENT_MONTHS
            ? 'urgent'
            : 'normal',
        status: isPending ? 'pending' : 'active',
        createdAtMonth: state.invitationDeliveredAtMonth,
        ...(!state.opened && { expiresAtMonth: state.heldAtMonth }),
      },
    ];
  },

  // The id is compared again because the invitation may have changed or ended since the list was
  // built. A mismatch gives null instead of another edition's texts.
  describe({ sourceId }) {
    const state = findOpenInvitation();
    if (!state || sourceId !== getSourceId(state)) return null;
    const [title, stageText, progressText] = describeStage(state);
    return {
      invitation: state,
      categoryName: '往来',
      title,
      source: state.envoyName ? `昆仑圣地使者：${state.envoyName}` : '昆仑圣地来帖',
      envoy: state.envoyMemberId
        ? { forceId: KUNLUN_HOST_FORCE_ID, memberId: state.envoyMemberId }
        : undefined,
      description: getDescription(state),
      details: [
        `第${state.edition}届 · ${KUNLUN_THEMES[state.kind].name}`,
        getOrganizerText(state),
        `开幕及报名截止：${formatMonth(state.heldAtMonth)}`,
        describeSeats(state),
      ],
      stageText,
      progressText,
    };
  },
};
