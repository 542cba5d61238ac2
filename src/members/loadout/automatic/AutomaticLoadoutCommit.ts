/*
 * Applies a batch of weapon and art changes as one unit. Each change is first turned into a plan
 * with the loadout before and after, which only reads the repositories. The weapon moves of all
 * plans are then checked against each other, and only after that are the members written and the
 * assignments handed to the repository. If it refuses them, the old loadouts are written back.
 */
import {
  type EquipmentAssignment,
  EquipmentInstanceRepository,
} from '../../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { getActiveShentongDefinition } from '../../../catalogs/shentong/ShentongCatalog';
import type { DiscipleRecord } from '../../DiscipleRecord';
import { DiscipleRepository } from '../../DiscipleRepository';
import { getEffectiveDiscipleSkill } from '../../stats/DiscipleEffectiveStats';
import { meetsShentongWudao } from '../../techniques/ShentongRules';
import { canAutoConfigureLoadout, getCarriedWeaponProductId } from '../LoadoutRules';

/** A present key gives the wanted value (null to unequip); an absent key keeps the current value. */
export interface AutomaticLoadoutChange {
  readonly discipleId: string;
  readonly weaponInstanceId?: string | null;
  readonly activeShentongId?: string | null;
}

type Loadout = Pick<
  DiscipleRecord,
  'equippedWeaponInstanceId' | 'equippedWeaponProductId' | 'equippedActiveShentongId'
>;

interface PlannedLoadout {
  readonly member: DiscipleRecord;
  readonly rosterIndex: number;
  readonly isWeaponChanged: boolean;
  readonly isShentongChanged: boolean;
  readonly before: Loadout;
  readonly after: Loadout;
}

function canTakeUp(member: DiscipleRecord, shentongId: string, weaponProductId: string | null): boolean {
  const shentong = getActiveShentongDefinition(shentongId);
  if (!shentong || !ScriptureRepository.has(shentongId)) return false;
  if (getWeaponQipuByProductId(weaponProductId)?.weaponType !== shentong.weaponType) return false;
  return meetsShentongWudao(getEffectiveDiscipleSkill(member, 'wudao'), shentong);
}

/** The loadout that results from the change, or null when the change is not allowed. */
function planLoadout(change: AutomaticLoadoutChange): PlannedLoadout | null {
  const member = DiscipleRepository.getById(change.discipleId);
  const rosterIndex = member && DiscipleRepository.getRosterIndex(member.id);
  // The index is compared with null, since a plain truth test would also reject index 0.
  if (!member || rosterIndex === null || !canAutoConfigureLoadout(member)) return null;

  // Missing fields become null, so that unequipping a member who has no weapon compares as equal
  // and does not count as a change.
  const before: Loadout = {
    equippedWeaponInstanceId: member.equippedWeaponInstanceId ?? null,
    equippedWeaponProductId: member.equippedWeaponProductId ?? null,
    equippedActiveShentongId: member.equippedActiveShentongId ?? null,
  };
  const instanceId =
    change.weaponInstanceId === undefined ? before.equippedWeaponInstanceId : change.weaponInstanceId;
  const piece = EquipmentInstanceRepository.get(instanceId);
  if (instanceId && !getWeaponQipuByProductId(piece?.templateId)) return null;
  const isWeaponChanged = instanceId !== before.equippedWeaponInstanceId;
  const weaponProductId = isWeaponChanged ? (piece?.templateId ?? null) : getCarriedWeaponProductId(member);
  // A lock on either product blocks the move: the one taken up or the one laid down. With the
  // weapon unchanged the list is empty, so a lock does not stop a change of art.
  const moved = isWeaponChanged ? [weaponProductId, before.equippedWeaponProductId] : [];
  if (moved.some(productId => productId && InventoryRepository.isLocked(productId))) return null;

  const shentongId =
    change.activeShentongId === undefined ? before.equippedActiveShentongId : change.activeShentongId;
  const isShentongChanged = shentongId !== before.equippedActiveShentongId;
  // Only a newly chosen art is checked. A kept one may stop matching the weapon, as when a member
  // with a sword art loses the sword.
  if (isShentongChanged && shentongId && !canTakeUp(member, shentongId, weaponProductId)) return null;
  return {
    member,
    rosterIndex,
    isWeaponChanged,
    isShentongChanged,
    before,
    after: {
      equippedWeaponInstanceId: instanceId,
      equippedWeaponProductId: isWeaponChanged ? weaponProductId : before.equippedWeaponProductId,
      equippedActiveShentongId: shentongId,
    },
  };
}

/**
 * Unequips all old weapons before equipping the new ones, so that members can swap. Null when two members would get the
 * same weapon, or one that another member keeps.
 */
function listAssignments(plans: readonly PlannedLoadout[]): EquipmentAssignment[] | null {
  const holders = new Map<string, number | null>();
  const moves = plans.filter(plan => plan.isWeaponChanged);
  // Example: roster 3 holds w1, roster 5 holds w2, and they swap. This loop sets both to null, the
  // next sets w2 to 3 and w1 to 5, which leaves one assignment per weapon.
  for (const { before } of moves) {
    if (before.equippedWeaponInstanceId) holders.set(before.equippedWeaponInstanceId, null);
  }
  for (const { after, rosterIndex } of moves) {
    const instanceId = after.equippedWeaponInstanceId;
    if (!instanceId) continue;
    // The map comes before the repository, which still shows the holders from before the batch. A
    // weapon claimed earlier in this loop already has an index here, so a second claim fails.
    const holder = holders.has(instanceId)
      ? holders.get(instanceId)
      : EquipmentInstanceRepository.get(instanceId)?.equippedByRosterIndex;
    if (holder !== null) return null;
    holders.set(instanceId, rosterIndex);
  }
  return [...holders].map(([instanceId, equippedByRosterIndex]) => ({ instanceId, equippedByRosterIndex }));
}

/** Carries out all the changes or none, and returns the ids of the members that changed. */
export function commitAutomaticLoadouts(changes: readonly AutomaticLoadoutChange[]): string[] {
  // Two changes for one member would both be planned from the same old loadout, and the later
  // would overwrite the earlier.
  if (new Set(changes.map(change => change.discipleId)).size < changes.length) return [];
  const plans: PlannedLoadout[] = [];
  for (const change of changes) {
    const plan = planLoadout(change);
    if (!plan) return [];
    if (plan.isWeaponChanged || plan.isShentongChanged) plans.push(plan);
  }
  const assignments = listAssignments(plans);
  if (!assignments) return [];
  // Members are written first, so code that runs inside applyAssignments already sees the new
  // loadouts. With only art changes there are no assignments, and the repository is not called.
  for (const { member, after } of plans) Object.assign(member, after);
  if (assignments.length > 0 && !EquipmentInstanceRepository.applyAssignments(assignments)) {
    for (const { member, before } of plans) Object.assign(member, before);
    return [];
  }
  return plans.map(plan => plan.member.id);
}
