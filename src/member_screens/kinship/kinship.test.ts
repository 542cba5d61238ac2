/*
 * Plays the mentorship and dao partner flows by tapping labels and node names, and checks shown
 * texts, toasts and stored relations. Both groups start a new game through a helper that adds
 * members with chosen values. tap resolves to the texts on screen as an array, so toContain on it
 * matches a whole text, not a part of one. Direct repository calls bring about deaths, departures
 * and bonds, some of them while a popup is open.
 */
import { describe, expect, it } from 'vitest';
import { Graphics } from '../../engine';
import { DaoPartnerRepository } from '../../growth/kinship/DaoPartnerRepository';
import { DaoPartnerService } from '../../growth/kinship/DaoPartnerService';
import { MentorshipService } from '../../growth/mentorship/MentorshipService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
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
import { formatDaoPartnerValue, formatMentorValue } from './kinshipTexts';

async function showOnScreen(member: DiscipleRecord): Promise<void> {
  member.starred = true;
  await openPanel('chengyuan');
  await tap(member.name);
}

describe('mentorship', () => {
  /** Only the two masters are better than the pupil, whose strongest skill is alchemy. */
  async function startSchool() {
    await startGame();
    const [pupil, best, second] = ['陆青', '顾长风', '苏婉'].map(name => addCultivator({ name }));
    // Alchemy leads by 10, so the choice opens on dandao and pairing in wudao draws the warning.
    // No one else exceeds 390 in fulu, which leaves that tab empty.
    Object.assign(pupil.skills, { dandao: 400, wudao: 390, fulu: 390 });
    // Against the pupil's 400, the values 425 and 424 show as +12.5% and +12%, which tells the two
    // rows apart and puts best first.
    Object.assign(best.skills, { dandao: 425, wudao: 490 });
    second.skills.dandao = 424;
    return { pupil, best, second };
  }

  it('opens on the candidates and pairs the chosen one after one confirmation', async () => {
    const { pupil, second } = await startSchool();
    await showOnScreen(pupil);
    expect(await tap('师徒关系')).toEqual(expect.arrayContaining(['选择丹道师父', '+12.5%', '+12%']));
    await tap('苏婉');
    expect(await tap('Confirm')).toContain('师父 424 / 弟子 400');
    const screen = await tap('确认拜师');
    expect(MentorshipService.getMentor(pupil)).toBe(second);
    // The total is drawn on pairing, so the expected texts take it from the record.
    const gain = pupil.mentor!.teaching!.totalGain;
    expect(readToasts()).toContain(`陆青已拜苏婉为师，百年师授丹道共+${gain}`);
    expect(screen).toContain(`丹道师授 +0/+${gain} · 百年成长 · 熟练度最高+50%`);

    expect(readScreen('MentorshipSummary')).toContain('拜师弟子');
    await tap('查看师父');
    expect(readScreen('Detail')).toContain('苏婉');
    // The mentor's profile is open now, so the same entry shows the relation from the mentor's
    // side.
    expect(await tap('师徒关系')).toEqual(expect.arrayContaining(['门下弟子（1）', '选择师父 ›', '+12%']));
    expect(readScreen('MentorshipSummary')).toContain('授业师父');
  });

  it('warns once when the skill is not the strongest, and returns to the same tab', async () => {
    const { pupil, best } = await startSchool();
    await showOnScreen(pupil);
    await tap('师徒关系');
    await tap('Tab_wudao');
    await tap('Confirm');
    // Wudao 390 is below dandao 400, so the first confirmation leads to a second question and
    // pairs no one yet.
    expect(await tap('确认拜师')).toContain('拜师方向与强项不符');
    expect(await tap('返回选择')).toContain('选择武道师父');
    expect(pupil.mentor).toBeUndefined();
    for (const target of ['Confirm', '确认拜师', '仍然拜师']) await tap(target);
    expect([MentorshipService.getMentor(pupil), pupil.mentor?.teaching?.skill]).toEqual([best, 'wudao']);
  });

  it('says why it cannot go on, and closes when the member leaves', async () => {
    const { pupil, best } = await startSchool();
    await showOnScreen(pupil);
    await tap('师徒关系');
    await tap('Confirm');
    // Falls after the confirmation opened for the default choice, so the refusal must come from
    // the check at the last step.
    DiscipleRepository.markFallen(best.id);
    await tap('确认拜师');
    await tap('师徒关系');
    expect(await tap('Tab_fulu')).toContain('暂无自身符箓更高、且师承允许的人选');
    // No candidate is selected here; the tap must still produce a toast.
    await tap('Confirm');
    expect(readToasts()).toEqual(
      expect.arrayContaining(['师父必须是已入册的在世宗门成员', '暂无符合条件的师父']),
    );
    DiscipleRepository.expelDisciple(pupil.id);
    // Lets the refresh requested by the departure run, in which the panel closes itself.
    await play();
    expect(findShown('MentorshipPopup')).toBeNull();
  });

  it('names the mentor through life, death and departure', async () => {
    const { pupil, best, second } = await startSchool();
    expect(formatMentorValue(pupil)).toBe('尚未拜师');
    MentorshipService.establish(pupil.id, second.id);
    // The first id is the pupil's. second becomes both pupil and mentor, which lets best die and
    // second leave in one chain.
    MentorshipService.establish(second.id, best.id);
    expect(formatMentorValue(second)).toBe('顾长风');
    DiscipleRepository.markFallen(best.id);
    expect(formatMentorValue(second)).toBe('顾长风（已故）');
    DiscipleRepository.expelDisciple(second.id);
    expect(formatMentorValue(pupil)).toBe('苏婉（离宗或失联）');
  });
});

