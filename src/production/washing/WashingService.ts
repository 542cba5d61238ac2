import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { GRADES } from '../../base/Grade';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import type { EquipmentInstance } from '../../catalogs/instances/EquipmentInstanceTypes';
import { perSave } from '../../core/save/currentSave';
import { type WashResult, XilianPlatformRepository } from './XilianPlatformRepository';

/** Stored weapons with the same template, quality and affixes. */
export interface WeaponGroup {
  /** The oldest weapon of the group. */
  readonly weapon: EquipmentInstance;
  quantity: number;
}

interface WashSelection {
  selectedInstanceId: string | null;
  /** A paid result that waits to be adopted or discarded. */
  pendingAffixId: string | null;
}

const getSelection = perSave<WashSelection>(() => ({ selectedInstanceId: null, pendingAffixId: null }));

function isWashable(weapon: EquipmentInstance): boolean {
  return weapon.equippedByRosterIndex === null && XilianPlatformRepository.canWashGrade(weapon.grade);
}

/**
 * The weapon on the washing platform and the result that waits for the player's choice. Both outlive the panel and
 * scene changes, but aren't saved.
 */
export class WashingService {
  /** Returns the selected weapon. If it has left the warehouse, its result is dropped and the oldest one is selected. */
  static ensureSelectedWeapon(): EquipmentInstance | null {
    const selected = EquipmentInstanceRepository.get(getSelection().selectedInstanceId);
    if (selected && isWashable(selected)) return selected;
    const oldest = EquipmentInstanceRepository.listStored().find(isWashable) ?? null;
    WashingService.selectWeapon(oldest?.instanceId ?? null);
    return oldest;
  }

  static selectWeapon(instanceId: string | null): void {
    Object.assign(getSelection(), { selectedInstanceId: instanceId, pendingAffixId: null });
  }

  static getPendingAffixId(): string | null {
    WashingService.ensureSelectedWeapon();
    return getSelection().pendingAffixId;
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
    const selection = getSelection();
    if (selection.pendingAffixId) return refuse('请先保留原属性或采用新属性');
    const result = XilianPlatformRepository.startWash(weapon.instanceId);
    if (result.ok) selection.pendingAffixId = result.value.affixId;
    return result;
  }

  /** Adopts or discards the waiting result. The cost of the wash stays spent either way. */
  static resolvePendingResult(adopt: boolean): ActionResult {
    const selection = getSelection();
    const { selectedInstanceId, pendingAffixId } = selection;
    if (!selectedInstanceId || !pendingAffixId) return refuse('尚未洗炼');
    selection.pendingAffixId = null;
    if (adopt && !XilianPlatformRepository.adoptResult(selectedInstanceId, pendingAffixId)) {
      return refuse('武器状态已经变化，无法采用洗炼结果');
    }
    return succeed();
  }
}
