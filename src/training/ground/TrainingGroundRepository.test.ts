/*
 * Runs the training ground inside a started game and checks who gets a seat, what the months in it
 * yield, and which other work may end it. Player orders act at once, while automatic seating is
 * deferred, so the tests let the game play on before they look at its result. Members are compared
 * by roster index, because a load rebuilds the member objects but keeps the indices. The groups
 * cover repair of stored data, the seat itself, its rivalry with other work, and the choice of
 * members for automatic training.
 */
import { describe, expect, it, vi } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { DiscipleTrainingService } from '../../growth/journeys/DiscipleTrainingService';
import { OpeningMainQuestService } from '../../hud/services/OpeningMainQuestService';
import { MemberWorkService } from '../../member_screens/services/MemberWorkService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { setMemberAutonomyPaused } from '../../members/memberAutonomy';
import { endRest, restUntil } from '../../members/memberRest';
import { FACILITY_KINDS } from '../../production/facility/stored/facilityStores';
import { WORKER_STATUSES } from '../../production/facility/stored/workerStatuses';
import { PeakAutoCraftService } from '../../production/PeakAutoCraftService';
import { BuildingRepository } from '../../sect/buildings/BuildingRepository';
import { TaskDispatchService } from '../../tasks/TaskDispatchService';
import { addCultivator, passMonths, play, reloadGame, reloadSave, startGame } from '../../testing';
import { startSectOfTravellers } from '../../testing/journeys';
import { addWorker, stockWorkshop } from '../../testing/production/production';
import { prepareBatch, startWorkshops } from '../../testing/production/workshopGame';
import { sendToConquer } from '../../testing/teams';
import { getRecordAt, getTrainingLimits } from './seats';
import { TrainingGroundRepository as Ground } from './TrainingGroundRepository';
import { type TrainingGroundAutomaticSettings, trainingGroundSection } from './TrainingGroundSection';

/**
 * Status and location are checked together, since leaving a seat has to reset both: automatic work
 * takes only members who are at home.
 */
const AT_HOME = { status: 'cultivating', location: '宗门驻地' };
const IN_SEAT = { status: 'training', location: '武峰·演武堂' };

const indexOf = ({ id }: DiscipleRecord) => DiscipleRepository.getRosterIndex(id)!;
const listSeated = () => Ground.listActiveMembers().map(indexOf);

/**
 * Seats by the player's order, so the record isn't marked automatic and a paused member is
 * accepted too. A refusal fails the test here instead of in a later assertion.
 */
function seat(member = addCultivator()): DiscipleRecord {
  expect(Ground.startTraining(member.id).ok).toBe(true);
  return member;
}

/**
 * Starts from the current settings, so a test names only what it changes. Saving them schedules
 * the fill, which runs only once the current work is over; without the wait nobody would be seated
 * yet.
 */
async function automate(settings: Partial<TrainingGroundAutomaticSettings>): Promise<void> {
  Ground.setAutomaticSettings({ ...Ground.getAutomaticSettings(), enabled: true, ...settings });
  await play();
}

// Each entry breaks one rule. Progress of 15 is cut to 11, the most that can be left before a
// point, and a negative gain becomes 0. Keys that aren't plain digits and empty records are
// dropped. Index 3 is in both lists, so it stays only among the excluded.
it('repairs a damaged section', () => {
  const stored = {
    members: {
      2: { progressMonths: 15, gainedWudao: -1, active: 1, enteredAtMonth: 'x' },
      '-1': {},
      2.5: {},
      4: null,
    },
    automatic: {
      peaks: ['fu', 'x', 'fu'],
      priorityRosterIndices: [3, 2, 2, 0.5],
      excludedRosterIndices: [3],
    },
  };
  // The strict comparison also demands that the unreadable entry month is left out, not stored as
  // undefined.
  expect(trainingGroundSection.normalize!(stored, null)).toStrictEqual({
    members: { 2: { progressMonths: 11, gainedWudao: 0, active: false, automatic: false } },
    automatic: {
      enabled: false,
      peaks: ['fu'],
      order: 'wudao_high',
      priorityRosterIndices: [2],
      excludedRosterIndices: [3],
    },
  });
});

