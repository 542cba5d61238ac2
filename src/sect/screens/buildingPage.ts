import type { GameNode } from '../../engine';
import { type Build, grow, type Item, levelBadge, page, row } from '../../ui';
import { BuildingRepository } from '../buildings/BuildingRepository';

/** The badge hangs from the painted title band, beside the header. */
const BADGE = { fromLeft: 98, fromTop: 132, room: 122 };

/** The page of a building's panel: its level badge beside a header at least 66 high, and the items below both. */
export function buildingPage(
  panel: GameNode,
  buildingId: string,
  header: Build,
  items: readonly Item[],
): void {
  page(panel, {}, [slot => row(slot, { padding: { left: BADGE.room } }, [grow(header)]), ...items]);
  const level = BuildingRepository.getLevel(buildingId);
  levelBadge(panel, level, BADGE.fromLeft - panel.width / 2, panel.height / 2 - BADGE.fromTop);
}
