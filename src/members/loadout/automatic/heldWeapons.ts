import { perSave } from '../../../core/save/currentSave';

const getHeldIds = perSave(() => new Set<string>());

/**
 * Keeps automation away from a weapon that the player has just moved or washed, until the month ends. Otherwise it would
 * be given out again before he could hand it to somebody else.
 */
export function holdWeapon(instanceId: string): void {
  getHeldIds().add(instanceId);
}

export function isWeaponHeld(instanceId: string | null | undefined): boolean {
  return getHeldIds().has(instanceId ?? '');
}

/** Returns whether any weapon was held. */
export function releaseWeapons(): boolean {
  const wasHolding = getHeldIds().size > 0;
  getHeldIds().clear();
  return wasHolding;
}
