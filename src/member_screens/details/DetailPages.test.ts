/*
 * Tests the detail pages of a member by playing them: taps go to labels or node names, and the
 * checks read the shown text, the toasts and the records behind them. Most tests call open, which
 * starts a game, adds one member and shows the panel, and then walk through tabs and popups. The
 * taps in a list depend on each other, since each needs what the one before has brought up. A few
 * checks call a helper directly, without the screen.
 */
import { describe, expect, it, vi } from 'vitest';
import { GONGFA_CATALOG, UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { WEAPON_QIPU_CATALOG } from '../../catalogs/recipes/WeaponQipuCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import { DaoPartnerRepository } from '../../growth/kinship/DaoPartnerRepository';
import { offspringSection } from '../../growth/kinship/OffspringSection';
import { SectOffspringService } from '../../growth/kinship/SectOffspringService';
import {
  getSpiritRootById,
  SPIRIT_ROOT_GRADE_NAMES,
  SPIRIT_ROOTS,
} from '../../members/cultivation/SpiritRootTable';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { listSlotProductsBestFirst } from '../../members/loadout/LoadoutRules';
import { getMemberSettingsForDisciple } from '../../members/settings/memberRuleGroups';
import { TALENT_CATALOG } from '../../members/talents/TalentCatalog';
import { TalentReshapeRepository } from '../../members/talents/TalentReshapeRepository';
import { TalentReshapeService } from '../../members/talents/TalentReshapeService';
import { type RewardedAdOutcome, RewardedAdService } from '../../shell/services/RewardedAdService';
import {
  addCultivator,
  currentSave,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';
import { addChild } from '../../testing/family';
import { LightBounceScrollView } from '../../ui';
import { formatStatValue } from './attributes/statGrid';
import { listGongfaCandidates } from './gongfa/gongfaCandidates';

let nextSeed = 1;

/** Opens the screen on a starred member. Ad counts are kept by save for the whole run, so each test has its own seed. */
async function open(fields: Partial<DiscipleRecord> = {}, arrange?: (member: DiscipleRecord) => void) {
  await startGame({ seed: nextSeed++ });
  currentSave().memberSettings.gongfaPriority = 'off';
  // Leaves the new member as the only starred one, unless `arrange` adds more.
  for (const founder of DiscipleRepository.listAll()) founder.starred = false;
  const member = addCultivator({ name: '陆青', starred: true, realm: 12, ...fields });
  // Runs before the panel opens, so that its changes are already there when the pages are first
  // drawn.
  arrange?.(member);
  await openPanel('chengyuan');
  return member;
}

async function tapAll(...targets: string[]): Promise<void> {
  for (const target of targets) await tap(target);
}

const lastToast = () => readToasts().at(-1);
const readPopup = () => readScreen('FactorPopup');

// Below ten thousand a value stays as it is. Larger ones lose decimals as they grow and carry no
// trailing zeros: 1.23万 but 123万. The unit is chosen before rounding, which is why 99,999,999
// reads 10000万 and does not move on to 亿.
it.each([
  [0.5, '0.5'],
  [2.25, '2.25'],
  [9999, '9999'],
  [12_345, '1.23万'],
  [-15_000, '-1.5万'],
  [150_000, '15万'],
  [1_234_567, '123万'],
  [99_999_999, '10000万'],
  [2e12, '2万亿'],
  [Number.NaN, '--'],
])('formats the stat %d as %s', (value, expected) => {
  expect(formatStatValue(value)).toBe(expected);
});

it('keeps the tab, and a scroll offset for each tab, from member to member', async () => {
  await open({}, () => addCultivator({ name: '苏婉', starred: true }));
  // Looked up anew on each call, so that every check reads the view that is on screen at that
  // moment.
  const getView = () => findShown('DetailPages')!.getComponentsInChildren(LightBounceScrollView)[0];
  await tap('属性');
  getView().scrollTo({ y: 300 });
  // The member is changed while the status tab is open. That tab must still be at the top, and the
  // other must return to 300 although it now shows someone else.
  await tapAll('状态', '苏婉');
  expect(getView().getOffset().y).toBe(0);
  await tapAll('属性', '陆青');
  expect(readScreen('Stat_根骨')).toEqual(['根骨', '50 · 健旺']);
  expect(getView().getOffset().y).toBe(300);
});

describe('the status section', () => {
  it('opens both breakdowns', async () => {
    await open();
    await tap('Status_修炼速度');
    expect(readPopup()).toContain('灵根加成（火灵根 · 修炼 78）');
    await tapAll('CloseButton', 'Status_境界上限');
    expect(readPopup()).toContain('境界上限构成');
  });

  it("shows a child's parents and leads to them, but offers nothing that needs a member", async () => {
    let mother!: DiscipleRecord;
    await open({}, father => {
      mother = addCultivator({ name: '苏婉', gender: 'female' });
      addChild(DaoPartnerRepository.addBond([father, mother], 'promotion'), 0);
    });
    // The father already has a partner through the bond above, so his page offers no match.
    expect(findShown('促成道侣')).toBeNull();
    // With the mother gone from the roster, her name must stay on the child's page while the link
    // to her ends in a toast.
    DiscipleRepository.expelDisciple(mother.id);
    await tapAll('弟子', '弟子', '子嗣', SectOffspringService.listChildren()[0].name);
    // Joining the whole page into one string also proves the order of the rows and that nothing
    // else is shown.
    expect(readScreen('SectionPage_status').join(' ')).toBe(
      '成员状态 状态： 幼年（尚未启蒙） 修炼速度： 尚未启蒙 境界上限： 凡人 所在位置： 宗门 父亲： 陆青 母亲： 苏婉 家族关系',
    );
    await tap('Status_母亲');
    expect(lastToast()).toBe('苏婉已不在宗门名册中');

    await tapAll('属性', 'GongfaStatRow');
    expect(findShown('FactorPopup')).toBeNull();
    // The popup of a slot does open for a child; it is the awakening itself that is refused.
    await tapAll('天赋', 'TalentSlot_5', '天赋觉醒');
    expect(lastToast()).toBe('成员启蒙入宗后可使用觉醒丹');

    // The link leads to the father, whose own page still names the expelled mother as his partner.
    await tapAll('CloseButton', '状态', 'Status_父亲');
    expect(readScreen('Status_道侣')[1]).toContain('苏婉');
  });

  it('leads from a child to a parent whom the roster filter hides', async () => {
    const father = await open({}, father => {
      const mother = addCultivator({ gender: 'female' });
      addChild(DaoPartnerRepository.addBond([father, mother], 'promotion'), 0);
    });
    const [child] = SectOffspringService.listChildren();
    const rootGrade = getSpiritRootById(child.spiritRootId)!.grade;
    // The father gets a root of another grade than the child's, so a filter on the child's grade
    // is sure to hide him.
    father.spiritRootId = SPIRIT_ROOTS.find(({ grade }) => grade !== rootGrade)!.id;
    await tapAll('弟子', '弟子', '子嗣', 'MemberFilterButton', SPIRIT_ROOT_GRADE_NAMES[rootGrade], 'Apply');
    expect(readScreen()).toEqual(expect.arrayContaining(['筛选·1', '幼年（尚未启蒙）']));
    await tap('Status_父亲');
    // A change notice and a redraw follow the jump, to show that the selection outlasts them.
    DiscipleRepository.notifyRuntimeChanged();
    await play();
    expect(findShown(`Entry_${father.id}`)).not.toBeNull();
    expect(readScreen('Detail')).toContain('陆青');
    // The entries are compared whole, so this matches the button without its count and not 筛选·1:
    // following the link has cleared the filter.
    expect(readScreen()).toContain('筛选');
    expect(findShown('Status_父亲')).toBeNull();
  });
});

describe('the main technique', () => {
  // Fire is the default because the members of these tests have a fire root; another attribute
  // serves to build a technique they cannot use.
  const findGongfa = (grade: string, focus: string, attribute = 'fire') =>
    GONGFA_CATALOG.find(
      each => each.grade === grade && each.focus === focus && each.attribute === attribute,
    )!;

  it('proposes the highest usable technique of each series, by grade and then by skill', async () => {
    const member = await open({ realm: 22 });
    // Puts the talisman technique ahead of the alchemy one of the same grade. The refined one
    // still comes last, as grade counts before skill.
    member.skills.fulu = 90;
    const offered = [
      findGongfa('spirit', 'talisman'),
      findGongfa('spirit', 'alchemy'),
      findGongfa('refined', 'crafting'),
    ];
    // The refined alchemy technique loses to the spirit one of its own series, and the water
    // technique does not suit a fire root.
    const left = [
      findGongfa('refined', 'alchemy'),
      findGongfa('common', 'formation'),
      findGongfa('dao', 'combat', 'water'),
    ];
    // Everything is collected, including what should be left out, so that owning a technique is
    // not enough to have it proposed. The comparison covers the order as well.
    ScriptureRepository.collectMany([member.currentGongfaId!, ...[...left, ...offered].map(({ id }) => id)]);
    expect(listGongfaCandidates(member)).toEqual(offered);
  });

  it('is switched after a confirmation, and not again while the switch runs', async () => {
    const target = findGongfa('spirit', 'alchemy');
    const member = await open({}, () => ScriptureRepository.collect(target.id));
    await tapAll('属性', 'GongfaStatRow', '更换内功', 'Tab_alchemy', target.name, 'Action_确认转修');
    // A switch takes time, so the target waits in pendingGongfaId for the 13 months that the toast
    // names. A member without a technique, as in the next test, gets currentGongfaId at once.
    expect(member.pendingGongfaId).toBe(target.id);
    expect(lastToast()).toBe(`陆青开始转修${target.name}，需13个月`);
    expect(readScreen('GongfaStatRow')).toEqual(expect.arrayContaining([`转修 · ${target.name}`, '剩13月']));
    await tap('GongfaStatRow');
    expect(readPopup()).toContain('正在转修');
    expect(readPopup()).not.toContain('更换内功');
  });

  it('is taught at once to a member who has none', async () => {
    const member = await open({ currentGongfaId: null });
    const { id, name } = UNIVERSAL_FAN_GONGFA;
    await tapAll('属性', 'GongfaStatRow', '选择内功', name, 'Action_确认授法');
    expect(member.currentGongfaId).toBe(id);
    expect(lastToast()).toBe(`陆青已主修${name}`);
  });

  it('stays with the dead, who cultivate no more', async () => {
    const member = await open();
    // Checked while the member is alive, so that the missing line at the end of the test can be
    // put down to the death.
    expect(readScreen()).toContain('修炼速度：');
    DiscipleRepository.markFallen(member.id);
    await tapAll('陨落', '属性', 'GongfaStatRow');
    expect(readPopup()).toContain('最高境界');
    expect(readPopup()).not.toContain('更换内功');
    await tapAll('CloseButton', '状态');
    expect(readScreen('SectionPage_status')).toContain('境界上限：');
    expect(readScreen()).not.toContain('修炼速度：');
  });

  it('says when the root cannot practise it', async () => {
    // A water technique for a member with a fire root.
    await open({ currentGongfaId: findGongfa('spirit', 'combat', 'water').id });
    await tapAll('属性', '缺少水灵根，无法修炼');
    expect(readPopup()).toEqual(expect.arrayContaining(['缺少水灵根', '更换内功']));
  });
});

describe('the loadout', () => {
  // Counts the choices on the current page by their stock line; the space after the word is part
  // of the match.
  const countChoices = () =>
    readScreen('LoadoutSelectionPopup').filter(line => line.includes('库存 ')).length;

  it('pages the choices and swaps an item with the warehouse', async () => {
    const member = await open();
    // One pill is carried and seven are stored, which fills a page of four and leaves three for
    // the second.
    const [carried, ...stored] = listSlotProductsBestFirst('pill').slice(0, 8);
    // Emptied first, so that pills from the start of the game cannot add to the count.
    currentSave().warehouse.items = {};
    for (const { id } of stored) InventoryRepository.add(id, 1);
    // Index 2 belongs to the slot that the screen calls PillSlot_3.
    member.equippedPillProductIds[2] = carried.id;
    await tapAll('装备', 'PillSlot_3');
    expect(countChoices()).toBe(4);
    await tap('下一页');
    expect(countChoices()).toBe(3);
    await tap(stored[6].name);
    expect(lastToast()).toBe('丹药已配置');
    expect(member.equippedPillProductIds[2]).toBe(stored[6].id);
    // The warehouse held none of the carried pill, so a quantity of 1 shows that the swap returned
    // it.
    expect(InventoryRepository.getQuantity(carried.id)).toBe(1);
  });

  it('says which automation will undo a change', async () => {
    const member = await open();
    const { instanceId } = EquipmentInstanceRepository.create(WEAPON_QIPU_CATALOG.at(-1)!.productId)!;
    await tapAll('装备', 'ArtifactSlot');
    await tap(`Candidate_${instanceId}`);
    await tap('ArtifactSlot');
    // With no automation at work yet, the popup must not mention the member settings. This gives
    // the later notices something to differ from.
    expect(readScreen('LoadoutSelectionPopup').join()).not.toContain('成员设置');
    // Set through the first member of the list, not the one on screen: the notice is about the
    // weapon, which automation may hand out again once it is taken off.
    getMemberSettingsForDisciple(DiscipleRepository.listAll()[0]).autoWeaponMode = 'fill_empty';
    await tapAll('返 回', 'ArtifactSlot');
    expect(readScreen('LoadoutSelectionPopup')).toContain('卸下的武器留到月末，之后照成员设置自动分派');
    Object.assign(getMemberSettingsForDisciple(member), {
      autoWeaponMode: 'optimize',
      autoShentongMode: 'optimize',
      autoConfigureCombatPills: true,
    });
    // Slot to tap, popup it opens and the notice expected there. Each round first closes the popup
    // of the round before, and the first round closes the one left open above.
    for (const [slot, popup, text] of [
      ['ArtifactSlot', 'LoadoutSelectionPopup', '武器照成员设置自动择优，另换的月末会被换回；已锁定的除外'],
      ['ActiveShentongSlot', 'ShentongSelectionPopup', '主动神通照成员设置自动择优，另换的会被换回'],
      ['PillSlot_3', 'LoadoutSelectionPopup', '空着的丹药位照成员设置自动补上'],
    ]) {
      await tapAll('返 回', slot);
      expect(readScreen(popup)).toContain(text);
    }
  });

  it.each([
    ['fill_empty', '苏婉'],
    ['optimize', '陆青'],
  ] as const)(
    'lets a weapon be handed on in mode %s, and gives it to %s a month later',
    async (mode, holder) => {
      let other!: DiscipleRecord;
      const member = await open({ realm: 20 }, () => {
        other = addCultivator({ name: '苏婉', starred: true });
      });
      // Sets the mode in every rule group, so it holds for both members whichever group they
      // belong to.
      for (const rules of Object.values(currentSave().memberSettings.peakGroups).flat())
        rules.autoWeaponMode = mode;
      const { instanceId } = EquipmentInstanceRepository.create(WEAPON_QIPU_CATALOG.at(-1)!.productId)!;
      await play();
      // Automation has already given the new weapon to 陆青 before anything is tapped. The test then
      // takes it off and hands it to 苏婉 by hand.
      expect(member.equippedWeaponInstanceId).toBe(instanceId);

      await tapAll('装备', 'ArtifactSlot', 'CurrentEquipped');
      expect(lastToast()).toBe('武器已卸下并归还库房');
      await tapAll('苏婉', 'ArtifactSlot', `Candidate_${instanceId}`);
      expect(lastToast()).toBe('武器已配置');
      expect(other.equippedWeaponInstanceId).toBe(instanceId);

      await tap('CloseButton');
      // The month's end decides the case: fill_empty leaves the weapon with 苏婉, whose slot is
      // filled, while optimize moves it back to 陆青.
      await passMonths(1);
      // The weapon notes its holder by roster index, not by member id, so the name is looked up
      // through that index.
      const { equippedByRosterIndex } = EquipmentInstanceRepository.get(instanceId)!;
      expect(DiscipleRepository.getByRosterIndex(equippedByRosterIndex!)?.name).toBe(holder);
    },
  );

  it('is locked while the member is away, and can only be emptied after death', async () => {
    const member = await open();
    const weapon = EquipmentInstanceRepository.create(WEAPON_QIPU_CATALOG.at(-1)!.productId)!;
    await tapAll('装备', 'ArtifactSlot', `Candidate_${weapon.instanceId}`);
    // Set directly on the record, after the weapon was equipped, so that the slot is locked while
    // it holds something.
    member.status = 'out';
    await tap('ArtifactSlot');
    expect(lastToast()).toBe('成员正在执行任务，返宗后方可调整配置');

    DiscipleRepository.markFallen(member.id);
    await tapAll('陨落', 'ArtifactSlot');
    expect(readScreen('CurrentEquipped')).toContain('洗炼：无');
    // The first tap takes the weapon off and the second opens the slot again, which now has
    // nothing left to remove.
    await tapAll('CurrentEquipped', 'ArtifactSlot');
    expect(member.equippedWeaponInstanceId).toBeNull();
    expect(readScreen('LoadoutSelectionPopup')).toContain('该槽位没有可卸下的武器');
  });
});

describe('the talents', () => {
  // Fills the first two of the five slots, one with a low grade and one at the highest grade that
  // the promotion pill can reach.
  const giveTalents = ({ talents }: DiscipleRecord) => {
    Object.assign(talents[0], { talentId: 'qinxiu_buchuo', grade: 'common' });
    Object.assign(talents[1], { talentId: 'jianxin_tongming', grade: 'dao' });
  };

  it('awakens the lowest empty slot and shows the new talent', async () => {
    const member = await open();
    await tapAll('天赋', 'TalentSlot_3', '天赋觉醒');
    expect(lastToast()).toBe('丹药库存不足');
    InventoryRepository.add('pill_lingtaiqiqiao', 1);
    // The popup is closed and opened again so that it is built with the new stock. Slot 3 is
    // tapped, yet slot 1 is awakened, being the lowest empty one.
    await tapAll('CloseButton', 'TalentSlot_3');
    expect(readPopup()).toContain('消耗一粒丹药，觉醒第 1 个天赋槽');
    await tap('天赋觉醒');
    expect(member.talents.map(({ grade }) => grade !== null)).toEqual([true, false, false, false, false]);
    expect(readPopup()).toContain('天赋升品');
  });

  it('promotes a talent, and warns when the promotion could not be saved', async () => {
    const member = await open({}, giveTalents);
    await tapAll('天赋', 'TalentSlot_2', '天赋升品');
    expect(lastToast()).toBe('当前升品丹最高可将天赋提升至道级');
    await tapAll('CloseButton', 'TalentSlot_1', '天赋升品');
    // Without a fitting pill in store the popup offers no confirmation.
    expect(readPopup()).not.toContain('确认升品');

    InventoryRepository.add('pill_talent_upgrade_spirit', 1);
    // Only the write to disk fails here. The promotion must stay in force in memory, and the
    // player gets the good news first and the warning after it.
    vi.spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately').mockRejectedValue(new Error('disk full'));
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    await tapAll('返回天赋', '天赋升品', '确认升品');
    expect(member.talents[0].grade).toBe('refined');
    expect(readPopup()).toContain('勤修不辍 · 精级');
    expect(readToasts().slice(-2)).toEqual([
      '天赋已提升至精级',
      '升品已生效，保存未完成，请手动保存后再退出。',
    ]);
  });

  it('rerolls after an ad, and keeps the result until the player has chosen', async () => {
    const member = await open({}, giveTalents);
    // The first ad is cancelled and every later one completed. The cancelled one must cost no
    // attempt, so the count below reads 9 of 10 after two ads.
    const show = vi
      .fn(async (): Promise<RewardedAdOutcome> => 'completed')
      .mockResolvedValueOnce('cancelled');
    RewardedAdService.installAdapter({ show });
    await tapAll('天赋', 'TalentSlot_1', '天赋洗练');
    expect(lastToast()).toBe('广告未完整观看，本槽次数未扣除');
    await play();
    await tap('天赋洗练');
    // The result is stored under the member and slot 1 until it is decided.
    const { candidateId } = TalentReshapeService.getPending(member.id, 1)!;

    // Asking for a reroll of slot 2 brings back the open choice of slot 1, so a pending result
    // cannot be passed over.
    await tapAll('CloseButton', 'TalentSlot_2', '天赋洗练');
    expect(readPopup()).toEqual(expect.arrayContaining(['选择重塑结果', '第1槽今日剩余', '9 / 10']));
    await tap('替换新天赋');
    // The whole entry is compared: the talent is replaced, while slot and grade stay the same.
    expect(member.talents[0]).toEqual({ slot: 1, talentId: candidateId, grade: 'common' });
    expect(lastToast()).toBe('新天赋已生效，品质保持不变');
    expect(readPopup()).toContain('剩余 9 / 10');
  });

  it('promises a child the effect of a new talent only for later', async () => {
    await open({}, father => {
      addChild(DaoPartnerRepository.addBond([father, addCultivator({ gender: 'female' })], 'promotion'), 0);
      // The child is taken from the saved section itself, so that its talents can be set before
      // the panel opens.
      const [child] = offspringSection.state.children;
      // Takes the first two catalogue entries with one of these effects, one as the present talent
      // and one as its replacement.
      const [original, candidate] = TALENT_CATALOG.filter(
        ({ effect }) => effect.kind === 'heal_speed' || effect.kind === 'core_stat',
      );
      child.talents = [{ slot: 1, talentId: original.id, grade: 'common' }];
      const result = { originalId: original.id, candidateId: candidate.id, grade: 'common' } as const;
      // Stores a finished reroll directly, which spares this test the ad and leads straight to the
      // choice.
      TalentReshapeRepository.addResult(child.id, 1, result);
    });
    await tapAll('弟子', '弟子', '子嗣', SectOffspringService.listChildren()[0].name, '天赋', 'TalentSlot_1');
    // The popup must not say that the talent is in effect already, since for a child it starts to
    // work only after 启蒙.
    expect(readPopup().join()).not.toContain('当前已生效');
    await tap('替换新天赋');
    expect(lastToast()).toBe('新天赋已保留，启蒙后生效，品质保持不变');
  });
});
