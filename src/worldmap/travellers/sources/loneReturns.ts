/*
 * Shows members who travel home by themselves, each with a minor marker that follows the retreat's
 * own progress. The retreat entry gives the end points, the reason and the roster index, while the
 * member is looked up separately for the marker and again for a tap. Reason and source select the
 * texts, and those who come from a battle get a small offset at first, so that they do not all
 * walk on the same spot.
 */
import type { MapPoint } from '../../../base/MapPoint';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { isFallen } from '../../../members/membership';
import {
  BRANCH_SOURCE_PREFIX,
  findRetreatingMember,
  getDetachedCombatRetreatProgress,
} from '../../../tasks/dispatch/retreats';
import { TaskRepository } from '../../../tasks/TaskRepository';
import type { DetachedRetreatEntry } from '../../../tasks/TaskSection';
import type { WorldMapTilePreview } from '../../WorldMapTilePreview';
import { walk } from '../motion';
import type { Traveller, TravellerSource } from '../Traveller';

const TEXTS = {
  branch: { marker: '返总驻地', title: '返回总驻地', subtitle: '从分舵调回', status: '正在返回总驻地' },
  recalled: { marker: '单独返程', title: '独自返宗', subtitle: '主动召回', status: '正在单独返程' },
  defeated: { marker: '重伤返程', title: '独自返宗', subtitle: '战斗撤离', status: '负伤返宗途中' },
} as const;
const SUMMARY = '此标记对应宗门真实成员，返宗后状态会继续写回本人资料。';
const DOT_COLORS = { recalled: 0xab7b37, defeated: 0xa45848 } as const;

/** Members who leave a battle start on their team's side of it, and join the straight line after this share. */
const SPREAD_SHARE = 0.12;
const SPREAD_LEFT = 96;
const SPREAD_STEP = 8;

/**
 * A source id with the branch prefix outranks the kind, and an entry without a kind is treated as
 * defeated.
 */
function getTexts({ sourceTaskId, kind = 'defeated' }: DetachedRetreatEntry) {
  return TEXTS[sourceTaskId.startsWith(BRANCH_SOURCE_PREFIX) ? 'branch' : kind];
}

function walkHome(retreat: DetachedRetreatEntry): (month: number) => MapPoint {
  const from = { x: retreat.originMapX, y: retreat.originMapY };
  const to = { x: retreat.destinationMapX, y: retreat.destinationMapY };
  const getProgress = (month: number) => getDetachedCombatRetreatProgress(retreat, month);
  const locate = walk(from, to, getProgress);
  // Whoever was recalled outside a battle has no side to start from and keeps to the straight
  // line.
  if (retreat.kind === 'recalled' && !retreat.fromCombat) return locate;
  // Five heights, repeated along the roster: index 0 gives -16, index 2 gives 0, index 4 gives 16,
  // and index 5 starts again at -16.
  const rise = SPREAD_STEP * ((retreat.rosterIndex % 5) - 2);
  return month => {
    const { x, y } = locate(month);
    // Fades from 1 at the start to 0 at a progress of 0.12: at 0.06 it is 0.5, which puts the
    // member 48 units left of the line. The lower bound of 0 keeps the offset from growing to the
    // other side afterwards.
    const spread = Math.max(0, 1 - getProgress(month) / SPREAD_SHARE);
    return { x: x - SPREAD_LEFT * spread, y: y - rise * spread };
  };
}

function openDetachedRetreatMember(retreat: DetachedRetreatEntry, { panels }: WorldMapTilePreview): void {
  // The member may have got home since the listing, so a failed lookup is answered with a toast.
  const member = findRetreatingMember(retreat);
  if (!member) {
    ToastCenter.show('该成员已经结束返程', true);
    return;
  }
  const { title, subtitle, status } = getTexts(retreat);
  panels.openWorldMember(member, { title: `${member.name} · ${title}`, subtitle, status, summary: SUMMARY });
}

function toTraveller(retreat: DetachedRetreatEntry, map: WorldMapTilePreview): Traveller | null {
  const person = findRetreatingMember(retreat);
  if (!person || isFallen(person)) return null;
  return {
    key: `detached:${retreat.id}`,
    camp: 'player_side',
    dotColor: DOT_COLORS[retreat.kind ?? 'defeated'],
    locate: walkHome(retreat),
    describe: () => ({ person, isMinor: true, status: getTexts(retreat).marker }),
    open: () => openDetachedRetreatMember(retreat, map),
  };
}

/** Members who walk home alone: downed in a battle, recalled from a team, or called back from a branch. */
export const loneReturns: TravellerSource = {
  name: 'LoneReturns',
  limit: 6,
  isAlwaysDetailed: true,
  // The roster is watched as well as the board, because a fallen member loses the marker even if
  // the retreat entry remains.
  watch: relist => [TaskRepository.onBoardChanged(relist), DiscipleRepository.onChanged(relist)],
  list: map => TaskRepository.listDetachedRetreats().flatMap(retreat => toTraveller(retreat, map) ?? []),
};
