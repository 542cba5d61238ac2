import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { LoadoutSlotKind } from '../../../members/loadout/LoadoutRules';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import type { MemberRuleGroup } from '../../../members/settings/MemberSettingsTable';
import { getMemberSettingsForDisciple } from '../../../members/settings/memberRuleGroups';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';

export const LOADOUT_KIND_NAMES: Readonly<Record<LoadoutSlotKind, string>> = {
  weapon: '武器',
  talisman: '符箓',
  pill: '丹药',
};

function fillsItself(kind: LoadoutSlotKind, rules: MemberRuleGroup): boolean {
  if (kind === 'weapon') return rules.autoWeaponMode === 'fill_empty';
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
  if (!MemberLoadoutService.canAutoConfigureLoadout(member)) return null;
  const rules = getMemberSettingsForDisciple(member);
  if (kind === 'weapon' && rules.autoWeaponMode === 'optimize') {
    return '武器照成员设置自动择优，另换的会被换回；已锁定的除外';
  }
  if (kind !== 'weapon' && DianjiangPlatformRepository.getMemberSupplies(member.id)?.[kind]?.[index]) {
    return '此处照点将台的专属补给装配，另换的会被换回';
  }
  return fillsItself(kind, rules) ? `空着的${LOADOUT_KIND_NAMES[kind]}位照成员设置自动补上` : null;
}

export function describeShentongManager(member: DiscipleRecord): string | null {
  const isManaged =
    MemberLoadoutService.canAutoConfigureLoadout(member) &&
    getMemberSettingsForDisciple(member).autoShentongMode === 'optimize';
  return isManaged ? '主动神通照成员设置自动择优，另换的会被换回' : null;
}
