/*
 * Tests deployment presets through the repository and the functions built on it, from saving and
 * loading to autonomy, recall and shared supplies. Each test starts its own game and creates
 * presets with real members, then checks either the public view or the raw saved state. The two
 * differ on purpose: views name members by id, while the save names them by roster index. Several
 * expected months rest on the starting month of 100.
 */
import { describe, expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ARRAY_PLATE_CATALOG } from '../../catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { addRecruit, currentSave, passMonths, reloadSave, startGame } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { fightForDays, idsOf, sendOnTask, sendToConquer, unwrap } from '../../testing/teams';
import { readAutonomy, readSupplySlots } from './DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from './DianjiangPlatformRepository';
import { getAutonomyPresentation, recallPresetTeams } from './presetActions';
import {
  applyBatchSupplies,
  createBatchSupplyEdit,
  listSharedSupplyProducts,
  saveSupplyRule,
} from './supplyPlans';

/**
 * A rule without a product, as opposed to null, which leaves the slot to the sect's rules.
 */
const KEEP_EMPTY = { productId: null, allowSubstitute: false };

const indexOf = ({ id }: DiscipleRecord) => DiscipleRepository.getRosterIndex(id)!;
const storedPresets = () => currentSave().dianjiangPlatform.presets;
/**
 * Passes no leader, so the first member leads; `unwrap` is there to make an unexpected refusal
 * fail the test at this point.
 */
const create = (members: DiscipleRecord[], name = '') =>
  unwrap(Platform.savePreset(null, name, idsOf(members), null)).presetId;

/**
 * Starts at month 100 with an emptied warehouse, so the stock in a supply test is what that test
 * adds. The four recruits differ in spirit root, which gives them different usable items.
 */
async function startWithMembers(): Promise<DiscipleRecord[]> {
  await startGame({ month: 100, sectLevel: 12, lingShi: 60_000, edit: save => (save.warehouse.items = {}) });
  return ['fire', 'water', 'wood', 'earth'].map((spiritRootId, seed) => addRecruit({ seed, spiritRootId }));
}

describe('saving a preset', () => {
  it('puts the leader first, cuts the name by whole characters and takes only a team plate', async () => {
    const [a, b, c, d] = await startWithMembers();
    const plateOf = (kind: string) =>
      ARRAY_PLATE_CATALOG.find(each => each.formationClass === kind)!.productId;
    // After trimming, the name has 12 characters and is cut to 10. Each repeated character takes
    // two UTF-16 units, so a cut by string length would keep fewer and could split one. The
    // repeated `a` counts once, and `c` moves to the front as leader.
    Platform.savePreset(null, ` 甲${'𠀀'.repeat(11)}`, idsOf([a, b, c, a]), c.id, plateOf('team'));
    // Three fallbacks at once: a blank name becomes the numbered default, a leader from outside
    // the team gives way to `d`, and a plate of the wrong class becomes null.
    Platform.savePreset(null, '  ', [d.id], a.id, plateOf('sect'));
    expect(Platform.listPresets()).toMatchObject([
      { name: `甲${'𠀀'.repeat(9)}`, memberIds: idsOf([c, a, b]), teamFormationTemplateId: plateOf('team') },
      { name: '第2编队', leaderId: d.id, teamFormationTemplateId: null },
    ]);
  });

  it('refuses what would break a rule, and has room for more after an upgrade', async () => {
    const [a, b, c, d] = await startWithMembers();
    const fallen = addRecruit({ seed: 9 });
    DiscipleRepository.markFallen(fallen.id);
    // Fills the three places with `deployment_1` to `deployment_3`, one member each.
    for (const member of [a, b, c]) create([member], '先锋');
    // The places are already full, yet the first three rows expect reasons about the members, so
    // those checks have to come before the one for capacity.
    const refusals = [
      [null, [], '请至少选择一名成员'],
      [null, ['nobody'], '所选成员名册信息已变化，请重新选择'],
      [null, [d.id, fallen.id], `${fallen.name}已经陨落，无法编入队伍`],
      ['deployment_2', [b.id, a.id], `${a.name}已编入“先锋”`],
      ['deployment_9', [d.id], '该编队已不存在'],
      [null, [d.id], '点将台编队预设位已满'],
    ] as const;
    for (const [id, memberIds, reason] of refusals) {
      expect(Platform.savePreset(id, '', memberIds, null)).toEqual({ ok: false, reason });
    }
    // Starting the upgrade isn't enough; the months must pass for it to finish and open another
    // place.
    unwrap(BuildingRepository.startUpgrade('dianjiangPlatform'));
    await passMonths(3);
    // Ids write the sequence in a base above ten, so 10 becomes `a`.
    currentSave().dianjiangPlatform.sequence = 10;
    expect(create([d])).toBe('deployment_a');
  });

  it('again keeps its duties and the plans of those who stay', async () => {
    const [a, b] = await startWithMembers();
    const id = create([a, b]);
    for (const member of [a, b]) saveSupplyRule(id, member.id, 'pill', 0, KEEP_EMPTY);
    Platform.setAutonomy(id, readAutonomy({ defend: true }));
    unwrap(Platform.savePreset(id, '', [a.id], null));
    // Plans are keyed by roster index, and object keys are strings, hence the conversion. The plan
    // of `b` went when `b` left the team.
    expect(Object.keys(storedPresets()[0].memberSupplies)).toEqual([String(indexOf(a))]);
    // `autoResolveAdventure` was never set here; it is true by default in `readAutonomy`.
    expect(Platform.getPreset(id)!.autonomy).toMatchObject({ defend: true, autoResolveAdventure: true });
  });
});

