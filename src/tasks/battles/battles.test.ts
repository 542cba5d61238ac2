/*
 * Plays whole battles through the dispatch and battle services and checks what is left afterwards:
 * the task, the cell's owner, the members' health, the toasts and the time unit. Tests set up both
 * sides with startWithFighters, send a team, let time run with fightForDays or playUntil, and then
 * compare. The fighters must be prepared before the dispatch, since their realms decide how the
 * battle goes. The recurring check that the time unit is 'month' again shows that a finished or
 * abandoned battle has released day mode.
 */
import { describe, expect, test, vi } from 'vitest';
import type { CombatantStatus } from '../../combat/Combatant';
import { IndividualCombatEngine } from '../../combat/IndividualCombatEngine';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import { ForceStrongholdDefenseService } from '../../expansion/conquest/ForceStrongholdDefenseService';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { currentSave, passMonths, readToasts, reloadGame } from '../../testing';
import { placeHerd } from '../../testing/events/beastTides';
import { startSectOfTravellers } from '../../testing/journeys';
import {
  fightForDays,
  getHomeCellId,
  idsOf,
  listFreeNeighbors,
  playUntil,
  sendToConquer,
  unwrap,
  waitForTask,
} from '../../testing/teams';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listForces } from '../../world/forces/ForceCatalog';
import { TaskDispatchService as Dispatch } from '../TaskDispatchService';
import type { ActiveTaskEntry } from '../TaskEntry';
import { TaskRepository } from '../TaskRepository';
import { WorldRealtimeCombatService as Battles } from '../WorldRealtimeCombatService';
import { RealtimeBattle } from './RealtimeBattle';

/** Recruits this many realms above the first enemies of the land, or below them. */
async function startWithFighters(count: number, lead: number): Promise<DiscipleRecord[]> {
  // The force rosters are needed by the test that names a roster member as a defender.
  const members = await startSectOfTravellers(count, { forceRosters: true });
  const [cell] = listFreeNeighbors();
  // Must come before the next line, which reads the enemies from the cell's controller.
  WorldExplorationCenter.complete(cell.id);
  const enemies = currentSave().world.localControllers[cell.id].members;
  for (const { disciple } of enemies) Object.assign(disciple, { realm: 12, lifespan: 5000 });
  // A lead of 3 gives realm 15 against the enemies' 12, and a lead of -3 gives realm 9. The long
  // lifespans on both sides keep old age out of the outcome.
  for (const member of members) Object.assign(member, { realm: 12 + lead, realmCeiling: 60, lifespan: 5000 });
  return members;
}

/**
 * Loading yields a new task entry, so a test has to go on with the returned one instead of the one
 * it held before.
 */
const reload = ({ id }: ActiveTaskEntry) => reloadGame().then(() => TaskRepository.getActiveById(id)!);
/**
 * A battle counts as over once its task has no snapshot any more.
 */
const finishBattle = ({ id }: ActiveTaskEntry) => playUntil(() => !Battles.getSnapshotForTask(id));
/**
 * Needs only the entry's locationId, so it also works for a task that is no longer active.
 */
const getOwner = ({ locationId }: ActiveTaskEntry) => WorldMapCellData.shared!.getCellById(locationId)!.owner;

