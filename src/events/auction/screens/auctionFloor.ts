import { getItemDefinition } from '../../../catalogs/items/ItemCatalog';
import { itemIconView } from '../../../catalogs/screens/itemIconView';
import { scriptureIconView } from '../../../catalogs/screens/library/scriptureIconView';
import { getScriptureDefinition } from '../../../catalogs/scriptures/ScriptureCatalog';
import { type GameNode, tween } from '../../../engine';
import { addPiece, gradeColor, palette, picture, shape, text } from '../../../ui';
import { AUCTION_FLOOR } from '../../../ui/places/auctionFloor';
import type { AuctionLot } from '../AuctionEvent';
import { LOT_KIND_NAMES } from './auctionTexts';

/** How much of its grade's colour the backdrop of an icon takes. */
const GRADE_WASH = 0.22;
/** The share of its round backdrop that an icon takes. */
const ICON_SHARE = 0.68;

/** The painting of the hall. Its children stand on it. */
export function auctionFloor(parent: GameNode): GameNode {
  const { width, height } = AUCTION_FLOOR;
  const node = addPiece(parent, 'AuctionFloor', {}, width, height);
  picture(node, 'textures/world/auction/auction_floor', {
    width,
    height,
    fallback: drawing => drawing.roundRect(-width / 2, -height / 2, width, height, 12).fill(palette.bark),
  });
  return node;
}

/** A lot's icon on a disc in its grade's colour. */
export function lotIcon(parent: GameNode, { kind, itemId, grade }: AuctionLot, diameter: number): GameNode {
  const node = addPiece(parent, 'LotIcon', {}, diameter, diameter);
  shape(node, drawing =>
    drawing
      .circle(0, 0, diameter / 2)
      .fill(palette.paper)
      .fill(gradeColor(grade), GRADE_WASH)
      .stroke(gradeColor(grade), Math.max(2, diameter / 44)),
  );
  const size = diameter * ICON_SHARE;
  const scripture = kind === 'scripture' && getScriptureDefinition(itemId);
  const item = kind !== 'scripture' && getItemDefinition(itemId);
  if (scripture) scriptureIconView(node, scripture, size);
  else if (item) itemIconView(node, item, size);
  else text(node, LOT_KIND_NAMES[kind][0], { size: size * 0.7, color: gradeColor(grade), bold: true });
  return node;
}

export function hammer(parent: GameNode, size: number): GameNode {
  return picture(parent, 'textures/world/auction/auction_hammer_v1', { width: size, height: size }).node;
}

/** Swings from the angle `from` through `to` back to rest. */
export function swing(node: GameNode, from: number, to: number, delay = 0): void {
  node.angle = from;
  tween(node).delay(delay).to(0.1, { angle: to }, 'quadIn').to(0.1, { angle: 0 }).start();
}

/** Grows from the scale `from` through `peak` to `rest`. */
export function pulse(node: GameNode, { from = 1, peak = 1, rest = 1, delay = 0 }): void {
  node.setScale(from);
  tween(node)
    .delay(delay)
    .to(0.12, { scaleX: peak, scaleY: peak }, 'quadOut')
    .to(0.12, { scaleX: rest, scaleY: rest })
    .start();
}

export function fadeIn(node: GameNode, delay = 0): void {
  node.opacity = 0;
  tween(node).delay(delay).to(0.18, { opacity: 255 }).start();
}
