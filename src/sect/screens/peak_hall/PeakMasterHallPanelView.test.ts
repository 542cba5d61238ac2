/*
 * These tests play through the hall of the dan peak: its automation switches, the appointment of
 * elders and the enlisting of disciples. openHall starts a fresh game, puts the wanted number of
 * recruits on the peak and opens the panel. The steps then go through visible labels, or through a
 * button within a named row. Results are checked on the screen, in the toasts and in the save.
 * Several tests change the save behind an open confirmation, to see that the decision is checked
 * again.
 */
import { expect, it } from 'vitest';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import {
  addRecruit,
  currentSave,
  findNode,
  findShown,
  openPanel,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../../testing';

/**
 * Searches within the row, because the button has the same name in every row.
 */
const tapIn = (rowName: string, buttonName = 'Action') => tap(findNode(buttonName, findShown(rowName)!)!);

async function openHall(recruitsOnPeak = 0) {
  await startGame();
  // The seeds start at 100, apart from those that the tests use for recruits outside the peak.
  const recruits = Array.from({ length: recruitsOnPeak }, (_, index) => addRecruit({ seed: 100 + index }));
  for (const { id } of recruits) DiscipleRepository.assignDiscipleToPeak(id, 'dan');
  await openPanel('danPeakHall');
  return recruits;
}

it('asks before switching an automation on, but not before switching it off', async () => {
  await openHall();
  await tap('峰主托管 · 关');
  expect(await tap('暂不开启')).toContain('峰主托管 · 关');
  await tap('自动种植 · 关');
  await tap('确认开启');
  expect(currentSave().herbGarden.automaticPlanting).toBe(true);
  // A single tap switches it off, with no confirmation in between.
  expect(await tap('自动种植 · 开')).toContain('自动种植 · 关');
  expect(readToasts()).toEqual(['丹峰已开启自动种植', '丹峰已关闭自动种植']);
});

it('stores a crafting priority only when it is confirmed, and keeps it when crafting is switched off', async () => {
  await openHall();
  // The first three taps switch crafting on with low stock first. The last three open the choice
  // again, pick the other priority and cancel.
  for (const label of ['自动炼制 · 关', '库存少优先', '确认开启', '自动炼制 · 开', '高品级优先', '取消'])
    await tap(label);
  // The earlier priority is still the selected one, so the cancelled pick was not kept.
  expect((await tap('自动炼制 · 开')).join()).toContain('库存少优先,已选');
  await tap('关闭炼制');
  const { peakAutoCraft, peakAutoCraftPriority } = currentSave().sect;
  expect([peakAutoCraft.dan, peakAutoCraftPriority.dan]).toEqual([false, 'low_stock']);
  expect(readToasts()).toEqual(['丹峰自动炼丹已开启：库存少优先', '丹峰已关闭自动炼丹']);
});

it('fills the three elder seats and frees one again', async () => {
  const recruits = await openHall(3);
  for (const { id, name } of recruits) {
    await tap('+ 册封丹峰长老');
    await tapIn(`Member_${id}`);
    await tap('确认册封');
    // The chooser has to be opened anew for each elder, as the next round of the loop does.
    expect(readToasts().at(-1)).toContain(`${name}已任丹峰长老`);
  }
  expect(readScreen('Elders')).toContain('长老席位已满（3/3）');
  expect(readScreen('RankCounts')).toContain('3 位');
  // With a seat free again, the button for an appointment takes the place of the notice that all
  // are filled.
  expect(await tapIn(`Member_${recruits[0].id}`)).toContain('+ 册封丹峰长老');
  // The former elder becomes an outer disciple but stays on the peak.
  expect(recruits[0]).toMatchObject({ identity: 'outer_disciple', peak: 'dan' });
});

it.each<[string, (id: string) => unknown, string]>([
  ['left the peak', id => DiscipleRepository.recallMemberToMainPeak(id), '只能册封本峰弟子为长老'],
  ['took another office', id => DiscipleRepository.appointPeakMaster(id, 'dan'), '该弟子当前不能册封为长老'],
])('says why a candidate who %s meanwhile is refused', async (_, change, reason) => {
  const [{ id }] = await openHall(1);
  await tap('+ 册封丹峰长老');
  await tapIn(`Member_${id}`);
  // The change comes after the candidate was picked and before the answer, so only a check at
  // confirmation can catch it.
  change(id);
  await tap('确认册封');
  expect(readToasts().at(-1)).toBe(reason);
  // The chooser is expected to be open exactly when the candidate is no longer on the peak.
  expect(findShown('MemberChooser') !== null).toBe(DiscipleRepository.getById(id)?.peak !== 'dan');
});

it('refuses a candidate when the last seat was taken meanwhile', async () => {
  const [candidate, ...others] = await openHall(4);
  await tap('+ 册封丹峰长老');
  await tapIn(`Member_${candidate.id}`);
  // Three others fill all the seats while the confirmation for the fourth is open.
  for (const { id } of others) DiscipleRepository.appointPeakElder(id, 'dan');
  expect(await tap('确认册封')).toContain('长老席位已满（3/3）');
  expect(readToasts().at(-1)).toBe('丹峰长老席位已满');
});

it('says before a disciple is enlisted or made an elder that another technique has to be learnt', async () => {
  const [elder] = await openHall(1);
  const recruit = addRecruit({ seed: 5 });
  ScriptureRepository.collectMany(['gongfa_ling_lihuo_fenyang', 'gongfa_ling_lihuo_danxin']);
  // Both members get the same technique, realm and spirit root, so the same warning is expected in
  // both places.
  for (const member of [elder, recruit]) {
    member.pendingGongfaId = null;
    Object.assign(member, { spiritRootId: 'fire', realm: 30, currentGongfaId: 'gongfa_ling_lihuo_fenyang' });
  }
  await tap('Enlist');
  // The warning already stands in the candidate's row, before anything is assigned.
  expect(readScreen(`MemberEditor_${recruit.id}`).join()).toContain('修为停增');
  await tap('+ 册封丹峰长老');
  await tapIn(`Member_${elder.id}`);
  // For an elder it is among the effects in the confirmation, which has not been answered yet.
  expect(readScreen('Effects').join()).toContain('修为停增');
});

it('enlists a disciple by hand, logs it and keeps the list open', async () => {
  await openHall();
  const recruit = addRecruit({ seed: 5 });
  await tap('Enlist');
  await tapIn(`MemberEditor_${recruit.id}`, 'Assign');
  expect(recruit).toMatchObject({ peak: 'dan', peakAssignmentMode: 'manual' });
  expect(currentSave().records.recent.at(-1)?.args).toEqual([recruit.name, '丹峰', 'manual']);
  // Only the enlisted disciple's row goes; the chooser around it stays for the next pick.
  expect(findShown(`MemberEditor_${recruit.id}`)).toBeNull();
  expect(findShown('MemberChooser')).not.toBeNull();
});

it('keeps both scroll positions when a disciple is enlisted', async () => {
  await openHall();
  // Twelve are more than the chooser shows at once, so its list has to scroll.
  const recruits = Array.from({ length: 12 }, (_, index) => addRecruit({ seed: 200 + index }));
  const rowOf = (index: number) => `MemberEditor_${recruits[index].id}`;
  await tap('Enlist');
  await tapIn(rowOf(5), 'Assign');
  // Row 3 is never enlisted and serves as the mark. Its world position depends on the scrolling of
  // the panel and of the list inside it, so losing either one would move it.
  const { y } = findShown(rowOf(3))!.toWorld(0, 0);
  await tapIn(rowOf(4), 'Assign');
  expect(findShown(rowOf(3))!.toWorld(0, 0).y).toBeCloseTo(y);
});
