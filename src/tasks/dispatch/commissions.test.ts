/*
 * Plays the life of a commission through the public services, from dispatch over road, fight,
 * recall and reload to the pay, on a running game that each test starts for itself. Tests begin
 * with a sect of travellers, put an offer up or send a team, and then let months pass or move a
 * task's start month back so that it is due at once. Results are read from the live save, the
 * repositories, the toasts and the records. A reload puts new objects in place of the old ones, so
 * tests that reload look tasks and members up again by id, roster index or name.
 */
import { describe, expect, test, vi } from 'vitest';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ARRAY_PLATE_CATALOG } from '../../catalogs/recipes/ArrayPlateCatalog';
import { PILL_RECIPE_CATALOG } from '../../catalogs/recipes/PillRecipeCatalog';
import { listScriptureCatalog } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { TaskCombatResolutionService } from '../../combat/task/TaskCombatResolutionService';
import { RecordRepository } from '../../core/log/RecordRepository';
import { RoutineDigest } from '../../core/log/RoutineDigest';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceRelationService } from '../../diplomacy/ForceRelationService';
import { countStoredGoods } from '../../events/trade/tradeGoods';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { setMemberAutonomyPaused } from '../../members/memberAutonomy';
import { getTalentAdjustedHealingMonths } from '../../members/talents/TalentEffectService';
import { rosterIndexOf } from '../../members/whereabouts';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { currentSave, passMonths, readToasts, reloadGame } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import {
  fightForDays,
  getHomeCellId,
  idsOf,
  listFreeNeighbors,
  playUntil,
  postOffer,
  sendOnTask,
  sendToConquer,
  unwrap,
  waitForTask,
} from '../../testing/teams';
import { holdCell, loseCell } from '../../testing/territory';
import { getCellPoint, getHeadquartersPoint } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { listForces } from '../../world/forces/ForceCatalog';
import { pickWuTaskItemReward } from '../board/TaskItemRewardRules';
import { getSectTaskPrototype } from '../catalog/SectTaskCatalog';
import { TaskDeathNoticeCenter } from '../TaskDeathNoticeCenter';
import { TaskDispatchService as Dispatch } from '../TaskDispatchService';
import { TaskRepository } from '../TaskRepository';
import { WorldRealtimeCombatService as Orders } from '../WorldRealtimeCombatService';
import { resolveTaskMapPosition } from './mapPosition';
import { applyCombatConsequences, rollFight } from './results/consequences';
import { grantFrozenRewards } from './results/rewards';

/**
 * The first plate in the catalog that serves a team. The assertion has no check at run time, so a
 * catalog without such a plate would show up as an error where `productId` is read.
 */
const TEAM_PLATE = ARRAY_PLATE_CATALOG.find(({ formationClass }) => formationClass === 'team')!;
/**
 * Dispatch copies the recommended power into the entry as the enemy's power, for a planned fight
 * as well as for an encounter during routine work. At 1e12 a team of new travellers loses either
 * one.
 */
const OVERWHELMING = { recommendedPower: 1e12 };

/**
 * A function, so that the force list is read after the test has started its game. It names the
 * same first force that `getFavor` asks about, which lets a test measure favor as a difference.
 */
const publishedByForce = () => ({ sourceType: 'sect', publisherSourceId: listForces()[0].id }) as const;
const getFavor = () => ForceRelationService.getPlayerFavor(listForces()[0].id);

