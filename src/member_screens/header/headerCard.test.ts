/*
 * Plays the header card and the popups it leads to in a started game, tapping controls by node
 * name or caption. Results are checked where the player or the save would notice them: in toasts,
 * in the texts on screen and in the member's record. The last two tests go beyond the card to the
 * choice of an art in the equipment tab, and set up scriptures and weapons directly through
 * repositories and services.
 */
import { expect, it } from 'vitest';
import { EquipmentInstanceRepository } from '../../catalogs/instances/EquipmentInstanceRepository';
import { WEAPON_QIPU_CATALOG } from '../../catalogs/recipes/WeaponQipuCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { ACTIVE_SHENTONG_CATALOG } from '../../catalogs/shentong/ShentongCatalog';
import { Label } from '../../engine';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { MemberLoadoutService } from '../../members/loadout/MemberLoadoutService';
import { PeakUnlockService } from '../../sect/peaks/PeakUnlockService';
import {
  addCultivator,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
  typeInto,
} from '../../testing';

/**
 * Matches when the given texts are among those shown, in whatever order and with others between
 * them.
 */
const all = (...texts: string[]) => expect.arrayContaining(texts);

/** Opens the screen on a new disciple, who is the first of the starred. */
async function open(fields: Partial<DiscipleRecord> = {}): Promise<DiscipleRecord> {
  await startGame({ sectLevel: 12 });
  // `fields` comes last, so a test can override the realm or the star. The roster starts on the
  // starred category, where an unstarred member would not be listed.
  const member = addCultivator({ realm: 22, starred: true, ...fields });
  await openPanel('chengyuan');
  return member;
}

it('keeps a refused name in the popup, and renames otherwise', async () => {
  const member = await open();
  const previous = member.name;
  await tap('MemberName');
  // Nothing has been typed yet, so the popup still holds the current name and refuses it.
  expect(await tap('确认更名')).toContain('新姓名与原姓名相同');
  // Five characters are typed and the last is cut off, which is why the new name below has four.
  expect(await typeInto('NameInput', '东方不二五')).toContain('已输入 4/4 个字符');
  await tap('确认更名');
  expect(readToasts()).toContain(`${previous}已更名为东方不二`);
  expect(readScreen('HeaderCard')).toContain('东方不二');
  expect(findShown('RenameMemberPopup')).toBeNull();
});

it('discards a picked rank on returning to automatic management, and then moves only the peak', async () => {
  const member = await open();
  // Opens the peak that the test later moves the member to.
  PeakUnlockService.tryUnlockPeak('qi');
  await tap('Identity');
  expect(await tap('圣子')).toContain('主峰·外门弟子 → 主峰·圣子〔手动〕');
  // Going back to automatic management drops the picked 圣子, so confirming finds nothing to change.
  await tap('自动管理');
  await tap('确认调整');
  expect(readToasts()).toContain('身份、管理方式与所属峰没有变化');
  await tap('器峰');
  await tap('确认调整');
  // Rank and position are as they were at the start; only the peak is new.
  expect(member).toMatchObject({ identity: 'outer_disciple', position: null, peak: 'qi' });
  expect(readToasts()).toContain(`${member.name}已调往器峰，参加下次十年身份评定`);

  // A manual rank now sticks, and it is shown together with the peak from the previous move.
  for (const target of ['Identity', '圣子', '确认调整']) await tap(target);
  expect(readToasts()).toContain(`${member.name}已设为器峰·圣子〔手动〕`);
  expect(readScreen('HeaderCard')).toContain('身份：器峰·圣子 ▼');
  // Changes the management and the peak in one confirmation, which has a toast of its own.
  for (const target of ['Identity', '自动管理', '主峰', '确认调整']) await tap(target);
  expect(readToasts()).toContain(`${member.name}已调往主峰并切换自动管理，参加下次十年身份评定`);
});

it('says when a move to another peak interrupts cultivation', async () => {
  const member = await open({ spiritRootId: 'fire', currentGongfaId: 'gongfa_ling_lihuo_fenyang' });
  ScriptureRepository.collectMany(['gongfa_ling_lihuo_fenyang', 'gongfa_ling_lihuo_danxin']);
  member.pendingGongfaId = null;
  // Opening the popup alone must not warn; the warning belongs to picking another peak.
  expect((await tap('Identity')).join()).not.toContain('修为停增');
  expect((await tap('丹峰')).join()).toContain('修为停增');
});

