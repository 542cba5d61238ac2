/*
 * Exercises the loadout service together with the item, equipment and scripture repositories; the
 * supply plan is the one thing replaced by a mock. Each test starts from a newly loaded sect of
 * three members and records the notices that listeners receive. The groups cover the player's own
 * changes, the lists of choices, and the automatic changes, where stock, slots, return values and
 * notices are checked against each other.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { loadBareSect } from '../../testing';
import type { DeploymentSupplyRule, DeploymentSupplySlots } from '../../training/deployment/DeploymentPreset';
import { DianjiangPlatformRepository } from '../../training/deployment/DianjiangPlatformRepository';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { listAvailableProducts } from './LoadoutChoices';
import { MemberLoadoutService } from './MemberLoadoutService';

const SWORD = 'weapon_common_sword_offense';
const HAMMER = 'weapon_common_hammer_offense';
const SWORD_ART = 'shentong_common_sword_fire';
const FIRE_TALISMAN = 'talisman_common_attack_fire';
const ICE_TALISMAN = 'talisman_common_attack_ice';

let members: DiscipleRecord[];
let member: DiscipleRecord;
let notices: (readonly string[])[];
let stopListening: () => void;

/**
 * Weapons are slotted by instance id and not by template id, so tests need the id returned here.
 * The assertion after create makes a bad template fail at once.
 */
function store(templateId: string, affixIds: string[] = []): string {
  return EquipmentInstanceRepository.create(templateId, { affixIds })!.instanceId;
}

/**
 * Adds one piece for each id given.
 */
function stock(...ids: string[]): void {
  for (const id of ids) InventoryRepository.add(id, 1);
}

beforeEach(() => {
  members = loadBareSect(3);
  [member] = members;
  // High enough for the art used below, which needs 60, so a test must lower the skill to see that
  // refusal.
  member.skills.wudao = 200;
  notices = [];
  stopListening = MemberLoadoutService.onLoadoutChanged(ids => notices.push(ids));
});

afterEach(() => {
  // Without this, listeners of earlier tests would go on pushing into the shared notices array.
  stopListening();
  vi.restoreAllMocks();
});

