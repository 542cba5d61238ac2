/*
 * Estimates how an attack on a cell would go, by first working out who would defend it and then
 * letting the combat estimate weigh both sides. Land of a known force is met by those whom the
 * stronghold service expects, given the party's formation power and its months of travel. Other
 * land is held by the combat-ready members of its local controller. A full attack is the same
 * forecast, with its travel time taken from a round-trip estimate.
 */
import { findTeamPlate } from '../../catalogs/recipes/ArrayPlateCatalog';
import { type CombatOutlook, estimateCombatChance } from '../../combat/estimateCombatChance';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { calculateTeamFormationPower } from '../../members/stats/TeamFormationService';
import type { RoundTrip } from '../../tasks/dispatch/travel';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { WorldCell } from '../../world/cells/WorldCell';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../world/forces/ForceTerritoryService';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { ForceStrongholdDefenseService } from './ForceStrongholdDefenseService';

/** A team that could set out now. */
export interface Party extends Pick<RoundTrip, 'outboundMonths'> {
  readonly members: readonly DiscipleRecord[];
  readonly teamFormationTemplateId?: string | null;
}

export interface ConquestForecast {
  /** Those whom the party will meet. */
  readonly defenders: readonly DiscipleRecord[];
  readonly outlook: CombatOutlook;
}

/** Whether the cell is the headquarters of the force that owns it. */
export function isForceSeat({ id, owner }: WorldCell): boolean {
  // For an owner without a headquarters the left side is undefined, which equals no cell id, so
  // the answer is false.
  return ForceTerritoryService.getForceHeadquartersLocation(owner)?.cellId === id;
}

/** Without a party, all those who could come to defend the cell. */
export function listDefenders({ id, owner }: WorldCell, party?: Party): DiscipleRecord[] {
  // The party plays no part in this branch: a local controller's roster is the same however strong
  // or distant the attackers are. Land without a controller gives an empty list, not null.
  if (!getForceDefinition(owner)) {
    const roster = WorldNpcGenerator.getExistingLocalController(id)?.members ?? [];
    return roster.filter(WorldNpcGenerator.isLocalControllerMemberCombatReady).map(each => each.disciple);
  }
  // Infinity for both the power and the months lifts the limits that a real party would set.
  if (!party) return ForceStrongholdDefenseService.listExpectedDefenders(id, Infinity, Infinity);
  const { members, teamFormationTemplateId, outboundMonths } = party;
  const power = calculateTeamFormationPower(members, findTeamPlate(teamFormationTemplateId));
  return ForceStrongholdDefenseService.listExpectedDefenders(id, power, outboundMonths);
}

export function forecastConquest(cell: WorldCell, party: Party): ConquestForecast {
  const { members, teamFormationTemplateId } = party;
  const defenders = listDefenders(cell, party);
  const outlook = estimateCombatChance(members, defenders, {
    locationId: cell.id,
    teamFormationTemplateId,
    enemyForceId: getForceDefinition(cell.owner)?.id,
  });
  return { defenders, outlook };
}

/** For an attack from the headquarters by everybody available. Null if there is nobody. */
export function forecastFullAttack(
  cell: WorldCell,
  members: readonly DiscipleRecord[] = TaskDispatchService.listAvailableMembers(),
): ConquestForecast | null {
  // A missing trip is passed on as a null forecast, so callers have to allow for it.
  const trip = TaskDispatchService.estimateRoundTripMonths(cell.id, members);
  return trip && forecastConquest(cell, { members, ...trip });
}
