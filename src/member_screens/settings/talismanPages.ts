/*
 * Builds the page that sets which talisman types each group equips automatically, and the page
 * that applies one selection to the whole peak. On the first, grid switches change single types in
 * the draft, and setType keeps every change within MAX_TYPES per group. On the second, taps only
 * change a local selection; applying it overwrites the types of all groups in the draft and
 * returns to the first page. Saving the draft remains a separate step there.
 */
import type { TalismanType } from '../../catalogs/recipes/rows/TalismanEffects';
import { isUnused, UNUSED_REMARK } from '../../catalogs/unusedGoods';
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import { MEMBER_LOADOUT_SLOT_COUNT as MAX_TYPES } from '../../members/DiscipleTypes';
import { AUTO_TALISMAN_TYPES, type MemberRuleGroup } from '../../members/settings/MemberSettingsTable';
import { grid, grow, row, text, watchChoices } from '../../ui';
import { choiceButton } from '../frame/choices';
import { countRowPages, type RuleColumn, rowPager, ruleGrid } from './ruleGrid';
import type { SettingsPage, SettingsSession } from './SettingsSession';
import { footer, getPeakTitle, listGroups, note, peakPageFooter } from './settingsPieces';

function countTypes({ autoConfigureTalismans }: MemberRuleGroup): number {
  // Counts only the types that are switched on; entries that are false take up no room.
  return Object.values(autoConfigureTalismans).filter(Boolean).length;
}

/** Returns false, and changes nothing, when the group has no room for another type. */
function setType(rules: MemberRuleGroup, type: TalismanType, isOn: boolean): boolean {
  // The limit applies only to a type that would be added. Switching off is never refused, and
  // switching on a type that is already on succeeds even in a full group.
  if (isOn && !rules.autoConfigureTalismans[type] && countTypes(rules) >= MAX_TYPES) return false;
  rules.autoConfigureTalismans[type] = isOn;
  return true;
}

/** Says so when the player gives one of the few slots to a type without effect. */
function warnIfUnused({ id, label }: (typeof AUTO_TALISMAN_TYPES)[number]): void {
  if (isUnused(`talisman_common_${id}`)) ToastCenter.show(`${label}类符箓${UNUSED_REMARK}`);
}

/** Turns exactly these types on in every group of the peak. */
function replaceTypes(session: SettingsSession, types: ReadonlySet<TalismanType>): void {
  for (const { rules } of listGroups(session)) {
    // Writes false as well as true, so earlier choices are overwritten, not merged. An empty set
    // therefore turns everything off.
    for (const { id } of AUTO_TALISMAN_TYPES) rules.autoConfigureTalismans[id] = types.has(id);
  }
}

function listColumns(session: SettingsSession): RuleColumn[] {
  return AUTO_TALISMAN_TYPES.map(type => ({
    head: type.label,
    name: `Talisman_${type.id}`,
    isOn: rules => rules.autoConfigureTalismans[type.id],
    flip: rules => {
      // The toast about the limit and the warning exclude each other: a refused type gets no
      // warning, and switching off stays silent.
      const isOn = !rules.autoConfigureTalismans[type.id];
      if (!setType(rules, type.id, isOn)) ToastCenter.show(`每位成员最多自动装配${MAX_TYPES}种符箓`);
      else if (isOn) warnIfUnused(type);
    },
    setAll: isOn => {
      if (isOn) warnIfUnused(type);
      // The filter does the work as well as the counting: setType runs on every group, and the
      // refused ones remain. If one of three groups is full without this type, two are changed and
      // the message names 1. Switching off skips none.
      const skipped = listGroups(session).filter(({ rules }) => !setType(rules, type.id, isOn)).length;
      if (skipped > 0) ToastCenter.show(`已跳过${skipped}个已满${MAX_TYPES}种的分组，保留原配置`);
    },
  }));
}

