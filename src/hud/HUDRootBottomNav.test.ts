import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { WarehousePanelView } from '../catalogs/screens/warehouse/WarehousePanelView';
import { RecordPanelView } from '../core/log/screens/RecordPanelView';
import { ToastCenter } from '../core/log/ToastCenter';
import { GameSaveService } from '../core/save/GameSaveService';
import { GameTimeService } from '../core/time/GameTimeService';
import { Input, Label, SceneDirector, View } from '../engine';
import { TransitionManager } from '../shell/transition/TransitionManager';
import { closeHubTest, enterSect, findNode, openHubTest, play, tap, textsIn } from '../testing/testHub';
import { applyFullscreenNoBorder } from '../ui/ScreenAdapter';
import type { HUDRootBottomNav } from './HUDRootBottomNav';
import { PEAK_ENTRIES } from './PeakTable';

/** A phone, a tablet, half a desktop, a tablet on its side and two desktops. */
const WINDOWS = [
  [1080, 2400],
  [768, 1024],
  [850, 1000],
  [1024, 768],
  [1366, 768],
  [3440, 1440],
] as const;

let hub: HUDRootBottomNav;

const shownPanels = () =>
  findNode('PanelPreview')!
    .children.filter(child => child.name.endsWith('PanelView'))
    .map(child => `${child.name}${child.active ? '' : ' hidden'}`);
beforeEach(openHubTest);
afterEach(() => {
  View.setWindowSize(1080, 2400);
  closeHubTest();
});