describe('slots changed by the player', () => {
  // Reads the member when called, so it works on the record that beforeEach has just set.
  const change = (kind: 'weapon' | 'talisman' | 'pill', index: number, id: string | null) =>
    MemberLoadoutService.changeSlot(member.id, kind, index, id);

  it('moves pieces between warehouse and slot, locked ones too', () => {
    stock(FIRE_TALISMAN, 'pill_buxue', 'pill_manli');
    InventoryRepository.setLocked(FIRE_TALISMAN, true);
    expect(change('talisman', 1, FIRE_TALISMAN)).toEqual({ ok: true, value: null });
    expect(InventoryRepository.getQuantity(FIRE_TALISMAN)).toBe(0);
    // Choosing the product that is already in the slot succeeds although the stock is now 0, since
    // nothing has to be taken from the warehouse.
    expect(change('talisman', 1, FIRE_TALISMAN)).toEqual({ ok: true, value: FIRE_TALISMAN });

    expect(change('pill', 0, 'pill_buxue').ok).toBe(true);
    InventoryRepository.markSeen('pill_buxue');
    // The swap returns the old pill to the warehouse. It was marked as seen before, and coming
    // back must not make it new again.
    expect(change('pill', 0, 'pill_manli')).toEqual({ ok: true, value: 'pill_buxue' });
    const back = InventoryRepository.list().find(({ id }) => id === 'pill_buxue');
    expect(back).toMatchObject({ quantity: 1, isNew: false });
    // Four successful calls give three notices, because the repeated talisman changed nothing.
    expect(notices).toEqual([[member.id], [member.id], [member.id]]);
  });

  it('gives the reason for a refusal', () => {
    // The ice talisman is stocked so that its refusal comes from the root and not from an empty
    // warehouse. The fire talisman is left out so that it passes the other checks and fails on
    // stock.
    stock(ICE_TALISMAN, 'pill_juqi');
    expect(MemberLoadoutService.changeSlot('nobody', 'pill', 0, null)).toMatchObject({
      reason: '未找到该成员',
    });
    // Supply slots run from 0 to 4, so 5 is the first invalid index. A weapon has slot 0 only.
    // Even emptying is refused for a bad index.
    expect(change('pill', 5, null)).toMatchObject({ reason: '配置槽位无效' });
    expect(change('weapon', 1, null)).toMatchObject({ reason: '配置槽位无效' });
    expect(change('pill', 0, 'pill_juqi')).toMatchObject({
      reason: '该丹药不是战斗用药，不能配置到随身丹药槽',
    });
    expect(change('talisman', 0, 'pill_juqi')).toMatchObject({ reason: '物品类型与槽位不符' });
    expect(change('talisman', 0, ICE_TALISMAN)).toMatchObject({
      reason: '该符箓与成员灵根不契合，无法发挥增幅',
    });
    expect(change('talisman', 0, FIRE_TALISMAN)).toMatchObject({ reason: '仓库中没有该物品' });
    expect(change('weapon', 0, 'weapon_instance_999')).toMatchObject({ reason: '该武器已不在库房中' });
    // A refusal must leave listeners silent.
    expect(notices).toEqual([]);
  });

  it('only unequips fallen members, and changes nothing for absent ones', () => {
    stock('pill_buxue', 'pill_manli');
    change('pill', 0, 'pill_buxue');
    member.status = 'out';
    // A member who is out can't even take an item off, whereas a fallen one can.
    expect(change('pill', 0, null)).toMatchObject({ reason: '成员正在执行任务，返宗后方可调整配置' });
    expect(MemberLoadoutService.changeActiveShentong(member.id, null)).toMatchObject({ ok: false });
    member.status = 'fallen';
    expect(change('pill', 1, 'pill_manli')).toMatchObject({ reason: '陨落成员只能卸下随身物品' });
    expect(change('pill', 0, null)).toMatchObject({ ok: true });
  });

  it('hands a weapon to one member at a time', () => {
    const [sword, hammer] = [store(SWORD), store(HAMMER)];
    expect(change('weapon', 0, sword)).toEqual({ ok: true, value: null });
    expect(member.equippedWeaponProductId).toBe(SWORD);
    // The sword belongs to the first member until it is released, so a second member can't take
    // the same instance.
    expect(MemberLoadoutService.changeSlot(members[1].id, 'weapon', 0, sword)).toMatchObject({ ok: false });
    // The result names the product held before, not its instance id.
    expect(change('weapon', 0, hammer)).toEqual({ ok: true, value: SWORD });
    expect(EquipmentInstanceRepository.get(sword)!.equippedByRosterIndex).toBeNull();
    expect(EquipmentInstanceRepository.get(hammer)!.equippedByRosterIndex).toBe(
      DiscipleRepository.getRosterIndex(member.id),
    );
    expect(change('weapon', 0, null).ok).toBe(true);
    expect(member.equippedWeaponProductId).toBeNull();
  });

  it('needs library, weapon and skill for an art', () => {
    // Each refusal below is cleared before the next is expected, which shows the order of the
    // checks: definition, library, weapon, weapon type, then skill.
    const take = (id: string | null) => MemberLoadoutService.changeActiveShentong(member.id, id);
    expect(take('no_art')).toMatchObject({ reason: '该神通不存在' });
    expect(take(SWORD_ART)).toMatchObject({ reason: '藏经阁尚未收录该神通' });
    // The hammer art is collected as well, so that the list of choices further down proves it
    // filters by the weapon in hand.
    ScriptureRepository.collectMany([SWORD_ART, 'shentong_common_hammer_fire']);
    expect(take(SWORD_ART)).toMatchObject({ reason: '需要先装备对应类型的武器' });
    change('weapon', 0, store(HAMMER));
    expect(take(SWORD_ART)).toMatchObject({ reason: '当前武器类型与神通不符' });
    change('weapon', 0, store(SWORD));
    member.skills.wudao = 10;
    expect(take(SWORD_ART)).toMatchObject({ reason: '武道不足，需要达到60' });
    member.skills.wudao = 200;
    expect(MemberLoadoutService.listAvailableShentongChoices(member).map(art => art.definition.id)).toEqual([
      SWORD_ART,
    ]);
    expect(take(SWORD_ART)).toEqual({ ok: true, value: null });
    // Written straight into the record, because the service would refuse an unknown id.
    member.equippedActiveShentongId = 'lost_art';
    expect(MemberLoadoutService.getShentongUnavailableReason(member)).toBe('神通定义已经失效');
  });

  it('gives everything back when a member leaves', () => {
    const sword = store(SWORD);
    stock(FIRE_TALISMAN, 'pill_buxue');
    change('weapon', 0, sword);
    // Late slots are used here and for the pill, to show that the return covers more than the
    // first slot.
    change('talisman', 4, FIRE_TALISMAN);
    change('pill', 2, 'pill_buxue');
    expect(MemberLoadoutService.returnAllLoadoutToStorage(member.id)).toEqual({
      ok: true,
      value: SWORD,
    });
    expect(EquipmentInstanceRepository.get(sword)!.equippedByRosterIndex).toBeNull();
    expect(InventoryRepository.getQuantity(FIRE_TALISMAN)).toBe(1);
    expect(InventoryRepository.getQuantity('pill_buxue')).toBe(1);
    // Five talisman and five pill slots make ten nulls: the arrays are emptied but keep their
    // length.
    expect([...member.equippedTalismanProductIds, ...member.equippedPillProductIds]).toEqual(
      new Array(10).fill(null),
    );
  });
});

