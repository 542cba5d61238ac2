/*
 * Plays dispatches to secret realms, caves and beast tides through the public dispatch service,
 * from the refusals to the fight and the way home. The games are mostly real: a sect is set up,
 * time is advanced until a task reaches some state, and the task and the toasts are then read.
 * Caves are the exception, as their incident service is replaced by stubs around one hand-made
 * cave. Several tests change live records in place, so the order of the steps within a test
 * matters.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { refuse } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { CaveIncident } from '../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../events/caves/WorldCaveIncidentService';
import type { FixedFormationRecord } from '../../expansion/formations/FixedFormationRecord';
import { NEUTRAL_FORMATION_SIDE } from '../../expansion/formations/FixedFormationRules';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { currentSave, passMonths, readToasts } from '../../testing';
import { placeHerd } from '../../testing/events/beastTides';
import { playRealmUntil, startRealmGame } from '../../testing/events/secretRealms';
import { startSectOfTravellers } from '../../testing/journeys';
import { addRecruit } from '../../testing/members';
import { getHomeCellId, idsOf, listFreeNeighbors, playUntil, unwrap, waitForTask } from '../../testing/teams';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listForces } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { TaskDispatchService as Dispatch } from '../TaskDispatchService';
import { TaskRepository } from '../TaskRepository';
import { WorldRealtimeCombatService as Orders } from '../WorldRealtimeCombatService';

test('a team for a secret realm must fit and be in time, and stays until the realm sends it home', async () => {
  const { realm, opening, team } = await startRealmGame();
  // The realm team has five members, so the recruit makes six distinct ids and breaks the limit.
  // sendFive below also passes six entries, but one is a repeat, which shows that members are
  // counted without duplicates.
  const ids = idsOf([...team, addRecruit({ seed: 1, age: 20 })]);
  const sendFive = () => Dispatch.dispatchWorldSecretRealmExpedition(realm.id, [...idsOf(team), ids[0]]);
  // Kept because the opening is a live record that is spoiled twice below, and the last dispatch
  // needs its real values again.
  const { realmCeiling, opensAt } = opening;
  expect(Dispatch.dispatchWorldSecretRealmExpedition(realm.id, ids)).toEqual(refuse('每宗派遣队伍为1～5人'));
  opening.realmCeiling = 1;
  expect(sendFive()).toEqual(refuse('至少需要一名符合秘境境界限制的成员'));
  const { outboundMonths } = Dispatch.estimateRoundTripMonths(realm.cellId, team)!;
  // Puts the ceiling back and moves the opening to 0.1 months before the team could arrive. The
  // lateness is then the one thing left to refuse, and it must exceed the time tolerance.
  Object.assign(opening, { realmCeiling, opensAt: GameTimeService.getExactMonth() + outboundMonths - 0.1 });
  expect(sendFive()).toEqual(refuse('当前队伍无法在开启前抵达，请调整队伍'));
  opening.opensAt = opensAt;
  const task = unwrap(sendFive());
  expect(task).toMatchObject({
    secretRealmId: realm.id,
    secretRealmOpeningIndex: opening.index,
    workMonths: 0,
  });

  // The task has no work months of its own, yet it is still working during the realm's training.
  // Its stay is ended by the realm and not by its own duration.
  await playRealmUntil('training');
  expect(task.status).toBe('working');
  await waitForTask(task);
  expect(readToasts()).toContain(`秘境队伍已返宗：秘境赴会·${realm.name}`);
});

describe('a cave', () => {
  // Builds a cave with just the fields these tests need and makes the service return it whatever
  // id is asked for. Calling it again replaces the cave and the protection time.
  function openCave(protectedMonths: number): CaveIncident {
    const cave = {
      id: 'c',
      name: '古修洞府',
      cellId: listFreeNeighbors()[0].id,
      status: 'protected',
    } as CaveIncident;
    vi.spyOn(WorldCaveIncidentService, 'getById').mockReturnValue(cave);
    vi.spyOn(WorldCaveIncidentService, 'getRemainingProtectionMonths').mockReturnValue(protectedMonths);
    // Writes the task id onto the cave as the dispatch expects, since the check for a team already
    // sent reads playerTaskId.
    vi.spyOn(WorldCaveIncidentService, 'attachPlayerTask').mockImplementation((_, taskId) => {
      cave.playerTaskId = taskId;
    });
    return cave;
  }

  test('takes one team of up to five that arrives while it is protected', async () => {
    const ids = idsOf(await startSectOfTravellers(6));
    // Of six members, send(0) sends all, send(1) the last five and send(0, 1) the first alone.
    const send = (from: number, to?: number) =>
      Dispatch.dispatchWorldCaveExpedition('c', ids.slice(from, to));
    // The message rounds up, so 0.4 months left is shown as 1.
    openCave(0.4);
    expect(send(0)).toEqual(refuse('洞府探险每宗最多派遣 5 名成员'));
    expect(send(1)).toEqual(refuse('护阵约1月后消散，所选队伍无法及时赶到'));
    openCave(99);
    expect(unwrap(send(1))).toMatchObject({ caveIncidentId: 'c', title: '洞府探索·古修洞府' });
    // This member is free and the cave is still protected, so the team already under way is what
    // stops the dispatch.
    expect(send(0, 1)).toEqual(refuse('本宗已经派出一支洞府探索队'));
  });

  test('hears of a won contest once it is recorded, and keeps the team', async () => {
    const members = await startSectOfTravellers(2, { forceRosters: true });
    // A wide gap to the rival, who is set to realm 1 below, goes with the victory expected here.
    // The long lifespan keeps age from interfering while months pass.
    for (const member of members) Object.assign(member, { realm: 20, realmCeiling: 60, lifespan: 5000 });
    const cave = openCave(99);
    const task = unwrap(Dispatch.dispatchWorldCaveExpedition('c', idsOf(members)));
    await waitForTask(task, 'working');
    const [cells, { world }, forceId] = [WorldMapCellData.shared!, currentSave(), listForces()[0].id];
    // Taken from the force's roster, which is why the game is started with forceRosters.
    const rival = Object.assign(world.forceRosters![forceId][0].disciple, { realm: 1 });
    const cell = cells.getCellById(cave.cellId)!;
    const group = WorldNpcGenerator.getOrCreateForceCaveGroup(cells, cell, forceId, 'c', [rival.id])!;
    const heard: unknown[] = [];
    // Records the task as it stands at the moment of the call, then clears the fight from it. The
    // later expectation therefore proves that the task was back to working, with its result still
    // attached, when the cave heard of it.
    vi.spyOn(WorldCaveIncidentService, 'onPlayerCombatResolved').mockImplementation((id, { outcome }) => {
      heard.push([id, outcome, task.status, task.combatResult?.outcome]);
      delete task.combatMode;
      delete task.combatResult;
    });
    // Starts the fight by hand against the rival's group. The notification that follows is needed
    // because a plain assignment tells no listener.
    Object.assign(task, { status: 'fighting', combatMode: 'realtime_individual', targetId: group.id });
    TaskRepository.notifyChanged();
    await playUntil(() => heard.length > 0);
    expect(heard).toEqual([[task.id, 'victory', 'working', 'victory']]);
    expect([rival.status, world.wildNpcGroups![group.id]]).toEqual(['injured', undefined]);
    // One month more than the way home takes, so a team that had been sent back would no longer be
    // working.
    await passMonths(task.returnMonths + 1);
    expect(task.status).toBe('working');
  });
});

describe('a beast tide', () => {
  test('is engaged by one team, before anybody hears of the dispatch, and not by a refused one', async () => {
    const [first, second] = idsOf(await startSectOfTravellers(2));
    const group = placeHerd(listFreeNeighbors()[0], { speciesName: '狼', combatPower: 9.5 });
    // A shallow copy for a strict comparison, in which a key left behind as undefined would count
    // as a difference. A refused dispatch has to remove its marks, not blank them.
    const before = { ...group };
    expect(Dispatch.dispatchWorldBeastTideIntercept(group.id, ['nobody']).ok).toBe(false);
    expect(group).toStrictEqual(before);
    const seen = new Set<string>();
    // Collects the herd's status whenever the board changes. Had a listener run before the herd
    // was taken, marching would be in the set too and the next expectation would fail.
    onTestFinished(TaskRepository.onBoardChanged(() => void seen.add(group.status)));
    const task = unwrap(Dispatch.dispatchWorldBeastTideIntercept(group.id, [first]));
    expect([...seen, group.engagedTaskId, group.engagementKind]).toEqual(['engaged', task.id, 'intercept']);
    // The herd's power of 9.5 reaches the task as 9, rounded down.
    expect(task).toMatchObject({ targetName: '狼群', combatEnemyPower: 9, workMonths: 1 });
    expect(Dispatch.dispatchWorldBeastTideIntercept(group.id, [second])).toEqual(
      refuse('已有队伍正在阻击这支兽群'),
    );
  });

  test('hears of a won interception while its team is still on the way home', async () => {
    const members = await startSectOfTravellers(2);
    for (const member of members) Object.assign(member, { realm: 30, realmCeiling: 60, lifespan: 5000 });
    const group = placeHerd(listFreeNeighbors()[0]);
    // Watches without replacing, so the real settlement still runs.
    const settle = vi.spyOn(WorldBeastTideService, 'settleRealtimeBattle');
    const task = unwrap(Dispatch.dispatchWorldBeastTideIntercept(group.id, idsOf(members)));
    await playUntil(() => task.combatResult);
    // Exactly one call, made as soon as the result exists and not when the team gets home.
    expect(settle.mock.calls).toEqual([[task.id, group.id, 'victory', '阻击']]);
    expect([task.status, Orders.getSnapshotForGroup(group.id)?.outcome]).toEqual(['returning', 'victory']);
    await waitForTask(task);
    expect(members.map(({ currentTask }) => currentTask)).toEqual([null, null]);
  });

  test('stays beaten when the team dies on the way home', async () => {
    const [member] = await startSectOfTravellers(1);
    Object.assign(member, { realm: 30, realmCeiling: 60, lifespan: 5000 });
    const herd = placeHerd(listFreeNeighbors()[0]);
    const task = unwrap(Dispatch.dispatchWorldBeastTideIntercept(herd.id, [member.id]));
    await playUntil(() => task.combatResult);
    // The battle is already won here, so the death falls on the return journey and the task still
    // ends as completed.
    DiscipleRepository.markFallen(member.id);
    expect(readToasts().at(-1)).toBe(`任务完成：${task.title}，队伍陨落于归途`);
  });

  // The herd has a power of 5000 in both rows; the strike of the formations alone decides between
  // victory and defeat.
  test.each([
    [1e6, 'victory', '独力击溃了兽群'],
    [0, 'defeat', '未能挡住兽潮'],
  ])('meets formations that strike with %i and no garrison', async (killAttack, outcome, toast) => {
    await startSectOfTravellers(0);
    const sides = { player: { ...NEUTRAL_FORMATION_SIDE, killAttack }, enemy: NEUTRAL_FORMATION_SIDE };
    // An empty record will do, because the defence looks at the number of formations and their
    // strength comes from the stubbed snapshot.
    vi.spyOn(WorldFixedFormationService, 'getEffectiveFormations').mockReturnValue([
      {} as FixedFormationRecord,
    ]);
    vi.spyOn(WorldFixedFormationService, 'createCombatSnapshot').mockReturnValue(sides);
    const wear = vi.spyOn(WorldFixedFormationService, 'applyBattleWearAfterCombat');
    const defense = Dispatch.resolveWorldBeastTideDefense(getHomeCellId(), 'herd', '狼群', 5000, 'herd:0');
    expect(defense).toMatchObject({ kind: 'resolved', result: { outcome } });
    // Wear is applied once after either outcome, and enemyForceId is null because no force stands
    // behind a herd.
    expect(wear.mock.calls).toMatchObject([[getHomeCellId(), { enemyForceId: null, outcome }]]);
    expect(readToasts().join()).toContain(toast);
  });
});
