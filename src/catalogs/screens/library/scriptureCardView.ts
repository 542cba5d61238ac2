/*
 * Fills a list card for one library entry. The plate and the frame take the card's own width and
 * height, so the card must have its size before it comes here. A row on top holds the icon, a
 * column with name and subtitle that takes the spare width, and the grade badge. An entry still
 * marked new gets its dot last.
 */
import type { GameNode } from '../../../engine';
import { column, divider, gradeColor, grow, picture, plate, row, text } from '../../../ui';
import type { ScriptureLibraryEntry } from '../../scriptures/ScriptureRepository';
import { gradeBadgeView } from '../gradeBadgeView';
import { newDotView } from '../newDotView';
import { scriptureIconView } from './scriptureIconView';
import { subtitleText } from './scriptureTexts';

export const SCRIPTURE_CARD_FRAME = 'textures/scripture/scripture_item_frame';

const ICON_SIZE = 108;
/** The list draws its arrow there. */
const ARROW_ROOM = 62;

export function scriptureCardView(card: GameNode, entry: ScriptureLibraryEntry): void {
  const { definition: scripture, quantity } = entry;
  const { width, height } = card;
  // Three copies add ×3 to the name, while a single copy shows the bare name.
  const name = quantity > 1 ? `${scripture.name} ×${quantity}` : scripture.name;
  plate(card, 'card', width, height);
  picture(card, SCRIPTURE_CARD_FRAME, { width, height, sliced: true });
  row(card, { padding: { left: 24, right: ARROW_ROOM }, gap: 24 }, [
    slot => scriptureIconView(slot, scripture, ICON_SIZE),
    grow(slot =>
      column(slot, { align: 'start', justify: 'center', gap: 7 }, [
        slot => text(slot, name, { style: 'heading', color: gradeColor(scripture.grade) }),
        divider(),
        slot => text(slot, subtitleText(scripture), { style: 'caption' }),
      ]),
    ),
    slot => gradeBadgeView(slot, scripture.grade),
  ]);
  if (entry.isNew) newDotView(card);
}
