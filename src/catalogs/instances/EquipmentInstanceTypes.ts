import type { Grade } from '../../base/Grade';
import type { WeaponAmpStats } from './WeaponAmpRules';

export const WEAPON_QUALITIES = ['lower', 'middle', 'upper', 'supreme'] as const;

export type WeaponQuality = (typeof WEAPON_QUALITIES)[number];

export interface EquipmentInstance {
  instanceId: string;
  /** The weapon's product id. */
  templateId: string;
  grade: Grade;
  quality: WeaponQuality;
  affixIds: string[];
  /** Stable roster index of the crafter; null for a weapon obtained elsewhere. */
  crafterRosterIndex: number | null;
  craftedMonth: number;
  /** Stable roster index of the holder; null while stored. */
  equippedByRosterIndex: number | null;
  /** The affix of a paid wash, until the player adopts or discards it. */
  pendingAffixId?: string;
  isNew: boolean;
}

/** Whether the weapon can be given to a member, sold or delivered. It can't while a wash result waits. */
export function isWeaponStored({ equippedByRosterIndex, pendingAffixId }: EquipmentInstance): boolean {
  return equippedByRosterIndex === null && !pendingAffixId;
}

export const WEAPON_QUALITY_ORDER: Readonly<Record<WeaponQuality, number>> = {
  lower: 0,
  middle: 1,
  upper: 2,
  supreme: 3,
};

export const WEAPON_QUALITY_NAMES: Readonly<Record<WeaponQuality, string>> = {
  lower: '下品',
  middle: '中品',
  upper: '上品',
  supreme: '极品',
};

export const WEAPON_QUALITY_MULTIPLIERS: Readonly<Record<WeaponQuality, number>> = {
  lower: 0.9,
  middle: 1,
  upper: 1.1,
  supreme: 1.2,
};

const WASH_ATTRIBUTE_NAMES = { attack: '攻击', defense: '防御', hp: '生命', speed: '攻速' } as const;

export type WeaponWashAttribute = keyof typeof WASH_ATTRIBUTE_NAMES;

export interface WeaponWashAffix {
  readonly attribute: WeaponWashAttribute;
  readonly level: number;
}

export function parseWeaponWashAffix(id: string | null | undefined): WeaponWashAffix | null {
  const match = /^wash_(attack|defense|hp|speed)_([123])$/.exec(id ?? '');
  return match && { attribute: match[1] as WeaponWashAttribute, level: Number(match[2]) };
}

export function encodeWeaponWashAffix({ attribute, level }: WeaponWashAffix): string {
  return `wash_${attribute}_${level}`;
}

/** Only the first wash affix in a weapon's list takes effect. */
export function getWeaponWashAffix(affixIds: readonly string[] | null | undefined): WeaponWashAffix | null {
  for (const id of affixIds ?? []) {
    const affix = parseWeaponWashAffix(id);
    if (affix) return affix;
  }
  return null;
}

/**
 * Sorts weapons of one template, least valuable first. Quality comes by chance with every craft, washing is paid for
 * each weapon, so a washed weapon is worth more than any unwashed one.
 */
export function compareWeaponValue(a: EquipmentInstance, b: EquipmentInstance): number {
  const [washA, washB] = [a, b].map(({ affixIds }) => getWeaponWashAffix(affixIds)?.level ?? 0);
  return (
    Number(washA > 0) - Number(washB > 0) ||
    WEAPON_QUALITY_ORDER[a.quality] - WEAPON_QUALITY_ORDER[b.quality] ||
    washA - washB
  );
}

export function describeWeaponWashAffix(affixIds: readonly string[] | null | undefined): string {
  const affix = getWeaponWashAffix(affixIds);
  if (!affix) return '无';
  const amount = affix.attribute === 'speed' ? `0.0${affix.level}` : `${affix.level}%`;
  return `${WASH_ATTRIBUTE_NAMES[affix.attribute]} +${amount}`;
}

export function applyWeaponQualityToAmpStats(amp: WeaponAmpStats, quality: WeaponQuality): WeaponAmpStats {
  const scale = (value: number) => Math.round(value * WEAPON_QUALITY_MULTIPLIERS[quality]);
  return { attackAmp: scale(amp.attackAmp), defenseAmp: scale(amp.defenseAmp), hpAmp: scale(amp.hpAmp) };
}

/** Quality scales what the template gives; washing adds its points afterwards. */
export function applyWeaponInstanceAmpStats(
  amp: WeaponAmpStats,
  quality: WeaponQuality,
  affixIds: readonly string[] | null | undefined,
): WeaponAmpStats {
  const scaled = applyWeaponQualityToAmpStats(amp, quality);
  const wash = getWeaponWashAffix(affixIds);
  const bonus = (attribute: WeaponWashAttribute) => (wash?.attribute === attribute ? wash.level : 0);
  return {
    attackAmp: scaled.attackAmp + bonus('attack'),
    defenseAmp: scaled.defenseAmp + bonus('defense'),
    hpAmp: scaled.hpAmp + bonus('hp'),
  };
}

/** Quality never changes the speed, only washing does. */
export function applyWeaponInstanceAttackSpeed(
  attackSpeed: number,
  affixIds: readonly string[] | null | undefined,
): number {
  const wash = getWeaponWashAffix(affixIds);
  return attackSpeed + (wash?.attribute === 'speed' ? wash.level : 0);
}
