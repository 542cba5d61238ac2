/*
 * Runs the fixed-formation service against a started game and checks its results through stock,
 * balance and stored records. The helpers lay formations, hold or lose cells and move time on; the
 * service is then asked what it sees, or the pure rules are called directly where the four-slot
 * limit would get in the way. What `layFormation` returns is the stored record itself, so tests
 * change its durability to set up a case and read it afterwards to see what the service did. The
 * service's own lookups return copies, which go stale after the next order.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { ArrayPlateInstanceRepository } from '../../catalogs/instances/ArrayPlateInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { EconomyRepository } from '../../sect/economy/EconomyRepository';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { currentSave, passMonths, reloadGame } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { getHomeCellId, listFreeNeighbors, unwrap, waitForTask } from '../../testing/teams';
import { carryPlate, holdCell, layFormation, loseCell, stockFixedPlate } from '../../testing/territory';
import { getForceSeat, listSectIds } from '../../testing/wars';
import { loadWorldCells } from '../../world/cells/loadWorldCells';
import { PLAYER_OWNER } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { listForces } from '../../world/forces/ForceCatalog';
import { ForceStrongholdService } from '../../world/forces/ForceStrongholdService';
import { transferCells } from '../territory/transferCells';
import type { FixedFormationRecord } from './FixedFormationRecord';
import {
  createCombatSide,
  getFormationDiagram,
  getRepairMaterials,
  NEUTRAL_FORMATION_SIDE,
} from './FixedFormationRules';
import { WorldFixedFormationService as Formations } from './WorldFixedFormationService';

/**
 * Fit for types whose diagram has a percentage. Killing formations are compared through `attack`
 * instead.
 */
const percentOf = (formation: FixedFormationRecord) => getFormationDiagram(formation).percentEffect!;

describe('laying a formation', () => {
  // With an empty treasury the commission still succeeds: the plate is used up and the record
  // exists, but `switchOn` could not take the fee.
  test('a commission turns its plate into a formation, which stays off until its fee is paid once', async () => {
    const [member] = await startSectOfTravellers(1, { lingShi: 0 });
    member.skills.zhenfa = 300;
    const cell = holdCell(listFreeNeighbors()[0]);
    const { instanceId } = stockFixedPlate('spirit_gather');
    await waitForTask(
      unwrap(TaskDispatchService.dispatchWorldFixedFormation(cell.id, instanceId, member.id)),
    );
    // This is a copy taken before activation, so only its id and its diagram are used from here
    // on.
    const [formation] = Formations.listByCell(cell.id);
    expect([formation.active, ArrayPlateInstanceRepository.get(instanceId)]).toEqual([false, null]);
    expect(Formations.activate(formation.id)).toEqual({ ok: false, reason: '首次启阵需要 10000 灵石' });

    // Tops the balance up to exactly the fee, whatever the months of waiting brought in, so a
    // balance of 0 afterwards proves that the whole fee was taken.
    EconomyRepository.addLingShi(10_000 - EconomyRepository.getLingShi());
    unwrap(Formations.activate(formation.id));
    expect([EconomyRepository.getLingShi(), Formations.getSpiritGatherPercent(cell.id)]).toEqual([
      0,
      percentOf(formation),
    ]);
    // The balance is still 0 here, so switching on again can only succeed if no second fee is
    // asked.
    unwrap(Formations.deactivate(formation.id));
    expect(Formations.getSpiritGatherPercent(cell.id)).toBe(0);
    expect(unwrap(Formations.activate(formation.id)).active).toBe(true);
  });

  test('a taken slot or id is passed over; a second of a type, a fifth and a lost cell are refused', async () => {
    await startSectOfTravellers(0);
    const cell = holdCell(listFreeNeighbors()[0]);
    // Calls the completion directly with a task that carries a plate, which skips dispatch and
    // travel and lets the wished slot be set freely.
    const deploy = (type: FixedFormationRecord['formationType'], fixedFormationTargetSlotIndex?: number) =>
      Formations.completeDeployment({ ...carryPlate(cell.id, type), fixedFormationTargetSlotIndex });
    expect(unwrap(deploy('kill', 2)).slotIndex).toBe(2);
    // Winding the counter back makes it offer an id that is in use. The next record must get a
    // fresh id instead of replacing the first one.
    currentSave().world.fixedFormationSequence = 1;
    // Slot 2 belongs to the killing formation, so the wish falls back to the first free slot, 0.
    expect(unwrap(deploy('guard', 2))).toMatchObject({ id: 'world_fixed_formation_2', slotIndex: 0 });
    // Two slots are still free at this point, so the refusal comes from the type alone.
    expect(deploy('kill')).toMatchObject({ reason: '该地块已有同类固定阵法，阵盘随队返还' });
    // These two fill slots 1 and 3. The next check also needs the concealing one to be switched
    // on, so its fee must have been paid.
    for (const type of ['trap', 'conceal'] as const) unwrap(deploy(type));
    expect(Formations.concealsOtherFormations(cell.id)).toBe(true);
    // Illusion is a new type on this cell, so it passes the type check and fails on the full
    // slots.
    expect(deploy('illusion')).toMatchObject({ reason: '该地块的四个固定阵位已经占满，阵盘随队返还' });
    loseCell(cell);
    // The same order now gets a different reason, because ownership of the land is checked before
    // types and slots.
    expect(deploy('illusion')).toMatchObject({ reason: '目标地块已不属于本宗，阵盘随队返还' });
  });
});

