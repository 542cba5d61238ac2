/*
 * Checks that each counsel appears when it should, can be followed by the player and then goes
 * away. Most finders share one table: a case arranges the game, states the expected text and
 * carries out the advice through the same services as the game, and a common test repeats this
 * until the finder returns null. Spies replace only what is hard to set up, such as travel times,
 * gate candidates or garrisons. The tests after the table cover what it can't: automation, waiting
 * for pills, war, stalled work, commissions, urgent affairs and the final list.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { JING_GONGFA_CATALOG, UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { PILL_RECIPE_CATALOG } from '../../catalogs/recipes/PillRecipeCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { AffairRepository } from '../../events/affairs/AffairRepository';
import { MerchantSpotTradeService } from '../../events/trade/MerchantSpotTradeService';
import { findLandInReach } from '../../expansion/conquest/findLandInReach';
import { WorldExplorationCenter } from '../../expansion/conquest/WorldExplorationCenter';
import { PlayerHeadquartersService } from '../../expansion/territory/PlayerHeadquartersService';
import { BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import { CultivationService } from '../../growth/cultivation/CultivationService';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { CultivationPillService } from '../../growth/pills/CultivationPillService';
import { MemberPillService } from '../../growth/pills/MemberPillService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import { PROFESSIONAL_PEAK_IDS, type ProfessionalPeakId } from '../../members/peaks';
import { SectMemberManagementService } from '../../members/SectMemberManagementService';
import { getMemberSettingsForDisciple } from '../../members/settings/memberRuleGroups';
import { GongfaAssignment } from '../../members/techniques/GongfaAssignment';
import { getFacility } from '../../production/facilities';
import { startSlotConstruction } from '../../production/facility/construction';
import { PeakAutoCraftService } from '../../production/PeakAutoCraftService';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import type { ActiveTaskEntry } from '../../tasks/TaskEntry';
import { addCultivator, currentSave, startGame } from '../../testing';
import { listAllRecipes, stockWorkshop } from '../../testing/production/production';
import { prepareBatch, skipMonths, startWorkshops } from '../../testing/production/workshopGame';
import { revealLand } from '../../testing/tasks/board';
import { listFreeNeighbors, postOffer } from '../../testing/teams';
import { holdCell } from '../../testing/territory';
import { listSectIds, sendArmy, startWarGame } from '../../testing/wars';
import { TrainingGroundRepository } from '../../training/ground/TrainingGroundRepository';
import type { WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listForces } from '../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../world/forces/ForceKnowledgeService';
import { BuildingRepository } from '../buildings/BuildingRepository';
import { EconomyRepository } from '../economy/EconomyRepository';
import { ShanmenRepository } from '../gate/ShanmenRepository';
import { PeakUnlockService } from '../peaks/PeakUnlockService';
import { SectAdvancementService } from '../SectAdvancementService';
import { SectStewardService } from '../SectStewardService';
import { SECT_STEWARD_POST_IDS } from '../SectStewardTable';
import { findFarmland, findNewPeak, findSeat, findSlot, findUpgrade, findWork } from './buildingCounsels';
import type { Counsel } from './Counsel';
import { listCounsels } from './listCounsels';
import {
  describeNextGate,
  findBoost,
  findBreakthrough,
  findJourney,
  findLoadout,
  findTechnique,
  findTraining,
} from './memberCounsels';
import { findPills, findPurchase, findStrengthening } from './pillCounsels';
import {
  findCommission,
  findEarlyMasters,
  findGarrison,
  findLand,
  findOffices,
  findPeakElders,
  findRecruits,
  findReplacement,
  findStewards,
  findUrgentAffairs,
} from './sectCounsels';

/**
 * One finder with the situation in which it should speak. `says` pins the text, often with its
 * price, so a change of wording or balance shows up here.
 */
interface Case {
  readonly find: () => Counsel | null;
  readonly says: RegExp;
  /**
   * Runs after the common setup. Several cases also use it to check a near miss, where the finder
   * must still be silent or say something else.
   */
  readonly arrange?: (member: DiscipleRecord) => void;
  /** Does what the counsel says, once. Throws if the player would be refused. */
  readonly follow: (member: DiscipleRecord) => unknown;
}

