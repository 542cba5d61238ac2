import type { GameNode } from '../../engine';
import { type PortraitStyle, portrait } from '../../ui';
import type { DiscipleRecord } from '../DiscipleRecord';
import { getPortraitPath, type PortraitSubject } from '../generation/DisciplePortraits';
import { getWorldCreaturePortraitPath } from '../npc/WorldCreatureCombatRules';

/** The round portrait of a member, a candidate, a person of another force or a beast. Null gives an empty seat. */
export function memberPortrait(
  parent: GameNode,
  person: (PortraitSubject & Pick<DiscipleRecord, 'name' | 'worldCreatureKind'>) | null,
  diameter: number,
  style?: PortraitStyle,
): GameNode {
  const beastPath = person && getWorldCreaturePortraitPath(person);
  const path = beastPath ?? (person && getPortraitPath(person));
  return portrait(parent, { name: person?.name ?? '虚', path }, diameter, { whole: !!beastPath, ...style });
}
