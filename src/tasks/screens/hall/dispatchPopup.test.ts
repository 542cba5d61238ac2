/*
 * Plays the dispatch popup through the real hall panel: each test starts the hall, posts an offer,
 * opens it and taps by label or node name. Results are read from tips and screen texts, and in
 * most tests also from the task repository, where a sent offer keeps its id. The cases cover a
 * strong team, a forced dispatch, a skill requirement, changes made while the popup is open, and
 * presets.
 */
import { expect, it } from 'vitest';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { addCultivator, findShown, openPanel, readScreen, tap } from '../../../testing';
import { clearBoard, readTip, startHall } from '../../../testing/tasks/taskHall';
import { idsOf, postOffer, sendOnTask, unwrap } from '../../../testing/teams';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';
import { TaskDispatchService } from '../../TaskDispatchService';
import type { BoardTaskEntry } from '../../TaskEntry';
import { TaskRepository } from '../../TaskRepository';

/**
 * Needs a started hall, and leaves the popup open for the posted offer. The id later tells whether
 * the task became active.
 */
async function openOffer(prototypeId: string, fields?: Partial<BoardTaskEntry>): Promise<string> {
  const { id } = postOffer(prototypeId, fields);
  await openPanel('renwutang');
  await tap('AcceptButton');
  return id;
}

/**
 * Tapping a picked member again takes them out. The returned screen texts let a test check the
 * effect of a pick at once.
 */
const pick = ({ id }: DiscipleRecord) => tap(`Member_${id}`);
const powerOf = ({ id }: DiscipleRecord) => TaskDispatchService.getTeamCombatPower([id]);

it('sends a team that is strong enough without asking, in the order of picking', async () => {
  await startHall();
  // The weaker member goes first, so a team sorted by strength would fail the check on the order
  // of ids.
  const team = [addCultivator({ realm: 5 }), addCultivator({ realm: 20 })];
  const third = addCultivator();
  // The offer asks for exactly the team's power, which is already enough for a forecast of 100%.
  const recommendedPower = TaskDispatchService.getTeamCombatPower(idsOf(team));
  const id = await openOffer('general_escort_common', { recommendedPower });
  await tap('出 征');
  expect(readTip()).toBe('请先选择成员');
  await pick(team[0]);
  expect(await pick(team[1])).toEqual(
    expect.arrayContaining(['优势　·　预计胜率 100%　·　可稳定出征', '保命符：胜利时不会消耗']),
  );
  await pick(third);
  expect(readTip()).toBe('最多派遣 2 人');
  // Read before sending, because the popup is gone afterwards, while the months to compare with
  // are known only from the active task.
  const shown = readScreen();
  await tap('出 征');
  expect(readTip()).toBe('2 名成员已出征');
  expect(findShown('DispatchPopup')).toBeNull();
  const { discipleIds, outboundMonths, returnMonths, durationMonths } = TaskRepository.getActiveById(id)!;
  expect(discipleIds).toEqual(idsOf(team));
  expect(shown).toContain(`往返 ${outboundMonths + returnMonths} 月 · 总计 ${durationMonths} 月`);
});

// The two rows sit on either side of half the enemy's power. A member of power 100 facing 200 has
// exactly half and keeps a 5% chance; facing 201 the fight is a certain defeat.
it.each([
  [0, '危险　·　预计胜率 5%　·　建议补强队伍'],
  [1, '战力不足敌方一半：必败，仅挪移符可脱战。'],
])('asks before it sends a team against twice its power plus %i', async (extra, warning) => {
  await startHall();
  const member = addCultivator({ realm: 9 });
  // Without this talisman the confirmation could not count 1/1 members as equipped.
  member.equippedTalismanProductIds[0] = 'talisman_common_blink';
  const id = await openOffer('general_escort_common', { recommendedPower: 2 * powerOf(member) + extra });
  await pick(member);
  await tap('强制出征');
  expect(readScreen('ForcedDispatchConfirm')).toEqual(
    expect.arrayContaining([warning, '战败需挪移符　·　已配 1/1 人']),
  );
  await tap('返回调整');
  expect(TaskRepository.getActiveById(id)).toBeNull();
  // Going back keeps the selection, so the member need not be picked again.
  await tap('强制出征');
  await tap('确认出征');
  expect(TaskRepository.getActiveById(id)).not.toBeNull();
  expect(findShown('ForcedDispatchConfirm')).toBeNull();
});

it('sends only a craftsman who has the skill', async () => {
  await startHall();
  const [novice, master] = [addCultivator(), addCultivator()];
  master.skills.dandao = 90;
  await openOffer('dan_residency_refined');
  expect(readScreen()).toContain('请选择一名丹师。');
  await pick(novice);
  await tap('无法派遣');
  expect(readTip()).toBe('有效丹道必须达到 65');
  // Drops the novice, whose skill is below 65, before the master with 90 is tried.
  await pick(novice);
  expect(await pick(master)).toContain('专业能力满足要求，可以派遣驻留。');
  await tap('派 遣');
  expect(readTip()).toBe('1 名成员已派遣驻留');
});

it('stays open when the member or the offer is taken meanwhile', async () => {
  await startHall();
  const [taken, free] = [addCultivator(), addCultivator()];
  // Gives the member the skill for the residency that takes them away below.
  taken.skills.lianqi = 90;
  await openOffer('general_escort_common');
  await pick(taken);
  await pick(free);
  // The member leaves on another task while still picked here, so the popup's selection is out of
  // date when it is sent.
  sendOnTask('qi_residency_common', [taken]);
  await tap('出 征');
  expect(readTip()).toBe(`${taken.name}正在执行「凡级炼器师驻留」，无法出征`);
  await pick(taken);
  expect(readTip()).toBe(`${taken.name}正在执行「凡级炼器师驻留」，当前不可派遣`);
  expect(readScreen(`Member_${taken.id}`)).toContain('任务中');
  // By now only the free member is still picked, so the refusal that follows comes from the
  // missing offer.
  clearBoard();
  await tap('出 征');
  expect(readTip()).toBe('该委托已被接取或已失效');
  // Joined because the count is part of a longer text, and toContain on an array matches whole
  // entries only.
  expect(readScreen('DispatchPopup').join()).toContain('已选 1 / 2 人');
});

it('loads as many of a preset as are free and allowed', async () => {
  await startHall();
  const members = Array.from({ length: 4 }, () => addCultivator());
  const id = await openOffer('general_escort_common');
  await tap('调用点将台编队');
  expect(readTip()).toBe('点将台尚未建立任何出征编队');
  unwrap(DianjiangPlatformRepository.savePreset(null, '青锋', idsOf(members), members[0].id, null));
  sendOnTask('general_guard_common', [members[1]]);
  expect(await tap('LoadPreset')).toContain('4人 · 可用3人');
  await tap('青锋');
  // The four members of the preset split into 2 loaded, 1 away on the guard task and 1 over the
  // limit of two.
  expect(readTip()).toBe('已调用“青锋”，载入2人；1人当前不可出征，1人超出任务人数上限');
  await tap('出 征');
  // The free members are taken in preset order: the second is skipped as busy, the third moves up
  // and the fourth is left out.
  expect(TaskRepository.getActiveById(id)?.discipleIds).toEqual(idsOf([members[0], members[2]]));
});
