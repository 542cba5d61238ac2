/*
 * Plays the settings dialog as a player would, by tapping labels and node names, and compares the
 * draft's fate with the stored settings. `open` starts a game, enters a scene and shows the
 * dialog; `reopen` begins a new session on the same dialog, which is how the tests prove that
 * unsaved edits are gone. Cell names end in the index of the group, counted from 0 across the
 * pages of rows.
 */
import { expect, it } from 'vitest';
import { GameNode, Input, SceneDirector, ScrollView } from '../../engine';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import { memberSettingsSection } from '../../members/settings/MemberSettingsSection';
import type { MemberRuleGroup } from '../../members/settings/MemberSettingsTable';
import {
  addCultivator,
  enterScene,
  findShown,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';
import { MemberSettingsDialog } from './MemberSettingsDialog';

/**
 * A function, so that each check reads the state as it is at that moment, before or after a save.
 */
const saved = () => memberSettingsSection.state;
const typesOf = ({ autoConfigureTalismans }: MemberRuleGroup) =>
  Object.entries(autoConfigureTalismans).flatMap(([type, isOn]) => (isOn ? [type] : []));

/**
 * One tap after the other, because a tap can replace the nodes that the next one looks for.
 */
async function tapAll(...targets: string[]): Promise<void> {
  for (const target of targets) await tap(target);
}

async function open(): Promise<MemberSettingsDialog> {
  await startGame();
  await enterScene();
  const dialog = new MemberSettingsDialog(SceneDirector.scene!.addChild(new GameNode('Owner')));
  await reopen(dialog);
  return dialog;
}

async function reopen(dialog: MemberSettingsDialog): Promise<void> {
  dialog.open();
  await play();
}

it('sets medicine rules by peak, column and cell on all pages of rows, and stores them only when saved', async () => {
  const dialog = await open();
  // These edits are closed without saving, so the page opened next must show no switch as on.
  await tapAll('丹药设置', '主峰', '本峰全部开启', 'CloseButton');
  await reopen(dialog);
  await tapAll('丹药设置', '主峰');
  expect(readScreen()).not.toContain('已开启');

  // The second '下一页' is tapped on the last page and must not lead past it. Row 8 is the ninth
  // group, which is on that page.
  await tapAll('本峰全部开启', 'BreakthroughPill_AllOff', '下一页', '下一页', 'CombatPill_8', '等待丹药');
  expect(readScreen()).toContain('2 / 2');
  // The grid is still scrolled sideways after these edits instead of jumping back to its left
  // edge.
  expect(findShown('SidewaysScroller')!.getComponent(ScrollView)!.getOffset().x).toBeGreaterThan(0);
  expect(saved().peakGroups.main[0].autoBreakthrough).toBe(false);

  await tap('保存设置');
  const { main, dan } = saved().peakGroups;
  expect(main.every(rules => rules.autoBreakthrough && !rules.autoUseBreakthroughPills)).toBe(true);
  // All of the peak was switched on before, so the single tap on `CombatPill_8` turned exactly
  // that group off.
  expect(main.filter(rules => !rules.autoConfigureCombatPills)).toEqual([main[8]]);
  expect([dan[0].autoBreakthrough, saved().insufficient]).toEqual([false, 'wait']);
  expect(findShown('MemberSettings')).toBeNull();
});

it('shows the swipe guide until the first swipe, also when nothing is saved', async () => {
  const dialog = await open();
  await tapAll('丹药设置', '丹峰', 'AutoBreakthrough_0');
  expect(findShown('SwipeGuide')).not.toBeNull();
  const { x, y } = findShown('CultivationPill_1')!.toWorld(0, 0);
  Input.press(x, y);
  // The drag starts on a switch and goes 60 to the left, which has to count as a swipe.
  Input.move(x - 60, y);
  Input.release(x - 60, y);
  await play();
  expect(findShown('SwipeGuide')).toBeNull();

  await reopen(dialog);
  await tapAll('丹药设置', '丹峰');
  expect([findShown('SwipeGuide'), findShown('已开启')]).toEqual([null, null]);
});

it('never lets a group have more than five talisman types', async () => {
  await open();
  await tapAll(
    '符箓设置',
    '符峰',
    '本峰批量开启',
    '应用选择',
    '增幅',
    '攻击',
    '护体',
    '封禁',
    '破阵',
    '疾行',
  );
  // The bulk choice gave each of the five groups five types, so speed is refused for group 0.
  // Taking seal from group 0 and guard from group 1 makes room in these two, and switching speed
  // on for all skips the other 5 - 2 = 3.
  await tapAll('应用选择', 'Talisman_speed_0', 'Talisman_seal_0', 'Talisman_guard_1', 'Talisman_speed_AllOn');
  await tap('Talisman_attack_AllOn');
  expect(readToasts()).toEqual([
    '请选择1～5种符箓',
    '封禁类符箓暂无效用',
    '破阵类符箓暂无效用',
    '最多选择5种符箓',
    '已更新符箓开关，保存设置后生效',
    '每位成员最多自动装配5种符箓',
    '已跳过3个已满5种的分组，保留原配置',
  ]);

  // The bulk page starts with the types that all groups share. Seal, guard and speed are each
  // missing somewhere, which leaves empower, attack and formation_break. Applying them replaces
  // the five types of each group.
  expect(await tap('本峰批量开启')).toContain('已选 3 / 5 种');
  await tapAll('应用选择', '保存设置');
  expect(saved().peakGroups.fu.map(typesOf)).toEqual(Array(5).fill(['empower', 'attack', 'formation_break']));
});

it('saves the edits of every page together, but natural matching apart', async () => {
  const dialog = await open();
  // A tap moves the weapon mode one step, from off to 'fill_empty' and then 'optimize', so one and
  // two taps give the two results below.
  await tapAll('战斗配置', '武峰', 'Weapon_0', 'Weapon_1', 'Weapon_1', 'Shentong_1', '返回', '返回');
  await tapAll('功法设置', '优先品级', '保存设置');
  expect(saved().gongfaPriority).toBe('grade');
  expect(saved().peakGroups.wu.slice(0, 2)).toMatchObject([
    { autoWeaponMode: 'fill_empty', autoShentongMode: 'off' },
    { autoWeaponMode: 'optimize', autoShentongMode: 'optimize' },
  ]);

  DaoPartnerService.setNaturalMatchingEnabled(false);
  await reopen(dialog);
  // Leaving the page drops its choice, since natural matching isn't part of the draft. The save
  // after entering again therefore changes nothing.
  await tapAll('姻缘设置', '开启', '返回', '姻缘设置', '保存设置');
  expect(DaoPartnerService.isNaturalMatchingEnabled()).toBe(false);
  await reopen(dialog);
  await tapAll('姻缘设置', '开启', '保存设置');
  expect(DaoPartnerService.isNaturalMatchingEnabled()).toBe(true);
});

// Both cases start in the wrong place. The starred member of the dan peak follows the rules of the
// main peak, and row 8 lies on a later page of rows that the guide has to turn to.
it.each([
  {
    start: ['符箓设置', '主峰', '本峰批量开启'],
    member: { peak: 'dan', starred: true },
    isPillStep: false,
    path: ['CancelTalismanBulk', 'Back', 'Back', 'MedicineEntry', 'Peak_main', 'AutoBreakthrough_0', 'Save'],
  },
  {
    start: ['丹药设置', '丹峰'],
    member: { peak: 'main', identity: 'outer_disciple' },
    isPillStep: true,
    path: ['CultivationPill_8', 'Save'],
  },
] as const)('guides from $start to the saved switch', async ({ start, member, isPillStep, path }) => {
  const dialog = await open();
  const disciple = addCultivator(member);
  await tapAll(...start);
  for (const name of path) {
    const { node } = dialog.getMainQuestGuideTarget(disciple, isPillStep)!;
    expect(node?.name).toBe(name);
    await tap(node!);
  }
  // The last tap saved and closed the dialog, so there is nothing left to point at.
  expect(dialog.getMainQuestGuideTarget(disciple, isPillStep)).toBeNull();
});
