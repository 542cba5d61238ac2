/*
 * Runs the offices of the sect with some judgement: once a year or so the elders' seats are
 * improved by aptitude, on the main peak and on each open one. The other moves draw at random,
 * from a list for the whole sect or from one for a random open peak, and keep the offices in
 * motion, so that there is something to improve again. The lists are read at the time of play.
 * Answers of the services are reduced to true or false, and null stands for a move with nothing to
 * do.
 */
import { pickOne } from '../../../src/base/random';
import type { DiscipleRecord } from '../../../src/members/DiscipleRecord';
import { DiscipleRepository } from '../../../src/members/DiscipleRepository';
import { REGULAR_DISCIPLE_IDENTITIES } from '../../../src/members/DiscipleTypes';
import { PEAK_ELDER_SLOT_LIMIT, SUPREME_ELDER_SLOT_LIMIT } from '../../../src/members/offices/SectOffices';
import type { PeakId } from '../../../src/members/peaks';
import { SectMemberManagementService as Management } from '../../../src/members/SectMemberManagementService';
import { getEffectiveDiscipleSkill } from '../../../src/members/stats/DiscipleEffectiveStats';
import { COMPREHENSION_FIELDS } from '../../../src/sect/peaks/ElderComprehensionRules';
import { PeakElderComprehensionService } from '../../../src/sect/peaks/PeakElderComprehensionService';
import { findBest, type Move, type Outcome, withEach, withMember, withOneOf } from '../Move';
import { listOpenPeaks } from './sect';

/**
 * Leaves out 'main', which is why `improveElders` has to name it separately.
 */
type OpenPeak = ReturnType<typeof listOpenPeaks>[number];

/** The player expels nobody from a sect smaller than this, so that long runs keep their members. */
const MIN_MEMBERS_TO_EXPEL = 8;

/**
 * Covers actions for the whole sect, which need no peak and answer with `ok`.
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
    // Two draws, a peak and then a member from that peak's list. If the list is empty, no other
    // peak is tried here.
    play: random =>
      withOneOf(random, listOpenPeaks(), peak =>
        withOneOf(random, list(peak), ({ id }) => Boolean(act(id, peak))),
      ),
  };
}

/**
 * Curried, so that a call with the identity alone can serve as the `list` of a hall.
 */
const listHolders = (identity: string) => (peak: OpenPeak) =>
  DiscipleRepository.listLiving().filter(member => member.identity === identity && member.peak === peak);

/** What decides which scriptures the member could comprehend as an elder of the peak. */
function getAptitude(member: DiscipleRecord, peak: PeakId): number {
  // A peak whose field names no skill is rated by the aptitude for supreme elders instead.
  const { skill } = COMPREHENSION_FIELDS[peak];
  return skill
    ? getEffectiveDiscipleSkill(member, skill)
    : PeakElderComprehensionService.getSupremeElderComprehensionAptitude(member);
}

/** Gives the ablest disciple a free seat, or that of a less able elder. The main peak's elders are the supreme ones. */
function improveElders(peak: 'main' | OpenPeak): Outcome {
  const isMain = peak === 'main';
  // Candidates and seated elders go through the same rating for this peak, which makes the
  // comparison below fair.
  const rate = (member: DiscipleRecord) => getAptitude(member, peak);
  // For the main peak no peak is passed, so the candidates aren't asked for by peak.
  const best = findBest(DiscipleRepository.getAppointableCandidates(isMain ? undefined : peak), rate);
  if (!best) return null;
  const seated = isMain ? DiscipleRepository.getSupremeElders() : listHolders('elder')(peak);
  if (seated.length >= (isMain ? SUPREME_ELDER_SLOT_LIMIT : PEAK_ELDER_SLOT_LIMIT)) {
    // `findBest` on the negated rating finds the weakest elder: ratings 80 and 50 become -80 and
    // -50, and -50 wins. The `!` holds as long as the slot limit is above 0, since the list then
    // has somebody in it.
    const worst = findBest(seated, member => -rate(member))!;
    // An equal candidate doesn't replace an elder; otherwise two members of the same rating could
    // swap the seat again and again.
    if (rate(worst) >= rate(best)) return null;
    // The seat must be vacated before the appointment, because all of them are taken at this
    // point.
    (isMain ? Management.removeSupremeElder : DiscipleRepository.removePeakElder)(worst.id);
  }
  if (!isMain) return Management.appointPeakElder(best.id, peak).ok;
  // A candidate from another peak is brought to the main peak first. The result of the recall
  // isn't looked at; the appointment after it decides.
  if (best.peak !== 'main') Management.recallMemberToMainPeak(best.id);
  return Management.appointSupremeElder(best.id).ok;
}

