/*
 * Runs the training of a party's entrants from start to settlement. beginTraining stores a
 * forecast per entrant in party.rewards, and settleTraining later turns each forecast into a real
 * gain before sending the party home. The applied flag on a reward links the two and stops a
 * second payment.
 */
import { refreshSpeed } from '../../growth/cultivation/CultivationSpeed';
import { refreshBoneRootDerivedValues } from '../../growth/pills/spiritRootPills';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DISCIPLE_ATTRIBUTE_CAP } from '../../members/stats/DiscipleAttributeRules';
import { beginReturn, listAvailableMembers, setLocation } from './parties';
import type { SecretRealmParty, SecretRealmRound, SecretRealmTrainingReward } from './SecretRealm';
import {
  getOpeningEnd,
  getSecretRealmCeiling,
  listAppliedRewards,
  secretRealmGrowth,
} from './WorldSecretRealmRules';

/** The gains are fixed now and written to the members when the training ends. */
export function beginTraining(round: SecretRealmRound, party: SecretRealmParty, entrantIds: string[]): void {
  const { realm, opening } = round;
  // Chosen ids that are no longer available get no reward row, though party.entrantIds keeps the
  // list as given.
  const entrants = listAvailableMembers(party).filter(({ id }) => entrantIds.includes(id));
  party.entrantIds = entrantIds;
  party.state = 'training';
  party.trainingEndsAt = getOpeningEnd(round);
  party.rewards = entrants.map(member => {
    const before = member[realm.attribute];
    const gain = secretRealmGrowth(before, getSecretRealmCeiling(realm, opening));
    return { memberId: member.id, memberName: member.name, before, gain, after: before + gain };
  });
  setLocation(party, entrants, `修炼·${realm.name}`);
}

function applyReward(
  { realm, opening }: SecretRealmRound,
  reward: SecretRealmTrainingReward,
  member: DiscipleRecord,
): void {
  // The growth is computed from the value at the start but added to the present one. With 50
  // before, a growth of 10 and 53 now, the result is 63; under a cap of 60 it would be 60, with a
  // gain of 7.
  const current = member[realm.attribute];
  const planned = secretRealmGrowth(reward.before, getSecretRealmCeiling(realm, opening));
  reward.after = Math.min(DISCIPLE_ATTRIBUTE_CAP, current + planned);
  reward.gain = reward.after - current;
  member[realm.attribute] = reward.after;
  // Set before the refreshes, so that an error in them cannot lead to the attribute being raised
  // again.
  reward.applied = true;
  if (realm.attribute === 'boneRoot') refreshBoneRootDerivedValues(member, () => 0.5);
  refreshSpeed(member);
}

/** An entrant who has fallen, been injured or left gets nothing. */
export function settleTraining(round: SecretRealmRound, party: SecretRealmParty): void {
  const members = listAvailableMembers(party);
  for (const reward of party.rewards ?? []) {
    const member = members.find(({ id }) => id === reward.memberId);
    // Caught per reward, so one failure neither costs the other members their gains nor keeps the
    // party from returning.
    try {
      if (member && !reward.applied) applyReward(round, reward, member);
    } catch (error) {
      console.error('[WorldSecretRealm] 洗练结算中断，已领取收益保留', error);
    }
  }
  const summary = `本轮${listAppliedRewards(party).length}名成员完成洗炼，护道成员合队返宗`;
  beginReturn(party, getOpeningEnd(round), summary);
}