/**
 * Turns a refusal into a failed test. Comparing the whole result, not just `ok`, shows the
 * refusal's contents in the failure message.
 */
const isAccepted = (result: { readonly ok: boolean }) => expect(result).toMatchObject({ ok: true });

/**
 * The entries are empty objects, so what counts is how many there are. A later call overrides the
 * earlier one, which is how the garrison case recalls them.
 */
function mockGarrisons(count: number): void {
  const garrisons = Array<ActiveTaskEntry>(count).fill({} as ActiveTaskEntry);
  vi.spyOn(TaskDispatchService, 'listRecallableHeadquartersGarrisons').mockReturnValue(garrisons);
}

/**
 * Leaves exactly one candidate at the gate, built from the first one there. A second call starts
 * from the mocked candidate, so fields that it doesn't name keep their earlier values.
 */
function mockSeeker(fields: Partial<DiscipleRecord>): void {
  const [seeker] = ShanmenRepository.getCandidates();
  vi.spyOn(ShanmenRepository, 'getCandidates').mockReturnValue([{ ...seeker, ...fields }]);
}

/**
 * Gives the first match in the catalogue, so the copy added in `arrange` is the technique that
 * `follow` switches to.
 */
const findHigherTechnique = () => JING_GONGFA_CATALOG.find(({ attribute }) => attribute === 'fire')!;

/**
 * A function, because offers can be looked up only once a game is running.
 */
const findPillMarket = () =>
  listForces().find(({ id }) => MerchantSpotTradeService.findOffer(id, 'pill_xisui'))!;

/**
 * The first land cell with an aura of at least 90. The same search in `arrange` and `follow` gives
 * the same cell.
 */
function findRichCell(): WorldCell {
  const cells = WorldMapCellData.shared!;
  return cells.getCells().find(cell => !cell.isWater && cells.getResourcePreview(cell).aura >= 90)!;
}

/**
 * The key becomes the test's name. The table is built when the module loads, so anything that
 * needs a running game has to stay inside the functions.
 */