describe('setting out', () => {
  test('a refusal changes nothing', async () => {
    const [first, second, third] = await startSectOfTravellers(3);
    const plate = { teamFormationTemplateId: TEAM_PLATE.productId };
    ArrayPlateInstanceRepository.create(TEAM_PLATE.productId);
    InventoryRepository.setLocked(TEAM_PLATE.productId, true);
    setMemberAutonomyPaused(rosterIndexOf(first), true);
    Object.assign(second, { status: 'injured', injuredUntilMonth: 4 });
    const guard = postOffer('general_guard_common').id;
    // Each row holds the arguments of one dispatch and the reason it must give. The rows stop at
    // different checks: 'gone' isn't on the board, three members exceed the limit of 2, and
    // `second` is injured until month 4 while the clock stands at 0. `first` is paused, which
    // blocks the automatic request but not the manual one in the row before it.
    const cases: [Parameters<typeof Dispatch.dispatch>, string][] = [
      [['gone', [first.id]], '该委托已被接取或已失效'],
      [[postOffer('dan_medicine_order_common').id, [first.id]], '该委托需要直接提交成品，不可派遣成员'],
      [[guard, []], '请至少选择一名成员'],
      [[guard, idsOf([first, second, third])], '此委托最多派遣 2 人'],
      [[guard, ['nobody']], '所选成员不存在，请重新选择'],
      [[guard, [first.id, second.id], plate], `${second.name}受伤静养（剩余4月），无法出征`],
      [[guard, [first.id], { automatic: true }], `${first.name}已停止工作，等待玩家恢复自主，无法出征`],
      [[guard, [third.id], { ...plate, preset: { presetId: 'p' } }], '编队阵盘已锁定，仅可手动使用'],
      [[postOffer('qi_residency_immortal').id, [third.id]], '至少需要一名有效炼器达到 160 的成员'],
    ];
    // Taken after the table, because building the table posts two more offers. It has to be a deep
    // copy, since the save is a live object and would otherwise be compared with itself.
    const before = structuredClone(currentSave().tasks);
    for (const [request, reason] of cases)
      expect(Dispatch.dispatch(...request)).toEqual({ ok: false, reason });
    expect(currentSave().tasks).toEqual(before);

    // The repeated id counts once, so three ids make a team of 2 and stay within the limit. The
    // same call shows that a manual dispatch may take a paused member and use up a locked plate,
    // both of which were refused to automatic requests above.
    const task = unwrap(Dispatch.dispatch(guard, [first.id, third.id, first.id], plate));
    expect(task).toMatchObject({ discipleIds: [first.id, third.id], status: 'travelling', ...plate });
    expect(first).toMatchObject({ status: 'out', currentTask: guard, location: '前往青石岭' });
    expect(ArrayPlateInstanceRepository.countStoredByTemplateId(TEAM_PLATE.productId)).toBe(0);
    // The offer has left the board, so a second dispatch of the same id would be refused as
    // already taken.
    expect(TaskRepository.getBoardById(guard)).toBeNull();
  });

  test('a listener that throws or calls back leaves no half of a dispatch', async () => {
    const [member] = await startSectOfTravellers(1);
    const { id } = postOffer('general_search_common');
    vi.spyOn(console, 'error').mockReturnValue();
    // The callback enters the service again while the dispatch is still under way and then throws.
    // Members are sent out before the task is added, so a pass started from here must not take the
    // half-registered team apart, and the error must not reach the caller of `dispatch`.
    const stop = TaskRepository.onBoardChanged(() => {
      Dispatch.ensureStarted();
      throw new Error('broken panel');
    });
    expect(Dispatch.dispatch(id, [member.id]).ok).toBe(true);
    stop();
    // The entry is active and still holds its member, so neither the nested call nor the error has
    // undone a part of the dispatch.
    expect(Dispatch.listAttachedMembers(TaskRepository.getActiveById(id)!)).toEqual([member]);
  });
});

