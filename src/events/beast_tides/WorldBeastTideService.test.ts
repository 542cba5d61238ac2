/*
 * Plays the beast tides through the running game: the tests start a sect with land, set up a tide
 * or a single herd, let months pass or a battle run, and then compare the save, the map, the
 * toasts and the screen. The tests build on two groups of helpers: `raiseTide`, `sendHerd` and
 * `placeHerd` set the herds up, while `passMonths` and `playUntil` move the clock. `startWithLand`
 * must run before `land` is used, since it fills that shared variable. Several tests reload the
 * game halfway to show that the saved record alone is enough to go on from.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { mulberry32 } from '../../base/random';
import { NotificationSettingsService } from '../../core/log/NotificationSettingsService';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { TaskDispatchService as Dispatch } from '../../tasks/TaskDispatchService';
import { WorldRealtimeCombatService as Battles } from '../../tasks/WorldRealtimeCombatService';
import {
  currentSave,
  enterWorld,
  passMonths,
  play,
  readScreen,
  readToasts,
  reloadGame,
  tap,
} from '../../testing';
import { placeHerd, raiseTide, sendHerd, startSectWithLand } from '../../testing/events/beastTides';
import {
  getHomeCellId,
  idsOf,
  listFreeNeighbors,
  playUntil,
  sendToConquer,
  unwrap,
  waitForTask,
} from '../../testing/teams';
import { foundBranch, holdCell, loseCell } from '../../testing/territory';
import { CellNet } from '../../world/cells/CellNet';
import { NO_OWNER, PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { openBeastTideLeader } from '../../worldmap/travellers/sources/beastTides';
import { AffairService } from '../affairs/AffairService';
import { rollReward } from './BeastTideRules';
import { planRoutes } from './tideRoutes';
import { WorldBeastTideService as Tides } from './WorldBeastTideService';

/**
 * Looks the cell up on the current map at every call. Tests use it after `reloadGame`, where a
 * cell object kept from before need not belong to the map any more.
 */
const getCell = (id: string) => WorldMapCellData.shared!.getCellById(id)!;
const getNet = () => CellNet.of(WorldMapCellData.shared!.getCells());
const getState = () => currentSave().world.beastTide;
/**
 * Reads the first group anew at each call and throws when no tide is active, so it can't be used
 * once the last herd has gone.
 */
const getGroup = () => Tides.getActiveEvent()!.groups[0];

/**
 * The sect's cells in the running test, replaced by each call of `startWithLand`. The headquarters
 * is not counted on here; tests add it through `getHomeCellId`.
 */
let land: WorldCell[];

async function startWithLand(count?: number): Promise<DiscipleRecord[]> {
  const sect = await startSectWithLand(count);
  land = sect.land;
  return sect.members;
}

