/*
 * Lets the player edit the roster filter in a popup, and makes the button that opens it. Each
 * choice goes through the dialog's show method, which replaces the draft and rebuilds the page, so
 * the buttons always reflect the current draft. The roster's own state is left alone until 照此筛选
 * passes the draft to the callback. Choosing a sort key happens on a second page within the same
 * popup.
 */
import type { GameNode } from '../../engine';
import {
  FIVE_ELEMENTS,
  getSpiritRootById,
  SPIRIT_ROOT_GRADE_NAMES,
} from '../../members/cultivation/SpiritRootTable';
import { CULTIVATION_CORE_KEYS, DISCIPLE_SKILL_LIST } from '../../members/DiscipleTypes';
import { CULTIVATION_ATTRIBUTE_NAMES } from '../../members/stats/DiscipleAttributeRules';
import {
  type Build,
  button,
  buttonRow,
  column,
  type Item,
  type Popup,
  palette,
  rebuildChildren,
  spacer,
  text,
  watchChoices,
} from '../../ui';
import { ACTION_WIDTH, choiceButton, choiceGrid, choiceHeading } from '../frame/choices';
import { DISCIPLE_RANKS } from '../frame/memberRoles';
import { toolButton } from '../frame/toolButton';
import type { MemberScreen } from '../MemberScreen';
import {
  countMemberFilterCriteria,
  createEmptyMemberFilterState,
  type MemberFilterState,
  type MemberSortKey,
} from './MemberFilterState';

const SIZE = { width: 920, height: 1270 };
const ORDER_NAMES = { desc: '从高到低', asc: '从低到高' } as const;
const ROOT_GRADES = ['heaven', 'earth', 'true', 'pseudo', 'mixed', 'variant'] as const;

/**
 * The id is what goes into the filter state; the label is only shown.
 */
type Option = readonly [id: string, label: string];
type ApplyFilter = (state: MemberFilterState) => void;

/**
 * The prefixes must agree with those matchesMemberFilter builds, or an option would never match
 * anyone. Each of the five elements must also have an entry in the root table.
 */
function listRootOptions(): Option[] {
  return [
    ...FIVE_ELEMENTS.map((id): Option => [`root:${id}`, getSpiritRootById(id)!.name]),
    ...ROOT_GRADES.map((grade): Option => [`grade:${grade}`, SPIRIT_ROOT_GRADE_NAMES[grade]]),
  ];
}

function getSortName(key: MemberSortKey): string {
  return key === 'cultivation' ? '修为' : CULTIVATION_ATTRIBUTE_NAMES[key];
}

/**
 * Two criteria with the default order read 已选 2 项 · 修为从高到低.
 */
function summarize(state: MemberFilterState): string {
  const count = countMemberFilterCriteria(state);
  const order = getSortName(state.sortBy) + ORDER_NAMES[state.cultivationOrder];
  return `${count > 0 ? `已选 ${count} 项` : '不限成员'} · ${order}`;
}

/** Edits a copy of the roster filter. It has two pages: the criteria, and the choice of the sort key. */
class MemberFilterDialog {
  private readonly popup: Popup;
  private isChoosingSort = false;

  constructor(
    screen: MemberScreen,
    private draft: MemberFilterState,
    private readonly onApply: ApplyFilter,
  ) {
    // The draft is handed over as a function because show puts a new object in its place each
    // time.
    this.popup = screen.openPopup('MemberFilterPanel', {
      ...SIZE,
      ground: 'page',
      title: '成员筛选',
      hasUnsavedChoices: watchChoices(() => this.draft),
      // Escape on the sort page only steps back to the criteria, with the draft kept. On the
      // criteria page it leaves the popup.
      escape: () => (this.isChoosingSort ? this.show() : this.popup.leave()),
    });
  }

  /**
   * Merges the change into a fresh object, so the state given by the roster is not altered. Any
   * call that does not ask for the sort page ends on the criteria page, and a call without
   * arguments simply returns there.
   */
  show(change: Partial<MemberFilterState> = {}, isChoosingSort = false): void {
    const { content } = this.popup;
    this.draft = { ...this.draft, ...change };
    this.isChoosingSort = isChoosingSort;
    this.popup.setTitle(isChoosingSort ? '选择排序' : '成员筛选');
    const name = isChoosingSort ? 'SortPage' : 'CriteriaPage';
    rebuildChildren(content, () =>
      column(
        content,
        { name, gap: 14, padding: { y: 14 } },
        isChoosingSort ? this.sortPage() : this.criteriaPage(),
      ),
    );
  }

