/*
 * Runs migrateSave on records made from a fresh game and checks both the migrated record and the
 * flag that asks for a write. A case names its damage as dotted paths, createStored writes that
 * damage into a JSON copy of an initial save, and the assertions then look at a few fields of the
 * result. Force rosters are never built here, because each call either passes false for them or
 * throws first. The second block covers weapons, whose stacks and member references turn into
 * instances with serials.
 */
import { describe, expect, it } from 'vitest';
import { ARRAY_PLATE_CATALOG } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { WEAPON_QIPU_CATALOG } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { findFormationTemplate } from '../../../expansion/formations/FixedFormationRules';
import { createTestSetup } from '../../../testing/createTestSetup';
import { createInitialGameSave } from '../newGame/createInitialGameSave';
import { SaveLoadError } from '../SaveLoadError';
import type { Stored } from './MigrationRun';
import { migrateSave } from './SaveMigration';

/** A record as it comes from storage, with changes by path. */
function createStored(changes: Record<string, unknown> = {}): Stored {
  // The round trip through JSON drops fields that are undefined and shares no object with the
  // setup, so a case can change its record freely.
  const save = JSON.parse(JSON.stringify(createInitialGameSave(createTestSetup(), 'slot_1')));
  for (const [path, value] of Object.entries(changes)) {
    const keys = path.split('.');
    // Walks to the object that holds the last key. For 'schemaVersion' there is nothing to walk
    // and the owner is the save itself; a path through a missing part throws, so a mistyped one
    // can't pass unnoticed.
    const owner = keys.slice(0, -1).reduce((part, key) => part[key], save);
    // Undefined stands for a field that was never stored: the key goes too, which matters to code
    // that asks with `in` or Object.keys.
    if (value === undefined) delete owner[keys.at(-1)!];
    else owner[keys.at(-1)!] = value;
  }
  return save;
}

function migrate(changes?: Record<string, unknown>): { save: Stored; shouldPersistMigration: boolean } {
  return migrateSave(createStored(changes), 'slot_1', false);
}