function wholePeakButtons(parent: GameNode, session: SettingsSession): void {
  // Covers all groups of the peak; one active type in a group on another row page is enough to
  // make it false.
  const isAllOff = listGroups(session).every(({ rules }) => countTypes(rules) === 0);
  const turnAllOff = session.edit(() => replaceTypes(session, new Set()));
  row(parent, { gap: 24 }, [
    grow(choiceButton('本峰批量开启', false, () => session.show('talismanBulk'))),
    grow(choiceButton('本峰全部关闭', isAllOff, turnAllOff)),
  ]);
}

export function talismanPage(session: SettingsSession): SettingsPage {
  return {
    title: getPeakTitle(session, '符箓设置'),
    listItems: () => [
      note(`每组最多${MAX_TYPES}种；只补空槽，优先高品与灵根契合`, '批量操作作用于本页全部分组，保存后生效'),
      slot => wholePeakButtons(slot, session),
      slot => text(slot, '左右滑动查看符箓类型', { style: 'caption', align: 'right' }),
      slot => ruleGrid(slot, session, listColumns(session)),
      countRowPages(session) > 1 && (slot => rowPager(slot, session)),
      peakPageFooter(session),
    ],
  };
}

export function talismanBulkPage(session: SettingsSession): SettingsPage {
  const isOnEverywhere = (type: TalismanType) =>
    listGroups(session).every(({ rules }) => rules.autoConfigureTalismans[type]);
  // Starts with the types that are on in every group. A type that is on in only some groups begins
  // unselected, so applying the selection without choosing it turns it off in those groups.
  const selection = new Set(AUTO_TALISMAN_TYPES.map(({ id }) => id).filter(isOnEverywhere));
  const toggle = (type: (typeof AUTO_TALISMAN_TYPES)[number]) => {
    // Set.delete returns true if the type was chosen, so this line both tests and removes. It
    // comes before the limit check, so a full selection can still be reduced.
    if (selection.delete(type.id)) return;
    if (selection.size >= MAX_TYPES) {
      ToastCenter.show(`最多选择${MAX_TYPES}种符箓`);
      return;
    }
    selection.add(type.id);
    warnIfUnused(type);
  };
  const apply = () => {
    // An empty set would turn off every type in replaceTypes, so it is stopped here as well as by
    // the button's enabled state.
    if (selection.size === 0) {
      ToastCenter.show(`请选择1～${MAX_TYPES}种符箓`);
      return;
    }
    // Changes the draft before showing the talisman page, whose switches are read from it.
    replaceTypes(session, selection);
    session.show('talisman');
    ToastCenter.show('已更新符箓开关，保存设置后生效');
  };
  const typeButton = (type: (typeof AUTO_TALISMAN_TYPES)[number]) => {
    const { id, label } = type;
    const isChosen = selection.has(id);
    const style = { name: `Bulk_${id}`, size: 34 };
    return choiceButton(
      isChosen ? `${label}（已选）` : label,
      isChosen,
      session.edit(() => toggle(type)),
      style,
    );
  };
  return {
    title: getPeakTitle(session, '批量符箓'),
    hasUnsavedChoices: watchChoices(() => [...selection]),
    listItems: () => [
      note(`选择1～${MAX_TYPES}种，统一应用本页分组`, '替换原有开关，保存设置后生效'),
      slot =>
        grid(slot, { columns: 2, gap: 24, padding: { x: 40, y: 12 } }, AUTO_TALISMAN_TYPES.map(typeButton)),
      slot => text(slot, `已选 ${selection.size} / ${MAX_TYPES} 种`, { style: 'label' }),
      session.peak === 'main' && note('含全宗圣子、峰主与关注等分组'),
      footer(
        { name: 'CancelTalismanBulk', run: () => session.goBack() },
        { name: 'ApplyTalismanBulk', label: '应用选择', enabled: selection.size > 0, run: apply },
      ),
    ],
  };
}
