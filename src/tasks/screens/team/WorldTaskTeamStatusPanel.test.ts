/*
 * Plays the team panel inside a started game: the tests tap nodes by name or caption and then read
 * the shown texts, the toasts and the owners of the pause. `startWithTeam` sends a real team out
 * and returns its task with a panel that shows nothing yet, so a test opens the panel itself. Many
 * tests then change the task or party objects in place. The panel notices such a change only when
 * it refreshes, which is why `tick(1)` or a played moment comes before the next reading. Spies
 * replace service answers where a test needs fixed figures, a failure or an invented party.
 */
import { describe, expect, test, vi } from 'vitest';
import { refuse } from '../../../base/ActionResult';
import { ARRAY_PLATE_CATALOG } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { FUPU_CATALOG } from '../../../catalogs/recipes/FupuCatalog';
import { WEAPON_QIPU_CATALOG } from '../../../catalogs/recipes/WeaponQipuCatalog';
import { ACTIVE_SHENTONG_CATALOG } from '../../../catalogs/shentong/ShentongCatalog';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { GameNode, Input, SceneDirector } from '../../../engine';
import type { CaveNpcExpedition } from '../../../events/caves/CaveIncident';
import type { DiplomaticExpedition } from '../../../events/trade/DiplomaticAffairSection';
import { DiplomaticAffairService } from '../../../events/trade/DiplomaticAffairService';
import { WorldExplorationCenter } from '../../../expansion/conquest/WorldExplorationCenter';
import type { FixedFormationRecord } from '../../../expansion/formations/FixedFormationRecord';
import { WorldFixedFormationService } from '../../../expansion/formations/WorldFixedFormationService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { calculateDiscipleCombatPower } from '../../../members/stats/CombatPowerService';
import { lookOver } from '../../../shell/debug/lookOver';
import {
  createTestMember,
  currentSave,
  enterScene,
  enterWorld,
  findShown,
  play,
  readScreen,
  readToasts,
  reloadGame,
  startGame,
  tap,
} from '../../../testing';
import { startSectOfTravellers } from '../../../testing/journeys';
import { fightForDays, listFreeNeighbors, sendOnTask, sendToConquer } from '../../../testing/teams';
import { formatNumber } from '../../../ui';
import { listForces } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { ForceStrongholdService } from '../../../world/forces/ForceStrongholdService';
import { WorldNpcGenerator } from '../../../world/groups/WorldNpcGenerator';
import { TaskDispatchService } from '../../TaskDispatchService';
import { type ActiveTaskEntry, isTaskRecalled } from '../../TaskEntry';
import { WorldRealtimeCombatService as Battles } from '../../WorldRealtimeCombatService';
import { WorldTaskTeamStatusPanel } from './WorldTaskTeamStatusPanel';

const PANEL = 'WorldTaskTeamStatusPanel';
const CAPTION = { title: '来客', subtitle: '山门之外', status: '等候中' };

/**
 * Each panel gets an owner node of its own on the overlay, so it works without the world map.
 */
const createPanel = () => new WorldTaskTeamStatusPanel(SceneDirector.overlay.addChild(new GameNode('Owner')));
/**
 * Walks from the scrolled content through each cell to the card's row, whose name is `Member_`
 * plus the id. Cutting 7 characters turns `Member_soldier_0` into `soldier_0`. Another wrapper
 * node around the card would break this path.
 */
const listShownIds = () =>
  findShown('Scroller')!.children[0].children.map(cell => cell.children[0].children[0].name.slice(7));

async function readPanel(): Promise<string[]> {
  await play();
  return readScreen(PANEL);
}

async function startWithTeam(size: number) {
  const members = await startSectOfTravellers(size);
  const task = sendOnTask('general_guard_common', members);
  // Far enough from home that a recall takes time.
  task.status = 'working';
  // Moves the departure back by the length of the outward trip, so that the date fits a team
  // already at work: a start in month 10 with 3 outbound months becomes month 7.
  task.startMonth -= task.outboundMonths;
  return { members, task, panel: createPanel() };
}

