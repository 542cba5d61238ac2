/*
 * Plays training journeys from start to finish in a headless game and checks what the player is
 * left with: member state, reports, toasts and saved data. The helpers found a sect, put members
 * on the road and let months pass. Many tests then write straight into the journey or the save, to
 * reach at once a state that ordinary play would bring about late or rarely. The groups follow a
 * journey from departure to return, then cover failures that must not block a month, and saves
 * that are reloaded or damaged.
 */
import { describe, expect, test, vi } from 'vitest';
import { InventoryRepository } from '../../catalogs/items/InventoryRepository';
import { GameTimeService } from '../../core/time/GameTimeService';
import { WorldTerritoryBuildingService } from '../../expansion/territory/WorldTerritoryBuildingService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { currentSave, passMonths, play, readToasts, reloadGame } from '../../testing';
import { startStoredGame } from '../../testing/headless';
import { sendOnJourney, startSectOfTravellers } from '../../testing/journeys';
import { getSaveText } from '../../testing/saves';
import { listFreeNeighbors } from '../../testing/teams';
import { foundBranch } from '../../testing/territory';
import { getCellPoint } from '../../world/cells/cellLookup';
import { listForces } from '../../world/forces/ForceCatalog';
import { DiscipleTrainingService as Journeys } from './DiscipleTrainingService';
import type { TrainingJourneyReport } from './TrainingJourney';
import { stopAt } from './travel/legs';

const HERB = 'hemostatic_grass';

/**
 * The assertion holds only once a report exists, so call it after the member has returned or
 * fallen.
 */
const getReport = ({ id }: DiscipleRecord) => Journeys.getProgress(id).report!;
const getTitles = ({ logs }: { logs: { title: string }[] }) => logs.map(({ title }) => title);
/**
 * Forces of level 8 and above are the ones whose land the tests below expect travellers to avoid.
 */
const getStrongForceId = () => listForces().find(({ level }) => level >= 8)!.id;

async function waitForReturn({ id }: DiscipleRecord): Promise<void> {
  // The longest plan is 10 years, or 120 months. The limit of 130 leaves some time for the way
  // home and lets a stuck journey fail in an assertion instead of looping on.
  for (let months = 0; Journeys.getJourney(id) && months < 130; months++) await passMonths(1);
}

describe('setting out', () => {
  test('refusals leave the member as it was', async () => {
    const [member] = await startSectOfTravellers(1);
    // Each case spoils a single field, so the reason must come from that field alone.
    const cases: [Partial<DiscipleRecord>, string][] = [
      [{ age: 17 }, '年满18岁才能独自历练'],
      [{ injuredUntilMonth: 99 }, '请先等伤势恢复再外出历练'],
      [{ status: 'training' }, '请先完成当前行动或疗伤'],
      [{ currentTask: 'task_1' }, '该成员正在执行任务或生产'],
      [{ pendingGongfaId: 'other' }, '请先完成内功转修'],
    ];
    // A shallow copy is enough to put back the plain fields that the cases overwrite, and it
    // serves as the expected state at the end.
    const before = { ...member };
    for (const [fields, reason] of cases) {
      Object.assign(member, fields);
      expect(Journeys.start(member.id, 'wudao', 3)).toMatchObject({ ok: false, reason });
      Object.assign(member, before);
    }
    // The cast gets a length past the compiler that is not among the planned 3, 5 and 10 years.
    expect(Journeys.start(member.id, 'wudao', 4 as 3)).toMatchObject({ reason: '历练计划无效' });

    // The master is sent off first, because the mock below puts every cell centre far out of reach
    // and would leave him without a destination too.
    const { land } = sendOnJourney(DiscipleRepository.getSectMaster()!);
    vi.spyOn(land.cells, 'getCellCenter').mockReturnValue({ 0: 1e6, 1: 1e6 } as never);
    expect(Journeys.start(member.id, 'wudao', 3)).toMatchObject({
      reason: '暂未找到能在年限内安全往返的历练地点',
    });
    // Holds for all refusals above: none of them may leave a trace on the member.
    expect(member).toEqual(before);
    expect(Journeys.getJourney(member.id)).toBeNull();
  });

  test('a batch runs while the clock stands, skips with reasons and survives a reload', async () => {
    const [first, child, last] = await startSectOfTravellers(3);
    child.age = 12;
    // The first member is listed twice. The toast below counts 2 departures and 1 skip, so the
    // repetition is dropped without being counted as skipped.
    Journeys.enqueueDispatch([first.id, child.id, first.id, last.id], 'dandao', 5);
    expect(Journeys.getStartBlockReason(last.id)).toBe('该成员已在待派遣名单中');
    // Nobody is left to add, since the only member named is already waiting.
    expect(Journeys.enqueueDispatch([last.id], 'dandao', 5).ok).toBe(false);
    await play(0.05);
    // Reloading after a brief stretch of play means that the rest of the batch has to come from
    // the save, and yet the toast must sum up the whole batch.
    await reloadGame();
    await play(1);
    expect(readToasts()).toContain('批量历练：已出发2人，跳过1人；年满18岁才能独自历练');
    // The member who was skipped uses up no journey number.
    expect(Journeys.listActive().map(({ id, memberId }) => [id, memberId])).toEqual([
      ['training_1', first.id],
      ['training_2', last.id],
    ]);

    Journeys.enqueueDispatch([child.id], 'dandao', 5);
    // Cancelling comes before any time passes, so the child counts as cancelled and not as skipped
    // for its age.
    expect(Journeys.cancelQueuedDispatches()).toBe(1);
    expect(readToasts().at(-1)).toBe('批量历练：已出发0人，跳过0人，取消1人');
  });
});

