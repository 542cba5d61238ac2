/*
 * Plays a whole competition in one go and returns it as a finished record that can be shown match
 * by match. Qualifying ranks the teams, up to eight of them enter a knockout bracket, and the
 * sect's own path through it gives its placement. One random source is shared by all stages, so
 * the order of teams, matches and seats is part of the result.
 */
import { compareIds } from '../../../base/collation';
import type { KunlunCompetition, KunlunMatch, KunlunTeam, KunlunTheme } from '../KunlunEdition';
import { KUNLUN_MAX_REPRESENTATIVES, KUNLUN_PLAYER_ID } from '../KunlunTable';
import { playContest } from './contest';

const WINS_NEEDED = 2;
/** The qualifying rank at each place, for each size of bracket. The two best can meet only in the final. */
const SEEDINGS = [[1], [1, 2], [1, 4, 2, 3], [1, 8, 4, 5, 2, 7, 3, 6]];
/**
 * Keyed by the size of the round in which a team was knocked out, so losing the final is 2; 1 is
 * the champion. Ranks from 9 on fall through to the qualifying wording.
 */
const PLACEMENT_NAMES: Readonly<Record<number, string>> = {
  0: '缺席',
  1: '冠军',
  2: '亚军',
  4: '四强',
  8: '八强',
};

/** Null is an empty place. */
type Entry = KunlunTeam | null;

export function kunlunPlacementName(placement: number): string {
  return PLACEMENT_NAMES[placement] ?? `预选第${placement}名`;
}

export function kunlunStageName(stage: number): string {
  if (stage === 2) return '决赛';
  return stage === 4 ? '半决赛' : '八强赛';
}

function playMatch(
  theme: KunlunTheme,
  left: KunlunTeam,
  right: Entry,
  random: () => number,
): Omit<KunlunMatch, 'id' | 'stage'> {
  const wins = { left: 0, right: 0 };
  const rounds: KunlunMatch['rounds'] = [];
  // With no right team the loop is skipped, and the left team advances 0:0 without rounds or
  // draws.
  for (let slot = 0; right && slot < KUNLUN_MAX_REPRESENTATIVES; slot++) {
    const round = playContest(theme, [left, right], slot, random);
    // A seat empty on both sides gives a win to neither, so a match can end with fewer than two
    // wins.
    if (!round) continue;
    rounds.push(round);
    if (++wins[round.winner] === WINS_NEEDED) break;
  }
  return {
    leftId: left.id,
    rightId: right?.id ?? null,
    winnerId: right && wins.right > wins.left ? right.id : left.id,
    leftWins: wins.left,
    rightWins: wins.right,
    rounds,
  };
}

function playBracket(theme: KunlunTheme, ranking: readonly KunlunTeam[], random: () => number) {
  // The smallest bracket that holds everyone: five teams get eight places. With twelve, the
  // largest is used and ranks 9 to 12 don't play.
  const seeding = SEEDINGS.find(({ length }) => length >= ranking.length) ?? SEEDINGS.at(-1)!;
  const matches: KunlunMatch[] = [];
  // Ranks beyond the number of teams become empty places, which fall to the best seeds as byes.
  let entries = seeding.map((rank): Entry => ranking[rank - 1] ?? null);
  while (entries.length > 1) {
    const stage = entries.length;
    const winners: Entry[] = [];
    for (let pair = 0; pair < stage / 2; pair++) {
      const [first, second] = entries.slice(2 * pair);
      // The first place of a pair is never empty. The venue always shows the sect on the left.
      const [left, right] = second?.id === KUNLUN_PLAYER_ID ? [second, first] : [first!, second];
      const match = { id: `round_${stage}_${pair}`, stage, ...playMatch(theme, left, right, random) };
      matches.push(match);
      // Winners keep the order of their pairs, so neighbours meet in the next round as the seeding
      // intends.
      winners.push(match.winnerId === left.id ? left : right);
    }
    entries = winners;
  }
  return { matches, championId: entries[0]!.id };
}

/** Decides the qualifying and every match. The sect's team must be among `entrants`. */
export function playCompetition(
  theme: KunlunTheme,
  entrants: readonly Omit<KunlunTeam, 'qualifyingScore'>[],
  random: () => number,
): KunlunCompetition {
  const teams = entrants.map(team => {
    const total = team.members.reduce((sum, { score }) => sum + score, 0);
    // A total of 300 qualifies with 270 to 330. Each team takes one draw, in the order of
    // `entrants`, before any match is played.
    return { ...team, qualifyingScore: Math.round(total * (0.9 + 0.2 * random())) };
  });
  const ranking = [...teams].sort((a, b) => b.qualifyingScore - a.qualifyingScore || compareIds(a.id, b.id));
  const qualifyingOrder = ranking.map(({ id }) => id);
  const { matches, championId } = playBracket(theme, ranking, random);
  // Looking at the left side is enough, because `playBracket` puts the sect there in each of its
  // matches, byes included.
  const own = matches.filter(({ leftId }) => leftId === KUNLUN_PLAYER_ID);
  const lost = own.find(({ winnerId }) => winnerId !== KUNLUN_PLAYER_ID);
  const rank = qualifyingOrder.indexOf(KUNLUN_PLAYER_ID) + 1;
  return {
    teams,
    qualifyingOrder,
    matches,
    playerMatchIds: own.map(({ id }) => id),
    placement: championId === KUNLUN_PLAYER_ID ? 1 : (lost?.stage ?? rank),
    championId,
    cursor: { match: 0, round: 0, line: 0, finished: own.length === 0 },
  };
}
