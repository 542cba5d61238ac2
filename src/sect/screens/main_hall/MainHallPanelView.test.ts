/*
 * Plays the main hall through its labels: the tests open the panel, tap buttons or the action of a
 * named row, and check the screen, tips, toasts and repositories. openHall returns the recruits it
 * adds, so a test can change their records directly, often after a list was drawn, to provoke a
 * refusal. Later steps in a test usually rely on the view and state that earlier taps left, so
 * their order matters.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { ScriptureRepository } from '../../../catalogs/scriptures/ScriptureRepository';
import { ScrollView } from '../../../engine';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { lookOver } from '../../../shell/debug/lookOver';
import {
  addRecruit,
  currentSave,
  enterScene,
  findNode,
  findShown,
  openPanel,
  passMonths,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
} from '../../../testing';
import { EconomyRepository } from '../../economy/EconomyRepository';
import { PeakStewardService } from '../../peaks/PeakStewardService';
import { SectAdvancementService } from '../../SectAdvancementService';
import { formatSupremeElderChanceComparison } from './supremeElderSeats';

/** Long enough for a tip to disappear. */
const TIP_SECONDS = 2;

/**
 * Rows share the name Action for their button, so the search starts from the row and not from the
 * whole screen.
 */
const tapAction = (rowName: string) => tap(findNode('Action', findShown(rowName)!)!);
const readTip = () => readScreen('PendingTip')[0];

async function openHall(recruitCount = 0) {
  await startGame();
  // The seeds differ, and the recruits join before the panel opens, so its first build already
  // counts them.
  const recruits = Array.from({ length: recruitCount }, (_, index) => addRecruit({ seed: 100 + index }));
  await openPanel('mainHall');
  return recruits;
}

afterEach(() => vi.restoreAllMocks());

it('counts elders apart from disciples, and the headquarters once', async () => {
  const [elder, master] = await openHall(3);
  const countDisciples = () => Number(/弟子 (\d+)/.exec(readScreen('MainHallPanelView').join())![1]);
  const before = countDisciples();
  // The headquarters cell is also listed as territory, so the two cells have to give 2 and not 3.
  Object.assign(currentSave().world, { playerHeadquartersCellId: 'a', playerTerritoryCellIds: ['a', 'b'] });
  DiscipleRepository.appointSupremeElder(elder.id);
  DiscipleRepository.appointPeakMaster(master.id, 'wu');
  await play();
  // Both appointments take a member out of the disciple count, but only the supreme elder is added
  // to the elders, hence 长老 1.
  expect(countDisciples()).toBe(before - 2);
  expect(readScreen()).toEqual(expect.arrayContaining(['长老 1', '疆域 2', '壹阶']));
});

it('refuses an advancement with its reason, and shows the gains of one that succeeds', async () => {
  await openHall();
  // One point below the 5000 that suffices further down. The prestige added next meets the other
  // requirement, so the tip can name combat power alone.
  const power = vi.spyOn(SectAdvancementService, 'getTotalCombatPower').mockReturnValue(4999);
  EconomyRepository.addShengWang(100);
  await play();
  await tap('Advance');
  expect(readTip()).toBe('宗门总战力尚未达到升阶要求');

  // Exactly 5000 is enough, so the limit itself counts as reached.
  power.mockReturnValue(5000);
  expect(await tap('Advance')).toEqual(
    expect.arrayContaining(['一阶  →  二阶', '· 居所容量 +15（20 → 35人）', '贰阶', '三阶收益预览']),
  );
  expect(await tap('知 晓')).not.toContain('宗 门 晋 升');
});

it('has nothing left to offer at the last level', async () => {
  // Set before the panel opens, so that its first build already sees the last level.
  (await startGame()).sect.level = 12;
  await openPanel('mainHall');
  expect(await tap('已圆满')).toEqual(
    expect.arrayContaining(['拾贰阶', '所有宗门成长收益均已解锁', '宗门已臻十二阶圆满']),
  );
});

it('changes the policy, and shows the cooldown that is left when it is opened again', async () => {
  await startGame();
  const hub = await enterScene();
  await openPanel('mainHall');
  await tap('宽仁厚德');
  expect(readTip()).toBe('当前门风已是宽仁厚德');
  // Lets the first tip disappear, since a tip still on screen would keep the next one from
  // showing.
  await play(TIP_SECONDS);
  expect(await tap('严刑峻法')).toContain('12个月后可再次改换门风');
  // The panel is hidden while the five months pass, so the 7 that remain of 12 can appear only if
  // showing it again redraws it.
  hub.panels.hidePanelPreview();
  await play();
  await passMonths(5);
  await openPanel('mainHall');
  await play();
  expect(readScreen()).toContain('7个月后可再次改换门风');
});