describe('migrateSave', () => {
  it('changes nothing the second time', () => {
    const { save } = migrate();
    // The text has to be taken before the second call, because migration works in place on this
    // same object. Comparing text also catches a changed order of keys, which toEqual would
    // ignore.
    const text = JSON.stringify(save);
    expect(migrateSave(save, 'slot_1', false).shouldPersistMigration).toBe(false);
    expect(JSON.stringify(save)).toBe(text);
  });

  it('leaves a record of a newer version alone', () => {
    // One above the current schema, 92. The unchanged text afterwards shows that the version check
    // comes before the first write, even that of a missing slotId.
    const stored = createStored({ schemaVersion: 93, 'openingGuide.step': 'of_tomorrow' });
    const text = JSON.stringify(stored);
    expect(() => migrateSave(stored, 'slot_1')).toThrow(SaveLoadError);
    expect(JSON.stringify(stored)).toBe(text);
  });

  it('builds a whole game from a record that has only its founding choices', () => {
    // This pursuit is expected to come out under another id, so a record without any schemaVersion
    // must still pass through the conversions for old values.
    const setup = { ...createTestSetup(), pursuit: 'cultivation' };
    const { save, shouldPersistMigration } = migrateSave({ setup, updatedAt: 1 }, 'slot_2', false);
    expect(shouldPersistMigration).toBe(true);
    expect(save).toMatchObject({
      schemaVersion: 92,
      slotId: 'slot_2',
      initialRosterVersion: 1,
      setup: { pursuit: 'path_formation' },
      openingGuide: { step: 'complete' },
      openingMainQuest: { step: 'complete', rewardClaimed: true },
      sect: { level: 1, policyId: 'benevolent', sectMasterRosterIndex: 0, unlockedPeaks: ['main', 'zhen'] },
      world: { revealedCellIds: [], resourceSeed: 1, resourceGenerationVersion: 3 },
      time: { totalMonths: 0 },
    });
    // Compares against the keys of a new game, so a section added later is covered without
    // touching this test. Neither of the two remaining fields is needed: testDataGrantVersion, for
    // one, is written only when it was above 0.
    const missing = Object.keys(createStored()).filter(section => !(section in save));
    expect(missing).toEqual(['testDataGrantVersion', 'createdAt']);
  });

  // The same stored step leads to different places by schema. A quest that was complete in 62, 63
  // or 64 goes on with a further chapter, while one from 65 stays complete. In the same way
  // enable_auto_breakthrough falls back to reach_foundation from 65 but is kept from 66.
  it.each([
    [62, 'complete', 'aid_request_dialogue'],
    [63, 'complete', 'territory_expansion_dialogue'],
    [64, 'complete', 'cultivation_growth_dialogue'],
    [65, 'complete', 'complete'],
    [65, 'enable_auto_breakthrough', 'reach_foundation'],
    [66, 'enable_auto_breakthrough', 'enable_auto_breakthrough'],
  ])('takes the main quest of schema %d from %s to %s', (schemaVersion, step, next) => {
    const { save } = migrate({
      schemaVersion,
      'openingMainQuest.step': step,
      'openingMainQuest.targetMemberRosterIndex': 4,
      'openingMainQuest.targetPeak': 'dan',
      'world.playerTerritoryCellIds': ['A', 'B'],
      'world.playerStartCellId': 'A',
    });
    expect(save.openingMainQuest.step).toBe(next);
    // Only the row of schema 63 enters the territory chapter, so only there are the two cells A
    // and B counted as its starting point. The other rows must leave the count null.
    const count = schemaVersion === 63 ? 2 : null;
    expect(save.openingMainQuest.territoryCellCountAtChapterStart).toBe(count);
  });

  // Each row holds a path, the stored value, the repaired value and whether the repair asks for a
  // write. Cutting 3.7 down to 3 doesn't ask for one, while dropping or replacing a value does. In
  // maps the sound entries survive their damaged neighbours: of the four peaks, dan becomes 2, wu
  // keeps its null, and main and qi go.
  it.each<[string, unknown, unknown, boolean]>([
    ['sect.sectMasterRosterIndex', 3.7, 3, false],
    ['sect.sectMasterRosterIndex', -1, null, true],
    ['sect.policyId', 'cruel', 'benevolent', true],
    [
      'sect.peakMasterRosterIndexByPeak',
      { dan: 2.5, wu: null, main: 4, qi: 'x' },
      { dan: 2, wu: null },
      true,
    ],
    ['world.npcWarTruceUntilMonthByPair', { a: 5.5, b: -1 }, { a: 5 }, true],
    [
      'world.forceRelationsByPair',
      { a: { favor: 140 }, b: {} },
      { a: { favor: 100, lastChangedMonth: 0 } },
      true,
    ],
    ['world.lastAnnualForceRelationYear', 7, 0, true],
    ['world.injuredForceMemberIdsByForce', { a: ['x', 'x', ''], b: [] }, { a: ['x'] }, true],
    ['world.pendingForceSettlement', { forceId: 'a' }, undefined, true],
    [
      'world.forceEvolutionById',
      { a: { nextRecruitMonth: 7, recruitSequence: 4 }, b: 'x' },
      { a: { nextRecruitMonth: 7, recruitSequence: 4, capacity: 0 } },
      true,
    ],
    [
      'world.playerVassalage',
      { overlordForceId: 'a', startedAtMonth: 3, totalTributePaid: 'x' },
      { overlordForceId: 'a', startedAtMonth: 3 },
      true,
    ],
    ['arrayPlateInstances.instances', undefined, {}, true],
    ['shanmen.manualRefreshesRemaining', -2, 30, true],
    ['memberSettings.gongfaPriority', 'best', 'suitability', true],
  ])('repairs %s %j', (path, stored, repaired, asksForWrite) => {
    // The damage goes into a record that was migrated already. An older version would set the flag
    // by itself and hide whether this one repair asks for a write.
    const { save: sound } = migrate();
    const [section, field] = path.split('.');
    // An undefined value stays here as a key without a value, unlike in createStored, which
    // deletes the key.
    sound[section][field] = stored;
    const { save, shouldPersistMigration } = migrateSave(sound, 'slot_1', false) as Stored;
    expect(save[section][field]).toEqual(repaired);
    expect(shouldPersistMigration).toBe(asksForWrite);
  });

  const building = { id: 'b', cellId: 'x', aura: 70, startedAtMonth: 3, completesAtMonth: 15 };
  const branch = {
    branchName: '东岭分舵',
    branchAutonomyEnabled: true,
    branchDefenseEnabled: true,
    branchExplorationEnabled: false,
    branchConquestEnabled: false,
    stationedMemberRosterIndices: [2],
    nextAutonomousDecisionAtMonth: 40,
    nextAutonomousExplorationAtMonth: 50,
  };
  // The template's fields are spread first, so the id and state of the placed formation win over
  // fields of the same name.
  const formation = {
    ...findFormationTemplate(ARRAY_PLATE_CATALOG.find(plate => plate.formationClass === 'fixed')?.productId),
    id: 'f',
    cellId: 'x',
    ownerForceId: 'player',
    slotIndex: 1,
    currentDurability: 5,
    active: true,
    activatedOnce: true,
    lastActivatedSequence: 4,
    deployedAtMonth: 3,
    deployerRosterIndex: 0,
  };

  it.each<[string, string, Stored, string[]]>([
    ['mine', 'territoryBuildings', { ...building, type: 'spirit_vein_mine' }, ['cellId', 'type']],
    ['branch', 'territoryBuildings', { ...building, ...branch, type: 'branch_sect' }, ['cellId', 'type']],
    ['formation', 'fixedFormations', formation, ['cellId', 'slotIndex', 'arrayPlateTemplateId']],
  ])('drops a %s only if it lacks a field that has no default', (_, field, record, required) => {
    // Takes away one field at a time and collects those whose loss costs the whole record. The
    // record stays filed under its id even when the id field itself is the one removed, and it is
    // expected to survive that.
    const dropped = Object.keys(record).filter(missing => {
      const { [missing]: lost, ...rest } = record;
      const [kept] = Object.values(migrate({ [`world.${field}`]: { [record.id]: rest } }).save.world[field]);
      // A kept record must equal the original except in the lost field. That field is compared
      // with itself, so any default passes, but a side effect on another field fails.
      if (kept) expect(kept).toEqual({ ...record, [missing]: (kept as Stored)[missing] });
      return !kept;
    });
    expect(dropped.sort()).toEqual(required.sort());
  });

  it('raises the clock to the newest event, and out of a value that is no month', () => {
    const event = { id: 'record_9', tab: 'recent', category: 'force', code: 'sect_defense_ended', args: [] };
    // The first event counts as month 1300, since fractions are cut off; the second has no
    // readable month and counts as 0. A clock of 1200 is therefore raised to 1300, and so is one
    // that holds null or text.
    const recent = [{ ...event, totalMonths: 1300.5 }, { totalMonths: 'x' }];
    for (const totalMonths of [1200, null, 'many']) {
      const { save } = migrate({ 'records.recent': recent, 'time.totalMonths': totalMonths });
      expect(save.time.totalMonths).toBe(1300);
    }
    // Without a later event to go by, an unreadable clock starts at 0.
    expect(migrate({ 'time.totalMonths': null }).save.time.totalMonths).toBe(0);
  });

  it('restarts the beast tides of older rules only', () => {
    const months = { 'world.beastTide.nextSmallEventAtMonth': 70.5 };
    // Schema 89 loses its planned month altogether, whereas 90 keeps it and only has 70.5 cut to
    // 70.
    expect(migrate({ schemaVersion: 89, ...months }).save.world.beastTide.nextSmallEventAtMonth).toBe(0);
    expect(migrate({ schemaVersion: 90, ...months }).save.world.beastTide.nextSmallEventAtMonth).toBe(70);
  });

  it('lets the next captured force take the place of a damaged settlement', () => {
    const captured = (forceId: string) => ({
      forceId,
      headquartersCellId: 'seat',
      conquestTaskId: 'task',
      capturedAtMonth: 1,
    });
    const [next, last] = [captured('kunlun_shengdi'), captured('taixu_xianmen')];
    // The pending settlement and the middle entry of the queue are both unusable. Once they are
    // gone, the first sound entry moves up to pending and the last one remains as the whole queue.
    const { world } = migrate({
      'world.pendingForceSettlement': captured('nobody'),
      'world.queuedForceSettlements': [next, { forceId: 'a' }, last],
    }).save;
    expect([world.pendingForceSettlement, world.queuedForceSettlements]).toEqual([next, [last]]);
    // The status of the force has to follow the move, or the force would not count as waiting for
    // the settlement that now names it.
    expect(world.forceRuntimeById).toMatchObject({ kunlun_shengdi: { status: 'pending_settlement' } });
  });

  it('replaces test data by what the choices give', () => {
    // A marker above 0 triggers the reset. It ends at 0, so a later load leaves alone what the
    // player has gathered since.
    const { save } = migrate({
      testDataGrantVersion: 1,
      warehouse: { items: {} },
      'world.revealedCellIds': ['A'],
    });
    expect(save.warehouse).toEqual(createStored().warehouse);
    expect(save.world.revealedCellIds).toEqual([]);
    expect(save.testDataGrantVersion).toBe(0);
  });

  it('keeps the newest events of both sides of a battle', () => {
    const events = [...Array(10).keys()].map(day => ({ day, side: 'player' }));
    // The enemy events sit between player days 2 and 3 though their days are higher. Place in the
    // list decides what is newest, so the result is 20, 21 and then 6 to 9: four places for each
    // side, in the old order.
    events.splice(3, 0, { day: 20, side: 'enemy' }, { day: 21, side: 'enemy' });
    const fighter = { rosterIndex: null, usedPillNames: [], downed: false, equippedPillProductIds: [] };
    const individualCombatRuntime = {
      version: 1,
      playerCombatants: [fighter],
      defeatHistory: [{ side: 'enemy' }, { side: 'player' }],
      latestEvents: events,
    };
    const names = {
      id: 't',
      prototypeId: 'world_conquest_v1',
      title: '',
      locationId: '',
      locationName: '',
      targetName: '',
    };
    const months = { startMonth: 0, outboundMonths: 0, workMonths: 1, returnMonths: 0, durationMonths: 1 };
    const task = { ...names, ...months, status: 'fighting', discipleIds: [], individualCombatRuntime };
    // Schema 75 is old enough for the battle to be compacted, but not for the equipped pills to be
    // removed, which happens only below 75.
    const { save } = migrate({ schemaVersion: 75, 'tasks.active': [task] });
    const battle = save.tasks.active[0].individualCombatRuntime;
    expect(battle.latestEvents.map((event: Stored) => event.day)).toEqual([20, 21, 6, 7, 8, 9]);
    // The one enemy defeat must be counted before it leaves the history, and pending events that
    // were never stored become an empty list.
    expect(battle).toMatchObject({
      playerCombatants: [{ equippedPillProductIds: [] }],
      enemyDefeatedCount: 1,
      defeatHistory: [{ side: 'player' }],
      pendingEvents: [],
    });
  });
});

