import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { EquipmentInstanceRepository } from '../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../catalogs/items/InventoryRepository';
import { isNegativePillProductId } from '../catalogs/items/PillUsage';
import { RecordRepository } from '../core/log/RecordRepository';
import { ToastCenter } from '../core/log/ToastCenter';
import type { BranchSectRecord } from '../expansion/territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService } from '../expansion/territory/WorldTerritoryBuildingService';
import { DiscipleTrainingService } from '../growth/journeys/DiscipleTrainingService';
import type { DiscipleRecord } from '../members/DiscipleRecord';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { BuildingRepository } from '../sect/buildings/BuildingRepository';
import { currentSave, passMonths, readToasts, reloadGame } from '../testing';
import { addWorker, grantSlot, listAllRecipes, stockWorkshop } from '../testing/production/production';
import { fixRolls, prepareBatch, skipMonths, startWorkshops } from '../testing/production/workshopGame';
import {
  getContinuousProductionReservation,
  releaseContinuousProductionForTransfer,
} from './ContinuousProduction';
import { getFacility } from './facilities';
import { startAutomaticWork } from './facility/automaticWork';
import { resumeContinuousWork } from './facility/continuousWork';
import { FACILITY_KINDS } from './facility/stored/facilityStores';
import { getRecipeId, isContinuous, isWorking } from './facility/WorkSlot';
import { HerbGardenRepository } from './herbs/HerbGardenRepository';
import { PeakAutoCraftService } from './PeakAutoCraftService';

function withTalents(member: DiscipleRecord, ...talentIds: string[]): DiscipleRecord {
  member.talents = talentIds.map((talentId, index) => ({ slot: index + 1, talentId, grade: 'immortal' }));
  return member;
}

function trainSectMaster(): DiscipleRecord {
  const master = DiscipleRepository.getSectMaster()!;
  Object.assign(master.skills, { dandao: 300, lianqi: 300, fulu: 300, zhenfa: 300, yaodao: 300 });
  return master;
}

describe('outcomes', () => {
  test.each([
    ['alchemy', 'liandan', '×2炼丹成功', () => 1],
    ['refining', 'lianqi', '×2（下品）炼器成功', () => 1],
    ['talisman', 'fulu', '×2制符成功', (count: number) => count],
  ] as const)(
    'talents in %s spare material, halve the months and double the yield',
    async (kind, prefix, toast, getSaved) => {
      await startWorkshops();
      const member = withTalents(
        addWorker(kind, 300),
        `${prefix}_shengliao`,
        `${prefix}_jiasu`,
        `${prefix}_shuangbei`,
      );
      const facility = getFacility(kind);
      grantSlot(facility.selectedSlot, 6);
      const recipe = listAllRecipes(kind).find(
        ({ months, materials }) => months % 2 === 0 && materials[0].count > 1,
      )!;
      facility.selectRecipe(stockWorkshop(kind, 1, recipe).id);
      facility.selectDisciple(member.id);
      fixRolls(1);
      expect(facility.startSelectedWork()).toMatchObject({ value: { completesAtMonth: recipe.months / 2 } });
      const [{ itemId, count }] = recipe.materials;
      expect(InventoryRepository.list()).toMatchObject([{ id: itemId, quantity: getSaved(count) }]);
      skipMonths(recipe.months / 2);
      expect(readToasts()).toEqual([recipe.productName + toast]);
    },
  );

  test.each([
    ['alchemy', '炼丹失败'],
    ['talisman', '制符失败'],
    ['formation', '制阵失败'],
  ] as const)('in %s a roll equal to the chance fails', async (kind, toast) => {
    await startWorkshops();
    const { facility, slot, recipe } = prepareBatch(kind);
    facility.startSelectedWork();
    Object.assign(slot, { successRoll: facility.getLockedOutlook(slot)!.total });
    skipMonths(recipe.months);
    expect(readToasts()).toEqual([recipe.productName + toast]);
    expect([InventoryRepository.list(), currentSave().arrayPlateInstances.instances]).toEqual([[], {}]);
  });

  test('a weapon has the quality that was locked, whatever changes afterwards', async () => {
    await startWorkshops();
    const { facility, slot, recipe, member } = prepareBatch('refining');
    fixRolls(99);
    facility.startSelectedWork();
    member.skills.lianqi = 0;
    fixRolls(0);
    skipMonths(40);
    expect(EquipmentInstanceRepository.listStored()).toMatchObject([
      {
        templateId: recipe.productId,
        quality: 'supreme',
        crafterRosterIndex: slot.discipleRosterIndex,
        craftedMonth: 40,
        isNew: true,
      },
    ]);
    expect(RecordRepository.list('recent', 'affair')[0].text).toBe(
      `${member.name}炼成极品·${recipe.productName}，已收入库房`,
    );
  });

  test('the alchemy room stores its lock under its own names', async () => {
    const save = await startWorkshops();
    const { facility, recipe } = prepareBatch(
      'alchemy',
      1,
      addWorker('alchemy', 80, { divineSense: 70, fortune: 40 }),
    );
    facility.startSelectedWork();
    expect(save.alchemyRoom.furnaces[0]).toMatchObject({
      successChancePercent: 80,
      successFactors: { dandao: 70, divineSense: 5, fortune: -1, furnace: 3, groundFire: 3 },
      doubleYieldChancePercent: 0,
      doubleYieldRoll: null,
      proficiencySnapshot: { effectiveDandao: 80, requiredDandao: 60, workMonths: recipe.months },
    });
  });
});

