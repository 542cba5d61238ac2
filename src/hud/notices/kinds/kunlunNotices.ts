/*
 * Follows the Kunlun tournament through three notices: invitation, opening and arrival. The first
 * two build their texts from the invitation state and share `openNotice`, which acknowledges on
 * either answer and may lead on to the tournament panel; the arrival opens that panel directly.
 * None of them has an `onRaised`, so they are found by polling alone, and all wait while the
 * player is busy elsewhere.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import { formatMonth } from '../../../core/time/calendar';
import { describeEnvoySkills } from '../../../events/envoys/screens/envoyPieces';
import {
  type IncomingNotice,
  openIncomingDiplomacyNoticePanel,
} from '../../../events/envoys/screens/IncomingDiplomacyNoticePanel';
import { getOrganizerText } from '../../../events/tournament/forces';
import { hasArrived, isRegistered, type KunlunInvitation } from '../../../events/tournament/KunlunRules';
import { KUNLUN_HOST_FORCE_ID, KUNLUN_THEMES } from '../../../events/tournament/KunlunTable';
import { KunlunTournamentService } from '../../../events/tournament/KunlunTournamentService';
import { KunlunTournamentPanelView } from '../../../events/tournament/screens/KunlunTournamentPanelView';
import { DiplomaticAffairService } from '../../../events/trade/DiplomaticAffairService';
import type { HUDRootBottomNav } from '../../HUDRootBottomNav';
import { isPlayerOccupied, type WorldNoticeKind } from '../WorldNoticeKind';

type NoticeTexts = Omit<IncomingNotice, 'onAccept' | 'onLater' | 'isCurrent'>;

/** The tournament is never urgent enough to open over another screen. */
function isHeldBack(hub: HUDRootBottomNav): boolean {
  return isPlayerOccupied(hub) || KunlunTournamentService.isArrivalPopupBlocked();
}

/**
 * Shared by the accepted notices and the arrival. Departure hides the HUD's panel preview, and
 * viewing the journey leads to the world map.
 */
function openTournamentPanel({ edition }: KunlunInvitation, hub: HUDRootBottomNav) {
  return KunlunTournamentPanelView.open(edition, {
    onDeparted: () => hub.panels.hidePanelPreview(),
    onViewJourney: point => void hub.showOnWorldMap(point),
  });
}

function describeEdition({ edition, kind, heldAtMonth }: KunlunInvitation): string[] {
  return [`第${edition}届 · ${KUNLUN_THEMES[kind].name}`, `开幕：${formatMonth(heldAtMonth)}`];
}

/**
 * Without a profile for the envoy, one line with the name from the invitation, or a general word
 * for an envoy, has to do. With a profile, the envoy is passed on as well, and a second line tells
 * the skills.
 */
function describeEnvoy({
  envoyMemberId = '',
  envoyName,
}: KunlunInvitation): Pick<NoticeTexts, 'envoy' | 'visitor'> {
  const envoy = DiplomaticAffairService.getEnvoyProfile(KUNLUN_HOST_FORCE_ID, envoyMemberId);
  if (!envoy) return { visitor: [`昆仑圣地使者 · ${envoyName ?? '来使'}`] };
  const { age, identityName, realmName } = envoy;
  const introduction = `${envoyName ?? '圣地使者'} · ${age}岁 · ${identityName} · ${realmName}`;
  return { envoy, visitor: [introduction, describeEnvoySkills(envoy)] };
}

function describeInvitation(state: KunlunInvitation): NoticeTexts {
  return {
    heading: '圣地使者 · 论道邀请',
    ...describeEnvoy(state),
    description: [
      '圣地使者登临山门，奉上昆仑论道请帖。',
      getOrganizerText(state),
      '诚邀贵宗选派代表，与同道共赴盛会。',
    ],
    consequenceTitle: '大 会 请 帖',
    consequence: [
      ...describeEdition(state),
      '每宗1至3人 · 同级不足八宗向上补位',
      '请提前启程，确保开幕前抵达会场',
    ],
    acceptLabel: '接诏议赛',
  };
}

function describeAttendance(state: KunlunInvitation): string[] {
  // Registration is checked before arrival, because a sect that never registered needs a different
  // explanation from one whose representatives came too late.
  if (!isRegistered(state)) return ['本宗未报名参加本届大会', '报名现已截止，本届无法补报'];
  if (!hasArrived(state)) return ['本宗代表未能按时到场', '本届无法补入比赛'];
  return [
    '本宗代表已抵达会场',
    `出战代表：${state.rosterIndices.length}人`,
    '点击进入会场，查看赛程与本宗比赛',
    '也可稍后从事务中继续查看',
  ];
}

