/*
 * Builds the pages of the atlas drawer, where the player picks the filter that the map shows. The
 * filter layer holds the real state, which is the current filter and the chosen resource; the
 * class itself keeps just the page that is open and the last grade viewed for ores and for herbs.
 * A tap changes the layer or the page, and `render` then rebuilds the popup's content from that
 * state, so that rows, cards and status lines agree with the map. `showIn` has to come first,
 * since it supplies the popup that the other methods draw into.
 */
import type { Grade } from '../../base/Grade';
import {
  WORLD_HERB_ICON_BASE_PATH,
  WORLD_HERB_ICON_OPTIONS,
  WORLD_ORE_FILTER_OPTIONS,
  WORLD_ORE_ICON_BASE_PATH,
  type WorldResourceOption,
} from '../../catalogs/items/WorldResourceCatalog';
import type { GameNode } from '../../engine';
import {
  button,
  column,
  fixed,
  gradeColor,
  grid,
  grow,
  type Item,
  onTap,
  type Popup,
  palette,
  pickerRowGround,
  picture,
  rebuildChildren,
  row,
  ruledHeading,
  shape,
  spacer,
  tabs,
  text,
} from '../../ui';
import type { CellFilterId } from '../CellFilter';
import type { FilterCellLayer } from '../layers/FilterCellLayer';

/**
 * Keyed by `CellFilterId`, so a new filter id does not compile until it has a title and a glyph
 * here.
 */
const FILTERS: Readonly<Record<CellFilterId, { title: string; glyph: string }>> = {
  terrain: { title: '地势查看', glyph: '地' },
  faction: { title: '势力分布', glyph: '势' },
  danger: { title: '危险分布', glyph: '险' },
  population: { title: '人口分布', glyph: '人' },
  aura: { title: '灵气浓度', glyph: '灵' },
  herb: { title: '草药分布', glyph: '药' },
  ore: { title: '矿石分布', glyph: '矿' },
};

/**
 * Unlike `FILTERS`, this list is not checked for completeness: a filter left out of it compiles,
 * but gets no row in the menu.
 */
const SECTIONS: readonly { title: string; filters: CellFilterId[] }[] = [
  { title: '山 河 地 理', filters: ['terrain'] },
  { title: '天 下 局 势', filters: ['faction', 'danger', 'population'] },
  { title: '天 地 资 源', filters: ['aura', 'herb', 'ore'] },
];

/** The filters that show one chosen resource, each with a page to choose it on. */
const TRACKERS = {
  ore: {
    title: '矿 石 寻 脉',
    hint: '选择矿石，查看其月产分布',
    section: '矿 石 品 阶',
    grades: { common: '凡矿', refined: '精矿', spirit: '灵矿', treasure: '宝矿' },
    nothing: '尚未选择追踪矿石',
    clear: '清除矿石追踪',
    options: WORLD_ORE_FILTER_OPTIONS,
    icons: WORLD_ORE_ICON_BASE_PATH,
    apply: 'applyOreResourceFilter',
  },
  herb: {
    title: '草 木 寻 踪',
    hint: '选择草药，查看其月产分布',
    section: '草 药 品 阶',
    grades: { common: '凡草', refined: '精药', spirit: '灵药', treasure: '宝药' },
    nothing: '尚未选择追踪草药',
    clear: '清除草药追踪',
    options: WORLD_HERB_ICON_OPTIONS,
    icons: WORLD_HERB_ICON_BASE_PATH,
    apply: 'applyHerbResourceFilter',
  },
} as const;

/**
 * Follows the keys of `TRACKERS`. A further entry there also needs a starting grade in
 * `AtlasPages.grades`, and its `apply` must name a method of the filter layer that takes a
 * resource id.
 */
type Tracker = keyof typeof TRACKERS;

const ROW_HEIGHT = 106;
const CARD_HEIGHT = 150;
const GLYPH_SIZE = 64;

function isTracker(filter: CellFilterId): filter is Tracker {
  return filter in TRACKERS;
}

/** The drawer's list of filters, and the two pages on which an ore or a herb is chosen. */
export class AtlasPages {
  private popup!: Popup;
  /**
   * Null stands for the main menu.
   */
  private tracker: Tracker | null = null;
  /** Remembered between openings. */
  private readonly grades: Record<Tracker, Grade> = { ore: 'common', herb: 'common' };

  constructor(private readonly layer: FilterCellLayer) {}

  /**
   * Starts at the main menu, even if the drawer was last closed on a tracker page. The remembered
   * grades are kept.
   */
  showIn(popup: Popup): void {
    this.popup = popup;
    this.turnTo(null);
  }

  private turnTo(tracker: Tracker | null): void {
    this.tracker = tracker;
    // A tracked resource decides which grade tab opens, so that its card is in view. If a spirit
    // ore is tracked and the player last looked at the common ones, the page opens on `spirit`.
    // With nothing tracked here, the remembered grade stays.
    if (tracker) this.grades[tracker] = this.getTracked(tracker)?.grade ?? this.grades[tracker];
    this.popup.setTitle(tracker ? TRACKERS[tracker].title : '太 虚 图 鉴');
    this.render();
  }

  /**
   * Nothing on a page updates by itself, so a handler that changes the layer or a grade must call
   * this afterwards.
   */
  private render(): void {
    const { content } = this.popup;
    const items = this.tracker ? this.trackerPage(this.tracker) : this.mainMenu();
    rebuildChildren(content, () => column(content, { gap: 16 }, items));
  }

  /**
   * The layer has one `resource` for both trackers, so it counts for a filter only while that
   * filter is the current one. While an ore is tracked, asking for `herb` gives null.
   */
  private getTracked(filter: CellFilterId): WorldResourceOption | null {
    return this.layer.getCurrentFilter() === filter ? this.layer.resource : null;
  }

