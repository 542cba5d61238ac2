import { GRADE_NAMES } from '../../../base/Grade';
import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import type { Color, GameNode } from '../../../engine';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import {
  type BuildingUpgradeOffer,
  openBuildingUpgradePopup,
} from '../../../sect/screens/buildingUpgradePopup';
import {
  type Build,
  button,
  column,
  fixed,
  grow,
  type Item,
  type Painter,
  palette,
  picture,
  row,
  text,
} from '../../../ui';
import { getPlatformLimits, type SlotPlatformId } from '../../PlatformRules';
import { workshopHeader } from '../facility/workshopPieces';

const ROW_TITLE_WIDTH = 154;

/** The upgrade rows that the two platforms with slots share, under the given names. */
export function describeSlotLevels(
  buildingId: SlotPlatformId,
  [slotsName, levelName, gradeName]: readonly [string, string, string],
): Pick<BuildingUpgradeOffer, 'buildingId' | 'facts'> {
  return {
    buildingId,
    facts: [
      [slotsName, level => `${getPlatformLimits(buildingId, level).slotCount}个`],
      [levelName, level => `Lv.${level}`],
      [gradeName, level => GRADE_NAMES[getPlatformLimits(buildingId, level).gradeCap]],
    ],
  };
}

/** The strip at the top of a platform's panel: its figures, and the button that opens its upgrade popup. */
export function platformHeader(
  parent: GameNode,
  panel: GameNode,
  facts: readonly string[],
  upgrade: BuildingUpgradeOffer,
  caption: string,
): void {
  const isRunning = BuildingRepository.getUpgradeProgress(upgrade.buildingId) !== null;
  const open = () => openBuildingUpgradePopup(panel, upgrade);
  workshopHeader(parent, facts, isRunning ? `${upgrade.verb}中` : caption, open);
}

const drawNiche: Painter = (drawing, width, height) =>
  drawing
    .roundRect(-width / 2, -height / 2, width, height, 14)
    .fill(palette.parchment, 0.35)
    .stroke(palette.gold, 2);

/** A framed square for the picture of what is chosen. */
export function showcase(parent: GameNode, size: number, content: Build): void {
  const style = { name: 'Showcase', width: size, height: size, background: drawNiche };
  column(parent, { ...style, justify: 'center' }, [content]);
}

/** What a showcase holds while nothing is chosen: the bare stand, and a word above it. */
export function vacantStand(art: string, word: string): Build {
  return slot => {
    const { node } = picture(slot, art, { width: slot.width - 16, height: slot.width - 16 });
    text(node, word, { style: 'detail', color: palette.inkSoft, y: node.height / 2 - 22 });
  };
}

export function productIcon(productId: string | undefined, size: number): Build | null {
  const item = getItemDefinition(productId);
  return item && (slot => itemIconView(slot, item, size));
}

function lineTitle(title: string): Item {
  return fixed(ROW_TITLE_WIDTH, slot => text(slot, title, { style: 'label', color: palette.accent }));
}

/** A titled line of the selected slot's card. */
export function settingRow(title: string, items: readonly Item[]): Build {
  return parent => row(parent, { name: `Row_${title}`, gap: 12 }, [lineTitle(title), ...items]);
}

/** A small button at the end of a line. A disabled one still reports its taps. */
export function lineButton(name: string, caption: string, enabled: boolean, action: () => void): Build {
  return slot => button(slot, caption, action, { name, width: 164, size: 30, enabled });
}

/** A main line over a footnote. */
export function valueWithNote(value: string, note: string, color: Color): Item {
  return grow(slot =>
    column(slot, { height: 0, align: 'start' }, [
      slot => text(slot, value, { style: 'label', color }),
      slot => text(slot, note, { style: 'caption' }),
    ]),
  );
}

/** A low card with its title on the left. */
export function titledStrip(parent: GameNode, title: string, items: readonly Item[]): void {
  row(parent, { name: `Strip_${title}`, background: 'workshopBlock', padding: { x: 26, y: 24 }, gap: 12 }, [
    lineTitle(title),
    ...items,
  ]);
}

/** The panel's main button. A disabled one still reports its taps. */
export function startButton(caption: string, enabled: boolean, action: () => void): Build {
  return slot => button(slot, caption, action, { name: 'StartButton', width: 480, enabled });
}

/** The icon and the name of a product, or a grey text when there is none. */
export function productLine(productId: string | undefined, emptyText: string): Item[] {
  const name = getItemDefinition(productId)?.name;
  const color = name ? palette.ink : palette.inkSoft;
  return [productIcon(productId, 60), grow(slot => text(slot, name ?? emptyText, { color }))];
}

/** The product in the selected slot, and two lines on what it costs. */
export function costStrip(
  parent: GameNode,
  title: string,
  productId: string | undefined,
  lines: readonly (readonly [text: string, color: Color])[],
): void {
  titledStrip(parent, title, [
    ...productLine(productId, '尚未选择'),
    slot =>
      column(
        slot,
        { align: 'end' },
        lines.map(
          ([line, color]) =>
            slot =>
              text(slot, line, { style: 'detail', color }),
        ),
      ),
  ]);
}
