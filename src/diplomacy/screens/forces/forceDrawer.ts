/*
 * Builds the details of one force: favour and state with a map button, a strip of figures, an
 * introduction, the table of posts and the operation buttons. Screens need the height before they
 * draw, so getDrawerHeight adds the measured introduction to a fixed sum, and forceDrawer lays out
 * the same sections from the same constants. A section that is added or resized must change in
 * both places. Relations come from the standing, while cells and members are looked up during
 * drawing and the map position only on a tap.
 */
import type { MapPoint } from '../../../base/MapPoint';
import type { Color, GameNode } from '../../../engine';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import {
  BUTTON_HEIGHT,
  type Build,
  button,
  column,
  divider,
  fixed,
  formatNumber,
  formatShort,
  grow,
  measureTextHeight,
  palette,
  row,
  type StackStyle,
  tag,
  text,
  wash,
} from '../../../ui';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { type ForceDefinition, getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import { FORCE_DIPLOMACY_NAMES, relationTierFor } from '../../ForceRelation';
import type { ForceDiplomacyState } from '../../ForceRelationRecord';
import type { ForceStanding } from './ForceStanding';
import { DEFEATED_COLOR, uprightPlaque, VASSAL_COLOR } from './forceCard';
import { forceOperations, showRefusal } from './forceOperations';
import { describePosts, listLivingMembers } from './forceRoster';

/** The screen that a drawer is on. */
export interface DrawerHost {
  /** Owns the popups that the drawer opens and shows the results of its operations. */
  readonly node: GameNode;
  /** `anchor` is the tapped button. */
  showOnMap(point: MapPoint, anchor: GameNode): void;
}

/**
 * PADDING and GAP serve both the height sum and the column itself, so the two stay in step.
 */
const PADDING = 22;
const GAP = 12;
const FIGURES_HEIGHT = 48;
/** The operations take three rows of buttons. */
const SECTION_HEIGHTS = { posts: 244, operations: 3 * BUTTON_HEIGHT + 28 };
/**
 * Comes to 4 button heights plus 436: 44 of padding, 48 for the figures, 244 for the posts, 28
 * between the rows of operations and 72 of gaps. The six children have five gaps between them; the
 * divider's own thickness is not counted separately.
 */
const HEIGHT_WITHOUT_INTRODUCTION =
  2 * PADDING + BUTTON_HEIGHT + FIGURES_HEIGHT + SECTION_HEIGHTS.posts + SECTION_HEIGHTS.operations + 6 * GAP;

/**
 * Rows in each of the two columns, so the section has room for ten posts.
 */
const TABLE_ROWS = 5;

const TRUCE_COLOR = 0x46707e;
/**
 * 'none' is excluded because describeState never looks it up; every other state must have a colour
 * to compile.
 */
const STATE_COLORS: Readonly<Record<Exclude<ForceDiplomacyState, 'none'>, Color>> = {
  alliance: 0x2e7654,
  trade: 0xa97a32,
  vassal: VASSAL_COLOR,
  subordinate: 0x606096,
  war: 0xa03c36,
};

/**
 * The first match wins, so a truce shows only when there is no other state. With state 'none', 3
 * months give 停战3月 and 0 months give null. With 'trade', the same 3 months stay hidden behind the
 * trade tag.
 */
function describeState({
  state,
  truceMonths,
  isDefeated,
  isOverlord,
}: ForceStanding): [string, Color] | null {
  if (isDefeated) return ['已覆灭', DEFEATED_COLOR];
  if (isOverlord) return ['宗主', VASSAL_COLOR];
  if (state !== 'none') return [FORCE_DIPLOMACY_NAMES[state], STATE_COLORS[state]];
  return truceMonths > 0 ? [`停战${truceMonths}月`, TRUCE_COLOR] : null;
}

/**
 * Counts the land cells that the force owns on the loaded map, going through all cells on each
 * call. The catalog's number is used only when there is no map data; a counted 0 stays 0.
 */
function countCells({ id, cellCount }: ForceDefinition): number {
  const cells = WorldMapCellData.shared?.getCells();
  return cells?.filter(({ owner, isWater }) => owner === id && !isWater).length ?? cellCount;
}

function listFigures({ force, runtime, isDefeated, isVassal, isOverlord }: ForceStanding): string[] {
  // A defeated force counts as having no members and no cells, whatever the roster or the map
  // says. With nobody to add up, the power is shown as a dash and not as 0.
  const members = isDefeated ? [] : listLivingMembers(force);
  const power = members.reduce((sum, { disciple }) => sum + calculateDiscipleCombatPower(disciple), 0);
  const figures = [
    `${isVassal ? '驻地' : '领地'} ${isDefeated ? 0 : countCells(force)} 格`,
    `总战力：${members.length > 0 ? formatShort(power) : '—'}`,
  ];
  if (isVassal) figures.push(`月供：${formatNumber(runtime?.monthlyTribute ?? 0)} 灵石`);
  if (isOverlord) figures.push('本宗上供三成月收入');
  return figures;
}

/**
 * getDrawerHeight measures this text and forceDrawer draws it, so both must get it from here. The
 * order of the checks matters: a vassal is handled first, and the overlord's text is reached only
 * by a force that is not defeated.
 */
function introduce({
  force: { description },
  runtime,
  isDefeated,
  isVassal,
  isOverlord,
}: ForceStanding): string {
  if (isVassal) return `本宗永久附庸。${description}`;
  if (isDefeated) {
    // Names the conqueror, or the player's own sect when the id leads to no force in the catalog.
    return `该势力已被${getForceDefinition(runtime?.defeatedByForceId)?.name ?? '本宗'}覆灭。${description}`;
  }
  if (!isOverlord) return description;
  return `本宗奉其为宗主，每月上供三成灵石收入。向其宣战即可独立，并立即停止上供。${description}`;
}

function header(parent: GameNode, standing: ForceStanding, host: DrawerHost): void {
  const { force, favor } = standing;
  // Null means no tag: the row below then gets null in place of a builder.
  const state = describeState(standing);
  const showOnMap = (anchor: GameNode) => {
    // The middle of scattered land can lie far from any of it.
    const place =
      ForceTerritoryService.getForceHeadquartersLocation(force.id) ??
      ForceTerritoryService.getForceTerritoryCenter(force.id);
    if (place) host.showOnMap(place, anchor);
    else showRefusal(anchor, '目标位置未就绪');
  };
  row(parent, {}, [
    grow(slot =>
      column(slot, { height: 0, align: 'start' }, [
        slot =>
          row(slot, { gap: 18 }, [
            slot => text(slot, `关系度：${favor >= 0 ? '+' : ''}${favor}`, { style: 'heading' }),
            state && (slot => tag(slot, ...state)),
          ]),
        slot => text(slot, relationTierFor(favor).desc, { style: 'caption' }),
      ]),
    ),
    slot => button(slot, '地图', () => showOnMap(slot), { name: 'ShowOnMap', width: 132 }),
  ]);
}

function postTable(parent: GameNode, force: ForceDefinition): void {
  const lines = describePosts(force).map(({ name, value }, index) => {
    // The index is taken within its column, so the stripes of both columns line up. Index 5 is row
    // 0 on the right and shaded like index 0; 5 % 2 alone would leave it plain.
    const background = (index % TABLE_ROWS) % 2 === 0 ? wash(palette.gold) : undefined;
    // Five rows of 48.8 fill the section's 244.
    return fixed(SECTION_HEIGHTS.posts / TABLE_ROWS, slot =>
      row(slot, { padding: { x: 16 }, justify: 'between', background }, [
        slot => text(slot, name, { style: 'detail' }),
        slot => text(slot, value, { style: 'detail', bold: true }),
      ]),
    );
  });
  row(parent, { name: 'PostTable', gap: 14 }, [
    grow(slot => column(slot, {}, lines.slice(0, TABLE_ROWS))),
    grow(slot => column(slot, {}, lines.slice(TABLE_ROWS))),
  ]);
}

/**
 * The plaque takes the full height of the section, and `build` gets the width that is left beside
 * it.
 */
function titledSection(title: string, height: number, build: Build) {
  const plaque = { width: 60, height };
  return fixed(height, slot =>
    row(slot, { gap: 10 }, [slot => uprightPlaque(slot, title, 'zhiwei_frame', plaque), grow(build)]),
  );
}

/**
 * `width` is the whole width of the drawer: 900 leaves 856 for the text. The 'detail' style and
 * the padding must match those in forceDrawer, or the text wraps differently from what was
 * measured.
 */
export function getDrawerHeight(standing: ForceStanding, width: number): number {
  return HEIGHT_WITHOUT_INTRODUCTION + measureTextHeight(introduce(standing), 'detail', width - 2 * PADDING);
}

/** Everything about one force, with what the sect can do about it. Fills its parent. */
export function forceDrawer(
  parent: GameNode,
  standing: ForceStanding,
  host: DrawerHost,
  background?: StackStyle['background'],
): void {
  const figures = listFigures(standing).map(
    figure => (slot: GameNode) => text(slot, figure, { style: 'detail', bold: true, color: palette.accent }),
  );
  // The introduction is the only child that grows, so any height beyond the measured one goes to
  // it while the other sections keep theirs.
  column(parent, { name: 'ForceDrawer', padding: PADDING, gap: GAP, align: 'start', background }, [
    fixed(BUTTON_HEIGHT, slot => header(slot, standing, host)),
    fixed(FIGURES_HEIGHT, slot =>
      row(slot, { gap: 36, padding: { x: 16 }, background: wash(palette.gold) }, figures),
    ),
    grow(slot => text(slot, introduce(standing), { style: 'detail', wrap: true })),
    titledSection('门中职司', SECTION_HEIGHTS.posts, slot => postTable(slot, standing.force)),
    divider(),
    titledSection('外交往来', SECTION_HEIGHTS.operations, slot => forceOperations(slot, standing, host.node)),
  ]);
}
