/*
 * Plays a large, old sect month by month and reports how long its frames and its saving take. The
 * stored save is loaded over a temporary folder, with a separate thread for the save files, and
 * automation is switched on before measuring. `playMonth` feeds each month into a `FrameTimes`,
 * whose frames hold the game's work and whose gaps hold the saving between them.
 */
import assert from 'node:assert';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { SaveFiles } from '../../src/core/save/files/SaveFiles';
import { GameSaveService } from '../../src/core/save/GameSaveService';
import { NativeFileTextDriver } from '../../src/core/storage/NativeFileTextDriver';
import { GameTimeService } from '../../src/core/time/GameTimeService';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { PROFESSIONAL_PEAK_IDS } from '../../src/members/peaks';
import { PeakStewardService } from '../../src/sect/peaks/PeakStewardService';
import { TaskAutoDispatchService } from '../../src/tasks/TaskAutoDispatchService';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { bootHeadless, runUntilDone, startStoredGame } from '../../src/testing/headless';
import { currentSave } from '../../src/testing/saves';
import { createCpuClock } from '../simulation/cpuClock';
import { CELLS, listWorkingSlots } from '../simulation/samples/busySect';
import { MEMBERS, recruitMembers } from '../simulation/samples/largeSect';
import { answerWaitingEvents } from '../simulation/unattended';
import { FrameTimes, measureMachineStall } from './FrameTimes';
import { deliverPills, switchAutomationOn } from './growth';
import { NodeFileUtilities } from './saving/NodeFileUtilities';
import { startThread } from './saving/save';

const SPEED = 2;
/** A minute at this speed. */
const MONTHS_PER_AUTOSAVE = 80;
const WARM_UP_MONTHS = 80;
/**
 * 480 consecutive months contain six multiples of 80, so the measured part starts six autosaves
 * and the warm-up one.
 */
const MONTHS = 480;
const FIRST_YEAR = 500;
const MONTH_LIMIT_MS = 37;
const FRAME_LIMIT_MS = 8;

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
/**
 * Folds instead of spreading into `Math.max`, which could exceed the argument limit with very many
 * frames. An empty list gives 0.
 */
const highest = (values: readonly number[]) => values.reduce((most, value) => Math.max(most, value), 0);

async function playMonth(times: FrameTimes): Promise<void> {
  const month = GameTimeService.totalMonths;
  recruitMembers(MEMBERS);
  deliverPills(month);
  // Not awaited, because the save has to progress between the frames that follow rather than hold
  // up the month.
  if (month % MONTHS_PER_AUTOSAVE === 0) void times.autosave();
  // The month number can change while the settlement still has work left, so both must be over
  // before the month counts as played.
  while (GameTimeService.totalMonths === month || GameTimeService.isMonthSettlementInProgress()) {
    answerWaitingEvents();
    GameTimeService.setSpeed(SPEED);
    await times.runFrame();
  }
}

async function measure(): Promise<object> {
  const fromYear = GameTimeService.getDate().year;
  assert(fromYear >= FIRST_YEAR, 'The game is too young.');
  // The warm-up has a `FrameTimes` of its own, which is dropped, so its frames never reach the
  // figures.
  const warmUp = new FrameTimes();
  for (let month = 0; month < WARM_UP_MONTHS; month++) await playMonth(warmUp);

  const times = new FrameTimes();
  const [cells, busySlots, teams]: number[][] = [[], [], []];
  for (let month = 0; month < MONTHS; month++) {
    await playMonth(times);
    cells.push(currentSave().world.playerTerritoryCellIds.length);
    busySlots.push(listWorkingSlots().length);
    teams.push(TaskRepository.getActiveRuntimeView().length);
  }
  assert(Math.min(...cells) >= CELLS, 'The sect has lost land.');
  const [frames, gaps] = [times.frames, times.gaps].map(blocks => blocks.map(({ ms }) => ms));
  // A browser collects most of its garbage in the idle time between frames, which this loop doesn't have.
  const logic = times.listUndisturbed(times.frames).sort((a, b) => b - a);
  // `logic` runs from slowest to fastest, so its first entry is the maximum. With 20000
  // undisturbed frames, the 99.9th percentile is the entry at index 20, which has twenty frames
  // before it.
  return {
    fromYear,
    members: DiscipleRepository.listLiving().length,
    formerMembers: DiscipleRepository.getRuntimeRosterView().length - DiscipleRepository.listLiving().length,
    fewestCells: Math.min(...cells),
    meanBusySlots: sum(busySlots) / MONTHS,
    meanTeamsOut: sum(teams) / MONTHS,
    meanMonthMs: { value: (sum(frames) + sum(gaps)) / MONTHS, limit: MONTH_LIMIT_MS },
    ofWhichSavingMs: sum(gaps) / MONTHS,
    frames: frames.length,
    slowestLogicMs: { value: logic[0], limit: FRAME_LIMIT_MS },
    logicOverTheLimit: logic.filter(ms => ms > FRAME_LIMIT_MS).length,
    logicPercentile999Ms: logic[Math.floor(logic.length / 1000)],
    slowestSavingSliceMs: highest(times.listUndisturbed(times.gaps)),
    slowestWithCollectorMs: highest(frames),
    machineStallMs: measureMachineStall(),
  };
}

/** Forty years of the full sect at speed 2 and 60 frames a second, with all automation on and the autosave. */
export async function benchFullSect(saveText: string): Promise<object> {
  bootHeadless({ now: createCpuClock() });
  const folder = mkdtempSync(join(tmpdir(), 'bench-full-sect-'));
  const { thread, stop } = startThread(folder);
  const createDriver = () => new NativeFileTextDriver(new NodeFileUtilities(folder));
  // Has to come before the stored game starts, so that its autosaves go to the temporary folder.
  GameSaveService.startOver(new SaveFiles(createDriver, () => thread));
  try {
    await startStoredGame(saveText, { land: true, forceRosters: true });
    await runUntilDone(switchAutomationOn());
    TaskAutoDispatchService.setEnabled(true);
    for (const peak of PROFESSIONAL_PEAK_IDS) PeakStewardService.setEnabled(peak, true);
    // Without `await`, the `finally` block would stop the thread and delete the folder while the
    // months were still being played.
    return await measure();
  } finally {
    // The thread works in this folder, so it must have ended before the folder is removed.
    await stop();
    rmSync(folder, { recursive: true });
  }
}
