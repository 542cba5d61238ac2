/*
 * Runs the three automatic loadout services against a small sect of two members, one strong and
 * one weak, and checks who ends up with which item. The tests write rules straight into the save,
 * then cause a pass through new stock, a passed month or a direct call. Talisman and pill passes
 * finish within a microtask, while weapon and art runs yield between turns, so those tests wait
 * with settle before they look.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { EquipmentInstanceRepository } from '../../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../../catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { ACTIVE_SHENTONG_CATALOG } from '../../../catalogs/shentong/ShentongCatalog';
import { getCurrentSave } from '../../../core/save/currentSave';
import { GameSaveService } from '../../../core/save/GameSaveService';
import { nextTurn } from '../../../engine/Time';
import type { TerritoryBuildingRecord } from '../../../expansion/territory/TerritoryBuildingRecord';
import { loadBareSect, passMonths, reloadSave } from '../../../testing';
import type { DiscipleRecord } from '../../DiscipleRecord';
import { DiscipleRepository } from '../../DiscipleRepository';
import type { MemberRuleGroup } from '../../settings/MemberSettingsTable';
import { MemberLoadoutService } from '../MemberLoadoutService';
import { MemberAutoCombatLoadoutService } from './MemberAutoCombatLoadoutService';
import { MemberAutoCombatPillService } from './MemberAutoCombatPillService';
import { MemberAutoTalismanService } from './MemberAutoTalismanService';

const SWORD = 'weapon_common_sword_offense';
const FINE_SWORD = 'weapon_refined_sword_offense';
const HAMMER = 'weapon_common_hammer_offense';

let strong: DiscipleRecord;
let weak: DiscipleRecord;

/** Sets the rules of the outer disciples, the only members besides the founders. */
function setRules(rules: Partial<MemberRuleGroup>): void {
  // Writes into the save without notifying anybody. A test therefore needs an event or an
  // applyCurrentSettings call afterwards before the new rules show any effect.
  Object.assign(getCurrentSave()!.memberSettings.peakGroups.main[8], rules);
}

function enableTalismans(...types: (keyof MemberRuleGroup['autoConfigureTalismans'])[]): void {
  // The copied switches replace the whole object, so a second call drops the types that an earlier
  // call turned on.
  const none = getCurrentSave()!.memberSettings.groups[0].autoConfigureTalismans;
  setRules({ autoConfigureTalismans: { ...none, ...Object.fromEntries(types.map(type => [type, true])) } });
}

const stock = (...ids: string[]) => {
  for (const id of ids) InventoryRepository.add(id, 1);
};
const store = (productId: string) => EquipmentInstanceRepository.create(productId)!.instanceId;

/** Waits long enough for a run that yields a few times. */
async function settle(turns = 20): Promise<void> {
  for (let turn = 0; turn < turns; turn++) await new Promise<void>(nextTurn);
}

beforeEach(async () => {
  // The strong member comes second in the list, so handing items out in plain list order would
  // favour the weak one and fail the tests.
  [weak, strong] = loadBareSect(2);
  Object.assign(strong, { realm: 9 });
  Object.assign(weak, { realm: 2 });
  // Equal skill leaves realm as the difference that decides between the two.
  strong.skills.wudao = weak.skills.wudao = 100;
  MemberAutoTalismanService.ensureStarted();
  MemberAutoCombatPillService.ensureStarted();
  MemberAutoCombatLoadoutService.ensureStarted();
  // Lets the run queued by starting the service end here, before a test sets its own rules.
  await settle();
});