describe('a conquest', () => {
  test('is fought in day mode, goes on after a load, and leaves its team as the garrison', async () => {
    let task = sendToConquer(await startWithFighters(4, 3));
    expect(GameTimeService.timeUnit).toBe('month');
    await fightForDays(task, 1);
    expect(GameTimeService.timeUnit).toBe('day');
    // Taken before the load and compared by value after it, which shows that the battle's state
    // survives saving.
    const snapshot = Battles.getSnapshotForTask(task.id);
    task = await reload(task);
    expect(Battles.getSnapshotForTask(task.id)).toEqual(snapshot);
    await finishBattle(task);
    // It is still the same task entry: the conquest has been turned into a garrison in place.
    expect(task).toMatchObject({ prototypeId: 'world_garrison_v1', status: 'working' });
    expect(getOwner(task)).toBe(PLAYER_OWNER);
    expect(readToasts().join()).toContain('征服成功，地块已归本宗，队伍就地驻守');
    // The end of the battle must also leave no pause request behind.
    expect([GameTimeService.timeUnit, GameTimeService.isPauseRequested()]).toEqual(['month', false]);
  });

  test("by a preset's team ends with the way home, measured from the end of the battle", async () => {
    const members = await startWithFighters(4, 3);
    // The preset is what sets this team apart from the one above: it starts home after the victory
    // instead of staying.
    const options = { preset: { presetId: 'p' } };
    const task = unwrap(Dispatch.dispatchWorldConquest(listFreeNeighbors()[0].id, idsOf(members), options));
    await fightForDays(task, 0);
    // Moves the departure five months back, so that a way home reckoned from the start of the task
    // would give a different progress below.
    task.startMonth -= 5;
    await finishBattle(task);
    expect(readToasts().join()).toContain('征服成功，地块已归本宗，队伍开始返宗');
    // Progress 1 in the month the return began means that the team is still at the target.
    expect(Dispatch.getTaskMapProgress(task, task.returnStartedAtMonth)).toBe(1);
    await waitForTask(task);
    expect(readToasts()).toContain(`征服队伍已返宗：${task.title}`);
  });

  test('that is lost sends the downed home alone, where they rest', async () => {
    const members = await startWithFighters(6, -3);
    const task = sendToConquer(members);
    await fightForDays(task, 0);
    await finishBattle(task);
    expect([TaskRepository.listActive(), getOwner(task)]).toEqual([[], 'none']);
    // Some of the six may die in the fight, so the checks on recovery look only at those who
    // didn't.
    const survivors = members.filter(({ status }) => status !== 'fallen');
    // Guards the lines below, which read the first survivor.
    expect(survivors.length).toBeGreaterThan(0);
    // The task itself is already gone here; what keeps the survivor busy is his own walk home.
    await playUntil(() => survivors[0].currentTask === null);
    expect(survivors[0]).toMatchObject({ status: 'injured', location: '宗门驻地·疗伤' });
  });

  test("that is given up sends a force's reinforcements home and deletes its group", async () => {
    const members = await startWithFighters(2, 3);
    const [cell, forceId, { world }] = [listFreeNeighbors()[0], listForces()[0].id, currentSave()];
    // Gives the cell to a force and declares war on it, which a conquest of owned land requires.
    WorldMapCellData.shared!.setCellOwner(cell, forceId);
    world.forceDiplomacyById[forceId] = 'war';
    const defenders = {
      localMemberIds: [],
      combatReadyMemberIds: [world.forceRosters![forceId][0].disciple.id],
    };
    const plan = { playerTaskId: '', forceId, targetCellId: cell.id, deployments: [], ...defenders };
    // Fixes the defence to a single roster member, whatever the force would have sent, and returns
    // the same plan for both orders.
    vi.spyOn(ForceStrongholdDefenseService, 'prepareCellDefense').mockReturnValue(plan);
    // Only records the calls; the real method still runs and does its work.
    const finish = vi.spyOn(ForceStrongholdDefenseService, 'finishPlayerAttack');
    const listForceGroups = () =>
      Object.keys(world.wildNpcGroups ?? {}).filter(id => id.startsWith('force-'));
    const task = unwrap(Dispatch.dispatchWorldConquest(cell.id, idsOf(members)));
    // A new order for the same cell replaces the first defence; a recall ends the second.
    const again = unwrap(Battles.redirectTask(task.id, 'conquer', cell.id));
    // Just the second order's group is left, so replacing the first order has removed the first
    // group.
    expect(listForceGroups()).toEqual([again.targetId]);
    unwrap(Battles.recallTask(again.id));
    // One call per order: the first when it was replaced, the second on the recall. The empty list
    // shows that no group outlives them.
    expect([finish.mock.calls, listForceGroups()]).toEqual([[[task.id], [again.id]], []]);
  });

  test('of a cell whose force has nobody there succeeds on arrival', async () => {
    // One fighter with no lead is enough, because there is nobody to fight.
    const members = await startWithFighters(1, 0);
    const [cell, forceId] = [listFreeNeighbors()[0], listForces()[0].id];
    WorldMapCellData.shared!.setCellOwner(cell, forceId);
    // Without a war the dispatch is refused, and the reason says so.
    expect(Dispatch.dispatchWorldConquest(cell.id, idsOf(members))).toMatchObject({
      reason: expect.stringContaining('尚未向'),
    });
    currentSave().world.forceDiplomacyById[forceId] = 'war';
    // With all three lists empty the force has no defender to field.
    const nobody = { localMemberIds: [], combatReadyMemberIds: [], deployments: [] };
    const plan = { playerTaskId: '', forceId, targetCellId: cell.id, ...nobody };
    vi.spyOn(ForceStrongholdDefenseService, 'prepareCellDefense').mockReturnValue(plan);
    const task = unwrap(Dispatch.dispatchWorldConquest(cell.id, idsOf(members)));
    // Kept from before the arrival, to look the group up after the conquest is over.
    const groupId = task.targetId;
    await playUntil(() => task.status === 'working');
    expect([cell.owner, currentSave().world.wildNpcGroups![groupId]]).toEqual([PLAYER_OWNER, undefined]);
  });
});

