import { GRADE_NAMES, GRADES, type Grade } from '../../base/Grade';
import { Assets } from '../../engine';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import {
  type Build,
  type DropdownOption,
  dropdown,
  fixed,
  gradeColor,
  grow,
  type Item,
  LEVEL_BADGE_PATH,
  levelBadge,
  type Painter,
  PanelView,
  page,
  palette,
  row,
} from '../../ui';

/** The badge hangs from the painted title band, beside the summary. */
const BADGE = { fromLeft: 98, fromTop: 132, room: 122 };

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
    page(this.node, {}, [slot => row(slot, { padding: { left: BADGE.room } }, [grow(summary)]), ...items]);
    const level = BuildingRepository.getLevel(this.buildingId);
    levelBadge(this.node, level, BADGE.fromLeft - this.panelWidth / 2, this.panelHeight / 2 - BADGE.fromTop);
  }

  protected gradeFilter(chosen: Grade | 'all', choose: (grade: Grade | 'all') => void): Item {
    return fixed(104, slot => dropdown(slot, this.node, GRADE_OPTIONS, chosen, choose));
  }
}
