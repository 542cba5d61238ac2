/*
 * Keeps the required posts of forces filled when their holders die or are missing. For each force
 * that isn't defeated, it counts the living holders of each post and goes through the posts from
 * the top. An empty required post goes to the best member who can leave their own post without
 * emptying it below its need. The counts are updated after each move, so later posts see the
 * earlier ones.
 */
import { compareNames } from '../../base/collation';
import type { GameSave } from '../../core/save/GameSave';
import { calculateDiscipleCombatPower } from '../../members/stats/CombatPowerService';
import { type ForceDefinition, getForceDefinition } from '../forces/ForceCatalog';
import { getForceRosterPositionRoles } from './ForcePosts';
import { listForceDefinitions } from './ForceRosterGenerator';
import { type ForceRosterMember, isLivingMember } from './ForceRosterMember';

function getPost({ positionId, disciple }: ForceRosterMember): string | null {
  // An empty string counts as no post here, so it falls through to the disciple's own position.
  return positionId || disciple.position || null;
}

function isDefeated(save: GameSave, forceId: string): boolean {
  return save.world.forceRuntimeById?.[forceId]?.status === 'defeated';
}

/** Compares strength, then prestige. Combat power is costly, so it is computed only when the realms are equal. */
function compareMerit({ disciple: a }: ForceRosterMember, { disciple: b }: ForceRosterMember): number {
  // A negative result puts the first member ahead. The ids come last so that full ties don't
  // depend on roster order.
  return (
    b.realm - a.realm ||
    calculateDiscipleCombatPower(b) - calculateDiscipleCombatPower(a) ||
    b.prestige - a.prestige ||
    b.age - a.age ||
    compareNames(a.id, b.id)
  );
}

function refillPosts(force: ForceDefinition, roster: readonly ForceRosterMember[]): boolean {
  const roles = getForceRosterPositionRoles(force.type);
  const living = roster.filter(isLivingMember);
  const holders = new Map<string, number>();
  const count = (post: string | null, change: number) => {
    if (post) holders.set(post, (holders.get(post) ?? 0) + change);
  };
  for (const member of living) count(getPost(member), 1);

  const needed = new Map(roles.map(role => [role.positionId, force.level >= role.requiredFromLevel ? 1 : 0]));
  const getSlot = (member: ForceRosterMember) => {
    const slot = roles.findIndex(role => role.positionId === getPost(member));
    return slot < 0 ? roles.length : slot;
  };
  // The only holder of a required post must stay, but a second holder may go, as may the holder of
  // a post not required at this level. Members without a post are never chosen.
  const canBeSpared = (member: ForceRosterMember) => {
    const post = getPost(member);
    return post !== null && holders.get(post)! > (needed.get(post) ?? 0);
  };

  let changed = false;
  for (const [slot, { positionId, identity }] of roles.entries()) {
    if (!needed.get(positionId) || holders.get(positionId)) continue;
    // Moving up is preferred to moving down, even if the member moving down would be stronger.
    const isPromotion = (member: ForceRosterMember) => Number(getSlot(member) > slot);
    const [successor] = living
      .filter(canBeSpared)
      .sort((a, b) => isPromotion(b) - isPromotion(a) || compareMerit(a, b));
    if (!successor) continue;
    // Must come before the new post is written, or the old post would keep a holder it has lost.
    count(getPost(successor), -1);
    count(positionId, 1);
    successor.positionId = positionId;
    successor.disciple.position = positionId;
    successor.disciple.identity = identity;
    changed = true;
  }
  return changed;
}

/** Fills every required post of a force. Returns whether any member changed post. */
export function maintainForceRosterPositionsInSave(save: GameSave, forceId?: string): boolean {
  let changed = false;
  for (const force of forceId === undefined ? listForceDefinitions() : [getForceDefinition(forceId)]) {
    if (!force) continue;
    const roster = save.world.forceRosters?.[force.id];
    if (!roster?.length || isDefeated(save, force.id)) continue;
    if (refillPosts(force, roster)) changed = true;
  }
  return changed;
}
