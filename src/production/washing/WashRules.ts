import type { Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import type { WeaponWashAffix, WeaponWashAttribute } from '../../catalogs/instances/EquipmentInstanceTypes';
import type { WeaponAmpStats } from '../../catalogs/instances/WeaponAmpRules';

export const WASHING_PLATFORM_ID = 'xilianPlatform';

const MAX_AFFIX_LEVEL = 3;

export interface WashCost {
  readonly oreId: string;
  readonly oreCount: number;
  readonly lingShi: number;
}

export const WASH_COSTS: Readonly<Record<Grade, WashCost>> = {
  common: { oreId: 'iron_ore', oreCount: 3, lingShi: 50 },
  refined: { oreId: 'silver_ore', oreCount: 3, lingShi: 200 },
  spirit: { oreId: 'spirit_iron_ore', oreCount: 3, lingShi: 1000 },
  treasure: { oreId: 'mystic_iron_ore', oreCount: 3, lingShi: 5000 },
  dao: { oreId: 'taiyi_gold_essence', oreCount: 3, lingShi: 25000 },
  immortal: { oreId: 'azure_celestial_crystal', oreCount: 3, lingShi: 100000 },
};

/**
 * Picks the affix for two rolls in [0, 1). A wash never adds more to a stat than the recipe itself gives, so a stat
 * that the recipe lacks can't come up; attack speed always can.
 */
export function rollWashAffix(
  amp: WeaponAmpStats,
  attributeRoll: number,
  levelRoll: number,
): WeaponWashAffix {
  const limits: [WeaponWashAttribute, number][] = [
    ['attack', amp.attackAmp],
    ['defense', amp.defenseAmp],
    ['hp', amp.hpAmp],
    ['speed', MAX_AFFIX_LEVEL],
  ];
  const candidates = limits.filter(([, limit]) => limit >= 1);
  const index = clamp(Math.floor(attributeRoll * candidates.length), 0, candidates.length - 1);
  const [attribute, limit] = candidates[index];
  const level = levelRoll < 0.6 ? 1 : levelRoll < 0.9 ? 2 : MAX_AFFIX_LEVEL;
  return { attribute, level: Math.min(level, Math.floor(limit)) };
}
