/*
 * Draws the category tabs with their reminder dots and turns taps into changes of the roster. A
 * tap on another tab stores that category; a pick from the role menu stores a role for the
 * category that was current when the tabs were built. In both cases the roster is changed first
 * and `onListChanged` runs after it, so the callback already reads the new list. Labels are fixed
 * at building time, so a new choice shows once the tabs are built again.
 */
import type { GameNode } from '../../engine';
import { BreakthroughReminders } from '../../growth/cultivation/BreakthroughReminders';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import {
  MEMBER_CATEGORY_LIST,
  MEMBER_CATEGORY_NAMES,
  type MemberCategory,
} from '../../members/MemberCategories';
import { openDropdownMenu, palette, releaseWith, shape, tabs } from '../../ui';
import { ALL_ROLES, listRoleOptions } from './memberRoles';
import type { RosterView } from './RosterView';
import { reminderDot } from './reminderDot';

const MENU = { width: 250, rowStep: 76 };
const ARROW_INSET = 26;

/** The four categories. A tap on the current one opens its role menu over `panel`. */
export function categoryTabs(
  parent: GameNode,
  panel: GameNode,
  roster: RosterView,
  onListChanged: () => void,
): void {
  const { category, roles } = roster;
  const roleOptions = listRoleOptions(category);
  const items = MEMBER_CATEGORY_LIST.map(id => ({
    id,
    label: roles[id] === ALL_ROLES ? MEMBER_CATEGORY_NAMES[id] : roles[id],
  }));
  const chooseCategory = (id: MemberCategory) => {
    roster.category = id;
    onListChanged();
  };
  const chooseRole = (role: string) => {
    roles[category] = role;
    onListChanged();
  };
  const openRoleMenu = () => {
    if (!arrow) return;
    const menu = openDropdownMenu(getTab(category), panel, roleOptions, roster.role, chooseRole, MENU);
    arrow.setScale(1, -1);
    // A chosen role may have rebuilt the tabs by the time the menu is released, so the arrow is
    // turned back only if it still exists.
    releaseWith(menu, () => arrow.isValid && arrow.setScale(1));
  };
  const { node } = tabs(parent, items, category, chooseCategory, {
    gap: 8,
    onChosenAgain: openRoleMenu,
  });
  const getTab = (id: MemberCategory) => node.getChild(`Tab_${id}`)!;
  // The fallen have no role options, hence no arrow, and `openRoleMenu` then does nothing.
  const arrow = roleOptions.length > 0 ? dropdownArrow(getTab(category)) : null;

  for (const id of MEMBER_CATEGORY_LIST) {
    // The filter counts here but the role does not, so a dot can stand for a member whom the
    // chosen role hides.
    const members = roster.applyMemberFilter(id, DiscipleRepository.listByCategory(id));
    if (members.some(BreakthroughReminders.isUnread)) reminderDot(getTab(id), 'BreakthroughCategoryDot', -6);
  }
}

function dropdownArrow(tab: GameNode): GameNode {
  const x = tab.width / 2 - ARROW_INSET;
  const triangle = [-9, 6, 9, 6, 0, -7];
  return shape(tab, drawing => drawing.polygon(triangle).fill(palette.goldBright), x, 0, 'DropdownArrow')
    .node;
}