describe('weapons of older records', () => {
  const [sword, other] = WEAPON_QIPU_CATALOG.map(recipe => recipe.productId);

  it('leave their stack one by one, past serials that are taken', () => {
    // Three swords start at serial 5, step over the taken 6 and end up as 5, 7 and 8, which puts
    // the next serial at 9. The ore is no weapon and keeps its stack.
    const { save } = migrate({
      'warehouse.items': { iron_ore: { quantity: 4, isNew: false }, [sword]: { quantity: 3, isNew: true } },
      equipmentInstances: {
        nextSerial: 5,
        instances: { weapon_instance_6: { instanceId: 'weapon_instance_6' } },
      },
    });
    expect(Object.keys(save.warehouse.items)).toEqual(['iron_ore']);
    const numbers = Object.keys(save.equipmentInstances.instances).map(id => Number(id.split('_').at(-1)));
    // Serial 6 was taken by a placeholder, which the section's own repair then drops.
    expect(numbers.sort((a, b) => a - b)).toEqual([5, 7, 8]);
    expect(save.equipmentInstances.nextSerial).toBe(9);
  });

  it('belong to the first member that references them; the next gets a new instance', () => {
    const held = { equippedWeaponInstanceId: 'weapon_instance_1', equippedWeaponProductId: other };
    // Member 12 is written first, yet 3 comes first: JavaScript lists integer-like keys in
    // ascending order, whatever the order of insertion.
    const { save } = migrate({
      disciples: { 12: { ...held }, 3: { ...held } },
      equipmentInstances: {
        nextSerial: 2,
        instances: { weapon_instance_1: { instanceId: 'weapon_instance_1', templateId: sword } },
      },
    });
    // The instance decides what the member holds, so the product id is corrected from the other
    // weapon to the sword.
    expect(save.disciples[3]).toMatchObject({
      equippedWeaponInstanceId: 'weapon_instance_1',
      equippedWeaponProductId: sword,
    });
    // The later member can't share the instance and gets serial 2, made from the product id that
    // its own record names.
    expect(save.disciples[12].equippedWeaponInstanceId).toBe('weapon_instance_2');
    expect(save.equipmentInstances.instances).toMatchObject({
      weapon_instance_1: { equippedByRosterIndex: 3 },
      weapon_instance_2: { equippedByRosterIndex: 12, templateId: other },
    });
  });
});
