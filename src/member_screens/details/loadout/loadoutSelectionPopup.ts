/*
 * Opens a popup with the stock that fits one loadout slot and applies the row that the player
 * taps. The equipped item, if there is one, comes first, and tapping it takes it off. Every row
 * ends in the same apply step, with a selection id to equip or null to empty the slot, and
 * MemberLoadoutService.changeSlot decides whether the change goes through. The rows are gathered
 * once on opening; turning a page only shows another slice of them.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { EquipmentInstanceRepository } from '../../../catalogs/instances/EquipmentInstanceRepository';
import {
  applyWeaponQualityToAmpStats,
  describeWeaponWashAffix,
  WEAPON_QUALITY_NAMES,
  type WeaponQuality,
} from '../../../catalogs/instances/EquipmentInstanceTypes';
import { describeWeaponEffect } from '../../../catalogs/instances/WeaponAmpRules';
import { getItemDefinition, type ItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { getWeaponQipuByProductId } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { getRealmName } from '../../../members/DiscipleTypes';
import type { LoadoutChoice } from '../../../members/loadout/LoadoutChoices';
import type { LoadoutSlotKind } from '../../../members/loadout/LoadoutRules';
import { MemberLoadoutService } from '../../../members/loadout/MemberLoadoutService';
import { isFallen } from '../../../members/membership';
import {
  button,
  column,
  divider,
  emptyNote,
  fixed,
  formatNumber,
  pager,
  palette,
  rebuildChildren,
  text,
} from '../../../ui';
import { openFittedPopup } from '../../breakdowns/fittedPopup';
import { ACTION_WIDTH } from '../../frame/choices';
import type { MemberScreen } from '../../MemberScreen';
import { CHOICE_ICON_SIZE, type ChoiceRow, choiceRow, getChoiceRowHeight } from '../choiceRow';
import { describeSlotManager, LOADOUT_KIND_NAMES } from './slotManager';

const ROWS_PER_PAGE = 5;
const ROW_GAP = 12;

/**
 * Appends the quality only when one is given; otherwise the grade stands alone.
 */
function formatGrade({ grade }: ItemDefinition, quality?: WeaponQuality): string {
  return quality ? `${GRADE_NAMES[grade]} · ${WEAPON_QUALITY_NAMES[quality]}` : GRADE_NAMES[grade];
}

/**
 * Describes what is in the slot now. The item definition may be missing although the slot is
 * filled, so title, grade, meta and effect each have a fallback and the row can still be tapped to
 * empty the slot.
 */
function describeEquipped(member: DiscipleRecord, kind: LoadoutSlotKind, index: number, choose: () => void) {
  const item = getItemDefinition(MemberLoadoutService.getSlotProductId(member, kind, index));
  // Only a weapon is tracked as an instance of its own, with quality and affixes; for the other
  // kinds this stays null.
  const weapon = kind === 'weapon' ? EquipmentInstanceRepository.get(member.equippedWeaponInstanceId) : null;
  const recipe = getWeaponQipuByProductId(weapon?.templateId);
  // A weapon with a known recipe shows its effect after its quality is applied. Without either of
  // them the item's own text is used, and an empty text falls through to the hint as well.
  const effect =
    weapon && recipe
      ? describeWeaponEffect(
          applyWeaponQualityToAmpStats(recipe.ampStats, weapon.quality),
          recipe.attackSpeed,
        )
      : item?.effect || '点击卸下并将该物品归还库房';
  // Blank for supplies, yet the row still has two entries in its lines, so its height is counted
  // for two.
  const wash = weapon ? `洗炼：${describeWeaponWashAffix(weapon.affixIds)}` : '';
  return {
    name: 'CurrentEquipped',
    mark: '当前装备',
    icon: item ? slot => itemIconView(slot, item, CHOICE_ICON_SIZE) : undefined,
    title: item?.name ?? '当前物品',
    grade: item?.grade ?? 'common',
    meta: item ? formatGrade(item, weapon?.quality) : '已配置',
    lines: [[effect], [wash, '点击卸下并归还库房']],
    choose,
  } satisfies ChoiceRow;
}

function describeChoice(choice: LoadoutChoice, choose: () => void): ChoiceRow {
  const { selectionId, item, quality, quantity, effect, washEffect } = choice;
  return {
    name: `Candidate_${selectionId}`,
    icon: slot => itemIconView(slot, item, CHOICE_ICON_SIZE),
    title: item.name,
    grade: item.grade,
    meta: `${formatGrade(item, quality)}　库存 ${formatNumber(quantity)}`,
    lines: washEffect ? [[effect], [`洗炼：${washEffect}`]] : [[effect]],
    choose,
  };
}