describe('orders during a battle', () => {
  test('a refused order leaves it running; a recall keeps its wounds', async () => {
    const members = await startWithFighters(4, 0);
    const task = sendToConquer(members);
    // Reads the running battle, so it has to be called before a recall ends that battle.
    const getHealth = () => members.map(({ id }) => Battles.getPlayerCombatantStatus(task.id, id)!);
    await fightForDays(task, 0);
    // Waits for a first wound; with everyone at full health the comparison below would prove
    // little.
    await playUntil(() => getHealth().some(({ hp, maxHp }) => hp < maxHp));
    // The sect's own home cell is no valid target for a conquest.
    expect(Battles.redirectTask(task.id, 'conquer', getHomeCellId()).ok).toBe(false);
    expect(Battles.getSnapshotForTask(task.id)!.finished).toBe(false);
    // A downed fighter may stand below zero in the battle but is stored as 0, so -4 is expected as
    // 0. The precision of 1 allows a difference of less than 0.05.
    const health = getHealth().map(({ hp }) => expect.closeTo(Math.max(0, hp), 1));
    unwrap(Battles.recallTask(task.id));
    expect(members.map(({ currentHp }) => currentHp)).toEqual(health);
    expect([task.status, task.individualCombatRuntime, GameTimeService.timeUnit]).toEqual([
      'returning',
      undefined,
      'month',
    ]);
  });

  test('a new order keeps the wounds of both sides, unless nobody is there to fight', async () => {
    const members = await startWithFighters(4, 0);
    const [cell, next] = listFreeNeighbors();
    const task = sendToConquer(members, cell);
    await fightForDays(task, 0);
    // Gives the second cell enemies of its own, which are made unfit to fight further down.
    WorldExplorationCenter.complete(next.id);
    const { localControllers } = currentSave().world;
    const enemies = localControllers[cell.id].members.map(({ disciple }) => disciple);
    // Null stands for somebody who isn't in the battle, and doesn't count as hurt.
    const isHurt = (status: CombatantStatus | null) => status !== null && status.hp < status.maxHp;
    const findHurtEnemy = () =>
      enemies.find(({ id }) => isHurt(Battles.getEnemyCombatantStatus(task.targetId, id)));
    const findHurtMember = () =>
      members.find(({ id }) => isHurt(Battles.getPlayerCombatantStatus(task.id, id)));
    await playUntil(() => findHurtEnemy() && findHurtMember());
    // Picked while the battle still runs, as their wounds are looked up in it.
    const hurt = [findHurtEnemy()!, findHurtMember()!];
    // With all of its people injured the next cell has no one to fight, so the order is refused
    // and the present battle must go on.
    for (const { disciple } of localControllers[next.id].members) disciple.status = 'injured';
    expect(Battles.redirectTask(task.id, 'conquer', next.id).ok).toBe(false);
    expect(Battles.getSnapshotForTask(task.id)!.finished).toBe(false);

    const garrison = unwrap(Battles.redirectTask(task.id, 'garrison', getHomeCellId()));
    // A number on both records shows that the health was written back to the enemy as well as to
    // the member.
    expect(hurt.map(({ currentHp }) => currentHp)).toEqual([expect.any(Number), expect.any(Number)]);
    expect([TaskRepository.listActive(), GameTimeService.timeUnit]).toEqual([[garrison], 'month']);
    // The battle was broken off, not decided, so the new task carries no result.
    expect(garrison.combatResult).toBeUndefined();
  });

  test('members who left before it or during it are not in it after a load', async () => {
    const members = await startWithFighters(4, 0);
    let task = sendToConquer(members);
    unwrap(Battles.recallTaskMember(task.id, members[0].id));
    await fightForDays(task, 0);
    unwrap(Battles.recallTaskMember(task.id, members[1].id));
    task = await reload(task);
    // Of the four, the first left before the battle and was never counted, which makes 3. The
    // second left during it and still counts as a player but not as alive, which makes 2.
    expect(Battles.getSnapshotForTask(task.id)).toMatchObject({ playerCount: 3, playerAlive: 2 });
  });
});

