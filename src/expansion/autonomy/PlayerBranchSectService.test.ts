/*
 * Plays short games and checks what the branch sects and the headquarters' presets do on their
 * own. A test builds a sect, gives its members to a branch or a preset, places wolves, beasts or
 * an army on the map, and runs an evaluation pass. It then reads the outcome from the task list,
 * the stored preset or branch, and the members' own records. Those records are live objects that
 * the helpers change in place, so the setup has to be finished before the pass that should see it.
 * Spies replace a collaborator where a refusal or a failure has to be forced.
 */
import { describe, expect, test, vi } from 'vitest';
import { refuse } from '../../base/ActionResult';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldNpcWarfareService } from '../../diplomacy/WorldNpcWarfareService';
import { listForceMembers } from '../../diplomacy/wars/sides';
import { WorldBeastTideService } from '../../events/beast_tides/WorldBeastTideService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { TaskRepository } from '../../tasks/TaskRepository';
import { addRecruit, currentSave, passMonths, readToasts, reloadGame } from '../../testing';
import { placeHerd } from '../../testing/events/beastTides';
import { startStoredGame } from '../../testing/headless';
import { startSectOfTravellers } from '../../testing/journeys';
import { getSaveText } from '../../testing/saves';
import {
  addAutonomousBranch,
  addAutonomousPreset,
  getStoredBranch,
  runAutonomy,
} from '../../testing/tasks/autonomy';
import { getHomeCellId, idsOf, listFreeNeighbors, playUntil, unwrap, waitForTask } from '../../testing/teams';
import { loseCell } from '../../testing/territory';
import { giveCell, listSectIds, sendArmy, startWarGame } from '../../testing/wars';
import { DianjiangPlatformRepository as Platform } from '../../training/deployment/DianjiangPlatformRepository';
import { CellNet } from '../../world/cells/CellNet';
import { PLAYER_OWNER, type WorldCell } from '../../world/cells/WorldCell';
import { WorldMapCellData } from '../../world/cells/WorldMapCellData';
import { getForceDefinition } from '../../world/forces/ForceCatalog';
import { WorldNpcGenerator } from '../../world/groups/WorldNpcGenerator';
import { WorldExplorationCenter } from '../conquest/WorldExplorationCenter';
import { getDiscipleExploration } from '../conquest/WorldExplorationRules';
import type { BranchSwitch } from '../territory/TerritoryBuildingRecord';
import { WorldTerritoryBuildingService as Buildings } from '../territory/WorldTerritoryBuildingService';
import { PlayerBranchSectService } from './PlayerBranchSectService';

/**
 * The default duties of a test branch. Tests that need a quieter branch pass a shorter list, or an
 * empty one when no duty should send anybody out.
 */
const ALL_DUTIES: BranchSwitch[] = [
  'branchDefenseEnabled',
  'branchExplorationEnabled',
  'branchConquestEnabled',
];

const now = () => GameTimeService.totalMonths;
const getPreset = (id: string) => Platform.getPreset(id)!;
/**
 * Looks the stored branch up again on each call, so the status reflects the latest pass and not an
 * earlier snapshot.
 */
const getStatus = (id: string) => PlayerBranchSectService.getRuntimeStatus(getStoredBranch(id));
const getHomeCell = () => WorldMapCellData.shared!.getCellById(getHomeCellId())!;

/**
 * Changes the given records themselves and returns them in the same order. Realm 30 beats the
 * low-realm wolves used below, and the long lifespan keeps members from dying of age while months
 * are played.
 */
function strengthen(members: DiscipleRecord[], realm = 30): DiscipleRecord[] {
  return members.map(member => Object.assign(member, { realm, realmCeiling: 89, lifespan: 5000 }));
}

const startSect = async (count: number) => strengthen(await startSectOfTravellers(count));

/**
 * Takes the last free neighbour for the branch, because the tests pick their targets from the
 * front of that list. The cell becomes the player's before the branch is put on it.
 */
function addBranch(members: DiscipleRecord[], duties = ALL_DUTIES): { id: string; cell: WorldCell } {
  const cell = listFreeNeighbors().at(-1)!;
  giveCell(cell, PLAYER_OWNER);
  return { id: addAutonomousBranch(cell, members, duties), cell };
}