describe('a seat', () => {
  // The order of the checks shows in the second case: a current task is reported before the
  // status, so the answer isn't the general one for being out. Alchemy has no reason of its own
  // and falls back to the status name.
  it.each([
    [{ status: 'fallen' }, '已陨落'],
    [{ status: 'out', currentTask: 'task' }, '正在执行外出任务'],
    [{ status: 'injured' }, '受伤静养中'],
    [{ status: 'alchemy' }, '炼丹中'],
  ] as const)('is refused to a member with %o', async (fields, reason) => {
    await startGame();
    expect(Ground.startTraining(addCultivator(fields).id)).toEqual({ ok: false, reason });
  });

  // The same paused member is refused with the automatic flag and accepted without it. The flag is
  // then kept in the record, which tells the two kinds of seat apart.
  it('is taken by a member whose work is stopped only on the order of the player', async () => {
    await startGame();
    const member = addCultivator();
    setMemberAutonomyPaused(indexOf(member), true);
    const reason = '该成员已停止工作，等待玩家恢复自主';
    expect(Ground.startTraining(member.id, true)).toEqual({ ok: false, reason });
    expect(Ground.startTraining(member.id).ok).toBe(true);
    const other = addCultivator();
    expect(Ground.startTraining(other.id, true).ok).toBe(true);
    expect([member, other].map(({ id }) => Ground.getRecord(id).automatic)).toEqual([false, true]);
  });

  it('is refused to a healed worker whose batch still runs', async () => {
    await startWorkshops();
    const { facility, member } = prepareBatch('alchemy');
    facility.startSelectedWork();
    // The injury ends while the batch goes on, so the member returns to alchemy and not to
    // idleness. The refusal has to come from that restored status.
    restUntil(member, 5);
    endRest(member);
    expect(Ground.startTraining(member.id)).toEqual({ ok: false, reason: '炼丹中' });
  });

  it('gives a point a year, keeps progress between stints and ends at the cap of the level', async () => {
    await startGame({ sectLevel: 12, lingShi: 100_000 });
    const questNotice = vi.spyOn(OpeningMainQuestService, 'notifyLegacyActivityCompleted');
    const member = seat();
    // This changes the stored record, because sitting down has just put one there; for a member
    // without a record the change would be lost. Only the record is raised to 9, one below the cap
    // of 10, not the skill.
    getRecordAt(indexOf(member)).gainedWudao = 9;
    await passMonths(11);
    Ground.stopTraining(member.id);
    // Taking the seat again copies the old record, so the 11 months survive the break. The next
    // month makes 12, which gives the tenth point, reaches the cap and frees the seat.
    seat(member);
    expect(questNotice).not.toHaveBeenCalled();
    await passMonths(1);
    expect(member).toMatchObject({ ...AT_HOME, skills: { wudao: 51 } });
    expect(questNotice).toHaveBeenCalledWith('training');
    expect(JSON.stringify(RecordRepository.list('recent'))).toContain('武道累计提升10点，已自行离场');
    expect(Ground.startTraining(member.id)).toEqual({ ok: false, reason: '已达本级提升上限' });

    // The month handler completes a due upgrade by itself. With the cap raised from 10 to 15, the
    // lifetime gain of 10 no longer bars the member.
    BuildingRepository.startUpgrade('trainingGround');
    await passMonths(3);
    expect([getTrainingLimits().capacity, Ground.getGainCap()]).toEqual([5, 15]);
    seat(member);
  });

  // The clock stands at month 100. Entered at 99, a member gets 1 of 2 months. Without an entry
  // month all 20 count: 5 + 20 = 25 gives 2 points and leaves 1. In the last case 5 + 24 = 29
  // would give 2 points, but the cap allows 1, so the remaining progress is dropped.
  it.each([
    [{ progressMonths: 0, enteredAtMonth: 99 }, 2, { progressMonths: 1, gainedWudao: 0 }],
    [{ progressMonths: 5, enteredAtMonth: undefined }, 20, { progressMonths: 1, gainedWudao: 2 }],
    [{ progressMonths: 5, enteredAtMonth: 0, gainedWudao: 9 }, 24, { progressMonths: 0, gainedWudao: 10 }],
  ])('with %o counts %i months at once, and keeps the skill within 500', async (before, months, after) => {
    await startGame({ month: 100 });
    const member = seat();
    member.skills.wudao = 500;
    Object.assign(getRecordAt(indexOf(member)), before);
    // Called directly, so that the clock stays at 100 however many months are credited.
    Ground.onMonthPassed(months);
    expect(Ground.getRecord(member.id)).toMatchObject(after);
    expect(member.skills.wudao).toBe(500);
  });

  // Death frees the seat at once through a listener, so no wait is needed before the first check.
  // After the injury the game plays on, so that the deferred fill can clear lost seats; the member
  // keeps the injured status but is moved home.
  it('is lost by death, and by an injury, after which the member is at home again', async () => {
    await startGame();
    const [dying, hurt] = [seat(), seat()];
    DiscipleRepository.markFallen(dying.id);
    expect(listSeated()).toEqual([indexOf(hurt)]);
    restUntil(hurt, 5);
    await play();
    expect(listSeated()).toEqual([]);
    expect(hurt).toMatchObject({ status: 'injured', location: '宗门驻地' });
  });

  it('is restored by a load before anything has read the roster, up to the capacity', async () => {
    await startGame({ sectLevel: 12 });
    BuildingRepository.setLevel('trainingGround', 2);
    const members = Array.from({ length: 5 }, () => addCultivator());
    const indices = members.map(indexOf);
    // Seated in reverse, so that the order after the load can't be mistaken for the order of
    // sitting down: restoring goes by ascending roster index.
    for (const member of members.toReversed()) seat(member);
    expect(Ground.startTraining(addCultivator().id)).toEqual({ ok: false, reason: '演武席位已满' });
    // Lowers the saved level, which cuts the capacity from 5 to 3. The two highest indices lose
    // their seats, and their records must stop being active as well.
    reloadSave(save => (save.buildings.levels.trainingGround = 1));
    expect(listSeated()).toEqual(indices.slice(0, 3));
    expect(DiscipleRepository.getByRosterIndex(indices[0])).toMatchObject(IN_SEAT);
    expect(getRecordAt(indices[4]).active).toBe(false);
  });
});