/**
 * The sum starts at -ROW_GAP because n rows have only n - 1 gaps between them: five rows add 5 ×
 * 12 - 12 = 48 to their own heights.
 */
function pagedRows(parent: GameNode, rows: readonly ChoiceRow[]): void {
  // Only the first page can hold the equipped item, so no other page is higher.
  const height = rows
    .slice(0, ROWS_PER_PAGE)
    .reduce((sum, { lines }) => sum + getChoiceRowHeight(lines.length) + ROW_GAP, -ROW_GAP);
  // Eleven rows make three pages, the last of which takes slice(10, 15) and holds a single row.
  const pages = Math.ceil(rows.length / ROWS_PER_PAGE);
  // Runs again on each page turn and replaces the children of the same parent. Height and page
  // count stay outside, as the rows don't change while the popup is open.
  const build = (page: number) => {
    const shown = rows.slice(page * ROWS_PER_PAGE, (page + 1) * ROWS_PER_PAGE);
    const items = shown.map(choice => (slot: GameNode) => choiceRow(slot, choice));
    // The height of the first page is kept for the others too, so the pager doesn't jump when the
    // last page is shorter. With a single page the pager is left out.
    column(parent, { gap: 18 }, [
      fixed(height, slot => column(slot, { gap: ROW_GAP }, items)),
      pages > 1 && (slot => pager(slot, page, pages, next => rebuildChildren(parent, () => build(next)))),
    ]);
  };
  build(0);
}

/** Lets the player fill, change or empty one item slot. The slots of a fallen member can only be emptied. */
export function openLoadoutSelectionPopup(
  screen: MemberScreen,
  member: DiscipleRecord,
  kind: LoadoutSlotKind,
  index: number,
): void {
  // Checked before anything is built: a member who is away gets a toast and no popup.
  if (member.status === 'out') {
    ToastCenter.show('成员正在执行任务，返宗后方可调整配置');
    return;
  }
  const kindName = LOADOUT_KIND_NAMES[kind];
  // Binds the selection id when the row is made and returns the handler that runs on the tap. Null
  // stands for emptying the slot and also picks the wording of the toast.
  const apply = (selectionId: string | null) => () => {
    // A refused change returns here, which leaves the popup open for another choice.
    if (!succeededOrToast(MemberLoadoutService.changeSlot(member.id, kind, index, selectionId))) return;
    screen.closePopup();
    ToastCenter.show(selectionId ? `${kindName}已配置` : `${kindName}已卸下并归还库房`);
  };
  const isDead = isFallen(member);
  // Goes by the selection id and not by the item definition, so a slot whose product has no
  // definition can still be emptied.
  const isFilled = MemberLoadoutService.getSlotSelectionId(member, kind, index) !== null;
  // A fallen member gets no candidates, which leaves the equipped item as the only possible row.
  const choices = isDead ? [] : MemberLoadoutService.listAvailableChoices(kind, member);
  const rows = choices.map(choice => describeChoice(choice, apply(choice.selectionId)));
  // Has to be put first, because pagedRows takes its height from the first page and counts on
  // finding this row there.
  if (isFilled) rows.unshift(describeEquipped(member, kind, index, apply(null)));

  const livingHint = isFilled ? '点击物品替换当前配置' : '从库房选择一件随身携带';
  const hint = isDead ? '点击当前物品卸下并归还库房' : livingHint;
  const manager = describeSlotManager(member, kind, index);
  // Seen only when there are no rows, which means that the slot is empty and, for a living member,
  // that the stock offers nothing for it.
  const emptyText = isDead ? `该槽位没有可卸下的${kindName}` : `库房中没有可配置的${kindName}`;
  openFittedPopup(screen, 'LoadoutSelectionPopup', `${isDead ? '卸下' : '选择'}${kindName}`, [
    slot => text(slot, `${member.name}　${getRealmName(member.realm)}　·　${hint}`, { style: 'detail' }),
    manager !== null && (slot => text(slot, manager, { style: 'caption', color: palette.cinnabar })),
    divider(),
    rows.length > 0 ? slot => pagedRows(slot, rows) : fixed(240, slot => emptyNote(slot, emptyText)),
    slot => button(slot, '返 回', () => screen.closePopup(), { kind: 'plain', width: ACTION_WIDTH }),
  ]);
}
