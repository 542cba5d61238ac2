/*
 * Keeps the production workshops busy: extends them, builds and upgrades slots, starts batches and
 * sets the automation. Each move draws one workshop on an unlocked peak and runs inside `audited`.
 * Building costs go through `canSpare` first, which guards the stipend reserve, while batches
 * depend on materials, a free slot and a free member. Null stands for nothing suitable, false for
 * a refusal by the game.
 */
import { pickOne } from '../../../src/base/random';
import { listFacilities } from '../../../src/production/facilities';
import { runBulkFacilityUpgrade } from '../../../src/production/facility/BulkFacilityUpgrade';
import { hasMaterials } from '../../../src/production/facility/batches';
import { getRoomUpgradePrice } from '../../../src/production/facility/construction';
import { canCraftGrade } from '../../../src/production/facility/craftingRules';
import type { Facility } from '../../../src/production/facility/Facility';
import { getSlotGrade, isContinuous, isReady } from '../../../src/production/facility/WorkSlot';
import { HerbGardenRepository } from '../../../src/production/herbs/HerbGardenRepository';
import { PeakAutoCraftService } from '../../../src/production/PeakAutoCraftService';
import { PeakUnlockService } from '../../../src/sect/peaks/PeakUnlockService';
import { audited } from '../../invariants/sect/productionBooks';
import { findBest, type Move, type Outcome, type Random, withEach, withOneOf } from '../Move';
import { listOffers } from '../teams/commissions';
import { canSpare } from './buildings';

const SWITCH_ON_CHANCE = 0.85;
const PRIORITIES = ['random', 'high_grade', 'low_stock'] as const;

/**
 * Read at each play, since a workshop joins in only once the peak of its staff is unlocked.
 */
function listOpenFacilities(): Facility[] {
  return listFacilities().filter(({ description }) => PeakUnlockService.isUnlocked(description.staff.peak));
}

/** A move in a random open workshop. What it takes and gives is checked against the workshop's books. */
function inWorkshop(
  name: string,
  timesPerYear: number,
  play: (facility: Facility, random: Random) => Outcome,
): Move {
  return {
    name,
    timesPerYear,
    // The audit wraps the play of the drawn workshop alone, so the check covers one workshop and
    // one move at a time.
    play: random =>
      withOneOf(random, listOpenFacilities(), facility => audited(name, () => play(facility, random))),
  };
}

/** In the best free slot and by the best free member. Of a random recipe, unless `recipeId` names one. */
export function startBatch(facility: Facility, random: Random, recipeId?: string): Outcome {
  const slot = findBest(facility.slots.filter(isReady), ({ level }) => level);
  if (!slot) return null;
  // The facility works on its selected slot, so this comes before the member, the recipe and the
  // start.
  facility.selectSlot(slot.id);
  const { skill } = facility.description.craft;
  const member = findBest(facility.listAssignableDisciples(), ({ skills }) => skills[skill]);
  if (!member) return null;
  // Without a `recipeId` each id is compared with itself, so all recipes pass. The rest must suit
  // the slot's grade and be forecast as qualified for this very member, which is why the member is
  // chosen first.
  const recipes = facility
    .listRecipes()
    .filter(({ id }) => id === (recipeId ?? id))
    .filter(
      recipe =>
        canCraftGrade(getSlotGrade(slot), recipe.grade) && facility.forecast(slot, recipe, member)!.qualified,
    );
  // Recipes with materials at hand go first. If there are none, any suitable recipe is tried, and
  // the start decides.
  const recipe = pickOne(random, recipes.filter(hasMaterials)) ?? pickOne(random, recipes);
  if (!recipe) return null;
  // The garden would refuse the new member for the old seed.
  facility.selectRecipe(null);
  // The order matters, as the recipe is chosen for the member already in place. The first refusal
  // stops the chain and makes the result false.
  return (
    facility.selectDisciple(member.id) && facility.selectRecipe(recipe.id) && facility.startSelectedWork().ok
  );
}