describe('talismans and pills', () => {
  it('come to the strongest first, of five types at most', () => {
    // Eight types are switched on, more than a member has slots for. The service cuts the list to
    // the slot count, which is why the speed talisman below stays in stock.
    enableTalismans('empower', 'attack', 'guard', 'seal', 'formation_break', 'speed', 'blink', 'explore');
    stock(
      'talisman_common_speed',
      // Without effect, but the player has asked for it.
      'talisman_common_seal',
      'talisman_common_guard',
      'talisman_common_guard',
      'talisman_refined_guard',
    );
    // No await comes before this call, so the pass queued by the new stock has not run yet and all
    // three changes are counted here.
    expect(MemberAutoTalismanService.applyCurrentSettings()).toBe(3);
    expect(strong.equippedTalismanProductIds.slice(0, 2)).toEqual([
      'talisman_refined_guard',
      'talisman_common_seal',
    ]);
    // The strong member already has a guard talisman, so the next one goes to the weak member.
    expect(weak.equippedTalismanProductIds[0]).toBe('talisman_common_guard');
    // One common guard and the speed talisman are still in stock, yet nobody takes them: the count
    // stays 0 although slots are free.
    expect(MemberAutoTalismanService.applyCurrentSettings()).toBe(0);
  });

  it('are refilled in a microtask when new stock arrives', async () => {
    enableTalismans('attack');
    setRules({ autoConfigureCombatPills: true });
    stock('talisman_common_attack_fire', 'pill_buxue');
    // Adding stock only queues a pass, so the slot is still empty at this point.
    expect(strong.equippedTalismanProductIds[0]).toBeNull();
    // One microtask is enough for both the talisman and the pill service, which each queue their
    // own pass.
    await Promise.resolve();
    expect(strong.equippedTalismanProductIds[0]).toBe('talisman_common_attack_fire');
    expect(strong.equippedPillProductIds[0]).toBe('pill_buxue');
  });

  it('wait for a member that is away', async () => {
    setRules({ autoConfigureCombatPills: true });
    // Both members must be away, since either one at home would take the single pill.
    for (const member of [strong, weak]) Object.assign(member, { status: 'out', currentTask: 'task_1' });
    stock('pill_buxue');
    await settle();
    expect(InventoryRepository.getQuantity('pill_buxue')).toBe(1);
    Object.assign(weak, { status: 'cultivating', currentTask: null });
    // Assigning the status raises no event, so the test reports the return itself. The pass then
    // covers just the reported member.
    DiscipleRepository.notifyLoadoutEligibilityChanged([weak.id]);
    await settle();
    expect(weak.equippedPillProductIds[0]).toBe('pill_buxue');
  });
});

it('gives nothing to a branch sect, whose members a load puts at home until the land is there', async () => {
  setRules({ autoConfigureCombatPills: true, autoWeaponMode: 'fill_empty' });
  enableTalismans('attack');
  const stationedMemberRosterIndices = [DiscipleRepository.getRosterIndex(strong.id)!];
  reloadSave(({ world }) => {
    const branch = { id: 'branch', cellId: 'a', type: 'branch_sect', stationedMemberRosterIndices };
    world.territoryBuildings = { branch: branch as unknown as TerritoryBuildingRecord };
  });
  // The load creates new records, so the old references must be replaced by looking up the same
  // ids.
  [strong, weak] = [strong, weak].map(({ id }) => DiscipleRepository.getById(id)!);
  // Both members show the same location after the load, so location alone cannot explain why the
  // strong one gets nothing.
  expect(strong.location).toBe(weak.location);
  // There is one of each item, and the strong member comes first in priority. He would take all of
  // them if he counted as being at home.
  stock('pill_buxue', 'talisman_common_attack_fire');
  store(SWORD);
  await settle();
  const carried = (member: DiscipleRecord) => [
    member.equippedPillProductIds[0],
    member.equippedTalismanProductIds[0],
    member.equippedWeaponProductId,
  ];
  expect(carried(strong)).toEqual([null, null, null]);
  expect(carried(weak)).toEqual(['pill_buxue', 'talisman_common_attack_fire', SWORD]);
});

