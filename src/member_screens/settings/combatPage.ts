/*
 * Builds the page on which the automatic equipping of weapons and active shentong is set for each
 * rule group of the selected peak. The table takes its lines from listGroups and gives each group
 * two switches. A tap goes through session.edit and writes the next mode straight into the group's
 * rules in the draft; the footer's save button then calls session.save.
 */
import type { GameNode } from '../../engine';
import type { MemberRuleGroup } from '../../members/settings/MemberSettingsTable';
import { type Build, column, fixed, grow } from '../../ui';
import type { SettingsPage, SettingsSession } from './SettingsSession';
import {
  getPeakTitle,
  listGroups,
  note,
  peakPageFooter,
  ruleSwitch,
  tableBand,
  tableLabel,
} from './settingsPieces';

type ModeKey = 'autoWeaponMode' | 'autoShentongMode';

const MODE_NAMES = { off: '关闭', fill_empty: '仅补空位', optimize: '自动择优' };

/** In the order in which taps step through them. */
const MODES: { readonly [Key in ModeKey]: readonly MemberRuleGroup[Key][] } = {
  autoWeaponMode: ['off', 'fill_empty', 'optimize'],
  autoShentongMode: ['off', 'optimize'],
};

function modeSwitch<Key extends ModeKey>(
  session: SettingsSession,
  rules: MemberRuleGroup,
  key: Key,
  name: string,
): Build {
  const modes = MODES[key];
  // Read once, when the switch is built: both the caption and the next step start from this value,
  // so a further step needs a switch built anew.
  const mode = rules[key];
  const step = session.edit(() => {
    // Wraps after the last mode: for weapons 'optimize' has index 2, and (2 + 1) % 3 = 0 leads
    // back to 'off'. A value that isn't in the list has index -1 and becomes 'off' too.
    rules[key] = modes[(modes.indexOf(mode) + 1) % modes.length];
  });
  return slot => ruleSwitch(slot, { name, caption: MODE_NAMES[mode], isOn: mode !== 'off' }, step);
}

function modeTable(parent: GameNode, session: SettingsSession): void {
  const line = (place: number | 'head', label: string, cells: readonly Build[]) => (slot: GameNode) =>
    tableBand(slot, place, { gap: 40, padding: { x: 30 } }, [
      fixed(150, tableLabel(label)),
      ...cells.map(cell => grow(cell)),
    ]);
  column(parent, { name: 'ModeTable' }, [
    line('head', '分组', [tableLabel('武器'), tableLabel('主动神通')]),
    ...listGroups(session).map(({ index, label, rules }) =>
      line(index, label, [
        modeSwitch(session, rules, 'autoWeaponMode', `Weapon_${index}`),
        modeSwitch(session, rules, 'autoShentongMode', `Shentong_${index}`),
      ]),
    ),
  ]);
}

export function combatPage(session: SettingsSession): SettingsPage {
  return {
    title: getPeakTitle(session, '战斗配置'),
    listItems: () => [
      note('武器可仅补空位或全组择优；神通按综合战力择优'),
      slot => modeTable(slot, session),
      peakPageFooter(session),
    ],
  };
}
