// The seat, the peaks, their workshops and the fields.

import { formatNumber } from '../../base/formatNumber';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { WorldFixedFormationService } from '../../expansion/formations/WorldFixedFormationService';
import { PlayerHeadquartersService } from '../../expansion/territory/PlayerHeadquartersService';
import { computeEnvironmentSpeedBonus } from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { listFacilities } from '../../production/facilities';
import { findIdleWork, findStalledWork } from '../../production/facility/automaticWork';
import { getRoomUpgradePrice } from '../../production/facility/construction';
import type { Facility } from '../../production/facility/Facility';
import { listAssignableMembers } from '../../production/facility/staffing';
import { isReady } from '../../production/facility/WorkSlot';
import { isWorkAutomatic } from '../../production/isWorkAutomatic';
import { findCellName, getCellPoint } from '../../world/cells/cellLookup';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getBuildingDefinition } from '../buildings/BuildingCatalog';
import { BuildingRepository } from '../buildings/BuildingRepository';
import { EconomyRepository } from '../economy/EconomyRepository';
import { PeakUnlockService } from '../peaks/PeakUnlockService';
import type { Counsel } from './Counsel';

export function findNewPeak(): Counsel | null {
  // Counts the peaks that may still be opened, so the counsel disappears at 0.
  const count = PeakUnlockService.getRemainingExpansionCount();
  return count > 0 ? { text: `宗门右侧的“诸峰”中还可开辟${count}座新峰`, place: 'peaks' } : null;
}

/** In percentage points of everybody's speed. A smaller gain isn't worth the price. */
const LEAST_SEAT_GAIN = 12;

/** The headquarters' aura speeds up everybody who cultivates at home. A formation that gathers it stays behind. */
export function findSeat(): Counsel | null {
  const cells = WorldMapCellData.shared;
  const price = PlayerHeadquartersService.getCostLingShi();
  const present = cells?.getCellById(PlayerHeadquartersService.getCurrentCellId());
  // The move may take at most a fifth of the treasury: a price of 50,000 needs 250,000 in hand.
  if (!cells || !present || 5 * price > EconomyRepository.getLingShi()) return null;
  const rate = (cell: WorldCell) => {
    const { aura } = cells.getResourcePreview(cell);
    return { cell, aura, speed: computeEnvironmentSpeedBonus(aura) };
  };
  const seat = rate(present);
  // A new seat has to make up for the formation left behind as well. With a speed bonus of 20 now,
  // 10 from the formation and the least gain of 12, a cell needs 42.
  const needed = seat.speed + WorldFixedFormationService.getSpiritGatherPercent(present.id) + LEAST_SEAT_GAIN;
  // Ids without a cell on the map drop out. The availability check comes last and runs from the
  // fastest cell down, so a cell that is refused gives way to the next best one.
  const best = [...WorldConquestCenter.getPlayerTerritoryIds()]
    .flatMap(id => cells.getCellById(id) ?? [])
    .map(rate)
    .filter(({ speed }) => speed >= needed)
    .sort((a, b) => b.speed - a.speed)
    .find(({ cell }) => PlayerHeadquartersService.getStartUnavailableReason(cells, cell) === null);
  const point = best && getCellPoint(best.cell.id);
  // Also the way out when no cell qualified, because `point` is then undefined.
  if (!point) return null;
  const gain = `灵气${seat.aura}→${best.aura}，修炼更快，需${formatNumber(price)}灵石`;
  return {
    text: `可在${findCellName(best.cell.id)}的“建造”中选“迁移驻地”：${gain}`,
    place: { ...point, cellId: best.cell.id },
  };
}

/**
 * Null when there is nothing to advise. An empty place comes before stalled work, so a workshop
 * with both is named for the empty place.
 */
