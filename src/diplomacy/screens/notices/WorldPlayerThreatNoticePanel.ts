/*
 * Words a threat to the player according to its kind and opens it as a world notice card. The
 * texts come from the notice itself, except that an invasion with a known target also counts the
 * defenders there. Only an invasion gets the button that leads to the enemy army.
 */
import { openWorldNoticeCard, type WorldNoticeCard } from '../../../core/log/screens/openWorldNoticeCard';
import { formatShort, type Popup } from '../../../ui';
import type { PlayerThreatNotice } from '../../NpcWarRecord';
import { createPlayerSide } from '../../wars/sides';

type ThreatTexts = Pick<WorldNoticeCard, 'title' | 'summary' | 'detail' | 'hint'>;

function describeDefenders(cellId: string): string {
  // Drawn up when the card opens, so the numbers are those of the present moment and not of the
  // day the army set out.
  const defenders = createPlayerSide(cellId);
  return defenders
    ? `本宗此刻可迎战${defenders.memberIds.length}人，战力${formatShort(defenders.power, 1)}。`
    : '本宗此刻无人可以迎战。';
}

/**
 * The defaults replace fields that are undefined. The target cell has none, and without it the
 * line about the defenders is left out.
 */
function describeInvasion({
  targetCellId,
  attackerName,
  targetCellName = '领地',
  attackerLeaderName = '敌方领军者',
  attackerMemberCount = 1,
  attackerPower = 0,
}: PlayerThreatNotice): ThreatTexts {
  // The default covers a missing count and the maximum covers a count of 0, so the leader is
  // always included.
  const army = `${attackerLeaderName}率领${Math.max(1, attackerMemberCount)}人，军团战力${formatShort(attackerPower, 1)}。`;
  return {
    title: '敌 军 来 犯',
    summary: [`${attackerName}军团已经出兵`, `正向本宗${targetCellName}进军`],
    detail: targetCellId ? `${army}\n${describeDefenders(targetCellId)}` : army,
    hint: '点击“查看敌军”可追踪实时位置与朱砂红进攻路线',
  };
}

function describe(notice: PlayerThreatNotice): ThreatTexts {
  switch (notice.kind) {
    case 'invasion':
      return describeInvasion(notice);
    case 'subjugation':
      return {
        title: '山 门 失 守',
        summary: ['本宗总驻地失守', `暂奉${notice.attackerName}为宗主`],
        detail: '驻地、建筑与门人仍归本宗管理；\n此后每月上供三成灵石收入，余下七成自行支配。',
        hint: '可在宗主详情中选择“宣战独立”，立即脱离附庸并停止上供',
      };
    // Every kind other than the two above is worded as a declaration of war.
    default:
      return {
        title: '敌 宗 宣 战',
        summary: [`${notice.attackerName}正式向本宗宣战`, '双方自此进入交战状态'],
        detail: '对方已经公开敌意，\n后续可能从接壤边境向本宗任一领地发兵。',
        hint: '请留意边境动向，敌军真正出兵时还会再次示警',
      };
  }
}

/** Warns of a declaration of war, a marching army or the fall of the headquarters. `onView` follows `onAcknowledge`. */
export function openWorldPlayerThreatNoticePanel(
  notice: PlayerThreatNotice,
  { onAcknowledge, onView }: { onAcknowledge(): void; onView(): void },
): Popup {
  return openWorldNoticeCard({
    ...describe(notice),
    name: 'WorldPlayerThreatNoticePanel',
    onAcknowledge,
    view: notice.kind === 'invasion' ? { label: '查看敌军', run: onView } : undefined,
  });
}
