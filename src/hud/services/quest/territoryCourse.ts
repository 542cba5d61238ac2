// What brings the sect closer to its first new cell.

import type { CombatChance } from '../../../combat/estimateCombatChance';
import {
  chooseEnvoy,
  FAIR_CHANCE,
  listTalkOffers,
  type TalkOffer,
} from '../../../expansion/conquest/listTalkOffers';
import { WORLD_LOCAL_NEGOTIATION_COOLDOWN_MONTHS } from '../../../expansion/conquest/WorldLocalNegotiationRules';
import { CultivationPillService } from '../../../growth/pills/CultivationPillService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { projectMonthlyAccount } from '../../../sect/economy/projectMonthlyAccount';
import { ShanmenRepository } from '../../../sect/gate/ShanmenRepository';
import { WORLD_CONQUEST_TASK_PROTOTYPE } from '../../../tasks/catalog/SectTaskCatalog';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { getTruceMonths, mustDeclareWar, type Neighbour } from './firstTerritory';
import { findBreakthroughMember } from './questTarget';

export interface Talks extends TalkOffer {
  readonly neighbour: Neighbour;
}

export type TerritoryCourse =
  | { readonly kind: 'attack'; readonly neighbour: Neighbour }
  | { readonly kind: 'talk'; readonly talks: Talks }
  | { readonly kind: 'save'; readonly talks: Talks; readonly months: number }
  | { readonly kind: 'recruit' }
  | { readonly kind: 'breakthrough' }
  | { readonly kind: 'pill' }
  /** With what the likeliest talks would take, if anybody would talk. */
  | { readonly kind: 'wait'; readonly talks?: Talks };

/** In percent. */
const LEAST_CHANCE = 20;

function countMonthsToSave(amount: number): number {
  const { income, expense } = projectMonthlyAccount();
  return income > expense ? Math.ceil(amount / (income - expense)) : Number.POSITIVE_INFINITY;
}

/** What the best available envoy could offer to each neighbour, in each of the ways. */
function listTalks(neighbours: readonly Neighbour[]): Talks[] {
  const envoy = chooseEnvoy(TaskDispatchService.listAvailableMembers());
  return neighbours.flatMap(neighbour =>
    listTalkOffers(neighbour.cell.id, envoy).map(talks => ({ ...talks, neighbour })),
  );
}

/** The weakest whom everybody available would fight at this chance, first those who need no declaration of war. */
function findPrey(neighbours: readonly Neighbour[], chance: CombatChance): Neighbour | undefined {
  const prey = neighbours.filter(each => each.outlook?.chance === chance && getTruceMonths(each) === 0);
  return prey.find(each => !mustDeclareWar(each)) ?? prey[0];
}

/**
 * Whom to attack although the fight can be lost. That is worth one try without a war: a conquest that is over without a new
 * cell was lost, and the next one would probably go the same way.
 */
function findRiskyPrey(neighbours: readonly Neighbour[]): Neighbour | undefined {
  if (TaskRepository.getCompletedCount(WORLD_CONQUEST_TASK_PROTOTYPE.id) > 0) return undefined;
  return findPrey(
    neighbours.filter(each => !mustDeclareWar(each)),
    'even',
  );
}

function canRecruit(): boolean {
  return ShanmenRepository.getCapacityBlockReason() === null && ShanmenRepository.getCandidates().length > 0;
}

export interface PillTaker {
  readonly member: DiscipleRecord;
  readonly productId: string;
}

/** Someone who could cultivate faster with a pill from the warehouse. */
export function findPillTaker(): PillTaker | null {
  for (const member of DiscipleRepository.getLivingGrowthSnapshot()) {
    const pill = CultivationPillService.selectBestAvailable(member);
    if (pill) return { member, productId: pill.productId };
  }
  return null;
}

type CellCourse = Extract<TerritoryCourse, { kind: 'attack' | 'talk' }>;

const attack = (neighbour: Neighbour | undefined): CellCourse | undefined =>
  neighbour && { kind: 'attack', neighbour };
const talk = (talks: Talks | undefined): CellCourse | undefined => talks && { kind: 'talk', talks };

/** What can be done for these cells at once: with good prospects, in a fight that can be lost, or with a little luck. */
function weigh(neighbours: readonly Neighbour[]) {
  const funds = EconomyRepository.getLingShi();
  const talks = listTalks(neighbours);
  const likeliest = talks.toSorted((a, b) => b.chance - a.chance);
  const affordable = likeliest.filter(({ price }) => price <= funds);
  const fairTalks = talks
    .filter(({ chance }) => chance >= FAIR_CHANCE)
    .sort((a, b) => a.price - b.price || b.chance - a.chance)
    .at(0);
  return {
    fairTalks,
    likeliest: likeliest.at(0),
    safe:
      attack(findPrey(neighbours, 'good')) ??
      talk(fairTalks && affordable.includes(fairTalks) ? fairTalks : undefined),
    risky: attack(findRiskyPrey(neighbours)),
    unlikely: talk(affordable.find(({ chance }) => chance >= LEAST_CHANCE)),
    months: fairTalks ? countMonthsToSave(fairTalks.price - funds) : Number.POSITIVE_INFINITY,
  };
}

/** What to do with a cell that the player has chosen, if anything. */
export function chooseCellCourse(neighbour: Neighbour): CellCourse | undefined {
  const { safe, risky, unlikely } = weigh([neighbour]);
  return safe ?? risky ?? unlikely;
}

/** The best course that there is now. What costs no lives comes before a fight that can be lost. */
export function chooseTerritoryCourse(neighbours: readonly Neighbour[]): TerritoryCourse {
  const { fairTalks, likeliest, safe, risky, unlikely, months } = weigh(neighbours);
  if (safe) return safe;
  if (canRecruit()) return { kind: 'recruit' };
  if (findBreakthroughMember()) return { kind: 'breakthrough' };
  if (findPillTaker()) return { kind: 'pill' };
  if (risky) return risky;
  // Those who refuse an envoy now receive the next one before a larger sum is saved.
  if (fairTalks && months <= WORLD_LOCAL_NEGOTIATION_COOLDOWN_MONTHS)
    return { kind: 'save', talks: fairTalks, months };
  return unlikely ?? { kind: 'wait', talks: fairTalks ?? likeliest };
}
