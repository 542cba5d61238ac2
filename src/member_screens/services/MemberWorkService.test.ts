/*
 * Puts members into every kind of occupation that `stopWork` tells apart, calls it, and checks the
 * message, the member's state and the control offered afterwards. Most services run for real on a
 * test save; spies replace single calls where a test needs a fixed answer or a failure. The branch
 * tests first found a branch with stationed members, then let months pass, because the place where
 * a trip ends shows whether the member has really left the branch.
 */
import { describe, expect, it, vi } from 'vitest';
import { refuse, succeed } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { BranchSectRecord } from '../../expansion/territory/TerritoryBuildingRecord';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { setMemberAutonomyPaused } from '../../members/memberAutonomy';
import { getFacility } from '../../production/facilities';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { addCultivator, currentSave, loadNewSave, passMonths, reloadGame, startGame } from '../../testing';
import { sendOnJourney, startSectOfTravellers } from '../../testing/journeys';
import { idsOf, listFreeNeighbors, postOffer, unwrap, waitForTask } from '../../testing/teams';
import { foundBranch } from '../../testing/territory';
import { MemberWorkService } from './MemberWorkService';

it('voids the batch of a craftsman, who stays paused through a reload', async () => {
  await startGame();
  const member = addCultivator({ status: 'alchemy' });
  const rosterIndex = DiscipleRepository.getRosterIndex(member.id);
  // The stub reports one freed slot, so the sum over the facilities is above 0 and the message
  // about the voided batch is chosen.
  const stop = vi.spyOn(getFacility('alchemy'), 'stopMemberWork').mockReturnValue(1);
  expect(await MemberWorkService.stopWork(member.id)).toContain('未完成批次已作废');
  expect(stop).toHaveBeenCalledWith(rosterIndex);
  expect(member).toMatchObject({ status: 'cultivating', location: '宗门驻地' });
  // After the first call the member is cultivating, without a task and paused, so the control is
  // 'resume' and `stopWork` turns the second call down.
  expect(await MemberWorkService.stopWork(member.id)).toBe('该成员当前没有正在进行的工作');
  await reloadGame();
  // Looked up again by roster index, since `member` is the record from before the reload. A
  // cultivating member without a branch gets 'resume' only from the stored pause.
  expect(MemberWorkService.getControlAction(DiscipleRepository.getByRosterIndex(rosterIndex)!)).toBe(
    'resume',
  );
});

it('recalls a traveller, and says so when the recall fails', async () => {
  const [member] = await startSectOfTravellers(1);
  const { journey } = sendOnJourney(member);
  // Only the first recall is refused. The pause set before it stays, and the second `stopWork`
  // reaches the real recall.
  vi.spyOn(DiscipleTrainingService, 'recall').mockReturnValueOnce(refuse('not now'));
  expect(await MemberWorkService.stopWork(member.id)).toContain('历练召回暂未完成');
  expect(MemberWorkService.isAutonomyPaused(member)).toBe(true);
  expect(await MemberWorkService.stopWork(member.id)).toContain('已结束历练');
  expect(journey.phase).toBe('returning');
});

// `getActiveById` is stubbed with the second column, so each row picks one path through
// `leaveTask`; the last row has no task id and doesn't get that far. Month 0 in the third row must
// count as a recall, although 0 is falsy.
it.each<
  [currentTask: string | null, task: Partial<ActiveTaskEntry> | null, message: string, recalls: number]
>([
  ['task_1', { status: 'working' }, '已响应召回', 1],
  ['task_1', { status: 'returning' }, '正在返宗或结算', 0],
  ['task_1', { status: 'working', recalledAtMonth: 0 }, '正在返宗或结算', 0],
  ['task_recall:1', null, '已在返宗途中', 0],
  ['tournament', null, '当前为特殊行程', 0],
  [null, null, '外出行程尚未就绪', 0],
])('answers a member who is out on %s (%o) with %s', async (currentTask, task, message, recalls) => {
  await startGame();
  const member = addCultivator({ status: 'out', currentTask });
  vi.spyOn(TaskRepository, 'getActiveById').mockReturnValue(task as ActiveTaskEntry | null);
  const recall = vi
    .spyOn(WorldRealtimeCombatService, 'recallTaskMember')
    .mockReturnValue(succeed({ returnMonths: 2, returnedImmediately: false }));
  expect(await MemberWorkService.stopWork(member.id)).toContain(message);
  expect(recall).toHaveBeenCalledTimes(recalls);
  expect(member.status).toBe('out');
});

