import type { GameNode } from '../../engine';
import { memberPortrait } from '../../members/screens/memberPortrait';
import { type Build, button, column, divider, fixed, grow, onTap, palette, row, text } from '../../ui';
import type { SectStewardPost } from '../SectSection';
import { SectStewardService } from '../SectStewardService';
import { SECT_STEWARD_POSTS } from '../SectStewardTable';
import { openStewardAppointment } from './stewardAppointmentDialog';

const PORTRAIT_SIZE = 88;

export interface StewardCardExtras {
  /** The post's own settings, under a line. */
  readonly settings?: Build;
  /** A tap on the portrait or the texts. */
  onHolderTap?(): void;
}

/**
 * Who holds a steward post, with the button that opens the appointment dialog over `panel`. `detail` says what the post
 * does. The panel refreshes on `SectStewardService.onChanged`.
 */
export function stewardCard(
  parent: GameNode,
  panel: GameNode,
  post: SectStewardPost,
  detail: string,
  { settings, onHolderTap }: StewardCardExtras = {},
): GameNode {
  const holder = SectStewardService.getSteward(post);
  const title = `${SECT_STEWARD_POSTS[post].title}：${holder?.name ?? '暂无任命'}`;
  const buildHolder = (parent: GameNode) => {
    const node = row(parent, { name: 'StewardHolder', gap: 20 }, [
      slot => memberPortrait(slot, holder, PORTRAIT_SIZE),
      grow(slot =>
        column(slot, { height: 0, gap: 4, align: 'start' }, [
          slot => text(slot, title, { style: 'label' }),
          slot => text(slot, detail, { style: 'caption', color: holder ? palette.jade : palette.inkSoft }),
        ]),
      ),
    ]);
    if (onHolderTap) onTap(node, onHolderTap);
  };
  const appoint = () => openStewardAppointment(panel, post);
  return column(parent, { name: 'StewardCard', background: 'card', padding: { x: 28, y: 24 }, gap: 12 }, [
    fixed(PORTRAIT_SIZE, slot =>
      row(slot, { gap: 20 }, [
        grow(buildHolder),
        slot => button(slot, '任 免', appoint, { name: 'Appoint', width: 160 }),
      ]),
    ),
    settings && divider(),
    settings,
  ]);
}
