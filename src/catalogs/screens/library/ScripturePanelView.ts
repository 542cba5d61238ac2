/*
 * Shows the sect's scriptures as a list of cards with one drawer that unfolds, below tabs, a
 * search box and filters. Data runs from the repository into entries, through the filter into
 * shown, and from there into the list. Both lists are caches: a library change clears both, a
 * filter change only the second, and build fills whatever is null. Opening a card marks its
 * scripture as read.
 */
import { Assets, type GameNode } from '../../../engine';
import {
  button,
  checkbox,
  type DropdownOption,
  dropdown,
  fixed,
  foldingList,
  grow,
  searchBox,
  summaryStrip,
  tabStrip,
  tip,
} from '../../../ui';
import { GONGFA_ATTRIBUTE_NAMES } from '../../gongfa/GongfaRules';
import { GONGFA_ELEMENTS, type GongfaAttribute } from '../../gongfa/GongfaTypes';
import { type ScriptureLibraryEntry, ScriptureRepository } from '../../scriptures/ScriptureRepository';
import { WEAPON_TYPE_NAMES, WEAPON_TYPES, type WeaponType } from '../../WeaponType';
import { CollectionPanelView, toolbar } from '../CollectionPanelView';
import { dropNewDot } from '../newDotView';
import { SCRIPTURE_CARD_FRAME, scriptureCardView } from './scriptureCardView';
import { getScriptureDrawerHeight, scriptureDrawerView } from './scriptureDrawerView';
import {
  createScriptureFilter,
  filterScriptures,
  hasAttributeFilter,
  hasWeaponFilter,
  isNarrowed,
  type ScriptureCategory,
  type ScriptureFilter,
} from './scriptureFilter';
import { SCRIPTURE_KIND_NAMES } from './scriptureTexts';

const CATEGORIES = (['all', 'gongfa', 'shentong', 'danfang', 'qipu', 'zhentu', 'fupu'] as const).map(id => ({
  id,
  label: id === 'all' ? '全部' : SCRIPTURE_KIND_NAMES[id],
}));

const WEAPON_OPTIONS: readonly DropdownOption<WeaponType | 'all'>[] = [
  { id: 'all', label: '全部武器', shortLabel: '武器类型' },
  ...WEAPON_TYPES.map(id => ({ id, label: WEAPON_TYPE_NAMES[id] })),
];

const ATTRIBUTE_OPTIONS: readonly DropdownOption<GongfaAttribute | 'all'>[] = [
  { id: 'all', label: '全部灵根', shortLabel: '灵根属性' },
  { id: 'universal', label: '通用灵根' },
  ...GONGFA_ELEMENTS.map(id => ({ id, label: `${GONGFA_ATTRIBUTE_NAMES[id]}灵根` })),
];

/** The panel's own copy, so that an entry loses its "new" mark as soon as it is opened. */
type Entry = Omit<ScriptureLibraryEntry, 'isNew'> & { isNew: boolean };

function upgradeButton(slot: GameNode): void {
  const style = { width: 150, size: 30, kind: 'plaque' } as const;
  // The callback uses the node that button returns; that works because a tap can come only after
  // the call has finished.
  const { node } = button(slot, '升 级', () => tip(node, '藏经阁升级即将开放'), style);
}

/** The library: every scripture that the sect holds, to browse, to search and to read. */
export class ScripturePanelView extends CollectionPanelView {
  protected readonly buildingId = 'cangjingge';
  /**
   * All changes go through narrow, which relies on set to bring about the rebuild and requests
   * none itself.
   */
  private readonly filter = this.viewState(createScriptureFilter());
  /** Null until it is read, and again after the library has changed. */
  private entries: readonly Entry[] | null = null;
  /** Null after any change of library or filter; the list then starts from its top. */
  private shown: readonly Entry[] | null = null;
  /** The scripture whose drawer is open. */
  private openId: string | null = null;

  protected override async load(): Promise<void> {
    // The card frame is loaded together with the level badge of the base class, so neither waits
    // for the other.
    await Promise.all([super.load(), Assets.loadFrame(SCRIPTURE_CARD_FRAME)]);
  }