describe('choices', () => {
  test.each([
    ['alchemy', false, true, false],
    ['refining', false, true, false],
    ['talisman', true, true, false],
    ['formation', true, true, false],
    ['gardening', false, false, true],
  ] as const)(
    '%s accepts: too high a grade %s, too weak a member %s, an unbuilt slot %s',
    async (kind, ...accepted) => {
      await startWorkshops();
      const facility = getFacility(kind);
      const takesGrade = facility.selectRecipe(stockWorkshop(kind, 1, listAllRecipes(kind, 'refined')[0]).id);
      facility.selectRecipe(stockWorkshop(kind).id);
      const takesMember = facility.selectDisciple(addWorker(kind, 10).id);
      expect([takesGrade, takesMember, facility.selectSlot(facility.slots[2].id)]).toEqual(accepted);
      expect(facility.selectRecipe(listAllRecipes(kind, 'immortal')[0].id)).toBe(false);
    },
  );

  test.each([
    ['alchemy', true],
    ['refining', true],
    ['talisman', false],
    ['formation', false],
    ['gardening', false],
  ] as const)('%s keeps its wait reason when the same choices are made again: %s', async (kind, isKept) => {
    await startWorkshops();
    const { facility, slot, recipe, member } = prepareBatch(kind, 0);
    for (const choose of [() => facility.selectRecipe(recipe.id), () => facility.selectDisciple(member.id)]) {
      facility.setContinuous(true);
      expect([choose(), 'continuousWaitReason' in slot]).toEqual([true, isKept]);
    }
  });
});

