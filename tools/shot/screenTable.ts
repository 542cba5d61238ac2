/*
 * Describes as plain data which screens can be drawn and how each is reached: what to open, then
 * what to tap, in turn. Screens that need the same game are grouped under one sample. The peak and
 * panel screens are mapped from the game's own tables, so a new entry there adds a screen without
 * a change here. A name has to be used only once over all groups, since callers choose screens by
 * it and it becomes the file name of the picture.
 */
import { PEAK_ENTRIES, SECT_SCENE, WORLD_SCENE } from '../../src/hud/PeakTable';
import { PANEL_ROWS } from '../../src/hud/panels/PanelTable';
import type { Screen } from './ShotPage';

/**
 * A group with at least one wanted screen becomes one request, and the screens that the caller did
 * not want are left out of it. A screen therefore can't count on the taps of an earlier one and
 * has to list all that it needs: 'construction' names 'cell:own' again although 'cell-own' has
 * already opened it.
 */
interface ScreenGroup {
  /** A sample of `sampleSaves.ts`; null for a new game. */
  readonly sample: string | null;
  /** In the order in which they are opened, in one running game. */
  readonly screens: readonly (Screen & { readonly name: string })[];
}

/**
 * A screen without taps gets an empty array, not undefined. For example, 'scripture' becomes {
 * name: 'scripture', what: 'panel:cangjingge', taps: ['Card'] }.
 */
const screen = (name: string, what: string, ...taps: string[]) => ({ name, what, taps });
/**
 * Taking the screens as rest arguments lets the 'workshops' group mix fixed screens with spread
 * lists. The order of the arguments is kept, and it also decides the order of the pictures on the
 * sheets.
 */
const group = (sample: string | null, ...screens: ScreenGroup['screens']) => ({ sample, screens });

const MENU = 'MainMenuScene';
/**
 * Has the same form as the `panel:${id}` that is built for the rows of the panel table, unlike the
 * menu above, which is named by its scene.
 */
const MEMBERS = 'panel:chengyuan';
const AFFAIRS = 'panel:shiwu';
/**
 * Both story screens spread these in front of their own taps, so 'story-skip' makes four taps in
 * all. The repeated label counts as two separate taps. When the way through the setup changes,
 * this list is the one place to adapt.
 */
const START_STORY = ['继续', '继续', '开始'];
/** A sample may open with a world notice. */
const NO_NOTICE = 'AcknowledgeButton?';
/** These look better in another sample, or repeat the hall of another peak. */
const PANELS_ELSEWHERE = /^(renwutang|dianjiangPlatform|jilu|(qi|fu|zhen)PeakHall)$/;

/** What `npm run shot -- sheets` draws. */
export const SCREEN_GROUPS: readonly ScreenGroup[] = [
  group(
    null,
    screen('menu', MENU),
    screen('menu-saves', MENU, '载入存档'),
    screen('menu-modes', MENU, '开始游戏'),
    screen('story-choice', 'StartSetupScene', ...START_STORY),
    screen('story-skip', 'StartSetupScene', ...START_STORY, '跳过'),
  ),
  group('opening', screen('guide', SECT_SCENE)),
  group(
    'workshops',
    screen('settings', SECT_SCENE, NO_NOTICE, 'AudioSettingsButton'),
    screen('peak-drawer', SECT_SCENE, NO_NOTICE, 'PeakNavigationToggle'),
    ...PEAK_ENTRIES.map(({ id, scene }) => screen(`peak-${id}`, scene, NO_NOTICE)),
    ...PANEL_ROWS.filter(({ id }) => !PANELS_ELSEWHERE.test(id)).map(({ id }) => screen(id, `panel:${id}`)),
    screen('scripture', 'panel:cangjingge', 'Card'),
    screen('room-upgrade', 'panel:alchemyRoom', 'UpgradeRoom'),
    screen('recipe-picker', 'panel:alchemyRoom', 'SlotCard_3', 'Select'),
    screen('steward', 'panel:shanmen', 'Appoint'),
    screen('auto-recruit', 'panel:shanmen', 'AutoRecruitButton'),
    screen('trainees', 'panel:trainingGround', 'ArrangeMembers'),
  ),
  group(
    'family',
    screen('member-attributes', MEMBERS, 'Tab_attributes'),
    screen('member-equipment', MEMBERS, 'Tab_equipment'),
    screen('member-talents', MEMBERS, 'Tab_talents'),
    screen('member-speed', MEMBERS, 'Tab_status', 'Status_修炼速度'),
    screen('member-medicine', MEMBERS, 'MedicineButton'),
    screen('member-filter', MEMBERS, 'MemberFilterButton'),
    screen('member-settings', MEMBERS, 'SettingsButton'),
    screen('member-family', MEMBERS, 'Tab_status', 'FamilyTreeButton'),
    screen('member-mentorship', MEMBERS, 'Tab_status', 'MentorshipButton'),
    screen('member-journey', MEMBERS, 'Tab_disciple', 'Tab_status', 'TrainingButton'),
  ),
  group(
    'commissions',
    screen('renwutang', 'panel:renwutang'),
    screen('task-dispatch', 'panel:renwutang', 'AcceptButton'),
    screen('task-active', 'panel:renwutang', 'ActiveTab'),
    screen('jilu', 'panel:jilu'),
  ),
  group(
    'presets',
    screen('dianjiangPlatform', 'panel:dianjiangPlatform'),
    screen('preset-management', 'panel:dianjiangPlatform', '管 理 编 队'),
  ),
  group('crowd', screen('map-teams', WORLD_SCENE, NO_NOTICE), screen('force-drawer', 'panel:shili', 'Card')),
  group('battle', screen('team', 'team:征服')),
  group(
    'territory',
    screen('map', WORLD_SCENE, NO_NOTICE, NO_NOTICE),
    screen('map-atlas', WORLD_SCENE, 'AtlasTrigger'),
    screen('map-locations', WORLD_SCENE, 'LocationTrigger'),
    screen('cell-own', 'cell:own'),
    screen('cell-force', 'cell:force'),
    screen('conquest', 'cell:border', '征 服'),
    screen('construction', 'cell:own', '建'),
    screen('branch', 'cell:branch', '建', '进入分舵?', '查看进度?'),
  ),
  group('kunlun', screen('kunlun-venue', AFFAIRS, '进行中', '进入会场')),
  group('auction-invitation', screen('auction-invitation', SECT_SCENE)),
  group('auction-bidding', screen('auction-bidding', SECT_SCENE)),
  group('cave-appeared', screen('world-notice', SECT_SCENE)),
  group('cave-contest', screen('cave-contest', AFFAIRS, '收起', '处理争夺')),
  group('realm-announced', screen('realm', AFFAIRS, '查看秘境?')),
  group('envoy-offer', screen('envoy-notice', SECT_SCENE)),
  group('wanderer', screen('wanderer', AFFAIRS, '查看成员')),
  group('tide-omen', screen('tide-notice', SECT_SCENE)),
];
