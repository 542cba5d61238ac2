/*
 * Checks the weapon rules through the repository and a loaded save: the arithmetic of quality and
 * washing, repair of stored data, numbering, taking and restoring, locks, holders and copies.
 * Before each test a save without weapons is loaded and two listeners start to write to `changes`,
 * so a test can tell which notifications an action causes. Tests that care only about later
 * notifications empty that array first. Serials follow the order of creation, which is why
 * expectations name weapons by number.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { InventoryRepository } from '../items/InventoryRepository';
import { getWeaponQipuByProductId } from '../recipes/WeaponQipuCatalog';
import { EquipmentInstanceRepository as Weapons } from './EquipmentInstanceRepository';
import {
  applyWeaponInstanceAmpStats,
  applyWeaponInstanceAttackSpeed,
  describeWeaponWashAffix,
  parseWeaponWashAffix,
  type WeaponQuality,
} from './EquipmentInstanceTypes';

const SWORD = 'weapon_common_sword_offense';
const HAMMER = 'weapon_common_hammer_guard';

let save: GameSave | null;

let changes: string[];

/**
 * Takes `unknown` and casts, so that a test can load broken records. `save` refers to the same
 * object that the service receives, which lets a test see what the section wrote into it.
 */
function load(equipmentInstances: unknown): void {
  save = { warehouse: { items: {} }, equipmentInstances } as unknown as GameSave;
  GameSaveService.replaceCurrentSave(save);
}

function ids(instances: readonly { instanceId: string }[]): string[] {
  return instances.map(instance => instance.instanceId.replace('weapon_instance_', ''));
}

beforeEach(() => {
  load({ nextSerial: 1, instances: {} });
  changes = [];
  const stops = [
    Weapons.onChanged(() => changes.push('changed')),
    Weapons.onStoredChanged(() => changes.push('stored')),
  ];
  // Vitest runs the returned function after the test. Without it, earlier listeners would stay
  // registered and push into the current `changes` too, since they read the variable and not the
  // array it once held.
  return () => {
    for (const stop of stops) stop();
  };
});

describe('what a piece is worth to its holder', () => {
  // Results read attack/defense/hp, then speed. The sword's figures fit a base attack of 5: lower
  // gives 4.5, rounded to 5, and supreme gives 6, to which the wash adds 3. In the last row the
  // unknown affix is skipped and the hp wash counts, so the attack wash behind it has no effect.
  it.each<[string, WeaponQuality, string[], string]>([
    [SWORD, 'lower', [], '5/0/0 74'],
    [SWORD, 'upper', [], '6/0/0 74'],
    [SWORD, 'supreme', ['wash_attack_3'], '9/0/0 74'],
    [SWORD, 'supreme', ['wash_speed_2'], '6/0/0 76'],
    [HAMMER, 'upper', [], '17/7/0 65'],
    [HAMMER, 'lower', ['other', 'wash_hp_1', 'wash_attack_3'], '14/5/1 65'],
  ])('%s of %s quality with %j', (productId, quality, affixIds, expected) => {
    const { ampStats, attackSpeed } = getWeaponQipuByProductId(productId)!;
    const { attackAmp, defenseAmp, hpAmp } = applyWeaponInstanceAmpStats(ampStats, quality, affixIds);
    const speed = applyWeaponInstanceAttackSpeed(attackSpeed, affixIds);
    expect(`${attackAmp}/${defenseAmp}/${hpAmp} ${speed}`).toBe(expected);
  });

  it('names the wash and rejects an invalid one', () => {
    expect(describeWeaponWashAffix([])).toBe('无');
    expect(describeWeaponWashAffix(['x', 'wash_defense_2'])).toBe('防御 +2%');
    expect(describeWeaponWashAffix(['wash_speed_2'])).toBe('攻速 +0.02');
    // Level 4 is out of range, and the pattern must match the whole id, so a trailing letter
    // fails. Null is treated like an empty id.
    expect(['wash_attack_4', 'wash_attack_1x', '', null].map(parseWeaponWashAffix)).toEqual([
      null,
      null,
      null,
      null,
    ]);
  });
});

