/*
 * Lays out the knockout matches as columns of cards, from the largest stage on the left to the
 * smallest on the right, with lines from each card to the one its winner moves on to. A stage is
 * numbered by the teams in it, so half that number is its count of cards. Names, scores and the
 * champion's path appear only once the playback has revealed them, and a tap hands the match to
 * `onChosen`.
 */
import type { Color, GameNode, Point } from '../../../../../engine';
import { column, fixed, grow, onTap, type Painter, palette, row, shape, text, wash } from '../../../../../ui';
import { kunlunStageName } from '../../../competition/bracket';
import type { KunlunMatch } from '../../../KunlunEdition';
import { KUNLUN_PLAYER_ID } from '../../../KunlunTable';
import { type Playback, SIDES, type Side } from '../Playback';

const CARD = { width: 236, height: 120 };
const COLUMN_DISTANCE = 298;
const LINK_WIDTH = 3;

const cardGround: Painter = (drawing, width, height) =>
  drawing
    .roundRect(-width / 2, -height / 2, width, height, 10)
    .fill(palette.white, 0.55)
    .stroke(palette.gold, 2)
    .moveTo(10 - width / 2, 0)
    .lineTo(width / 2 - 10, 0)
    .stroke(palette.gold, 1, 0.6);

/** The knockout tree, as far as the playback has revealed it. It fills `parent`. */
export function bracket(parent: GameNode, playback: Playback, onChosen: (match: KunlunMatch) => void): void {
  const { matches, cursor, championId } = playback.competition;
  const stages = [...new Set(matches.map(({ stage }) => stage))].sort((a, b) => b - a);
  const champion = cursor.finished && playback.getTeam(championId);
  const hint = matches.length > 0 ? '点选对阵可查看详情 · 比分随赛程揭晓' : '本届无需淘汰赛';
  // As wide as the cards and set 62 apart (298 - 236), so each heading stands over its column.
  const headings = stages.map(stage =>
    fixed(CARD.width, slot =>
      column(slot, { background: 'dark', justify: 'center' }, [
        slot => text(slot, kunlunStageName(stage), { style: 'label', color: palette.parchment }),
      ]),
    ),
  );
  column(parent, { name: 'Bracket', gap: 12 }, [
    slot => row(slot, { height: 56, gap: COLUMN_DISTANCE - CARD.width, justify: 'center' }, headings),
    grow(slot => tree(column(slot, { name: 'Tree' }, []), playback, stages, onChosen)),
    slot =>
      champion
        ? text(slot, `本届冠军 · ${champion.name}`, { style: 'heading', color: palette.accent })
        : text(slot, hint, { style: 'caption' }),
  ]);
}

function tree(
  area: GameNode,
  playback: Playback,
  stages: number[],
  onChosen: (match: KunlunMatch) => void,
): void {
  const { matches, cursor, championId } = playback.competition;
  // Centres the columns and spreads a stage's cards evenly over the height: stages 8, 4 and 2
  // stand at x = -298, 0 and 298. Cards 0 and 1 of stage 8 lie at 0.375 and 0.125 of the height,
  // and card 0 of stage 4 halfway between at 0.25. The area needs its final height by now.
  const placeOf = (stage: number, index: number): Point => ({
    x: (stages.indexOf(stage) - (stages.length - 1) / 2) * COLUMN_DISTANCE,
    y: area.height * (0.5 - (index + 0.5) / (stage / 2)),
  });
  // The champion's path has a drawing of its own, added after the plain links, so the order of the
  // loop doesn't decide which line lies on top.
  const [links, championPath] = [0, 1].map(() => shape(area, () => {}));
  for (const stage of stages) {
    // Goes by places and not by matches, so a place without a match still gets a card, which can't
    // be tapped.
    for (let index = 0; index < stage / 2; index++) {
      const match = matches.find(({ id }) => id === `round_${stage}_${index}`);
      const place = placeOf(stage, index);
      const node = matchCard(area, place, playback, match);
      if (match) onTap(node, () => onChosen(match));
      if (!stages.includes(stage / 2)) continue;
      const next = placeOf(stage / 2, Math.floor(index / 2));
      const middle = (place.x + next.x) / 2;
      const isChampion = cursor.finished && match?.winnerId === championId;
      (isChampion ? championPath : links)
        .moveTo(place.x + CARD.width / 2, place.y)
        .lineTo(middle, place.y)
        .lineTo(middle, next.y)
        .lineTo(next.x - CARD.width / 2, next.y)
        .stroke(isChampion ? palette.jade : palette.gold, isChampion ? LINK_WIDTH * 2 : LINK_WIDTH);
    }
  }
}

interface TeamLine {
  readonly name: string;
  readonly score: string;
  readonly isSect?: boolean;
  readonly hasWon?: boolean;
}

/**
 * The order of the checks keeps the suspense: names wait for `showsTeamsOf`, wins and `hasWon` for
 * `showsResultsOf`. A missing match or a null id counts as a bye, and in a match without a right
 * side the score is a mark of advancing instead of the wins.
 */
function describeTeam(playback: Playback, match: KunlunMatch | undefined, side: Side): TeamLine {
  if (!match) return { name: '轮空', score: '—' };
  if (!playback.showsTeamsOf(match.stage)) return { name: '待晋级', score: '—' };
  const id = side === 'left' ? match.leftId : match.rightId;
  if (id === null) return { name: '轮空', score: '—' };
  const team = { name: playback.getTeam(id)?.name ?? '宗门', isSect: id === KUNLUN_PLAYER_ID };
  if (!playback.showsResultsOf(match.stage)) return { ...team, score: '—' };
  const wins = side === 'left' ? match.leftWins : match.rightWins;
  return { ...team, score: match.rightId === null ? '晋' : `${wins}`, hasWon: id === match.winnerId };
}

function matchCard(
  area: GameNode,
  place: Point,
  playback: Playback,
  match: KunlunMatch | undefined,
): GameNode {
  const lines = SIDES.map(side => {
    const { name, score, isSect, hasWon } = describeTeam(playback, match, side);
    const color: Color = isSect || hasWon ? palette.jade : palette.ink;
    return grow(slot =>
      row(slot, { padding: { x: 12 }, gap: 6, background: hasWon ? wash(palette.jade, 0.2, 8) : undefined }, [
        grow(slot => text(slot, name, { style: 'detail', bold: isSect, color })),
        slot => text(slot, score, { style: 'label', color: hasWon ? palette.jade : palette.inkSoft }),
      ]),
    );
  });
  return column(
    area,
    { ...place, ...CARD, name: match?.id ?? 'NoMatch', padding: 3, background: cardGround },
    lines,
  );
}
