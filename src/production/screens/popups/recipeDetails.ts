/*
 * Turns one recipe into lines of text and shows them in a popup. describeRecipe produces plain
 * strings, and showRecipePickerDetails wraps each one in a slot builder for a scrolling column.
 * That column sits between a heading with icon and grade and a button that closes the popup. The
 * recipe is read and never changed here.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { scriptureIconView } from '../../../catalogs/screens/library/scriptureIconView';
import { EFFECT_LABELS, SCRIPTURE_KIND_NAMES } from '../../../catalogs/screens/library/scriptureTexts';
import type { GameNode } from '../../../engine';
import { DISCIPLE_SKILL_NAMES } from '../../../members/DiscipleTypes';
import { button, column, divider, gradeColor, grow, Popup, row, scrollColumn, text } from '../../../ui';
import type { RecipeScripture } from '../workshops/recipePurposes';

function describeRecipe(recipe: RecipeScripture): string[] {
  const { kind, toxicity, skillRequirement: requirement } = recipe;
  // An item ID that the catalogue doesn't know still gets a line, with a placeholder name and its
  // count.
  const materials = recipe.materials.map(
    ({ itemId, count }) => `${getItemDefinition(itemId)?.name ?? '未知材料'} ×${count}`,
  );
  // Toxicity and the skill requirement are optional. A missing one leaves false or undefined in
  // the array, and the filter at the end drops whatever isn't a string. Toxicity is compared with
  // undefined, so 0 still gets a line; 5 prints as +5 and -3 as -3.
  return [
    `成品：${recipe.productName} ×1`,
    `说明：${recipe.description}`,
    `${EFFECT_LABELS[kind]}：${recipe.effect}`,
    toxicity !== undefined && `丹毒：${toxicity > 0 ? '+' : ''}${toxicity}`,
    requirement && `制作要求：${DISCIPLE_SKILL_NAMES[requirement.skill]} ≥ ${requirement.value}`,
    `基础耗时：${recipe.craftMonths} 个月`,
    ['所需材料：', ...materials].join('\n'),
  ].filter(paragraph => typeof paragraph === 'string');
}

/** Opens the details of a recipe over the picker that owns them. */
export function showRecipePickerDetails(owner: GameNode, recipe: RecipeScripture): void {
  const { name, grade, kind } = recipe;
  const popup = new Popup({ owner, title: name, ground: 'page', width: 940, height: 1240 });
  popup.body.name = 'RecipeDetails';
  const subtitle = `${GRADE_NAMES[grade]} · ${SCRIPTURE_KIND_NAMES[kind]}`;
  const paragraphs = describeRecipe(recipe).map(
    paragraph => (slot: GameNode) => text(slot, paragraph, { wrap: true, lineHeight: 44 }),
  );
  column(popup.content, { gap: 20 }, [
    slot =>
      row(slot, { gap: 24, justify: 'center' }, [
        slot => scriptureIconView(slot, recipe, 110),
        slot => text(slot, subtitle, { style: 'heading', color: gradeColor(grade) }),
      ]),
    divider(),
    grow(slot => scrollColumn(slot, { gap: 20, align: 'start' }, paragraphs)),
    slot => button(slot, '返回谱方列表', () => popup.close(), { name: 'Cancel', kind: 'plain', width: 360 }),
  ]);
  popup.open();
}
