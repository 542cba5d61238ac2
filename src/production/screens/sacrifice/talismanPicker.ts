import { GRADE_NAMES, GRADES } from '../../../base/Grade';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import type { FupuDefinition } from '../../../catalogs/recipes/FupuCatalog';
import type { GameNode } from '../../../engine';
import { formatNumber } from '../../../ui';
import { isGradeWithin } from '../../PlatformRules';
import {
  getEffectKind,
  getEffectPercent,
  SACRIFICE_EFFECT_KINDS,
  SACRIFICE_KIND_NAMES,
  type SacrificeEffectKind,
} from '../../sacrifice/SacrificeRules';
import { TalismanSacrificePlatformRepository as Platform } from '../../sacrifice/TalismanSacrificePlatformRepository';
import { openPlatformPicker, type PickerRow } from '../platforms/platformPicker';
import { describeEffect } from './sacrificeTexts';

/** Fewer rows would squeeze the popup's title band. */
const MIN_ROWS = 2;

const getStock = (talisman: FupuDefinition) => InventoryRepository.getQuantity(talisman.productId);

/** Talismans of one kind and grade all give the same buff, so the one with the most stock stands for them. */
function pickBest(talismans: readonly FupuDefinition[]): FupuDefinition {
  const hasElement = (talisman: FupuDefinition) => Number(talisman.attribute !== null);
  return talismans.toSorted((a, b) => getStock(b) - getStock(a) || hasElement(a) - hasElement(b))[0];
}

function toRow(talisman: FupuDefinition, kind: SacrificeEffectKind): PickerRow {
  const { productId, grade } = talisman;
  return {
    productId,
    detail: `${GRADE_NAMES[grade]}　库存 ${formatNumber(getStock(talisman))}张`,
    effect: describeEffect(kind, getEffectPercent(talisman)),
    isChosen: productId === Platform.getSelectedSlot().talismanProductId,
    choose: () => Platform.setTalisman(productId),
  };
}

/** Offers the kinds that no other slot has claimed, with one talisman for each grade up to the cap. */
export function openTalismanPicker(owner: GameNode): void {
  const grades = GRADES.filter(grade => isGradeWithin(grade, Platform.getGradeCap()));
  const kinds = SACRIFICE_EFFECT_KINDS.filter(Platform.isEffectKindAvailableForSelectedSlot);
  openPlatformPicker(owner, {
    title: '选择祭祀符箓',
    head: kinds.map(id => ({ id, label: SACRIFICE_KIND_NAMES[id] })),
    rowsPerPage: Math.max(MIN_ROWS, grades.length),
    listRows: kind => {
      const talismans = Platform.listEligibleTalismans().filter(talisman => getEffectKind(talisman) === kind);
      return grades.map(grade =>
        toRow(pickBest(talismans.filter(talisman => talisman.grade === grade)), kind!),
      );
    },
  });
}
