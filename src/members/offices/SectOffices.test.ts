/*
 * Checks the sect's offices through `DiscipleRepository`: succession, appointments and removals at
 * the peaks, and the settling of rival claims in a loaded save. Each test starts from a new save
 * with twelve added recruits, held in `save` and `people`. Some states are reached through the
 * normal calls; others, which those calls would refuse, are written straight into the records and
 * then reloaded. After a reload the old objects no longer stand for the roster, so results are
 * looked up again by id.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import type { GameSave } from '../../core/save/GameSave';
import { GameSaveService } from '../../core/save/GameSaveService';
import { addRecruit, loadNewSave, reloadSave } from '../../testing';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';

let save: GameSave;
let people: DiscipleRecord[];

/** The same member in the roster rebuilt by a reload. */
const now = (member: DiscipleRecord) => DiscipleRepository.getById(member.id)!;

beforeEach(() => {
  save = loadNewSave({ pursuit: 'recruitment' });
  people = Array.from({ length: 12 }, (_, i) => addRecruit({ seed: 500 + i }));
});
afterEach(() => GameSaveService.replaceCurrentSave(null));

/**
 * Writes the fields directly and skips every eligibility and seat check, which is how more
 * claimants than seats can arise.
 */
function claim(members: readonly DiscipleRecord[], office: Partial<DiscipleRecord>): void {
  for (const member of members) Object.assign(member, office);
}

/**
 * The record is made living again first, so that the notification finds a member who can compete
 * for an office.
 */
function revive(member: DiscipleRecord): void {
  Object.assign(member, { status: 'cultivating', fallenAtMonth: null, fallenAge: null, fallenReason: null });
  DiscipleRepository.notifyMemberRevived(member.id);
}

describe('passing the sect on', () => {
  it("retires the master and leaves the heir's peak without one", () => {
    const master = DiscipleRepository.getSectMaster()!;
    const heir = DiscipleRepository.getPeakMaster('wu')!;
    expect(DiscipleRepository.transferSectMaster(heir.id)).toEqual({
      previousMaster: master,
      newMaster: heir,
    });
    expect(master).toMatchObject({ identity: 'supreme_elder', peak: 'main', loyalty: 100 });
    expect(heir).toMatchObject({
      identity: 'sect_master',
      peak: 'main',
      loyalty: null,
      previousIdentity: null,
    });
    expect(DiscipleRepository.getPeakMaster('wu')).toBeNull();
    // The new mark is the heir's roster index, 3 in this save, and the mark for the vacated peak
    // is cleared.
    expect(save.sect).toMatchObject({ sectMasterRosterIndex: 3, peakMasterRosterIndexByPeak: { wu: null } });
    // The heir is now the sect master and so no longer among the candidates.
    expect(DiscipleRepository.transferSectMaster(heir.id)).toBeNull();
  });

  it('needs a seat for the old master, which an heir who is a supreme elder vacates', () => {
    for (const { id } of people.slice(0, 3)) DiscipleRepository.appointSupremeElder(id);
    expect(DiscipleRepository.appointSupremeElder(people[3].id)).toBeNull();
    expect(DiscipleRepository.getSupremeElderCandidates()).toEqual([]);
    // The old master would need a fourth seat as supreme elder, so the transfer is refused.
    expect(DiscipleRepository.transferSectMaster(people[3].id)).toBeNull();
    // This heir gives up one seat and the old master takes it: 3 - 1 + 1 = 3.
    expect(DiscipleRepository.transferSectMaster(people[0].id)?.newMaster).toBe(people[0]);
    expect(DiscipleRepository.getSupremeElders()).toHaveLength(3);
  });

  it('retires nobody after a death, and a revived member takes only a vacant office', () => {
    const master = DiscipleRepository.getSectMaster()!;
    DiscipleRepository.markFallen(master.id);
    expect(save.sect.sectMasterRosterIndex).toBeNull();
    expect(DiscipleRepository.getSectMaster()).toBeNull();
    expect(DiscipleRepository.transferSectMaster(people[0].id)?.previousMaster).toBeNull();
    revive(master);
    // The office was filled in the meantime, and with no supreme elders seated there is room for
    // the revived master.
    expect(master.identity).toBe('supreme_elder');
    expect(DiscipleRepository.getSectMaster()).toBe(people[0]);
  });
});

