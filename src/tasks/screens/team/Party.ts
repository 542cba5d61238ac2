import type { ArrayPlateDefinition } from '../../../catalogs/recipes/ArrayPlateCatalog';
import type { CombatantStatus } from '../../../combat/Combatant';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { formatNumber, formatQuantity } from '../../../ui';
import type { ActiveTaskEntry } from '../../TaskEntry';

/** The header texts of the team status panel. */
export interface WorldMemberInfoContext {
  readonly title: string;
  readonly subtitle: string;
  readonly status: string;
  /** One or two lines. Defaults to the realm and power of the first person. */
  readonly summary?: string;
  /** Sets the header in larger type. */
  readonly prominentHeader?: boolean;
}

/** The people that the panel shows, as they are at this moment. */
export interface Party {
  readonly header: WorldMemberInfoContext & { readonly summary: string };
  readonly members: readonly DiscipleRecord[];
  /** Set only for the sect's own team, which takes orders. */
  readonly task?: ActiveTaskEntry;
  readonly formation?: ArrayPlateDefinition | null;
  /** Null for a person who is in no running battle. */
  getBattleStatus?(memberId: string): CombatantStatus | null;
}

/** Gives null once the party no longer exists. */
export type PartyReader = () => Party | null;

/** Longer figures don't fit the columns of a row. */
const LARGEST_IN_FULL = 99_999_999;

/** A whole number, with a unit only when it is very large. */
export function formatFigure(value: number): string {
  return value > LARGEST_IN_FULL ? formatQuantity(value, Math.floor) : formatNumber(value);
}
