/*
 * Drives the gate panel through its visible text: each test opens it with two fixed candidates,
 * taps labels, and reads back the screen, the toasts or the repository's state. openGate builds
 * this starting point, and its optional callback changes the state before the panel is first
 * drawn. The groups cover recruiting from the list, replacing the batch with or without an ad, and
 * the automatic recruitment dialog, whose edits reach the repository only through saving.
 */
import { describe, expect, it, vi } from 'vitest';
import { Input } from '../../../engine';
import { OpeningMainQuestService } from '../../../hud/services/OpeningMainQuestService';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { getTalentDefinition } from '../../../members/talents/TalentCatalog';
import { type RewardedAdOutcome, RewardedAdService } from '../../../shell/services/RewardedAdService';
import {
  addRecruit,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../../testing';
import { createInitialShanmenAutoRecruitSettings } from '../../gate/AutoRecruitRules';
import { ShanmenRepository as Gate } from '../../gate/ShanmenRepository';
import { shanmenSection } from '../../gate/ShanmenSection';

/** Opens the gate with a mixed-rooted and a heaven-rooted candidate. */
async function openGate(prepare?: () => void): Promise<void> {
  await startGame();
  Gate.ensureInitialized();
  shanmenSection.state.candidates = [
    { id: 'cand_1', seed: 1, spiritRootId: 'metal_wood_water_fire_earth', age: 8 },
    { id: 'cand_2', seed: 2, spiritRootId: 'fire', age: 12 },
  ];
  // Runs before the panel opens, so the first build already shows the prepared state.
  prepare?.();
  await openPanel('shanmen');
}

describe('the candidate list', () => {
  it('recruits, names the member who joined, and says when nobody is left', async () => {
    await openGate();
    expect(readScreen('RecruitButton')).toEqual(['收入门下', '月俸 50 灵石']);
    const [candidate] = Gate.getCandidates();
    // The sect master takes the candidate's name first, which forces recruit to give the newcomer
    // another one. The toast has to show the member's name, not the candidate's.
    DiscipleRepository.renameMember(DiscipleRepository.getSectMaster()!.id, candidate.name);
    expect(await tap('收入门下')).toContain('山门 · 今年来投 1 人');
    const { name } = DiscipleRepository.getById('member_1')!;
    expect(name).not.toBe(candidate.name);
    expect(readToasts()).toContain(`已将 ${name} 收入门下`);
    const screen = await tap('收入门下');
    expect(screen).toContain('来投者都已收入门下，可换一批，或等明年');
    expect(screen.join()).not.toContain('今年来投');
  });

  it('gives the real reason for a refusal', async () => {
    await openGate();
    // Drops the first candidate without telling the panel, so the first card still carries an id
    // that the repository no longer knows.
    shanmenSection.state.candidates.shift();
    await tap('收入门下');
    expect(readToasts()).toContain('这位求道者已离开山门');
    // The residence fills after the buttons were drawn, so the press has to be refused by the
    // second capacity check in recruit. The tip is the bare reason; the line above the list would
    // add the growth hint.
    for (let seed = 100; !Gate.getCapacityBlockReason(); seed++) addRecruit({ seed });
    expect(await tap('收入门下')).toContain('居所已满，无法收徒');
  });

  it('says that the residence is full before anybody is chosen', async () => {
    await openGate(() => {
      for (let seed = 100; !Gate.getCapacityBlockReason(); seed++) addRecruit({ seed });
    });
    expect(readScreen()).toContain('居所已满，无法收徒 · 宗门升阶后居所随之扩建');
  });

  it("marks the main quest's candidate, and lists awakened talents above empty slots", async () => {
    // The cards ask for the quest target while they are built, so the spy has to stay in place
    // until openGate has finished.
    const target = vi
      .spyOn(OpeningMainQuestService, 'isTargetCandidate')
      .mockImplementation(id => id === 'cand_2');
    await openGate(() => {
      const [first, second, third] = Gate.getCandidates()[1].talents;
      // Leaves one awakened talent, in slot 2. By slot alone it would be listed second, so finding
      // it on top proves that awakened talents go first.
      Object.assign(second, first, { slot: 2 });
      for (const slot of [first, third]) Object.assign(slot, { talentId: null, grade: null });
    });
    target.mockRestore();
    const { name } = getTalentDefinition(Gate.getCandidates()[1].talents[1].talentId)!;
    const card = readScreen('CandidateCard_2');
    expect(card.slice(card.indexOf(name), card.indexOf(name) + 3)).toEqual([name, '未觉醒', '未觉醒']);
    // The frame is a child of the card it marks, so its parent tells which candidate was chosen.
    expect(findShown('OpeningMainQuestTarget')?.parent?.name).toBe('CandidateCard_2');
    await tap(name);
    expect(readScreen('TalentTip')).toContainEqual(expect.stringContaining(`${name} · `));
  });
});

describe('refreshing the batch', () => {
  it('asks first when a candidate passes the filters', async () => {
    await openGate(() =>
      Gate.setAutoRecruitSettings({ ...createInitialShanmenAutoRecruitSettings(), enabled: true }),
    );
    expect((await tap('换一批')).join()).toContain('有 2 名求道者');
    // Turning back costs nothing: the count stays at 30, and only the confirmed change lowers it
    // to 29.
    expect(await tap('返回招收')).toContain('剩余刷新 30 次');
    await tap('换一批');
    expect(await tap('仍要更换')).toContain('剩余刷新 29 次');
  });

  // A completed ad grants 30 refreshes and spends one at once, which leaves 29. A cancelled one
  // grants none, so the button still offers the ad.
  it.each<[RewardedAdOutcome, string, string]>([
    ['completed', '剩余刷新 29 次', '已获得30次刷新机会，并换了一批求道者'],
    ['cancelled', '观看广告 · 获得 30 次', '未完整观看广告，未获得刷新次数'],
  ])('shows one ad when no refresh is left: %s', async (outcome, status, message) => {
    await openGate(() => {
      shanmenSection.state.manualRefreshesRemaining = 0;
    });
    let endAd = (_outcome: RewardedAdOutcome) => {};
    // The promise stays open until endAd is called, so the second tap falls while the ad is still
    // running and must not start another.
    const show = vi.fn(() => new Promise<RewardedAdOutcome>(resolve => (endAd = resolve)));
    RewardedAdService.installAdapter({ show });
    await tap('换一批');
    await tap('换一批');
    endAd(outcome);
    await play();
    expect(show).toHaveBeenCalledOnce();
    expect(readScreen()).toContain(status);
    expect(readToasts()).toContain(message);
  });
});

describe('the automatic recruitment dialog', () => {
  const readSwitch = () => readScreen('AutoRecruitSwitch')[0];

  it('switches on and off with the filters, unless it was switched on by hand', async () => {
    await openGate();
    await tap('自动收徒');
    // The steps build on each other. Clearing the only filter switches recruitment off again, but
    // after the switch was tapped by hand, clearing 天灵根 leaves it on, and only the reset turns it
    // off.
    const steps = [
      ['Toggle_boneRoot', '已开启'],
      ['Toggle_boneRoot', '未开启'],
      ['AutoRecruitSwitch', '已开启'],
      ['天灵根', '已开启'],
      ['天灵根', '已开启'],
      ['恢复默认', '未开启'],
    ];
    for (const [target, state] of steps) {
      await tap(target);
      expect(readSwitch(), target).toBe(state);
    }
  });

  it('stores the edits when saved, and lists the matches first without recruiting them', async () => {
    await openGate();
    for (const target of ['自动收徒', '天灵根', 'Toggle_wudao', 'Raise_dandao']) await tap(target);
    // Lowers the minimum to 0, which is still stored and still counts: 天灵根 and wudao make the two
    // conditions. Raising dandao without its toggle adds none.
    for (let step = 0; step < 13; step++) await tap('Lower_wudao', 0.05);
    expect(await tap('保存设置')).toContain('已开启 · 2项条件');
    expect(Gate.getAutoRecruitSettings().skillMinimums).toEqual({ wudao: 0 });
    // The repository keeps its order and both candidates; only the panel moves the heaven-rooted
    // one to the first card.
    expect(readScreen('CandidateCard_1')).toContain(Gate.getCandidates()[1].name);
  });

  it('stays open when a press slides out of it, and drops the edits after a tap beside it that was meant', async () => {
    await openGate();
    await tap('自动收徒', 1);
    await tap('天灵根');
    Input.press(0, 0);
    Input.release(0, 1100);
    await play();
    expect(readSwitch()).toBe('已开启');
    Input.press(0, 1100);
    Input.release(0, 1100);
    await tap('离 开');
    expect(findShown('AutoRecruitDialog')).toBeNull();
    expect(Gate.getAutoRecruitSettings()).toEqual(createInitialShanmenAutoRecruitSettings());
  });
});