/**
 * Changes the member in place and returns the same object, so a call can wrap a new member. The
 * weapon has to match the weapon type of the technique, and the skill is raised as well: the last
 * test sets it to 0 and the technique no longer counts as usable.
 */
function arm(member: DiscipleRecord, art = ACTIVE_SHENTONG_CATALOG[0]): DiscipleRecord {
  const weapon = WEAPON_QIPU_CATALOG.find(
    each => each.weaponType === art.weaponType && each.grade === 'refined',
  )!;
  member.skills.wudao = 500;
  return Object.assign(member, {
    equippedWeaponProductId: weapon.productId,
    equippedActiveShentongId: art.id,
  });
}

describe("the sect's own team", () => {
  test('shows its state and the orders that it can take', async () => {
    const { members, task, panel } = await startWithTeam(2);
    // Each row holds the fields to change on a working task, then the expected status and the
    // caption of the recall button. The last row recalls in month 0, which has to count as a
    // recall although 0 is falsy.
    const cases: [Partial<ActiveTaskEntry>, status: string, recall: string][] = [
      [{ status: 'travelling' }, '前往中', '召回队伍'],
      [{}, '执行中', '召回队伍'],
      [{ prototypeId: 'world_garrison_v1' }, '驻守中', '召回队伍'],
      [{ prototypeId: 'world_diplomacy_v1' }, '会面中', '召回队伍'],
      [{ status: 'fighting' }, '交战中', '撤离战场'],
      [{ status: 'returning' }, '返程中', '返程中'],
      [{ status: 'claimable' }, '待结算', '已返宗'],
      [{ status: 'returning', recalledAtMonth: 0 }, '已召回', '返程中'],
    ];
    const working = { ...task };
    panel.show(task.id);
    for (const [fields, status, recall] of cases) {
      // Lays the saved copy over the task first, so that a status or prototype from the row before
      // doesn't carry over. A field that the copy lacks would stay, so a row that adds one belongs
      // at the end.
      Object.assign(task, working, fields);
      // One second is more than the panel's refresh interval of 0.2, so a single tick is enough to
      // read the task again.
      panel.tick(1);
      expect([readScreen('Header')[1], ...readScreen('TeamRecallAction')]).toEqual([status, recall]);
    }
    expect(await readPanel()).toContain(`${members[0].name}小队`);
    // The task is still in the state of the last row, already recalled, so the tap has to end in a
    // toast and open no dialog.
    await tap('TeamRecallAction');
    expect(readToasts()).toContain('队伍已经响应召回，正在返回宗门');
    expect(findShown('RecallConfirm')).toBeNull();
  });

  test('counts its plate everywhere, and fixed formations only on site', async () => {
    const { members, task, panel } = await startWithTeam(2);
    const plate = ARRAY_PLATE_CATALOG.find(({ formationClass }) => formationClass === 'team')!;
    task.teamFormationTemplateId = plate.productId;
    const power = TaskDispatchService.getTeamCombatPower([members[0].id, members[1].id], plate.productId);
    const Fixed = WorldFixedFormationService;
    // The three spies answer by whether they get an id: with one there is a formation, a doubled
    // power and a kill attack of 10, without one nothing is added. The header's power therefore
    // shows which way the panel asked.
    vi.spyOn(Fixed, 'getEffectiveFormations').mockImplementation(id =>
      id ? [{} as FixedFormationRecord] : [],
    );
    vi.spyOn(Fixed, 'getCombatPowerMultiplier').mockImplementation(id => (id ? 2 : 1));
    vi.spyOn(Fixed, 'getKillAttack').mockImplementation(id => (id ? 10 : 0));
    panel.show(task.id);
    expect(readScreen('Header').slice(2)).toEqual([
      `2人 · 战力${2 * power + 30}`,
      `${plate.name} · 生效中　固定阵法×1 · 生效中`,
    ]);
    // On the way home the power falls back to the plain figure and the formation drops out of the
    // line, while the plate stays in effect.
    task.status = 'returning';
    panel.tick(1);
    expect(readScreen('Header').slice(2)).toEqual([`2人 · 战力${power}`, `${plate.name} · 生效中`]);
  });

  test('lets members leave one by one, and the last takes the team home', async () => {
    const { members, task, panel } = await startWithTeam(2);
    panel.show(task.id);
    await tap(`Member_${members[0].id}`);
    expect(await tap('单独召回')).toContain('返宗前该成员仍不可重新派遣。');
    await tap('确认召回');
    // The number of months is left open, but both ends are anchored, so an added or missing phrase
    // fails the test.
    expect(readToasts().at(-1)).toMatch(new RegExp(`^${members[0].name}已脱离队伍，预计\\d+个月返宗$`));
    expect(await readPanel()).toContain(`${members[1].name}小队`);
    expect(listShownIds()).toEqual([members[1].id]);

    // Only one member is attached now, so the button in this drawer recalls the whole team. The
    // warning loses its 该 and the toast is the one for a team.
    await tap(`Member_${members[1].id}`);
    expect(await tap('MemberRecallAction')).toContain('返宗前成员仍不可重新派遣。');
    await tap('Confirm');
    expect(readToasts().at(-1)).toMatch(/^召回命令已下达，预计\d+个月返宗$/);
    expect(await readPanel()).toContain('已召回');
  });

  test('is not recalled by a double tap, a cancel, a refusal or an error', async () => {
    const { task, panel } = await startWithTeam(2);
    panel.show(task.id);
    await play();
    // The second tap follows at once on the confirm button that has just appeared, and must not
    // count. The cancel button on the next line can be tapped only if the dialog is still open.
    await tap('TeamRecallAction', 0.05);
    Input.tap(findShown('Confirm')!);
    await tap('暂不召回');

    const recall = vi.spyOn(Battles, 'recallTask').mockReturnValue(refuse('道路不通'));
    await tap('TeamRecallAction');
    await tap('Confirm');
    vi.spyOn(console, 'warn').mockReturnValue();
    // A throw takes another path than the refusal above: `giveOrder` logs it and returns null, and
    // `commit` puts its own message in place of a reason. The log is silenced for that.
    recall.mockImplementation(() => {
      throw new Error('broken');
    });
    await tap('TeamRecallAction');
    await tap('Confirm');
    expect(readToasts().slice(-2)).toEqual(['道路不通', '撤离失败，请稍后重试']);
    expect(isTaskRecalled(task)).toBe(false);
    // The panel's own pause is the only one left, so each closed dialog has given its pause back.
    expect(GameTimeService.listPauseOwners()).toEqual([PANEL]);
  });

  test('leaves a secret realm with a sheet that waits to be acknowledged, without the panel', async () => {
    const { task, panel } = await startWithTeam(2);
    // Any non-empty id sends a whole-team recall down the realm path. The panel is never shown
    // here, so the pause checked below comes from the dialog alone.
    task.secretRealmId = 'realm';
    panel.confirmTaskRecall(task.id);
    await play();
    expect(readScreen().join()).toContain('将退出本轮秘境');
    expect(await tap('确认召回')).toContain('召回命令已下达');
    expect([isTaskRecalled(task), panel.isVisible(), GameTimeService.isPauseRequested()]).toEqual([
      true,
      false,
      true,
    ]);
    await tap('知道了');
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });

  test("shows a battle's figures for both sides, and keeps its wounds when it withdraws", async () => {
    const members = await startSectOfTravellers(4, { forceRosters: true });
    const [cell] = listFreeNeighbors();
    WorldExplorationCenter.complete(cell.id);
    // Realms are set by hand on both sides, 17 here and 14 for the team. The checks below need a
    // battle that is still going after one day and has wounded at least one member, so other
    // values must keep both true.
    for (const { disciple } of currentSave().world.localControllers[cell.id].members)
      Object.assign(disciple, { realm: 17, lifespan: 5000, currentHp: null });
    for (const member of members) Object.assign(arm(member), { realm: 14, realmCeiling: 60, lifespan: 5000 });
    const task = sendToConquer(members);
    await fightForDays(task, 1);
    // Taken right before the panel opens. Time stands still from then on, so these powers still
    // match what the panel shows after `readPanel` has played on.
    const { playerPower, enemyPower } = Battles.getSnapshotForTask(task.id)!;
    const panel = createPanel();
    panel.showEnemyGroup(WorldNpcGenerator.getExistingGroup(task.targetId)!);
    expect((await readPanel()).join()).toMatch(
      new RegExp(`交战中,\\d+人 · 战力${formatNumber(enemyPower)},`),
    );
    expect(findShown('TeamRecallAction')).toBeNull();

    panel.show(task.id);
    const shown = (await readPanel()).join();
    // Joins each attached member with the battle's figures and takes the first who is below full
    // health. Without a wounded member the following lines have nothing to compare.
    const wounded = TaskDispatchService.listAttachedMembers(task)
      .map(member => ({ member, ...Battles.getPlayerCombatantStatus(task.id, member.id)! }))
      .find(({ hp, maxHp }) => hp < maxHp)!;
    expect(shown).toContain(`人 · 战力${formatNumber(playerPower)},`);
    // Health is rounded up, so someone with 0.3 left shows 1 and not 0.
    expect(shown).toContain(`${formatNumber(Math.ceil(wounded.hp))}/${formatNumber(wounded.maxHp)} · `);
    expect(shown).toMatch(/再攻击\d+次|下次攻击释放/);
    await tap('TeamRecallAction');
    await tap('Confirm');
    expect(readToasts().at(-1)).toMatch(/^撤离命令已下达，/);
    // Once the team has withdrawn, the wound has to be found in the member's own record.
    expect(wounded.member.currentHp).toBeLessThan(wounded.maxHp);
    const after = await readPanel();
    expect(after).toContain('未进入战斗');
    expect(after).toContain(`战报：${task.combatResult!.summary}`);
  });
});

