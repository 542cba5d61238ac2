/*
 * Builds the page that shows the current progress and offers a local save and a cloud upload. Each
 * button has a ReportingAction that holds its status, and a change of status runs `refresh`, which
 * redraws the progress text and both buttons. Both actions write the running game to disk first;
 * the upload then sends the slot of the current save. While one action runs, both buttons are
 * disabled, so the two don't overlap. The page can be destroyed during a wait, so the code checks
 * `node.isValid` before it touches the page again.
 */
import { succeededOrToast } from '../../core/log/succeededOrToast';
import { ToastCenter } from '../../core/log/ToastCenter';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../core/time/GameTimeService';
import { GameNode } from '../../engine';
import { startTimer } from '../../engine/Timers';
import { type Button, button, palette, text } from '../../ui';
import { TapTapCloudSaveService } from '../services/cloud/TapTapCloudSaveService';
import { ReportingAction } from './ReportingAction';
import { CONTENT_WIDTH, PAGE_TOP, pageHints, type SettingsPage, settingsCard } from './settingsCard';

const GAP = 24;
const PROGRESS_HEIGHT = 280;
const LOCAL_HEIGHT = 316;
const CLOUD_HEIGHT = 360;

const LOCAL_TEXTS = {
  idle: '手 动 存 档',
  running: '正 在 存 档……',
  success: '存 档 成 功',
  failed: '存档失败，点击重试',
};
const CLOUD_TEXTS = {
  idle: '上 传 云 端',
  running: '正 在 上 传……',
  success: '上 传 成 功',
  failed: '上传失败，点击重试',
};

/**
 * With 'h23' the hours run from 00 to 23, so midnight reads 00 and not 24.
 */
const wholeTime = new Intl.DateTimeFormat('zh-CN', {
  dateStyle: 'short',
  timeStyle: 'medium',
  hourCycle: 'h23',
});

/**
 * Needs both a running game and a current save; if either is missing, the text tells how to get
 * there. A save that has not been stored yet has null as its time and shows "无".
 */
function describeProgress(isAvailable: boolean): string {
  const save = getCurrentSave();
  if (!isAvailable || !save) return '当前未进入存档\n\n进入游戏后，可在此保存进度或上传云端。';
  const storedAt = GameSaveService.getStoredAt();
  const stored = storedAt === null ? '无' : wholeTime.format(storedAt);
  return `宗门等阶：${save.sect.level}阶    ${GameTimeService.formatDetailedDate()}\n\n本地保存：${stored}`;
}

/** Ignores taps while the button is disabled. */
function wideButton(parent: GameNode, action: () => void): (label: string, usable: boolean) => void {
  // The button stays dead until the first `refresh` has given it a label and a state.
  let isUsable = false;
  const made: Button = button(parent, '', () => isUsable && action(), {
    y: -230,
    width: 640,
    height: 96,
  });
  return (label, usable) => {
    isUsable = usable;
    made.setLabel(label);
    made.setEnabled(usable);
  };
}