describe('panels', () => {
  it('opens a building at a still tap, with the clock standing until it is closed', async () => {
    hub = await enterSect();
    GameTimeService.setSpeed(1);
    const { x, y } = findNode('Warehouse')!.toWorld(0, 0);
    Input.press(x, y);
    Input.release(x + 13, y);
    await play();
    expect(hub.panels.selected).toBeNull();

    Input.press(x, y);
    Input.release(x + 12, y);
    await play();
    expect(hub.panels.selected).toBe('kufang');
    expect(shownPanels()).toEqual(['WarehousePanelView']);
    expect(GameTimeService.isFlowing()).toBe(false);

    hub.panels.hidePanelPreview();
    hub.panels.hidePanelPreview();
    await play();
    expect(GameTimeService.isFlowing()).toBe(true);
    expect(findNode('PanelPreview')!.active).toBe(false);
  });

  it('switches with the bottom bar, and closes at the second tap on the lit button', async () => {
    hub = await enterSect();
    await tap('shili');
    await tap('shiwu');
    expect(hub.panels.selected).toBe('shiwu');
    expect(GameTimeService.isPauseRequested()).toBe(true);
    await tap('shiwu');
    expect(hub.panels.selected).toBeNull();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('stays open when it is opened while it closes', async () => {
    hub = await enterSect();
    hub.panels.openBuildingPanel('kufang');
    await play();
    hub.panels.hidePanelPreview();
    await play(0.05);
    hub.panels.openBuildingPanel('shanmen');
    await play();
    const { active, opacity } = findNode('PanelPreview')!;
    expect({ active, opacity }).toEqual({ active: true, opacity: 255 });
  });

  it('keeps the last hidden panel only, and takes all down before the scene changes', async () => {
    hub = await enterSect();
    for (const id of ['kufang', 'renwutang', 'mainHall']) {
      hub.panels.openBuildingPanel(id);
      await play();
    }
    expect(shownPanels()).toEqual(['MainHallPanelView', 'TaskHallPanelView hidden']);

    const change = vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(true);
    void hub.changeScene('DanFengScene');
    expect(change).not.toHaveBeenCalled();
    await play();
    expect(shownPanels()).toEqual([]);
    expect(change).toHaveBeenCalledExactlyOnceWith('DanFengScene');
  });

  it('says so when a panel cannot be built, and tries again at the next tap', async () => {
    hub = await enterSect();
    vi.spyOn(RecordPanelView.prototype, 'init').mockRejectedValueOnce(new Error('no paper'));
    const complain = vi.spyOn(console, 'error').mockImplementation(() => {});
    const say = vi.spyOn(ToastCenter, 'show');
    await tap('jilu');
    expect(complain.mock.calls[0]![0]).toBe('[HUDRootBottomNav] 记录面板初始化失败:');
    expect(say).toHaveBeenCalledExactlyOnceWith('记录面板加载失败，请重新点击记录重试');
    expect(hub.panels.selected).toBeNull();
    await tap('jilu');
    expect(shownPanels()).toEqual(['RecordPanelView']);
  });

  it('opens again though the kept panel fails to refresh', async () => {
    hub = await enterSect();
    hub.panels.openBuildingPanel('kufang');
    await play();
    hub.panels.hidePanelPreview();
    await play();
    vi.spyOn(WarehousePanelView.prototype, 'refreshBuildingLevel').mockImplementation(() => {
      throw new Error('no shelf');
    });
    const complain = vi.spyOn(console, 'error').mockImplementation(() => {});
    hub.panels.openBuildingPanel('kufang');
    await play();
    expect(findNode('PanelPreview')!.active).toBe(true);
    expect(complain).toHaveBeenCalledOnce();
  });

  it('covers no bar and lies wholly in the window, also in one that is resized', async () => {
    applyFullscreenNoBorder();
    hub = await enterSect();
    hub.panels.openBuildingPanel('kufang');
    await play();
    const shares = WINDOWS.map(([width, height]) => {
      View.setWindowSize(width, height);
      const panel = findNode('PanelPreview')!.worldBounds();
      for (const name of ['TopBar', 'AudioSettingsButton', 'BottomNav', 'timi_bg']) {
        const bar = findNode(name)!.worldBounds();
        const isBeside = bar.x + bar.width <= panel.x;
        const isAboveOrBelow = bar.y >= panel.y + panel.height - 1 || bar.y + bar.height <= panel.y + 1;
        expect(isBeside || isAboveOrBelow, `${name} at ${width}x${height}`).toBe(true);
      }
      expect(panel.x + panel.width).toBeLessThan(View.visibleWidth / 2);
      return panel.height / View.visibleHeight;
    });
    expect(shares.at(-1)).toBeCloseTo(0.96);
  });

  it('gives the clock back when the scene ends with a panel open', async () => {
    hub = await enterSect();
    hub.panels.openBuildingPanel('kufang');
    await play();
    SceneDirector.clear();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });
});

describe('peaks', () => {
  const captions = () =>
    PEAK_ENTRIES.map(({ id }) => findNode(`PeakButton_${id}`)!)
      .sort((a, b) => b.y - a.y)
      .map(button => button.getComponentsInChildren(Label)[0]!.text);

  it('lists open peaks first, and opens one more for good when asked twice', async () => {
    await enterSect({ pursuit: 'crafting', sectLevel: 2 });
    await tap('PeakNavigationToggle');
    expect(captions()).toEqual(['主峰', '器峰', '丹峰·待开辟', '武峰·待开辟', '符峰·待开辟', '阵峰·待开辟']);
    await tap('PeakButton_wu');
    expect(textsIn('Popup').join()).toContain('是否选择开辟「武峰」？');
    expect(GameTimeService.isPauseRequested()).toBe(true);
    await tap('Confirm');
    expect(GameTimeService.isPauseRequested()).toBe(false);
    expect(captions()).toEqual(['主峰', '武峰', '器峰', '丹峰·未开通', '符峰·未开通', '阵峰·未开通']);
    expect(GameSaveService.getCachedCurrentSave()!.sect.unlockedPeaks).toEqual(['main', 'qi', 'wu']);
  });

  it('leads to an open peak, and only closes on the one where the player is', async () => {
    hub = await enterSect();
    const change = vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(true);
    await tap('PeakNavigationToggle');
    await tap('PeakButton_main');
    expect(findNode('PeakDrawer')!.active).toBe(false);
    await tap('PeakNavigationToggle');
    await tap('PeakButton_dan');
    expect(change.mock.calls).toEqual([['DanFengScene']]);
  });
});

it('writes sect, standing and wealth on the top bar', async () => {
  hub = await enterSect();
  GameSaveService.getCachedCurrentSave()!.setup!.sectName = ' ';
  hub.identity.refresh();
  expect(textsIn('zongmenName')).toEqual(['玄云宗']);
  expect(textsIn('zongmenLv')).toEqual(['初立山门']);
  expect(textsIn('TopLingShi')).toEqual(['灵石 100']);
  expect(textsIn('TopCombatPower')[0]).toMatch(/^战力 [1-9]/);
});
