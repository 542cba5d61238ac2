import { getCurrentSave } from '../../src/core/save/currentSave';
import { GameSaveService } from '../../src/core/save/GameSaveService';
import { RuntimeSaveSync } from '../../src/core/save/RuntimeSaveSync';
import type { GameMode } from '../../src/core/save/StartSetupData';
import { FrameSlices } from '../../src/core/time/FrameSlices';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { MonthSettlement } from '../../src/core/time/MonthSettlement';
import { tryAllDeclarations } from '../../src/diplomacy/wars/starts/declarations';
import { Time } from '../../src/engine/Time';
import { AffairService } from '../../src/events/affairs/AffairService';
import { advanceCalendar } from '../../src/events/tournament/calendar';
import { KunlunTournamentService } from '../../src/events/tournament/KunlunTournamentService';
import { DiplomaticAffairService } from '../../src/events/trade/DiplomaticAffairService';
import { MemberAutoBreakthroughService } from '../../src/growth/automation/MemberAutoBreakthroughService';
import { startHudServices, startWorldServices } from '../../src/hud/services/HudServiceTable';
import { MemberAutoCombatLoadoutService } from '../../src/members/loadout/automatic/MemberAutoCombatLoadoutService';
import { GongfaAssignment } from '../../src/members/techniques/GongfaAssignment';
import { listFacilities } from '../../src/production/facilities';
import { restoreLoadedWork } from '../../src/production/facility/batches';
import { PeakAutoCraftService } from '../../src/production/PeakAutoCraftService';
import { TalismanSacrificeProductionService } from '../../src/production/sacrifice/TalismanSacrificeProductionService';
import { PeakStewardService } from '../../src/sect/peaks/PeakStewardService';
import { SectAdvancementService } from '../../src/sect/SectAdvancementService';
import { TaskAutoDispatchService } from '../../src/tasks/TaskAutoDispatchService';
import { createTestSetup } from '../../src/testing/createTestSetup';
import {
  bootHeadless,
  FRAME_SECONDS,
  passMonths,
  runFrame,
  runUntilDone,
  startServices,
} from '../../src/testing/headless';
import { currentSave, getSaveText } from '../../src/testing/saves';
import { runAutonomy } from '../../src/testing/tasks/autonomy';
import { WorldMapCellData } from '../../src/world/cells/WorldMapCellData';
import { normalizeWorldBeastSpeciesInSave } from '../../src/world/controllers/WorldLocalControllerRules';
import { maintainForceRosterPositionsInSave } from '../../src/world/rosters/ForcePostMaintenance';
import { FogKnowledge } from '../../src/worldmap/services/FogKnowledge';
import { DEFAULT_MAP_SETTINGS } from '../../src/worldmap/services/MapSettings';
import { establishSeat } from '../../src/worldmap/services/PlayerSeat';
import { checkInvariants, formatBrokenInvariant } from '../invariants';
import { ScriptedPlayer } from '../player/ScriptedPlayer';
import { followOpeningGuide } from '../player/sect/quest';
import { CostTable } from './CostTable';
import { findDifference } from './compareRecords';
import { createCpuClock } from './cpuClock';
import { EventCounts } from './EventCounts';
import { EVENTS } from './eventTable';
import { SectHistory } from './SectHistory';
import { WarningLog } from './WarningLog';
import { WorldHistory } from './WorldHistory';

const MONTHS_PER_DECADE = 120;
const MAX_FRAMES_OF_PENDING_WORK = 100_000;
const MAX_ANSWERS = 5000;
const BROKEN_INVARIANTS_SHOWN = 5;

export interface SimulationOptions {
  months: number;
  seed: number;
  pursuit: string;
  mode: GameMode;
  /** The text of a saved game to go on with, in place of a new one. */
  startText?: string;
  /** The player makes no moves. */
  idle?: boolean;
  /** Ends the run early, as soon as it holds at the end of a month or while an event holds the clock. */
  until?: () => boolean;
  /** Called after every reload that gave the same game. */
  onReloaded?: () => void;
  /** The clock of the frame budgets and the cost table; CPU time by default. */
  now?: () => number;
}

/** A fault that the run has found in the game, as opposed to an exception. */
class GameFault extends Error {}

/** Leaves the month at once when `until` holds. */
class StateReached extends Error {}

function isClockHeld(): boolean {
  return GameTimeService.isMonthSettlementInProgress() || GameTimeService.isPausedSimulationInProgress();
}

function isWorkPending(): boolean {
  return isClockHeld() || !MemberAutoBreakthroughService.isIdle() || !MemberAutoCombatLoadoutService.isIdle();
}

/** What opening the world map does to the game: the sect gets its seat, its first land and its first view. */
export function visitWorldMap(cells: WorldMapCellData): void {
  establishSeat(cells);
  new FogKnowledge(cells, DEFAULT_MAP_SETTINGS).initialize();
}

