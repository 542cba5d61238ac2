/*
 * Works through the task board: sends teams on commissions, delivers orders, and now and then
 * recalls people or changes the automatic dispatch. Offers come sorted by prestige, so the best
 * ones get first pick of the members. For each, the qualified members are cut down to the largest
 * team allowed, and that team's power decides whether anybody goes. The choice of a team is
 * exported, because other moves answer offers with it too.
 */
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { getEffectiveDiscipleSkill } from '../../../src/members/stats/DiscipleEffectiveStats';
import { getSectTaskPrototype } from '../../../src/tasks/catalog/SectTaskCatalog';
import type { SectTaskPrototype } from '../../../src/tasks/catalog/SectTaskPrototype';
import { TaskAutoDispatchService } from '../../../src/tasks/TaskAutoDispatchService';
import { TaskDispatchService } from '../../../src/tasks/TaskDispatchService';
import type { BoardTaskEntry } from '../../../src/tasks/TaskEntry';
import { TaskRepository } from '../../../src/tasks/TaskRepository';
import { WorldRealtimeCombatService } from '../../../src/tasks/WorldRealtimeCombatService';
import { type Move, type Outcome, type Random, withEach, withOneOf } from '../Move';
import { listCommissionMembers } from './spareMembers';

/** The player wants this much more power than the board recommends. */
const SAFETY_MARGIN = 1.3;
/** How often a team is sent although it is too weak, so that fights are also lost. */
const RECKLESS_CHANCE = 0.001;

/**
 * Each offer on the board must have a prototype in the catalogue; the callers read its fields
 * without a check.
 */
const getPrototype = ({ prototypeId }: BoardTaskEntry) => getSectTaskPrototype(prototypeId)!;

/** Those that bring the most prestige first. */
export function listOffers(mode: SectTaskPrototype['completionMode']): BoardTaskEntry[] {
  // The filter makes a new array, so sorting leaves the board's own list in its order.
  return TaskRepository.listBoard()
    .filter(offer => getPrototype(offer).completionMode === mode)
    .sort((a, b) => getPrototype(b).rewards.prestige - getPrototype(a).rewards.prestige);
}

/** The ids of the free members who qualify for the offer, the strongest first. */
function listQualified(offer: BoardTaskEntry, free: readonly DiscipleRecord[]): string[] {
  // Without a skill requirement everybody passes that filter. The current task is checked for each
  // offer because one list of free members serves the whole round, and some of them may have left
  // for an earlier offer. Filtering keeps the order, which the callers rely on.
  const { skillRequirement: required } = getPrototype(offer);
  return free
    .filter(member => !member.currentTask)
    .filter(member => !required || getEffectiveDiscipleSkill(member, required.skill) >= required.value)
    .map(({ id }) => id);
}

/** The strongest team that the offer allows. */
export function chooseTeam(
  offer: BoardTaskEntry,
  free: readonly DiscipleRecord[] = TaskDispatchService.listAvailableMembers(),
): string[] {
  // Takes the front of the list, so the team is the strongest only if the given members are sorted
  // by strength, strongest first.
  return listQualified(offer, free).slice(0, getPrototype(offer).memberCountMax);
}

/** The weakest member who is enough goes alone. */
function sendTeam(random: Random, offer: BoardTaskEntry, free: readonly DiscipleRecord[]): Outcome {
  // A recommended power of 1000 asks for 1300. An offer without one asks for 0, so any team will
  // do.
  const isSafe = (memberIds: string[]) =>
    TaskDispatchService.getTeamCombatPower(memberIds) >= (offer.recommendedPower ?? 0) * SAFETY_MARGIN;
  const strongest = chooseTeam(offer, free);
  // The chance is drawn only for a team that is too weak. An empty team is never sent, however
  // reckless the draw.
  if (strongest.length === 0 || !(isSafe(strongest) || random() < RECKLESS_CHANCE)) return null;
  // Searches from the weak end. If 1300 is needed and the members have 2000, 1500 and 900, the one
  // with 1500 goes and the strongest stays free for later offers. If nobody is enough alone, the
  // whole team goes.
  const alone = listQualified(offer, free).findLast(id => isSafe([id]));
  return TaskDispatchService.dispatch(offer.id, alone ? [alone] : strongest).ok;
}

/** Commissions are the only steady source of prestige. */
export const COMMISSION_MOVES: readonly Move[] = [
  {
    name: 'send teams on commissions',
    timesPerYear: 12,
    play(random) {
      const offers = listOffers('dispatch');
      // With no offers, the members aren't looked up at all.
      const free = offers.length > 0 ? listCommissionMembers() : [];
      // Accepting one offer may withdraw another.
      return withEach(
        offers,
        offer => TaskRepository.getBoardById(offer.id) && sendTeam(random, offer, free),
      );
    },
  },
  {
    name: 'deliver orders',
    timesPerYear: 12,
    play: () =>
      withEach(listOffers('item_delivery'), ({ id }) => TaskDispatchService.submitItemDelivery(id).ok),
  },
  {
    name: 'recall a team',
    timesPerYear: 0.1,
    play: random =>
      withOneOf(
        random,
        TaskRepository.listActive(),
        ({ id }) => WorldRealtimeCombatService.recallTask(id).ok,
      ),
  },
  {
    name: 'recall a member of a team',
    timesPerYear: 0.1,
    // Draws a task first and then one of its members, so somebody in a small team is likelier to
    // be recalled than somebody in a large one.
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
    // Switches off nine times in ten, so that commissions are mostly left to the moves here.
    play: random => TaskAutoDispatchService.setEnabled(random() < 0.1).ok,
  },
  {
    name: 'lend presets to the automatic dispatch',
    timesPerYear: 0.1,
    play: random => TaskAutoDispatchService.setIncludeDianjiangMembers(random() < 0.5).ok,
  },
];
