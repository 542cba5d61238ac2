import { toWholeNumber } from '../../base/rounding';
import type { DiscipleRecord } from '../DiscipleRecord';
import { FIRST_MAJOR_REALM, getMajorRealmTier, STAGES_PER_MAJOR_REALM } from '../DiscipleTypes';
import { getEffectiveDiscipleSkill, getEffectiveSpiritRootTrait } from './DiscipleEffectiveStats';

/** Combat stats without technique, weapon and buffs: whole numbers of at least 1. */
export interface BaseCombatStats {
  readonly hp: number;
  readonly attack: number;
  readonly defense: number;
  readonly speed: number;
}

/** A realm's multiplier on base stats, relative to the first layer of 炼气. */
export function getRealmStatCoefficient(realm: number): number {
  const index = toWholeNumber(realm);
  if (index === 0) return 0.5;
  if (index < FIRST_MAJOR_REALM) return 1.1 ** (index - 1);
  const tier = getMajorRealmTier(index);
  const stage = (index - FIRST_MAJOR_REALM) % STAGES_PER_MAJOR_REALM;
  // A major realm's first stage keeps the previous stage's 1.1 exponent; only the 1.5 tier factor rises.
  return 1.1 ** (8 + 4 * (tier - 1) + stage) * 1.5 ** tier;
}

const toStat = (value: number) => Math.max(1, Math.round(value));

export function deriveBaseStats(member: DiscipleRecord): BaseCombatStats {
  const coefficient = getRealmStatCoefficient(member.realm);
  const boneRoot = member.boneRoot / 100;
  const wudao = getEffectiveDiscipleSkill(member, 'wudao') / 100;
  const insight = member.insight / 100;
  const offense = 1 + 0.005 * (getEffectiveSpiritRootTrait(member, 'offense') - 50);
  const survival = 1 + 0.005 * (getEffectiveSpiritRootTrait(member, 'survival') - 50);
  const guard = 1 + 0.004 * (getEffectiveSpiritRootTrait(member, 'guard') - 50);
  const agility = 1 + 0.0025 * (getEffectiveSpiritRootTrait(member, 'agility') - 50);
  return {
    hp: toStat(35 * coefficient * (0.6 + 0.8 * boneRoot) * survival),
    attack: toStat(14 * coefficient * (0.5 + 0.55 * wudao) * offense),
    defense: toStat(11 * coefficient * (0.5 + 0.6 * boneRoot + 0.15 * wudao) * guard),
    speed: toStat(12 * coefficient * (0.6 + 0.3 * insight + 0.2 * wudao) * agility),
  };
}