const CASES: Record<string, Case> = {
  boost: {
    find: findBoost,
    says: /全宗修炼速度\+30%/,
    // The result isn't checked here. If the activation failed, the counsel would remain and the
    // last expectation of the test would catch it.
    follow: () => CultivationService.activateSectCultivationBoost(),
  },
  breakthrough: {
    find: findBreakthrough,
    says: /可突破至筑基初期，成功率\d+%，服筑基丹则为\d+%$/,
    arrange: member => {
      // At realm 9 with a cultivation of 100 the member stands at the gate, and the ceiling of 20
      // leaves room beyond it. The pill in stock adds the second success rate to the text.
      Object.assign(member, { realm: 9, cultivation: 100, realmCeiling: 20, daoHeart: 50 });
      InventoryRepository.add('pill_zhuji', 1);
    },
    follow: member => isAccepted(BreakthroughService.attemptBreakthrough(member, 'pill_zhuji')),
  },
  weapon: {
    find: findLoadout,
    says: /^[^等]+可在“装备”中配上法宝“.+（中品）”；/,
    arrange: () => EquipmentInstanceRepository.create('weapon_common_sword_offense'),
    follow: member => {
      // The instance gets its id on creation, so it has to be looked up in the store.
      const [{ instanceId }] = EquipmentInstanceRepository.listStored();
      isAccepted(MemberLoadoutService.changeSlot(member.id, 'weapon', 0, instanceId));
    },
  },
  pill: {
    find: findPills,
    says: /^[^等]+可服聚气丹，修炼速度\+10%/,
    arrange: () => InventoryRepository.add('pill_juqi', 1),
    // Applies what the service itself selects as best, not a fixed pill.
    follow: member =>
      isAccepted(CultivationPillService.apply(member, CultivationPillService.selectBestAvailable(member)!)),
  },
  strengthening: {
    find: findStrengthening,
    says: /可服洗髓丹，灵根评分/,
    arrange: () => InventoryRepository.add('pill_xisui', 1),
    follow: member => {
      const pill = MemberPillService.getDefinition('pill_xisui')!;
      isAccepted(MemberPillService.use(member, pill));
    },
  },
  purchase: {
    find: findPurchase,
    says: /出售.*洗髓丹.*，可派人购入，供门人服用$/,
    // Besides the setup, this checks two limits: the length of the trip and the lock on the item.
    arrange: () => {
      EconomyRepository.addLingShi(100_000);
      ForceKnowledgeService.markForceKnown(findPillMarket().id);
      const trip = vi.spyOn(TaskDispatchService, 'estimateRoundTripMonths');
      // 13 + 12 = 25 months are too long for a purchase, while the 12 + 12 = 24 set below are
      // accepted.
      trip.mockReturnValue({ outboundMonths: 13, returnMonths: 12 });
      expect(findPurchase()).toBeNull();
      trip.mockReturnValue({ outboundMonths: 12, returnMonths: 12 });
      // A locked pill must not be proposed. Another purchase may be, hence the check on the name
      // and the fallback for null. The lock is lifted again for the main test.
      InventoryRepository.setLocked('pill_xisui', true);
      expect(findPurchase()?.text ?? '').not.toContain('洗髓丹');
      InventoryRepository.setLocked('pill_xisui', false);
    },
    follow: ({ id }) => {
      const lines = [{ itemId: 'pill_xisui', quantity: 1 }];
      const spotTrade = { direction: 'buy', lines } as const;
      isAccepted(
        TaskDispatchService.dispatchWorldDiplomacy(findPillMarket().id, id, 'spot_trade', { spotTrade }),
      );
    },
  },
  training: {
    find: findTraining,
    says: /演武堂空着3席/,
    // Seats one member per call, the first without a reason against it, so the loop can go on
    // through the empty seats.
    follow: () => {
      const isFree = (each: DiscipleRecord) => !TrainingGroundRepository.getUnavailableReason(each);
      isAccepted(TrainingGroundRepository.startTraining(DiscipleRepository.listLiving().find(isFree)!.id));
    },
  },
  journey: {
    find: findJourney,
    says: /已到境界上限，选“根骨”方向外出历练可提高/,
    // A realm equal to its ceiling blocks further progress, which is when a journey for the bone
    // root is advised.
    arrange: member =>
      Object.assign(member, { realm: 5, realmCeiling: 5, spiritRootId: 'five_element_mixed' }),
    follow: member => isAccepted(DiscipleTrainingService.start(member.id, 'boneRoot', 3)),
  },
  seekers: {
    find: findRecruits,
    says: /^居所还有1个空位，山门的[^等]+有望筑基$/,
    arrange: () => {
      // The capacity is a fixed number, taken once from the present count. The recruit in `follow`
      // therefore fills the only free place.
      vi.spyOn(ShanmenRepository, 'getCapacity').mockReturnValue(ShanmenRepository.getMemberCount() + 1);
      // A ceiling of 9 falls just short of 筑基, so the advice is to look for other candidates. With
      // 10 the seeker is worth taking in.
      mockSeeker({ realmCeiling: 9 });
      expect(findRecruits()?.text).toContain('可到山门“换一批”');
      mockSeeker({ realmCeiling: 10 });
    },
    follow: () => isAccepted(ShanmenRepository.recruit(ShanmenRepository.getCandidates()[0].id)),
  },
  replacement: {
    find: findReplacement,
    says: /^居所已满，[^，]+无望筑基，可逐出以收下山门的/,
    arrange: member => {
      const fields = { spiritRootId: 'five_element_mixed', realmCeiling: 5 };
      Object.assign(member, fields);
      // Shares the poor root and the low ceiling, but has realm 4. The counsel must not pick this
      // one for expulsion.
      const stronger = addCultivator({ ...fields, realm: 4 });
      // Taken after both members have joined, so the residence is exactly full. Expelling one then
      // makes room and ends the counsel.
      vi.spyOn(ShanmenRepository, 'getCapacity').mockReturnValue(ShanmenRepository.getMemberCount());
      mockSeeker({ realmCeiling: 9 });
      expect(findReplacement()?.text).toContain('可到山门“换一批”');
      expect(findReplacement()?.text).not.toContain(stronger.name);
      mockSeeker({ realmCeiling: 10 });
    },
    follow: ({ id }) => isAccepted(SectMemberManagementService.expelDisciple(id)),
  },
  stewards: {
    find: findStewards,
    says: /^灵田看守一职空缺，可任命弟子：晶穗收成 \+10%/,
    // Fills the first vacant post. Candidates who already hold one are passed over, so each call
    // brings in somebody new.
    follow: () => {
      const post = SECT_STEWARD_POST_IDS.find(each => !SectStewardService.hasActiveSteward(each))!;
      const isFree = ({ id }: DiscipleRecord) => SectStewardService.getPostOfMember(id) === null;
      isAccepted(SectStewardService.appoint(post, SectStewardService.listCandidates(post).find(isFree)!.id));
    },
  },
  technique: {
    find: findTechnique,
    says: /^[^等]+的功法已修到尽头，可换上更高阶的$/,
    arrange: member => {
      const chosenGongfaGrade = 'refined';
      Object.assign(member, { realm: 19, currentGongfaId: UNIVERSAL_FAN_GONGFA.id, chosenGongfaGrade });
      // A technique at its end isn't enough: without a copy of a higher one in the library there
      // is nothing to switch to.
      expect(findTechnique()).toBeNull();
      ScriptureRepository.addCopies([{ id: findHigherTechnique().id, quantity: 1 }]);
    },
    follow: ({ id }) => {
      // `requestSwitch` reports a refusal by its return value, which has to be turned into an
      // error for `follow`.
      if (!GongfaAssignment.requestSwitch(id, findHigherTechnique().id)) throw new Error('refused');
    },
  },
  newPeak: {
    find: findNewPeak,
    says: /还可开辟1座新峰$/,
    arrange: () => {
      // At sect level 2 there is room for one more peak, as the expected text says.
      currentSave().sect.level = 2;
    },
    follow: () => isAccepted(PeakUnlockService.tryUnlockPeak('dan')),
  },
  seat: {
    find: findSeat,
    says: /^可在.+的“建造”中选“迁移驻地”：灵气\d+→\d+，修炼更快，需50,000灵石$/,
    arrange: () => {
      holdCell(findRichCell());
      // With a price of 50,000 the finder wants 250,000 in the treasury. At 249,000 it is silent,
      // and the next 1,000 bring it up to the limit.
      EconomyRepository.addLingShi(249_000);
      expect(findSeat()).toBeNull();
      EconomyRepository.addLingShi(1000);
    },
    follow: () => {
      const cells = WorldMapCellData.shared!;
      isAccepted(PlayerHeadquartersService.startRelocation(cells, findRichCell().id));
    },
  },
  slot: {
    find: findSlot,
    says: /^制符堂可增建符案，需1,000灵石$/,
    arrange: () => {
      currentSave().sect.level = 2;
      isAccepted(PeakUnlockService.tryUnlockPeak('fu'));
      // Ten times the price of 1,000, the reserve that `findSlot` asks for.
      EconomyRepository.addLingShi(10_000);
      // Moves everybody to the peak, so that a free hand for the new place is sure to be there.
      for (const each of DiscipleRepository.listLiving()) each.peak = 'fu';
      // Still null, because the places already built stand ready for work. Marking them as
      // crafting makes the workshop busy.
      expect(findSlot()).toBeNull();
      for (const slot of getFacility('talisman').slots) if (slot.built) slot.status = 'crafting';
    },
    follow: () => {
      const hall = getFacility('talisman');
      isAccepted(startSlotConstruction(hall, hall.slots.find(({ unlocked, built }) => unlocked && !built)!));
    },
  },
  garrison: {
    find: findGarrison,
    says: /^[^等]+驻守在外，修炼较慢，可“一键召回”$/,
    arrange: member => {
      // Members of realm 1 and 20 for comparison. The one on garrison duty isn't missed at first,
      // but is worth recalling at realm 30.
      for (const realm of [1, 20]) addCultivator({ realm });
      mockGarrisons(1);
      vi.spyOn(TaskDispatchService, 'listAttachedMembers').mockReturnValue([member]);
      expect(findGarrison()).toBeNull();
      member.realm = 30;
    },
    // Stands in for the recall by emptying the mocked list, so the recall itself isn't tested
    // here.
    follow: () => mockGarrisons(0),
  },
  earlyMasters: {
    find: findEarlyMasters,
    says: /峰虽未开通，也可先封峰主，修炼更快$/,
    follow: () => {
      // The peak must be closed and without a master, which is what the counsel is about. Each
      // call fills one such peak.
      const isVacant = (peak: ProfessionalPeakId) =>
        !PeakUnlockService.isUnlocked(peak) && !DiscipleRepository.getPeakMaster(peak);
      const peak = PROFESSIONAL_PEAK_IDS.find(isVacant)!;
      const [master] = DiscipleRepository.getPeakMasterCandidates(peak);
      isAccepted(SectMemberManagementService.appointPeakMaster(master.id, peak));
    },
  },
  elders: {
    find: findPeakElders,
    says: /^武峰可册封1位长老/,
    arrange: member => Object.assign(member, { peak: 'wu' }),
    follow: member => isAccepted(SectMemberManagementService.appointPeakElder(member.id, 'wu')),
  },
  farmland: {
    find: findFarmland,
    says: /灵田有\d+块可升级，共需[\d,]+灵石/,
    // Enough for more than one round. The loop ends when the plots are at their cap or the next
    // round costs more than is left, since the finder is silent in both cases.
    arrange: () => EconomyRepository.addLingShi(100_000),
    follow: () => isAccepted(BuildingRepository.upgradeAllFarmlandPlotsOneLevel()),
  },
  upgrade: {
    find: findUpgrade,
    says: /演武堂可升至2级，需50,000灵石/,
    arrange: () => {
      currentSave().sect.level = 2;
      // Covers the price alone, as `findUpgrade` asks for no reserve. Once begun, the upgrade
      // counts as running and is no longer proposed.
      EconomyRepository.addLingShi(50_000);
    },
    follow: () => isAccepted(BuildingRepository.startUpgrade('trainingGround')),
  },
  land: {
    find: findLand,
    says: /可派人探索相邻的/,
    follow: () => {
      // Sends the first available member to the land in reach, once per call, until the finder has
      // nothing more to propose.
      const [{ id }] = TaskDispatchService.listAvailableMembers();
      isAccepted(TaskDispatchService.dispatchWorldExploration(findLandInReach()!.cell.id, id));
    },
  },
  offices: {
    find: findOffices,
    says: /太上长老、武峰峰主虚位/,
    arrange: () => {
      // Taken off the class, these methods are called without `this`, so they must not rely on it.
      const { getSupremeElders, getPeakMaster } = DiscipleRepository;
      // Both offices are emptied so that the text has to name them together.
      for (const { id } of getSupremeElders()) DiscipleRepository.removeSupremeElder(id);
      const master = getPeakMaster('wu');
      if (master) DiscipleRepository.removePeakMaster(master.id);
    },
    follow: () => {
      const [elder] = SectMemberManagementService.listSupremeElderCandidates();
      // Fills one office per call and lets the current text decide which. The loop comes back for
      // the master once the elder is no longer mentioned.
      if (findOffices()!.text.includes('太上长老'))
        return isAccepted(SectMemberManagementService.appointSupremeElder(elder.id));
      const [master] = DiscipleRepository.getPeakMasterCandidates('wu');
      isAccepted(SectMemberManagementService.appointPeakMaster(master.id, 'wu'));
    },
  },
};