describe('other work', () => {
  it.each(FACILITY_KINDS)('in %s takes a seated member only by order, also after a load', async kind => {
    await startWorkshops();
    const { facility, member } = prepareBatch(kind, 2, seat(addWorker(kind)));
    // Taken before the load, after which the member has to be looked up again by index.
    const index = indexOf(member);
    facility.setContinuous(true);
    await reloadGame();
    await passMonths(1);
    expect(facility.selectedSlot.continuousWaitReason).toBe('成员正在演武，等待玩家手动离场');
    expect(listSeated()).toEqual([index]);

    // An order by the player takes the very member whom continuous work has just waited for.
    expect(facility.startSelectedWork().ok).toBe(true);
    expect(listSeated()).toEqual([]);
    expect(DiscipleRepository.getByRosterIndex(index)).toMatchObject({
      status: WORKER_STATUSES[facility.kind],
      location: '宗门驻地',
    });
  });

  it('loses a waiting slot to a seat that the player gives', async () => {
    await startWorkshops();
    const { facility, slot, member } = prepareBatch('alchemy');
    setMemberAutonomyPaused(indexOf(member), true);
    facility.setContinuous(true);
    // Taking a seat releases the idle slot that was reserved for the member, so the slot asks for
    // a new one.
    seat(member);
    expect(slot).toMatchObject({ discipleRosterIndex: null, continuousWaitReason: '请重新指派成员' });
  });

  it('away from the sect takes a seated member only by a dispatch that the player orders', async () => {
    await startSectOfTravellers(0);
    const member = seat(addCultivator({ peak: 'fu' }));
    await automate({ peaks: ['fu'] });
    expect(TaskDispatchService.listAvailableMembers(true)).not.toContain(member);
    expect(DiscipleTrainingService.getStartBlockReason(member.id)).toBe('请先完成当前行动或疗伤');
    const task = sendToConquer([member]);
    await play();
    expect(Ground.isTraining(member.id)).toBe(false);
    expect(member).toMatchObject({ status: 'out', currentTask: task.id });
    // A dispatch only interrupts training. Unlike taking the member out by hand, it must not
    // exclude them from later automatic seats.
    expect(Ground.getAutomaticSettings().excludedRosterIndices).toEqual([]);
  });

  it('is not disturbed by a transfer, while a stop of work frees the seat for good', async () => {
    await startWorkshops();
    const member = addWorker('talisman');
    await automate({ peaks: ['fu', 'dan'] });
    expect(DiscipleRepository.assignDiscipleToPeak(member.id, 'dan')).toMatchObject(IN_SEAT);
    // Stopping work pauses autonomy, which keeps the fill from seating the member again during the
    // next month. It adds no exclusion, so resuming is enough to win the seat back.
    await MemberWorkService.stopWork(member.id);
    await passMonths(1);
    expect(member).toMatchObject(AT_HOME);
    MemberWorkService.resumeAutonomy(member.id);
    await play();
    expect(member).toMatchObject(IN_SEAT);
  });
});