describe('keeping a formation', () => {
  // Each formation at home costs 100 a month. From 150 the older one is paid, 50 remain, and the
  // guard goes off. The one on the lost outpost goes off without being charged.
  test('upkeep is paid for the oldest first; one that is unpaid or on lost land is switched off', async () => {
    await startSectOfTravellers(0);
    const outpost = holdCell(listFreeNeighbors()[0]);
    const laid = [
      layFormation(outpost.id, 'kill'),
      layFormation(getHomeCellId(), 'kill'),
      layFormation(getHomeCellId(), 'guard'),
    ];
    // Must come before the forecast: with the outpost lost, only the two formations at home count,
    // 2 × 100 = 200.
    loseCell(outpost);
    expect(Formations.getProjectedMonthlyUpkeep()).toBe(200);
    const leave150 = () => EconomyRepository.spendLingShi(EconomyRepository.getLingShi() - 150);
    // The last work before the phase in which upkeep is paid: income and stipends are settled by then.
    onTestFinished(GameTimeService.onMonthPassed(leave150, 'TaskAutoDispatchService'));
    await passMonths(1);
    expect([laid.map(({ active }) => active), EconomyRepository.getLingShi()]).toEqual([
      [false, true, false],
      50,
    ]);
  });

  test('repairs cost the missing share of the materials, and dismantling returns half', async () => {
    await startSectOfTravellers(0);
    const formation = layFormation(getHomeCellId(), 'guard', 'immortal');
    const { materials } = getFormationDiagram(formation);
    // Sets the durability on the stored record, so the last percentage asked for is also the state
    // that the next `repair` meets.
    const costAt = (percent: number) => {
      formation.currentDurability = (formation.maxDurability * percent) / 100;
      return getRepairMaterials(formation).map(({ count }) => count);
    };
    const countStock = () => materials.map(({ itemId }) => InventoryRepository.getQuantity(itemId));
    // Has to run while the formation is untouched, before `costAt` lowers its durability.
    expect(Formations.repair(formation.id)).toMatchObject({ reason: '阵法耐久已满' });
    // Only a twentieth is missing, but the cost does not fall below a tenth of each material,
    // rounded up.
    expect(costAt(95)).toEqual(materials.map(({ count }) => Math.ceil(count / 10)));
    // At 40 percent six tenths are missing. The formation stays at 40 percent for the repairs
    // below.
    expect(costAt(40)).toEqual(materials.map(({ count }) => Math.ceil((count * 6) / 10)));
    expect(Formations.repair(formation.id)).toMatchObject({ reason: '库房中的修复材料不足' });

    // Counted before the repair materials are added. The repair uses up exactly those, so any
    // difference at the end is what dismantling returned.
    const before = countStock();
    for (const { itemId, count } of getRepairMaterials(formation)) InventoryRepository.add(itemId, count);
    expect(unwrap(Formations.repair(formation.id)).currentDurability).toBe(formation.maxDurability);
    unwrap(Formations.dismantle(formation.id));
    expect(countStock()).toEqual(materials.map(({ count }, index) => before[index] + Math.floor(count / 2)));
    expect(Formations.listByCell(getHomeCellId())).toEqual([]);
  });

  // Each broken entry differs from a sound record in the one respect that should get it dropped,
  // while `damaged` has several faults that can be mended.
  test('a load drops unusable and doubled formations and repairs the rest', async () => {
    await startSectOfTravellers(0);
    const sound = layFormation(getHomeCellId(), 'guard');
    // Another cell keeps these entries from being dropped merely for sharing a type or slot with
    // `sound`. The missing id shows that a load takes it from the key.
    const elsewhere = { ...sound, id: undefined, cellId: 'elsewhere' };
    // Slots run from 0 to 3, so 4 is out of range, and `iron_ore` is no array plate. `sameType`
    // has a free slot but repeats a type on its cell.
    Object.assign(currentSave().world, {
      fixedFormationActivationSequence: 1,
      fixedFormations: {
        [sound.id]: sound,
        sameType: { ...sound, id: 'sameType', slotIndex: 1 },
        ruined: { ...elsewhere, currentDurability: 0 },
        noSlot: { ...elsewhere, slotIndex: 4 },
        noPlate: { ...elsewhere, arrayPlateTemplateId: 'iron_ore' },
        damaged: { ...elsewhere, ownerForceId: 7, currentDurability: 1e9, lastActivatedSequence: null },
        nothing: null,
      },
    });
    await reloadGame();
    // The activation counter was set back to 1, yet the mended record must get the number after
    // the highest one in use.
    const lastActivatedSequence = sound.lastActivatedSequence + 1;
    // The forces' formations are left out. For `damaged`, the unknown owner has become the sect
    // and the excessive durability has come down to the maximum.
    const own = Formations.listAll().filter(({ ownerForceId }) => ownerForceId === PLAYER_OWNER);
    expect(own).toEqual([{ ...elsewhere, id: 'damaged', lastActivatedSequence }, sound]);
  });
});

