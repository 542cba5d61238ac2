import type { GameNode } from '../../engine';
import { type PortraitStyle, portrait } from '../../ui';
import { getPortraitPath, type PortraitSubject } from '../generation/DisciplePortraits';

/** The round portrait of a member, a candidate or a person of another force. Null gives an empty seat. */
export function memberPortrait(
  parent: GameNode,
  person: (PortraitSubject & { name: string }) | null,
  diameter: number,
  style?: PortraitStyle,
): GameNode {
  return portrait(
    parent,
    { name: person?.name ?? '虚', path: person && getPortraitPath(person) },
    diameter,
    style,
  );
}
