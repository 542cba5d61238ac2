/*
 * Turns a cave's record into the rows of its panel, one list for the cave's state and one for a
 * waiting contest. The describing functions choose the words and the block functions wrap them in
 * items, which draw when they are given a slot. An item may be empty where there is nothing to
 * show. The cave is only read here.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { scriptureIconView } from '../../../catalogs/screens/library/scriptureIconView';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import type { GameNode } from '../../../engine';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import {
  column,
  divider,
  formatNumber,
  grow,
  type Item,
  LING_SHI_ICON,
  palette,
  picture,
  row,
  text,
  wash,
} from '../../../ui';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { type CaveIncident, EXPLORATION_DAYS, WORLD_CAVE_EXPEDITION_MEMBER_LIMIT } from '../CaveIncident';
import { findCommittedTask, findOpponent, getOpponentName } from '../caveRecords';
import { WorldCaveIncidentService as Caves } from '../WorldCaveIncidentService';

const ICON_SIZE = 104;
const NAMED_FORCES = 3;

/**
 * The record type demands a name for each status, so a new status doesn't compile until it is
 * named here.
 */
const STATUS_NAMES: Readonly<Record<CaveIncident['status'], string>> = {
  protected: '护府阵法尚存',
  player_exploring: '洞府探索中',
  npc_resolving: '各方正在争夺',
  resolved: '本次机缘已结束',
};

export function cavePainting(parent: GameNode, isFaded = false): void {
  picture(parent, 'textures/world/world_cave_painting_v1', { width: 840, height: 380, greyscale: isFaded });
}

function describeTime(cave: CaveIncident): string {
  switch (cave.status) {
    case 'protected':
      // Rounded up, so 11.2 months read as 12 and a started month still counts.
      return `护阵消散：${Math.ceil(Caves.getRemainingProtectionMonths(cave))}个月`;
    case 'player_exploring':
      // Days beyond the full length are cut off, and a missing count reads as 0.
      return `探索：${Math.min(EXPLORATION_DAYS, cave.explorationDays ?? 0)}/${EXPLORATION_DAYS}日`;
    case 'npc_resolving':
      return '争夺结算：1个月';
    case 'resolved':
      // At least 1, so a settled cave that is still on show doesn't claim to have 0 months left.
      return `洞府隐没：${Math.max(1, Math.ceil(Caves.getRemainingDisappearMonths(cave)))}个月`;
  }
}

/**
 * After the settlement the count, rank and multiplier stored on the cave are shown. Before it, the
 * text names the forces that compete. The detail is left out when no force can come.
 */
function describeParties(cave: CaveIncident): [heading: string, detail?: string] {
  if (cave.explorationSettlementGranted) {
    const { explorationStrengthRank: rank, explorationStrengthMultiplier: multiplier = 1 } = cave;
    return [
      `入洞队伍：${cave.explorationParticipantCount}支`,
      `本宗实力：第${rank}名 · 灵石倍率×${multiplier.toFixed(2)}`,
    ];
  }
  const arrived = Caves.getArrivedNpcExpeditions(cave);
  // Forces that have arrived take precedence; until the first one has, those listed for the cave
  // are named instead.
  const parties = arrived.length > 0 ? arrived : cave.npcExpeditions;
  if (parties.length === 0) return ['暂无其他势力能够及时赶到'];
  // Names the first three and marks the rest with 等: five forces give three names and 等, three
  // forces give three names without it. A force missing from the catalogue appears by its id.
  const names = parties
    .slice(0, NAMED_FORCES)
    .map(({ forceId }) => getForceDefinition(forceId)?.name ?? forceId);
  return [`赶赴势力：${parties.length}家`, names.join('、') + (parties.length > NAMED_FORCES ? '等' : '')];
}

function describeOutcome(cave: CaveIncident): string {
  // The order matters: a written summary outranks the note about a team at work, and that outranks
  // the invitation to send one.
  if (cave.summary) return cave.summary;
  if (Caves.hasActivePlayerTask(cave)) return '本宗探索队正在行动';
  return cave.status === 'protected'
    ? `派遣本宗成员前往洞府（每宗最多${WORLD_CAVE_EXPEDITION_MEMBER_LIMIT}人）`
    : '';
}

