import type { MapPoint } from '../../base/MapPoint';
import type { Color } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { WorldMapTilePreview } from '../WorldMapTilePreview';

/** Whose side a party is on. It sets the colours of its marker, dot and route. */
export type Camp = 'player_side' | 'hostile_to_player' | 'third_party';

/** The order in which parties get a detailed marker, lowest first. Equal ones go by distance from the screen centre. */
export const PRIORITY = { focused: 0, realtimeBattle: 1, urgent: 2, defence: 3, normal: 4, low: 5 } as const;

/** What a detailed marker shows. Empty or missing texts get no label. */
export interface MarkerLook {
  /** Without a person, the portrait shows the camp's emblem. */
  readonly person: DiscipleRecord | null;
  /** A smaller portrait, for a single person who often walks among larger parties. */
  readonly isMinor?: boolean;
  /** Above the portrait: the head count, or who is travelling. */
  readonly headline?: string;
  /** Below the portrait, above the status. */
  readonly name?: string;
  readonly status?: string;
  /** At the very top: the latest line of a battle, or an event of a journey. */
  readonly notice?: string;
}

export interface Route {
  /** From the origin to the destination; arrows flow along it. */
  readonly points: readonly MapPoint[];
  /** When this leg began. If there are too many routes, the newest are drawn. */
  readonly startedAtMonth: number;
  /** Comes before `startedAtMonth` in that choice, highest first. Defaults to 0. */
  readonly importance?: number;
  readonly isOnlyShownInFocus?: boolean;
}

/** A person or party on the map. It is a description; the layer owns all nodes. */
export interface Traveller {
  /** Unique across all sources and stable between listings. `TravellerLayer.focus` takes it. */
  readonly key: string;
  readonly camp: Camp;
  /** The position at a fractional month. Called every frame, so it must be cheap: see `motion.ts`. */
  locate(month: number): MapPoint;
  /** Called up to ten times a second, and only while the marker is detailed. */
  describe(): MarkerLook;
  /** Handles a tap on the marker or the dot. The party may be gone by then. */
  open(): void;

  readonly route?: Route | null;
  /** Parties that stand still on one spot are lined up. Defaults to whether there is no route. */
  readonly isStandingStill?: boolean;
  /** One of `PRIORITY`; defaults to `normal`. */
  readonly priority?: number;
  /** Replaces the camp's colour for the dot. */
  readonly dotColor?: Color;
  /** Slides the marker sideways, in marker units (see `PORTRAIT_SIZE`), so that parties at one point stand apart. */
  readonly shift?: number;
  /** Enlarges the portrait, and gives it a ring that pulses while time flows. */
  readonly isFighting?: boolean;
  /** Plays the clash of blades at the unshifted position. One side of a battle sets it. */
  readonly hasBattleEffect?: boolean;
  /** Hides the marker and the dot, but keeps the route. */
  readonly isWithheld?: boolean;
  /** Like `isWithheld`, but a marker that is showing first walks to this point, shrinking and fading. */
  readonly vanishesInto?: MapPoint;
}

/** One family of travellers. `travellerSources.ts` lists them all. */
export interface TravellerSource {
  /** For the error log. */
  readonly name: string;
  /** The most detailed markers that the family may have at once. The rest are dots. */
  readonly limit?: number;
  /** Its markers stay when the map is zoomed out, and take their slots of the budget before all others. */
  readonly isAlwaysDetailed?: boolean;
  /**
   * Subscribes to the family's services and returns the unsubscribe functions. `relist` only sets a flag. Every source
   * is also listed again after each month and when land changes hands or is explored.
   */
  watch?(relist: () => void, map: WorldMapTilePreview): (() => void)[];
  /** Everybody of the family, on screen or not. */
  list(map: WorldMapTilePreview): Traveller[];
}
