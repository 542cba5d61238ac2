import type { ProfessionalPeakId } from '../../core/save/GameSaveTypes';
import { BUILDING_ENTRIES } from '../BuildingTable';

/** The buttons of the bottom bar, in their order. */
export const PANEL_NAV_IDS = ['chengyuan', 'shiwu', 'shili', 'jilu'] as const;
export type PanelNavId = (typeof PANEL_NAV_IDS)[number];

/** A button of the bottom bar, a building, or `sectOverview`. */
export type PanelId = string;

export interface PanelRow {
  readonly id: PanelId;
  /** Class and file of the panel. A panel that nobody has built yet is found as soon as its file is there. */
  readonly view: string;
  /** What people call it. */
  readonly name: string;
  /** What the frame writes over it; some panels write that themselves. */
  readonly title?: string;
  /** The same, painted. */
  readonly logo?: string;
  /** Of a peak's own hall. */
  readonly peak?: ProfessionalPeakId;
  readonly picture?: string;
}

const navigation = (id: PanelNavId, view: string, name: string): PanelRow => ({
  id,
  view,
  name,
  logo: `textures/sect_base/mud/${id}_logo`,
});

const writesOwnTitle = (building: { id: string; peak?: string }) =>
  building.id === 'mainHall' || building.peak !== undefined;

const PANEL_ROWS: readonly PanelRow[] = [
  navigation('chengyuan', 'MemberPanelView', '成员'),
  navigation('shiwu', 'AffairsPanelView', '事务'),
  navigation('shili', 'ForcePanelView', '势力'),
  navigation('jilu', 'RecordPanelView', '记录'),
  { id: 'sectOverview', view: 'SectOverviewPanelView', name: '宗门总览' },
  ...BUILDING_ENTRIES.map(building => ({
    id: building.id,
    view: building.panel,
    name: building.title.replace(' ', ''),
    title: writesOwnTitle(building) ? undefined : building.title,
    peak: building.peak,
    picture: `textures/sect_base/buildings/${building.id}`,
  })),
];

export function getPanelRow(id: PanelId): PanelRow | null {
  return PANEL_ROWS.find(row => row.id === id) ?? null;
}