describe('coming home', () => {
  test('full journeys end on time, with growth up to the limit, the bag and one shared toast', async () => {
    const members = await startSectOfTravellers(5);
    const [member] = members;
    // All five set out, but the details are checked on the journey of the first.
    const [{ journey }] = members.map(each => sendOnJourney(each, 'fulu'));
    // Pushes the events beyond the end of the journey, so that their rewards cannot blur the
    // expected growth.
    for (const each of Journeys.listActive()) each.nextEventMonth = 999;
    journey.items[HERB] = 2;
    // A target of 15 meets a total limit of 10 for the realm, of which 4 are already used: 10 - 4
    // leaves the 6 points expected below.
    journey.normalGrowthTarget = 15;
    Journeys.getProgress(member.id).gained.fulu = 4;
    const { fulu } = member.skills;
    // Stops one month short of the 3 years, so that the spy sees the 36th month, in which the bag
    // is unpacked.
    await passMonths(35);
    const add = vi.spyOn(InventoryRepository, 'add');
    await passMonths(1);

    expect(member).toMatchObject({ status: 'cultivating', currentTask: null, location: '宗门' });
    expect(member.skills.fulu).toBe(fulu + 6);
    expect(add).toHaveBeenCalledWith(HERB, 2);
    expect(getReport(member)).toMatchObject({
      outcome: '平安返宗',
      returnReason: 'scheduled',
      gains: { fulu: 6 },
    });
    expect(getReport(member).logs.at(-2)!.text).toBe(
      '完成3年历练，符箓提升6点（受当前境界10点累计额度或500点属性上限限制）；奇遇加成另计。',
    );
    // Five members return in the same month, and the filter must find a single toast that speaks
    // for all of them.
    expect(readToasts().filter(text => text.includes('历练归来'))).toEqual([
      expect.stringContaining('等5名弟子'),
    ]);
  });

  test('a recall turns home from the spot, follows a moved headquarters and earns no growth', async () => {
    const [member] = await startSectOfTravellers(1);
    const { journey, land } = sendOnJourney(member);
    await passMonths(3);
    // Read before the recall, because the recall makes this very point the new origin.
    const position = Journeys.position(journey);
    Journeys.recall(member.id);
    expect(journey.origin).toEqual(position);
    // The headquarters moves after the way home was set, so the journey has to be redirected while
    // it is under way.
    currentSave().world.playerHeadquartersMapPoint = { x: land.home.x + 50, y: land.home.y };
    await waitForReturn(member);
    expect(getReport(member)).toMatchObject({ returnReason: 'summoned', gains: {} });
    // The first entry, the departure, is left out.
    expect(getTitles(getReport(member)).slice(1)).toEqual([
      '宗门召回',
      '奉召归宗',
      '移驻改道',
      '历练年限',
      '历练中止',
      '奉召归宗',
    ]);
  });

  test('a member of a branch sect sets out from there and returns there, unless he has left it', async () => {
    const members = await startSectOfTravellers(2);
    const [stays, leaves] = members;
    const branch = foundBranch(listFreeNeighbors().at(-1)!, members);
    const home = getCellPoint(branch.cellId)!;
    const journeys = members.map(member => sendOnJourney(member).journey);
    // Both are stationed at the branch, so it is their starting point in place of the
    // headquarters.
    expect(journeys.map(({ origin }) => origin)).toEqual([home, home]);
    expect(journeys[0].logs[0].text).toContain(`从${branch.branchName}出发`);
    await passMonths(3);
    for (const { id } of members) Journeys.recall(id);
    expect(journeys.map(({ destination }) => destination)).toEqual([home, home]);
    // Only the first stays on the list. The second loses his post after the recall had already
    // sent him to the branch, so the change must be noticed on the road.
    WorldTerritoryBuildingService.setBranchStationedMembers(branch.id, [
      DiscipleRepository.getRosterIndex(stays.id)!,
    ]);
    await waitForReturn(stays);
    await waitForReturn(leaves);
    expect([stays.location, leaves.location]).toEqual([branch.branchName, '宗门']);
    expect(getReport(leaves).logs.map(({ text }) => text)).toContain(
      `已不再驻守${branch.branchName}，改道返宗。`,
    );
  });

  test('an injury on the road sends the member home: out until then, and healed by its months', async () => {
    const [slow, quick] = await startSectOfTravellers(2);
    for (const member of [slow, quick]) sendOnJourney(member);
    // 100 months outlast the way home, while the 2 months of the other member run out during it.
    // This tells an injury that is brought home from one that heals on the road.
    Object.assign(slow, { injuredUntilMonth: 100, injuryRecoveryMonths: 100, currentHp: 0 });
    Object.assign(quick, { injuredUntilMonth: 2, injuryRecoveryMonths: 2, currentHp: 0 });
    await passMonths(2);
    // An injury does not change the status of a traveller, nor does healing; both stay "out" until
    // they arrive.
    expect([slow.status, quick.status]).toEqual(['out', 'out']);
    // Once healed, the stored values are cleared: null stands for no injury and for full health.
    expect(quick).toMatchObject({ injuredUntilMonth: null, currentHp: null });
    await waitForReturn(slow);
    // Only on arrival does the unfinished rest show in the status.
    expect([slow.status, getReport(slow).returnReason]).toEqual(['injured', 'injured']);
  });

  test('a traveller turns home when a strong force has taken the stop meanwhile', async () => {
    const [member] = await startSectOfTravellers(1);
    const { journey, land } = sendOnJourney(member);
    journey.nextEventMonth = 999;
    // The owner changes after the destination was chosen, so the check at departure cannot have
    // caught it.
    land.cells.getCellById(journey.targetCellId)!.owner = getStrongForceId();
    await waitForReturn(member);
    expect(getReport(member).returnReason).toBe('destination_changed');
    expect(getTitles(getReport(member))).toContain('历练未竟');
  });

  test('an older report gives its reason and planned length through its log', () => {
    // Leaves out the return reason on purpose, so that it has to be worked out from the titles and
    // texts of the log.
    const toReport = (...entries: [title: string, text: string][]) =>
      ({
        outcome: '平安返宗',
        logs: entries.map(([title, text]) => ({ title, text })),
      }) as TrainingJourneyReport;
    // A fight decides the reason whether it comes after a recall, as in the first report, or
    // before a change of plan, as in the second. The third has only its departure, which gives no
    // reason but does give the plan: 5 years are 60 months.
    const reports = [
      toReport(['宗门召回', ''], ['战斗结束', '击退敌人；']),
      toReport(['冲突结束', '结束交战并撤离；'], ['行程有变', '本次学习中止。']),
      toReport(['启程历练', '从宗门出发，计划 5 年']),
    ];
    expect(reports.map(report => Journeys.getReturnDetails(report)!.reason)).toEqual([
      'combat_victory',
      'combat_retreat',
      'unknown',
    ]);
    expect(reports.map(Journeys.getPlannedTrainingMonths)).toEqual([null, null, 60]);
  });

  test('a member who falls loses the bag', async () => {
    const [member] = await startSectOfTravellers(1);
    sendOnJourney(member).journey.items[HERB] = 1;
    DiscipleRepository.markFallen(member.id);
    expect(Journeys.listActive()).toEqual([]);
    expect(getReport(member).outcome).toBe('历练期间陨落，行囊遗失');
    // The report must not list items that never reached the sect.
    expect(getReport(member).items).toEqual({});
    expect(readToasts()).toContain(`${member.name}在历练中陨落，可在历练记录中查看经过`);
  });
});

