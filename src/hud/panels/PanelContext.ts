import type { MemberPart } from '../../member_screens/details/DetailPages';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import type { PanelSize, PanelView } from '../../ui';
import type { ForceDefinition } from '../../world/forces/ForceCatalog';
import type { WorldMapFocusTarget } from '../../worldmap/services/WorldMapFocusService';
import type { EventViews } from './eventViews';
import type { PanelId, PanelRow } from './PanelTable';

/** What the hub gives every panel. A panel that needs more than its size extends `PanelView<PanelContext>`. */
export interface PanelContext extends PanelSize, EventViews {
  /** Tells apart the panels that share a class: `row.peak` for the five peak halls. */
  readonly row: PanelRow;
  /** Shows another panel in place of this one. */
  openPanel(id: PanelId): void;
  /** Shows the member screen with this member selected, and with this part of the member's page in view. */
  showMember(member: DiscipleRecord, part?: MemberPart): Promise<void>;
  /** Shows the force's market over the list of forces. */
  showMarket(force: ForceDefinition): Promise<void>;
  /** Closes the panel and unfolds the list of peaks. */
  showPeaks(): void;
  close(): void;
  /** Closes the panel and centres the world map on the target, changing the scene if necessary. */
  showOnWorldMap(target: WorldMapFocusTarget): Promise<void>;
}

/** Fetches a panel's code when the panel is first opened. */
export type PanelLoader = () => Promise<new () => PanelView<PanelContext> | PanelView>;
