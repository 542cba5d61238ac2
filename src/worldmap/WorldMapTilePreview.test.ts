/*
 * Tests the world map as a whole, from entering the scene to touching, zooming and focusing it. A
 * test usually loads a save, enters the world for a number of seconds and then drives the map
 * through simulated input or the focus service, with play() letting time pass. The map under test
 * sits in a shared variable that has to be assigned again after each new entry, since leaving
 * clears the scene. Expectations mostly compare the camera's view and scale, or the map point in
 * the middle of the window, before and after.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Assets, GameNode, Input, SceneDirector, View } from '../engine';
import { WorldCaveIncidentService } from '../events/caves/WorldCaveIncidentService';
import { TransitionManager } from '../shell/transition/TransitionManager';
import { enterWorld, findNode, loadNewSave, loadScene, play, startEngine } from '../testing';
import { onTap } from '../ui';
import { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { WorldMapFocusService } from './services/WorldMapFocusService';
import { WorldMapTilePreview } from './WorldMapTilePreview';

let map: WorldMapTilePreview;

const leave = () => SceneDirector.clear();
/** The point of the map in the middle of the window. */
const middle = () => map.camera.screenPointToMapPoint(0, 0);

beforeEach(() => startEngine({ pictures: false }));

describe('opening', () => {
  it('flies from the overview to the headquarters once per game, and then returns to the last view', async () => {
    loadNewSave();
    map = await enterWorld(0.3);
    expect(map.camera.view).toMatchObject({ x: 0, y: 0, scale: map.camera.overviewScale });
    // The wheel is turned during the opening and must not change the scale, which is why the next
    // line compares exactly.
    Input.wheel(0, 0, 1);
    expect(map.camera.scale).toBe(map.camera.overviewScale);
    await play(4);
    expect(map.camera.scale).toBe(map.settings.initialScale);
    expect(Math.hypot(middle().x - map.home.x, middle().y - map.home.y)).toBeLessThan(1);

    map.camera.lookAt(9000, 5000, 0.4);
    // Read back after lookAt(), so the comparison uses the view the camera really took.
    const { view } = map.camera;
    leave();
    map = await enterWorld(0);
    expect(map.opening.isActive).toBe(false);
    expect(map.camera.view).toEqual(view);

    leave();
    loadNewSave();
    // A new save counts as a new game, so its opening is due again although the map was visited
    // before.
    map = await enterWorld(0);
    expect(map.opening.isActive).toBe(true);
  });

  it('plays the flight again when it was cut short, and remembers no view of it', async () => {
    loadNewSave();
    map = await enterWorld(1);
    expect(map.opening.isFlying).toBe(true);
    leave();
    // The first visit ended one second into the flight, so the opening still counts as not played.
    map = await enterWorld(0);
    expect(map.opening.isActive).toBe(true);
  });

  it('starts the world services once a new sect has its seat', async () => {
    const { world } = loadNewSave();
    const start = vi.spyOn(WorldCaveIncidentService, 'ensureStarted');
    let seatAtStart: string | undefined;
    // Records the seat at the moment of the call. Looking at it after entering would only show
    // that it exists in the end, not that it came before the services.
    start.mockImplementation(() => {
      seatAtStart = world.playerStartCellId;
      return null;
    });
    await enterWorld(0);
    expect(seatAtStart).toEqual(expect.any(String));
  });

  it('flies to a place that another screen asked for, in the same game only', async () => {
    loadNewSave();
    WorldMapFocusService.queuePending({ x: 9000, y: 5000 });
    map = await enterWorld();
    expect(middle().x).toBeCloseTo(9000);
    leave();

    WorldMapFocusService.queuePending({ x: 9000, y: 5000 });
    // The request was queued under the previous save. Loading another one must discard it, so the
    // map ends at its home.
    loadNewSave();
    map = await enterWorld();
    expect(middle().x).toBeCloseTo(map.home.x);
  });

  // Covers both phases of the opening: at 0 seconds it is active but not yet flying, at 1.5 it is
  // in the air. Either way it is still active 2 seconds after the request and over after 4.
  it.each([0, 1.5])('turns to a place that is asked for after %s seconds of the flight', async seconds => {
    loadNewSave();
    map = await enterWorld(seconds);
    expect(map.opening.isFlying).toBe(seconds > 0);
    expect(WorldMapFocusService.focusCurrent(9000, 5000, true)).toBe(true);
    await play(2);
    expect(map.opening.isActive).toBe(true);
    await play(2);
    expect(map.opening.isActive).toBe(false);
    expect(middle().x).toBeCloseTo(9000);
    expect(map.camera.scale).toBe(map.settings.initialScale);
  });

  it('keeps its view for the game that it was opened in, even when the next one is loaded already', async () => {
    loadNewSave();
    map = await enterWorld();
    // The next save is already loaded when the map closes. Were the view stored for the current
    // save at that moment, the new game would inherit it and skip its opening.
    loadNewSave();
    leave();
    map = await enterWorld(0);
    expect(map.opening.isActive).toBe(true);
  });

  it('applies the starting resource guarantee and stores the population', async () => {
    // Spied on the prototype because the instance is only created on entering. The real method
    // still runs.
    const guarantee = vi.spyOn(WorldMapCellData.prototype, 'applyPlayerStartResourceGuarantee');
    const save = loadNewSave();
    map = await enterWorld(0);
    expect(save.world.playerStartCellId).toBeTruthy();
    expect(guarantee).toHaveBeenCalledWith(save.world.playerStartCellId, save.setup.pursuit);
    expect(save.world.territoryPopulation).toBe(
      map.cells.getResourcePreview(map.cells.getCellById(save.world.playerStartCellId)!).population,
    );
  });

  it('reports missing cell data, signals ready anyway, and opens on retry', async () => {
    loadNewSave();
    const ready = vi.spyOn(TransitionManager, 'notifySceneReady');
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    // A null result stands for missing cell data.
    const load = vi.spyOn(Assets, 'loadJson').mockResolvedValue(null);
    await loadScene('WorldMapPreview');
    await play();
    expect(ready).toHaveBeenCalledWith('WorldMapPreview');
    expect(error).toHaveBeenCalled();
    // Has to come before the tap, or the retry would receive null again.
    load.mockRestore();
    Input.tap(findNode('TryAgain')!);
    expect(findNode('LoadFailure')).toBeNull();
    // This test loads the scene itself, so the component is looked up in the scene, and time is
    // played in small steps until it reports open.
    const [asked] = SceneDirector.scene!.getComponentsInChildren(WorldMapTilePreview);
    while (!asked!.isOpen) await play(0.05);
  });
});