describe('peak offices', () => {
  it('go to members of the peak or the main peak, and the former master returns to the elders', () => {
    const former = DiscipleRepository.getPeakMaster('dan')!;
    const [elder, other] = people;
    elder.identity = 'true_disciple';
    DiscipleRepository.assignDiscipleToPeak(elder.id, 'dan');
    DiscipleRepository.assignDiscipleToPeak(other.id, 'qi');
    // A member of another professional peak can be neither elder nor master here, and a sitting
    // peak master cannot be appointed again.
    expect(DiscipleRepository.appointPeakElder(other.id, 'dan')).toBeNull();
    expect(DiscipleRepository.appointPeakMaster(other.id, 'dan')).toBeNull();
    expect(DiscipleRepository.appointPeakMaster(former.id, 'dan')).toBeNull();

    // The rank 'true_disciple' is stored now. The next appointment overwrites `previousIdentity`
    // with 'elder', so the rank must survive in `rankBeforeOffices`.
    DiscipleRepository.appointPeakElder(elder.id, 'dan');
    expect(DiscipleRepository.appointPeakMaster(elder.id, 'dan')).toBe(elder);
    expect(former).toMatchObject({ identity: 'inner_disciple', peak: 'dan', previousIdentity: null });
    expect(DiscipleRepository.getPeakMaster('dan')).toBe(elder);
    DiscipleRepository.removePeakMaster(elder.id);
    expect(elder).toMatchObject({ identity: 'elder', peak: 'dan' });
    // Leaving the master's office cleared `previousIdentity`, so the rank restored below can come
    // only from `rankBeforeOffices`, which therefore has to survive saving and loading.
    reloadSave();
    expect(DiscipleRepository.removePeakElder(elder.id)).toMatchObject({ identity: 'true_disciple' });
    expect(DiscipleRepository.getPeakMaster('dan')).toBeNull();
    // The main peak is not a professional peak and has no master of its own.
    expect(DiscipleRepository.getPeakMaster('main')).toBeNull();
  });

  it('have three seats for elders', () => {
    claim(people.slice(0, 4), { peak: 'fu' });
    const seated = people.slice(0, 4).map(({ id }) => DiscipleRepository.appointPeakElder(id, 'fu'));
    expect(seated).toEqual([...people.slice(0, 3), null]);
    const master = people[4];
    // A master who was an elder before, while all three elder seats of the peak are taken. With no
    // seat to return to and no regular rank recorded, the member ends as 'inner_disciple'.
    Object.assign(master, {
      identity: 'peak_master',
      peak: 'fu',
      previousIdentity: 'elder',
      previousPeak: 'fu',
    });
    expect(DiscipleRepository.removePeakMaster(master.id)?.identity).toBe('inner_disciple');
  });

  it('are closed to deacons and open to plain titles', () => {
    const [deacon, titled] = people;
    deacon.position = '执事';
    // A title that ends in the name of a regular rank counts as no office, whatever stands before
    // it.
    titled.position = '丹峰内门弟子';
    const lists = [
      DiscipleRepository.getSectMasterCandidates(),
      DiscipleRepository.getSupremeElderCandidates(),
      DiscipleRepository.getPeakMasterCandidates('wu'),
      DiscipleRepository.getAppointableCandidates(),
    ];
    for (const list of lists) {
      expect(list).toContain(titled);
      expect(list).not.toContain(deacon);
    }
    expect(DiscipleRepository.appointSupremeElder(deacon.id)).toBeNull();
  });
});

