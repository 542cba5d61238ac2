/*
 * Strips one id from three places in the world state: the injured list of the member's force, its
 * defence deployments and its side of unfinished wars. The world is changed in place, but each
 * affected id list is replaced by a filtered copy. `membersById` serves only to recompute the
 * power of a deployment that lost someone.
 */
import { sumPower } from '../../members/stats/CombatPowerService';
import { type ForceRosterMember, isLivingMember } from '../../world/rosters/ForceRosterMember';
import type { WorldState } from '../../world/WorldState';

/** Takes a dead member off the force's list of the injured and out of its detachments and armies in the field. */
export function removeDeadFromActiveGroups(
  world: WorldState,
  { forceId, disciple: { id: deadId } }: ForceRosterMember,
  membersById: ReadonlyMap<string, ForceRosterMember>,
): void {
  const withoutDead = (ids: readonly string[]) => ids.filter(id => id !== deadId);

  const injured = world.injuredForceMemberIdsByForce;
  if (injured[forceId]) injured[forceId] = withoutDead(injured[forceId]);

  for (const deployment of Object.values(world.forceDefenseDeployments)) {
    if (deployment.forceId !== forceId || !deployment.memberIds.includes(deadId)) continue;
    deployment.memberIds = withoutDead(deployment.memberIds);
    // Ids without a known member and other members who have died add no power, though their ids
    // stay in the deployment.
    const survivors = deployment.memberIds.flatMap(id => membersById.get(id) ?? []).filter(isLivingMember);
    deployment.power = sumPower(survivors.map(({ disciple }) => disciple));
  }

  for (const war of Object.values(world.npcWars)) {
    if (war.status === 'resolved' || war.status === 'cancelled') continue;
    for (const side of ['attacker', 'defender'] as const) {
      if (war[`${side}ForceId`] !== forceId) continue;
      const survivors = withoutDead(war[`${side}MemberIds`]);
      war[`${side}MemberIds`] = survivors;
      if (war[`${side}LeaderId`] === deadId) war[`${side}LeaderId`] = survivors[0] ?? '';
    }
  }
}
