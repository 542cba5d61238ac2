import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { type GuardArrayDamage, NO_DAMAGE } from './ArrayDamageRules';
import type { GuardArrayActiveEffect } from './GuardArrayRules';
import { mountainGuardArrayNexusSection as section } from './MountainGuardArrayNexusSection';

export type GuardArrayDamageSource = 'direct' | 'formation_break';

export interface GuardArrayDamageResult extends GuardArrayDamage {
  /** False when nothing was applied. */
  readonly ok: boolean;
  readonly source: GuardArrayDamageSource;
  readonly remainingDurability: number;
  /** The plate reached 0 and was destroyed. */
  readonly broken: boolean;
}

export function refuseDamage(source: GuardArrayDamageSource, durability = 0): GuardArrayDamageResult {
  return { ...NO_DAMAGE, ok: false, source, remainingDurability: durability, broken: false };
}

/** Closes the array and deletes its plate, which can't be repaired any more. */
function destroyBrokenArray(instanceId: string): void {
  const { state } = section;
  for (const slot of state.slots) {
    if (slot.arrayPlateInstanceId === instanceId) slot.arrayPlateInstanceId = null;
  }
  state.activeSlotId = null;
  ArrayPlateInstanceRepository.remove(instanceId);
}

/** The running plate takes damage only in a battle at the sect. `getDamage` gives null for a blow without effect. */
export function damageArray(
  effect: GuardArrayActiveEffect | null,
  source: GuardArrayDamageSource,
  getDamage: (effect: GuardArrayActiveEffect) => GuardArrayDamage | null,
): GuardArrayDamageResult {
  const damage = effect && section.state.underAttack && getDamage(effect);
  if (!effect || !damage) return refuseDamage(source, effect?.durability);
  const { instanceId } = effect.instance;
  const remainingDurability = Math.max(0, effect.durability - damage.durabilityDamage);
  const broken = remainingDurability === 0;
  if (broken) destroyBrokenArray(instanceId);
  else ArrayPlateInstanceRepository.setSectDurability(instanceId, remainingDurability);
  section.commit();
  return { ...damage, ok: true, source, remainingDurability, broken };
}
