/*
 * Builds the dialog for one bracket match: both team names, the score, and one plate per seat. The
 * playback decides by stage what may be shown, and names and results have separate gates, so a
 * pairing can be visible while its score is still withheld. Both gates are read once, when the
 * dialog opens. The extra button hands control back through the callback, so this dialog does not
 * need to know how the bracket is built.
 */
import { type Build, column, fixed, grow, palette, row, text } from '../../../../../ui';
import { kunlunStageName } from '../../../competition/bracket';
import type { KunlunMatch } from '../../../KunlunEdition';
import { KUNLUN_PLAYER_ID } from '../../../KunlunTable';
import { type Playback, SEATS } from '../Playback';
import type { Venue } from '../Venue';
import { openDialog } from './dialogPieces';

export function showMatchDetails(
  venue: Venue,
  playback: Playback,
  match: KunlunMatch,
  showBracket: () => void,
): void {
  const showsTeams = playback.showsTeamsOf(match.stage);
  const showsResults = playback.showsResultsOf(match.stage);
  // A null `rightId` means a bye, so no win counts are formatted. Otherwise 2 and 1 wins give "2 :
  // 1", left side first.
  const result = match.rightId === null ? '轮空晋级' : `${match.leftWins} : ${match.rightWins}`;

  const teamName = (id: string | null) => {
    // Before the teams are revealed the name is a placeholder for whoever advances. After that, an
    // id without a team reads as a bye.
    const name = showsTeams ? (playback.getTeam(id)?.name ?? '轮空') : '待晋级宗门';
    const color = showsTeams && id === KUNLUN_PLAYER_ID ? palette.jade : palette.ink;
    return grow(slot => text(slot, name, { style: 'heading', align: 'center', color }));
  };
  const memberName = (id: string | null, seat: number) => {
    const name = showsTeams ? (playback.getTeam(id)?.members[seat]?.name ?? '空席') : '待定';
    return grow(slot => text(slot, name, { align: 'center' }));
  };
  const describeRound = (seat: number) => {
    if (!showsResults) return '待赛';
    // Rounds are found by their `slot`, not by array position, so a seat without a round entry
    // reads as not played instead of taking another seat's result.
    const round = match.rounds.find(({ slot }) => slot === seat);
    return round ? (round.winner === 'left' ? '胜 : 负' : '负 : 胜') : '未出赛';
  };
  const roundPlate =
    (seat: number): Build =>
    slot =>
      column(slot, { background: 'section', padding: 18, gap: 4 }, [
        slot => text(slot, `第${seat + 1}场`, { style: 'caption', bold: true, color: palette.accent }),
        slot =>
          row(slot, {}, [
            memberName(match.leftId, seat),
            fixed(180, slot => text(slot, describeRound(seat), { style: 'label', align: 'center' })),
            memberName(match.rightId, seat),
          ]),
      ]);

  const title = `${kunlunStageName(match.stage)} · 对阵详情`;
  openDialog(
    venue,
    { title, width: 880, extraButton: { label: '返回对阵图', kind: 'plain', run: showBracket } },
    [
      slot => row(slot, { gap: 40 }, [teamName(match.leftId), teamName(match.rightId)]),
      slot => text(slot, showsResults ? result : '比分待揭晓', { style: 'title', color: palette.jade }),
      ...SEATS.map(roundPlate),
    ],
  );
}