describe('pointer input', () => {
  let taps: { x: number; y: number }[];

  beforeEach(async () => {
    loadNewSave();
    map = await enterWorld();
    // At this point and a scale of 0.5 a window of 1080 by 2400 shows x from 7920 to 10080 and y
    // from 2600 to 7400, far enough from the edges that no pan in these tests is held back.
    map.camera.lookAt(9000, 5000, 0.5);
    taps = [];
    map.input.onCellTap = (x, y) => taps.push({ x, y });
  });

  it('takes a press for a tap within 8 units, and pans from the first movement', () => {
    const { x, y } = map.camera.view;
    Input.press(100, 100);
    // Exactly 8 units is still a tap, and yet the map has followed the finger by those 8.
    Input.release(108, 100);
    expect(taps).toHaveLength(1);
    expect(map.camera.view.x).toBe(x + 8);
    Input.press(100, 100);
    Input.move(150, 100);
    // The finger ends just 3 units from where it began but was 50 away in between, so the press no
    // longer counts as a tap.
    Input.release(100, 103);
    expect(taps).toHaveLength(1);
    expect(map.camera.view.y).toBe(y + 3);
  });

  it('taps nothing when the press is cancelled, begins elsewhere, or turns into a pinch', () => {
    Input.press(0, 0);
    Input.cancel();
    const button = SceneDirector.overlay
      .addChild(new GameNode('Button'))
      .setPosition(200, 0)
      .setSize(100, 100);
    // The tap handler makes the button take the press at (200, 0). The fingers used below, at -100
    // and 100, lie outside its span of 150 to 250.
    onTap(button, () => {});
    Input.press(200, 0);
    Input.release(200, 0);
    Input.press(-100, 0, 1);
    Input.press(100, 0, 2);
    Input.release(100, 0, 2);
    Input.release(-100, 0, 1);
    expect(taps).toEqual([]);
  });

  it('zooms with two fingers around their midpoint, and ignores the finger that remains', () => {
    const before = map.camera.screenPointToMapPoint(0, 0);
    Input.press(-100, 0, 1);
    Input.press(100, 0, 2);
    // The fingers go from 200 to 400 units apart, which doubles the scale from 0.5 to 1, while
    // their midpoint stays at the centre.
    Input.move(-200, 0, 1);
    Input.move(200, 0, 2);
    expect(map.camera.scale).toBeCloseTo(1);
    expect(middle().x).toBeCloseTo(before.x);
    Input.release(200, 0, 2);
    const { view } = map.camera;
    Input.move(-300, 50, 1);
    expect(map.camera.view).toEqual(view);
    Input.release(-300, 50, 1);
    // Once both fingers are up, a new press must work as a tap again.
    Input.press(0, 0);
    Input.release(0, 0);
    expect(taps).toHaveLength(1);
  });

  it('opens a marker within 12 units of movement, and otherwise pans by the full distance', () => {
    const open = vi.fn();
    // Makes every press land on a marker whose action is `open`.
    vi.spyOn(map, 'pick').mockReturnValue(open);
    const { x } = map.camera.view;
    Input.press(0, 0);
    Input.move(12, 0);
    expect(map.camera.view.x).toBe(x);
    Input.release(12, 0);
    expect(open).toHaveBeenCalledTimes(1);
    Input.press(0, 0);
    // One unit over the limit: the marker stays shut and the map moves by all 13 units, not just
    // by the one in excess.
    Input.release(13, 0);
    expect(open).toHaveBeenCalledTimes(1);
    expect(map.camera.view.x).toBe(x + 13);
    expect(taps).toEqual([]);
  });

  it('zooms by the wheel about the pointer, one step in 30 ms, and not through what lies in front', async () => {
    const under = map.camera.screenPointToMapPoint(200, 300);
    Input.wheel(200, 300, 1);
    // Arrives at the same instant as the first turn and is ignored, so the scale grows once, to
    // 0.575.
    Input.wheel(200, 300, 1);
    await play(0.4);
    expect(map.camera.scale).toBeCloseTo(0.5 * 1.15);
    expect(map.camera.screenPointToMapPoint(200, 300).x).toBeCloseTo(under.x);
    Input.wheel(200, 300, -1);
    await play(0.05);
    // 50 ms after the previous turn, so both count: 0.575 × 0.87 × 0.87 is about 0.435.
    Input.wheel(200, 300, -1);
    await play(0.4);
    const { scale } = map.camera;
    expect(scale).toBeCloseTo(0.5 * 1.15 * 0.87 * 0.87);
    const list = SceneDirector.overlay.addChild(new GameNode('List')).setSize(600, 600);
    // The listener makes the list take the wheel in place of the map behind it.
    list.on('wheel', () => {});
    Input.wheel(200, 200, 1);
    await play(0.4);
    expect(map.camera.scale).toBe(scale);
  });

  it('glides after a flick until it stops or is caught, and a catch is not a tap', async () => {
    const flick = async () => {
      Input.press(200, 0);
      await play(0.05);
      Input.move(100, 0);
      Input.release(100, 0);
      const { x } = map.camera.view;
      await play(0.1);
      // 100 units in 0.05 seconds is 2000 a second, or 200 in the 0.1 seconds played here. Asking
      // for just 50 leaves room for the glide to slow down.
      expect(map.camera.view.x).toBeLessThan(x - 50);
    };
    const rest = vi.spyOn(map, 'rest');
    await flick();
    expect(rest).not.toHaveBeenCalled();
    Input.press(0, 0);
    // Press and release at one spot would normally be a tap. Here they only stop the glide.
    Input.release(0, 0);
    const { view } = map.camera;
    await play(0.1);
    expect(map.camera.view).toEqual(view);
    expect(taps).toEqual([]);
    // Drops earlier calls, so that the count below belongs to the second flick alone.
    rest.mockClear();
    await flick();
    await play(3);
    expect(rest).toHaveBeenCalledTimes(1);
  });
});

