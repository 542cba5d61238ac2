/*
 * Draws the card that shows a member, the effective value of one skill and the member's mentor
 * side by side. The caller supplies the caption, the skill and the handler for opening a profile;
 * the card keeps no state and must be drawn again when the member changes. Portrait and mentor
 * cell both lead to that handler.
 */
import type { GameNode } from '../../engine';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import type { MentorshipSkill } from '../../members/cultivation/MentorshipTeachingRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_SKILL_NAMES } from '../../members/DiscipleTypes';
import { isFallen } from '../../members/membership';
import { memberPortrait } from '../../members/screens/memberPortrait';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { column, divider, fixed, grow, onTap, palette, row, text } from '../../ui';

interface SummaryOptions {
  readonly caption: string;
  readonly skill: MentorshipSkill;
  onProfile(member: DiscipleRecord): void;
}

/**
 * Tells three cases apart. A mentor who is found gets a portrait and a tap; one who is known just
 * from the member's own record keeps the stored name with 师承保留; without either, the cell says 尚未拜师
 * and has no remark.
 */
function mentorCell(parent: GameNode, member: DiscipleRecord, { onProfile }: SummaryOptions): void {
  const mentor = MentorshipService.getMentor(member);
  const name = mentor?.name ?? member.mentor?.name ?? '尚未拜师';
  const remark = !mentor ? '师承保留' : isFallen(mentor) ? '师父 · 已故' : '师父 · 查看资料';
  const cell = column(parent, { name: 'MentorCell', gap: 4, justify: 'center' }, [
    mentor && (slot => memberPortrait(slot, mentor, 72, { greyscale: isFallen(mentor) })),
    slot => text(slot, name, { style: 'label', color: member.mentor ? palette.ink : palette.inkSoft }),
    member.mentor && (slot => text(slot, remark, { style: 'caption', color: palette.accent })),
  ]);
  // Without a record there is no profile to open, so the cell then stays inert.
  if (mentor) onTap(cell, () => onProfile(mentor));
}

/** The card at the top of the mentorship panel: the member, their skill and their mentor. */
export function mentorshipSummary(parent: GameNode, member: DiscipleRecord, options: SummaryOptions): void {
  const { caption, skill, onProfile } = options;
  const captioned = (slot: GameNode, title: string, value: string, color: number = palette.ink) =>
    column(slot, { gap: 6, justify: 'center' }, [
      slot => text(slot, title, { style: 'caption' }),
      slot => text(slot, value, { style: 'heading', color }),
    ]);
  // The effective value, not the member's own skill that the confirmation sheet compares, so the
  // two numbers can differ.
  const skillValue = String(getEffectiveDiscipleSkill(member, skill));
  row(parent, { name: 'MentorshipSummary', background: 'card', height: 204, padding: 24, gap: 16 }, [
    slot =>
      onTap(memberPortrait(slot, member, 148, { greyscale: isFallen(member) }), () => onProfile(member)),
    grow(slot => captioned(slot, caption, member.name)),
    divider(),
    fixed(140, slot => captioned(slot, `实际${DISCIPLE_SKILL_NAMES[skill]}`, skillValue, palette.accent)),
    divider(),
    grow(slot => mentorCell(slot, member, options)),
  ]);
}
