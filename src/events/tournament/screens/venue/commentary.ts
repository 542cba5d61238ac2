/*
 * Words the state of an edition for the venue, as one banner and as a growing log. Both ask for
 * the current playback and, while there is none, fall back on the state of the preparations. With
 * a playback they go by its cursor, so results don't come out early.
 */
import { formatMonth } from '../../../../core/time/calendar';
import { kunlunStageName } from '../../competition/bracket';
import type { KunlunEdition } from '../../KunlunEdition';
import { KUNLUN_BRACKET_SIZE } from '../../KunlunTable';
import { KunlunTournamentService } from '../../KunlunTournamentService';
import type { Playback } from './Playback';
import { getPlayback } from './Venue';

/** The line on the ribbon under the arena. */
export function getBanner(edition: KunlunEdition): string {
  if (!edition.opened)
    return `已抵达昆仑会场 · 距开幕${KunlunTournamentService.getMonthsToOpening(edition)}个月`;
  const playback = getPlayback(edition);
  if (!playback) return KunlunTournamentService.getPreparationError() || '正在编排赛程，请稍候…';
  const { match, round } = playback;
  // A bye has no round to speak of, so it must be caught before the round's winner is read.
  if (!match || !round) return '本轮轮空，直接晋级';
  if (!playback.isRoundDone) return '双方比试进行中';
  if (!playback.isLastRound) return `${round.winner === 'left' ? '本宗' : '对手'}拿下本场`;
  // The own sect is on the left, so another winner than `leftId` means it is out. This must come
  // before the stage checks, which take a win for granted.
  if (match.winnerId !== match.leftId) return '本宗止步本轮 · 查看本届成绩';
  if (match.stage === 2) return '本宗夺冠 · 昆仑论道冠军';
  return `本宗胜出 · 晋级${match.stage === KUNLUN_BRACKET_SIZE ? '四强' : '决赛'}`;
}

/** Every line that has been spoken so far, the oldest first. */
export function listCommentary(edition: KunlunEdition): string[] {
  const playback = getPlayback(edition);
  if (playback) return [describeQualifying(playback), ...listMatchLines(playback)];
  const lines = [
    '本宗代表已抵达昆仑圣地会场。',
    `大会开幕：${formatMonth(edition.heldAtMonth)}。`,
    '赴会期间代表暂停宗门生产与修炼。',
    '会期结束后自动返宗，赛程仍可回看。',
  ];
  if (edition.opened)
    lines.push(KunlunTournamentService.getPreparationError() || '各宗正在确认阵容并编排赛程。');
  return lines;
}

/** A sect that is absent or out after the qualifying has no playback, so only these two cases are spoken. */
function describeQualifying({ hadQualifying, qualifyingRank, competition }: Playback): string {
  return hadQualifying
    ? `预选：本宗第${qualifyingRank}名，晋级八强。`
    : `本届共${competition.teams.length}宗参赛，直接进入淘汰赛。`;
}

function listMatchLines(playback: Playback): string[] {
  const lines: string[] = [];
  for (const match of playback.sectMatches.slice(0, playback.cursor.match + 1)) {
    const opponent = playback.getTeam(match.rightId);
    lines.push(
      `${kunlunStageName(match.stage)}：${opponent ? `本宗对阵${opponent.name}` : '本宗轮空晋级'}。`,
    );
    for (const round of match.rounds) {
      // Compares the round object itself: the running round gives just its spoken lines and ends
      // the list, so later rounds stay hidden.
      if (round === playback.round) return [...lines, ...round.lines.slice(0, playback.cursor.line)];
      lines.push(...round.lines);
    }
  }
  return lines;
}
