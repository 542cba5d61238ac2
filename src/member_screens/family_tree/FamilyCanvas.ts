import { Assets, type Color, type GameNode, type Point } from '../../engine';
import { getPortraitPath } from '../../members/generation/DisciplePortraits';
import { addPiece, PanZoomView, shape, text } from '../../ui';
import { FAMILY_COLORS, familyCard } from './familyCard';
import { drawFamilyLines } from './familyLines';
import {
  FAMILY_CARD_HEIGHT,
  FAMILY_CARD_WIDTH,
  type FamilyTreeLayout,
  type FamilyTreePerson,
} from './MemberFamilyTreeModel';

/** In the units of the layout at zoom 1. The viewport is scaled to fill its slot. */
const VIEWPORT_WIDTH = 690;
/** The room that fitting leaves around the tree. */
const FIT_MARGIN = { width: 52, height: 56 };
const ZOOM = { min: 0.025, max: 1.65, minFirstView: 0.65, maxFit: 1.05, minFocus: 0.95 };
/** How far outside the view a card's centre can be while part of the card shows, and while the card is kept. */
const SHOWN_MARGIN: Point = { x: 0.55 * FAMILY_CARD_WIDTH, y: 0.65 * FAMILY_CARD_HEIGHT };
const KEPT_MARGIN: Point = { x: 1.5 * FAMILY_CARD_WIDTH, y: 1.5 * FAMILY_CARD_HEIGHT };
/** The warm-up begins when the view has been still this long, which is also after the popup has reached its size. */
const WARM_UP = { delaySeconds: 0.25, cardsPerFrame: 2 };

/** Lets cards come into view with their faces. */
function preloadPortraits({ people }: FamilyTreeLayout): void {
  for (const { member } of people) {
    const path = member && getPortraitPath(member);
    if (path) void Assets.loadFrame(path);
  }
}

/** One family on a canvas that the player pans and zooms. Only the cards in and near the view exist. */
export class FamilyCanvas {
  readonly view: PanZoomView;
  private readonly cards = new Map<FamilyTreePerson, GameNode>();
  private selection: FamilyTreePerson;
  private cancelWarmUp: (() => void) | null = null;

  constructor(
    slot: GameNode,
    private readonly layout: FamilyTreeLayout,
    private readonly onSelected: () => void,
  ) {
    const scale = slot.width / VIEWPORT_WIDTH;
    const viewport = addPiece(slot, 'FamilyViewport', {}, VIEWPORT_WIDTH, slot.height / scale).setScale(
      scale,
    );
    this.selection = layout.people.find(({ key }) => key === layout.centerKey)!;
    this.view = viewport.addComponent(PanZoomView);
    this.view.bounds = layout.bounds;
    this.view.minZoom = ZOOM.min;
    this.view.maxZoom = ZOOM.max;
    this.view.moved.add(() => {
      this.updateVisibleCards();
      this.cancelWarmUp?.();
      this.cancelWarmUp = this.view.scheduleOnce(() => this.warmUp(), WARM_UP.delaySeconds);
    });
    this.view.tapped.add(point => this.selectAt(point));

    const { content } = this.view;
    shape(content, drawing => drawFamilyLines(drawing, layout));
    if (!layout.hasParents) text(content, '父母资料未记录', { style: 'caption', y: 132 });
    if (layout.childCount === 0) text(content, '尚无子女记录', { style: 'caption', y: -172 });
    this.fitTree(true);
    preloadPortraits(layout);
  }

  get selected(): FamilyTreePerson {
    return this.selection;
  }

  getHighlight(person: FamilyTreePerson): Color | null {
    if (person.key === this.layout.centerKey) return FAMILY_COLORS.center;
    return person === this.selection ? FAMILY_COLORS.selected : null;
  }

  /** A first view stays readable; if the tree is then too wide, it shows the part around the centre person. */
  fitTree(isFirstView = false): void {
    const { left, right, top, bottom } = this.layout.bounds;
    const { width, height } = this.view.node;
    const fitting = Math.min(
      ZOOM.maxFit,
      (width - FIT_MARGIN.width) / (right - left),
      (height - FIT_MARGIN.height) / (top - bottom),
    );
    const zoom = isFirstView ? Math.max(ZOOM.minFirstView, fitting) : fitting;
    const x = (right - left) * zoom > width ? 0 : (left + right) / 2;
    this.view.lookAt({ x, y: (top + bottom) / 2 }, zoom);
  }

  focusSelected(): void {
    this.view.lookAt(this.selection, Math.max(ZOOM.minFocus, this.view.zoom));
  }

  private selectAt(point: Point): void {
    const person = this.layout.people.find(
      ({ x, y }) =>
        Math.abs(point.x - x) <= FAMILY_CARD_WIDTH / 2 && Math.abs(point.y - y) <= FAMILY_CARD_HEIGHT / 2,
    );
    if (!person) return;
    this.removeCard(this.selection);
    this.removeCard(person);
    this.selection = person;
    this.updateVisibleCards();
    this.onSelected();
  }

  /** Cards just outside the view are made one per move, so that a column of them doesn't cost a single frame. */
  private updateVisibleCards(): void {
    const { view, cards } = this;
    const missing: FamilyTreePerson[] = [];
    for (const person of this.layout.people) {
      if (!view.shows(person, KEPT_MARGIN)) this.removeCard(person);
      else if (!cards.has(person)) missing.push(person);
    }
    const needed = missing.filter(person => view.shows(person, SHOWN_MARGIN));
    for (const person of needed.length > 0 ? needed : missing.slice(0, 1)) this.addCard(person);
  }

  /**
   * A card's first drawing at a zoom is slow, because its face and characters are rasterised. So while the view is
   * still, every card outside it exists for one frame, nearest first, and the next drag finds them in the atlases.
   */
  private warmUp(): void {
    const { view, cards } = this;
    const getDistance = ({ x }: Point) => Math.abs(x * view.zoom + view.content.x);
    const queue = this.layout.people
      .filter(person => !cards.has(person))
      .sort((a, b) => getDistance(a) - getDistance(b));
    this.cancelWarmUp = view.schedule(() => {
      this.updateVisibleCards();
      if (queue.length === 0) this.cancelWarmUp?.();
      for (const person of queue.splice(0, WARM_UP.cardsPerFrame)) this.addCard(person);
    }, 0);
  }

  private addCard(person: FamilyTreePerson): void {
    if (this.cards.has(person)) return;
    this.cards.set(person, familyCard(this.view.content, person, this.getHighlight(person)));
  }

  private removeCard(person: FamilyTreePerson): void {
    this.cards.get(person)?.destroy();
    this.cards.delete(person);
  }
}
