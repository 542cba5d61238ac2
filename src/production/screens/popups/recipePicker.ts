/*
 * Builds the popup in which the player picks a recipe for a facility's slot. openRecipePicker
 * keeps the recipes whose grade the slot can craft, sorts them and fixes the popup's size once;
 * its inner build function then draws one page and runs again on each page turn. recipeRow gets
 * its texts and obstacle from the screen's recipes object and hands a tap to
 * facility.selectRecipe, which can still refuse. Wording, sort order and hints all come through
 * view.screen.recipes, so a change for one facility belongs there.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { isUnused, UNUSED_REMARK } from '../../../catalogs/unusedGoods';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { TaskRepository } from '../../../tasks/TaskRepository';
import {
  button,
  column,
  divider,
  emptyNote,
  getPopupSizeFor,
  gradeColor,
  grow,
  onTap,
  Popup,
  pager,
  palette,
  pickerRowGround,
  picture,
  rebuildChildren,
  row,
  spacer,
  tag,
  text,
  tip,
  wash,
} from '../../../ui';
import { canCraftGrade } from '../../facility/craftingRules';
import type { FacilityRecipe } from '../../facility/FacilityDescription';
import type { RecipeChoice } from '../facility/FacilityScreen';
import type { SlotView } from '../facility/SlotView';
import { showRecipePickerDetails } from './recipeDetails';

const ROWS_PER_PAGE = 5;
const ROW_HEIGHT = 114;
const ROW_GAP = 10;
const GAP = 16;
/** With their gaps: the first line with its rule and the button; the page buttons; the hint. */
const HEIGHTS = { frame: 180, pager: 106, hint: 48 };

/** A recipe's product on a wash of its grade's colour. Null gives the facility's placeholder. */
export function recipeIcon(
  parent: GameNode,
  { getIcon, vacantIcon }: RecipeChoice,
  recipe: FacilityRecipe | null,
  size: number,
): GameNode {
  // A facility's own getIcon wins, and the item's icon is looked up when that gives nothing. That
  // fallback requires the product to be in the item catalogue. With a null recipe neither lookup
  // runs.
  const path = recipe ? (getIcon?.(recipe) ?? getItemDefinition(recipe.productId)!.iconPath) : vacantIcon;
  const background = recipe ? wash(gradeColor(recipe.grade), 0.22) : wash(palette.inkFaint, 0.2);
  const style = { name: 'RecipeIcon', width: size, height: size, justify: 'center', background } as const;
  return column(parent, style, [
    slot => picture(slot, path, { width: size - 6, height: size - 6, opacity: recipe ? 255 : 150 }),
  ]);
}

/** Whether a commission, such as that of the main quest, pays for the product. */
function isRequested(productId: string): boolean {
  // recipeRow calls this after isUnused, so the board is searched just for unused products; a
  // match hides their remark.
  return TaskRepository.getBoardRuntimeView().some(
    ({ requiredProductId }) => requiredProductId === productId,
  );
}

