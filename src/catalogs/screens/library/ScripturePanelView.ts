import { Assets, type GameNode } from '../../../engine';
import {
  button,
  checkbox,
  type Dropdown,
  type DropdownOption,
  type FoldingList,
  foldingList,
  type SummaryStrip,
  scrollRail,
  searchBox,
  spreadInRow,
  summaryStrip,
  tabStrip,
  tip,
} from '../../../ui';
import { GONGFA_ATTRIBUTE_NAMES, GONGFA_ELEMENTS, type GongfaAttribute } from '../../gongfa/GongfaCatalog';
import { type ScriptureLibraryEntry, ScriptureRepository } from '../../scriptures/ScriptureRepository';
import { WEAPON_TYPE_NAMES, WEAPON_TYPES, type WeaponType } from '../../WeaponType';
import { CollectionPanelView } from '../CollectionPanelView';
import { dropNewDot } from '../newDotView';
import { SCRIPTURE_CARD_FRAME, scriptureCardView } from './scriptureCardView';
import { SCRIPTURE_DRAWER_FRAME, scriptureDrawerView } from './scriptureDrawerView';
import {
  createScriptureFilter,
  filterScriptures,
  hasAttributeFilter,
  hasWeaponFilter,
  isNarrowed,
  type ScriptureCategory,
} from './scriptureFilter';
import { SCRIPTURE_KIND_NAMES } from './scriptureTexts';

const CARD_WIDTH = 760;
const CARD_HEIGHT = 150;
const DRAWER_HEIGHT = 300;
const BOTTOM_MARGIN = 50;
const LOWEST_LIST = 430;
const TOOLBAR_MARGIN = 14;
const SUMMARY_WIDTH = 700;

const CATEGORIES = ['all', 'gongfa', 'shentong', 'danfang', 'qipu', 'zhentu', 'fupu'] as const;

const WEAPON_OPTIONS: readonly DropdownOption<WeaponType | 'all'>[] = [
  { id: 'all', label: '全部武器', shortLabel: '武器类型' },
  ...WEAPON_TYPES.map(id => ({ id, label: WEAPON_TYPE_NAMES[id] })),
];

const ATTRIBUTE_OPTIONS: readonly DropdownOption<GongfaAttribute | 'all'>[] = [
  { id: 'all', label: '全部灵根', shortLabel: '灵根属性' },
  { id: 'universal', label: '通用灵根' },
  ...GONGFA_ELEMENTS.map(id => ({ id, label: `${GONGFA_ATTRIBUTE_NAMES[id]}灵根` })),
];

/** The panel's own copy: what is read while it is open loses its mark at once. */
type Entry = Omit<ScriptureLibraryEntry, 'isNew'> & { isNew: boolean };

/** The library: every scripture that the sect holds, to browse, to search and to read. */
export class ScripturePanelView extends CollectionPanelView {
  protected readonly buildingId = 'cangjingge';
  private readonly filter = createScriptureFilter();
  private entries: readonly Entry[] = [];
  private shown: readonly Entry[] = [];
  /** Of the scripture whose drawer is open. */
  private openId: string | null = null;
  private summary!: SummaryStrip;
  private toolbar!: {
    readonly always: readonly [GameNode, GameNode, GameNode];
    readonly weapon: Dropdown<WeaponType | 'all'>;
    readonly attribute: Dropdown<GongfaAttribute | 'all'>;
  };
  private list!: FoldingList;

  protected override async load(): Promise<void> {
    await Promise.all([
      super.load(),
      Assets.loadFrame(SCRIPTURE_CARD_FRAME),
      Assets.loadFrame(SCRIPTURE_DRAWER_FRAME),
    ]);
  }

  protected override subscribe(): void {
    this.watch(ScriptureRepository.onChanged(this.requestRefresh));
  }

  protected override buildControls(): void {
    this.readLibrary();
    this.buildSummary();
    const items = CATEGORIES.map(id => ({ id, label: id === 'all' ? '全部' : SCRIPTURE_KIND_NAMES[id] }));
    tabStrip<ScriptureCategory>(this.node, items, 'all', category => this.chooseCategory(category), {
      y: this.heightOf('tabs'),
      width: this.innerWidth,
      look: 'paper',
    });
    this.buildFilters();
    this.buildList();
  }

  protected override refreshContents(): void {
    this.readLibrary();
    this.summary.setFacts(this.describeLibrary());
    this.refreshList();
  }

