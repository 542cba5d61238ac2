/*
 * Plays the medicine popups and the ad revival through the real screen: the tests tap by caption
 * or node name, then compare the texts shown with the stored member, stock and toasts. A shared
 * setup starts a new game, empties the warehouse of member pills and adds two of each pill under
 * test. Several cases check the foretold numbers against the state after confirmation. Others hold
 * back a save or an ad to test what happens while it is pending.
 */
import { expect, it, vi } from 'vitest';
import { UNIVERSAL_FAN_GONGFA } from '../../catalogs/gongfa/GongfaCatalog';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { getItemDefinition } from '../../catalogs/items/ItemCatalog';
import { RuntimeSaveSync } from '../../core/save/RuntimeSaveSync';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { restUntil } from '../../members/memberRest';
import { type RewardedAdOutcome, RewardedAdService } from '../../shell/services/RewardedAdService';
import {
  addCultivator,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';
import { getSpeedBreakdown } from '../breakdowns/speedBreakdown';
import { getAvailableMemberMedicineOptions, getMemberMedicineOptions } from './medicineOptions';

/**
 * Matches when the given texts are all among those shown, in whatever order and with others
 * between them.
 */
const all = (...texts: string[]) => expect.arrayContaining(texts);

let nextSeed = 1;

/** Ad counts are kept by save for the whole run, so every test founds another sect. */
async function open(pillIds: string[], fields: Partial<DiscipleRecord> = {}): Promise<DiscipleRecord> {
  await startGame({ seed: nextSeed++ });
  // Removes whatever the new game has in stock, so that the lists hold just the pills a test
  // names.
  for (const { item } of getMemberMedicineOptions()) {
    InventoryRepository.remove(item.id, InventoryRepository.getQuantity(item.id));
  }
  // Two of each, so a test can tell one pill taken (1 left) from none (2) or both (0).
  for (const id of pillIds) InventoryRepository.add(id, 2);
  const member = addCultivator({ realm: 11, starred: true, ...fields });
  await openPanel('chengyuan');
  return member;
}

/** The first toast then tells of the death. */
async function showFallen(member: DiscipleRecord): Promise<void> {
  DiscipleRepository.markFallen(member.id);
  await play();
  await tap('陨落');
}

it('offers the living no revive pill, and the fallen only those strong enough', async () => {
  const member = await open(['pill_juqi', 'pill_fansheng', 'pill_huihun', 'pill_talent_upgrade_spirit']);
  const offered = () => getAvailableMemberMedicineOptions(member).map(({ item }) => item.name);
  // The promotion pill never shows up here, though it is in stock, because the options leave out
  // its kind.
  expect(offered()).toEqual(['聚气丹']);
  await showFallen(member);
  expect(offered()).toEqual(['回魂丹']);
  await tap('用药');
  await tap('回魂丹');
  await tap('确认复生');
  expect(member.status).toBe('cultivating');
  // Skips the toast about the death.
  expect(readToasts().slice(1)).toEqual([`${member.name}已复生`]);
});

it('returns to the list when a pill has gone, and takes one only on confirmation', async () => {
  const member = await open(['pill_juqi', 'pill_zhuanggu']);
  await tap('用药');
  // Takes the pills away behind the open list, so its row is out of date when tapped: the player
  // gets one toast and a list without that row.
  InventoryRepository.remove('pill_zhuanggu', 2);
  await tap('壮骨丹');
  expect(readToasts()).toHaveLength(1);
  expect(readScreen('MemberMedicinePopup')).not.toContain('壮骨丹');
  await tap('聚气丹');
  // Opening the sheet has used up nothing yet.
  expect(InventoryRepository.getQuantity('pill_juqi')).toBe(2);
  await tap('确认服用');
  expect(member.cultivationPillProductId).toBe('pill_juqi');
  // One 聚气丹 should be left in stock, yet the member who has just taken one is offered no second.
  expect(await tap('用药')).toContain('库房中没有当前成员可直接服用的丹药。');
});

// The numbers follow removal, then addition, then the cap: 50 + 8 = 58, 100 − 100 + 8 = 8, and 97
// stops at 100. The two xuduan rows that start at 100 differ in the recovery month alone: with 6
// the poison is cleared, with 7 it is not.
it.each<[key: string, toxicity: number, detail: string, after: number, recovery?: number | null]>([
  ['zhuanggu', 97, '12个月静养', 100],
  ['zhuanggu', 100, '丹毒已满', 100, 9],
  ['runmai', 20, '本次清除 20 点', 0],
  ['xuduan', 50, '本次增加 8 点', 58],
  ['xuduan', 100, '药效清除 100 点', 8, 6],
  ['xuduan', 100, '丹毒已满', 100, 7],
  ['jiuyehuisheng', 100, '药效清除 100 点', 18, 9],
])(
  'foretells what %s does to a toxicity of %i: %s',
  async (key, toxicity, detail, after, recovery = null) => {
    const member = await open([`pill_${key}`], {
      pillToxicity: toxicity,
      pillToxicityRecoveryMonth: recovery,
    });
    // Rows without a recovery month rest until 9.
    restUntil(member, recovery ?? 9);
    await tap('用药');
    const shown = await tap(getItemDefinition(`pill_${key}`)!.name);
    expect(shown).toContain(`${toxicity} → ${after}`);
    expect(shown.join()).toContain(detail);
    await tap('确认服用');
    // The stored value must equal the one the sheet foretold.
    expect(member.pillToxicity).toBe(after);
  },
);

it('foretells the lifespan and the toxicity of a perfect revival', async () => {
  const member = await open(['pill_taisuhuitian'], { realm: 44, age: 800, lifespan: 6240, boneRoot: 140 });
  member.pillToxicity = 80;
  await showFallen(member);
  await tap('用药');
  // Both numbers are compared again with the record after the revival, so preview and effect can't
  // drift apart unnoticed.
  expect(await tap('太素回天丹')).toEqual(all('6240 → 6400 年', '80 → 35'));
  await tap('确认复生');
  expect(member).toMatchObject({ lifespan: 6400, pillToxicity: 35 });
});

it('asks which root to keep only when there is a choice', async () => {
  // The current technique needs a metal root, and the mixed root contains metal: keeping metal
  // keeps the technique, while water loses it.
  const member = await open(['pill_jiuzhuanjindan', 'pill_tuotaihuangu'], {
    spiritRootId: 'metal_wood_water',
    currentGongfaId: 'gongfa_ling_gengjin_ruifeng',
  });
  await tap('用药');
  const need = '九曜庚金神锋诀，需金灵根';
  expect(await tap('九转金丹')).toEqual(all('选择天灵根方向', `当前内功：${need}`));
  expect(await tap('Root_metal')).toEqual(all(need));
  expect(readScreen().join()).not.toContain('新灵根无法修炼此功');
  // Going back leads to the list of pills, not to the choice of roots, so the pill has to be
  // tapped again.
  await tap('返 回');
  await tap('九转金丹');
  expect(await tap('Root_water')).toEqual(all('新灵根无法修炼此功。', '内功转修'));
  await tap('确认服用');
  expect(member.spiritRootId).toBe('water');
  expect(getSpeedBreakdown(member).note).toBe('转修无法取消或改换目标。');
  await tap('用药');
  // The member now has the single root water, so the second pill goes straight to its sheet, which
  // says that the type stays the same.
  expect((await tap('脱胎换骨丹')).join()).toContain('（类型不变）');
});

it('says when the choice ends a switch of technique', async () => {
  const member = await open(['pill_jiuzhuanjindan'], {
    spiritRootId: 'metal_wood_water',
    currentGongfaId: UNIVERSAL_FAN_GONGFA.id,
    pendingGongfaId: 'gongfa_ling_gengjin_ruifeng',
    gongfaSwitchMonthsLeft: 7,
    chosenGongfaGrade: 'spirit',
  });
  await tap('用药');
  await tap('九转金丹');
  // Keeping metal leaves the switch under way as it is, with its 7 months.
  expect(await tap('Root_metal')).toContain('九曜庚金神锋诀，需7个月');
  await tap('返 回');
  await tap('九转金丹');
  expect(await tap('Root_water')).toContain('新灵根无法修炼正在改修的九曜庚金神锋诀。');
  // Neither sheet was confirmed. Both previews worked out a changed root, and the member must not
  // show a trace of it.
  expect(member.gongfaSwitchMonthsLeft).toBe(7);
});

it('shows the stored skill after an enlightenment that met the cap', async () => {
  const member = await open(['pill_wudao'], { pillToxicity: 80 });
  // 498 + 5 would be 503; the result has to show the 500 that was stored. With three uses in a
  // lifetime, 2 / 3 are left afterwards.
  member.skills.dandao = 498;
  await tap('用药');
  await tap('悟道丹');
  const shown = await tap('确认服用');
  expect(shown).toEqual(all('丹道 498 → 500', '筑基中期 → 筑基后期', '2 / 3'));
  expect(shown).toContain('悟道丹已消耗，丹毒已满，成员需静养 12 个月。');
});

it('allows no second awakening until the first is saved, and reports a failed save', async () => {
  await open(['pill_lingtaiqiqiao']);
  let fail!: (error: Error) => void;
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The save stays open until the test rejects it, which leaves room for a second attempt in
  // between.
  vi.spyOn(RuntimeSaveSync, 'flushToDiskAfterFrameImmediately').mockReturnValue(
    new Promise((_, reject) => (fail = reject)),
  );
  // Two full rounds from list to confirmation; the second falls into the pending save.
  for (const target of ['用药', '灵台启窍丹', '确认服用', '用药', '灵台启窍丹', '确认服用'])
    await tap(target);
  fail(new Error('The disk is full.'));
  await play();
  // Two minus one: the refused attempt took no pill, and the failed save doesn't give the first
  // one back.
  expect(InventoryRepository.getQuantity('pill_lingtaiqiqiao')).toBe(1);
  expect(readToasts()).toEqual([
    '天赋已觉醒，正在保存…',
    '正在保存觉醒结果，请稍候',
    '天赋已觉醒，保存未完成，请手动保存后再退出。',
  ]);
});

it('revives by ad five times a day, and not after a cancelled ad', async () => {
  const member = await open([]);
  // The first ad is cancelled and the later ones are completed.
  const show = vi.fn(async (): Promise<RewardedAdOutcome> => 'completed').mockResolvedValueOnce('cancelled');
  RewardedAdService.installAdapter({ show });
  await showFallen(member);
  await tap('复生 5/5');
  await tap('观看广告复生');
  expect(readToasts().slice(1)).toEqual(['灵影未观尽，成员未能复生']);
  // Begins at 5 because the cancelled ad wasn't counted. Each pass revives the member and lets
  // them fall again, so the button returns with one less.
  for (let left = 5; left > 0; left--) {
    await tap(`复生 ${left}/5`);
    await tap('观看广告复生');
    expect(member.status).toBe('cultivating');
    DiscipleRepository.markFallen(member.id);
    await play();
  }
  await tap('复生 0/5');
  expect(readToasts().at(-1)).toBe('今天通过广告复生已达5人上限');
  // With none left, the tap ends in the toast and no sheet opens.
  expect(findShown('FactorPopup')).toBeNull();
});

it('revives after a granted ad even when the screen is closed and the counters never answer', async () => {
  const member = await open([]);
  let endAd!: (outcome: RewardedAdOutcome) => void;
  // Keeps the ad running until the test calls endAd, long enough to close the screen.
  RewardedAdService.installAdapter({ show: () => new Promise(resolve => (endAd = resolve)) });
  await showFallen(member);
  await tap('AdReviveButton');
  expect(await tap('观看广告复生')).toContain('请候');
  await tap('CloseButton');
  // Set after the request has started: the daily count never arrives from here on, so a revival
  // that waited for it would fail the test.
  vi.spyOn(RewardedAdService, 'getPlacementDailyStatus').mockReturnValue(new Promise(() => {}));
  endAd('completed');
  await play();
  expect(member.status).toBe('cultivating');
});
