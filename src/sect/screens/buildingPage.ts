import type { GameNode } from '../../engine';
import { type Build, grow, type Item, levelBadge, page, row } from '../../ui';
import { BuildingRepository } from '../buildings/BuildingRepository';

const BADGE = { fromLeft: 98, fromTop: 132, room: 122 };

/** Hangs the level badge from the left end of the painted title band. */
export function hangLevelBadge(panel: GameNode, level: number, caption?: string): void {
  levelBadge(panel, level, BADGE.fromLeft - panel.width / 2, panel.height / 2 - BADGE.fromTop, caption);
}

/** The page of a building's panel: its level badge beside a header at least 66 high, and the items below both. */
export function buildingPage(
  panel: GameNode,
  buildingId: string,
  header: Build,
  items: readonly Item[],
): void {
  page(panel, {}, [slot => row(slot, { padding: { left: BADGE.room } }, [grow(header)]), ...items]);
  hangLevelBadge(panel, BuildingRepository.getLevel(buildingId));
}
