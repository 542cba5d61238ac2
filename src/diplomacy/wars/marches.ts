import { clamp } from '../../base/rounding';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceSettlementService } from '../../expansion/conquest/ForceSettlementService';
import { getCellCenter } from '../../world/cells/cellGeometry';
import { isOwnCell } from '../../world/cells/cellLookup';
import type { MapPosition } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import type { NpcWarRecord } from '../NpcWarRecord';
import { reportInvasionEnd } from './invasionReports';
import { acknowledgeNotice, publishWarChange } from './warNotices';
import { isActive, isEngaged, listActiveWars } from './warRecords';

type FinalStatus = NonNullable<NpcWarRecord['returnFinalStatus']>;

function findCenter(cellId: string): MapPosition | null {
  const cell = WorldMapCellData.shared?.getCellById(cellId);
  return cell ? getCellCenter(cell) : null;
}

function interpolate(from: MapPosition, to: MapPosition, progress: number): MapPosition {
  const share = clamp(progress, 0, 1);
  return [from[0] + (to[0] - from[0]) * share, from[1] + (to[1] - from[1]) * share];
}

export function getArmyPosition(war: NpcWarRecord, month: number): MapPosition | null {
  const home = findCenter(war.armyHomeCellId ?? war.sourceCellId);
  const target = findCenter(war.targetCellId);
  if (!home || !target || !isActive(war)) return null;
  if (war.status === 'returning') {
    const start = war.returnStartedAtMonth ?? month;
    const months = Math.max(1, (war.returnAtMonth ?? start) - start);
    return interpolate(war.returnOrigin ?? target, home, (month - start) / months);
  }
  const months = war.arrivalAtMonth - war.startedAtMonth;
  if (war.status === 'fighting' || months <= 0) return target;
  return interpolate(home, target, (month - war.startedAtMonth) / months);
}

export function getArmyHomeCellId({ attackerForceId, armyHomeCellId, sourceCellId }: NpcWarRecord): string {
  const headquarters = ForceTerritoryService.getForceHeadquartersLocation(attackerForceId);
  return headquarters?.cellId ?? armyHomeCellId ?? sourceCellId;
}

/** Makes the war history. Its member lists are dropped, because they are most of the record's size. */
export function closeWar(war: NpcWarRecord, status: FinalStatus): void {
  war.status = status;
  war.resolvedAtMonth ??= GameTimeService.totalMonths;
  war.attackerMemberIds = [];
  war.defenderMemberIds = [];
  war.branchDefenseMemberIds = [];
}

/** The march home starts where the army stands and takes as long as the march out. */
function beginArmyReturn(war: NpcWarRecord, status: FinalStatus): void {
  const now = GameTimeService.totalMonths;
  const position = getArmyPosition(war, GameTimeService.getExactMonth()) ?? findCenter(war.targetCellId);
  const home = WorldMapCellData.shared?.getCellById(getArmyHomeCellId(war));
  war.resolvedAtMonth = now;
  war.returnFinalStatus = status;
  war.returnAtMonth = now;
  if (!position || home?.owner !== war.attackerForceId || !ForceSettlementService.isIndependent(home.owner)) {
    closeWar(war, status);
    return;
  }
  war.armyHomeCellId = home.id;
  war.returnOrigin = [...position];
  war.returnStartedAtMonth = now;
  war.returnAtMonth = now + Math.max(1, war.arrivalAtMonth - war.startedAtMonth);
  war.status = 'returning';
}

/** Ends an engaged war: at once, or in challenge mode after the army's march home. */
export function endWar(war: NpcWarRecord, status: FinalStatus, summary?: string): void {
  if (summary) war.resultSummary = summary;
  if (war.returnAfterBattle) beginArmyReturn(war, status);
  else closeWar(war, status);
  if (war.targetKind === 'player') reportInvasionEnd(war);
}

/** Ends the wars that `isOver` names and retires the force's warnings. Returns the number of armies. */
function callBackArmies(forceId: string, summary: string, isOver: (war: NpcWarRecord) => boolean): number {
  const wars = listActiveWars().filter(war => isEngaged(war) && isOver(war));
  for (const war of wars) endWar(war, 'cancelled', summary);
  for (const notice of Object.values(getCurrentSave()?.world.playerThreatNotices ?? {})) {
    if (notice.attackerForceId === forceId && notice.kind !== 'subjugation') acknowledgeNotice(notice);
  }
  if (wars.length > 0) publishWarChange();
  return wars.length;
}

/** Calls back the force's invasions of the sect and retires its warnings. Returns the number of invasions. */
export function withdrawInvasions(forceId: string): number {
  const isInvasion = ({ attackerForceId, targetKind }: NpcWarRecord) =>
    attackerForceId === forceId && targetKind === 'player';
  return callBackArmies(forceId, '双方达成停战议和，来犯军团奉命撤回', isInvasion);
}

/** The same for all armies of a force that the sect has conquered, and for those on the way to land that it has lost. */
export function disbandArmies(forceId: string, summary: string): void {
  callBackArmies(
    forceId,
    summary,
    ({ attackerForceId, defenderForceId, targetCellId }) =>
      attackerForceId === forceId || (defenderForceId === forceId && isOwnCell(targetCellId)),
  );
}
