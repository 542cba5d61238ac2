/*
 * Runs the management service and the repository beneath it against a real new save, with only
 * continuous production mocked. Each test starts from that save and two recruits, then changes
 * records directly to reach the state it needs. Results are checked in three places: the returned
 * value or reason, the member record itself and the newest log entry. Because the reasons are
 * compared word for word, the tests also fix which check answers first when several would refuse.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { RecordRepository } from '../core/log/RecordRepository';
import type { GameSave } from '../core/save/GameSave';
import { GameSaveService } from '../core/save/GameSaveService';
import * as continuousProduction from '../production/ContinuousProduction';
import { addRecruit, loadNewSave } from '../testing';
import type { DiscipleRecord } from './DiscipleRecord';
import { DiscipleRepository } from './DiscipleRepository';
import { SectMemberManagementService } from './SectMemberManagementService';

// Vitest hoists this call above the imports, so the repository gets the mock too. By default no
// member is reserved.
vi.mock('../production/ContinuousProduction', () => ({
  getContinuousProductionReservation: vi.fn(() => null),
  releaseContinuousProductionForTransfer: vi.fn(),
}));

let save: GameSave;
let member: DiscipleRecord;
let other: DiscipleRecord;

beforeEach(() => {
  // Recorded calls would otherwise carry over and break the check that a release was not called.
  vi.clearAllMocks();
  // The tests below rely on 丹峰 being open in this save and 武峰 still being closed.
  save = loadNewSave({ pursuit: 'alchemy' });
  [member, other] = [addRecruit({ seed: 81 }), addRecruit({ seed: 82 })];
});
// Without this the last save would remain current for whatever runs next.
afterEach(() => GameSaveService.replaceCurrentSave(null));

/**
 * Flattens the newest entry into its code followed by its arguments, so one array comparison
 * covers both.
 */
const lastRecord = (tab: 'recent' | 'major') => {
  const { code, args } = save.records[tab].at(-1)!;
  return [code, ...args];
};

describe('a new name', () => {
  // Each name reaches a different check. Two spaces are trimmed to nothing and fail on length,
  // while a space inside the name survives trimming and fails as a blank. 𠮷 counts as one
  // character and so passes the length check, but lies outside the accepted character ranges.
  it.each([
    ['一二三四五', '姓名须为1至4个字符'],
    ['  ', '姓名须为1至4个字符'],
    ['云 清', '姓名不能包含空格或控制字符'],
    ['云\u3000清', '姓名不能包含空格或控制字符'],
    ['云\u0007清', '姓名不能包含空格或控制字符'],
    ['云清1', '姓名只能使用汉字、字母或间隔号'],
    ['云𠮷', '姓名只能使用汉字、字母或间隔号'],
  ])('%j is refused', (name, reason) => {
    expect(SectMemberManagementService.renameMember(member.id, name)).toEqual({ ok: false, reason });
  });

  it('is free, saved and logged', () => {
    const rename = (id: string, name: string) => SectMemberManagementService.renameMember(id, name);
    const before = member.name;
    // The fallen member's name remains taken, as the next line shows.
    DiscipleRepository.markFallen(other.id);
    expect(rename(member.id, other.name)).toMatchObject({ reason: '宗门中已有同名成员' });
    // The padding is trimmed before the comparison, so this is the old name again.
    expect(rename(member.id, ` ${before} `)).toMatchObject({ reason: '新姓名与原姓名相同' });
    expect(rename(other.id, '新名')).toMatchObject({ reason: '陨落成员无法更名' });
    expect(rename('x', '新名')).toMatchObject({ reason: '未找到该宗门成员' });
    expect(rename(member.id, ' A·云 ')).toEqual({ ok: true, value: { member, previousName: before } });
    expect(lastRecord('recent')).toEqual(['disciple_renamed', before, 'A·云']);
    GameSaveService.replaceCurrentSave(null);
    // With no save, this reason comes before the member lookup.
    expect(rename(member.id, '新名')).toMatchObject({ reason: '当前没有可用存档' });
  });
});

