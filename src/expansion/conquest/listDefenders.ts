import { listForceMembers } from '../../diplomacy/wars/sides';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { isFit } from '../../members/membership';
import type { WorldCell } from '../../world/cells/WorldCell';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';

/** Everybody who can fight for the holder of a cell. How many of a force's members will come depends on the attack. */
export function listDefenders({ id, owner }: WorldCell): DiscipleRecord[] {
  if (getForceDefinition(owner)) return listForceMembers(owner).filter(isFit);
  const roster = WorldNpcGenerator.getExistingLocalController(id)?.members ?? [];
  return roster.filter(WorldNpcGenerator.isLocalControllerMemberCombatReady).map(each => each.disciple);
}
