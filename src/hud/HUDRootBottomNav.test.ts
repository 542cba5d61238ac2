/*
 * Plays the hub as a player would: a game is started, a scene entered and nodes tapped by name,
 * and the outcome is read from the node tree, the game clock and the save. `play` lets frames and
 * animations run before a result is checked; where it is left out, the effect has to be there at
 * once. Tests that change the scene give `TransitionManager` a mock that reports success, so that
 * the hub survives and can still be inspected.
 */
import { describe, expect, it, vi } from 'vitest';
import { WarehousePanelView } from '../catalogs/screens/warehouse/WarehousePanelView';
import { RecordPanelView } from '../core/log/screens/RecordPanelView';
import { ToastCenter } from '../core/log/ToastCenter';
import { GameTimeService } from '../core/time/GameTimeService';
import { Input, Label, SceneDirector, View } from '../engine';
import { TransitionManager } from '../shell/transition/TransitionManager';
import { currentSave, enterScene, findNode, openPanel, play, readScreen, startGame, tap } from '../testing';
import { isWideWindow, PanelView } from '../ui';
import type { HUDRootBottomNav } from './HUDRootBottomNav';
import { PEAK_ENTRIES } from './PeakTable';
import type { PanelContext } from './panels/PanelContext';

/** A phone, a tablet, half a desktop, a tablet on its side and two desktops. */
const WINDOWS = [
  [1080, 2400],
  [768, 1024],
  [850, 1000],
  [1024, 768],
  [1366, 768],
  [3440, 1440],
] as const;

/**
 * Shared by the tests, so each one that uses it must assign it from `enterSect` first.
 */
let hub: HUDRootBottomNav;

/**
 * Reads the direct children of the frame in child order, so the expected lists depend on that
 * order as well. A panel that is kept but inactive gets the suffix ` hidden`, and one that was
 * destroyed is absent.
 */
const shownPanels = () =>
  findNode('PanelPreview')!
    .children.filter(child => child.name.endsWith('PanelView'))
    .map(child => `${child.name}${child.active ? '' : ' hidden'}`);

/** Starts a game and enters the sect base. */
async function enterSect(options?: Parameters<typeof startGame>[0]): Promise<HUDRootBottomNav> {
  await startGame(options);
  return enterScene();
}

