/*
 * Fills the place drawer with the headquarters on top, a scrolling list of branches and mines
 * below it, and a close button. The rows are built from the list of locations passed in, which is
 * not read again while the drawer is open. A tap therefore hands just the cell id to
 * `focusOwnMapLocation`, whose result tells whether the place can still be shown.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import type { GameNode } from '../../engine';
import {
  button,
  column,
  fixed,
  grow,
  type Item,
  leader,
  onTap,
  type Popup,
  palette,
  pickerRowGround,
  picture,
  row,
  scrollColumn,
  text,
} from '../../ui';
import { focusOwnMapLocation, type OwnMapLocation } from '../panels/ownLocations';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/**
 * The keys match the location kinds, so `locationRow` can look a picture up by `kind`.
 */
const PICTURES = {
  headquarters: 'textures/markers/sect_marker',
  branch: 'textures/markers/sect_branch_marker',
  mine: 'textures/markers/spirit_vein_mine_marker',
};

/**
 * The headquarters is absent because it is placed outside the scrolling list, without a heading or
 * a count.
 */
const SECTIONS = [
  { kind: 'branch', title: '分 舵', empty: '尚未建造分舵' },
  { kind: 'mine', title: '灵 脉 矿', empty: '尚未建造灵脉矿' },
] as const;

/**
 * One layout serves all kinds. The headquarters differs by its highlighted ground, an extra
 * caption and a fixed line in place of `detail`. The cell id in the node's name tells the rows
 * apart.
 */
function locationRow(parent: GameNode, location: OwnMapLocation, choose: () => void): void {
  const { kind, cellId, name, region, detail } = location;
  const isSeat = kind === 'headquarters';
  const background = pickerRowGround(isSeat, false);
  const node = row(parent, { name: `Location_${cellId}`, background, padding: 18, gap: 16 }, [
    fixed(144, slot => picture(slot, PICTURES[kind], { width: 144, height: 96, bundle: 'world_map' })),
    grow(slot =>
      column(slot, { align: 'start', gap: 2 }, [
        isSeat && (slot => text(slot, '总 舵', { style: 'caption', color: palette.cinnabar, bold: true })),
        slot => text(slot, name, { style: 'heading' }),
        slot => text(slot, region, { style: 'caption' }),
        slot => text(slot, isSeat ? '本宗根基' : detail, { style: 'caption', color: palette.jade }),
      ]),
    ),
    slot => text(slot, '定位 ›', { style: 'detail', color: palette.accent, bold: true }),
  ]);
  onTap(node, choose);
}

/** Lists the headquarters, the branches and the mines. Choosing one closes the drawer and flies there. */
export function fillOwnLocations(
  drawer: Popup,
  map: WorldMapTilePreview,
  locations: readonly OwnMapLocation[],
): void {
  // Gives one row for each location of the kind, or a single placeholder with the `empty` text, so
  // a section is never blank.
  const listRows = (kind: OwnMapLocation['kind'], empty: string): Item[] => {
    const rows = locations
      .filter(location => location.kind === kind)
      .map(
        location => (slot: GameNode) =>
          locationRow(slot, location, () => {
            drawer.close();
            // The drawer is closed by now even if the place cannot be found, for instance because
            // its cell was lost after the list was built; the toast then explains why the camera
            // stays put.
            if (!focusOwnMapLocation(map, location.cellId)) ToastCenter.show('该据点暂时无法定位');
          }),
      );
    return rows.length > 0 ? rows : [fixed(100, slot => text(slot, empty, { color: palette.inkSoft }))];
  };
  // With one branch and no mine, the headings read "1 处" and "0 处", and the mines' placeholder
  // follows the second.
  const sections = SECTIONS.flatMap(({ kind, title, empty }): Item[] => [
    fixed(64, slot =>
      row(slot, { gap: 20, padding: { x: 18 } }, [
        slot => text(slot, title, { style: 'label', color: palette.accent }),
        leader(),
        slot => text(slot, `${locations.filter(each => each.kind === kind).length} 处`, { style: 'detail' }),
      ]),
    ),
    ...listRows(kind, empty),
  ]);
  // The scrolling part sits in `grow`, between items that do not scroll, so the headquarters and
  // the close button stay in view however long the list is.
  column(drawer.content, { gap: 16 }, [
    slot => text(slot, '总舵 · 分舵 · 灵脉矿', { style: 'detail', color: palette.inkSoft }),
    ...listRows('headquarters', '总舵位置尚未就绪'),
    grow(slot => scrollColumn(slot, { gap: 12 }, sections)),
    slot => text(slot, '点击据点即可定位', { style: 'caption' }),
    slot => button(slot, '收 起', () => drawer.close(), { width: 280, kind: 'plain' }),
  ]);
}
