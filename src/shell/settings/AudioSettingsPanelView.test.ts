/*
 * Operates the settings panel with taps and drags on the overlay, and reads the outcome from the
 * text on screen, the state of the services and spies. Each test begins with a newly started game
 * without pictures and opens the panel through its gear button, either as in a running game or as
 * in the menu.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { ToastCenter } from '../../core/log/ToastCenter';
import { SaveFiles } from '../../core/save/files/SaveFiles';
import { GameSaveService } from '../../core/save/GameSaveService';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { MemoryTextDriver } from '../../core/storage/MemoryTextDriver';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Input, SceneDirector } from '../../engine';
import { currentSave, findShown, play, readScreen, startGame, tap } from '../../testing';
import { GameAudioService } from '../GameAudioService';
import { AudioSettingsPanelView } from './AudioSettingsPanelView';

beforeEach(() => startGame({ pictures: false }));

const open = async (inGame: boolean) => {
  AudioSettingsPanelView.attachLauncher(SceneDirector.overlay, 440, 1080, 108, SceneDirector.overlay, inGame);
  await tap('AudioSettingsButton');
};

describe('settings panel', () => {
  it('opens without a single picture and holds the clock until it is closed', async () => {
    await open(true);
    expect(GameTimeService.isPauseRequested()).toBe(true);
    await tap('存档');
    // Let go twenty units from where it began, this press leaves the panel open; the next one,
    // released in place, closes it.
    Input.press(0, 1190);
    Input.release(0, 1170);
    expect(findShown('AudioSettingsPanel')).not.toBeNull();
    Input.press(0, 1190);
    Input.release(0, 1190);
    expect(findShown('AudioSettingsPanel')).toBeNull();
    expect(GameTimeService.isPauseRequested()).toBe(false);
    await tap('AudioSettingsButton');
    // The panel was closed on the save page, yet it opens on the sound page again.
    expect(readScreen()).toContain('背景音乐');
    await tap('CloseButton');
    SceneDirector.overlay.getChild('AudioSettingsPanel')!.destroy();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('writes a volume when the drag ends, not during it', async () => {
    await open(false);
    const save = vi.spyOn(GameAudioService, 'saveSettings');
    const { x, y, width, height } = findShown('Slider')!.worldBounds();
    const middle = y + height / 2;
    const knobRadius = height / 2;
    Input.press(x + knobRadius, middle);
    // The middle of the knob travels from one radius inside the left end to one radius inside the
    // right. With a width of 400 and a height of 40, a share of 0.75 lies at x + 20 + 270.
    for (const share of [0.2, 0.4, 0.75])
      Input.move(x + knobRadius + share * (width - 2 * knobRadius), middle);
    expect(save).not.toHaveBeenCalled();
    expect(readScreen()).toContain('75%');
    Input.release(x + knobRadius + 0.75 * (width - 2 * knobRadius), middle);
    expect(save).toHaveBeenCalledTimes(1);
    expect(GameAudioService.getSettings().musicVolume).toBeCloseTo(0.75);
    await tap('恢复默认');
    expect(readScreen()).toContain('50%');
  });

  it('edits notification settings in a game, and shows them read-only in the menu', async () => {
    await open(false);
    await tap('通知');
    expect(readScreen()).toContain('进入存档设置');
    // Without a game neither this tap nor the reset may change anything, so the mode stays
    // 'popup'.
    await tap('不提示');
    await tap('恢复默认');
    expect(NotificationSettingsService.getMode('warDeclaration')).toBe('popup');
    await tap('CloseButton');
    // The gear button keeps the menu mode it was created with, and `attachLauncher` would merely
    // move it, so it has to go before the panel can open in game mode.
    SceneDirector.overlay.destroyChildren();

    await open(true);
    await tap('通知');
    await tap('不提示');
    expect(NotificationSettingsService.getMode('warDeclaration')).toBe('record');
    expect(readScreen()).toContain('4/5项通知开启');
    await tap('Toggle');
    expect(readScreen()).toContain('整类已关闭');
    // Tapped while the whole group is off, this must have no effect: the count is still 4/5 once
    // the group is on again.
    await tap('右下提示');
    await tap('Toggle');
    expect(readScreen()).toContain('4/5项通知开启');
    await tap('机缘与盛会');
    expect(readScreen()).not.toContain('敌宗宣战');
    expect(readScreen()).toContain('洞府现世');
  });

  it('saves once for two quick taps and shows the result on the button', async () => {
    const toasts = vi.spyOn(ToastCenter, 'show');
    const write = vi.spyOn(RuntimeSaveSync, 'flushToDiskImmediately').mockResolvedValue();
    await open(true);
    await tap('存档');
    Input.tap(findShown('手 动 存 档')!);
    // The second tap meets the busy button, so no second write may follow.
    await tap('正 在 存 档……', 0.1);
    expect(write).toHaveBeenCalledTimes(1);
    expect(toasts).toHaveBeenLastCalledWith('手动存档成功', true);
    await play(1);
    write.mockRejectedValue(new Error('disk full'));
    await tap('存 档 成 功', 0.1);
    // The first save's result would have been cleared by now.
    await play(1.2);
    expect(readScreen()).toContain('存档失败，点击重试');
    await play(0.5);
    expect(readScreen()).toContain('手 动 存 档');
    expect(readScreen()).toContain('仅安卓可上传');
  });

  it('claims no stored game where the browser denies storage', async () => {
    const save = currentSave();
    GameSaveService.startOver(new SaveFiles(() => new MemoryTextDriver()));
    // The same game is put back after the restart, so that there is something to save while the
    // storage exists in memory only.
    GameSaveService.replaceCurrentSave(save);
    const toasts = vi.spyOn(ToastCenter, 'show');
    await open(true);
    await tap('存档');
    await tap('手 动 存 档', 0.1);
    // Comparing the full list of calls also rules out a success message beside the warning.
    expect(toasts.mock.calls).toEqual([[GameSaveService.getStorageWarning(), true]]);
    expect(readScreen()).toContain('存档失败，点击重试');
    expect(readScreen().join()).toContain('本地保存：无');
  });
});
