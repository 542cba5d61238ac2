import type { GameSave } from '../../../core/save/GameSave';
import { runStepsInSettlement } from '../../../core/time/runStepsInSettlement';
import type { Steps } from '../../../core/time/steps';
import type { KunlunEdition } from '../KunlunEdition';
import { hasArrived, isInvitation, type KunlunInvitation } from '../KunlunRules';
import { settleRewards } from '../rewards/settlement';
import { getSession, tournamentChanges, writeSlot } from '../session';
import { createKunlunCompetition } from './createKunlunCompetition';

function reportFailure(error: unknown): void {
  console.warn('[KunlunTournament] prepare failed', error);
  getSession().preparationError = '赛事准备或存档失败，请重试';
  tournamentChanges.notify();
}

function* prepare(save: GameSave, state: KunlunInvitation): Steps<void> {
  try {
    // After a failed write the competition exists already.
    const competition = state.competition ?? (yield* createKunlunCompetition(save, state));
    if (state.cancelledReason) return;
    state.competition = competition;
    settleRewards(save, state);
    writeSlot(reportFailure);
  } catch (error) {
    reportFailure(error);
  } finally {
    getSession().isPreparing = false;
    tournamentChanges.notify();
  }
}

/** Runs inside a month settlement, so that no month changes the rosters while the teams are chosen. */
export function prepareCompetition(save: GameSave, state: KunlunEdition): void {
  const session = getSession();
  if (session.isPreparing || !isInvitation(state) || !state.opened || !hasArrived(state)) return;
  if (state.competition && !session.preparationError) return;
  session.isPreparing = true;
  session.preparationError = '';
  runStepsInSettlement(prepare(save, state), 'KunlunCompetitionPreparation');
  tournamentChanges.notify();
}
