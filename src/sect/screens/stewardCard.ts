import type { GameNode } from '../../engine';
import { memberPortrait } from '../../members/screens/memberPortrait';
import { button, column, grow, palette, row, text } from '../../ui';
import type { SectStewardPost } from '../SectSection';
import { SectStewardService } from '../SectStewardService';
import { SECT_STEWARD_POSTS } from '../SectStewardTable';
import { openStewardAppointment } from './stewardAppointmentDialog';

/**
 * Who holds a steward post, with the button that opens the appointment dialog over `panel`. `detail` says what the post
 * does. The panel refreshes on `SectStewardService.onChanged`.
 */
export function stewardCard(
  parent: GameNode,
  panel: GameNode,
  post: SectStewardPost,
  detail: string,
): GameNode {
  const holder = SectStewardService.getSteward(post);
  const title = `${SECT_STEWARD_POSTS[post].title}：${holder?.name ?? '暂无任命'}`;
  return row(parent, { name: 'StewardCard', background: 'card', height: 136, padding: { x: 28 }, gap: 20 }, [
    slot => memberPortrait(slot, holder, 88),
    grow(slot =>
      column(slot, { height: 0, gap: 4, align: 'start' }, [
        slot => text(slot, title, { style: 'label' }),
        slot => text(slot, detail, { style: 'caption', color: holder ? palette.jade : palette.inkSoft }),
      ]),
    ),
    slot =>
      button(slot, '任 免', () => openStewardAppointment(panel, post), {
        name: 'Appoint',
        width: 160,
        height: 76,
      }),
  ]);
}