it('passes the lead on when the leader falls, and ends a preset with its last member', async () => {
  const [a, b] = await startWithMembers();
  const id = create([a, b]);
  DiscipleRepository.markFallen(a.id);
  expect(Platform.getPreset(id)).toMatchObject({ leaderId: b.id, memberIds: [b.id] });
  DiscipleRepository.markFallen(b.id);
  expect(Platform.listPresets()).toEqual([]);
});

describe('loading', () => {
  it('repairs damaged presets, and drops those beyond the capacity', async () => {
    // From here on `a` to `d` are roster indices, not records.
    const [a, b, c, d] = (await startWithMembers()).map(indexOf);
    // The first entry mixes an unknown leader and member with repeated and invalid indices. The
    // third asks for `b`, whom the first has already claimed. The null still uses up the second
    // place, so `z` stands fourth and falls outside the capacity of three.
    const presets = [
      {
        id: 'x',
        leaderRosterIndex: 999,
        memberRosterIndices: [999, a, a, -1, 0.5, b],
        autonomy: { enabled: 1 },
      },
      null,
      {
        id: 'y',
        memberRosterIndices: [b, c],
        memberSupplies: { [b]: {}, [c]: { pill: [7, { productId: '' }] } },
      },
      { id: 'z', memberRosterIndices: [d] },
    ];
    reloadSave(copy => Object.assign(copy.dianjiangPlatform, { presets }));
    Platform.ensureInitialized();
    // `y` is named by its stored position, 3, although it is now second in the list. Its
    // exploration month is 100 + 6, and an `enabled` of 1 doesn't count as true.
    expect(storedPresets()).toMatchObject([
      { leaderRosterIndex: a, memberRosterIndices: [a, b], autonomy: { enabled: false } },
      { name: '第3编队', memberRosterIndices: [c], nextAutonomousExplorationAtMonth: 106 },
    ]);
    expect(storedPresets()[1].memberSupplies).toEqual({ [c]: readSupplySlots({ pill: [null, KEEP_EMPTY] }) });
  });

  it('changes nothing in sound presets, even while the roster is empty', async () => {
    const [a, b] = await startWithMembers();
    // Gives the autonomous fields values other than their defaults, so that a reset of any of them
    // would show in the comparison.
    Platform.updateAutonomousState(create([a, b]), 'task_1', 107, '征服行动中');
    const saved = JSON.stringify(storedPresets());
    reloadSave();
    // The roster view is empty for one call, while lookups by index fail until they are restored
    // below. Members must not be taken for gone in that state.
    vi.spyOn(DiscipleRepository, 'getRuntimeRosterView').mockReturnValueOnce([]);
    const lookUp = vi.spyOn(DiscipleRepository, 'getByRosterIndex').mockReturnValue(null);
    Platform.ensureInitialized();
    lookUp.mockRestore();
    expect(Platform.listPresets()[0].memberIds).toHaveLength(2);
    // Comparing the JSON text also catches added keys and a changed key order, which a loose match
    // would let through.
    expect(JSON.stringify(storedPresets())).toBe(saved);
  });
});

