// What brings the sect sooner to its first member at Foundation.

import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { formatDuration, MONTHS_PER_YEAR } from '../../../core/time/calendar';
import { GameTimeService } from '../../../core/time/GameTimeService';
import {
  MerchantSpotTradeService,
  type SpotTradeQuote,
} from '../../../events/trade/MerchantSpotTradeService';
import { chooseHealingPill } from '../../../growth/automation/automaticPillChoice';
import { listGatePills } from '../../../growth/cultivation/BreakthroughPillTable';
import { BreakthroughService } from '../../../growth/cultivation/BreakthroughService';
import { estimateMonthsToGate } from '../../../growth/cultivation/estimateMonthsToGate';
import { CULTIVATION_SPEED_PILLS } from '../../../growth/pills/CultivationPillRules';
import { CultivationPillService } from '../../../growth/pills/CultivationPillService';
import { isBreakthroughGate } from '../../../members/cultivation/CultivationMath';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { FIRST_MAJOR_REALM, isRegularDiscipleIdentity } from '../../../members/DiscipleTypes';
import { getContinuousProductionReservation } from '../../../production/ContinuousProduction';
import { getFacility } from '../../../production/facilities';
import { hasMaterials } from '../../../production/facility/batches';
import { canCraftGrade } from '../../../production/facility/craftingRules';
import type { FacilityRecipe } from '../../../production/facility/FacilityDescription';
import { getSlotGrade, isContinuous, isReady } from '../../../production/facility/WorkSlot';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import {
  getMonthsToDelivery,
  isPillProvided,
  listBetterPills,
  listPillMarkets,
} from '../../../tasks/expeditions/pillSupply';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import type { ForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceTerritoryService } from '../../../world/forces/ForceTerritoryService';
import { openingMainQuestSection } from '../OpeningMainQuestSection';
import { findBreakthroughMember } from './questTarget';

/** Whoever will be the first to stand at the gate of Foundation. */
interface Forerunner {
  readonly member: DiscipleRecord;
  readonly months: number;
}

/** A pill for the forerunner that the selected furnace could make now. */
export interface Brew {
  readonly forerunner: DiscipleRecord;
  readonly recipe: FacilityRecipe;
  readonly alchemist: DiscipleRecord;
}

/** A pill for the forerunner that a force sells, and someone to fetch it. */
export interface Purchase {
  readonly forerunner: DiscipleRecord;
  readonly force: ForceDefinition;
  readonly offer: SpotTradeQuote;
  readonly quantity: number;
  readonly leader: DiscipleRecord;
}

export type FoundationCourse =
  | { readonly kind: 'breakthrough' | 'recall' }
  | { readonly kind: 'pill'; readonly member: DiscipleRecord; readonly productId: string }
  | { readonly kind: 'buy'; readonly purchase: Purchase }
  | { readonly kind: 'brew'; readonly brew: Brew }
  /** Without a forerunner, nobody in the sect can ever get there. */
  | { readonly kind: 'wait'; readonly forerunner?: Forerunner };

/** The pills for the gate, and those that speed cultivation; the strongest first. */
const GATE_PILLS = listGatePills(FIRST_MAJOR_REALM);
const [STRONGEST_PILL] = GATE_PILLS;
const SPEED_PILLS = CULTIVATION_SPEED_PILLS.map(({ productId }) => productId).reverse();

/** The share of the sect's spirit stones that the pills may cost. */
const SPENDING_SHARE = 0.5;

/** Who fails with the strongest pill keeps the cultivation, and can try again at once with a second one. */
const WANTED_PILLS = 2;

/** For how many months a member at the gate waits for the strongest pill. A failure without it costs years. */
const LONGEST_WAIT = 6;

function findForerunner(): Forerunner | undefined {
  return DiscipleRepository.getLivingGrowthSnapshot()
    .flatMap(member => {
      const gate = estimateMonthsToGate(member);
      return gate ? { member, months: gate.months } : [];
    })
    .sort((a, b) => a.months - b.months)
    .at(0);
}

function isInGarrison({ currentTask }: DiscipleRecord): boolean {
  return TaskDispatchService.listRecallableHeadquartersGarrisons().some(({ id }) => id === currentTask);
}

/** Someone other than the forerunner, whom the work would hold up. Who already stands at the furnace comes first. */
function findAlchemist(recipe: FacilityRecipe, forerunner: DiscipleRecord): DiscipleRecord | undefined {
  const room = getFacility('alchemy');
  const slot = room.selectedSlot;
  const alchemists = room
    .listAssignableDisciples()
    .filter(
      member =>
        member !== forerunner &&
        room.forecast(slot, recipe, member)!.qualified &&
        !getContinuousProductionReservation(DiscipleRepository.getStableIndexOf(member), slot),
    );
  return alchemists.find(member => member === room.getWorker(slot)) ?? alchemists.at(0);
}

