/*
 * Draws the record panel: tabs for the two logs, a category filter, and a scrolling list of dated
 * cards. Each build reads the entries for the chosen tab and filter from `RecordRepository`, and a
 * change there requests a refresh. The list is windowed, so it asks for the height of a row
 * separately from drawing it; `getRecordCardHeight` therefore has to measure the text with the
 * same metrics that `recordCard` lays it out with.
 */
import { Assets, type GameNode, type Graphics, TextLayout } from '../../../engine';
import {
  divider,
  fixed,
  grow,
  leader,
  PanelView,
  page,
  palette,
  row,
  shape,
  TEXT_STYLES,
  tabs,
  text,
  windowedList,
} from '../../../ui';
import { RecordRepository, type RecordView } from '../RecordRepository';
import type { RecordCategory, RecordTab } from '../RecordSection';
import { RECORD_LOG_LIMITS } from '../RecordSection';

type CategoryFilter = RecordCategory | 'all';

const PAPER = 'textures/common/panel1';
const TAB_NAMES: Readonly<Record<RecordTab, string>> = { recent: '近期动态', major: '宗门大事' };
const FILTERS: readonly { id: CategoryFilter; label: string }[] = [
  { id: 'all', label: '全部' },
  { id: 'shanmen', label: '山门' },
  { id: 'disciple', label: '弟子' },
  { id: 'affair', label: '事务' },
  { id: 'economy', label: '经济' },
  { id: 'force', label: '势力' },
];

/**
 * The date width, padding and gap enter both the card's layout and `NON_TEXT_WIDTH`. A change of
 * the card's parts must be carried into that sum, or the text wraps at another width than was
 * measured.
 */
const DATE_WIDTH = 216;
const CARD_PADDING = { x: 22, y: 14 };
const CARD_GAP = 22;
/** The card width not available to the text: padding, date, gaps and the divider. */
const NON_TEXT_WIDTH = 2 * CARD_PADDING.x + DATE_WIDTH + 2 * CARD_GAP + 2;
/**
 * Used for measuring and for drawing alike; with two different values long texts would not fit
 * their cards.
 */
const LINE_HEIGHT = 34;
const MIN_CARD_HEIGHT = 94;

/** The card height needed to show the whole text. */
export function getRecordCardHeight(value: string, cardWidth: number): number {
  // Only the number of lines is taken from this layout. With a card width of 762 the text gets 762
  // - 306 = 456.
  const { lines } = TextLayout.lay(value, {
    fontSize: TEXT_STYLES.detail.size,
    lineHeight: LINE_HEIGHT,
    width: cardWidth - NON_TEXT_WIDTH,
    height: 0,
    overflow: 'grow',
    wrap: true,
  });
  // The minimum decides for a single line, which needs only 34 + 28 = 62; from two lines on, at
  // 96, the text does.
  return Math.max(MIN_CARD_HEIGHT, LINE_HEIGHT * lines.length + 2 * CARD_PADDING.y);
}

/** A thin line with a small rhombus in its middle. */
function drawOrnament(drawing: Graphics): void {
  // Drawn around the origin. The rhombus reaches 7 up and down, which fills the slot of height 14
  // that `build` reserves.
  drawing.moveTo(-250, 0).lineTo(250, 0).stroke(palette.gold, 2, 0.6);
  drawing.polygon([-12, 0, 0, 7, 12, 0, 0, -7]).fill(palette.gold);
}

/** Shows the event log as two lists, newest first. */
export class RecordPanelView extends PanelView {
  private readonly view = this.viewState({ tab: 'recent' as RecordTab, filter: 'all' as CategoryFilter });

  protected override async load(): Promise<void> {
    await Assets.loadFrame(PAPER);
  }

  protected override subscribe(): void {
    this.watch(RecordRepository.onChanged(this.requestRefresh));
  }

  protected override build(): void {
    const { view } = this;
    const limits = RECORD_LOG_LIMITS;
    // Count, heights and cells below all use this one array, so their indices agree within a
    // build.
    const entries = RecordRepository.list(view.tab, view.filter);
    const tabItems = (['recent', 'major'] as const).map(id => ({
      id,
      label: `${TAB_NAMES[id]} ${RecordRepository.count(id)}`,
    }));
    const stored = `已存 ${RecordRepository.count(view.tab)} / ${limits[view.tab]} 条`;
    const footnote = `近期动态上限 ${limits.recent} 条；宗门大事上限 ${limits.major} 条，满额后自动替换最早记录`;
    page(this.node, { gap: 16 }, [
      slot =>
        tabs(slot, tabItems, view.tab, tab => view.set({ tab, filter: 'all' }), {
          width: 668,
          gap: 28,
          style: 'heading',
        }),
      slot => text(slot, '门中朝夕，皆有留痕', { style: 'detail', color: palette.inkSoft }),
      fixed(14, slot => shape(slot, drawOrnament)),
      slot => tabs(slot, FILTERS, view.filter, filter => view.set({ filter })),
      slot =>
        row(slot, { gap: 24, padding: { x: 12, top: 8 } }, [
          slot => text(slot, TAB_NAMES[view.tab], { style: 'label' }),
          leader(),
          slot => text(slot, stored, { style: 'detail', color: palette.inkSoft }),
        ]),
      grow(slot =>
        windowedList(slot, {
          count: entries.length,
          // The width comes from the list, so the heights follow the actual card width instead of
          // a fixed one.
          rowHeight: (index, width) => getRecordCardHeight(entries[index]!.text, width),
          drawCell: (cell, index) => recordCard(cell, entries[index]!),
          emptyText: '此类记录尚未留下',
          resetOn: [view.tab, view.filter],
        }),
      ),
      slot => text(slot, footnote, { style: 'caption' }),
    ]);
  }
}

/**
 * The text must keep the `detail` style and wrapping that `getRecordCardHeight` assumes.
 */
function recordCard(cell: GameNode, entry: RecordView): void {
  row(cell, { name: `Record_${entry.id}`, background: 'card', padding: CARD_PADDING, gap: CARD_GAP }, [
    fixed(DATE_WIDTH, slot =>
      text(slot, entry.year + entry.month, { align: 'center', color: palette.accent }),
    ),
    divider(),
    grow(slot => text(slot, entry.text, { style: 'detail', lineHeight: LINE_HEIGHT, wrap: true })),
  ]);
}
