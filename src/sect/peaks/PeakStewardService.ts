/*
 * Sends waiting main-peak disciples to the professional peak of their strongest skill. Passing
 * months, new recruits, newly collected techniques and switching a peak on all lead into
 * `process`, which keeps the peaks able to receive, plans every move and then carries them out in
 * order. The on/off switches live in the save. A shared running flag keeps runs from nesting.
 */
import { compareIds } from '../../base/collation';
import { ListenerSet } from '../../base/ListenerSet';
import { once } from '../../base/once';
import { getGongfaDefinition } from '../../catalogs/gongfa/GongfaCatalog';
import { ScriptureRepository } from '../../catalogs/scriptures/ScriptureRepository';
import { RecordRepository } from '../../core/log/RecordRepository';
import { getCurrentSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { DiscipleRecord } from '../../members/DiscipleRecord';
import { DiscipleRepository } from '../../members/DiscipleRepository';
import { SECT_PEAK_NAMES } from '../../members/DiscipleTypes';
import { isPlainDisciple } from '../../members/membership';
import { PEAK_BY_SKILL, PROFESSIONAL_PEAK_IDS, type ProfessionalPeakId } from '../../members/peaks';
import { getPrimaryEffectiveDiscipleSkill } from '../../members/stats/DiscipleEffectiveStats';
import { ShanmenRepository } from '../gate/ShanmenRepository';
import { evaluatePeakRecommendationScore } from './PeakRecommendation';
import { PeakUnlockService } from './PeakUnlockService';

export interface PeakStewardMove {
  peak: ProfessionalPeakId;
  memberId: string;
  memberName: string;
  score: number;
}

/**
 * Disciples placed by hand are left alone because their mode is not `auto`.
 */
function isAwaitingPeak(member: DiscipleRecord): boolean {
  return (
    member.peak === 'main' &&
    DiscipleRepository.getPeakAssignmentMode(member) === 'auto' &&
    isPlainDisciple(member)
  );
}

/** Who would go to which of these peaks, in the order in which they are sent. */
function planMoves(peaks: readonly ProfessionalPeakId[]): PeakStewardMove[] {
  const techniques = ScriptureRepository.listGongfa();
  const moves = DiscipleRepository.listLiving()
    .filter(isAwaitingPeak)
    .flatMap(member => {
      // Only the strongest skill is considered. If its peak is not receiving, the disciple waits
      // on the main peak and is not offered to a second choice.
      const peak = PEAK_BY_SKILL[getPrimaryEffectiveDiscipleSkill(member)];
      if (!peak || !peaks.includes(peak)) return [];
      const fit = evaluatePeakRecommendationScore(member, techniques, peak);
      // Drops members whose spirit root is unknown or cannot practise the peak's techniques,
      // however high their skill.
      return fit?.eligible ? [{ peak, memberId: member.id, memberName: member.name, score: fit.score }] : [];
    });
  // Peaks keep the order they were given in, and within a peak the best score goes first. The id
  // settles equal scores, so the order never depends on how the disciples were listed.
  return moves.sort(
    (a, b) =>
      peaks.indexOf(a.peak) - peaks.indexOf(b.peak) ||
      b.score - a.score ||
      compareIds(a.memberId, b.memberId),
  );
}

/** Lets peak masters take in the main-peak disciples whose strongest skill is their peak's. */
export class PeakStewardService {
  private static readonly changed = new ListenerSet<{ peak: ProfessionalPeakId; enabled: boolean }>(
    'PeakStewardService',
  );
  /**
   * Set while moves are carried out. A run started from inside another returns an empty list at
   * once.
   */
  private static isRunning = false;

  private static readonly subscribe = once(() => {
    // Takes no arguments on purpose: the number of months passed must not end up as the `month`
    // parameter, which is a total.
    const run = () => void PeakStewardService.processAllEnabledPeaks();
    GameTimeService.onMonthPassed(run, 'PeakStewardService');
    ShanmenRepository.onRecruited(run);
    ScriptureRepository.onChanged(({ newlyCollectedIds }) => {
      // Scriptures of other kinds play no part in the scores, so they start no run.
      if (newlyCollectedIds.some(getGongfaDefinition)) run();
    });
  });

  static ensureStarted(): void {
    // The run that follows serves disciples who are already waiting; the subscription alone would
    // leave them until the next event.
    PeakStewardService.subscribe();
    PeakStewardService.processAllEnabledPeaks();
  }

  static onChanged(listener: (peak: ProfessionalPeakId, enabled: boolean) => void): () => void {
    return PeakStewardService.changed.add(({ peak, enabled }) => listener(peak, enabled));
  }

  static isEnabled(peak: ProfessionalPeakId): boolean {
    // A peak without an entry counts as on; only a stored `false` turns it off.
    return getCurrentSave()?.sect.peakStewardAuto[peak] !== false;
  }

  /** Switching on assigns at once, also when the peak was on already. False when no game is loaded. */
  static setEnabled(peak: ProfessionalPeakId, enabled: boolean): boolean {
    const switches = getCurrentSave()?.sect.peakStewardAuto;
    if (!switches) return false;
    // Listeners hear of real changes only, and before any disciple is moved.
    if (switches[peak] !== enabled) {
      switches[peak] = enabled;
      PeakStewardService.changed.notify({ peak, enabled });
    }
    if (enabled) PeakStewardService.processPeak(peak);
    return true;
  }

  /**
   * `month` merely dates the records; it has no influence on who is sent.
   */
  static processPeak(peak: ProfessionalPeakId, month = GameTimeService.totalMonths): PeakStewardMove[] {
    return PeakStewardService.process([peak], month);
  }

  static processAllEnabledPeaks(month = GameTimeService.totalMonths): PeakStewardMove[] {
    return PeakStewardService.process(PROFESSIONAL_PEAK_IDS, month);
  }

  private static process(peaks: readonly ProfessionalPeakId[], month: number): PeakStewardMove[] {
    if (PeakStewardService.isRunning || !getCurrentSave()) return [];
    // A peak needs all three: switched on, opened and led by a master. The filter keeps the given
    // order, which `planMoves` sorts by.
    const receiving = peaks.filter(
      peak =>
        PeakStewardService.isEnabled(peak) &&
        PeakUnlockService.isUnlocked(peak) &&
        DiscipleRepository.getPeakMaster(peak),
    );
    if (receiving.length === 0) return [];
    PeakStewardService.isRunning = true;
    try {
      // The plan is complete before the first move. The filter does the sending as it goes, and so
      // returns only the moves that succeeded.
      return planMoves(receiving).filter(move => PeakStewardService.send(move, month));
    } finally {
      // Also reached when a move throws; otherwise the flag would stay set and block every later
      // run.
      PeakStewardService.isRunning = false;
    }
  }

  private static send({ peak, memberId, memberName }: PeakStewardMove, month: number): boolean {
    const masterName = DiscipleRepository.getPeakMaster(peak)?.name ?? '';
    // A refused assignment leaves no record and drops out of the result.
    if (!DiscipleRepository.assignDiscipleToPeak(memberId, peak, 'auto')) return false;
    const args = [memberName, SECT_PEAK_NAMES[peak], 'steward', masterName];
    RecordRepository.addRecent('disciple', 'disciple_assigned_peak', args, month);
    return true;
  }
}