describe('nothing hangs', () => {
  test('a failure while unpacking suspends the journey, and the recovery adds nothing twice', async () => {
    const [member] = await startSectOfTravellers(1);
    const { journey } = sendOnJourney(member);
    journey.items[HERB] = 3;
    Journeys.recall(member.id);
    // Taken before the spy replaces it, because the mock calls the real method and would otherwise
    // call itself.
    const { add } = InventoryRepository;
    const added: number[] = [];
    vi.spyOn(InventoryRepository, 'add').mockImplementation((id, count) => {
      // The first call, for 3 items, stores 1 and then throws.
      add(id, added.push(count) === 1 ? 1 : count);
      if (added.length === 1) throw new Error('Failed halfway');
    });
    const logError = vi.spyOn(console, 'error').mockImplementationOnce(() => {});
    await passMonths(1);
    expect(logError).toHaveBeenCalledOnce();
    expect(Journeys.getMapStatus(journey)).toBe('行程暂缓');
    await waitForReturn(member);
    // The recovery asks for 2, the 3 in the bag less the 1 already stored. A second 3 would mean
    // that items are handed out twice.
    expect(added).toEqual([3, 2]);
    expect(getReport(member).returnReason).toBe('interrupted');
  });

  test('after three recoveries a failing journey stands still until it is recalled', async () => {
    const [member] = await startSectOfTravellers(1);
    const { journey } = sendOnJourney(member);
    journey.items[HERB] = 1;
    Journeys.recall(member.id);
    const { add } = InventoryRepository;
    // Fails for this one item and passes others through, so that unrelated income in these months
    // still works.
    const failingAdd = vi.spyOn(InventoryRepository, 'add').mockImplementation((id, ...rest) => {
      if (id === HERB) throw new Error('Always fails');
      add(id, ...rest);
    });
    vi.spyOn(console, 'error').mockImplementation(() => {});
    await passMonths(12);
    // The attempts are used up and none is pending, so the journey stays suspended however many
    // months pass.
    expect(journey).toMatchObject({ suspended: true, recoveryPending: false, recoveryAttempts: 3 });
    // Must come before the new recall, or unpacking would fail again.
    failingAdd.mockRestore();
    Journeys.recall(member.id);
    await passMonths(1);
    // The item is still delivered after all the failures, so a suspended journey keeps its bag.
    expect(getReport(member)).toMatchObject({ returnReason: 'interrupted', items: { [HERB]: 1 } });
  });

  test('a month ends although the last month of a journey is spent on the new headquarters', async () => {
    const [member] = await startSectOfTravellers(1);
    const { journey, land } = sendOnJourney(member);
    // The centre of a concave cell can lie in its neighbour.
    vi.spyOn(land.cells, 'findCellAt').mockReturnValue(land.cells.getCellById(journey.targetCellId));
    // The member stands on the headquarters, while the mocked lookup says that this point lies in
    // the target cell.
    stopAt(journey, land.home, 'studying');
    Object.assign(journey, { plannedEndMonth: 2, nextActionMonth: 1 });
    // That this returns at all is half of the test: a step that makes no headway within the month
    // would loop forever.
    await passMonths(2);
    expect(getReport(member).returnReason).toBe('scheduled');
  });

  test('a month ends although a traveller is stuck in forbidden land with an event overdue', async () => {
    const [member] = await startSectOfTravellers(1);
    const { journey, land } = sendOnJourney(member);
    const cell = land.cells.getCellById(journey.targetCellId)!;
    stopAt(journey, journey.destination, 'studying');
    // The event was due in month 1, and the next lines leave no cell where it could take place or
    // where the member could move on to.
    Object.assign(journey, { cellId: cell.id, nextEventMonth: 1 });
    const strongForce = getStrongForceId();
    for (const each of land.cells.getCells()) each.owner = strongForce;
    await passMonths(2);
    // The member carries on with a plain stay instead of waiting for the event.
    expect(journey.currentActivity).toBe('当地游历');
  });
});