/** Reveals a cell that is held by wolves of these realms. */
function addController(cell: WorldCell, realms: number[]): DiscipleRecord[] {
  // Has to come before the members are replaced below, since that assignment needs an existing
  // controller entry for the cell.
  WorldExplorationCenter.complete(cell.id);
  // The index keeps the ids of one cell's wolves apart: realms [3, 3] give two wolves whose ids
  // end in :0 and :1.
  const wolves = realms.map(
    (realm, i) =>
      WorldNpcGenerator.createBeastTideCombatMember(cell.id, `${cell.id}:${i}`, realm, '狼', false)!,
  );
  // Replaces the whole garrison, so the cell's strength depends on nothing but the realms that the
  // test asked for.
  currentSave().world.localControllers[cell.id].members = wolves;
  return wolves.map(({ disciple }) => disciple);
}

/**
 * The default power is low enough for a single strengthened member to answer. A test that wants a
 * hopeless fight passes a huge value instead.
 */
const startTide = (cell: WorldCell, combatPower = 10) => placeHerd(cell, { combatPower });

/**
 * Gives explorers somewhere to go. The list is replaced and not extended, so the free neighbours
 * at the time of the call are the scouted cells.
 */
function scoutNeighbors(): void {
  currentSave().world.scoutedCellIds = listFreeNeighbors().map(({ id }) => id);
}

describe('conquests', () => {
  test('a preset takes the weakest cell that it can beat, comes home and rests', async () => {
    const members = await startSect(2);
    const [strong, hurt, weak] = listFreeNeighbors();
    // Three candidates: two wolves of realm 3, one injured wolf of realm 1, and one healthy wolf
    // of realm 2. The injured wolf's cell is passed over despite its lowest realm, so the expected
    // target is the third cell.
    addController(strong, [3, 3]);
    addController(hurt, [1])[0].status = 'injured';
    addController(weak, [2]);
    const id = addAutonomousPreset(members, { conquer: true });
    runAutonomy();
    const [task] = TaskRepository.listActive();
    expect(task).toMatchObject({ locationId: weak.id, title: `第1编队·征服·${task.locationName}` });
    expect(getPreset(id)).toMatchObject({ activeAutonomousTaskId: task.id, autonomousStatus: '征服行动中' });

    // The status changes to resting once the team is back, so the conquest and the way home are
    // both over when the next checks run.
    await playUntil(() => getPreset(id).autonomousStatus === '返宗休整');
    expect(weak.owner).toBe(PLAYER_OWNER);
    // now() is read after the return, so the six months of rest count from the homecoming and not
    // from the departure.
    expect(getPreset(id)).toMatchObject({
      activeAutonomousTaskId: null,
      nextAutonomousDecisionAtMonth: now() + 6,
    });
  });

  // Each row gives the expected status, the realm of the wolf next door, a change to the second
  // member, and extra preset settings. A realm 60 wolf is too strong for two members of realm 30;
  // in the other rows the wolf is beatable and the team itself is the obstacle.
  test.each([
    ['范围内暂无可行动目标', 60, {}, {}],
    ['等待成员就绪', 1, { status: 'injured' }, {}],
    ['尚未设置编队战阵', 1, {}, { useFormation: true }],
  ])('a preset stays at home and says %s', async (status, realm, condition, settings) => {
    const members = await startSect(2);
    // One of the two members is changed, which shows that a single unready member holds back the
    // whole team.
    Object.assign(members[1], condition);
    addController(listFreeNeighbors()[0], [realm]);
    const id = addAutonomousPreset(members, { conquer: true, ...settings });
    runAutonomy();
    expect(TaskRepository.listActive()).toEqual([]);
    // Staying at home also uses up the decision: the next one is due six months later, just as
    // after a finished conquest.
    expect(getPreset(id)).toMatchObject({
      autonomousStatus: status,
      nextAutonomousDecisionAtMonth: now() + 6,
    });
  });

  test('presets choose before branches, and a branch team returns to its branch', async () => {
    const [a, b, c] = await startSect(3);
    // The branch is created before the preset, so the order of creation can't explain why the
    // preset chooses first.
    const { id } = addBranch([a, b], ['branchConquestEnabled']);
    const [weakest, next] = listFreeNeighbors();
    // Both sides could beat the realm 1 wolf. The preset takes that cell, which leaves the branch
    // the one with two wolves of realm 2.
    addController(weakest, [1]);
    addController(next, [2, 2]);
    const presetId = addAutonomousPreset([c], { conquer: true });
    runAutonomy();
    const tasks = TaskRepository.getActiveRuntimeView();
    // The order of the entries matters here: the preset's task is listed ahead of the branch's.
    expect(tasks).toMatchObject([
      { locationId: weakest.id, headquartersPresetId: presetId },
      { locationId: next.id, branchSectBuildingId: id, discipleIds: idsOf([a, b]) },
    ]);
    // While the team is out there is no countdown to a next decision, and both members still count
    // as stationed.
    expect(getStatus(id)).toMatchObject({
      statusText: '征服行动中',
      nextDecisionMonths: null,
      stationedCount: 2,
    });

    // The branch drops its link to the task when the team is back, so this waits for the whole
    // journey.
    await playUntil(() => !getStoredBranch(id).activeAutonomousTaskId);
    // The team's location is the branch's name and not the headquarters, although the conquered
    // cell now belongs to the player.
    expect([next.owner, a.currentTask, a.location]).toEqual([
      PLAYER_OWNER,
      null,
      getStoredBranch(id).branchName,
    ]);
    expect(getStatus(id)).toMatchObject({ statusText: '休整中', nextDecisionMonths: 6 });
  });

  test('a refused branch team is left as it was', async () => {
    const [member] = await startSect(1);
    const { id } = addBranch([member], ['branchConquestEnabled']);
    addController(listFreeNeighbors()[0], [1]);
    // A status other than idle makes it visible if the refused order leaves the member changed.
    member.status = 'cultivating';
    // Forces the refusal at the moment of departure, after the target and the team have been
    // chosen.
    const redirect = vi.spyOn(TaskDispatchService, 'redirectWorldTeam').mockReturnValue(refuse('no'));
    runAutonomy();
    const { branchName, nextAutonomousDecisionAtMonth } = getStoredBranch(id);
    // Proves that the pass got as far as the order. Without this check the test would also pass if
    // no target had been found.
    expect(redirect).toHaveBeenCalledOnce();
    expect(member).toMatchObject({ status: 'cultivating', currentTask: null, location: branchName });
    // No task remains, and the refusal still costs the usual six months, so the branch doesn't
    // repeat the order in the next pass.
    expect([TaskRepository.listActive(), nextAutonomousDecisionAtMonth]).toEqual([[], now() + 6]);
  });
});

