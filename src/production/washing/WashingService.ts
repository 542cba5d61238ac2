import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { GRADES } from '../../base/Grade';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import type { EquipmentInstance } from '../../catalogs/instances/EquipmentInstanceTypes';
import { perSave } from '../../core/save/currentSave';
import { holdWeapon } from '../../members/loadout/automatic/heldWeapons';
import { type WashResult, XilianPlatformRepository } from './XilianPlatformRepository';

/** Stored weapons with the same template, quality and affixes. */
export interface WeaponGroup {
  /** The oldest weapon of the group. */
  readonly weapon: EquipmentInstance;
  quantity: number;
}

/** The id is null until the player has chosen or washed a weapon. */
const getChoice = perSave(() => {
  const waiting = EquipmentInstanceRepository.listAll().find(({ pendingAffixId }) => pendingAffixId);
  return { instanceId: waiting?.instanceId ?? null };
});

/** A waiting result can always be settled, also if the stored level of the platform was damaged. */
function isWashable({ equippedByRosterIndex, pendingAffixId, grade }: EquipmentInstance): boolean {
  return equippedByRosterIndex === null && (!!pendingAffixId || XilianPlatformRepository.canWashGrade(grade));
}

/** The weapon on the washing platform. Its waiting result is saved with it, the player's choice of the weapon isn't. */
export class WashingService {
  /**
   * The chosen weapon; before the player has chosen, the oldest one. Null when it has left the warehouse: the next wash
   * must not hit another weapon unasked.
   */
  static ensureSelectedWeapon(): EquipmentInstance | null {
    const { instanceId } = getChoice();
    if (instanceId === null) return EquipmentInstanceRepository.listStored().find(isWashable) ?? null;
    const chosen = EquipmentInstanceRepository.get(instanceId);
    return chosen && isWashable(chosen) ? chosen : null;
  }

  static hasChosen(): boolean {
    return getChoice().instanceId !== null;
  }

  static selectWeapon(instanceId: string): void {
    getChoice().instanceId = instanceId;
  }

  static getPendingAffixId(): string | null {
    return WashingService.ensureSelectedWeapon()?.pendingAffixId ?? null;
  }

  /** The washable weapons, highest grade first and in warehouse order within a grade. */
  static listWeaponGroups(): WeaponGroup[] {
    const groups = new Map<string, WeaponGroup>();
    for (const weapon of EquipmentInstanceRepository.listStored().filter(isWashable)) {
      const key = [weapon.templateId, weapon.quality, ...weapon.affixIds.toSorted()].join();
      const group = groups.get(key);
      if (group) group.quantity++;
      else groups.set(key, { weapon, quantity: 1 });
    }
    const getRank = ({ weapon }: WeaponGroup) => GRADES.indexOf(weapon.grade);
    return [...groups.values()].sort((a, b) => getRank(b) - getRank(a));
  }

  static washSelected(): WashResult {
    const weapon = WashingService.ensureSelectedWeapon();
    if (!weapon) return refuse('请先选择一件库房武器');
    if (weapon.pendingAffixId) return refuse('请先保留原属性或采用新属性');
    const result = XilianPlatformRepository.startWash(weapon.instanceId);
    if (!result.ok) return result;
    WashingService.selectWeapon(weapon.instanceId);
    EquipmentInstanceRepository.setPendingAffix(weapon.instanceId, result.value.affixId);
    return result;
  }

  /** Adopts or discards the waiting result. The cost of the wash stays spent either way. */
  static resolvePendingResult(adopt: boolean): ActionResult {
    const weapon = WashingService.ensureSelectedWeapon();
    if (!weapon?.pendingAffixId) return refuse('尚未洗炼');
    const { instanceId, pendingAffixId } = weapon;
    // The player may wash it once more.
    holdWeapon(instanceId);
    const isDone = adopt
      ? XilianPlatformRepository.adoptResult(instanceId, pendingAffixId)
      : EquipmentInstanceRepository.setPendingAffix(instanceId, null);
    return isDone ? succeed() : refuse('武器状态已经变化，无法采用洗炼结果');
  }
}
