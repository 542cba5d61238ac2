// The seat, the peaks, their workshops and the fields.

import { formatNumber } from '../../base/formatNumber';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { PlayerHeadquartersService } from '../../expansion/territory/PlayerHeadquartersService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { listFacilities } from '../../production/facilities';
import { findIdleWork, findStalledWork } from '../../production/facility/automaticWork';
import { getRoomUpgradePrice } from '../../production/facility/construction';
import type { Facility } from '../../production/facility/Facility';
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
  const count = PeakUnlockService.getRemainingExpansionCount();
  return count > 0 ? { text: `还可开辟${count}座新峰`, place: 'peaks' } : null;
}

/** A smaller gain isn't worth the price. */
const LEAST_AURA_GAIN = 3;

/** The aura of the headquarters speeds up everybody who cultivates at home. */
export function findSeat(): Counsel | null {
  const cells = WorldMapCellData.shared;
  const price = PlayerHeadquartersService.getCostLingShi();
  if (!cells || 2 * price > EconomyRepository.getLingShi()) return null;
  const present = cells.getCellById(PlayerHeadquartersService.getCurrentCellId());
  const getAura = (cell: WorldCell) => cells.getResourcePreview(cell).aura;
  const [best] = [...WorldConquestCenter.getPlayerTerritoryIds()]
    .flatMap(id => cells.getCellById(id) ?? [])
    .filter(cell => PlayerHeadquartersService.getStartUnavailableReason(cells, cell) === null)
    .sort((a, b) => getAura(b) - getAura(a));
  const point = best && getCellPoint(best.id);
  if (!present || !point || getAura(best) < getAura(present) + LEAST_AURA_GAIN) return null;
  const change = `${getAura(present)}→${getAura(best)}`;
  return {
    text: `可在${findCellName(best.id)}点“建造”迁入总驻地：灵气${change}，修炼更快，需${formatNumber(price)}灵石`,
    place: { ...point, cellId: best.id },
  };
}

function describeWork(facility: Facility): string | null {
  const { buildingId, construction, staff } = facility.description;
  if (!PeakUnlockService.isUnlocked(staff.peak) || isWorkAutomatic(facility)) return null;
  const name = getBuildingDefinition(buildingId)?.name;
  const verb = facility.kind === 'gardening' ? '种' : '做';
  const idle = findIdleWork(facility);
  if (idle) return `${name}有${construction.slotNoun}空着，可${verb}${idle.productName}；峰主殿中可改为自动`;
  const stalled = findStalledWork(facility);
  if (!stalled) return null;
  const missing = getItemDefinition(stalled.missingItemId)?.name ?? '材料';
  return `${name}缺${missing}停工，可改${verb}${stalled.other.productName}`;
}

export function findWork(): Counsel | null {
  for (const facility of listFacilities()) {
    const text = describeWork(facility);
    if (text) return { text, place: facility.description.buildingId };
  }
  return null;
}

/** A rise of the plots has paid for itself within ten years, the first ones within three. */
export function findFarmland(): Counsel | null {
  const { upgradeableCount, lingShiCost } = BuildingRepository.getFarmlandOneClickUpgradeQuote();
  if (upgradeableCount === 0 || lingShiCost > EconomyRepository.getLingShi()) return null;
  const price = formatNumber(lingShiCost);
  return { text: `灵田有${upgradeableCount}块可升级，共需${price}灵石，往后月入更多`, place: 'lingtian' };
}

/** A place in a workshop whose peak has more disciples than places. */
export function findSlot(): Counsel | null {
  for (const { description, slots } of listFacilities()) {
    const { buildingId, construction, staff } = description;
    const { lingShi } = construction.buildPrice;
    const hands = DiscipleRepository.listLiving().filter(({ peak }) => peak === staff.peak).length;
    const site = slots.find(({ unlocked, built, status }) => unlocked && !built && status !== 'building');
    const isUseful =
      PeakUnlockService.isUnlocked(staff.peak) && hands > slots.filter(slot => slot.built).length;
    if (!site || !isUseful || 10 * lingShi > EconomyRepository.getLingShi()) continue;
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
    if (running || !PeakUnlockService.isUnlocked(peak) || lingShi > EconomyRepository.getLingShi()) continue;
    if (BuildingRepository.getUpgradeGateReason(buildingId, level) !== null) continue;
    const name = getBuildingDefinition(buildingId)?.name;
    return { text: `${name}可升至${level}级，需${formatNumber(lingShi)}灵石`, place: buildingId };
  }
  return null;
}
