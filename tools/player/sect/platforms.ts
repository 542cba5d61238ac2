/*
 * Plays the special platforms of three peaks: weapon washing on 'qi', talisman sacrifice on 'fu'
 * and the guard array on 'zhen'. Each group of moves is wrapped so that it gives null while its
 * peak is locked. The repositories hold the current selection, and most of their actions work on
 * it, so a slot or weapon is selected first and acted on right afterwards. An action put before
 * its selection would hit whatever was selected last.
 */
import { InventoryRepository } from '../../../src/catalogs/items/InventoryRepository';
import type { ProfessionalPeakId } from '../../../src/members/peaks';
import { MountainGuardArrayNexusRepository as Nexus } from '../../../src/production/guard_array/MountainGuardArrayNexusRepository';
import { isGradeWithin } from '../../../src/production/PlatformRules';
import { getEffectKind, TALISMANS_PER_SACRIFICE } from '../../../src/production/sacrifice/SacrificeRules';
import { TalismanSacrificePlatformRepository as Sacrifice } from '../../../src/production/sacrifice/TalismanSacrificePlatformRepository';
import { WashingService } from '../../../src/production/washing/WashingService';
import { PeakUnlockService } from '../../../src/sect/peaks/PeakUnlockService';
import { type Move, type Outcome, type Random, withOneOf } from '../Move';

/**
 * The little that both slot platforms have in common, so that `inSlotOf` can serve either.
 */
interface SlotPlatform {
  getState(): { slots: readonly { id: string }[] };
  getUnlockedSlotCount(): number;
  selectSlot(slotId: string): boolean;
}

function onPeak(peak: ProfessionalPeakId, moves: readonly Move[]): Move[] {
  return moves.map(move => ({
    ...move,
    // The lock is checked at each play, not when the table is built, so the moves come alive once
    // the peak opens. Name and rate stay as they were.
    play: random => (PeakUnlockService.isUnlocked(peak) ? move.play(random) : null),
  }));
}

/** Selects one of the unlocked slots first. */
function inSlotOf(platform: SlotPlatform, act: (random: Random) => Outcome): Move['play'] {
  // The slice takes the first slots up to the unlocked count, so it relies on unlocked slots
  // standing before locked ones. With 2 of 5 unlocked, only the first two can be drawn.
  return random =>
    withOneOf(random, platform.getState().slots.slice(0, platform.getUnlockedSlotCount()), ({ id }) => {
      platform.selectSlot(id);
      return act(random);
    });
}

function washWeapon(random: Random): Outcome {
  return withOneOf(random, WashingService.listWeaponGroups(), ({ weapon }) => {
    WashingService.selectWeapon(weapon.instanceId);
    // A successful wash leaves a result that has to be resolved, and both steps must succeed for a
    // true. After a failed wash nothing is resolved. The roll passes true 7 times in 10.
    return WashingService.washSelected().ok && WashingService.resolvePendingResult(random() < 0.7).ok;
  });
}

function sacrifice(random: Random): Outcome {
  // A talisman must be in stock in the number one sacrifice takes, lie within the grade cap and
  // have an effect that the selected slot can still take. The last test depends on the slot, so
  // this must run inside `inSlotOf`.
  const talismans = Sacrifice.listEligibleTalismans().filter(
    talisman =>
      InventoryRepository.has(talisman.productId, TALISMANS_PER_SACRIFICE) &&
      isGradeWithin(talisman.grade, Sacrifice.getGradeCap()) &&
      Sacrifice.isEffectKindAvailableForSelectedSlot(getEffectKind(talisman)!),
  );
  // The talisman is set on the selected slot before the start, and a refusal there skips the
  // start.
  return withOneOf(
    random,
    talismans,
    ({ productId }) => Sacrifice.setTalisman(productId) && Sacrifice.startSelectedSacrifice().ok,
  );
}

/**
 * Gives null for a slot without a plate, so that opening, closing and removing are tried only
 * where a plate lies.
 */
const withInstalledPlate = (act: () => { ok: boolean }) =>
  inSlotOf(Nexus, () => (Nexus.getSelectedSlot().arrayPlateInstanceId ? act().ok : null));

export const PLATFORM_MOVES: readonly Move[] = [
  ...onPeak('qi', [{ name: 'wash a weapon', timesPerYear: 2, play: washWeapon }]),
  ...onPeak('fu', [
    { name: 'sacrifice talismans', timesPerYear: 2, play: inSlotOf(Sacrifice, sacrifice) },
    {
      name: 'switch continuous sacrifice',
      timesPerYear: 0.3,
      play: inSlotOf(Sacrifice, random => Sacrifice.setContinuousSacrifice(random() < 0.5)),
    },
  ]),
  ...onPeak('zhen', [
    {
      name: 'install a guard array plate',
      timesPerYear: 0.5,
      play: inSlotOf(Nexus, random =>
        withOneOf(
          random,
          Nexus.listInstallableSectArrays(),
          ({ instance }) => Nexus.replaceSelected(instance.instanceId).ok,
        ),
      ),
    },
    {
      name: 'open or close the guard array',
      timesPerYear: 0.5,
      play: withInstalledPlate(() =>
        Nexus.getState().activeSlotId === Nexus.getSelectedSlot().id
          ? Nexus.deactivate()
          : Nexus.activateSelected(),
      ),
    },
    {
      name: 'remove a guard array plate',
      timesPerYear: 0.1,
      play: withInstalledPlate(() => Nexus.uninstallSelected()),
    },
  ]),
];
