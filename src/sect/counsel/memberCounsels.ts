// What makes the members stronger.

import {
  type EquipmentInstance,
  WEAPON_QUALITY_NAMES,
} from '../../catalogs/instances/EquipmentInstanceTypes';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import {
  chooseBreakthroughPill,
  waitsForBreakthroughPill,
} from '../../growth/automation/automaticPillChoice';
import { MemberAutoBreakthroughService } from '../../growth/automation/MemberAutoBreakthroughService';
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
import { computeRealmCeiling } from '../../members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { getRealmName } from '../../members/DiscipleTypes';
import { compareLoadoutPriority } from '../../members/loadout/loadoutPriority';
import { listTakersOfUnusedArts, listTakersOfUnusedWeapons } from '../../members/loadout/unusedLoadout';
import { getEffectiveRealmCeiling } from '../../members/stats/DiscipleEffectiveStats';
import { GongfaAssignment, isSwitchingGongfa } from '../../members/techniques/GongfaAssignment';
import { RewardedAdService } from '../../shell/services/RewardedAdService';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import { PeakUnlockService } from '../peaks/PeakUnlockService';
import { type Counsel, nameFirst } from './Counsel';

/**
 * Turns the state of the members into single pieces of advice, each a text plus a place for the
 * panel to open. Every finder starts from the living members or from lists drawn from the loadout
 * rules, keeps those for whom the advice would work now, and returns null when nobody is left. The
 * first candidate after filtering or sorting supplies the name and the place, and the others are
 * at most counted or named beside it. Nothing is changed here, so the finders can run in any
 * order. describeNextGate differs: it always returns a text, for use when no finder has anything
 * to say.
 */
const listMembers = () => DiscipleRepository.getLivingGrowthSnapshot();

/** Where it costs an ad, the player is left in peace. */
export function findBoost(): Counsel | null {
  // A running boost silences the advice until its remaining months reach zero, so it disappears as
  // soon as the player has followed it.
  if (RewardedAdService.hasAds || getBoostRemainingMonths() > 0) return null;
  const years = SECT_CULTIVATION_BOOST_DURATION_MONTHS / MONTHS_PER_YEAR;
  return {
    text: `在成员界面点“悟道”，${years}年内全宗修炼速度+${SECT_CULTIVATION_BOOST_PERCENT}%`,
    place: 'chengyuan',
  };
}

/** Whether the automation leaves the member at the gate, though an attempt can't cost the member's life. */
function canAttempt(member: DiscipleRecord): boolean {
  // All three must hold. With automatic breakthrough switched off, a member who is ready and not
  // blocked counts. With it switched on, the same member counts only while the automation is
  // holding out for a pill, since otherwise it would make the attempt itself.
  return (
    BreakthroughService.canBreakthrough(member) &&
    BreakthroughService.getAutomaticBlockReason(member) === null &&
    (!MemberAutoBreakthroughService.isAutoBreakthroughEnabled(member) || waitsForBreakthroughPill(member))
  );
}

/**
 * Ranks all who can attempt by their chance with the chosen pill, and presents the best one.
 * Members whose chance is zero even with the pill are dropped, so they count neither as best nor
 * among the others.
 */
