/*
 * One table connects each building of the sect with its scene node, title, signboard and panel.
 * Two small builders fill the entries: one for ordinary buildings, and one on top of it for the
 * peak halls, which share a single panel. Panels are imported inside functions, so building the
 * table loads none of them; a panel's module is fetched when its loader is called. Lookups by id
 * go through the function at the end.
 */
import type { ProfessionalPeakId } from '../members/peaks';
import type { PanelLoader } from './panels/PanelContext';

/**
 * The template member adds one id for each professional peak, so `dan` gives `danPeakHall`. A new
 * peak widens this type by itself, but still needs its own row in the table.
 */
export type BuildingId =
  | 'mainHall'
  | 'jusuo'
  | 'cangjingge'
  | 'lingtian'
  | 'kufang'
  | 'renwutang'
  | 'shanmen'
  | `${ProfessionalPeakId}PeakHall`
  | 'alchemyRoom'
  | 'herbGarden'
  | 'trainingGround'
  | 'dianjiangPlatform'
  | 'refiningRoom'
  | 'xilianPlatform'
  | 'talismanHall'
  | 'talismanSacrificePlatform'
  | 'formationHall'
  | 'mountainGuardArrayNexus';

/**
 * The id and the node are separate names and often differ, as with `cangjingge` and `Library`, so
 * neither can be derived from the other.
 */
export interface BuildingEntry {
  readonly id: BuildingId;
  /** The name of the building's node in its scene. */
  readonly node: string;
  /**
   * Titles of two characters have a space between them, which brings them closer to the width of
   * those with three.
   */
  readonly title: string;
  /** The class name of the building's panel. */
  readonly view: string;
  /**
   * Calling it starts the import and resolves to the panel class itself, not to the module.
   */
  readonly load: PanelLoader;
  /** The picture of the signboard beside the building. */
  readonly sign: string;
  /** Set only for a peak's hall. */
  readonly peak?: ProfessionalPeakId;
}

/**
 * Only the distinctive part of each name is passed in: panel `DiscipleHouse` becomes the view
 * `DiscipleHousePanelView`, and sign `jusuo` becomes `textures/sect_base/logo/jusuo_logo`. The
 * view is a plain string that the type checker doesn't compare with the imported class, so both
 * have to be renamed together.
 */
const row = (
  id: BuildingId,
  node: string,
  title: string,
  panel: string,
  sign: string,
  load: PanelLoader,
): BuildingEntry => ({
  id,
  node,
  title,
  view: `${panel}PanelView`,
  load,
  sign: `textures/sect_base/logo/${sign}_logo`,
});

/**
 * All halls have the same title, signboard and view, so the view name can't tell them apart; the
 * id, the node and `peak` do. `peak` is added after the spread because `row` doesn't set it.
 */
const peakHall = (peak: ProfessionalPeakId, node: string): BuildingEntry => ({
  ...row(`${peak}PeakHall`, node, '峰主殿', 'PeakMasterHall', 'fengzhudian', () =>
    import('../sect/screens/peak_hall/PeakMasterHallPanelView').then(m => m.PeakMasterHallPanelView),
  ),
  peak,
});

/**
 * General buildings come first, then each peak's hall followed by its two buildings, such as the
 * alchemy room and the herb garden after `dan`. The import paths are written out in each row
 * because bundlers have to see a literal path to split the code.
 */
