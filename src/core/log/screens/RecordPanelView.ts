import { Assets, type GameNode, type Graphics, TextLayout } from '../../../engine';
import { PanelView, palette, plate, scrollRail, shape, tabs, text, windowedList } from '../../../ui';
import type { RecordCategory, RecordTab } from '../../save/GameSaveTypes';
import { RecordRepository, type RecordView } from '../RecordRepository';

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
const FILTER_GAP = 12;
const WIDEST_FILTER = 142;
/** Between a line and the words at its ends. */
const LINE_MARGIN = 24;

const DATE_WIDTH = 260;
const DATE_MARGIN = 22;
const TEXT_MARGINS = 50;
const TEXT_SIZE = 27;
const LINE_HEIGHT = 34;
const LOWEST_CARD = 94;

/** How high a card must be to show its text whole. */
export function getRecordCardHeight(value: string, listWidth: number): number {
  const { lines } = TextLayout.lay(value, {
    fontSize: TEXT_SIZE,
    lineHeight: LINE_HEIGHT,
    width: listWidth - DATE_WIDTH - TEXT_MARGINS,
    height: 0,
    overflow: 'grow',
    wrap: true,
  });
  return Math.max(LOWEST_CARD, LINE_HEIGHT * lines.length + 28);
}

/** A thin line between two points of a height, with a small rhombus in its middle if it is an ornament. */
function drawLine(drawing: Graphics, from: number, to: number, isOrnament = false): void {
  drawing.moveTo(from, 0).lineTo(to, 0).stroke(palette.gold, 2, 0.6);
  if (!isOrnament) return;
  const middle = (from + to) / 2;
  drawing
    .moveTo(middle - 12, 0)
    .lineTo(middle, 7)
    .lineTo(middle + 12, 0)
    .lineTo(middle, -7)
    .lineTo(middle - 12, 0)
    .fill(palette.gold);
}

/** The sect's chronicle as the player reads it: two lists, the newest event first. */
export class RecordPanelView extends PanelView {
  private tab: RecordTab = 'recent';
  private filter: CategoryFilter = 'all';

  protected override async load(): Promise<void> {
    await Assets.loadFrame(PAPER);
  }

  protected override subscribe(): void {
    this.watch(RecordRepository.onChanged(this.requestRefresh));
  }

  protected override build(): void {
    const top = this.panelHeight / 2;
    const limits = RecordRepository.RECORD_LOG_LIMITS;
    this.buildTabs(top - 230);
    text(this.node, '门中朝夕，皆有留痕', { y: top - 300, size: 28, color: palette.inkSoft });
    shape(this.node, drawing => drawLine(drawing, -250, 250, true), 0, top - 334);
    this.buildFilters(top - 395);
    this.buildListTitle(top - 468);
    this.buildList(top - 505, 92 - top);
    text(
      this.node,
      `近期动态上限 ${limits.recent} 条；宗门大事上限 ${limits.major} 条，满额后自动替换最早记录`,
      { y: 49 - top, size: 22, color: palette.inkSoft, width: this.innerWidth },
    );
  }

  private buildTabs(y: number): void {
    const items = (['recent', 'major'] as const).map(id => ({
      id,
      label: `${TAB_NAMES[id]} ${RecordRepository.count(id)}`,
    }));
    const choose = (tab: RecordTab) => {
      this.tab = tab;
      this.filter = 'all';
      this.requestRefresh();
    };
    tabs(this.node, items, this.tab, choose, { y, width: 668, height: 86, gap: 28, size: 34 });
  }

  private buildFilters(y: number): void {
    const gaps = FILTER_GAP * (FILTERS.length - 1);
    const filterWidth = Math.min(WIDEST_FILTER, Math.floor((this.innerWidth - gaps) / FILTERS.length));
    const choose = (filter: CategoryFilter) => {
      this.filter = filter;
      this.requestRefresh();
    };
    const width = filterWidth * FILTERS.length + gaps;
    tabs(this.node, FILTERS, this.filter, choose, { y, width, height: 64, gap: FILTER_GAP, size: 29 });
  }

  private buildListTitle(y: number): void {
    const edge = this.innerWidth / 2 - 18;
    const stored = `已存 ${RecordRepository.count(this.tab)} / ${RecordRepository.RECORD_LOG_LIMITS[this.tab]} 条`;
    const title = text(this.node, TAB_NAMES[this.tab], { x: -edge, y, size: 31, align: 'left', bold: true });
    const count = text(this.node, stored, { x: edge, y, size: 26, align: 'right', color: palette.inkSoft });
    const from = title.node.width + LINE_MARGIN - edge;
    shape(this.node, drawing => drawLine(drawing, from, edge - count.node.width - LINE_MARGIN), 0, y);
  }

  private buildList(top: number, bottom: number): void {
    const entries = RecordRepository.list(this.tab, this.filter);
    const cardWidth = this.innerWidth - 58;
    const height = top - bottom;
    const y = (top + bottom) / 2;
    const list = windowedList(this.node, {
      x: -8,
      y,
      width: this.innerWidth - 30,
      height,
      count: entries.length,
      rowHeight: row => getRecordCardHeight(entries[row]!.text, cardWidth),
      drawCell: (cell, index) => drawCard(cell, entries[index]!, cardWidth),
      emptyText: '此类记录尚未留下',
    });
    scrollRail(this.node, list, { x: this.innerWidth / 2 - 8, y, height: height - 8 });
  }
}

function drawCard(cell: GameNode, entry: RecordView, width: number): void {
  const { height } = cell;
  const left = -width / 2;
  cell.name = `Record_${entry.id}`;
  plate(cell, 'card', width, height);
  text(cell, entry.year + entry.month, {
    x: left + DATE_WIDTH / 2,
    width: DATE_WIDTH - 2 * DATE_MARGIN,
    size: 30,
    color: palette.accent,
  });
  const half = (height - 12) / 2 - 6;
  shape(
    cell,
    drawing => drawing.moveTo(0, -half).lineTo(0, half).stroke(palette.gold, 2, 0.5),
    left + DATE_WIDTH,
  );
  text(cell, entry.text, {
    x: left + DATE_WIDTH + 26,
    width: width - DATE_WIDTH - TEXT_MARGINS,
    size: TEXT_SIZE,
    lineHeight: LINE_HEIGHT,
    align: 'left',
    wrap: true,
  });
}
