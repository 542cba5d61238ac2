/*
 * Shows the deployment presets in a popup and hands the chosen one to the caller. Each row counts
 * how many of the preset's members can be sent now, which sets its text and color. Nothing is
 * loaded here; the caller decides what to do with members who are unavailable.
 */
import { clamp } from '../../../base/rounding';
import type { GameNode } from '../../../engine';
import { getMemberListHeight } from '../../../members/screens/memberList';
import { MEMBER_ROW_HEIGHT, memberRow } from '../../../members/screens/memberRow';
import type { DeploymentPresetView } from '../../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';
import { buttonRow, fixed, openColumnPopup, palette, text, windowedList } from '../../../ui';
import { TaskDispatchService } from '../../TaskDispatchService';

const WIDTH = 840;
/**
 * The list is as high as its presets need within these bounds: 1 preset gets room for 2 rows, 4
 * get 4, and 9 get 6.
 */
const MIN_ROWS_IN_VIEW = 2;
const MAX_ROWS_IN_VIEW = 6;

/** A preset is shown with its leader's portrait. */
function presetRow(parent: GameNode, preset: DeploymentPresetView, choose: () => void): void {
  const members = DianjiangPlatformRepository.getMembers(preset);
  // With 5 members of whom 1 is refused, the row reads 可用4人 in cinnabar. It can still be tapped.
  const available = members.filter(
    member => !TaskDispatchService.getDispatchUnavailableReason(member),
  ).length;
  const isReady = available === members.length;
  memberRow(parent, members[0] ?? null, {
    name: `Preset_${preset.id}`,
    title: preset.name,
    tag: null,
    detail: `${members.length}人 · ${isReady ? '全员可用' : `可用${available}人`}`,
    detailColor: isReady ? palette.jade : palette.cinnabar,
    columns: ['调用'],
    onTap: choose,
  });
}

/** Lists the deployment presets; the popup closes when one is chosen. */
export function openPresetPicker(
  owner: GameNode,
  presets: readonly DeploymentPresetView[],
  choose: (preset: DeploymentPresetView) => void,
): void {
  const drawCell = (cell: GameNode, index: number) =>
    presetRow(cell, presets[index], () => {
      // Closes first, so that a message shown by the caller's callback doesn't appear beneath this
      // popup. The variable is assigned further down, which is fine because this runs on a tap.
      popup.close();
      choose(presets[index]);
    });
  const popup = openColumnPopup(
    { owner, name: 'DispatchPresetPicker', title: '调用点将台编队', width: WIDTH },
    [
      slot => text(slot, '只载入当前可出征成员，不会修改原编队', { style: 'caption' }),
      fixed(getMemberListHeight(clamp(presets.length, MIN_ROWS_IN_VIEW, MAX_ROWS_IN_VIEW)), slot =>
        windowedList(slot, { count: presets.length, rowHeight: MEMBER_ROW_HEIGHT, gap: 10, drawCell }),
      ),
      slot => buttonRow(slot, [{ label: '返 回', name: 'Cancel', kind: 'plain', run: () => popup.close() }]),
    ],
  );
}
