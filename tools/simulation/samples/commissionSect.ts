import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { TaskDispatchService as Dispatch } from '../../../src/tasks/TaskDispatchService';
import { type ActiveTaskEntry, type BoardTaskEntry, isTaskRecalled } from '../../../src/tasks/TaskEntry';
import { TaskRefreshService } from '../../../src/tasks/TaskRefreshService';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { bootHeadless, passMonths, startServices } from '../../../src/testing/headless';
import { currentSave } from '../../../src/testing/saves';
import { revealLand, stockProduct } from '../../../src/testing/tasks/board';
import { getHomeCellId, idsOf, unwrap } from '../../../src/testing/teams';
import { ForceKnowledgeService } from '../../../src/world/forces/ForceKnowledgeService';
import { chooseTeam } from '../../player/teams/commissions';
import { startLargeSect, writeSample } from './largeSect';

/** The offers are drawn for this level, because the members are too weak for those of the sect's own. */
const BOARD_SECT_LEVEL = 5;
const KNOWN_STEPS = 6;
const TEAMS_OUT = 10;
const MAX_MONTHS = 600;
const STATUSES = ['travelling', 'working', 'fighting', 'returning'] as const;

/** Sends the strongest free members, provided that they are strong enough. */
function sendTeam(offer: BoardTaskEntry): void {
  const ids = chooseTeam(offer);
  if (Dispatch.getTeamCombatPower(ids) > 2 * (offer.recommendedPower ?? 0)) Dispatch.dispatch(offer.id, ids);
}

const listTeams = (status: ActiveTaskEntry['status']) =>
  TaskRepository.listActive().filter(task => task.status === status && !isTaskRecalled(task));

const listLargeWorkingTeams = () =>
  listTeams('working').filter(task => Dispatch.listAttachedMembers(task).length > 1);

/** Two teams must be at work: one is recalled, and a member leaves the other. */
async function playUntilEveryStatus(): Promise<void> {
  for (let month = 0; month < MAX_MONTHS; month++) {
    for (const offer of TaskRepository.listBoard()) {
      if (TaskRepository.listActive().length < TEAMS_OUT) sendTeam(offer);
    }
    if (listLargeWorkingTeams().length > 1 && STATUSES.every(status => listTeams(status).length > 0)) return;
    await passMonths(1);
  }
  throw new Error('The teams were never in every state at once.');
}

function recallSome(): void {
  const [recalled, reduced] = listLargeWorkingTeams();
  unwrap(WorldRealtimeCombatService.recallTask(recalled.id));
  unwrap(
    WorldRealtimeCombatService.recallTaskMember(reduced.id, Dispatch.listAttachedMembers(reduced).at(-1)!.id),
  );
}

function sendGarrisonAndEnvoy(): void {
  const [envoy, ...guards] = idsOf(Dispatch.listAvailableMembers());
  unwrap(Dispatch.dispatchWorldGarrison(getHomeCellId(), guards.slice(0, 12)));
  const force = ForceKnowledgeService.listKnownForces().find(
    ({ id }) => Dispatch.getWorldDiplomacyUnavailableReason(id, 'visit') === null,
  );
  unwrap(Dispatch.dispatchWorldDiplomacy(force!.id, envoy, 'visit'));
}

/** One order can be delivered at once. */
function fillBoard(): void {
  TaskRepository.invalidateRefreshYear();
  TaskRefreshService.notifyKnownSourcesChanged();
  const order = TaskRepository.listBoard().find(offer => offer.requiredProductId);
  if (order) stockProduct(order);
}

/** Starts the large sect with a full board, teams in every state, a lone walker, a garrison and an envoy. */
async function startCommissionSect(): Promise<void> {
  await startLargeSect();
  const { sect } = currentSave();
  const { level } = sect;
  sect.level = BOARD_SECT_LEVEL;
  await startServices({ land: true });
  revealLand(KNOWN_STEPS, 1);
  await playUntilEveryStatus();
  recallSome();
  sendGarrisonAndEnvoy();
  fillBoard();
  sect.level = level;
  GameTimeService.finishMonthSettlementImmediately();
}

bootHeadless();
await startCommissionSect();
writeSample();
