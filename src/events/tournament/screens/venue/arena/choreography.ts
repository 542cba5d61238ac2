import type { KunlunRound, KunlunTheme } from '../../../KunlunEdition';
import type { Side } from '../Playback';

export type Move =
  | 'wait'
  | 'salute'
  | 'stand'
  | 'attack'
  | 'dodge'
  | 'parry'
  | 'clash'
  | 'reel'
  | 'work'
  | 'succeed'
  | 'fail'
  | 'win'
  | 'lose';

/** What both contestants do while one line of the commentary is the newest. */
type Beat = Readonly<Record<Side, Move>>;

/** Undefined for an empty seat. */
export type SeatNames = Readonly<Record<Side, string | undefined>>;

const both = (move: Move): Beat => ({ left: move, right: move });

const pair = (side: Side, own: Move, other: Move): Beat =>
  side === 'left' ? { left: own, right: other } : { left: other, right: own };

export function hasSucceeded(round: KunlunRound, side: Side): boolean {
  return side === 'left' ? round.leftSuccess : round.rightSuccess;
}

export function getQuality(round: KunlunRound, side: Side): string {
  return side === 'left' ? round.leftQuality : round.rightQuality;
}

/** The beat for a round of which `shown` lines have been spoken. It gives away no more than those lines. */
export function getBeat(theme: KunlunTheme, round: KunlunRound, shown: number, names: SeatNames): Beat {
  if (shown >= round.lines.length) return pair(round.winner, 'win', 'lose');
  const { left, right } = names;
  if (shown === 0 || left === undefined || right === undefined) return both('wait');
  if (shown === 1) return both('salute');
  return theme === 'wu'
    ? getDuelBeat(round, shown, left, right)
    : getCraftBeat(round, shown, { left, right });
}

function getDuelBeat({ lines, winner }: KunlunRound, shown: number, left: string, right: string): Beat {
  // One name may be the beginning of the other.
  const opensWith = (name: string) => (lines[1].startsWith(name) ? name.length : 0);
  const first = opensWith(left) >= opensWith(right) ? 'left' : 'right';
  const beats = [
    pair(first, 'attack', 'dodge'),
    pair(first, 'attack', 'parry'),
    both('clash'),
    pair(winner, 'attack', 'reel'),
  ];
  return beats[shown - 2] ?? pair(winner, 'stand', 'salute');
}

function getCraftBeat(round: KunlunRound, shown: number, names: Record<Side, string>): Beat {
  const getMove = (side: Side): Move => {
    const verdictLine = round.lines.indexOf(`${names[side]}：${getQuality(round, side)}。`) + 1;
    if (verdictLine === 0 || shown < verdictLine) return 'work';
    if (shown > verdictLine) return 'wait';
    return hasSucceeded(round, side) ? 'succeed' : 'fail';
  };
  return { left: getMove('left'), right: getMove('right') };
}