/** A load locks herb yields again by the caretakers' present values, and starts whatever work can start. */
function doWorkshopsLoadWork(): void {
  listFacilities().forEach(restoreLoadedWork);
  TalismanSacrificeProductionService.resolveDue();
  PeakAutoCraftService.prepareAutomaticTraining();
}

/**
 * One game, played without a screen. Work is cut into frames by real time budgets, so the number of frames varies from
 * run to run. The outcome hardly does: no game time passes in frames that wait for work, and the player waits for it
 * too. Only the automatic loadouts act between two frames of a month, so an exact repeat needs a `now` that counts.
 */
export class Simulation {
  readonly costs = new CostTable();
  readonly history = new WorldHistory();
  readonly sect = new SectHistory();
  readonly events = new EventCounts();
  readonly warnings = new WarningLog();
  readonly player: ScriptedPlayer | null;
  monthsPlayed = 0;
  reloadCount = 0;
  /** Whether `until` has ended the run. */
  wasStopped = false;
  /** The game at the end of the run, or at the failure, as the text of a save file. */
  saveText = '';
  private lastMoves: string[] = [];

  constructor(private readonly options: SimulationOptions) {
    this.player = options.idle ? null : new ScriptedPlayer(options.seed);
  }

  /** Resolves to a report of the first failure, or to null when there was none. */
  async run(): Promise<string | null> {
    const { seed, now = createCpuClock() } = this.options;
    const cleanUps = [
      this.warnings.capture(),
      bootHeadless({ seed, now }),
      MonthSettlement.jobTimed.add(({ label, ms }) => this.costs.addJob(label, ms)),
    ];
    try {
      await this.play();
      return null;
    } catch (error) {
      if (error instanceof StateReached) return null;
      return this.describeFailure(error);
    } finally {
      if (getCurrentSave()) this.saveText = getSaveText();
      for (const cleanUp of cleanUps) cleanUp();
    }
  }

  private async play(): Promise<void> {
    const { months, seed, pursuit, mode, startText } = this.options;
    // As in the browser, a frame has run before the sect is founded.
    await runFrame();
    const setup = createTestSetup({ pursuit, seed, mode });
    await this.waitFor(GameSaveService.createNewSaveFromStartSetup(setup));
    if (startText)
      await this.waitFor(GameSaveService.importCloudSaveContent(currentSave().slotId, startText));
    // The first load adds the sections that a new record leaves to its services; later loads must change nothing.
    await this.load();
    await this.enterGame();
    followOpeningGuide();

    while (this.monthsPlayed < months) {
      if (this.player) this.lastMoves = await this.waitFor(this.player.playMonth());
      await this.finishPendingWork();
      await passMonths(1, async () => {
        await this.runTimedFrame(isWorkPending() ? 0 : FRAME_SECONDS);
        // A save that an event asks for can hold the month for more frames than `passMonths` allows.
        await this.finishPendingWork(isClockHeld);
        await this.answerHeldClock();
      });
      await this.finishPendingWork();
      await this.answerHeldClock();
      this.watchEvents();
      this.costs.closeMonth(++this.monthsPlayed);
      this.history.closeMonth(currentSave(), this.monthsPlayed, this.monthsPlayed === months);
      this.sect.closeMonth(currentSave());

      const isReloadDue = this.monthsPlayed % MONTHS_PER_DECADE === 0 || this.monthsPlayed === months;
      this.check(isReloadDue);
      if (isReloadDue) await this.saveAndReload();
    }
  }

  private watchEvents(): void {
    this.events.update();
    if (!this.options.until?.()) return;
    this.wasStopped = true;
    RuntimeSaveSync.syncToCachedSave();
    throw new StateReached();
  }

  /** Some events stop the clock in the middle of a month until they are answered, even in an idle sect. */
  private async answerHeldClock(): Promise<void> {
    for (let answers = 0; GameTimeService.isPauseRequested() && !isClockHeld(); answers++) {
      if (answers === MAX_ANSWERS) throw new GameFault('A pause is held that no answer releases.');
      this.watchEvents();
      for (const event of EVENTS) event.answer?.(this.options.seed);
      await this.runTimedFrame(0);
    }
  }

  private async runTimedFrame(seconds: number): Promise<void> {
    const startedAt = Time.now();
    // The frame itself is synchronous; the promise only waits for what it has started.
    const flushed = runFrame(seconds);
    this.costs.addFrame(Time.now() - startedAt, GameTimeService.totalMonths);
    await flushed;
  }

  private waitFor<Result>(work: Promise<Result>): Promise<Result> {
    return runUntilDone(work, () => runFrame(0));
  }

  private async finishPendingWork(isPending = isWorkPending): Promise<void> {
    for (let frames = 0; isPending(); frames++) {
      if (frames === MAX_FRAMES_OF_PENDING_WORK) throw new GameFault('Work that holds the clock never ends.');
      await this.runTimedFrame(0);
    }
  }

