/*
 * Plays the deployment platform's panel as a player would, by tapping nodes or captions in a
 * started game, and compares the shown texts, the toasts and the stored presets with what is
 * expected. Most cases begin with openPlatform, which prepares a fresh save and opens the panel.
 * The tables for busy states and duty names call the text functions directly instead. Where a test
 * changes records behind the panel's back, it has to await play() before it reads the screen
 * again, since the panel redraws on request.
 */
import { describe, expect, it } from 'vitest';
import { refuse } from '../../../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../../../catalogs/instances/ArrayPlateInstanceRepository';
import { ARRAY_PLATE_CATALOG } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { DiscipleRepository } from '../../../members/DiscipleRepository';
import { BuildingRepository } from '../../../sect/buildings/BuildingRepository';
import {
  addRecruit,
  findNode,
  findShown,
  openPanel,
  play,
  readScreen,
  readToasts,
  startGame,
  tap,
  typeInto,
} from '../../../testing';
import { idsOf } from '../../../testing/teams';
import { readAutonomy } from '../../deployment/DeploymentPreset';
import { DianjiangPlatformRepository as Platform } from '../../deployment/DianjiangPlatformRepository';
import { listSharedSupplyProducts } from '../../deployment/supplyPlans';
import { describeBusyState, getDutyText } from './presetTexts';

/**
 * Matches when the texts are among those on the screen, in whatever order and whatever else is
 * shown.
 */
const showing = (...texts: string[]) => expect.arrayContaining(texts);
const getPreset = () => Platform.listPresets()[0];

/** Opens the panel with eight recruits, of whom the first form presets of these sizes. */
async function openPlatform(sizes: readonly number[] = [], level = 1) {
  // The emptied warehouse lets a chosen supply count as missing, and the 60,000 lingShi are the
  // stock that the upgrade test reads back.
  await startGame({ sectLevel: 12, lingShi: 60_000, edit: save => (save.warehouse.items = {}) });
  BuildingRepository.setLevel('dianjiangPlatform', level);
  const members = Array.from({ length: 8 }, (_, seed) => addRecruit({ seed }));
  const free = idsOf(members);
  // Taking the ids out of the free list keeps the presets from sharing members: sizes [1, 1] give
  // the first recruit to preset 1 and the second to preset 2. The empty names leave the cards with
  // numbered titles such as 第1编队.
  for (const size of sizes) Platform.savePreset(null, '', free.splice(0, size), null);
  await openPanel('dianjiangPlatform');
  return members;
}

describe('the cards', () => {
  it('stand three to a page, followed by the free places', async () => {
    // Level 2 has five places, so two pages. The second page starts at place 3 and has two left:
    // the fourth preset and one free place.
    await openPlatform([1, 1, 1, 1], 2);
    expect(readScreen()).toEqual(showing('已建编队  4/5', '第3编队', '1 / 2'));
    const second = await tap('下一页');
    expect(second.filter(text => /^第.编队|空闲编制位/.test(text))).toEqual(['第4编队', '空闲编制位']);
  });

  it('show five portraits and who is busy', async () => {
    const [leader] = await openPlatform([8]);
    Object.assign(leader, { status: 'injured', injuredUntilMonth: 3 });
    // The injury was written straight into the record, so the repository has to announce it before
    // the panel redraws.
    DiscipleRepository.notifyChanged([leader.id]);
    await play();
    // Eight members less five portraits leave +3, and one injured member leaves 7 of 8 ready.
    expect(readScreen()).toEqual(showing('+3', '重伤', '｜ 可出征  7/8', `队长 ${leader.name}`));
    expect(await tap('查看编队')).toContain('静养3月');
    expect(await tap(`Member_${leader.id}`)).toContain(`${leader.name} · 专属补给`);
  });

  // With a popup open, a change reaches the popup instead of the cards, so the card still names
  // the fallen leader. Closing the popup requests the refresh that brings in the next member.
  it('wait for the popup that covers them to close', async () => {
    const [a, b] = await openPlatform([2]);
    await tap('查看编队');
    DiscipleRepository.markFallen(a.id);
    await play();
    expect(readScreen('Preset_deployment_1')).toContain(`队长 ${a.name}`);
    expect(await tap('返 回')).toContain(`队长 ${b.name}`);
  });

  it.each([
    [refuse('', 'branch'), '忙碌', '忙碌中'],
    [refuse('', 'out'), '外出', '外出中'],
    [refuse('', 'talisman'), '忙碌', '制符中'],
    [refuse('', 'injured'), '重伤', '静养中'],
  ])('shorten %o', (refusal, stamp, detail) => {
    // The refusal's message is empty, so the texts follow from its reason alone. Two reasons may
    // share a stamp and differ in the detail, as branch and talisman do.
    expect(describeBusyState(refusal)).toEqual({ stamp, detail });
  });

  // Two of explore, conquer and defend are enough for the combined name, to which adventure is
  // appended. Beside a single duty, adventure is joined with a slash.
  it.each([
    [{ explore: true, conquer: true, defend: true }, '综合职责'],
    [{ explore: true, defend: true, adventure: true }, '综合职责·奇遇'],
    [{ conquer: true, adventure: true }, '征服 / 奇遇'],
    [{}, '未设职责'],
  ])('name the duties %o', (duties, text) => {
    expect(getDutyText(readAutonomy(duties))).toBe(text);
  });
});

