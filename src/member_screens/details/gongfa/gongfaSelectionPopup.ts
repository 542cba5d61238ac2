/*
 * Lets the player pick a new main technique for a member and confirm it. The candidates are listed
 * once per opening, and changing the tab redraws the content from that same list. A tap on a row
 * first checks for a reason to refuse, then opens a confirmation with target and duration.
 * Confirming closes the popup, sends the request to `DiscipleRepository` and reports the result as
 * a toast.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { getGongfaDefinition, resolveGongfaSwitchDuration } from '../../../catalogs/gongfa/GongfaCatalog';
import { getGongfaRealmCap, getGongfaRealmCapName } from '../../../catalogs/gongfa/GongfaRules';
import type { GongfaDefinition, GongfaFocus } from '../../../catalogs/gongfa/GongfaTypes';
import { scriptureIconView } from '../../../catalogs/screens/library/scriptureIconView';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { button, column, divider, grow, rebuildChildren, tabs, text, windowedList } from '../../../ui';
import { openFactorPopup } from '../../breakdowns/factorPopup';
import { ACTION_WIDTH } from '../../frame/choices';
import type { MemberScreen } from '../../MemberScreen';
import { CHOICE_ICON_SIZE, choiceRow, getChoiceRowHeight } from '../choiceRow';
import { describeGongfaRecommendation, listGongfaCandidates } from './gongfaCandidates';
import { formatGongfaKind, getCurrentGongfaName } from './gongfaTexts';

/**
 * Limits the recommended tab alone; a focus tab lists all its matches.
 */
const RECOMMENDED_COUNT = 6;
const NOT_COLLECTED = '该内功尚未收录，无法修炼';

/**
 * Universal techniques have no tab of their own, so they can be found only among the recommended
 * ones.
 */
type FocusTab = 'recommended' | Exclude<GongfaFocus, 'universal'>;

/**
 * The record type demands a label for each focus, and the order of the keys is the order of the
 * tabs.
 */
const FOCUS_LABELS: Readonly<Record<FocusTab, string>> = {
  recommended: '智能推荐',
  combat: '攻伐',
  alchemy: '炼丹',
  crafting: '炼器',
  formation: '阵法',
  talisman: '符箓',
};
const FOCUS_TABS = Object.entries(FOCUS_LABELS).map(([id, label]) => ({ id: id as FocusTab, label }));

/** Starts the switch and returns the message for the player. */
function switchGongfa(member: DiscipleRecord, target: GongfaDefinition): string {
  // The collection is checked again here because this runs on confirmation, some time after the
  // check that opened the popup.
  if (!ScriptureRepository.has(target.id)) return NOT_COLLECTED;
  const request = DiscipleRepository.requestGongfaSwitch(member.id, target.id);
  if (!request) return '更换内功失败';
  // Zero months means that the technique is already in effect, so the message says so instead of
  // naming a wait.
  return request.months > 0
    ? `${member.name}开始转修${target.name}，需${request.months}个月`
    : `${member.name}已主修${target.name}`;
}

/**
 * Null means that the switch may go ahead. Spirit root fit is not tested here, as the candidates
 * were already filtered by it.
 */
function getSwitchBlockReason(member: DiscipleRecord, target: GongfaDefinition): string | null {
  if (!ScriptureRepository.has(target.id)) return NOT_COLLECTED;
  if (getGongfaRealmCap(target) >= member.realm) return null;
  return `该内功最高只能修至${getGongfaRealmCapName(target)}，低于当前境界`;
}

