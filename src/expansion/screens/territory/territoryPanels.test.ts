/*
 * Drives the construction panel and the branch panel as a player would, by tapping labels and
 * reading back the texts and toasts on screen. Each test starts from a new game with two free
 * cells, near and other, and sets up land, buildings or members through the testing helpers before
 * it opens a panel. The two dispatch callbacks are mocks, so a test can see what the branch panel
 * asks for without another screen opening. Several tests check the list of clock pauses, since a
 * panel that closes has to give its pause back.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { RuntimeSaveSync } from '../../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { Input, SceneDirector } from '../../../engine';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { addCultivator, findShown, play, readScreen, readToasts, startGame, tap } from '../../../testing';
import { revealLand } from '../../../testing/tasks/board';
import { getHomeCellId, listFreeNeighbors, unwrap } from '../../../testing/teams';
import {
  foundBranch,
  holdCell,
  isMineSite,
  layFormation,
  startBuilding,
  stockFixedPlate,
} from '../../../testing/territory';
import { NO_OWNER, type WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { PlayerBranchSectService } from '../../autonomy/PlayerBranchSectService';
import { getRepairMaterials } from '../../formations/FixedFormationRules';
import { WorldFixedFormationService } from '../../formations/WorldFixedFormationService';
import { BranchRelocationService } from '../../territory/BranchRelocationService';
import { PlayerHeadquartersService } from '../../territory/PlayerHeadquartersService';
import { WorldTerritoryBuildingService as Buildings } from '../../territory/WorldTerritoryBuildingService';
import type { BranchTab } from './branch/BranchScreen';
import type { ConstructionTab } from './construction/ConstructionScreen';
import { WorldBranchSectPanel } from './WorldBranchSectPanel';
import { WorldTerritoryConstructionPanel } from './WorldTerritoryConstructionPanel';

let cells: WorldMapCellData;
let construction: WorldTerritoryConstructionPanel;
let branchPanel: WorldBranchSectPanel;
let near: WorldCell;
let other: WorldCell;
const dispatchGarrison = vi.fn();
const showTask = vi.fn();

/**
 * Evaluated anew on each call, so a cell that a test has just taken with holdCell no longer turns
 * up.
 */
const listFreeLand = () => cells.getCells().filter(({ isWater, owner }) => !isWater && owner === NO_OWNER);
/**
 * The pattern fits a pause owner of either panel, so false means that neither of them holds the
 * clock.
 */
const isHoldingClock = () => GameTimeService.listPauseOwners().some(owner => /^World.*Panel$/.test(owner));

/**
 * The texts are read after play, once the panel has had time to draw.
 */
async function showCell(cell: WorldCell, tab?: ConstructionTab): Promise<string[]> {
  construction.show(cell, tab);
  await play();
  return readScreen();
}

/**
 * Needs a building on the cell already, finished or not, because the lookup is asserted to be
 * present.
 */
async function showBranch(cell: WorldCell, tab?: BranchTab): Promise<string[]> {
  branchPanel.show(Buildings.getByCell(cell.id)!, tab);
  await play();
  return readScreen();
}

// The game has to start first: the shared map data is read with a non-null assertion, and both
// panels are built on it. The construction panel gets a callback that opens the branch panel,
// which is how a finished branch is handed over.
beforeEach(async () => {
  await startGame({ pictures: false, land: true, sectLevel: 4, lingShi: 5_000_000 });
  revealLand(2);
  cells = WorldMapCellData.shared!;
  const owner = SceneDirector.overlay;
  branchPanel = new WorldBranchSectPanel(owner, cells, dispatchGarrison, showTask);
  construction = new WorldTerritoryConstructionPanel(owner, cells, branch => branchPanel.show(branch));
  [near, other] = listFreeNeighbors();
});