describe('the pause', () => {
  test('is held once, and never taken from a game that was loaded meanwhile', async () => {
    const { task, panel } = await startWithTeam(1);
    // No such task exists, so `open` returns before it builds a window, and no pause is taken.
    panel.show('gone');
    expect(GameTimeService.isPauseRequested()).toBe(false);
    panel.show(task.id);
    // Showing again hides the first window before the second is built, so the owner is listed once
    // and not twice.
    panel.show(task.id);
    expect(GameTimeService.listPauseOwners()).toEqual([PANEL]);
    await reloadGame();
    GameTimeService.acquirePause('other');
    // The window dates from before the reload. Closing it must leave alone the pause that another
    // owner holds in the loaded game.
    panel.hide();
    expect(GameTimeService.listPauseOwners()).toEqual(['other']);
  });

  test('ends on the map with a move, with the commission and with the scene', async () => {
    const { members, task } = await startWithTeam(2);
    const map = await enterWorld();
    const retask = vi.spyOn(map.panels.retask, 'begin');
    map.panels.openTaskTeamStatusPanel(task.id);
    await play();
    await tap('前 往');
    expect(retask).toHaveBeenCalledWith(task.id);
    expect(GameTimeService.isPauseRequested()).toBe(false);

    map.panels.openTaskTeamStatusPanel(task.id);
    await play();
    await tap('TeamRecallAction');
    // Removes the task while the question is open. The next refresh finds no party and hides the
    // panel, which closes the question with it.
    currentSave().tasks.active.length = 0;
    await play();
    expect([findShown(PANEL), findShown('RecallConfirm')]).toEqual([null, null]);
    expect(GameTimeService.isPauseRequested()).toBe(false);

    map.panels.taskTeamStatusPanel.showWorldMembers(members, CAPTION);
    await enterScene();
    expect(GameTimeService.isPauseRequested()).toBe(false);
  });
});

