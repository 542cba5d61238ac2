import type { GameNode } from '../../../engine';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import type { ProfessionalPeakId } from '../../../members/peaks';

/** The cards that can show a list of members in place of their usual content. */
export type Chooser = 'elders' | 'enlist';

/** What the panel gives each of its sections. */
export interface PeakHall {
  /** The owner of the sections' popups. */
  readonly panel: GameNode;
  readonly peak: ProfessionalPeakId;
  readonly peakName: string;
  /** The peak's living members, in roster order. */
  readonly members: readonly DiscipleRecord[];
  readonly isChoosing: Readonly<Record<Chooser, boolean>>;
  /** Rebuilds the panel; a list that opens is scrolled into view. */
  setChoosing(chooser: Chooser, isOpen: boolean): void;
  refresh(): void;
}