/** The save page: the time of the last write, and two ways to save now. */
export function buildSavePage(parent: GameNode, isAvailable: () => boolean): SettingsPage {
  const node = parent.addChild(new GameNode('SavePage'));
  // The timer may outlive the page, and its callback would then redraw destroyed nodes.
  const after = (callback: () => void, seconds: number) =>
    void startTimer(() => node.isValid && callback(), seconds);
  // The arrow function is needed because `refresh` is a constant declared further down. Passing it
  // directly would read it before it has a value and throw.
  const local = new ReportingAction(() => refresh(), after);
  const cloud = new ReportingAction(() => refresh(), after);

  const progress = settingsCard(node, '当前进度', '', PAGE_TOP, PROGRESS_HEIGHT);
  const progressText = text(progress.node, '', {
    x: progress.left,
    y: -168,
    width: CONTENT_WIDTH - 88,
    height: 150,
    align: 'left',
    style: 'body',
    lineHeight: 42,
    wrap: true,
  });
  // The cards are stacked downwards with a gap of 24: 540 for the progress, 540 - 280 - 24 = 236
  // for the local card, and 236 - 316 - 24 = -104 for the cloud card.
  const localTop = PAGE_TOP - PROGRESS_HEIGHT - GAP;
  // Read once while the page is built. A warning replaces the hint on the local card and also
  // makes `saveCurrentGame` give up before it writes.
  const warning = GameSaveService.getStorageWarning();
  const localHint = warning ?? '保存当前游戏进度，方便下次继续修行。\n保存时会同步时间与全部玩法状态。';
  const localCard = settingsCard(node, '本地存档', localHint, localTop, LOCAL_HEIGHT);
  const showLocal = wideButton(localCard.node, () => void saveCurrentGame());
  const cloudTop = localTop - LOCAL_HEIGHT - GAP;
  const cloudHint = '将当前存档上传至 TapTap 云端。\n上传前会自动完成一次本地保存。';
  const cloudCard = settingsCard(node, '云端备份', cloudHint, cloudTop, CLOUD_HEIGHT);
  const showCloud = wideButton(cloudCard.node, () => void uploadCurrentSave());
  const isCloudSupported = TapTapCloudSaveService.isSupported();
  text(cloudCard.node, isCloudSupported ? '使用当前 TapTap 账号备份' : 'TapTap 云存档仅在安卓游戏内提供', {
    y: -LOCAL_HEIGHT + 4,
    style: 'caption',
    color: palette.inkSoft,
  });
  pageHints(node)(['本地存档保存到当前设备，云端备份需手动上传。', '存档与上传完成后，按钮会显示操作结果。']);

  const refresh = () => {
    if (!node.isValid) return;
    const available = isAvailable();
    progressText.text = describeProgress(available);
    const isBusy = local.status === 'running' || cloud.status === 'running';
    // The label follows the button's own status, while its use depends on both actions. During an
    // upload this button still reads "手 动 存 档", but is disabled.
    showLocal(available ? LOCAL_TEXTS[local.status] : '游戏中可手动存档', available && !isBusy);
    // The missing game is checked first, so outside a game an unsupported device gets the same
    // label as a supported one.
    if (!available) showCloud('游戏中可上传云端', false);
    else if (!isCloudSupported) showCloud('仅安卓可上传', false);
    else showCloud(CLOUD_TEXTS[cloud.status], !isBusy);
  };

  const saveCurrentGame = async () => {
    // Comes before the first `await`, so the buttons are already disabled when the tap handler
    // returns.
    local.begin();
    if (warning !== null) {
      ToastCenter.show(warning, true);
      local.report('failed');
      return;
    }
    try {
      await RuntimeSaveSync.flushToDiskImmediately();
      if (!node.isValid) return;
      ToastCenter.show('手动存档成功', true);
      local.report('success');
    } catch (error) {
      // Logged before the page is checked, so a failure leaves a trace even if the player has
      // closed the page.
      console.warn('[AudioSettingsPanelView] 手动存档失败:', error);
      if (!node.isValid) return;
      ToastCenter.show(GameSaveService.getLoadErrorMessage(error, '手动存档失败，请重试'), true);
      local.report('failed');
    }
  };

  const uploadCurrentSave = async () => {
    cloud.begin();
    try {
      // The upload has to follow the write, or the cloud would receive the progress of an earlier
      // save.
      await RuntimeSaveSync.flushToDiskImmediately();
      const save = getCurrentSave();
      if (!save) throw new Error('当前存档不存在');
      const result = await TapTapCloudSaveService.uploadSlot(save.slotId);
      if (!node.isValid) return;
      // A refused upload comes back as a result that is not ok, whereas a thrown error goes to the
      // `catch` below. Both end in 'failed' on the button.
      if (succeededOrToast(result, { highlight: true })) ToastCenter.show(result.value.message, true);
      cloud.report(result.ok ? 'success' : 'failed');
    } catch (error) {
      console.warn('[AudioSettingsPanelView] 上传云存档失败:', error);
      if (!node.isValid) return;
      // A thrown value that is no Error, or an Error without a message, falls back to the general
      // text.
      ToastCenter.show((error instanceof Error && error.message) || '云存档上传失败，请重试', true);
      cloud.report('failed');
    }
  };
  return { node, refresh };
}
