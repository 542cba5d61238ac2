import { ListenerSet } from '../../base/ListenerSet';
import { ToastCenter } from '../../core/log/ToastCenter';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { PausedSimulationJob } from '../../core/time/PausedSimulationQueue';
import { Time } from '../../engine/Time';
import { isDecisionHeld } from './entry';
import { realmChanges } from './realmState';
import type { SecretRealmOpening, SecretRealmRound, SecretRealmTournamentCheckpoint } from './SecretRealm';
import { describePlacing, Tournament } from './Tournament';

/** What a screen sees of a ranking in progress. */
export interface RunningRanking {
  readonly round: SecretRealmRound;
  readonly checkpoint: Readonly<SecretRealmTournamentCheckpoint>;
  /** While set, the ranking doesn't end although its work is done, so that its result can be read. */
  isHeld: boolean;
}

const MAX_PIECES_PER_STEP = 256;
/** Kept free at the end of a step for saving the running match. */
const RESERVE_MS = 0.25;

/** Notified when a ranking has ended and the player must choose the entrants. */
export const finishedRankings = new ListenerSet<SecretRealmRound>('WorldSecretRealmService');

const getJobs = perSave(() => new Map<SecretRealmOpening, RankingJob>());

/** Runs an opening's tournament over several frames while the clock stands. */
class RankingJob implements PausedSimulationJob, RunningRanking {
  isHeld = false;
  readonly checkpoint: SecretRealmTournamentCheckpoint;
  private readonly tournament: Tournament;

  constructor(readonly round: SecretRealmRound) {
    this.tournament = new Tournament(round);
    this.checkpoint = this.tournament.checkpoint;
  }

  step(stepDeadline: number): boolean {
    const { opening } = this.round;
    if (opening.evaluated) return !this.isHeld;
    // Not set when the job is queued, because the clock still moves when the open settlement closes.
    if (this.checkpoint.entryAtPending) opening.entryAt = GameTimeService.getExactMonth();
    this.checkpoint.entryAtPending = false;
    const deadline = stepDeadline - RESERVE_MS;
    let pieces = 0;
    do this.tournament.advance(deadline);
    while (!opening.evaluated && ++pieces < MAX_PIECES_PER_STEP && Time.now() < deadline);
    this.tournament.saveMatch();
    return false;
  }

  complete(): void {
    this.end();
    // The change may have woken a preset's autonomy, which then chooses before the player is asked.
    GameTimeService.deferMonthUiTask(() => {
      const placing = describePlacing(this.round);
      if (isDecisionHeld(this.round.opening)) finishedRankings.notify(this.round);
      else if (placing) ToastCenter.show(placing, true, { setting: 'secretRealm' });
    });
  }

  failed(error: unknown): void {
    const { checkpoint } = this;
    delete checkpoint.battle;
    // Unless a party has entered already, the entry moves to the retry. Otherwise the player would have missed it.
    checkpoint.entryAtPending = checkpoint.commitCursor === 0;
    this.round.opening.evaluationError = '比武评定中断，请重试';
    console.error('[WorldSecretRealm] 比武结算中断，保留检查点', error);
    this.end();
    ToastCenter.show('比武评定中断，可在秘境详情重试');
  }

  cancel(): void {
    getJobs().delete(this.round.opening);
  }

  private end(): void {
    getJobs().delete(this.round.opening);
    realmChanges.notify();
  }
}

export function isRanking(opening: SecretRealmOpening): boolean {
  return getJobs().has(opening);
}

export function getRunningRanking(): RunningRanking | null {
  return getJobs().values().next().value ?? null;
}

/** Starts the ranking of an opening, or resumes it from its checkpoint. */
export function startRanking(round: SecretRealmRound): void {
  if (round.opening.evaluated || isRanking(round.opening)) return;
  const job = new RankingJob(round);
  getJobs().set(round.opening, job);
  GameTimeService.enqueuePausedSimulation(job);
  realmChanges.notify();
}
