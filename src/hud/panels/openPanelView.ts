/*
 * Starts a panel's `init` with the arguments its class expects, chosen by `row.view`. Panels
 * without a case of their own get just the frame's width and height. The returned promise settles
 * with the panel's `init`.
 */
import type { GameNode } from '../../engine';
import type { HUDRootBottomNav } from '../HUDRootBottomNav';
import type { HudPanelView } from './loadPanelClass';
import type { PanelRow } from './PanelTable';

interface MapPoint {
  x: number;
  y: number;
}

/** Builds a panel for the size of its frame, and gives it what it needs of the hub. */
export async function openPanelView(
  view: HudPanelView,
  row: PanelRow,
  hub: HUDRootBottomNav,
  { width, height }: GameNode,
): Promise<void> {
  const { panels } = hub;
  switch (row.view) {
    case 'MemberPanelView':
      // Assigned before `init` runs, so the callback is already there while the panel builds
      // itself.
      Object.assign(view, { onRequestWorldMap: (point: MapPoint) => hub.showOnWorldMap(point) });
      return view.init(width, height);
    case 'AffairsPanelView':
      return view.init(width, height, {
        onViewWarehouse: () => panels.openBuildingPanel('kufang'),
        onKunlunDeparted: () => panels.hidePanelPreview(),
        overlayParent: hub.node.parent,
      });
    case 'ForcePanelView':
      // The callback's promise resolves once the panels are disposed, one per frame.
      return view.init(width, height, () => panels.disposePanelViewsBeforeSceneSwitch());
    case 'PeakMasterHallPanelView':
      return view.init(row.peak, width, height);
    default:
      return view.init(width, height);
  }
}