describe('the editor', () => {
  it('creates a preset with its name, leader and plate', async () => {
    const [a, b, c] = await openPlatform();
    const plate = ARRAY_PLATE_CATALOG.find(each => each.formationClass === 'team')!;
    ArrayPlateInstanceRepository.create(plate.productId);
    for (const { id } of [a, b, c]) DiscipleRepository.toggleStarred(id);
    await tap('管 理 编 队');
    // Nobody is chosen yet, so this tap and the next one are refused. They account for the first
    // two toasts at the end.
    await tap('Save');
    await tap('未选成员');
    await tap('关注');
    // The second tap on a takes it out again, which leaves b as the first member and so as the
    // leader.
    for (const { id } of [a, b, a]) await tap(`Member_${id}`);
    expect(readScreen(`Member_${b.id}`)).toContain('队 长');
    // The button in the row of c, who isn't chosen yet, puts c in front of b. The saved order is
    // therefore c, b.
    await tap(findNode('Action', findShown(`Member_${c.id}`)!)!);
    await typeInto('NameInput', '先锋');
    await tap('选择战阵');
    expect(await tap('PlateOption')).toContain(`队伍战阵\u3000${plate.name}`);
    expect(await tap('创建编队（2）')).toContain('已建编队  1/3');
    const expected = { name: '先锋', memberIds: idsOf([c, b]), teamFormationTemplateId: plate.productId };
    expect(getPreset()).toMatchObject(expected);
    expect(readToasts()).toEqual(['请至少选择一名成员', '请先选择启阵成员', '新的出征编队已建立']);
  });

  it('leaves out the members of other presets, and dissolves its own after asking', async () => {
    const [a, b] = await openPlatform([1, 1]);
    for (const { id } of [a, b]) DiscipleRepository.toggleStarred(id);
    await tap('整 编');
    await tap('关注');
    // The editor is open for preset 1: its own member a stays listed, while b belongs to preset 2
    // and is left out.
    expect([a, b].map(({ id }) => findShown(`Member_${id}`) !== null)).toEqual([true, false]);
    await tap('解散编队');
    expect(await tap('确认解散')).toContain('已建编队  1/3');
    expect(readToasts()).toEqual(['第1编队已解散']);
  });
});

describe('the duties page', () => {
  it('sets the duties by a card without touching the other switches, and keeps its scroll position', async () => {
    await openPlatform([2]);
    expect(await tap('职责与补给')).toEqual(showing('自主行动已关闭', '暂无行动'));
    // 综合队 turns on all four duties, then 探索队 turns three of them off again. The enabled switch set
    // before them has to survive both.
    for (const target of ['Toggle_enabled', '综合队', '探索队', 'Toggle_waitForSupplies']) await tap(target);
    expect(getPreset().autonomy).toEqual(
      readAutonomy({ enabled: true, explore: true, waitForSupplies: true }),
    );
    // The page is rebuilt after each of the four taps. The content's position shows that the list
    // didn't jump back to its start.
    const content = findNode('Scroller', findShown('AutonomyPage')!)!;
    expect(content.getChild('Content')!.y).toBeGreaterThan(content.height / 2);
  });

  it('shows at once why a defence waits', async () => {
    await openPlatform([2]);
    await tap('职责与补给');
    await tap('Toggle_enabled');
    // The first line becomes the status at the top, and the lines after it go under the heading
    // for the reasons.
    Platform.updateAutonomousState(getPreset().id, null, 0, '自动防御暂缓：总战力不足\n本队 10');
    await play();
    expect(readScreen()).toEqual(showing('自动防御暂缓：总战力不足', '自动防御未出战原因', '本队 10'));
  });
});

it("plans one member's supplies, then the whole team's", async () => {
  const [a, b] = await openPlatform([2]);
  const [item] = listSharedSupplyProducts('talisman', [a]);
  await tap(`Seat_${a.id}`);
  await tap('Set_1');
  expect(await tap(`Choose_${item.id}`)).toEqual(
    showing(`2号槽 · ${item.name}`, `${a.name}缺少${item.name}`),
  );
  await tap('同类替代：禁止');
  await tap('返回编队');
  // Slot 2 now holds the item for a but not for b, so the team has no common entry there.
  expect(await tap('整队补给')).toEqual(showing('2号槽 · 保持各自现有配置', '各自配置不同 · 本次不修改'));
  await tap('全队 2 人 · 更改范围');
  // Both members start out chosen, so this tap removes b. With a alone, the slot has a common
  // entry again, including the substitution allowed above.
  await tap(`Member_${b.id}`);
  expect(await tap('使用所选 1 人')).toContain('✓ 允许同类替代，不超过指定品阶');
  await tap('Set_0');
  expect(await tap('保持空槽')).toEqual(showing('待应用到 1 人', '已设置 1 个槽位 · 应用范围 1 人'));
  // This replaces the pending empty slot as well, which is why all five talisman slots of a end up
  // as null.
  await tap('全部继承');
  await tap('Apply');
  expect(readToasts()).toEqual(['已统一设置 1 人，补给已齐备']);
  expect(Platform.getMemberSupplies(a.id)!.talisman).toEqual(Array(5).fill(null));
});

it('starts the upgrade', async () => {
  await openPlatform();
  // At level 1 the offer compares three places with the five of level 2.
  expect(await tap('UpgradeRoom')).toEqual(showing('3个  →  5个', '扩建耗时', '60,000 / 50,000'));
  expect(await tap('Confirm')).toContain('升级中');
  expect(readToasts()).toEqual(['点将台开始升级']);
});