/**
 * The rates lean towards a stable sect: dismissals and random appointments are mostly rare, while
 * filling an empty peak master's seat is tried about twice a year. That move offers candidates
 * only where the peak has no master, so it replaces nobody.
 */
export const OFFICE_MOVES: readonly Move[] = [
  {
    name: 'appoint better elders',
    timesPerYear: 1,
    // The open peaks are listed at each play, so a newly opened one gets its elders without
    // further setup.
    play: () => withEach(['main', ...listOpenPeaks()] as const, improveElders),
  },
  onCandidate('hand over the sect', 0.1, Management.listSectMasterCandidates, Management.transferSectMaster),
  onCandidate(
    'appoint a supreme elder',
    0.1,
    Management.listSupremeElderCandidates,
    Management.appointSupremeElder,
  ),
  onCandidate(
    'dismiss a supreme elder',
    0.1,
    DiscipleRepository.getSupremeElders,
    Management.removeSupremeElder,
  ),
  onCandidate(
    'recall to the main peak',
    0.2,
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
    0.02,
    () => {
      const living = DiscipleRepository.listLiving();
      // The size is checked before the draw: a sect of 7 offers nobody, a sect of 8 offers
      // everybody.
      return living.length < MIN_MEMBERS_TO_EXPEL ? [] : living;
    },
    Management.expelDisciple,
  ),
  inPeakHall(
    'assign to a peak',
    0.5,
    () => DiscipleRepository.getAppointableCandidates('main'),
    (id, peak) => Management.enlistToPeak(DiscipleRepository.getById(id)!, peak).ok,
  ),
  inPeakHall(
    'remove from a peak',
    0.1,
    DiscipleRepository.getAppointableCandidates,
    DiscipleRepository.removeDiscipleFromPeak,
  ),
  inPeakHall(
    'appoint a peak master',
    2,
    peak => (DiscipleRepository.getPeakMaster(peak) ? [] : DiscipleRepository.getPeakMasterCandidates(peak)),
    (id, peak) => Management.appointPeakMaster(id, peak).ok,
  ),
  inPeakHall('dismiss a peak master', 0.1, listHolders('peak_master'), DiscipleRepository.removePeakMaster),
  inPeakHall(
    'appoint an elder',
    0.1,
    DiscipleRepository.getAppointableCandidates,
    (id, peak) => Management.appointPeakElder(id, peak).ok,
  ),
  inPeakHall('dismiss an elder', 0.3, listHolders('elder'), DiscipleRepository.removePeakElder),
  {
    name: "change a disciple's rank",
    timesPerYear: 1,
    play: random =>
      withMember(random, ({ id, peak }) => {
        // Drawn without regard to the present rank, so the same one can come up again.
        const identity = pickOne(random, REGULAR_DISCIPLE_IDENTITIES)!;
        const mode = random() < 0.5 ? 'auto' : 'manual';
        // Holy son goes with 'true_disciple' alone; for any other identity the flag is false
        // without a toss.
        const isHolySon = identity === 'true_disciple' && random() < 0.5;
        return DiscipleRepository.setRegularDiscipleIdentity(id, identity, peak, mode, isHolySon) !== null;
      }),
  },
];