describe('choices', () => {
  it('puts equal weapons together and the best first', () => {
    // Two plain swords merge into one choice with quantity 2. The third has an affix and stays
    // separate, and the refined sword comes first.
    const first = store(SWORD);
    store(SWORD);
    store(SWORD, ['wash_hp_2']);
    store('weapon_refined_sword_offense');
    const choices = MemberLoadoutService.listAvailableChoices('weapon', member);
    expect(choices.map(choice => [choice.item.id, choice.quantity, choice.washEffect])).toEqual([
      ['weapon_refined_sword_offense', 1, '无'],
      [SWORD, 2, '无'],
      [SWORD, 1, '生命 +2%'],
    ]);
    // A merged choice carries the id of one real instance, here the first stored, which changeSlot
    // can then equip.
    expect(choices[1]).toMatchObject({ selectionId: first, effect: '攻击+5%、攻速0.74' });
  });

  it('leaves out talismans that the root cannot use', () => {
    stock(ICE_TALISMAN, FIRE_TALISMAN, 'talisman_refined_guard');
    const ids = listAvailableProducts('talisman', member).map(item => item.id);
    expect(ids).toEqual(expect.arrayContaining(['talisman_refined_guard', FIRE_TALISMAN]));
    // Compares positions rather than the whole list, so only the refined talisman's place before
    // the common one matters.
    expect(ids.indexOf('talisman_refined_guard')).toBeLessThan(ids.indexOf(FIRE_TALISMAN));
    expect(ids).not.toContain(ICE_TALISMAN);
  });
});