describe('automatic training', () => {
  // With skills 10 to 50 and three seats, place 1 comes first as the only valid preference. High
  // order adds 40 and 30, low order 10 and 30.
  it.each([
    ['wudao_high', [1, 3, 2]],
    ['wudao_low', [1, 0, 2]],
  ] as const)(
    'seats preferred members first, then by %s, and never excluded ones',
    async (order, expected) => {
      await startWorkshops();
      const indices = [10, 20, 30, 40, 50].map(wudao => {
        const member = addWorker('talisman');
        member.skills.wudao = wudao;
        return indexOf(member);
      });
      const outsider = indexOf(addWorker('alchemy'));
      // Two preferences must have no effect: the outsider is from a peak that isn't chosen, and
      // the last member is also excluded.
      await automate({
        peaks: ['fu'],
        order,
        priorityRosterIndices: [outsider, indices[1], indices[4]],
        excludedRosterIndices: [indices[4]],
      });
      expect(listSeated()).toEqual(expected.map(place => indices[place]));
      expect(getRecordAt(indices[1]).automatic).toBe(true);
    },
  );

  it('replaces a member whom the player takes out, and excludes that member', async () => {
    await startWorkshops();
    const [first, ...others] = [1, 2, 3, 4].map(() => addWorker('talisman'));
    // Four members compete for three seats, and the preference makes sure that the first one gets
    // in. Once that member is out and excluded, the fourth moves up.
    await automate({ peaks: ['fu'], priorityRosterIndices: [indexOf(first)] });
    Ground.stopTraining(first.id);
    await play();
    expect(listSeated().toSorted()).toEqual(others.map(indexOf).toSorted());
    expect(Ground.getAutomaticSettings()).toMatchObject({
      priorityRosterIndices: [],
      excludedRosterIndices: [indexOf(first)],
    });
    expect(Ground.stopTraining(first.id)).toEqual({ ok: false, reason: '该成员不在演武堂' });
  });

  it('lets the workshops choose first, but they take nobody who is seated', async () => {
    await startWorkshops();
    const seated = seat(addWorker('alchemy', 300));
    PeakAutoCraftService.setEnabled('dan', true);
    stockWorkshop('alchemy');
    const worker = addWorker('alchemy');
    // Seats are still free, yet the worker ends up in alchemy, because the fill lets the workshops
    // choose before it lists its own candidates.
    await automate({ peaks: ['dan'] });
    expect([seated.status, worker.status]).toEqual(['training', 'alchemy']);
  });
});
