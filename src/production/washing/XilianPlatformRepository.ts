/*
 * Rolls a wash for a weapon, takes its price and derives from the building level which grades the
 * platform accepts. `startWash` makes its checks before it takes the price, then returns an
 * encoded affix without writing it to the weapon. The caller has to keep that affix and hand it to
 * `adoptResult`, which is the step that changes the weapon.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { GRADES, type Grade } from '../../base/Grade';
import { clamp } from '../../base/rounding';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { encodeWeaponWashAffix } from '../../catalogs/instances/EquipmentInstanceTypes';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import { Time } from '../../engine/Time';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { isGradeWithin } from '../PlatformRules';
import { rollWashAffix, WASH_COSTS, WASHING_PLATFORM_ID, type WashCost } from './WashRules';

export type WashResult = ActionResult<{ affixId: string }>;

/** The washing platform, which rolls a new affix for a stored weapon. It has no save section of its own. */
export class XilianPlatformRepository {
  static getGradeCap(): Grade {
    return XilianPlatformRepository.getGradeCapForLevel(BuildingRepository.getLevel(WASHING_PLATFORM_ID));
  }

  static getGradeCapForLevel(level: number): Grade {
    // Levels count from 1 and the array from 0. Level 2.7 is floored to 2 and gives `GRADES[1]`;
    // level 0 gives the first grade, and a level past the end gives the last.
    return GRADES[clamp(Math.floor(level), 1, GRADES.length) - 1];
  }

  static canWashGrade(grade: Grade): boolean {
    return isGradeWithin(grade, XilianPlatformRepository.getGradeCap());
  }

  static getCost(grade: Grade): WashCost {
    return WASH_COSTS[grade];
  }

  /** Pays for a wash and returns the rolled affix. The weapon stays as it is until `adoptResult`. */
  static startWash(instanceId: string, attributeRoll = Time.random(), levelRoll = Time.random()): WashResult {
    const weapon = EquipmentInstanceRepository.get(instanceId);
    // Compared with null because roster index 0 belongs to a real member.
    if (!weapon || weapon.equippedByRosterIndex !== null) return refuse('该武器已不在库房中');
    if (!XilianPlatformRepository.canWashGrade(weapon.grade)) {
      return refuse('洗炼台等级不足，无法洗炼该品阶武器');
    }
    const recipe = getWeaponQipuByProductId(weapon.templateId);
    if (!recipe) return refuse('武器模板异常，无法洗炼');
    const { oreId, oreCount, lingShi } = WASH_COSTS[weapon.grade];
    if (!InventoryRepository.has(oreId, oreCount)) return refuse('洗炼矿材不足');
    // This call is both the last check and the payment. It comes after the ore check and before
    // the ore is removed, so a refusal for either reason leaves both stocks as they were.
    if (!EconomyRepository.spendLingShi(lingShi)) return refuse('灵石不足');
    InventoryRepository.remove(oreId, oreCount);
    return succeed({
      affixId: encodeWeaponWashAffix(rollWashAffix(recipe.ampStats, attributeRoll, levelRoll)),
    });
  }

  static adoptResult(instanceId: string, affixId: string): boolean {
    return EquipmentInstanceRepository.setWashAffix(instanceId, affixId);
  }
}
