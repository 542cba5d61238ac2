/*
 * Checks the building markers and the formation effects on a running map. Every test starts a new
 * game, enters the world and takes one free neighbouring cell. The tests then change the world
 * through helpers and services, let the map play on where it has to catch up, and read the layers'
 * nodes or the visible panels.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { Sprite } from '../../engine';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { enterWorld, findShown, passMonths, play, readScreen, startGame, tap } from '../../testing';
import { listFreeNeighbors } from '../../testing/teams';
import { foundBranch, holdCell, layFormation, loseCell, startBuilding } from '../../testing/territory';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { selectShownFormations } from '../services/formationEffects';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

let map: WorldMapTilePreview;
let cell: WorldCell;

beforeEach(async () => {
  await startGame({ lingShi: 1_000_000 });
  map = await enterWorld();
  // Taken after the map is entered, so the layers have to follow a change of ownership.
  cell = holdCell(listFreeNeighbors()[0]);
});

describe('building markers', () => {
  const readLabels = () => readScreen(map.layers.buildings.node);
  // Turns the first marker's position, measured from the centre with y upwards, into a point
  // measured from the top left corner with y downwards. If nothing is hit, pick returns null and
  // the call throws, which fails the test.
  const tapMarker = async () => {
    const [{ x, y }] = map.layers.buildings.node.children;
    map.pick(x + map.camera.width / 2, map.camera.height / 2 - y)!();
    await play();
  };

  it('count the months down, and open the panel that fits the stage', async () => {
    const { branchName } = startBuilding(cell, 'branch_sect');
    // Construction takes 12 months here: 8 passed leave 4 on the label, and the 4 that follow
    // complete the branch and switch both label and panel.
    await passMonths(8);
    expect(readLabels()).toEqual(['建造中 · 4个月']);
    await tapMarker();
    expect(findShown('WorldTerritoryConstructionPanel')).not.toBeNull();
    await tap('返回');
    await passMonths(4);
    expect(readLabels()).toEqual([branchName]);
    await tapMarker();
    expect(findShown('WorldBranchSectPanel')).not.toBeNull();
  });

  it('keep their names clear of each other and of the headquarters', async () => {
    const branches = [cell, listFreeNeighbors()[0]].map(each => foundBranch(each));
    await play();
    const [first, second] = map.layers.buildings.node.children;
    const getNames = () => [first, second].map(({ children }) => children[0].worldBounds());
    // Puts the second marker one label width and 2 map units to the right. That is closer than the
    // gap the layer keeps between labels, so the second name has to move above its picture.
    second.setPosition(first.x + getNames()[0].width / map.camera.scale + 2, first.y);
    map.rest();
    expect(readLabels()).toEqual(branches.map(({ branchName }) => branchName));
    const [below, above] = getNames();
    // World y grows upwards, so the upper name must start at or above the top edge of the lower
    // one.
    expect(above.y).toBeGreaterThanOrEqual(below.y + below.height);
    const seat = map.layers.playerSect.getBox(PLAYER_OWNER)!;
    // On the top edge of the headquarters, a name in its usual place would run into their picture.
    first.setPosition(seat.x, seat.y + seat.halfHeight);
    map.rest();
    expect(getNames()[0].y).toBeGreaterThan(first.worldBounds().y);
  });

  it('vanish with their cell', async () => {
    startBuilding(cell, 'branch_sect');
    loseCell(cell);
    await play();
    expect(map.layers.buildings.node.children).toEqual([]);
  });
});

describe('formation effects', () => {
  // An effect's name carries the formation type as its second part and the cell id as its last;
  // inactive nodes don't count as shown.
  const findEffect = () =>
    map.layers.formationEffects.node.children.find(
      ({ name, active }) => active && name.endsWith(`_${cell.id}`),
    );
  const readType = async () => {
    await play();
    return findEffect()?.name.split('_')[1];
  };

  it('show the formation that was activated last, and nothing under a concealing one or on lost land', async () => {
    layFormation(cell.id, 'guard');
    const kill = layFormation(cell.id, 'kill');
    expect(await readType()).toBe('kill');
    WorldFixedFormationService.deactivate(kill.id);
    expect(await readType()).toBe('guard');
    // The guard formation stays active under the concealing one, so it must reappear as soon as
    // that is deactivated.
    const conceal = layFormation(cell.id, 'conceal');
    expect(await readType()).toBeUndefined();
    WorldFixedFormationService.deactivate(conceal.id);
    expect(await readType()).toBe('guard');
    loseCell(cell);
    expect(await readType()).toBeUndefined();
  });

  it("show a force's lowest slot, and only on explored land", () => {
    const formations = WorldFixedFormationService.listEffectiveFormations();
    // Makes the highest slot the one activated last. Slot 0 must still win, which shows that the
    // order of activation doesn't decide here.
    const reversed = formations.map(each => ({ ...each, lastActivatedSequence: each.slotIndex }));
    const shown = selectShownFormations(reversed);
    // Without this, the slot check would also pass if no force had a second formation.
    expect(shown.length).toBeLessThan(formations.length);
    expect(new Set(shown.map(({ slotIndex }) => slotIndex))).toEqual(new Set([0]));
    const explored = shown.filter(({ cellId }) => map.fog.isCellRevealed(map.cells.getCellById(cellId)!));
    expect(map.layers.formationEffects.node.children).toHaveLength(explored.length);
  });

  it('stand still in a far view, with a margin between stopping and starting', async () => {
    layFormation(cell.id, 'guard');
    const turns = [];
    // The effect stops by 0.5 and is still at 0.57, although it moved at 0.55 before it had
    // stopped; it starts again by 0.58.
    for (const scale of [0.55, 0.5, 0.57, 0.58]) {
      map.camera.lookAt(map.home.x, map.home.y, scale);
      await play();
      const sprite = findEffect()!.getComponent(Sprite)!;
      const { frame } = sprite;
      await play(0.3);
      turns.push(sprite.frame !== frame);
    }
    expect(turns).toEqual([true, false, false, true]);
  });
});