it('sends the holder of an office to the halls', async () => {
  // The loyalty of 100.7 is above the limit and has a fraction, and the header has to show 100.
  await open({ identity: 'true_disciple', position: '执事', loyalty: 100.7 });
  expect(await tap('Identity')).toEqual(all('身份：主峰·执事', '归属感 100'));
  expect(readToasts()).toContain('高层职司请前往对应主殿任免');
});

it('offers a fallen member nothing but medicine and revival', async () => {
  const member = await open();
  // The member falls while the screen is open and is then looked up under the fallen tab.
  DiscipleRepository.markFallen(member.id, '走火入魔');
  await tap('Tab_fallen');
  const card = readScreen('HeaderCard');
  expect(card).toEqual(all('陨落：走火入魔', '用药'));
  expect(findShown('Loyalty')).toBeNull();
  expect(findShown('AdReviveButton')).not.toBeNull();
  // Taking the whole screen and the star beforehand shows that none of the three taps opens a
  // popup or changes the record.
  const before = [readScreen(), member.starred];
  for (const target of ['MemberName', 'Identity', 'StarButton']) await tap(target);
  expect([readScreen(), member.starred]).toEqual(before);
});

it('says whether the weapon or the martial skill rules out every art', async () => {
  const member = await open();
  const [common] = ACTIVE_SHENTONG_CATALOG;
  // With no martial skill at all, the requirement of the art is still unmet after the scripture
  // and the weapon are in order.
  member.skills.wudao = 0;
  // Asked again after each step, because the reasons come one at a time: first no scripture, then
  // no weapon, then the wrong type of weapon.
  const getReason = () => MemberLoadoutService.getNoShentongReason(member);
  expect(getReason()).toBe('藏经阁尚未收录任何神通');
  ScriptureRepository.collect(common.id);
  expect(getReason()).toBe('需要先装备武器：神通须与武器同类');
  const arm = (type: string) => {
    const { productId } = WEAPON_QIPU_CATALOG.find(({ weaponType }) => weaponType === type)!;
    const { instanceId } = EquipmentInstanceRepository.create(productId)!;
    MemberLoadoutService.changeSlot(member.id, 'weapon', 0, instanceId);
  };
  arm('saber');
  expect(getReason()).toBe('所持武器为刀，已收录的神通须用剑');
  arm('sword');
  // With a sword in hand the weapon is no longer the obstacle, so the popup names the shortfall in
  // skill on the art itself.
  for (const target of ['Tab_equipment', 'ActiveShentongSlot']) await tap(target);
  expect(readScreen('ShentongSelectionPopup').join()).toContain(
    `武道不足：当前0，至少需要${common.wudaoRequirement}`,
  );
});

it('equips an art from a later page, which then leads the first page', async () => {
  const member = await open();
  member.skills.wudao = 500;
  ScriptureRepository.collectMany(ACTIVE_SHENTONG_CATALOG.map(({ id }) => id));
  const weapon = EquipmentInstanceRepository.create(WEAPON_QIPU_CATALOG[0].productId)!;
  MemberLoadoutService.changeSlot(member.id, 'weapon', 0, weapon.instanceId);
  // The sixth choice must lie beyond the first page, since the test turns one page to reach it.
  const sixth = MemberLoadoutService.listAvailableShentongChoices(member)[5].definition;
  await play();
  for (const target of ['Tab_equipment', 'ActiveShentongSlot', '下一页']) await tap(target);
  // Other arts can carry the same caption, so the button is looked for inside the sixth art's own
  // node.
  await tap(
    findShown(`Shentong_${sixth.id}`)!
      .getComponentsInChildren(Label)
      .find(({ text }) => text === '装备神通')!.node,
  );
  expect(member.equippedActiveShentongId).toBe(sixth.id);

  // No page is turned this time: finding the art at once shows that the equipped one has moved to
  // the first page.
  await tap('ActiveShentongSlot');
  expect(readScreen(`Shentong_${sixth.id}`)).toContain('卸下神通');
  await tap('卸下神通');
  expect(member.equippedActiveShentongId).toBeNull();
});