describe('the calendar', () => {
  it('starts at ten cells, and gives a sect that had shrunk five years of grace', async () => {
    await startWithLand(10);
    // Nine cells are left, one below the limit, so the month that follows must schedule nothing
    // and both due months stay 0.
    loseCell(land[8]);
    await passMonths(1);
    expect(getState()).toMatchObject({ nextSmallEventAtMonth: 0, nextLargeEventAtMonth: 0 });
    holdCell(land[8]);
    await passMonths(1);
    expect(getState().nextSmallEventAtMonth).toBeGreaterThanOrEqual(180);
    expect(getState().nextLargeEventAtMonth).toBeGreaterThanOrEqual(1800);

    loseCell(land[8]);
    // A tide falls due with nine cells again. It is not raised but remembered as waiting, and
    // regaining the tenth cell then sets the small tide 60 months ahead, which is five years of
    // twelve months, instead of letting it strike at once.
    await raiseTide();
    expect(getState()).toMatchObject({ activeEvent: null, waitingForTerritory: true });
    holdCell(land[8]);
    await passMonths(1);
    expect(getState().nextSmallEventAtMonth).toBe(GameTimeService.totalMonths + 60);
  });

  it('sends the large tide first, with the same herds after a reload', async () => {
    await startWithLand();
    await passMonths(1);
    // Both tides fall due in the same month, so the result shows which one goes first. Three herds
    // mean that it was the large one.
    getState().nextSmallEventAtMonth = getState().nextLargeEventAtMonth = GameTimeService.totalMonths + 1;
    await passMonths(1);
    // Compares names and realms, because the beasts themselves are not saved. After the reload the
    // groups are new objects with nothing cached, so equal lists prove that the ids and seeds give
    // the same beasts again.
    const readHerds = () =>
      Tides.listVisibleGroups().map(group =>
        Tides.getGroupMembers(group).map(({ name, realm }) => [name, realm]),
      );
    const herds = readHerds();
    expect(herds).toHaveLength(3);
    // The one extra member is the leader, who is not among `minionIds`.
    expect(herds[0]).toHaveLength(getGroup().minionIds.length + 1);
    expect(getState().nextSmallEventAtMonth).toBeGreaterThan(0);
    await reloadGame();
    expect(readHerds()).toEqual(herds);
  });

  it('plans connected routes that avoid the headquarters and start apart', async () => {
    await startWithLand(14);
    const territory = [...land, getCell(getHomeCellId())];
    // Twenty fixed seeds cover many different routes and still give the same result on every run.
    for (let seed = 1; seed <= 20; seed++) {
      const routes = planRoutes(getNet(), territory, getHomeCellId(), 3, mulberry32(seed));
      expect(new Set(routes.map(([first]) => first)).size).toBe(3);
      for (const route of routes) {
        expect(route.map(({ id }) => id)).not.toContain(getHomeCellId());
        // Dropping the first cell shifts the index by one: for i = 0 `cell` is the second cell of
        // the route and `route[i]` the first. So each cell is checked against the one just before
        // it.
        expect(route.slice(1).every((cell, i) => getNet().neighborsOf(route[i]).includes(cell))).toBe(true);
        expect(route.filter(cell => land.includes(cell)).length).toBeOneOf([1, 2, 3, 4]);
      }
    }
  });
});

