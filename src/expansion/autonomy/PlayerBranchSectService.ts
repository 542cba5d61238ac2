import { once } from '../../base/once';
import { getCurrentSave, perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { runStepsInSettlement } from '../../core/time/runStepsInSettlement';
import type { Steps } from '../../core/time/steps';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { listStationedMembers } from '../../tasks/dispatch/branches/branchRecall';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { DianjiangPlatformRepository as Platform } from '../../training/deployment/DianjiangPlatformRepository';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { BranchRelocationService } from '../territory/BranchRelocationService';
import type { BranchSectRecord } from '../territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../territory/WorldTerritoryBuildingService';
import { reconcileRuntimeLinks } from './branches/branchLinks';
import { type BranchRuntimeStatus, getRuntimeStatus } from './branches/branchStatus';
import { EvaluationPass } from './EvaluationPass';
import { PlayerHeadquartersAutonomyService } from './presets/PlayerHeadquartersAutonomyService';
import { recallFinishedDefenses } from './threats';
import { WorldAdventureService } from './WorldAdventureService';

const LABEL = 'PlayerBranchSectService';
/** The clock waits for the passes, so passes that keep asking for each other are put off until the next month. */
const MAX_PASSES_IN_A_ROW = 8;

const getDriver = perSave(() => ({ isProcessing: false, isPending: false, hasThreatChanged: false }));

/** A preset that is switched off still needs passes until its teams are home. */
function hasSources(): boolean {
  return (
    WorldTerritoryBuildingService.listBranches().length > 0 ||
    Platform.listPresets().some(
      ({ id, autonomy, activeAutonomousTaskId }) =>
        autonomy.enabled || activeAutonomousTaskId || Platform.hasActiveDeployment(id),
    )
  );
}

function* runPass(): Steps<void> {
  const [world, cells, driver] = [getCurrentSave()?.world, WorldMapCellData.shared, getDriver()];
  if (!world || !cells) return;
  recallFinishedDefenses();
  reconcileRuntimeLinks();
  WorldAdventureService.processPendingDecisions();
  PlayerHeadquartersAutonomyService.reconcile();
  const pass = new EvaluationPass(world, cells);
  yield* pass.prepareRanges();
  yield* pass.runDefenses();
  driver.hasThreatChanged = false;
  for (const _ of pass.runOtherDuties()) {
    yield;
    if (driver.hasThreatChanged) return;
  }
}

function* runRequestedPasses(): Steps<void> {
  const driver = getDriver();
  try {
    for (let passes = 0; driver.isPending && passes < MAX_PASSES_IN_A_ROW; passes++) {
      driver.isPending = false;
      yield* runPass();
    }
  } catch (error) {
    console.error(`[${LABEL}] 自主行动处理失败，将在下次月结或事件重试`, error);
  } finally {
    driver.isProcessing = false;
  }
}

/**
 * Drives everything that acts on its own in the world: the branch sects, and the deployment presets from the
 * headquarters. One evaluation pass runs at a time, in slices of a month settlement.
 */
export class PlayerBranchSectService {
  private static readonly listen = once(() => {
    const request = () => PlayerBranchSectService.requestImmediateEvaluation();
    const followThreats = () => {
      getDriver().hasThreatChanged = true;
      request();
    };
    WorldAdventureService.onChanged(request);
    Platform.onConfigurationChanged(request);
    GameTimeService.onMonthPassed(request, LABEL);
    WorldBeastTideService.onChanged(followThreats);
    WorldNpcWarfareService.onChanged(followThreats);
  });

  /** Called again whenever the land is loaded. */
  static ensureStarted(): void {
    WorldAdventureService.ensureStarted();
    BranchRelocationService.ensureStarted();
    TaskDispatchService.ensureStarted();
    PlayerBranchSectService.listen();
    reconcileRuntimeLinks();
    PlayerBranchSectService.requestImmediateEvaluation();
  }

  /** Any number of requests during a pass lead to one more pass after it. */
  static requestImmediateEvaluation(): void {
    const driver = getDriver();
    driver.isPending = true;
    if (driver.isProcessing || !WorldMapCellData.shared || !hasSources()) return;
    driver.isProcessing = true;
    runStepsInSettlement(runRequestedPasses(), LABEL);
  }

  static getRuntimeStatus(branch: BranchSectRecord): BranchRuntimeStatus {
    return getRuntimeStatus(branch);
  }

  /** The living members of the branch, including those who are out for it. */
  static getStationedMembers(branch: BranchSectRecord): DiscipleRecord[] {
    return listStationedMembers(branch);
  }
}