function openSwitchConfirmation(
  screen: MemberScreen,
  member: DiscipleRecord,
  target: GongfaDefinition,
): void {
  const reason = getSwitchBlockReason(member, target);
  // A refusal shows a toast and leaves the selection popup open for another choice.
  if (reason) {
    ToastCenter.show(reason);
    return;
  }
  const { months } = resolveGongfaSwitchDuration(member, target);
  // Decides between the wording for a change and for a first technique; the duration and the note
  // follow `months` instead.
  const hasGongfa = getGongfaDefinition(member.currentGongfaId) !== null;
  const title = hasGongfa ? '确认转修' : '确认授法';
  const run = () => {
    screen.closePopup();
    // The switch runs while the argument is evaluated, so the request is made before the toast
    // appears.
    ToastCenter.show(switchGongfa(member, target));
  };
  openFactorPopup(screen, {
    title,
    rows: [
      { name: '当前内功', value: getCurrentGongfaName(member) },
      {
        name: hasGongfa ? '转修目标' : '授法目标',
        value: target.name,
        detail: `${GRADE_NAMES[target.grade]} · ${formatGongfaKind(target)}`,
      },
      { name: '所需时间', value: months > 0 ? `${months}个月` : '立即生效' },
    ],
    total: { name: '完成后主修', value: target.name },
    note: months > 0 ? '转修期间修为停止增长，旧内功继续完整生效' : '首次授法无需转修时间',
    action: { label: title, run },
  });
}

function candidateRow(
  cell: GameNode,
  screen: MemberScreen,
  member: DiscipleRecord,
  gongfa: GongfaDefinition,
) {
  const { months } = resolveGongfaSwitchDuration(member, gongfa);
  // The two lines must match the list's row height, `getChoiceRowHeight(2)`, which is 76 + 34 * 2
  // = 144.
  choiceRow(cell, {
    name: `Candidate_${gongfa.id}`,
    // The assertion relies on each candidate having a scripture definition under its own id.
    icon: slot => scriptureIconView(slot, getScriptureDefinition(gongfa.id)!, CHOICE_ICON_SIZE),
    title: gongfa.name,
    grade: gongfa.grade,
    meta: GRADE_NAMES[gongfa.grade],
    lines: [
      [`${formatGongfaKind(gongfa)} · 上限${getGongfaRealmCapName(gongfa)}`],
      [describeGongfaRecommendation(member, gongfa), months > 0 ? `${months}个月` : '立即授法'],
    ],
    choose: () => openSwitchConfirmation(screen, member, gongfa),
  });
}

/** Offers the collected techniques that the member can switch to, by focus. */
export function openGongfaSelectionPopup(screen: MemberScreen, member: DiscipleRecord): void {
  const style = { title: '更换主修内功', ground: 'page', width: 920, height: 1470 } as const;
  const { content } = screen.openPopup('GongfaSelectionPopup', style);
  const candidates = listGongfaCandidates(member);
  // Counts all candidates, whatever the tab; as there is one per series, this is also the number
  // of series.
  const subtitle = `当前：${getCurrentGongfaName(member)}　·　可转修 ${candidates.length} 个传承谱系`;

  const build = (focus: FocusTab) => {
    const isRecommended = focus === 'recommended';
    // The list is already sorted, so the first six are the best; with four candidates, all four
    // are shown. Filtering by focus keeps the order.
    const shown = isRecommended
      ? candidates.slice(0, RECOMMENDED_COUNT)
      : candidates.filter(gongfa => gongfa.focus === focus);
    const summary = isRecommended
      ? `综合人物技艺与功法品阶，为你精选 ${shown.length} 部`
      : `${FOCUS_LABELS[focus]}方向 · ${shown.length} 个可用传承谱系`;
    // The current tab lives only in the argument of `build`, so a change replaces the whole
    // content, with its summary and list, for the next focus.
    const choose = (next: FocusTab) => rebuildChildren(content, () => build(next));
    column(content, { gap: 16 }, [
      slot => text(slot, subtitle, { style: 'detail' }),
      divider(),
      slot => tabs(slot, FOCUS_TABS, focus, choose, { gap: 6 }),
      slot => text(slot, summary, { style: 'caption' }),
      grow(slot =>
        windowedList(slot, {
          count: shown.length,
          rowHeight: getChoiceRowHeight(2),
          drawCell: (cell, index) => candidateRow(cell, screen, member, shown[index]),
          emptyText: `藏经阁暂无适合该成员境界与灵根的${FOCUS_LABELS[focus]}内功`,
          resetOn: [focus],
        }),
      ),
      slot => button(slot, '返 回', () => screen.closePopup(), { kind: 'plain', width: ACTION_WIDTH }),
    ]);
  };
  build('recommended');
}
