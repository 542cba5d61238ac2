import type { GameNode } from '../../../engine';
import { gradeColor, palette, picture, plate, shape, text } from '../../../ui';
import type { ScriptureLibraryEntry } from '../../scriptures/ScriptureRepository';
import { gradeBadgeView } from '../gradeBadgeView';
import { newDotView } from '../newDotView';
import { scriptureIconView } from './scriptureIconView';
import { subtitleText } from './scriptureTexts';

export const SCRIPTURE_CARD_FRAME = 'textures/scripture/scripture_item_frame';

const ICON_SIZE = 108;
const TEXT_LEFT = 156;
/** For the grade's seal and the arrow. */
const RIGHT_MARGIN = 126;

export function scriptureCardView(card: GameNode, entry: ScriptureLibraryEntry): void {
  const { definition: scripture, quantity } = entry;
  const { width, height } = card;
  const left = -width / 2;
  const textWidth = width - TEXT_LEFT - RIGHT_MARGIN;
  const color = gradeColor(scripture.grade);
  plate(card, 'card', width, height);
  picture(card, SCRIPTURE_CARD_FRAME, { width, height, sliced: true });
  scriptureIconView(card, scripture, left + 24 + ICON_SIZE / 2, 0, ICON_SIZE);
  const name = quantity > 1 ? `${scripture.name} ×${quantity}` : scripture.name;
  text(card, name, {
    x: left + TEXT_LEFT,
    y: 26,
    width: textWidth,
    size: 36,
    align: 'left',
    bold: true,
    color,
  });
  shape(
    card,
    drawing => drawing.moveTo(0, 0).lineTo(textWidth, 0).stroke(palette.gold, 2, 0.45),
    left + TEXT_LEFT,
    -4,
  );
  text(card, subtitleText(scripture), {
    x: left + TEXT_LEFT,
    y: -32,
    width: textWidth,
    size: 25,
    align: 'left',
    color: palette.inkSoft,
  });
  gradeBadgeView(card, scripture.grade, width / 2 - 86, 0);
  if (entry.isNew) newDotView(card, width / 2 - 20, height / 2 - 20);
}
