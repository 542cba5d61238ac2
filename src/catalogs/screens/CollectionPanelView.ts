import { Assets, GameNode } from '../../engine';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import {
  type DropdownOption,
  dropdown,
  gradeColor,
  LEVEL_BADGE_PATH,
  type LevelBadge,
  levelBadge,
  PanelView,
  palette,
  shape,
} from '../../ui';
import { GRADE_NAMES, GRADES, type Grade } from '../Grade';

/** Distances from the panel's top edge, the same in every house where things are kept. */
const PLACES = { badge: 140, strip: 205, tabs: 300, toolbar: 386, list: 438 } as const;

const BADGE_INSET = 56;
const TOOLBAR_HEIGHT = 64;
const MENU_GAP = 6;

/**
 * A building that holds things to browse. Its controls are built once and keep what the player has typed and
 * chosen; a change of the things only refreshes what shows them.
 */
export abstract class CollectionPanelView extends PanelView {
  protected abstract readonly buildingId: string;
  private badge: LevelBadge | null = null;

  /** The hub calls it whenever it shows the panel again. */
  refreshBuildingLevel(): void {
    this.badge?.setLevel(BuildingRepository.getLevel(this.buildingId));
  }

  protected abstract buildControls(): void;
  protected abstract refreshContents(): void;

  protected override async load(): Promise<void> {
    await Assets.loadFrame(LEVEL_BADGE_PATH);
  }

  protected override build(): void {
    this.innerWidth = Math.max(700, Math.min(this.panelWidth - 70, 820));
    this.buildControls();
    const level = BuildingRepository.getLevel(this.buildingId);
    this.badge = levelBadge(this.node, level, BADGE_INSET - this.innerWidth / 2, this.heightOf('badge'));
  }

  protected override rebuild(): void {
    if (this.badge) this.refreshContents();
    else super.rebuild();
  }

  protected heightOf(place: keyof typeof PLACES): number {
    return this.panelHeight / 2 - PLACES[place];
  }

  protected buildToolbar(): GameNode {
    const toolbar = this.node.addChild(new GameNode('Toolbar')).setPosition(0, this.heightOf('toolbar'));
    toolbar.setSize(this.innerWidth, TOOLBAR_HEIGHT);
    shape(toolbar, drawing =>
      drawing
        .roundRect(-this.innerWidth / 2, -TOOLBAR_HEIGHT / 2, this.innerWidth, TOOLBAR_HEIGHT, 14)
        .fill(palette.gold, 0.16),
    );
    return toolbar;
  }

  /** A dropdown of the toolbar; its menu begins below the toolbar. */
  protected buildFilter<Id extends string>(
    toolbar: GameNode,
    options: readonly DropdownOption<Id>[],
    choose: (id: Id) => void,
    { width, menuWidth, size }: { width: number; menuWidth?: number; size?: number },
  ) {
    const drop = TOOLBAR_HEIGHT / 2 + MENU_GAP;
    return dropdown(toolbar, this.node, options, options[0]!.id, choose, { width, menuWidth, size, drop });
  }

  protected buildGradeFilter(
    toolbar: GameNode,
    choose: (grade: Grade | 'all') => void,
    style: { width: number; menuWidth?: number },
  ) {
    const options: DropdownOption<Grade | 'all'>[] = [
      { id: 'all', label: '全部品阶', shortLabel: '品阶' },
      ...GRADES.map(id => ({ id, label: GRADE_NAMES[id], color: gradeColor(id) })),
    ];
    return this.buildFilter(toolbar, options, choose, style);
  }
}