describe('passing the sect on', () => {
  it('happens once in ten years, but at once after a death', () => {
    const first = SectMemberManagementService.transferSectMaster(member.id);
    expect(first).toMatchObject({ ok: true, value: { newMaster: member } });
    // The arguments are the new master and then the previous one, here the master the new save
    // started with.
    expect(lastRecord('major')).toEqual(['sect_master_succeeded', member.name, '沈无尘']);

    // The current month is 0, so 119 of the 120 months have passed and one remains.
    save.sect.sectMasterChangedAtMonth = -119;
    expect(SectMemberManagementService.transferSectMaster(other.id)).toEqual({
      ok: false,
      reason: '宗主更替需间隔十年，还需1个月',
    });
    DiscipleRepository.markFallen(member.id);
    expect(SectMemberManagementService.transferSectMaster(other.id).ok).toBe(true);
    // After a death there is no previous master, so the second argument is empty.
    expect(lastRecord('major')).toEqual(['sect_master_succeeded', other.name, '']);
    // The succession after a death also restarts the cooldown.
    expect(save.sect.sectMasterChangedAtMonth).toBe(0);
    // The method does not use `this`, so it can be detached and passed to `map`.
    const { formatCooldownDuration } = SectMemberManagementService;
    expect([13, 120, 5, -1].map(formatCooldownDuration)).toEqual(['1年1个月', '10年', '5个月', '0个月']);
  });

  it('reports when there is no seat for the old master', () => {
    const elders = [83, 84, 85].map(seed => addRecruit({ seed }));
    for (const { id } of elders) expect(SectMemberManagementService.appointSupremeElder(id).ok).toBe(true);
    // Three supreme elders fill the seats.
    expect(SectMemberManagementService.appointSupremeElder(other.id).ok).toBe(false);
    expect(SectMemberManagementService.transferSectMaster(member.id)).toMatchObject({
      reason: '太上长老席位已满，请先撤去一位太上长老再传位',
    });
    // This heir is a supreme elder and vacates a seat, which the old master can take.
    expect(SectMemberManagementService.transferSectMaster(elders[0].id).ok).toBe(true);
  });
});

describe('moves between the peaks', () => {
  it('restore an elder’s former identity on return', () => {
    // The office is set up by hand, with the identity to restore stored beside it.
    Object.assign(member, { identity: 'elder', peak: 'dan', previousIdentity: 'inner_disciple' });
    expect(SectMemberManagementService.recallMemberToMainPeak(member.id)).toMatchObject({
      value: { fromPeak: 'dan', restoredIdentity: 'inner_disciple', officeVacated: 'elder' },
    });
    expect(member).toMatchObject({ identity: 'inner_disciple', peak: 'main', peakAssignmentMode: 'manual' });
    expect(lastRecord('recent')).toEqual([
      'member_recalled_main_peak',
      member.name,
      '丹峰',
      '丹峰·长老',
      'office',
    ]);
    // The member already stands at the main peak, so there is nothing to recall.
    expect(SectMemberManagementService.recallMemberToMainPeak(member.id).ok).toBe(false);
    expect(SectMemberManagementService.releaseMainPeakMemberToSteward(member.id).ok).toBe(true);
    // The first release ended the manual assignment that the recall had set, so a second has
    // nothing to undo.
    expect(SectMemberManagementService.releaseMainPeakMemberToSteward(member.id).ok).toBe(false);
  });

  it('leave members in continuous production for the player to move', () => {
    const reservation = vi.mocked(continuousProduction.getContinuousProductionReservation);
    const { releaseContinuousProductionForTransfer } = continuousProduction;
    // The reservation holds for a single query, so the manual move below meets none.
    reservation.mockReturnValueOnce('持续炼丹已占用');
    expect(DiscipleRepository.assignDiscipleToPeak(member.id, 'dan', 'auto')).toBeNull();
    expect(releaseContinuousProductionForTransfer).not.toHaveBeenCalled();
    // Without a mode the move counts as the player's own, and it releases continuous production,
    // which the refused automatic move did not touch.
    expect(DiscipleRepository.assignDiscipleToPeak(member.id, 'dan')).toMatchObject({ peak: 'dan' });
    expect(releaseContinuousProductionForTransfer).toHaveBeenCalledWith(3);
    reservation.mockReturnValueOnce('持续炼丹已占用');
    expect(DiscipleRepository.removeDiscipleFromPeak(member.id, 'dan', 'auto')).toBeNull();
  });

  it('are refused with a reason', () => {
    const reasonFor = (peak: 'dan' | 'wu', state: object = {}) => {
      // Status and task are reset on each call, so one case does not leak into the next.
      Object.assign(member, { status: 'idle', currentTask: null }, state);
      return DiscipleRepository.getRegularDiscipleAdjustmentBlockReason(member.id, 'inner_disciple', peak);
    };
    expect(reasonFor('wu')).toBe('目标峰尚未开通');
    expect(reasonFor('dan')).toBeNull();
    expect(reasonFor('dan', { status: 'out' })).toBe('成员正在外出执行任务，返宗后方可调峰');
    expect(reasonFor('dan', { status: 'alchemy' })).toBe('成员当前炼丹中，请先结束当前活动后再调峰');
    // The status is still `alchemy` from the call above. That blocks a change that names a peak,
    // but not one of identity alone.
    expect(DiscipleRepository.setRegularDiscipleIdentity(member.id, 'inner_disciple', 'dan')).toBeNull();
    expect(DiscipleRepository.setRegularDiscipleIdentity(member.id, 'inner_disciple')).toBe(member);
    save.sect.unlockedPeaks.push('wu');
    expect(reasonFor('wu')).toBeNull();
    // `reasonFor` does not reset the position, so the title still applies in the check below.
    member.position = '执事';
    expect(reasonFor('dan')).toBe('该成员不能在此调整身份与所属峰');
  });
});