export const BUILDING_ENTRIES: readonly BuildingEntry[] = [
  row('mainHall', 'MainHall', '主 殿', 'MainHall', 'zhudian', () =>
    import('../sect/screens/main_hall/MainHallPanelView').then(m => m.MainHallPanelView),
  ),
  row('jusuo', 'DiscipleHouse', '居 所', 'DiscipleHouse', 'jusuo', () =>
    import('../member_screens/residence/DiscipleHousePanelView').then(m => m.DiscipleHousePanelView),
  ),
  row('cangjingge', 'Library', '藏经阁', 'Scripture', 'cangjingge', () =>
    import('../catalogs/screens/library/ScripturePanelView').then(m => m.ScripturePanelView),
  ),
  row('lingtian', 'Farmland', '灵 田', 'Farmland', 'lingtian', () =>
    import('../sect/screens/farmland/FarmlandPanelView').then(m => m.FarmlandPanelView),
  ),
  row('kufang', 'Warehouse', '库 房', 'Warehouse', 'kufang', () =>
    import('../catalogs/screens/warehouse/WarehousePanelView').then(m => m.WarehousePanelView),
  ),
  row('renwutang', 'TaskHall', '任务堂', 'TaskHall', 'renwutang', () =>
    import('../tasks/screens/hall/TaskHallPanelView').then(m => m.TaskHallPanelView),
  ),
  row('shanmen', 'SectGate', '山 门', 'Shanmen', 'shanmen', () =>
    import('../sect/screens/gate/ShanmenPanelView').then(m => m.ShanmenPanelView),
  ),
  peakHall('dan', 'PeakMasterHall'),
  row('alchemyRoom', 'AlchemyRoom', '炼丹房', 'AlchemyRoom', 'liandanfang', () =>
    import('../production/screens/workshops/AlchemyRoomPanelView').then(m => m.AlchemyRoomPanelView),
  ),
  row('herbGarden', 'HerbGarden', '药 圃', 'HerbGarden', 'yaopu', () =>
    import('../production/screens/workshops/HerbGardenPanelView').then(m => m.HerbGardenPanelView),
  ),
  peakHall('wu', 'WuPeakMasterHall'),
  row('trainingGround', 'TrainingGround', '演武堂', 'TrainingGround', 'yanwutang', () =>
    import('../training/screens/ground/TrainingGroundPanelView').then(m => m.TrainingGroundPanelView),
  ),
  row('dianjiangPlatform', 'DianjiangPlatform', '点将台', 'DianjiangPlatform', 'dianjiangtai', () =>
    import('../training/screens/deployment/DianjiangPlatformPanelView').then(
      m => m.DianjiangPlatformPanelView,
    ),
  ),
  peakHall('qi', 'QiPeakMasterHall'),
  row('refiningRoom', 'RefiningRoom', '炼器室', 'RefiningRoom', 'lianqishi', () =>
    import('../production/screens/workshops/RefiningRoomPanelView').then(m => m.RefiningRoomPanelView),
  ),
  row('xilianPlatform', 'XilianPlatform', '洗炼台', 'XilianPlatform', 'xiliantai', () =>
    import('../production/screens/washing/XilianPlatformPanelView').then(m => m.XilianPlatformPanelView),
  ),
  peakHall('fu', 'FuPeakMasterHall'),
  row('talismanHall', 'TalismanHall', '制符堂', 'TalismanHall', 'zhifutang', () =>
    import('../production/screens/workshops/TalismanHallPanelView').then(m => m.TalismanHallPanelView),
  ),
  row(
    'talismanSacrificePlatform',
    'TalismanSacrificePlatform',
    '祭符台',
    'TalismanSacrificePlatform',
    'jifutai',
    () =>
      import('../production/screens/sacrifice/TalismanSacrificePlatformPanelView').then(
        m => m.TalismanSacrificePlatformPanelView,
      ),
  ),
  peakHall('zhen', 'ZhenPeakMasterHall'),
  row('formationHall', 'FormationHall', '阵 堂', 'FormationHall', 'zhentang', () =>
    import('../production/screens/workshops/FormationHallPanelView').then(m => m.FormationHallPanelView),
  ),
  row(
    'mountainGuardArrayNexus',
    'MountainGuardArrayNexus',
    '护山阵枢',
    'MountainGuardArrayNexus',
    'hushanzhenshu',
    () =>
      import('../production/screens/guard_array/MountainGuardArrayNexusPanelView').then(
        m => m.MountainGuardArrayNexusPanelView,
      ),
  ),
];

/**
 * Takes any string, so an id from outside the type can be looked up without a cast, and an unknown
 * one gives null. The first match wins, so ids must stay unique in the table.
 */
export function getBuildingEntry(buildingId: string): BuildingEntry | null {
  return BUILDING_ENTRIES.find(({ id }) => id === buildingId) ?? null;
}