function describeOpening(state: KunlunInvitation): NoticeTexts {
  // Decides both the last line of the description and the button, which offers entry only to a
  // sect whose representatives have arrived.
  const isThere = hasArrived(state);
  return {
    heading: '昆仑论道 · 正式开赛',
    visitor: describeEdition(state),
    description: [
      '昆仑论道现已正式开幕，各宗齐聚会场。',
      getOrganizerText(state),
      isThere ? '本宗代表已就位，可进入会场查看本届比赛。' : '本届出战名单已锁定，报名现已截止。',
    ],
    consequenceTitle: '本 宗 参 赛',
    consequence: describeAttendance(state),
    acceptLabel: isThere ? '进入会场' : '知道了',
  };
}

/** Accepting leads to the tournament's panel, unless the sect has missed the opening. */
function openNotice(
  kind: WorldNoticeKind<KunlunInvitation>,
  texts: NoticeTexts,
  state: KunlunInvitation,
  hub: HUDRootBottomNav,
) {
  return openIncomingDiplomacyNoticePanel({
    ...texts,
    // Compares by identity: the panel counts as current only while its kind still finds this very
    // state object.
    isCurrent: () => kind.findPending() === state,
    onLater: () => {
      kind.acknowledge(state);
      // Before the opening, the toast says where to find the invitation; after it, where to enter
      // the venue. A sect that missed the opening has nothing to return to and gets no toast.
      if (!state.opened) ToastCenter.show('论道请帖已收下，可在事务中接见使者、选择代表');
      else if (hasArrived(state)) ToastCenter.show('可稍后从事务中进入会场');
    },
    onAccept: () => {
      kind.acknowledge(state);
      // Before the opening, accepting leads to the panel for choosing representatives. After it,
      // only those who have arrived go on; for the others the button just acknowledges.
      if (!state.opened || hasArrived(state)) openTournamentPanel(state, hub);
    },
  });
}

export const KUNLUN_OPENING_NOTICE: WorldNoticeKind<KunlunInvitation> = {
  name: 'KunlunOpeningNotice',
  findPending: () => KunlunTournamentService.getPendingOpeningNotice(),
  route: () => ({
    item: 'kunlun',
    toast: '昆仑论道已开幕，可在事务中查看赛程与本届结果',
    isEmphasized: true,
  }),
  acknowledge: ({ edition }) => KunlunTournamentService.acknowledgeOpening(edition),
  isHeldBack,
  open: (state, hub) => openNotice(KUNLUN_OPENING_NOTICE, describeOpening(state), state, hub),
};

export const KUNLUN_INVITATION_NOTICE: WorldNoticeKind<KunlunInvitation> = {
  name: 'KunlunInvitationNotice',
  findPending: () => KunlunTournamentService.getPendingInvitationNotice(),
  route: ({ envoyName = '' }) => ({
    item: 'kunlun',
    toast: `昆仑圣地使者${envoyName}送来论道邀请，可在事务中接诏议赛`,
    isEmphasized: true,
  }),
  acknowledge: ({ edition }) => KunlunTournamentService.acknowledgeInvitation(edition),
  isHeldBack,
  open: (state, hub) => openNotice(KUNLUN_INVITATION_NOTICE, describeInvitation(state), state, hub),
};

export const KUNLUN_ARRIVAL_NOTICE: WorldNoticeKind<KunlunInvitation> = {
  name: 'KunlunArrivalNotice',
  // Brings the journey up to date before asking, so an arrival that results from it can be found
  // in the same poll. This find therefore changes state and is more than a lookup.
  findPending() {
    KunlunTournamentService.advanceTravel();
    return KunlunTournamentService.getPendingArrivalNotice();
  },
  // With no toast text, a player who has turned the panel off is told nothing; the arrival is just
  // acknowledged.
  route: () => ({ item: 'kunlun', toast: null }),
  acknowledge: () => KunlunTournamentService.acknowledgeArrival(),
  // The extra check keeps a panel that has just failed from being tried again at every poll.
  isHeldBack: hub => isHeldBack(hub) || KunlunTournamentPanelView.hasJustFailed(),
  open: (state, hub) => openTournamentPanel(state, hub)!,
};
