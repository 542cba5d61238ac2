/*
 * Draws one person of the family tree as a card, and supplies the portrait and the age and realm
 * text that the drawer uses as well. People whose member is null keep their name and relation, but
 * get no portrait path and a fixed last line. The fallen are set apart by darker paper, a
 * greyscale portrait and their own wording.
 */
import type { Color, GameNode } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getRealmName } from '../../members/DiscipleTypes';
import { getPortraitPath } from '../../members/generation/DisciplePortraits';
import { isFallen } from '../../members/membership';
import { YOUNGEST_MEMBER_AGE } from '../../members/roster/RecruitedMembers';
import { addPiece, palette, pin, portrait, shape, tag, text } from '../../ui';
import { FAMILY_CARD_HEIGHT, FAMILY_CARD_WIDTH, type FamilyTreePerson } from './MemberFamilyTreeModel';

export const FAMILY_COLORS = { center: 0xb98f46, selected: 0x507d73 } as const;

const PLAIN_FRAME = 0xcdbb97;
const PAPER = { living: 0xfffdf6, fallen: 0xe0dfd6 };
const TEXT_WIDTH = FAMILY_CARD_WIDTH - 12;

/**
 * The bound is exclusive: a member exactly YOUNGEST_MEMBER_AGE old already shows a realm.
 */
const isInChildhood = ({ age }: DiscipleRecord) => age < YOUNGEST_MEMBER_AGE;

export function formatAgeAndRealm(member: DiscipleRecord): string {
  return `${member.age}岁 · ${isInChildhood(member) ? '幼年' : getRealmName(member.realm)}`;
}

/**
 * Death is tested before childhood, so a child who has fallen reads as fallen and not as 幼年. Only
 * living children show their age on the card.
 */
function formatLastLine(member: DiscipleRecord | null): string {
  if (!member) return '仅存亲缘记录';
  if (isFallen(member)) return `已陨落 · ${getRealmName(member.realm)}`;
  return isInChildhood(member) ? formatAgeAndRealm(member) : getRealmName(member.realm);
}

export function familyPortrait(
  parent: GameNode,
  { member, name }: FamilyTreePerson,
  diameter: number,
  ring: Color,
): GameNode {
  const greyscale = member !== null && isFallen(member);
  return portrait(parent, { name, path: member && getPortraitPath(member) }, diameter, { ring, greyscale });
}

/** A person's card at its place in the tree. `highlight` is the colour of a marked card. */
export function familyCard(canvas: GameNode, person: FamilyTreePerson, highlight: Color | null): GameNode {
  const { member, name, relation, key } = person;
  const node = addPiece(canvas, `FamilyCard_${key}`, person, FAMILY_CARD_WIDTH, FAMILY_CARD_HEIGHT);
  const { width, height } = node;
  const frame = highlight ?? PLAIN_FRAME;
  // y grows upwards here. The first shape lies 5 units lower than the paper and shows beneath it
  // as a shadow, so it has to be drawn first.
  shape(node, drawing =>
    drawing
      .roundRect(-width / 2, -height / 2 - 5, width, height, 14)
      .fill(palette.bark, 0.12)
      .roundRect(-width / 2, -height / 2, width, height, 14)
      .fill(member && isFallen(member) ? PAPER.fallen : PAPER.living)
      .stroke(frame, highlight === null ? 2 : 5),
  );
  // The relation straddles the top edge, which leaves the room inside to the portrait.
  const label = tag(node, relation, highlight ?? palette.inkSoft);
  pin(label, { top: -label.height / 2 });
  // A portrait 72 high centred at 22 reaches from 58 down to -14, which leaves the space below it
  // to the name at -31 and the last line at -60.
  familyPortrait(node, person, 72, frame).y = 22;
  text(node, name, { style: 'detail', bold: true, y: -31, width: TEXT_WIDTH });
  text(node, formatLastLine(member), { style: 'caption', size: 22, y: -60, width: TEXT_WIDTH });
  return node;
}
