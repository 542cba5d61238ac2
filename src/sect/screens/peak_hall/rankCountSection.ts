/*
 * Counts the peak's members by rank and shows the four totals side by side. The numbers come from
 * the hall's member list, so they are as fresh as the build.
 */
import type { GameNode } from '../../../engine';
import { column, grid, palette, picture, section, text } from '../../../ui';
import type { PeakHall } from './PeakHall';

export function rankCountSection(parent: GameNode, { peakName, members }: PeakHall): void {
  // Four entries fill the grid's four columns. A member with another identity appears in no cell.
  const ranks = [
    { identity: 'elder', icon: 'zhanglao', caption: `${peakName}长老`, unit: '位' },
    { identity: 'true_disciple', icon: 'disciple_true', caption: '真传弟子', unit: '人' },
    { identity: 'inner_disciple', icon: 'disciple_inner', caption: '内门弟子', unit: '人' },
    { identity: 'outer_disciple', icon: 'disciple_outer', caption: '外门弟子', unit: '人' },
  ];
  const cells = ranks.map(({ identity, icon, caption, unit }) => (cell: GameNode) => {
    // An empty rank still gets its cell, with a 0.
    const count = members.filter(member => member.identity === identity).length;
    column(cell, { gap: 2 }, [
      slot => picture(slot, `textures/common/icons/${icon}`, { width: 66, height: 66 }),
      slot => text(slot, caption, { style: 'detail', color: palette.inkSoft }),
      slot => text(slot, `${count} ${unit}`, { style: 'label' }),
    ]);
  });
  section(parent, `${peakName}概况`, { name: 'RankCounts' }, [slot => grid(slot, { columns: 4 }, cells)]);
}