/** The pills that would help the forerunner, the most useful first. */
function listWanted({ member, months }: Forerunner): string[] {
  const isSlow = months > MONTHS_PER_YEAR && !CultivationPillService.hasActivePill(member);
  return [...listBetterPills(GATE_PILLS), ...(isSlow ? listBetterPills(SPEED_PILLS) : [])];
}

/** Someone without an office who can fetch goods from the force before the forerunner has to wait for them too long. */
function findLeader(force: ForceDefinition, forerunner: Forerunner): DiscipleRecord | undefined {
  const cellId = ForceTerritoryService.getForceHeadquartersLocation(force.id)?.cellId;
  return TaskDispatchService.listAvailableMembers().find(member => {
    if (member === forerunner.member || !isRegularDiscipleIdentity(member.identity)) return false;
    const trip = cellId && TaskDispatchService.estimateRoundTripMonths(cellId, [member]);
    return trip && trip.outboundMonths + trip.returnMonths < forerunner.months + LONGEST_WAIT;
  });
}

function findPurchase(forerunner: Forerunner): Purchase | undefined {
  // The others aren't worth a journey.
  if (isPillProvided(STRONGEST_PILL)) return undefined;
  const budget = EconomyRepository.getLingShi() * SPENDING_SHARE;
  for (const force of listPillMarkets()) {
    const offer = MerchantSpotTradeService.findOffer(force.id, STRONGEST_PILL);
    const leader = offer && offer.unitPrice <= budget && findLeader(force, forerunner);
    if (!leader) continue;
    const quantity = Math.min(WANTED_PILLS, offer.maxQuantity, Math.floor(budget / offer.unitPrice));
    return { forerunner: forerunner.member, force, offer, quantity, leader };
  }
  return undefined;
}

function findBrew(forerunner: Forerunner): Brew | undefined {
  const room = getFacility('alchemy');
  const slot = room.selectedSlot;
  if (!isReady(slot) || isContinuous(slot)) return undefined;
  const recipes = room
    .listRecipes()
    .filter(recipe => canCraftGrade(getSlotGrade(slot), recipe.grade) && hasMaterials(recipe));
  for (const productId of listWanted(forerunner)) {
    const recipe = recipes.find(each => each.productId === productId);
    const alchemist = recipe && findAlchemist(recipe, forerunner.member);
    if (alchemist) return { forerunner: forerunner.member, recipe, alchemist };
  }
  return undefined;
}

/** The best that can be done now. Only when there is nothing does the sect have to wait. */
export function chooseFoundationCourse(): FoundationCourse {
  const ready = findBreakthroughMember();
  if (ready) {
    const isWorthWaiting =
      !InventoryRepository.has(STRONGEST_PILL) && getMonthsToDelivery(STRONGEST_PILL) <= LONGEST_WAIT;
    return isWorthWaiting
      ? { kind: 'wait', forerunner: { member: ready, months: 0 } }
      : { kind: 'breakthrough' };
  }
  const forerunner = findForerunner();
  if (!forerunner) return { kind: 'wait' };
  const { member } = forerunner;
  if (isInGarrison(member)) return { kind: 'recall' };
  const pill = chooseHealingPill(member) ?? CultivationPillService.selectBestAvailable(member);
  if (pill) return { kind: 'pill', member, productId: pill.productId };
  const purchase = findPurchase(forerunner);
  if (purchase) return { kind: 'buy', purchase };
  const brew = findBrew(forerunner);
  return brew ? { kind: 'brew', brew } : { kind: 'wait', forerunner };
}

/** What the quest would have the sect brew now, if anything. */
export function getAwaitedBrew(): Brew | null {
  if (openingMainQuestSection.state.step !== 'reach_foundation') return null;
  const course = chooseFoundationCourse();
  return course.kind === 'brew' ? course.brew : null;
}

/** Who will be the first to try, and when. */
export function describeForerunner(forerunner: Forerunner | undefined): string {
  if (!forerunner) return '门中还没有能修到筑基的人，须收资质更好的弟子';
  const { member, months } = forerunner;
  if (BreakthroughService.canBreakthrough(member)) return `${member.name}修为已满，待筑基丹到手再突破更稳`;
  const restMonths = Math.ceil((member.injuredUntilMonth ?? 0) - GameTimeService.totalMonths);
  // On a lower layer the share would read like that of the whole way.
  const share = isBreakthroughGate(member.realm) ? `修为${Math.floor(member.cultivation)}%，` : '';
  const rest = restMonths > 0 ? `${share}须先静养${formatDuration(restMonths)}，` : '';
  return `${member.name}离筑基最近，${rest}约${formatDuration(months)}后可以突破`;
}
