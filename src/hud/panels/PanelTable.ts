import type { ProfessionalPeakId } from '../../members/peaks';
import { BUILDING_ENTRIES, type BuildingId } from '../BuildingTable';
import type { PanelLoader } from './PanelContext';

/** The buttons of the bottom bar, in their order. */
export const PANEL_NAV_IDS = ['chengyuan', 'shiwu', 'shili', 'jilu'] as const;
export type PanelNavId = (typeof PANEL_NAV_IDS)[number];

export type PanelId = PanelNavId | BuildingId | 'sectOverview';

export interface PanelRow {
  readonly id: PanelId;
  /** The panel's class name, which its node carries too. */
  readonly view: string;
  readonly load: PanelLoader;
  /** The panel's name in messages. */
  readonly name: string;
  /** The text in the frame's title band. Without a title or a logo the panel writes its own. */
  readonly title?: string;
  /** A picture in place of the title. */
  readonly logo?: string;
  /** Set only for a peak's hall. */
  readonly peak?: ProfessionalPeakId;
}

const navigation = (id: PanelNavId, view: string, name: string, load: PanelLoader): PanelRow => ({
  id,
  view,
  load,
  name,
  logo: `textures/sect_base/mud/${id}_logo`,
});

const writesOwnTitle = (building: { id: string; peak?: string }) =>
  building.id === 'mainHall' || building.peak !== undefined;

export const PANEL_ROWS: readonly PanelRow[] = [
  navigation('chengyuan', 'MemberPanelView', '成员', () =>
    import('../../member_screens/MemberPanelView').then(m => m.MemberPanelView),
  ),
  navigation('shiwu', 'AffairsPanelView', '事务', () =>
    import('../../events/affairs/screens/AffairsPanelView').then(m => m.AffairsPanelView),
  ),
  navigation('shili', 'ForcePanelView', '势力', () =>
    import('../../diplomacy/screens/forces/ForcePanelView').then(m => m.ForcePanelView),
  ),
  navigation('jilu', 'RecordPanelView', '记录', () =>
    import('../../core/log/screens/RecordPanelView').then(m => m.RecordPanelView),
  ),
  {
    id: 'sectOverview',
    view: 'SectOverviewPanelView',
    name: '宗门总览',
    title: '宗门总览',
    load: () =>
      import('../../sect/screens/overview/SectOverviewPanelView').then(m => m.SectOverviewPanelView),
  },
  ...BUILDING_ENTRIES.map(building => ({
    id: building.id,
    view: building.view,
    load: building.load,
    name: building.title.replace(' ', ''),
    title: writesOwnTitle(building) ? undefined : building.title,
    peak: building.peak,
  })),
];

export function getPanelRow(id: PanelId): PanelRow {
  return PANEL_ROWS.find(row => row.id === id)!;
}