describe('loading', () => {
  test('workers are back at work before the services that could send them out start', async () => {
    await startWorkshops();
    const { facility, member } = prepareBatch('talisman');
    facility.startSelectedWork();
    const statuses: unknown[] = [];
    vi.spyOn(DiscipleTrainingService, 'ensureStarted').mockImplementation(() => {
      statuses.push(DiscipleRepository.getById(member.id)?.status);
    });
    await reloadGame();
    expect(statuses).toEqual(['talisman']);
  });

  test('a growing field is locked again by its caretaker’s present skill', async () => {
    await startWorkshops();
    const { facility, member } = prepareBatch('gardening');
    facility.startSelectedWork();
    const getTotal = () => facility.getLockedOutlook(facility.selectedSlot)!.total;
    member.skills.yaodao += 20;
    expect(getTotal()).toBe(12);
    await reloadGame();
    expect(getTotal()).toBe(14);
  });

  test('older locks are converted: a quality score, and a plate’s certain success', async () => {
    const save = await startWorkshops();
    for (const kind of ['refining', 'formation'] as const) prepareBatch(kind).facility.startSelectedWork();
    Object.assign(save.refiningRoom.furnaces[0], {
      lockedQuality: null,
      qualityFactors: null,
      qualityScore: 85,
      fortuneSnapshot: 70,
    });
    const successFactors = { zhenfa: 100, divineSense: 0, fortune: 0, desk: 0, hall: 0 };
    Object.assign(save.formationHall.desks[0], { successChancePercent: 100, successRoll: 0, successFactors });
    fixRolls(50);
    const { refiningRoom, formationHall } = await reloadGame();
    expect(refiningRoom.furnaces[0]).toMatchObject({
      lockedQuality: 'upper',
      qualityFactors: { lianqi: 24, divineSense: 0, fortune: 2, furnace: 3, groundFire: 0 },
    });
    expect(formationHall.desks[0]).toMatchObject({
      successChancePercent: 86,
      successRoll: 50,
      successFactors: { zhenfa: 80 },
    });
  });

  test('levels, grades, selections and room upgrades are repaired', async () => {
    const save = await startWorkshops();
    Object.assign(save.refiningRoom.furnaces[0], { level: 3, grade: 'golden' });
    Object.assign(save.talismanHall.desks[0], { level: 5, grade: 'refined' });
    Object.assign(save.herbGarden.fields[0], { level: 9, status: 'crafting' });
    Object.assign(save.alchemyRoom, {
      groundFireLevel: 4,
      selectedFurnaceId: 'alchemy_furnace_2',
      furnaces: 'none',
    });
    Object.assign(save.herbGarden, { roomUpgradeTargetLevel: 2, automaticPlanting: 'true' });
    save.talismanHall.selectedDeskId = 'talisman_desk_3';
    const { alchemyRoom, refiningRoom, talismanHall, herbGarden } = await reloadGame();
    expect(refiningRoom.furnaces[0].grade).toBe('spirit');
    expect([talismanHall.desks[0].level, talismanHall.selectedDeskId]).toEqual([2, 'talisman_desk_1']);
    expect(herbGarden.fields[0]).toMatchObject({ level: 6, status: 'idle' });
    expect(herbGarden).toMatchObject({ roomUpgradeTargetLevel: null, automaticPlanting: false });
    expect(alchemyRoom).toMatchObject({
      groundFireLevel: 1,
      selectedFurnaceId: 'alchemy_furnace_1',
      furnaces: { length: 15 },
    });
  });
});

