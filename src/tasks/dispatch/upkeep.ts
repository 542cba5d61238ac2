import { once } from '../../base/once';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldNpcRecoveryService } from '../../diplomacy/evolution/WorldNpcRecoveryService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { ForceStrongholdDefenseService } from '../../expansion/conquest/ForceStrongholdDefenseService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { recoverDiscipleCurrentHp, WORLD_MONTHLY_HP_RECOVERY_RATIO } from '../../members/DiscipleTypes';
import { deriveFinalCombatStats } from '../../members/stats/FinalCombatStatsService';
import { notifyMembers } from '../../members/whereabouts';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { FIELD_WOUND_LOCATION } from '../kinds/garrisons';
import { TaskRepository } from '../TaskRepository';
import { AdvancePass, endDesertedTasks } from './AdvancePass';
import { describeMemberLocation } from './locations';
import { runExclusively, runWhenIdle } from './operations';
import { reconcileActiveTasks } from './repair';
import { advanceDetachedCombatRetreats, findRetreatingMember } from './retreats';
import { listAttachedMembers } from './team';

/** The land that the loaded game's commissions were last reconciled with; undefined before the first time. */
const reconciled = perSave((): { cells?: WorldMapCellData | null } => ({}));

/** Members in the field regain health, except in a running battle, which heals its own fighters. */
function recoverWorldTaskMembers(months: number): void {
  const resting = TaskRepository.getActiveRuntimeView().filter(
    task => !task.combatMode || task.status !== 'fighting',
  );
  for (const task of resting) {
    for (const member of listAttachedMembers(task)) {
      if (member.location === FIELD_WOUND_LOCATION) member.location = describeMemberLocation(task, member);
    }
  }
  const walking = TaskRepository.listDetachedRetreats().flatMap(
    retreat => findRetreatingMember(retreat) ?? [],
  );
  const healed = [...resting.flatMap(listAttachedMembers), ...walking].filter(
    member =>
      member.currentHp !== null &&
      recoverDiscipleCurrentHp(
        member,
        deriveFinalCombatStats(member).hp,
        WORLD_MONTHLY_HP_RECOVERY_RATIO,
        months,
      ),
  );
  notifyMembers(healed);
}

function advanceToPresent(): void {
  ForceStrongholdDefenseService.advanceDefenseDeployments();
  if (reconciled().cells !== WorldMapCellData.shared) {
    reconciled().cells = WorldMapCellData.shared;
    reconcileActiveTasks();
  }
  // Meetings and homecomings look at the cells and would fail without them, so they wait for the land.
  if (!WorldMapCellData.shared) return;
  AdvancePass.run();
  advanceDetachedCombatRetreats();
}

function passMonths(months: number): void {
  WorldNpcRecoveryService.advanceMonths(months);
  recoverWorldTaskMembers(months);
  advanceTasks();
}

const listen = once(() => {
  DiscipleRepository.onFallen(() => runWhenIdle(endDesertedTasks));
  GameTimeService.onMonthPassed(passMonths, 'TaskDispatchService');
  WorldMapCellData.onSharedReady(() => runWhenIdle(advanceToPresent));
  // A garrison leaves its cell in the month in which an invader takes it.
  WorldNpcWarfareService.onChanged(({ playerTerritoryChanged }) => {
    if (playerTerritoryChanged) advanceTasks();
  });
});

/** Brings every commission and retreat up to the present. It changes nothing when nothing is due. */
export function advanceTasks(): void {
  listen();
  runWhenIdle(advanceToPresent);
}

/** Brings the commissions up to the present, then runs `work` with no advance pass in the middle of it. */
export function runOperation<Result>(work: () => Result): Result {
  advanceTasks();
  return runExclusively(work);
}
