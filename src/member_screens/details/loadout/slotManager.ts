/*
 * Words the notes that tell a player what automation will do with a slot after a change by hand.
 * Each function returns null when there is nothing to tell, and none of them changes any state.
 * The member's settings count only if MemberLoadoutService allows automatic configuration for that
 * member; weapons also depend on the settings of the others, because a weapon taken off may be
 * handed on.
 */
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import type { LoadoutSlotKind, SupplySlotKind } from '../../../members/loadout/LoadoutRules';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import type { MemberRuleGroup } from '../../../members/settings/MemberSettingsTable';
import { getMemberSettingsForDisciple } from '../../../members/settings/memberRuleGroups';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';

export const LOADOUT_KIND_NAMES: Readonly<Record<LoadoutSlotKind, string>> = {
  weapon: '武器',
  talisman: '符箓',
  pill: '丹药',
};

const getWeaponMode = (member: DiscipleRecord) => getMemberSettingsForDisciple(member).autoWeaponMode;

/** A weapon that is taken off can go to any member whose weapon is chosen automatically. */
function describeWeaponManager(member: DiscipleRecord): string | null {
  // A member who can't be configured automatically counts as off, whatever the settings say.
  const mode = MemberLoadoutService.canAutoConfigureLoadout(member) ? getWeaponMode(member) : 'off';
  if (mode === 'optimize') return '武器照成员设置自动择优，另换的月末会被换回；已锁定的除外';
  const carried = MemberLoadoutService.getSlotProductId(member, 'weapon', 0);
  // A weapon is handed on only if the slot holds one, it isn't locked, and at least one living
  // member has a weapon mode other than off.
  const isPassedOn =
    carried !== null &&
    !InventoryRepository.isLocked(carried) &&
    DiscipleRepository.listLiving().some(each => getWeaponMode(each) !== 'off');
  // Nothing refills this member's slot when the mode is off, so the only thing left to mention is
  // where the old weapon goes.
  if (mode === 'off') return isPassedOn ? '卸下的武器留到月末，之后照成员设置自动分派' : null;
  // Reached by modes other than off and optimize: an empty slot is filled, and the part about the
  // old weapon is added only when it applies.
  return `空着的武器位照成员设置自动补上${isPassedOn ? '；卸下的留到月末再分派' : ''}`;
}

/**
 * Pills have a single switch, talismans one for each entry; one talisman switch turned on is
 * enough.
 */
function fillsItself(kind: SupplySlotKind, rules: MemberRuleGroup): boolean {
  return kind === 'pill'
    ? rules.autoConfigureCombatPills
    : Object.values(rules.autoConfigureTalismans).includes(true);
}

/** Names the automation that undoes what the player changes in a slot; null when the change lasts. */
export function describeSlotManager(
  member: DiscipleRecord,
  kind: LoadoutSlotKind,
  index: number,
): string | null {
  if (kind === 'weapon') return describeWeaponManager(member);
  if (!MemberLoadoutService.canAutoConfigureLoadout(member)) return null;
  // Looked up for this very index, and ahead of the member's settings because it replaces a
  // different item instead of only filling a gap. One pill slot can thus be bound to the platform
  // while the next one falls through to the settings.
  if (DianjiangPlatformRepository.getMemberSupplies(member.id)?.[kind]?.[index]) {
    return '此处照点将台的专属补给装配，另换的会被换回';
  }
  return fillsItself(kind, getMemberSettingsForDisciple(member))
    ? `空着的${LOADOUT_KIND_NAMES[kind]}位照成员设置自动补上`
    : null;
}

export function describeShentongManager(member: DiscipleRecord): string | null {
  const isManaged =
    MemberLoadoutService.canAutoConfigureLoadout(member) &&
    getMemberSettingsForDisciple(member).autoShentongMode === 'optimize';
  return isManaged ? '主动神通照成员设置自动择优，另换的会被换回' : null;
}