describe('one member, several facilities', () => {
  test('a waiting slot holds its member until the player takes the member away, and its listeners hear of it', async () => {
    await startWorkshops();
    const master = trainSectMaster();
    const garden = prepareBatch('gardening', 0, master);
    garden.facility.setContinuous(true);
    const { discipleRosterIndex } = garden.slot;
    expect(getContinuousProductionReservation(discipleRosterIndex)).toContain('持续种植已占用');

    const onChanged = vi.fn();
    onTestFinished(garden.facility.onChanged(onChanged));
    prepareBatch('talisman', 1, master);
    expect([onChanged.mock.calls.length, garden.slot.discipleRosterIndex]).toEqual([1, null]);
  });

  test('from another slot only a running batch keeps the member, so that two slots never wait for each other', async () => {
    await startWorkshops();
    const master = trainSectMaster();
    const [forge, garden] = [prepareBatch('refining', 0, master), prepareBatch('gardening', 0, master)];
    forge.facility.setContinuous(true);
    garden.facility.setContinuous(true);
    stockWorkshop('gardening', 1);
    skipMonths(1);
    expect(isWorking(garden.slot)).toBe(true);
    stockWorkshop('refining', 1);
    skipMonths(1);
    expect(forge.slot).toMatchObject({
      status: 'idle',
      continuousWaitReason: '持续种植已占用，请先手动调整该工位成员',
    });
  });

  test.each(['refining', 'talisman'] as const)(
    'a member chosen in %s is taken off a slot that is being upgraded',
    async kind => {
      await startWorkshops();
      const master = trainSectMaster();
      const { facility, slot } = prepareBatch('refining', 0, master);
      facility.setContinuous(true);
      BuildingRepository.setLevel('refiningRoom', 2);
      expect(facility.startSlotUpgrade().ok).toBe(true);
      const target = getFacility(kind);
      target.selectSlot(grantSlot(target.slots[1]).id);
      expect(target.selectDisciple(master.id)).toBe(true);
      expect(slot.discipleRosterIndex).toBeNull();
    },
  );

  test('a member who recovers during a batch can’t start a second one elsewhere', async () => {
    await startWorkshops();
    const master = trainSectMaster();
    const [forge, hall] = [prepareBatch('refining', 1, master), prepareBatch('talisman', 1, master)];
    forge.facility.startSelectedWork();
    master.status = 'cultivating';
    expect(hall.facility.startSelectedWork().ok).toBe(false);
  });

  test('a member who lives at a branch sect is neither offered nor taken automatically', async () => {
    await startWorkshops();
    const { facility, member } = prepareBatch('alchemy');
    vi.spyOn(WorldTerritoryBuildingService, 'getBranchForMemberRosterIndex').mockReturnValue(
      {} as BranchSectRecord,
    );
    expect(facility.listAssignableDisciples()).not.toContain(member);
    expect([facility.startSelectedWork().ok, startAutomaticWork(facility, 'random')]).toEqual([false, 0]);
  });

  test('a transfer lets the batch finish but not continue', async () => {
    await startWorkshops();
    const { facility, slot } = prepareBatch('alchemy', 2);
    facility.startSelectedWork();
    expect(facility.enableContinuousForActiveSlots()).toEqual({ active: 1, enabled: 1 });
    expect(getContinuousProductionReservation(slot.discipleRosterIndex)).toContain('持续炼丹');
    releaseContinuousProductionForTransfer(slot.discipleRosterIndex);
    expect([
      isWorking(slot),
      isContinuous(slot),
      getContinuousProductionReservation(slot.discipleRosterIndex),
    ]).toEqual([true, false, null]);
  });
});

function readNews(): string[] {
  return vi
    .mocked(ToastCenter.show)
    .mock.calls.filter(([, , options]) => !options?.routine)
    .map(([text]) => text);
}

test('a batch that the player has started is news, also after a reload; one of automatic work is not', async () => {
  await startWorkshops();
  const { facility, slot, recipe } = prepareBatch('refining', 3);
  facility.startSelectedWork();
  await reloadGame();
  skipMonths(recipe.months);
  expect(readNews()).toEqual([expect.stringContaining(`${recipe.productName}（`)]);
  startAutomaticWork(facility, 'random');
  expect(isWorking(facility.findSlot(slot.id)!)).toBe(true);
  skipMonths(recipe.months);
  expect([readToasts().length, readNews().length]).toEqual([2, 1]);
});