describe('weapons and arts', () => {
  // Goes through the service for manual changes, so a weapon moved this way can be held until the
  // month ends. Several tests pass a month for that reason.
  const give = (member: DiscipleRecord, instanceId: string | null) =>
    MemberLoadoutService.changeSlot(member.id, 'weapon', 0, instanceId);
  const weapons = () => [strong.equippedWeaponProductId, weak.equippedWeaponProductId];

  it('equips only unarmed members', async () => {
    give(weak, store(SWORD));
    setRules({ autoWeaponMode: 'fill_empty' });
    store(HAMMER);
    store(FINE_SWORD);
    await settle();
    expect(weapons()).toEqual([FINE_SWORD, SWORD]);
  });

  it('moves the best to the strongest, but nothing that is locked', async () => {
    // Each member starts with the weapon meant for the other, so the final result needs a swap
    // within one commit.
    give(weak, store(FINE_SWORD));
    give(strong, store(SWORD));
    InventoryRepository.setLocked(FINE_SWORD, true);
    setRules({ autoWeaponMode: 'optimize' });
    await passMonths(1);
    expect(weapons()).toEqual([SWORD, FINE_SWORD]);
    // Unlocking queues a run by itself through the inventory event, so no further month has to
    // pass.
    InventoryRepository.setLocked(FINE_SWORD, false);
    await settle();
    expect(weapons()).toEqual([FINE_SWORD, SWORD]);
  });

  it('lets members keep one of equal weapons, else hands out the first', async () => {
    const [first, second, third] = [store(SWORD), store(SWORD), store(SWORD)];
    // Takes the middle one of three equal swords, so that keeping it can be told apart from being
    // given the first.
    give(strong, second);
    setRules({ autoWeaponMode: 'optimize' });
    MemberAutoCombatLoadoutService.applyCurrentSettings();
    await settle();
    expect([strong.equippedWeaponInstanceId, weak.equippedWeaponInstanceId]).toEqual([second, first]);
    expect(EquipmentInstanceRepository.get(third)!.equippedByRosterIndex).toBeNull();
  });

  it.each([
    ['甲', '乙'],
    ['乙', '甲'],
  ])('takes nothing from an equal, whether they are called %s and %s', async (...names) => {
    // The names are taken from the end: with 甲 and 乙 the weak member becomes 乙 and the strong one
    // 甲. The second round reverses this, which shows that the name order does not decide who keeps
    // the sword.
    for (const member of [weak, strong]) Object.assign(member, { realm: 9, name: names.pop() });
    ScriptureRepository.collect('shentong_common_sword_fire');
    give(strong, store(FINE_SWORD));
    MemberLoadoutService.changeActiveShentong(strong.id, 'shentong_common_sword_fire');
    store(HAMMER);
    setRules({ autoWeaponMode: 'optimize' });
    await passMonths(1);
    expect(weapons()).toEqual([FINE_SWORD, HAMMER]);
  });

  it('hands on what an equal gives up later', async () => {
    for (const member of [weak, strong]) Object.assign(member, { realm: 9 });
    [weak.name, strong.name] = ['甲', '乙'];
    ScriptureRepository.collect('shentong_common_hammer_fire');
    // The weak member starts with the lesser hammer and a hammer art, so the refined hammer suits
    // him once the strong one lets go of it.
    give(weak, store(HAMMER));
    MemberLoadoutService.changeActiveShentong(weak.id, 'shentong_common_hammer_fire');
    give(strong, store('weapon_refined_hammer_offense'));
    setRules({ autoWeaponMode: 'optimize' });
    await passMonths(2);
    store('weapon_spirit_sword_offense');
    await settle();
    // A run does not queue itself again for the weapons it moves. The next month does, because a
    // run that changed something leaves no settled save behind.
    await passMonths(1);
    await settle();
    expect(weapons()).toEqual(['weapon_spirit_sword_offense', 'weapon_refined_hammer_offense']);
  });

  it('leaves what the player has just moved or taken off until the month ends, also after a load', async () => {
    store(SWORD);
    give(weak, store(FINE_SWORD));
    setRules({ autoWeaponMode: 'optimize' });
    MemberAutoCombatLoadoutService.applyCurrentSettings();
    await settle();
    expect(weapons()).toEqual([SWORD, FINE_SWORD]);
    // The sword taken off is now the only one in the stores, and it is held, so the weak member
    // stays unarmed.
    give(weak, null);
    await settle();
    expect(weapons()).toEqual([SWORD, null]);
    // The held weapons are kept per save and are lost here. The month still starts a run, because
    // the loaded save is not the one in which the last run settled.
    reloadSave();
    [strong, weak] = [strong, weak].map(({ id }) => DiscipleRepository.getById(id)!);
    await passMonths(1);
    expect(weapons()).toEqual([FINE_SWORD, SWORD]);
  });

  it('disarms a member whose art fits none of the remaining weapons', async () => {
    ScriptureRepository.collect('shentong_common_sword_fire');
    give(weak, store(SWORD));
    MemberLoadoutService.changeActiveShentong(weak.id, 'shentong_common_sword_fire');
    setRules({ autoWeaponMode: 'optimize' });
    await passMonths(1);
    expect(weapons()).toEqual([SWORD, null]);
    // The art survives the loss of the sword, because a commit checks an art only when it changes.
    expect(weak.equippedActiveShentongId).toBe('shentong_common_sword_fire');
  });

  it('chooses the best art for the weapon, or leaves the old one', async () => {
    give(strong, store(SWORD));
    give(weak, store(HAMMER));
    // Set directly on the record, since this art does not match the hammer he carries.
    weak.equippedActiveShentongId = 'shentong_common_staff_fire';
    setRules({ autoShentongMode: 'optimize' });
    ScriptureRepository.collectMany([
      'shentong_common_sword_ice',
      'shentong_common_sword_fire',
      'shentong_immortal_sword_fire',
    ]);
    await settle();
    expect(strong.equippedActiveShentongId).toBe('shentong_common_sword_fire');
    // The collected arts are all for swords. With nothing to suit a hammer, the old art stays
    // instead of being cleared.
    expect(weak.equippedActiveShentongId).toBe('shentong_common_staff_fire');
  });

  describe('planned over several turns', () => {
    const startLongRun = async () => {
      setRules({ autoWeaponMode: 'fill_empty', autoShentongMode: 'optimize' });
      MemberAutoCombatLoadoutService.applyCurrentSettings();
      // One turn is too short for the plan to finish. The check below proves that the run is still
      // under way, without which the tests that interrupt it would show nothing.
      await settle(1);
      expect(weapons()).toEqual([null, null]);
    };

    beforeEach(async () => {
      // Collecting the whole catalog gives the planner enough candidates to spread its work over
      // several turns.
      ScriptureRepository.collectMany(ACTIVE_SHENTONG_CATALOG.map(({ id }) => id));
      store(SWORD);
      await settle();
    });

    it('are carried out in the end', async () => {
      await startLongRun();
      await settle();
      expect(weapons()).toEqual([SWORD, null]);
    });

    it('are planned anew with settings saved meanwhile', async () => {
      await startLongRun();
      setRules({ autoWeaponMode: 'off', autoShentongMode: 'off' });
      // This arrives while the first run is planning, so that plan is thrown away and a new one is
      // made with these settings.
      MemberAutoCombatLoadoutService.applyCurrentSettings(getCurrentSave()!.memberSettings);
      await settle();
      expect(weapons()).toEqual([null, null]);
    });

    it('are not carried over into another game, where the same ids mean other members', async () => {
      const save = getCurrentSave()!;
      // Cloned before startLongRun changes the rules, so the other game keeps rules that arm
      // nobody. A weapon on the member there could only come from the interrupted plan.
      const other = structuredClone({
        ...save,
        disciples: DiscipleRepository.collectProgressState() as never,
      });
      await startLongRun();
      GameSaveService.replaceCurrentSave(other);
      await settle();
      // Looked up again by id, because the variable still refers to the record of the replaced
      // game.
      expect(DiscipleRepository.getById(strong.id)).toMatchObject({ equippedWeaponInstanceId: null });
    });
  });
});
