// People, offices, commissions and land.

import { formatNumber } from '../../base/formatNumber';
import { isNegativePillProductId } from '../../catalogs/items/PillUsage';
import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { isUnused } from '../../catalogs/unusedGoods';
import { findLandInReach } from '../../expansion/conquest/findLandInReach';
import { isHeldAtCeiling } from '../../growth/cultivation/isHeldAtCeiling';
import { getPositionCultivationSpeedBonus } from '../../members/cultivation/CultivationRationTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import { listPeakHolders, PEAK_ELDER_SLOT_LIMIT } from '../../members/offices/SectOffices';
import { PROFESSIONAL_PEAK_IDS } from '../../members/peaks';
import { RewardedAdService } from '../../shell/services/RewardedAdService';
import { findFeasibleOffer } from '../../tasks/steward/findFeasibleOffer';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { BoardTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { findCellName, getCellPoint, getHeadquartersPoint } from '../../world/cells/cellLookup';
import { projectMonthlyAccount } from '../economy/projectMonthlyAccount';
import { ShanmenRepository } from '../gate/ShanmenRepository';
import { PeakUnlockService } from '../peaks/PeakUnlockService';
import { SectStewardService } from '../SectStewardService';
import { type Counsel, nameFirst } from './Counsel';

/** While the sect can pay more people. Those whom the player's own filter turns away don't count. */
export function findRecruits(): Counsel | null {
  const free = ShanmenRepository.getCapacity() - ShanmenRepository.getReservedCapacityCount();
  const { income, expense } = projectMonthlyAccount();
  if (free <= 0 || income <= expense) return null;
  const isFiltered = ShanmenRepository.getAutoRecruitSettings().enabled;
  const seekers = isFiltered ? ShanmenRepository.getAutoRecruitMatches() : ShanmenRepository.getCandidates();
  if (seekers.length > 0)
    return { text: `山门有${seekers.length}位求道者等候，居所还有${free}个空位`, place: 'shanmen' };
  const canSwap = ShanmenRepository.getManualRefreshesRemaining() > 0 || !RewardedAdService.hasAds;
  if (isFiltered || !canSwap) return null;
  return { text: `居所还有${free}个空位，可到山门“换一批”求道者`, place: 'shanmen' };
}

/** Neither those at their ceiling nor a holy son in an office that brings less than his rank. */
const isFasterAs = (office: 'supreme_elder' | 'peak_master' | 'elder') => (member: DiscipleRecord) =>
  !isHeldAtCeiling(member) &&
  getPositionCultivationSpeedBonus(member.identity, member.position) <
    getPositionCultivationSpeedBonus(office, null);

/** The masters of closed peaks would learn a craft that they can't practise yet. */
export function findOffices(): Counsel | null {
  if (!DiscipleRepository.getSectMaster() && DiscipleRepository.getSectMasterCandidates().length > 0)
    return { text: '宗主之位空悬，请推举宗主', place: 'offices' };
  const peaks = PROFESSIONAL_PEAK_IDS.filter(
    peak =>
      PeakUnlockService.isUnlocked(peak) &&
      !DiscipleRepository.getPeakMaster(peak) &&
      DiscipleRepository.getPeakMasterCandidates(peak).some(isFasterAs('peak_master')),
  );
  const elders = DiscipleRepository.getSupremeElderCandidates();
  const vacancies = [
    ...(elders.some(isFasterAs('supreme_elder')) ? ['太上长老'] : []),
    ...peaks.map(peak => `${SECT_PEAK_NAMES[peak]}峰主`),
  ];
  if (vacancies.length === 0) return null;
  return { text: `${vacancies.join('、')}虚位，册封者修炼更快`, place: 'offices' };
}

/** Of an open peak, whose own disciples can be appointed. */
export function findPeakElders(): Counsel | null {
  for (const peak of PROFESSIONAL_PEAK_IDS) {
    const seats = PEAK_ELDER_SLOT_LIMIT - listPeakHolders('elder', peak).length;
    const candidates = DiscipleRepository.getAppointableCandidates(peak).filter(isFasterAs('elder'));
    const count = Math.min(seats, candidates.length);
    if (count > 0 && PeakUnlockService.isUnlocked(peak))
      return {
        text: `${SECT_PEAK_NAMES[peak]}可册封${count}位长老，修炼更快，还可能悟得传承`,
        place: `${peak}PeakHall`,
      };
  }
  return null;
}

/** Whether the commission pays with a recipe that the sect lacks and has a use for. */
function bringsRecipe({ recipeRewardScriptureId }: BoardTaskEntry): boolean {
  const recipe = getScriptureDefinition(recipeRewardScriptureId);
  if (!recipe || ScriptureRepository.has(recipe.id)) return false;
  return !isUnused(recipe.productId) && !isNegativePillProductId(recipe.productId);
}

/**
 * With enough prestige, only a commission that brings a new recipe. The task hall's steward takes up such offers without the
 * player.
 */
export function findCommission(hasPrestige: boolean): Counsel | null {
  const isStewardAtWork =
    TaskRepository.isAutoDispatchEnabled() && SectStewardService.hasActiveSteward('task_hall');
  const found = isStewardAtWork ? null : findFeasibleOffer(offer => !hasPrestige || bringsRecipe(offer));
  if (!found) return null;
  const { offer, prototype } = found;
  const { requiredProductName: product, recipeRewardName: recipe } = offer;
  const task = product ? `有人求取${product}，库中有现货` : `委托“${prototype.title}”人手足够`;
  return { text: `${task}，可得${bringsRecipe(offer) ? `《${recipe}》` : '声望'}`, place: 'renwutang' };
}

/** A conquest leaves its team, usually the strongest, on the new land. */
export function findGarrison(): Counsel | null {
  const garrisons = TaskDispatchService.listRecallableHeadquartersGarrisons();
  const members = garrisons.flatMap(TaskDispatchService.listAttachedMembers);
  const place = getHeadquartersPoint();
  if (!place || 4 * members.length < DiscipleRepository.getLivingGrowthSnapshot().length) return null;
  return { text: `${nameFirst(members)}驻守在外，修炼较慢，可“一键召回”`, place };
}

export function findLand(): Counsel | null {
  const found = findLandInReach();
  const point = found && getCellPoint(found.cell.id);
  if (!point) return null;
  const place = { ...point, cellId: found.cell.id };
  // The map doesn't name it yet either.
  if (found.kind === 'explore') return { text: '可派人探索相邻的已侦明区域，看能否收归宗门', place };
  const name = findCellName(found.cell.id);
  if (found.kind === 'attack')
    return { text: `可攻取相邻的${name}：派宜留守者以外最强的${found.teamSize}人，稳操胜券`, place };
  const { envoy, approachName, price, chance } = found.talks;
  const cost = price > 0 ? `，需${formatNumber(price)}灵石` : '';
  return { text: `可派${envoy.name}${approachName}相邻的${name}，成功率${chance}%${cost}`, place };
}
