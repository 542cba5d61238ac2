/*
 * Opens the world map of a freshly started game and checks how its layers react to exploration,
 * conquest, zoom, taps and filters. A new save and map go into two shared variables before each
 * test, so the helpers always act on the current world. Changes enter through the save, the cells,
 * the camera or the filter layer, and the results are read from the layers' nodes, labels and
 * triangle shapes. Ownership and zoom changes need a short play before the nodes are read, while a
 * refresh or a filter choice can mostly be checked at once.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { Assets, Frame, type GameNode, Label, Triangles } from '../../engine';
import {
  type ExplorationResult,
  WorldExplorationCenter,
} from '../../expansion/conquest/WorldExplorationCenter';
import { enterWorld, play, startGame } from '../../testing';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { getForceHeadquartersMarkerTargetHeight } from '../markers/ForceHeadquartersMarkerLayer';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

const FORCE = 'kunlun_shengdi';

let save: GameSave;
let map: WorldMapTilePreview;

/**
 * Looks only at the flags of the direct children. Whether the layer's own node is active has to be
 * checked separately.
 */
const shown = (node: GameNode) => node.children.filter(({ active }) => active);
/**
 * The save is filled first, because the fog is read again while the argument of refresh is built.
 */
const knowAll = () => {
  save.world.revealedCellIds = map.cells.getCells().map(({ id }) => id);
  map.refresh({ exploredCellIds: map.fog.readAgain() });
};
/**
 * Returns a new array, so conquering its cells does not disturb the loop that runs over them.
 */
const landOf = (owner: string) => map.cells.getCells().filter(cell => cell.owner === owner && !cell.isWater);
/**
 * Changes all owners without a pause between them, then lets the map run once, so the layers meet
 * the finished conquest.
 */
const conquer = async (cells: ReturnType<typeof landOf>, owner = 'player') => {
  for (const cell of cells) map.cells.setCellOwner(cell, owner);
  await play(0.1);
};

beforeEach(async () => {
  save = await startGame({ pictures: false });
  map = await enterWorld();
});

describe('names', () => {
  // A function rather than a value, because the nodes and the map itself change between reads.
  const names = () => shown(map.layers.forceNames.node);
  const wordsOf = (node: GameNode) => node.getComponentsInChildren(Label)[0]!.text;

  it('are those of the sect and of the forces it knows', async () => {
    expect(names().map(wordsOf)).toContain(save.setup!.sectName);
    // Counted before everything is revealed, so the later check measures growth and not a fixed
    // total.
    const few = names().length;
    knowAll();
    await play(0.5);
    expect(names().length).toBeGreaterThan(few + 20);
  });

  it('are large enough to read and never overlap, whatever the scale', async () => {
    knowAll();
    for (const scale of [0.03, 0.06, 0.08, 0.12, 0.3, 1, 2]) {
      map.camera.lookAt(11000, 6000, scale);
      await play(0.6);
      const boxes = names().map(node => {
        const [plaque] = node.children;
        return { node, box: plaque!.worldBounds(), label: node.getComponentsInChildren(Label)[0]! };
      });
      // Without this check the loop below would pass on an empty list.
      expect(boxes.length, `${scale}`).toBeGreaterThan(10);
      for (const { node, box, label } of boxes) {
        // The size on screen is the product of font size, node scale and camera scale. At camera
        // scale 0.03 a font of 24 would need a node scale above 33.
        expect(label.fontSize * node.scaleX * map.camera.scale).toBeGreaterThan(23.9);
        const covered = boxes.filter(
          other =>
            other.node !== node &&
            Math.abs(other.box.x - box.x) < (other.box.width + box.width) / 2 &&
            Math.abs(other.box.y - box.y) < Math.min(other.box.height, box.height),
        );
        // Comparing names with an empty list makes a failure print which names collide, at which
        // scale and with which label.
        expect(
          covered.map(other => wordsOf(other.node)),
          `${scale} ${wordsOf(node)}`,
        ).toEqual([]);
      }
    }
  });
});

