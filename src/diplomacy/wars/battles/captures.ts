import { toWholeNumber } from '../../../base/rounding';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { ForceStrongholdDefenseService } from '../../../expansion/conquest/ForceStrongholdDefenseService';
import { ResourceProductionService } from '../../../sect/economy/ResourceProductionService';
import { PLAYER_OWNER, type WorldCell } from '../../../world/cells/WorldCell';
import { expelLocalController } from '../../../world/controllers/LocalControllers';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../../world/forces/ForceStrongholdService';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import type { WorldState } from '../../../world/WorldSection';
import type { NpcWarRecord } from '../../NpcWarRecord';
import { endWar } from '../marches';
import { getDirectedPairKey, getTargetKind, isForceHeadquarters } from '../targets';
import { restrictFor } from '../truces';
import { canNpcAttackParty } from '../WarRules';
import type { WarWorld } from '../WarWorld';
import { publishForceFall } from '../warNotices';
import { getDefenderPartyId, isEngaged, listActiveWars } from '../warRecords';
import { annexRoster } from './annexRoster';

const ANNEXATION_INTEGRATION_MONTHS = 48;

export function recordOutcome(war: NpcWarRecord, hasAttackerWon: boolean): void {
  war.captured = hasAttackerWon;
  war.winnerId = hasAttackerWon
    ? war.attackerForceId
    : (getDefenderPartyId(war) ?? war.localControllerCellId);
}

function captureCell({ save, world, cells }: WarWorld, cell: WorldCell, ownerId: string): void {
  const wasPlayers = cell.owner === PLAYER_OWNER;
  if (wasPlayers) {
    world.playerTerritoryCellIds = world.playerTerritoryCellIds.filter(id => id !== cell.id);
    world.territoryPopulation = world.playerTerritoryCellIds
      .flatMap(id => cells.getCellById(id) ?? [])
      .reduce((sum, kept) => sum + cells.getResourcePreview(kept).population, 0);
  }
  world.npcTerritoryOwnerByCellId[cell.id] = ownerId;
  cells.setCellOwner(cell, ownerId);
  if (wasPlayers) ResourceProductionService.syncTerritoryMonthlyResourceIncome(cells, save);
}

function expelController(world: WorldState, cellId: string, conquerorId: string): void {
  const controller = world.localControllers[cellId];
  if (!controller || controller.defeatedAtMonth !== undefined) return;
  const survivors = controller.members.filter(({ disciple }) => disciple.status !== 'fallen');
  expelLocalController(controller, conquerorId, survivors.length);
}

/** Gives the cell to the victor. A force that loses its headquarters falls. */
export function takeTarget(land: WarWorld, victorId: string, cell: WorldCell): void {
  if (isForceHeadquarters(cell)) {
    defeatForce(land, victorId, cell.owner);
    return;
  }
  const kind = getTargetKind(cell);
  if (kind === 'unincorporated') expelController(land.world, cell.id, victorId);
  if (kind === 'force') {
    const counts = land.world.npcWarCapturedCellsByDirectedPair;
    const key = getDirectedPairKey(victorId, cell.owner);
    counts[key] = toWholeNumber(counts[key]) + 1;
  }
  captureCell(land, cell, victorId);
}

/** The conqueror takes all the land and all the living members of the defeated force, which never returns. */
export function defeatForce(land: WarWorld, conquerorId: string, defeatedId: string): void {
  const { world } = land;
  const conqueror = getForceDefinition(conquerorId);
  const defeated = getForceDefinition(defeatedId);
  const headquartersCellId = ForceTerritoryService.getForceHeadquartersLocation(defeatedId)?.cellId;
  if (!conqueror || !defeated || !headquartersCellId || !canNpcAttackParty(conquerorId, defeatedId)) return;
  const now = GameTimeService.totalMonths;

  const territory = land.listOwnedCells(defeatedId);
  for (const cell of territory) captureCell(land, cell, conquerorId);
  if (world.playerVassalage?.overlordForceId === defeatedId) delete world.playerVassalage;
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
  for (const war of listActiveWars().filter(isEngaged)) {
    const isParty = war.attackerForceId === defeatedId || war.defenderForceId === defeatedId;
    if (isParty && war.attackerForceId !== conquerorId)
      endWar(war, 'cancelled', `${defeated.name}已经覆灭，原战争取消`);
  }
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
