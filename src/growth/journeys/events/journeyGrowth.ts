/*
 * Holds the limits on attribute growth from journeys and applies that growth. Rare events grant
 * theirs at once through grantRareGrowth, while ordinary growth is settled once a journey has run
 * its full length. Both go through grow, which cuts the amount to what the realm and the attribute
 * cap allow, changes the member and updates the lifetime and journey counts together. The
 * functions that grant growth also word the outcome, including why nothing was added.
 */
import { isOneOf, readNumber } from '../../../base/fields';
import { rollBetween } from '../../../base/random';
import { MONTHS_PER_YEAR } from '../../../core/time/calendar';
import { refreshDiscipleRealmCeiling } from '../../../members/cultivation/RealmCeilingRules';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import {
  DISCIPLE_SKILL_LIST,
  type DiscipleSkill,
  getMajorRealmTier,
  MAJOR_REALM_NAMES,
} from '../../../members/DiscipleTypes';
import { raiseToNaturalLifespan } from '../../../members/generation/DiscipleLifespan';
import {
  CULTIVATION_ATTRIBUTE_NAMES,
  type CultivationAttribute,
  capCultivationAttribute,
  DISCIPLE_ATTRIBUTE_CAP,
} from '../../../members/stats/DiscipleAttributeRules';
import {
  getEffectiveDiscipleSkill,
  getEffectiveSpiritRootTrait,
} from '../../../members/stats/DiscipleEffectiveStats';
import { TRAINING_YEARS, type TrainingYears } from '../DiscipleTrainingCatalog';
import type { TrainingJourney } from '../TrainingJourney';
import { TrainingRepository } from '../TrainingRepository';
import type { Traveller } from '../travel/JourneyLand';

/** The ordinary growth that a full journey promises, by its planned years. */
export const TRAINING_NORMAL_GROWTH_RANGES: Readonly<Record<TrainingYears, readonly [number, number]>> = {
  3: [10, 15],
  5: [15, 25],
  10: [30, 50],
};

export const TRAINING_ATTRIBUTE_LIFETIME_LIMIT = 50;

/** The chance that a try brings any event, and so the highest possible chance of a rare one. */
export const EVENT_CHANCE = 0.6;

const FIRST_LIMIT = 10;
const LIMIT_PER_TIER = 5;
const AVERAGE_AFFINITY = 50;
const RARE_SKILL_POINTS = 3;

/** Ordinary and rare growth follow the same rules, but each is counted on its own. */
const GROWTH_KINDS = {
  normal: { lifetime: 'gained', journey: 'normalGains', label: '普通历练' },
  rare: { lifetime: 'rareGained', journey: 'rareGains', label: '历练奇遇' },
} as const;

type GrowthKind = keyof typeof GROWTH_KINDS;
type Learner = Pick<Traveller, 'journey' | 'member'>;

const isSkill = (key: CultivationAttribute): key is DiscipleSkill => isOneOf(key, DISCIPLE_SKILL_LIST);

function getStoredValue(member: DiscipleRecord, key: CultivationAttribute): number {
  return capCultivationAttribute(isSkill(key) ? member.skills[key] : member[key]);
}

/** The value that checks use: skills count with their bonuses. */
export function getAttribute(member: DiscipleRecord, key: CultivationAttribute): number {
  return isSkill(key) ? getEffectiveDiscipleSkill(member, key) : getStoredValue(member, key);
}

export function getRareEncounterChance(member: DiscipleRecord): number {
  const trait = getEffectiveSpiritRootTrait(member, 'eventAffinity');
  const affinity = Math.max(0, readNumber(trait, AVERAGE_AFFINITY));
  // The two slopes meet at affinity 50, where both give 0.06. Above it the chance climbs faster
  // and reaches the cap of 0.6 at about 243.
  const chance =
    affinity <= AVERAGE_AFFINITY ? 0.0012 * affinity : 0.06 + 0.0028 * (affinity - AVERAGE_AFFINITY);
  return Math.min(EVENT_CHANCE, chance);
}

/** The points of one kind that an attribute can gain from journeys in a lifetime, at the member's realm. */
export function getGrowthLimit({ realm }: DiscipleRecord): number {
  // Tier 0 allows 10 points and tier 3 allows 25; from tier 8 on the limit stays at 50.
  return Math.min(TRAINING_ATTRIBUTE_LIFETIME_LIMIT, FIRST_LIMIT + LIMIT_PER_TIER * getMajorRealmTier(realm));
}

export function getGrowthLimitHint(member: DiscipleRecord): string {
  const limit = getGrowthLimit(member);
  // At the final limit no breakthrough helps, so the hint names none. The text spells out the 50
  // and has to follow the constant.
  if (limit === TRAINING_ATTRIBUTE_LIFETIME_LIMIT) return '普通、奇遇单项上限各50，独立累计';
  // The present tier serves as the index of the next realm's name: at tier 0 this gives 筑基, and
  // the hint promises 15.
  const nextRealm = MAJOR_REALM_NAMES[getMajorRealmTier(member.realm)];
  return `突破${nextRealm}：普通、奇遇上限各${limit + LIMIT_PER_TIER}`;
}