describe('headquarters markers', () => {
  const seats = () => map.layers.headquarters.node;

  it('show when their force is known, and follow its land', async () => {
    expect(seats().getChild(FORCE)!.active).toBe(false);
    knowAll();
    expect(seats().getChild(FORCE)!.active).toBe(true);

    // Read before the conquest, while the force still owns this cell.
    const seatId = ForceTerritoryService.getForceHeadquartersLocation(FORCE)!.cellId;
    const before = seats().getChild(FORCE)!;
    await conquer([map.cells.getCellById(seatId)!]);
    const after = seats().getChild(FORCE)!;
    // Both positions are read after the conquest. This works because the layer removes the old
    // marker and puts a new one; a node moved in place would equal itself.
    expect([after.x, after.y]).not.toEqual([before.x, before.y]);
    await conquer(landOf(FORCE));
    // With no land left there is no cell to stand on, so the marker is gone and not merely hidden.
    expect(seats().getChild(FORCE)).toBeNull();
  });

  it('are taller for stronger forces', () => {
    // The pairs 3 and 4, 6 and 7, 9 and 10 lie on either side of a step. Levels 0 and 15 show that
    // values outside 1 to 12 are clamped.
    const heights = [0, 1, 3, 4, 6, 7, 9, 10, 12, 15].map(getForceHeadquartersMarkerTargetHeight);
    expect(heights).toEqual([112, 112, 112, 124, 124, 136, 136, 148, 148, 148]);
  });

  it('take the taps on their pictures and names, unless they are not shown', async () => {
    // The panels are replaced by spies, so a tap only records which id it would open.
    const openSeat = vi.spyOn(map.panels, 'openHeadquartersMarker').mockReturnValue();
    const openStronghold = vi.spyOn(map.panels, 'openStrongholdInfoPanel').mockReturnValue();
    const { playerSect, headquarters, forceNames, strongholds } = map.layers;
    // Moves the origin by half the view and turns y downwards. In a view of 1000 by 600, a node at
    // (100, 50) is asked for at (600, 250).
    const pick = ({ x, y }: GameNode) => map.pick(x + map.camera.width / 2, map.camera.height / 2 - y);
    knowAll();
    await play(0.5);
    const stronghold = strongholds.node.children[0]!;
    // What pick returns is the action of the tap, so it must be called to open anything.
    pick(playerSect.node.children[0]!)!();
    pick(headquarters.node.getChild(FORCE)!)!();
    pick(forceNames.node.getChild(`ForceName_${FORCE}`)!)!();
    pick(stronghold)!();
    // The force appears twice, because its picture and its name open the same panel.
    expect(openSeat.mock.calls.flat()).toEqual(['player', FORCE, FORCE]);
    expect(openStronghold).toHaveBeenCalledExactlyOnceWith(stronghold.name);
    // In the far view the names replace the headquarters, so the same spot must no longer answer.
    map.camera.showWholeMap(0);
    await play(0.1);
    expect(pick(headquarters.node.getChild(FORCE)!)).toBeNull();
  });

  it('of secondary strongholds disappear when their cell is conquered', async () => {
    knowAll();
    const strongholds = map.layers.strongholds.node;
    // Not every listed stronghold needs to have a marker, so the first one that has is taken.
    const { id, cellId } = ForceStrongholdService.listForceSecondaryStrongholds().find(each =>
      strongholds.getChild(each.id),
    )!;
    await conquer([map.cells.getCellById(cellId)!]);
    expect(strongholds.getChild(id)).toBeNull();
  });
});

describe('filters', () => {
  it('remember the sought herb or ore only as long as it is shown', () => {
    const { filter } = map.layers;
    const state = () => [filter.getCurrentFilter(), filter.resource?.id ?? null];
    expect(state()).toEqual(['terrain', null]);
    // Choosing ore without a sought ore changes nothing; the filter stays on terrain.
    filter.applyCellFilter('ore');
    expect(state()).toEqual(['terrain', null]);
    filter.applyOreResourceFilter('iron_ore');
    expect(state()).toEqual(['ore', 'iron_ore']);
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    // An ore id is unknown among the herbs, so this call warns and leaves the iron ore selected.
    filter.applyHerbResourceFilter('iron_ore');
    expect(warn).toHaveBeenCalledWith('[WorldMapTilePreview] 未知草药筛选: iron_ore');
    // Choosing the filter that is already shown keeps its resource, unlike the change to aura
    // below.
    filter.applyCellFilter('ore');
    expect(state()).toEqual(['ore', 'iron_ore']);
    filter.applyHerbResourceFilter('lingzhi');
    expect(state()).toEqual(['herb', 'lingzhi']);
    filter.applyCellFilter('aura');
    expect(state()).toEqual(['aura', null]);
    filter.clearCellFilter();
    expect(state()).toEqual([null, null]);
  });

  it('show icons of the selected resource in view, also in fog, and none when zoomed out', async () => {
    const { filter, resources } = map.layers;
    const source = { url: '', width: 190, height: 190, image: null, isValid: true };
    // The game was started without pictures, and the icon layer stays hidden while its frame is
    // null, so a frame is supplied here.
    vi.spyOn(Assets, 'loadFrame').mockResolvedValue(new Frame('', source, 0, 0, 190, 190));
    map.camera.lookAt(11000, 6000, 0.3);
    map.rest();
    filter.applyHerbResourceFilter('hemostatic_grass');
    // The search waits for the frame and may pause between cells, so the icons turn up some time
    // after the filter is set.
    await vi.waitFor(() => expect(shown(resources.node).length).toBeGreaterThan(5));
    // Icons show from scale 0.12, so 0.1 must hide the layer and 0.3 must bring it back.
    map.camera.lookAt(11000, 6000, 0.1);
    map.rest();
    expect(resources.node.active).toBe(false);
    map.camera.lookAt(11000, 6000, 0.3);
    map.rest();
    expect(resources.node.active).toBe(true);
    filter.clearCellFilter();
    // No wait is needed, because a search drops the old frame and hides the layer before its first
    // await.
    expect(resources.node.active).toBe(false);
  });
});

