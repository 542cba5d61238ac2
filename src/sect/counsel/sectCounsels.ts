// People, offices, commissions and land.

import { formatNumber } from '../../base/formatNumber';
import { isNegativePillProductId } from '../../catalogs/items/PillUsage';
import { getScriptureDefinition } from '../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { isUnused } from '../../catalogs/unusedGoods';
import { AffairRepository } from '../../events/affairs/AffairRepository';
import { findLandInReach } from '../../expansion/conquest/findLandInReach';
import { isHeldAtCeiling } from '../../growth/cultivation/isHeldAtCeiling';
import { DaoPartnerRepository } from '../../growth/kinship/DaoPartnerRepository';
import { getPositionCultivationSpeedBonus } from '../../members/cultivation/CultivationRationTable';
import { getSpiritRootById } from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { FIRST_MAJOR_REALM, SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import { compareLoadoutPriority } from '../../members/loadout/loadoutPriority';
import { listPeakHolders, PEAK_ELDER_SLOT_LIMIT } from '../../members/offices/SectOffices';
import { PROFESSIONAL_PEAK_IDS, type ProfessionalPeakId } from '../../members/peaks';
import { RewardedAdService } from '../../shell/services/RewardedAdService';
import { findFeasibleOffer } from '../../tasks/steward/findFeasibleOffer';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { BoardTaskEntry } from '../../tasks/TaskEntry';
import { TaskRepository } from '../../tasks/TaskRepository';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import { findCellName, getCellPoint, getHeadquartersPoint } from '../../world/cells/cellLookup';
import { projectMonthlyAccount } from '../economy/projectMonthlyAccount';
import { ShanmenRepository } from '../gate/ShanmenRepository';
import { PeakUnlockService } from '../peaks/PeakUnlockService';
import { SectStewardService } from '../SectStewardService';
import { SECT_STEWARD_POSTS } from '../SectStewardTable';
import { type Counsel, nameFirst } from './Counsel';

/** Those that wait for a decision. The omen of a tide asks for none. */
export function findUrgentAffairs(): Counsel | null {
  const count = AffairRepository.list().filter(
    ({ status, priority, sourceType }) =>
      status === 'pending' && priority === 'urgent' && sourceType !== 'world_beast_tide',
  ).length;
  return count > 0 ? { text: `有${count}件紧急事务等候宗主定夺`, place: 'shiwu' } : null;
}

const countFreeBeds = () => ShanmenRepository.getCapacity() - ShanmenRepository.getReservedCapacityCount();

/** The others fill the beds for good, but never get strong. */
const isGifted = ({ realmCeiling }: DiscipleRecord) => realmCeiling >= FIRST_MAJOR_REALM;

/** Those whom the player's own filter turns away don't count. */
function listGiftedSeekers(): DiscipleRecord[] {
  const isFiltered = ShanmenRepository.getAutoRecruitSettings().enabled;
  const seekers = isFiltered ? ShanmenRepository.getAutoRecruitMatches() : ShanmenRepository.getCandidates();
  return seekers.filter(isGifted);
}

/** Whether other seekers can be called without an ad. Where the filter recruits, they come by themselves. */
function canSwapSeekers(): boolean {
  if (ShanmenRepository.getAutoRecruitSettings().enabled) return false;
  return ShanmenRepository.getManualRefreshesRemaining() > 0 || !RewardedAdService.hasAds;
}

/** While the sect can pay more people. */
export function findRecruits(): Counsel | null {
  const free = countFreeBeds();
  const { income, expense } = projectMonthlyAccount();
  if (free <= 0 || income <= expense) return null;
  const seekers = listGiftedSeekers();
  if (seekers.length > 0)
    return { text: `居所还有${free}个空位，山门的${nameFirst(seekers)}有望筑基`, place: 'shanmen' };
  if (!canSwapSeekers()) return null;
  return { text: `居所还有${free}个空位，可到山门“换一批”，寻有望筑基的求道者`, place: 'shanmen' };
}

/** Nobody who has work, an office or relations in the sect, and nobody whom pills or a journey could still help. */
function findIdleBed(): DiscipleRecord | undefined {
  const presets = DianjiangPlatformRepository.listPresets();
  const idle = TaskDispatchService.listAvailableMembers(true).filter(
    member =>
      member.identity === 'outer_disciple' &&
      (member.peak === 'main' || member.peak === 'wu') &&
      !member.starred &&
      !member.hasAcceptedDisciple &&
      !isGifted(member) &&
      getSpiritRootById(member.spiritRootId)?.grade === 'mixed' &&
      !DaoPartnerRepository.isBonded(member) &&
      !presets.some(({ memberIds }) => memberIds.includes(member.id)) &&
      DiscipleRepository.getExpelBlockReason(member.id) === null,
  );
  // Among equals the weakest, who comes last.
  return idle.sort((a, b) => b.realmCeiling - a.realmCeiling).at(-1);
}

/** In a full house. Who can reach Foundation gets about twice as strong as who can't. */
export function findReplacement(): Counsel | null {
  const leaver = countFreeBeds() === 0 && findIdleBed();
  if (!leaver) return null;
  const [seeker] = listGiftedSeekers();
  if (seeker)
    return {
      text: `居所已满，${leaver.name}无望筑基，可逐出以收下山门的${seeker.name}`,
      place: { member: leaver, part: 'expulsion' },
    };
  if (!canSwapSeekers()) return null;
  return { text: `居所已满，可到山门“换一批”，寻有望筑基者替下${leaver.name}`, place: 'shanmen' };
}

/** Neither those at their ceiling nor a holy son in an office that brings less than his rank. */
const isFasterAs = (office: 'supreme_elder' | 'peak_master' | 'elder') => (member: DiscipleRecord) =>
  !isHeldAtCeiling(member) &&
  getPositionCultivationSpeedBonus(member.identity, member.position) <
    getPositionCultivationSpeedBonus(office, null);

function listVacantPeaks(isOpen: boolean): ProfessionalPeakId[] {
  return PROFESSIONAL_PEAK_IDS.filter(
    peak =>
      PeakUnlockService.isUnlocked(peak) === isOpen &&
      !DiscipleRepository.getPeakMaster(peak) &&
      DiscipleRepository.getPeakMasterCandidates(peak).some(isFasterAs('peak_master')),
  );
}

export function findOffices(): Counsel | null {
  if (!DiscipleRepository.getSectMaster() && DiscipleRepository.getSectMasterCandidates().length > 0)
    return { text: '宗主之位空悬，请推举宗主', place: 'offices' };
  const elders = DiscipleRepository.getSupremeElderCandidates();
  const vacancies = [
    ...(elders.some(isFasterAs('supreme_elder')) ? ['太上长老'] : []),
    ...listVacantPeaks(true).map(peak => `${SECT_PEAK_NAMES[peak]}峰主`),
  ];
  if (vacancies.length === 0) return null;
  return { text: `${vacancies.join('、')}虚位，册封者修炼更快`, place: 'offices' };
}

/** A closed peak has no work for its master, but the office speeds up cultivation all the same. */
export function findEarlyMasters(): Counsel | null {
  const peaks = listVacantPeaks(false).map(peak => SECT_PEAK_NAMES[peak]);
  if (peaks.length === 0) return null;
  return { text: `${peaks.join('、')}虽未开通，也可先封峰主，修炼更快`, place: 'offices' };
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

/** Of the steward posts, first those that bring the most. */
const POSTS = [
  ['farmland', 'lingtian'],
  ['shanmen', 'shanmen'],
  ['task_hall', 'renwutang'],
  ['residence', 'jusuo'],
] as const;

export function findStewards(): Counsel | null {
  const isFree = ({ id }: DiscipleRecord) => SectStewardService.getPostOfMember(id) === null;
  for (const [post, place] of POSTS) {
    if (SectStewardService.hasActiveSteward(post) || !SectStewardService.listCandidates(post).some(isFree))
      continue;
    const { title, effect } = SECT_STEWARD_POSTS[post];
    return { text: `${title}一职空缺，可任命弟子：${effect}`, place };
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
 * With enough prestige, only a commission that brings a new recipe, and none if the task hall's steward takes up offers
 * without the player. What he leaves for want of free hands is worth the player's own choice while prestige is short.
 */
export function findCommission(hasPrestige: boolean): Counsel | null {
  const isStewardAtWork =
    hasPrestige && TaskRepository.isAutoDispatchEnabled() && SectStewardService.hasActiveSteward('task_hall');
  const found = isStewardAtWork ? null : findFeasibleOffer(offer => !hasPrestige || bringsRecipe(offer));
  if (!found) return null;
  const { offer, prototype } = found;
  const { requiredProductName: product, recipeRewardName: recipe } = offer;
  const task = product ? `有人求取${product}，库中有现货` : `委托“${prototype.title}”人手足够`;
  return { text: `${task}，可得${bringsRecipe(offer) ? `《${recipe}》` : '声望'}`, place: 'renwutang' };
}

/** A conquest leaves its team on the new land. That matters if they are many, or if the sect's strongest is among them. */
export function findGarrison(): Counsel | null {
  const members = TaskDispatchService.listRecallableHeadquartersGarrisons()
    .flatMap(TaskDispatchService.listAttachedMembers)
    .sort(compareLoadoutPriority);
  const place = getHeadquartersPoint();
  if (!place || members.length === 0) return null;
  const everybody = DiscipleRepository.listLiving();
  const hasStrongest = everybody.every(member => compareLoadoutPriority(members[0], member) <= 0);
  if (!hasStrongest && 4 * members.length < everybody.length) return null;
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
  const proposal = `可派${envoy.name}${approachName}相邻的${name}，成功率${chance}%`;
  if (found.kind === 'save') return { text: `攒够${formatNumber(price)}灵石，便${proposal}`, place };
  return { text: `${proposal}${cost}`, place };
}