describe('weapons of the sect', () => {
  it('cleans a stored section and shares it with the save', () => {
    // One of four entries survives: `gone` and `broken` have no known template, and `again` claims
    // an id already kept. In the survivor the grade comes from the template, the unknown quality
    // falls back to middle and the holder 4.5 becomes 4.
    load({
      nextSerial: 1,
      instances: {
        weapon_instance_9: {
          templateId: SWORD,
          grade: 'dao',
          quality: 'divine',
          affixIds: ['wash_hp_2', '', 'wash_hp_2', 7],
          craftedMonth: -3,
          equippedByRosterIndex: 4.5,
          isNew: 1,
        },
        gone: { templateId: 'weapon_common_saber_balanced' },
        again: { instanceId: 'weapon_instance_9', templateId: HAMMER },
        broken: null,
      },
    });
    expect(Weapons.listAll()).toEqual([
      {
        instanceId: 'weapon_instance_9',
        templateId: SWORD,
        grade: 'common',
        quality: 'middle',
        affixIds: ['wash_hp_2'],
        crafterRosterIndex: null,
        craftedMonth: 0,
        equippedByRosterIndex: 4,
        isNew: true,
      },
    ]);
    // The stored serial of 1 is raised past the surviving id: 9 + 1 = 10.
    expect(save?.equipmentInstances.nextSerial).toBe(10);
    expect(Object.values(save!.equipmentInstances.instances)).toEqual(Weapons.listAll());
    // The store caches its list per `instances` object, so a newly loaded save must not be
    // answered with the list from the one before.
    load({ nextSerial: 1, instances: {} });
    expect(Weapons.listAll()).toEqual([]);
  });

  it('numbers new pieces past those that exist', () => {
    // A refused product id uses up no serial and notifies nobody: the sword still becomes number
    // 1, and `changes` holds just its two entries.
    expect(Weapons.create('iron_ore')).toBeNull();
    expect(Weapons.create(SWORD)).toMatchObject({ instanceId: 'weapon_instance_1', isNew: true });
    expect(changes).toEqual(['changed', 'stored']);
    load({ nextSerial: 5, instances: { weapon_instance_5: { templateId: SWORD } } });
    expect(ids([Weapons.create(SWORD, { quality: 'upper', isNew: false })!])).toEqual(['6']);
    expect(save?.equipmentInstances.nextSerial).toBe(7);
  });

  it('takes whole orders only, and puts a failed one back at the end', () => {
    for (let i = 0; i < 3; i++) Weapons.create(SWORD);
    Weapons.setEquippedBy('weapon_instance_2', 7);
    changes.length = 0;
    // Number 2 is equipped, so only two swords are stored and an order for three fails as a whole.
    expect(Weapons.takeStoredByTemplateId(SWORD, 3)).toEqual([]);
    expect(Weapons.takeStoredByTemplateId(SWORD, 0)).toEqual([]);
    expect(Weapons.takeStoredByIds(['weapon_instance_1', 'weapon_instance_1'])).toEqual([]);
    expect(Weapons.takeStoredByIds(['weapon_instance_1', 'weapon_instance_2'])).toEqual([]);
    expect(changes).toEqual([]);
    const taken = Weapons.takeStoredByTemplateId(SWORD, 1);
    expect(ids(taken)).toEqual(['1']);
    // Number 1 was deleted and is added anew, so it now comes after 3. The second snapshot is
    // skipped because weapon 2 still exists, and its equipped record must not be overwritten.
    Weapons.restoreSnapshots([...taken, { ...taken[0], instanceId: 'weapon_instance_2' }]);
    expect(ids(Weapons.listAll())).toEqual(['2', '3', '1']);
    expect(ids(Weapons.takeStoredByIds(['weapon_instance_1', 'weapon_instance_3']))).toEqual(['1', '3']);
  });

  it('hands over the least valuable piece first: unwashed, then by quality, then the oldest', () => {
    Weapons.create(SWORD, { quality: 'supreme', affixIds: ['wash_attack_3'] });
    Weapons.create(SWORD, { quality: 'supreme' });
    Weapons.create(SWORD, { quality: 'lower', affixIds: ['wash_hp_2'] });
    Weapons.create(SWORD, { affixIds: ['other'] });
    Weapons.create(SWORD);
    Weapons.create(SWORD, { quality: 'lower' });
    Weapons.create(SWORD, { quality: 'lower', affixIds: ['wash_hp_1'] });
    // As an unwashed piece of lower quality, number 6 would go first, but an equipped weapon is no
    // candidate.
    Weapons.setEquippedBy('weapon_instance_6', 7);
    // 4 and 5 are both middle and go by age, then the supreme 2. Of the washed ones, the lower 7
    // (level 1) and 3 (level 2) precede the supreme 1.
    const order = [4, 5, 2, 7, 3, 1].map(String);
    expect(order.flatMap(() => ids(Weapons.takeStoredByTemplateId(SWORD, 1)))).toEqual(order);
  });

  it('honours a lock on the template when asked to', () => {
    Weapons.create(SWORD);
    InventoryRepository.setLocked(SWORD, true);
    expect(Weapons.countStoredByTemplateId(SWORD, true)).toBe(0);
    expect(Weapons.takeStoredByTemplateId(SWORD, 1, true)).toEqual([]);
    expect(Weapons.countStoredByTemplateId(SWORD)).toBe(1);
    expect(Weapons.takeStoredByTemplateId(SWORD, 1)).toHaveLength(1);
  });

  it('gives a member one weapon, and lets two members swap in one step', () => {
    const [a, b] = [Weapons.create(SWORD)!.instanceId, Weapons.create(HAMMER)!.instanceId];
    expect(Weapons.setEquippedBy(a, -1)).toBe(false);
    expect(Weapons.setEquippedBy('weapon_instance_99', 1)).toBe(false);
    expect(Weapons.setEquippedBy(a, 1)).toBe(true);
    expect(Weapons.get(a)?.isNew).toBe(false);
    expect(Weapons.setEquippedBy(b, 1)).toBe(false);
    expect(Weapons.setEquippedBy(b, 2)).toBe(true);
    const assign = (instanceId: string, equippedByRosterIndex: number | null) => ({
      instanceId,
      equippedByRosterIndex,
    });
    // Weapon `b` still belongs to member 2, who would end up with two weapons.
    expect(Weapons.applyAssignments([assign(a, 2)])).toBe(false);
    expect(Weapons.applyAssignments([assign(a, 2), assign(b, 1), assign(a, 3)])).toBe(false);
    expect(Weapons.listAll().map(weapon => weapon.equippedByRosterIndex)).toEqual([1, 2]);
    // Holders are compared in the final arrangement, so the move refused above succeeds once `b`
    // moves too.
    expect(Weapons.applyAssignments([assign(a, 2), assign(b, 1)])).toBe(true);
    expect(Weapons.listAll().map(weapon => weapon.equippedByRosterIndex)).toEqual([2, 1]);
    expect(Weapons.setEquippedBy(a, null)).toBe(true);
    expect(ids(Weapons.listStored())).toEqual(['1']);
  });

  it('replaces the wash affix and keeps other affixes', () => {
    const { instanceId } = Weapons.create(SWORD, { affixIds: ['wash_attack_1', 'other'] })!;
    expect(Weapons.setWashAffix(instanceId, 'wash_speed_4')).toBe(false);
    expect(Weapons.setWashAffix(instanceId, 'wash_speed_3')).toBe(true);
    // The old wash is filtered out and the new one appended, which leaves `other` in front.
    expect(Weapons.get(instanceId)?.affixIds).toEqual(['other', 'wash_speed_3']);
  });

  it('returns copies, and reading changes nothing that is stored', () => {
    const weapon = Weapons.create(SWORD)!;
    weapon.affixIds.push('wash_hp_3');
    expect(Weapons.get(weapon.instanceId)?.affixIds).toEqual([]);
    changes.length = 0;
    Weapons.markSeen(weapon.instanceId);
    Weapons.markSeen(weapon.instanceId);
    // The second call finds nothing new and commits nothing. Being seen alters neither the stored
    // set nor a weapon's value, so 'stored' is missing.
    expect(changes).toEqual(['changed']);
  });
});