describe('loading', () => {
  // A reload can give members new ids, so the trailing number is cut before comparing:
  // disciple_ab_12 becomes disciple_ab.
  const describeJourneys = () =>
    JSON.stringify([currentSave().training, currentSave().world.forceRelationsByPair]).replace(
      /(disciple_[a-z0-9]+)_\d+/g,
      '$1',
    );

  test('a game loaded in the middle of journeys goes on to the same outcomes', async () => {
    const playThrough = async (reloadsEvery: number) => {
      for (const member of DiscipleRepository.listLiving()) Journeys.start(member.id, 'yaodao', 5);
      while (GameTimeService.totalMonths < 70) {
        // With 23 the game is reloaded in months 23, 46, 69 and 70, with 70 only at the end. The
        // minimum keeps the last step from running past month 70.
        await passMonths(Math.min(reloadsEvery, 70 - GameTimeService.totalMonths));
        await reloadGame();
      }
      return describeJourneys();
    };
    await startSectOfTravellers(20, { forceRosters: true, sectLevel: 11 });
    const start = getSaveText();
    // Both runs start from the same saved text, so a difference can come only from the reloads in
    // between.
    await startStoredGame(start, { land: true, forceRosters: true });
    const uninterrupted = await playThrough(70);
    await startStoredGame(start, { land: true, forceRosters: true });
    expect(await playThrough(23)).toBe(uninterrupted);
    // Makes sure that relations with other forces came up at all; otherwise the comparison would
    // say nothing about them.
    expect(uninterrupted).toContain('宗门好感');
    // 70 months are enough for plans of 5 years, or 60 months, to be completed.
    expect(Journeys.listActive()).toEqual([]);
  }, 60_000);

  test("a founder's journey, totals and cooldowns follow its new id", async () => {
    await startSectOfTravellers(0);
    const old = DiscipleRepository.listLiving().find(
      ({ id, age }) => id.startsWith('disciple_') && age >= 18,
    )!;
    const { journey } = sendOnJourney(old);
    Journeys.getProgress(old.id).gained.wudao = 5;
    // The member id is part of this key, so the key itself has to be rewritten when the id
    // changes.
    currentSave().training!.relationCooldowns[`${old.id}:bobo_ju`] = 3;
    // Without a timeline the loaded journey has to get a new one, which the last line checks after
    // some play.
    delete journey.travelTimeline;
    const { training } = await reloadGame();
    // The roster index outlives the change of id, and is therefore the way to find the same member
    // again.
    const member = DiscipleRepository.getByRosterIndex(journey.rosterIndex)!;
    expect(member.id).not.toBe(old.id);
    expect(member).toMatchObject({ status: 'out', location: journey.currentActivity });
    expect(Journeys.getProgress(member.id).gained).toEqual({ wudao: 5 });
    expect(training!.relationCooldowns).toEqual({ [`${member.id}:bobo_ju`]: 3 });
    await play(0.05);
    expect(Journeys.getJourney(member.id)!.travelTimeline).toBeDefined();
  });

  test('members whose journey is unresolved are sent home, and stay there at the next load', async () => {
    const [first, second] = await startSectOfTravellers(2);
    // Now two members claim the same journey, so it cannot be assigned to either.
    second.currentTask = sendOnJourney(first).journey.id;
    // The second load checks that the journey set aside is kept and does not tie the members up
    // again.
    for (let loads = 0; loads < 2; loads++) {
      const { training } = await reloadGame();
      expect(Object.keys(training!.unresolvedActive!)).toEqual(['training_1']);
      // Null means that nothing keeps the member from setting out.
      expect([first, second].map(({ id }) => Journeys.getStartBlockReason(id))).toEqual([null, null]);
    }
  });

  test('two records of one member merge to the larger totals and the later report', async () => {
    const [{ id }] = await startSectOfTravellers(1);
    const progress = Journeys.getProgress(id);
    const report = { direction: 'wudao', startedAtMonth: 0, outcome: '', gains: {}, items: {}, logs: [] };
    Object.assign(progress, { gained: { wudao: 5, fulu: 1 }, report: { ...report, endedAtMonth: 3 } });
    // A second record of the same member under another key. For fulu the totals are 1 and 4: the
    // larger one wins, they are not added up to 5.
    currentSave().training!.unresolvedMembers = {
      old: { ...progress, gained: { fulu: 4 }, report: { ...progress.report!, endedAtMonth: 9 } },
    };
    const { training } = await reloadGame();
    expect(Journeys.getProgress(id)).toMatchObject({
      gained: { wudao: 5, fulu: 4 },
      report: { endedAtMonth: 9, memberId: id },
    });
    expect(training!.unresolvedMembers).toBeUndefined();
  });

  test('a damaged timeline is made again', async () => {
    const [member] = await startSectOfTravellers(1);
    const { journey } = sendOnJourney(member);
    const { travelTimeline } = journey;
    // Still an array, but with an unusable element, so a check of the outer type alone would
    // accept it.
    Object.assign(journey, { travelTimeline: [null] });
    await reloadGame();
    await play(0.05);
    // The new timeline equals the old one, so it can be derived from the rest of the journey.
    expect(Journeys.getJourney(member.id)!.travelTimeline).toEqual(travelTimeline);
  });

  test('a journey without an id ends, and the others go on', async () => {
    const [lost, sound] = await startSectOfTravellers(2);
    const [damaged, { journey }] = [lost, sound].map(member => sendOnJourney(member));
    // Only the first journey is damaged; the second shows that the damage does not spread.
    Object.assign(damaged.journey, { id: null });
    await reloadGame();
    expect(Journeys.listActive().map(({ id }) => id)).toEqual([journey.id]);
    expect([lost, sound].map(({ id }) => DiscipleRepository.getById(id)!.status)).toEqual([
      'cultivating',
      'out',
    ]);
  });

  test('a damaged journey is sent home, and a damaged queue is dropped', async () => {
    const [{ id }] = await startSectOfTravellers(1);
    const { journey } = sendOnJourney(DiscipleRepository.getById(id)!);
    // The journey claims to be in a fight, but lacks the starting point and the log.
    Object.assign(journey, { phase: 'fighting', origin: null, logs: null });
    Journeys.enqueueDispatch([id], 'wudao', 3);
    // 4 is not a length that can be planned, which makes the queue invalid as a whole.
    Object.assign(Journeys.getDispatchQueue()!, { years: 4 });
    await reloadGame();
    expect(Journeys.getDispatchQueue()).toBeNull();
    // Looked up again, because the reload replaces the game that the earlier objects belonged to.
    const member = DiscipleRepository.getById(id)!;
    await waitForReturn(member);
    expect(getReport(member).returnReason).toBe('interrupted');
  });
});