describe('camera', () => {
  it('covers the window, or stands in its middle where the map is smaller', async () => {
    loadNewSave();
    map = await enterWorld();
    map.camera.lookAt(0, 0, 0.5);
    // The map's corner was asked for in the middle of the window, but the view is held so that it
    // sits in the window's corner.
    expect(map.camera.screenPointToMapPoint(-540, 1200)).toEqual({ x: 0, y: 0 });
    map.camera.lookAt(0, 0, 0.1);
    expect(map.camera.view.y).toBeCloseTo(0);
    // At 0.1 the map is 2150.4 wide and 1117.2 high. Its height fits the window and is centred;
    // its width does not, so its left edge is held at the window's: 1075.2 - 540 = 535.2.
    expect(map.camera.view.x).toBeCloseTo(1075.2 - 540);
    map.camera.lookAt(0, 0, 0.001);
    // The smallest scale lets the map's width fill nine tenths of the window's.
    expect(map.camera.scale).toBeCloseTo(0.9 * (1080 / 21504));
    map.camera.lookAt(0, 0, 0.5);
    View.setWindowSize(2400, 1080);
    // A function, because the visible size has to be read again after each change of the window.
    const corner = () => map.camera.screenPointToMapPoint(-View.visibleWidth / 2, View.visibleHeight / 2);
    expect(corner().x).toBeCloseTo(0);
    View.setWindowSize(1080, 2400);
    WorldMapFocusService.focusCurrent(0, 0, true);
    await play(0.2);
    // The window changes while the flight is under way, so the flight has to end at a view that
    // fits the new size.
    View.setWindowSize(2400, 1080);
    await play(0.5);
    expect(corner().x).toBeCloseTo(0);
  });

  it('zooms in on a focus only when far out, and runs one flight at a time', async () => {
    loadNewSave();
    map = await enterWorld();
    map.camera.lookAt(9000, 5000, 0.4);
    expect(WorldMapFocusService.focusCurrent(12_000, 6000, true)).toBe(true);
    // Comes while the first flight is running and has no effect: the camera still arrives at
    // 12,000.
    WorldMapFocusService.focusCurrent(1000, 1000, true);
    await play(0.6);
    expect(middle().x).toBeCloseTo(12_000);
    expect(map.camera.scale).toBeCloseTo(0.4);
    // From this far out a focus also zooms in, whereas the flight from 0.4 above kept its scale.
    map.camera.lookAt(9000, 5000, 0.06);
    WorldMapFocusService.focusCurrent(12_000, 6000, true);
    await play(1.3);
    expect(map.camera.scale).toBe(map.settings.initialScale);
    leave();
    expect(WorldMapFocusService.focusCurrent(1, 1, true)).toBe(false);
  });
});

it('refreshes the layers once for all ownership changes of a frame', async () => {
  loadNewSave();
  map = await enterWorld();
  const refresh = vi.spyOn(map.layers.filter, 'refresh');
  // Only land without an owner is taken, so that both assignments below are real changes.
  const land = map.cells.getCells().filter(({ isWater, owner }) => !isWater && owner === 'none');
  map.cells.setCellOwner(land[0]!, 'player');
  map.cells.setCellOwner(land[1]!, 'player');
  await play(0.1);
  // One call with one argument, listing both cells in the order in which they changed hands.
  expect(refresh.mock.calls).toEqual([[{ ownedCellIds: [land[0]!.id, land[1]!.id] }]]);
});