  private async load(): Promise<void> {
    const loaded = await this.waitFor(GameSaveService.loadSaveSlot(currentSave().slotId, { syncTime: true }));
    if (!loaded) throw new GameFault('The saved game could not be loaded.');
  }

  private async enterGame(): Promise<void> {
    // No frame runs here: the member automation may act on a load, and the game is still to be compared with its save.
    await startServices({ land: true });
    // The hub's top bar asks for this, which builds the roster.
    SectAdvancementService.getTotalCombatPower();
    visitWorldMap(WorldMapCellData.shared!);
    GameTimeService.finishMonthSettlementImmediately();
    await this.finishPendingWork(isClockHeld);
  }

  private check(includeSlow: boolean): void {
    const broken = checkInvariants({ includeSlow });
    if (broken.length > 0) {
      const lines = broken.slice(0, BROKEN_INVARIANTS_SHOWN).map(formatBrokenInvariant);
      if (broken.length > lines.length) lines.push(`… and ${broken.length - lines.length} more`);
      throw new GameFault(lines.join('\n'));
    }
    // Not in the shared list of invariants, because an open dialog may hold a pause.
    if (GameTimeService.isPauseRequested())
      throw new GameFault('A pause is held although no screen is open.');
    if (this.warnings.firstError)
      throw new GameFault(`The game logged an error: ${this.warnings.firstError}`);
  }

  /** Does ahead of a save what every load does to a game, so that the two can be compared. */
  private async doLoadsWork(): Promise<void> {
    // A load catches up with the fraction of the month that has passed, in which a trip may have ended.
    startHudServices();
    startWorldServices(WorldMapCellData.shared!);
    await this.finishPendingWork(isClockHeld);
    await this.answerHeldClock();
    // A load renumbers the beasts of a pack that has shrunk.
    normalizeWorldBeastSpeciesInSave(currentSave());
    // By design, loading reviews every member's technique and lets the peak masters take in who is waiting.
    GongfaAssignment.refresh();
    PeakStewardService.processAllEnabledPeaks();
    // The map notes the forces that explorers have found, and entering the game opens it.
    visitWorldMap(WorldMapCellData.shared!);
    await this.finishPendingWork();
    doWorkshopsLoadWork();
    // A load fills the forces' vacant posts, which may still be waiting for the next month or a recruitment's end.
    maintainForceRosterPositionsInSave(currentSave());
    // A load asks every force whether it declares war; otherwise only a change of its favour does.
    tryAllDeclarations();
    // A load runs a pass of the autonomy. The second pass here words the statuses of the teams that the first has sent.
    runAutonomy();
    runAutonomy();
    // A load places the strongholds anew and gives the new ones their formations.
    WorldMapCellData.shared!.refreshStrongholds();
    // A load also wakes the task hall's steward.
    TaskAutoDispatchService.ensureStarted();
    // A load runs the tournament's calendar, which may find a peak opened or an envoy free since the month began.
    advanceCalendar(currentSave(), KunlunTournamentService.getState()!);
    // A load ends the trade with a force that has fallen since the month began, and brings the affairs list up to date.
    DiplomaticAffairService.ensureStarted();
    AffairService.ensureStarted();
    await this.finishPendingWork();
  }

  /** Both the loaded record and the state that the services rebuild from it must equal what was saved. */
  private async saveAndReload(): Promise<void> {
    await this.doLoadsWork();
    // In slices the record would be read twice, to make sure that nothing changed in between.
    FrameSlices.setHurried(true);
    const written = GameSaveService.persistCurrentSave(RuntimeSaveSync.syncToCachedSave);
    await this.waitFor(written.finally(() => FrameSlices.setHurried(false)));
    // The load parses a new record and leaves this one as it was written.
    const saved = currentSave();
    const compare = (what: string) => {
      const difference = findDifference(saved, currentSave());
      if (difference) throw new GameFault(`${what} differs from the saved one at ${difference}`);
    };
    await this.load();
    compare('The loaded record');
    await this.enterGame();
    RuntimeSaveSync.syncToCachedSave();
    compare('The resumed game');
    this.check(false);
    this.reloadCount++;
    this.options.onReloaded?.();
  }

  private describeFailure(error: unknown): string {
    const { seed, pursuit, mode } = this.options;
    const month = `month ${GameTimeService.totalMonths} (${GameTimeService.formatDate()})`;
    const lines = [`FAILED with seed ${seed} (${pursuit}, ${mode}) in ${month}`];
    if (error instanceof GameFault) lines.push(error.message);
    else lines.push(error instanceof Error ? (error.stack ?? error.message) : String(error));
    if (this.player) lines.push(`The player's last moves: ${this.lastMoves.join(', ') || 'none'}`);
    return lines.join('\n');
  }
}