it('shows one tip at a time', async () => {
  await openHall();
  await tap('宽仁厚德');
  // The tap falls within the first tip's lifetime and brings up no second one; the same tap works
  // once that tip is gone.
  expect(await tap('Advance')).not.toContain('声望与宗门总战力均未达标');
  await play(TIP_SECONDS);
  expect(await tap('Advance')).toContain('声望与宗门总战力均未达标');
});

describe('offices', () => {
  it('passes the sect on after a confirmation, then holds the office for ten years', async () => {
    const [heir] = await openHall(1);
    const former = DiscipleRepository.getSectMaster()!;
    await tap('传 位');
    expect(await tapAction(`Member_${heir.id}`)).toContain(
      `${former.name}将退居太上长老，${heir.name}将归入主峰并接掌宗门`,
    );
    expect(await tap('确认传位')).toContain('宗主更替冷却 · 还需10年');
    expect(readScreen('Seat_supremeElder1')).toContain(former.name);

    // The button still answers during the cooldown, with the reason as a tip.
    await tap('冷却中');
    expect(readTip()).toBe('宗主更替需间隔十年，还需10年');
    // The tip must neither shift the list sideways nor stick out: its right edge, half its width
    // from its centre, has to lie left of the list's right edge.
    const [list] = findShown('MainHallPanelView')!.getComponentsInChildren(ScrollView);
    expect(list.content?.x).toBe(0);
    const tip = findShown('PendingTip')!;
    expect(tip.toWorld(tip.width / 2, 0).x).toBeLessThan(list.node.toWorld(list.node.width / 2, 0).x);

    // With the new master fallen the office is vacant, and the ten years do not stop a new
    // appointment.
    DiscipleRepository.markFallen(heir.id);
    await play();
    expect(await tap('任 命')).toContain('推举宗主');
  });

  it('forgets an heir who stops being a candidate', async () => {
    const [heir] = await openHall(1);
    await tap('传 位');
    await tapAction(`Member_${heir.id}`);
    // The post first makes the heir ineligible, then eligible again. The list has to show both
    // times, which proves that the choice was dropped and not just hidden while it was invalid.
    for (const position of ['执事', null]) {
      heir.position = position;
      // Writing the field tells nobody, so the panel would keep its old view without this call.
      DiscipleRepository.notifyChanged();
      await play();
      expect(readScreen('Offices')).toContain('推举继任宗主');
    }
  });

  it('appoints and dismisses a peak master, and says why an appointment fails', async () => {
    const [busy, free] = await openHall(2);
    const processPeak = vi.spyOn(PeakStewardService, 'processPeak');
    await tapAction('Seat_wu');
    // Changed after the list was drawn, so the row can still be tapped and the refusal has to come
    // from the appointment itself.
    busy.position = '执事';
    await tapAction(`Member_${busy.id}`);
    expect(readToasts().at(-1)).toMatch(/^册封失败/);

    // The refusal led back to the seats, so the list has to be opened again.
    await tapAction('Seat_wu');
    await tapAction(`Member_${free.id}`);
    expect(readScreen('Seat_wu')).toEqual(expect.arrayContaining([free.name, '武峰·峰主']));
    // Exactly one call, for this peak: the refused appointment must not have set it to work.
    expect(processPeak.mock.calls).toEqual([['wu']]);
    // On an occupied seat the same button dismisses the master.
    await tapAction('Seat_wu');
    expect(readScreen('Seat_wu')).toContain('武峰·虚位');
  });

  it("lists the best at a peak's craft first, and says what its master does", async () => {
    const members = await openHall(3);
    members.forEach((member, index) => {
      // The values are neither rising nor falling, so joining order cannot pass for the right
      // result: 52, 45, 31 puts the second member first and the first last.
      member.skills.fulu = [31, 52, 45][index];
    });
    await tapAction('Seat_fu');
    expect(lookOver()).toEqual([]);
    const screen = readScreen('Offices');
    const names = members.map(({ name }) => name);
    expect(screen.filter(text => names.includes(text))).toEqual([names[1], names[2], names[0]]);
    expect(screen).toContainEqual(expect.stringMatching(/ · 符箓 \d+$/));
    expect(screen.join()).toContain('修炼速度+30%');
  });

  it('names the candidates for peak master who would have to learn another technique', async () => {
    const [combatant, alchemist] = await openHall(2);
    const [burning, refining] = ['gongfa_ling_lihuo_fenyang', 'gongfa_ling_lihuo_danxin'];
    ScriptureRepository.collectMany([burning, refining]);
    // Both have the same root and realm, so only the current technique can explain why one is
    // warned and the other is not.
    Object.assign(combatant, { spiritRootId: 'fire', realm: 30, currentGongfaId: burning });
    Object.assign(alchemist, { spiritRootId: 'fire', realm: 30, currentGongfaId: refining });
    await tapAction('Seat_wu');
    const [warned, free] = [alchemist, combatant].map(({ id }) => readScreen(`Member_${id}`).join());
    // Taken from the warning and compared below with what the appointment really sets. If the text
    // does not match, this is NaN and that comparison fails.
    const months = Number(/修为停增(\d+)个月/.exec(warned)?.[1]);
    expect(free).not.toContain('停增');
    await tapAction(`Member_${alchemist.id}`);
    expect(alchemist).toMatchObject({ pendingGongfaId: burning, gongfaSwitchMonthsLeft: months });
  });

  it('keeps the confirmation of a supreme elder open until the appointment succeeds', async () => {
    const [member] = await openHall(1);
    await tapAction('Seat_supremeElder1');
    await tapAction(`Member_${member.id}`);
    // Blocks the appointment while the confirmation is already open; clearing the post lets the
    // same button succeed without choosing the member again.
    member.position = '执事';
    await tap('确认册封');
    expect(readTip()).toBe('册封失败：只能册封主峰弟子，且太上长老最多三位');
    member.position = null;
    expect(await tap('确认册封')).toContain('太上长老 1/3 位 · 每月有概率领悟未拥有功法');
    await tapAction('Seat_supremeElder1');
    expect(readScreen('Seat_supremeElder1')).toContain('第1席');
  });

  it('compares the total chance and that of the highest grade', () => {
    const common = { grade: 'common', gradeName: '凡级', chancePercent: 1.5 } as const;
    const refined = { grade: 'refined', gradeName: '精级', chancePercent: 0.125 } as const;
    // The new total is 2 + 0.125 = 2.125, shown as 2.13, and the gain over 1.5 is 0.625, shown as
    // 0.63. The refined grade was not available before, so its chance starts from 0%.
    expect(formatSupremeElderChanceComparison([common], [{ ...common, chancePercent: 2 }, refined])).toEqual([
      '每月总概率：1.5% → 2.13%（+0.63%）',
      '最高精级：0% → 0.13%',
    ]);
    expect(formatSupremeElderChanceComparison([], [])[0]).toBe('宗门功法已经全部收录');
  });
});