describe('a counsel', () => {
  let member: DiscipleRecord;
  beforeEach(async () => {
    // A fresh game for each case, because the cases change the save freely.
    await startGame({ pursuit: 'demon_slaying', land: true });
    revealLand(0, 1);
    // This member is handed to `arrange` and `follow`, and has to join after the start of the game
    // that it belongs to.
    member = addCultivator();
  });

  it.each(Object.entries(CASES))(
    '%s: can be followed and is gone then',
    (_, { find, says, arrange, follow }) => {
      arrange?.(member);
      // A finder that returns null fails here as well, since undefined doesn't match the pattern.
      expect(find()?.text).toMatch(says);
      // Some counsels have to be followed several times, such as one for each empty seat. The
      // limit of 50 stops the loop where following doesn't help, and the last expectation then
      // fails.
      for (let times = 0; find() && times < 50; times++) follow(member);
      expect(find()).toBeNull();
    },
  );
});

it('leaves alone what the automation does', async () => {
  await startGame();
  const member = addCultivator({ realm: 9, cultivation: 100 });
  InventoryRepository.add('pill_juqi', 1);
  EquipmentInstanceRepository.create('weapon_common_sword_offense');
  // The rules are set for everybody, because a single member without them could still be named.
  for (const each of DiscipleRepository.listLiving()) {
    const rules = getMemberSettingsForDisciple(each);
    Object.assign(rules, {
      autoBreakthrough: true,
      autoUseCultivationPills: true,
      autoWeaponMode: 'optimize',
    });
  }
  // Shows that a breakthrough is possible, so the silence below comes from the automation and not
  // from a lack of anything to do.
  expect(BreakthroughService.canBreakthrough(member)).toBe(true);
  expect([findBreakthrough(), findPills(), findLoadout()]).toEqual([null, null, null]);
});

