/*
 * Shows the card of one representative, with portrait, identity, age, realm and tournament score.
 * Everything personal comes from the snapshot passed in, and no live member is looked up, so the
 * card keeps showing what was recorded. The venue's theme supplies the icon and the label for the
 * score. The portrait helper is shared with the results page.
 */
import type { GameNode } from '../../../../../engine';
import {
  column,
  divider,
  formatNumber,
  grow,
  palette,
  picture,
  portrait,
  row,
  text,
} from '../../../../../ui';
import type { KunlunMemberSnapshot } from '../../../KunlunEdition';
import { KUNLUN_THEMES } from '../../../KunlunTable';
import { KUNLUN_THEME_ART } from '../../KunlunThemeArt';
import type { Venue } from '../Venue';
import { describeEdition, openDialog } from './dialogPieces';

/**
 * Maps the snapshot's fields to the shape `portrait` takes and returns the node, so that a caller
 * can attach a tap handler to it.
 */
export function snapshotPortrait(parent: GameNode, member: KunlunMemberSnapshot, size: number): GameNode {
  return portrait(parent, { name: member.name, path: member.portrait }, size);
}

/**
 * The member is not checked against the edition. The last line uses `edition.opened` to say
 * whether the record dates from the opening or from the journey there.
 */
export function showPerson(venue: Venue, member: KunlunMemberSnapshot): void {
  const { edition, theme } = venue;
  // Both facts are wrapped in `grow` so that age and realm share the width of their row.
  const fact = (name: string, value: string) =>
    grow(slot =>
      column(slot, { background: 'section', padding: 16 }, [
        slot => text(slot, name, { style: 'caption' }),
        slot => text(slot, value, { style: 'heading' }),
      ]),
    );
  openDialog(venue, { title: '参赛代表资料', width: 800 }, [
    slot => text(slot, describeEdition(venue), { style: 'caption' }),
    slot => snapshotPortrait(slot, member, 240),
    slot => text(slot, member.name, { style: 'title' }),
    slot =>
      column(slot, {}, [
        slot => text(slot, '参赛身份', { style: 'caption' }),
        slot => text(slot, member.identity, { style: 'label', color: palette.accent }),
      ]),
    divider(),
    slot => row(slot, { gap: 16 }, [fact('年龄', `${member.age}岁`), fact('境界', member.realm)]),
    slot =>
      row(slot, { background: 'section', padding: { x: 30, y: 16 }, gap: 20 }, [
        slot => picture(slot, KUNLUN_THEME_ART[theme].icon, { width: 96, height: 96 }),
        grow(slot =>
          column(slot, { align: 'start' }, [
            slot => text(slot, KUNLUN_THEMES[theme].skillLabel, { style: 'heading' }),
            slot => text(slot, '本届参赛能力', { style: 'caption' }),
          ]),
        ),
        slot => text(slot, formatNumber(member.score), { style: 'title', color: palette.jade }),
      ]),
    divider(),
    slot =>
      text(slot, `本届参赛资料 · ${edition.opened ? '开幕时记录' : '赴会时记录'}`, { style: 'caption' }),
  ]);
}
