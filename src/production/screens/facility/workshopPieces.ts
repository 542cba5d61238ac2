import type { Color, GameNode } from '../../../engine';
import {
  type Build,
  button,
  column,
  fixed,
  grow,
  type Item,
  page,
  palette,
  pin,
  summaryStrip,
  tag,
  text,
} from '../../../ui';

/** The heights of the painted card's title band and of the room under its rule. */
const TITLE_HEIGHT = 36;
const FOOTER_HEIGHT = 96;

export interface WorkshopCard {
  readonly title: string;
  readonly isSelected: boolean;
  readonly isLocked: boolean;
  readonly painting: Build;
  readonly footer: readonly Item[];
  /** In the corner of the painting. */
  readonly badge?: string | null;
  readonly badgeColor?: Color;
}

export function workshopPage(panel: GameNode, items: readonly Item[]): void {
  page(panel, { gap: 8, padding: { top: 130, bottom: 34, x: 44 } }, items);
}

/** The building's figures, and the button that opens its upgrade. */
export function workshopHeader(
  parent: GameNode,
  facts: readonly string[],
  caption: string,
  openUpgrade: () => void,
): void {
  summaryStrip(parent, facts, {
    background: 'workshopStrip',
    height: 104,
    gap: 8,
    padding: { left: 18, right: 12, y: 24 },
    trailing: slot => button(slot, caption, openUpgrade, { name: 'UpgradeRoom', width: 168, size: 28 }),
  });
}

/** Fills a node of the card's size. */
export function workshopCard(card: GameNode, content: WorkshopCard): void {
  const background = content.isSelected ? 'workshopCardChosen' : 'workshopCard';
  const color = content.isLocked ? palette.inkSoft : palette.ink;
  column(card, { background, padding: { top: 13, bottom: 14, x: 16 } }, [
    fixed(TITLE_HEIGHT, slot => text(slot, content.title, { style: 'detail', bold: true, color })),
    grow(content.painting),
    fixed(FOOTER_HEIGHT, slot => column(slot, { gap: 3, justify: 'center' }, content.footer)),
  ]);
  if (content.badge) pin(tag(card, content.badge, content.badgeColor), { top: 56, left: 16 });
}
