import type { Graphics } from '../../engine';
import { FAMILY_COLORS } from './familyCard';
import { FAMILY_CARD_HEIGHT, type FamilyTreeLayout } from './MemberFamilyTreeModel';

const THICKNESS = 4;
const OTHER_LINE_COLOR = 0xbcad90;
/** Neighbouring unions of one generation take turns at these distances below the cards, so their bars don't merge. */
const BAR_DROPS = [24, 34, 44];

/** Joins the parents of each union with a bar from which their children hang. The centre's lines are gold. */
export function drawFamilyLines(drawing: Graphics, { people, unions, centerKey }: FamilyTreeLayout): void {
  const byKey = new Map(people.map(person => [person.key, person]));
  const unionCounts = new Map<number, number>();
  const bars = unions.map(({ parents, children }) => {
    const { generation, y } = byKey.get(parents[0])!;
    const count = unionCounts.get(generation) ?? 0;
    unionCounts.set(generation, count + 1);
    return {
      keys: [...parents, ...children],
      y: y - FAMILY_CARD_HEIGHT / 2 - BAR_DROPS[count % BAR_DROPS.length],
    };
  });

  // Gold is drawn last, so that it stays whole where lines cross.
  for (const isGold of [false, true]) {
    for (const bar of bars.filter(({ keys }) => keys.includes(centerKey) === isGold)) {
      const cards = bar.keys.map(key => byKey.get(key)!);
      const xs = cards.map(({ x }) => x);
      drawing.moveTo(Math.min(...xs), bar.y).lineTo(Math.max(...xs), bar.y);
      for (const { x, y } of cards) {
        drawing.moveTo(x, bar.y).lineTo(x, y - (Math.sign(y - bar.y) * FAMILY_CARD_HEIGHT) / 2);
      }
      drawing.stroke(isGold ? FAMILY_COLORS.center : OTHER_LINE_COLOR, THICKNESS);
    }
  }
}
