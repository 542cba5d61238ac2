/*
 * Lists the presets in a popup where they can be edited or dissolved, and holds the question asked
 * before dissolving. With no presets the editor for a new one opens instead of an empty list. The
 * rows work on the array read when the popup opens. confirmDissolving also serves the editor, so
 * it closes whichever popup is open, waits for the answer and only then removes the preset.
 */
import { clamp } from '../../../base/rounding';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import {
  button,
  column,
  confirm,
  getPopupSizeFor,
  grow,
  palette,
  row,
  text,
  wash,
  windowedList,
} from '../../../ui';
import type { DeploymentPresetView } from '../../deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../deployment/DianjiangPlatformRepository';
import type { DeploymentPopups } from './DeploymentPopups';
import { backButton } from './deploymentPieces';
import { showPresetEditor } from './presetEditor';
import { formatTeamNumber } from './presetTexts';

const ROW_HEIGHT = 100;
/** With fewer rows the title band would be squashed. */
const VISIBLE_ROWS = { least: 3, most: 6 };
/**
 * Room for the back button and the spacing under the list, added to the height of the rows.
 */
const HEIGHT_BELOW_LIST = 120;
const ROW_BUTTON = { width: 124, size: 30 };

/** The question takes the place of the open popup. */
export async function confirmDissolving(
  popups: DeploymentPopups,
  preset: DeploymentPresetView,
): Promise<void> {
  // Must come before the question, which would otherwise share the screen with a popup about a
  // team that may soon be gone. The popup stays closed after a "no" as well.
  popups.closePopup();
  const isConfirmed = await confirm({
    owner: popups.owner,
    title: '解散编队',
    text: `确定解散“${preset.name}”吗？\n只删除编队预设，不影响任何成员状态。`,
    yes: '确认解散',
    no: '取 消',
    danger: true,
  });
  if (!isConfirmed) return;
  // The repository has the last word, as the preset may have been sent out or removed while the
  // question was open. Its answer picks the message.
  const isRemoved = DianjiangPlatformRepository.removePreset(preset.id);
  ToastCenter.show(isRemoved ? `${preset.name}已解散` : '编队正在行动或已不存在，返宗后方可解散');
}

/** Without presets, opens the editor for the first one instead. */
export function showManagementPopup(popups: DeploymentPopups): void {
  const presets = DianjiangPlatformRepository.listPresets();
  if (presets.length === 0) {
    showPresetEditor(popups, null);
    return;
  }
  // Two presets still get 3 rows, 3 × 100 + 120 = 420, while eight get 6 rows, 720, and are
  // scrolled.
  const rowCount = clamp(presets.length, VISIBLE_ROWS.least, VISIBLE_ROWS.most);
  const popup = popups.openPopup('PresetManagement', {
    title: '管理编队',
    width: 900,
    ...getPopupSizeFor(rowCount * ROW_HEIGHT + HEIGHT_BELOW_LIST),
  });
  const drawCell = (cell: GameNode, index: number) => {
    const preset = presets[index];
    const background = wash(palette.gold, index % 2 === 0 ? 0.14 : 0.04);
    // The promise is dropped on purpose with `void`: a button's handler has nothing to do once the
    // question is answered.
    const dissolve = () => void confirmDissolving(popups, preset);
    row(cell, { padding: { x: 16 }, gap: 14, background }, [
      grow(slot => text(slot, `${formatTeamNumber(index + 1)}\u3000${preset.name}`, { style: 'label' })),
      slot => text(slot, `${preset.memberIds.length}人`, { style: 'detail', color: palette.inkSoft }),
      slot =>
        button(slot, '整编', () => showPresetEditor(popups, preset.id), { ...ROW_BUTTON, kind: 'plain' }),
      slot => button(slot, '解散', dissolve, { ...ROW_BUTTON, kind: 'danger' }),
    ]);
  };
  column(popup.content, { gap: 20 }, [
    grow(slot => windowedList(slot, { count: presets.length, rowHeight: ROW_HEIGHT, gap: 0, drawCell })),
    backButton('返 回', () => popup.close()),
  ]);
}
