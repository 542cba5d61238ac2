/*
 * Offers from the task board, split by completion mode, become either a team sent out or a
 * delivery of items, and running tasks are at times recalled. The team is chosen first and weighed
 * afterwards, so an offer can be drawn and still end in null, which the player counts as having
 * had no target.
 */
import { getEffectiveDiscipleSkill } from '../../src/members/stats/DiscipleEffectiveStats';
import { getSectTaskPrototype } from '../../src/tasks/catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../../src/tasks/catalog/SectTaskPrototype';
import { TaskAutoDispatchService } from '../../src/tasks/TaskAutoDispatchService';
import { TaskDispatchService } from '../../src/tasks/TaskDispatchService';
import type { BoardTaskEntry } from '../../src/tasks/TaskEntry';
import { TaskRepository } from '../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../src/tasks/WorldRealtimeCombatService';
import { type Move, type Outcome, type Random, withOneOf } from './Move';

/** The player wants this much more power than the board recommends. */
const SAFETY_MARGIN = 1.3;
/** How often a team is sent although it is too weak, so that fights are also lost. */
const RECKLESS_CHANCE = 0.05;
/**
 * Dropping some members at random varies the teams, and also makes some too weak for the offer.
 */
const PICK_CHANCE = 0.7;

/**
 * The assertion relies on the catalog knowing the prototype of each entry on the board.
 */
const getPrototype = ({ prototypeId }: BoardTaskEntry) => getSectTaskPrototype(prototypeId)!;

function listOffers(mode: SectTaskPrototype['completionMode']): BoardTaskEntry[] {
  return TaskRepository.listBoard().filter(offer => getPrototype(offer).completionMode === mode);
}

/** The ids of the strongest free members who qualify for the offer. */
export function chooseTeam(offer: BoardTaskEntry, isPicked = () => true): string[] {
  // The limit comes last, so a member who is passed over is replaced by the next. With a limit of
  // 3, and the first and third of six dropped, the second, fourth and fifth go.
  const { memberCountMax, skillRequirement: required } = getPrototype(offer);
  return TaskDispatchService.listAvailableMembers()
    .filter(member => !required || getEffectiveDiscipleSkill(member, required.skill) >= required.value)
    .filter(isPicked)
    .slice(0, memberCountMax)
    .map(({ id }) => id);
}

function sendTeam(random: Random, offer: BoardTaskEntry): Outcome {
  const memberIds = chooseTeam(offer, () => random() < PICK_CHANCE);
  // A recommended power of 1000 calls for 1300. An offer without one counts as 0.
  const isSafe =
    TaskDispatchService.getTeamCombatPower(memberIds) >= (offer.recommendedPower ?? 0) * SAFETY_MARGIN;
  // The empty team needs its own check, since a power of 0 would pass where nothing is
  // recommended.
  if (memberIds.length === 0 || !(isSafe || random() < RECKLESS_CHANCE)) return null;
  return TaskDispatchService.dispatch(offer.id, memberIds).ok;
}

export const COMMISSION_MOVES: readonly Move[] = [
  {
    name: 'send a team on a commission',
    timesPerYear: 6,
    play: random => withOneOf(random, listOffers('dispatch'), offer => sendTeam(random, offer)),
  },
  {
    name: 'deliver an order',
    timesPerYear: 3,
    play: random =>
      withOneOf(
        random,
        listOffers('item_delivery'),
        ({ id }) => TaskDispatchService.submitItemDelivery(id).ok,
      ),
  },
  {
    name: 'recall a team',
    timesPerYear: 0.3,
    // The active tasks aren't narrowed to commissions, so a party in a secret realm can be
    // recalled here too.
    play: random =>
      withOneOf(
        random,
        TaskRepository.listActive(),
        ({ id }) => WorldRealtimeCombatService.recallTask(id).ok,
      ),
  },
  {
    name: 'recall a member of a team',
    timesPerYear: 0.3,
    play: random =>
      withOneOf(random, TaskRepository.listActive(), task =>
        withOneOf(
          random,
          TaskDispatchService.listAttachedMembers(task),
          ({ id }) => WorldRealtimeCombatService.recallTaskMember(task.id, id).ok,
        ),
      ),
  },
  {
    name: 'switch the automatic dispatch',
    timesPerYear: 0.3,
    // The state is rolled anew, not toggled, so it often stays as it was.
    play: random => TaskAutoDispatchService.setEnabled(random() < 0.7).ok,
  },
  {
    name: 'lend presets to the automatic dispatch',
    timesPerYear: 0.1,
    play: random => TaskAutoDispatchService.setIncludeDianjiangMembers(random() < 0.5).ok,
  },
];
