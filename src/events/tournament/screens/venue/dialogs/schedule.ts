/*
 * Opens the schedule in one of two forms, depending on whether a playback exists for the edition.
 * While there is none, a waiting dialog shows the date and rules and listens for tournament
 * changes, and it reopens the schedule once there is something new to tell. With a playback, the
 * bracket and the qualifying ranking appear as tabs. Tapping a match leads to its details, whose
 * back button enters through `showSchedule` again.
 */
import { formatMonth } from '../../../../../core/time/calendar';
import type { GameNode } from '../../../../../engine';
import {
  type Build,
  card,
  column,
  fixed,
  formatNumber,
  grow,
  palette,
  releaseWith,
  row,
  ruledHeading,
  summaryStrip,
  text,
} from '../../../../../ui';
import { kunlunStageName } from '../../../competition/bracket';
import { KUNLUN_BRACKET_SIZE, KUNLUN_PLAYER_ID } from '../../../KunlunTable';
import { KunlunTournamentService } from '../../../KunlunTournamentService';
import { summit } from '../arena/Arena';
import type { Playback } from '../Playback';
import { getPlayback, type Venue } from '../Venue';
import { bracket } from './bracket';
import { describeEdition, openDialog, pagedRows, tabbedContent } from './dialogPieces';
import { showMatchDetails } from './matchDetails';

const RULES = [
  '超过8宗：预选取前8名',
  '8宗及以下：直接进入淘汰赛',
  '三场两胜 · 轮空直接晋级',
  '代表按席位出战 · 缺席该场判负',
  '同级不足八宗时，从更高等级宗门补位',
];

/** The bracket and the qualifying ranking, or until the draw is known the rules. */
export function showSchedule(venue: Venue): void {
  const playback = getPlayback(venue.edition);
  if (playback) showDraw(venue, playback);
  else showWaitingSchedule(venue);
}

/**
 * A preparation error wins over everything else, then an opened edition still waiting for its
 * draw, then the countdown. The subtitle also serves the waiting dialog as its mark of change, so
 * a new state needs a subtitle of its own to be noticed.
 */
function describeWait({ edition }: Venue): [heading: string, subtitle: string, footer: string] {
  const error = KunlunTournamentService.getPreparationError();
  const footer = '开幕后，此处展示晋级对阵与已揭晓比分';
  if (error) return ['赛程暂未公布', error, '请返回会场查看赛程准备状态'];
  if (edition.opened) return ['正在编排本届对阵', '大会已经开幕，赛程公布后即可查看', footer];
  return [
    '开幕抽签后公布对阵',
    `各宗尚在候场 · 距开幕${KunlunTournamentService.getMonthsToOpening(edition)}个月`,
    footer,
  ];
}

function showWaitingSchedule(venue: Venue): void {
  const [heading, subtitle, footer] = describeWait(venue);
  const date = formatMonth(venue.edition.heldAtMonth);
  const popup = openDialog(venue, { title: '大会赛程', width: 880 }, [
    slot => summit(slot, slot.width, 250),
    slot => text(slot, heading, { style: 'heading', color: palette.jade }),
    slot => text(slot, subtitle, { style: 'caption' }),
    slot =>
      column(slot, {}, [
        slot => text(slot, '大会开幕', { style: 'caption' }),
        slot => text(slot, date, { style: 'heading', color: palette.accent }),
      ]),
    slot => ruledHeading(slot, '赛事流程'),
    slot => summaryStrip(slot, [8, 4, 2].map(kunlunStageName)),
    slot =>
      card(
        slot,
        { gap: 8 },
        RULES.map(rule => slot => text(slot, rule, { style: 'detail' })),
      ),
    slot => text(slot, footer, { style: 'detail', color: palette.jade }),
  ]);
  // Change events can concern other parts of the tournament, so the dialog is reopened only if a
  // draw now exists or the subtitle differs, as when the countdown goes from 5 to 4 months. The
  // `isOpen` check keeps a dialog that the player has closed from coming back.
  const stopListening = KunlunTournamentService.onChanged(() => {
    const hasChanged = getPlayback(venue.edition) || describeWait(venue)[1] !== subtitle;
    if (popup.isOpen && hasChanged) showSchedule(venue);
  });
  // Ties the subscription to the popup's root. Without this, each reopening would leave another
  // listener behind.
  releaseWith(popup.root, stopListening);
}

function showDraw(venue: Venue, playback: Playback): void {
  const { teams, qualifyingOrder } = playback.competition;
  const mode = playback.hadQualifying ? '预选前八晋级' : '直接进入淘汰赛';
  const status: Build = slot =>
    text(slot, describeQualifying(playback), { style: 'detail', color: palette.jade });
  // The order of `qualifyingOrder` is the ranking itself: index 0 becomes rank 1 and is drawn as
  // "01".
  const ranking = qualifyingOrder.map(
    (id, index): Build =>
      slot =>
        rankingRow(slot, playback, id, index + 1),
  );
  // The way back calls `showSchedule` instead of keeping this dialog, so the playback is looked up
  // afresh.
  const drawBracket: Build = slot =>
    bracket(slot, playback, match => showMatchDetails(venue, playback, match, () => showSchedule(venue)));
  openDialog(venue, { title: '本届对阵' }, [
    slot =>
      column(slot, { gap: 4 }, [
        slot => text(slot, `昆仑论道 · ${describeEdition(venue)}`, { style: 'label' }),
        slot => text(slot, `参赛${teams.length}宗 · ${mode}`, { style: 'caption' }),
      ]),
    slot =>
      tabbedContent(slot, [
        { label: '对阵图', status, build: drawBracket },
        { label: '预选排名', status, build: slot => pagedRows(slot, ranking) },
      ]),
  ]);
}

/**
 * Absence is tested first, because an absent sect has no qualifying result to report. With a
 * bracket of 8, rank 8 advances and rank 9 does not.
 */
function describeQualifying({ competition, hadQualifying, qualifyingRank }: Playback): string {
  if (competition.placement === 0) return '本宗缺席本届大会';
  if (!hadQualifying) return '本届无需预选 · 按实际参赛宗门安排对阵';
  return `本宗预选第${qualifyingRank}名 · ${qualifyingRank > KUNLUN_BRACKET_SIZE ? '未进入淘汰赛' : '晋级淘汰赛'}`;
}

/**
 * A team that cannot be found still gets its row, with a generic name and 0 points, so the ranks
 * below it do not shift.
 */
function rankingRow(parent: GameNode, playback: Playback, teamId: string, rank: number): void {
  const { name = '宗门', qualifyingScore = 0 } = playback.getTeam(teamId) ?? {};
  const isSect = teamId === KUNLUN_PLAYER_ID;
  const rankColor = rank <= KUNLUN_BRACKET_SIZE ? palette.accent : palette.inkSoft;
  row(parent, { background: 'section', padding: { x: 36 }, gap: 20 }, [
    fixed(70, slot => text(slot, `${rank}`.padStart(2, '0'), { style: 'heading', color: rankColor })),
    grow(slot =>
      text(slot, isSect ? `${name} · 本宗` : name, {
        bold: isSect,
        color: isSect ? palette.jade : palette.ink,
      }),
    ),
    slot =>
      text(slot, `${formatNumber(qualifyingScore)}分`, { color: isSect ? palette.jade : palette.inkSoft }),
  ]);
}
