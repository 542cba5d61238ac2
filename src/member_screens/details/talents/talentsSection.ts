/*
 * Draws a member's talent slots as a row of tall cards, each with a grade tag below if its slot
 * has a grade. A card takes its colours from the grade, or faint ink while the slot has no talent,
 * and writes the name downwards. A tap hands the slot to openTalentDetail, which decides what to
 * show.
 */
import { GRADE_NAMES } from '../../../base/Grade';
import { type GameNode, mixColors } from '../../../engine';
import type { DiscipleRecord, TalentSlot } from '../../../members/DiscipleRecord';
import { describeTalent, UNAWAKENED } from '../../../members/screens/talentTexts';
import {
  addPiece,
  column,
  fixed,
  gradeColor,
  onTap,
  palette,
  picture,
  row,
  section,
  shape,
  sinkWhilePressed,
  tag,
  text,
  wash,
} from '../../../ui';
import type { MemberScreen } from '../../MemberScreen';
import { lightSweep } from '../lightSweep';
import { openTalentDetail } from './talentDetail';

const CARD = { width: 116, height: 377 };
const BORDER_INSET = { x: 8, y: 11 };
/** The share of the grade's colour in a card's fill; the rest is paper. */
const GRADE_SHARE = 0.45;
const NAME_SIZE = 50;
/**
 * Five characters take 5 × 64 = 320 of the card's 377; a sixth would need 384 and run over.
 */
const NAME_LINE_HEIGHT = 64;

function talentCard(parent: GameNode, entry: TalentSlot, open: () => void): void {
  const talent = describeTalent(entry);
  const color = talent ? gradeColor(talent.grade) : palette.inkFaint;
  const tint = mixColors(palette.paper, color, GRADE_SHARE);
  const node = addPiece(parent, `TalentSlot_${entry.slot}`, {}, CARD.width, CARD.height);
  picture(node, 'textures/common/talent/talent_none', { ...CARD, tint, fallback: wash(tint, 1, 14) });
  // Half the border's size, measured from the card's centre: 116 / 2 - 8 = 50 and 377 / 2 - 11 =
  // 177.5, so the outline is 100 by 355.
  const [right, top] = [CARD.width / 2 - BORDER_INSET.x, CARD.height / 2 - BORDER_INSET.y];
  shape(node, drawing =>
    drawing.roundRect(-right, -top, 2 * right, 2 * top, 14).stroke(color, talent ? 4 : 2),
  );
  if (talent?.grade === 'immortal') lightSweep(node, 'rainbow');
  // Spreading the string splits it by code points, so a rare character stored as a surrogate pair
  // stays whole on its line.
  text(node, [...(talent?.name ?? UNAWAKENED)].join('\n'), {
    size: NAME_SIZE,
    lineHeight: NAME_LINE_HEIGHT,
    bold: true,
    color: talent ? palette.paper : palette.inkSoft,
    outline: talent && { color: mixColors(color, palette.inkDeep, 0.6), width: 3 },
  });
  onTap(node, open);
  sinkWhilePressed(node);
}

/** The five talent slots as tall cards, each over the name of its grade. */
export function talentsSection(parent: GameNode, screen: MemberScreen, member: DiscipleRecord): void {
  // The place for the tag, 36 high, exists for a slot without a grade too, so the columns share
  // one structure.
  const cards = member.talents.map(entry =>
    fixed(CARD.width, slot =>
      column(slot, { gap: 14 }, [
        slot => talentCard(slot, entry, () => openTalentDetail(screen, member.id, entry.slot)),
        fixed(36, slot => entry.grade && tag(slot, GRADE_NAMES[entry.grade], gradeColor(entry.grade))),
      ]),
    ),
  );
  section(parent, '天赋', { name: 'Section_天赋', padding: { x: 44, top: 36, bottom: 32 } }, [
    slot => row(slot, { justify: 'between', align: 'start' }, cards),
  ]);
}