describe('a member of a branch sect', () => {
  const recallTeam = ({ id }: ActiveTaskEntry) => unwrap(WorldRealtimeCombatService.recallTask(id));

  // Sends the team with the branch as its place of return, and waits for 'working' so that a
  // recall meets a team already on its task.
  const sendFromBranch = async ({ id, cellId, branchName }: BranchSectRecord, team: DiscipleRecord[]) => {
    const branch = { branchSectBuildingId: id, returnCellId: cellId, returnName: branchName };
    const offer = postOffer('general_guard_common');
    const task = unwrap(TaskDispatchService.dispatch(offer.id, idsOf(team), { branch }));
    await waitForTask(task, 'working');
    return task;
  };

  it('is called from a journey to the headquarters, also on the way back to the branch', async () => {
    const members = await startSectOfTravellers(2);
    foundBranch(listFreeNeighbors().at(-1)!, members);
    for (const member of members) sendOnJourney(member);
    await passMonths(3);
    // The second member is already heading back to the branch when `stopWork` comes, and must
    // still end up at the headquarters.
    DiscipleTrainingService.recall(members[1].id);
    for (const { id } of members) expect(await MemberWorkService.stopWork(id)).toContain('已结束历练');
    await passMonths(40);
    for (const member of members) expect(member).toMatchObject({ currentTask: null, location: '宗门' });
  });

  // Without `act` nobody is sent out and the member is idle at the branch. An empty `act` leaves
  // the team at work; the others start a return before `stopWork` is called.
  it.each<[from: string, teamSize: number, message: string, act?: (task: ActiveTaskEntry) => unknown]>([
    ['the branch', 0, '已从分舵召回'],
    ['his team', 2, '已响应召回', () => {}],
    ['a commission of his own', 1, '已响应召回', () => {}],
    ['a team that returns to the branch', 2, '正在返宗或结算', recallTeam],
    ['his way back to the branch', 1, '正在返宗或结算', recallTeam],
    [
      'the way back that he walks alone',
      2,
      '已在返宗途中',
      ({ id, discipleIds }) => unwrap(WorldRealtimeCombatService.recallTaskMember(id, discipleIds[0])),
    ],
  ])('is called from %s to the headquarters', async (_, teamSize, message, act) => {
    const members = await startSectOfTravellers(2);
    const [member, other] = members;
    const branch = foundBranch(listFreeNeighbors().at(-1)!, members);
    // The member is first in the list, so a team size of 1 sends him alone and 2 takes the other
    // member along.
    if (act) act(await sendFromBranch(branch, members.slice(0, teamSize)));
    expect(MemberWorkService.getControlAction(member)).toBe('stop');
    expect(await MemberWorkService.stopWork(member.id)).toContain(message);
    await passMonths(40);
    expect(member).toMatchObject({ currentTask: null, status: 'cultivating', location: '宗门驻地' });
    expect(MemberWorkService.getControlAction(member)).toBe('resume');
    // The other member stays stationed, whether he was on the team or not.
    expect(branch.stationedMemberRosterIndices).toEqual([DiscipleRepository.getRosterIndex(other.id)]);
  });

  it('who takes the whole team along leaves the branch free to act', async () => {
    const members = await startSectOfTravellers(2);
    const branch = foundBranch(listFreeNeighbors().at(-1)!, members);
    // The test sets the id by hand to the task just sent. Its team is the one member who is then
    // stopped, so nobody is left on the task and the branch must drop the id.
    branch.activeAutonomousTaskId = (await sendFromBranch(branch, [members[0]])).id;
    await MemberWorkService.stopWork(members[0].id);
    expect(branch.activeAutonomousTaskId).toBeUndefined();
  });

  it('can be given back to autonomous work at the branch', async () => {
    const [member] = await startSectOfTravellers(1);
    foundBranch(listFreeNeighbors().at(-1)!, [member]);
    setMemberAutonomyPaused(DiscipleRepository.getRosterIndex(member.id)!, true);
    expect(MemberWorkService.getControlAction(member)).toBe('resume');
    MemberWorkService.resumeAutonomy(member.id);
    // An idle, cultivating member gets 'stop' here because he is stationed at a branch; elsewhere
    // the answer would be null.
    expect(MemberWorkService.getControlAction(member)).toBe('stop');
  });
});

it.each<[message: string, status: string, meanwhile: (member: DiscipleRecord) => unknown]>([
  ['存档已切换', 'training', () => loadNewSave()],
  ['该成员状态已变化', 'fallen', ({ id }) => DiscipleRepository.markFallen(id)],
  ['有伤先静养', 'injured', member => (member.status = 'injured')],
])('pauses at once, waits for the settlement, and then finds: %s', async (message, status, meanwhile) => {
  await startGame();
  const save = currentSave();
  const member = addCultivator({ status: 'training' });
  let settle!: () => void;
  // Holds the settlement open until `settle()` is called, so that `meanwhile` runs between the
  // pause and the rest of `stopWork`.
  vi.spyOn(GameTimeService, 'waitForMonthSettlementComplete').mockReturnValueOnce(
    new Promise(resolve => (settle = resolve)),
  );
  const stopping = MemberWorkService.stopWork(member.id);
  // Checked without awaiting: an async method runs synchronously up to its first await, and the
  // pause is set before that.
  expect(MemberWorkService.isAutonomyPaused(member)).toBe(true);
  meanwhile(member);
  settle();
  expect(await stopping).toContain(message);
  expect(member.status).toBe(status);
  // The pause remains in the save in which it was set, even for the fallen member, and isn't
  // carried into a newly loaded one.
  expect(Object.keys(currentSave().sect.memberAutonomyPaused ?? {})).toHaveLength(
    currentSave() === save ? 1 : 0,
  );
});
