/*
 * Draws a talent slot as a tappable pill and opens a popup that explains the talent. In both, a
 * slot with no grade or no catalogue entry counts as unawakened: the pill goes faint and the popup
 * shows a fixed tip. A tap only runs the caller's `action`, so the caller decides whether the
 * popup opens.
 */
import type { GameNode } from '../../engine';
import { column, gradeColor, grow, onTap, type Painter, Popup, palette, row, text } from '../../ui';
import type { TalentSlot } from '../DiscipleRecord';
import { getTalentDefinition } from '../talents/TalentCatalog';
import { describeTalent, UNAWAKENED } from './talentTexts';

const UNAWAKENED_TIP = { title: UNAWAKENED, body: '该天赋位尚未觉醒，可通过道级/仙级丹药开启。' };

/** A talent slot as a pill in the colour of its grade. */
export function talentPill(parent: GameNode, { talentId, grade }: TalentSlot, action: () => void): GameNode {
  const name = grade && getTalentDefinition(talentId)?.name;
  const color = grade && name ? gradeColor(grade) : palette.inkFaint;
  const background: Painter = (drawing, width, height) =>
    drawing
      .roundRect(-width / 2, -height / 2, width, height, height / 2)
      .fill(color, name ? 0.3 : 0.1)
      .stroke(color, name ? 2 : 1);
  const label = { style: 'detail', align: 'center', color: name ? palette.ink : palette.inkSoft } as const;
  const pill = row(parent, { name: 'TalentPill', height: 56, padding: { x: 14 }, background }, [
    grow(slot => text(slot, name ?? UNAWAKENED, label)),
  ]);
  onTap(pill, action);
  return pill;
}

/** Explains what a talent does. */
export function openTalentTip(owner: GameNode, talent: TalentSlot): Popup {
  // `describeTalent` gives null for an unawakened slot, so the fixed tip supplies the same two
  // fields and the popup still has a title and a body.
  const { title, body } = describeTalent(talent) ?? UNAWAKENED_TIP;
  const popup = new Popup({ owner, title, width: 820, height: 440 });
  popup.body.name = 'TalentTip';
  column(popup.content, {}, [
    grow(slot => text(slot, body, { height: slot.height, wrap: true, lineHeight: 48 })),
  ]);
  return popup.open();
}
