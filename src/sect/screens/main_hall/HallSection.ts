import type { GameNode } from '../../../engine';
import type { ProfessionalPeakId } from '../../../members/peaks';

/** What the main hall gives a section whose card switches between several views. */
export interface HallSection<Mode> {
  /** The owner of the section's popups. */
  readonly panel: GameNode;
  readonly mode: Mode;
  /** Rebuilds the panel with another view in the card, and scrolls the card into view. */
  show(mode: Mode): void;
}

export interface Succession {
  readonly view: 'succession';
  /** Set once an heir is chosen and awaits confirmation. */
  heirId?: string;
}

export type OfficeMode =
  | { readonly view: 'seats' | 'supremeElder' }
  | { readonly view: 'peakMaster'; readonly peak: ProfessionalPeakId }
  | Succession;

export type OfficeHall = HallSection<OfficeMode>;