it("keeps the tip of a list's first row inside the list", async () => {
  const [member] = await openHall(1);
  DiscipleRepository.assignDiscipleToPeak(member.id, 'dan');
  await tap('从诸峰调回');
  // Makes the recall fail after the list was drawn, so that the tip appears at its first row.
  member.position = '执事';
  await tapAction(`Member_${member.id}`);
  const [tip, list] = ['PendingTip', 'MemberList'].map(name => findShown(name)!);
  // Compares the top edges: the y axis points up, so a smaller value means that the tip starts
  // below the list's upper border.
  expect(tip.toWorld(0, tip.height / 2).y).toBeLessThan(list.toWorld(0, list.height / 2).y);
});

it('has room on a phone for what a recall would interrupt', async () => {
  const [member] = await openHall(1);
  DiscipleRepository.assignDiscipleToPeak(member.id, 'dan');
  Object.assign(member, { spiritRootId: 'water', realm: 60, currentGongfaId: 'gongfa_bao_canglan_buzhen' });
  member.skills.zhenfa = 200;
  ScriptureRepository.collectMany(['gongfa_dao_canglan_buzhen']);
  await tap('从诸峰调回');
  expect(readScreen(`Member_${member.id}`)).toContain('改修百川无岸沧溟阵经，修为停增113个月');
});

it('recalls a disciple at once and a peak master after asking, then hands one back', async () => {
  const [disciple, master] = await openHall(2);
  DiscipleRepository.assignDiscipleToPeak(disciple.id, 'dan');
  DiscipleRepository.appointPeakMaster(master.id, 'dan');
  await play();
  await tap('从诸峰调回');
  await tapAction(`Member_${disciple.id}`);
  expect(readToasts().at(-1)).toBe(`${disciple.name}已调回主峰并设为手动留任`);

  expect(await tapAction(`Member_${master.id}`)).toContain('丹峰峰主位将暂时空缺');
  // Declining must leave the master in place; only the confirmation below empties the seat.
  await tap('暂不调回');
  expect(master.peak).toBe('dan');
  await tapAction(`Member_${master.id}`);
  await tap('确认调回');
  expect(DiscipleRepository.getPeakMaster('dan')).toBeNull();

  await tap('返 回');
  await tap('交由峰主安排');
  await tapAction(`Member_${disciple.id}`);
  expect(readToasts().at(-1)).toBe(`${disciple.name}已交由诸峰峰主安排`);
  // The list is redrawn at once, without the disciple who was handed back.
  expect(findShown(`Member_${disciple.id}`)).toBeNull();
});
