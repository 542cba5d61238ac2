/*
 * Lists the diplomatic moves that an automated player can make, each with a yearly rate and a
 * function that plays it. A war or peace move first gathers the forces it could apply to, then
 * hands that list and an action to withOneOf, and the action's boolean tells whether it worked.
 * Candidates are gathered when the move is played, so nothing is remembered between moves.
 */
import { ForceDiplomacyService as Diplomacy } from '../../../src/diplomacy/ForceDiplomacyService';
import { WorldNpcWarfareService as Warfare } from '../../../src/diplomacy/WorldNpcWarfareService';
import { WORLD_NOTICES } from '../../../src/hud/notices/WorldNoticeTable';
import { findStoredGroup } from '../../../src/tasks/expeditions/defenders';
import { isKind } from '../../../src/tasks/kinds/isKind';
import { isTeamCommitted } from '../../../src/tasks/TaskEntry';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { ForceKnowledgeService } from '../../../src/world/forces/ForceKnowledgeService';
import { type Move, type Outcome, type Random, withOneOf } from '../Move';

function withKnownForce(
  random: Random,
  isOffered: (forceId: string) => boolean,
  act: (forceId: string) => boolean,
): Outcome {
  const forceIds = ForceKnowledgeService.listKnownForces().map(({ id }) => id);
  return withOneOf(random, forceIds.filter(isOffered), act);
}

/**
 * The offer has to be accepted before the player's wars with this force are cancelled, so a
 * missing or refused offer returns false and leaves those wars running.
 */
function buyPeace(forceId: string): boolean {
  const offer = Diplomacy.createPlayerPeaceOffer(forceId);
  if (!offer || !Diplomacy.acceptPlayerPeaceOffer(offer).ok) return false;
  Warfare.cancelPlayerWarsForPeace(forceId);
  return true;
}

/** The forces that the sect's armies march against or fight. */
function listAttackedForceIds(): string[] {
  // A task whose stored group or source force can't be found adds nothing. A force that two armies
  // attack is listed twice.
  return TaskRepository.getActiveRuntimeView()
    .filter(task => isKind(task, 'conquest') && isTeamCommitted(task))
    .flatMap(({ targetId }) => findStoredGroup(targetId)?.sourceForceId ?? []);
}

/** Returns whether there was a notice to answer. */
export function acknowledgeNotices(): boolean {
  let hasAcknowledged = false;
  // Asks for the next pending notice after each acknowledgement, so several of one kind are
  // answered in one call. The loop relies on acknowledge taking the notice out of what findPending
  // returns.
  for (const kind of WORLD_NOTICES) {
    // A notice without a route is a decision, which no acknowledgement ends.
    for (let notice = kind.findPending(); notice && kind.route(notice); notice = kind.findPending()) {
      kind.acknowledge(notice);
      hasAcknowledged = true;
    }
  }
  return hasAcknowledged;
}

export const DIPLOMACY_MOVES: readonly Move[] = [
  {
    // Every month, since a player cannot go on without answering them.
    name: 'acknowledge world notices',
    timesPerYear: 12,
    // Turns false into null, because having had no notice to answer is not a failed attempt.
    play: () => acknowledgeNotices() || null,
  },
  {
    name: 'declare war',
    timesPerYear: 0.02,
    play: random => withKnownForce(random, id => !Diplomacy.isAtWar(id), Diplomacy.declareWar),
  },
  {
    name: 'declare independence',
    timesPerYear: 0.05,
    play: random => withKnownForce(random, Diplomacy.isPlayerOverlord, Diplomacy.declareWar),
  },
  {
    name: 'buy peace',
    timesPerYear: 0.3,
    play: random => withKnownForce(random, Diplomacy.isAtWar, buyPeace),
  },
  {
    name: 'make peace while armies march',
    timesPerYear: 0.5,
    // Starts from the targets of committed conquest teams instead of the known forces at war;
    // buyPeace returns false where no offer can be made.
    play: random => withOneOf(random, listAttackedForceIds(), buyPeace),
  },
];