describe('buildings', () => {
  it("opens only on the sect's land, and holds the clock once until it closes", async () => {
    // The cell has no owner yet, so the panel must refuse it and leave the clock running.
    await showCell(near);
    expect(isHoldingClock()).toBe(false);
    // Two shows in a row are followed by a single tap on 返回. If each show took a pause of its own,
    // one would be left over and the last check would fail.
    await showCell(holdCell(near));
    await showCell(near);
    expect(isHoldingClock()).toBe(true);
    await tap('返回');
    expect(isHoldingClock()).toBe(false);
  });

  it('builds a mine once the ores are there, which takes the slot', async () => {
    const site = holdCell(listFreeLand().find(isMineSite)!);
    // Empties the starting stock, so that the refusal can name exactly 0 ores in hand.
    InventoryRepository.remove('iron_ore', InventoryRepository.getQuantity('iron_ore'));
    await showCell(site);
    expect(await tap('建造灵脉矿')).toContain('铁矿不足，需要12，现有0');
    InventoryRepository.add('iron_ore', 12);
    InventoryRepository.add('quartz_ore', 8);
    // The page stays open while the ores arrive, so this also checks that it redraws itself when
    // the stock changes.
    await play();
    expect(readScreen()).toContain('此地满足建造条件');
    expect(await tap('开始建造')).toContain('建造中 · 剩余6个月');
    await tap('返回建设列表');
    expect(await tap('已有灵脉矿')).toContain('据点建筑 1/1');
  });

  it('promises the yield of a mine only on mountains', async () => {
    // Takes the cell for the sect before showing it, then returns the first text that mentions 灵气,
    // which holds either the expected yield or the reason against building.
    const describe = async (site: WorldCell) => {
      await showCell(holdCell(site));
      return readScreen().find(text => text.includes('灵气'));
    };
    expect(await describe(listFreeLand().find(isMineSite)!)).toContain('预计月产');
    const isMountain = (cell: WorldCell) => cells.getTerrainCategory(cell) === 'mountain';
    expect(await describe(listFreeLand().find(cell => !isMountain(cell))!)).toContain('只能建在高山');
  });

  it('dismantles on the second tap only, and leaving the page disarms', async () => {
    startBuilding(near, 'branch_sect');
    await showCell(near);
    // The first 拆除分舵 arms the button, and going back to the list has to disarm it. The second 拆除分舵
    // therefore counts as a first tap again, and the building must still stand afterwards.
    for (const label of ['查看进度', '拆除分舵', '返回建设列表', '查看进度', '拆除分舵']) await tap(label);
    expect(Buildings.getByCell(near.id)).not.toBeNull();
    expect(await tap('再次确认拆除')).toContain('据点建筑 0/1');
    expect(readToasts()).toContain('分舵已拆除，返还一半建造矿材');
  });

  it('hands a completed branch over to its own panel', async () => {
    foundBranch(near);
    await showCell(near);
    expect(await tap('进入分舵')).toContain('领地防御');
    expect(findShown('WorldTerritoryConstructionPanel')).toBeNull();
  });
});

describe('relocation', () => {
  // Opens the relocation page of the other cell, picks the branch at near as the source and taps
  // the start button once. The move is then armed but not begun; the confirming second tap is left
  // to each test.
  async function armBranchMove() {
    const branch = foundBranch(near);
    await showCell(holdCell(other), 'relocation');
    for (const label of ['RelocationSource', branch.branchName, '开始迁移分舵']) await tap(label);
    return branch;
  }

  it('refuses the present seat, and moves the headquarters after two taps', async () => {
    // The headquarters' own cell is the target here, so the tap must not lead to the confirming
    // label.
    await showCell(cells.getCellById(getHomeCellId())!, 'relocation');
    expect(await tap('开始迁移驻地')).not.toContain('再次确认迁移');
    await showCell(holdCell(near), 'relocation');
    await tap('开始迁移驻地');
    // Still null after the first tap, which shows that arming alone starts nothing.
    expect(PlayerHeadquartersService.getRelocation()).toBeNull();
    expect(await tap('再次确认迁移')).toContain('工程剩余 14 个月');
  });

  it('lists six sources a page', async () => {
    // Eight branches and the headquarters make nine sources. Six fill the first page, which leaves
    // three branch names for the second.
    const branches = listFreeLand()
      .slice(0, 8)
      .map(cell => foundBranch(cell));
    await showCell(holdCell(near), 'relocation');
    expect(await tap('RelocationSource')).toContain('1 / 2');
    const names = new Set(branches.map(({ branchName }) => branchName));
    await tap('下一页');
    // Reads the construction panel alone, so that a branch name shown elsewhere on the screen
    // isn't counted.
    expect(readScreen('WorldTerritoryConstructionPanel').filter(each => names.has(each))).toHaveLength(3);
  });

  it("saves a branch's move and closes, and the branch then opens on its progress", async () => {
    await armBranchMove();
    await tap('再次确认迁移');
    expect(readToasts()).toContain('分舵迁移已开始，进度已保存');
    expect(isHoldingClock()).toBe(false);
    // The branch stays on its old cell until it arrives, so it is still found at near.
    expect(await showBranch(near)).toContain('分舵迁移中');
  });

  it("doesn't let a late write close the panel that was opened since", async () => {
    // Holds the resolver of the mocked write, so the test decides when saving ends. It starts as
    // an empty function because the real one is assigned inside the promise.
    let finish = () => {};
    vi.spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately').mockReturnValueOnce(
      new Promise(resolve => {
        finish = resolve;
      }),
    );
    await armBranchMove();
    expect(await tap('再次确认迁移')).toContain('正在保存迁移进度…');
    // Opens the panel again while the write is still pending. When the write ends, its toast must
    // appear, but the closing that belongs to the earlier opening must not hit this one.
    await showCell(other, 'relocation');
    finish();
    await play();
    expect(readToasts()).toContain('分舵迁移已开始，进度已保存');
    expect(findShown('WorldTerritoryConstructionPanel')).not.toBeNull();
  });

  it('keeps the move and warns when the write fails', async () => {
    // Silences the expected error in the test output and lets the last line check that it was
    // logged once.
    const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
    // Rejects the next write only. The move has already been made in memory by then, and the
    // screen must go on showing it.
    vi.spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately').mockRejectedValueOnce(new Error('full'));
    await armBranchMove();
    expect(await tap('再次确认迁移')).toContain('分舵迁移中');
    expect(readToasts()).toContain('迁移已开始，但保存失败，请手动保存后再退出游戏');
    expect(logged).toHaveBeenCalledOnce();
  });

  it("doesn't count a vanished branch's first tap for the headquarters", async () => {
    const { id } = await armBranchMove();
    // Removes the source while its move is armed. The page falls back to the headquarters, whose
    // button must show the plain start label and not the confirming one, or a single tap would
    // move the whole sect.
    unwrap(TaskDispatchService.destroyBranch(id));
    await play();
    expect(readScreen()).toContain('开始迁移驻地');
  });
});

