/*
 * Leaves each limited office with no more holders than it has seats, either for the whole roster
 * or for one revived member. Claimants are found by the members' own identities and positions; the
 * saved markers and the event log only help to choose between them, and the markers are then
 * rewritten to match the choice. For a whole roster, the newest or the first claimants win where
 * nothing else decides, depending on the office. A revived member, in contrast, gives way to
 * whoever holds the office now.
 */
import { getCurrentSave } from '../../core/save/currentSave';
import type { DiscipleRecord } from '../DiscipleRecord';
import { DiscipleRepository } from '../DiscipleRepository';
import { PROFESSIONAL_PEAK_IDS } from '../peaks';
import { OfficeMarkers } from './OfficeMarkers';
import {
  holdsHolySonPosition,
  isProfessionalPeak,
  listPeakHolders,
  listSupremeElders,
  PEAK_ELDER_SLOT_LIMIT,
  resolveHolySonSeat,
  restorePeakOfficeHolder,
  restoreSupremeElderToMainPeakDisciple,
  retireFormerSectMaster,
  SUPREME_ELDER_SLOT_LIMIT,
} from './SectOffices';

/** The sect master named by the newest succession entry in the event log. */
function findLastRecordedSectMaster(masters: readonly DiscipleRecord[]): DiscipleRecord | null {
  const entries = getCurrentSave()?.records?.major ?? [];
  // Goes backwards, since newer entries are at the end. An entry whose name matches no present
  // claimant is passed over in favour of an older one.
  for (let i = entries.length - 1; i >= 0; i--) {
    if (entries[i]?.code !== 'sect_master_succeeded') continue;
    const master = masters.find(({ name }) => name === entries[i].args?.[0]);
    if (master) return master;
  }
  return null;
}

/** Chooses the holder among those who claim an office; the others leave it. */
function settleClaims(
  claimants: readonly DiscipleRecord[],
  chosen: DiscipleRecord | null,
  retire: (member: DiscipleRecord) => void,
): DiscipleRecord | null {
  // A preferred member who doesn't claim the office is ignored, and the last claimant gets it
  // instead. Without claimants the result is null.
  const holder = chosen && claimants.includes(chosen) ? chosen : (claimants.at(-1) ?? null);
  for (const claimant of claimants) if (claimant !== holder) retire(claimant);
  return holder;
}

function reconcileSectMaster(): void {
  const claimants = DiscipleRepository.listLiving().filter(({ identity }) => identity === 'sect_master');
  const marked = OfficeMarkers.getSectMaster();
  // The marker takes precedence over the log. If neither names a claimant, `settleClaims` falls
  // back to the last one in the list.
  const chosen = marked && claimants.includes(marked) ? marked : findLastRecordedSectMaster(claimants);
  // Also runs without any claimant and then clears a marker that points to someone who no longer
  // holds the office.
  OfficeMarkers.setSectMaster(settleClaims(claimants, chosen, retireFormerSectMaster));
}

function reconcilePeakOffices(): void {
  for (const peak of PROFESSIONAL_PEAK_IDS) {
    const marked = OfficeMarkers.getPeakMaster(peak);
    const claimants = listPeakHolders('peak_master', peak);
    OfficeMarkers.setPeakMaster(peak, settleClaims(claimants, marked, restorePeakOfficeHolder));
  }
  // A second loop, so that elders are listed only after the masters of all peaks have been
  // settled.
  for (const peak of PROFESSIONAL_PEAK_IDS) {
    const elders = listPeakHolders('elder', peak);
    // Keeps the last elders in the list. With a limit of 2, five elders lose the first three,
    // while two or fewer lose none.
    elders.slice(0, -PEAK_ELDER_SLOT_LIMIT).forEach(restorePeakOfficeHolder);
  }
}

function reconcileHolySons(): void {
  const seated = new Map<string, DiscipleRecord>();
  for (const member of DiscipleRepository.listLiving()) {
    if (!holdsHolySonPosition(member)) continue;
    const rival = seated.get(member.peak);
    const isManual = member.identityAssignmentMode === 'manual';
    if (member.identity !== 'true_disciple') {
      // The seat requires the rank of true disciple, so the position is removed even if nobody
      // else claims it.
      member.position = null;
    } else if (!rival || (isManual && rival.identityAssignmentMode !== 'manual')) {
      // The first holder on a peak normally stays. A later one takes over only if set manually
      // while the seated one was not; between two manual ones the first stays.
      if (rival) rival.position = null;
      seated.set(member.peak, member);
    } else {
      member.position = null;
    }
  }
}

/** Resolves office conflicts in a rebuilt roster before it is used. */
export function reconcileLivingOffices(): void {
  reconcileSectMaster();
  reconcilePeakOffices();
  // Unlike the elders of a peak, the first in the list stay and those beyond the limit leave.
  listSupremeElders().slice(SUPREME_ELDER_SLOT_LIMIT).forEach(restoreSupremeElderToMainPeakDisciple);
  reconcileHolySons();
}

/** A revived member regains an office only if it is still vacant. */
export function reconcileRevivedOffice(member: DiscipleRecord): void {
  // Read before any change, so that the branches below work with the office the member held on
  // returning.
  const { identity, peak } = member;
  if (identity === 'sect_master') {
    const isOther = (other: DiscipleRecord) => other !== member && other.identity === identity;
    const successor = DiscipleRepository.listLiving().find(isOther);
    // The marker goes to the present master if there is one, and otherwise to the revived member,
    // who then keeps the office.
    OfficeMarkers.setSectMaster(successor ?? member);
    if (successor) retireFormerSectMaster(member);
  } else if (identity === 'peak_master' && isProfessionalPeak(peak)) {
    const successor = listPeakHolders(identity, peak).find(other => other !== member);
    OfficeMarkers.setPeakMaster(peak, successor ?? member);
    if (successor) restorePeakOfficeHolder(member);
  } else if (identity === 'elder' && isProfessionalPeak(peak)) {
    const others = listPeakHolders(identity, peak).filter(other => other !== member);
    // The member is not counted among the others: with a limit of 2, one other elder leaves room
    // and two do not.
    if (others.length >= PEAK_ELDER_SLOT_LIMIT) restorePeakOfficeHolder(member);
  } else if (identity === 'supreme_elder') {
    const others = listSupremeElders().filter(other => other !== member);
    if (others.length >= SUPREME_ELDER_SLOT_LIMIT) restoreSupremeElderToMainPeakDisciple(member);
  }
  // Needed whichever branch ran, because the holy son's seat is kept in `position` and not in the
  // identity tested above.
  resolveHolySonSeat(member);
}