describe('panels', () => {
  it('gives a panel its row, and lets it open another panel or close the frame', async () => {
    hub = await enterSect();
    // The spy still calls the real `init`, so the panel is built as usual while its context is
    // captured for the steps below.
    const init = vi.spyOn(PanelView.prototype as PanelView<PanelContext>, 'init');
    await openPanel('wuPeakHall');
    const [context] = init.mock.calls[0]!;
    expect(context).toMatchObject({ width: 900, row: { peak: 'wu' } });
    context.openPanel('kufang');
    expect(await hub.panels.whenBuilt()).toBeInstanceOf(WarehousePanelView);
    context.close();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('opens a building on a tap but not a drag, and pauses until it is closed', async () => {
    hub = await enterSect();
    GameTimeService.setSpeed(1);
    const { x, y } = findNode('Warehouse')!.toWorld(0, 0);
    Input.press(x, y);
    // Together with the release at 12 below, this pins the limit: a finger that moves 13 sideways
    // is dragging the land, one that moves 12 still taps.
    Input.release(x + 13, y);
    await play();
    expect(hub.panels.selected).toBeNull();

    Input.press(x, y);
    Input.release(x + 12, y);
    await play();
    expect(hub.panels.selected).toBe('kufang');
    expect(shownPanels()).toEqual(['WarehousePanelView']);
    expect(GameTimeService.isFlowing()).toBe(false);

    // Hiding twice must be harmless: the pause is given back and time flows again, at the speed
    // set at the start.
    hub.panels.hidePanelPreview();
    hub.panels.hidePanelPreview();
    await play();
    expect(GameTimeService.isFlowing()).toBe(true);
    expect(findNode('PanelPreview')!.active).toBe(false);
  });

  it('switches with the bottom bar, and closes at the second tap on the selected button', async () => {
    hub = await enterSect();
    await tap('shili');
    await tap('shiwu');
    expect(hub.panels.selected).toBe('shiwu');
    // Switching from one panel to the other must not lose the pause, which is only released when
    // the second tap closes the frame.
    expect(GameTimeService.isPauseRequested()).toBe(true);
    await tap('shiwu');
    expect(hub.panels.selected).toBeNull();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('stays open when it is opened while it closes', async () => {
    hub = await enterSect();
    await openPanel('kufang');
    hub.panels.hidePanelPreview();
    // Stops 0.05 seconds into the closing animation. If that animation ran on after the reopening,
    // the frame would end up inactive or faded, hence the check of both values after a full
    // `play`.
    await play(0.05);
    hub.panels.openBuildingPanel('shanmen');
    await play();
    const { active, opacity } = findNode('PanelPreview')!;
    expect({ active, opacity }).toEqual({ active: true, opacity: 255 });
  });

  it('keeps the last hidden panel only, and destroys all before the scene changes', async () => {
    hub = await enterSect();
    // Three panels in a row show the limit of one: `kufang` is destroyed when `mainHall` opens,
    // while `renwutang`, the last one left, stays hidden.
    for (const id of ['kufang', 'renwutang', 'mainHall'] as const) {
      await openPanel(id);
    }
    expect(shownPanels()).toEqual(['MainHallPanelView', 'TaskHallPanelView hidden']);

    const change = vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(true);
    // Not awaited, because the next line checks the moment before disposal has finished:
    // `changeScene` waits for the panels to go, one a frame, and only then asks for the
    // transition.
    void hub.changeScene('DanFengScene');
    expect(change).not.toHaveBeenCalled();
    await play();
    expect(shownPanels()).toEqual([]);
    expect(change).toHaveBeenCalledExactlyOnceWith('DanFengScene');
  });

  it('shows a toast when a panel cannot be built, and tries again at the next tap', async () => {
    hub = await enterSect();
    // Only the first `init` fails; the second tap runs the real one.
    vi.spyOn(RecordPanelView.prototype, 'init').mockRejectedValueOnce(new Error('no paper'));
    const logError = vi.spyOn(console, 'error').mockImplementation(() => {});
    const showToast = vi.spyOn(ToastCenter, 'show');
    await tap('jilu');
    expect(logError.mock.calls[0]![0]).toBe('[HUDRootBottomNav] 记录面板初始化失败:');
    expect(showToast).toHaveBeenCalledExactlyOnceWith('记录面板加载失败，请重新点击记录重试');
    // The selection must be cleared after a failure, otherwise the next tap on the button would
    // count as closing the panel instead of trying again.
    expect(hub.panels.selected).toBeNull();
    await tap('jilu');
    expect(shownPanels()).toEqual(['RecordPanelView']);
  });

  it('opens again though the kept panel fails to refresh', async () => {
    hub = await enterSect();
    await openPanel('kufang');
    hub.panels.hidePanelPreview();
    await play();
    // This hook runs on a panel that was kept hidden, which is why the panel is opened and closed
    // once before. Its error is logged but must not keep the frame shut.
    vi.spyOn(WarehousePanelView.prototype, 'onShownAgain').mockImplementation(() => {
      throw new Error('no shelf');
    });
    const logError = vi.spyOn(console, 'error').mockImplementation(() => {});
    await openPanel('kufang');
    expect(findNode('PanelPreview')!.active).toBe(true);
    expect(logError).toHaveBeenCalledOnce();
  });

  it('covers no bar and lies wholly in the window, also in one that is resized', async () => {
    hub = await enterSect();
    await openPanel('kufang');
    const shares = WINDOWS.map(([width, height]) => {
      View.setWindowSize(width, height);
      const panel = findNode('PanelPreview')!.worldBounds();
      // The settings button is shown in wide windows only, so it and the time plate are checked as
      // neighbours only there.
      expect(findNode('AudioSettingsButton')!.active).toBe(isWideWindow());
      const neighbours = isWideWindow() ? ['AudioSettingsButton', 'timi_bg'] : [];
      for (const name of ['TopBar', 'BottomNav', ...neighbours]) {
        const bar = findNode(name)!.worldBounds();
        const isBeside = bar.x + bar.width <= panel.x;
        // Bounds start at the lower edge, and one unit of overlap is tolerated: with a panel from
        // -400 to 400, a bar may begin at 399 or end at -399. Sideways there is no tolerance, and
        // only a bar to the left of the panel passes.
        const isAboveOrBelow = bar.y >= panel.y + panel.height - 1 || bar.y + bar.height <= panel.y + 1;
        expect(isBeside || isAboveOrBelow, `${name} at ${width}x${height}`).toBe(true);
      }
      // World x is 0 in the middle of the window, so half the visible width is its right edge.
      expect(panel.x + panel.width).toBeLessThan(View.visibleWidth / 2);
      return panel.height / View.visibleHeight;
    });
    // The last window is the widest, 3440 by 1440; there the panel has to fill 96% of the height,
    // give or take half a percent.
    expect(shares.at(-1)).toBeCloseTo(0.96);
  });

  it('releases the pause when the scene ends with a panel open', async () => {
    hub = await enterSect();
    await openPanel('kufang');
    // Ends the scene without closing the panel first, so the pause can only be released by the
    // hub's own teardown.
    SceneDirector.clear();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });
});

describe('peaks', () => {
  // Sorted by height on the screen, highest first, so the result is the order the player sees and
  // not that of the table.
  const captions = () =>
    PEAK_ENTRIES.map(({ id }) => findNode(`PeakButton_${id}`)!)
      .sort((a, b) => b.y - a.y)
      .map(button => button.getComponentsInChildren(Label)[0]!.text);

  it('lists open peaks first, and unlocks another after confirmation', async () => {
    await enterSect({ pursuit: 'crafting', sectLevel: 2 });
    await tap('PeakNavigationToggle');
    expect(captions()).toEqual(['主峰', '器峰', '丹峰·待开辟', '武峰·待开辟', '符峰·待开辟', '阵峰·待开辟']);
    await tap('PeakButton_wu');
    expect(readScreen('Popup').join()).toMatch(/是否选择开辟「武峰」？\n.+\n\n演武堂：.+\n点将台：/);
    expect(GameTimeService.isPauseRequested()).toBe(true);
    await tap('Confirm');
    expect(GameTimeService.isPauseRequested()).toBe(false);
    // Open peaks follow the table, which puts 武峰 before 器峰, whereas the save below appends in
    // order of unlocking: `qi`, then `wu`. The closed ones change from 待开辟 to 未开通 because level 2
    // allows no further peak; the next one needs level 4.
    expect(captions()).toEqual(['主峰', '武峰', '器峰', '丹峰·未开通', '符峰·未开通', '阵峰·未开通']);
    expect(currentSave().sect.unlockedPeaks).toEqual(['main', 'qi', 'wu']);
    expect(readScreen('PeakDrawer')).toContain('宗门4阶再开一峰');
  });

  it('goes to an open peak, and only closes the drawer for the current one', async () => {
    hub = await enterSect();
    const change = vi.spyOn(TransitionManager, 'closeThenLoadScene').mockResolvedValue(true);
    await tap('PeakNavigationToggle');
    await tap('PeakButton_main');
    expect(findNode('PeakDrawer')!.active).toBe(false);
    await tap('PeakNavigationToggle');
    await tap('PeakButton_dan');
    // One call in total also proves that the tap on the current peak requested no change.
    expect(change.mock.calls).toEqual([['DanFengScene']]);
  });
});

it('shows sect name, level, spirit stones and power on the top bar', async () => {
  hub = await enterSect();
  // A name of blanks only must count as missing and give way to the default. The save is written
  // directly, so the part has to be refreshed by hand.
  currentSave().setup!.sectName = ' ';
  hub.identity.refresh();
  expect(readScreen('zongmenName')).toEqual(['玄云宗']);
  expect(readScreen('zongmenLv')).toEqual(['初立山门']);
  expect(readScreen('TopLingShi')).toEqual(['灵石 100']);
  expect(readScreen('TopCombatPower')[0]).toMatch(/^战力 [1-9]/);
});
