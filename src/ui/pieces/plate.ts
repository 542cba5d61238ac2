import type { GameNode, Graphics, Sprite } from '../../engine';
import { palette } from '../palette';
import { type Painter, picture, setPicture } from './picture';

interface PlateKind {
  path: string;
  painter: Painter;
}

function framed(fill: number, line: number, radius = 14, lineWidth = 3): Painter {
  return (shape: Graphics, width, height) =>
    shape
      .roundRect(-width / 2, -height / 2, width, height, Math.min(radius, height / 2))
      .fill(fill)
      .stroke(line, lineWidth)
      .roundRect(-width / 2 + 7, -height / 2 + 7, width - 14, height - 14, Math.min(radius - 4, height / 2))
      .stroke(line, 1, 0.5);
}

/** Paper under a dark band that carries the title. */
function titled(bandShare: number): Painter {
  return (shape: Graphics, width, height) => {
    framed(palette.paper, palette.gold, 18, 5)(shape, width, height);
    const band = height * bandShare;
    shape.roundRect(-width / 2 + 6, height / 2 - 6 - band, width - 12, band, 12).fill(palette.bark);
  };
}

function workshopFrame(file: string, fill: number = palette.paper): PlateKind {
  return { path: `textures/alchemy/alchemy_${file}`, painter: framed(fill, palette.gold) };
}

/** The background plates, by purpose. */
const PLATES = {
  card: { path: 'textures/common/panel1', painter: framed(palette.paper, palette.gold) },
  section: { path: 'textures/common/section_panel', painter: framed(palette.paper, palette.gold) },
  popup: { path: 'textures/common/popup_bg', painter: titled(0.16) },
  /** A full panel, with an aspect ratio of 9:16. */
  page: { path: 'textures/common/panel_common', painter: titled(0.06) },
  title: { path: 'textures/common/mubian', painter: framed(palette.bark, palette.gold) },
  /** The background of a toast. */
  toast: { path: 'textures/common/toast_plaque', painter: framed(palette.inkDeep, palette.gold, 20) },
  /** The paper of the guide's dialogues and hints. */
  dialogue: { path: 'textures/start/textBox', painter: framed(palette.paper, palette.gold, 22, 4) },
  menu: {
    path: 'textures/start/menu_buttons/main_button_secondary',
    painter: framed(palette.paper, palette.gold, 18),
  },
  light: { path: 'textures/common/tab_on', painter: framed(palette.paperShade, palette.gold, 26) },
  dark: { path: 'textures/common/tab_off', painter: framed(palette.bark, palette.gold, 26) },
  chosen: { path: 'textures/common/tab_chosen', painter: framed(palette.jade, palette.gold, 26) },
  danger: { path: 'textures/common/tab_danger', painter: framed(palette.cinnabar, palette.gold, 26) },
  disabled: { path: 'textures/common/tab_disabled', painter: framed(0xd6d0c2, palette.inkFaint, 26) },
  /** The green and the red plaque of the auction. */
  jade: {
    path: 'textures/world/world_cell_action_negotiate_v1',
    painter: framed(palette.jade, palette.gold),
  },
  cinnabar: {
    path: 'textures/world/world_cell_action_conquer_v1',
    painter: framed(palette.cinnabar, palette.gold),
  },
  workshopStrip: workshopFrame('summary_frame'),
  workshopBlock: workshopFrame('success_frame'),
  /** With a recess for a painting on its left. */
  workshopDetail: workshopFrame('detail_frame'),
  /** Divided down the middle. */
  workshopHalves: workshopFrame('material_frame'),
  workshopCard: workshopFrame('furnace_card'),
  workshopCardChosen: workshopFrame('furnace_card_selected', palette.parchment),
} satisfies Record<string, PlateKind>;

export type PlateName = keyof typeof PLATES;

export function getPlatePath(kind: PlateName): string {
  return PLATES[kind].path;
}

/** A background plate: nine-sliced art, or a drawn shape when the art is missing. */
export function plate(
  parent: GameNode,
  kind: PlateName,
  width: number,
  height: number,
  x = 0,
  y = 0,
): Sprite {
  const { path, painter } = PLATES[kind];
  const name = `${kind[0]!.toUpperCase()}${kind.slice(1)}Plate`;
  return picture(parent, path, { x, y, width, height, sliced: true, fallback: painter, name });
}

/** Changes the plate of a control that has states, such as a tab. */
export function setPlate(ground: Sprite, kind: PlateName, width: number, height: number): void {
  const { path, painter } = PLATES[kind];
  setPicture(ground, path, { width, height, fallback: painter });
}