export function getRemainingGrowth(
  member: DiscipleRecord,
  key: CultivationAttribute,
  kind: GrowthKind,
): number {
  // A member without stored progress counts as having gained nothing.
  const gained = TrainingRepository.state.members[member.id]?.[GROWTH_KINDS[kind].lifetime][key] ?? 0;
  const room = DISCIPLE_ATTRIBUTE_CAP - getStoredValue(member, key);
  // The tighter bound wins: with a limit of 10, 8 gained and 1 point of room below the attribute
  // cap, 1 remains. The outer bound keeps the result from going negative.
  return Math.max(0, Math.min(getGrowthLimit(member) - gained, room));
}

/** Returns the points that the limits let through. */
function grow(
  { journey, member }: Learner,
  key: CultivationAttribute,
  amount: number,
  kind: GrowthKind,
): number {
  // Fractions are dropped before the limit applies, so the counts stay whole.
  const points = Math.min(Math.floor(amount), getRemainingGrowth(member, key, kind));
  if (points <= 0) return 0;
  if (isSkill(key)) member.skills[key] += points;
  else member[key] += points;
  const fields = GROWTH_KINDS[kind];
  const lifetime = TrainingRepository.getProgress(member.id)[fields.lifetime];
  // These three counts must move together: the lifetime count feeds the limit, the journey's count
  // for the kind feeds the settlement, and gains is the sum of both kinds shown at the homecoming.
  for (const counts of [lifetime, journey[fields.journey], journey.gains]) {
    counts[key] = (counts[key] ?? 0) + points;
  }
  // The realm ceiling and the lifespan are brought up to date after the new value is in place.
  refreshDiscipleRealmCeiling(member);
  raiseToNaturalLifespan(member);
  return points;
}

function growthLimitText(member: DiscipleRecord, key: CultivationAttribute, kind: GrowthKind): string {
  const name = CULTIVATION_ATTRIBUTE_NAMES[key];
  const { label } = GROWTH_KINDS[kind];
  // The order of the cases matters. A full attribute is named first, since it also leaves no
  // remaining growth. If growth is still possible, nothing was added because the wanted amount was
  // already reached; otherwise the realm's limit is the cause.
  if (getStoredValue(member, key) >= DISCIPLE_ATTRIBUTE_CAP) return `${name}已达500点上限，本次不再增加。`;
  if (getRemainingGrowth(member, key, kind) > 0) return `${name}本次${label}成长已经结算。`;
  return `${name}${label}累计提升已达当前境界${getGrowthLimit(member)}点上限。${getGrowthLimitHint(member)}。`;
}

/** Applies the reward of a rare event and returns its text for the log. */
export function grantRareGrowth(learner: Learner, key: CultivationAttribute, random: () => number): string {
  // A skill asks for 3 points and takes no draw, other attributes ask for 1 or 2. Limits may cut
  // this further: 2 wanted with 1 left gives 1.
  const points = grow(learner, key, isSkill(key) ? RARE_SKILL_POINTS : rollBetween(random, 1, 2), 'rare');
  if (points === 0) return growthLimitText(learner.member, key, 'rare');
  return `奇遇额外提升${CULTIVATION_ATTRIBUTE_NAMES[key]}${points}点，不占普通历练额度。`;
}

export function rollGrowthTarget(journey: TrainingJourney, years: TrainingYears): number {
  const random = TrainingRepository.createRandom(journey, 'ordinary-growth');
  return rollBetween(random, ...TRAINING_NORMAL_GROWTH_RANGES[years]);
}

/** The growth of the chosen attribute, for a journey that has run its full length. */
export function settleOrdinaryGrowth(learner: Learner, key: CultivationAttribute): void {
  const { journey, member } = learner;
  const years = (journey.plannedEndMonth - journey.startedAtMonth) / MONTHS_PER_YEAR;
  // Growth ranges exist for the offered lengths alone, so any other length ends here without
  // growth or a log entry.
  if (!isOneOf(years, TRAINING_YEARS)) return;
  // The target is rolled once and kept on the journey, so a repeated settlement works towards the
  // same number.
  journey.normalGrowthTarget ??= rollGrowthTarget(journey, years);
  // What this journey has already granted is taken off: with a target of 12 and 12 granted, a
  // second call wants 0 and adds nothing.
  const wanted = Math.max(0, journey.normalGrowthTarget - (journey.normalGains[key] ?? 0));
  const added = grow(learner, key, wanted, 'normal');
  const note = added < wanted ? `（受当前境界${getGrowthLimit(member)}点累计额度或500点属性上限限制）` : '';
  const text =
    added > 0
      ? `完成${years}年历练，${CULTIVATION_ATTRIBUTE_NAMES[key]}提升${added}点${note}；奇遇加成另计。`
      : growthLimitText(member, key, 'normal');
  TrainingRepository.log(journey, '普通历练结算', text);
}
