/*
 * Draws the square emblem of a task. When the product is found in the item catalogue its icon
 * appears on a pale ground with a coloured border; otherwise a glyph for the kind of work stands
 * on a solid seal. The colour follows the grade in both cases.
 */
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import type { GameNode } from '../../../engine';
import { column, gradeColor, type Painter, palette, text } from '../../../ui';
import type { SectTaskPrototype, TaskContentType } from '../../catalog/SectTaskPrototype';

const EMBLEM_SIZE = 84;

/**
 * The type demands an entry for each `TaskContentType`, so a new kind of work won't compile until
 * it has a glyph here.
 */
const GLYPHS: Readonly<Record<TaskContentType, string>> = {
  combat: '伐',
  escort: '护',
  search: '寻',
  guard: '守',
  medicine_order: '丹',
  dan_residency: '丹',
  weapon_order: '器',
  qi_residency: '器',
  talisman_order: '符',
  fu_residency: '符',
  formation_survey: '勘',
  zhen_residency: '阵',
  array_plate_order: '阵',
  world_exploration: '探',
  world_conquest: '征',
  world_garrison: '驻',
  world_fixed_formation_deploy: '阵',
  world_diplomacy: '使',
  world_cave_expedition: '府',
  world_secret_realm_expedition: '境',
};

/** A seal in the colour of the commission's grade that shows the kind of work, or the product that is asked for. */
export function taskEmblem(
  parent: GameNode,
  prototype: SectTaskPrototype | null,
  productId?: string,
): GameNode {
  const color = gradeColor(prototype?.grade ?? 'common');
  const product = getItemDefinition(productId);
  // The origin is the centre of the square: at a size of 84 the outline starts at -42, and the
  // inner ring starts at -36 and is 72 wide, which leaves a margin of 6 on each side.
  const background: Painter = (drawing, size) => {
    drawing.roundRect(-size / 2, -size / 2, size, size, 14);
    if (product) drawing.fill(color, 0.14).stroke(color, 3);
    else
      drawing
        .fill(color)
        .roundRect(6 - size / 2, 6 - size / 2, size - 12, size - 12, 9)
        .stroke(palette.paper, 2, 0.6);
  };
  // Without a prototype the seal carries this general glyph, in the colour of the common grade.
  const glyph = prototype ? GLYPHS[prototype.contentType] : '令';
  return column(
    parent,
    { name: 'Emblem', width: EMBLEM_SIZE, height: EMBLEM_SIZE, justify: 'center', background },
    [
      slot =>
        product
          ? itemIconView(slot, product, EMBLEM_SIZE - 12)
          : text(slot, glyph, { style: 'title', color: palette.paper }),
    ],
  );
}