  private criteriaPage(): Item[] {
    const { draft } = this;
    const orders = (['desc', 'asc'] as const).map(order =>
      choiceButton(ORDER_NAMES[order], draft.cultivationOrder === order, () =>
        this.show({ cultivationOrder: order }),
      ),
    );
    // Passes every field, so the sort key and direction go back to their defaults along with the
    // criteria.
    const reset = () => this.show(createEmptyMemberFilterState());
    // The draft captured here is current, because each change rebuilds the page and with it this
    // function. The popup is closed before the roster hears of the new filter.
    const apply = () => {
      this.popup.close();
      this.onApply(draft);
    };
    return [
      choiceHeading('排序'),
      choiceButton(`${getSortName(draft.sortBy)} ▼`, false, () => this.show({}, true), { name: 'SortField' }),
      choiceGrid(2, orders),
      choiceHeading('身份'),
      choiceGrid(
        4,
        this.criteria(
          'positions',
          '不限身份',
          DISCIPLE_RANKS.map(rank => [rank, rank]),
        ),
      ),
      choiceHeading('灵根'),
      choiceGrid(3, this.criteria('spiritRoots', '不限灵根', listRootOptions())),
      spacer(),
      slot => text(slot, summarize(draft), { name: 'Summary', color: palette.accent }),
      spacer(),
      slot =>
        buttonRow(slot, [
          { label: '清空条件', run: reset, name: 'Reset', kind: 'plain' },
          { label: '照此筛选', run: apply, name: 'Apply' },
        ]),
    ];
  }

  /** Any number of the options may be chosen; the first button stands for none. */
  private criteria(key: 'positions' | 'spiritRoots', anyLabel: string, options: readonly Option[]): Build[] {
    const chosen = this.draft[key];
    // Removes a chosen id and appends a new one: with root:metal and root:fire chosen, toggling
    // root:fire leaves root:metal alone. A new array is made each time, since the lists may be
    // shared with the roster's state.
    const toggle = (id: string) =>
      this.show({ [key]: chosen.includes(id) ? chosen.filter(other => other !== id) : [...chosen, id] });
    return [
      choiceButton(anyLabel, chosen.length === 0, () => this.show({ [key]: [] })),
      ...options.map(([id, label]) => choiceButton(label, chosen.includes(id), () => toggle(id))),
    ];
  }

  private sortPage(): Item[] {
    // Picking a key needs no further step: show falls back to the criteria page, so the choice is
    // stored and the page left at once.
    const keys = (list: readonly MemberSortKey[]) =>
      list.map(sortBy =>
        choiceButton(getSortName(sortBy), sortBy === this.draft.sortBy, () => this.show({ sortBy })),
      );
    return [
      slot => text(slot, '按详情数值排序', { color: palette.inkSoft }),
      choiceHeading('修为'),
      ...keys(['cultivation']),
      choiceHeading('技艺'),
      choiceGrid(3, keys(DISCIPLE_SKILL_LIST)),
      choiceHeading('属性'),
      choiceGrid(3, keys(CULTIVATION_CORE_KEYS)),
      spacer(),
      slot => text(slot, '选择一项后返回筛选', { color: palette.inkSoft }),
      spacer(),
      slot => button(slot, '返回筛选', () => this.show(), { width: ACTION_WIDTH }),
    ];
  }
}

/** Opens the filter dialog. It counts the criteria, and is lit unless the roster is shown in the default way. */
export function memberFilterButton(
  parent: GameNode,
  screen: MemberScreen,
  state: MemberFilterState,
  onApply: ApplyFilter,
): void {
  // The label and light are worked out once, from the state given here. After a filter is applied,
  // the button has to be built again to show it.
  const count = countMemberFilterCriteria(state);
  // Each opening starts a new dialog from the roster's state, so an abandoned draft does not come
  // back.
  const open = () => new MemberFilterDialog(screen, state, onApply).show();
  // The light covers more than the count: an ascending order without criteria shows a plain 筛选,
  // but lit.
  toolButton(parent, count > 0 ? `筛选·${count}` : '筛选', open, {
    name: 'MemberFilterButton',
    isLit: count > 0 || state.cultivationOrder === 'asc' || state.sortBy !== 'cultivation',
  });
}