describe('automatic changes', () => {
  const plan = (supplies: Partial<DeploymentSupplySlots>) => {
    // A null entry means that the plan has no rule for the slot. Both kinds get five such entries
    // unless the test overrides them.
    const slots = { talisman: new Array(5).fill(null), pill: new Array(5).fill(null), ...supplies };
    vi.spyOn(DianjiangPlatformRepository, 'getMemberSupplies').mockReturnValue(slots);
  };
  // A rule with a null product demands an empty slot, which differs from having no rule.
  const want = (productId: string | null, allowSubstitute = false): DeploymentSupplyRule => ({
    productId,
    allowSubstitute,
  });

  // A member is free only when at the sect, not out and without a task. An empty location or one
  // of the training hall fails, while spaces around the name are ignored.
  it.each([
    ['宗门驻地·疗伤', 'injured', null, true],
    ['武峰·演武堂', 'training', null, false],
    ['', 'cultivating', null, false],
    ['宗门', 'out', null, false],
    ['宗门', 'cultivating', 'task_1', false],
    [' 宗门 ', 'cultivating', null, true],
  ] as const)('at "%s", %s, with task %s: %s', (location, status, currentTask, isFree) => {
    // Uses a changed copy, so the shared member record stays as it was.
    expect(MemberLoadoutService.canAutoConfigureLoadout({ ...member, location, status, currentTask })).toBe(
      isFree,
    );
  });

  it('fills one talisman of each wanted type, the best in store, beside the planned slots', () => {
    stock(FIRE_TALISMAN, 'talisman_refined_attack_fire', 'talisman_common_guard', 'talisman_immortal_seal');
    // An attack talisman of the ice element, which this member's root can't use, so it must be
    // passed over.
    stock('talisman_immortal_attack_ice');
    // Slot 0 is planned to stay empty, so filling has to begin at slot 1.
    plan({ talisman: [want(null), null, null, null, null] });
    const fill = () => MemberLoadoutService.fillEmptyTalismanSlots(member, new Set(['attack', 'guard']));
    expect(fill()).toBe(2);
    expect(member.equippedTalismanProductIds).toEqual([
      null,
      'talisman_refined_attack_fire',
      'talisman_common_guard',
      null,
      null,
    ]);
    // Both wanted types are carried now, so a second run finds nothing missing.
    expect(fill()).toBe(0);
    expect(notices).toEqual([]);
  });

  it('fills one pill of each category, the best that is neither locked nor too precious', () => {
    stock('pill_manli', 'pill_buxue', 'pill_shengxue', 'pill_tiefu', 'pill_tiegu', 'pill_tianxing');
    // With the better pill of its pair locked, the automatic fill has to fall back to pill_tiefu.
    // The player's own changes ignore such locks.
    InventoryRepository.setLocked('pill_tiegu', true);
    expect(MemberLoadoutService.fillEmptyCombatPillSlots(member)).toBe(4);
    expect(member.equippedPillProductIds).toEqual([
      'pill_shengxue',
      'pill_manli',
      'pill_tiefu',
      'pill_tianxing',
      null,
    ]);
  });

  it('carries a substitute until the planned pill is in store', () => {
    stock('pill_buxue', 'pill_shengji', 'pill_manli');
    plan({ pill: [want('pill_shengxue', true), want('pill_huiyuan'), want(null), null, null] });
    // Placed without taking stock, in a slot that the plan wants empty, so the first run must send
    // it to the warehouse.
    member.equippedPillProductIds[2] = 'pill_tiefu';
    const apply = () => MemberLoadoutService.applyDeploymentSupplies(member, 'pill');

    expect(MemberLoadoutService.getDeploymentSupplyShortage(member)).toBe(`${member.name}缺少生血丹`);
    // One pill returned from slot 2 and one substitute equipped in slot 0 make 2. Slot 1 allows no
    // substitute and stays empty.
    expect(apply()).toBe(2);
    expect(member.equippedPillProductIds).toEqual(['pill_buxue', null, null, null, null]);
    expect(InventoryRepository.getQuantity('pill_tiefu')).toBe(1);
    // Slot 0 now passes with its substitute, so the message moves on to slot 1.
    expect(MemberLoadoutService.getDeploymentSupplyShortage(member)).toBe(`${member.name}缺少回元丹`);
    expect(apply()).toBe(0);

    stock('pill_shengxue', 'pill_huiyuan');
    // The substitute goes back, the planned pill replaces it, and slot 1 is filled: 3 changes.
    expect(apply()).toBe(3);
    expect(member.equippedPillProductIds).toEqual(['pill_shengxue', 'pill_huiyuan', null, null, null]);
    expect(MemberLoadoutService.getDeploymentSupplyShortage(member)).toBeNull();
    member.equippedPillProductIds[2] = 'pill_tiefu';
    // Being out stops the plan from being applied, but the shortage is still reported.
    member.status = 'out';
    expect(apply()).toBe(0);
    expect(MemberLoadoutService.getDeploymentSupplyShortage(member)).toBe(`${member.name}的指定空槽待调整`);
  });

  it('commits all weapons or none, and lets members hand them on', async () => {
    const [first, second] = members;
    const [sword, hammer] = [store(SWORD), store(HAMMER)];
    // Can be called detached from the class, because the method refers to the class by name and
    // not through this.
    const commit = MemberLoadoutService.applyAutomaticCombatLoadouts;
    MemberLoadoutService.changeSlot(first.id, 'weapon', 0, sword);
    // Drops the notice of the setup change; the listener pushes into whatever array the variable
    // holds.
    notices = [];

    // The second member receives the sword that the first gives up in the same batch, so the
    // changes have to be judged together.
    const swap = [
      { discipleId: first.id, weaponInstanceId: hammer },
      { discipleId: second.id, weaponInstanceId: sword },
    ];
    second.status = 'out';
    expect(commit(swap)).toBe(0);
    second.status = 'cultivating';
    InventoryRepository.setLocked(SWORD, true);
    expect(commit(swap)).toBe(0);
    InventoryRepository.setLocked(SWORD, false);
    // Three more batches that must fail as a whole: one hammer for two members, a sword whose
    // carrier gives up nothing, and the same member twice.
    expect(commit([swap[0], { discipleId: second.id, weaponInstanceId: hammer }])).toBe(0);
    expect(commit([{ discipleId: second.id, weaponInstanceId: sword }])).toBe(0);
    expect(commit([swap[0], swap[0]])).toBe(0);
    // After five refused batches the first member still has the sword, so nothing was applied in
    // part.
    expect(first.equippedWeaponInstanceId).toBe(sword);

    expect(commit(swap)).toBe(2);
    expect([first.equippedWeaponProductId, second.equippedWeaponProductId]).toEqual([HAMMER, SWORD]);
    expect(EquipmentInstanceRepository.get(sword)!.equippedByRosterIndex).toBe(
      DiscipleRepository.getRosterIndex(second.id),
    );
    // The member already has this hammer, so there is no change to count.
    expect(commit([{ discipleId: first.id, weaponInstanceId: hammer }])).toBe(0);

    MemberLoadoutService.notifyBatchLoadoutChanged([members[2].id]);
    // The swap and the extra id wait together. Nothing is sent until the awaited promise lets
    // microtasks run, and then one notice names all three members.
    expect(notices).toEqual([]);
    await Promise.resolve();
    expect(notices).toEqual([[first.id, second.id, members[2].id]]);
  });
});