describe('in battle', () => {
  test('formations help their side and hinder the other, as far as their durability goes', async () => {
    await startSectOfTravellers(0);
    const home = getHomeCellId();
    const types = ['guard', 'kill', 'suppress', 'trap'] as const;
    const [guard, kill, suppress] = types.map(type => layFormation(home, type, 'spirit'));
    // At 40 percent durability the formation strikes with 0.4 of its attack.
    kill.currentDurability = kill.maxDurability * 0.4;
    // No enemy force is named, so none of the four belongs to the enemy and all of them count
    // against it, while the player's side has no opposing formation.
    const { player, enemy } = Formations.createCombatSnapshot(home);
    const damageTakenMultiplier = 1 - percentOf(guard) / 100;
    expect(player).toEqual({
      ...NEUTRAL_FORMATION_SIDE,
      damageTakenMultiplier,
      combatPowerMultiplier: 1 / damageTakenMultiplier,
      killAttack: Math.round(getFormationDiagram(kill).attack! * 0.4),
    });
    expect(enemy).toMatchObject({
      statMultiplier: 1 - percentOf(suppress) / 100,
      retreatPrevented: true,
      killAttack: 0,
    });

    // Home has no free slot left, so the illusion is laid elsewhere. `createCombatSide` looks at
    // owners and not at cells, which lets the heap mix them.
    const illusion = layFormation(holdCell(listFreeNeighbors()[0]).id, 'illusion');
    // 150 records, far more than a cell can hold, push every sum past its limit: 0.05 damage
    // taken, 0.1 of the stats and 0.95 miss chance.
    const heap = Array(50).fill([guard, suppress, illusion]).flat();
    expect(createCombatSide(heap, PLAYER_OWNER).damageTakenMultiplier).toBe(0.05);
    expect(createCombatSide(heap, null)).toMatchObject({ statMultiplier: 0.1, missChance: 0.95 });
  });

  test("a defeat wears more than a victory, and the sect's formation is gone when it is worn out", async () => {
    await startSectOfTravellers(0);
    const formation = layFormation(getHomeCellId(), 'guard', 'spirit');
    // A retreat counts as a defeat, since anything but a victory does. The huge `playerPower`
    // would show at once if the sect's formation were worn by the wrong side's power.
    const fight = (outcome: 'victory' | 'retreat', enemyPower: number) => {
      const before = formation.currentDurability;
      Formations.applyBattleWearAfterCombat(formation.cellId, {
        playerPower: 1e9,
        enemyPower,
        enemyForceId: null,
        outcome,
      });
      return before - formation.currentDurability;
    };
    // Twenty times the defence gives round figures: 20 × 8 = 160 when lost and 20 × 3 = 60 when
    // won. Power 0 counts as 1, and the fraction rounds up to 1.
    const power = 20 * getFormationDiagram(formation).formationDefense!;
    expect([fight('retreat', power), fight('victory', power), fight('victory', 0)]).toEqual([160, 60, 1]);
    fight('victory', 1e12);
    expect(Formations.get(formation.id)).toBeNull();
  });
});

