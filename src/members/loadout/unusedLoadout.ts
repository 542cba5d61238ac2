import { groupBy } from '../../base/groupBy';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { compareWeaponValue, type EquipmentInstance } from '../../catalogs/instances/EquipmentInstanceTypes';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getWeaponQipuByProductId } from '../../catalogs/recipes/WeaponQipuCatalog';
import type { ShentongDefinition } from '../../catalogs/shentong/ShentongCatalog';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { getMemberSettingsForDisciple } from '../settings/memberRuleGroups';
import { calculateDiscipleCombatPower } from '../stats/CombatPowerService';
import { getShentongSustainedDamageMultiplier } from '../techniques/ShentongRules';
import { isWeaponHeld } from './automatic/heldWeapons';
import {
  getEquippedActiveShentong,
  getShentongUnavailableReason,
  listCollectedShentong,
} from './LoadoutChoices';
import { canAutoConfigureLoadout, getGradeRank } from './LoadoutRules';
import { compareLoadoutPriority } from './loadoutPriority';

/** As many as live in a young sect. In an older one the strongest hold most of its power, and rating all takes long. */
const RATED_MEMBERS = 20;
/** A smaller gain isn't worth the player's taps. */
const LEAST_GAIN = 1.02;

/** The strongest members at home whose rule leaves this choice to the player. */
function listUndecided(rule: 'autoWeaponMode' | 'autoShentongMode'): DiscipleRecord[] {
  return DiscipleRepository.listLiving()
    .filter(member => getMemberSettingsForDisciple(member)[rule] === 'off' && canAutoConfigureLoadout(member))
    .sort(compareLoadoutPriority)
    .slice(0, RATED_MEMBERS);
}

/** The unused weapons of each type, the best last. */
function listUnusedWeapons(): EquipmentInstance[][] {
  const grades = new Map<string, number>();
  const getGrade = ({ templateId }: EquipmentInstance) => grades.get(templateId)!;
  const pieces = EquipmentInstanceRepository.listStored().filter(({ templateId, instanceId }) => {
    const recipe = getWeaponQipuByProductId(templateId);
    if (!recipe || InventoryRepository.isLocked(templateId) || isWeaponHeld(instanceId)) return false;
    grades.set(templateId, getGradeRank(recipe));
    return true;
  });
  const byType = groupBy(pieces, ({ templateId }) => getWeaponQipuByProductId(templateId)!.weaponType);
  return [...byType.values()].map(equals =>
    equals.sort((a, b) => getGrade(a) - getGrade(b) || compareWeaponValue(a, b)),
  );
}

/** Who would be stronger with which weapon that nobody uses, the strongest first. Each weapon goes to one member. */
export function listTakersOfUnusedWeapons(): { member: DiscipleRecord; piece: EquipmentInstance }[] {
  const stacks = listUnusedWeapons();
  if (stacks.length === 0) return [];
  return listUndecided('autoWeaponMode').flatMap(member => {
    let best = { power: LEAST_GAIN * calculateDiscipleCombatPower(member), stack: [] as EquipmentInstance[] };
    for (const stack of stacks) {
      const piece = stack.at(-1);
      if (!piece) continue;
      const power = calculateDiscipleCombatPower(member, {
        weaponProductId: piece.templateId,
        weaponQuality: piece.quality,
        weaponAffixIds: piece.affixIds,
        activeShentongId: member.equippedActiveShentongId ?? null,
      });
      if (power > best.power) best = { power, stack };
    }
    const piece = best.stack.pop();
    return piece ? { member, piece } : [];
  });
}

/** Who could use which better art of the library than the present one, with the weapon in hand. */
export function listTakersOfUnusedArts(): { member: DiscipleRecord; art: ShentongDefinition }[] {
  const arts = listCollectedShentong();
  if (arts.length === 0) return [];
  return listUndecided('autoShentongMode').flatMap(member => {
    const rate = (art: ShentongDefinition | null) =>
      art && getShentongUnavailableReason(member, art) === null
        ? getShentongSustainedDamageMultiplier(member, art)
        : 1;
    const [best] = arts.map(art => ({ art, value: rate(art) })).sort((a, b) => b.value - a.value);
    const isBetter = best.value > LEAST_GAIN * rate(getEquippedActiveShentong(member));
    return isBetter ? { member, art: best.art } : [];
  });
}