describe('a herd', () => {
  it('takes an undefended cell and its branch when it leaves, but never the headquarters', async () => {
    const [resident] = await startWithLand();
    const { id, branchName } = foundBranch(land[0], [resident]);
    const home = getCell(getHomeCellId());
    // The route ends on the headquarters on purpose, to show that a herd which gets there still
    // does not take it.
    sendHerd([land[0], home]);
    await passMonths(4);
    // The herd has not yet left the first cell after four months, and land changes hands on
    // leaving, not on arrival.
    expect(land[0].owner).toBe(PLAYER_OWNER);
    await reloadGame();
    await passMonths(7);
    // Both cells are fetched by id, since the game has been reloaded since `land` was filled.
    expect([getCell(land[0].id).owner, getCell(home.id).owner]).toEqual([NO_OWNER, PLAYER_OWNER]);
    expect(WorldTerritoryBuildingService.getBranchById(id)).toBeNull();
    expect(readToasts()).toContain(`${branchName}已被小兽潮覆灭，1名成员已启程返回总驻地`);
    expect(getState().activeEvent).toBeNull();
    expect(getState().nextSmallEventAtMonth).toBeGreaterThan(GameTimeService.totalMonths + 170);
  });

  // The coming and the end of the tide follow the player's setting, but the loss of a cell is
  // shown as a toast in both modes. With "record" just one of the three messages is therefore
  // left.
  it.each(['toast', 'record'] as const)('tells of lost land also with the setting "%s"', async mode => {
    await startWithLand();
    await NotificationSettingsService.setItemMode('smallBeastTide', mode);
    sendHerd([land[0]]);
    await passMonths(7);
    const lost = `小兽潮已离开${WorldMapCellData.shared!.getDisplayName(land[0])}，该格未能守住，已沦为无主之地`;
    const come = '十月已过，小兽潮现身！可在大世界查看固定行进路线并组织阻击';
    const gone = '本轮小兽潮已经结束，边地重新归于平静';
    const told = readToasts().filter(text => text.includes('小兽潮'));
    expect(told).toEqual(mode === 'toast' ? [come, lost, gone] : [lost]);
  });

  it('leaves a lost cell to a new controller, from whom it can be won back for good', async () => {
    // Keeps ids instead of records, because the game is reloaded between the two conquests and
    // `conquer` must fetch the disciples again.
    const ids = idsOf(await startWithLand(1));
    const [{ id }] = listFreeNeighbors();
    const conquer = async () => {
      // The high realm makes the team win surely enough that the test is about ownership and not
      // about the outcome of a fight.
      const team = ids.map(memberId => Object.assign(DiscipleRepository.getById(memberId)!, { realm: 30 }));
      const task = sendToConquer(team, getCell(id));
      await playUntil(() => getCell(id).owner === PLAYER_OWNER);
      // The team is called back and awaited so that the same disciples are free for the second
      // conquest.
      unwrap(Battles.recallTask(task.id));
      await waitForTask(task);
    };
    await conquer();
    sendHerd([getCell(id)]);
    await passMonths(6);
    await reloadGame();
    expect(getCell(id).owner).toBe(NO_OWNER);
    // The cell that the herd laid waste has no owner, so a new controller is made for it. Its
    // members must be fit to fight, or the second conquest would prove nothing.
    const controller = WorldNpcGenerator.getOrCreateLocalController(WorldMapCellData.shared!, getCell(id))!;
    expect(controller.members.every(WorldNpcGenerator.isLocalControllerMemberCombatReady)).toBe(true);
    await conquer();
    await reloadGame();
    expect(getCell(id).owner).toBe(PLAYER_OWNER);
  });

  it('lets a team come home whose enemy it has driven off', async () => {
    const members = await startWithLand(1);
    const [cell] = listFreeNeighbors();
    const task = sendToConquer(members, cell);
    sendHerd([cell]);
    await waitForTask(task);
    // All four members must be without a task. A team stuck at a cell whose defenders the herd has
    // driven off would still hold one.
    expect(members.map(({ currentTask }) => currentTask)).toEqual([null, null, null, null]);
  });

  // The garrison needs two months to arrive. With 4 months left it is there before the herd moves,
  // with 2 it arrives in the very month of the move and still counts, and with 1 the herd has
  // already gone with the land, so the garrison turns back.
  it.each([
    ['meets a garrison that has come since', 4, 'defeated', PLAYER_OWNER, 'working'],
    ['meets a garrison that comes when it would move on', 2, 'defeated', PLAYER_OWNER, 'working'],
    ['is gone before a late garrison, which is sent home', 1, 'escaped', NO_OWNER, 'returning'],
  ])('%s', async (_, monthsLeft, status, owner, garrisonStatus) => {
    const ids = idsOf(await startWithLand());
    const herd = placeHerd(land[0]);
    herd.nextMoveAtMonth = GameTimeService.totalMonths + monthsLeft;
    const garrison = unwrap(Dispatch.dispatchWorldGarrison(land[0].id, ids));
    garrison.outboundMonths = 2;
    await playUntil(() => !Tides.getActiveEvent());
    await passMonths(2);
    expect([herd.status, land[0].owner, garrison.status]).toEqual([status, owner, garrisonStatus]);
  });

  it('leaves a cell to the last group on it', async () => {
    await startWithLand();
    sendHerd([land[0]]);
    await passMonths(1);
    // A copy of the herd under another id stands on the same cell and leaves two months later. The
    // land must survive the first departure and fall with the second.
    const late = { ...getGroup(), id: 'late', nextMoveAtMonth: getGroup().nextMoveAtMonth + 2 };
    Tides.getActiveEvent()!.groups.push(late);
    const listener = vi.fn();
    // `onChanged` returns the function that unsubscribes, and it runs when the test ends, so the
    // listener does not hear the tides of later tests.
    onTestFinished(Tides.onChanged(listener));
    await passMonths(getGroup().nextMoveAtMonth - GameTimeService.totalMonths);
    expect([getGroup().status, land[0].owner]).toEqual(['escaped', PLAYER_OWNER]);
    await passMonths(2);
    expect(land[0].owner).toBe(NO_OWNER);
    // Exactly two calls are expected. The first departure changes no cell and is a mere move; the
    // second ends the tide, so it is reported once as resolved, together with the lost cell.
    expect(listener.mock.calls).toEqual([
      [{ kind: 'move', changedCellIds: [], playerTerritoryChanged: false }],
      [{ kind: 'resolved', changedCellIds: [land[0].id], playerTerritoryChanged: true }],
    ]);
  });

  it.each(['守御', '阻击'])('is beaten by %s across a reload, and paid for once', async method => {
    const ids = idsOf(await startWithLand());
    // A garrison has to be on guard before the herd comes, while an interception needs a herd that
    // is already there. That is why the two methods are dispatched at different points.
    if (method === '守御')
      await waitForTask(unwrap(Dispatch.dispatchWorldGarrison(land[0].id, ids)), 'working');
    sendHerd([land[0]]);
    await passMonths(1);
    if (method === '阻击') unwrap(Dispatch.dispatchWorldBeastTideIntercept(getGroup().id, ids));
    // Taken before the battle, because the group can no longer be read through the active event
    // once the tide has ended.
    const { engagedTaskId, seed } = getGroup();
    await playUntil(() => Battles.getSnapshotForTask(engagedTaskId!));
    await reloadGame();
    // Measured after the reload, so that the difference below holds only what the victory pays. A
    // second payment would make it too large.
    const prestige = EconomyRepository.getShengWang();
    await playUntil(() => !Tides.getActiveEvent());
    expect(
      readToasts().filter(toast => toast.includes(`${method}告捷。获得灵石5,000、声望6、`)),
    ).toHaveLength(1);
    expect(EconomyRepository.getShengWang() - prestige).toBe(rollReward(seed, 1).prestige);
    expect(getCell(land[0].id).owner).toBe(PLAYER_OWNER);
  });

  it('is beaten once its defenders are back on guard, even if nothing has reported the battle', async () => {
    const ids = idsOf(await startWithLand());
    const garrison = unwrap(Dispatch.dispatchWorldGarrison(land[0].id, ids));
    await waitForTask(garrison, 'working');
    // The herd claims to be fighting this garrison, yet the garrison is already back at work. The
    // monthly pass must conclude from the task's state that the battle was won.
    const defense = { status: 'engaged', engagedTaskId: garrison.id, engagementKind: 'defense' } as const;
    const herd = placeHerd(land[0], defense);
    await passMonths(1);
    expect(herd.status).toBe('defeated');
  });

  it('stands still while it is fought, and marches on with a fresh leg when its interceptors are recalled', async () => {
    const ids = idsOf(await startWithLand());
    const readProgress = () => AffairService.list().map(({ progressText }) => progressText);
    sendHerd([land[8]]);
    await passMonths(3);
    expect(readProgress()).toEqual([expect.stringContaining('下一段行程约剩')]);
    const task = unwrap(Dispatch.dispatchWorldBeastTideIntercept(getGroup().id, ids));
    // The progress text is undefined during the battle, since the months left of a halted march
    // would mislead.
    expect([Tides.getGroupStageText(getGroup()), readProgress()]).toEqual(['本宗队伍阻击中', [undefined]]);
    unwrap(Battles.recallTask(task.id));
    // The leg starts over in the current month, so the time spent fighting is not counted as
    // marching.
    expect(getGroup()).toMatchObject({ status: 'marching', moveStartedAtMonth: GameTimeService.totalMonths });
    expect(getGroup().engagedTaskId).toBeUndefined();
  });
});