describe('nothing keeps day mode on', () => {
  // Each row names a mishap, says whether the battle must have begun before it, and brings it
  // about. The outcome is the same for all: no active task, months again, and a cell without an
  // owner.
  test.each<[what: string, isInBattle: boolean, happen: (task: ActiveTaskEntry) => void]>([
    [
      'the team dies on the way',
      false,
      task => task.discipleIds.forEach(id => void DiscipleRepository.markFallen(id)),
    ],
    [
      'the team dies of age in the battle',
      true,
      task => task.discipleIds.forEach(id => void DiscipleRepository.markFallen(id)),
    ],
    ['the enemy is gone', false, task => delete currentSave().world.wildNpcGroups![task.targetId]],
    [
      'applying its result throws',
      true,
      () => {
        // The error is expected here, so its output is kept out of the test log.
        vi.spyOn(console, 'error').mockReturnValue();
        // Breaks a step of applying the result, by which time the team should already be on its
        // way home.
        vi.spyOn(WorldFixedFormationService, 'applyBattleWearAfterCombat').mockImplementation(() => {
          throw new Error('broken result');
        });
      },
    ],
    [
      'the battle throws again and again',
      true,
      () => {
        vi.spyOn(console, 'error').mockReturnValue();
        // Replaced on the prototype, so that any engine created for another try throws too.
        vi.spyOn(IndividualCombatEngine.prototype, 'advanceDayChunk').mockImplementation(() => {
          throw new Error('broken battle');
        });
      },
    ],
  ])('when %s', async (_, isInBattle, happen) => {
    const task = sendToConquer(await startWithFighters(2, 3));
    if (isInBattle) await fightForDays(task, 0);
    happen(task);
    await playUntil(() => TaskRepository.listActive().length === 0);
    expect([GameTimeService.timeUnit, getOwner(task)]).toEqual(['month', 'none']);
  });

  test.each([
    { defeatHistory: null },
    { playerCombatants: [null] },
    { consumedItems: [null] },
    { latestEvents: {} },
  ])('when its stored state has %o', async damage => {
    // Only a battle that has begun has the stored state that is damaged below.
    const task = sendToConquer(await startWithFighters(4, 3));
    await fightForDays(task, 1);
    // Overwrites one field of the stored battle; the load that follows has to cope with it and
    // still let the team win.
    Object.assign(task.individualCombatRuntime!, damage);
    await finishBattle(await reload(task));
    expect(getOwner(task)).toBe(PLAYER_OWNER);
  });
});

test('a battle that throws sends its team home and leaves the others running', async () => {
  const members = await startWithFighters(5, 3);
  const [cell, other] = listFreeNeighbors();
  const broken = sendToConquer(members.slice(0, 1), other);
  const sound = sendToConquer(members.slice(1), cell);
  // Equal travel times bring both teams to their battles together, so that one fails while the
  // other runs.
  broken.outboundMonths = sound.outboundMonths;
  vi.spyOn(console, 'error').mockReturnValue();
  // Kept from before the mock, which hands the sound battle on to it.
  const { fight } = RealtimeBattle.prototype;
  // A plain function, not an arrow, since it needs the battle it is called on to tell the two
  // apart.
  vi.spyOn(RealtimeBattle.prototype, 'fight').mockImplementation(function (this: RealtimeBattle, budget) {
    if (this.task === broken) throw new Error('broken battle');
    fight.call(this, budget);
  });
  // Both must hold: the sound team has won its land, and the broken one is walking home.
  await playUntil(() => getOwner(sound) === PLAYER_OWNER && broken.status === 'returning');
  expect(readToasts()).toContain(`这一仗打不下去，队伍开始返宗：${broken.title}`);
});

test('a garrison that beats off a beast tide is a garrison again', async () => {
  const members = await startWithFighters(2, 3);
  const cellId = getHomeCellId();
  // Nobody guards the cell yet, so there is no defence to start and the answer is null.
  expect(Dispatch.resolveWorldBeastTideDefense(cellId, 'herd', '狼群', 10, 'herd:0')).toBeNull();
  const task = unwrap(Dispatch.dispatchWorldGarrison(cellId, idsOf(members)));
  await passMonths(1);
  const { id: herdId } = placeHerd(WorldMapCellData.shared!.getCellById(cellId)!);
  const settle = vi.spyOn(WorldBeastTideService, 'settleRealtimeBattle');
  const defense = Dispatch.resolveWorldBeastTideDefense(cellId, herdId, '狼群', 10, 'herd:0');
  // The defence is fought by the garrison's own task, under the same id.
  expect(defense).toEqual({ kind: 'realtime_started', taskId: task.id });
  await playUntil(() => task.status !== 'fighting');
  // Comparing the whole list of calls also proves that the tide was settled only once.
  expect(settle.mock.calls).toEqual([[task.id, herdId, 'victory', '守御']]);
  expect(Dispatch.hasActiveWorldGarrison(cellId)).toBe(true);
});
