/*
 * Checks territory buildings through their services in a running test game: what mines pay, when
 * construction and dismantling are refused, how branches keep members and plans, and how a branch
 * moves. The tests typically set up a sect, take or lose cells on the shared map, let months pass,
 * and then read the stored state back through the building service. The game has to be set up
 * before the map is used. A few cases also reload in the middle, to show that the outcome depends
 * on saved data and not on objects still held in memory.
 */
import { describe, expect, test, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { SectMemberManagementService } from '../../members/SectMemberManagementService';
import { rosterIndexOf } from '../../members/whereabouts';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import { TaskDispatchService as Dispatch } from '../../tasks/TaskDispatchService';
import { currentSave, loadNewSave, passMonths, readToasts, reloadGame, reloadSave } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { getHomeCellId, listFreeNeighbors, unwrap, waitForTask } from '../../testing/teams';
import { foundBranch, holdCell, isMineSite, loseCell, startBuilding } from '../../testing/territory';
import { listSectIds, sendArmy, startWarGame } from '../../testing/wars';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { BranchRelocationService } from './BranchRelocationService';
import { PlayerHeadquartersService } from './PlayerHeadquartersService';
import { readTerritoryBuildings } from './readTerritoryBuildings';
import type { BranchSwitch, TerritoryBuildingType } from './TerritoryBuildingRecord';
import { getSpiritVeinMineMonthlyLingShi } from './WorldTerritoryBuildingCatalog';
import { WorldTerritoryBuildingService as Buildings } from './WorldTerritoryBuildingService';

/**
 * A function rather than a constant, so that the shared map is fetched after a test has set up its
 * game.
 */
const land = () => WorldMapCellData.shared!;
const findMineSite = () => land().getCells().find(isMineSite)!;
const countOres = () => ['iron_ore', 'quartz_ore'].map(id => InventoryRepository.getQuantity(id));
const whyNot = (cell: WorldCell, type: TerritoryBuildingType) =>
  Buildings.getConstructionUnavailableReason(land(), cell, type);

/**
 * Reads the building back from the service, so an expectation concerns what is stored and not what
 * an earlier call returned.
 */
const findBuilding = (id: string) => Buildings.listAll().find(building => building.id === id);

describe('mines', () => {
  test('the yield follows the aura and the sect level', () => {
    // Covers an invalid aura, the value just under the minimum, both sides of the anchors and one
    // value above the maximum.
    const auras = [Number.NaN, 59, 60, 61, 65, 69, 70, 71, 75, 79, 85, 89, 95, 99, 100.7];
    // The curve starts flat and ends steep: 61 adds only 1000 * 1 / 100 = 10, while 69 adds 1000 *
    // 81 / 100 = 810. For 89 the sum is 2500 + 2025 = 4525, rounded to 4530.
    expect(auras.map(aura => getSpiritVeinMineMonthlyLingShi(aura, 1))).toEqual([
      0, 0, 1000, 1010, 1250, 1810, 2000, 2010, 2130, 2410, 3130, 4530, 6250, 9050, 10000,
    ]);
    expect(getSpiritVeinMineMonthlyLingShi(61, 2)).toBe(1515);
    // The top of both tables: 10,000 * 60.
    expect(getSpiritVeinMineMonthlyLingShi(100, 12)).toBe(600_000);
  });

  test('a mine pays from the month after its completion, and only while its cell is held', async () => {
    await startSectOfTravellers(0);
    const site = findMineSite();
    const mine = startBuilding(site, 'spirit_vein_mine');
    const monthly = Buildings.getMonthlyLingShi(mine);
    // The spy only records the calls; the real method still runs.
    const credits = vi.spyOn(EconomyRepository, 'addMonthlyLingShi');
    const progress = vi.fn();
    const stop = Buildings.onChanged(progress);
    expect(Buildings.getTotalMonthlyLingShiIncome()).toBe(0);
    await passMonths(6);
    // In the sixth month the mine is complete and shows its income, but the month that has just
    // passed was spent on building and pays nothing.
    expect([Buildings.getTotalMonthlyLingShiIncome(), Buildings.getLingShiIncomeForElapsedMonths(1)]).toEqual(
      [monthly, 0],
    );
    await passMonths(2);
    stop();
    // Eight months have passed, yet only the six months of construction report progress; the
    // finished mine stays silent.
    expect(progress).toHaveBeenCalledTimes(6);
    // Mine and farmland income arrive as one credit, so the expected amount is their sum.
    expect(credits).toHaveBeenCalledWith(monthly + ResourceProductionService.getMonthlyFarmlandIncome());
    // Two months have passed since completion, so a request for three pays for two, and a negative
    // number pays nothing.
    expect([3, 1, -1].map(Buildings.getLingShiIncomeForElapsedMonths)).toEqual([2 * monthly, monthly, 0]);

    // A lost cell suspends the income and blocks dismantling, but the building stays and pays
    // again once the cell is retaken.
    loseCell(site);
    expect(Buildings.getTotalMonthlyLingShiIncome()).toBe(0);
    expect(Buildings.dismantle(mine.id)).toEqual({ ok: false, reason: '领地失守时不能拆除建筑' });
    holdCell(site);
    expect(Buildings.getTotalMonthlyLingShiIncome()).toBe(monthly);
  });
});

describe('construction', () => {
  test('says why a cell takes no building', async () => {
    await startSectOfTravellers(0, { sectLevel: 1 });
    const [first, second, third] = listFreeNeighbors();
    const site = findMineSite();
    // Has to come before the site is held, as ownership would no longer be the obstacle
    // afterwards.
    expect(whyNot(site, 'spirit_vein_mine')).toBe('只能在本宗领地建造');
    // The home cell is held first, so that the refusal concerns the seat and not the ownership.
    expect(whyNot(holdCell(land().getCellById(getHomeCellId())!), 'branch_sect')).toBe(
      '总驻地不能重复建造分舵',
    );
    expect(whyNot(holdCell(first), 'spirit_vein_mine')).toBe('灵脉矿只能建在高山地势');
    // The stock is emptied and set to exactly 10, two short of the 12 a mine needs, so the message
    // does not depend on what a new game starts with.
    InventoryRepository.remove('iron_ore', InventoryRepository.getQuantity('iron_ore'));
    InventoryRepository.add('iron_ore', 10);
    expect(whyNot(holdCell(site), 'spirit_vein_mine')).toBe('铁矿不足，需要12，现有10');
    // Both branches are still under construction and already count towards the limit of two.
    for (const cell of [first, second]) startBuilding(cell, 'branch_sect');
    expect(whyNot(first, 'spirit_vein_mine')).toBe('此地已有建筑，不能重复建造');
    expect(whyNot(holdCell(third), 'branch_sect')).toBe('当前宗门等级最多建立2处分舵');
  });

  test("no mine can be built on the target of the headquarters' move, which it would cancel", async () => {
    await startSectOfTravellers(0);
    const site = holdCell(findMineSite());
    unwrap(PlayerHeadquartersService.startRelocation(land(), site.id));
    const reason = '此地已选为总驻地迁移目标，不能建造灵脉矿';
    expect(Buildings.buildSpiritVeinMine(land(), site.id)).toEqual({ ok: false, reason });
  });

  test('a sequence that lags behind overwrites no building', async () => {
    await startSectOfTravellers(0);
    const [first, second] = listFreeNeighbors();
    startBuilding(first, 'branch_sect');
    // The first branch holds number 1. Set back to 1, the sequence offers that number again, skips
    // it, hands out 2 and ends at 3.
    currentSave().world.territoryBuildingSequence = 1;
    expect(startBuilding(second, 'branch_sect').id).toBe('territory_building_2');
    expect([Buildings.listAll().length, currentSave().world.territoryBuildingSequence]).toEqual([2, 3]);
  });

  test('a branch is dismantled once everybody has been sent home, for half of its ores', async () => {
    const [stationed, onTheWay] = await startSectOfTravellers(2);
    const [cell] = listFreeNeighbors();
    const [iron, quartz] = countOres();
    const { id } = foundBranch(cell, [stationed]);
    // The building service refuses while somebody is stationed; the dispatch service further down
    // calls the members home first.
    expect(Buildings.dismantle(id)).toEqual({ ok: false, reason: '必须先召回分舵驻守与在外行动成员' });
    loseCell(cell);
    // The refusal on a lost cell must come before anybody is sent home, which the member's missing
    // task shows.
    expect([Dispatch.dismantleBranch(id).ok, stationed.currentTask]).toEqual([false, null]);
    holdCell(cell);
    unwrap(Dispatch.dispatchWorldGarrison(cell.id, [onTheWay.id]));
    // Counts the stationed member and the one still marching there.
    expect(unwrap(Dispatch.dismantleBranch(id)).returningMemberCount).toBe(2);
    // Half of the branch's 24 iron and 16 quartz comes on top of the stock counted before the
    // founding.
    expect([Buildings.listAll(), countOres()]).toEqual([[], [iron + 12, quartz + 8]]);
  });
});

test('a branch whose only member has been expelled can be dismantled at once', async () => {
  const [stationed] = await startSectOfTravellers(1);
  const { id } = foundBranch(listFreeNeighbors()[0], [stationed]);
  // The expulsion leaves nobody to call back, so even the plain `dismantle`, which refuses while
  // members are stationed, goes through.
  unwrap(SectMemberManagementService.expelDisciple(stationed.id));
  unwrap(Buildings.dismantle(id));
});

describe('branches', () => {
  test('a member is stationed at one branch only', async () => {
    await startSectOfTravellers(0);
    const [a, b] = listFreeNeighbors()
      .slice(0, 2)
      .map(cell => foundBranch(cell).id);
    Buildings.setBranchStationedMembers(a, [3, 5, 7]);
    // Takes 3 and 7 away from the first branch, which keeps 5. The repeated 3 and the negative
    // index are dropped, and the rest is sorted.
    const handedOut = Buildings.setBranchStationedMembers(b, [7, 3, 3, -1])!;
    // Tampers with the returned record: the 9 must not turn up in the stored branch or in the
    // search by member.
    handedOut.stationedMemberRosterIndices.push(9);
    expect([a, b].map(id => findBuilding(id)?.stationedMemberRosterIndices)).toEqual([[5], [3, 7]]);
    expect([5, 7, 9].map(index => Buildings.getBranchForMemberRosterIndex(index)?.id)).toEqual([
      a,
      b,
      undefined,
    ]);
  });

  // The months are counted from now; both are planned for `planned` before the switch is set.
  test.each<[BranchSwitch, boolean, { isAutonomous: boolean; planned: number; task?: string }, number[]]>([
    ['branchAutonomyEnabled', true, { isAutonomous: false, planned: 1 }, [6, 6]],
    ['branchAutonomyEnabled', true, { isAutonomous: true, planned: 1 }, [6, 1]],
    ['branchAutonomyEnabled', true, { isAutonomous: false, planned: 1, task: 't' }, [1, 6]],
    ['branchAutonomyEnabled', false, { isAutonomous: true, planned: 1 }, [6, 1]],
    ['branchAutonomyEnabled', false, { isAutonomous: true, planned: 9 }, [9, 9]],
    ['branchExplorationEnabled', true, { isAutonomous: false, planned: 9 }, [9, 6]],
    ['branchConquestEnabled', true, { isAutonomous: true, planned: 9 }, [6, 9]],
    ['branchDefenseEnabled', true, { isAutonomous: true, planned: 1 }, [1, 1]],
  ])('setting %s to %s with %o plans decision and exploration for %o', (key, isOn, before, expected) => {
    // Holds only what the cases vary. The month of exploration is left out, and reading the record
    // gives it the month of the decision.
    const branch = {
      cellId: 'c',
      type: 'branch_sect',
      branchAutonomyEnabled: before.isAutonomous,
      activeAutonomousTaskId: before.task,
      nextAutonomousDecisionAtMonth: 100 + before.planned,
    };
    const territoryBuildings = readTerritoryBuildings({ b: branch }, 100);
    loadNewSave({ month: 100, edit: ({ world }) => Object.assign(world, { territoryBuildings }) });
    // Turned on for an idle branch, the master switch plans both for month 106. If it was already
    // on, only the decision moves, and a running task keeps the decision at 101. Turning it off
    // puts the decision at least six months away: 101 becomes 106, but 109 stays. The exploration
    // and conquest switches each set only their own month, and defence sets none.
    const after = unwrap(Buildings.setBranchPreference('b', key, isOn));
    expect([after.nextAutonomousDecisionAtMonth - 100, after.nextAutonomousExplorationAtMonth - 100]).toEqual(
      expected,
    );
  });

  test('a load repairs damaged buildings', () => {
    // Leads to the cell on which `c` already stands; the record that is read has no move left.
    const relocation = { targetCellId: 'y', startedAtMonth: 1, completesAtMonth: 5 };
    const buildings = readTerritoryBuildings(
      {
        b: { cellId: 'x', type: 'branch_sect' },
        a: { cellId: 'x', type: 'spirit_vein_mine', aura: 40, startedAtMonth: 3, branchName: '误' },
        c: { cellId: 'y', type: 'branch_sect', relocation, stationedMemberRosterIndices: [4, 'x', 2.5] },
        d: { id: 'c', cellId: 'z', type: 'branch_sect' },
        e: { cellId: 'w', type: 'tower' },
        f: null,
      },
      30,
    );
    // Of the two buildings on cell `x` only `a` stays. Also gone are `d`, which claims the id of
    // `c`, the unknown type and the null entry.
    expect(Object.keys(buildings)).toEqual(['a', 'c']);
    // The id comes from the key, the aura rises from 40 to the mine's minimum of 60, and the
    // missing completion is 3 + 6 = 9. The branch name is gone, since a mine has none.
    expect(buildings.a).toEqual({
      id: 'a',
      cellId: 'x',
      type: 'spirit_vein_mine',
      aura: 60,
      startedAtMonth: 3,
      completesAtMonth: 9,
    });
    // The text entry is dropped, 2.5 becomes 2 and the list is sorted. The missing decision is
    // planned for 30 + 6 = 36.
    expect(buildings.c).toMatchObject({
      branchName: '分舵',
      stationedMemberRosterIndices: [2, 4],
      nextAutonomousDecisionAtMonth: 36,
    });
    expect(buildings.c).not.toHaveProperty('relocation');
  });
});

describe('moving a branch', () => {
  function startMove(members: Parameters<typeof foundBranch>[1]) {
    const [from, to] = listFreeNeighbors();
    const { id } = foundBranch(from, members);
    // `branch` shows the state at the start of the move, so later expectations can compare it with
    // the old name, plans and target.
    return {
      from,
      to,
      branch: unwrap(BranchRelocationService.startBranchRelocation(land(), id, holdCell(to).id)),
    };
  }

  test('the branch arrives with its members and its plans and takes the name of the place, also across a reload', async () => {
    const [member] = await startSectOfTravellers(1);
    const { from, to, branch } = startMove([member]);
    const months = BranchRelocationService.getBranchRelocationMonths(land(), branch, to);
    // The index outlasts the reload, after which the member is looked up again instead of using
    // the old object.
    const index = rosterIndexOf(member);
    expect(member.location).toBe(`${branch.branchName}（迁移中）`);
    expect(Dispatch.getDispatchUnavailableReason(member)).toBe('正在随分舵迁移');
    expect(whyNot(to, 'branch_sect')).toBe('此地已预留为分舵迁移目标，不能建造');
    expect(Buildings.addBranchStationedMembers(branch.id, [0])).toBeNull();

    await reloadGame();
    // Installed after the reload, so that only writes made while the months pass are counted.
    const write = vi.spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately');
    // Stops one month short, to show that the branch does not arrive early.
    await passMonths(months - 1);
    expect(Buildings.getByCell(to.id)).toBeNull();
    await passMonths(1);
    expect(Buildings.getByCell(from.id)).toBeNull();
    // Finding the branch through its member proves that the stationing went along. The next
    // exploration is put off by the length of the move.
    expect(Buildings.getBranchForMemberRosterIndex(index)).toMatchObject({
      cellId: to.id,
      aura: land().getResourcePreview(to).aura,
      nextAutonomousExplorationAtMonth: branch.nextAutonomousExplorationAtMonth + months,
    });
    // The message still uses the old name, although the branch is renamed on arrival.
    expect(readToasts()).toContain(
      `${branch.branchName}已迁至${branch.relocation!.targetName}，驻守成员同步迁入`,
    );
    const newName = `${land().getDisplayName(to)}分舵`;
    // Without a difference between the names, the next expectation would prove nothing.
    expect(newName).not.toBe(branch.branchName);
    const { location } = DiscipleRepository.getByRosterIndex(index)!;
    expect([findBuilding(branch.id)?.branchName, location]).toEqual([newName, newName]);
    expect(write).toHaveBeenCalled();
  });

  test('a branch that moved in an older game takes the name of its place at the next load', async () => {
    const [member] = await startSectOfTravellers(1);
    const { id, branchName } = foundBranch(listFreeNeighbors()[0], [member]);
    // Puts an outdated name straight into the save, so that the reload has something to correct;
    // the name from the founding is expected back.
    currentSave().world.territoryBuildings![id].branchName = '异乡庄分舵';
    const index = rosterIndexOf(member);
    await reloadGame();
    const { location } = DiscipleRepository.getByRosterIndex(index)!;
    expect([findBuilding(id)?.branchName, location]).toEqual([branchName, branchName]);
  });

  test.each<[string, (target: WorldCell) => unknown]>([
    ['目标领地已失守', loseCell],
    ['迁移涉及的领地出现战事', target => sendArmy(listSectIds(1, 3)[0], target)],
  ])('is given up because %s', async (reason, disturb) => {
    await startWarGame();
    const [member] = Dispatch.listAvailableMembers();
    const { from, to, branch } = startMove([member]);
    disturb(to);
    // No month has to pass before the move is given up: the branch stays on its old cell and the
    // member's location loses the note about moving.
    BranchRelocationService.ensureStarted();
    expect(findBuilding(branch.id)).toMatchObject({ cellId: from.id, relocation: undefined });
    expect(member.location).toBe(branch.branchName);
    expect(readToasts()).toContain(`${branch.branchName}迁移中止：${reason}`);
  });

  test('waits for reinforcements, and avoids taken cells', async () => {
    const [member] = await startSectOfTravellers(1);
    const [from, built] = listFreeNeighbors();
    const { id } = foundBranch(from);
    const moveTo = (cellId: string) => BranchRelocationService.startBranchRelocation(land(), id, cellId);
    const garrison = unwrap(Dispatch.dispatchWorldGarrison(from.id, [member.id]));
    // The target is not held yet either, but the team on its way is reported first.
    expect(moveTo(built.id)).toMatchObject({ reason: '请先等待分舵出征、返程和增援队伍全部到齐，再迁移' });
    await waitForTask(garrison);
    expect(moveTo(built.id)).toMatchObject({ reason: '只能迁往本宗实际控制的领地' });
    startBuilding(built, 'branch_sect');
    expect(moveTo(built.id)).toMatchObject({ reason: '目标领地已有建筑' });
    holdCell(land().getCellById(getHomeCellId())!);
    // Holding the home cell rules out ownership as the reason, which leaves the seat.
    expect(moveTo(getHomeCellId())).toMatchObject({ reason: '总驻地不能迁入分舵' });
  });

  test("another game's land ends no move of the game that is loaded next", async () => {
    await startSectOfTravellers(0);
    const { from, to, branch } = startMove([]);
    const seat = holdCell(listFreeNeighbors()[0]);
    unwrap(PlayerHeadquartersService.startRelocation(land(), seat.id));
    // Changes owners on the map still in memory, just before the save is loaded again.
    for (const cell of [from, to, seat]) land().setCellOwner(cell, 'another_owner');
    reloadSave();
    // Both services examine their moves here. If they judged by the owners set above, both moves
    // would be cancelled for lost targets; instead the branch is unchanged and the seat's move
    // still has months to go.
    PlayerHeadquartersService.ensureStarted();
    BranchRelocationService.ensureStarted();
    expect(findBuilding(branch.id)).toEqual(branch);
    expect(PlayerHeadquartersService.getRelocation()?.completesAtMonth).toBeGreaterThan(
      GameTimeService.totalMonths,
    );
  });
});
