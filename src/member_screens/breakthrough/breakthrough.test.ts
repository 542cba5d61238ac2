/*
 * Plays the breakthrough popup by tapping its buttons and checks the texts shown, the toasts, the
 * stock and the member's record. The shared setup opens the popup for a fresh member and fixes the
 * random roll: 0 makes the attempts here succeed and 0.999 makes them fail. The tribulation cases
 * also advance time, because the attempt is settled at the tap while its outcome is told only by
 * the animation and the popup after it.
 */
import { expect, it, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { ToastCenter } from '../../core/log/ToastCenter';
import { Assets, Time, View } from '../../engine';
import { BreakthroughService } from '../../growth/cultivation/BreakthroughService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import {
  addCultivator,
  enterScene,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';

const ANIMATION = 'TribulationFrameAnimation';
/**
 * Longer than the whole stage, which lasts 0.9 + 24 × 0.1 + 1.3 = 4.6 seconds.
 */
const ANIMATION_SECONDS = 5;
const AT_TRIBULATION = { realm: 49, realmCeiling: 49, boneRoot: 400 };

const all = (...texts: string[]) => expect.arrayContaining(texts);

async function open(fields: Partial<DiscipleRecord>, roll: number, pictures = true) {
  await startGame({ pictures });
  const hub = await enterScene();
  const member = addCultivator({ cultivation: 100, starred: true, ...fields });
  await openPanel('chengyuan');
  await tap(`BreakthroughAction_${member.id}`);
  // Fixed only after the setup, so that starting the game and adding the member do not run on the
  // constant roll.
  vi.spyOn(Time, 'random').mockReturnValue(roll);
  return { member, hub };
}

it('keeps the chosen pill through the breakdown and spends it on the attempt', async () => {
  const { member } = await open({ realm: 9 }, 0.999);
  expect(readScreen('BreakthroughPopup')).toEqual(all('固元丹', '筑基丹', '冰心丹', '本次不消耗丹药'));
  expect(readScreen('BreakthroughPopup')).not.toContain('结金丹');
  // The stock changes behind the open popup. The tap on the option without a pill rebuilds the
  // content, and only then do the buttons follow the new quantities.
  InventoryRepository.remove('pill_bingxin', InventoryRepository.getQuantity('pill_bingxin'));
  InventoryRepository.add('pill_zhuji', 1);
  const stock = InventoryRepository.getQuantity('pill_zhuji');
  await tap('不用丹药');
  await tap('冰心丹');
  expect(readToasts()).toEqual(['冰心丹库存不足']);
  expect(await tap('筑基丹')).toContain('失败：修为保留 100%；不受伤');
  expect(await tap('SuccessRate')).toContain('本次选择：筑基丹。');
  await tap('返回突破');
  expect(await tap('确认突破')).toEqual(all('突破失败', '未能晋阶', '100%', '0 个月'));
  expect(InventoryRepository.getQuantity('pill_zhuji')).toBe(stock - 1);
  expect(member.realm).toBe(9);
});

it('names the pill in store that helps most, until none is left or needed', async () => {
  const { member } = await open({ realm: 9, daoHeart: 50 }, 0);
  // The hint is worked out when the content is built, so the popup has to be closed and opened
  // again to read a new one.
  const readHint = async () => {
    await tap('取消');
    await tap(`BreakthroughAction_${member.id}`);
    return readScreen('BreakthroughPopup').filter(text => /^库中有|库存不足/.test(text));
  };
  for (const { id, quantity } of InventoryRepository.list()) InventoryRepository.remove(id, quantity);
  expect(await readHint()).toEqual(['适用突破丹库存不足，可直接突破']);
  // The expected rates are relative to this one: 4 points more with the first pill, then 20 with
  // the second, which is named although both are in store.
  const unaided = BreakthroughService.getSuccessRate(member);
  InventoryRepository.add('pill_bingxin', 1);
  expect(await readHint()).toEqual([`库中有冰心丹，服用后成功率为 ${unaided + 4}%`]);
  InventoryRepository.add('pill_zhuji', 1);
  expect(await readHint()).toEqual([`库中有筑基丹，服用后成功率为 ${unaided + 20}%`]);
  // Both pills are still in store, so the hint goes away because of the member and not because of
  // the stock.
  member.daoHeart = 500;
  expect(await readHint()).toEqual([]);
});

it('says that a member whose toxicity is full rests after the breakthrough', async () => {
  await open({ realm: 9, pillToxicity: 95 }, 0);
  InventoryRepository.add('pill_zhuji', 1);
  await tap('不用丹药');
  await tap('筑基丹');
  expect(await tap('确认突破')).toContain('突破已完成，丹毒已满，成员需静养 12 个月。');
});

it('makes no attempt at another gate than the one that was shown', async () => {
  const { member } = await open({ realm: 9 }, 0);
  // The popup still holds realm 9. Confirming must show the gate of realm 14 instead of attempting
  // it; with no cultivation left, the second tap finds no possible attempt and closes the popup.
  member.realm = 14;
  expect(await tap('确认突破')).toContain('筑基大圆满 → 金丹初期');
  member.cultivation = 0;
  await tap('确认突破');
  expect(readToasts()).toEqual(['该成员当前无法突破']);
  expect(member.realm).toBe(14);
  expect(findShown('BreakthroughPopup')).toBeNull();
});

it('tells the outcome of a tribulation only at the end of its animation, also across a resize', async () => {
  const { member } = await open(AT_TRIBULATION, 0);
  await tap('确认渡劫', 0.05);
  expect(findShown(ANIMATION)!.opacity).toBe(255);
  // About 1.5 seconds in, the record has already changed, but the outcome starts at 2.3 and the
  // verdict at 2.9. Two more seconds reach the verdict, and another two pass the end at 4.6.
  await play(1.45);
  expect(member.realm).toBe(50);
  expect(readScreen(ANIMATION)).toEqual([member.name, '渡劫大圆满 → 人仙初期']);
  expect(readScreen().join()).not.toContain('成功');
  // While the animation runs, a tap on a button beneath it is rejected with the name of the
  // animation.
  await expect(tap('用药')).rejects.toThrow(ANIMATION);
  // The resize rebuilds the stage, which has to go on from the same moment instead of starting
  // over.
  View.setWindowSize(1440, 900);
  await play(2);
  expect(readScreen(ANIMATION)).toEqual(['渡劫成功', '已至人仙初期']);
  await play(2);
  expect(findShown(ANIMATION)).toBeNull();
  expect(readScreen()).toEqual(all('渡劫已完成，成员将继续修炼。', `${member.name} 突破成功，已至人仙初期`));
});

it('warns before a tribulation whose failure is fatal', async () => {
  // The warning names 20 years left against a cost of 50, so a failure ends the member's life.
  const { member } = await open({ ...AT_TRIBULATION, age: 4980 }, 0.999);
  expect(await tap('确认渡劫')).toEqual(all('渡劫失败将寿尽', '20 年', '50 年'));
  await tap('返回');
  await tap('确认渡劫');
  expect(member.status).not.toBe('fallen');
  expect(await tap('仍要渡劫', ANIMATION_SECONDS)).toEqual(all('渡劫失败', '寿元耗尽，已陨落'));
  expect(member.status).toBe('fallen');
});

it('ends the animation with the screen, without a result popup, and frees its frames', async () => {
  const { member, hub } = await open(AT_TRIBULATION, 0);
  await tap('确认渡劫');
  const countFrames = () =>
    [1, 2, 3].filter(n => Assets.getFrame(`textures/common/tribulation/success/tribulation_success_0${n}`))
      .length;
  expect(countFrames()).toBe(3);
  hub.panels.hidePanelPreview();
  await play(ANIMATION_SECONDS);
  expect([findShown(ANIMATION), findShown('FactorPopup')]).toEqual([null, null]);
  // Toasts must not stay held when the animation is cut short.
  expect(ToastCenter.isHeld).toBe(false);
  expect(countFrames()).toBe(0);
  expect(member.realm).toBe(50);
});

it('shows the result at once when no frame loads', async () => {
  // Without pictures there are no frames to play. The result must still appear, and the error is
  // caught here to be checked.
  await open(AT_TRIBULATION, 0, false);
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(await tap('确认渡劫')).toContain('渡劫已完成，成员将继续修炼。');
  expect(logged).toHaveBeenCalledWith(expect.stringContaining('渡劫帧动画资源为空'));
});
