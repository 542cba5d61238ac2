/*
 * Tests which course `chooseFoundationCourse` recommends on the way to the first Foundation
 * member. The cases carry out the advice, or change the one condition it hangs on, and then check
 * what is recommended next. They run in sequence on one game, so each expectation depends on the
 * steps before it. The other checks cover the forecast of months to the gate, its wording, and how
 * long a member at the gate waits for a pill.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { Time } from '../../../engine';
import { MerchantSpotTradeService } from '../../../events/trade/MerchantSpotTradeService';
import { BreakthroughService } from '../../../growth/cultivation/BreakthroughService';
import { CultivationService } from '../../../growth/cultivation/CultivationService';
import { getCultivationPillDefinition } from '../../../growth/pills/CultivationPillRules';
import { CultivationPillService } from '../../../growth/pills/CultivationPillService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { getFacility } from '../../../production/facilities';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import { addRecruit, passMonths } from '../../../testing';
import { skipQuestTo, startQuest } from '../../../testing/opening/quest';
import { unwrap } from '../../../testing/teams';
import { listForces } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { chooseFoundationCourse, describeForerunner, type FoundationCourse } from './foundationCourse';

/**
 * Picks the variant with the given kind. `breakthrough` and `recall` share a variant, so for them
 * this is `never`, and the tests ignore the returned value.
 */
type Course<Kind> = Extract<FoundationCourse, { kind: Kind }>;

function expectCourse<Kind extends FoundationCourse['kind']>(kind: Kind): Course<Kind> {
  const course = chooseFoundationCourse();
  // The cast below is sound only because this assertion has already failed for a different kind.
  expect(course.kind).toBe(kind);
  return course as Course<Kind>;
}

beforeEach(async () => {
  await startQuest();
  skipQuestTo('reach_foundation');
});

it('names one thing after the other that shortens the way, each until it is done', async () => {
  const master = DiscipleRepository.getSectMaster()!;
  const { member, productId } = expectCourse('pill');
  expect(member).toBe(master);
  // With the pill taken, that advice is used up and the furnace comes next.
  CultivationPillService.apply(member, getCultivationPillDefinition(productId)!);

  const { recipe, alchemist } = expectCourse('brew').brew;
  // The master is the forerunner, and brewing would hold him up, so someone else has to be the
  // alchemist.
  expect([recipe.productName, alchemist === master]).toEqual(['固元丹', false]);
  const room = getFacility('alchemy');
  room.selectRecipe(recipe.id);
  room.selectDisciple(alchemist.id);
  // Occupies the selected slot, which rules out a further brew and leaves waiting. The months
  // forecast there set the trip lengths below.
  unwrap(room.startSelectedWork());
  const { months } = expectCourse('wait').forerunner!;

  const sellers = listForces().filter(({ id }) => MerchantSpotTradeService.findOffer(id, 'pill_zhuji'));
  for (const { id } of sellers) ForceKnowledgeService.markForceKnown(id);
  EconomyRepository.addLingShi(100_000);
  const trip = vi.spyOn(TaskDispatchService, 'estimateRoundTripMonths');
  // The journey has to take less than `months` + 6. Here it takes 10 + `months` - 5 = `months` +
  // 5, which is just short enough.
  trip.mockReturnValue({ outboundMonths: 10, returnMonths: months - 5 });
  // Giving everyone but the forerunner an office leaves nobody to lead the trip, so the course
  // stays at waiting although the time would do.
  for (const member of DiscipleRepository.listLiving()) if (member !== master) member.identity = 'elder';
  expectCourse('wait');
  const recruits = [addRecruit({ seed: 7 }), addRecruit({ seed: 8 })];
  // Now the journey takes exactly `months` + 6, which is too long, even with recruits free to go.
  trip.mockReturnValue({ outboundMonths: 10, returnMonths: months - 4 });
  expectCourse('wait');
  trip.mockReturnValue({ outboundMonths: 10, returnMonths: months - 5 });
  const { force, offer, leader } = expectCourse('buy').purchase;
  expect([sellers.includes(force), offer.item.name, recruits.includes(leader)]).toEqual([
    true,
    '筑基丹',
    true,
  ]);
  const lines = [{ itemId: offer.item.id, quantity: 1 }];
  const spotTrade = { direction: 'buy', lines } as const;
  unwrap(TaskDispatchService.dispatchWorldDiplomacy(force.id, leader.id, 'spot_trade', { spotTrade }));
  const caravan = TaskRepository.getActiveRuntimeView().find(task => task.diplomacyForceId === force.id)!;
  // While the caravan is on its way the strongest pill counts as provided, so no second purchase
  // is proposed.
  caravan.durationMonths = months;
  expectCourse('wait');
  // Ends the effect of the pill taken earlier. Together with the empty stock below, this shows
  // that the course stays at waiting while caravan and furnace are both busy.
  master.cultivationPillUntilMonth = 0;
  vi.spyOn(InventoryRepository, 'getAutoUsableQuantity').mockReturnValue(0);
  expectCourse('wait');
  // A failed mission brings no pill, so buying is worthwhile again.
  caravan.diplomacySucceeded = false;
  expectCourse('buy');
});

