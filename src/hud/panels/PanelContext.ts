import type { MapPoint } from '../../base/MapPoint';
import type { PanelSize, PanelView } from '../../ui';
import type { EventViews } from './eventViews';
import type { PanelId, PanelRow } from './PanelTable';

/** What the hub gives every panel. A panel that needs more than its size extends `PanelView<PanelContext>`. */
export interface PanelContext extends PanelSize, EventViews {
  /** Tells apart the panels that share a class: `row.peak` for the five peak halls. */
  readonly row: PanelRow;
  /** Shows another panel in place of this one. */
  openPanel(id: PanelId): void;
  close(): void;
  /** Closes the panel and centres the world map on the point, changing the scene if necessary. */
  showOnWorldMap(point: MapPoint): Promise<void>;
}

/** Fetches a panel's code when the panel is first opened. */
export type PanelLoader = () => Promise<new () => PanelView<PanelContext> | PanelView>;