it('names those who wait for a pill at the gate, where none for cultivation helps them', async () => {
  await startGame();
  const member = addCultivator({ realm: 9, cultivation: 100 });
  const others = DiscipleRepository.listLiving().filter(each => each !== member);
  // Leaves the member as the only one whose cultivation pills are up to the player.
  for (const each of others) getMemberSettingsForDisciple(each).autoUseCultivationPills = true;
  const rules = { autoBreakthrough: true, autoUseBreakthroughPills: true, autoUseCultivationPills: false };
  Object.assign(getMemberSettingsForDisciple(member), rules);
  expect(findBreakthrough()).toBeNull();
  // With this setting the automatic breakthrough holds back until a pill is there, and that wait
  // is what the player should hear about.
  currentSave().memberSettings.insufficient = 'wait';
  expect(findBreakthrough()?.text).toMatch(/成功率\d+%，自动突破在等丹药$/);
  expect(describeNextGate()).toContain(`${member.name}已到突破关口`);
  // The pill ends the wait. The one for cultivation brings no advice either, as the member has
  // already reached the gate.
  InventoryRepository.add('pill_zhuji', 1);
  InventoryRepository.add('pill_juqi', 1);
  expect([findBreakthrough(), findPills()]).toEqual([null, null]);
});

it('proposes an elder only where the office makes somebody faster', async () => {
  await startGame();
  const member = addCultivator();
  expect(findOffices()?.text).toContain('太上长老');
  // At the ceiling there is nothing left to speed up, so the office loses its use. Other vacancies
  // may still be named, which is why only this title is ruled out.
  member.realmCeiling = member.realm;
  expect(findOffices()?.text ?? '').not.toContain('太上长老');
});

