import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { MountainGuardArrayNexusRepository } from '../../production/guard_array/MountainGuardArrayNexusRepository';
import { unwrap } from '../teams';

/** The common sect plates, by formation type. Each has 10,000 durability. */
export const SECT_PLATES = {
  defense: 'shanhe_array_plate',
  attack: 'tiangang_array_plate',
  empower: 'siji_array_plate',
  resonance: 'zhongmiao_array_plate',
} as const;

export function storePlate(productId: string = SECT_PLATES.defense, currentDurability?: number): string {
  return ArrayPlateInstanceRepository.create(productId, { currentDurability })!.instanceId;
}

/** Installs a new plate in the selected slot and starts it. Returns its instance id. */
export function runGuardArray(productId?: string, currentDurability?: number): string {
  const instanceId = storePlate(productId, currentDurability);
  MountainGuardArrayNexusRepository.installSelected(instanceId);
  unwrap(MountainGuardArrayNexusRepository.activateSelected());
  return instanceId;
}