  private readLibrary(): void {
    this.entries = ScriptureRepository.list();
    this.shown = filterScriptures(this.entries, this.filter);
  }

  private describeLibrary(): string {
    return `典籍  ${this.entries.length}部`;
  }

  private buildSummary(): void {
    const y = this.heightOf('strip');
    this.summary = summaryStrip(this.node, [this.describeLibrary()], {
      y,
      width: SUMMARY_WIDTH,
      left: 60,
      right: 170,
    });
    const upgrade = button(this.summary.node, '升 级', () => tip(upgrade.node, '藏经阁升级即将开放'), {
      x: SUMMARY_WIDTH / 2 - 92,
      width: 140,
      height: 46,
      size: 24,
      kind: 'plaque',
    });
  }

  private buildFilters(): void {
    const toolbar = this.buildToolbar();
    const narrow = (change: Partial<typeof this.filter>) => {
      Object.assign(this.filter, change);
      this.refreshList();
    };
    const search = searchBox(toolbar, text => narrow({ search: text }), {
      width: 200,
      placeholder: '搜索名称',
    });
    const grade = this.buildGradeFilter(toolbar, choice => narrow({ grade: choice }), { width: 96 });
    const weapon = this.buildFilter(toolbar, WEAPON_OPTIONS, choice => narrow({ weaponType: choice }), {
      width: 134,
      size: 22,
    });
    const attribute = this.buildFilter(toolbar, ATTRIBUTE_OPTIONS, choice => narrow({ attribute: choice }), {
      width: 134,
      size: 22,
    });
    const newOnly = checkbox(toolbar, '新收录', false, on => narrow({ newOnly: on }), {
      width: 118,
      size: 24,
    });
    this.toolbar = { always: [search.node, grade.node, newOnly.node], weapon, attribute };
    this.arrangeFilters();
  }

  /** A filter that the category doesn't know leaves, and is forgotten. */
  private arrangeFilters(): void {
    const { always, weapon, attribute } = this.toolbar;
    const { category } = this.filter;
    weapon.node.active = hasWeaponFilter(category);
    attribute.node.active = hasAttributeFilter(category);
    if (!weapon.node.active) {
      this.filter.weaponType = 'all';
      weapon.show('all');
    }
    if (!attribute.node.active) {
      this.filter.attribute = 'all';
      attribute.show('all');
    }
    const [search, grade, newOnly] = always;
    const row = [search, grade, weapon.node, attribute.node, newOnly].filter(node => node.active);
    spreadInRow(row, this.innerWidth - 2 * TOOLBAR_MARGIN);
  }

  private chooseCategory(category: ScriptureCategory): void {
    this.filter.category = category;
    this.openId = null;
    this.arrangeFilters();
    this.refreshList();
  }

  private buildList(): void {
    const top = this.heightOf('list');
    const height = Math.max(LOWEST_LIST, top + this.panelHeight / 2 - BOTTOM_MARGIN);
    const y = top - height / 2;
    this.list = foldingList(this.node, {
      x: -12,
      y,
      width: CARD_WIDTH + 12,
      height,
      cardWidth: CARD_WIDTH,
      cardHeight: CARD_HEIGHT,
      drawerHeight: DRAWER_HEIGHT,
      count: this.shown.length,
      drawCard: (card, index) => scriptureCardView(card, this.shown[index]!),
      drawDrawer: (drawer, index) => scriptureDrawerView(drawer, this.shown[index]!.definition),
      onToggled: (index, card) => this.noteOpened(index, card),
      emptyText: () => (isNarrowed(this.filter) ? '没有符合条件的典籍' : '阁中空空如也，尚需收集典籍'),
    });
    scrollRail(this.node, this.list, { x: this.innerWidth / 2 - 8, y, height: height - 8 });
  }

  private refreshList(): void {
    this.shown = filterScriptures(this.entries, this.filter);
    const open = this.shown.findIndex(entry => entry.id === this.openId);
    if (open < 0) this.openId = null;
    this.list.restart(this.shown.length, open < 0 ? null : open);
  }

  /** Whoever opens a scripture has seen it. */
  private noteOpened(index: number | null, card: GameNode): void {
    const opened = index === null ? null : this.shown[index]!;
    this.openId = opened?.id ?? null;
    if (!opened?.isNew) return;
    ScriptureRepository.markSeen(opened.id);
    opened.isNew = false;
    dropNewDot(card);
  }
}