/**
 * Goes through the recipes, not the orders, so two orders for the same product lead to one batch
 * per play.
 */
function craftForOrders(facility: Facility, random: Random): Outcome {
  const orders = listOffers('item_delivery').map(({ requiredProductId }) => requiredProductId);
  const ordered = facility
    .listRecipes()
    .filter(recipe => orders.includes(recipe.productId) && hasMaterials(recipe));
  // Each call looks for a free slot and member again, so earlier recipes can use up what later
  // ones would need.
  return withEach(ordered, ({ id }) => startBatch(facility, random, id));
}

function listAffordableUpgrades({ slots, level, description }: Facility) {
  // A slot may rise only to the level of its workshop: at workshop level 3 a slot of level 2
  // qualifies and one of level 3 doesn't. Each price is checked alone, not the sum of them all.
  return slots.filter(
    slot =>
      slot.built &&
      slot.level < level &&
      canSpare(description.construction.getUpgradePrice(slot.level + 1).lingShi),
  );
}

/**
 * The rates favour work over building: orders are served about 12 times a year, a building is
 * extended about once. 'craft or plant' hands over `startBatch` without a recipe id, so the recipe
 * is random. Continuous work is switched on only for a slot that has a disciple and isn't
 * continuous yet; for any other built slot the call passes false.
 */
export const PRODUCTION_MOVES: readonly Move[] = [
  inWorkshop('upgrade a production building', 1, facility =>
    canSpare(getRoomUpgradePrice(facility.description.buildingId, facility.level + 1).lingShi)
      ? facility.startRoomUpgrade().ok
      : null,
  ),
  inWorkshop('build a slot', 1, facility => {
    // 'idle' leaves out a slot whose construction is already under way.
    const slot = facility.slots.find(
      ({ built, unlocked, status }) => !built && unlocked && status === 'idle',
    );
    return slot && canSpare(facility.description.construction.buildPrice.lingShi)
      ? facility.startSlotConstruction(slot.id).ok
      : null;
  }),
  inWorkshop('upgrade a slot', 4, (facility, random) =>
    withOneOf(random, listAffordableUpgrades(facility), ({ id }) => facility.startSlotUpgrade(id).ok),
  ),
  inWorkshop('upgrade all slots', 0.2, facility => {
    // Taken before the bulk upgrade, because the check afterwards needs to know which slots could
    // have risen.
    const candidates = listAffordableUpgrades(facility).filter(isReady);
    if (candidates.length === 0) return null;
    runBulkFacilityUpgrade(facility);
    // One slot under upgrade is enough for success. The status is read from the slots picked
    // before the run, so it relies on the upgrade changing those same objects.
    return candidates.some(({ status }) => status === 'upgrading');
  }),
  inWorkshop('craft for the orders', 12, craftForOrders),
  inWorkshop('craft or plant', 6, startBatch),
  inWorkshop('switch continuous work', 2, (facility, random) =>
    withOneOf(
      random,
      facility.slots.filter(({ built }) => built),
      slot =>
        facility.selectSlot(slot.id) &&
        facility.setContinuous(!isContinuous(slot) && slot.discipleRosterIndex !== null),
    ),
  ),
  inWorkshop('continue all batches', 0.2, facility => facility.enableContinuousForActiveSlots().enabled > 0),
  inWorkshop('switch automatic work', 1, ({ kind, description }, random) => {
    const isOn = random() < SWITCH_ON_CHANCE;
    // The garden has a single switch of its own. The other workshops are switched by peak and also
    // get a random priority, even when switched off.
    return kind === 'gardening'
      ? HerbGardenRepository.setAutomaticPlanting(isOn)
      : PeakAutoCraftService.setEnabled(description.staff.peak, isOn, pickOne(random, PRIORITIES));
  }),
];
