/*
 * Measures what commissions cost, in two phases on one large sect. First, teams of two are kept
 * out on tasks while a listener adds up the settlement jobs whose labels begin with `Task`. Then
 * the teams are recalled and a few large conquests are fought at once, timed frame by frame. The
 * battles must come second, because they end the commissions and overwrite members' realms.
 */
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { Time } from '../../src/engine/Time';
import { WorldExplorationCenter } from '../../src/expansion/conquest/WorldExplorationCenter';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { TaskAutoDispatchService } from '../../src/tasks/TaskAutoDispatchService';
import { TaskDispatchService } from '../../src/tasks/TaskDispatchService';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../src/tasks/WorldRealtimeCombatService';
import { bootHeadless, passMonths, runFrame, startServices } from '../../src/testing/headless';
import { currentSave } from '../../src/testing/saves';
import { listFreeNeighbors, sendOnTask, sendToConquer, unwrap } from '../../src/testing/teams';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../../src/world/groups/WorldNpcGenerator';
import { createCpuClock } from '../simulation/cpuClock';
import { visitWorldMap } from '../simulation/Simulation';
import { startLargeSect } from '../simulation/samples/largeSect';
import { summarize } from './figures';

const WARM_UP_MONTHS = 24;
const MONTHS = 240;
const TEAMS = 30;
const KINDS = ['general_combat_common', 'general_search_common', 'general_guard_common'];
const JOB_LABEL = /^Task/;
/** Each side of a battle has this many fighters. The last is large enough to be fought in slices. */
const BATTLE_SIDES = [10, 30, 110];
const BATTLE_REALM = 12;

async function measureMonths(): Promise<object> {
  const months: number[] = [];
  let fewestTeams = TEAMS;
  unwrap(TaskAutoDispatchService.setEnabled(true));
  // A month's jobs report one by one, so each adds to the last entry. That entry must exist by
  // then, which is why a zero is pushed before the month passes.
  const stop = MonthSettlement.jobTimed.add(({ label, ms }) => {
    if (JOB_LABEL.test(label)) months[months.length - 1] += ms;
  });
  for (let month = 0; month < WARM_UP_MONTHS + MONTHS; month++) {
    const free = TaskDispatchService.listAvailableMembers();
    // Tops the teams up to 30 and stops early when fewer than two members are free. `splice` takes
    // each pair off the list, so nobody is sent twice.
    for (let team = TaskRepository.listActive().length; team < TEAMS && free.length > 1; team++) {
      // Month and team shift the kind together: team 4 in month 1 gets index 5 % 3 = 2, the guard
      // commission.
      sendOnTask(KINDS[(month + team) % KINDS.length], free.splice(0, 2));
    }
    // Reports the lowest load reached, since a shortage of free members would make the months look
    // cheaper.
    fewestTeams = Math.min(fewestTeams, TaskRepository.listActive().length);
    months.push(0);
    await passMonths(1);
  }
  stop();
  TaskAutoDispatchService.setEnabled(false);
  // The warm-up months run through the same loop but are dropped here, so 240 of the 264 months
  // count.
  return { fewestTeams, ...summarize('month', months.slice(WARM_UP_MONTHS)) };
}

/** Sets up evenly matched conquests of the neighbouring cells, which all begin in the same month. */
function startBattles(): void {
  for (const [index, cell] of listFreeNeighbors().slice(0, BATTLE_SIDES.length).entries()) {
    const team = TaskDispatchService.listAvailableMembers().slice(0, BATTLE_SIDES[index]);
    for (const member of team) member.realm = BATTLE_REALM;
    WorldExplorationCenter.complete(cell.id);
    currentSave().world.localControllers[cell.id].members = team.map(
      (_, i) =>
        WorldNpcGenerator.createBeastTideCombatMember(
          cell.id,
          `${cell.id}:${i}`,
          BATTLE_REALM,
          '狼',
          i === 0,
        )!,
    );
    sendToConquer(team, cell).outboundMonths = 1;
  }
}

async function measureBattles(): Promise<object> {
  for (const { id } of TaskRepository.listActive()) WorldRealtimeCombatService.recallTask(id);
  // Waits for the recalled teams to leave the active list, so that `isFighting` later sees the
  // conquests alone.
  while (TaskRepository.listActive().length > 0) await passMonths(1);
  startBattles();
  // Travelling counts too, or the loop would end before the first battle had begun.
  const isFighting = () =>
    TaskRepository.listActive().some(({ status }) => status === 'travelling' || status === 'fighting');
  const frames: number[] = [];
  let startedAt = 0;
  // The driver listens to the same event; these two listeners enclose it.
  Time.on('beforeUpdate', () => {
    startedAt = Time.now();
  });
  Time.on('afterUpdate', () => {
    if (GameTimeService.timeUnit === 'day') frames.push(Time.now() - startedAt);
  });
  while (isFighting()) {
    GameTimeService.setSpeed(3);
    await runFrame(1 / 60);
  }
  return summarize('battleFrame', frames);
}

/** The monthly cost of thirty commissions, the board and its steward, and the cost per frame of three battles at once. */
export async function benchCommissions(): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  await startLargeSect();
  await startServices({ land: true });
  visitWorldMap(WorldMapCellData.shared!);
  // Keeps old age from thinning out the teams during the measured months.
  for (const member of DiscipleRepository.listLiving()) member.lifespan = 5000;
  return { ...(await measureMonths()), ...(await measureBattles()) };
}
