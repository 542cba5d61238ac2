/*
 * Checks the talisman sacrifice platform, the mountain guard array and the wash affixes of
 * weapons. The platform's slots are compared with the chosen talisman, the calendar and the
 * platform's current limits. For the guard array, the slots, the plate instances and the wars of
 * the world are each stored apart, so the check joins them by id.
 */
import { parseWeaponWashAffix } from '../../../src/catalogs/instances/EquipmentInstanceTypes';
import { getFupuDefinitionByProductId } from '../../../src/catalogs/recipes/FupuCatalog';
import { GameTimeService } from '../../../src/core/time/GameTimeService';
import { MountainGuardArrayNexusRepository } from '../../../src/production/guard_array/MountainGuardArrayNexusRepository';
import { findSectPlate } from '../../../src/production/guard_array/SectPlate';
import { isGradeWithin } from '../../../src/production/PlatformRules';
import {
  getEffectKind,
  getEffectPercent,
  SACRIFICE_MONTHS,
} from '../../../src/production/sacrifice/SacrificeRules';
import { TalismanSacrificePlatformRepository } from '../../../src/production/sacrifice/TalismanSacrificePlatformRepository';
import { getPlayerHeadquartersCellId } from '../../../src/world/WorldState';
import { type Invariant, isWhole, requireAll, requireUnique } from '../Invariant';

export const PLATFORM_INVARIANTS: readonly Invariant[] = [
  {
    name: 'sacrifice platform',
    *check({ talismanSacrificePlatform: { slots } }) {
      const month = GameTimeService.totalMonths;
      const getTalisman = (slot: (typeof slots)[number]) =>
        getFupuDefinitionByProductId(slot.talismanProductId);
      // Slots whose product id gives no talisman are left out, so that empty slots don't clash
      // with each other. A chosen talisman counts even when its slot has no running buff.
      yield* requireUnique(slots.filter(getTalisman), 'effect kind', slot =>
        getEffectKind(getTalisman(slot)),
      );
      for (const [index, slot] of slots.entries()) {
        // The remaining rules concern a running buff, and a slot without an expiry month has none.
        if (slot.expiresAtMonth === null) continue;
        const talisman = getTalisman(slot);
        // At least one month must remain: in month 100 a buff may expire in 101 at the earliest,
        // and in 100 + SACRIFICE_MONTHS at the latest. Kind and percent are locked copies, so they
        // are compared with what the talisman gives now.
        yield* requireAll(slot, {
          'a buff is in an unlocked slot': index < TalismanSacrificePlatformRepository.getUnlockedSlotCount(),
          'an expired buff has been cleared': isWhole(slot.expiresAtMonth - month, 1, SACRIFICE_MONTHS),
          'the buff is that of the chosen talisman':
            slot.lockedEffectKind === getEffectKind(talisman) &&
            slot.lockedEffectPercent === getEffectPercent(talisman),
          'its grade is within the cap':
            slot.lockedGrade !== null &&
            isGradeWithin(slot.lockedGrade, TalismanSacrificePlatformRepository.getGradeCap()),
        });
      }
    },
  },
  {
    name: 'guard array',
    *check({ mountainGuardArrayNexus: nexus, arrayPlateInstances, setup, world }) {
      const installed = nexus.slots.filter(slot => slot.arrayPlateInstanceId !== null);
      // Plates may be assigned to other things than the sect, and those do not belong in these
      // slots.
      const assigned = Object.values(arrayPlateInstances.instances).filter(
        plate => plate.assignmentKind === 'sect',
      );
      for (const slot of installed) {
        const plate = findSectPlate(slot.arrayPlateInstanceId);
        // The slot names the plate and the plate must name the slot in return. The fee rule
        // applies to the active slot alone, so an installed plate that is not running may still be
        // unpaid.
        yield* requireAll(slot, {
          'it holds a sect plate that names this slot': plate?.instance.assignmentId === slot.id,
          'a running plate has paid its fee':
            slot.id !== nexus.activeSlotId || plate?.instance.activatedOnce === true,
        });
      }
      // One war is enough, but it must be in the fighting state and at the headquarters cell. A
      // fight against the player at another cell does not count.
      const isBesieged = Object.values(world.npcWars).some(
        ({ status, targetKind, targetCellId }) =>
          status === 'fighting' &&
          targetKind === 'player' &&
          targetCellId === getPlayerHeadquartersCellId(world),
      );
      // The attack flag must match in both directions, and outside challenge mode it must be false
      // even during such a fight. The totals complete the slot check above: three plates assigned
      // to the sect with two filled slots mean that one plate is in no slot.
      yield* requireAll(nexus, {
        'the sect is under attack while an army fights at its headquarters':
          nexus.underAttack === (isBesieged && setup?.mode === 'challenge'),
        'every assigned plate is in a slot': assigned.length === installed.length,
        'the active slot has an effect':
          nexus.activeSlotId === null || MountainGuardArrayNexusRepository.getActiveEffect() !== null,
      });
    },
  },
  {
    name: 'wash affixes',
    *check({ equipmentInstances }) {
      for (const weapon of Object.values(equipmentInstances.instances)) {
        // One wash affix is allowed, so a weapon is reported from the second on. Affixes that do
        // not parse as wash affixes are not counted.
        if (weapon.affixIds.filter(parseWeaponWashAffix).length < 2) continue;
        yield { problem: 'a weapon has several wash affixes', record: weapon };
      }
    },
  },
];