describe('explorations', () => {
  test('a preset sends its best ready explorers, to different cells and three at most', async () => {
    const members = await startSect(5);
    // Sorts a copy with the best explorer first. The injured leader is then skipped, so ranks two
    // to four are expected to go and rank five stays at home.
    const ranked = members.toSorted((a, b) => getDiscipleExploration(b) - getDiscipleExploration(a));
    ranked[0].status = 'injured';
    scoutNeighbors();
    const id = addAutonomousPreset(members, { explore: true });
    runAutonomy();
    // The second pass in the same month sends nobody, because the first one has already moved the
    // exploration schedule on.
    runAutonomy();
    expect(TaskRepository.listActive()).toHaveLength(1);
    // Each round makes the schedule due again. With the explorer who is already out, that is four
    // chances for three places, so the last round has to meet the limit.
    for (let attempts = 0; attempts < 3; attempts++) {
      Platform.updateExplorationSchedule(id, now());
      runAutonomy();
    }
    const tasks = TaskRepository.getActiveRuntimeView();
    // Compares the order too: the explorers leave one at a time, from the best ready one
    // downwards.
    expect(tasks.flatMap(task => task.discipleIds)).toEqual(idsOf(ranked.slice(1, 4)));
    expect(new Set(tasks.map(task => task.locationId)).size).toBe(3);
    // Explorations show in the status but don't occupy the preset's single task link, which stays
    // empty.
    expect(getPreset(id)).toMatchObject({ autonomousStatus: '探索行动中', activeAutonomousTaskId: null });
  });

  test("a branch's explorer holds back its conquests but not its defence", async () => {
    const [explorer, guard] = await startSect(2);
    const { id, cell } = addBranch([explorer, guard]);
    scoutNeighbors();
    runAutonomy();
    // One of the two members is out, so one is left for other duties.
    expect(getStatus(id)).toMatchObject({ statusText: '探索在外 1 人', availableMemberCount: 1 });
    addController(listFreeNeighbors()[0], [1]);
    // Makes the branch's decision due now. Otherwise the guard could be staying at home just
    // because the waiting time hasn't run out.
    Buildings.updateBranchAutonomousState(id, { nextDecisionAtMonth: now() });
    runAutonomy();
    expect(guard.currentTask).toBeNull();
    // The beasts stand on the branch's own cell. The same guard who was kept from the conquest is
    // now sent out.
    startTide(cell);
    runAutonomy();
    expect(getStatus(id)).toMatchObject({
      statusText: '防卫行动中',
      activeTask: { discipleIds: [guard.id] },
    });
  });
});

