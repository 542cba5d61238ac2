import { clamp } from '../../base/rounding';
import { BlockInput, type Color, GameNode, Graphics, Time } from '../../engine';
import type { Place } from '../layout/Place';
import { addPiece, slotWidth } from '../layout/Slot';
import { palette } from '../palette';
import { shape } from '../pieces/picture';
import { plate } from '../pieces/plate';
import { keepInFront } from '../rebuild';
import { releaseWith } from '../releaseWith';
import { text } from '../text';
import { backdrop } from './backdrop';
import { sinkWhilePressed } from './button';
import { onTap } from './tap';

const ROW_STEP = 52;
const ROW_GAP = 4;
const MENU_PADDING = 6;
/** The minimum distance between the menu and the edges of its screen. */
const SCREEN_MARGIN = 8;
/** The tap that opened the menu must not close it again. */
const GUARD_MS = 400;
const ARROW_ROOM = 26;
/** Painted pages have notched corners, where the shade would show. */
const SCREEN_CORNER = 26;

export interface DropdownOption<Id extends string> {
  readonly id: Id;
  readonly label: string;
  /** The text of the closed field; defaults to the label. */
  readonly shortLabel?: string;
  readonly color?: Color;
}

export interface DropdownStyle extends Place {
  menuWidth?: number;
  /** Marks a filter that is in effect. */
  isHighlighted?: boolean;
}

export interface Dropdown<Id extends string> {
  readonly node: GameNode;
  /** Marks another option without calling `choose`. */
  show(id: Id): void;
}

/** A field that shows one choice and opens a list of all; the list lies over the whole `screen` and dims it. */
export function dropdown<Id extends string>(
  parent: GameNode,
  screen: GameNode,
  options: readonly DropdownOption<Id>[],
  chosen: Id,
  choose: (id: Id) => void,
  style: DropdownStyle = {},
): Dropdown<Id> {
  const { width = slotWidth(parent, 130), height = 52, isHighlighted } = style;
  const node = addPiece(parent, 'Dropdown', style, width, height);
  shape(node, drawing =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, 12)
      .fill(isHighlighted ? palette.parchment : palette.paper)
      .stroke(palette.gold, isHighlighted ? 4 : 2),
  );
  shape(
    node,
    drawing => drawing.polygon([-8, 5, 8, 5, 0, -6]).fill(palette.accent),
    width / 2 - ARROW_ROOM / 2 - 3,
  );
  const label = text(node, '', { x: 4 - ARROW_ROOM / 2, width: width - ARROW_ROOM - 14, style: 'caption' });
  let current = chosen;
  const show = (id: Id) => {
    current = id;
    const option = options.find(each => each.id === id)!;
    label.text = option.shortLabel ?? option.label;
    label.color = option.color ?? palette.ink;
  };
  const open = () => {
    const pick = (id: Id) => {
      show(id);
      choose(id);
    };
    openDropdownMenu(node, screen, options, current, pick, { width: style.menuWidth ?? 170 });
  };
  show(chosen);
  onTap(node, open);
  sinkWhilePressed(node);
  return { node, show };
}

/** Opens a list of options below `field`. Returns the cover, which is destroyed when the list closes. */
export function openDropdownMenu<Id extends string>(
  field: GameNode,
  screen: GameNode,
  options: readonly DropdownOption<Id>[],
  current: Id,
  choose: (id: Id) => void,
  { width, rowStep = ROW_STEP }: { width: number; rowStep?: number },
): GameNode {
  const below = field.toWorld(0, -field.height / 2 - 2 * MENU_PADDING);
  const top = screen.toLocal(below.x, below.y);
  const rowHeight = rowStep - ROW_GAP;
  const cover = screen.addChild(new GameNode('MenuCover')).setSize(screen.width, screen.height);
  keepInFront(cover);
  cover.addComponent(BlockInput);
  cover
    .addComponent(Graphics)
    .roundRect(-screen.width / 2, -screen.height / 2, screen.width, screen.height, SCREEN_CORNER)
    .fill(palette.inkDeep, 0.35);
  // A panel that is hidden with its menu open comes back without it.
  releaseWith(cover, () => cover.destroy());
  const openedAt = Time.now();
  const close = () => cover.destroy();
  backdrop(cover, () => Time.now() - openedAt >= GUARD_MS && close(), close);

  const height = options.length * rowStep - ROW_GAP + 2 * MENU_PADDING;
  const reach = Math.max(0, (screen.height - height) / 2 - SCREEN_MARGIN);
  const menu = cover.addChild(new GameNode('Menu')).setSize(width, height);
  const sideways = (screen.width - width) / 2 - SCREEN_MARGIN;
  menu.setPosition(clamp(top.x, -sideways, sideways), clamp(top.y - height / 2, -reach, reach));
  menu.addComponent(BlockInput);
  plate(menu, 'section', width, height);
  options.forEach((option, index) => {
    const y = height / 2 - MENU_PADDING - rowHeight / 2 - index * rowStep;
    const row = menu
      .addChild(new GameNode(`Option_${option.id}`))
      .setPosition(0, y)
      .setSize(width, rowStep);
    if (option.id === current) {
      shape(row, drawing =>
        drawing
          .roundRect(8 - width / 2, -rowHeight / 2 + 2, width - 16, rowHeight - 4, 8)
          .fill(palette.gold, 0.28),
      );
    }
    if (index > 0) {
      shape(
        row,
        drawing =>
          drawing
            .moveTo(18 - width / 2, 0)
            .lineTo(width / 2 - 18, 0)
            .stroke(palette.gold, 1, 0.5),
        0,
        rowStep / 2,
      );
    }
    text(row, option.label, { width: width - 36, style: 'detail', color: option.color ?? palette.ink });
    onTap(row, () => {
      cover.destroy();
      choose(option.id);
    });
  });
  return cover;
}
