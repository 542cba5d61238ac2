/*
 * Drives the settings panel without a display, finding nodes by name or label and pressing them
 * through `Input`. Two clocks are at work: `tap` moves the mocked `performance.now`, while `step`
 * runs engine frames and then lets pending promises finish. A test therefore has to step after
 * anything that animates or saves before it looks at the result.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { GameTimeService } from '../core/GameTimeService';
import { RuntimeSaveSync } from '../core/RuntimeSaveSync';
import { Assets, Engine, type GameNode, Input, Label, SceneDirector } from '../engine';
import { startTestSect } from '../members/testSect';
import { AudioSettingsPanelView } from './AudioSettingsPanelView';
import { GameAudioService } from './GameAudioService';
import { NotificationSettingsService } from './NotificationSettingsService';
import { ToastCenter } from './ToastCenter';

/**
 * Not reset between tests, so time doesn't run backwards for code that remembers an earlier tap.
 */
let now = 0;

/**
 * Stops at an inactive node, so nothing below a hidden one is found. A parent comes before its
 * children, and `find` takes the first match in that order.
 */
function* shownNodes(node: GameNode): Generator<GameNode> {
  if (!node.activeInHierarchy) return;
  yield node;
  for (const child of node.children) yield* shownNodes(child);
}
const find = (what: string): GameNode | undefined =>
  [...shownNodes(SceneDirector.root)].find(
    node => node.name === what || node.getComponent(Label)?.text === what,
  );

/** A tap in the middle of what is called or says so, well apart from the one before. */
function tap(what: string, apartMs = 1000): void {
  now += apartMs;
  const { x, y, width, height } = find(what)!.worldBounds();
  Input.press(x + width / 2, y + height / 2);
  Input.release(x + width / 2, y + height / 2);
}

const step = async (seconds: number) => {
  // Rounding can add a frame: ten additions of 0.1 end just below 1, so `step(1)` runs eleven
  // frames.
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
    // The finger moves 20 units before it lifts, so this is no tap and the panel stays. The next
    // press lifts where it began and closes it.
    Input.press(0, 1190);
    Input.release(0, 1170);
    expect(find('AudioSettingsPanel')).toBeDefined();
    Input.press(0, 1190);
    Input.release(0, 1190);
    expect(find('AudioSettingsPanel')).toBeUndefined();
    expect(GameTimeService.isPauseRequested()).toBe(false);
    tap('AudioSettingsButton');
    expect(find('背景音乐')).toBeDefined();
    tap('CloseButton');
    // The closed panel is still a child of the overlay at this point. Destroying it as well must
    // not bring the pause request back.
    SceneDirector.overlay.getChild('AudioSettingsPanel')!.destroy();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('writes a volume when the drag ends, not on the way', async () => {
    await open(false);
    const save = vi.spyOn(GameAudioService, 'saveSettings');
    const { x, y, width, height } = find('Slider')!.worldBounds();
    const middle = y + height / 2;
    Input.press(x + 30, middle);
    // The track begins 30 units inside either edge of the slider, so a share of 0.75 over `width -
    // 60` lands on 75%.
    for (const share of [0.2, 0.4, 0.75]) Input.move(x + 30 + share * (width - 60), middle);
    expect(save).not.toHaveBeenCalled();
    expect(find('75%')).toBeDefined();
    Input.release(x + 30 + 0.75 * (width - 60), middle);
    expect(save).toHaveBeenCalledTimes(1);
    expect(GameAudioService.getSettings().musicVolume).toBeCloseTo(0.75);
    tap('恢复默认');
    expect(find('50%')).toBeDefined();
  });

  it('changes notices where a game runs, and only shows them elsewhere', async () => {
    await open(false);
    tap('通知');
    expect(find('进入存档设置')).toBeDefined();
    tap('不提示');
    tap('恢复默认');
    // No game is running here, so neither the tap on 不提示 nor the reset may have touched the mode.
    expect(NotificationSettingsService.getMode('warDeclaration')).toBe('popup');
    tap('CloseButton');
    SceneDirector.overlay.destroyChildren();

    await open(true);
    tap('通知');
    tap('不提示');
    expect(NotificationSettingsService.getMode('warDeclaration')).toBe('record');
    expect(find('4/5项通知开启')).toBeDefined();
    // Switching the whole category off and on again gives back 4/5, so the single choices survive
    // it, and the tap made in between doesn't raise the count.
    tap('Toggle');
    expect(find('整类已关闭')).toBeDefined();
    tap('右下提示');
    tap('Toggle');
    expect(find('4/5项通知开启')).toBeDefined();
    tap('机缘与盛会');
    expect(find('敌宗宣战')).toBeUndefined();
    expect(find('洞府现世')).toBeDefined();
  });

  it('saves once for two quick taps and says on the button how it went', async () => {
    const toasts = vi.spyOn(ToastCenter, 'show');
    const write = vi.spyOn(RuntimeSaveSync, 'flushToDiskImmediately').mockResolvedValue();
    await open(true);
    tap('存档');
    tap('手 动 存 档');
    // Comes 100 ms after the first tap, when the button already shows that it is saving; the two
    // taps together may cause one write.
    tap('正 在 存 档……', 100);
    await step(0.1);
    expect(write).toHaveBeenCalledTimes(1);
    expect(toasts).toHaveBeenLastCalledWith('手动存档成功', true);
    await step(1);
    write.mockRejectedValue(new Error('disk full'));
    // The success report doesn't lock the button: a tap while it is showing starts another save,
    // which fails this time.
    tap('存 档 成 功');
    await step(0.1);
    // The report of the first run would be over by now.
    await step(1.2);
    expect(find('存档失败，点击重试')).toBeDefined();
    await step(0.5);
    expect(find('手 动 存 档')).toBeDefined();
    expect(find('仅安卓可上传')).toBeDefined();
  });
});
