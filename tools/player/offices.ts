/*
 * Reshuffles the offices of the sect at random: its master, the elders, the peaks' members and the
 * disciples' ranks. One builder draws from a candidate list for the whole sect, the other draws an
 * open peak first and then a member listed for it. The lists are read when a move is played, not
 * when the table is built, so they follow the current state. Ability isn't weighed here: whoever
 * is drawn is put forward, and the called service or repository accepts or refuses.
 */
import { pickOne } from '../../src/base/random';
import type { DiscipleRecord } from '../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../src/members/DiscipleRepository';
import { REGULAR_DISCIPLE_IDENTITIES } from '../../src/members/DiscipleTypes';
import { SectMemberManagementService as Management } from '../../src/members/SectMemberManagementService';
import { type Move, withMember, withOneOf } from './Move';
import { listOpenPeaks } from './sect';

/**
 * Derived from `listOpenPeaks`, so that the halls below accept exactly the peaks it can return.
 */
type OpenPeak = ReturnType<typeof listOpenPeaks>[number];

/** The player expels nobody from a sect smaller than this, so that long runs keep their members. */
const MIN_MEMBERS_TO_EXPEL = 8;

/**
 * For actions that need only the member's id and answer with `ok`. `list` is a function because
 * the candidates change between plays.
 */
function onCandidate(
  name: string,
  timesPerYear: number,
  list: () => DiscipleRecord[],
  act: (id: string) => { ok: boolean },
): Move {
  return { name, timesPerYear, play: random => withOneOf(random, list(), ({ id }) => act(id).ok) };
}

/** A move in the hall of a random open peak; `act` returns null or false when it is refused. */
function inPeakHall(
  name: string,
  timesPerYear: number,
  list: (peak: OpenPeak) => DiscipleRecord[],
  act: (id: string, peak: OpenPeak) => DiscipleRecord | boolean | null,
): Move {
  return {
    name,
    timesPerYear,
    // The same peak goes to `list` and `act`, so a member is listed and handled for one hall.
    // `Boolean` evens out the answers: a record or true becomes true, null or false becomes false.
    play: random =>
      withOneOf(random, listOpenPeaks(), peak =>
        withOneOf(random, list(peak), ({ id }) => Boolean(act(id, peak))),
      ),
  };
}

/**
 * Takes the identity first and returns a function of the peak, which is the shape `inPeakHall`
 * wants for its list.
 */
const listHolders = (identity: string) => (peak: OpenPeak) =>
  DiscipleRepository.listLiving().filter(member => member.identity === identity && member.peak === peak);

export const OFFICE_MOVES: readonly Move[] = [
  onCandidate('hand over the sect', 0.1, Management.listSectMasterCandidates, Management.transferSectMaster),
  onCandidate(
    'appoint a supreme elder',
    0.1,
    Management.listSupremeElderCandidates,
    Management.appointSupremeElder,
  ),
  onCandidate(
    'dismiss a supreme elder',
    0.3,
    DiscipleRepository.getSupremeElders,
    Management.removeSupremeElder,
  ),
  onCandidate(
    'recall to the main peak',
    0.5,
    Management.listMainPeakRecallCandidates,
    Management.recallMemberToMainPeak,
  ),
  onCandidate(
    'release to the stewards',
    0.5,
    Management.listManualMainPeakCandidates,
    Management.releaseMainPeakMemberToSteward,
  ),
  onCandidate(
    'expel a member',
    0.1,
    () => {
      const living = DiscipleRepository.listLiving();
      // With 7 living members nobody is offered, with 8 all of them are, so this move can shrink
      // the sect to 7 but no further.
      return living.length < MIN_MEMBERS_TO_EXPEL ? [] : living;
    },
    Management.expelDisciple,
  ),
  inPeakHall(
    'assign to a peak',
    2,
    () => DiscipleRepository.getAppointableCandidates('main'),
    (id, peak) => Management.enlistToPeak(DiscipleRepository.getById(id)!, peak).ok,
  ),
  inPeakHall(
    'remove from a peak',
    0.3,
    DiscipleRepository.getAppointableCandidates,
    DiscipleRepository.removeDiscipleFromPeak,
  ),
  inPeakHall(
    'appoint a peak master',
    0.5,
    DiscipleRepository.getPeakMasterCandidates,
    (id, peak) => Management.appointPeakMaster(id, peak).ok,
  ),
  inPeakHall('dismiss a peak master', 0.1, listHolders('peak_master'), DiscipleRepository.removePeakMaster),
  inPeakHall(
    'appoint an elder',
    0.5,
    DiscipleRepository.getAppointableCandidates,
    (id, peak) => Management.appointPeakElder(id, peak).ok,
  ),
  inPeakHall('dismiss an elder', 0.3, listHolders('elder'), DiscipleRepository.removePeakElder),
  {
    name: "change a disciple's rank",
    timesPerYear: 1,
    play: random =>
      withMember(random, ({ id, peak }) => {
        const identity = pickOne(random, REGULAR_DISCIPLE_IDENTITIES)!;
        const mode = random() < 0.5 ? 'auto' : 'manual';
        // The second toss happens only for a true disciple, so the number of random draws depends
        // on the identity.
        const isHolySon = identity === 'true_disciple' && random() < 0.5;
        // The member's present peak is passed back, so that the call asks for a new rank and not
        // for another peak.
        return DiscipleRepository.setRegularDiscipleIdentity(id, identity, peak, mode, isHolySon) !== null;
      }),
  },
];
