import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { getItemDefinition, type ItemDefinition } from '../../catalogs/items/ItemCatalog';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { MEMBER_LOADOUT_SLOT_COUNT } from '../../members/DiscipleTypes';
import { MemberAutoCombatPillService } from '../../members/loadout/automatic/MemberAutoCombatPillService';
import { MemberAutoTalismanService } from '../../members/loadout/automatic/MemberAutoTalismanService';
import type { SupplySlotKind } from '../../members/loadout/LoadoutRules';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import { isFallen } from '../../members/membership';
import { type DeploymentSupplyRule, type DeploymentSupplySlots, readSupplySlots } from './DeploymentPreset';
import { DianjiangPlatformRepository, type MemberSupplyPlan } from './DianjiangPlatformRepository';

export const SUPPLY_KINDS: readonly SupplySlotKind[] = ['talisman', 'pill'];

/** Undefined leaves each member's own entry as it is; null hands the slot back to the sect's rules. */
export type BatchSupplyEntry = DeploymentSupplyRule | null | undefined;

/** Changes to the plans of several members of one preset, not saved yet. */
export interface BatchSupplyEdit {
  readonly presetId: string;
  memberIds: string[];
  slots: Record<SupplySlotKind, BatchSupplyEntry[]>;
}

export interface BatchSupplyOutcome {
  readonly memberCount: number;
  /** Members who are away or still lack an item. */
  readonly waitingCount: number;
}

/** The member's plan; without one, every slot follows the sect's rules. */
export function getSupplyPlan(memberId: string): DeploymentSupplySlots {
  return DianjiangPlatformRepository.getMemberSupplies(memberId) ?? readSupplySlots();
}

/** Fills the talisman and pill slots of everybody at home by the supply plans and the automatic settings. */
export function equipMembers(): void {
  MemberAutoTalismanService.applyCurrentSettings();
  MemberAutoCombatPillService.applyCurrentSettings();
}

/** Changes one slot of a member's plan, and equips the member at once if possible. */
export function saveSupplyRule(
  presetId: string,
  memberId: string,
  kind: SupplySlotKind,
  slot: number,
  rule: DeploymentSupplyRule | null,
): ActionResult {
  const plan = getSupplyPlan(memberId);
  plan[kind][slot] = rule;
  if (!DianjiangPlatformRepository.setMemberSupplies(presetId, memberId, plan)) {
    return refuse('成员所属编队已变化，请重新打开');
  }
  equipMembers();
  return succeed();
}

/** The products that every one of the members can use, in stock or not. */
export function listSharedSupplyProducts(
  kind: SupplySlotKind,
  members: readonly DiscipleRecord[],
): ItemDefinition[] {
  const [first = [], ...others] = members.map(member =>
    MemberLoadoutService.listDeploymentSupplyProducts(kind, member),
  );
  return others.reduce((shared, usable) => shared.filter(item => usable.includes(item)), first);
}

export function fillBatchSlots(entry: null | undefined): BatchSupplyEdit['slots'] {
  const fill = () => Array<BatchSupplyEntry>(MEMBER_LOADOUT_SLOT_COUNT).fill(entry);
  return { talisman: fill(), pill: fill() };
}

export function createBatchSupplyEdit(presetId: string, memberIds: readonly string[]): BatchSupplyEdit {
  return { presetId, memberIds: [...memberIds], slots: fillBatchSlots(undefined) };
}

export function countPendingSlots({ slots }: BatchSupplyEdit): number {
  return [...slots.talisman, ...slots.pill].filter(entry => entry !== undefined).length;
}

/** The entry that all these plans have in a slot; undefined when they differ. */
export function findCommonEntry(
  plans: readonly DeploymentSupplySlots[],
  kind: SupplySlotKind,
  slot: number,
): BatchSupplyEntry {
  const [first, ...others] = plans.map(plan => plan[kind][slot]);
  const isSame = (rule: DeploymentSupplyRule | null) =>
    rule?.productId === first?.productId && rule?.allowSubstitute === first?.allowSubstitute;
  return others.every(isSame) ? first : undefined;
}

function mergeIntoPlan(member: DiscipleRecord, { slots }: BatchSupplyEdit): ActionResult<MemberSupplyPlan> {
  const supplies = getSupplyPlan(member.id);
  for (const kind of SUPPLY_KINDS) {
    const usable = MemberLoadoutService.listDeploymentSupplyProducts(kind, member);
    for (const [slot, entry] of slots[kind].entries()) {
      if (entry?.productId && !usable.some(({ id }) => id === entry.productId)) {
        const itemName = getItemDefinition(entry.productId)?.name ?? '所选物品';
        return refuse(`${member.name}不能使用${itemName}，请调整范围或物品`);
      }
      if (entry !== undefined) supplies[kind][slot] = entry;
    }
  }
  return succeed({ memberId: member.id, supplies });
}

/** Saves the edit for all its members or for none. On success its slots are unset again. */
export function applyBatchSupplies(edit: BatchSupplyEdit): ActionResult<BatchSupplyOutcome> {
  const memberIds = [...new Set(edit.memberIds)];
  const preset = DianjiangPlatformRepository.getPreset(edit.presetId);
  if (memberIds.length === 0 || !memberIds.every(id => preset?.memberIds.includes(id))) {
    return refuse('请重新选择应用成员');
  }
  if (countPendingSlots(edit) === 0) return refuse('先设置需要统一的槽位');
  const members = DianjiangPlatformRepository.getMembers({ memberIds });
  const plans: MemberSupplyPlan[] = [];
  for (const member of members) {
    if (isFallen(member)) return refuse('成员状态已变化，请重新选择');
    const plan = mergeIntoPlan(member, edit);
    if (!plan.ok) return plan;
    plans.push(plan.value);
  }
  if (!DianjiangPlatformRepository.setMembersSupplies(edit.presetId, plans)) {
    return refuse('编队成员已变化，本次未应用，请重新打开');
  }
  equipMembers();
  edit.slots = fillBatchSlots(undefined);
  const waiting = members.filter(
    member =>
      !MemberLoadoutService.canAutoConfigureLoadout(member) ||
      MemberLoadoutService.getDeploymentSupplyShortage(member),
  );
  return succeed({ memberCount: members.length, waitingCount: waiting.length });
}
