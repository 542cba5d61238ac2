/*
 * Handles the player's choice of who enters a realm, with the clock stopped until it is made.
 * requireDecision takes the pause and records it under the opening, and chooseEntrants either
 * starts the training or sends the party home. Each way out has to go through releaseDecision, or
 * the clock stays stopped.
 */
import { type ActionResult, refuse, succeed } from '../../base/ActionResult';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { beginReturn, listAvailableMembers } from './parties';
import { realmChanges } from './realmState';
import type {
  SecretRealmNotice,
  SecretRealmOpening,
  SecretRealmParty,
  SecretRealmRound,
} from './SecretRealm';
import { beginTraining } from './training';
import {
  canEnterSecretRealm,
  getOpeningEnd,
  getSecretRealmCeiling,
  isEntryDecisionOpen,
} from './WorldSecretRealmRules';

/** The choices that the player must make before the clock may go on. */
const getDecisions = perSave(
  () => new Map<SecretRealmOpening, { notice: SecretRealmNotice; releasePause: () => void }>(),
);

export function listRequiredDecisions(): SecretRealmNotice[] {
  return [...getDecisions().values()].map(({ notice }) => notice);
}

export function isDecisionHeld(opening: SecretRealmOpening): boolean {
  return getDecisions().has(opening);
}

export function releaseDecision(opening: SecretRealmOpening): void {
  // Does nothing for an opening without a held choice, so callers needn't check. The pause is
  // released before the entry goes, as the entry holds the only callback for it.
  getDecisions().get(opening)?.releasePause();
  getDecisions().delete(opening);
}

/** The members who could enter at the ranking and still can. */
export function listPossibleEntrants(
  { realm, opening }: SecretRealmRound,
  party: SecretRealmParty,
): DiscipleRecord[] {
  const ceiling = getSecretRealmCeiling(realm, opening);
  return listAvailableMembers(party).filter(
    member => party.eligibleIds?.includes(member.id) && canEnterSecretRealm(member, ceiling),
  );
}

function closeDecision(opening: SecretRealmOpening): void {
  opening.decisionAcknowledged = true;
  releaseDecision(opening);
}

/** The party waits at the entrance and leaves with the others. */
function forgoEntry(round: SecretRealmRound, party: SecretRealmParty, summary: string): void {
  beginReturn(party, getOpeningEnd(round), summary);
  closeDecision(round.opening);
}

/** Holds the clock for the sect's choosing party, or sends it home if it has no choice. Returns whether it did either. */
export function requireDecision(round: SecretRealmRound, party: SecretRealmParty): boolean {
  const isOpen = isEntryDecisionOpen(round, GameTimeService.getExactMonth());
  if (!isOpen || listPossibleEntrants(round, party).length === 0) {
    forgoEntry(round, party, '未完成本轮统一入境，随本轮队伍返宗');
    return true;
  }
  // A second pause would overwrite the callback of the first, which could then never be released.
  if (isDecisionHeld(round.opening)) return false;
  getDecisions().set(round.opening, {
    notice: { ...round, kind: 'decision' },
    releasePause: GameTimeService.acquirePause('secret realm entry'),
  });
  return true;
}

export function chooseEntrants(
  round: SecretRealmRound,
  party: SecretRealmParty,
  memberIds: readonly string[],
): ActionResult {
  // Used when no choice is possible any more: the answer is a refusal, yet the party has changed,
  // so listeners are told. The plain refusals further down change nothing and leave the choice
  // open for another try.
  const giveUp = (summary: string, reason: string) => {
    forgoEntry(round, party, summary);
    realmChanges.notify();
    return refuse(reason);
  };
  if (!isEntryDecisionOpen(round, GameTimeService.getExactMonth())) {
    return giveUp('已错过本轮统一入境，随本轮队伍返宗', '本轮入境已结束，不能补进入境');
  }
  const possibleIds = listPossibleEntrants(round, party).map(({ id }) => id);
  if (possibleIds.length === 0) {
    return giveUp('已无符合入境条件的成员，随本轮队伍返宗', '已无符合入境条件的成员，队伍将随本轮返宗');
  }
  // Repeated ids count once, so a, a, b fills two slots and not three.
  const ids = [...new Set(memberIds)];
  // A party without slots gets 0, which refuses any selection.
  const { slots = 0 } = party;
  if (ids.length === 0 || ids.length > slots) return refuse(`请选择1～${slots}名入境成员`);
  // One member who no longer qualifies refuses the whole selection, and nobody enters.
  if (!ids.every(id => possibleIds.includes(id))) return refuse('成员境界或当前状态已变化，请重新选择');
  // Training starts before the pause is released, so the clock doesn't resume with the party still
  // choosing.
  beginTraining(round, party, ids);
  closeDecision(round.opening);
  realmChanges.notify();
  return succeed();
}