function describeWork(facility: Facility): string | null {
  const { buildingId, construction, staff } = facility.description;
  // A closed peak can't work yet, and automatic work needs no hand from the player.
  if (!PeakUnlockService.isUnlocked(staff.peak) || isWorkAutomatic(facility)) return null;
  const name = getBuildingDefinition(buildingId)?.name;
  const verb = facility.kind === 'gardening' ? '种' : '做';
  const idle = findIdleWork(facility);
  if (idle) return `${name}有${construction.slotNoun}空着，可${verb}${idle.productName}；峰主殿中可改为自动`;
  const stalled = findStalledWork(facility);
  if (!stalled) return null;
  const missing = getItemDefinition(stalled.missingItemId)?.name ?? '材料';
  // The advice is to switch to the other product, not to fetch the missing material.
  return `${name}缺${missing}停工，可改${verb}${stalled.other.productName}`;
}

export function findWork(): Counsel | null {
  // The first workshop with something to say wins, so later ones are heard only once the earlier
  // ones are in order.
  for (const facility of listFacilities()) {
    const text = describeWork(facility);
    if (text) return { text, place: facility.description.buildingId };
  }
  return null;
}

/** A rise of the plots has paid for itself within ten years, the first ones within three. */
export function findFarmland(): Counsel | null {
  const { upgradeableCount, lingShiCost } = BuildingRepository.getFarmlandOneClickUpgradeQuote();
  // The price of all plots together must be in hand, because the upgrade is all or nothing.
  if (upgradeableCount === 0 || lingShiCost > EconomyRepository.getLingShi()) return null;
  const price = formatNumber(lingShiCost);
  return { text: `灵田有${upgradeableCount}块可升级，共需${price}灵石，往后月入更多`, place: 'lingtian' };
}

/** Another place in a workshop whose places are all at work, if the peak has a free hand for it. */
export function findSlot(): Counsel | null {
  for (const facility of listFacilities()) {
    const { buildingId, construction, staff } = facility.description;
    const { lingShi } = construction.buildPrice;
    // Asks for ten times the price, so a place for 1,000 is proposed from 10,000 lingshi on.
    if (!PeakUnlockService.isUnlocked(staff.peak) || 10 * lingShi > EconomyRepository.getLingShi()) continue;
    const site = facility.slots.find(({ unlocked, built }) => unlocked && !built);
    // A place that stands ready should be used first, and one under construction will soon add
    // room. Either keeps a further one from being proposed.
    const isBusy = !facility.slots.some(slot => isReady(slot) || slot.status === 'building');
    // Members of other peaks don't count, even if they could be assigned.
    const isFree = ({ peak }: DiscipleRecord) => peak === staff.peak;
    if (!site || !isBusy || !listAssignableMembers(facility, site).some(isFree)) continue;
    const name = getBuildingDefinition(buildingId)?.name;
    return {
      text: `${name}可增建${construction.slotNoun}，需${formatNumber(lingShi)}灵石`,
      place: buildingId,
    };
  }
  return null;
}

/** A workshop or the training ground that the sect's level allows to rise. */
export function findUpgrade(): Counsel | null {
  // The training ground is appended by hand, with its peak given here. Its running upgrade comes
  // from `BuildingRepository`, while the workshops carry theirs in `roomUpgrade`.
  const ground = { buildingId: 'trainingGround', peak: 'wu' } as const;
  const buildings = [
    ...listFacilities().map(({ description: { buildingId, staff }, roomUpgrade: running }) => ({
      buildingId,
      peak: staff.peak,
      running,
    })),
    { ...ground, running: BuildingRepository.getUpgradeProgress(ground.buildingId) },
  ];
  for (const { buildingId, peak, running } of buildings) {
    const level = BuildingRepository.getLevel(buildingId) + 1;
    const { lingShi } = getRoomUpgradePrice(buildingId, level);
    // Unlike a new place, an upgrade needs no reserve: lingshi for the price alone is enough.
    if (running || !PeakUnlockService.isUnlocked(peak) || lingShi > EconomyRepository.getLingShi()) continue;
    // The gate has the last word on the maximum level and on the cap set by the sect's level.
    if (BuildingRepository.getUpgradeGateReason(buildingId, level) !== null) continue;
    const name = getBuildingDefinition(buildingId)?.name;
    return { text: `${name}可升至${level}级，需${formatNumber(lingShi)}灵石`, place: buildingId };
  }
  return null;
}
