import { clamp } from '../../../base/rounding';
import type { GameNode } from '../../../engine';
import { getTitleY, panelTitle } from '../../../hud/panels/panelTitle';
import { grow, type Item, page, type Scroller, scrollColumn, spacer } from '../../../ui';
import { hangLevelBadge } from '../buildingPage';

/** How far the badge hangs into the page. It would hide the portraits of a list that scrolled under it. */
const BADGE_DEPTH = 62;
const REVEAL_SECONDS = 0.12;
const REVEAL_MARGIN = 14;

export interface HallPageStyle {
  readonly title: string;
  readonly level: number;
  /** Replaces the badge's usual "壹级". */
  readonly levelCaption?: string;
  /** Stands above the list, beside the badge. */
  readonly header?: Item;
}

/** The page of the main hall or of a peak's hall: its title and level badge over one scrolling list of sections. */
export function hallPage(panel: GameNode, style: HallPageStyle, sections: readonly Item[]): Scroller {
  let list!: Scroller;
  page(panel, { gap: 8 }, [
    style.header ?? spacer(BADGE_DEPTH),
    grow(slot => {
      list = scrollColumn(slot, { gap: 26, padding: { top: 14, bottom: 10 } }, sections);
    }),
  ]);
  panelTitle(panel, style.title, getTitleY(panel.height));
  hangLevelBadge(panel, style.level, style.levelCaption);
  return list;
}

/** Scrolls no further than it takes to show the whole section, or its top if it is taller than the list. */
export function revealSection({ view, content, node }: Scroller, section: GameNode): void {
  const topEdge = section.toWorld(0, section.height / 2);
  const top = -content.toLocal(topEdge.x, topEdge.y).y;
  const lowest = top + section.height + REVEAL_MARGIN - node.height;
  view.scrollTo({ y: clamp(view.getOffset().y, lowest, top) }, REVEAL_SECONDS);
}