describe('threats', () => {
  // Both sides are able to defend, and the beasts stand either on the branch's cell or on the home
  // cell. The single expected task shows that the farther side doesn't set out as well.
  test.each(['branch', 'headquarters'])('the %s answers the beasts that are nearer to it', async nearer => {
    const [a, b] = await startSect(2);
    const { cell } = addBranch([a]);
    addAutonomousPreset([b], { defend: true });
    startTide(nearer === 'branch' ? cell : getHomeCell());
    runAutonomy();
    expect(TaskRepository.listActive()).toMatchObject([{ discipleIds: [(nearer === 'branch' ? a : b).id] }]);
  });

  test('an enemy that is too strong keeps those who defend at home, and only them', async () => {
    const [a, b, c] = await startSect(3);
    const { id, cell } = addBranch([a]);
    const guards = addAutonomousPreset([b], { defend: true, conquer: true });
    const raiders = addAutonomousPreset([c], { conquer: true });
    // Two beatable cells leave a target for the guards even after the raiders have taken one, so a
    // lack of targets can't be why they stay.
    for (const neighbor of listFreeNeighbors().slice(0, 2)) addController(neighbor, [1]);
    // No team can match this power, so the defence is put off and no defender leaves.
    startTide(cell, 1e12);
    runAutonomy();
    expect(TaskRepository.listActive()).toMatchObject([{ headquartersPresetId: raiders }]);
    // The reason fills the first line of the status, and further text follows the line break.
    expect(getPreset(guards).autonomousStatus).toMatch(/^自动防御暂缓：总战力不足\n/);
    expect(getStatus(id)).toMatchObject({
      explorationStatus: '探索在外 0/3 人 · 领地受威胁，暂停探索',
      nextDecisionMonths: 6,
    });
  });

  test('beasts out of range are neither measured nor a reason to stay at home', async () => {
    const id = addAutonomousPreset(await startSect(1), { defend: true, conquer: true });
    addController(listFreeNeighbors()[0], [1]);
    const steps = CellNet.of(WorldMapCellData.shared!.getCells()).walkFrom([getHomeCell()]);
    // Walks outwards from the home cell and takes the first cell at distance 16, which lies
    // outside the range of defence.
    startTide([...steps].find(([, distance]) => distance === 16)![0]);
    // This spy counts calls and leaves the real method in place, so the pass itself isn't
    // affected.
    const getMembers = vi.spyOn(WorldBeastTideService, 'getGroupMembers');
    runAutonomy();
    expect(getPreset(id).autonomousStatus).toBe('征服行动中');
    expect(getMembers).not.toHaveBeenCalled();
  });

  // Starts a war in which an army marches on a branch's cell. The branch exists in both cases; the
  // source decides whether the two strong members belong to it or to a defending preset, in which
  // case the branch is empty.
  async function startInvasion(source: 'branch' | 'preset') {
    await startWarGame();
    const members = strengthen([addRecruit({ seed: 1 }), addRecruit({ seed: 2 })], 70);
    const { id, cell } = addBranch(source === 'branch' ? members : []);
    const presetId = source === 'preset' ? addAutonomousPreset(members, { defend: true }) : '';
    const attackerId = listSectIds(1, 12).at(-1)!;
    // The attackers become very weak, so two members of realm 70 are sure to be judged strong
    // enough.
    for (const member of listForceMembers(attackerId)) member.realm = 1;
    // Nine months until arrival leave time for a team to get there first, and the battle is
    // decided two months after that.
    const war = Object.assign(sendArmy(attackerId, cell), {
      arrivalAtMonth: now() + 9,
      resolveAtMonth: now() + 11,
    });
    return { id, presetId, members, war };
  }

  test.each(['branch', 'preset'] as const)(
    "a %s holds a branch's cell until the invasion ends",
    async source => {
      const { members, war } = await startInvasion(source);
      runAutonomy();
      // The war itself records which task defends the branch, so the test finds the team through
      // it.
      const task = TaskRepository.getActiveById(war.branchDefenseTaskId)!;
      expect(task.title).toContain(source === 'branch' ? '分舵驰援·' : '·领地防御·');
      // One month more than the way out takes. The team has arrived by then and is expected to
      // stay at work.
      await passMonths(task.outboundMonths + 1);
      expect(TaskRepository.listActive()).toMatchObject([{ id: task.id, status: 'working' }]);
      // Ending the war doesn't bring the team home by itself. The next pass recalls defenders
      // whose threat is over.
      war.status = 'cancelled';
      runAutonomy();
      await waitForTask(task);
      expect(members.map(({ currentTask }) => currentTask)).toEqual([null, null]);
    },
  );

  test.each(['branch', 'preset'] as const)(
    'a %s comes to the aid of a garrison that is too weak, and only then',
    async source => {
      // A guard of realm 1 can't hold the cell and needs help, while one of realm 80 can. Each
      // round starts a new game, so nothing carries over from the first.
      for (const realm of [1, 80]) {
        const { war } = await startInvasion(source);
        const guard = addRecruit({ seed: 3 });
        strengthen([guard], realm);
        const garrison = unwrap(TaskDispatchService.dispatchWorldGarrison(war.targetCellId, [guard.id]));
        runAutonomy();
        // Leaves out the garrison's own task by identity, so what remains are the teams that the
        // pass sent.
        const defenders = TaskRepository.listActive().filter(task => task !== garrison);
        expect(defenders.map(({ id }) => id)).toEqual(realm === 1 ? [war.branchDefenseTaskId] : []);
      }
    },
  );

  test('a branch that loses its own cell sends the garrison to the headquarters', async () => {
    const { members, war } = await startInvasion('branch');
    runAutonomy();
    // Makes sure that a defence is really under way before the cell is lost.
    expect(war.branchDefenseTaskId).toBeDefined();
    loseCell(WorldMapCellData.shared!.getCellById(war.targetCellId)!);
    await passMonths(1);
    expect(readToasts()).toContain(`${war.targetCellName}已经失守，驻守队伍撤返宗门`);
    // Both are still on the road after a month, and their destination is the headquarters because
    // the branch's cell is gone.
    expect(members.map(({ location }) => location)).toEqual(['返回总驻地', '返回总驻地']);
  });

  test('a preset that would come late stays, and one that the war refuses is recalled', async () => {
    const { presetId, members, war } = await startInvasion('preset');
    const { outboundMonths } = TaskDispatchService.estimateRoundTripMonths(war.targetCellId, members)!;
    // The team would arrive a tenth of a month after the enemy. If the way out took 3 months, the
    // army would be there after 2.9.
    war.arrivalAtMonth = now() + outboundMonths - 0.1;
    runAutonomy();
    expect(getPreset(presetId).autonomousStatus).toBe('无法在敌军抵达前赶到');
    // Puts the enemy's arrival level with the team's, which is just early enough for the team to
    // be sent.
    war.arrivalAtMonth += 0.1;
    // The war turns the defenders down after they were dispatched, so the expected result is a
    // recall that leaves both without a task.
    const assign = vi.spyOn(WorldNpcWarfareService, 'assignPlayerHeadquartersDefense').mockReturnValue(false);
    runAutonomy();
    expect(assign).toHaveBeenCalledOnce();
    expect(members.map(({ currentTask }) => currentTask)).toEqual([null, null]);
  });
});

