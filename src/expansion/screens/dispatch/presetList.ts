/*
 * Draws the saved teams as rows that can be chosen whole. The list is read once per call, and each
 * visible row looks up its members and works out whether the team can leave. That one reason, or
 * null, decides the row's texts and is repeated in the toast when a refused row is tapped.
 */
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { MEMBER_ROW_HEIGHT, memberRow } from '../../../members/screens/memberRow';
import { sumPower } from '../../../members/stats/CombatPowerService';
import { getBusyMark } from '../../../tasks/screens/dispatch/busyMarks';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { DeploymentPresetView } from '../../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';
import { palette, windowedList } from '../../../ui';
import { isAvailable } from './DispatchPanel';
import { formatPower } from './fighters';

export interface PresetListStyle {
  readonly chosenId: string | undefined;
  /** The largest team. */
  readonly limit: number;
  choose(preset: DeploymentPresetView): void;
}

/** A preset sets out whole or not at all. */
function getRefusal(members: readonly DiscipleRecord[], limit: number): string | null {
  // Size is checked before availability, so a team that is too large is told the limit even if
  // some members are busy. A team of exactly the limit passes.
  if (members.length > limit) return `不可直接前往 · 洞府探险每宗最多${limit}人`;
  if (members.length === 0) return '不可直接出征 · 编队中已无有效成员';
  const busy = members.filter(member => !isAvailable(member));
  if (busy.length === 0) return null;
  const mark = getBusyMark(TaskDispatchService.checkAvailability(busy[0])!);
  // With 5 members of whom 2 are busy this reads 3/5, and only the first busy one is named.
  return `可出征 ${members.length - busy.length}/${members.length} · ${busy[0].name}：${mark}`;
}

function presetRow(parent: GameNode, preset: DeploymentPresetView, style: PresetListStyle): void {
  const members = DianjiangPlatformRepository.getMembers(preset);
  // If the saved leader is no longer among the members, the first member stands in, and an empty
  // team has none.
  const leader = members.find(({ id }) => id === preset.leaderId) ?? members.at(0) ?? null;
  const reason = getRefusal(members, style.limit);
  const leaderLine = `队长 ${leader?.name ?? '暂无'}`;
  memberRow(parent, leader, {
    name: `Preset_${preset.id}`,
    title: preset.name,
    tag: `${members.length}人`,
    detail: reason ? leaderLine : `整队战力 ${formatPower(Math.max(1, sumPower(members)))} · 全员可出征`,
    detailColor: reason ? undefined : palette.jade,
    columns: reason ? [] : [leaderLine],
    reason,
    isChosen: preset.id === style.chosenId,
    onTap: () => style.choose(preset),
    onRefused: () => ToastCenter.show(`${preset.name}：${reason}`),
  });
}

/** The deployment presets, each with its leader's portrait. Fills a `grow` slot. */
export function presetList(parent: GameNode, style: PresetListStyle): void {
  const presets = DianjiangPlatformRepository.listPresets();
  windowedList(parent, {
    count: presets.length,
    rowHeight: MEMBER_ROW_HEIGHT,
    gap: 10,
    emptyText: '点将台尚未建立任何出征编队',
    drawCell: (cell, index) => presetRow(cell, presets[index], style),
  });
}
