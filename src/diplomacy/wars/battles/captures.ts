/*
 * Carries out what a decided battle means for the map and the forces. `resolveWar` first has the
 * outcome recorded and then, after a victory, calls `takeTarget`, which either moves one cell or
 * hands over to `defeatForce` when a headquarters is lost. What happens is gathered in one
 * `NpcWarChange` that the caller passes in and several wars may share. Owners, vassalage and the
 * headquarters are read before they are overwritten, so the order of the steps matters.
 */
import { toWholeNumber } from '../../../base/rounding';
import { RecordRepository } from '../../../core/log/RecordRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { ForceStrongholdDefenseService } from '../../../expansion/conquest/ForceStrongholdDefenseService';
import { transferCells } from '../../../expansion/territory/transferCells';
import { isOwnCell } from '../../../world/cells/cellLookup';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../../world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import type { WorldState } from '../../../world/WorldState';
import { ForceDiplomacyService } from '../../ForceDiplomacyService';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { endWar } from '../marches';
import { getDirectedPairKey, getTargetKind, isForceHeadquarters } from '../targets';
import { restrictFor } from '../truces';
import { canNpcAttackParty } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { createWarChange, type NpcWarChange, publishForceFall } from '../warNotices';
import { getDefenderPartyId, isEngaged, listActiveWars } from '../warRecords';
import { annexRoster } from './annexRoster';

/**
 * Counted from the month of the fall: a force that annexes another in month 2 is restricted until
 * month 50.
 */
const ANNEXATION_INTEGRATION_MONTHS = 48;

export function recordOutcome(war: NpcWarRecord, hasAttackerWon: boolean): void {
  war.captured = hasAttackerWon;
  // Land held by a local controller has no defending party, so the controller's cell id stands in
  // as the winner. If the sect defends, the winner is `player`.
  war.winnerId = hasAttackerWon
    ? war.attackerForceId
    : (getDefenderPartyId(war) ?? war.localControllerCellId);
}

function capture(cells: readonly WorldCell[], victorId: string, change: NpcWarChange): void {
  change.changedCellIds.push(...cells.map(({ id }) => id));
  // Has to come before `transferCells`, after which the cells no longer belong to the sect. The
  // flag is only ever raised here, so a later capture can't erase what an earlier one reported.
  if (cells.some(isOwnCell)) change.playerTerritoryChanged = true;
  transferCells(cells, victorId);
}

function expelController(world: WorldState, cellId: string, conquerorId: string): void {
  const controller = world.localControllers[cellId];
  // A controller beaten before keeps its first conqueror. The comparison with `undefined` is
  // needed because month 0 is a valid month and would count as false.
  if (!controller || controller.defeatedAtMonth !== undefined) return;
  const survivors = controller.members.filter(({ disciple }) => disciple.status !== 'fallen');
  WorldNpcGenerator.expelLocalController(controller, conquerorId, survivors.length);
}

/** Gives the cell to the victor and adds that to `change`. A force that loses its headquarters falls. */
export function takeTarget(land: WarWorld, victorId: string, cell: WorldCell, change: NpcWarChange): void {
  // Returns early because `defeatForce` captures this cell together with the rest of the land.
  // Going on would add it to the change twice.
  if (isForceHeadquarters(cell)) {
    defeatForce(land, victorId, cell.owner, change);
    return;
  }
  // The kind and the key below depend on the present owner, so both are worked out before
  // `capture` replaces it.
  const kind = getTargetKind(cell);
  if (kind === 'unincorporated') expelController(land.world, cell.id, victorId);
  if (kind === 'force') {
    const counts = land.world.npcWarCapturedCellsByDirectedPair;
    const key = getDirectedPairKey(victorId, cell.owner);
    // A pair without an entry counts as 0, so its first capture gives 1. The count is kept per
    // direction: A taking from B doesn't add to B taking from A.
    counts[key] = toWholeNumber(counts[key]) + 1;
  }
  capture([cell], victorId, change);
}

/** The conqueror takes all the land and all the living members of the defeated force, which never returns. */
export function defeatForce(
  land: WarWorld,
  conquerorId: string,
  defeatedId: string,
  change = createWarChange(),
): void {
  const { world } = land;
  const conqueror = getForceDefinition(conquerorId);
  const defeated = getForceDefinition(defeatedId);
  // Looked up before the land changes hands, and kept for the runtime state and the notice. If
  // anything required is missing, the method returns before it has changed anything.
  const headquartersCellId = ForceTerritoryService.getForceHeadquartersLocation(defeatedId)?.cellId;
  if (!conqueror || !defeated || !headquartersCellId || !canNpcAttackParty(conquerorId, defeatedId)) return;
  const now = GameTimeService.totalMonths;

  // Kept for the notice as well, which needs the number of cells after the force no longer owns
  // any.
  const territory = land.listOwnedCells(defeatedId);
  capture(territory, conquerorId, change);
  // Holds one id only: when two forces fall within the same change, the later one remains. Each
  // fall still has its own runtime state and notice.
  change.defeatedForceId = defeatedId;
  // Remembered because the next line removes the vassalage, while the log entry and the message at
  // the end still depend on it.
  const wasOverlord = ForceDiplomacyService.isPlayerOverlord(defeatedId);
  if (wasOverlord) delete world.playerVassalage;
  world.forceRuntimeById[defeatedId] = {
    status: 'defeated',
    headquartersCellId,
    settledAtMonth: now,
    defeatedByForceId: conquerorId,
  };
  ForceStrongholdService.removeForceSecondaryStrongholds(defeatedId);
  const annexedMemberCount = annexRoster(world, conqueror, defeatedId);
  restrictFor(world.npcWarIntegrationUntilMonthByForceId, conquerorId, ANNEXATION_INTEGRATION_MONTHS);

  ForceStrongholdDefenseService.finishForceConflict(defeatedId);
  // Wars of the fallen force are cancelled, whether it attacked or defended. Those in which the
  // conqueror attacks are left out: the war that led here is still active, and `resolveWar` ends
  // it as resolved once `takeTarget` returns.
  for (const war of listActiveWars().filter(isEngaged)) {
    const isParty = war.attackerForceId === defeatedId || war.defenderForceId === defeatedId;
    if (isParty && war.attackerForceId !== conquerorId)
      endWar(war, 'cancelled', `${defeated.name}已经覆灭，原战争取消`);
  }
  // `overlord` has to come from the remembered value, as the vassalage is already gone.
  const tie = wasOverlord ? 'overlord' : ForceDiplomacyService.getDiplomacy(defeatedId);
  // The fall of a stranger is only a notice: over a hundred of them would push the sect's own history out of the log.
  if (tie !== 'none')
    RecordRepository.addMajor('force', 'force_fallen', [defeated.name, conqueror.name, tie]);
  if (wasOverlord) ToastCenter.show(`宗主${defeated.name}已经覆灭，本宗脱离附庸，不再上供`, true);
  // The id joins force and month, such as `force-fall:x:2` for a force `x` that falls in month 2.
  publishForceFall({
    id: `force-fall:${defeatedId}:${now}`,
    attackerForceId: conquerorId,
    defeatedForceId: defeatedId,
    attackerName: conqueror.name,
    defeatedName: defeated.name,
    headquartersCellId,
    territoryCellCount: territory.length,
    annexedMemberCount,
    occurredAtMonth: now,
  });
}
