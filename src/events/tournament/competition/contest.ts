/*
 * Decides a single seat between two teams and writes the lines that tell it. Members first pass or
 * fail, then successes get a value from score and luck, and the higher value wins; the text is
 * composed from that outcome. Duels, theme `wu`, skip the failure check and have their own
 * wording, while the crafts share one routine and differ by `CRAFT_TEXTS`.
 */
import type { KunlunMemberSnapshot, KunlunRound, KunlunTeam, KunlunTheme } from '../KunlunEdition';

const FAILURE_CHANCE = 0.08;
const EMPTY_SEAT = '本席空缺';
/** One word for every 40 points of value. */
const QUALITY_WORDS = ['下品', '中品', '上品', '极品'];
const QUALITY_STEP = 40;

const CRAFT_TEXTS = {
  dan: {
    opening: '双方同时升炉，药香渐起。',
    progress: '稳住炉火，药液逐渐凝聚。',
    success: '成丹',
    failure: '炼制失败',
  },
  qi: {
    opening: '双方起炉锻材，台上火星迸溅。',
    progress: '反复锤炼，器胚逐渐成形。',
    success: '成器',
    failure: '炼制失败',
  },
  fu: {
    opening: '双方铺开符纸，凝神落笔。',
    progress: '运笔连贯，符纹逐渐闭合。',
    success: '成符',
    failure: '制符失败',
  },
  zhen: {
    opening: '双方布下阵基，阵纹依次亮起。',
    progress: '稳住阵眼，各处灵力渐渐相连。',
    success: '成阵',
    failure: '布阵失败',
  },
};

interface Side {
  readonly teamName: string;
  readonly member: KunlunMemberSnapshot | undefined;
  readonly name: string;
  success: boolean;
  value: number;
}

/**
 * The order of the checks matters: an empty seat has no quality whatever the theme, and `wu` has
 * no entry in `CRAFT_TEXTS`.
 */
function getVerdict(theme: KunlunTheme, { member, success, value }: Side): string {
  if (!member) return EMPTY_SEAT;
  if (theme === 'wu') return '交锋';
  if (!success) return CRAFT_TEXTS[theme].failure;
  // A value of 95 gives index 2, 上品. From 120 on the index is held at 3, so high values can't run
  // past the list.
  const quality = QUALITY_WORDS[Math.min(QUALITY_WORDS.length - 1, Math.floor(value / QUALITY_STEP))];
  return quality + CRAFT_TEXTS[theme].success;
}

function describeDuel(left: Side, right: Side, winner: Side, first: Side): string[] {
  const opponentOf = (side: Side) => (side === left ? right : left);
  return [
    `${first.name}抢先出手，攻势直逼对方。`,
    `${opponentOf(first).name}稳住身形，挡下迎面一击。`,
    `${left.name}与${right.name}再度交锋，擂台气劲激荡。`,
    `${winner.name}抓住破绽，一击占得上风。`,
    `${opponentOf(winner).name}退至台边，拱手认负。`,
  ];
}

function describeCraft(
  theme: keyof typeof CRAFT_TEXTS,
  left: Side,
  right: Side,
  isRetried: boolean,
): string[] {
  const lines = [CRAFT_TEXTS[theme].opening, left.name + CRAFT_TEXTS[theme].progress];
  if (isRetried) lines.push('双方首轮均失手，裁判安排加试。');
  // The right side is revealed first, and the verdicts already include a retry, so no final
  // failure follows the retry line.
  for (const side of [right, left]) lines.push(`${side.name}：${getVerdict(theme, side)}。`);
  // After a single failure the values aren't read out, as the failure alone has decided the seat.
  if (left.success && right.success) {
    lines.push(`裁判评定品相与完成度：${left.teamName}${left.value}分，${right.teamName}${right.value}分。`);
  }
  return lines;
}

/** Decides one seat of a match; null if both teams leave it empty. The order of the draws must never change. */
export function playContest(
  theme: KunlunTheme,
  teams: readonly [left: KunlunTeam, right: KunlunTeam],
  slot: number,
  random: () => number,
): KunlunRound | null {
  const sides = teams.map(({ name: teamName, members }): Side => {
    const member = members.at(slot);
    // Short-circuiting means that an empty seat or a duel takes no draw here; a craftsman takes
    // one, and fails below 0.08.
    const success = !!member && (theme === 'wu' || random() >= FAILURE_CHANCE);
    return { teamName, member, name: member?.name ?? EMPTY_SEAT, success, value: 0 };
  });
  const [left, right] = sides;
  if (!left.member && !right.member) return null;
  const absent = sides.find(({ member }) => !member);
  // Somebody has to succeed: an unopposed member always does, and two who both fail try again.
  const isRetried = !left.success && !right.success;
  for (const side of sides) {
    if (!side.member) continue;
    // The retry succeeds without another failure draw. It also covers a lone member who failed,
    // since the empty side counts as unsuccessful.
    side.success ||= isRetried;
    // A score of 100 gives 85 to 115. The minimum of 1 keeps a success above a failure or an empty
    // seat, which stay at 0.
    if (side.success) side.value = Math.max(1, Math.round(side.member.score * (0.85 + 0.3 * random())));
  }
  // At least one side has a value of 1 or more by now, so a tie means that both succeeded.
  const isTied = left.value === right.value;
  // The deciding draw is taken only for a tie.
  const winner = (isTied ? random() < 0.5 : left.value > right.value) ? left : right;

  // The winner is settled before the text. A duel still takes one more draw below for who strikes
  // first, which shifts the numbers that later contests receive.
  const lines = [`第${slot + 1}场：${left.name} 对 ${right.name}。`];
  if (absent) lines.push(`${absent.teamName}本席空缺，对方不战而胜。`);
  else if (theme === 'wu') lines.push(...describeDuel(left, right, winner, random() < 0.5 ? left : right));
  else lines.push(...describeCraft(theme, left, right, isRetried));
  if (isTied) lines.push('双方评定相同，经加试由裁判决出胜负。');
  lines.push(`${winner.teamName}拿下本场。`);
  return {
    slot,
    leftSuccess: left.success,
    rightSuccess: right.success,
    leftQuality: getVerdict(theme, left),
    rightQuality: getVerdict(theme, right),
    leftValue: left.value,
    rightValue: right.value,
    winner: winner === left ? 'left' : 'right',
    lines,
  };
}
