// What makes the members stronger.

import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import { chooseBreakthroughPill } from '../../growth/automation/automaticPillChoice';
import { waitsForPlayer } from '../../growth/cultivation/BreakthroughReminders';
import { BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import { estimateMonthsToGate } from '../../growth/cultivation/estimateMonthsToGate';
import { isHeldAtCeiling } from '../../growth/cultivation/isHeldAtCeiling';
import {
  getBoostRemainingMonths,
  SECT_CULTIVATION_BOOST_DURATION_MONTHS,
  SECT_CULTIVATION_BOOST_PERCENT,
} from '../../growth/cultivation/SectCultivationBoost';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { getRemainingGrowth } from '../../growth/journeys/events/journeyGrowth';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import { CultivationPillService } from '../../growth/pills/CultivationPillService';
import { MAX_PILL_TOXICITY, PillToxicityService } from '../../growth/pills/PillToxicityService';
import { getMentorshipOwnSkill } from '../../members/cultivation/MentorshipTeachingRules';
import { computeRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import { listTakersOfUnusedArts, listTakersOfUnusedWeapons } from '../../members/loadout/unusedLoadout';
import { getMemberSettingsForDisciple } from '../../members/settings/memberRuleGroups';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';
import { GongfaAssignment } from '../../members/techniques/GongfaAssignment';
import { RewardedAdService } from '../../shell/services/RewardedAdService';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { PeakUnlockService } from '../peaks/PeakUnlockService';
import { type Counsel, nameFirst } from './Counsel';

const listMembers = () => DiscipleRepository.getLivingGrowthSnapshot();

/** Where it costs an ad, the player is left in peace. */
export function findBoost(): Counsel | null {
  if (RewardedAdService.hasAds || getBoostRemainingMonths() > 0) return null;
  const years = SECT_CULTIVATION_BOOST_DURATION_MONTHS / MONTHS_PER_YEAR;
  return {
    text: `在成员界面点“悟道”，${years}年内全宗修炼速度+${SECT_CULTIVATION_BOOST_PERCENT}%`,
    place: 'chengyuan',
  };
}

/** Nobody is named who might lose his life in the attempt. */
export function findBreakthrough(): Counsel | null {
  const attempts = listMembers()
    .filter(member => waitsForPlayer(member) && BreakthroughService.getAutomaticBlockReason(member) === null)
    .map(member => {
      const pillId = chooseBreakthroughPill(member);
      const rate = BreakthroughService.getSuccessRate(member);
      return { member, pillId, rate, aidedRate: BreakthroughService.getSuccessRate(member, pillId) };
    })
    .filter(({ aidedRate }) => aidedRate > 0)
    .sort((a, b) => b.aidedRate - a.aidedRate);
  const [best] = attempts;
  if (!best) return null;
  const { member, pillId, rate, aidedRate } = best;
  const pill = aidedRate > rate ? `，服${getItemDefinition(pillId)?.name}则为${aidedRate}%` : '';
  const others = attempts.length > 1 ? `；另有${attempts.length - 1}人可突破` : '';
  return {
    text: `${member.name}可突破至${getRealmName(member.realm + 1)}，成功率${rate}%${pill}${others}`,
    place: 'chengyuan',
  };
}

export function findLoadout(): Counsel | null {
  const kinds = [
    { name: '武器', takers: listTakersOfUnusedWeapons() },
    { name: '神通', takers: listTakersOfUnusedArts() },
    { name: '功法', takers: listMembers().filter(GongfaAssignment.isLeftBehind) },
  ].filter(({ takers }) => takers.length > 0);
  if (kinds.length === 0) return null;
  const who = nameFirst([...new Set(kinds.flatMap(({ takers }) => takers))]);
  const what = kinds.map(({ name }) => name).join('、');
  return { text: `${who}可换上更好的${what}；成员设置中可改为自动`, place: 'chengyuan' };
}

export function findPills(): Counsel | null {
  const takers = listMembers().flatMap(member => {
    const isAutomatic = getMemberSettingsForDisciple(member).autoUseCultivationPills;
    const pill = isAutomatic ? null : CultivationPillService.selectBestAvailable(member);
    const toxicity = pill ? member.pillToxicity + PillToxicityService.getToxicity(pill.productId) : 0;
    return pill && toxicity < MAX_PILL_TOXICITY ? { member, pill } : [];
  });
  if (takers.length === 0) return null;
  const { productId, speedBonus } = takers[0].pill;
  const stock = InventoryRepository.getAutoUsableQuantity(productId);
  const who = nameFirst(takers.slice(0, stock).map(({ member }) => member));
  return {
    text: `${who}可服${getItemDefinition(productId)?.name}，修炼速度+${speedBonus}%；丹药设置中可改为自动`,
    place: 'chengyuan',
  };
}

/** Training doesn't slow down cultivation. */
export function findTraining(): Counsel | null {
  const isAutomatic = TrainingGroundRepository.getAutomaticSettings().enabled;
  const seats =
    isAutomatic || !PeakUnlockService.isUnlocked('wu') ? 0 : TrainingGroundRepository.getFreeSeatCount();
  if (seats === 0 || !listMembers().some(each => !TrainingGroundRepository.getUnavailableReason(each)))
    return null;
  return { text: `演武堂空着${seats}席，入席者每年长1点武道，不误修炼`, place: 'trainingGround' };
}

/** Whether more bone root, as much as a journey can bring, would let the member cultivate further. */
function canRaiseCeiling(member: DiscipleRecord): boolean {
  const boneRoot = member.boneRoot + getRemainingGrowth(member, 'boneRoot', 'normal');
  const realmCeiling = computeRealmCeiling(member.spiritRootId, boneRoot, member.spiritRootScoreBonus ?? 0);
  return getEffectiveRealmCeiling({ ...member, realmCeiling }) > member.realm;
}

export function findJourney(): Counsel | null {
  const travellers = listMembers().filter(
    member =>
      isHeldAtCeiling(member) && canRaiseCeiling(member) && !DiscipleTrainingService.checkStart(member.id),
  );
  if (travellers.length === 0) return null;
  return {
    text: `${nameFirst(travellers)}已到境界上限，外出历练根骨可提高`,
    place: 'chengyuan',
  };
}

/** How many of the best teachers are asked. */
const ASKED_MENTORS = 3;

/** Both are bound for life, and a mentor has only one disciple: the best teachers go to those who can get furthest. */
export function findMentor(): Counsel | null {
  const getSkill = (member: DiscipleRecord) => getMentorshipOwnSkill(member, 'wudao');
  const mentors = listMembers()
    .filter(({ hasAcceptedDisciple }) => !hasAcceptedDisciple)
    .sort((a, b) => getSkill(b) - getSkill(a))
    .slice(0, ASKED_MENTORS);
  const disciples = listMembers()
    .filter(({ mentor }) => !mentor)
    .sort((a, b) => b.realmCeiling - a.realmCeiling);
  for (const disciple of disciples) {
    const mentor = mentors.find(({ id }) => !MentorshipService.getPairBlockReason(disciple.id, id, 'wudao'));
    if (mentor)
      return { text: `可让${disciple.name}拜${mentor.name}为师，武道随岁月增长`, place: 'chengyuan' };
  }
  return null;
}

/** Who will be able to attempt a breakthrough next. */
export function describeNextGate(): string {
  const [next] = listMembers()
    .flatMap(member => {
      const gate = estimateMonthsToGate(member);
      // A full bar that isn't named as a breakthrough waits for the automation, or for a longer life.
      return gate && gate.months > 0 ? { ...gate, name: member.name } : [];
    })
    .sort((a, b) => a.months - b.months);
  if (!next) return '门人已近各自的境界上限，往后要靠新入门的弟子';
  const { name, months, targetRealm } = next;
  const time = months < MONTHS_PER_YEAR ? `${months}个月` : `${Math.round(months / MONTHS_PER_YEAR)}年`;
  return `眼下诸事已备。${name}约${time}后可冲击${getRealmName(targetRealm)}`;
}