describe('the road of a commission', () => {
  test('its end is told once, and soon if the player has sent the team', async () => {
    const team = await startSectOfTravellers(1);
    const task = sendOnTask('general_guard_common', team);
    await waitForTask(task);
    expect(RoutineDigest.takeNext()?.text).toContain(`任务完成：${task.title}，灵石 +`);
    // The digest gives each message out once. A second message here would mean that the same
    // ending had been reported twice.
    expect(RoutineDigest.takeNext()).toBeNull();
  });

  test('a listener that calls back during a pass starts no second pass in it', async () => {
    const members = await startSectOfTravellers(2);
    const tasks = members.map(member => sendOnTask('general_combat_common', [member]));
    const stillActive: number[] = [];
    const stop = TaskRepository.onTaskCompleted(() => {
      // If this call started a pass of its own, it would settle the second task inside the first
      // one's callback, and the counts would be [0, 0]. With a single pass the first callback
      // still sees one active task and the second sees none, hence [1, 0].
      Dispatch.ensureStarted();
      stillActive.push(TaskRepository.listActive().length);
    });
    // Moving the start back makes both tasks overdue without any month passing, so that one pass
    // has to settle them both.
    for (const task of tasks) task.startMonth -= 100;
    Dispatch.ensureStarted();
    stop();
    expect(stillActive).toEqual([1, 0]);
  });

  test('a member who has left takes no part in the fight, and the rest can be wiped out', async () => {
    const [leaver, fighter] = await startSectOfTravellers(2);
    const task = sendOnTask('general_combat_common', [leaver, fighter], OVERWHELMING);
    unwrap(Orders.recallTaskMember(task.id, leaver.id));
    // The real function is taken out before the spy replaces it. The mock calls it for a complete
    // result and then overrides the outcome and the casualties; reading it from the service inside
    // the mock would make the mock call itself.
    const { resolve } = TaskCombatResolutionService;
    const roll = vi.spyOn(TaskCombatResolutionService, 'resolve').mockImplementation((...args) => ({
      ...resolve(...args),
      outcome: 'defeat',
      injuredMembers: [],
      fallenRosterIndices: [rosterIndexOf(fighter)],
    }));
    const [notice, wiped] = [vi.spyOn(TaskDeathNoticeCenter, 'show'), vi.fn()];
    const stop = Dispatch.onTaskTeamWiped(wiped);
    await waitForTask(task);
    stop();
    // One fight with one participant: the member recalled on the way is no longer passed to the
    // resolution, although the team set out with two.
    expect(roll.mock.calls.map(([, members]) => members)).toEqual([[fighter]]);
    // Nobody is left to walk home, so the commission ends one month after the way out instead of
    // lasting for the return trip as well.
    expect(GameTimeService.totalMonths).toBe(task.outboundMonths + 1);
    expect(fighter).toMatchObject({ status: 'fallen', fallenReason: '执行任务堂任务中陨落' });
    // Comparing the whole list of calls also proves that the notice came up once. It names the
    // fallen fighter and leaves out the member who had been recalled.
    expect(notice.mock.calls).toEqual([
      [
        {
          taskTitle: task.title,
          locationName: '青石岭',
          fallenNames: [fighter.name],
          enemyName: task.targetName,
          battleReport: task.combatResult!.summary,
        },
      ],
    ]);
    expect(wiped.mock.calls).toEqual([[{ taskId: task.id }]]);
    expect(readToasts().join()).toContain(`${fighter.name}溃败，任务失败`);
  });

  // The message depends on the team's size: a team is described through its leader, the first
  // member sent, while a lone member is named directly. The second row reaches its fight through
  // guard work instead of a combat commission.
  test.each([
    ['a team', 2, 'general_combat_common', (name: string) => `由外门弟子${name}统领的小队溃败，任务失败`],
    ['a lone member', 1, 'general_guard_common', (name: string) => `外门弟子${name}溃败，任务失败`],
  ])('%s that is wiped out has not retreated', async (_, size, prototypeId, describeEnd) => {
    const team = await startSectOfTravellers(size);
    const task = sendOnTask(prototypeId, team, OVERWHELMING);
    const { resolve } = TaskCombatResolutionService;
    vi.spyOn(TaskCombatResolutionService, 'resolve').mockImplementation((...args) => ({
      ...resolve(...args),
      outcome: 'defeat',
      injuredMembers: [],
      fallenRosterIndices: team.map(rosterIndexOf),
    }));
    await waitForTask(task);
    expect(readToasts()).toContain(`${describeEnd(team[0].name)}：${task.title}`);
    // A defeat in which somebody survives may be told as a retreat, so a team without survivors
    // has to be told apart from it both in the toasts and in the record below.
    expect(readToasts().join()).not.toContain('撤退');
    expect(
      RecordRepository.list('recent', 'affair')
        .map(({ text }) => text)
        .join(),
    ).toContain('队伍溃败');
  });

  test('a member who dies of something else in a battle is named in its report', async () => {
    const [member] = await startSectOfTravellers(1);
    member.realm = 40;
    const task = sendToConquer([member]);
    // Zero days bring the battle to its start without fighting any of it out, so the death that
    // follows comes from outside the battle.
    await fightForDays(task, 0);
    // From here on the member is no longer attached to the task. The report still has to name him,
    // so it can't rely on the members who are left when the battle ends.
    DiscipleRepository.markFallen(member.id);
    await playUntil(() => !TaskRepository.getActiveById(task.id));
    expect(readToasts()).toContain(`外门弟子${member.name}溃败，任务失败：${task.title}`);
  });

  test('a wound never shortens an older rest, and shows as an injury only at home', async () => {
    const team = await startSectOfTravellers(2);
    const task = sendOnTask('general_combat_common', team);
    // The first member already has a rest until month 90, and the second has none. Both then
    // receive the same wound of 50 months, so only the second one's date may move.
    Object.assign(team[0], { injuryStartedAtMonth: 0, injuredUntilMonth: 90 });
    const injuredMembers = team.map(member => ({ rosterIndex: rosterIndexOf(member), recoveryMonths: 50 }));
    // A real roll supplies the rest of the result, and only the list of wounds is replaced, so the
    // test doesn't depend on who happens to be hurt.
    applyCombatConsequences(task, { ...rollFight(task), injuredMembers });
    expect(team.map(({ status }) => status)).toEqual(['out', 'out']);
    // The later date wins: 90 stays for the first member. The clock is still at month 0, so for
    // the second the adjusted healing time is itself the month in which the rest ends.
    expect(team.map(({ injuredUntilMonth }) => injuredUntilMonth)).toEqual([
      90,
      getTalentAdjustedHealingMonths(team[1], 50),
    ]);
    // The way home has to be shorter than the rests, or the members could have recovered before
    // they arrive and the injured status below wouldn't appear.
    expect(unwrap(Orders.recallTask(task.id)).returnMonths).toBeLessThan(2);
    await waitForTask(task);
    expect(team.map(({ status }) => status)).toEqual(['injured', 'injured']);
  });

  test('a conquest from which nobody is coming back announces no homecoming', async () => {
    const [member] = await startSectOfTravellers(1, { forceRosters: true });
    const task = sendToConquer([member]);
    // Raising the defenders of the target cell to realm 40 makes the lone conqueror fall, which
    // leaves the task without anybody who could return.
    for (const { disciple } of currentSave().world.localControllers[task.locationId].members) {
      Object.assign(disciple, { realm: 40, lifespan: 5000 });
    }
    await playUntil(() => !TaskRepository.getActiveById(task.id));
    expect(readToasts()).toContain(`任务失败：${task.title}，队伍已无人可继续行动`);
    expect(readToasts().join()).not.toContain('已返宗');
  });

  test('an escort travels, meets its enemies, goes on a month late and is paid, across reloads', async () => {
    const team = await startSectOfTravellers(2);
    const destination = listFreeNeighbors().at(-1)!;
    const route = { destinationId: destination.id, destinationName: '白沙渡' };
    const task = sendOnTask('general_escort_common', team, { ...route, ...publishedByForce() });
    const [favor, prestige] = [getFavor(), EconomyRepository.getShengWang()];
    // Looks the leader up afresh on each call, because every reload in the loop replaces the
    // member objects. The roster index stays valid across loads, so it can be read from the old
    // task object.
    const getLeader = () => DiscipleRepository.getByRosterIndex(task.discipleRosterIndices![0])!;
    // A set keeps the order of first appearance, so the list below shows the stages in sequence
    // even though each one may last several months and the escort resumes its road after the
    // fight.
    const locations = new Set<string>();
    while (TaskRepository.getActiveById(task.id)) {
      locations.add(getLeader().location);
      await passMonths(1);
      await reloadGame();
    }
    expect([...locations]).toEqual(['前往青石岭', '护送前往白沙渡', '战斗中', '返回宗门']);
    // The encounter costs one month on top of the planned duration, and reloading every month
    // neither repeats that delay nor loses it.
    expect(GameTimeService.totalMonths).toBe(task.durationMonths + 1);
    expect(getLeader().currentTask).toBeNull();
    expect(readToasts()).toContain('任务完成：乡镇短途护送，灵石 +360，声望 +4');
    // Both baselines were read after the team had left, so the differences are the settlement's
    // alone: 5 favor with the publishing force and 4 prestige.
    expect([getFavor() - favor, EconomyRepository.getShengWang() - prestige]).toEqual([5, 4]);
    expect(currentSave().tasks.completedCount).toEqual({ general_escort_common: 1 });
  });

  // The two ids lose in different ways, one in its planned fight and the other in an encounter
  // during guard work. Both have to end as the same kind of failure.
  test.each(['general_combat_common', 'general_guard_common'])(
    'a lost %s is a failure without pay',
    async id => {
      const task = sendOnTask(id, await startSectOfTravellers(2), { ...OVERWHELMING, ...publishedByForce() });
      const favor = getFavor();
      const outcomes: boolean[] = [];
      const stop = TaskRepository.onTaskCompleted((_, succeeded) => outcomes.push(succeeded));
      await waitForTask(task);
      stop();
      // The listener's second argument tells success from failure. A single false shows that the
      // end was announced once and as a failure.
      expect(outcomes).toEqual([false]);
      expect(getFavor()).toBe(favor - 5);
      expect(readToasts()).toContain(`任务失败：${task.title}，未获得基础报酬`);
      expect(
        RecordRepository.list('recent', 'affair')
          .map(({ text }) => text)
          .join(),
      ).toContain('任务失败');
    },
  );

  test('work that loses its last member ends as failed, and a revival does not bring it back', async () => {
    const [first, second] = await startSectOfTravellers(2);
    const task = sendOnTask('general_search_common', [first, second]);
    const prestige = EconomyRepository.getShengWang();
    DiscipleRepository.markFallen(first.id);
    // A revival is acted out by hand: the status is put back first and the repository then tells
    // its listeners. The member is alive again but must stay off the team, also after the load.
    first.status = 'cultivating';
    DiscipleRepository.notifyMemberRevived(first.id);
    await reloadGame();
    const [survivor, ...others] = Dispatch.listAttachedMembers(TaskRepository.getActiveById(task.id)!);
    // Compared by name, because the reload has replaced the member objects and `second` is no
    // longer the one attached to the task.
    expect([survivor.name, others]).toEqual([second.name, []]);

    DiscipleRepository.markFallen(survivor.id);
    // No month passes between the death and this check, so the loss of the last member itself ends
    // the work, and prestige stays as it was.
    expect(TaskRepository.listActive()).toEqual([]);
    expect(readToasts().at(-1)).toContain('任务失败：搜寻失踪百姓');
    expect(EconomyRepository.getShengWang()).toBe(prestige);
  });
});