describe('a batch after which continuous work stands still', () => {
  const shortage = '炼器材料不足，请查看所需材料';

  test('is news once, until the work has gone on again', async () => {
    await startWorkshops();
    const { facility, recipe } = prepareBatch('refining', 1);
    facility.setContinuous(true);
    // Nothing is left for a second batch; then materials for one batch arrive, later for two.
    for (const batches of [0, 1, 2]) {
      stockWorkshop('refining', batches, recipe);
      skipMonths(1);
      skipMonths(recipe.months);
      skipMonths(recipe.months);
    }
    expect(readToasts().filter(text => text.endsWith(shortage))).toHaveLength(3);
    expect(readNews()).toEqual(Array(2).fill(expect.stringMatching(`炼器成功，${shortage}$`)));
    facility.selectRecipe(stockWorkshop('refining', 1, listAllRecipes('refining', 'common')[1]).id);
    skipMonths(1);
    skipMonths(40);
    expect(readNews()).toHaveLength(3);
  });

  test('names the member who is missing, once a year', async () => {
    await startWorkshops();
    const { facility, recipe, member, slot } = prepareBatch('alchemy', 9);
    facility.setContinuous(true);
    facility.startSelectedWork();
    const absence = `请重新选择炼丹弟子，该弟子当前无法炼丹（第1处丹炉·${member.name}）`;
    const stopAfterBatch = () => {
      Object.assign(member, { status: 'injured', injuredUntilMonth: 9999 });
      skipMonths(recipe.months);
      expect(isWorking(slot)).toBe(false);
      Object.assign(member, { status: 'cultivating', injuredUntilMonth: null });
      skipMonths(1);
      expect(isWorking(slot)).toBe(true);
    };
    stopAfterBatch();
    stopAfterBatch();
    expect(readNews()).toEqual([expect.stringContaining(absence)]);
    skipMonths(12);
    stopAfterBatch();
    expect(readNews()).toHaveLength(2);
  });

  test('shares its message with the others of that month', async () => {
    await startWorkshops();
    const { facility, recipe } = prepareBatch('refining', 3);
    for (const slot of facility.slots.slice(0, 3)) {
      facility.selectSlot(grantSlot(slot).id);
      facility.selectRecipe(recipe.id);
      facility.selectDisciple(addWorker('refining').id);
      facility.setContinuous(true);
    }
    skipMonths(recipe.months);
    expect(readToasts()).toHaveLength(4);
    expect(readNews()).toEqual(['3处熔炉停工：铁矿、铜矿、锡矿、石英矿不足']);
  });

  test('is left out of that message if the player has started it, as its own tells the cause', async () => {
    await startWorkshops();
    const { facility, recipe } = prepareBatch('refining', 2);
    facility.startSelectedWork();
    facility.setContinuous(true);
    facility.selectSlot(grantSlot(facility.slots[1]).id);
    facility.selectRecipe(recipe.id);
    facility.selectDisciple(addWorker('refining').id);
    facility.setContinuous(true);
    skipMonths(recipe.months);
    expect(readNews()).toEqual([
      expect.stringMatching(`炼器成功，${shortage}$`),
      '1处熔炉停工：铁矿、铜矿、锡矿、石英矿不足',
    ]);
  });
});

describe('a continuous slot that loses its member', () => {
  test('is told, also when it was waiting already', async () => {
    await startWorkshops();
    const { facility, member } = prepareBatch('alchemy', 0);
    facility.setContinuous(true);
    skipMonths(1);
    expect(readNews()).toEqual([]);
    DiscipleRepository.markFallen(member.id);
    resumeContinuousWork(facility);
    skipMonths(1);
    skipMonths(20);
    expect(readNews()).toEqual(['1处丹炉停工：请重新选择炼丹弟子，该弟子当前无法炼丹（第1处丹炉）']);
  });

  test.each(FACILITY_KINDS)('in %s goes on with another one where work is automatic', async kind => {
    await startWorkshops();
    const { facility, slot, recipe, member } = prepareBatch(kind, 9);
    facility.setContinuous(true);
    const peak = facility.description.staff.peak;
    if (kind === 'gardening') HerbGardenRepository.setAutomaticPlanting(true);
    else PeakAutoCraftService.setEnabled(peak, true);
    stockWorkshop(kind, 9, listAllRecipes(kind, 'common')[1]);
    const heir = addWorker(kind, 90);

    Object.assign(member, { status: 'injured', injuredUntilMonth: 9999 });
    skipMonths(recipe.months);
    expect([isWorking(slot), facility.getWorker(slot)]).toEqual([false, member]);
    vi.mocked(ToastCenter.show).mockClear();
    DiscipleRepository.markFallen(member.id);
    skipMonths(1);
    expect([isWorking(slot), isContinuous(slot)]).toEqual([true, true]);
    expect([facility.getWorker(slot), getRecipeId(slot), readNews()]).toEqual([heir, recipe.id, []]);
  });
});

