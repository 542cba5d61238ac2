/*
 * Takes the steward posts through appointment, transfer, dismissal, the loss of a holder and the
 * repair of a loaded game. The tests start from a bare sect with a few disciples. Between them
 * they check the stored post, the member's position and the member's peak, which have to agree
 * after a change.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { ToastCenter } from '../core/log/ToastCenter';
import { DiscipleRepository } from '../members/DiscipleRepository';
import { currentSave, loadBareSect, reloadSave } from '../testing';
import { SectStewardService as Stewards } from './SectStewardService';

it('pulls a disciple back from a peak, moves them between posts and takes the title from a replaced holder', () => {
  const [first, second] = loadBareSect(2);
  DiscipleRepository.assignDiscipleToPeak(first.id, 'dan', 'auto');
  Stewards.appoint('residence', first.id);
  expect(first).toMatchObject({ peak: 'main', peakAssignmentMode: 'manual', position: '执事' });
  Stewards.appoint('farmland', second.id);
  // One appointment changes two posts: the first disciple leaves the residence empty and pushes
  // the second out of the farmland.
  expect(Stewards.appoint('farmland', first.id)).toMatchObject({ value: { transferredFrom: 'residence' } });
  expect([first.position, second.position, Stewards.getSteward('residence')]).toEqual(['执事', null, null]);
  // Without talents only the fixed 10 percent remain: 1005 * 110 / 100 is 1105.5, floored to 1105.
  first.talents = [];
  expect(Stewards.applyFarmlandYield(1005)).toBe(1105);
  expect(Stewards.dismiss('farmland')).toBe(first);
  expect([first.position, Stewards.applyFarmlandYield(1005)]).toEqual([null, 1005]);
});

it('offers the holder first, then the skilled, and no officer or holy son', () => {
  const [holder, skilled, holySon] = loadBareSect(3);
  holder.skills.waiwu = 0;
  skilled.skills.waiwu = 400;
  // The highest skill of the three, so his absence from the top of the list shows that eligibility
  // is tested before skill.
  holySon.skills.waiwu = 500;
  DiscipleRepository.setRegularDiscipleIdentity(holySon.id, 'true_disciple', 'main', 'manual', true);
  Stewards.appoint('shanmen', holder.id);
  // The holder leads in spite of a skill of 0.
  expect(Stewards.listCandidates('shanmen').slice(0, 2)).toEqual([holder, skilled]);
  for (const { id } of [holySon, DiscipleRepository.getSectMaster()!]) {
    expect(Stewards.appoint('shanmen', id)).toEqual({ ok: false, reason: '该成员当前不能担任执事' });
  }
});

// Each row holds the word for the test's title, the word expected in the message and the action
// that loses the member.
it.each<[string, string, (id: string) => unknown]>([
  ['falls', '陨落', id => DiscipleRepository.markFallen(id)],
  ['defects', '离宗', id => DiscipleRepository.markDefected(id, '青云门')],
])('empties the post at once when its holder %s, and says what the sect is without', (_, fate, lose) => {
  const toast = vi.spyOn(ToastCenter, 'show');
  const [member] = loadBareSect(1);
  Stewards.appoint('task_hall', member.id);
  const changed = vi.fn();
  // Added after the appointment, so the single call counted below can only come from the loss.
  onTestFinished(Stewards.onChanged(changed));
  lose(member.id);
  expect(changed).toHaveBeenCalledOnce();
  expect([currentSave().sect.stewardPosts.task_hall, member.position]).toEqual([null, null]);
  expect(toast).toHaveBeenLastCalledWith(`任务堂主${member.name}${fate}，职位空缺，任务榜无人代为派遣`, true);
});

it('repairs the posts of a loaded game', () => {
  const [member] = loadBareSect(1);
  DiscipleRepository.assignDiscipleToPeak(member.id, 'dan');
  const index = DiscipleRepository.getRosterIndex(member.id);
  // The stored posts name one member twice, and 999 is nobody's index. The repair keeps the first
  // of the two posts, empties the others and brings the member from `dan` to the main peak.
  const save = reloadSave(({ sect }) => {
    sect.stewardPosts = { residence: index, farmland: 999, shanmen: index, task_hall: null };
  });
  expect(Stewards.getSteward('residence')).toMatchObject({ id: member.id, peak: 'main', position: '执事' });
  expect(save.sect.stewardPosts).toEqual({
    residence: index,
    farmland: null,
    shanmen: null,
    task_hall: null,
  });
});
