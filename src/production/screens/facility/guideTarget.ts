/*
 * Works out which node the player should tap next to get a batch going, together with the hint to
 * show there. The checks run from the most pressing to the last step, and the first that applies
 * wins: a busy slot, an open picker, the recipe row, the member row, then the start button.
 * Nothing is remembered between calls, so each answer follows from the facility and the popups as
 * they are at that moment.
 */
import type { GameNode } from '../../../engine';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { getAidRewardScripture } from '../../../hud/services/quest/aidRequest';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { findGuideNode, findInPopups, type GuideTarget, waitWhile } from '../../../ui';
import { getFacility } from '../../facilities';
import { hasMaterials } from '../../facility/batches';
import { canCraftGrade } from '../../facility/craftingRules';
import type { Facility } from '../../facility/Facility';
import type { FacilityRecipe } from '../../facility/FacilityDescription';
import { getRecipeId, getSlotGrade } from '../../facility/WorkSlot';
import type { FacilityScreen } from './FacilityScreen';

/** The recipe to insist on: that of the aid request, or one with materials in place of a choice that lacks them. */
function getWantedRecipe(facility: Facility): Pick<FacilityRecipe, 'id' | 'name'> | null {
  // In this chapter the reward recipe is wanted whatever is chosen now and whether or not its
  // materials are in stock.
  if (OpeningMainQuestService.isInAidChapter()) return getAidRewardScripture();
  const slot = facility.selectedSlot;
  const chosen = facility.getRecipe(slot);
  // Null means that there is nothing to insist on, which covers both an empty choice and a choice
  // with its materials at hand.
  if (!chosen || hasMaterials(chosen)) return null;
  return (
    facility
      .listRecipes()
      .find(recipe => canCraftGrade(getSlotGrade(slot), recipe.grade) && hasMaterials(recipe)) ?? null
  );
}

/** Someone who can make the chosen recipe, when the chosen member can't. The picker lists the sect master first. */
function getBetterWorker(facility: Facility): DiscipleRecord | null {
  const slot = facility.selectedSlot;
  // Compares with false on purpose: without a forecast the result is undefined, and no replacement
  // is proposed.
  if (facility.forecast(slot)?.qualified !== false) return null;
  const recipe = facility.getRecipe(slot);
  // Keeps the recipe and varies only the member; the first qualified one in list order is taken.
  return (
    facility.listAssignableDisciples().find(member => facility.forecast(slot, recipe, member)?.qualified) ??
    null
  );
}

/** The main quest's next tap towards a batch on the selected slot: recipe, member, start. */
export function getMainQuestProductionTarget(panel: GameNode, screen: FacilityScreen): GuideTarget {
  const { kind, recipes, workers, nodeNames } = screen;
  const facility = getFacility(kind);
  const slot = facility.selectedSlot;
  // Reads the slot anew on each call, so waitWhile can notice when the work has ended.
  const isBusy = () => slot.status !== 'idle';
  if (isBusy())
    return waitWhile(isBusy, '当前设施正在作业。已退出面板，让时间继续；完成后可再次点击主线查看进度');

  const wanted = getWantedRecipe(facility);
  const better = getBetterWorker(facility);
  const noun = kind === 'gardening' ? '种源' : '配方';
  const recipePicker = findInPopups(recipes.pickerName);
  if (recipePicker && wanted) {
    // Falls back to the whole picker when the entry isn't found in it, for example because it is
    // on another page.
    return {
      node: findGuideNode(recipePicker, `Recipe_${wanted.id}`) ?? recipePicker,
      hint: `选择《${wanted.name}》；当前页没有时，点击下一页查找`,
    };
  }
  if (recipePicker) return { node: recipePicker, hint: `选择一份可用的${noun}，注意品级和材料要求` };
  const workerPicker = findInPopups('DisciplePicker');
  if (workerPicker) {
    const node = (better && findGuideNode(workerPicker, `Member_${better.id}`)) ?? workerPicker;
    return { node, hint: '选择一名可用且技艺合适的弟子负责生产' };
  }

  // Looks for the button inside its row, because the recipe row and the member row use the same
  // button name.
  const pointAtRow = (title: string, hint: string) => ({
    node: findGuideNode(findGuideNode(panel, `Row_${title}`), nodeNames.rowButton),
    hint,
  });
  const recipeId = getRecipeId(slot);
  // Also true while no recipe is chosen, so a wanted recipe is named here before the general
  // request below is reached.
  if (wanted && recipeId !== wanted.id) {
    const hint = OpeningMainQuestService.isInAidChapter()
      ? `点击选择，使用任务获得的《${wanted.name}》`
      : `这份${noun}材料不足，换成《${wanted.name}》`;
    return pointAtRow(recipes.rowTitle, hint);
  }
  if (!recipeId) return pointAtRow(recipes.rowTitle, `点击选择${noun}`);
  // Tests for null explicitly, so that a roster index of 0 counts as a member.
  if (slot.discipleRosterIndex === null)
    return pointAtRow(workers.rowTitle, '点击选择按钮，安排负责生产的弟子');
  // When nobody on the list qualifies, better is null and the guide moves on to the start button.
  if (better) return pointAtRow(workers.rowTitle, `此人技艺不足，换 ${better.name} 来做`);
  return {
    node: findGuideNode(panel, nodeNames.start),
    hint: '确认材料与成功率后，点击开始；若提示材料不足，可跳过引导补齐后再来',
  };
}
