/*
 * Drives the popup of a world map cell in a running game and checks its texts, its button labels,
 * how it opens and closes, where it is placed and which panels its buttons lead to. Each test gets
 * a new game and a newly entered map, kept in the shared `save` and `map` that the helpers read.
 * The usual path is to pick a cell by kind, open it, and compare the texts on screen with the
 * expected ones. Tests alter the save or replace a service's answer with a spy, and then open the
 * cell again, because a card already on screen keeps its old texts.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { refuse } from '../../base/ActionResult';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { centerOf, Input, intersect, SceneDirector, View } from '../../engine';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { type ConquestResult, WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { SECT_SCENE } from '../../hud/PeakTable';
import { lookOver } from '../../shell/debug/lookOver';
import { overhang } from '../../shell/debug/screenGeometry';
import { listCells, showCell } from '../../shell/debug/visitCell';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import {
  addCultivator,
  enterScene,
  enterWorld,
  findNode,
  findShown,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';
import { placeHerd, sendHerd } from '../../testing/events/beastTides';
import { unwrap } from '../../testing/teams';
import { loseCell, startBuilding } from '../../testing/territory';
import type { WorldCell } from '../../world/cells/WorldCell';
import { listForces } from '../../world/forces/ForceCatalog';
import { WorldMapFocusService, type WorldMapFocusTarget } from '../services/WorldMapFocusService';
import { getMiddle } from '../shapes/cellEdges';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';
import { focusOwnMapLocation, getOwnMapLocations } from './ownLocations';
import { placeBeside } from './placeBeside';

const CARD = 'WorldCellInfoPanel';

let save: GameSave;
let map: WorldMapTilePreview;

const nearest = (kind: string) => listCells(map, kind)[0];
/**
 * A button that isn't shown adds nothing, so the length tells how many there are. With only one
 * shown, its label is at index 0, whichever side it is on.
 */
const readButtons = () =>
  ['WorldCellActionLeft', 'WorldCellActionRight'].flatMap(name => (findShown(name) ? readScreen(name) : []));

/**
 * Plays on for 0.3 after showing the cell, the time after which the fading test below finds the
 * card at full opacity, and returns the card's texts. These include the button labels.
 */
async function open(cell: WorldCell): Promise<string[]> {
  showCell(map, cell);
  await play(0.3);
  return readScreen(CARD);
}

/**
 * Changing the save isn't enough, as the map's fog has to read the revealed cells again. The same
 * cell is returned, so a call can be nested in `open`.
 */
function reveal(cell: WorldCell): WorldCell {
  save.world.revealedCellIds.push(cell.id);
  map.fog.readAgain();
  return cell;
}

beforeEach(async () => {
  save = await startGame({ pictures: false });
  map = await enterWorld();
});

