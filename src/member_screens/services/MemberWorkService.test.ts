import { expect, it, vi } from 'vitest';
import { refuse, succeed } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getFacility } from '../../production/facilities';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { addCultivator, currentSave, loadNewSave, reloadGame, startGame } from '../../testing';
import { sendOnJourney, startSectOfTravellers } from '../../testing/journeys';
import { MemberWorkService } from './MemberWorkService';

it('voids the batch of a craftsman, who stays paused through a reload', async () => {
  await startGame();
  const member = addCultivator({ status: 'alchemy' });
  const rosterIndex = DiscipleRepository.getRosterIndex(member.id);
  const stop = vi.spyOn(getFacility('alchemy'), 'stopMemberWork').mockReturnValue(1);
  expect(await MemberWorkService.stopWork(member.id)).toContain('未完成批次已作废');
  expect(stop).toHaveBeenCalledWith(rosterIndex);
  expect(member).toMatchObject({ status: 'cultivating', location: '宗门驻地' });
  expect(await MemberWorkService.stopWork(member.id)).toBe('该成员当前没有正在进行的工作');
  await reloadGame();
  expect(MemberWorkService.getControlAction(DiscipleRepository.getByRosterIndex(rosterIndex)!)).toBe(
    'resume',
  );
});

it('recalls a traveller, and says so when the recall fails', async () => {
  const [member] = await startSectOfTravellers(1);
  const { journey } = sendOnJourney(member);
  vi.spyOn(DiscipleTrainingService, 'recall').mockReturnValueOnce(refuse('not now'));
  expect(await MemberWorkService.stopWork(member.id)).toContain('历练召回暂未完成');
  expect(MemberWorkService.isAutonomyPaused(member)).toBe(true);
  expect(await MemberWorkService.stopWork(member.id)).toContain('已结束历练');
  expect(journey.phase).toBe('returning');
});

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

it.each<[message: string, status: string, meanwhile: (member: DiscipleRecord) => unknown]>([
  ['存档已切换', 'training', () => loadNewSave()],
  ['该成员状态已变化', 'fallen', ({ id }) => DiscipleRepository.markFallen(id)],
  ['有伤先静养', 'injured', member => (member.status = 'injured')],
])('pauses at once, waits for the settlement, and then finds: %s', async (message, status, meanwhile) => {
  await startGame();
  const save = currentSave();
  const member = addCultivator({ status: 'training' });
  let settle!: () => void;
  vi.spyOn(GameTimeService, 'waitForMonthSettlementComplete').mockReturnValueOnce(
    new Promise(resolve => (settle = resolve)),
  );
  const stopping = MemberWorkService.stopWork(member.id);
  expect(MemberWorkService.isAutonomyPaused(member)).toBe(true);
  meanwhile(member);
  settle();
  expect(await stopping).toContain(message);
  expect(member.status).toBe(status);
  expect(Object.keys(currentSave().sect.memberAutonomyPaused ?? {})).toHaveLength(
    currentSave() === save ? 1 : 0,
  );
});