describe('dao partners', () => {
  async function startCouple() {
    await startGame();
    return [addCultivator({ name: '陆青' }), addCultivator({ name: '苏婉', gender: 'female' })] as const;
  }

  it('pages through the candidates and starts a promotion', async () => {
    const [man] = await startCouple();
    const listCandidates = () => DaoPartnerService.listPromotionCandidates(man.id);
    // Adds women until the last page holds a single candidate: 3 at the start grow to 6, 8 grow to
    // 11.
    while (listCandidates().length % 5 !== 1 || listCandidates().length < 6)
      addCultivator({ gender: 'female' });
    const pages = Math.ceil(listCandidates().length / 5);
    const last = listCandidates().at(-1)!;
    await showOnScreen(man);
    await tap('促成道侣');
    // One tap more than needed to get from the first page to the last; the extra one must stay
    // there.
    for (let turn = 0; turn < pages; turn++) await tap('下一页');
    expect(readScreen('Pager')).toContain(`${pages} / ${pages}`);
    await tap(`Member_${last.id}`);
    expect(await tap('开始促成')).toContain(`与${last.name}促成中（剩余12月，点击查看）`);
    expect(findShown('DaoPartnerPromotionButton')).toBeNull();
    expect(formatDaoPartnerValue(last)).toBe('与陆青促成中（剩余12月，点击查看）');
  });

  it('refuses a candidate who has fallen since the list was made', async () => {
    const [man] = await startCouple();
    const [first] = DaoPartnerService.listPromotionCandidates(man.id);
    await showOnScreen(man);
    await tap('促成道侣');
    DiscipleRepository.markFallen(first.id);
    expect(await tap(`Member_${first.id}`)).not.toContain('确认促成道侣');
    expect(readToasts()).toContain('促成对象的状态已经变化，请重新选择');
  });

  it('speaks of failed couples only to a member who has been in one', async () => {
    const [man, woman] = await startCouple();
    // Removes the other candidates, so that the failed pair alone decides what the empty list
    // says.
    for (const other of DaoPartnerService.listPromotionCandidates(man.id)) {
      if (other !== woman) DiscipleRepository.markFallen(other.id);
    }
    const promotion = DaoPartnerRepository.addPromotion([man, woman], 12);
    // Takes the promotion off the pending ones without a bond, so the failure is what remains of
    // it.
    DaoPartnerRepository.takePromotions(() => true);
    DaoPartnerRepository.addFailure(promotion);
    await showOnScreen(man);
    expect(await tap('促成道侣')).toContain('暂无合适人选；促成失败过的原配对不会再次出现');
    await tap('返 回');
    DiscipleRepository.markFallen(woman.id);
    expect(await tap('促成道侣')).toContain('暂无合适人选');
  });

  it('describes the bond in each of its states, and shows a fallen partner on a tap', async () => {
    const [man, woman] = await startCouple();
    expect(formatDaoPartnerValue(man)).toBe('无');
    DaoPartnerRepository.addBond([man, woman], 'natural');
    expect(formatDaoPartnerValue(man)).toBe('苏婉（点击查看）');
    woman.pregnancyCount = 2;
    expect(formatDaoPartnerValue(man)).toBe('苏婉（子嗣已满，点击查看）');
    DiscipleRepository.markFallen(woman.id);
    await showOnScreen(man);
    expect(await tap('苏婉（缘尽，点击查看）')).toContain('陆青（缘尽，点击查看）');
    // His record is gone, so the name comes from the relation and the invitation to tap
    // disappears; 缘尽 stays because she has fallen.
    DiscipleRepository.expelDisciple(man.id);
    expect(formatDaoPartnerValue(woman)).toBe('陆青（缘尽）');
  });

  it('underlines only a partner who can be shown', async () => {
    const [man, woman] = await startCouple();
    await showOnScreen(man);
    // The underline is taken to be a Graphics component inside the status entry.
    const isLink = () => findShown('Status_道侣')!.getComponentsInChildren(Graphics).length > 0;
    expect(isLink()).toBe(false);
    DaoPartnerRepository.addBond([man, woman], 'natural');
    // Leaving the tab and coming back builds the entry again with the new bond.
    await tap('属性');
    await tap('状态');
    expect(isLink()).toBe(true);
    DiscipleRepository.expelDisciple(woman.id);
    await play();
    expect(isLink()).toBe(false);
  });
});
