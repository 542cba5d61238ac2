/*
 * Plays through the residence panel as the player sees it: the grouped roster with its folds, the
 * countdown of a rest, and healing by pill. Each test starts a new game, changes the members or
 * the stock through the real services, and reads the texts on the screen.
 */
import { expect, it } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { restUntil } from '../../members/memberRest';
import { SectStewardService } from '../../sect/SectStewardService';
import {
  addCultivator,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../testing';

const all = (...texts: string[]) => expect.arrayContaining(texts);

/**
 * Rests a new cultivator for the given number of months from now.
 */
function addPatient(months: number) {
  const member = addCultivator();
  restUntil(member, GameTimeService.totalMonths + months);
  return member;
}

it('groups the living members, and keeps a folded group folded through a change', async () => {
  await startGame();
  // The second member is fallen and is left out of the destructuring on purpose: the count and the
  // groups must not include him.
  const [disciple] = [addCultivator({ identity: 'true_disciple' }), addCultivator({ status: 'fallen' })];
  await openPanel('jusuo');
  const living = DiscipleRepository.listLiving().length;
  expect(readScreen()).toEqual(all(`在册人数 ${living} / 20`, '宗主 1', '任命后静养恢复速度 +10%'));
  expect(readScreen('Group_true_disciple')).toEqual(all('真传弟子 1', disciple.name, '真传', '修炼中'));
  expect(findShown('RestCard')).toBeNull();

  // Folds the group, then adds a member to it. The title must count two while the names stay
  // hidden until the next tap.
  await tap('真传弟子 1');
  addCultivator({ identity: 'true_disciple' });
  DiscipleRepository.notifyChanged();
  await play();
  expect(readScreen('Group_true_disciple')).toEqual(['真传弟子 2']);
  expect(await tap('真传弟子 2')).toContain(disciple.name);
});

it("counts a rest down to its true end, which the steward's care brings closer", async () => {
  await startGame();
  // Nine and twenty-two months lie on either side of the limit of ten from which an injury counts
  // as severe.
  const [light, severe] = [addPatient(9), addPatient(22)];
  SectStewardService.appoint('residence', addCultivator().id);
  await openPanel('jusuo');
  expect(readScreen()).toEqual(all('静养中 2 人', '静养恢复速度 +10%（生效中）'));
  expect(readScreen(`RestRow_${light.id}`)).toEqual(all('轻伤', '还需静养 9 个月'));

  await tap('CloseButton');
  // Ten months end the nine-month rest. Of the other, 22 - 10 = 12 would be left, and the
  // steward's 10% over those ten months takes off one more, which gives 11.
  await passMonths(10);
  await openPanel('jusuo');
  expect(readScreen()).toContain('静养中 1 人');
  expect(readScreen(`RestRow_${severe.id}`)).toEqual(all('重伤', '还需静养 11 个月'));
});

it('offers only the healing pills in stock, and gives one after a confirmation', async () => {
  await startGame();
  const { name } = addPatient(20);
  await openPanel('jusuo');
  expect(await tap('用 药')).toContain('库房中没有当前成员可服用的疗伤丹药。');
  await tap('关 闭');

  InventoryRepository.add('pill_xuduan', 1);
  InventoryRepository.add('pill_jiuyehuisheng', 1);
  await tap('用 药');
  expect(await tap('续断丹')).toEqual(all('还需 20 个月', '静养缩短 6 个月'));
  // The pill takes 6 months off the 20, and the open panel shows the 14 left.
  expect(await tap('确认服用')).toContain('还需静养 14 个月');
  expect(await tap('用 药')).not.toContain('续断丹');

  // The stock goes while the list still offers the pill, so the tap must end in a toast and a
  // fresh, empty list instead of a confirmation.
  InventoryRepository.remove('pill_jiuyehuisheng', 1);
  expect(await tap('九叶回生丹')).toContain('当前没有可服用的疗伤丹药');
  await tap('关 闭');
  InventoryRepository.add('pill_jiuyehuisheng', 1);
  for (const target of ['用 药', '九叶回生丹', '确认服用']) await tap(target);
  expect(findShown('RestCard')).toBeNull();
  expect(readToasts()).toEqual([`${name}服用了续断丹`, '丹药库存不足', `${name}服用了九叶回生丹`]);
});