describe('what the popup says', () => {
  it('hides the resources of a scouted cell, and everything of a cell under the fog', async () => {
    // The cell must be unowned: the scouted report hides only an unincorporated owner, and would
    // name a force.
    const scouted = listCells(map, 'scouted').find(({ owner }) => owner === 'none')!;
    expect(await open(scouted)).toEqual(
      expect.arrayContaining(['已侦明区域', '掌控者 尚未查明', '草药 未知']),
    );
    expect(readButtons()).toEqual(['派遣弟子探索']);
    // Looking at a scouted cell must not create its local controller. Only the report of a
    // revealed cell does that.
    expect(save.world.localControllers[scouted.id]).toBeUndefined();

    // Water is left out because it has no hint of rare materials, and the last check of this test
    // needs one.
    const deadly = listCells(map, 'fog').find(
      cell => !cell.isWater && map.cells.getResourcePreview(cell).danger === '禁区',
    )!;
    // Dropping each text with 未知 leaves just the landmass line of the unknown cell. Any real fact
    // that slipped through would remain as an extra entry.
    expect((await open(deadly)).filter(text => !text.includes('未知'))).toEqual(['黑雾未散']);
    expect(await open(reveal(deadly))).toContain('占领每月低概率获仙级材料');
  });

  it('creates the local controller, counts only those who can fight, and offers nothing once it is gone', async () => {
    const cell = nearest('border');
    // Makes sure that the controller read below comes from opening the popup, not from an earlier
    // state.
    delete save.world.localControllers[cell.id];
    // The comma before 战力 comes from `join()`, which puts one between texts; those inside the
    // number separate thousands.
    expect((await open(cell)).join()).toMatch(/掌控 .+,战力 [\d,]+ · 最高 /);
    expect(readButtons()[1]).toBe('征 服');
    const controller = save.world.localControllers[cell.id];
    // With every member injured nobody is left to defend, so power is 0, the top realm is 无, and
    // the number of hurt equals the number of members.
    for (const { disciple } of controller.members) disciple.status = 'injured';
    expect(await open(cell)).toContain(`战力 0 · 最高 无 · 伤${controller.members.length}`);
    // Month 0 has to count as a defeat although it is falsy. The report then finds no controller
    // and falls back to the bare land, without actions.
    controller.defeatedAtMonth = 0;
    expect(await open(cell)).toContain('归属：无主');
    expect(readButtons()).toEqual([]);
  });

  it('shortens the reason why there can be no talks', async () => {
    const check = vi.spyOn(TaskDispatchService, 'checkLocalNegotiation');
    // Each row pairs the answer of the check with the label expected for it. Null means that talks
    // are possible, and a refusal without a code gets the general label of the last row.
    for (const [refusal, label] of [
      [null, '交 涉'],
      [refuse('', 'beasts'), '无法交涉'],
      [refuse('', 'notAdjacent'), '领地未接壤'],
      [refuse('', 'underway'), '交涉进行中'],
      [refuse('', 'unwilling'), '暂不接洽'],
      [refuse(''), '不可交涉'],
    ] as const) {
      check.mockReturnValue(refusal);
      await open(nearest('border'));
      expect(readButtons()[0]).toBe(label);
    }
  });

  it("says why a force's land can't be attacked", async () => {
    const far = reveal(listCells(map, 'fog').find(({ owner, isWater }) => owner !== 'none' && !isWater)!);
    // The label of the right button is the last text on the card. Each call opens the cell again
    // and so sees the spies set up to that point.
    const readAttack = async () => (await open(far)).at(-1);
    await open(far);
    expect(readButtons()).toEqual(['交涉未开放', '尚未宣战']);
    await tap('尚未宣战');
    // A button that only states an obstacle leaves the popup open when tapped.
    expect(findShown(CARD)).not.toBeNull();
    const hint = `攻占前，须在“势力”中向${map.cells.getOwnerDisplayName(far.owner)}宣战`;
    // With the land in reach, the missing war is the only obstacle left, which is the condition
    // for the hint.
    const reach = vi.spyOn(WorldConquestCenter, 'isReachableForPlayerConquest').mockReturnValue(true);
    expect(await open(far)).toContain(hint);
    const truce = vi.spyOn(ForceDiplomacyService, 'getPlayerTruceRemainingMonths').mockReturnValue(7);
    expect(await open(far)).toContain('停战期还剩7个月，期间不能宣战');
    // The truce has to end before the next check. Its text would otherwise stand in the hint's
    // place, and the hint's absence would prove nothing about reach.
    truce.mockRestore();
    reach.mockReturnValue(false);
    expect(await open(far)).not.toContain(hint);
    // From here on the spies pile up, so each label must win over the states set before it: a
    // pending settlement over a possible attack, and a vassal over a pending settlement.
    vi.spyOn(ForceDiplomacyService, 'isAtWar').mockReturnValue(true);
    expect(await readAttack()).toBe('未接壤且无水路');
    reach.mockReturnValue(true);
    expect(await readAttack()).toBe('攻 占');
    vi.spyOn(ForceSettlementService, 'isPending').mockReturnValue(true);
    expect(await readAttack()).toBe('等待结算');
    vi.spyOn(ForceSettlementService, 'isVassal').mockReturnValue(true);
    expect(await readAttack()).toBe('本宗附庸');
  });

  it('sums up the headquarters, unless a beast tide stands there', async () => {
    const seat = nearest('seat');
    // The garrison is what turns the left button into 已有驻守; without one it reads 驻 守, as the test
    // of the buttons expects.
    unwrap(TaskDispatchService.dispatchWorldGarrison(seat.id, [addCultivator().id]));
    expect(await open(seat)).toEqual(expect.arrayContaining(['宗门总驻地', '自主编队 0 支 · 行动中 0 支']));
    expect(readButtons()).toEqual(['已有驻守', '建 造']);
    // Beasts come before own land in the report, so the summary of the headquarters and its two
    // buttons give way to a single button, whichever state the herd is in.
    for (const [bringBeasts, label] of [
      [() => sendHerd([seat]), '兽潮预警'],
      [() => placeHerd(seat, { status: 'engaged' }), '阻击进行中'],
      [() => placeHerd(seat), '阻击兽潮'],
    ] as const) {
      bringBeasts();
      expect(await open(seat)).not.toContain('宗门总驻地');
      expect(readButtons()).toEqual([label]);
    }
  });

  it('shows a beast tide through the fog, and checks again before intercepting it', async () => {
    const cell = nearest('fog');
    // Two minions and their leader make 3 beasts, and a power of 12345.6 is shown rounded as
    // 12,346.
    const herd = placeHerd(cell, { speciesName: '苍狼', minionIds: ['a', 'b'], combatPower: 12345.6 });
    const texts = await open(cell);
    expect(texts).toContain('兽潮 苍狼群 · 共3只');
    expect(texts.join()).toContain('战力 12,346');
    // The herd changes behind the open card, whose button still offers the fight. The tap must
    // therefore look at the herd's current state and refuse with a toast.
    herd.status = 'engaged';
    await tap('阻击兽潮');
    expect(readToasts()).toContain('这支兽群当前无法阻击');
  });

  it('fits the longest texts of the land', async () => {
    // The length of the longest ore or herb name. The leading 0 serves cells without either, for
    // which `Math.max()` would give -Infinity and the sort below would subtract infinities.
    const lengthOf = (cell: WorldCell) => {
      const { oreEntries, herbEntries } = map.cells.getDetailedResourcePreview(cell);
      return Math.max(0, ...[...oreEntries, ...herbEntries].map(({ name }) => name.length));
    };
    // `filter` makes a new array, so the sort in place below leaves the map's own list in its
    // order.
    const land = map.cells.getCells().filter(({ isWater }) => !isWater);
    for (const cell of land.sort((a, b) => lengthOf(b) - lengthOf(a)).slice(0, 20)) {
      await open(reveal(cell));
      // Only what lies inside the card counts; findings elsewhere on the screen are ignored.
      const findings = lookOver().filter(({ node }) => node.isDescendantOf(findShown(CARD)!));
      expect(findings.map(({ message }) => message)).toEqual([]);
    }
  });
});

