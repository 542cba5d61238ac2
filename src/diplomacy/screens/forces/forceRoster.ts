/*
 * Puts the posts of a force into words, one row of name and value for each. The living members are
 * listed once, matched by post id to the posts of the force's type, and worded by the post's place
 * in that list. The closing total counts the living, whether or not their post has a row.
 */
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import {
  getForceRosterPositionRoles,
  getPostName,
  isForceRosterPositionRequired,
} from '../../../world/rosters/ForcePosts';
import { type ForceRosterMember, isLivingMember } from '../../../world/rosters/ForceRosterMember';

/** The second post of every force is its head's. */
const HEAD_SLOT = 1;

export function listLivingMembers({ id }: ForceDefinition): ForceRosterMember[] {
  return ForceKnowledgeService.getForceMembers(id).filter(isLivingMember);
}

/** The nine posts of a force with their holders, followed by the head count. */
export function describePosts(force: ForceDefinition): { name: string; value: string }[] {
  const members = listLivingMembers(force);
  const describeHolders = (postId: string, slot: number) => {
    if (members.length === 0) return slot === 0 ? '职位成员待生成' : '—';
    // The post in the roster entry comes first. The disciple's own post stands in when the entry
    // has null or none.
    const holders = members.filter(
      ({ positionId, disciple }) => (positionId ?? disciple.position) === postId,
    );
    if (holders.length === 0) return isForceRosterPositionRequired(force, postId) ? '待补任' : '未设';
    // Slots count from 0, so slot 1 shows a name and the others a number.
    return slot === HEAD_SLOT ? holders[0].disciple.name : `${holders.length}人`;
  };
  return [
    ...getForceRosterPositionRoles(force.type).map(({ positionId, identity }, slot) => ({
      name: getPostName(positionId, identity),
      value: describeHolders(positionId, slot),
    })),
    { name: '总人数', value: members.length > 0 ? `${members.length}人` : '—' },
  ];
}