function recipeRow(parent: GameNode, view: SlotView, recipe: FacilityRecipe, picker: Popup): void {
  const { recipes } = view.screen;
  const { purpose, detail, obstacle, scripture } = recipes.describe(view, recipe);
  const isCurrent = recipe.id === view.recipe?.id;
  const gradeName = GRADE_NAMES[recipe.grade];
  // The current choice outranks an obstacle: its row says that it is chosen and keeps the grade's
  // colour even when the recipe has an obstacle. Other rows show the obstacle's mark in red, or
  // else the grade.
  const mark = isCurrent ? `${gradeName} · 当前选择` : (obstacle?.mark ?? gradeName);
  const markColor = obstacle && !isCurrent ? palette.cinnabar : gradeColor(recipe.grade);
  const background = pickerRowGround(isCurrent, obstacle !== undefined);
  const style = { name: `Recipe_${recipe.id}`, height: ROW_HEIGHT, padding: { x: 16 }, gap: 16, background };
  const node = row(parent, style, [
    slot => recipeIcon(slot, recipes, recipe, 84),
    grow(slot =>
      column(slot, { height: 0, gap: 6, align: 'start' }, [
        slot =>
          row(slot, { gap: 12 }, [
            slot => text(slot, recipe.name, { style: 'label' }),
            purpose !== undefined && (slot => tag(slot, purpose, palette.jade)),
            isUnused(recipe.productId) &&
              !isRequested(recipe.productId) &&
              (slot => tag(slot, UNUSED_REMARK, palette.cinnabar)),
            spacer(),
            slot => text(slot, mark, { style: 'caption', bold: true, color: markColor }),
          ]),
        slot => text(slot, detail, { style: 'caption' }),
      ]),
    ),
  ]);
  const choose = () => {
    // Tapping the current recipe merely closes the picker. This test comes before the obstacle, so
    // a recipe that has since become blocked doesn't answer with a refusal.
    if (isCurrent) return picker.close();
    if (obstacle) return tip(node, obstacle.reason);
    // The facility has the last word even on a row without an obstacle. A refusal leaves the
    // picker open with a tip on the row, while success shows the toast, if the screen defines one,
    // and closes it.
    if (!view.facility.selectRecipe(recipe.id)) return tip(node, recipes.refusedText);
    if (recipes.getChosenToast) ToastCenter.show(recipes.getChosenToast(recipe), true);
    picker.close();
  };
  // Recipes without a scripture get no hold action, since there would be nothing to show in the
  // details popup.
  onTap(node, choose, { onHold: scripture && (() => showRecipePickerDetails(picker.body, scripture)) });
}

/** Lets the player choose among the recipes or seeds that the selected slot's grade allows. */
export function openRecipePicker(view: SlotView): void {
  const { recipes } = view.screen;
  const { hint } = recipes;
  // filter returns a new array, so sorting in place can't reorder the list that the facility
  // handed out.
  const listed = view.facility
    .listRecipes()
    .filter(({ grade }) => canCraftGrade(view.grade, grade))
    .sort(recipes.compare);
  const pageCount = Math.ceil(listed.length / ROWS_PER_PAGE);
  // An empty or one-row list still reserves the height of two rows, which gives the empty note its
  // room. Longer lists stop at five rows and use pages.
  const rowCount = Math.max(2, Math.min(ROWS_PER_PAGE, listed.length));
  const extras = (pageCount > 1 ? HEIGHTS.pager : 0) + (hint ? HEIGHTS.hint : 0);
  // The last row has no gap below it, hence the subtraction. Seven recipes with a hint make two
  // pages: 180 + 106 + 48 + 5 × 124 - 10 = 944. The size isn't computed again, so a short last
  // page keeps the same height.
  const size = getPopupSizeFor(HEIGHTS.frame + extras + rowCount * (ROW_HEIGHT + ROW_GAP) - ROW_GAP);
  const popup = new Popup({ owner: view.panel, title: recipes.pickerTitle, width: 940, ...size });
  popup.body.name = recipes.pickerName;
  const summary = `当前：${view.recipe?.name ?? '尚未选择'}　·　${recipes.getSummary(view, listed.length)}`;

  // Pages count from 0. With seven recipes, page 1 slices from 5 to 10 and gets the remaining two.
  const build = (page: number) => {
    const rows = listed
      .slice(page * ROWS_PER_PAGE, (page + 1) * ROWS_PER_PAGE)
      .map(recipe => (slot: GameNode) => recipeRow(slot, view, recipe, popup));
    column(popup.content, { gap: GAP }, [
      slot => text(slot, summary, { style: 'detail', color: palette.inkSoft }),
      divider(),
      grow(slot =>
        rows.length > 0
          ? column(slot, { gap: ROW_GAP }, rows)
          : emptyNote(slot, `${recipes.emptyListText}\n${recipes.sourceText}`),
      ),
      pageCount > 1 && (slot => pager(slot, page, pageCount, show)),
      hint !== undefined && (slot => text(slot, hint, { style: 'caption' })),
      slot => button(slot, '返 回', () => popup.close(), { name: 'Cancel', kind: 'plain', width: 320 }),
    ]);
  };
  // build and show refer to each other. build reads show when it runs, not when it is defined, so
  // the first call has to come after this line.
  const show = (page: number) => rebuildChildren(popup.content, () => build(page));
  show(0);
  popup.open();
}
