/*
 * Checks which moves go with which spoken line, by playing whole contests with fixed scores and
 * draws and comparing each line and both its moves as one string. `act` asks for the beat with one
 * more line shown each time.
 */
import { describe, expect, it } from 'vitest';
import { playContest } from '../../../competition/contest';
import type { KunlunTeam, KunlunTheme } from '../../../KunlunEdition';
import { getBeat } from './choreography';

/**
 * The left name begins the right one, so a line that opens with the right name opens with both,
 * and the longer match has to win.
 */
const names = { left: '李明', right: '李明月' };

function team(name: string, score: number): KunlunTeam {
  const member = { id: name, name, score, portrait: null, identity: '', realm: '', age: 20 };
  return { id: name, name: `${name}宗`, members: [member], qualifyingScore: 0 };
}

/** Each spoken line with the moves that go with it. The left side is the stronger. */
function act(theme: KunlunTheme, draws: number[]): string[] {
  const teams: [KunlunTeam, KunlunTeam] = [team(names.left, 100), team(names.right, 10)];
  // Draws are used up in order, then 0.9 serves for the rest; an empty list means 0.9 throughout.
  const round = playContest(theme, teams, 0, () => draws.shift() ?? 0.9)!;
  return round.lines.map((line, index) => {
    const { left, right } = getBeat(theme, round, index + 1, names);
    return `${line} ${left} ${right}`;
  });
}

describe('the choreography', () => {
  it('lets the duellist whom the commentary names attack', () => {
    expect(act('wu', []).slice(1)).toEqual([
      '李明月抢先出手，攻势直逼对方。 dodge attack',
      '李明稳住身形，挡下迎面一击。 parry attack',
      '李明与李明月再度交锋，擂台气劲激荡。 clash clash',
      '李明抓住破绽，一击占得上风。 attack reel',
      '李明月退至台边，拱手认负。 stand salute',
      '李明宗拿下本场。 win lose',
    ]);
  });

  it('shows the outcome of a craft with its verdict and no earlier', () => {
    expect(act('dan', [0.9, 0]).slice(2, 5)).toEqual([
      '李明稳住炉火，药液逐渐凝聚。 work work',
      '李明月：炼制失败。 work fail',
      '李明：上品成丹。 succeed wait',
    ]);
  });
});