export function findBreakthrough(): Counsel | null {
  const attempts = listMembers()
    .filter(canAttempt)
    .map(member => {
      // The rate is worked out twice, without and with the pill, because the text shows the plain
      // chance and adds the aided one only where it is higher. At 40 and 55 both appear; at 40 and
      // 40 the pill goes unmentioned.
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
  const wait = waitsForBreakthroughPill(member) ? '，自动突破在等丹药' : '';
  const others = attempts.length > 1 ? `；另有${attempts.length - 1}人可突破` : '';
  return {
    text: `${member.name}可突破至${getRealmName(member.realm + 1)}，成功率${rate}%${pill}${wait}${others}`,
    place: { member },
  };
}

function nameWeapon({ templateId, quality }: EquipmentInstance): string {
  return `${getItemDefinition(templateId)?.name}（${WEAPON_QUALITY_NAMES[quality]}）`;
}

/**
 * Gathers weapons, arts and techniques in this order, and the first entry alone decides the text
 * and the tab to open. A technique is therefore named only if no unused weapon or art has a taker.
 */
export function findLoadout(): Counsel | null {
  const takers = [
    ...listTakersOfUnusedWeapons().map(({ member, piece }) => ({
      member,
      part: 'loadout' as const,
      what: `在“装备”中配上法宝“${nameWeapon(piece)}”`,
    })),
    ...listTakersOfUnusedArts().map(({ member, art }) => ({
      member,
      part: 'loadout' as const,
      what: `在“装备”中配上神通“${art.name}”`,
    })),
    ...listMembers()
      .filter(GongfaAssignment.isLeftBehind)
      .map(member => ({ member, part: 'gongfa' as const, what: '换上更好的功法' })),
  ];
  if (takers.length === 0) return null;
  const [{ member, part, what }] = takers;
  // One member may stand in more than one list, so distinct records are counted, not entries. If A
  // could take a weapon and an art, and B a technique, the three entries give a count of 2 and the
  // text speaks of one other. This needs the lists to share the same record objects.
  const count = new Set(takers.map(taker => taker.member)).size;
  const others = count > 1 ? `，另有${count - 1}人也可更换` : '';
  return { text: `${member.name}可${what}${others}；成员设置中可改为自动`, place: { member, part } };
}

/** Training doesn't slow down cultivation. */
export function findTraining(): Counsel | null {
  const isAutomatic = TrainingGroundRepository.getAutomaticSettings().enabled;
  // Zero seats stands for every case without advice: seats filled automatically, the peak still
  // locked, or no seat free. The check below then returns before it looks at any member.
  const seats =
    isAutomatic || !PeakUnlockService.isUnlocked('wu') ? 0 : TrainingGroundRepository.getFreeSeatCount();
  if (seats === 0 || !listMembers().some(each => !TrainingGroundRepository.getUnavailableReason(each)))
    return null;
  return { text: `演武堂空着${seats}席，入席者每年长1点武道，不误修炼`, place: 'trainingGround' };
}

/** Whether more bone root, as much as a journey can bring, would let the member cultivate further. */
function canRaiseCeiling(member: DiscipleRecord): boolean {
  // Works out the ceiling as if the journey growth still open to the member had already been
  // gained. The spread makes a copy with that ceiling, so the real record stays untouched. The
  // result must exceed the present realm, as an equal one would leave the member just as stuck.
  const boneRoot = member.boneRoot + getRemainingGrowth(member, 'boneRoot', 'normal');
  const realmCeiling = computeRealmCeiling(member.spiritRootId, boneRoot, member.spiritRootScoreBonus ?? 0);
  return getEffectiveRealmCeiling({ ...member, realmCeiling }) > member.realm;
}

export function findJourney(): Counsel | null {
  // checkStart gives a reason when the member may not leave, so an empty result is what lets one
  // through.
  const travellers = listMembers().filter(
    member =>
      isHeldAtCeiling(member) && canRaiseCeiling(member) && !DiscipleTrainingService.checkStart(member.id),
  );
  if (travellers.length === 0) return null;
  return {
    text: `${nameFirst(travellers)}已到境界上限，选“根骨”方向外出历练可提高`,
    place: { member: travellers[0], part: 'journeys' },
  };
}

/** Someone whose gifts allow more than the present technique, though the library has a higher one. */
export function findTechnique(): Counsel | null {
  // The member's own ceiling must lie above the realm, which sets this apart from findJourney,
  // where the ceiling itself has to rise. Those already switching have followed the advice, and
  // those left behind are handled by findLoadout. Sorting comes after the filter, so it reorders a
  // new array and not the snapshot.
  const members = listMembers()
    .filter(
      member =>
        isHeldAtCeiling(member) &&
        member.realmCeiling > member.realm &&
        !isSwitchingGongfa(member) &&
        !GongfaAssignment.isLeftBehind(member) &&
        GongfaAssignment.canGoOn(member),
    )
    .sort(compareLoadoutPriority);
  if (members.length === 0) return null;
  return {
    text: `${nameFirst(members)}的功法已修到尽头，可换上更高阶的`,
    place: { member: members[0], part: 'gongfa' },
  };
}

/** Who will be able to attempt a breakthrough next. */
export function describeNextGate(): string {
  const [next] = listMembers()
    .flatMap(member => {
      // Members without an estimate, and those at the gate already with zero months to go, yield
      // an empty array, which flatMap drops.
      const gate = estimateMonthsToGate(member);
      return gate && gate.months > 0 ? { ...gate, name: member.name } : [];
    })
    .sort((a, b) => a.months - b.months);
  // If no counsel names them, they have no chance without a pill, or might lose their life.
  const stuck = listMembers().filter(BreakthroughService.canBreakthrough);
  const present = stuck.length > 0 ? `${nameFirst(stuck)}已到突破关口，丹药与延寿可助其成` : '眼下以静修为主';
  if (!next) return stuck.length > 0 ? present : '门人已近各自的境界上限，往后要靠新入门的弟子';
  const { name, months, targetRealm } = next;
  // Under a year the months are given as they are, beyond that rounded to whole years. With twelve
  // months to a year, 11 stays 11 months, 17 becomes 1 year and 18 becomes 2.
  const time = months < MONTHS_PER_YEAR ? `${months}个月` : `${Math.round(months / MONTHS_PER_YEAR)}年`;
  return `${present}。${name}约${time}后可冲击${getRealmName(targetRealm)}`;
}
