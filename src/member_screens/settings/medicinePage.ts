/*
 * Builds the page that switches automatic breakthroughs and the use of each kind of pill for the
 * groups of the selected peak. One set of columns, made from MEDICINE_RULE_KEYS, serves both the
 * grid and the two buttons for the whole peak, which change the draft through session.edit. The
 * choice for missing pills writes to the draft directly. The swipe hint goes its own way: the
 * first real swipe reports it to MemberSettingsService without waiting for the save button.
 */
import { type GameNode, tween } from '../../engine';
import { MemberSettingsService } from '../../growth/automation/MemberSettingsService';
import { MEDICINE_RULE_KEYS } from '../../members/settings/MemberSettingsTable';
import { column, fixed, grow, palette, row, tabs, text } from '../../ui';
import { choiceButton } from '../frame/choices';
import { countRowPages, type RuleColumn, rowPager, ruleGrid } from './ruleGrid';
import type { SettingsPage, SettingsSession } from './SettingsSession';
import { getPeakTitle, listGroups, note, peakPageFooter } from './settingsPieces';

type MedicineRuleKey = (typeof MEDICINE_RULE_KEYS)[number];

const SWIPE_DISTANCE = 12;
const PULSE = { seconds: 0.55, scale: 1.16 };

/** The main quest's guide finds the switches by these names. */
export const MEDICINE_COLUMNS: Readonly<Record<MedicineRuleKey, Pick<RuleColumn, 'head' | 'name'>>> = {
  autoBreakthrough: { head: '自动突破', name: 'AutoBreakthrough' },
  autoUseBreakthroughPills: { head: '突破丹', name: 'BreakthroughPill' },
  autoUseCultivationPills: { head: '修炼丹', name: 'CultivationPill' },
  autoUseLimitedPills: { head: '强化丹', name: 'LimitedPill' },
  autoUseTalentAwakeningPills: { head: '觉醒丹', name: 'TalentAwakeningPill' },
  autoUseTalentPromotionPills: { head: '升品丹', name: 'TalentPromotionPill' },
  autoUseDetoxPills: { head: '净毒丹', name: 'DetoxPill' },
  autoUseHealingPills: { head: '疗伤丹', name: 'HealingPill' },
  autoConfigureCombatPills: { head: '战斗丹', name: 'CombatPill' },
};

const SHORTAGE_CHOICES = [
  { id: 'bare', label: '直接突破' },
  { id: 'wait', label: '等待丹药' },
] as const;

function listColumns(session: SettingsSession): RuleColumn[] {
  return MEDICINE_RULE_KEYS.map(key => ({
    ...MEDICINE_COLUMNS[key],
    isOn: rules => rules[key],
    flip: rules => {
      rules[key] = !rules[key];
    },
    setAll: isOn => {
      // Asks for the groups at the time of the call and ignores the row page, so groups that the
      // grid doesn't show are set as well.
      for (const { rules } of listGroups(session)) rules[key] = isOn;
    },
  }));
}

function wholePeakButtons(parent: GameNode, session: SettingsSession, columns: readonly RuleColumn[]): void {
  const setAllButton = (caption: string, isOn: boolean) => {
    // Needs this state in every column of every group. In a peak with mixed switches it is false
    // for both buttons, so neither appears chosen.
    const isInEffect = listGroups(session).every(({ rules }) =>
      columns.every(rule => rule.isOn(rules) === isOn),
    );
    const setAll = session.edit(() => {
      for (const rule of columns) rule.setAll(isOn);
    });
    return grow(choiceButton(caption, isInEffect, setAll));
  };
  row(parent, { gap: 24 }, [setAllButton('本峰全部开启', true), setAllButton('本峰全部关闭', false)]);
}

function pulsingArrow(parent: GameNode): GameNode {
  const { node } = text(parent, '<<', { name: 'SwipeGuide', style: 'label', color: palette.cinnabar });
  // One pulse grows to 1.16 and shrinks back to 1 in 2 * 0.55 = 1.1 seconds. Ending at the
  // starting scale lets the endless repeat run without a jump.
  tween(node)
    .to(PULSE.seconds, { scaleX: PULSE.scale, scaleY: PULSE.scale }, 'sineInOut')
    .to(PULSE.seconds, { scaleX: 1, scaleY: 1 }, 'sineInOut')
    .repeat(Infinity)
    .start();
  return node;
}

/** Until the player has swiped the grid once, an arrow pulses beside its hint. */
function gridWithSwipeGuide(
  parent: GameNode,
  session: SettingsSession,
  columns: readonly RuleColumn[],
): void {
  const { draft } = session;
  // Filled in when the hint row builds its arrow. It stays undefined if the guide was already
  // shown, hence the optional call in the swipe handler.
  let arrow: GameNode | undefined;
  const watchForSwipe = (grid: GameNode) =>
    grid.on(
      'pressMove',
      ({ x, startX }) => {
        // Sideways distance counts in both directions: a press that began at 100 is ignored at 89,
        // which is 11 away, and counts as a swipe at 88.
        if (draft.medicineSwipeGuideShown || Math.abs(x - startX) < SWIPE_DISTANCE) return;
        void MemberSettingsService.markSwipeGuideShown(draft);
        arrow?.destroy();
      },
      { capture: true },
    );
  column(parent, { gap: 4 }, [
    slot =>
      row(slot, { height: 40, gap: 16, justify: 'end' }, [
        slot => text(slot, '左右滑动查看用药', { style: 'caption' }),
        !draft.medicineSwipeGuideShown && (slot => (arrow = pulsingArrow(slot))),
      ]),
    slot => watchForSwipe(ruleGrid(slot, session, columns)),
  ]);
}

function shortageChoice(parent: GameNode, { draft }: SettingsSession): void {
  // Handed to the tabs as it is, not wrapped in session.edit like the switches; it changes only
  // the draft.
  const choose = (insufficient: typeof draft.insufficient) => {
    draft.insufficient = insufficient;
  };
  row(parent, { gap: 4 }, [
    fixed(150, slot => text(slot, '丹药不足', { style: 'label', align: 'center' })),
    grow(slot => tabs(slot, SHORTAGE_CHOICES, draft.insufficient, choose, { isTicked: true })),
  ]);
}

export function medicinePage(session: SettingsSession): SettingsPage {
  const columns = listColumns(session);
  return {
    title: getPeakTitle(session, '自动用药'),
    // Five groups fit on one page and leave out the pager; with six, countRowPages returns 2 and
    // it appears.
    listItems: () => [
      note('自动突破：关注组开启时优先，未开启则按所在峰及职位设置'),
      slot => wholePeakButtons(slot, session, columns),
      slot => gridWithSwipeGuide(slot, session, columns),
      countRowPages(session) > 1 && (slot => rowPager(slot, session)),
      slot => shortageChoice(slot, session),
      peakPageFooter(session),
    ],
  };
}