it("tints the sect's land right up to its border", async () => {
  const { playerTint, playerBorder } = map.layers;
  const { cell } = map.seat!;
  const around = cell.neighbors
    .map(index => map.cells.getCellByIndex(index)!)
    .filter(({ isWater }) => !isWater);
  // Up to two land neighbours join the seat, so the outline has to run around several cells.
  await conquer(around.slice(0, 2));
  const at = ({ positions }: { positions: Float32Array }, i: number) => [
    positions[2 * i]!,
    positions[2 * i + 1]!,
  ];
  /** Twice the area between the origin and a line. */
  const span = ([ax, ay]: number[], [bx, by]: number[]) => ax! * by! - bx! * ay!;
  const { shape: tint } = playerTint.node.getComponent(Triangles)!;
  let tinted = 0;
  for (let i = 0; i < tint!.indices.length; i += 3) {
    const [a, b, c] = [0, 1, 2].map(k => at(tint!, tint!.indices[i + k]!));
    // The three spans add up to twice the triangle's area. For (0,0), (1,0), (0,1) they are 0, 1
    // and 0. The absolute value makes the winding of each triangle irrelevant.
    tinted += Math.abs(span(a!, b!) + span(b!, c!) + span(c!, a!));
  }
  const { shape: border } = playerBorder.node.getComponentsInChildren(Triangles)[0]!;
  let enclosed = 0;
  // A stroke is two triangles; its first and last index are its ends.
  for (let i = 0; i < border!.indices.length; i += 6) {
    // The signs are kept here: summed around a closed outline, the spans give twice the enclosed
    // area. The strokes may come in any order, but must all run the same way round.
    enclosed += span(at(border!, border!.indices[i]!), at(border!, border!.indices[i + 5]!));
  }
  // Both sums are doubled areas, so their ratio can be compared directly. The tint may differ from
  // the enclosed land by less than 0.2 percent.
  expect(Math.abs(tinted / Math.abs(enclosed) - 1)).toBeLessThan(0.002);
});

it('records discovered forces at once, and lifts the fog once per month', async () => {
  let tell = () => {};
  // Catches the listener that the map registers, so that tell can report an exploration by hand.
  // The map opened before each test has already subscribed, hence the second enterWorld below.
  vi.spyOn(WorldExplorationCenter, 'onCellExplored').mockImplementation(listener => {
    tell = () => listener({} as ExplorationResult);
    return () => {};
  });
  map = await enterWorld();
  const lifts: (() => void)[] = [];
  vi.spyOn(GameTimeService, 'deferMonthUiTask').mockImplementation((lift, label) => {
    // Tasks under other labels are ignored, so the count below covers the map's own exploration
    // task alone.
    if (label === 'WorldMapTilePreview.exploration') lifts.push(lift);
  });
  const refresh = vi.spyOn(map, 'refresh');
  // These are the save's own arrays, so the pushes below reach the save and ids added to it in
  // place are seen here.
  const { revealedCellIds, knownForceIds } = save.world;
  const seats = ['kunlun_shengdi', 'baihe_shan'].map(
    force => ForceTerritoryService.getForceHeadquartersLocation(force)!.cellId,
  );
  for (const seat of seats) {
    revealedCellIds.push(seat);
    tell();
  }
  expect(knownForceIds).toEqual(expect.arrayContaining(['kunlun_shengdi', 'baihe_shan']));
  expect(refresh).not.toHaveBeenCalled();
  // Two explorations share one deferred task, which must then carry both cells.
  expect(lifts).toHaveLength(1);
  lifts[0]!();
  expect(refresh.mock.calls).toEqual([[{ exploredCellIds: expect.arrayContaining(seats) }]]);
});
