import { afterCurrentWork } from '../../base/afterCurrentWork';
import { perSave } from '../../core/save/currentSave';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { isMemberAutonomyPaused } from '../../members/memberAutonomy';
import { getEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { isAtHome } from '../../members/whereabouts';
import { getContinuousProductionReservation } from '../../production/ContinuousProduction';
import { PeakAutoCraftService } from '../../production/PeakAutoCraftService';
import { commitSeats, countFreeSeats, freeLostSeats, getUnavailableReason, takeSeat } from './seats';
import { type TrainingGroundAutomaticSettings, trainingGroundSection } from './TrainingGroundSection';

/** `isPending` lasts until the fill has ended, so that its own notifications don't schedule another. */
const getSchedule = perSave(() => ({ isStarted: false, isPending: false }));

/** In the order in which they get a seat. */
function listCandidates(settings: TrainingGroundAutomaticSettings) {
  const excluded = new Set(settings.excludedRosterIndices);
  const preferred = new Set(settings.priorityRosterIndices);
  const direction = settings.order === 'wudao_high' ? -1 : 1;
  return DiscipleRepository.getLivingGrowthSnapshot()
    .filter(member => settings.peaks.includes(member.peak) && isAtHome(member))
    .map(member => ({ member, index: DiscipleRepository.getStableIndexOf(member)! }))
    .filter(
      ({ member, index }) =>
        !excluded.has(index) &&
        !isMemberAutonomyPaused(index) &&
        !getUnavailableReason(member) &&
        !getContinuousProductionReservation(index),
    )
    .map(({ member, index }) => ({
      member,
      index,
      rank: preferred.has(index) ? 0 : 1,
      skill: getEffectiveDiscipleSkill(member, 'wudao'),
    }))
    .sort((a, b) => a.rank - b.rank || direction * (a.skill - b.skill) || a.index - b.index);
}

/** The workshops take their members first. Returns the roster indices of those who were seated. */
function seatCandidates(): number[] {
  const settings = trainingGroundSection.state.automatic;
  if (!settings.enabled || settings.peaks.length === 0 || countFreeSeats() === 0) return [];
  if (!PeakAutoCraftService.prepareAutomaticTraining()) return [];
  const chosen = listCandidates(settings).slice(0, countFreeSeats());
  for (const { member, index } of chosen) takeSeat(member, index, true);
  return chosen.map(({ index }) => index);
}

function fillAutomaticSeats(): void {
  const changed = [...freeLostSeats(), ...seatCandidates()];
  if (changed.length > 0) commitSeats(changed);
}

/** Deferred, so that whoever takes a member from a seat has set the new status before the fill looks. */
export function scheduleAutomaticFill(): void {
  const schedule = getSchedule();
  if (!schedule.isStarted || schedule.isPending) return;
  schedule.isPending = true;
  afterCurrentWork('TrainingGroundRepository', () => {
    try {
      if (schedule === getSchedule()) fillAutomaticSeats();
    } finally {
      schedule.isPending = false;
    }
  });
}

/** Until this is called for a loaded game, its other services may not have restored their members yet. */
export function startAutomaticFill(): void {
  const schedule = getSchedule();
  if (schedule.isStarted) return;
  schedule.isStarted = true;
  scheduleAutomaticFill();
}