describe('formations', () => {
  it('sends a qualified member with one of a stack of plates, and recalls him', async () => {
    // Three equal plates must appear as one entry marked ×3. The first is kept to check later
    // which plate of the stack was sent.
    const [first] = [1, 2, 3].map(() => stockFixedPlate('guard', 'spirit'));
    const [master, novice] = [addCultivator(), addCultivator()];
    master.skills.zhenfa = 400;
    novice.skills.zhenfa = 0;
    await showCell(holdCell(near), 'formations');
    expect((await tap('选择阵盘')).filter(each => each.endsWith('×3'))).toHaveLength(1);
    await tap('选择');
    // With no skill in zhenfa the novice can't be chosen, so the tap changes nothing.
    expect(await tap(`Member_${novice.id}`)).toContain('阵师：未选择');
    await tap(`Member_${master.id}`);
    // A tap on the chosen master takes the choice back, which is why he is tapped once more below.
    expect(await tap('已选择')).toContain('阵师：未选择');
    await tap(`Member_${master.id}`);
    // Leaving with Escape can be called off: after 继续选择 the plate and the master are still chosen,
    // and the team can be confirmed straight away.
    Input.keyDown('Escape');
    await tap('继续选择', 0.5);
    expect(await tap('确认布阵')).toEqual(expect.arrayContaining(['前往中', '固定阵法 1/4']));
    expect(TaskRepository.listActive()[0].fixedFormationPlateInstanceId).toBe(first.instanceId);
    expect(await tap('召回')).not.toContain('前往中');
  });

  it('shows what is left of a worn formation, and switches and dismantles it', async () => {
    const formation = layFormation(getHomeCellId(), 'guard');
    // Takes the number out of the joined screen text; the non-null assertion makes the test fail
    // if no reduction is shown.
    const readPercent = () => Number(/伤害降低 (\d+)%/.exec(readScreen().join())![1]);
    await showCell(cells.getCellById(getHomeCellId())!, 'formations');
    const full = readPercent();
    // Wears the formation down directly in its record. The protection shown must shrink in
    // proportion and be rounded: 15% at full durability would read 8%.
    formation.currentDurability /= 2;
    expect(await tap('管理')).toContain('运转中·受损');
    expect(readPercent()).toBe(Math.round(full / 2));
    expect(readScreen().join()).toMatch(/修复消耗：\S+ [\d,]+ \/ \d+/);
    // Adds the full amount of each repair material, so the repair can be paid whatever the stock
    // was.
    for (const { itemId: id, count } of getRepairMaterials(formation)) InventoryRepository.add(id, count);
    expect((await tap('修复阵法')).join()).not.toContain('修复消耗');
    await tap('停止阵法');
    // A stopped formation costs no upkeep but still takes up one of the four places.
    expect(await tap('返回')).toContain('已布置 1/4 · 每月维护 0 灵石');
    for (const label of ['管理', '拆除阵法']) await tap(label);
    // The first tap on 拆除阵法 only arms the button, so the formation is still there.
    expect(WorldFixedFormationService.get(formation.id)).not.toBeNull();
    expect(await tap('再次确认拆除')).toContain('固定阵法 0/4');
  });
});

