import { GameTimeService } from '../../core/time/GameTimeService';
import type { Steps } from '../../core/time/steps';
import type { NpcWarRecord } from '../NpcWarRecord';
import { resolveWar, revalidateAtArrival } from './battles/engagement';
import { findComparisonTarget } from './challenge/comparisonWars';
import { closeWar, endWar } from './marches';
import { tryPendingDeclarations } from './starts/declarations';
import { tryStartOneWar } from './starts/warStarts';
import { tryResolveUnrevealedForceMerge } from './unrevealedMerges';
import { WarWorld } from './WarWorld';
import { createWarChange, type NpcWarChange, publishWarChange } from './warNotices';
import { isActive, listActiveWars, pruneFinishedWars } from './warRecords';

function arrive(land: WarWorld, war: NpcWarRecord): void {
  if (war.powerComparisonOnly ? findComparisonTarget(land, war) : revalidateAtArrival(land, war)) {
    war.status = 'fighting';
    war.resolveAtMonth = GameTimeService.totalMonths + 1;
  } else if (war.powerComparisonOnly) {
    endWar(war, 'cancelled', '目标局势已经变化，军团奉命回宗');
  } else {
    endWar(war, 'cancelled', '目标局势变化或胜算不足，军团主动撤回');
  }
}

/** At most one stage a month, so that every battle is seen on the map. Returns whether the war advanced. */
function advanceWar(land: WarWorld, war: NpcWarRecord, change: NpcWarChange): boolean {
  const isDue = (month = 0) => !(GameTimeService.totalMonths < month);
  if (war.status === 'returning' && isDue(war.returnAtMonth))
    closeWar(war, war.returnFinalStatus ?? 'resolved');
  else if (war.status === 'marching' && isDue(war.arrivalAtMonth)) arrive(land, war);
  else if (war.status === 'fighting' && isDue(war.resolveAtMonth) && !war.powerComparisonOnly)
    resolveWar(land, war, change);
  else return false;
  return true;
}

function logFailure(error: unknown): void {
  console.error('[WorldNpcWarfareService] NPC宗门战争月结失败，已跳过本次结算', error);
}

/** Rolls for a new war once a month. Returns whether one began. */
function* evaluateWarStart(land: WarWorld): Steps<boolean> {
  if (land.world.lastNpcWarEvaluationMonth === GameTimeService.totalMonths) return false;
  land.world.lastNpcWarEvaluationMonth = GameTimeService.totalMonths;
  try {
    return !land.isChallenge && (yield* tryStartOneWar(land));
  } catch (error) {
    logFailure(error);
    return false;
  }
}

/** Moves every war on, starts new ones in relaxed mode and reports the month's changes at once. */
export function* advanceWarMonthSteps(): Steps<void> {
  const land = WarWorld.find();
  if (!land) return;
  const change = createWarChange();
  let hasChanged = false;
  const attempt = (step: () => unknown, onFailure?: () => void) => {
    try {
      if (step()) hasChanged = true;
    } catch (error) {
      logFailure(error);
      onFailure?.();
      hasChanged = true;
    }
  };

  attempt(tryPendingDeclarations);
  for (const war of listActiveWars()) {
    // A war that throws would throw again every month and keep both parties out of all other wars.
    attempt(
      () => advanceWar(land, war, change),
      () => isActive(war) && closeWar(war, 'cancelled'),
    );
    yield;
  }
  if (yield* evaluateWarStart(land)) hasChanged = true;
  if (!land.isChallenge) attempt(() => tryResolveUnrevealedForceMerge(land));
  attempt(() => pruneFinishedWars(land.world));
  if (hasChanged) publishWarChange(change);
}
