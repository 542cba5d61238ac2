import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ToastCenter } from '../../core/log/ToastCenter';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Assets, Engine, Input, SceneDirector } from '../../engine';
import { findShown, readScreen, tapOn } from '../../testing/testScreen';
import { startTestSect } from '../../testing/testSect';
import { GameAudioService } from '../GameAudioService';
import { NotificationSettingsService } from '../services/NotificationSettingsService';
import { AudioSettingsPanelView } from './AudioSettingsPanelView';

let now = 0;

/** Well apart from the tap before. */
function tap(what: string, apartMs = 1000): void {
  now += apartMs;
  tapOn(what);
}

const step = async (seconds: number) => {
  for (let passed = 0; passed < seconds; passed += 0.1) Engine.step(0.1);
  await new Promise(resolve => setTimeout(resolve, 0));
};

beforeEach(() => {
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  vi.spyOn(Assets, 'loadFrame').mockResolvedValue(null);
  vi.spyOn(Assets, 'loadSound').mockResolvedValue(null);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  Engine.bootHeadless();
  startTestSect();
});

afterEach(() => {
  SceneDirector.clear();
  vi.restoreAllMocks();
});

const open = async (inGame: boolean) => {
  AudioSettingsPanelView.attachLauncher(SceneDirector.overlay, 440, 1080, 108, SceneDirector.overlay, inGame);
  tap('AudioSettingsButton');
  await step(0.3);
};

describe('settings panel', () => {
  it('opens without a single picture and holds the clock until it is closed', async () => {
    await open(true);
    expect(GameTimeService.isPauseRequested()).toBe(true);
    tap('存档');
    Input.press(0, 1190);
    Input.release(0, 1170);
    expect(findShown('AudioSettingsPanel')).toBeDefined();
    Input.press(0, 1190);
    Input.release(0, 1190);
    expect(findShown('AudioSettingsPanel')).toBeUndefined();
    expect(GameTimeService.isPauseRequested()).toBe(false);
    tap('AudioSettingsButton');
    expect(readScreen()).toContain('背景音乐');
    tap('CloseButton');
    SceneDirector.overlay.getChild('AudioSettingsPanel')!.destroy();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('writes a volume when the drag ends, not on the way', async () => {
    await open(false);
    const save = vi.spyOn(GameAudioService, 'saveSettings');
    const { x, y, width, height } = findShown('Slider')!.worldBounds();
    const middle = y + height / 2;
    Input.press(x + 30, middle);
    for (const share of [0.2, 0.4, 0.75]) Input.move(x + 30 + share * (width - 60), middle);
    expect(save).not.toHaveBeenCalled();
    expect(readScreen()).toContain('75%');
    Input.release(x + 30 + 0.75 * (width - 60), middle);
    expect(save).toHaveBeenCalledTimes(1);
    expect(GameAudioService.getSettings().musicVolume).toBeCloseTo(0.75);
    tap('恢复默认');
    expect(readScreen()).toContain('50%');
  });

  it('changes notices where a game runs, and only shows them elsewhere', async () => {
    await open(false);
    tap('通知');
    expect(readScreen()).toContain('进入存档设置');
    tap('不提示');
    tap('恢复默认');
    expect(NotificationSettingsService.getMode('warDeclaration')).toBe('popup');
    tap('CloseButton');
    SceneDirector.overlay.destroyChildren();

    await open(true);
    tap('通知');
    tap('不提示');
    expect(NotificationSettingsService.getMode('warDeclaration')).toBe('record');
    expect(readScreen()).toContain('4/5项通知开启');
    tap('Toggle');
    expect(readScreen()).toContain('整类已关闭');
    tap('右下提示');
    tap('Toggle');
    expect(readScreen()).toContain('4/5项通知开启');
    tap('机缘与盛会');
    expect(readScreen()).not.toContain('敌宗宣战');
    expect(readScreen()).toContain('洞府现世');
  });

  it('saves once for two quick taps and says on the button how it went', async () => {
    const toasts = vi.spyOn(ToastCenter, 'show');
    const write = vi.spyOn(RuntimeSaveSync, 'flushToDiskImmediately').mockResolvedValue();
    await open(true);
    tap('存档');
    tap('手 动 存 档');
    tap('正 在 存 档……', 100);
    await step(0.1);
    expect(write).toHaveBeenCalledTimes(1);
    expect(toasts).toHaveBeenLastCalledWith('手动存档成功', true);
    await step(1);
    write.mockRejectedValue(new Error('disk full'));
    tap('存 档 成 功');
    await step(0.1);
    // The report of the first run would be over by now.
    await step(1.2);
    expect(readScreen()).toContain('存档失败，点击重试');
    await step(0.5);
    expect(readScreen()).toContain('手 动 存 档');
    expect(readScreen()).toContain('仅安卓可上传');
  });
});