it('sends nobody to conquer land who is needed at home', async () => {
  await startWarGame();
  // Explores the free neighbours first, so that conquest is what remains to be advised on.
  for (const { id } of listFreeNeighbors()) WorldExplorationCenter.complete(id);
  // The master is now the strongest, but has to stay at home. Only a second member of realm 40
  // makes the attack a sure one.
  DiscipleRepository.getSectMaster()!.realm = 40;
  expect(findLand()?.text).not.toContain('攻取');
  addCultivator({ realm: 40 });
  expect(findLand()?.text).toMatch(/^可攻取相邻的.+：派宜留守者以外最强的\d人，稳操胜券$/);
});

it('proposes no land that another force attacks', async () => {
  await startWarGame({ lingShi: 1_000_000 });
  // The list is taken once, so the armies below march on the same cells that were explored.
  const border = listFreeNeighbors();
  for (const { id } of border) WorldExplorationCenter.complete(id);
  expect(findLand()?.text).toMatch(/^可派.+成功率/);
  // Each cell on the border gets an attacker, so none is left to propose. Another counsel about
  // land may still appear, but not one with a success rate.
  for (const cell of border) sendArmy(listSectIds(8, 12)[0], cell);
  expect(findLand()?.text ?? '').not.toMatch(/成功率/);
});

