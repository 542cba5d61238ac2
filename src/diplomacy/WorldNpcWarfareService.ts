import { once } from '../base/once';
import { getCurrentSave } from '../core/save/currentSave';
import { GameTimeService } from '../core/time/GameTimeService';
import { runStepsInSettlement } from '../core/time/runStepsInSettlement';
import { WorldFixedFormationService } from '../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import type { MapPosition } from '../world/cells/WorldCell';
import type { WorldMapCellData } from '../world/cells/WorldMapCellData';
import { ForceRelationService } from './ForceRelationService';
import type { ForceFallNotice, NpcWarRecord, PlayerThreatNotice } from './NpcWarRecord';
import { followSiege, passSiegeDays } from './wars/battles/sieges';
import { prepareChallengeExpansion, pumpChallengeExpansion } from './wars/challenge/challengePump';
import { assignDefense, hasAssignedDefense } from './wars/invasionAnswers';
import { disbandArmies, getArmyPosition, withdrawInvasions } from './wars/marches';
import { findArmyLeader } from './wars/sides';
import { followFavorChange, seedPendingDeclarations } from './wars/starts/declarations';
import { WarWorld } from './wars/WarWorld';
import { advanceWarMonthSteps } from './wars/warMonth';
import {
  acknowledgeNotice,
  findPendingNotice,
  forceFalls,
  type NpcWarChange,
  playerThreats,
  warChanges,
} from './wars/warNotices';
import { findWar, hasActiveWarAtCell, listActiveWars } from './wars/warRecords';

const LABEL = 'WorldNpcWarfareService';

const subscribe = once(() => {
  ForceRelationService.onChanged(followFavorChange);
  GameTimeService.onBackgroundFrame(pumpChallengeExpansion);
  GameTimeService.onMonthPassed(() => runStepsInSettlement(advanceWarMonthSteps(), LABEL), LABEL);
  GameTimeService.onDayPassed(passSiegeDays);
  warChanges.add(followSiege);
});

/** The wars that sects wage for cells, against each other and against the player. The files in `wars/` do the work. */
export class WorldNpcWarfareService {
  /** Called again whenever the land is loaded. */
  static ensureStarted(cells: WorldMapCellData): void {
    // First, so that the year's favour has drifted before the month's wars are decided.
    ForceRelationService.ensureAnnualChangesStarted(cells);
    WorldFixedFormationService.ensureStarted();
    subscribe();
    const land = WarWorld.find();
    if (!land?.isChallenge) return;
    prepareChallengeExpansion(land);
    seedPendingDeclarations();
    followSiege();
  }

  /** Called when a war began, advanced or ended. During a settlement the call waits for its end. */
  static onChanged(listener: (change: NpcWarChange) => void): () => void {
    return warChanges.add(listener);
  }

  // Wars

  /** The wars whose army is marching, fighting or on its way home, oldest first. */
  static listActiveWars(): NpcWarRecord[] {
    return listActiveWars();
  }

  static getWarById(warId: string): NpcWarRecord | null {
    return findWar(warId);
  }

  /** Whether an army marches on the cell or fights there. */
  static hasActiveWarAtCell(cellId: string): boolean {
    return hasActiveWarAtCell(cellId.trim());
  }

  /** Null once the war is over. */
  static getAttackerMapPosition(warId: string, month = GameTimeService.getExactMonth()): MapPosition | null {
    const war = findWar(warId);
    return war && getArmyPosition(war, month);
  }

  static getArmyLeader(war: NpcWarRecord, side: 'attacker' | 'defender'): DiscipleRecord | null {
    return findArmyLeader(war, side);
  }

  // The player's answers to an invasion

  /** Binds a branch sect's garrison commission to a marching invasion. On false the caller recalls the commission. */
  static assignPlayerBranchDefense(
    warId: string,
    branchId: string,
    taskId: string,
    memberIds: readonly string[],
    arrivalAtMonth: number,
  ): boolean {
    return assignDefense(warId, { branchId, taskId, memberIds, arrivalAtMonth });
  }

  /** The same for a deployment preset of the headquarters. */
  static assignPlayerHeadquartersDefense(
    warId: string,
    presetId: string,
    taskId: string,
    memberIds: readonly string[],
    arrivalAtMonth: number,
  ): boolean {
    return assignDefense(warId, { presetId, taskId, memberIds, arrivalAtMonth });
  }

  /** Also unbinds a garrison that has been recalled or is gone. */
  static hasAssignedPlayerBranchDefense(warId: string): boolean {
    const war = findWar(warId);
    return war !== null && hasAssignedDefense(war);
  }

  /** Call it right after making peace. Returns the number of invasions withdrawn. */
  static cancelPlayerWarsForPeace(forceId: string): number {
    return withdrawInvasions(forceId);
  }

  /** Call it once the sect has made the force its vassal or destroyed it. The summary says so. */
  static disbandArmies(forceId: string, summary: string): void {
    disbandArmies(forceId, summary);
  }

  // Notices

  static onPlayerThreat(listener: (notice: PlayerThreatNotice) => void): () => void {
    return playerThreats.add(listener);
  }

  static onForceFall(listener: (notice: ForceFallNotice) => void): () => void {
    return forceFalls.add(listener);
  }

  static getPendingPlayerThreatNotice(): PlayerThreatNotice | null {
    return findPendingNotice(getCurrentSave()?.world.playerThreatNotices);
  }

  static getPendingForceFallNotice(): ForceFallNotice | null {
    return findPendingNotice(getCurrentSave()?.world.forceFallNotices);
  }

  static acknowledgePlayerThreatNotice(noticeId: string): void {
    acknowledgeNotice(getCurrentSave()?.world.playerThreatNotices[noticeId]);
  }

  static acknowledgeForceFallNotice(noticeId: string): void {
    acknowledgeNotice(getCurrentSave()?.world.forceFallNotices[noticeId]);
  }
}