describe('automatic work', () => {
  test.each([
    ['alchemy', ['outer_disciple', 'elder', 'peak_master', undefined]],
    ['refining', ['outer_disciple', 'elder', 'peak_master', undefined]],
    ['talisman', ['outer_disciple', 'sect_master', 'peak_master', 'elder']],
    ['formation', ['outer_disciple', 'sect_master', 'peak_master', 'elder']],
    ['gardening', ['peak_master', 'elder', 'outer_disciple', 'sect_master']],
  ] as const)('%s fills its slots with %j', async (kind, identities) => {
    await startWorkshops();
    const facility = getFacility(kind);
    BuildingRepository.setLevel(facility.description.buildingId, 2);
    const slots = facility.slots.slice(0, 4).map(slot => grantSlot(slot));
    Object.assign(trainSectMaster(), { divineSense: 200, fortune: 200 });
    addWorker(kind, 70);
    addWorker(kind, 80, { identity: 'elder' });
    addWorker(kind, 90, { identity: 'peak_master' });
    stockWorkshop(kind, 4);
    startAutomaticWork(facility, 'random');
    expect(slots.map(slot => facility.getWorker(slot)?.identity)).toEqual(identities);
  });

  test('priorities: the highest grade, or the lowest stock counting weapons and running batches', async () => {
    await startWorkshops();
    const facility = getFacility('refining');
    const [plenty, scarce] = listAllRecipes('refining', 'common');
    const [high] = listAllRecipes('refining', 'refined');
    for (const recipe of [plenty, scarce, high]) stockWorkshop('refining', 9, recipe);
    for (let count = 0; count < 4; count++) addWorker('refining', 200);
    fixRolls(0);
    grantSlot(facility.slots[0], 2);
    PeakAutoCraftService.setEnabled('qi', true, 'high_grade');
    EquipmentInstanceRepository.create(plenty.productId);
    for (const slot of facility.slots.slice(1, 4)) grantSlot(slot);
    PeakAutoCraftService.setEnabled('qi', true, 'low_stock');
    expect(facility.slots.slice(0, 4).map(getRecipeId)).toEqual([high.id, scarce.id, plenty.id, scarce.id]);
  });

  test('is announced before it starts, and only when the switch or the priority has changed', async () => {
    await startWorkshops();
    const { slot } = prepareBatch('refining');
    const listener = vi.fn(() => isWorking(slot));
    onTestFinished(PeakAutoCraftService.onChanged(listener));
    PeakAutoCraftService.setEnabled('qi', true);
    expect(isWorking(slot)).toBe(true);
    PeakAutoCraftService.setEnabled('qi', true);
    PeakAutoCraftService.setEnabled('qi', true, 'low_stock');
    expect(listener.mock.calls).toEqual(Array(2).fill(['qi', true]));
    expect(listener.mock.results[0].value).toBe(false);
  });

  test('never brews a harmful pill', async () => {
    await startWorkshops();
    const facility = getFacility('alchemy');
    grantSlot(facility.selectedSlot, 6);
    addWorker('alchemy', 300);
    stockWorkshop(
      'alchemy',
      1,
      listAllRecipes('alchemy').find(({ productId }) => isNegativePillProductId(productId)),
    );
    expect(startAutomaticWork(facility, 'random')).toBe(0);
  });

  test('the month services finish work, refill the slots in the same month and upgrade the washing platform', async () => {
    await startWorkshops();
    const kinds = ['alchemy', 'refining', 'talisman', 'formation', 'gardening'] as const;
    const batches = kinds.map(kind => prepareBatch(kind, 30));
    // The garden plants before the peak crafts, and would take the alchemist.
    batches[0].member.skills.yaodao = 0;
    for (const peak of ['dan', 'qi', 'fu', 'zhen'] as const) PeakAutoCraftService.setEnabled(peak, true);
    HerbGardenRepository.setAutomaticPlanting(true);
    BuildingRepository.startUpgrade('xilianPlatform');
    await passMonths(12);
    for (const { slot } of batches) {
      expect(slot.startedAtMonth, slot.id).toBeGreaterThan(0);
      expect(slot.completesAtMonth, slot.id).toBeGreaterThan(12);
    }
    expect(readToasts()).toContain('洗炼台已升级至Lv.2');
  });
});
