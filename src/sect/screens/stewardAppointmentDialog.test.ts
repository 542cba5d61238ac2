/*
 * Plays the appointment dialog through the screen, opened from the lingtian panel. One test
 * carries a steward over from another post and then dismisses them; the other has an appointment
 * refused while the dialog is open.
 */
import { beforeEach, expect, it } from 'vitest';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { addRecruit, findShown, openPanel, readScreen, readToasts, startGame, tap } from '../../testing';
import { SectStewardService } from '../SectStewardService';

beforeEach(async () => {
  await startGame();
  await openPanel('lingtian');
});

function addBestCandidate() {
  const member = addRecruit({ seed: 7 });
  member.skills.yaodao = 400;
  return member;
}

it('moves a steward from another post, then dismisses them', async () => {
  const { id, name } = addBestCandidate();
  SectStewardService.appoint('shanmen', id);
  expect(await tap('任 免')).toContain('现任：暂无任命');
  expect(readScreen(`Member_${id}`)).toEqual([name, '现任山门管事 · 凡人', '药道 400', '调 任']);
  expect(await tap('调 任')).toContain(`灵田看守：${name}`);
  expect(SectStewardService.getSteward('shanmen')).toBeNull();

  await tap('任 免');
  expect(await tap('撤 任')).toContain('灵田看守：暂无任命');
  expect(readToasts()).toEqual([`已任命${name}为灵田看守`, `已撤任${name}`]);
});

it('stays open when the appointment is refused', async () => {
  const { id } = addBestCandidate();
  await tap('任 免');
  // The row was built while the member could still be appointed, so its 任 命 button is out of date
  // from here on, and the refusal comes from the service instead of the list.
  DiscipleRepository.markFallen(id);
  await tap('任 命');
  expect(readToasts().at(-1)).toBe('该成员当前不能担任执事');
  expect(findShown('StewardAppointment')).not.toBeNull();
});