describe('recall', () => {
  test('a team turns back where it stands, and its publisher is displeased', async () => {
    const team = await startSectOfTravellers(2);
    const task = sendOnTask('general_guard_common', team, publishedByForce());
    await waitForTask(task, 'working');
    const favor = getFavor();
    // The team is at the site, so it has the whole planned way back before it, and its position on
    // the map is still the cell's point until time passes.
    expect(unwrap(Orders.recallTask(task.id)).returnMonths).toBe(task.returnMonths);
    expect(resolveTaskMapPosition(task)).toEqual(getCellPoint(task.locationId));
    expect(Orders.recallTask(task.id)).toEqual({ ok: false, reason: '队伍已经响应召回，正在返回宗门' });
    await waitForTask(task);
    expect(team.map(({ currentTask, location }) => [currentTask, location])).toEqual(
      team.map(() => [null, '宗门驻地']),
    );
    // A recall costs 5 favor like a failure, and it isn't counted among the completed commissions,
    // whose tally stays empty.
    expect([getFavor() - favor, currentSave().tasks.completedCount]).toEqual([-5, {}]);
    expect(readToasts()).toContain('召回完成：守护田庄矿场队伍已返回宗门，本次任务无报酬');
  });

  test('a member who has walked home alone stays off the team after a load', async () => {
    const [leader, other] = await startSectOfTravellers(2);
    const task = sendOnTask('general_guard_common', [leader, other]);
    const leaderIndex = rosterIndexOf(leader);
    await waitForTask(task, 'working');
    unwrap(Orders.recallTaskMember(task.id, leader.id));
    expect(Dispatch.getDispatchUnavailableReason(leader)).toBe('单独返程中');
    // One month more than the way back, so the leader is home and free before the load. The load
    // must then not put him back on the team that he set out with.
    await passMonths(task.returnMonths + 1);
    await reloadGame();
    expect(DiscipleRepository.getByRosterIndex(leaderIndex)!.currentTask).toBeNull();
    await waitForTask(task);
    // The ending is told in the name of the member who stayed, so the leader's place has passed to
    // him.
    expect(readToasts().find(text => text.includes('完成任务'))).toMatch(new RegExp(`${other.name}完成任务`));
  });

  test('a garrison ends with its last member, though an earlier one lives at home', async () => {
    const [first, second] = await startSectOfTravellers(2);
    const task = unwrap(Dispatch.dispatchWorldGarrison(getHomeCellId(), idsOf([first, second])));
    expect(task.headquartersOriginMapX).toBe(getHeadquartersPoint()!.x);
    unwrap(Orders.recallTaskMember(task.id, first.id));
    // Enough time for the first member to arrive from the sect's own cell. He is then alive and at
    // home, and the garrison must not count him as one of its remaining members.
    await passMonths(2);
    DiscipleRepository.markFallen(second.id);
    expect(Dispatch.hasActiveWorldGarrison(getHomeCellId())).toBe(false);
    expect(TaskRepository.listActive()).toEqual([]);
  });
});