describe("the forces' formations", () => {
  test('guard every headquarters and stronghold, according to level and kind of force', async () => {
    await startSectOfTravellers(0);
    // Asks for effective formations, so a seat passes only if they are switched on, undamaged
    // enough to work and on the force's own land.
    const atSeat = (forceId: string) => Formations.getEffectiveFormations(getForceSeat(forceId).id, forceId);
    expect(listForces().filter(({ id }) => atSeat(id).length === 0)).toEqual([]);
    const [strongest] = listSectIds(10);
    expect(atSeat(strongest).map(({ grade }) => grade)).toEqual(['dao', 'dao', 'treasure', 'treasure']);
    const [{ cellId }] = ForceStrongholdService.getForceSecondaryStrongholds(strongest);
    expect(Formations.listByCell(cellId, strongest).map(({ grade }) => grade)).toEqual([
      'treasure',
      'treasure',
      'spirit',
    ]);
    const dynasty = listForces().find(
      ({ type, alignment, level }) => type === 'dynasty' && alignment === 'neutral' && level >= 7,
    )!;
    expect(
      atSeat(dynasty.id)
        .map(({ formationType }) => formationType)
        .slice(0, 3),
    ).toEqual(['guard', 'illusion', 'trap']);
    // Ownership is checked before territory, so the reason names the other force and not the land.
    expect(Formations.dismantle(atSeat(strongest)[0].id)).toMatchObject({
      reason: '不能拆除其他势力的固定阵法',
    });
  });

  test('guard a new stronghold as soon as the map has placed it', async () => {
    await startSectOfTravellers(0);
    const [force, victim] = listSectIds(10);
    const listStrongholds = () => ForceStrongholdService.getForceSecondaryStrongholds(force);
    // Taken before the land changes hands, so that the strongholds added later can be told from
    // the old ones.
    const { length } = listStrongholds();
    const land = WorldMapCellData.shared!.getCells().filter(({ owner }) => owner === victim);
    transferCells(land, force);
    // Loading the cells again places strongholds on the enlarged territory, and the formations
    // must be there without a further call to the service.
    await loadWorldCells();
    const [added] = listStrongholds().slice(length);
    expect(Formations.getEffectiveFormations(added.cellId, force)).not.toEqual([]);
  });

  test('stop working on a lost cell, are worn only as the enemy, and are never laid again', async () => {
    await startSectOfTravellers(0);
    const [conquered, beaten] = listSectIds(10, 11);
    // The seat now belongs to the player while its formations still belong to the conquered force,
    // so they are not effective and neither help nor hinder.
    expect(Formations.createCombatSnapshot(holdCell(getForceSeat(conquered)).id, conquered).enemy).toEqual(
      NEUTRAL_FORMATION_SIDE,
    );
    const { id } = getForceSeat(beaten);
    const battle = { playerPower: 1e15, enemyPower: 1, outcome: 'victory' } as const;
    // With no enemy force named, the formations of the seat's owner are not involved and keep
    // working despite the overwhelming power.
    Formations.applyBattleWearAfterCombat(id, { ...battle, enemyForceId: null });
    expect(Formations.getEffectiveFormations(id, beaten)).toHaveLength(4);
    Formations.applyBattleWearAfterCombat(id, { ...battle, enemyForceId: beaten });
    // The four ruins must survive the load. As they still occupy their slots, the start of the
    // game does not lay new formations in their place.
    await reloadGame();
    expect(Formations.listByCell(id, beaten)).toMatchObject(
      Array(4).fill({ active: false, currentDurability: 0 }),
    );
  });
});