  protected override subscribe(): void {
    this.watch(
      ScriptureRepository.onChanged(() => {
        // Both must go: shown holds objects taken from the old entries and would keep the list out
        // of date.
        this.entries = null;
        this.shown = null;
        this.requestRefresh();
      }),
    );
  }

  protected override build(): void {
    // Entries come first, since shown is filtered from them. A refresh with no change, as when the
    // panel is shown again, keeps both arrays and so the list's place.
    this.entries ??= ScriptureRepository.list();
    this.shown ??= filterScriptures(this.entries, this.filter);
    const { node, filter, entries, shown } = this;
    this.buildPage(
      slot => summaryStrip(slot, [`典籍  ${entries.length}部`], { trailing: upgradeButton, height: 106 }),
      [
        slot => tabStrip(slot, CATEGORIES, filter.category, id => this.chooseCategory(id)),
        toolbar([
          grow(slot =>
            searchBox(slot, filter.search, search => this.narrow({ search }), { placeholder: '搜索名称' }),
          ),
          this.gradeFilter(filter.grade, grade => this.narrow({ grade })),
          hasWeaponFilter(filter.category) &&
            fixed(140, slot =>
              dropdown(slot, node, WEAPON_OPTIONS, filter.weaponType, weaponType =>
                this.narrow({ weaponType }),
              ),
            ),
          hasAttributeFilter(filter.category) &&
            fixed(140, slot =>
              dropdown(slot, node, ATTRIBUTE_OPTIONS, filter.attribute, attribute =>
                this.narrow({ attribute }),
              ),
            ),
          slot => checkbox(slot, '新收录', filter.newOnly, newOnly => this.narrow({ newOnly })),
        ]),
        grow(slot => this.buildList(slot, shown)),
      ],
    );
  }

  private buildList(slot: GameNode, shown: readonly Entry[]): void {
    const open = shown.findIndex(entry => entry.id === this.openId);
    // Forgets a scripture that was filtered out, so that its drawer doesn't spring open when the
    // filter is lifted.
    if (open < 0) this.openId = null;
    const { width } = slot;
    foldingList(slot, {
      cardHeight: 150,
      // Measured with the width of the slot, because the height needed for the texts depends on
      // how they wrap.
      drawerHeight: index => getScriptureDrawerHeight(shown[index]!.definition, width),
      count: shown.length,
      open: open < 0 ? null : open,
      drawCard: (card, index) => scriptureCardView(card, shown[index]!),
      drawDrawer: (drawer, index) => scriptureDrawerView(drawer, shown[index]!.definition),
      onToggled: (index, card) => this.noteOpened(index === null ? null : shown[index]!, card),
      emptyText: isNarrowed(this.filter) ? '没有符合条件的典籍' : '阁中空空如也，尚需收集典籍',
      resetOn: [shown],
    });
  }

  private narrow(change: Partial<ScriptureFilter>): void {
    // Cleared before set, so that a rebuild it leads to can't pick up the old selection.
    this.shown = null;
    this.filter.set(change);
  }

  /** Resets the filters that the category doesn't have. */
  private chooseCategory(category: ScriptureCategory): void {
    const { weaponType, attribute } = this.filter;
    // Closes the drawer even when its scripture also belongs to the new category.
    this.openId = null;
    this.narrow({
      category,
      weaponType: hasWeaponFilter(category) ? weaponType : 'all',
      attribute: hasAttributeFilter(category) ? attribute : 'all',
    });
  }

  /**
   * Runs on each toggle, with null when a drawer was closed. For a new scripture it updates three
   * places: the saved state, the panel's own entry and the card already on screen.
   */
  private noteOpened(opened: Entry | null, card: GameNode): void {
    this.openId = opened?.id ?? null;
    if (!opened?.isNew) return;
    ScriptureRepository.markSeen(opened.id);
    // The list draws cards from this same object, so a card made again after scrolling has no dot
    // either.
    opened.isNew = false;
    dropNewDot(card);
  }
}
