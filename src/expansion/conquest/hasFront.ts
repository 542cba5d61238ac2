import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { worldSection } from '../../world/WorldSection';
import { WorldConquestCenter } from './WorldConquestCenter';

/** Whether the sect can take land from a force in a war, if need be after exploring it. */
export function hasFront(forceId: string): boolean {
  const cells = WorldMapCellData.shared;
  if (!cells) return true;
  const { revealedCellIds, scoutedCellIds } = worldSection.state;
  const known = new Set([...revealedCellIds, ...scoutedCellIds]);
  const isReachable = WorldConquestCenter.createReachabilityQuery(cells);
  return cells.getCells().some(cell => cell.owner === forceId && known.has(cell.id) && isReachable(cell));
}
