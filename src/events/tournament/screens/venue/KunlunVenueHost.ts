import type { GameNode } from '../../../../engine';

/** What the tournament's panel gives the venue. The panel draws the title, the mottos, the edition and the three stages. */
export interface KunlunVenueHost {
  /** The sized area under the panel's header. It is destroyed when the venue ends, so it also owns the venue's dialogs. */
  readonly parent: GameNode;
  /** Closes the panel, and the affairs list if that opened it. */
  close(): void;
  /** Closes the panel and shows the representatives on the world map. */
  viewJourney(): void;
}
