import type { GameNode } from '../engine';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { memberPortrait } from '../members/screens/memberPortrait';
import { palette, row, text } from '../ui';

const PORTRAIT_SIZE = 96;

/** The line at the top of a popup that says whom it is about: portrait, name and one fact. */
export function memberHeading(parent: GameNode, member: DiscipleRecord, fact: string): void {
  row(parent, { name: 'MemberHeading', gap: 22, justify: 'center' }, [
    slot => memberPortrait(slot, member, PORTRAIT_SIZE),
    slot => text(slot, member.name, { style: 'heading' }),
    slot => text(slot, fact, { style: 'label', color: palette.accent }),
  ]);
}
