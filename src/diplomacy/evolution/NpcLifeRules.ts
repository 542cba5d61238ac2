import { npcRoll } from '../../base/random';
import { MONTHS_PER_YEAR } from '../../core/time/calendar';
import {
  computeBottleneckSpeedPenalty,
  computeEnvironmentSpeedBonus,
  computeInsightSpeedBonus,
  computeRootSpeedBonus,
  computeSpeedPercent,
  getBreakthroughSuccessRate,
  getForceEnvironmentAura,
  isBreakthroughGate,
  requiredPointsForAdvance,
} from '../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getMajorRealmTier } from '../../members/DiscipleTypes';
import { generateLifespan } from '../../members/generation/DiscipleLifespan';
import {
  CORE_EARLY_GAIN_PER_YEAR,
  CORE_EARLY_YEARS,
  CORE_GROWTH_YEARS,
  type NpcGrowthState,
} from '../../members/npc/NpcGrowthRules';
import {
  getEffectiveRealmCeiling,
  getEffectiveSpiritRootTrait,
} from '../../members/stats/DiscipleEffectiveStats';
import type { ForceRosterMember } from '../../world/rosters/ForceRosterMember';

/** A member whose record is bound to its growth. The rules below expect it to read as of the month they are given. */
export type GrowingMember = ForceRosterMember & { growth: NpcGrowthState };

/** Finite, so that it can be stored. */
const NEVER = Number.MAX_SAFE_INTEGER;
const FULL_CULTIVATION = 99.999;
const RETRY_MONTHS = 12;
const ATTEMPT_SALT = 1000;
const LIFESPAN_SALT = 2000;
/** The bone root raises the realm ceiling at every multiple of the step, up to the maximum. */
const BONE_ROOT_STEP = 10;
const MAX_USEFUL_BONE_ROOT = 100;

export function isGrowing(member: ForceRosterMember): member is GrowingMember {
  return Boolean(member.growth) && member.disciple.status !== 'fallen';
}

function canCultivate(disciple: DiscipleRecord, ceiling: number): boolean {
  return disciple.status !== 'injured' && disciple.realm < ceiling;
}

function getSpeedPercent(disciple: DiscipleRecord, forceLevel: number): number {
  const ceiling = getEffectiveRealmCeiling(disciple);
  if (!canCultivate(disciple, ceiling)) return 0;
  return computeSpeedPercent({
    root: computeRootSpeedBonus(getEffectiveSpiritRootTrait(disciple, 'cultivation')),
    insight: computeInsightSpeedBonus(disciple.insight),
    environment: computeEnvironmentSpeedBonus(getForceEnvironmentAura(forceLevel)),
    bottleneck: computeBottleneckSpeedPenalty(ceiling - disciple.realm),
  });
}

/** Sets the rate of cultivation from this month on, and the month of the next attempt. Null means no force. */
export function planCultivation(
  { disciple, growth }: GrowingMember,
  month: number,
  forceLevel: number | null,
): void {
  const { cultivation } = disciple;
  const speed = forceLevel === null ? 0 : getSpeedPercent(disciple, forceLevel);
  const rate = speed / requiredPointsForAdvance(disciple.realm);
  disciple.cultivationSpeedPercent = speed;
  growth.cultivationPercent = cultivation;
  growth.cultivationMonth = month;
  growth.cultivationRate = rate;
  growth.nextAttemptMonth =
    rate > 0
      ? Math.max(month + 1, growth.retryAfterMonth, month + Math.ceil((100 - cultivation) / rate))
      : NEVER;
}

export function getDeathMonth({ disciple, growth }: GrowingMember): number {
  return Math.ceil(growth.birthMonth + MONTHS_PER_YEAR * disciple.lifespan);
}

/** For a member at the ceiling, the years of growth after which the bone root may raise it. Inverts `npcCoreGain`. */
function getYearsOfNextBoneStep({ disciple, growth }: GrowingMember): number | null {
  const { realm, boneRoot } = disciple;
  if (boneRoot >= MAX_USEFUL_BONE_ROOT || realm < getEffectiveRealmCeiling(disciple)) return null;
  const nextStep = BONE_ROOT_STEP * (Math.floor(boneRoot / BONE_ROOT_STEP) + 1);
  const gain = nextStep - growth.coreBase.boneRoot - (growth.coreExtra.boneRoot ?? 0);
  const lateGain = gain - CORE_EARLY_YEARS * CORE_EARLY_GAIN_PER_YEAR;
  const years =
    lateGain <= 0
      ? gain / CORE_EARLY_GAIN_PER_YEAR
      : CORE_EARLY_YEARS + ((CORE_GROWTH_YEARS - CORE_EARLY_YEARS) * lateGain) / growth.coreLateGain.boneRoot;
  return years >= 0 && years <= CORE_GROWTH_YEARS ? Math.ceil(years) : null;
}

/** The next month in which grown attributes change the member's rate or ceiling; infinite if there is none. */
export function getNextGrowthMonth(member: GrowingMember, month: number): number {
  const { birthMonth, startAge } = member.growth;
  const milestones = [CORE_EARLY_YEARS, CORE_GROWTH_YEARS, getYearsOfNextBoneStep(member) ?? Infinity];
  const months = milestones.map(years => birthMonth + MONTHS_PER_YEAR * (startAge + years));
  return Math.min(...months.filter(milestone => milestone > month));
}

/** Makes the attempt if it is due. Returns whether the member has reached the next realm. */
export function attemptBreakthrough(
  { disciple, growth, seed }: GrowingMember,
  month: number,
  forceLevel: number,
): boolean {
  if (month < growth.nextAttemptMonth || disciple.cultivation < FULL_CULTIVATION) return false;
  const ceiling = getEffectiveRealmCeiling(disciple);
  if (!canCultivate(disciple, ceiling)) return false;

  const { realm } = disciple;
  const chance = isBreakthroughGate(realm) ? getBreakthroughSuccessRate(realm + 1, forceLevel, ceiling) : 1;
  const succeeds = npcRoll(seed, ATTEMPT_SALT + growth.attempts++) < chance;
  disciple.cultivation = 0;
  growth.retryAfterMonth = succeeds ? 0 : month + RETRY_MONTHS;
  if (!succeeds) return false;

  disciple.realm = realm + 1;
  disciple.stuckSinceMonth = null;
  if (getMajorRealmTier(disciple.realm) !== getMajorRealmTier(realm)) {
    const roll = () => npcRoll(seed, LIFESPAN_SALT + disciple.realm);
    const lost = Math.max(0, disciple.tribulationLifespanLoss ?? 0);
    const lifespan = generateLifespan(disciple.realm, disciple.boneRoot, roll) - lost;
    disciple.lifespan = Math.max(disciple.lifespan, lifespan);
  }
  return true;
}

export function dieOfOldAge({ disciple, growth }: GrowingMember, month: number): void {
  disciple.fallenAtMonth = month;
  disciple.fallenAge = Math.floor((month - growth.birthMonth) / MONTHS_PER_YEAR);
  disciple.fallenReason = '寿元耗尽';
  disciple.status = 'fallen';
  disciple.currentHp = 0;
  disciple.currentTask = null;
  disciple.injuredUntilMonth = null;
}