describe('leaving the sect', () => {
  it.each([
    [{ identity: 'sect_master' }, '宗主不可逐出，请先在主殿完成传位'],
    [{ identity: 'peak_master' }, '该成员仍有宗门职司，请先撤职'],
    [{ position: '执事' }, '该成员仍有宗门职司，请先撤职'],
    [{ currentTask: 'task' }, '该成员正在外出，请等待返宗'],
    [{ status: 'alchemy' }, '该成员正在参与宗门安排，请先结束当前安排'],
  ])('is not for %j', (state, reason) => {
    // One field is changed at a time, so each reason can be traced to a single cause.
    Object.assign(member, state);
    expect(SectMemberManagementService.expelDisciple(member.id)).toEqual({ ok: false, reason });
  });

  it('frees the name and keeps the place', () => {
    const { name } = member;
    member.identity = 'true_disciple';
    member.position = '圣子';
    expect(SectMemberManagementService.expelDisciple(member.id)).toEqual({ ok: true, value: member });
    expect(member).toMatchObject({ expelledAtMonth: 0, location: '已离宗', status: 'idle' });
    // The log shows the title held before leaving.
    expect(lastRecord('recent')).toEqual(['disciple_expelled', '主峰·圣子', name]);
    expect(SectMemberManagementService.expelDisciple(member.id)).toMatchObject({
      reason: '未找到该宗门成员',
    });
    // An expelled member's name becomes available, unlike that of a fallen one.
    expect(SectMemberManagementService.renameMember(other.id, name).ok).toBe(true);

    const master = DiscipleRepository.getSectMaster()!;
    DiscipleRepository.markFallen(master.id);
    // A living sect master is refused, but a fallen one can be removed and keeps the `fallen`
    // status.
    expect(SectMemberManagementService.expelDisciple(master.id).ok).toBe(true);
    expect(master.status).toBe('fallen');
  });

  it('happens by itself to those at home', () => {
    member.status = 'out';
    expect(DiscipleRepository.markDefected(member.id, '青木宗')).toBeNull();
    member.status = 'idle';
    // The month is floored, so 7.9 is stored as 7.
    expect(DiscipleRepository.markDefected(member.id, '青木宗', 7.9)).toMatchObject({
      expelledAtMonth: 7,
      location: '已叛逃至青木宗',
    });
    // The repository writes no entry in the recent log for a defection.
    expect(RecordRepository.count('recent')).toBe(0);
  });
});
