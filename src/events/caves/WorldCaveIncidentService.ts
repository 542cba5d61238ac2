import { once } from '../../base/once';
import type { TaskCombatResult } from '../../combat/task/TaskCombatResult';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import { finishSteps, type Steps } from '../../core/time/steps';
import { TIME_TOLERANCE } from '../../core/time/timePoints';
import { runExclusively, runWhenIdle } from '../../tasks/dispatch/operations';
import { TaskRepository } from '../../tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { raiseDueCave } from './appearance/schedule';
import { upgradeExpeditionMovementRules, upgradeRewardRules } from './appearance/upgrades';
import type { CaveChangeKind, CaveDecision, CaveIncident, CaveNpcExpedition } from './CaveIncident';
import * as records from './caveRecords';
import * as signals from './caveSignals';
import * as contest from './exploration/contest';
import { bringEarlierPartiesHome } from './exploration/outcomes';
import { advanceCave } from './exploration/progress';

/** The day that was last processed, and the figures that listeners were last told of. */
const getProgress = perSave(() => ({ daySerial: -1, shown: '' }));

function describePhase(cave: CaveIncident): string {
  const { status, npcExpeditions } = cave;
  const task = TaskRepository.getActiveById(cave.playerTaskId);
  return [status, task?.status, ...npcExpeditions.map(each => each.status)].join();
}

function describeFigures(cave: CaveIncident): string {
  const months = Math.ceil(records.getRemainingProtectionMonths(cave));
  return [cave.id, months, records.getMapMarkerOpacity(cave), cave.explorationDays].join();
}

/** Advances the current cave and reports what has changed with a single event. */
function advanceCurrentCave(): void {
  const progress = getProgress();
  progress.daySerial = GameTimeService.getElapsedDaySerial();
  const cave = records.getCurrentCave();
  if (!cave) return;
  const before = {
    status: cave.status,
    phase: describePhase(cave),
    encounter: cave.encounter,
    shown: progress.shown,
  };
  advanceCave(cave);
  bringEarlierPartiesHome(cave);
  progress.shown = describeFigures(cave);

  signals.syncClock(cave);
  if (!before.encounter && records.isContestPending(cave)) signals.decisionRequired.notify(cave);
  if (cave.status === 'resolved' && before.status !== 'resolved') signals.publishChange(cave, 'resolved');
  else if (describePhase(cave) !== before.phase) signals.publishChange(cave, 'phase');
  else if (progress.shown !== before.shown) signals.publishChange(cave, 'progress');
}

/** Raises a cave that is due and advances the current one. Only the search for a site takes more than one step. */
function* catchUp(save: GameSave, cells: WorldMapCellData): Steps<void> {
  const appeared = yield* raiseDueCave(save, cells);
  if (appeared) {
    signals.publishChange(appeared, 'appearance');
    signals.caveAppeared.notify(appeared);
  }
  const cave = records.getCurrentCave();
  if (!cave) return;
  upgradeRewardRules(cave);
  upgradeExpeditionMovementRules(save, cells, cave);
  runWhenIdle(advanceCurrentCave);
}

function passMonth(): void {
  const save = getCurrentSave();
  const cells = WorldMapCellData.shared;
  if (!save || !cells) {
    WorldCaveIncidentService.update();
    return;
  }
  const steps = catchUp(save, cells);
  if (!steps.next().done) runStepsInSettlement(steps, 'WorldCaveIncidentService.site');
}

/** A team can be recalled while the clock stands still, when no day would come to end its exploration. */
function noticeLostTeam(): void {
  const cave = records.getCurrentCave();
  if (cave?.status === 'player_exploring' && !records.findCommittedTask(cave))
    runWhenIdle(advanceCurrentCave);
}

const listen = once(() => {
  GameTimeService.onMonthPassed(passMonth, 'WorldCaveIncidentService');
  GameTimeService.onDayPassed(WorldCaveIncidentService.update);
  TaskRepository.onBoardChanged(noticeLostTeam);
  WorldRealtimeCombatService.onBattleEnded(({ task, result }) =>
    WorldCaveIncidentService.onPlayerCombatResolved(task.id, result),
  );
});

/**
 * Ancient caves. One appears near the sect every ten to twenty years and is protected for a year; then the parties
 * that have arrived explore it together. `appearance/` decides when, where and who comes, `exploration/` what happens.
 */
