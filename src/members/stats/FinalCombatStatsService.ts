/*
 * Combines a member's base stats with body, technique, weapon, talents, burned talismans and
 * shentong into the stats used in combat. The weapon is resolved first, since its type decides
 * both the talent multiplier and whether the shentong works at all. An override replaces weapon
 * and shentong together, while everything else still comes from the member. Results are computed
 * afresh on each call and frozen, and the weapon catalog is checked once when the module loads.
 */
import { clamp } from '../../base/rounding';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import {
  applyWeaponInstanceAmpStats,
  applyWeaponInstanceAttackSpeed,
  type WeaponQuality,
} from '../../catalogs/instances/EquipmentInstanceTypes';
import type { WeaponAmpStats } from '../../catalogs/instances/WeaponAmpRules';
import {
  getWeaponQipuByProductId,
  WEAPON_QIPU_CATALOG,
  type WeaponQipuDefinition,
} from '../../catalogs/recipes/WeaponQipuCatalog';
import { getActiveShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import type { WeaponType } from '../../catalogs/WeaponType';
import { TalismanSacrificePlatformRepository } from '../../production/sacrifice/TalismanSacrificePlatformRepository';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { applyInnateBodyStatMultiplier } from '../npc/WorldCreatureCombatRules';
import { getWeaponAttackMultiplier } from '../talents/TalentEffectService';
import { getShentongSustainedDamageMultiplier, meetsShentongWudao } from '../techniques/ShentongRules';
import { deriveBaseStats } from './DiscipleDerivedStats';
import { getEffectiveDiscipleSkill, resolveActiveGongfaState } from './DiscipleEffectiveStats';

/** The stats used in combat: whole numbers of at least 1. */
export interface FinalCombatStats {
  readonly hp: number;
  readonly attack: number;
  readonly defense: number;
  readonly speed: number;
  /** In hundredths. */
  readonly attackSpeed: number;
  /** The average gain in damage from the active shentong, 1 without one. */
  readonly shentongSustainedDamageMultiplier: number;
}

/** A hypothetical loadout to evaluate instead of the equipped one. */
export interface CombatLoadoutOverride {
  readonly weaponProductId: string | null;
  /**
   * Without a quality the weapon counts with the plain values of its recipe.
   */
  readonly weaponQuality?: WeaponQuality;
  /** Ignored unless a quality is also given. */
  readonly weaponAffixIds?: readonly string[];
  /**
   * Null means no shentong; the equipped one is not used in its place.
   */
  readonly activeShentongId: string | null;
}

/**
 * Also the bar that each catalog weapon has to clear, so raising it can make the module fail to
 * load.
 */
export const UNARMED_ATTACK_SPEED = 70;
const MIN_ATTACK_SPEED = 20;
const MAX_ATTACK_SPEED = 300;

/** Throws at load time if any weapon is worse than bare hands. */
export function checkWeaponsBeatBareHands(weapons: readonly WeaponQipuDefinition[]): void {
  for (const { productName, attackSpeed, ampStats } of weapons) {
    // Speed and attack bonus are weighed together: speed 60 with 20% gives 72 and passes, while
    // speed 56 with 25% gives exactly 70 and throws, because the value must be strictly higher.
    const value = attackSpeed * (1 + ampStats.attackAmp / 100);
    if (value > UNARMED_ATTACK_SPEED) continue;
    throw new Error(
      `[FinalCombatStatsService] 武器 ${productName} 的持续攻击系数 ${value} 不得低于普通空手 ${UNARMED_ATTACK_SPEED}`,
    );
  }
}
// Has to stay below the constants: the function is hoisted, but reading UNARMED_ATTACK_SPEED
// before its declaration has run would throw.
checkWeaponsBeatBareHands(WEAPON_QIPU_CATALOG);

interface HeldWeapon {
  readonly type: WeaponType | null;
  readonly amp: WeaponAmpStats;
  readonly attackSpeed: number;
}

/**
 * The null type matches no weapon type, so a shentong bound to a weapon has no effect with bare
 * hands.
 */
const BARE_HANDS: HeldWeapon = {
  type: null,
  amp: { attackAmp: 0, defenseAmp: 0, hpAmp: 0 },
  attackSpeed: UNARMED_ATTACK_SPEED,
};

/** Sect members hold instances with a quality and a wash; members of other forces hold plain products. */
function resolveWeapon(member: DiscipleRecord, override: CombatLoadoutOverride | undefined): HeldWeapon {
  // With an override the equipped piece is not looked up, so its quality and affixes cannot leak
  // into the trial weapon.
  const piece = override ? null : EquipmentInstanceRepository.get(member.equippedWeaponInstanceId);
  const productId = override
    ? override.weaponProductId
    : (piece?.templateId ?? member.equippedWeaponProductId);
  const recipe = getWeaponQipuByProductId(productId);
  // An id that has no recipe is treated like having no weapon.
  if (!recipe) return BARE_HANDS;
  const { weaponType: type, ampStats, attackSpeed } = recipe;
  const quality = piece?.quality ?? override?.weaponQuality;
  if (!quality) return { type, amp: ampStats, attackSpeed };
  // Taken from the same source as the quality when a piece is held; affixes alone never get this
  // far.
  const affixIds = piece?.affixIds ?? override?.weaponAffixIds;
  return {
    type,
    amp: applyWeaponInstanceAmpStats(ampStats, quality, affixIds),
    attackSpeed: applyWeaponInstanceAttackSpeed(attackSpeed, affixIds),
  };
}

/** The talismans burned by the sect strengthen its own members only. */
function resolveSacrificeBuff(member: DiscipleRecord): { attack: number; defense: number } {
  if (DiscipleRepository.getRosterIndex(member.id) === null) return { attack: 0, defense: 0 };
  const attack = TalismanSacrificePlatformRepository.getActiveEffectPercent('attack');
  const defense = TalismanSacrificePlatformRepository.getActiveEffectPercent('defense');
  // If at least one effect is positive, both values are passed on as read.
  return attack <= 0 && defense <= 0 ? { attack: 0, defense: 0 } : { attack, defense };
}

function resolveShentongMultiplier(
  member: DiscipleRecord,
  weaponType: WeaponType | null,
  shentongId: string | null,
): number {
  const shentong = getActiveShentongDefinition(shentongId);
  // The held weapon has to fit before skill is considered, so swapping weapons can switch the
  // shentong off. A multiplier of 1 leaves offense unchanged.
  if (!shentong || shentong.weaponType !== weaponType) return 1;
  // Uses the effective wudao, so points from the technique or from a master can help to meet the
  // requirement.
  if (!meetsShentongWudao(getEffectiveDiscipleSkill(member, 'wudao'), shentong)) return 1;
  return getShentongSustainedDamageMultiplier(member, shentong);
}

export function deriveFinalCombatStats(
  member: DiscipleRecord,
  override?: CombatLoadoutOverride,
): FinalCombatStats {
  // The base stats are already whole numbers here, so the final stats are rounded more than once;
  // merging the steps would shift some results by one.
  const body = applyInnateBodyStatMultiplier(deriveBaseStats(member), member.innateBodyStatMultiplier);
  const gongfa = resolveActiveGongfaState(member)?.effect.fixedStats;
  const weapon = resolveWeapon(member, override);
  const buff = resolveSacrificeBuff(member);
  // The talent multiplier scales the weapon's bonus, not the attack itself: 20% times 1.5 gives
  // 30%. Bare hands have no bonus to scale.
  const attackAmp = weapon.amp.attackAmp * getWeaponAttackMultiplier(member, weapon.type);
  // Fixed technique points are added before the percentages and are raised by them. Weapon and
  // talisman multiply each other: a body of 100 with 20 fixed points, 25% and 10% gives 120 × 1.25
  // × 1.1 = 165. Without a technique the fixed part is 0.
  const raise = (stat: keyof typeof body, amp: number, buffPercent: number) =>
    Math.max(1, Math.round((body[stat] + (gongfa?.[stat] ?? 0)) * (1 + amp / 100) * (1 + buffPercent / 100)));
  // A plain choice rather than a fallback with ??, since null in an override is a valid answer.
  const shentongId = override ? override.activeShentongId : member.equippedActiveShentongId;
  return Object.freeze({
    hp: raise('hp', weapon.amp.hpAmp, 0),
    attack: raise('attack', attackAmp, buff.attack),
    defense: raise('defense', weapon.amp.defenseAmp, buff.defense),
    speed: raise('speed', 0, 0),
    attackSpeed: clamp(Math.round(weapon.attackSpeed), MIN_ATTACK_SPEED, MAX_ATTACK_SPEED),
    shentongSustainedDamageMultiplier: resolveShentongMultiplier(member, weapon.type, shentongId),
  });
}
