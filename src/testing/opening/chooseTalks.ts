import { WorldConquestCenter } from '../../expansion/conquest/WorldConquestCenter';
import { WORLD_LOCAL_NEGOTIATION_APPROACHES } from '../../expansion/conquest/WorldLocalNegotiationRules';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { NO_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { worldSection } from '../../world/WorldSection';

export interface Talks {
  readonly cell: WorldCell;
  readonly envoy: DiscipleRecord;
  readonly approach: (typeof WORLD_LOCAL_NEGOTIATION_APPROACHES)[number];
  /** In percent. */
  readonly chance: number;
}

/** In percent. A player who is refused has to wait for years, so a smaller chance isn't worth the journey. */
const LEAST_CHANCE = 20;

/** The land next to the sect's that nobody owns. Like a look at it on the map, this creates its controllers. */
export function listUnownedBorderCells(): WorldCell[] {
  const cells = WorldMapCellData.shared!;
  return worldSection.state.revealedCellIds
    .flatMap(id => cells.getCellById(id) ?? [])
    .filter(cell => cell.owner === NO_OWNER && WorldConquestCenter.isAdjacentToPlayerTerritory(cells, cell))
    .filter(cell => WorldNpcGenerator.getOrCreateLocalController(cells, cell) !== null);
}

/** How a player would try to win the sect's first new cell: by the likeliest talks that the sect can pay for. */
export function chooseTalks(isInView: (cell: WorldCell) => boolean = () => true): Talks | null {
  const getSkill = (member: DiscipleRecord) => getEffectiveDiscipleSkill(member, 'waiwu');
  const [envoy] = TaskDispatchService.listAvailableMembers().sort((a, b) => getSkill(b) - getSkill(a));
  if (!envoy) return null;
  const [best] = listUnownedBorderCells()
    .filter(({ id }) => TaskDispatchService.getWorldLocalNegotiationUnavailableReason(id) === null)
    .filter(isInView)
    .flatMap(cell =>
      WORLD_LOCAL_NEGOTIATION_APPROACHES.flatMap(approach => {
        const preview = TaskDispatchService.getWorldLocalNegotiationPreview(cell.id, envoy.id, approach.id);
        const isAffordable = preview && preview.offerLingShi <= EconomyRepository.getLingShi();
        return isAffordable ? { cell, envoy, approach, chance: preview.successChance } : [];
      }),
    )
    .sort((a, b) => b.chance - a.chance);
  return best && best.chance >= LEAST_CHANCE ? best : null;
}
