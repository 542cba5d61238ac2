import { ListenerSet } from '../../base/ListenerSet';
import { perSave } from '../../core/save/currentSave';
import { GameTimeService } from '../../core/time/GameTimeService';
import type { CaveChangeKind, CaveIncident } from './CaveIncident';
import { isContestPending } from './caveRecords';

const OWNER = 'WorldCaveIncidentService';

export const caveChanged = new ListenerSet<readonly [CaveIncident, CaveChangeKind]>(OWNER);
export const caveAppeared = new ListenerSet<CaveIncident>(OWNER);
export const decisionRequired = new ListenerSet<CaveIncident>(OWNER);

/** A load drops every pause, so a handle is only good for the game that it was taken in. */
const getHold = perSave((): { releasePause?: () => void } => ({}));

export function shouldShowDecisionNotice(cave: CaveIncident): boolean {
  return isContestPending(cave) && !cave.encounter?.decisionNoticeDismissed;
}

/**
 * Sets the clock from the cave's state alone, so that nothing stays held after a load or an early end. An exploration
 * runs in day mode. A waiting contest stops the clock; once it is dismissed, time flows in months.
 */
export function syncClock(cave: CaveIncident): void {
  const hold = getHold();
  const isExploring = cave.status === 'player_exploring';
  const isAsking = isExploring && shouldShowDecisionNotice(cave);
  GameTimeService.setDailyModeRequest(
    `world-cave:${cave.id}`,
    isAsking || (isExploring && !isContestPending(cave)),
  );
  if (isAsking) {
    hold.releasePause ??= GameTimeService.acquirePause(OWNER);
  } else {
    hold.releasePause?.();
    delete hold.releasePause;
  }
}

export function publishChange(cave: CaveIncident, kind: CaveChangeKind): void {
  syncClock(cave);
  caveChanged.notify([cave, kind]);
}