describe('autonomy', () => {
  it('starts six months after it is switched on, and its runner causes no configuration event', async () => {
    const id = create(await startWithMembers());
    const getMonths = () => {
      const preset = Platform.getPreset(id)!;
      return [preset.nextAutonomousDecisionAtMonth, preset.nextAutonomousExplorationAtMonth];
    };
    Platform.setAutonomy(id, readAutonomy({ enabled: true }));
    expect(getMonths()).toEqual([106, 106]);
    // It is now month 102. Switching exploration on schedules it for 102 + 6 = 108, while the
    // decision month stays at 106 because autonomy was already running.
    await passMonths(2);
    Platform.setAutonomy(id, readAutonomy({ enabled: true, explore: true }));
    expect(getMonths()).toEqual([106, 108]);
    // Subscribes after the settings were changed, so any call counted here would come from the
    // runner's two updates.
    const onConfiguration = vi.fn();
    const unsubscribe = Platform.onConfigurationChanged(onConfiguration);
    // The fraction is dropped: 120.5 is stored as 120.
    Platform.updateExplorationSchedule(id, 120.5);
    Platform.updateAutonomousState(id, null, 110, '休整');
    unsubscribe();
    expect([getMonths(), onConfiguration.mock.calls]).toEqual([[110, 120], []]);
  });

  it('locks a deployed preset and counts its explorers', async () => {
    const members = await startSectOfTravellers(2);
    const id = create(members);
    Platform.setAutonomy(id, readAutonomy({ enabled: true, explore: true, conquer: true }));
    const task = sendOnTask('general_search_common', members);
    // The members are away, but the task doesn't carry the preset's id yet, and the lock depends
    // on that link.
    expect(Platform.hasActiveDeployment(id)).toBe(false);
    // Turns the ordinary task into an exploration sent out by this preset.
    Object.assign(task, { headquartersPresetId: id, prototypeId: 'world_exploration_v1' });
    expect(Platform.removePreset(id)).toBe(false);
    expect(Platform.savePreset(id, '', idsOf(members), null).ok).toBe(false);
    const { status, rules } = getAutonomyPresentation(Platform.getPreset(id)!);
    expect(status).toBe('探索在外 2/3 人 · 待命');
    // Matches three neighbouring lines of the rules, so their order counts as well as their text.
    expect(rules).toContain('全宗门 2/20 人\n探索在外 2/3 人 · 下次派遣 6 个月后\n征服：等待在外成员返回');
  });

  it('recalls a fighting team with the result of its battle', async () => {
    const members = await startSectOfTravellers(4, { forceRosters: true });
    const id = create(members);
    const task = Object.assign(sendToConquer(members), { headquartersPresetId: id });
    // Zero days leave the battle undecided, so the recall below has a fight to break off.
    await fightForDays(task, 0);
    expect(getAutonomyPresentation(Platform.getPreset(id)!).status).toBe(`战斗行动中 · ${task.locationName}`);
    // Counts teams, not members: four fighters in one task make 1.
    expect(unwrap(recallPresetTeams(id)).recalledCount).toBe(1);
    // Recalling ends the battle as a retreat and puts the clock back to months.
    expect([task.combatResult?.outcome, GameTimeService.timeUnit]).toEqual(['retreat', 'month']);
    expect(TaskDispatchService.getRecallUnavailableReason(task)).not.toBeNull();
    // The team is already turning back, so it is filtered out and the general reason is given.
    expect(recallPresetTeams(id)).toEqual({ ok: false, reason: '在外成员已在返程或等待结算' });
  });
});

describe('supplies for a whole team', () => {
  it('change only the chosen slots, and equip the members as far as the stock goes', async () => {
    const [a, b] = await startWithMembers();
    const id = create([a, b]);
    // Gives `a` an entry of its own in a slot that the batch edit leaves undefined.
    saveSupplyRule(id, a.id, 'pill', 4, KEEP_EMPTY);
    const [pill] = listSharedSupplyProducts('pill', [a, b]);
    const edit = createBatchSupplyEdit(id, idsOf([a, b]));
    edit.slots.pill[1] = { productId: pill.id, allowSubstitute: false };
    // One pill for two members: both plans are saved, but one member has to wait.
    InventoryRepository.add(pill.id, 1);
    expect(unwrap(applyBatchSupplies(edit))).toEqual({ memberCount: 2, waitingCount: 1 });
    // Either member may get the pill, so the order is left open.
    expect([a, b].map(member => member.equippedPillProductIds[1])).toEqual(
      expect.arrayContaining([pill.id, null]),
    );
    expect([a, b].map(member => Platform.getMemberSupplies(member.id)!.pill[4])).toEqual([KEEP_EMPTY, null]);
    // The first call unset the slots on success, so the same edit now has nothing to apply.
    expect(applyBatchSupplies(edit)).toEqual({ ok: false, reason: '先设置需要统一的槽位' });
  });

  it("are saved for nobody when one member can't use an item or is in another preset", async () => {
    const [a, b, c] = await startWithMembers();
    const id = create([a, b]);
    create([c]);
    const shared = listSharedSupplyProducts('talisman', [a, b]);
    // Picks a talisman that `a` can use and `b` can't.
    const bound = listSharedSupplyProducts('talisman', [a]).find(item => !shared.includes(item))!;
    const edit = createBatchSupplyEdit(id, idsOf([a, b]));
    edit.slots.talisman[0] = { productId: bound.id, allowSubstitute: false };
    // `a` is merged without trouble before `b` is refused, so this shows that nothing is saved
    // until every plan is ready.
    expect(applyBatchSupplies(edit)).toMatchObject({
      reason: `${b.name}不能使用${bound.name}，请调整范围或物品`,
    });
    // `c` belongs to the other preset, which must block the plan for `a` as well.
    const plans = [a, c].map(member => ({ memberId: member.id, supplies: readSupplySlots() }));
    expect(Platform.setMembersSupplies(id, plans)).toBe(false);
    expect(Platform.getMemberSupplies(a.id)).toBeNull();
  });
});