describe('the branch panel', () => {
  it('refuses an unfinished branch, and closes when its branch vanishes', async () => {
    // Starts a branch without finishing it, so the record exists but the panel has to turn it away
    // with a toast.
    startBuilding(near, 'branch_sect');
    await showBranch(near);
    expect(readToasts()).toContain('分舵尚未建成或已经不存在');
    const { id } = foundBranch(other);
    await showBranch(other);
    expect(isHoldingClock()).toBe(true);
    // Destroys the branch behind the open panel's back; the released clock shows that the panel
    // noticed and closed.
    unwrap(TaskDispatchService.destroyBranch(id));
    await play();
    expect(isHoldingClock()).toBe(false);
  });

  it('asks for an evaluation on every tap of a switch, also of one that is on', async () => {
    const branch = foundBranch(near);
    // Watches the calls without replacing the method, so the real evaluation still runs.
    const evaluate = vi.spyOn(PlayerBranchSectService, 'requestImmediateEvaluation');
    await showBranch(near);
    await tap('开启');
    // The tick marks the switch as on already. The second tap leaves the value as it is, yet it
    // has to bring the count of evaluations to two.
    await tap('✓ 开启');
    expect(branch.branchAutonomyEnabled).toBe(true);
    expect(evaluate).toHaveBeenCalledTimes(2);
  });

  it('recalls one member, then all who are present', async () => {
    const members = [addCultivator(), addCultivator(), addCultivator(), addCultivator()];
    // Of four members one is busy. After a single recall three belong to the branch and two can
    // act; recalling everyone then brings back those two and leaves the busy one.
    members[3].currentTask = 'away';
    foundBranch(near, members);
    await showBranch(near, 'garrison');
    expect(await tap('调回')).toContain('归属 3 人 · 可行动 2 人');
    await tap('全部调回');
    expect(readToasts().at(-1)).toMatch(/^2名成员已.*；另有1人行动中，暂未调回$/);
    // Neither recall button may remain, since the one member left can't be recalled now.
    expect(findShown('全部调回') ?? findShown('调回')).toBeNull();
  });

  it('leads to the dispatch of a team, and to the team that is on its way', async () => {
    const member = addCultivator();
    foundBranch(near);
    await showBranch(near, 'overview');
    await tap('派遣驻守成员');
    expect(dispatchGarrison).toHaveBeenCalledWith(near.id);
    // The mocked callback sends nobody, so the team is dispatched through the service before the
    // panel is opened again.
    const task = unwrap(TaskDispatchService.dispatchWorldGarrison(near.id, [member.id]));
    expect(await showBranch(near, 'garrison')).toContain(member.name);
    await tap('查看赴任队伍');
    expect(showTask).toHaveBeenCalledWith(task.id);
    expect(findShown('WorldBranchSectPanel')).toBeNull();
  });

  it('takes no members and stays whole while it moves', async () => {
    const { id } = foundBranch(near);
    // Starts the move through the service, which is enough for the panel to open on the progress
    // page even though the overview was asked for.
    unwrap(BranchRelocationService.startBranchRelocation(cells, id, holdCell(other).id));
    await showBranch(near, 'overview');
    expect(readScreen()).toContain('分舵迁移中');
    await tap('分舵总览');
    for (const label of ['派遣驻守成员', '拆除分舵']) await tap(label);
    expect(readToasts()).toContain('迁移期间暂停增援和拆除');
    // Both taps must be refused in place: the panel stays open and no question about dismantling
    // appears.
    expect(findShown('WorldBranchSectPanel')).not.toBeNull();
    expect(findShown('确认拆除')).toBeNull();
  });

  it('dismantles after a confirmation that can be withdrawn', async () => {
    foundBranch(near, [addCultivator()]);
    await showBranch(near, 'overview');
    // Cancels the first request and then asks again. The branch must still stand, as neither
    // request has been confirmed.
    for (const label of ['拆除分舵', '取消', '拆除分舵']) await tap(label);
    expect(Buildings.listBranches()).toHaveLength(1);
    await tap('确认拆除');
    // The toast counts the one member who was stationed there when the branch was founded.
    expect(readToasts()).toContain('分舵已拆除，返还一半建造矿材，1名成员已返回或正在返回总驻地');
    expect(isHoldingClock()).toBe(false);
  });
});
