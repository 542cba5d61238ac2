/*
 * Draws a single plot's row in the farmland list and carries out its upgrade. The card gets level
 * and stones from the panel but asks the repository for the cap and the price. A tap changes the
 * repository alone, and the new level appears when the panel rebuilds.
 */
import { succeededOrToast } from '../../../core/log/succeededOrToast';
import { ToastCenter } from '../../../core/log/ToastCenter';
import type { GameNode } from '../../../engine';
import { button, column, formatNumber, grow, palette, picture, progressBar, row, text } from '../../../ui';
import { getFarmlandPlotMonthlyYield } from '../../buildings/BuildingCatalog';
import { BuildingRepository } from '../../buildings/BuildingRepository';

/**
 * Shared with the list, which needs the height of a row before the card exists, so both must use
 * this constant.
 */
export const PLOT_CARD_HEIGHT = 184;
export const FIELD_TILE = 'textures/lingtian/field_tile';

/**
 * Leaves (184 − 140) / 2 = 22 above and below the tile.
 */
const TILE_SIZE = 140;

/**
 * `index` counts from 0 as in the repository. The toast adds 1, so index 0 is announced as plot 1.
 */
function upgradePlot(index: number): void {
  const result = BuildingRepository.upgradeFarmlandPlot(index);
  if (!succeededOrToast(result)) return;
  const { lingShiCost, level } = result.value;
  ToastCenter.show(`消耗${formatNumber(lingShiCost)}灵石，第${index + 1}块灵田已升至${level}级`, true);
}

/** One plot with its level, its base yield and its upgrade button. `stock` is the sect's spirit stones. */
export function plotCard(parent: GameNode, index: number, level: number, stock: number): GameNode {
  // The cap belongs to the building, not to the plot, and may stand above or at the present level.
  const cap = BuildingRepository.getFarmlandPlotLevelCap();
  const cost = BuildingRepository.getFarmlandPlotUpgradeLingShiCost(level);
  // At the cap the price goes unused and the caption names the cap. The disabled button still
  // passes on its tap, so the repository's reason for refusing appears as a toast.
  const canRise = level < cap;
  const style = { name: `PlotCard_${index + 1}`, background: 'card', height: PLOT_CARD_HEIGHT } as const;
  return row(parent, { ...style, padding: { left: 24, right: 28 }, gap: 22 }, [
    slot =>
      picture(slot, FIELD_TILE, {
        width: TILE_SIZE,
        height: TILE_SIZE,
        // The drawing's origin is its centre: a side of 140 runs from −70 to 70.
        fallback: (drawing, width, height) =>
          drawing.roundRect(-width / 2, -height / 2, width, height, 12).fill(palette.jadeDeep),
      }),
    grow(slot =>
      column(slot, { height: 0, gap: 10, align: 'start' }, [
        slot => text(slot, `晶穗稻 · ${level}级`, { style: 'heading' }),
        slot =>
          text(slot, `每月 ${getFarmlandPlotMonthlyYield(level)} 灵石`, {
            style: 'detail',
            color: palette.jade,
          }),
        slot => progressBar(slot, level / cap, { height: 12 }),
      ]),
    ),
    slot =>
      button(slot, canRise ? `升 至 ${level + 1} 级` : `已 达 ${cap} 级`, () => upgradePlot(index), {
        name: 'UpgradePlot',
        width: 284,
        height: 104,
        size: 30,
        note: canRise ? `消耗 ${formatNumber(cost)} 灵石` : undefined,
        enabled: canRise && stock >= cost,
      }),
  ]);
}