describe('garrisons', () => {
  function garrison(cell: WorldCell, member: DiscipleRecord) {
    // The cell has to be held before the dispatch, since these garrisons stand on the sect's own
    // land.
    return unwrap(Dispatch.dispatchWorldGarrison(holdCell(cell).id, [member.id]));
  }

  test('recalling them all leaves out those who are still on their way', async () => {
    const members = await startSectOfTravellers(2);
    const [near, other] = listFreeNeighbors();
    const standing = garrison(near, members[0]);
    await waitForTask(standing, 'working');
    // Sent only after the first garrison has reached its cell. Sending both together could have
    // them both standing by the time of the recall, and nobody would be left out.
    const travelling = garrison(other, members[1]);
    expect(unwrap(Dispatch.recallAllHeadquartersGarrisons())).toEqual({
      recalledTeamCount: 1,
      recalledMemberCount: 1,
      failedTeamCount: 0,
      longestReturnMonths: standing.returnMonths,
    });
    expect([standing.status, travelling.status]).toEqual(['returning', 'travelling']);
    // A second recall finds one team returning and the other still travelling. Neither counts as
    // standing, so it is refused instead of reporting zero teams.
    expect(Dispatch.recallAllHeadquartersGarrisons()).toEqual({
      ok: false,
      reason: '当前没有可召回的主驻地驻外队伍',
    });
  });

  // The loss can be noticed in two ways, by the monthly pass or by the load, and both have to lead
  // to the same recall.
  test.each([
    ['in the next month', () => passMonths(1)],
    ['at a load', reloadGame],
  ])('go home from a lost cell, and from no other, %s', async (_, comeToKnow) => {
    const members = await startSectOfTravellers(2);
    const [lost, held] = listFreeNeighbors();
    const tasks = [garrison(lost, members[0]), garrison(held, members[1])];
    for (const task of tasks) await waitForTask(task, 'working');
    loseCell(lost);
    await comeToKnow();
    // Looked up again by id, because in the second case the reload has made the earlier task
    // objects stale.
    const [leaving, staying] = tasks.map(({ id }) => TaskRepository.getActiveById(id)!);
    expect([leaving.recallReturnMonths, staying.status]).toEqual([leaving.returnMonths, 'working']);
    // The way home starts from the lost cell. Losing the cell must not lose the point from which
    // the team's position on the map is worked out.
    expect([leaving.recallOriginMapX, leaving.recallOriginMapY]).toEqual(
      Object.values(getCellPoint(lost.id)!),
    );
    expect(Dispatch.listAttachedMembers(leaving)[0].location).toBe('返回宗门（已召回）');
  });
});

