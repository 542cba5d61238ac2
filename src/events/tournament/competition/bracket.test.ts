/*
 * Checks the bracket and single contests with predictable random numbers. Bracket tests use a
 * seeded generator and teams whose strength gap outweighs luck, while contest tests feed in the
 * exact draws, so they also pin down the order in which `playContest` consumes them.
 */
import { describe, expect, it } from 'vitest';
import { linearCongruential } from '../../../base/random';
import type { KunlunTeam } from '../KunlunEdition';
import { playCompetition } from './bracket';
import { playContest } from './contest';

function team(id: string, ...scores: number[]): KunlunTeam {
  const details = { portrait: null, identity: '', realm: '', age: 20 };
  const members = scores.map((score, seat) => ({
    id: `${id}${seat}`,
    name: `${id}${seat}`,
    score,
    ...details,
  }));
  return { id, name: id, members, qualifyingScore: 0 };
}

/** Each team is twice as strong as the next, more than luck can make up. */
function playRanked(count: number, playerRank: number) {
  const teams = Array.from({ length: count }, (_, index) => {
    // Luck scales a qualifying total by 0.9 to 1.1 and a contest value by 0.85 to 1.15, so twice
    // the score wins even at worst: 2 × 0.85 = 1.7 against 1.15.
    const score = 2 ** (20 - index);
    return team(index + 1 === playerRank ? 'player' : `t${index + 1}`, score, score, score);
  });
  return playCompetition('wu', teams, linearCongruential(1));
}

function draws(...values: number[]): () => number {
  // A draw of 0 passes, since `??` replaces only a missing value. Draws left over go unnoticed.
  return () => values.shift() ?? expect.unreachable('one draw too many');
}

describe('the bracket', () => {
  // Byes count as matches: the best of three has a bye and a final. Third of five has a bye, then
  // loses to the second in the semifinal, which gives 4. Eleventh of twelve misses the bracket and
  // keeps its qualifying rank.
  it.each([
    [1, 1, 1, 0],
    [2, 2, 2, 1],
    [3, 1, 1, 2],
    [5, 3, 4, 2],
    [12, 8, 8, 1],
    [12, 11, 11, 0],
  ])('with %i teams, rank %i ends as %i after %i matches', (count, rank, placement, matchCount) => {
    const competition = playRanked(count, rank);
    expect(competition).toMatchObject({ placement, cursor: { finished: matchCount === 0 } });
    expect(competition.playerMatchIds).toHaveLength(matchCount);
  });

  // Five teams in eight places leave three byes, for ranks 1 to 3. Rank 5 is drawn second against
  // rank 4, and is swapped to the left.
  it('gives the best seeds the byes, puts the sect on the left and stops at two wins', () => {
    const matches = playRanked(5, 5).matches.map(
      match => `${match.id} ${match.leftId}-${match.rightId} ${match.leftWins}:${match.rightWins}`,
    );
    expect(matches).toEqual([
      'round_8_0 t1-null 0:0',
      'round_8_1 player-t4 0:2',
      'round_8_2 t2-null 0:0',
      'round_8_3 t3-null 0:0',
      'round_4_0 t1-t4 2:0',
      'round_4_1 t2-t3 2:0',
      'round_2_0 t1-t2 2:0',
    ]);
  });

  // The player takes the first seat, b takes the second unopposed, and the third is empty on both
  // sides, so it ends 1:1.
  it('gives a drawn match to the left team', () => {
    const { matches } = playCompetition(
      'wu',
      [team('player', 100), team('b', 10, 10)],
      linearCongruential(1),
    );
    expect(matches).toMatchObject([{ leftWins: 1, rightWins: 1, winnerId: 'player' }]);
  });
});

describe('a contest', () => {
  // Two draws of 0 are failures; each 0.5 then multiplies the score by exactly 1. A value of 40
  // just reaches the second quality word, and 39 doesn't.
  it('lets two craftsmen who both fail try again', () => {
    expect(playContest('dan', [team('甲', 40), team('乙', 39)], 0, draws(0, 0, 0.5, 0.5))!.lines).toEqual([
      '第1场：甲0 对 乙0。',
      '双方同时升炉，药香渐起。',
      '甲0稳住炉火，药液逐渐凝聚。',
      '双方首轮均失手，裁判安排加试。',
      '乙0：下品成丹。',
      '甲0：中品成丹。',
      '裁判评定品相与完成度：甲40分，乙39分。',
      '甲拿下本场。',
    ]);
  });

  it('is lost by a single failure, won by an unopposed member, and decided by lot when tied', () => {
    expect(playContest('fu', [team('a', 500), team('b', 120)], 0, draws(0, 0.5, 0.5))).toMatchObject({
      winner: 'right',
      leftQuality: '制符失败',
      rightQuality: '极品成符',
    });
    // The empty seat takes no draw. The lone member fails on 0 but is let through, and a score of
    // 0 still yields a value of 1.
    expect(playContest('qi', [team('a'), team('b', 0)], 0, draws(0, 0.5))).toMatchObject({
      winner: 'right',
      rightSuccess: true,
      leftQuality: '本席空缺',
    });
    // Duels have no failure draws: two draws set equal values, 0.9 gives the tie to the right, and
    // 0 lets the left strike first.
    const tied = playContest('wu', [team('a', 9), team('b', 9)], 0, draws(0.5, 0.5, 0.9, 0))!;
    expect([tied.winner, tied.lines[1], tied.lines.at(-2)]).toEqual([
      'right',
      'a0抢先出手，攻势直逼对方。',
      '双方评定相同，经加试由裁判决出胜负。',
    ]);
  });
});
