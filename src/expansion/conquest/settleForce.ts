/*
 * Ends the conquest of a force whose headquarters has fallen, by making it a vassal or destroying
 * it. The preview works out the terms from the force's level, tradition and remaining cells, and
 * changes nothing. Settling takes the same terms first, then recalls teams, disarms the force,
 * moves its land and writes the outcome into the save's world. That order matters, because the
 * remaining cells are found by their current owner and can't be counted once they have been handed
 * over.
 */
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../diplomacy/ForceDiplomacyService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { notifyNpcRosterChanged } from '../../members/npc/NpcGrowthRules';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { ResourceProductionService } from '../../sect/economy/ResourceProductionService';
import type { MonthlyResource } from '../../sect/economy/TerritoryIncome';
import { WorldRealtimeCombatService } from '../../tasks/WorldRealtimeCombatService';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import { findSite, type Site } from '../territory/sites';
import { transferCells } from '../territory/transferCells';
import type { PendingForceSettlement } from './ForceRuntimeState';
import {
  formatLootItems,
  formatScriptureLoot,
  getDefeatLootItems,
  getDefeatLootLingShi,
  getDefeatScriptureLoot,
  getMonthlyTributeForLevel,
  type LootItem,
  type ScriptureLootEntry,
} from './ForceSettlementRules';
import { ForceStrongholdDefenseService } from './ForceStrongholdDefenseService';
import { WorldExplorationCenter } from './WorldExplorationCenter';

export type ForceSettlementChoice = 'vassal' | 'defeat';

/** What ends the wars of the force's own armies, after its name. */
const WAR_ENDS: Readonly<Record<ForceSettlementChoice, string>> = {
  vassal: '已归附本宗，原战争取消',
  defeat: '已经覆灭，原战争取消',
};

/** The terms of both choices. */
export interface ForceSettlementPreview {
  readonly forceId: string;
  readonly forceName: string;
  readonly headquartersCellId: string;
  readonly headquartersName: string;
  /** Without the headquarters. */
  readonly transferredCellCount: number;
  readonly monthlyTribute: number;
  readonly defeatLootLingShi: number;
  readonly defeatLootItems: readonly LootItem[];
  readonly defeatLootScriptures: readonly ScriptureLootEntry[];
}

/** Of the tribute and the loot, only what belongs to the choice was granted. */
export interface ForceSettlementResult extends ForceSettlementPreview {
  readonly choice: ForceSettlementChoice;
  /** What the gained cells bring in every month. */
  readonly monthlyResources: readonly MonthlyResource[];
}

/** The cells that a force still owns besides its captured headquarters. */
function listRemainingCells({ cells, cell: seat }: Site, forceId: string): WorldCell[] {
  // The seat is left out by identity, which works because it comes from the same site as `cells`.
  // Water cells are neither counted nor handed over.
  return cells.getCells().filter(cell => !cell.isWater && cell.owner === forceId && cell !== seat);
}

/** Null while the land isn't loaded. */
export function previewSettlement({
  forceId,
  headquartersCellId,
}: PendingForceSettlement): ForceSettlementPreview | null {
  const force = getForceDefinition(forceId);
  const seat = findSite(headquartersCellId);
  // An unknown force id gives null too, not only land that isn't loaded.
  if (!force || !seat) return null;
  const { name, tradition, level } = force;
  // Tribute and loot are both filled in, since the player hasn't chosen yet. The scripture loot
  // also takes the save's seed, or 0 where there is none.
  return {
    forceId,
    forceName: name,
    headquartersCellId,
    headquartersName: seat.name,
    transferredCellCount: listRemainingCells(seat, forceId).length,
    monthlyTribute: getMonthlyTributeForLevel(level),
    defeatLootLingShi: getDefeatLootLingShi(level),
    defeatLootItems: getDefeatLootItems(tradition, level),
    defeatLootScriptures: getDefeatScriptureLoot(
      forceId,
      tradition,
      level,
      getCurrentSave()?.setup?.seed ?? 0,
    ),
  };
}

/** Armies that attack the force lose their target, and the victors can't stay in a headquarters that is handed back. */
function recallTeams(
  { forceId, conquestTaskId }: PendingForceSettlement,
  choice: ForceSettlementChoice,
): void {
  WorldRealtimeCombatService.recallArmies(forceId);
  // After a defeat this task is left alone, because the headquarters then becomes the sect's own.
  if (choice === 'vassal') WorldRealtimeCombatService.recallTask(conquestTaskId);
}

/**
 * Applies to both choices, so a vassal loses its secondary strongholds and its wild groups as
 * well.
 */