  private mainMenu(): Item[] {
    const current = this.layer.getCurrentFilter();
    // Names the resource if there is one, otherwise the filter. This reads `resource` without
    // asking which filter it belongs to, so a plain filter's title appears only if the layer's
    // `resource` is empty by then.
    const status = current
      ? `当前图层：${this.layer.resource?.name ?? FILTERS[current].title}`
      : '当前未启用图层';
    return [
      ...SECTIONS.flatMap(({ title, filters }): Item[] => [
        fixed(64, slot => ruledHeading(slot, title)),
        ...filters.map(filter => fixed(ROW_HEIGHT, slot => this.filterRow(slot, filter))),
      ]),
      spacer(),
      slot => text(slot, status, { style: 'label', color: current ? palette.accent : palette.inkSoft }),
    ];
  }

  private filterRow(parent: GameNode, filter: CellFilterId): void {
    const { title, glyph } = FILTERS[filter];
    const isActive = this.layer.getCurrentFilter() === filter;
    const tracked = this.getTracked(filter);
    // A tracker's row ends in an arrow whether or not it is active, because it leads to a page; a
    // tracked resource is named before it, as in "寒晶矿  ＞". A plain filter gives "已启用" or false,
    // and false puts no text into the row.
    const state = isTracker(filter) ? `${tracked ? `${tracked.name}  ` : ''}＞` : isActive && '已启用';
    const background = pickerRowGround(isActive, false);
    const node = row(parent, { name: `Filter_${filter}`, background, padding: { x: 24 }, gap: 22 }, [
      fixed(GLYPH_SIZE, slot => {
        const color = isActive ? palette.jade : palette.bark;
        shape(slot, drawing =>
          drawing
            .circle(0, 0, GLYPH_SIZE / 2)
            .fill(color)
            .stroke(palette.gold, 3),
        );
        text(slot, glyph, { style: 'label', align: 'center', color: palette.paper });
      }),
      grow(slot => text(slot, title, { style: 'heading', align: 'left' })),
      state &&
        (slot => text(slot, state, { style: 'label', color: isActive ? palette.jade : palette.inkSoft })),
    ] as Item[]);
    onTap(node, () => {
      // Opening a tracker page leaves the map as it is until a resource is chosen. `turnTo` has
      // already rendered, hence the early return.
      if (isTracker(filter)) return this.turnTo(filter);
      if (isActive) this.layer.clearCellFilter();
      else this.layer.applyCellFilter(filter);
      this.render();
    });
  }

  /**
   * `tracked` is read once and captured by the handlers below. That holds because a change made on
   * this page renders it again, with new handlers.
   */
  private trackerPage(tracker: Tracker): Item[] {
    const { hint, section, grades, options, nothing, clear } = TRACKERS[tracker];
    const tracked = this.getTracked(tracker);
    const gradeTabs = Object.entries(grades).map(([id, label]) => ({
      id: id as Grade,
      label,
      color: gradeColor(id),
    }));
    // Changes the tab but not the map, so the status line may name a resource whose card is not
    // among those listed.
    const chooseGrade = (grade: Grade) => {
      this.grades[tracker] = grade;
      this.render();
    };
    // `clearCellFilter` removes whichever filter is shown. Without the check, clearing on the herb
    // page would also switch off an ore that is being tracked.
    const clearTracking = () => {
      if (tracked) this.layer.clearCellFilter();
      this.render();
    };
    const cards = options
      .filter(({ grade }) => grade === this.grades[tracker])
      .map(option => (slot: GameNode) => this.optionCard(slot, tracker, option));
    return [
      slot => text(slot, hint, { style: 'detail', color: palette.inkSoft }),
      fixed(64, slot => ruledHeading(slot, section)),
      slot => tabs(slot, gradeTabs, this.grades[tracker], chooseGrade),
      spacer(8),
      slot => grid(slot, { columns: 2, gap: 16, rowHeight: CARD_HEIGHT }, cards),
      spacer(),
      slot =>
        text(slot, tracked ? `当前追踪：${tracked.name}` : nothing, {
          style: 'label',
          color: tracked ? palette.accent : palette.inkSoft,
        }),
      slot =>
        row(slot, { gap: 20 }, [
          grow(slot => button(slot, '返回图鉴', () => this.turnTo(null), { kind: 'plain' })),
          grow(slot => button(slot, clear, clearTracking, { enabled: tracked !== null })),
        ]),
    ];
  }

  private optionCard(parent: GameNode, tracker: Tracker, option: WorldResourceOption): void {
    const { icons, apply } = TRACKERS[tracker];
    // Compares object identity, so the layer has to hold the catalog's own option; an equal copy
    // would not be marked as tracked.
    const isTracked = this.getTracked(tracker) === option;
    const background = pickerRowGround(isTracked, false);
    const node = row(parent, { name: `Resource_${option.id}`, background, padding: { x: 16 }, gap: 14 }, [
      fixed(104, slot => picture(slot, `${icons}/${option.iconFile}`, { width: 104, height: 104 })),
      grow(slot =>
        column(slot, { justify: 'center', align: 'start', gap: 4 }, [
          slot => text(slot, option.name, { style: 'label' }),
          isTracked && (slot => text(slot, '追踪中', { style: 'caption', color: palette.jade })),
        ]),
      ),
    ]);
    onTap(node, () => {
      // `as const` on `TRACKERS` keeps `apply` a literal method name, which lets the compiler
      // check this call. A tracked card is applied again when tapped; tracking is ended by the
      // clear button instead.
      this.layer[apply](option.id);
      this.render();
    });
  }
}