describe('a load', () => {
  test("holds a meeting that is due only once the land has loaded, or it couldn't succeed", async () => {
    const [envoy] = await startSectOfTravellers(1);
    const [cell] = listFreeNeighbors();
    WorldExplorationCenter.complete(cell.id);
    currentSave().world.localControllers[cell.id].kind = 'rogue_cultivators';
    const task = unwrap(Dispatch.dispatchWorldLocalNegotiation(cell.id, envoy.id, 'purchase'));
    // A roll of 0 lets the meeting succeed whenever its conditions can be looked up, so a failure
    // here would come from holding it too early in the load.
    task.localNegotiationSuccessRoll = 0;
    // Puts the end of the meeting at the present month. No time passes in this test, so it is the
    // load itself that has to hold the meeting.
    task.startMonth -= task.outboundMonths + task.workMonths;
    await reloadGame();
    expect(TaskRepository.getActiveById(task.id)!.diplomacySucceeded).toBe(true);
  });

  test('restores the team and the encounter of an entry from an older version', async () => {
    const [member] = await startSectOfTravellers(1);
    const task = sendOnTask('general_search_common', [member]);
    const { discipleRosterIndices, routineEncounterAtWorkMonth } = task;
    // The ids are made useless as well as the indices removed, so the load has to find the team by
    // some other trace in the save. The encounter month must come out the same as the one planned
    // at dispatch.
    task.discipleIds = ['gone'];
    delete task.discipleRosterIndices;
    delete task.routineEncounterAtWorkMonth;
    await reloadGame();
    expect(TaskRepository.getActiveById(task.id)).toMatchObject({
      discipleRosterIndices,
      routineEncounterAtWorkMonth,
    });
  });

  test('brings home, unpaid, a team whose commission no longer exists', async () => {
    const task = sendOnTask('general_search_common', await startSectOfTravellers(1));
    // No prototype has this id, so the terms of the commission can't be looked up any more. The
    // entry still has to run to its end, or its member would stay out for good.
    task.prototypeId = 'retired';
    await reloadGame();
    await waitForTask(task);
    expect(readToasts()).toContain(`任务完成：${task.title}，未获得基础报酬`);
  });
});