function statusLine(status: string, time: string, isLive: boolean): Item {
  return slot =>
    row(slot, { padding: { x: 12 } }, [
      grow(slot =>
        text(slot, status, {
          style: 'heading',
          align: 'left',
          color: isLive ? palette.cinnabar : palette.inkSoft,
        }),
      ),
      slot => text(slot, time, { style: 'label' }),
    ]);
}

function paragraph(value: string): Item {
  return slot => text(slot, value, { wrap: true, lineHeight: 46 });
}

function partiesBlock(heading: string, detail?: string): Item {
  return slot =>
    column(slot, { gap: 8, padding: 22, background: wash(palette.gold) }, [
      slot => text(slot, heading, { style: 'label' }),
      detail !== undefined && (slot => text(slot, detail)),
    ]);
}

function rewardBlock(icon: Item, value: string): Item {
  return slot =>
    row(slot, { gap: 28, padding: { x: 28, y: 18 }, background: wash(palette.jade) }, [
      icon,
      grow(slot => text(slot, value, { style: 'heading', align: 'left', color: palette.jade })),
    ]);
}

function mainReward(caption: string, cave: CaveIncident): Item {
  // A scripture missing from the catalogue costs only the icon, since the caption takes grade and
  // name from the cave itself.
  const scripture = getScriptureDefinition(cave.rewardScriptureId);
  return rewardBlock(
    scripture && (slot => scriptureIconView(slot, scripture, ICON_SIZE)),
    `${caption}｜${GRADE_NAMES[cave.rewardGrade]}《${cave.rewardScriptureName}》`,
  );
}

/**
 * Without a stored reward this reads 灵石×0; 6000 reads 灵石×6,000.
 */
function paidReward({ explorationLingShiReward = 0 }: CaveIncident): Item {
  return rewardBlock(
    slot => picture(slot, LING_SHI_ICON, { width: ICON_SIZE, height: ICON_SIZE }),
    `探索所得｜灵石×${formatNumber(explorationLingShiReward)}`,
  );
}

export function listStateItems(cave: CaveIncident): Item[] {
  const isLive = cave.status !== 'resolved';
  // The whole length of the protection, from appearance to opening, and not what remains of it,
  // which `describeTime` shows.
  const months = Math.round(cave.opensAtMonth - cave.appearedAtMonth);
  return [
    slot => cavePainting(slot, !isLive),
    statusLine(STATUS_NAMES[cave.status], describeTime(cave), isLive),
    divider(),
    paragraph(`${GRADE_NAMES[cave.grade]}洞府现世，护阵维持${months}个月\n及时赶到的宗门将同时入府争夺`),
    partiesBlock(...describeParties(cave)),
    cave.explorationSettlementGranted ? paidReward(cave) : mainReward('已知机缘', cave),
    paragraph(describeOutcome(cave)),
  ];
}

function describeStrength(count: number, power: number): string {
  // Power is rounded and shown as at least 1, so 1234.6 becomes 1,235 and 0 becomes 1. The head
  // count is shown as it is.
  return `人数 ${count}人　总战力 ${formatNumber(Math.max(1, Math.round(power)))}`;
}

function ownPartyBlock(cave: CaveIncident): Item {
  // Without a committed task the block is left out of the list. Otherwise the power is that of the
  // attached members in the task's formation, not a plain sum made here.
  const task = findCommittedTask(cave);
  if (!task) return null;
  const ids = TaskDispatchService.listAttachedMembers(task).map(({ id }) => id);
  const power = TaskDispatchService.getTeamCombatPower(ids, task.teamFormationTemplateId);
  return partiesBlock('本宗探索队', describeStrength(ids.length, power));
}

export function listContestItems(cave: CaveIncident): Item[] {
  // If no opponent is found, the block still appears, with 0 people and a power of 1.
  const { memberIds = [], power = 0 } = findOpponent(cave) ?? {};
  return [
    slot => cavePainting(slot),
    statusLine('遭遇外宗', '可收起稍后处理', true),
    divider(),
    paragraph(`${getOpponentName(cave, '外来宗门')}准备夺取本宗刚刚发现的机缘`),
    partiesBlock('对方探索队', describeStrength(memberIds.length, power)),
    ownPartyBlock(cave),
    mainReward('争夺目标', cave),
    paragraph('抢夺：开战，关系降低1～5点\n避让：放弃机缘，不扣关系'),
  ];
}