describe('a branch', () => {
  test('loses stale links and its fallen, and gets back members who are out without a task', async () => {
    const [stray, fallen] = await startSect(2);
    // Without duties the pass has no reason to send anybody, so the changes below come from
    // tidying up the branch.
    const { id } = addBranch([stray, fallen], []);
    // This id matches no task, like a link that has outlived its commission.
    Buildings.updateBranchAutonomousState(id, { activeTaskId: 'gone' });
    stray.status = 'out';
    DiscipleRepository.markFallen(fallen.id);
    runAutonomy();
    const branch = getStoredBranch(id);
    // The stale link is cleared and the branch rests for six months, as it would after a real
    // task.
    expect([branch.activeAutonomousTaskId, branch.nextAutonomousDecisionAtMonth]).toEqual([
      undefined,
      now() + 6,
    ]);
    expect(branch.stationedMemberRosterIndices).toHaveLength(1);
    expect(stray).toMatchObject({ status: 'idle', location: branch.branchName });
  });

  test('does nothing while it relocates', async () => {
    const { id, cell } = addBranch(await startSect(1));
    const move = { targetCellId: 'far', targetName: '远山', targetAura: 1, startedAtMonth: now() };
    getStoredBranch(id).relocation = { ...move, completesAtMonth: now() + 4 };
    // Gives the branch both something to explore and something to defend, so its idleness comes
    // from the move alone.
    scoutNeighbors();
    startTide(cell);
    runAutonomy();
    expect(TaskRepository.listActive()).toEqual([]);
    // The remaining time is 4 months because the move ends at now() + 4, and the stationed member
    // isn't available meanwhile.
    expect(getStatus(id)).toMatchObject({
      statusText: '迁移中 · 余4个月',
      explorationStatus: '全体驻守成员随分舵迁往远山，迁移期间暂停自主行动。',
      availableMemberCount: 0,
    });
  });

  test('is destroyed when its cell is lost', async () => {
    const [member] = await startSect(1);
    const { id, cell } = addBranch([member], []);
    // Read now because the record is gone by the time the message is checked.
    const { branchName } = getStoredBranch(id);
    // A pass over a cell that is still the player's leaves the branch alone, so the later loss
    // must come from the change of owner.
    runAutonomy();
    expect(Buildings.getBranchById(id)).not.toBeNull();
    const [conqueror] = listSectIds(8);
    giveCell(cell, conqueror);
    runAutonomy();
    expect(Buildings.getBranchById(id)).toBeNull();
    const { name } = getForceDefinition(conqueror)!;
    expect(readToasts()).toContain(`${branchName}已被${name}覆灭，1名成员已启程返回总驻地`);
    // The survivor travels home as a commission of its own, so the location is checked after that
    // task has ended.
    await playUntil(() => member.currentTask === null);
    expect(member.location).toBe('宗门驻地');
  });

  test('survives being loaded after another game, in the middle of a pass, and goes on acting', async () => {
    const members = await startSect(1);
    // Two saves of the same sect: this one from before the branch was founded, and a later one
    // that includes it.
    const otherGame = getSaveText();
    const { id } = addBranch(members, ['branchExplorationEnabled']);
    scoutNeighbors();
    const withBranch = getSaveText();
    // Leaves a pass under way while another game is loaded. The driver keeps its flags per save,
    // so the interrupted pass must not block later ones.
    PlayerBranchSectService.requestImmediateEvaluation();
    await startStoredGame(otherGame, { land: true });
    await startStoredGame(withBranch);
    await passMonths(1);
    // The other game has no branch on that cell. If its map or records leaked into this one, the
    // branch would be taken for lost.
    expect(Buildings.getBranchById(id)).not.toBeNull();
    await startStoredGame(withBranch, { land: true });
    await passMonths(1);
    // A last round trip through the save, after which the explorer sent in the month before must
    // still be counted.
    await reloadGame();
    expect(getStatus(id).statusText).toBe('探索在外 1 人');
  });
});

test('a pass that fails is logged, and the next month tries again', async () => {
  addAutonomousPreset(await startSect(1), { explore: true });
  scoutNeighbors();
  // Keeps the expected error out of the test output and counts it at the same time.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Fails once, so the following pass uses the real method again.
  vi.spyOn(Platform, 'updateExplorationSchedule').mockImplementationOnce(() => {
    throw new Error('broken');
  });
  GameTimeService.finishMonthSettlementImmediately();
  // The error was caught and logged once, and no exploration is left behind by the failed pass.
  expect([log.mock.calls.length, TaskRepository.listActive().length]).toEqual([1, 0]);
  // The passing month requests a new pass. This works because the driver is released even after an
  // error.
  await passMonths(1);
  expect(TaskRepository.listActive()).toHaveLength(1);
});