it('names work for an idle furnace, and for one that waits for a material', async () => {
  await startWorkshops();
  // Opens the peak directly in the save, without the conditions that `tryUnlockPeak` would check.
  currentSave().sect.unlockedPeaks.push('dan');
  const { facility, recipe } = prepareBatch('alchemy');
  expect(findWork()).toEqual({
    text: `炼丹房有丹炉空着，可做${recipe.productName}；峰主殿中可改为自动`,
    place: 'alchemyRoom',
  });
  // One finished product in stock is enough for the recipe to be no longer proposed. It is removed
  // again before the next step.
  InventoryRepository.add(recipe.productId, 1);
  expect(findWork()?.text).not.toContain(recipe.productName);
  InventoryRepository.remove(recipe.productId, 1);
  facility.setContinuous(true);
  expect(findWork()).toBeNull();
  skipMonths(recipe.months);
  // The batch is over, but there is still no advice until another recipe can be made. Stocking one
  // below turns the silence into a proposal to switch.
  expect(findWork()).toBeNull();
  const other = stockWorkshop('alchemy', 1, listAllRecipes('alchemy', 'common')[1]);
  expect(findWork()?.text).toMatch(new RegExp(`^炼丹房缺.+停工，可改做${other.productName}$`));
  // With the furnace automatic, the search moves on to the next workshop, the herb garden.
  PeakAutoCraftService.setEnabled('dan', true);
  expect(findWork()?.text).toMatch(/^药圃有药田空着，可种/);
});

it('names a commission that can be met, and with enough prestige only one for a useful recipe', async () => {
  await startGame({ land: true, month: 1 });
  revealLand(0);
  // Asks for both answers at once: first while prestige is still needed, then with enough of it.
  const isNamed = () => [findCommission(false), findCommission(true)].map(counsel => counsel?.text);
  addCultivator();
  const order = postOffer('dan_medicine_order_common', {
    requiredProductId: 'pill_juqi',
    requiredProductName: '聚气丹',
    requiredQuantity: 1,
  });
  // Nothing is named while the pill is missing from the stock, whether prestige is needed or not.
  expect(isNamed()).toEqual([undefined, undefined]);
  InventoryRepository.add('pill_juqi', 1);
  expect(isNamed()).toEqual(['有人求取聚气丹，库中有现货，可得声望', undefined]);
  // Delivers the order, so that it can't interfere with the commissions posted next.
  expect(TaskDispatchService.submitItemDelivery(order.id).ok).toBe(true);

  const [useful, harmful] = ['pill_zhuji', 'pill_mihun'].map(
    id => PILL_RECIPE_CATALOG.find(({ productId }) => productId === id)!,
  );
  // The harmful recipe is posted first, so a finder that simply took the first commission would
  // fail.
  for (const { id, name } of [harmful, useful]) {
    postOffer('general_escort_common', { recipeRewardScriptureId: id, recipeRewardName: name });
  }
  expect(findCommission(true)?.text).toBe(`委托“乡镇短途护送”人手足够，可得《${useful.name}》`);
});

it('names urgent affairs that can be decided', async () => {
  await startGame();
  const affair = {
    category: 'opportunity',
    priority: 'urgent',
    status: 'pending',
    createdAtMonth: 0,
  } as const;
  // Both affairs have the same fields apart from the source, so it is the kind of source that
  // decides whether the player is called.
  AffairRepository.upsertSource('world_beast_tide', { sourceId: 'tide', ...affair });
  expect(findUrgentAffairs()).toBeNull();
  AffairRepository.upsertSource('world_cave', { sourceId: 'cave', ...affair });
  expect(findUrgentAffairs()?.text).toBe('有1件紧急事务等候宗主定夺');
});

it('advises only on what the next level lacks', async () => {
  const save = await startGame();
  const list = () => listCounsels(SectAdvancementService.getSnapshot());
  expect(list()).toHaveLength(3);
  // Enough combat power for the next level, so prestige is all that is lacking. The remaining
  // sentence has no `place`, because only time helps.
  const power = vi.spyOn(SectAdvancementService, 'getTotalCombatPower').mockReturnValue(5000);
  expect(list()).toEqual([{ text: '眼下没有无职弟子能胜任的委托，每年正月任务堂会有新的' }]);
  // With the prestige as well, nothing is lacking and the list is empty.
  EconomyRepository.addShengWang(100);
  expect(list()).toEqual([]);
  power.mockReturnValue(0);
  // At level 12 the list stays empty even with a combat power of 0.
  save.sect.level = 12;
  expect(list()).toEqual([]);
});
