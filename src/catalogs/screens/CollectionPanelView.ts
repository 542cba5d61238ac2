import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { Assets } from '../../engine';
import { buildingPage } from '../../sect/screens/buildingPage';
import {
  type Build,
  type DropdownOption,
  dropdown,
  fixed,
  gradeColor,
  type Item,
  LEVEL_BADGE_PATH,
  type Painter,
  PanelView,
  palette,
  row,
} from '../../ui';

const GRADE_OPTIONS: readonly DropdownOption<Grade | 'all'>[] = [
  { id: 'all', label: '全部品阶', shortLabel: '品阶' },
  ...GRADES.map(id => ({ id, label: GRADE_NAMES[id], color: gradeColor(id) })),
];

const drawToolbar: Painter = (drawing, width, height) =>
  drawing.roundRect(-width / 2, -height / 2, width, height, 14).fill(palette.gold, 0.16);

/** The row of search box and filters above a list. */
export function toolbar(items: readonly Item[]): Build {
  return slot =>
    row(slot, { name: 'Toolbar', padding: { x: 12, y: 8 }, gap: 12, background: drawToolbar }, items);
}

/** What the warehouse and the library share: the level badge beside a summary, and the grade filter. */
export abstract class CollectionPanelView extends PanelView {
  protected abstract readonly buildingId: string;

  /** The building may have been upgraded meanwhile. */
  override onShownAgain(): void {
    this.requestRefresh();
  }

  protected override async load(): Promise<void> {
    await Assets.loadFrame(LEVEL_BADGE_PATH);
  }

  protected buildPage(summary: Build, items: readonly Item[]): void {
    buildingPage(this.node, this.buildingId, summary, items);
  }

  protected gradeFilter(chosen: Grade | 'all', choose: (grade: Grade | 'all') => void): Item {
    return fixed(104, slot => dropdown(slot, this.node, GRADE_OPTIONS, chosen, choose));
  }
}