it('foretells the first attempt and, after a failure, the next one', async () => {
  const master = DiscipleRepository.getSectMaster()!;
  // Puts the others far behind, so that the master is the forerunner throughout.
  for (const member of DiscipleRepository.listLiving()) member.realm = 0;
  CultivationService.activateSectCultivationBoost();
  // No usable pills and no recipes: this keeps `pill` and `brew` out, leaving the forecast itself
  // to be tested.
  vi.spyOn(InventoryRepository, 'getAutoUsableQuantity').mockReturnValue(0);
  vi.spyOn(getFacility('alchemy'), 'listRecipes').mockReturnValue([]);
  Object.assign(master, { realm: 8, cultivation: 90 });
  const waitForGate = async () => {
    const { forerunner } = expectCourse('wait');
    expect(forerunner!.member).toBe(master);
    // Allows the forecast a small margin. For 20 months the course has to be still waiting after
    // 18 and at the breakthrough after 21.
    await passMonths(forerunner!.months - 2);
    expectCourse('wait');
    await passMonths(3);
    expectCourse('breakthrough');
  };
  await waitForGate();
  // A roll this high makes the attempt fail, which costs cultivation and brings an injury.
  vi.spyOn(Time, 'random').mockReturnValueOnce(0.999);
  expect(unwrap(BreakthroughService.attemptBreakthrough(master)).succeeded).toBe(false);
  const { forerunner } = expectCourse('wait');
  expect(describeForerunner(forerunner)).toMatch(
    /^沈无尘离筑基最近，修为50%，须先静养6个月，约\d年(\d+个月)?后可以突破$/,
  );
  // The same member one realm lower: the share of cultivation is left out, as it is given only at
  // the gate.
  expect(describeForerunner({ ...forerunner!, member: { ...master, realm: 8 } })).toMatch(
    /^沈无尘离筑基最近，须先静养6个月，约/,
  );
  await waitForGate();
});

it('has a member at the gate wait a few months for the strongest pill, but for no other', () => {
  Object.assign(DiscipleRepository.getSectMaster()!, { realm: 9, cultivation: 100 });
  // Nothing is on order yet, so there is no reason to hold back.
  expectCourse('breakthrough');
  const room = getFacility('alchemy');
  const recipe = room.listRecipes().find(({ productId }) => productId === 'pill_guyuan')!;
  room.selectRecipe(recipe.id);
  room.selectDisciple(room.listAssignableDisciples().at(-1)!.id);
  unwrap(room.startSelectedWork());
  // The furnace is at work, but on a pill that isn't the strongest for the gate, so the member
  // doesn't wait for it.
  expectCourse('breakthrough');
  // Makes the running work count as the strongest pill without needing its real recipe.
  vi.spyOn(room, 'getRecipe').mockReturnValue({ ...recipe, productId: 'pill_zhuji' });
  // Seven months exceed the longest wait of 6, while the six set below are just within it.
  room.selectedSlot.completesAtMonth = 7;
  expectCourse('breakthrough');
  room.selectedSlot.completesAtMonth = 6;
  expect(describeForerunner(expectCourse('wait').forerunner)).toContain('待筑基丹到手');
  // Once the pill is in stock, waiting has no purpose, although the furnace is still making
  // another.
  InventoryRepository.add('pill_zhuji', 1);
  expectCourse('breakthrough');
});