describe('pay', () => {
  test('a martial commission brings its spoil, unless it failed', async () => {
    await startSectOfTravellers(0);
    // A random source fixed at 0 makes the choice of the spoil repeatable.
    const { productId, name, kind, grade } = pickWuTaskItemReward('common', () => 0)!;
    const spoil = { itemRewardProductId: productId, itemRewardKind: kind, itemRewardGrade: grade };
    const offer = postOffer('wu_combat_common', spoil);
    const before = countStoredGoods(productId);
    // The same offer is settled with a share of 0, which stands for a failure, and then of 1. The
    // first brings no item and the second does, so the store grows by one and not by two.
    const pays = [0, 1].map(share =>
      grantFrozenRewards(getSectTaskPrototype(offer.prototypeId)!, offer, share),
    );
    expect(pays.map(({ itemRewardName }) => itemRewardName)).toEqual([undefined, name]);
    expect(countStoredGoods(productId)).toBe(before + 1);
  });

  const listRecipes = () =>
    listScriptureCatalog().filter(({ kind, grade }) => kind === 'danfang' && grade === 'refined');

  test('a delivery needs its goods, and an automatic one leaves locked goods alone', async () => {
    await startSectOfTravellers(0);
    const { productId } = PILL_RECIPE_CATALOG.at(-1)!;
    const order = { requiredProductId: productId, requiredProductName: '仙丹', requiredQuantity: 2 };
    const { id } = postOffer('dan_medicine_order_common', order);
    InventoryRepository.add(productId, 1);
    // One of the two pills is there, so the reason names the one still missing, and the refusal
    // leaves that pill in the store.
    expect(Dispatch.submitItemDelivery(id)).toEqual({ ok: false, reason: '尚缺 1 颗仙丹' });
    InventoryRepository.add(productId, 1);
    InventoryRepository.setLocked(productId, true);
    expect(Dispatch.submitItemDelivery(id, true)).toEqual({ ok: false, reason: '仙丹已锁定，仅可手动提交' });
    // The lock holds back the automatic delivery only. By hand the same two pills are accepted,
    // the stock falls to 0 and the offer leaves the board.
    expect(unwrap(Dispatch.submitItemDelivery(id))).toMatchObject({
      title: '求取仙丹',
      lingShi: 500,
      prestige: 4,
    });
    expect([InventoryRepository.getQuantity(productId), TaskRepository.getBoardById(id)]).toEqual([0, null]);
  });

  test('a promised scripture halves the pay, unless the sect owns it by then', async () => {
    await startSectOfTravellers(0);
    const recipe = listRecipes().find(({ id }) => !ScriptureRepository.has(id))!;
    const pay = { rewardLingShi: 50, fullRewardLingShi: 100, recipeRewardScriptureId: recipe.id };
    const offer = postOffer('dan_residency_refined', pay);
    // The first settlement hands over the recipe and pays the reduced 50. That makes the sect its
    // owner, so the second one has nothing to give and pays the full 100 instead.
    const settle = () => grantFrozenRewards(getSectTaskPrototype(offer.prototypeId)!, offer);
    expect(settle()).toMatchObject({ lingShi: 50, recipeRewardName: recipe.name });
    expect(settle()).toMatchObject({ lingShi: 100, recipeRewardName: undefined });
  });

  test('the tenth craft commission without a scripture gives one, and failures do not count', async () => {
    await startSectOfTravellers(0);
    currentSave().sect.level = 8;
    const offer = postOffer('dan_residency_refined');
    // Twelve settlements: one failure at index 0 and then eleven successes. The tenth success has
    // index 10; if the failure counted, the recipe would come at index 9.
    const multipliers = [0, ...Array.from({ length: 11 }, () => 1)];
    const pays = multipliers.map(multiplier =>
      grantFrozenRewards(getSectTaskPrototype(offer.prototypeId)!, offer, multiplier),
    );
    // An empty array vanishes in `flatMap`, so what remains are the indices of the payments that
    // held a recipe. Index 11 is missing from it, which shows that the count starts over after a
    // recipe.
    expect(pays.flatMap((pay, index) => (pay.recipeRewardName ? index : []))).toEqual([10]);
    expect(listRecipes().map(({ name }) => name)).toContain(pays[10].recipeRewardName);
    expect(pays.map(({ prestige }) => prestige).slice(0, 2)).toEqual([0, 30]);
  });
});