function disarm({ world }: Site, forceId: string): void {
  ForceStrongholdDefenseService.finishForceConflict(forceId);
  ForceStrongholdService.removeForceSecondaryStrongholds(forceId);
  // `Object.entries` makes a list of its own, so groups can be deleted from the save during the
  // loop.
  for (const [id, group] of Object.entries(world.wildNpcGroups ?? {})) {
    if (group.sourceForceId === forceId) delete world.wildNpcGroups?.[id];
  }
}

/** Gives the sect the force's land, except a vassal's headquarters. Returns the monthly yield of what it gained. */
function transferLand(seat: Site, forceId: string, choice: ForceSettlementChoice): MonthlyResource[] {
  const { world, cells, cell: headquarters } = seat;
  // Has to be listed before any transfer, as the cells are picked by their present owner. The
  // result is a new array, so adding the headquarters to it below leaves the map's own list alone.
  const gained = listRemainingCells(seat, forceId);
  if (choice === 'defeat') gained.push(headquarters);
  else transferCells([headquarters], forceId);
  transferCells(gained, PLAYER_OWNER);

  // Taken from the whole territory and not just from `gained`, so that an older cell of the sect
  // that was still unrevealed is put right too.
  const territory = new Set(world.playerTerritoryCellIds);
  // Keeps the rule that the sect's own cells are revealed and no longer merely scouted. With a and
  // b revealed, c and d scouted, and a territory of b and c, the revealed cells become a, b, c and
  // the scouted ones only d.
  world.revealedCellIds = [...new Set([...world.revealedCellIds, ...territory])];
  world.scoutedCellIds = world.scoutedCellIds.filter(id => !territory.has(id));
  WorldExplorationCenter.repairRevealedCellFrontiers();
  // Counts the gained cells alone, so a vassal's headquarters and the sect's earlier land add
  // nothing to the figure.
  return ResourceProductionService.collectTerritoryMonthlyResourceIncome(
    cells,
    gained.map(({ id }) => id),
  );
}

function vassalize({ world }: Site, terms: ForceSettlementPreview): void {
  const { forceId, forceName, headquartersCellId, transferredCellCount, monthlyTribute } = terms;
  const settledAtMonth = GameTimeService.totalMonths;
  // Replaces the force's whole runtime entry, so nothing from an earlier status is carried over.
  // The tribute is stored here as a fixed sum.
  world.forceRuntimeById[forceId] = { status: 'vassal', headquartersCellId, settledAtMonth, monthlyTribute };
  ForceDiplomacyService.setVassal(forceId);
  RecordRepository.addMajor('force', 'force_vassalized', [
    forceName,
    `${transferredCellCount}`,
    `${monthlyTribute}`,
  ]);
}

function destroy({ world }: Site, terms: ForceSettlementPreview): void {
  const { forceId, headquartersCellId, defeatLootLingShi, defeatLootItems, defeatLootScriptures } = terms;
  const settledAtMonth = GameTimeService.totalMonths;
  // Unlike a vassal's entry, this one has no tribute: a destroyed force pays once, through the
  // loot below.
  world.forceRuntimeById[forceId] = { status: 'defeated', headquartersCellId, settledAtMonth };
  ForceDiplomacyService.markDefeated(forceId);
  notifyNpcRosterChanged(forceId);
  EconomyRepository.addLingShi(defeatLootLingShi);
  InventoryRepository.addMany(defeatLootItems.map(({ id, quantity }) => ({ id, count: quantity })));
  ScriptureRepository.addCopies(defeatLootScriptures);
  // The count in the terms leaves out the headquarters, which a defeat also brings in: 7 other
  // cells are logged as 8.
  RecordRepository.addMajor('force', 'force_defeated', [
    terms.forceName,
    `${terms.transferredCellCount + 1}`,
    `${defeatLootLingShi}`,
    formatLootItems(defeatLootItems),
    formatScriptureLoot(defeatLootScriptures),
  ]);
}

/** Carries out the player's choice and ends the pending settlement. Null, and no change, while the land isn't loaded. */
export function settleForce(
  pending: PendingForceSettlement,
  choice: ForceSettlementChoice,
): ForceSettlementResult | null {
  const seat = findSite(pending.headquartersCellId);
  const terms = previewSettlement(pending);
  // Both lookups are checked before the first change, so a failure leaves the save as it was and
  // the settlement still pending.
  if (!seat || !terms) return null;
  // A running battle is broken off first, while its enemies still exist.
  recallTeams(pending, choice);
  disarm(seat, pending.forceId);
  const monthlyResources = transferLand(seat, pending.forceId, choice);
  delete seat.world.pendingForceSettlement;
  if (choice === 'vassal') vassalize(seat, terms);
  else destroy(seat, terms);
  // Uses the name from the terms, taken before anything changed.
  WorldNpcWarfareService.disbandArmies(terms.forceId, terms.forceName + WAR_ENDS[choice]);
  return { ...terms, choice, monthlyResources };
}
