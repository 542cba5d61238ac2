/*
 * Checks the busy marks by table, then drives three dispatch panels as a player would, tapping
 * named nodes and reading the texts and toasts on the screen. Before each panel test a war game is
 * started with two known cultivators and an explored neighbouring cell that is open to
 * negotiation. Several tests change member records directly to set up a case, so the order of
 * steps matters: a status set before a panel is shown shapes what it says, while one set after a
 * choice shows up only on confirming.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { refuse } from '../../../base/ActionResult';
import { ArrayPlateInstanceRepository } from '../../../catalogs/instances/ArrayPlateInstanceRepository';
import { ARRAY_PLATE_CATALOG } from '../../../catalogs/recipes/ArrayPlateCatalog';
import { GameTimeService } from '../../../core/time/GameTimeService';
import { ForceDiplomacyService } from '../../../diplomacy/ForceDiplomacyService';
import { listForceMembers } from '../../../diplomacy/wars/sides';
import { type GameNode, SceneDirector } from '../../../engine';
import type { CaveIncident } from '../../../events/caves/CaveIncident';
import { WorldCaveIncidentService } from '../../../events/caves/WorldCaveIncidentService';
import type { DiscipleRecord } from '../../../members/DiscipleRecord';
import { EconomyRepository } from '../../../sect/economy/EconomyRepository';
import { getBusyMark, getEnvoyBusyMark } from '../../../tasks/screens/dispatch/busyMarks';
import { TaskDispatchService } from '../../../tasks/TaskDispatchService';
import { TaskRepository } from '../../../tasks/TaskRepository';
import {
  addCultivator,
  currentSave,
  enterScene,
  findShown,
  play,
  readScreen,
  readToasts,
  tap,
} from '../../../testing';
import { getHomeCellId, idsOf, listFreeNeighbors, unwrap, waitForTask } from '../../../testing/teams';
import { getForceSeat, giveCell, listSectIds, startWarGame } from '../../../testing/wars';
import { DianjiangPlatformRepository } from '../../../training/deployment/DianjiangPlatformRepository';
import type { WorldCell } from '../../../world/cells/WorldCell';
import { WorldMapCellData } from '../../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../../world/forces/ForceCatalog';
import { ForceKnowledgeService } from '../../../world/forces/ForceKnowledgeService';
import { WorldExplorationCenter } from '../../conquest/WorldExplorationCenter';
import type { TeamPurpose } from './teamMissions';
import { WorldConquestDispatchPanel } from './WorldConquestDispatchPanel';
import { WorldExplorationDispatchPanel } from './WorldExplorationDispatchPanel';
import { WorldLocalNegotiationDispatchPanel } from './WorldLocalNegotiationDispatchPanel';

// Each row gives a refusal, the general mark and the envoy mark. The two differ on purpose: only
// the general one counts the 3 months of rest or names the garden, while an envoy with a task is
// simply away. The last row has a code without a mark of its own and gets the fallback in both.
it.each([
  [{ ...refuse('', 'injured'), restMonths: 3 }, '静养3月', '静养中'],
  [refuse('', 'task'), '任务中', '外出中'],
  [refuse('', 'gardening'), '药田中', '忙碌中'],
  [refuse('', 'secluded'), '闭关中', '闭关中'],
  [refuse('', 'woundedReturn'), '忙碌中', '忙碌中'],
])('shortens %o', (refusal, mark, envoyMark) => {
  expect([getBusyMark(refusal), getEnvoyBusyMark(refusal)]).toEqual([mark, envoyMark]);
});

describe('a dispatch panel', () => {
  let owner: GameNode;
  let cell: WorldCell;
  // Both stay undefined until beforeEach fills them, so they may be read only inside hooks and
  // tests.
  let [first, second]: DiscipleRecord[] = [];

  const pick = ({ id }: DiscipleRecord) => tap(`Member_${id}`);
  const readConfirm = () => readScreen('Confirm')[0];

  // The default target is evaluated at each call, so it is the cell that beforeEach has just
  // chosen. The fixed subject id matters only to cave and beast tide missions, because the other
  // two planners take no id.
  async function showTeamPanel(target = cell, purpose?: TeamPurpose): Promise<WorldConquestDispatchPanel> {
    const panel = new WorldConquestDispatchPanel(owner);
    panel.show(target, purpose, 'subject');
    await play();
    return panel;
  }

  // The cultivators are added before the scene is entered, and the owner is read after it, since
  // the panels need the scene that is then current. The neighbours are explored before one is
  // picked, so the chosen cell is explored whichever it turns out to be.
  beforeEach(async () => {
    await startWarGame();
    [first, second] = [addCultivator({ realm: 30 }), addCultivator({ realm: 29 })];
    await enterScene();
    owner = SceneDirector.scene!;
    const neighbors = listFreeNeighbors();
    for (const { id } of neighbors) WorldExplorationCenter.complete(id);
    cell = neighbors.find(({ id }) => !TaskDispatchService.getWorldLocalNegotiationUnavailableReason(id))!;
  });

  it('sends an explorer, and holds one pause however often it is shown', async () => {
    const target = WorldMapCellData.shared!.getCellById(currentSave().world.scoutedCellIds[0])!;
    const panel = new WorldExplorationDispatchPanel(owner);
    panel.show(target);
    // The second call comes before the first has been played out; one pause owner shows that the
    // clock isn't held twice.
    panel.show(target);
    await play();
    expect([GameTimeService.listPauseOwners().length, readConfirm()]).toEqual([1, '选择一名弟子']);
    // Confirming with nobody chosen must do nothing. The single task expected at the end would
    // fail if this tap had sent anyone.
    await tap('Confirm');
    await pick(first);
    // The months are read from the row while the panel is still open, then compared with the
    // toast, so the estimate and the actual task have to agree.
    const [, months] = /共(\d+)月/.exec(readScreen(`Member_${first.id}`).join())!;
    await tap('确认派遣');
    expect(readToasts().at(-1)).toMatch(new RegExp(`^已派遣${first.name}探索.+，预计共需 ${months} 月$`));
    expect([findShown('WorldExplorationDispatchPanel'), GameTimeService.isPauseRequested()]).toEqual([
      null,
      false,
    ]);
    expect(TaskRepository.listActive()).toMatchObject([{ locationId: target.id, discipleIds: [first.id] }]);
  });

  it('lets an envoy without money only intimidate', async () => {
    // With the treasury at 0, the approach selected at the start is too dear, while intimidation
    // asks for an offer of 0 and stays possible.
    EconomyRepository.spendLingShi(EconomyRepository.getLingShi());
    const panel = new WorldLocalNegotiationDispatchPanel(owner);
    panel.show(cell);
    await play();
    await pick(first);
    expect(readConfirm()).toBe('宗门灵石不足');
    expect((await tap('威 慑')).join()).toContain('无需携带灵石');
    await tap('确认派遣交涉');
    expect(TaskRepository.listActive()).toMatchObject([{ localNegotiationApproach: 'intimidate' }]);
    // The task just sent now occupies the cell, so show must give a toast and return before it
    // opens anything. That happens at once, which is why nothing is played before the check.
    panel.show(cell);
    expect([findShown('WorldLocalNegotiationDispatchPanel'), readToasts().at(-1)]).toEqual([
      null,
      '已有队伍正在处理该地块',
    ]);
  });

  it('sends a team with a plate, which is dropped with the last member', async () => {
    const plate = ARRAY_PLATE_CATALOG.find(each => each.formationClass === 'team')!;
    ArrayPlateInstanceRepository.create(plate.productId);
    await showTeamPanel();
    // Runs twice: the first plate is lost when the team is cleared, so member and plate have to be
    // chosen again before leaving.
    const equip = async () => {
      await pick(first);
      await tap('选择战阵');
      await tap('PlateOption');
    };
    await equip();
    expect(await tap('清空选择')).toEqual(
      expect.arrayContaining(['请先选择启阵成员', '队伍战阵\u3000未配置']),
    );
    await equip();
    await tap('确认出征（1人）');
    expect(TaskRepository.listActive()).toMatchObject([
      { sourceType: 'world_conquest', teamFormationTemplateId: plate.productId },
    ]);
  });

  it('says that a conquest keeps the team away', async () => {
    await showTeamPanel();
    expect(await pick(first)).toContain('得胜后全队就地驻守，主动召回才返宗');
  });

  it('counts all members of a force who are neither fallen nor injured', async () => {
    const [forceId] = listSectIds(1);
    ForceDiplomacyService.declareWar(forceId);
    giveCell(cell, forceId);
    // The first two are taken out of the count by their status, so the expected number is the
    // length of the rest.
    const [fallen, injured, ...others] = listForceMembers(forceId);
    fallen.status = 'fallen';
    injured.status = 'injured';
    await showTeamPanel();
    const strength = new RegExp(`^敌方可调 ${others.length}人 · 总战力 [\\d,]+ · 最高 .+ · 出征后主动布防$`);
    expect(await pick(first)).toContainEqual(expect.stringMatching(strength));
    // With the rest injured too, nobody can defend. A new panel is shown because the strength is
    // worked out when the mission is planned.
    for (const member of others) member.status = 'injured';
    await showTeamPanel();
    expect(readScreen()).toContain('敌方当前无人驻防 · 队伍抵达后直接占领');
  });

  it('says that a garrison can march on from the map', async () => {
    const garrison = unwrap(TaskDispatchService.dispatchWorldGarrison(getHomeCellId(), [first.id]));
    // The member has to have arrived: the text expected below is about a garrison in place, not a
    // team on its way.
    await waitForTask(garrison, 'working');
    await showTeamPanel();
    expect(readScreen(`Member_${first.id}`)).toContain('驻守在外 · 可在地图上点其队伍改派');
  });

  it('takes a preset whole, and forgets it when the team changes', async () => {
    const { presetId } = unwrap(
      DianjiangPlatformRepository.savePreset(null, '青锋', idsOf([first, second]), first.id),
    );
    await showTeamPanel(WorldMapCellData.shared!.getCellById(getHomeCellId())!, 'garrison');
    const choosePreset = async () => {
      await tap('点将台编队');
      await tap(`Preset_${presetId}`);
    };
    // The preset's name stands in the button only while the preset is the team. Picking one member
    // by hand starts a team of one instead of adding to the two.
    await choosePreset();
    expect(readConfirm()).toBe('确认驻守（青锋 · 2人）');
    await tap('个人选择');
    await pick(second);
    expect(readConfirm()).toBe('确认驻守（1人）');
    await choosePreset();

    // The injury comes after the preset was accepted, so it is caught on confirming. One of two
    // can go, and the team shrinks to that one. The second tap then sends the first member alone,
    // so nobody leaves without the player having seen the change.
    second.status = 'injured';
    expect(await tap('Confirm')).toContain(`可出征 1/2 · ${second.name}：静养中`);
    expect(readConfirm()).toBe('确认驻守（1人）');
    await tap('Confirm');
    expect(TaskRepository.listActive()).toMatchObject([
      { sourceType: 'world_garrison', discipleIds: [first.id] },
    ]);
  });

  it('limits a cave team to five', async () => {
    // The planner refuses a cave whose status isn't protected, so the stub supplies that status.
    vi.spyOn(WorldCaveIncidentService, 'getById').mockReturnValue({
      name: '洞府',
      status: 'protected',
    } as CaveIncident);
    await showTeamPanel(cell, 'cave');
    await tap('全选可用');
    // Index 5 is the sixth available member. Five are already selected, so this tap must leave the
    // count alone and give the reason.
    await pick(TaskDispatchService.listAvailableMembers()[5]);
    expect([readConfirm(), readToasts().at(-1)]).toEqual([
      '确认前往（5人）',
      '洞府探险每宗最多派遣 5 名成员',
    ]);
  });

  it('refuses an unfit target, and opens for a force only at war', async () => {
    const [forceId] = listSectIds(3);
    const seat = getForceSeat(forceId);
    // Each showing is awaited in turn, so the last four toasts stand in the order of the purposes.
    // The seat fails all four: no war, not our own land, no such cave and no such beast group.
    for (const purpose of ['conquest', 'garrison', 'cave', 'beast_tide'] as const)
      await showTeamPanel(seat, purpose);
    expect(findShown('WorldConquestDispatchPanel')).toBeNull();
    expect(readToasts().slice(-4)).toEqual([
      `尚未向${getForceDefinition(forceId)!.name}宣战`,
      '只能向本宗领地派遣驻守队伍',
      '这座洞府已经无法派队加入',
      '这支兽群已经离开当前位置，无法继续阻击',
    ]);
    // War removes the conquest refusal. The same seat then opens, and with its members injured it
    // reads as undefended.
    ForceDiplomacyService.declareWar(forceId);
    for (const { disciple } of ForceKnowledgeService.getForceMembers(forceId)) disciple.status = 'injured';
    await showTeamPanel(seat);
    expect(readScreen()).toContain('敌方当前无人驻防 · 队伍抵达后直接占领');
  });
});