describe('opening and closing', () => {
  it('fades in on a tap, holds one pause, and a tap beside it opens no other cell', async () => {
    // Brings the middle of the cell to the screen's origin, which is the centre of the view, so
    // the press at (0, 0) lands on it.
    map.camera.lookAt(...getMiddle(nearest('scouted')), 1);
    Input.press(0, 0);
    Input.release(0, 0);
    expect(findShown(CARD)!.opacity).toBeLessThan(255);
    await play(0.3);
    expect(findShown(CARD)!.opacity).toBe(255);
    expect(readScreen(CARD)).toContain('已侦明区域');
    await open(nearest('border'));
    // The second cell was opened over the first one. The pause must still be listed once, or
    // closing the popup would leave the game paused.
    expect(GameTimeService.listPauseOwners()).toEqual(['WorldMapInfoPanel']);
    Input.press(-500, -600);
    Input.release(-500, -600);
    expect(findShown('WorldCellInfo')).toBeNull();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('gives way to a drag, the wheel, Escape and a change of scene', async () => {
    await open(nearest('border'));
    const { x } = map.camera.view;
    // A drag of 100 to the right closes the popup and moves the map in the same gesture, so no
    // second drag is needed.
    Input.press(-500, -600);
    Input.release(-400, -600);
    expect(map.camera.view.x).toBeCloseTo(x + 100);
    // The change of scene must be last, since it leaves the map on which the other rounds open
    // their cell.
    for (const close of [
      () => Input.wheel(-500, -600, 1),
      () => Input.keyDown('Escape'),
      () => enterScene(),
    ]) {
      // Checks the closing before this round: the drag at first, then the action of the previous
      // round.
      expect(findShown('WorldCellInfo')).toBeNull();
      await open(nearest('border'));
      await close();
      expect(GameTimeService.isPauseRequested()).toBe(false);
    }
  });

  // The single press must both put away what is open and change the scene. If the popup or the
  // atlas swallowed it, the scene would still be the map.
  it.each([
    ["a cell's card", () => open(nearest('border'))],
    ['the atlas', () => tap('图 鉴', 1)],
  ])("leaves the hub's bar within one tap, also with %s open", async (_, show) => {
    await show();
    const { x, y } = centerOf(findNode('shijie')!);
    Input.press(x, y);
    Input.release(x, y);
    await play(3);
    expect(SceneDirector.sceneName).toBe(SECT_SCENE);
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  it('leaves the pause within one tap, also with a centred popup open', async () => {
    GameTimeService.setSpeed(1);
    map.panels.openWorldForceDetailPanel(listForces()[0].id);
    const { x, y } = centerOf(findNode('TimeSpeedHit_0')!);
    const click = async () => {
      Input.press(x, y);
      Input.release(x, y);
      await play();
    };
    // The second click of the one that has opened it must not close it.
    await click();
    expect(GameTimeService.speed).toBe(1);
    // The first click left the speed at 1. This one has to do two things at once, close the popup
    // and pause the game, which sets the speed to 0.
    await click();
    expect([findNode('Popup'), GameTimeService.speed]).toEqual([null, 0]);
  });

  it('stands on the screen and clear of its cell, on a phone and on a desktop', () => {
    for (const windowWidth of [540, 1920]) {
      View.setWindowSize(windowWidth, 1200);
      const { visibleWidth: width, visibleHeight: height } = View;
      // Shares of the visible size for the cell's corner: -0.5 puts it on the screen's edge, so
      // cells at the rim are tried as well as central ones.
      for (const x of [-0.5, -0.2, 0, 0.4]) {
        for (const y of [-0.4, 0, 0.3]) {
          const cell = { x: x * width, y: y * height, width: 120, height: 120 };
          const center = placeBeside(cell, 900, 700);
          // `placeBeside` gives the card's centre while rectangles start at a corner, so half of
          // 900 and half of 700 are taken off.
          const card = { x: center.x - 450, y: center.y - 350, width: 900, height: 700 };
          expect(intersect(card, cell)).toBeNull();
          // Strictly below zero: the card must keep some distance from the edges, and merely
          // touching one fails.
          expect(overhang(card, { x: -width / 2, y: -height / 2, width, height })).toBeLessThan(0);
        }
      }
    }
  });
});

describe('a request to focus on a herd', () => {
  // The home position fills in what a test doesn't name, and playing on for 3 gives the camera
  // time to arrive before the screen is read.
  const focus = async (target: Partial<WorldMapFocusTarget>) => {
    WorldMapFocusService.focusTarget({ ...map.home, ...target }, false);
    await play(3);
    return readScreen();
  };

  it('opens the cell of beasts that can be fought, but leaves the route of an omen free', async () => {
    const cell = nearest('fog');
    // 兽潮预警 is the button label of such a herd's card, so its absence shows that no card has
    // opened.
    expect(await focus({ beastTideGroupId: sendHerd([cell]).id })).not.toContain('兽潮预警');
    expect(await focus({ beastTideGroupId: placeHerd(cell).id })).toContain('阻击兽潮');
  });
});

it('lists the own locations, and rings the one that the camera has flown to', async () => {
  const cell = nearest('border');
  const { branchName } = startBuilding(cell, 'branch_sect');
  expect(getOwnMapLocations(map).map(({ name, detail }) => [name, detail])).toEqual([
    [save.setup!.sectName, '宗门总舵'],
    [branchName, '建造中 · 还需12个月'],
  ]);
  expect(focusOwnMapLocation(map, cell.id)).toBe(true);
  // The camera is already on its way to this place, so asking again reports that nothing was
  // started.
  expect(focusOwnMapLocation(map, cell.id)).toBe(false);
  expect(findShown('OwnLocationHighlight')).toBeNull();
  // The ring waits for the flight: it is absent at the start, shown after 1.5 and gone again by 4.
  await play(1.5);
  expect(findShown('OwnLocationHighlight')).not.toBeNull();
  await play(2.5);
  expect(findShown('OwnLocationHighlight')).toBeNull();
  loseCell(cell);
  expect(focusOwnMapLocation(map, cell.id)).toBe(false);
});

describe('the buttons', () => {
  it('each replace the popup with their panel', async () => {
    addCultivator();
    // Not every neighbour is willing to talk, so the cells are opened one after another until one
    // offers it. `find` can't await, but the labels can be read without playing on.
    const partner = listCells(map, 'border').find(cell => {
      showCell(map, cell);
      return readButtons()[0] === '交 涉';
    })!;
    for (const [cell, label, panel] of [
      [nearest('scouted'), '派遣弟子探索', 'WorldExplorationDispatchPanel'],
      [partner, '交 涉', 'WorldLocalNegotiationDispatchPanel'],
      [partner, '征 服', 'WorldConquestDispatchPanel'],
      [nearest('seat'), '驻 守', 'WorldConquestDispatchPanel'],
      [nearest('seat'), '建 造', 'WorldTerritoryConstructionPanel'],
    ] as const) {
      await open(cell);
      await tap(label);
      // The label is passed as the message, so a failure names the row it belongs to.
      expect(findShown(CARD), label).toBeNull();
      expect(findShown(panel), label).not.toBeNull();
      // Closing the panel must also give back the pause, or the next row would start with one left
      // over.
      Input.keyDown('Escape');
      await play();
      expect(GameTimeService.isPauseRequested()).toBe(false);
    }
  });

  it('refuse a cell that has gone out of reach since the popup opened', async () => {
    await open(nearest('border'));
    // Set only after opening, so the card still offers the conquest and the tap itself has to
    // check the reach again.
    vi.spyOn(WorldConquestCenter, 'isReachableForPlayerConquest').mockReturnValue(false);
    await tap('征 服');
    expect(readToasts()).toContain('只能征服与本宗领地接壤或可经水路抵达的沿岸区域');
  });

  it('lose their popup and their panel to a conquest', async () => {
    const cell = nearest('border');
    // Holds just two fields despite its type; a listener that reads another one gets undefined
    // here.
    const result = { cellId: cell.id, acquisitionMode: 'negotiation' } as ConquestResult;
    // Null leaves the popup open, and the label exchanges it for the dispatch panel. The conquest
    // is only announced, so the cell can still be attacked in the second round.
    for (const label of [null, '征 服']) {
      await open(cell);
      if (label) await tap(label);
      WorldConquestCenter.publishCommittedConquest(result);
      expect(GameTimeService.isPauseRequested()).toBe(false);
    }
  });
});