describe('a loaded sect in which too many claim an office', () => {
  it('has the marked master, else the one last recorded, else the latest', () => {
    const master = DiscipleRepository.getSectMaster()!;
    const claimants = people.slice(0, 3);
    // With the original master there are now four claimants for one office.
    claim(claimants, { identity: 'sect_master', loyalty: null });
    const reload = (mark: number | null) =>
      reloadSave(copy => Object.assign(copy.sect, { sectMasterRosterIndex: mark }));
    // Read before the reloads and used as a mark after them, so it relies on the roster keeping
    // its order.
    const position = DiscipleRepository.getRosterIndex(claimants[0].id)!;

    // A separate copy, so that the later cases start from the same disputed state and not from
    // what the first one settled.
    const written = structuredClone(reload(null));
    expect(DiscipleRepository.getSectMaster()!.id).toBe(claimants[2].id);
    expect(now(claimants[1])).toMatchObject({ identity: 'supreme_elder', loyalty: 100 });
    // The three losing claimants fill the three seats exactly. They are listed in roster order, so
    // the original master comes first.
    expect(DiscipleRepository.getSupremeElders()).toHaveLength(3);
    expect(DiscipleRepository.getSupremeElders()[0].name).toBe(master.name);

    GameSaveService.replaceCurrentSave(structuredClone(written));
    // The mark is written before the repository is first asked about this save.
    getCurrentSave()!.sect.sectMasterRosterIndex = position;
    expect(DiscipleRepository.getSectMaster()!.id).toBe(claimants[0].id);

    GameSaveService.replaceCurrentSave(written);
    RecordRepository.addMajor('disciple', 'sect_master_succeeded', [claimants[1].name, '']);
    // The newest record names none of the claimants. It must be passed over in favour of the one
    // before it, which names `claimants[1]`.
    RecordRepository.addMajor('disciple', 'sect_master_succeeded', ['别人', '']);
    expect(DiscipleRepository.getSectMaster()!.id).toBe(claimants[1].id);
  });

  it('keeps the first supreme elders and the latest elders of a peak', () => {
    claim(people.slice(0, 4), { identity: 'supreme_elder', previousIdentity: 'outer_disciple' });
    claim(people.slice(4, 8), { identity: 'elder', peak: 'zhen', previousIdentity: 'true_disciple' });
    reloadSave();
    // Four claim three seats in both groups. Among supreme elders the fourth drops out, among the
    // peak's elders the first; each returns to its `previousIdentity`.
    expect(people.slice(0, 8).map(member => now(member).identity)).toEqual([
      ...Array(3).fill('supreme_elder'),
      'outer_disciple',
      'true_disciple',
      ...Array(3).fill('elder'),
    ]);
  });

  it('has one holy son a peak, first the one that the player set', () => {
    const holySon = { identity: 'true_disciple', position: '圣子', peak: 'wu' } as const;
    claim(people.slice(0, 3), holySon);
    // The second of three claimants at this peak is set manually and so wins over the first.
    people[1].identityAssignmentMode = 'manual';
    // Holds the title without being a true disciple, so it is cleared and does not stand in the
    // way of the next member at the same peak.
    claim(people.slice(3, 4), { ...holySon, identity: 'inner_disciple', peak: 'dan' });
    claim(people.slice(4, 5), { ...holySon, peak: 'dan' });
    reloadSave();
    const seats = people.slice(0, 5).map(member => now(member).position);
    expect(seats).toEqual([null, '圣子', null, null, '圣子']);

    const [first, second] = people.map(now);
    DiscipleRepository.markFallen(second.id);
    // With the holder fallen the seat is vacant, and even an auto assignment may fill it. On
    // revival the former holder finds an incumbent and loses the title, although it was once set
    // manually.
    DiscipleRepository.setRegularDiscipleIdentity(first.id, 'true_disciple', undefined, 'auto', true);
    revive(second);
    expect([first.position, second.position]).toEqual(['圣子', null]);
  });
});