it('warns the player, and shows the way to the herd with the clock stopped', async () => {
  await startWithLand();
  await raiseTide('Large');
  await enterWorld();
  await play(1);
  // The screen texts are joined with commas, so the pattern asks for the spaced title, then three
  // leaders' captions, then the summary.
  expect(readScreen().join()).toMatch(/大 兽 潮 警 报,(.+?王,){3}大兽潮将至\n三路兽群将在\d+个月后现身/);
  await tap('查看路线');
  await play(2);
  // Viewing the route also acknowledges the notice, so it does not come up again, and the clock
  // stands still while the player looks.
  expect([Tides.getPendingTideNotice(), GameTimeService.speed]).toEqual([null, 0]);
  expect(readScreen().join()).toContain('躁动预兆');
});

it("lists a herd's beasts with its power written in full", async () => {
  // This local `land` hides the shared variable, which this test leaves untouched.
  const { land } = await startSectWithLand(2);
  const { id, minionIds } = placeHerd(land[0], { combatPower: 233_084_650, status: 'engaged' });
  openBeastTideLeader(await enterWorld(), id);
  expect(readScreen('WorldTaskTeamStatusPanel')).toEqual(
    expect.arrayContaining(['阻击中', '总战力 233,084,650', `1只头领 · ${minionIds.length}只喽啰`]),
  );
});

// Level 7 pays 2,000,000 and 80, whereas the victory at level 1 above pays 5,000 and 6. The level
// passed in decides the amounts.
it('pays by the level at which the tide began', () => {
  const { lingShi, prestige, material } = rollReward(5, 7);
  expect([lingShi, prestige]).toEqual([2_000_000, 80]);
  expect(material!.quantity).toBeLessThanOrEqual(6);
});
