/*
 * Answers what a member's talents add to cultivation, combat, crafts, healing and yields, and puts
 * effects into words for the player. Every query goes through getActiveTalent, which drops
 * sleeping slots, unknown ids and talents whose game system is pending. Most then add up the
 * values of matching effects with sumOf and turn the percent into a multiplier, a capped chance or
 * a number of months. Nothing is stored or changed here, so results follow the member's slots and
 * status at the time of the call.
 */
import { COMBAT_ATTRIBUTE_NAMES } from '../../catalogs/CombatAttribute';
import type { ShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import { WEAPON_TYPE_NAMES, type WeaponType } from '../../catalogs/WeaponType';
import { computeEnvironmentSpeedBonus, DEFAULT_ENVIRONMENT_AURA } from '../cultivation/CultivationMath';
import type { DiscipleRecord, TalentSlot } from '../DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../DiscipleTypes';
import { CULTIVATION_ATTRIBUTE_NAMES } from '../stats/DiscipleAttributeRules';
import { getTalentDefinition } from './TalentCatalog';
import {
  resolveTalentValue,
  type TalentCraft,
  type TalentDefinition,
  type TalentEffect,
  type TalentRootStat,
} from './TalentTypes';

/**
 * The queries need only the slots, so callers can pass any object that has them.
 */
type Gifted = Pick<DiscipleRecord, 'talents'>;

/** The talent of an awakened slot, when it is in force. */
function getActiveTalent(slot: TalentSlot): TalentDefinition | null {
  // A slot without a grade sleeps, and its talent id is not even looked up.
  const talent = slot.grade ? getTalentDefinition(slot.talentId) : null;
  return talent?.pendingSystem ? null : talent;
}

/**
 * Adds the values of all active talents whose effect the predicate accepts, each at the grade of
 * its own slot. The sum is 0 when none match, which callers rely on for a neutral result.
 */
function sumOf(member: Gifted, counts: (effect: TalentEffect) => boolean): number {
  let sum = 0;
  for (const slot of member.talents) {
    const effect = getActiveTalent(slot)?.effect;
    if (effect && counts(effect)) sum += resolveTalentValue(effect, slot.grade);
  }
  return sum;
}

export interface TalentSpeedEntry {
  readonly name: string;
  /** Percentage points of cultivation speed. */
  readonly value: number;
}

/** The talents' bonuses to cultivation speed at a location, itemized for both the total and the member screen. */
export function getTalentSpeedEntries(
  member: Pick<DiscipleRecord, 'talents' | 'status'>,
  environmentAura = DEFAULT_ENVIRONMENT_AURA,
): TalentSpeedEntry[] {
  // A location with a negative bonus counts as 0, so a talent that multiplies the bonus can't
  // deepen a penalty.
  const environmentBonus = Math.max(0, computeEnvironmentSpeedBonus(environmentAura));
  const entries: TalentSpeedEntry[] = [];
  for (const slot of member.talents) {
    const talent = getActiveTalent(slot);
    if (!talent) continue;
    const { name, effect } = talent;
    const value = resolveTalentValue(effect, slot.grade);
    if (effect.kind === 'speed_flat' && value > 0) entries.push({ name, value });
    // Listed even at 0, to show the player that the talent adds nothing yet.
    if (effect.kind === 'speed_secluded') {
      // The status only decides the value, not whether the entry appears.
      entries.push({ name, value: member.status === 'secluded' ? value : 0 });
    }
    if (effect.kind === 'environment_multiplier') {
      // Only the part beyond the plain bonus belongs to the talent. A value of 114 on a bonus of
      // 33 gives 33 * 0.14 = 4.62, rounded to one decimal as 4.6.
      const extra = Math.round(environmentBonus * (value / 100 - 1) * 10) / 10;
      // Left out at 0, unlike the seclusion talent: without an environment bonus there is nothing
      // to multiply.
      if (extra !== 0) entries.push({ name, value: extra });
    }
  }
  return entries;
}

export function getTalentTravelRelief(member: Gifted): number {
  return sumOf(member, effect => effect.kind === 'travel_relief');
}

export function getTalentBreakthroughExtra(member: Gifted): number {
  const extra = sumOf(member, effect => effect.kind === 'breakthrough_extra');
  // Stays below 100, so the extra can't amount to the whole of what the percent is taken from.
  return Math.min(99, extra);
}

export function getTalentAdjustedHealingMonths(member: Gifted, months: number): number {
  const speed = sumOf(member, effect => effect.kind === 'heal_speed');
  // The inner rounding makes whole months before the speed applies: 4.2 months count as 5, and at
  // 50 percent more speed 5 / 1.5 is rounded up to 4. Dividing 4.2 directly would give 3. Even an
  // injury of 0 months takes 1.
  return Math.max(1, Math.ceil(Math.max(1, Math.ceil(months)) / (1 + speed / 100)));
}

export function getTalentFarmlandYieldBonusPercent(member: Gifted): number {
  return sumOf(member, effect => effect.kind === 'lingtian_yield');
}

export function getTalentGardenYieldPercent(member: Gifted): number {
  return sumOf(member, effect => effect.kind === 'garden_yield');
}

/** The talents that are in force, in slot order, each with its value at the slot's grade. */
export function listActiveTalents(member: Gifted): { name: string; effect: TalentEffect; value: number }[] {
  // The empty array makes flatMap drop a slot, so the result can be shorter than the list of
  // slots.
  return member.talents.flatMap(slot => {
    const talent = getActiveTalent(slot);
    if (!talent) return [];
    return { name: talent.name, effect: talent.effect, value: resolveTalentValue(talent.effect, slot.grade) };
  });
}

export function getTalentRootStatBonus(member: Gifted, trait: string): number {
  // The trait is a plain string, so a caller may ask for traits that no talent covers and gets 0.
  return sumOf(member, effect => effect.kind === 'root_stat' && effect.stat === trait);
}

export function getWeaponAttackMultiplier(member: Gifted, weapon: WeaponType | null): number {
  // Without a weapon no effect matches, and the multiplier is 1.
  return 1 + sumOf(member, effect => effect.kind === 'weapon_attack' && effect.weapon === weapon) / 100;
}

/** Multiplies only the damage that a combat art deals beyond a normal attack. */
export function getShentongExtraMultiplier(
  member: Gifted,
  shentong: Pick<ShentongDefinition, 'weaponType' | 'rootAttribute'>,
): number {
  // One talent counts once, as its effect has a single kind, but talents of all three kinds add
  // up. A null attribute matches no attribute talent.
  const sum = sumOf(
    member,
    effect =>
      effect.kind === 'universal_shentong' ||
      (effect.kind === 'weapon_shentong' && effect.weapon === shentong.weaponType) ||
      (effect.kind === 'attribute_shentong' && effect.attribute === shentong.rootAttribute),
  );
  // Percents are added before the conversion: 5, 10 and 25 give 1.4, where multiplying the three
  // factors would give about 1.44.
  return 1 + sum / 100;
}

/**
 * Percents from 0 up to the limits set in getCraftTalentBonuses, not factors.
 */
export interface CraftTalentBonuses {
  readonly materialSaveChancePercent: number;
  readonly speedPercent: number;
  readonly doubleYieldChancePercent: number;
}

export function getCraftTalentBonuses(member: Gifted, craft: TalentCraft): CraftTalentBonuses {
  // Both kind and craft must match, so a talent for one craft never helps another.
  const sum = (kind: 'craft_save' | 'craft_speed' | 'craft_double') =>
    sumOf(member, effect => effect.kind === kind && effect.craft === craft);
  // Chances end at 100, while the speed ends at 90, so that a craft shortened by this percent
  // still takes a tenth of its time.
  return {
    materialSaveChancePercent: Math.min(100, sum('craft_save')),
    speedPercent: Math.min(90, sum('craft_speed')),
    doubleYieldChancePercent: Math.min(100, sum('craft_double')),
  };
}

const ROOT_STAT_NAMES: Readonly<Record<TalentRootStat, string>> = {
  offense: '攻伐',
  survival: '生存',
  guard: '护体',
  agility: '灵动',
};
/**
 * Names the activity of each craft, as the texts below need it, and not the skill, whose name
 * comes from DISCIPLE_SKILL_NAMES.
 */
const CRAFT_NAMES: Readonly<Record<TalentCraft, string>> = { dandao: '炼丹', lianqi: '炼器', fulu: '制符' };

/**
 * Expects the value already resolved for a grade and puts it in as it is, without checking that it
 * belongs to the effect.
 */
export function describeTalentEffect(effect: TalentEffect, value: number): string {
  // The ending shared by the three kinds that raise combat arts; the other cases don't use it.
  const shentongExtra = `：额外伤害 +${value}%（按超出普攻的部分结算）。`;
  // There is no default case: with strict null checks, a new effect kind fails to compile here
  // until it has a text.
  switch (effect.kind) {
    case 'speed_flat':
      return `修炼速度 +${value} 个百分点（无条件）`;
    case 'speed_secluded':
      return `闭关时修炼速度额外 +${value} 个百分点`;
    case 'travel_relief':
      // The value is taken off the penalty of 50 percent, so 20 points leave 30.
      return `外出任务减半惩罚减轻：减半 → 减 ${50 - value}%`;
    case 'environment_multiplier':
      // The value is a whole percent of the bonus: 118 reads as ×1.18. The weapon text differs, as
      // its value is only the part above 1.
      return `环境灵气加成 ×${(value / 100).toFixed(2)}`;
    case 'breakthrough_extra':
      return `大境界突破成功后额外获得 ${value}% 修为进度`;
    case 'weapon_attack':
      return `${WEAPON_TYPE_NAMES[effect.weapon]}类武器攻击增幅 ×${(1 + value / 100).toFixed(2)}。`;
    case 'weapon_shentong':
      return `${WEAPON_TYPE_NAMES[effect.weapon]}类主动神通${shentongExtra}`;
    case 'attribute_shentong':
      return `${COMBAT_ATTRIBUTE_NAMES[effect.attribute]}属性专属主动神通${shentongExtra}`;
    case 'universal_shentong':
      return `所有主动神通${shentongExtra}`;
    case 'root_stat':
      return `灵根${ROOT_STAT_NAMES[effect.stat]} +${value} 点`;
    case 'skill_points':
      return `${DISCIPLE_SKILL_NAMES[effect.skill]} +${value} 点`;
    case 'craft_save':
      return `${CRAFT_NAMES[effect.craft]}时 ${value}% 几率少消耗 1 份材料`;
    case 'craft_speed':
      return `${CRAFT_NAMES[effect.craft]}耗时缩短 ${value}%`;
    case 'craft_double':
      return `${CRAFT_NAMES[effect.craft]}时 ${value}% 几率产出双倍`;
    case 'formation_strength':
      return `布阵时阵法强度 +${value}%`;
    case 'garden_yield':
      return `药园种植产出 +${value}%`;
    case 'core_stat':
      return `${CULTIVATION_ATTRIBUTE_NAMES[effect.stat]} +${value} 点`;
    case 'lifespan_percent':
      return `寿元上限 +${value}%`;
    case 'heal_speed':
      return `疗伤恢复速度 +${value}%`;
    case 'lingtian_yield':
      return `任灵田看守时，灵田月产出 +${value}%`;
  }
}

/**
 * Chooses only the text. The seclusion talent is named as waiting here, yet getTalentSpeedEntries
 * does count it for a member whose status is `secluded`, so once that status can occur this
 * condition has to change too.
 */
export function describeTalentActivationStatus(effect: TalentEffect, pendingSystem: boolean): string {
  // Nothing puts a member into seclusion yet.
  const isPending = pendingSystem || effect.kind === 'speed_secluded';
  return isPending ? '（对应系统实装后生效）' : '（当前已生效）';
}