describe('other parties', () => {
  test('are sorted by power with the envoy first, and close the panel once they are home', async () => {
    await startSectOfTravellers(0, { forceRosters: true });
    const [{ id: forceId, name }] = listForces();
    const [strong, middle, weak] = ForceKnowledgeService.getForceMembers(forceId)
      .slice(0, 3)
      .map(({ disciple }) => disciple)
      .sort((a, b) => calculateDiscipleCombatPower(b) - calculateDiscipleCombatPower(a));
    // The ids run from weakest to strongest, the reverse of the expected order, so a list left
    // unsorted fails. As envoys the same party leads with its weakest member, who has to stay
    // first in spite of the sorting.
    const party = { forceId, memberIds: [weak.id, middle.id, strong.id], status: 'waiting' };
    const cave = { ...party } as CaveNpcExpedition;
    const envoys = { ...party, envoyName: '陆青', purpose: 'trade_collection' } as DiplomaticExpedition;
    // The panel keeps only the expedition's id and asks the service again on each refresh.
    // Returning this same object lets the later change of `status` reach it.
    vi.spyOn(DiplomaticAffairService, 'getExpedition').mockReturnValue(envoys);
    vi.spyOn(DiplomaticAffairService, 'getEnvoyProfile').mockReturnValue(null);
    const panel = createPanel();

    panel.showCaveNpcExpedition(cave);
    expect(await readPanel()).toEqual(expect.arrayContaining([`${name} · 洞府远征`, '等待护阵消散']));
    expect(listShownIds()).toEqual([strong.id, middle.id, weak.id]);
    // A fallen member is left out of both the list and the count, so three become two.
    middle.status = 'fallen';
    panel.showDiplomaticExpedition(envoys);
    expect(await readPanel()).toEqual(
      expect.arrayContaining(['陆青使团', `${name} · 贸易采购`, '2人 · 使团行进中']),
    );
    expect(listShownIds()).toEqual([weak.id, strong.id]);
    envoys.status = 'returned';
    panel.tick(1);
    expect(panel.isVisible()).toBe(false);

    // An empty roster is still a party: the panel opens with zero people and zero power, unlike a
    // party that doesn't exist.
    vi.spyOn(ForceKnowledgeService, 'getForceMembers').mockReturnValue([]);
    panel.showStronghold(ForceStrongholdService.listForceSecondaryStrongholds()[0]);
    expect(await readPanel()).toEqual(expect.arrayContaining(['驻防中', '0人 · 战力0']));
  });

  test('make rows only for those in view', async () => {
    await startGame();
    const army = Array.from({ length: 300 }, (_, i) => createTestMember({ id: `soldier_${i}` }));
    createPanel().showWorldMembers(army, CAPTION);
    // Counts the rows that were built, not the people: 300 members may lead to at most 8 rows.
    expect(listShownIds().length).toBeLessThan(9);
  });

  test('have room for the whole drawer of a follower who carries more than the leader', async () => {
    await startGame();
    const follower = arm(createTestMember({ id: 'follower', name: '令狐凝香', realm: 89 }));
    createPanel().showWorldMembers([createTestMember({ id: 'leader' }), follower], CAPTION);
    await play();
    await tap(follower.name);
    const list = findShown('Scroller')!;
    // Takes the drawer to be the last child of the scrolled content. If it were taller than the
    // list, it could not be seen whole at any scroll position.
    expect(list.children[0].children.at(-1)!.height).toBeLessThanOrEqual(list.height);
  });

  test('have room for the largest figures and the longest loadout', async () => {
    await startGame();
    // Keeps the first of equally long names. The reduction has no starting value, so an empty
    // catalog would throw.
    const longest = <T>(list: readonly T[], nameOf: (each: T) => string) =>
      list.reduce((best, each) => (nameOf(each).length > nameOf(best).length ? each : best));
    const art = longest(ACTIVE_SHENTONG_CATALOG, ({ name }) => name);
    const master = arm(createTestMember({ name: '令狐凝香', realm: 89, currentHp: null }), art);
    // `fill` replaces the existing slots and adds none, so each slot the member has carries the
    // longest name.
    master.equippedTalismanProductIds.fill(longest(FUPU_CATALOG, each => each.productName).productId);
    const panel = createPanel();
    panel.showWorldMember(master, { ...CAPTION, prominentHeader: true });
    const shown = await readPanel();
    expect(shown).toEqual(expect.arrayContaining([art.name, '未进入战斗']));
    expect(shown.join()).toMatch(/ · 精品,.*造成普通攻击\d+%的伤害/);
    expect(lookOver().map(({ message }) => message)).toEqual([]);

    // The technique's id stays equipped, but without the skill both the card and the drawer have
    // to report that there is none to use.
    master.skills.wudao = 0;
    panel.tick(1);
    expect(await readPanel()).toEqual(expect.arrayContaining(['未装备神通', '未装备可用主动神通']));
  });
});