export class WorldCaveIncidentService {
  /** Also raises a cave that is due. Returns the current one. */
  static ensureStarted(cells: WorldMapCellData): CaveIncident | null {
    const save = getCurrentSave();
    if (!save) return null;
    listen();
    finishSteps(catchUp(save, cells));
    return records.getCurrentCave();
  }

  /** Does its work once per game day, so it may be called on every frame. */
  static update(): void {
    if (getProgress().daySerial !== GameTimeService.getElapsedDaySerial()) runWhenIdle(advanceCurrentCave);
  }

  // Listeners

  static onChanged(listener: (incident: CaveIncident, kind: CaveChangeKind) => void): () => void {
    return signals.caveChanged.add(change => listener(...change));
  }

  static onAppearance(listener: (incident: CaveIncident) => void): () => void {
    return signals.caveAppeared.add(listener);
  }

  static onDecisionRequired(listener: (incident: CaveIncident) => void): () => void {
    return signals.decisionRequired.add(listener);
  }

  // Reads

  /** The latest incident, whether open or not. */
  static getCurrentIncident(): CaveIncident | null {
    return records.getCurrentCave();
  }

  static getById(id: string): CaveIncident | null {
    return records.findCave(id);
  }

  static getRemainingProtectionMonths(incident: CaveIncident): number {
    return records.getRemainingProtectionMonths(incident);
  }

  static getRemainingDisappearMonths(incident: CaveIncident): number {
    return records.getRemainingDisappearMonths(incident);
  }

  /** From 0 to 255; the marker fades out after the incident ends. */
  static getMapMarkerOpacity(incident: CaveIncident): number {
    return records.getMapMarkerOpacity(incident);
  }

  static isVisibleOnMap(incident: CaveIncident): boolean {
    return records.getRemainingDisappearMonths(incident) > TIME_TOLERANCE;
  }

  static getArrivedNpcExpeditions(incident: CaveIncident): CaveNpcExpedition[] {
    return records.listArrivedExpeditions(incident);
  }

  static hasActivePlayerTask(incident: CaveIncident): boolean {
    return TaskRepository.getActiveById(incident.playerTaskId) !== null;
  }

  // Notices

  static getPendingAppearanceNotice(): CaveIncident | null {
    const cave = records.getCurrentCave();
    return cave?.status === 'protected' && !cave.playerTaskId && !cave.appearanceNoticeAcknowledged
      ? cave
      : null;
  }

  static acknowledgeAppearance(id: string): void {
    const cave = records.findCave(id);
    if (cave) cave.appearanceNoticeAcknowledged = true;
  }

  /** The cave whose contest holds the clock until the player decides or dismisses it. */
  static getPendingDecisionNotice(): CaveIncident | null {
    const cave = records.getCurrentCave();
    return cave && signals.shouldShowDecisionNotice(cave) ? cave : null;
  }

  /** Time flows again while the contest goes on waiting. */
  static dismissDecisionNotice(id: string): void {
    const cave = records.findCave(id);
    if (cave?.encounter?.state !== 'pending') return;
    cave.encounter.decisionNoticeDismissed = true;
    cave.encounter.decisionStartedDaySerial ??= GameTimeService.getElapsedDaySerial();
    signals.publishChange(cave, 'decision');
  }

  // The sect's team

  static attachPlayerTask(id: string, taskId: string): void {
    const cave = records.findCave(id);
    if (!cave) return;
    cave.playerTaskId = taskId;
    signals.publishChange(cave, 'phase');
  }

  static handleDecision(id: string, decision: CaveDecision): contest.CaveDecisionResult {
    return runExclusively(() => contest.decideContest(records.findCave(id), decision));
  }

  static setAutomaticDecisionResolver(resolver: contest.CaveDecisionResolver): void {
    contest.setAutomaticResolver(resolver);
  }

  /** True when the resolver has decided a pending contest. */
  static tryHandleAutomaticDecision(incident = records.getCurrentCave()): boolean {
    return incident !== null && runExclusively(() => contest.decideAutomatically(incident));
  }

  /** After a victory the cave grants its reward and turns the commission back into an exploration. */
  static onPlayerCombatResolved(taskId: string, result: TaskCombatResult): void {
    const cave = records.listCaves().find(({ playerTaskId }) => playerTaskId === taskId);
    if (cave) contest.finishBattle(cave, result);
  }
}
