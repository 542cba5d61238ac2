/*
 * Hands the roster of a fallen force to its conqueror. The living are re-registered under the new
 * force and joined to its roster, while the dead remain in the old one. Then references to the
 * leavers are cleared from the old force's parties and map groups, and the list of injured follows
 * them. The world and its member records are changed in place, and both forces are announced as
 * changed once everything is consistent.
 */
import { GameTimeService } from '../../../core/time/GameTimeService';
import { notifyNpcRosterChanged } from '../../../members/npc/NpcGrowthRules';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { getForceRosterPositionRoles } from '../../../world/rosters/ForcePosts';
import { type ForceRosterMember, isLivingMember } from '../../../world/rosters/ForceRosterMember';
import type { WorldState } from '../../../world/WorldState';

/** The member starts at the conqueror's lowest post, without the task that the old force gave. */
function enlist(member: ForceRosterMember, conqueror: ForceDefinition, defeatedId: string): void {
  const { disciple } = member;
  // The last post in the list for the conqueror's type. If the list is empty, the entry's post
  // becomes null and the disciple keeps the old identity and position.
  const post = getForceRosterPositionRoles(conqueror.type).at(-1);
  member.annexedFromForceId = defeatedId;
  member.annexedAtMonth = GameTimeService.totalMonths;
  member.joinedAtMonth = GameTimeService.totalMonths;
  member.forceId = conqueror.id;
  member.positionId = post?.positionId ?? null;
  if (post) {
    // Must come before the next line, which overwrites the identity.
    disciple.previousIdentity = disciple.identity;
    disciple.identity = post.identity;
    disciple.position = post.positionId;
  }
  disciple.location = `${conqueror.name}驻地`;
  disciple.currentTask = null;
  // With the task gone, nobody can still be out on it. Other states stay, and the injured must
  // keep theirs because they are collected by status afterwards.
  if (disciple.status === 'out') disciple.status = 'idle';
}

/** Parties and map groups look their members up in their own force's roster, where the living no longer are. */
function leaveParties(world: WorldState, defeatedId: string, leaverIds: ReadonlySet<string>): void {
  const openings = world.secretRealms?.realms.flatMap(realm => realm.openings) ?? [];
  for (const party of openings.flatMap(({ parties }) => parties)) {
    if (party.forceId === defeatedId) party.memberIds = party.memberIds.filter(id => !leaverIds.has(id));
  }
  for (const group of Object.values(world.wildNpcGroups ?? {})) {
    if (group.sourceForceId !== defeatedId) continue;
    group.members = group.members.filter(({ disciple }) => !leaverIds.has(disciple.id));
  }
}

/** Moves the living members of a fallen force to the conqueror, and returns their number. The dead stay behind. */
export function annexRoster(world: WorldState, conqueror: ForceDefinition, defeatedId: string): number {
  const { forceRosters: rosters, injuredForceMemberIdsByForce: injuredIds } = world;
  if (!rosters) return 0;
  const own = rosters[conqueror.id] ?? [];
  const ownIds = new Set(own.map(({ disciple }) => disciple.id));
  const defeated = rosters[defeatedId] ?? [];
  const survivors = defeated.filter(isLivingMember);
  // A member whose id the conqueror already lists isn't added twice or counted. If 5 survive and 1
  // is already there, 4 are moved and the result is 4.
  const moved = survivors.filter(({ disciple }) => !ownIds.has(disciple.id));
  for (const member of moved) enlist(member, conqueror, defeatedId);
  rosters[conqueror.id] = [...own, ...moved];
  rosters[defeatedId] = defeated.filter(member => !isLivingMember(member));
  // Takes all survivors and not just those moved, because the ones skipped as duplicates have left
  // the old roster too.
  leaveParties(world, defeatedId, new Set(survivors.map(({ disciple }) => disciple.id)));

  const injured = moved.flatMap(({ disciple }) => (disciple.status === 'injured' ? disciple.id : []));
  // The set keeps an id from being listed twice, and without injured newcomers no list is created.
  if (injured.length > 0)
    injuredIds[conqueror.id] = [...new Set([...(injuredIds[conqueror.id] ?? []), ...injured])];
  delete injuredIds[defeatedId];
  notifyNpcRosterChanged(conqueror.id);
  notifyNpcRosterChanged(defeatedId);
  return moved.length;
}
